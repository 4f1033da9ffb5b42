/*
 * Compiles regular expressions into a memory image, maps the image back and checks how the
 * compiled form behaves. CExpressions does this for the tests of single patterns, while the last
 * test goes through a whole compiled dictionary. Patterns have to be in the image before it is
 * mapped or compiled. The checks cover plain matching, named parts, building one text from
 * another, the debug log and the choice of lexemes.
 */
#include "dictionary/rules/RegularExpression.h"
#include "dictionary/words/Lexeme.h"

#include "dictionary_writer/MappedImage.h"
#include "dictionary_writer/RegularExpressions.h"
#include "foundation/XmlLog.h"
#include "support/CompiledDictionary.h"
#include "support/XmlLogReader.h"

using namespace DictionaryWriter;

// Compiles patterns and gives them back as the engine sees them.
class CExpressions {
public:
	CExpressions(std::initializer_list<std::u16string_view> patterns) : image(64)
	{
		// Labels keep the order of the patterns, so expressions[i] is pattern i, and the empty
		// expression, added last, has the index labels.size() - 1.
		for (const std::u16string_view pattern : patterns)
			labels.push_back(AddRegularExpression(image, pattern));
		labels.push_back(AddEmptyRegularExpression(image));
		// Mapping waits until the last expression is in the image; the optional leaves the member
		// unset until then.
		mapped.emplace(image);
	}
	const CRegularExpression& operator[](std::size_t index) const
	{
		return mapped->Get<CRegularExpression>(labels[index]);
	}
	const CRegularExpression& Empty() const { return (*this)[labels.size() - 1]; }

private:
	CImage image;
	std::vector<CLabel> labels;
	std::optional<CMappedImage> mapped;
};

TEST(RegularExpression, MatchesTextsAndPrefixes)
{
	struct {
		std::u16string_view Pattern, Text;
		bool Matches;
		// Length of the shortest non-empty prefix that matches, if there is one. For [0-9]+ "2026"
		// gives 1, since "2" is enough, and (ab|abcd)e? stops at 2 even in "abcde".
		std::optional<int> Prefix;
	} const cases[] = {
		{u"[0-9]+", u"2026", true, 1},
		{u"[0-9]+", u"20a", false, 1},
		{u"[0-9]+", u"", false, {}},
		{u"(ab|abcd)e?", u"abcd", true, 2},
		{u"(ab|abcd)e?", u"abcde", true, 2},
		{u"(ab|abcd)e?", u"abc", false, 2},
		{u"x*", u"", true, {}},
		{u"x*", u"xx", true, 1},
		{u"10 %", u"10\u00A0%", true, 4},
		{u"a.c", u"abc", false, {}},
		{u"a\\+", u"a+", true, 2},
		{u"(a[bc])*d", u"abacabd", true, 7},
	};
	for (const auto& [pattern, text, matches, prefix] : cases) {
		const CExpressions expressions = {pattern};
		EXPECT_EQ(expressions[0].Matches(text), matches) << Utf8Str(pattern) << " " << Utf8Str(text);
		EXPECT_EQ(expressions[0].MatchPrefix(text), prefix) << Utf8Str(pattern) << " " << Utf8Str(text);
		// The empty expression rejects even the empty text, which x* accepts.
		EXPECT_FALSE(expressions.Empty().Matches(text));
		EXPECT_FALSE(expressions.Empty().MatchPrefix(text));
	}
}

TEST(RegularExpression, CapturesNamedParts)
{
	using CSpans = std::vector<std::pair<int, int>>;
	struct {
		std::u16string_view Pattern, Text;
		// End is exclusive, and the spans are in alphabetical order of the names: in "december 25"
		// the day {9, 11} comes before the month {0, 8}. A part that took no character has {-1,
		// -1}. No value means that the text doesn't match.
		std::optional<CSpans> Spans; // by the names of the parts
	} const cases[] = {
		{u"<day:[0-9]+>th of <month:[a-z]+>", u"25th of december", CSpans{{0, 2}, {8, 16}}},
		{u"<month:[a-z]+> <day:[0-9]+>", u"december 25", CSpans{{9, 11}, {0, 8}}},
		{u"<a:x?>y<b:z*>", u"y", CSpans{{-1, -1}, {-1, -1}}},
		{u"<a:x?>y<b:z*>", u"xyzz", CSpans{{0, 1}, {2, 4}}},
		{u"<a:x*><b:x*>", u"xx", CSpans{{0, 2}, {-1, -1}}}, // the part with the lower states wins
		{u"<all:[a-z]+>", u"word", CSpans{{0, 4}}},
		{u"<all:[a-z]+>", u"w0rd", {}},
	};
	for (const auto& [pattern, text, expected] : cases) {
		const CExpressions expressions = {pattern};
		CArray<CTextSpan> spans;
		EXPECT_EQ(expressions[0].MatchWithCaptures(text, spans), expected.has_value()) << Utf8Str(pattern);
		CSpans found;
		for (const CTextSpan& span : spans)
			found.emplace_back(span.Begin, span.End);
		// After a failed match no spans are expected.
		EXPECT_EQ(found, expected.value_or(CSpans())) << Utf8Str(pattern) << " " << Utf8Str(text);
	}
}

