/*
 * Checks two kinds of rules attached to lexemes, each described with the writer, compiled into an
 * opened dictionary and looked up by the number of its lexeme. A next-word rule looks at the word
 * that follows, by text or by lexeme, and at its grammar values. A conversion rule matches a text,
 * hands back the spans of its parts and builds the new notation from them.
 */
#include "TestDictionary.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "dictionary/words/ConversionRule.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/NextWordRule.h"
#include "dictionary_writer/RegularExpressions.h"
#include "support/Languages.h"

using namespace DictionaryWriter;

namespace {

TEST(NextWordRules, HoldBeforeWordsByTheirTextOrTheirLexeme)
{
	CDictionary description(English);
	description.Grammar.AddCategory(
		{u"Number", TGrammarCategoryKind::Morphological, {u"Singular", u"Plural"}, u"Singular"});
	CLexemeDescription& hour = description.Lexemes.Add({.Lemma = u"hour"});
	description.Lexemes.Add({.Lemma = u"a"});
	// The pattern covers words that begin with a vowel letter. The word hour begins with a
	// consonant letter, so it has to be named as a lexeme.
	description.Lexemes.Add({.Lemma = u"an",
	                         .NextWordRule = CNextWordRuleDescription{
								 .Patterns = {AddRegularExpression(description.Image, u"[aeiou][a-z]*")},
								 .Lexemes = {&hour},
								 .Condition = u"Singular"}});
	const COpenedDictionary dictionary(description);
	const auto lexeme = [&](std::u16string_view text) -> const CLexeme& {
		CArray<const CLexeme*> found;
		dictionary.FindLexemesByText(text, found);
		return *found.at(0);
	};
	EXPECT_EQ(dictionary.FindNextWordRule(lexeme(u"a").GetNumber()), nullptr);

	const CNextWordRule& rule = *dictionary.FindNextWordRule(lexeme(u"an").GetNumber());
	// Narrows a universal set to one grammeme, so that the condition of the rule has a definite
	// value to test.
	const auto values = [&](std::u16string_view grammeme) {
		CGrammarValueSet set = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
		set.SelectGrammeme(dictionary.FindGrammemeByName(grammeme));
		return set;
	};
	// The text old fits the pattern whatever its lexeme is, and hour fits through its lexeme. The
	// text hour with the lexeme of a fits neither way, and Plural fails the condition although old
	// fits.
	EXPECT_TRUE(rule.Matches(lexeme(u"a"), u"old", values(u"Singular")));
	EXPECT_TRUE(rule.Matches(lexeme(u"hour"), u"hour", values(u"Singular")));
	EXPECT_FALSE(rule.Matches(lexeme(u"a"), u"hour", values(u"Singular")));
	EXPECT_FALSE(rule.Matches(lexeme(u"a"), u"old", values(u"Plural")));
}

TEST(ConversionRules, PutATextIntoTheNotationOfAnotherLanguage)
{
	CDictionary description(Russian);
	const auto rule = [&](std::u16string_view pattern, std::u16string_view notation) {
		return CConversionRuleDescription{.Pattern = AddRegularExpression(description.Image, pattern),
		                                  .Notation = AddRegularExpression(description.Image, notation)};
	};
	// Parts are carried over by name: 3.5 gives whole = 3 and part = 5, which this notation puts
	// together as 3,5.
	const std::u16string_view comma = u"<whole:[0-9]+>,<part:[0-9]+>";
	description.Lexemes.Add({.Lemma = u"#Number",
	                         .ConversionRules = {rule(u"<whole:[0-9]+>\\.<part:[0-9]+>", comma),
	                                             rule(u"<number:[0-9]+>th", u"<number:[0-9]+>-й")}});
	const COpenedDictionary dictionary(description);
	const CObjectList<CConversionRule>& rules = dictionary.FindConversionRules(0);
	ASSERT_EQ(rules.Count(), 2);
	EXPECT_TRUE(dictionary.FindConversionRules(1).IsEmpty());

	CArray<CTextSpan> parts;
	EXPECT_FALSE(rules[1]->Match(u"3.5", parts));
	ASSERT_TRUE(rules[0]->Match(u"3.5", parts));
	EXPECT_EQ(rules[0]->Build(u"3.5", parts), u"3,5");
	EXPECT_TRUE(rules[0]->IsCompatibleWith(*rules[0]));
	EXPECT_FALSE(rules[0]->IsCompatibleWith(*rules[1]));
}

} // namespace
