/*
 * Finds mistakes of layout by looking at gaps, hyphens and neighbouring words, and lays a joined
 * or divided reading over the written one. Splits, merges and hyphens build a corrected text and
 * pass it on to be placed as a correction, while spaced letters and duplicates make their segments
 * here. Costs depend on how likely the mistake is, so that a chance match of short words is dearer
 * than a long one. The loops may add to the structure as they go, and so move on by positions.
 */
#include "foundation/Constants.h"
#include "lexical/analysis/SpellingCorrector.h"
#include "lexical/models/TextCharacters.h"

// Mistakes in spaces and hyphens, and words that are written twice.

// Wider gaps are meant.
static constexpr int maxGapInsideWord = 3;
// From this length on two words are hardly halves of one.
static constexpr int lengthOfWholeWord = 6;

// --- Spaced letters

auto CSpellingCorrector::MeasureSpacedLetterRun(std::u16string_view text) const -> CSpacedRun
{
	// Length counts characters, blanks between the letters included: "g a r d e n." gives 11, for
	// the stop ends the run behind the "n". A length of 0 means that no run begins here.
	CSpacedRun run;
	bool areAllCapitals = true;
	for (int i = 0; i + 1 < std::ssize(text); i = run.Length + 1) {
		const char16_t letter = text[i], next = text[i + 1];
		const bool isCapital = Unicode::IsUpperCase(letter);
		// Capitals may only stand at the front of the run: "G a r" and "G A R" go on, but a
		// capital behind a small letter begins something else.
		if (!alphabet.Contains(letter) || (isCapital && !areAllCapitals))
			break;
		areAllCapitals &= isCapital;
		if (IsBlank(next)) {
			run.Length = i + 1;
			continue;
		}
		if (isPunctuation(next)) {
			run.Length = i + 1;
			break;
		}
		// One space may be missing.
		const bool isDoubled = !isCapital && alphabet.Contains(next) && i + 2 < std::ssize(text) &&
		                       Unicode::GetSymbolCase(next) == Unicode::GetSymbolCase(letter);
		// The second pair without a space ends the run, as does a pair with no blank behind it.
		// The length then stays at the last letter accepted.
		if (!isDoubled || ++run.DoubledCount > 1 || !IsBlank(text[i + 2]))
			break;
		run.Length = i + 2;
	}
	return run;
}

void CSpellingCorrector::joinSpacedLetters(int begin, int end, CLexicalStructure& structure) const
{
	CUnicodeString letters(structure.GetText(begin, end));
	// The letters are analysed without their blanks, as a text of their own that begins at 0.
	std::erase_if(letters, IsBlank);
	const auto joined = analyser.buildLexicalGLD(0, CEngineTextWithFormatting(letters));
	bool isWord = false;
	while (!joined->GetOutgoing(0).empty()) {
		CLexicalSegmentPtr word = joined->DetachSegment(joined->GetOutgoing(0).back());
		// Only a dictionary word that takes up all the letters explains the run; one that covers a
		// part of them does not.
		if (!DictionaryWordSegmentKinds.Contains(word->Kind) || word->End != joined->GetEnd())
			continue;
		// The word has as many positions as the run with its blanks, not as many as it has
		// letters.
		word->Begin = word->InternalBegin = begin;
		word->End = word->InternalEnd = end;
		word->IsSpelledIncorrectly = true;
		structure.AddOrFindSegment(std::move(word));
		isWord = true;
	}
	// Letters that join to no word stay as they were written.
	if (isWord)
		structure.DeleteRange(begin, end);
}

void CSpellingCorrector::CorrectSpacedLetters(CLexicalStructure& structure)
{
	// Measured with the blanks, so it takes four letters ("g a r d" is 7), or five if a space is
	// missing ("ga r d e" is 8 - 1 = 7, but "ga r d" only 6 - 1 = 5).
	constexpr int minLength = 6;
	for (int begin = structure.GetBegin(); begin < structure.GetEnd(); ++begin) {
		if (structure.GetNode(begin) == nullptr)
			continue;
		const char16_t before = structure.GetCharacterBefore(begin);
		// A run may not begin inside a word, or the last "t" of "cat a b c" would be its first
		// letter.
		if (!IsUnicodeSpace(before) && IsValidTextCharacter(before) && !isPunctuation(before))
			continue;
		const CSpacedRun run = MeasureSpacedLetterRun(structure.GetText(begin, structure.GetEnd()));
		const int end = begin + run.Length;
		if (run.Length == 0 || structure.GetIncoming(end).empty())
			continue;
		if (run.Length - run.DoubledCount >= minLength)
			joinSpacedLetters(begin, end, structure);
		// Goes on behind the run even if it was too short or made no word, so that its tail is not
		// measured as a run of its own.
		begin = end;
	}
	writeToLog(structure, u"After haphasard text coorection");
}

