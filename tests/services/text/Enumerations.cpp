/*
 * Checks how list marks such as "1.", "b)" or "2.1" are read, when one mark follows another, and
 * how a document is marked by them. ParseListMarkers gives every possible reading of a mark,
 * AreConsecutiveListItems needs just one pair of readings that fits, and the preprocessor stores
 * its findings as a text attribute. The analysis engine reads that attribute later, so Process has
 * to come before Analyze. The first tests work on plain strings, the later ones on documents.
 */
#include "sembra/AnalysisEngine.h"
#include "sembra/TextPreProcessor.h"
#include "services/text/ListEnumerationVariant.h"
#include "support/Languages.h"
#include "support/Morphology.h"
#include "text/DocumentView.h"

// "2: n.n" for a mark that begins there: each level with the kinds that it may be, and its terminator.
static std::string describeMarker(std::u16string_view text, std::uint16_t language = English)
{
	// Indexed by the kind of a reading, so the order must be that of the kinds.
	static constexpr std::string_view kinds[] = {"n", "a", "A", "i", "I", "*", "o"};
	CListEnumerationVariants variants;
	// A negative begin means that there is no mark; the description is then empty.
	const int begin = ParseListMarkers(text, variants, language);
	std::string description = begin < 0 ? "" : std::to_string(begin) + ": ";
	for (const CListEnumerationVariants::CLevel& level : variants.Levels) {
		for (const CListMarkerLevel& reading : level)
			description += kinds[reading.Kind];
		// The readings of a level differ in kind, not in terminator, so the first one speaks for
		// all. 0 means that nothing follows the level, as at the end of "1.2".
		if (level.front().Terminator != 0)
			description += Utf8Str(std::u16string_view(&level.front().Terminator, 1));
	}
	return description;
}

TEST(Enumerations, MarksAreReadInEveryPossibleWay)
{
	// "i" may be a letter or a Roman number and gives "ia", while "ii" can only be Roman. After
	// the mark a blank or the end must follow, so "1)x" is none. Depth and size have limits: one
	// level more than in the longest mark here, or a number of 40 digits, and nothing is read.
	constexpr std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"  3. Text", "2: n."},
		{u"i) x", "0: ia)"},
		{u"ii. x", "0: i."},
		{u"XIV. x", "0: I."},
		{u"Ii. x", ""},
		{u"1.2 x", "0: n.n"},
		{u"1.2.b: x", "0: n.n.a:"},
		{u"•• x", "0: *"},
		{u"○", "0: o"},
		{u"1)", "0: n)"},
		{u"1)x", ""},
		{u"•. x", ""},
		{u"1.Text", ""},
		{u"Text", ""},
		{u"\t ", ""},
		{u"", ""},
		{u"1.1.1.1.1.1.1.1.1.1.1. x", "0: n.n.n.n.n.n.n.n.n.n.n."},
		{u"1.1.1.1.1.1.1.1.1.1.1.1. x", ""},
		{u"9000000000000000000. x", "0: n."},
		{u"1234567890123456789012345678901234567890. x", ""},
	};
	for (const auto& [text, expected] : cases)
		EXPECT_EQ(describeMarker(text), expected) << Utf8Str(text);
	EXPECT_EQ(describeMarker(u"б) x"), "");
	// Letters count by the alphabet of the language, and their kind is the same as for Latin ones.
	EXPECT_EQ(describeMarker(u"б) x", Russian), "0: a)");
	// Case may be mixed here, although "Ii." is not accepted as a mark.
	EXPECT_EQ(RomanToInt(u"MCMXciv"), 1994);
	EXPECT_EQ(RomanToInt(u"IIII"), 4);
}

TEST(Enumerations, KnowWhatFollowsWhat)
{
	// A mark is followed by the next number at its own level, by the first item one level deeper,
	// or by the next item of an outer level: after "2.9.3." may come "2.10.". "h." and "i." fit
	// because "i" is read as a letter here, whereas "iii." and "iv." fit as Roman numbers.
	constexpr std::u16string_view follow[][2] = {
		{u"1.", u"2."},         {u"a)", u"b)"},   {u"iii.", u"iv."}, {u"h.", u"i."},   {u"9", u"10"},
		{u"*", u"*"},           {u"*", u"**"},    {u"1.3.", u"2."},  {u"1.", u"1.1."}, {u"2.", u"2.a."},
		{u"2.", u"2.i."},       {u"2.", u"2.а."}, {u"а)", u"б)"},    {u"1", u"1.1"},   {u"2.9.3.", u"2.10."},
		{u"i.v.1.", u"i.v.2."}, {u"2.", u"2.А."},
	};
	// Among the reasons are another terminator, a step that leaves one out, no step at all,
	// another bullet or letter case, and a sublist that doesn't begin with its first item.
	constexpr std::u16string_view dontFollow[][2] = {
		{u"1.", u"2)"},   {u"1.", u"1.2."}, {u"2.", u"1."}, {u"1.", u"1."},        {u"**", u"*"},
		{u"*", u"•••"},   {u"1.1.", u"3."}, {u"a)", u"B)"}, {u"1.1.", u"2.2."},    {u"1.1.1.", u"2."},
		{u"2.", u"2.б."}, {u"1.", u"1.1)"}, {u"*", u"○"},   {u"1.01.", u"1.1.1."}, {u"2.", u"2.Ё."},
	};
	const auto areConsecutive = [](const std::u16string_view(&markers)[2]) {
		CListEnumerationVariants previous, next;
		// Making sure that both marks are read keeps a pair from failing merely because one of
		// them isn't a mark.
		EXPECT_EQ(ParseListMarkers(markers[0], previous, Russian), 0);
		EXPECT_EQ(ParseListMarkers(markers[1], next, Russian), 0);
		return AreConsecutiveListItems(previous, next);
	};
	for (const auto& markers : follow)
		EXPECT_TRUE(areConsecutive(markers)) << Utf8Str(markers[0]) << " " << Utf8Str(markers[1]);
	for (const auto& markers : dontFollow)
		EXPECT_FALSE(areConsecutive(markers)) << Utf8Str(markers[0]) << " " << Utf8Str(markers[1]);
}

