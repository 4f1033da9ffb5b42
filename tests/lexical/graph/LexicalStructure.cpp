/*
 * Exercises the graph of segments over a text: how the text is normalized and its positions
 * mapped, how segments are added, deleted, found and merged, and how formatting is compared.
 * Segments are arcs between text positions, and a reading of the text is a path along them. Most
 * tests place a few arcs by hand and compare the spans that remain or the nodes that are found.
 * Positions count from the begin given to the structure, which is often not zero, so that a
 * mixed-up offset shows.
 */
#include "lexical/graph/LexicalStructure.h"
#include "support/Languages.h"

using enum TLexicalSegmentKind;

static CLexicalSegment* add(CLexicalStructure& structure, TLexicalSegmentKind kind, int begin, int end)
{
	auto segment = std::make_unique<CLexicalSegment>(kind, begin, end);
	segment->Text = structure.GetText(begin, end);
	// The structure takes over the segment, so the plain pointer is fetched before the move. It is
	// valid until the segment is deleted.
	CLexicalSegment* added = segment.get();
	structure.AddSegment(std::move(segment));
	return added;
}

// The spans that are left, "0-3 3-4".
static std::string spansOf(const CLexicalStructure& structure)
{
	std::string spans;
	// Spans are ordered by their begin. Those with the same begin keep the order in which the
	// structure holds them, as in "0-2 0-1".
	for (int position = structure.GetBegin(); position <= structure.GetEnd(); ++position) {
		for (const CLexicalSegment* segment : structure.GetOutgoing(position))
			spans += (spans.empty() ? "" : " ") + std::to_string(segment->Begin) + "-" + std::to_string(segment->End);
	}
	return spans;
}

TEST(LexicalStructure, ReadsItsTextAsDictionariesWriteIt)
{
	// Map holds the source index of each normalized character. The ligature in the first text
	// gives "f" and "i", both from 0, so "n" comes from 1; the soft hyphen in the second is
	// dropped, so the map jumps from 1 to 3.
	struct {
		std::u16string_view Text, Normalized;
		std::vector<int> Map;
	} const cases[] = {
		{u"ﬁne", u"fine", {0, 0, 1, 2}},
		{u"co\u00ADop", u"coop", {0, 1, 3, 4}},
		{u"a\u2011b\u201E\u2033", u"a-b\"\"", {0, 1, 2, 3, 4}},
		{u"don\u2019t", u"don't", {0, 1, 2, 3, 4}},
	};
	for (const auto& [text, expected, expectedMap] : cases) {
		CUnicodeString normalized;
		CArray<std::int32_t> map;
		EXPECT_TRUE(NormalizeLexicalText(English, text, normalized, map));
		EXPECT_EQ(normalized, expected);
		EXPECT_EQ(std::vector<int>(map.begin(), map.end()), expectedMap);
	}
	CUnicodeString normalized;
	CArray<std::int32_t> map;
	// The result tells whether anything had to be changed, and plain text needs nothing.
	EXPECT_FALSE(NormalizeLexicalText(English, u"plain text", normalized, map));
}

TEST(LexicalStructure, MapsPositionsToTheNormalizedText)
{
	const CLexicalStructure plain(100, CEngineTextWithFormatting(u"plain"), English);
	EXPECT_EQ(plain.GetExpandedText(), u"plain");
	EXPECT_EQ(plain.GetExpandedBegin(105), 5);
	EXPECT_EQ(plain.GetOriginalPosition(2), 102);

	// The soft hyphens are at 12 and 14, "c" is at 13 and the text ends at 15.
	const CLexicalStructure dropped(10, CEngineTextWithFormatting(u"ab\u00ADc\u00AD"), English);
	EXPECT_EQ(dropped.GetExpandedText(), u"abc");
	// On a dropped character a begin goes back to the letter before it, "b" with index 1, and an
	// end falls behind that letter, at 2. So a span that touches a soft hyphen keeps the letter
	// beside it.
	EXPECT_EQ(dropped.GetExpandedBegin(12), 1);
	EXPECT_EQ(dropped.GetExpandedEnd(12), 2);
	EXPECT_EQ(dropped.GetExpandedEnd(14), 3);
	EXPECT_EQ(dropped.GetExpandedEnd(15), 3);
	EXPECT_EQ(dropped.GetOriginalPosition(2), 13);
	// The end of the normalized text maps to the end of the whole text, 15, and not to the
	// trailing soft hyphen at 14.
	EXPECT_EQ(dropped.GetOriginalPosition(3), 15);
}

