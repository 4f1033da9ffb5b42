/*
 * Finds the words that begin at a position. AddSegments cuts out the run of free text,
 * canBeginWord tests its start, and CollectCandidateLengths lists where a word may end. Each
 * length becomes a candidate for the morphology, first as a simple word, then, where it pays, as a
 * compound. One candidate object serves all lengths: text and position map are refilled, while
 * accepted and pending segments gather until PromotePendingSegments and AddWordSegments bring them
 * into the structure. Offsets inside a run count expanded characters; segments use original
 * positions.
 */
#include "lexical/models/WordModel.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;

CWordModel::CWordModel(CPtr<const CContext> context, bool useMorphologyLemmas, int dictionaryFreeMode,
                       int morphologyFlag)
	: CMorphologyModel(std::move(context), useMorphologyLemmas, morphologyFlag), AnalysisCache(2001)
{
	// Done in the body, as the check asks for the dictionary of the base class, which is ready by
	// then.
	SetDictionaryFreeMode(dictionaryFreeMode);
}

// Mode 1 needs a context without a dictionary, mode 0 goes with either, and other values are
// refused.
void CWordModel::SetDictionaryFreeMode(int mode)
{
	Verify(mode == 0 || (mode == 1 && GetDictionary() == nullptr),
	       "an analysis with a dictionary can't be without one");
	WordAnalyser.DictionaryFreeMode = mode != 0;
}

void CWordModel::AddSegments(int position, CLexicalStructure& structure)
{
	const int begin = structure.GetExpandedBegin(position);
	const int end = structure.GetExpandedEnd(position + structure.GetFreeLength(position));
	// The second test also keeps the run from being empty, which canBeginWord relies on when it
	// reads the first character.
	if (structure.GetOriginalPosition(begin) != position || begin >= end)
		return; // inside of a ligature
	CRun run = {structure, position, begin, structure.GetExpandedText().substr(begin, end - begin)};
	// Has to come before the lengths are collected: it also sets IsBracketed and FollowsJoiner in
	// the run, which the later steps read.
	if (!canBeginWord(run))
		return;
	CLengths lengths;
	CollectCandidateLengths(run, lengths);

	CWordCandidate candidate;
	candidate.Start = position;
	bool isFound = false;
	for (const int length : lengths) {
		if (isKnownPart(run, length))
			continue;
		const bool isBroken = fillCandidate(run, length, candidate);
		// AnalyseCandidate reads the first and last character, so an empty text mustn't reach it.
		// A candidate broken by a gap isn't taken for half of a joined word.
		if (!candidate.Text.empty())
			isFound |= AnalyseCandidate(candidate, !isBroken && touchesJoiner(run, length), isBroken);
	}
	// Waits until all lengths are done, since a word found at one length decides about segments
	// left pending at another.
	PromotePendingSegments(candidate, isFound);
	AddWordSegments(candidate.AcceptedSegments, structure);
}

bool CWordModel::isWordCharacter(char16_t character) const
{
	return Context->IsAlphabetCharacter(character) || InvisibleWordChars.Contains(character);
}

// A quotation that begins with a capital of its own: "[T]he cat …".
bool CWordModel::hasBracketedCapital(const CRun& run) const
{
	const std::u16string_view text = run.Text;
	const auto isLetter = [this](char16_t character) {
		return Context->IsAlphabetCharacter(character) && !IsWordSeparator(character);
	};
	// Four characters are needed, as in "[T]h": the letter in its brackets and one more letter
	// after them.
	if (text.size() < 4 || text[0] != u'[' || !isLetter(text[1]) || text[2] != u']' || !isLetter(text[3]))
		return false;
	// At the begin of the text no quotation mark is asked for.
	if (run.Begin == 0)
		return true;
	const char16_t before = run.Structure.GetExpandedText()[run.Begin - 1];
	return before == u'"' || before == u'\'' || LettersSets::InitialQuotePunctuationMarks.Contains(before);
}

