/*
 * Finds what may have been meant by a word that is misspelt, and adds it to the lexical structure
 * as a further reading. One pass takes known words position by position. The other collects the
 * unknown words of the whole text by their spelling, and then corrects a spelling for all its
 * occurrences together. Both rank the morphology's candidates by cost and place the cheapest
 * within a limit that grows with the length of the stretch. The words of the text are gathered
 * once and kept, because candidates that the text itself uses cost less.
 */
#include "foundation/Constants.h"
#include "lexical/analysis/SpellingCorrector.h"

// Mistakes inside of words: the morphology says what may be meant.

// Among shorter words too many are alike.
static constexpr int lengthOfDistinctWord = 8;

// Capitals may make a name, which nobody should correct lightly.
static bool isCapitalizedForCorrection(const CLexicalSegment& word)
{
	using namespace Morphology;
	// A word without case types counts as capitalised too, which makes its correction dearer. An
	// occasional capital counts when it is both written and among the classifying types.
	return word.CaseTypes.IsEmpty() ||
	       word.CaseTypes.ContainsAny({WCT_Proper, WCT_Upper, WCT_ProperAndOccasionalProper}) ||
	       (word.CaseTypes & word.ClassifyingCaseTypes).Contains(WCT_OccasionalProper);
}

// Nor what may be an abbreviation.
static int getCorrectionWeight(bool isCapitalized, int begin, int end, const CLexicalStructure& structure)
{
	// Seven characters with a dot behind them may be an abbreviation; eight may not. The dot is
	// looked for in the text, outside of the word.
	const bool mayBeAbbreviation =
		end - begin < lengthOfDistinctWord && structure.GetText(end, structure.GetEnd()).starts_with(u'.');
	// The weight multiplies costs in addBestCorrections. Both doubts together still make 2, not 4.
	return isCapitalized || mayBeAbbreviation ? 2 : 1;
}

// --- Ranking and placing

auto CSpellingCorrector::getSuggestedCorrections(std::u16string_view word) -> CCorrections
{
	// Suggestions come without a cost, so all start from the same one, and rankCorrections tells
	// them apart.
	constexpr int cost = 5;
	context.Morphology->GetSuggestions(word, suggestions);
	CCorrections corrections;
	for (const auto& [text, variant] : suggestions)
		corrections.push_back({text, cost, variant});
	return corrections;
}

const CStringSet& CSpellingCorrector::getTextWords(const CLexicalStructure& structure)
{
	// The set is made at the first request and then stays as it is, so corrections placed later do
	// not add their words to it.
	if (textWords)
		return *textWords;
	CStringSet words;
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (DictionaryWordSegmentKinds.Contains(segment->Kind)) {
				// Form and lemma both go in: a candidate is also favoured if the text has another
				// form of the same word and the candidate is its lemma.
				words.insert(segment->Text);
				words.insert(segment->Lemma);
			}
		}
	}
	return textWords.emplace(std::move(words));
}

// Turns the costs into their final order, cheapest first, on which addBestCorrections relies when
// it stops at the first candidate that is too dear. The weight for capitals and abbreviations
// comes later, as it differs between occurrences.
void CSpellingCorrector::rankCorrections(std::u16string_view word, CCorrections& corrections,
                                         const CLexicalStructure& structure)
{
	// The longer a word that does not look like the language, the surer it is a mistake.
	constexpr int maxUntestedLength = 4;
	const int length = static_cast<int>(word.size());
	const bool looksWrong = length > maxUntestedLength && context.LanguageProperties.HasTrigramTest &&
	                        !context.Morphology->TestTrigrams(word);
	// Short words pay for being short, and words that fail the trigram test get a rebate for each
	// letter beyond four. Five letters that look right add 3; ten that look wrong add 0 - 6 = -6,
	// which the lower bound of 1 then stops: a cost of 5 becomes 1.
	const int extraCost = std::max(0, lengthOfDistinctWord - length) - (looksWrong ? length - maxUntestedLength : 0);

	const CStringSet& words = getTextWords(structure);
	for (auto correction = corrections.begin(); correction != corrections.end(); ++correction) {
		int& cost = correction->Cost;
		cost = std::max(1, cost + extraCost);
		if (!words.contains(correction->Text))
			continue;
		// Halved and rounded up, so that 8 becomes 4, 5 becomes 3, and 1 stays 1 instead of
		// falling to 0.
		cost = (cost + 1) / 2;
		const auto isDearer = [cost](const CCorrection& other) { return other.Cost > cost; };
		// Moves the candidate before the first dearer one among those already dealt with, and
		// keeps the order of the rest. The slot it leaves takes a candidate that already has its
		// final cost, so the loop can go on with the next one. If none is dearer, nothing moves.
		std::rotate(std::find_if(corrections.begin(), correction, isDearer), correction, correction + 1);
	}
}

