/*
 * Joins neighbouring segments of a lexical graph into larger ones: a sign in brackets, a name with
 * apostrophes, a short abbreviation with its dot, and initials in a row. Each step walks the
 * graph, looks at the segments that begin or end at a position, and moves that position itself
 * when it has joined something. Apart from the brackets, the pieces stay in the graph beside the
 * new segment. With a dictionary, a joined name or initial without lexemes is given up. Joining
 * initials also picks up those that the step for dots has made, if it runs later.
 */
#include "lexical/analysis/JoiningSteps.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "lexical/analysis/StepTools.h"

using namespace ExpressionMerging;

// --- Punctuators in brackets

static bool isPunctuatorSegment(const CSegment& segment) { return segment.Kind == TKind::Punctuator; }

namespace {

// Last is the closing sign, so its end is the end of the whole group. It points into the structure
// and is good only until the pieces are deleted.
struct CEnclosedSign {
	const CSegment* Last = nullptr; // none when nothing is enclosed
	bool IsExclamation = false;
};

} // namespace

static CEnclosedSign findEnclosedSign(const CLexicalStructure& structure, const CSegment& opening)
{
	const char16_t first = opening.Text[0];
	// The two bracket strings run in parallel: the index found here picks the closing partner.
	// Quotes have no entry of their own to rely on and are closed by the same text that opened
	// them.
	const std::size_t bracket = OpeningBrackets.find(first);
	const bool isQuote = first == u'"' || first == u'\'';
	if (!isQuote && bracket == OpeningBrackets.npos)
		return {};
	const CSegment* const middle = FirstOf(structure.GetOutgoing(opening.End), [](const CSegment& segment) {
		return segment.Kind == TKind::Space || isPunctuatorSegment(segment);
	});
	// Two equal signs in a row enclose nothing, so an empty pair of quotes stays as it is. A space
	// or comma behind a quote more likely belongs to the sentence around it, while "( )" may still
	// be joined.
	if (middle == nullptr || middle->Text == opening.Text ||
	    (isQuote && (middle->Kind == TKind::Space || middle->Text == u",")))
		return {};

	const auto closes = [&](const CSegment& sign) {
		// A closing bracket may be the start of a longer punctuator, and then the whole of that
		// punctuator is taken in.
		return isQuote ? sign.Text == opening.Text : sign.Text.starts_with(ClosingBrackets[bracket]);
	};
	// Only brackets get here with an empty inside, as equal quotes have left above. For "()" the
	// middle sign is itself the last one.
	if (closes(*middle))
		return {middle};
	const CSegment* const closing = FirstOf(structure.GetOutgoing(middle->End), isPunctuatorSegment);
	if (closing == nullptr || !closes(*closing))
		return {};
	// For "(?)" at 4-7 the closing sign is 6-7. An exclamation mark counts only in brackets; in
	// quotes it makes a word like any other sign.
	return {closing, !isQuote && middle->Text == u"!"};
}

static CLexicalSegmentPtr makeSpaceOver(const CLexicalAnalyser& analyser, const CLexicalStructure& structure, int begin,
                                        int end)
{
	auto space = std::make_unique<CSegment>(TKind::Space, begin, end);
	space->Text = structure.GetText(begin, end);
	// The space stands for a sign that is in the text but should have no punctuator of its own, so
	// it takes the empty one. Without a dictionary the set stays as it was made.
	if (const CSemanticDictionary* dictionary = analyser.GetSemanticDictionary())
		space->Punctuators = GetPunctuatorSet(dictionary->Header().EmptyPunctuator);
	return space;
}

void mergePunctuatorsInBrackets(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	ForEachPositionOfSign(structure, [&](int& position) {
		const CSegment* const opening = FirstOf(structure.GetOutgoing(position), isPunctuatorSegment);
		if (opening == nullptr)
			return;
		const auto [last, isExclamation] = findEnclosedSign(structure, *opening);
		if (last == nullptr)
			return;
		// Both ends are copied out while opening and last still exist, since DeleteRange below
		// takes the pieces away. The position moves to the closing sign, so the walk does not go
		// through the group again.
		const int begin = std::exchange(position, last->Begin), end = last->End;
		structure.AddSegment(
			isExclamation ? makeSpaceOver(analyser, structure, begin, end)
						  : analyser.CreateSegment(structure, begin, end, TKind::Emergency, LexicalClassForeignWord));
		structure.DeleteRange(begin, end);
	});
}

// --- Names with apostrophes