bool CWordModel::canBeginWord(CRun& run) const
{
	run.IsBracketed = hasBracketedCapital(run);
	const char16_t first = run.Text.front();
	// A bracketed start is let past, since its first sign is the bracket and not a letter.
	if (!run.IsBracketed && (!isWordCharacter(first) || WordBoundaryChars.Contains(first)))
		return false;
	if (run.Begin == 0)
		return true;

	const char16_t before = run.Structure.GetExpandedText()[run.Begin - 1];
	const bool isFormattingChange = run.Structure.IsFormattingChangeAt(run.Begin);
	// A change of formatting right after a word character counts like a hyphen: the run may be the
	// second half of a word.
	run.FollowsJoiner = Context->LanguageProperties.JoiningCharacters.find(before) != CUnicodeString::npos ||
	                    (isFormattingChange && isWordCharacter(before));
	// The last test sees just those spaces and signs whose segments are in the structure already,
	// so they must be added before the words that follow them.
	return isFormattingChange || IsWordSeparator(before) || Context->IsListMarkerSymbol(before) ||
	       run.Structure.HasIncomingSegmentOfKinds(SpacingAndPunctuatorSegmentKinds, run.Position);
}

void CWordModel::AddCandidateLength(const CRun& run, int length, CLengths& lengths) const
{
	// Not where the end falls inside of a ligature.
	const int end = run.Begin + length;
	// With a ligature for "fi" at the begin of the text, end 1 leads back to position 0 and its
	// expanded begin 0, and is refused; end 2 leads to position 1 with begin 2, and is taken.
	if (length > 0 && run.Structure.GetExpandedBegin(run.Structure.GetOriginalPosition(end)) >= end)
		lengths.push_back(length);
}

// Where words may end that begin the run. It goes on over separators and, beside a dash or an accent, over gaps: a word
// may be broken at the end of a line.
void CWordModel::CollectCandidateLengths(const CRun& run, CLengths& lengths) const
{
	constexpr int maxLength = 80, maxSeparatorCount = 4;
	const std::u16string_view text = run.Text;
	const CUnicodeString& joiners = Context->LanguageProperties.JoiningCharacters;
	// The four characters "[T]h" are known to belong to the word, so the scan starts after them.
	const int first = run.IsBracketed ? 4 : 0;
	const int size = static_cast<int>(text.size());
	const int last = std::min(size, first + maxLength);
	if (first >= last)
		return;

	const auto isDashOrAccentAt = [text](int i) {
		return i < static_cast<int>(text.size()) && WordDashesAndAccents.Contains(text[i]);
	};
	bool isAfterGap = true;
	int separatorCount = 0; // in a row
	// Each step tests the stretch since the last position checked. Letters of one ligature share a
	// position, and max below keeps the mark from going back.
	int checkedPosition = run.Structure.GetOriginalPosition(run.Begin) + 1;
	for (int i = first; i < last; ++i) {
		const char16_t character = text[i];
		if (i > 0) {
			const int position = run.Structure.GetOriginalPosition(run.Begin + i);
			if (run.Structure.HasIndexChange(checkedPosition, position))
				return;
			checkedPosition = std::max(checkedPosition, position);
		}
		if (IsGap(character)) {
			if (!isAfterGap)
				AddCandidateLength(run, i, lengths);
			isAfterGap = true;
			separatorCount = 0;
			// In "exam- ple", with the hyphen as a word character, the gap at 5 follows a dash:
			// length 5 is recorded and the scan goes on to 9. A dash that is the very first
			// character doesn't carry the word over a gap after it.
			const bool continuesWord = (i > first + 1 && isDashOrAccentAt(i - 1)) || isDashOrAccentAt(i + 1);
			if (character == ParagraphSeparatorText.front() || !continuesWord)
				return;
			continue;
		}

		const bool isSeparator = IsWordSeparator(character);
		separatorCount = isSeparator ? separatorCount + 1 : 0;
		// A word may end before a separator, after a full stop or joining character, and at a
		// change of formatting. Right after a gap nothing is recorded, as the end before the gap
		// is already in the list.
		if (i > 0 && !isAfterGap &&
		    (isSeparator || text[i - 1] == u'.' || joiners.find(text[i - 1]) != joiners.npos ||
		     run.Structure.IsFormattingChangeAt(run.Begin + i))) {
			AddCandidateLength(run, i, lengths);
			if (separatorCount >= maxSeparatorCount)
				break;
		}
		// Tested after the end is recorded, so the word before a separator that is no word
		// character isn't lost.
		if (!isWordCharacter(character))
			return;

		// A word that a line of dashes or the like follows ends before it, too.
		const int longest = lengths.empty() ? first : lengths.back();
		// Take "ab" and four like signs: at the last of them i is 5 and longest 0. The run is
		// followed back to 2, and 6 - 2 = 4 is more than 3, so length 2 is added. Three signs are
		// too few.
		if (longest + maxSeparatorCount < i && PunctuatorRunChars.Contains(character) &&
		    (i + 1 == size || text[i + 1] != character)) {
			int runBegin = i;
			while (runBegin > longest + 1 && text[runBegin - 1] == character)
				--runBegin;
			if (i + 1 - runBegin > 3)
				AddCandidateLength(run, runBegin, lengths);
		}
		isAfterGap = false;
	}
	// If the scan was cut at maxLength before the end of the run, the cut itself is no end of a
	// word.
	if (last == size)
		AddCandidateLength(run, size, lengths);
}

