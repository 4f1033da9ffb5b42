/*
 * Runs the correction steps and gives them a common way to place a corrected text. A correction is
 * first given a map from its own positions to those of the structure, then analysed as a small
 * text of its own; the resulting segments are moved over by the map, marked as misspelt and given
 * a cost. Those that lie on no path through the span are dropped, and only then are the rest
 * added. Placing adds readings and leaves the written ones alone.
 */
#include "lexical/analysis/SpellingCorrector.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/Constants.h"
#include "foundation/XmlLog.h"
#include "lexical/models/TextCharacters.h"

// The order of the steps, and how a corrected text is laid over the written one.

CSpellingCorrector::CSpellingCorrector(const CLexicalAnalyser& analyser, CXmlLog* log)
	: analyser(analyser),
	  context(analyser.GetDictionaryContext()),
	  alphabet(Languages::GetAlphabet(context.Language)),
	  ocrSwitch(analyser.GetOptions().GetNumber(u"LexicalAnalysis", u"OCRCorrections", -1)),
	  log(log)
{
}

// Each step works on the structure as the one before left it. Duplicates come last and do not
// start from a reading that an earlier step marked as misspelt.
void CSpellingCorrector::Correct(CLexicalStructure& structure)
{
	const CXmlLogNodeScope node(log, log != nullptr && log->IsEnabled(), u"Node", u"SpellingCorrector");
	CorrectSpacedLetters(structure);
	CorrectSplits(structure);
	CorrectMerges(structure);
	CorrectHyphenation(structure);
	CorrectKnownWords(structure);
	CorrectUnknownWords(structure);
	MergeDuplicates(structure);
}

bool CSpellingCorrector::isPunctuation(char16_t character) const
{
	// A dictionary's separators replace the general sets; they are not added to them.
	if (context.Dictionary != nullptr)
		return context.Dictionary->SeparatorCharacters().Contains(character);
	return AllPunctuation.Contains(character) ||
	       Languages::GetInterwordPunctuators(context.Language).Contains(character);
}

void CSpellingCorrector::writeToLog(const CLexicalStructure& structure, std::u16string_view title) const
{
	if (log != nullptr)
		structure.WriteToXmlLog(*log, context.Dictionary, title);
}

// --- Positions

static int countBlankSeparatedWords(std::u16string_view text)
{
	// Counts the beginnings of words, so blanks at the edges or in a row do no harm: " gar  den "
	// gives 2, and blanks alone give 0.
	int count = 0;
	for (std::size_t i = 0; i < text.size(); ++i)
		count += !IsBlank(text[i]) && (i == 0 || IsBlank(text[i - 1]));
	return count;
}

// Character for character; what is left over piles up at the end.
static void mapOneAfterAnother(std::span<int> positions, int begin, int end)
{
	// Needs at least one position, the last being the end of the run. Three letters over 10–15
	// give 10, 11, 12, 15; five letters over 10–13 give 10, 11, 12, 13, 13, 13.
	for (int& position : positions)
		position = std::min(begin++, end);
	positions.back() = end;
}

// Needs the same number of words in both texts. Runs of blanks and of letters are paired in turn,
// so a mistake in one word does not shift the next: "the cat" over "teh  cat" at 100 puts "the" at
// 100–103 and "cat" at 105–108.
auto CSpellingCorrector::MapPositionsByWords(std::u16string_view corrected, std::u16string_view written, int begin)
	-> CTextPositions
{
	CTextPositions map;
	map.resize(static_cast<int>(corrected.size()) + 1);
	int from = 0, writtenFrom = 0;
	// Starts with blanks even if there are none: the run is then empty in one text or both, and
	// the pairing still holds.
	for (bool areBlanks = true; from < std::ssize(corrected); areBlanks = !areBlanks) {
		const auto findRunEnd = [areBlanks](std::u16string_view text, int index) {
			while (index < std::ssize(text) && IsBlank(text[index]) == areBlanks)
				++index;
			return index;
		};
		const int to = findRunEnd(corrected, from), writtenTo = findRunEnd(written, writtenFrom);
		mapOneAfterAnother({map.begin() + from, map.begin() + to + 1}, begin + writtenFrom, begin + writtenTo);
		from = to;
		writtenFrom = writtenTo;
	}
	// Blanks around the written words go with them.
	map[0] = begin;
	map.back() = begin + static_cast<int>(written.size());
	return map;
}