bool CSpellingCorrector::hasSeveralWords(const CCorrection& correction)
{
	return correction.Text.find(u' ') != correction.Text.npos;
}

// Removes acronym readings inside of the span where a misspelt segment covers the same stretch, so
// that the letters do not compete with the words that replace them. Readings at the begin of the
// span stay, since the walk starts one position behind it.
void CSpellingCorrector::detachReplacedLetters(const CSpan& span, CLexicalStructure& structure)
{
	for (int position = span.Begin + 1; position < span.End; ++position) {
		const CLexicalStructure::CArcs& segments = structure.GetOutgoing(position);
		// Walked from the end, because detaching takes segments out of the list that is being
		// read.
		for (int i = segments.size(); i-- > 0;) {
			const CLexicalSegment& letters = *segments[i];
			const auto replacesThem = [&letters](const CLexicalSegment* other) {
				return other->IsSpelledIncorrectly && other->End == letters.End;
			};
			if (letters.Kind == TLexicalSegmentKind::Acronym && std::ranges::any_of(segments, replacesThem))
				structure.DetachSegment(segments[i]);
		}
	}
}

// Places the candidates until one is too dear, and returns the cost of the cheapest one placed, or
// nothing if none could be. The candidates must come in ascending order of cost.
std::optional<int> CSpellingCorrector::addBestCorrections(const CSpan& span, int weight,
                                                          const CCorrections& corrections,
                                                          CLexicalStructure& structure) const
{
	constexpr int window = 5;
	// A stretch of 6 characters gives 44, so with weight 2 a candidate of cost 21 is still tried
	// and one of 22 ends the loop.
	int limit = 2 * (span.End - span.Begin) + 32;
	std::optional<int> best;
	// Taken as a copy, since the weight holds for this span only and the same list serves the
	// other occurrences.
	for (CCorrection correction : corrections) {
		correction.Cost *= weight;
		if (correction.Cost >= limit)
			break;
		if (addCorrection(span, correction, structure) && (!best || correction.Cost < *best)) {
			best = correction.Cost;
			// Once something fits, only what is nearly as good may follow: after a best cost of 4,
			// candidates up to 8 are tried and 9 ends the loop.
			limit = std::min(limit, correction.Cost + window);
		}
	}
	return best;
}

// --- Known words

static bool isKnownWordToCorrect(const CLexicalSegment& segment)
{
	// Pieces of compounds are left alone, and so are words that are themselves corrections.
	const bool isWord = DictionaryWordSegmentKinds.Contains(segment.Kind) && !segment.IsSpelledIncorrectly;
	return (isWord || segment.Kind == TLexicalSegmentKind::Acronym) && !segment.LeftCompositePart &&
	       !segment.RightCompositePart;
}

void CSpellingCorrector::CorrectKnownWords(CLexicalStructure& structure)
{
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		const CLexicalStructure::CArcs& segments = structure.GetOutgoing(position);
		CShortArray<int, 8> ends; // several readings of one stretch are corrected once
		// The list is read by index up to a count taken beforehand, because placing a correction
		// may add arcs at this very position. Detaching letters touches later positions only, so
		// it cannot shorten this list.
		for (int i = 0, count = segments.size(); i < count; ++i) {
			const CLexicalSegment& word = *segments[i];
			// The end is noted last, so a segment that is no candidate does not use it up for a
			// word that ends at the same place.
			if (!isKnownWordToCorrect(word) || !AddOnce(ends, word.End))
				continue;
			CCorrections corrections = getSuggestedCorrections(word.Text);
			if (corrections.empty())
				continue;
			rankCorrections(word.Text, corrections, structure);
			// "The girl's old": the blank between the words that are meant is written nowhere.
			const bool meansSeveralWords = std::ranges::any_of(corrections, hasSeveralWords);
			const CSpan span = {word.Begin, word.End, word.CaseTypes,
			                    word.Kind == TLexicalSegmentKind::Acronym || meansSeveralWords};
			// The cost returned is not needed here: the known word keeps its own reading beside
			// the corrections, whatever they cost.
			addBestCorrections(span,
			                   getCorrectionWeight(isCapitalizedForCorrection(word), word.Begin, word.End, structure),
			                   corrections, structure);
			if (meansSeveralWords)
				detachReplacedLetters(span, structure);
		}
	}
	writeToLog(structure, u"After known word spelling correction");
}