// Part of a compound that an earlier position has found, or no word at all.
bool CWordModel::isKnownPart(const CRun& run, int length) const
{
	const int end = run.Position + length;
	// A part that is marked as misspelled doesn't count, so its length is analysed anew.
	if (std::ranges::any_of(run.Structure.GetOutgoing(run.Position), [end](const CLexicalSegment* segment) {
			return segment->End == end && segment->IsCompositePartOnly && !segment->IsSpelledIncorrectly;
		}))
		return true;
	return GetDictionary() != nullptr && GetDictionary()->SeparatorCharacters().ContainsAll(run.Text.substr(0, length));
}

// Each character kept has one entry in the map, its original offset from the begin of the run.
// Without ligatures "[T]he" gives the text "The" and the map 2, 3, 4.
bool CWordModel::fillCandidate(const CRun& run, int length, CWordCandidate& candidate) const
{
	candidate.Text.clear();
	candidate.PositionMap.clear();
	bool isBroken = false;
	for (int i = 0; i < length; ++i) {
		const char16_t character = run.Text[i];
		const bool isParagraphEnd = character == ParagraphSeparatorText.front();
		if (!isParagraphEnd && (IsBlank(character) || IsLineBreak(character))) {
			// The gap leaves no trace in the text, so the caller must learn of it: what is
			// accepted for such a candidate is marked as misspelled.
			isBroken = true;
			continue;
		}
		if (run.IsBracketed && (i == 0 || i == 2))
			continue;
		candidate.Text += character;
		// The closing bracket goes with the first letter.
		const int index = run.IsBracketed && i == 1 ? 2 : i;
		candidate.PositionMap.push_back(run.Structure.GetOriginalPosition(run.Begin + index) - run.Position);
	}
	return isBroken;
}

// May the text be one half of a word with a hyphen or the like?
bool CWordModel::touchesJoiner(const CRun& run, int length) const
{
	if (run.FollowsJoiner)
		return true;
	if (length == static_cast<int>(run.Text.size()))
		return false;
	const char16_t next = run.Text[length];
	return Context->LanguageProperties.JoiningCharacters.find(next) != CUnicodeString::npos ||
	       (run.Structure.IsFormattingChangeAt(run.Begin + length) && isWordCharacter(next));
}

