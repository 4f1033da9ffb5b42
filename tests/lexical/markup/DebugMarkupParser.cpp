/*
 * Checks the notation by which labels, roles, classes, parents and brackets are written into a
 * text. ExtractDebugMarkup takes such a text, strips the signs and fills a CTextMarkup whose
 * positions refer to the clean text, shifted by the offset of the text in its document. The tests
 * compare the clean text and a readable description of the markup, then follow the styles, ranges
 * and position map that have to move along. The last ones feed very deep nesting and random signs,
 * where a mistake must end in a CParserException.
 */
#include "lexical/markup/DebugMarkupParser.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "support/Languages.h"
#include "support/Morphology.h"

#include <numeric>
#include <random>

namespace {

class DebugMarkupParser : public testing::Test {
protected:
	// Not zero, so that a position which misses the shift, or gets it twice, shows up as wrong
	// words.
	static constexpr int Offset = 100; // of the text in its document

	// The comma operator loads the language before the dictionary is asked for.
	const CSemanticDictionaryPtr dictionary = (LoadLanguage(English), GetSemanticDictionary(English));
	CEngineTextWithFormatting text;
	CTextMarkup markup;

	void extract(std::u16string_view marked)
	{
		text = CEngineTextWithFormatting(marked);
		// ExtractDebugMarkup continues the position map it finds in the markup, so each case has
		// to start from an empty one.
		markup.CopyFrom(CTextMarkup());
		ExtractDebugMarkup(dictionary.Get(), text, Offset, markup);
	}

	// Takes positions in the document and turns them into indexes of the clean text, so it is of
	// use only after the extraction.
	std::string textAt(int begin, int end) const { return Utf8Str(text.Text.Mid(begin - Offset, end - begin)); }

	// What the markup says, with the words of the clean text that it is said about.
	std::string describeMarkup() const
	{
		// Words come first and brackets after them, each led by "; ", and the first two characters
		// are cut off at the end.
		std::string result;
		for (const auto& item : markup.MarkedWords())
			result += "; " + describe(*item);
		for (const auto& bracket : markup.Brackets())
			result +=
				"; " + describe(*bracket) + (bracket->Parent != nullptr ? " in " + describe(*bracket->Parent) : "");
		return result.empty() ? result : result.substr(2);
	}

private:
	static std::string nameOf(const void* object) { return Utf8Str(GetDebugInfoOf(object).Name()); }
	std::string describe(const CTextMarkupBracket& bracket) const
	{
		return "[" + textAt(bracket.Begin, bracket.End) + "]";
	}
	std::string describe(const CTextMarkupItem& item) const
	{
		std::string result = textAt(item.BeginPos, item.EndPos);
		// A construction in double braces is an item like a word, and only its type tells {{a}}
		// from a.
		if (item.Type == CTextMarkupItem::BracketedConstituent)
			result = "{{" + result + "}}";
		if (item.SurfaceSlot != UndefinedSurfaceSlot)
			result += " slot " + nameOf(dictionary->SurfaceSlots()[item.SurfaceSlot]);
		if (item.SemanticSlot != UndefinedSemanticSlot)
			result += " role " + nameOf(dictionary->SemanticSlots()[item.SemanticSlot]);
		if (item.LexicalClass != UndefinedClass)
			result += " class " + nameOf(dictionary->GetClass(item.LexicalClass));
		// Each value is one category with its alternatives. <Singular | Plural, Noun> makes two
		// values and reads " is Singular or Plural is Noun".
		for (const CMarkupGrammarValue& value : item.GrammarValue) {
			for (const TGrammeme& number : value.Grammemes) {
				const CGrammeme& grammeme = *dictionary->Grammemes()[number];
				EXPECT_EQ(grammeme.GetCategory(), value.Category);
				// The address tells the first alternative from the rest, which compares places and
				// not numbers.
				result += (&number == value.Grammemes.begin() ? " is " : " or ") + Utf8Str(grammeme.GetName());
			}
		}
		if (!item.UserLabel.empty())
			result += " label " + Utf8Str(item.UserLabel);
		for (const CUnicodeString& label : item.CoreferentialPronounLabel)
			result += " refers to " + Utf8Str(label);
		for (const CUnicodeString& label : item.SyntaxPronounLabel)
			result += " tied to " + Utf8Str(label);
		if (item.ParentWord != nullptr)
			result += " below " + textAt(item.ParentWord->BeginPos, item.ParentWord->EndPos);
		return item.BracketArc != nullptr ? result + " in " + describe(*item.BracketArc) : result;
	}
};

std::u16string repeatedMarkup(std::u16string_view piece, int count)
{
	std::u16string text;
	while (count-- > 0)
		text += piece;
	return text;
}

} // namespace