// Letters with apostrophes between them, up to another separator.
static std::optional<int> findEndOfNameWithApostrophes(const CLexicalStructure& structure, int begin)
{
	// The limit is tested where a piece begins, so the last piece may run past it. In "O'Neil "
	// the letters 0-1, the apostrophe 1-2 and the letters 2-6 lead to the space, and the answer is
	// 6. A missing piece, a part of a compound or no separator behind the letters gives none.
	for (int position = begin; position - begin < MaxJoinedWordLength;) {
		const CSegments& pieces = structure.GetOutgoing(position);
		const CSegment* const letters = LongestOf(pieces, IsWrittenInLetters);
		if (letters == nullptr || FirstOf(pieces, [](const CSegment& piece) {
				return piece.IsCompositePartChecked || piece.IsCompositePartOnly;
			}))
			break;
		const CSegment* const separator =
			FirstOf(structure.GetOutgoing(letters->End), std::mem_fn(&CSegment::IsSeparator));
		if (separator == nullptr)
			break;
		// A word without apostrophes ends here at once. The caller then finds its arc in the
		// structure and adds nothing.
		if (!IsApostropheSegment(*separator))
			return letters->End;
		position = separator->End;
	}
	return {};
}

static const CSegment* MergeNameWithApostrophe(const CLexicalAnalyser& analyser, CLexicalStructure& structure,
                                               int begin)
{
	const std::optional<int> end = findEndOfNameWithApostrophes(structure, begin);
	// The test comes before the lookup in the dictionary, so a stretch that already has a reading
	// costs nothing more.
	if (!end || structure.HasArc(begin, *end))
		return nullptr;
	CLexicalSegmentPtr name = analyser.CreateSegment(structure, begin, *end, TKind::Emergency, LexicalClassUnknownWord);
	if (analyser.GetSemanticDictionary() != nullptr && name->Lexemes.empty())
		return nullptr;
	// Set only now, because CreateSegment fills in the plain text of the structure.
	name->Text = ExpandedTextBetween(structure, begin, *end);
	return structure.AddOrFindSegment(std::move(name));
}

void mergeNamesWithApostrophes(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	ForEachPositionOfSign(structure, [&](int& position) {
		const CSegment* const apostrophe = FirstOf(structure.GetOutgoing(position), madeOf(LettersSets::Accents));
		if (apostrophe == nullptr)
			return;
		// The search has to start at the letters before the apostrophe. When the name has several,
		// the first one finds them all.
		const CSegment* const letters = LongestOf(structure.GetIncoming(position), IsWrittenInLetters);
		const CSegment* const name =
			letters != nullptr ? MergeNameWithApostrophe(analyser, structure, letters->Begin) : nullptr;
		// One less than the end, so that a step forward lands just behind it. After "O'Neil" at
		// 0-6 the position is 5; without a name the apostrophe at 1-2 leaves it at 1.
		position = std::max(apostrophe->End, name != nullptr ? name->End : position) - 1;
	});
}

// --- Initials

// Two or three letters with a capital, where nothing else may have ended.
static const CSegment* findLettersOfInitial(const CSegments& beforeDot)
{
	// One such reading is enough to refuse the dot, even if another one fits. A single letter is
	// refused too, so this step deals with two or three letters only.
	if (FirstOf(beforeDot, [](const CSegment& segment) {
			return segment.Kind == TKind::Number || segment.Kind == TKind::Enumeration || segment.IsSeparator() ||
		           lengthOf(segment) == 1;
		}))
		return nullptr;
	return LastOf(beforeDot, [](const CSegment& word) {
		return lengthOf(word) <= 3 && word.CaseTypes.ContainsAny({Morphology::WCT_Proper, Morphology::WCT_Upper}) &&
		       IsWrittenInLetters(word);
	});
}

static bool standsBesideName(const CLexicalStructure& structure, const CSegment& letters, const CSegment& dot)
{
	const auto isName = [&letters](const CSegment& word) {
		using namespace Morphology;
		if (word.Kind == TKind::Initials || word.Kind == TKind::Acronym)
			return true;
		// Letters all in capitals ask for a neighbour in capitals: "Th. Smith" and "TH. SMITH"
		// pass, "TH. Smith" does not. Words of one or two letters and sure grammatical words prove
		// nothing.
		return word.IsWordLike() && lengthOf(word) > 2 && !word.IsSureGrammatical &&
		       (word.CaseTypes.Contains(WCT_Upper) ||
		        (word.CaseTypes.Contains(WCT_Proper) && !letters.CaseTypes.Contains(WCT_Upper)));
	};
	return FirstOf(structure.GetOutgoing(PositionBehindSpaces(structure, dot.End)), isName) ||
	       FirstOf(structure.GetIncoming(PositionBeforeSpaces(structure, letters.Begin)), isName);
}

