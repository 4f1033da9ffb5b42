/*
 * Works out what percentage of a document's known words belongs to each loaded language. The main
 * text is walked block by block, and each block is analysed once in each language, giving parallel
 * structures over the same positions. At each position where a language knows a word, the
 * structures compete; the winners share a weight of 1, and the sums are scaled to 100 at the end.
 * Decisions remove segments from the structures, so words must be handled from left to right, and
 * later words see what earlier decisions left.
 */
#include "base/HeapManager.h"
#include "context/TextMarkup.h"
#include "lexical/graph/LexicalStructure.h"
#include "services/text/LanguageDetectorImpl.h"

using namespace Text;

// The text of a block and, if that is short, those of its neighbours: the ones before, then the ones behind.
static CArray<CUnicodeString> collectBlockTexts(const ITextDocument& document, const ITextRange& block, int end)
{
	constexpr int enough = 20;
	CArray<CUnicodeString> texts;
	int length = 0;
	const auto add = [&](const ITextRange& range) {
		texts.push_back(document.GetPlainText(*range.GetBegin(), *range.GetEnd()));
		length += texts.back().Length();
	};
	const auto addBlockAt = [&](int position) {
		const CPtr<ITextRange> range = document.GetPosition(position)->GetBlock()->GetRange();
		add(*range);
		return range;
	};
	// The block itself must come first, because the caller analyses the first text and uses the
	// others merely to find candidates. A block of 8 characters behind one of 15 gives 23, which
	// is enough, so nothing behind it is added.
	add(block);
	for (int position = block.GetBegin()->GetOffset(); position > 0 && length < enough;)
		position = addBlockAt(position - 1)->GetBegin()->GetOffset();
	for (int position = block.GetEnd()->GetOffset(); position < end && length < enough;)
		position = addBlockAt(position)->GetEnd()->GetOffset();
	return texts;
}

CLanguageDetector::CLanguageShares CLanguageDetector::DetectLanguageShares(const ITextDocument& document)
{
	// In symbols-only mode the languages have no analyser and no morphology, and both are used
	// below.
	Verify(!isSymbolsOnly, "shares of languages need the words of the languages");
	CLanguageShares shares;
	const int end = document.GetRootBlock()->GetRange()->GetEnd()->GetOffset();
	for (int position = 0; position < end;) {
		const CPtr<ITextRange> block = document.GetPosition(position)->GetBlock()->GetRange();
		detectBlockLanguages(collectBlockTexts(document, *block, end), shares);
		position = block->GetEnd()->GetOffset();
	}
	double sum = 0;
	for (const auto& [language, share] : shares)
		sum += share;
	// Weights of 3 and 1 become 75 and 25. When no word was known the map is empty, and the
	// division by a zero sum never happens.
	for (auto& [language, share] : shares)
		share *= 100 / sum;
	return shares;
}

// The farthest end of what begins at a position; the position itself when nothing does.
template <class TCondition>
static int findFarthestEnd(const CArray<CLexicalStructure*>& structures, int position, TCondition isMeant)
{
	// The structures are searched together, so the end may come from a single language that reads
	// further than the others.
	int end = position;
	for (const CLexicalStructure* const structure : structures) {
		for (const CLexicalSegment* const segment : structure->GetOutgoing(position)) {
			if (isMeant(*segment))
				end = std::max(end, segment->End);
		}
	}
	return end;
}

static bool isKnownWord(const CLexicalSegment& segment) { return DictionaryWordSegmentKinds.Contains(segment.Kind); }

