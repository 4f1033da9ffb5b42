/*
 * Lays out a translation as a row of words and gaps with character offsets, in one pass from left
 * to right. The last gap is always the open one: punctuators lengthen it, and a word closes it by
 * adding the next, so the word at index n lies between gaps n and n + 1. Once all words are
 * placed, the tree is walked to find the stretch that each subtree covers.
 */
#include "results/export/TargetTextPositions.h"

#include "dictionary/forms/Punctuator.h"
#include "semantics/structure/Constituent.h"
#include "synthesis/words/TargetLexicalStructure.h"

#include <ranges>

CTargetTextPositions::CTargetTextPositions(const CTargetLexicalStructure& text, const CConstituent& root)
{
	gaps.emplace_back();
	for (const std::unique_ptr<CTargetLexicalSegment>& segment : text.Segments) {
		if (const auto* const word = dynamic_cast<const CTargetWord*>(segment.get())) {
			AddWord(*word);
			continue;
		}
		const auto* const punctuator = dynamic_cast<const CTargetPunctuator*>(segment.get());
		Verify(punctuator != nullptr, "a translation consists of words and punctuators");
		AddPunctuator(*punctuator);
	}
	ComputeSpans(root);
}

// A punctuator without a dictionary entry still takes up room. In a gap at 5..5, a known comma is
// recorded at 5..6, and an unlisted space after it only moves the end to 7.
void CTargetTextPositions::AddPunctuator(const CTargetPunctuator& punctuator)
{
	SembraEngine::CSemanticLogCoord& gap = gaps.back();
	const int end = gap.End + static_cast<int>(punctuator.Text.size());
	if (punctuator.Punctuator != nullptr)
		gap.Punctuators.push_back({punctuator.Punctuator->GetNumber(), gap.End, end});
	gap.End = end;
}

static int sumLengths(std::span<const std::unique_ptr<CTargetWord>> parts)
{
	std::size_t length = 0;
	for (const std::unique_ptr<CTargetWord>& part : parts)
		length += part->Text.size();
	return static_cast<int>(length);
}

// The text of a word includes its parts, so its own length is what remains without them. A word of
// 10 characters at offset 0 with a left part of 4 gives a composite gap at 4, an own stretch of 6
// and a new gap at 10.
void CTargetTextPositions::AddWord(const CTargetWord& word)
{
	// Of several parts in a row, the first one counts as separate from the next.
	const auto isJoinedToNext = [](std::size_t part, std::size_t count) { return part > 0 && part + 1 < count; };
	const std::size_t leftCount = word.LeftCompositeParts.size();
	for (std::size_t i = 0; i < leftCount; ++i) {
		AddWord(*word.LeftCompositeParts[leftCount - 1 - i]); // the last one is the outermost
		gaps.back().IsComposite = i + 1 == leftCount || isJoinedToNext(i, leftCount);
	}

	Verify(word.Constituent != nullptr, "a word of a translation says nothing");
	words.Add(word.Constituent, {&word, {lastGap(), lastGap() + 1}});
	const int ownLength =
		static_cast<int>(word.Text.size()) - sumLengths(word.LeftCompositeParts) - sumLengths(word.RightCompositeParts);
	const int end = gaps.back().End + ownLength;
	gaps.emplace_back().Begin = end;
	gaps.back().End = end;

	const std::size_t rightCount = word.RightCompositeParts.size();
	gaps.back().IsComposite = rightCount > 0;
	for (std::size_t i = 0; i < rightCount; ++i) {
		AddWord(*word.RightCompositeParts[i]);
		gaps.back().IsComposite = isJoinedToNext(i, rightCount);
	}
}

// Children come first, and their spans are joined with that of the node's own word: {2, 3} with
// {0, 1} and {3, 4} gives {0, 4}. A subtree without words gets no entry.
auto CTargetTextPositions::ComputeSpans(const CConstituent& node) -> std::optional<CSpan>
{
	std::optional<CSpan> span;
	if (const CPlacedWord* const word = words.Find(&node))
		span = word->Span;
	for (const CConstituentChild& entry : node.Children) {
		if (const std::optional<CSpan> child = ComputeSpans(*entry.Child))
			span = span ? CSpan{std::min(span->First, child->First), std::max(span->Last, child->Last)} : *child;
	}
	if (span)
		subtreeSpans.Add(&node, *span);
	return span;
}
