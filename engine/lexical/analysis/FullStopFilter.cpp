/*
 * Finds the full stops that belong to an abbreviation and deletes their punctuator reading from
 * the lexical graph. A first pass counts which words follow the abbreviations of the text; a
 * second pass then judges the stops one by one, by these counts, by short lists of known texts and
 * by what stands around the dot. The counts must be complete before the first stop is judged,
 * because a missing entry simply means "not frequent". Deleting happens during the second pass, so
 * a later stop is judged on a graph that earlier deletions have already changed, while the counts
 * stay as they were.
 */
#include "lexical/analysis/FullStopFilter.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "lexical/analysis/StepTools.h"

using namespace ExpressionMerging;

namespace {

// Keeps references to the analyser's context and to the structure, so both must outlive the
// filter. It reads the graph but leaves the deleting to its caller.
class CFullStopFilter {
public:
	// The alphabet and the grammeme are taken from the member context, which therefore has to stay
	// declared before them. Without a dictionary the grammeme falls back to UndefinedGrammeme
	// instead of reading a header.
	CFullStopFilter(const CLexicalAnalyser& analyser, const CLexicalStructure& structure)
		: context(analyser.GetDictionaryContext()),
		  structure(structure),
		  alphabet(Languages::GetAlphabet(context.Language)),
		  BeforeNumberGrammeme(context.Dictionary != nullptr ? context.Dictionary->Header().BeforeNumberGrammeme
	                                                         : UndefinedGrammeme)
	{
	}

	void CollectAbbreviationStatistics();
	bool IsAbbreviationDot(const CSegment& dot) const;

private:
	template <class T>
	using CByText = CHashMap<CUnicodeString, T, CStringHash, std::equal_to<>>;
	// How often an abbreviation occurs in the text, and before what.
	struct COccurrences {
		// Raised once per occurrence, even if nothing countable follows. Such occurrences lower
		// the share that a follower can reach.
		int Count = 0;
		CByText<int> FollowingTexts;
		CByText<int> FollowingLemmas;
	};

	const CLexicalAnalyser::CContext& context;
	const CLexicalStructure& structure;
	const CUnicodeSet& alphabet;
	const TGrammeme BeforeNumberGrammeme;
	CByText<COccurrences> statistics;

	const CSegments& segmentsBehindSpaces(int position) const
	{
		return structure.GetOutgoing(PositionBehindSpaces(structure, position));
	}
	const CSegments& segmentsBeforeSpaces(int position) const
	{
		return structure.GetIncoming(PositionBeforeSpaces(structure, position));
	}

	bool isAbbreviation(const CSegment& word) const;
	bool isListMarker(const CSegment& segment) const;
	void countFollowers(int position, COccurrences& occurrences) const;