// Each word of the first text goes to the language that explains it best, or in equal parts to several.
void CLanguageDetector::detectBlockLanguages(const CTexts& texts, CLanguageShares& shares) const
{
	// Declared before the structures, the heap is destroyed after them.
	CHeapManager heap;
	const CMemoryManagerSwitcher analysisHeap(&heap);
	CArray<std::unique_ptr<CLexicalStructure>> owned;
	CStructures structures;
	for (const auto& [language, info] : languages) {
		owned.push_back(info.Analyser->Analyze(CEngineTextWithFormatting(texts.front()), CTextMarkup(), 0));
		structures.push_back(owned.back().get());
	}
	CLanguages candidates;
	// One text means that the block is long enough or has no neighbours in the main text. The
	// structures at hand then suffice to rank the languages; otherwise the filters run over the
	// block and its neighbours together.
	if (texts.size() == 1) {
		candidates = rankByDictionaryCoverage(structures);
	} else {
		candidates = getLanguages();
		CXmlLog noLog;
		detectLanguages(texts, candidates, noLog);
	}

	for (int position = 0; position < texts.front().Length();) {
		const int wordEnd = findFarthestEnd(structures, position, isKnownWord);
		if (wordEnd == position) {
			const int end = findFarthestEnd(structures, position, std::mem_fn(&CLexicalSegment::IsSeparator));
			// At least one character is skipped, so the loop also gets past text that is neither a
			// known word nor a separator.
			position = std::max(end, position + 1);
			continue;
		}
		// The list is copied for each word because it gets narrowed, while the next word starts
		// with all languages again. The structures behind the pointers are shared, so segments
		// removed from them stay removed.
		CStructures explaining = structures;
		chooseWordLanguages(explaining, position, candidates);
		for (const CLexicalStructure* const structure : explaining)
			shares[structure->Language] += 1.0 / static_cast<double>(explaining.size());
		// The winners may read less than the farthest word found. If one language reads to 9 but
		// another wins with a word that ends at 4, the walk goes on at 4. The list can come back
		// empty, and then the word counts for no language.
		position = explaining.empty() ? wordEnd : findFarthestEnd(explaining, position, isKnownWord);
	}
	for (CLexicalStructure* const structure : structures)
		structure->LeaveNodesAndArcsToHeap();
}

CLanguageDetector::CLanguages CLanguageDetector::rankByDictionaryCoverage(const CStructures& structures) const
{
	CMatches matches;
	for (const CLexicalStructure* const structure : structures)
		matches.push_back({structure->Language, countLexicalWords(*structure)});
	// A language that has 8 of 10 words (0.8) comes before one that has 5 (0.5). Equal coverage
	// keeps the order of the structures.
	std::ranges::stable_sort(matches, std::greater(),
	                         [](const CLanguageMatchInfo& match) { return match.Counts.GetCoverage(); });
	CLanguages candidates;
	for (const CLanguageMatchInfo& match : matches) {
		// The first rejected language ends the list, as those behind it cover no more of the text.
		if (isRejectedDictionaryMatch(match.Counts, matches.front().Counts))
			break;
		candidates.push_back(match.Language);
	}
	return candidates;
}

// --- The languages of a word

static const CLexicalSegment* findWordOrSeparator(const CLexicalStructure::CArcs& segments)
{
	// Takes the first match in the order of the arcs, not the longest. Null tells the caller that
	// neither a known word nor a separator is there, which ends its walk.
	const auto found = std::ranges::find_if(
		segments, [](const CLexicalSegment* segment) { return isKnownWord(*segment) || segment->IsSeparator(); });
	return found != segments.end() ? *found : nullptr;
}

// Is there a known word on either side, with nothing but separators between?
static bool hasWordNeighbour(const CLexicalStructure& structure, const CLexicalSegment& word)
{
	// Going back, this meets just those words that earlier decisions left to this language.
	for (int position = word.Begin; position > structure.GetBegin();) {
		const CLexicalSegment* const neighbour = findWordOrSeparator(structure.GetIncoming(position));
		if (neighbour == nullptr)
			break;
		if (isKnownWord(*neighbour))
			return true;
		position = neighbour->Begin;
	}
	for (int position = word.End; position < structure.GetEnd();) {
		const CLexicalSegment* const neighbour = findWordOrSeparator(structure.GetOutgoing(position));
		if (neighbour == nullptr)
			break;
		if (isKnownWord(*neighbour))
			return true;
		position = neighbour->End;
	}
	return false;
}