TEST(LexicalStructure, FindsChangesOfFormattingAcrossInvisibleCharacters)
{
	CEngineTextWithFormatting text(u"a\u00ADﬁb");
	// Both styles hold the same default values; only the index of a character's style tells them
	// apart.
	text.Styles.resize(2);
	text.CharacterStyles = {0, 1, 0, 1};
	const CLexicalStructure structure(0, text, English);
	// a, f, i, b
	EXPECT_FALSE(structure.IsFormattingChangeAt(0));
	// The soft hyphen between "a" and the ligature has the other style but doesn't count. "f" and
	// "i" share one source character, so the first change is at "b".
	EXPECT_FALSE(structure.IsFormattingChangeAt(1));
	EXPECT_FALSE(structure.IsFormattingChangeAt(2));
	EXPECT_TRUE(structure.IsFormattingChangeAt(3));
	EXPECT_FALSE(structure.IsFormattingChangeAt(4));
}

TEST(LexicalStructure, DeletesWhatIsOnNoPathAnyMore)
{
	CLexicalStructure structure(0, CEngineTextWithFormatting(u"(ab cd)!"), English);
	add(structure, Punctuator, 0, 1);
	add(structure, Word, 1, 3);
	add(structure, Space, 3, 4);
	add(structure, Word, 4, 6);
	CLexicalSegment* letter = add(structure, Word, 4, 5);
	add(structure, Word, 5, 6);
	CLexicalSegment* bracket = add(structure, Punctuator, 6, 7);
	CLexicalSegment* sameBracket = add(structure, Punctuator, 6, 7);
	add(structure, Punctuator, 7, 8);
	CLexicalSegment* phrase = add(structure, BracketedPhrase, 0, 7);
	// With inner bounds 1 and 6, the spans 0-1 and 6-7 are the separators of the phrase, and it
	// depends on segments being there.
	phrase->InternalBegin = 1;
	phrase->InternalEnd = 6;

	structure.DeleteSegmentWithDeadEnds(letter);
	// 5-6 went along with 4-5, since nothing leads to position 5 any more; 4-6 still joins both
	// sides.
	EXPECT_EQ(spansOf(structure), "0-1 0-7 1-3 3-4 4-6 6-7 6-7 7-8");
	// An equal separator keeps the phrase; the last one takes it along, and everything else with it.
	structure.DeleteSegmentWithDeadEnds(sameBracket);
	EXPECT_TRUE(structure.HasSegmentOfKind(BracketedPhrase, 0, 7));
	// With no bracket left at 6, the words lead nowhere. The phrase loses its separator, and then
	// nothing reaches the final "!" either.
	structure.DeleteSegmentWithDeadEnds(bracket);
	EXPECT_EQ(spansOf(structure), "");
}

TEST(LexicalStructure, DeletesARange)
{
	CLexicalStructure structure(0, CEngineTextWithFormatting(u"abcdefgh"), English);
	for (const auto& [begin, end] :
	     {std::pair(0, 2), {2, 3}, {3, 4}, {4, 5}, {5, 6}, {6, 8}, {1, 7}, {2, 5}, {0, 1}, {7, 8}})
		add(structure, Word, begin, end);
	// Only the pieces inside the range go: 2-3, 3-4 and 4-5. The segment 2-5 that spans it exactly
	// stays, and so does 1-7, which reaches beyond it.
	structure.DeleteRange(2, 5);
	EXPECT_EQ(spansOf(structure), "0-2 0-1 1-7 2-5 5-6 6-8 7-8");
}

TEST(LexicalStructure, FindsWherePathsMeet)
{
	CLexicalStructure structure(5, CEngineTextWithFormatting(u"abcdefgh"), English);
	for (const auto& [begin, end] : {std::pair(5, 6), {6, 10}, {5, 8}, {8, 10}, {10, 13}})
		add(structure, Word, begin, end);
	// The paths 5-6-10 and 5-8-10 first meet at 10.
	EXPECT_EQ(structure.FindNextCommonNode(5), 10);
	EXPECT_EQ(structure.FindNextCommonNode(10), 13);
	// 6-10 and 8-10 both run across 9, while no segment runs across 10.
	EXPECT_TRUE(structure.IsSpanCrossed(5, 9));
	EXPECT_FALSE(structure.IsSpanCrossed(5, 10));
	// Counted along a path and not over all arcs: there are five segments, but three on the way
	// from 5 to 13.
	EXPECT_EQ(structure.CountSegmentsOfKinds(WordLikeSegmentKinds, 5, 13), 3);
	// Neither position has a way onward: 13 is the end of the text, and no segment starts at 7.
	EXPECT_THROW(structure.FindNextCommonNode(13), CInternalException);
	EXPECT_THROW(structure.FindNextCommonNode(7), CInternalException);
}