auto CSpellingCorrector::MapPositionsByEditDistance(std::u16string_view corrected, std::u16string_view written,
                                                    int begin) const -> CTextPositions
{
	// Replacing a letter (3) is cheaper than leaving one out and adding another (4), so changed
	// letters are paired with each other.
	constexpr int gapCost = 2, otherCaseCost = 1, otherLetterCost = 3;
	const auto getSubstitutionCost = [this](char16_t first, char16_t second) {
		if (first == second)
			return 0;
		return Unicode::AreCaseInsensitiveEqual(first, second, context.Language, Unicode::SP_Only) ? otherCaseCost
		                                                                                           : otherLetterCost;
	};
	const int lastRow = static_cast<int>(corrected.size()), lastColumn = static_cast<int>(written.size());
	// A cell holds the least cost of matching the first letters of the corrected text, as many as
	// the row says, with the first letters of the written one, as many as the column says. Time
	// and memory grow with the product of the lengths.
	CArray<int> table((lastRow + 1) * (lastColumn + 1));
	const auto cell = [&](int row, int column) -> int& { return table[row * (lastColumn + 1) + column]; };
	for (int row = 0; row <= lastRow; ++row) {
		for (int column = 0; column <= lastColumn; ++column) {
			if (row == 0 || column == 0) {
				cell(row, column) = (row + column) * gapCost;
				continue;
			}
			const int substitution = getSubstitutionCost(corrected[row - 1], written[column - 1]);
			cell(row, column) = std::min({cell(row, column - 1) + gapCost, cell(row - 1, column) + gapCost,
			                              cell(row - 1, column - 1) + substitution});
		}
	}

	CTextPositions map;
	map.resize(lastRow + 1, begin);
	map.back() = begin + lastColumn;
	// Walks back from the full texts. A written letter without a partner is stepped over, and an
	// added one gets the position of the letter behind it, so it has no width. "gar den" over
	// "garden" at 0 gives 0, 1, 2, 3, 3, 4, 5, 6. Rows left when the columns run out keep the
	// beginning.
	for (int row = lastRow, column = lastColumn; row > 0 && column > 0;) {
		if (cell(row, column) == cell(row, column - 1) + gapCost) {
			--column;
			continue;
		}
		const bool isAdded = cell(row, column) == cell(row - 1, column) + gapCost;
		column -= !isAdded;
		--row;
		map[row] = isAdded ? map[row + 1] : begin + column;
	}
	map[0] = begin;
	return map;
}

// --- Segments

static bool canStandForMisspelling(const CLexicalSegment& segment)
{
	// A correction must itself be correct, so readings that its own analysis takes for misspelt do
	// not count.
	return !segment.IsSpelledIncorrectly &&
	       (DictionaryWordSegmentKinds.Contains(segment.Kind) ||
	        (segment.Kind == TLexicalSegmentKind::Number && segment.Lemma == LexicalClassNumber));
}

// Positions are still those of the corrected text here, so this must be asked before they are
// mapped.
static bool standsBetweenBlanks(const CLexicalSegment& segment, std::u16string_view text)
{
	return (segment.Begin == 0 || IsBlank(text[segment.Begin - 1])) &&
	       (segment.End == std::ssize(text) || IsBlank(text[segment.End]));
}