TEST_F(DebugMarkupParser, MakesCleanTextAndMarkup)
{
	// A label after a word, as in c|7|, names it, and 7: before another word makes c its parent,
	// even if c comes later. Labels are compared as text: in the case with |1| and |01|, 01:c goes
	// below b and not below a. An empty label || is removed and leaves an item without a label. A
	// "#" at the very start is dropped, and one before a sign turns the sign into text, so "#]"
	// gives "]".
	const struct {
		std::u16string_view Marked;
		std::string_view Clean, Markup;
	} cases[] = {
		{u"#", "", ""},
		{u"#  plain  words. ", "  plain  words. ", ""},
		{u"no|1| symbol", "no symbol", "no label 1"},
		{u"#[$Subject: Peter|1|] said he@1", "Peter said he",
	     "Peter slot Subject label 1 in [Peter]; he refers to 1; [Peter]"},
		{u"#Agent: cat \"cat/Cat\" <Singular | Plural, Noun> |2| @3@4 #5#6.", "cat.",
	     "cat role Agent class cat/Cat is Singular or Plural is Noun label 2 refers to 3 refers to 4 tied to 5 tied to "
	     "6"},
		{u"#7: a ( 7, $Object , Agent ) : b c|7|", "a b c", "a below c; b slot Object role Agent below c; c label 7"},
		{u"#a|1| b|01| 01:c d|| e||", "a b c d e", "a label 1; b label 01; c below b; d; e"},
		{u"#[ [ a ] b [c ] ] d", "a b c d", "[a b c]; [a] in [a b c]; [c] in [a b c]"},
		{u"#a { in [front]: #} of }|1| b", "a in [front]: } of b", "in [front]: } of label 1"},
		{u"#a $Object: {{ ( [b] c|1| ) }}|2| d", "a ( b c ) d", "{{( b c )}} slot Object label 2; c label 1; [b]"},
		{u"#{{{a}}}", "a", "a; {{a}}"},
		// One construction, written twice: the parent is the one that is kept.
		{u"#$Object:{{ {{ a b }}|1| }} 1:c", "a b c", "{{a b}} slot Object label 1; c below a b"},
		{u"#{{ {{ {{ a|1| }}|2| }}|| b }}|3|", "a b", "a label 1; {{a}} label 2; {{a b}} label 3"},
		// Parentheses, commas and "#" are mostly text.
		{u"#a (b, c) (d e)#: #Number C#", "a (b, c) (d e): #Number C#", ""},
		{u"##[ a #] 9#:30 ###[b ##[c]", "[ a ] 9:30 #[b #c", "[c]"},
		{u"#end.|1|", "end.", ". label 1"},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(Utf8Str(one.Marked));
		ASSERT_NO_THROW(extract(one.Marked));
		EXPECT_EQ(Utf8Str(text.Text), one.Clean);
		EXPECT_EQ(describeMarkup(), one.Markup);
		// Holds for plain text too, where the markup has no words and no brackets.
		EXPECT_TRUE(markup.FromDebugMarkup);
	}
}

TEST_F(DebugMarkupParser, MovesAllThatIsKnownAboutTheText)
{
	//                                 0123456789012345678
	text = CEngineTextWithFormatting(u"#[ab|1|] 1: cd ef||");
	// Each character gets its own index as its style, so the styles that remain tell which
	// characters were kept.
	std::iota(text.CharacterStyles.begin(), text.CharacterStyles.end(), 0);
	text.EnumerationRanges = {{0, 4}};
	// The first range covers only "|1|]" and vanishes with it. The second covers ": c", of which
	// just the "c" at 3 to 4 is left.
	text.LinkRanges = {{4, 8}, {10, 13}};
	text.MarkedForTransliteration = {{3, 16}};
	text.MarkedToNotTranslate = {{15, 19}};
	// The first covers "1:" and goes with its text; the second covers "cd" and moves to 3 to 5.
	text.AlternativeTexts = {{9, 11, u"gone"}, {12, 14, u"kept"}};
	ExtractDebugMarkup(dictionary.Get(), text, Offset, markup);

	using CRanges = CEngineTextWithFormatting::CRanges;
	ASSERT_EQ(text.Text, u"ab cd ef");
	// The space at 8 stays and the one at 11 goes, since the blank after "1:" belongs to the
	// markup.
	EXPECT_THAT(text.CharacterStyles, testing::ElementsAre(2, 3, 8, 12, 13, 14, 15, 16));
	EXPECT_EQ(text.EnumerationRanges, (CRanges{{0, 2}}));
	EXPECT_EQ(text.LinkRanges, (CRanges{{3, 4}}));
	EXPECT_EQ(text.MarkedForTransliteration, (CRanges{{1, 7}}));
	EXPECT_EQ(text.MarkedToNotTranslate, (CRanges{{6, 8}}));
	ASSERT_EQ(text.AlternativeTexts.size(), 1);
	EXPECT_EQ(textAt(Offset + text.AlternativeTexts[0].Begin, Offset + text.AlternativeTexts[0].End), "cd");

	const CTextPositionMap& map = markup.PositionMap();
	// A begin is mapped past the signs before it and an end stops short of the signs after it:
	// clean 3 is the "c" at 12, while the end 2 of "ab" gives 4 and not 8.
	EXPECT_EQ(std::tuple(map.GetOldBegin(Offset + 3), map.GetOldEnd(Offset + 2), map.GetOldEnd(Offset + 8)),
	          std::tuple(Offset + 12, Offset + 4, Offset + 17));
}