// --- Splits

bool CSpellingCorrector::IsWordLikeSegment(const CLexicalSegment& segment) const
{
	// Unknown words and acronyms count only if they are written wholly in the letters of the
	// language; one with a digit does not.
	return DictionaryWordSegmentKinds.Contains(segment.Kind) ||
	       ((segment.Lemma == LexicalClassUnknownWord || segment.Lemma == LexicalClassAcronym) &&
	        alphabet.ContainsAll(segment.Text));
}

// Goes from part to part of a compound. Positions are taken in their order, so each is looked at once, however many
// readings lead to it.
template <class TIsNearer, class TForEachPart>
static int findFarthestPartBorder(int position, TIsNearer isNearer, TForEachPart forEachPart)
{
	// Sorted from near to far and without repeats. A new border is farther than the one being
	// looked at, so it is inserted behind it and the index stays right.
	CShortArray<int, 8> borders;
	borders.push_back(position);
	for (int i = 0; i < borders.size(); ++i) {
		forEachPart(borders[i], [&](int border, bool goesOn) {
			// A border counts even if the word ends there; only the search beyond it is given up.
			position = std::max(position, border, isNearer);
			if (!goesOn)
				return;
			const int* const place = std::lower_bound(borders.begin(), borders.end(), border, isNearer);
			if (place == borders.end() || *place != border)
				borders.insert(place, border);
		});
	}
	return position;
}

// Answers the position itself if no word ends there. From a part that is joined to something on
// its left the search goes on; "farther" means a smaller position here.
int CSpellingCorrector::FindWordBegin(int position, const CLexicalStructure& structure) const
{
	return findFarthestPartBorder(position, std::greater(), [&](int end, auto addBorder) {
		for (const CLexicalSegment* segment : structure.GetIncoming(end)) {
			if (IsWordLikeSegment(*segment))
				addBorder(segment->Begin, segment->RightCompositePart);
		}
	});
}

int CSpellingCorrector::FindWordEnd(int position, const CLexicalStructure& structure) const
{
	return findFarthestPartBorder(position, std::less(), [&](int begin, auto addBorder) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(begin)) {
			if (IsWordLikeSegment(*segment))
				addBorder(segment->End, segment->LeftCompositePart);
		}
	});
}

void CSpellingCorrector::correctSplit(int leftEnd, int rightBegin, CLexicalStructure& structure)
{
	using namespace Morphology;
	// Whole compounds are taken on both sides, and the longest readings of them. A bound that has
	// not moved means that there is no word on that side.
	const int begin = FindWordBegin(leftEnd, structure), end = FindWordEnd(rightBegin, structure);
	if (begin == leftEnd || end == rightBegin)
		return;
	const std::u16string_view left = structure.GetText(begin, leftEnd), right = structure.GetText(rightBegin, end);
	const bool hasUnknownSide = structure.HasSegmentOfKind(TLexicalSegmentKind::Emergency, begin, leftEnd) ||
	                            structure.HasSegmentOfKind(TLexicalSegmentKind::Emergency, rightBegin, end);
	// Two long words that are both known are taken as meant.
	if (std::min(left.size(), right.size()) >= lengthOfWholeWord && !hasUnknownSide)
		return;
	// Letter by letter only if a side is unknown, the gap does not lie between two dictionary
	// words, and both sides are in small letters. Parts of words may then be used as well.
	const bool isAligned = hasUnknownSide &&
	                       !(structure.HasIncomingSegmentOfKinds(DictionaryWordSegmentKinds, leftEnd) &&
	                         structure.HasOutgoingSegmentOfKinds(DictionaryWordSegmentKinds, rightBegin)) &&
	                       CalculateCapitalizationTypes(left).Contains(WCT_Lower) &&
	                       CalculateCapitalizationTypes(right).Contains(WCT_Lower);
	const CSpan span = {.Begin = begin, .End = end, .IsAligned = isAligned};

	constexpr int splitCost = 20;
	// The morphology is first asked about the text with one blank in it, whatever the gap was.
	joinedText.assign(left).append(1, u' ').append(right);
	context.Morphology->GetSuggestions(joinedText, suggestions);
	if (!suggestions.empty()) {
		// Gathered first and added together: paths may use what the structure holds, so a
		// suggestion added at once could support the next one.
		CSegments segments;
		for (const auto& [text, variant] : suggestions) {
			if (text != joinedText)
				std::ranges::move(ApplyCorrection(span, {text, splitCost, variant}, structure),
				                  std::back_inserter(segments));
		}
		addSegments(std::move(segments), structure);
		// Suggestions settle the matter, even if none of them could be placed.
		return;
	}
	if (std::max(left.size(), right.size()) < 2)
		return;

	// Short words make another one by chance.
	constexpr int maxShortLength = 4, shortWordCost = 80, mistakeCost = 240;
	const int length = static_cast<int>(left.size() + right.size());
	// Compounds are accepted only for an aligned span; otherwise two ordinary words would too
	// easily pass as one.
	const std::uint32_t flags = AF_RareForms | AF_MarkMisspelled | (isAligned ? 0u : AF_NoCompounds);
	const auto isWord = [&] { return context.Morphology->CheckWord(joinedText, flags) == TWordStatus::Correct; };
	// The hyphen takes the place of the blank first, and is removed if that makes no word. Up to
	// four letters only the form with a hyphen is tried, so "gar den" is asked as "gar-den" and
	// then as "garden".
	joinedText[left.size()] = u'-';
	if (!isWord()) {
		joinedText.erase(left.size(), 1);
		if (length <= maxShortLength || !isWord())
			return;
	}
	// The longer the word, the less likely it is a coincidence: 5 letters cost 240 / 5 + 20 = 68,
	// 6 cost 60 and 12 cost 40, while up to 4 cost 80.
	addCorrection(span, {joinedText, length > maxShortLength ? mistakeCost / length + splitCost : shortWordCost},
	              structure);
}