TEST(LexicalStructure, FindsAHyphenThatACorrectionPutInThePlaceOfABlank)
{
	CLexicalStructure structure(10, CEngineTextWithFormatting(u"well known"), English);
	add(structure, Space, 14, 15);
	CLexicalSegment* const hyphen = add(structure, Punctuator, 14, 15);
	// The text of the structure has a blank here, so the search must look at the text of each
	// segment.
	hyphen->Text = u"-";
	EXPECT_EQ(structure.FindSegmentWithText(u"-", 10, 20), hyphen);
}

TEST(LexicalSegment, MergesEquivalentReadings)
{
	const auto make = [](bool isRare, std::int32_t cost) {
		auto segment = std::make_unique<CLexicalSegment>(Word, 0, 4);
		segment->Lemma = u"word";
		segment->IsRare = isRare;
		segment->SpellingCorrectionCost = CQuality(cost);
		return segment;
	};
	CArray<CLexicalSegmentPtr> segments;
	segments.push_back(make(false, 5));
	segments.push_back(make(true, 3));
	segments.push_back(make(false, 7));
	segments.back()->Lemma = u"other";
	// The first two agree in their lemma and become one. The result is not rare, because one of
	// them wasn't, and has the lower cost, 3 of 5 and 3. The third keeps its place behind them.
	MergeEquivalentSegments(segments);
	ASSERT_EQ(segments.size(), 2u);
	EXPECT_FALSE(segments[0]->IsRare);
	EXPECT_EQ(segments[0]->SpellingCorrectionCost, CQuality(3));
	EXPECT_EQ(segments[1]->Lemma, u"other");

	auto capitalized = make(false, 0);
	capitalized->CaseTypes = {Morphology::WCT_Proper};
	EXPECT_FALSE(segments[0]->TryMerge(*capitalized));
	// A plain reading doesn't take in the other readings of a rare word.
	auto numbered = make(true, 0);
	numbered->Punctuators = 1;
	EXPECT_FALSE(segments[0]->TryMerge(*numbered));
}

TEST(LexicalSegment, NamesItselfInDebugOutput)
{
	CLexicalSegment phrase(BracketedPhrase, 10, 31);
	phrase.InternalBegin = 11;
	phrase.InternalEnd = 30;
	// The order is outer begin, inner begin, inner end, outer end. The kind is named only while
	// there is no lemma, and an asterisk marks a rare segment.
	EXPECT_EQ(phrase.GetDisplayName(), u"(10:11-30:31)  (BracketedPhrase)");
	phrase.IsRare = true;
	phrase.Lemma = u"Quote";
	EXPECT_EQ(phrase.GetDisplayName(), u"*(10:11-30:31) Quote ");
	EXPECT_EQ(CLexicalSegment(Space, 7, 8).GetDisplayName(), u"(7-8)  (Space)");
}

TEST(EngineTextWithFormatting, ComparesStylesAndFindsTheDominantOne)
{
	CEngineTextWithFormatting text(u"ab cd ef");
	text.Styles = {{1, 0, 0}, {1, 1, 0}, {0x10, 0, 0}, {3, 0, 0}};
	EXPECT_EQ(CompareStyles(text, 0, 0), SD_None);
	EXPECT_EQ(CompareStyles(text, 0, 1), SD_Color);
	EXPECT_EQ(CompareStyles(text, 2, 0), SD_Index | SD_Name);
	// -1 stands for no style, and that differs from a real one in every respect.
	EXPECT_EQ(CompareStyles(text, 0, -1), SD_All);

	text.CharacterStyles = {3, 3, 3, 0, 0, 0, 3, 0};
	// Covering the most characters is not enough. Here the styles 0 and 3 cover four each and 0 is
	// the answer; in the next row 0 still covers four, 3 covers three and 1 covers one, but there
	// is no dominant style.
	EXPECT_EQ(text.GetDominantStyle(0, 8), 0);
	text.CharacterStyles = {3, 3, 3, 0, 0, 0, 1, 0};
	EXPECT_EQ(text.GetDominantStyle(0, 8), -1);
	// The range holds just the blank at 5, which gives no dominant style although it has style 0
	// itself.
	EXPECT_EQ(text.GetDominantStyle(5, 6), -1);

	// The end of a range is outside it: 2 belongs to the first range, 3 to none. After the last
	// range the next boundary is the end of the text, 8.
	const CEngineTextWithFormatting::CRanges ranges = {{1, 3}, {5, 6}};
	struct {
		int Position, Range, Boundary;
	} const cases[] = {{0, -1, 1}, {1, 0, 3}, {2, 0, 3}, {3, -1, 5}, {5, 1, 6}, {6, -1, 8}};
	for (const auto& [position, range, boundary] : cases) {
		EXPECT_EQ(FindRange(ranges, position), range);
		EXPECT_EQ(GetNextRangeBoundary(text, ranges, position), boundary);
	}
}