static void process(Text::ITextDocument& document, std::uint16_t language = English)
{
	LoadLanguage(English); // and with it the engine
	CreateObject<SembraEngine::ITextPreProcessor>(u"Sembra.Engine.TextPreProcessor")->Process(language, document);
}
static std::string markedIn(const Text::ITextDocument& document)
{
	return DescribeAttribute(document, TextAttributes::PossibleEnumeration);
}

TEST(Enumerations, AreMarkedWhereTheyHaveANeighbour)
{
	// A mark needs a partner before or behind it, so "e)" after "c)" gets nothing. A line
	// separator begins a new item like a paragraph does. Paragraphs without marks don't count for
	// the distance, but other marks do: "2." is still found behind 18 of them and no longer behind
	// 19.
	const std::pair<std::u16string, std::string> cases[] = {
		{u"", ""},
		{u"1. Text", ""},
		{u"Text|  1. A|\t2. B|3.C", "1.=1 2.=1"},
		{u"a) A|b) B|c) C|e) E", "a)=1 b)=1 c)=1"},
		{u"1. A\u20281.1. B\u20282. C", "1.=1 1.1.=1 2.=1"},
		{u"1. A|" + Repeat(u"Text|", 25) + u"2. B", "1.=1 2.=1"},
		{u"1. A|" + Repeat(u"a) A|", 18) + u"2. B", "1.=1 2.=1"},
		{u"1. A|" + Repeat(u"a) A|", 19) + u"2. B", ""},
		// Only a paragraph's own begin counts, however long the paragraph is.
		{u"1. A|" + std::u16string(4096, u'x') + u"2. B", ""},
		{u"1. A|" + std::u16string(5000, u' ') + u"2. B|" + std::u16string(1'000'000, u'x'), "1.=1 2.=1"},
	};
	for (const auto& [text, expected] : cases) {
		const auto document = MakeDocument(text);
		process(*document);
		// Some texts have a million characters, so a failure shows just the first hundred.
		EXPECT_EQ(markedIn(*document), expected) << Utf8Str(text.substr(0, 100));
	}
}

TEST(Enumerations, ForgetEarlierMarks)
{
	const auto document = MakeDocument(u"1. A|2. B|Text");
	// A strange value all over the text, which Process must remove even from "Text", where it sets
	// nothing.
	document->SetIntegerAttribute(TextAttributes::PossibleEnumeration, 7, *document->GetBegin(), *document->GetEnd());
	process(*document);
	process(*document);
	EXPECT_EQ(markedIn(*document), "1.=1 2.=1");
	// Now "3." stands before "2.", which don't follow each other, so both marks have to go.
	document->ReplaceText(*document->GetPosition(0), *document->GetPosition(1), u"3");
	process(*document);
	EXPECT_EQ(markedIn(*document), "");
}

// The number is no longer a part of what follows it.
TEST(Enumerations, LetSentencesBeginBehindThem)
{
	const auto document = MakeDocument(u"1, The cat sleeps.|2, The dog sleeps.");
	// Gives the sentences in order, with "?" behind those that got just an emergency analysis.
	// Each call makes its own engine, so the two calls differ by the attribute alone.
	const auto divide = [&document] {
		const auto engine = CreateObject<SembraEngine::IAnalysisEngine>(u"AnalysisEngine");
		engine->Initialize(English);
		std::string sentences;
		for (const auto& result : engine->Analyze(*document, *document->GetBegin(), *document->GetEnd(), {}))
			sentences += Utf8Str(result.Sentence->GetText()) + (result.Sentence->IsEmergencyAnalysed() ? "? " : " ");
		return sentences;
	};
	process(*document);
	EXPECT_EQ(divide(), "1,? The cat sleeps. 2,? The dog sleeps. ");
	// Without the attribute the numbers belong to the sentences again, and these can't be analysed
	// properly.
	document->SetIntegerAttribute(TextAttributes::PossibleEnumeration, 0, *document->GetBegin(), *document->GetEnd());
	EXPECT_EQ(divide(), "1, The cat sleeps.? 2, The dog sleeps.? ");
}