// Leaves the structures of those languages that explain the word best. The others lose the word, so that it says
// nothing for its neighbours there either.
void CLanguageDetector::chooseWordLanguages(CStructures& structures, int position, const CLanguages& candidates) const
{
	const auto isCandidate = [&candidates](const CLexicalStructure* structure) {
		return std::ranges::find(candidates, structure->Language) != candidates.end();
	};
	// A short word that belongs to the grammar of one language easily looks like a word of another.
	const auto hasGrammarWord = [position](const CLexicalStructure* structure, bool isInContext) {
		return std::ranges::any_of(structure->GetOutgoing(position), [&](const CLexicalSegment* word) {
			return word->IsSureGrammatical && hasWordNeighbour(*structure, *word) == isInContext;
		});
	};
	const auto keepIf = [&structures, position](auto isKept) {
		// A structure that fails the test loses its segments here, and one without segments here
		// leaves the list. A test that is always true thus drops the languages that know no word
		// at this position.
		std::erase_if(structures, [&](CLexicalStructure* structure) {
			if (!isKept(structure))
				structure->DeleteSegmentsStartingAt(position);
			return structure->GetOutgoing(position).empty();
		});
	};

	for (CLexicalStructure* const structure : structures) {
		// A copy of the arcs, since detaching a segment changes the list that would otherwise be
		// walked.
		const CLexicalStructure::CArcs segments = structure->GetOutgoing(position);
		for (CLexicalSegment* const segment : segments) {
			if (!isKnownWord(*segment))
				structure->DetachSegment(segment);
		}
	}
	keepIf([](const CLexicalStructure*) { return true; });
	// Candidates go first only if one of them knows the word. A word known to a single language
	// goes to it, candidate or not.
	if (structures.size() > 1 && std::ranges::any_of(structures, isCandidate)) {
		keepIf(isCandidate);
		// If some language has a sure grammatical word here with known words around it, languages
		// whose sure grammatical word stands alone are dropped.
		const auto isAnchored = [&](const CLexicalStructure* structure) { return hasGrammarWord(structure, true); };
		if (structures.size() > 1 && std::ranges::any_of(structures, isAnchored))
			keepIf([&](const CLexicalStructure* structure) { return !hasGrammarWord(structure, false); });
	}
	if (structures.size() < 2)
		return;

	CArray<double> scores;
	for (const CLexicalStructure* const structure : structures)
		scores.push_back(rateWord(*structure, position));
	// Equal scores stay together: of 0.6, 0.6 and 0.2 the first two remain, and each gets half of
	// the word. If all scores are 0, all languages remain.
	const double best = std::max(0.0, std::ranges::max(scores));
	CStructures explaining;
	for (std::size_t i = 0; i < structures.size(); ++i) {
		if (scores[i] >= best)
			explaining.push_back(structures[i]);
	}
	structures = std::move(explaining);
}

double CLanguageDetector::rateWord(const CLexicalStructure& structure, int position) const
{
	using namespace Morphology;
	// There must be a segment at the position, which holds because structures without one have
	// left the list before. The longest one is rated.
	const int end = std::ranges::max(structure.GetOutgoing(position), {}, &CLexicalSegment::End)->End;
	CArray<CWordAnalysisPtr> analyses;
	languages.at(structure.Language)
		.Morphology->AnalyseWord(structure.GetText(position, end), AF_AnyCase | AF_RareForms | AF_OptionalAccents,
	                             analyses);
	// Probabilities are summed over all variants of all analyses, so 0.3 and 0.2 in one analysis
	// and 0.1 in another give 0.6. A word without analyses scores 0.
	double score = 0;
	for (const CWordAnalysisPtr& analysis : analyses) {
		for (int variant = 0; variant < analysis->GetVariantCount(); ++variant)
			score += analysis->GetVariantProbability(variant);
	}
	return score;
}
