/*
 * Checks how neighbouring segments are joined into numbers, formulas, addresses, coordinates and
 * rows of acronyms. Most cases put a text between two ordinary words, analyse it and compare the
 * readings as one string. Others build the graph themselves and run the merger alone, which
 * changes the graph in place. The last tests look at limits: very long rows, an address that
 * cannot grow, and random text.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"

#include "support/LogText.h"
#include "support/SampleAnalyser.h"

#include <random>

namespace {

// Holds an analyser for each of two languages, and the helpers that turn a graph into a string and
// compare it with the expected one.
class CExpressionMergerTest : public testing::Test {
protected:
	CSampleAnalyser english{English}, russian{Russian};

	struct CCase {
		std::u16string_view Text;
		std::string_view Segments;
	};

	// Every reading but the spaces, with its class: "[5]#Number [cats]".
	static std::string describe(const CLexicalStructure& structure, int from, int to)
	{
		std::string text;
		// Only the start of a segment has to lie in the range; one that runs past the end is shown
		// with its full text.
		for (int position = from; position < to; ++position) {
			for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (segment->IsOverlay() || segment->Kind == TLexicalSegmentKind::Space)
					continue;
				text += (text.empty() ? "[" : " [") + Utf8Str(structure.GetText(position, segment->End)) + "]";
				// A lemma that starts with # names a class and is shown, while that of an ordinary
				// word is left out.
				text += segment->Lemma.starts_with(u'#') ? Utf8Str(segment->Lemma) : "";
				// The question mark tells apart two readings of the same text, as in "[-] [-]?".
				text += segment->IsRare ? "?" : "";
			}
		}
		return text;
	}

	// Each text stands between two words.
	void expect(const CLexicalAnalyser& analyser, std::initializer_list<CCase> cases) const
	{
		// The language is recognised by the address of the analyser, so any other analyser, such
		// as the segmenter below, gets the English word.
		const std::u16string word = &analyser == &russian ? u"книга" : u"book";
		// The margin covers the word and one space, 5 characters for "book" and 6 for "книга", and
		// is cut off at both ends.
		const int margin = static_cast<int>(word.size()) + 1;
		for (const auto& [text, segments] : cases) {
			const auto structure = AnalyseAndValidate(analyser, word + u" " + std::u16string(text) + u" " + word);
			EXPECT_EQ(describe(*structure, structure->GetBegin() + margin, structure->GetEnd() - margin), segments)
				<< Utf8Str(text);
		}
	}
};

} // namespace

// Where the joined reading is certain, its parts vanish, as in 12 000. Where it is doubtful, as in
// 12 34, the whole stands beside its parts. A tab or a wide gap prevents joining. A quotation mark
// after a number makes an expression of it, but not when it closes a quotation opened earlier.
TEST_F(CExpressionMergerTest, JoinsNumbers)
{
	expect(english, {
						{u"± 5", "[±]#Expression [± 5]#Number [5]#Number"},
						{u"1 234 567", "[1 234 567]#Number"},
						{u"12 000", "[12 000]#Number"},
						{u"12 34", "[12]#Number [12 34]#Number [34]#Number"},
						{u"1\t000", "[1]#Number [000]#Number"},
						{u"1    000", "[1]#Number [000]#Number"},
						{u"3 , 14", "[3]#Number [3 , 14]#Number? [,] [14]#Number"},
						{u"10 - 20", "[10]#Number [10 - 20]#Number [-] [-]? [20]#Number"},
						{u"II.3", "[II]#RomanNumber [II.3]#Enumeration [II]#Acronym [.] [3]#Number"},
						{u"5\"", "[5]#Number [5\"]#Expression [\"] [\"]?"},
						{u"\"cat 5\"", "[\"] [\"]? [cat] [5]#Number [\"] [\"]?"},
						{u"1\" 2\" 3\" 4\"", "[1\"]#Expression [2\"]#Expression [3\"]#Expression [4\"]#Expression"},
					});
	expect(russian, {
						{u"1 000 000", "[1 000 000]#Number"},
						{u"'98", "['] ['98]#Expression [']? [98]#Number"},
					});
}

// The sign decides how sure a formula is: z = y replaces its parts, z—y is added to them, and z :
// y is not joined at all. Brackets around a whole formula stay outside it, but they become part of
// it when they enclose an operand, as in (z+y)=(y+z).
TEST_F(CExpressionMergerTest, JoinsFormulas)
{
	expect(english, {
						{u"2+2", "[2+2]#Expression"},
						{u"z = y", "[z = y]#Expression"},
						{u"z : y", "[z]#Acronym [:] [y]#Acronym"},
						{u"z—y", "[z]#Acronym [z—y]#Expression [—] [—]? [y]#Acronym"},
						{u"5+cat", "[5]#Number [5+cat]#Expression [+]#Expression [cat]"},
						{u"B-", "[B]#Acronym [B-]#Expression [-]"},
						{u"(1;2;3)", "[(] [1;2;3]#Expression [)]"},
						{u"(cat, dog)", "[(] [cat] [,] [dog] [)]"},
						{u"f(25)", "[f(25)]#Expression"},
						{u"(z+y)", "[(] [z+y]#Expression [)]"},
						{u"(z+y)=(y+z)", "[(z+y)=(y+z)]#Expression"},
					});
}

// With the sign @ the address replaces its parts, but the word "at" may be just a word, so the
// separate readings stay. An extension turns 123-4567 from a number into a phone number. Degrees
// join the figure after them if it has a mark of its own: 55° 45 stays apart.
TEST_F(CExpressionMergerTest, JoinsAddressesAndCoordinates)
{
	expect(english,
	       {
			   {u"me @ glorp.blick", "[me @ glorp.blick]#URL"},
			   {u"me(@)glorp.blick", "[me(@)glorp.blick]#URL"},
			   {u"me at glorp.blick",
	            "[me] [me at glorp.blick]#URL [at] [at] [glorp]#UnknownWord [glorp.blick]#URL [.] [blick]#UnknownWord"},
			   {u"+1 (555) 123-4567", "[+1 (555) 123-4567]#PhoneNumber"},
			   {u"123-4567 x89", "[123-4567 x89]#PhoneNumber"},
			   {u"123-4567", "[123-4567]#Number"},
			   {u"55°", "[55]#Number [55°]#Expression [°]#Expression"},
			   {u":)", "[:)]"},
		   });
	expect(russian, {
						{u"+7 (495) 123-45-67", "[+7 (495) 123-45-67]#PhoneNumber"},
						{u"55°45'21\"N", "[55°45'21\"N]#Expression"},
						{u"N55°45'", "[N55°45']#Expression"},
						{u"-55° 45’", "[-55° 45’]#Expression"},
						{u"55° 45", "[55]#Number [55°]#Expression [°]#Expression [45]#Number"},
					});
}

// Three names keep their single readings beside the joined ones, each of which runs to the last
// name. Eight names are read as one row only, with spaces or semicolons between them. Four names
// with commas are not joined.
TEST_F(CExpressionMergerTest, ReadsRowsOfShortNamesAsAcronyms)
{
	expect(english,
	       {
			   {u"NY LA UK", "[NY]#Acronym [NY LA UK]#Acronym [LA]#Acronym [LA UK]#Acronym [UK]#Acronym"},
			   {u"BC CD DF GH JK LM NP QR", "[BC CD DF GH JK LM NP QR]#Acronym"},
			   {u"BC; CD; DF; GH; JK; LM; NP; QR", "[BC; CD; DF; GH; JK; LM; NP; QR]#Acronym"},
			   {u"BC, CD, DF, GH", "[BC]#Acronym [,] [CD]#Acronym [,] [DF]#Acronym [,] [GH]#Acronym"},
			   {u"BC CD DF GH JKLM", "[BC]#Acronym [BC CD DF GH JKLM]#Acronym [CD]#Acronym [CD DF GH JKLM]#Acronym "
	                                 "[DF]#Acronym [GH]#Acronym [JKLM]#Acronym"},
		   });
}

// No word of the samples forms a compound with a number.
TEST_F(CExpressionMergerTest, JoinsCompoundsOfNumbersAndShortWords)
{
	// Builds the three parts by hand and runs the merger alone. For "in" the text is 2in1, with
	// parts 0-1, 1-3 and 3-4.
	const auto merge = [this](std::u16string_view word) {
		CLexicalStructure structure(0, CEngineTextWithFormatting(u"2" + std::u16string(word) + u"1"), 0x0409);
		const int end = structure.GetEnd();
		for (const auto& [from, to] : {std::pair(0, 1), std::pair(1, end - 1), std::pair(end - 1, end)}) {
			const auto kind = from == 1 ? TLexicalSegmentKind::Word : TLexicalSegmentKind::Number;
			CLexicalSegmentPtr part = english.CreateSegment(structure, from, to, kind, u"");
			// The flags tell on which side a part continues: the first number on the right, the
			// last on the left, the word on both.
			part->RightCompositePart = from > 0;
			part->LeftCompositePart = to < end;
			structure.AddSegment(std::move(part));
		}
		CLexicalExpressionMerger(*english.Context(), structure, {}).Merge();
		return describe(structure, 0, end);
	};
	// The joined reading is added and the parts stay. A hyphen makes it an expression instead of
	// an acronym, and the longer word "into" gives no compound.
	EXPECT_EQ(merge(u"in"), "[2] [2in1]#Acronym [in] [1]");
	EXPECT_EQ(merge(u"-in"), "[2] [2-in1]#Expression [-in] [1]");
	EXPECT_EQ(merge(u"into"), "[2] [into] [1]");
}

TEST_F(CExpressionMergerTest, FollowsOptionsAndMode)
{
	CEngineDebugInfoIni options;
	options.SetValue(u"LexicalAnalysis", u"DebugLexicalExpressionMerger", u"true");
	english.SetDebugInfoIni(&options);
	const CLogElement log = WriteToLog([&](CXmlLog& opened) {
		english.Analyze(CEngineTextWithFormatting(u"2+2"), CTextMarkup(), 0, nullptr, &opened);
	});
	EXPECT_NE(log.Find("LexicalStructure_After_mergeAjucentNumbers"), nullptr);

	// The analyser is not given the options again, so it must read them through the pointer it got
	// above, and they have to live as long as it is used.
	options.SetValue(u"LexicalAnalysis", u"EnableLexicalExpressionMerger", u"0");
	expect(english, {{u"12 000", "[12]#Number [000]#Number"}});

	const LexicalAnalyser::CDictionaryContext& context = *english.Context();
	// The segmenter borrows the dictionary and morphology of the English analyser and differs in
	// its mode.
	const CLexicalAnalyser segmenter(context.Morphology, context.Dictionary, context.GrammarValueConvertor,
	                                 TLexicalAnalysisMode::SegmentationOnly, false, false);
	// In this mode spaces keep a formula apart, though in the full analysis z = y is joined across
	// them.
	expect(segmenter, {{u"2=3", "[2=3]#Expression"}, {u"2 = 3", "[2]#Number [=]#Expression [3]#Number"}});
}

// Otherwise every operand would copy the whole row before it.
TEST_F(CExpressionMergerTest, MergesEndlessRowsInPieces)
{
	for (const std::u16string_view piece : {u"1 ", u"z+", u"z = ", u"glorp.", u"(z+y)", u"2\" "}) {
		std::u16string row;
		while (row.size() < 1500)
			row += piece;
		// The graph is built without the merger, which is then run on it separately.
		const auto structure = english.buildLexicalGLD(0, CEngineTextWithFormatting(row));
		CLexicalExpressionMerger(*english.Context(), *structure, {}).Merge();
		// However the row is cut into pieces, some path must still arrive at its end.
		EXPECT_FALSE(structure->GetIncoming(structure->GetEnd()).empty()) << Utf8Str(piece);
		// A second, unmerged graph of the same text tells the first number the merger could give
		// out. Segments from that number on are its own, and they may span at most 256 characters;
		// those below it come from the first step and may be longer.
		const int firstMerged = english.buildLexicalGLD(0, CEngineTextWithFormatting(row))->NextSegmentId;
		for (int position = 0; position < structure->GetEnd(); ++position) {
			for (const CLexicalSegment* segment : structure->GetOutgoing(position))
				ASSERT_TRUE(segment->Id < firstMerged || segment->End - position <= 256) << Utf8Str(piece);
		}
	}
}

// The address is too long to grow, and is the only reading of its text.
TEST_F(CExpressionMergerTest, KeepsAnAddressThatCannotBeMerged)
{
	// The address covers 300 characters, and ".5" after it would continue it. If the merger
	// dropped the address without putting a longer one in its place, nothing would lead on from
	// the start.
	CLexicalStructure structure(0, CEngineTextWithFormatting(std::u16string(300, u'z') + u".5"), 0x0409);
	structure.AddSegment(english.CreateSegment(structure, 0, 300, TLexicalSegmentKind::Expression, u"#URL"));
	structure.AddSegment(english.CreateSegment(structure, 300, 301, TLexicalSegmentKind::Punctuator, u""));
	structure.AddSegment(english.CreateSegment(structure, 301, 302, TLexicalSegmentKind::Number, u"#Number"));
	CLexicalExpressionMerger(*english.Context(), structure, {}).Merge();
	EXPECT_TRUE(structure.HasArc(0, 300));
}

TEST_F(CExpressionMergerTest, NeverLosesText)
{
	// Brackets are listed twice so that they are drawn twice as often and more often form pairs.
	constexpr std::u16string_view pieces[] = {u"1",  u"25", u"000", u"123-45", u"z", u"x",  u"NY", u"N", u"glorp",
	                                          u"at", u" ",  u" ",   u"(",      u"(", u")",  u")",  u"+", u"=",
	                                          u"-",  u".",  u",",   u":",      u"'", u"\"", u"°",  u"@", u"\u2029"};
	// The generator has its default seed, so every run tries the same texts.
	std::minstd_rand random;
	// The loop stops at the first failure, so that one bad text does not bury the report under
	// many others.
	for (int i = 0; i < 1000 && !HasFailure(); ++i) {
		std::u16string text;
		// A text has 1 to 24 pieces.
		for (int count = 1 + random() % 24; count > 0; --count)
			text += pieces[random() % std::size(pieces)];
		// The checks are made inside this call, and the two languages take turns.
		AnalyseAndValidate(i % 2 == 0 ? english : russian, text);
	}
}