// Answers whether the segment can be that form.
static bool narrowToMeantForm(CLexicalSegment& segment, const CGrammarValueSet& meant)
{
	CThinArray<CGrammarValueSet>& sets = segment.GrammarValueSets;
	// Backwards, so that erasing does not shift the sets still to be seen. The lemma indices run
	// parallel to the sets and must lose the same entry. A segment for which the answer is no may
	// already be changed; the caller drops it.
	for (std::size_t i = sets.size(); i-- > 0;) {
		if (sets[i].AgreesInCategoriesOfKinds({TGrammarCategoryKind::Morphological}, meant))
			continue;
		if (sets.size() == 1)
			return false; // without any set it would be every form
		sets.erase(sets.begin() + i);
		if (!segment.MorphoLemmaIndices.empty())
			segment.MorphoLemmaIndices.erase(segment.MorphoLemmaIndices.begin() + i);
	}
	std::erase_if(segment.Lexemes, [&](const CLexeme* lexeme) {
		const auto fits = [lexeme](const CGrammarValueSet& set) { return LexemeFitsGrammarValueSet(*lexeme, set); };
		return !meant.AllowsGrammemesWithDefaults(meant.GetCategoryTable(), lexeme->GetClassifyingGrammemes()) ||
		       (!sets.empty() && std::ranges::none_of(sets, fits));
	});
	return !segment.Lexemes.empty();
}

// A capital first letter says nothing about the words behind it.
static CWordCaseTypes getCaseTypesBehindFirstLetter(CWordCaseTypes caseTypes)
{
	using namespace Morphology;
	// The combined type is traded for its occasional half before it is removed, so that only the
	// proper half is lost.
	if (caseTypes.Contains(WCT_ProperAndOccasionalProper))
		caseTypes.Add(WCT_OccasionalProper);
	caseTypes.Remove(WCT_ProperAndOccasionalProper);
	caseTypes.Remove(WCT_Proper);
	return caseTypes;
}

auto CSpellingCorrector::MakeCorrectedSegments(const CSpan& span, const CCorrection& correction,
                                               const CTextPositions& map) const -> CSegments
{
	const auto corrected = analyser.buildLexicalGLD(0, CEngineTextWithFormatting(correction.Text));
	std::optional<CGrammarValueSet> meant;
	// Without a convertor or a dictionary the variant cannot be compared, and every form is
	// accepted.
	if (correction.Variant && context.GrammarValueConvertor != nullptr && context.Dictionary != nullptr)
		meant = context.GrammarValueConvertor->ConvertMorphologyValue(*correction.Variant);
	const int wordCount = countBlankSeparatedWords(correction.Text);
	// The cost is shared among the words and rounded up, so that a positive one does not become
	// nothing: 1 over three words is (1 + 2) / 3 = 1. The caller makes sure that there is a word.
	const int costOfWord = (correction.Cost + (correction.Cost > 0 ? wordCount - 1 : 0)) / wordCount;

	CSegments segments;
	bool hasWord = false;
	for (int position = 0; position < corrected->GetEnd(); ++position) {
		const CWordCaseTypes caseTypes = position == 0 ? span.CaseTypes : getCaseTypesBehindFirstLetter(span.CaseTypes);
		// Each turn detaches one segment, whether it is used or not, which is what ends the loop.
		while (!corrected->GetOutgoing(position).empty()) {
			CLexicalSegmentPtr segment = corrected->DetachSegment(corrected->GetOutgoing(position).back());
			// What the map gives no width, such as a blank that was added between two words, has
			// no place in the structure.
			if (map[segment->Begin] >= map[segment->End])
				continue;
			if (span.IsAligned && segment->IsSeparator()) {
				segment->IsRare |= !SpacingSegmentKinds.Contains(segment->Kind);
				segment->InternalBegin = map[segment->InternalBegin];
				segment->InternalEnd = map[segment->InternalEnd];
			} else if (canStandForMisspelling(*segment) &&
			           (span.IsAligned || standsBetweenBlanks(*segment, correction.Text)) &&
			           (!meant || narrowToMeantForm(*segment, *meant))) {
				hasWord = true;
				segment->IsSpelledIncorrectly = true;
				segment->SpellingCorrectionCost = QualityUnit * costOfWord;
				segment->CaseTypes = segment->CaseTypes | caseTypes;
				// The inner bounds are taken from the unmapped Begin and End, so this must come
				// before those are overwritten below.
				segment->InternalBegin = map[segment->Begin];
				segment->InternalEnd = map[segment->End];
			} else {
				continue;
			}
			segment->Begin = map[segment->Begin];
			segment->End = map[segment->End];
			segments.push_back(std::move(segment));
		}
	}
	// Separators alone correct nothing.
	if (!hasWord)
		segments.clear();
	return segments;
}