TEST(RegularExpression, BuildsTheTextThatAnotherOneWouldMatch)
{
	// Expression 1 has the parts of the source in another order, 2 takes a day of one digit, and 3
	// has no month.
	const CExpressions expressions = {u"<month:[a-z]+> <day:[0-9]+>", u"<day:[0-9]+>th of <month:[a-z]+>",
	                                  u"<day:[0-9]>.<month:[a-z]+>", u"<day:[0-9]+>"};
	const CRegularExpression& source = expressions[0];
	const std::u16string_view text = u"december 25";
	CArray<CTextSpan> spans;
	ASSERT_TRUE(source.MatchWithCaptures(text, spans));

	EXPECT_TRUE(source.HasSameNamedBlocks(expressions[1]));
	EXPECT_TRUE(expressions[1].IsForSynthesis());
	// The captured pieces are tested against the parts of the other pattern: "25" fits [0-9]+
	// here, but is too long for the [0-9] of expression 2.
	EXPECT_TRUE(expressions[1].BlocksAccept(text, spans));
	EXPECT_EQ(expressions[1].BuildFromTemplate(text, spans), u"25th of december");

	EXPECT_FALSE(expressions[2].BlocksAccept(text, spans));
	EXPECT_FALSE(source.HasSameNamedBlocks(expressions[3]));
}

TEST(RegularExpression, IsWrittenToTheDebugLog)
{
	const CExpressions expressions = {u"a<b:[cd]>"};
	const CUnicodeString path = TempFile::New(u"log", u".xml");
	CXmlLog log(path);
	WriteRegularExpression(log, expressions[0]);
	log.Close();
	const CXmlLogReader reader(path);
	TempFile::Delete(path);
	const CLogElement& pattern = *reader.Root().Find("RegularExpression");
	EXPECT_EQ(pattern.Value("IsForSynthesis"), "yes");
	EXPECT_EQ(pattern.Value("IsEmpty"), "no");
	EXPECT_EQ(pattern.Find("Transitions")->Children.size(), 4u);
	EXPECT_EQ(pattern.Find("Symbols")->Children.size(), 3u);
	EXPECT_EQ(pattern.Find("b")->Value("FinalStates"), "3");
	EXPECT_EQ(pattern.Find("UnnamedBlocks")->Children.size(), 2u);
}

TEST(RegularExpression, PicksTheLexemesThatStandForAText)
{
	CDictionary description(1033);
	const auto pattern = [&](std::u16string_view text) { return AddRegularExpression(description.Image, text); };
	description.Lexemes.Add({.Lemma = u"#Number", .Patterns = {pattern(u"[0-9]+")}});
	description.Lexemes.Add({.Lemma = u"#Number", .Patterns = {pattern(u"[IVX]+"), pattern(u"[ivx]+")}});
	// A lexeme without patterns fits any text, so it is counted in the three checks below: "25"
	// finds it and the first lexeme, "xiv" finds it and the second one, "many" finds it alone.
	description.Lexemes.Add({.Lemma = u"#Number"});
	const CCompiledDictionary dictionary(description);

	const auto countMatches = [&](std::u16string_view text) {
		CArray<const CLexeme*> found;
		dictionary->FindLexemePatternMatch(u"#Number", text, found);
		return found.size();
	};
	EXPECT_EQ(countMatches(u"25"), 2u);
	EXPECT_EQ(countMatches(u"xiv"), 2u);
	EXPECT_EQ(countMatches(u"many"), 1u);
}