void CSpellingCorrector::CorrectSplits(CLexicalStructure& structure)
{
	int position = structure.GetBegin();
	while (const CLexicalSegment* space =
	           structure.FindSegmentOfKinds(SpaceSegmentKinds, position, structure.GetEnd())) {
		const int gapEnd = structure.SkipForwardOverKinds(SpaceAndLineBreakSegmentKinds, space->End);
		// The gap is measured with its line breaks, and something must begin behind it.
		if (gapEnd - space->Begin <= maxGapInsideWord && !structure.GetOutgoing(gapEnd).empty())
			correctSplit(space->Begin, space->End, structure);
		position = gapEnd + 1;
	}
	writeToLog(structure, u"After splits correction");
}

// --- Merges

bool CSpellingCorrector::correctMerge(const CLexicalSegment& word, CLexicalStructure& structure) const
{
	// Asked in both directions below, so a blank is put in wherever letters and digits or joiners
	// meet: "garden1234" becomes "garden 1234", and "12garden" becomes "12 garden".
	const auto isBorder = [this](char16_t letter, char16_t sign) {
		return alphabet.Contains(letter) && DigitsAndJoiners.Contains(sign);
	};
	CUnicodeString spaced;
	for (const char16_t character : word.Text) {
		if (!spaced.empty() && (isBorder(spaced.back(), character) || isBorder(character, spaced.back())))
			spaced += u' ';
		spaced += character;
	}
	// Two words over one written word are mapped by edit distance: the letters and digits keep
	// their places, and the blank between them has no width.
	CSegments segments = ApplyCorrection({word.Begin, word.End, word.CaseTypes}, {spaced, 1}, structure);
	if (segments.empty())
		return false;
	// The words are written as they should be: the digits bear the blame.
	for (const CLexicalSegmentPtr& segment : segments) {
		if (!DigitsAndJoiners.ContainsAny(segment->Text)) {
			segment->IsSpelledIncorrectly = false;
			segment->SpellingCorrectionCost = {};
		}
	}
	addSegments(std::move(segments), structure);
	return true;
}

void CSpellingCorrector::CorrectMerges(CLexicalStructure& structure)
{
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		// The loop must stop once a correction is placed, since that may change the list it runs
		// over. If nothing was placed the list is as it was, and the next reading may be tried.
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->Kind == TLexicalSegmentKind::Emergency && !segment->IsCompositeFallback &&
			    DigitsAndJoiners.ContainsAny(segment->Text) && correctMerge(*segment, structure))
				break;
		}
	}
	writeToLog(structure, u"After merges correction");
}

// --- Hyphenation