TEST_F(DebugMarkupParser, ContinuesTheMapOfEarlierDeletions)
{
	// Once the first "#" is dropped, "##" leaves "#" and "#|" leaves "|", so the result is itself
	// a marked text that can be extracted again.
	extract(u"###a|1| b#|2#| c");
	ASSERT_EQ(text.Text, u"#a b|2| c");
	ExtractDebugMarkup(dictionary.Get(), text, Offset, markup);
	EXPECT_EQ(text.Text, u"a b c");
	// The second extraction replaces the marked words, so the label 1 of "a" is gone, but it adds
	// to the map.
	EXPECT_EQ(describeMarkup(), "b label 2");
	// The "c" is at 4 now, was at 8 after the first extraction and at 15 in the beginning; the map
	// leads back through both.
	EXPECT_EQ(markup.PositionMap().GetOldBegin(Offset + 4), Offset + 15);
}

TEST_F(DebugMarkupParser, NestsToAnyDepth)
{
	// A parser that calls itself for each level would need a stack frame for every one of these.
	constexpr int depth = 10'000;
	extract(u"#" + repeatedMarkup(u"[{{a ", depth) + u"b" + repeatedMarkup(u"}}]", depth));
	EXPECT_TRUE(std::u16string_view(text.Text) == repeatedMarkup(u"a ", depth) + u"b");
	EXPECT_EQ(markup.MarkedWords().size(), depth);
	// The position is that of the final "b", after ten thousand times "a "; the outermost bracket
	// has depth 0.
	EXPECT_EQ(markup.GetBracketAt(Offset + 2 * depth)->Depth, depth - 1);

	for (const std::u16string_view opening : {u"[", u"{{", u"[a {{b ", u"{a "}) {
		const std::u16string unclosed = u"#" + repeatedMarkup(opening, depth) + u"c";
		text = CEngineTextWithFormatting(unclosed);
		EXPECT_THROW(ExtractDebugMarkup(dictionary.Get(), text, Offset, markup), CParserException);
		// A failed extraction must leave the text as it was, with all its signs.
		EXPECT_TRUE(std::u16string_view(text.Text) == unclosed);
	}
}

// The words "x" and "y" are no names, so they are text unless a mistake makes them a part of the markup.
TEST_F(DebugMarkupParser, TakesAnyJumbleOfSigns)
{
	constexpr std::u16string_view pieces[] = {u"x ", u"y",   u" ", u"[",  u"]", u"{{", u"}}",       u"{",      u"}",
	                                          u"(",  u")",   u",", u":",  u"#", u"\"", u"$Object:", u"Agent:", u"1:",
	                                          u"|",  u"|1|", u"<", u"@1", u"$", u">",  u"<Noun>",   u"#1"};
	// None of the pieces with signs contains an x or a y, so equal counts before and after mean
	// that no word was lost.
	const auto countWords = [](std::u16string_view words) {
		return std::ranges::count(words, u'x') + std::ranges::count(words, u'y');
	};
	// The generator has its default seed, so each run tries the same jumbles.
	std::minstd_rand random;
	// One parser serves all rounds, so ParseSyntax mustn't carry anything over from the jumble
	// before.
	CDebugMarkupParser parser;
	parser.Initialize(dictionary.Get());
	int soundCount = 0;
	for (int round = 0; round < 5000; ++round) {
		std::u16string jumble = u"#";
		// One to nine pieces. Odd rounds draw only from the first nine, words and brackets, which
		// are sound more often than a mixture of all signs.
		for (int count = 1 + round % 9; count > 0; --count)
			jumble += pieces[random() % (round % 2 == 0 ? std::size(pieces) : 9)];
		SCOPED_TRACE(Utf8Str(jumble));

		// This stands outside the try block: unsound signs must still yield intervals and items,
		// and only the extraction may throw.
		parser.ParseSyntax(jumble);
		int end = 0;
		for (const CDebugMarkupInterval& interval : parser.GetMarkupIntervals()) {
			// The intervals are in order, don't overlap, aren't empty and stay within the text, as
			// deleting them one after another requires.
			ASSERT_TRUE(end <= interval.Begin && interval.IsPresent() && interval.End <= std::ssize(jumble));
			end = interval.End;
		}
		for (const auto& item : parser.Items())
			ASSERT_TRUE(item->BeginPos > 0 && item->BeginPos < item->EndPos);

		try {
			extract(jumble);
			ASSERT_EQ(countWords(text.Text), countWords(jumble));
			++soundCount;
		} catch (const CParserException& mistake) {
			// The position is an index of the text without Offset: a jumble has at most 73
			// characters, so a shifted position would fail here.
			ASSERT_TRUE(mistake.Position() > 0 && mistake.Position() <= std::ssize(jumble));
		}
	}
	// Without this the test would pass even if every jumble were refused.
	EXPECT_GT(soundCount, 100);
}