// Answers the initial that ends at the position now, if it is new.
static const CSegment* addInitialWithDot(const CLexicalAnalyser& analyser, CLexicalStructure& structure, int end)
{
	const CSegments& ending = structure.GetIncoming(end);
	// The dot must be all that ends here, which also keeps an initial from being added twice, as
	// it ends here itself afterwards. At least two characters must follow: in a structure that
	// ends at 10, an end of 8 passes and 9 does not.
	if (ending.size() != 1 || ending[0]->Text != u"." || end > structure.GetEnd() - 2)
		return nullptr;
	const CSegment& dot = *ending[0];
	const CSegment* const letters = findLettersOfInitial(structure.GetIncoming(dot.Begin));
	if (letters == nullptr || !standsBesideName(structure, *letters, dot))
		return nullptr;
	CLexicalSegmentPtr initial =
		analyser.CreateSegment(structure, letters->Begin, end, TKind::Initials, LexicalClassAcronym);
	if (analyser.GetSemanticDictionary() != nullptr && initial->Lexemes.empty())
		return nullptr;
	TakeCompositeEdges(*initial, *letters, dot);
	TakeCaseTypes(*initial, *letters);
	// The pointer is taken before the move, which hands the segment to the structure and leaves
	// the local one empty.
	const CSegment* const added = initial.get();
	structure.AddSegment(std::move(initial));
	return added;
}

void mergeInitialWithDot(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	if (analyser.GetDictionaryContext().IsLanguage({Languages::PL_Chinese, Languages::PL_Japanese}))
		return;
	ForEachPositionOfSign(structure, [&](int& position) {
		const CSegment* const dot = FirstOf(structure.GetOutgoing(position), withText(u"."));
		if (dot == nullptr)
			return;
		// A new initial may be what the one before it has lacked.
		int end = dot->End;
		// In "Th. Ch. Smith" the first dot finds only "Ch" beside it and fails. The second gives
		// "Ch." at 4-7 because of "Smith"; the loop then goes back to 3, where "Th." now has an
		// initial beside it and is added too.
		while (const CSegment* const initial = addInitialWithDot(analyser, structure, end))
			end = PositionBeforeSpaces(structure, initial->Begin);
	});
}

// The first itself when no other follows.
static const CSegment& findLastInitial(const CLexicalStructure& structure, const CSegment& first)
{
	const CUnicodeSet& signs = Languages::GetInterwordPunctuators(structure.Language);
	const auto countSigns = [&signs](const CSegment& initial) {
		return std::ranges::count_if(initial.Text, [&signs](char16_t character) { return signs.Contains(character); });
	};
	const auto signCount = countSigns(first);
	const auto isLink = [&](const CSegment& next) {
		// Only initials with the same number of signs are linked, and the length is measured from
		// the first one, spaces included. If the first has two signs or more, the search below
		// does not start at all.
		return next.Kind == TKind::Initials && countSigns(next) == signCount &&
		       next.End - first.Begin <= MaxJoinedWordLength;
	};
	const CSegment* last = &first;
	while (const CSegment* const next =
	           signCount < 2 ? FirstOf(structure.GetOutgoing(PositionBehindSpaces(structure, last->End)), isLink)
	                         : nullptr)
		last = next;
	return *last;
}

static CLexicalSegmentPtr joinInitials(const CLexicalAnalyser& analyser, const CLexicalStructure& structure,
                                       const CSegment& first)
{
	const CSegment& last = findLastInitial(structure, first);
	// Compared by address: the same segment means that nothing follows, and one initial alone
	// needs no joining.
	if (&last == &first)
		return nullptr;
	auto joined = std::make_unique<CSegment>(TKind::Initials, first.Begin, last.End);
	joined->Text = ExpandedTextBetween(structure, first.Begin, last.End);
	// Corrected before the lookup, so that the lexemes belong to the text that the segment keeps.
	CorrectMixedScriptLettersInPlace(structure.Language, joined->Text);
	joined->Lemma = LexicalClassAcronym;
	if (const CSemanticDictionary* dictionary = analyser.GetSemanticDictionary()) {
		dictionary->FindLexemePatternMatch(joined->Lemma, joined->Text, joined->Lexemes);
		if (joined->Lexemes.empty())
			return nullptr;
	}
	TakeCompositeEdges(*joined, first, last);
	TakeCaseTypes(*joined, first);
	return joined;
}

void mergeInitials(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	structure.ForEachPositionOfKinds({TKind::Initials}, [&](int& position) {
		for (const CSegment* first : structure.GetOutgoing(position)) {
			if (first->Kind != TKind::Initials)
				continue;
			if (CLexicalSegmentPtr joined = joinInitials(analyser, structure, *first)) {
				// Read before the move empties joined. The walk goes on behind the whole row, so
				// its later initials do not start shorter rows of their own.
				position = joined->End;
				structure.AddSegment(std::move(joined));
				// The list in this loop belongs to the position as it was, and the structure has
				// just changed, so the loop must not go on.
				break;
			}
		}
	});
}