// --- Unknown words

// Over hyphens and apostrophes and the words behind them, in the direction of the arcs.
template <class TGetArcs>
int CSpellingCorrector::extendSpan(int position, TGetArcs getArcs, int CLexicalReading::*farEnd) const
{
	// Positions fall on the way to the left and rise on the way to the right, so progress is
	// measured as a distance from the start.
	const auto getDistance = [start = position](int to) { return std::abs(to - start); };
	const auto isJoiner = [](const CLexicalSegment* segment) {
		return segment->IsSeparator() && WordDashesAndAccents.ContainsAll(segment->Text);
	};
	const auto isPiece = [this](const CLexicalSegment* segment) {
		using enum TLexicalSegmentKind;
		return CLexicalSegmentKindSet{Word, RigidForm, Emergency, Acronym}.Contains(segment->Kind) &&
		       std::ranges::none_of(segment->Text, [this](char16_t character) { return isPunctuation(character); });
	};
	const auto skipPiece = [&](int from) {
		// If no piece goes further, the start is returned, which is how the loop below notices
		// that it is done.
		int farthest = from;
		for (const CLexicalSegment* segment : getArcs(from)) {
			if (getDistance(segment->*farEnd) > getDistance(farthest) && isPiece(segment))
				farthest = segment->*farEnd;
		}
		return farthest;
	};
	// Each turn crosses one joiner and then all pieces that touch behind it. From the end of "re"
	// in "re-enter-ed" it goes to the end of "enter", then to that of "ed". The length is tested
	// between turns only, so the result may exceed the limit and callers have to check it.
	while (getDistance(position) <= maxSpanLength) {
		const CLexicalStructure::CArcs& arcs = getArcs(position);
		const auto joiner = std::find_if(arcs.begin(), arcs.end(), isJoiner);
		if (joiner == arcs.end())
			break;
		int reached = (*joiner)->*farEnd;
		for (int next; (next = skipPiece(reached)) != reached;)
			position = reached = next;
		// A joiner with no piece behind it is not taken in: the position still lies before it, and
		// a trailing hyphen stays outside.
		if (position != reached)
			break;
	}
	return position;
}

int CSpellingCorrector::ExtendSpanLeft(const CLexicalSegment& segment, const CLexicalStructure& structure) const
{
	const auto getIncoming = [&structure](int position) -> auto& { return structure.GetIncoming(position); };
	return extendSpan(segment.Begin, getIncoming, &CLexicalReading::Begin);
}

int CSpellingCorrector::ExtendSpanRight(const CLexicalSegment& segment, const CLexicalStructure& structure) const
{
	const auto getOutgoing = [&structure](int position) -> auto& { return structure.GetOutgoing(position); };
	return extendSpan(segment.End, getOutgoing, &CLexicalReading::End);
}

static bool isUnknownWordToCorrect(const CLexicalSegment& segment)
{
	// Corrections carry the mark of wrong spelling, so they are not taken for unknown words in
	// their turn.
	return segment.Kind == TLexicalSegmentKind::Emergency && !segment.IsSpelledIncorrectly &&
	       !segment.IsCompositeFallback &&
	       (segment.Lemma == LexicalClassUnknownWord || segment.Lemma == LexicalClassForeignWord);
}

// What the morphology knows is no mistake: only the dictionary lacks it.
bool CSpellingCorrector::isKnownToMorphology(std::u16string_view word) const
{
	return context.Morphology->CheckWord(word, Morphology::AF_AnyCase) != Morphology::TWordStatus::Unknown;
}