bool CWordModel::AnalyseCandidate(CWordCandidate& candidate, bool isJoined, bool isBroken) const
{
	using namespace Morphology;
	const std::u16string_view text = candidate.Text;
	if (WordBoundaryChars.Contains(text.back()))
		return false;
	const CUnicodeString& joiners = Context->LanguageProperties.JoiningCharacters;
	// A joiner beside the text, or at either end of it, lets the morphology answer with parts of
	// compounds, too.
	const bool canBePart = !isBroken && (isJoined || joiners.find(text.front()) != joiners.npos ||
	                                     joiners.find(text.back()) != joiners.npos);
	// The candidate still holds segments of other lengths. Those from this index on belong to the
	// present one, and the loop for broken candidates marks no others.
	const std::size_t acceptedBefore = candidate.AcceptedSegments.size();

	CArray<CWordAnalysisPtr> analyses;
	// Compounds are left out here, as AnalyseCompositeCandidate asks for them with flags of its
	// own.
	LookupWordAnalyses(text,
	                   AF_MarkMisspelled | AF_NoCompounds | AF_RareForms | AF_OptionalAccents |
	                       (canBePart ? AF_CompoundParts : 0u),
	                   analyses);
	bool isFound = false;
	for (const CWordAnalysisPtr& analysis : analyses) {
		if (!analysis->IsNumber())
			isFound |= WordAnalyser.AnalyseWithMorphology(candidate, *analysis);
	}
	// Has to follow the simple analyses, since the test reads the length they have covered and the
	// segments they have accepted.
	if (shouldAnalyseComposite(candidate))
		isFound |= AnalyseCompositeCandidate(candidate, canBePart);

	if (isBroken) {
		for (std::size_t i = acceptedBefore; i < candidate.AcceptedSegments.size(); ++i) {
			candidate.AcceptedSegments[i]->IsSpelledIncorrectly = true;
			candidate.AcceptedSegments[i]->SpellingCorrectionCost = QualityUnit;
		}
	}
	return isFound;
}

bool CWordModel::shouldAnalyseComposite(const CWordCandidate& candidate) const
{
	if (WordAnalyser.NeedsCompositeAnalysis(candidate))
		return true;
	const std::u16string_view text = candidate.Text;
	const bool isCovered = candidate.CoveredLength >= static_cast<int>(text.size());
	// A text that simple words cover already is split only if it has a separator inside.
	if ((isCovered && !Context->HasInnerWordSeparator(text)) || !IsWorthCompositeAnalysis(text))
		return false;
	// A word with the full stop of its sentence is no compound.
	const int fullStop = candidate.Start + candidate.PositionMap.back();
	// For "house." at position 10 the full stop is at 15. A simple dictionary word that ends at 15
	// already covers "house", so the text isn't split.
	return text.back() != u'.' ||
	       std::ranges::none_of(candidate.AcceptedSegments, [fullStop](const CLexicalSegmentPtr& segment) {
			   return segment->End == fullStop && !segment->RightCompositePart &&
		              DictionaryWordSegmentKinds.Contains(segment->Kind);
		   });
}

bool CWordModel::AnalyseCompositeCandidate(CWordCandidate& candidate, bool isJoined) const
{
	using namespace Morphology;
	const std::uint32_t flags = AF_CompoundsOnly | AF_RareForms | AF_OptionalAccents |
	                            (WordAnalyser.MorphologyFlag ? 0u : AF_ExactSpelling) |
	                            (GetDictionary() == nullptr ? AF_AnyCase : 0u) | (isJoined ? AF_CompoundParts : 0u);
	CArray<CWordAnalysisPtr> analyses;
	LookupWordAnalyses(candidate.Text, flags, analyses);
	bool isFound = false;
	for (const CWordAnalysisPtr& analysis : analyses)
		isFound |= WordAnalyser.AnalyseComposite(candidate, *analysis);
	// Fallbacks accompany a compound that was accepted; without one there is nothing to fall back
	// from.
	if (isFound)
		WordAnalyser.AddCompositeFallbacks(candidate);
	return isFound;
}

