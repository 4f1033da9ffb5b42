/*
 * Reads signs of sentence borders from the arcs of the lexical graph: compounds, grammemes,
 * capitals and punctuation. The functions keep no state and leave the graph as it is. For
 * capitals, ComputeCapitalizationSet takes one word after another from findWord, judges it with
 * IsCapitalized and collects which styles the stretch fulfils; RestrictCapitalization then narrows
 * that set to what a construction wants.
 */
#include "lexical/sentences/SentenceSigns.h"

#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"

using namespace Morphology;
using namespace SembraEngine;

static constexpr CWordCaseTypes Capitals = {WCT_Proper, WCT_Upper, WCT_ProperAndOccasionalProper};

static bool isCompositePart(const CLexicalSegment* segment)
{
	return segment->IsCompositePartOnly && segment->IsCompositePartChecked;
}

bool IsCompositeSplitPoint(const CLexicalStructure& structure, int position)
{
	const auto& incoming = structure.GetIncoming(position);
	// The part that ends here must be the first of its compound: nothing leads to its start, or a
	// space does.
	return std::any_of(incoming.begin(), incoming.end(), [&structure](const CLexicalSegment* segment) {
		return isCompositePart(segment) &&
		       (structure.GetIncoming(segment->Begin).empty() || structure.HasIncomingSpace(segment->Begin));
	});
}

bool StartsCompositeTail(const CLexicalStructure& structure, int position)
{
	const auto& outgoing = structure.GetOutgoing(position);
	// The mirror image: the part that begins here must be the last, with nothing or a space behind
	// it.
	return std::any_of(outgoing.begin(), outgoing.end(), [&structure](const CLexicalSegment* segment) {
		return isCompositePart(segment) && (structure.GetOutgoing(segment->End).empty() ||
		                                    structure.HasOutgoingSegmentOfKinds(SpaceSegmentKinds, segment->End));
	});
}

static auto carries(TGrammeme grammeme)
{
	return [grammeme](const CLexeme* lexeme) {
		// The undefined grammeme matches no lexeme, so both functions below return false for it.
		return grammeme != UndefinedGrammeme && std::ranges::count(lexeme->GetClassifyingGrammemes(), grammeme) > 0;
	};
}

bool AllLexemesCarry(const CLexicalSegment& segment, TGrammeme grammeme)
{
	return !segment.Lexemes.empty() && std::ranges::all_of(segment.Lexemes, carries(grammeme));
}

bool AnyLexemeCarries(const CLexicalSegment& segment, TGrammeme grammeme)
{
	return std::ranges::any_of(segment.Lexemes, carries(grammeme));
}

static bool isOccasionallyProper(const CLexicalSegment& word)
{
	// The capital must be there as written and also belong to the word; otherwise any odd capital
	// inside a word would count.
	return word.CaseTypes.Contains(WCT_OccasionalProper) && word.ClassifyingCaseTypes.Contains(WCT_OccasionalProper);
}

bool IsCapitalized(const CLexicalSegment& word)
{
	return word.CaseTypes.IsEmpty() || word.CaseTypes.ContainsAny(Capitals) || isOccasionallyProper(word);
}

// Of several readings, one without a space and without a mistake says most.
static const CLexicalSegment* findWord(const CLexicalStructure& structure, int position, int to)
{
	const auto rank = [](const CLexicalSegment& word) {
		// Tuples compare from left to right, so length decides last. "New" beats "New York"
		// because it has no space, though it ends earlier, and even if it is misspelled.
		return std::tuple(std::ranges::none_of(word.Text, IsUnicodeSpace), !word.IsSpelledIncorrectly, word.End);
	};
	const CLexicalSegment* best = nullptr;
	for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
		if (segment->IsWordLike() && segment->End <= to && (best == nullptr || rank(*segment) > rank(*best)))
			best = segment;
	}
	return best;
}