// Files each unknown stretch under its spelling, by itself and, where hyphens or apostrophes join
// it to neighbours, as the joined word too. The structure is only read here.
void CSpellingCorrector::CollectUnknownWords(COccurrenceMap& words, const CLexicalStructure& structure) const
{
	constexpr TLexicalSegmentKind word = TLexicalSegmentKind::Word;
	const auto isWholeAndUnknown = [&structure](int begin, int end) {
		// A dictionary word that begins right at the end, or one that covers the same stretch,
		// rules the stretch out.
		return !structure.HasOutgoingSegmentOfKind(word, end) && !structure.HasSegmentOfKind(word, begin, end);
	};
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		CShortArray<int, 8> ends;
		for (CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (!isUnknownWordToCorrect(*segment) || structure.HasIncomingSegmentOfKinds({word}, position) ||
			    !AddOnce(ends, segment->End))
				continue;
			const int begin = ExtendSpanLeft(*segment, structure), end = ExtendSpanRight(*segment, structure);
			// If the joined stretch is too long, it is dropped, but the piece may still be
			// corrected by itself.
			const bool isPart = (begin < position || end > segment->End) && end - begin <= maxSpanLength;
			const CUnicodeString whole(isPart ? structure.GetText(begin, end) : std::u16string_view());
			if (isPart && isKnownToMorphology(whole))
				continue;
			if (isWholeAndUnknown(position, segment->End))
				words[segment->Text].push_back({position, segment->End, segment->CaseTypes, segment});
			// The joined word has no segment of its own. The null pointer later means that there
			// is nothing to detach, and that the word may be a name.
			if (isPart && isWholeAndUnknown(begin, end))
				words[whole].push_back({begin, end, CalculateCapitalizationTypes(whole), nullptr});
		}
	}
}

void CSpellingCorrector::findSimilarWords(std::u16string_view word, const CUnknownWordOccurrence& occurrence,
                                          const CLexicalStructure& structure,
                                          CArray<Morphology::CSpellingCorrection>& similar) const
{
	using namespace Morphology;
	constexpr int minLength = 5, maxCount = 5;
	const CLexicalSegment* const segment = occurrence.Segment;
	if (word.size() < minLength || isKnownToMorphology(word))
		return;
	const bool mayBeName = segment == nullptr || !occurrence.CaseTypes.Contains(WCT_Lower);
	// A positive switch turns look-alike letters on, zero turns them off, and a negative one
	// leaves it to where the text came from.
	const bool isScanned = ocrSwitch > 0 || (ocrSwitch < 0 && structure.AnalysedText.IsImportedFromOCR);
	const std::uint32_t flags = CF_WholeWords | CF_InflectedForms | CF_RareForms | (mayBeName ? CF_Names : 0u) |
	                            (isScanned ? CF_LookAlikes : 0u);
	context.Morphology->GetCorrections(word, flags, maxCount, similar);
}

void CSpellingCorrector::correctUnknownWord(std::u16string_view word, const COccurrences& occurrences,
                                            CLexicalStructure& structure)
{
	CCorrections corrections = getSuggestedCorrections(word);
	const bool isAligned = !corrections.empty();
	// A slip of the hand is not made twice.
	CArray<Morphology::CSpellingCorrection> similar;
	// Similar words are sought only if there is no direct suggestion and the spelling occurs a
	// single time.
	if (corrections.empty() && occurrences.size() == 1)
		findSimilarWords(word, occurrences[0], structure, similar);
	for (const auto& [text, cost] : similar)
		corrections.push_back({text, cost});
	if (corrections.empty())
		return;
	rankCorrections(word, corrections, structure);

	constexpr int leastDoubtfulCost = 5;
	for (const auto& [begin, end, caseTypes, segment] : occurrences) {
		const bool isCapitalized = segment != nullptr && isCapitalizedForCorrection(*segment);
		const CSpan span = {begin, end, caseTypes, isAligned};
		const std::optional<int> best =
			addBestCorrections(span, getCorrectionWeight(isCapitalized, begin, end, structure), corrections, structure);
		if (isAligned && std::ranges::any_of(corrections, hasSeveralWords))
			detachReplacedLetters(span, structure);
		// A cheap enough correction replaces the unknown reading instead of standing beside it.
		// Eight letters that look right cost 5 and keep it; if the text has the suggested word
		// elsewhere, the cost is 3 and the unknown reading goes.
		if (best && *best < leastDoubtfulCost && !isCapitalized && segment != nullptr)
			structure.DetachSegment(segment);
	}
}

void CSpellingCorrector::CorrectUnknownWords(CLexicalStructure& structure)
{
	COccurrenceMap words;
	// Collecting ends before the first correction is placed, so corrections cannot influence which
	// words count as unknown. A segment is filed under one occurrence at most, and is therefore
	// detached at most once.
	CollectUnknownWords(words, structure);
	for (const auto& [word, occurrences] : words)
		correctUnknownWord(word, occurrences, structure);
	writeToLog(structure, u"After unknown word spelling correction");
}