bool CSpellingCorrector::mayBeHalvesOfWord(const CLexicalSegment& left, const CLexicalSegment& right, bool hasGap) const
{
	// A single letter is no half. Both halves must also be free on their outer sides, or the
	// joined word would begin or end in the middle of a compound.
	const auto mayBeHalf = [this](const CLexicalSegment& half) {
		return half.End - half.Begin > 1 && IsWordLikeSegment(half);
	};
	// Matters only without a gap: a hyphen directly between two long dictionary words is taken as
	// meant, while a gap behind it still speaks for a broken word.
	const auto isWholeWord = [](const CLexicalSegment& half) {
		return DictionaryWordSegmentKinds.Contains(half.Kind) && half.End - half.Begin >= lengthOfWholeWord;
	};
	return mayBeHalf(left) && mayBeHalf(right) && !left.RightCompositePart && !right.LeftCompositePart &&
	       !(right.Kind == TLexicalSegmentKind::Word && LettersSets::Vowels.Contains(right.Text[0])) &&
	       (hasGap || !isWholeWord(left) || !isWholeWord(right));
}

void CSpellingCorrector::CorrectHyphenation(CLexicalStructure& structure)
{
	constexpr int cost = 30;
	int position = structure.GetBegin();
	while (const CLexicalSegment* hyphen =
	           structure.FindSegmentOfCharacters(HyphenAndNot, position, structure.GetEnd())) {
		// Set before the checks, so that each way through the loop moves on.
		position = hyphen->End + 1;
		const int gapEnd = structure.SkipForwardOverKinds(SpaceAndLineBreakSegmentKinds, hyphen->End);
		if (gapEnd - hyphen->End > maxGapInsideWord || structure.GetIncoming(hyphen->Begin).empty() ||
		    structure.GetOutgoing(gapEnd).empty())
			continue;
		// Only the first reading on each side is looked at. In "gar- den" these are 0–3 and 5–8,
		// with the gap 4–5, and "garden" is laid over 0–8.
		const CLexicalSegment& left = *structure.GetIncoming(hyphen->Begin)[0];
		const CLexicalSegment& right = *structure.GetOutgoing(gapEnd)[0];
		if (mayBeHalvesOfWord(left, right, gapEnd != hyphen->End) && !structure.HasArc(left.Begin, gapEnd))
			addCorrection({left.Begin, right.End}, {left.Text + right.Text, cost}, structure);
	}
	writeToLog(structure, u"After hyphenation correction");
}

// --- Duplicates

const CLexicalSegment* CSpellingCorrector::findDuplicate(const CLexicalSegment& word,
                                                         const CLexicalStructure& structure) const
{
	constexpr int maxLength = 3;
	const auto isPlainWord = [](const CLexicalSegment& segment) {
		return segment.Kind == TLexicalSegmentKind::Word && !segment.LeftCompositePart && !segment.RightCompositePart;
	};
	// Exactly one space must follow, as the word behind it is looked for at End + 1. Only words of
	// up to three letters are taken, such as "the the".
	if (word.End - word.Begin > maxLength || !isPlainWord(word) || word.IsSpelledIncorrectly ||
	    structure.SkipForwardOverKinds(SpaceSegmentKinds, word.End) != word.End + 1)
		return nullptr;
	for (const CLexicalSegment* next : structure.GetOutgoing(word.End + 1)) {
		if (isPlainWord(*next) && next->Lemma == word.Lemma &&
		    Unicode::AreCaseInsensitiveEqual(next->Text, word.Text, context.Language, Unicode::SP_Only))
			return next;
	}
	return nullptr;
}

void CSpellingCorrector::MergeDuplicates(CLexicalStructure& structure)
{
	constexpr int sameCaseCost = 50, otherCaseCost = 70;
	for (int position = structure.GetBegin(); position < structure.GetEnd(); ++position) {
		const CLexicalStructure::CArcs& segments = structure.GetOutgoing(position);
		// The count is taken beforehand, since the merged words begin at this position too and are
		// not to be looked at.
		for (int i = 0, count = segments.size(); i < count; ++i) {
			const CLexicalSegment* const duplicate = findDuplicate(*segments[i], structure);
			if (duplicate == nullptr)
				continue;
			// A copy of the first word is stretched over both, and the written two stay beside it:
			// "the the" gives 0–7 at a cost of 50, and "The the" the same at 70.
			auto both = std::make_unique<CLexicalSegment>(*segments[i]);
			both->End = both->InternalEnd = duplicate->End;
			both->IsSpelledIncorrectly = true;
			both->SpellingCorrectionCost = QualityUnit * (both->Text == duplicate->Text ? sameCaseCost : otherCaseCost);
			structure.AddSegment(std::move(both));
		}
	}
	writeToLog(structure, u"After duplicates merge");
}