CTextCapitalizations ComputeCapitalizationSet(const CLexicalStructure& structure, int from, int to)
{
	constexpr CTextCapitalizations all = {TC_Normal, TC_FirstCap, TC_AllFirstCap, TC_AllCaps};
	// An empty stretch breaks no rule, so it fulfils every style. One without any words gets the
	// same answer at the end.
	if (from >= to)
		return all;
	// Each as the words are written, and as they are always written.
	bool areAllUpper = true, areAllUpperByClass = true;
	bool areAllCapitalized = true, areAllCapitalizedByClass = true;
	CTextCapitalizations result;
	for (int position = from; position < to;) {
		const CLexicalSegment* word = findWord(structure, position, to);
		// No word begins here that ends in time, so the walk goes on by one character.
		if (word == nullptr) {
			++position;
			continue;
		}
		position = word->End;
		const bool hasNoCase = word->CaseTypes.IsEmpty();
		const bool isUpperByClass = hasNoCase || word->ClassifyingCaseTypes.Contains(WCT_Upper);
		areAllUpper &= hasNoCase || word->CaseTypes.Contains(WCT_Upper);
		areAllUpperByClass &= isUpperByClass;
		// Such a part of a compound counts only for the test of all capitals, not as a first or a
		// capitalized word.
		if (word->RightCompositePart)
			continue;

		const bool isCapitalized = IsCapitalized(*word);
		const bool isCapitalizedByClass =
			isUpperByClass || word->ClassifyingCaseTypes.ContainsAny(Capitals) || isOccasionallyProper(*word);
		// An empty result means that this is the first word to be judged. It alone decides between
		// TC_Normal and TC_FirstCap: "The old cat" gives TC_FirstCap only, as "The" isn't always
		// written so.
		if (result.IsEmpty()) {
			if (!isCapitalized)
				return {TC_Normal};
			result =
				isCapitalizedByClass ? CTextCapitalizations{TC_Normal, TC_FirstCap} : CTextCapitalizations{TC_FirstCap};
		}
		// A small grammatical word doesn't spoil a title, as "of" in "The Cat of Rome".
		areAllCapitalized &= isCapitalized || word->IsSureGrammatical;
		areAllCapitalizedByClass &= isCapitalizedByClass;
		// A word that fails here isn't in upper case either, so neither of the answers below can
		// still be reached.
		if (!areAllCapitalized)
			return result;
	}
	if (areAllUpper)
		return areAllUpperByClass ? all : CTextCapitalizations{TC_AllCaps};
	return areAllCapitalizedByClass ? CTextCapitalizations{TC_Normal, TC_FirstCap, TC_AllFirstCap}
	                                : CTextCapitalizations{TC_AllFirstCap};
}

bool RestrictCapitalization(CTextCapitalizations& fulfilled, TTextCapitalization wanted)
{
	// The two shifts clear the bits below the wanted one. From 0110, wanted 2 leaves 0100, while
	// wanted 3 leaves nothing and the call fails. This needs the styles numbered from the weakest
	// demand to the strongest.
	const std::uint32_t enough = fulfilled.Bits() >> wanted << wanted;
	if (enough == 0)
		return false;
	fulfilled = CTextCapitalizations::FromBits(enough);
	return true;
}

CWordCount CountWordsOnGreedyPath(const CLexicalStructure& structure, int from, int to)
{
	CWordCount count;
	for (int position = from; position < to;) {
		const CLexicalSegment* longest = nullptr;
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			// Ends only the look at this position. A word listed before the separator still
			// counts; those listed behind it don't.
			if (segment->IsSeparator())
				break;
			if (segment->IsWordLike() && (longest == nullptr || segment->End > longest->End))
				longest = segment;
		}
		if (longest == nullptr) {
			++position;
			continue;
		}
		// Only the first word sets the flag. Unlike in IsCapitalized, a word without case doesn't
		// count as capitalized here.
		if (count.Words++ == 0)
			count.IsFirstCapitalized =
				!longest->CaseTypes.IsEmpty() && !longest->CaseTypes.ContainsAny({WCT_Lower, WCT_OccasionalProper});
		position = longest->End;
	}
	return count;
}

bool IsContinuation(const CLexicalStructure& structure, int position)
{
	if (position >= structure.GetEnd())
		return false;
	const auto& outgoing = structure.GetOutgoing(position);
	// The text is indexed from the start of the structure, while positions needn't begin at 0.
	return TrailingPunctuation.Contains(structure.GetText()[position - structure.GetBegin()]) ||
	       std::any_of(outgoing.begin(), outgoing.end(), [](const CLexicalSegment* segment) {
			   return !segment->Text.empty() && TrailingPunctuation.ContainsAll(segment->Text);
		   });
}

bool IsNewSentenceStart(const CLexicalStructure& structure, int position)
{
	const auto& starting = structure.GetOutgoing(structure.SkipForwardOverKinds(SpaceSegmentKinds, position));
	if (starting.empty())
		return false;
	const CLexicalSegment& word = *starting[0];
	// At least one case type as written must be foreign to the word. A word without case types
	// fails, because an empty set is contained in any other.
	if (!word.IsSureGrammatical || word.ClassifyingCaseTypes.ContainsAll(word.CaseTypes))
		return false;
	const int next = structure.SkipForwardOverKinds(SpaceSegmentKinds, word.End);
	const auto& following = structure.GetOutgoing(next);
	if (next == word.End || following.empty() || !DictionaryWordSegmentKinds.Contains(following[0]->Kind))
		return false;
	// In "The cat sleeps" the small "cat" shows that the capital of "The" comes from the start of
	// a sentence; in "The Cat" it could be a title.
	const CWordCaseTypes caseTypes = following[0]->CaseTypes;
	return caseTypes.IsEmpty() || caseTypes.ContainsAny({WCT_OccasionalProper, WCT_Lower});
}