// Paths may also use the segments that the structure has inside the span.
static void keepSegmentsOnPathsThroughSpan(CArray<CLexicalSegmentPtr>& segments, int begin, int end,
                                           const CLexicalStructure& structure)
{
	CArray<std::pair<int, int>> arcs;
	for (const CLexicalSegmentPtr& segment : segments)
		arcs.emplace_back(segment->Begin - begin, segment->End - begin);
	for (int position = begin; position < end; ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->End <= end)
				arcs.emplace_back(position - begin, segment->End - begin);
		}
	}
	// Each arc leads to the right, so in this order all arcs into a position come before those out
	// of it, and one pass each way is enough.
	std::ranges::sort(arcs);

	CArray<char> isReached(end - begin + 1), leadsToEnd(end - begin + 1);
	isReached.front() = leadsToEnd.back() = true;
	for (const auto& [from, to] : arcs)
		isReached[to] |= isReached[from];
	for (auto arc = arcs.rbegin(); arc != arcs.rend(); ++arc)
		leadsToEnd[arc->first] |= leadsToEnd[arc->second];
	// A word 0–3 in the span 0–7 goes if neither another new segment nor an old one leads on from
	// 3 to 7.
	std::erase_if(segments, [&](const CLexicalSegmentPtr& segment) {
		return !isReached[segment->Begin - begin] || !leadsToEnd[segment->End - begin];
	});
}

auto CSpellingCorrector::ApplyCorrection(CSpan span, const CCorrection& correction,
                                         const CLexicalStructure& structure) const -> CSegments
{
	const int wordCount = countBlankSeparatedWords(correction.Text);
	if (wordCount == 0 || span.End - span.Begin > maxSpanLength)
		return {};
	// A correction that means one grammatical form is for whole words, so it is not laid letter by
	// letter.
	span.IsAligned &= !correction.Variant;
	const std::u16string_view written = structure.GetText(span.Begin, span.End);

	CTextPositions map;
	// One word is stretched over the whole span, and equal numbers of words are paired. Only where
	// letters must find their own places, or the number of words differs, is the costlier edit
	// distance used.
	if (!span.IsAligned && wordCount == 1) {
		map.resize(static_cast<int>(correction.Text.size()) + 1);
		mapOneAfterAnother({map.begin(), map.end()}, span.Begin, span.End);
	} else if (!span.IsAligned && wordCount == countBlankSeparatedWords(written)) {
		map = MapPositionsByWords(correction.Text, written, span.Begin);
	} else {
		map = MapPositionsByEditDistance(correction.Text, written, span.Begin);
	}
	Verify(map[0] == span.Begin && map.back() == span.End, "a correction covers what it corrects");

	CSegments segments = MakeCorrectedSegments(span, correction, map);
	if (!segments.empty())
		keepSegmentsOnPathsThroughSpan(segments, span.Begin, span.End, structure);
	return segments;
}

void CSpellingCorrector::addSegments(CSegments segments, CLexicalStructure& structure)
{
	for (CLexicalSegmentPtr& segment : segments)
		structure.AddOrFindSegment(std::move(segment));
}

bool CSpellingCorrector::addCorrection(const CSpan& span, const CCorrection& correction,
                                       CLexicalStructure& structure) const
{
	CSegments segments = ApplyCorrection(span, correction, structure);
	// Must be asked before the segments are moved away.
	const bool isPlaced = !segments.empty();
	addSegments(std::move(segments), structure);
	return isPlaced;
}