	bool IsInsideShortParentheses(const CSegment& dot) const;
	bool IsFrequentAbbreviation(const CSegment& word) const;
	bool doesSentenceGoOn(int position) const;
	bool IsInitialBeforeName(const CSegment& dot) const;
	bool IsFollowedByName(const CSegment& initial) const;
	bool IsPrecededByCapitalisedWord(int position) const;
	bool IsAbbreviationBeforeNumber(const CSegment& dot) const;
	bool expectsNumber(const CSegment& word) const;
};

// Wants the dot twice: in the segment's own text and in the document right before its end, as the
// two texts need not agree. The length of at least two rules out a lone dot.
bool CFullStopFilter::isAbbreviation(const CSegment& word) const
{
	return word.IsWordLike() && !word.IsSpelledIncorrectly && lengthOf(word) >= 2 && word.Text.ends_with(u'.') &&
	       structure.GetCharacterBefore(word.End) == u'.' && word.HasLexemeWithOpenLexicalClass();
}

// --- What the text itself teaches

void CFullStopFilter::CollectAbbreviationStatistics()
{
	const std::u16string_view text = structure.GetText();
	// A dot that is the last character of the text ends the loop, since nothing can follow it.
	for (std::size_t dot = text.find(u'.'); dot != text.npos && dot + 1 < text.size(); dot = text.find(u'.', dot + 1)) {
		const int end = structure.GetBegin() + static_cast<int>(dot) + 1;
		// Several readings of one stretch count as one occurrence; the first that passes the test
		// gives the text. Readings that begin elsewhere but end with the same dot are counted on
		// their own.
		CShortArray<int, 4> begins;
		for (const CSegment* word : structure.GetIncoming(end)) {
			if (!isAbbreviation(*word) || std::ranges::find(begins, word->Begin) != begins.end() ||
			    KnownAbbreviations.Contains(word->Text))
				continue;
			begins.push_back(word->Begin);
			COccurrences& occurrences = statistics[word->Text];
			++occurrences.Count;
			countFollowers(end, occurrences);
		}
	}
}

bool CFullStopFilter::isListMarker(const CSegment& segment) const
{
	return segment.Kind == TKind::Enumeration &&
	       context.IsListMarkerSymbol(segment.Text[segment.Text.size() > 1 ? 1 : 0]);
}

// Raises a text or a lemma at most once per occurrence, however many readings share it, so that no
// follower count can exceed Count. IsFrequentAbbreviation relies on this when it subtracts one
// from the other.
void CFullStopFilter::countFollowers(int position, COccurrences& occurrences) const
{
	CSegments counted;
	for (CSegment* word : segmentsBehindSpaces(position)) {
		// Ends the count for this occurrence; followers counted before this segment remain
		// counted.
		if (word->IsSureGrammatical || isListMarker(*word))
			break;
		if (!word->IsWordLike())
			continue;
		if (!FirstOf(counted, withText(word->Text)))
			++occurrences.FollowingTexts[word->Text];
		if (!FirstOf(counted, withLemma(word->Lemma)))
			++occurrences.FollowingLemmas[word->Lemma];
		counted.push_back(word);
	}
}

// Does the word that follows here follow in more than four fifths of all cases?
bool CFullStopFilter::IsFrequentAbbreviation(const CSegment& word) const
{
	const auto found = statistics.find(word.Text);
	if (found == statistics.end())
		return false;
	const COccurrences& occurrences = found->second;
	const auto isUsual = [total = occurrences.Count](const CByText<int>& counts, const CUnicodeString& key) {
		const auto count = counts.find(key);
		// The quotient is a fifth of the total, rounded up. Of 10 occurrences fewer than 2 may
		// differ, so 9 must agree; of 5, all must. At least three agreeing cases are needed in any
		// event, so a text with two occurrences teaches nothing.
		return count != counts.end() && count->second > 2 && total - count->second < (total + 4) / 5;
	};
	constexpr CLexicalSegmentKindSet kindsWithLemma = {TKind::Word, TKind::RigidForm, TKind::Emergency,
	                                                   TKind::PersonalName};
	for (const CSegment* next : segmentsBehindSpaces(word.End)) {
		if (!next->IsWordLike() || next->IsSureGrammatical)
			break;
		// The lemma is a looser match than the text, so it counts just for the kinds above and for
		// abbreviations longer than two characters. A letter with its dot must be followed by the
		// very same text.
		if (isUsual(occurrences.FollowingTexts, next->Text) ||
		    (kindsWithLemma.Contains(next->Kind) && lengthOf(word) > 2 &&
		     isUsual(occurrences.FollowingLemmas, next->Lemma)))
			return true;
	}
	return false;
}

// --- What stands around a dot

bool CFullStopFilter::IsAbbreviationDot(const CSegment& dot) const
{
	const CSegments& ending = structure.GetIncoming(dot.End);
	// While a rare punctuator covers the same dot, the ordinary one is not given up. The rare one
	// is judged by the tests below.
	const auto isRareTwin = [&dot](const CSegment& sign) {
		return sign.Kind == TKind::Punctuator && sign.Begin == dot.Begin && sign.IsRare;
	};
	const auto isCandidate = [&](const CSegment& word) { return word.Begin < dot.Begin && isAbbreviation(word); };
	if ((!dot.IsRare && FirstOf(ending, isRareTwin)) || !FirstOf(ending, isCandidate))
		return false;

	// What lies inside of a word of the dictionary says nothing.
	const CSegment* const known =
		LongestOf(ending, [&](const CSegment& word) { return isDictionaryWord(word) && isCandidate(word); });
	// Where a dictionary word reaches from 10 to 15, an abbreviation from 12 to 15 is ignored,
	// because it begins later than the known word. Without a dictionary word the limit is the
	// begin of the dot itself, which lets every reading that ends here take part.
	const auto ownsDot = [&, latest = known != nullptr ? known->Begin : dot.Begin](const CSegment& word) {
		return word.Begin <= latest &&
		       (KnownAbbreviations.Contains(word.Text) || (&word != &dot && IsFrequentAbbreviation(word)));
	};
	return IsInsideShortParentheses(dot) || FirstOf(ending, ownsDot) || doesSentenceGoOn(dot.End) ||
	       IsInitialBeforeName(dot) || IsAbbreviationBeforeNumber(dot);
}

// Looks for an opening parenthesis before the dot and a closing one behind it that belong
// together. A closing one between the opening and the dot means that the pair has ended already;
// an opening one behind the dot means that the closing one belongs to another pair.
bool CFullStopFilter::IsInsideShortParentheses(const CSegment& dot) const
{
	constexpr int maxLength = 50;
	const CSegment* const opening = structure.FindSegmentWithTextBackward(u"(", dot.Begin, dot.Begin - maxLength);
	if (opening == nullptr || structure.FindSegmentWithText(u")", opening->End, dot.Begin) != nullptr)
		return false;
	const CSegment* const closing = structure.FindSegmentWithText(u")", dot.End, dot.End + maxLength);
	// The two searches alone would allow about 50 characters on either side of the dot. This
	// limits the whole content: from 10 to 60 is accepted, from 10 to 61 is not.
	return closing != nullptr && structure.FindSegmentWithText(u"(", dot.End, closing->Begin) == nullptr &&
	       closing->Begin - opening->End <= maxLength;
}

bool CFullStopFilter::doesSentenceGoOn(int position) const
{
	// The end of the text has to be ruled out first, as there is no character to read there.
	const int next = PositionBehindSpaces(structure, position);
	if (next == structure.GetEnd())
		return false;
	const char16_t character = structure.GetText(next, next + 1)[0];
	return Unicode::GetSymbolCase(character) == Unicode::SC_Lower || AbbreviationStopMarks.Contains(character);
}

// --- Initials

bool CFullStopFilter::IsInitialBeforeName(const CSegment& dot) const
{
	// The longest fitting reading decides alone; if it fails below, shorter ones are not tried.
	// Parts of compounds and misspelt readings do not qualify.
	const CSegment* const initial = LongestOf(structure.GetIncoming(dot.End), [this](const CSegment& word) {
		return word.Kind == TKind::Initials && !word.LeftCompositePart && !word.RightCompositePart &&
		       !word.IsSpelledIncorrectly && !word.IsCompositeFallback &&
		       word.ClassifyingCaseTypes.Contains(Morphology::WCT_Upper) && alphabet.Contains(word.Text[0]);
	});
	// Behind a capitalised word, as in "Plan B. Smith agreed", the letter may belong to that word
	// and the stop may be real, so it is kept.
	return initial != nullptr && IsFollowedByName(*initial) && !IsPrecededByCapitalisedWord(initial->Begin);
}

// A single letter may well end a sentence, and so may what begins a paragraph: then the name must be a known one.
bool CFullStopFilter::IsFollowedByName(const CSegment& initial) const
{
	const int next = PositionBehindSpaces(structure, initial.End);
	// "J. Smith" is strict, because the initial has two characters and a space follows. "J.Smith"
	// is not, unless it begins the text or a paragraph.
	const bool isStrict = (lengthOf(initial) <= 3 && next > initial.End) || initial.Begin == structure.GetBegin() ||
	                      structure.HasIncomingSegmentOfKinds({TKind::Paragraph}, initial.Begin);
	bool hasName = false;
	for (const CSegment* word : structure.GetOutgoing(next)) {
		if (word->IsOverlay())
			continue;
		// A misspelt reading is merely passed over in the loose case, but in the strict case it
		// refutes the name.
		if (word->IsSpelledIncorrectly || word->IsCompositeFallback) {
			if (isStrict)
				return false;
			continue;
		}
		const bool isGuessedName =
			(word->Kind == TKind::Emergency || word->Kind == TKind::PersonalName) && !word->MorphoLemma.empty();
		// One reading that cannot be a name refutes the whole position, whatever the others say.
		// If all readings were skipped, hasName stays false and the stop is kept.
		if (!alphabet.ContainsAll(word->Text) || !word->ClassifyingCaseTypes.Contains(Morphology::WCT_Proper) ||
		    !(isDictionaryWord(*word) || (!isStrict && isGuessedName)))
			return false;
		hasName = true;
	}
	return hasName;
}

bool CFullStopFilter::IsPrecededByCapitalisedWord(int position) const
{
	// A capitalised type in either of the two sets is enough, whereas the occasional proper one
	// must be in both.
	return FirstOf(segmentsBeforeSpaces(position), [](const CSegment& word) {
		return word.IsWordLike() && !word.CaseTypes.IsEmpty() &&
		       ((word.CaseTypes | word.ClassifyingCaseTypes).ContainsAny(CapitalizedCaseTypes) ||
		        (word.CaseTypes & word.ClassifyingCaseTypes).Contains(Morphology::WCT_OccasionalProper));
	});
}

// --- Numbers

bool CFullStopFilter::expectsNumber(const CSegment& word) const
{
	// The test for emptiness is needed because all_of is true for an empty list, and a word
	// without lexemes would then seem to expect a number.
	return !word.Lexemes.empty() && std::ranges::all_of(word.Lexemes, [this](const CLexeme* lexeme) {
		return std::ranges::count(lexeme->GetClassifyingGrammemes(), BeforeNumberGrammeme) > 0;
	});
}

bool CFullStopFilter::IsAbbreviationBeforeNumber(const CSegment& dot) const
{
	const auto counts = [](const CSegment& word) {
		return word.IsWordLike() && !CompanyAbbreviations.Contains(word.Text);
	};
	const auto isNumber = [](const CSegment& word) {
		return word.Lemma == LexicalClassNumber || word.Lemma == LexicalClassRomanNumber;
	};
	const CSegments& ending = structure.GetIncoming(dot.End);
	// Company abbreviations are left out here and in the check below, so they neither claim the
	// number nor prevent another reading from doing so.
	const CSegment* const abbreviation = LastOf(ending, counts);
	if (abbreviation == nullptr || !FirstOf(segmentsBehindSpaces(dot.End), isNumber))
		return false;
	// Behind a comma, as in "see there, p. 5", the number suffices and the other readings are not
	// asked.
	if (FirstOf(segmentsBeforeSpaces(abbreviation->Begin), withText(u",")))
		return true;
	// Otherwise no reading may speak against it, with the dot or without. In "fig. 5" a plain word
	// "fig" that ends before the dot and does not expect a number keeps the full stop.
	return !FirstOf(ending, [&](const CSegment& word) { return counts(word) && !expectsNumber(word); }) &&
	       !FirstOf(structure.GetIncoming(dot.Begin), [this](const CSegment& word) { return !expectsNumber(word); });
}

} // namespace

void filterFullStops(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	CFullStopFilter filter(analyser, structure);
	filter.CollectAbbreviationStatistics();
	ForEachPositionOfSign(structure, [&](int position) {
		// Goes from the last segment to the first, since the callback may delete the one at hand.
		ForEachFromLast(structure, &CLexicalStructure::GetOutgoing, position, [&](CSegment* dot) {
			if (dot->Kind == TKind::Punctuator && dot->Text == u"." && filter.IsAbbreviationDot(*dot))
				structure.DeleteSegmentWithDeadEnds(dot);
		});
	});
}