// Splitting is costly. Numbers, short abbreviations and heaps of signs are no compounds.
bool CWordModel::IsWorthCompositeAnalysis(std::u16string_view text) const
{
	constexpr int maxSymbolCount = 10;
	const std::uint16_t language = GetLanguage();
	const CUnicodeSet& alphabet = GetAlphabet(language);
	const CUnicodeSet& digits = GetDigits(language);
	if (text.size() < 2 || (!alphabet.ContainsAny(text) && !digits.ContainsAny(text)))
		return false;
	const std::u16string_view body = text.back() == u'.' ? text.substr(0, text.size() - 1) : text;
	// Refuses texts such as "12.", where a digit stands before the full stop.
	if (body.size() < text.size() && text.size() > 2 && digits.Contains(body.back()))
		return false;
	const auto isOfNumber = [&](char16_t character) {
		return digits.Contains(character) || GetNumberSeparators(language).Contains(character);
	};
	const auto isCapital = [&](char16_t character) {
		return alphabet.Contains(character) && LettersSets::UppercaseLetters.Contains(character);
	};
	// Capitals alone need five characters, the full stop included: "NATO" and "USA." are refused,
	// while "NATO." passes this test. Ten signs of URLSymbols are still allowed, eleven aren't.
	return !std::ranges::all_of(text, isOfNumber) && (text.size() >= 5 || !std::ranges::all_of(body, isCapital)) &&
	       std::ranges::count_if(text, [](char16_t c) { return URLSymbols.Contains(c); }) <= maxSymbolCount;
}

// If no word was found, all pending segments are accepted; otherwise just acronyms and names
// without a misspelling. The rest is destroyed when the list is cleared.
void PromotePendingSegments(CWordCandidate& candidate, bool isFound)
{
	for (CLexicalSegmentPtr& segment : candidate.PendingSegments) {
		const bool isName =
			segment->Kind == TLexicalSegmentKind::Acronym || segment->Kind == TLexicalSegmentKind::PersonalName;
		if (!isFound || (isName && !segment->IsSpelledIncorrectly))
			candidate.AcceptedSegments.push_back(std::move(segment));
	}
	candidate.PendingSegments.clear();
}

static bool endsWithFullStop(const CLexicalSegment& segment, const CLexicalStructure& structure)
{
	const int last = segment.End - 1;
	const int expanded = structure.GetExpandedBegin(last);
	// The last position must expand to a single character, so that taking one off the end removes
	// the full stop and nothing else.
	return structure.GetText(last, segment.End) == u"." && expanded + 1 == structure.GetExpandedEnd(segment.End) &&
	       structure.GetOriginalPosition(expanded) == last;
}

// An abbreviation may leave its full stop to the sentence.
static void addVariantsWithoutFullStop(CArray<CLexicalSegmentPtr>& segments, const CLexicalStructure& structure)
{
	// Goes from back to front: an insertion at i moves segments that are done, and the shorter
	// one, now at i, isn't visited again. A segment of one character is passed over, as it would
	// become empty.
	for (std::size_t i = segments.size(); i-- > 0;) {
		if (segments[i]->End - segments[i]->Begin < 2 || !endsWithFullStop(*segments[i], structure))
			continue;
		auto shorter = std::make_unique<CLexicalSegment>(*segments[i]);
		--shorter->End;
		--shorter->InternalEnd;
		segments.insert(segments.begin() + i, std::move(shorter));
	}
}

void AddWordSegments(CArray<CLexicalSegmentPtr>& segments, CLexicalStructure& structure)
{
	// Comes before the merging, since a shortened variant may be equivalent to a segment that is
	// in the list already.
	addVariantsWithoutFullStop(segments, structure);
	MergeEquivalentSegments(segments);
	for (const CLexicalSegmentPtr& segment : segments) {
		// A break at the first or last character doesn't count, and segments of one or two
		// characters have nothing between these.
		if (segment->End - segment->Begin > 2 &&
		    LineBreakChars.ContainsAny(structure.GetText(segment->Begin + 1, segment->End - 1))) {
			segment->IsSpelledIncorrectly = true;
			// The greater cost stays, so a segment that was marked before doesn't become cheaper.
			segment->SpellingCorrectionCost = std::max(segment->SpellingCorrectionCost, QualityUnit);
		}
	}
	// Longer segments go into the structure first; the stable sort keeps the order among those of
	// equal length.
	std::ranges::stable_sort(segments, std::greater(),
	                         [](const CLexicalSegmentPtr& segment) { return segment->End - segment->Begin; });
	for (CLexicalSegmentPtr& segment : segments)
		structure.AddOrFindSegment(std::move(segment));
	// The pointers have been moved from, so the caller gets back an empty list and no null
	// entries.
	segments.clear();
}
