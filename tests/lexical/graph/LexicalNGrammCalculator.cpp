/*
 * Checks which n-gram tokens the calculator finds for a word, given its readings, its capitals and
 * its lexical classes, or given the values of a paradigm's head. Each test describes a small
 * dictionary, compiles it and only then makes a calculator from its convertor. Tokens are
 * registered before compiling, and their numbers are what the results are compared with. A result
 * of false goes with an empty set of keys and means that word and grammar contradict each other.
 */
#include "lexical/graph/LexicalNGrammCalculator.h"

#include "dictionary/forms/SyntParadigm.h"
#include "support/WordDictionary.h"

using enum Morphology::TWordCaseType;

namespace {

TEST(LexicalNGrammCalculator, FindsTheTokensOfAWordInItsReadings)
{
	CWordDictionary words;
	// "play" has no grammemes of its own, so its readings alone decide. "dog" is a noun whatever
	// its readings say, and "scissors" is a plural one.
	const auto& play = words.Word(u"play", {});
	const auto& dog = words.Word(u"dog", {u"Noun"});
	const auto& scissors = words.Word(u"scissors", {u"Noun", u"Plural"});
	const auto& number = words.Word(u"#Number", {u"Noun"});
	DictionaryWriter::CClassDescription grammatical = {.Name = u"Grammar", .IsNormal = false, .IsGrammatical = true};
	DictionaryWriter::CClassDescription normal = {.Name = u"Normal"};
	auto& do_ = words.Word(u"do", {u"Verb"});
	auto& be = words.Word(u"be", {u"Verb"});
	// "do" has a grammatical and a normal class and therefore gets both verb tokens; "be" has only
	// the grammatical class and gets one.
	do_.LexicalVariants = {&words.Description.Classes.Add(grammatical), &words.Description.Classes.Add(normal)};
	be.LexicalVariants = {do_.LexicalVariants[0]};

	auto& ngrams = words.Description.Statistics.NGrams;
	using enum TNGramCapitals;
	const int noun = ngrams.KeyToken(words.Key(u"Noun", u"Common"));
	const int nouns = ngrams.KeyToken(words.Key(u"Noun", u"Possessive"));
	const int name = ngrams.KeyToken(words.Key(u"Noun", u"Common", Proper));
	const int capitals = ngrams.KeyToken(words.Key(u"Noun", u"Common", Upper));
	const int special = ngrams.KeyToken(words.Key(u"Noun", u"Common", Special));
	const int verb = ngrams.KeyToken(words.Key(u"Verb", u"NoCase"));
	const int grammar = ngrams.KeyToken(words.Key(u"Verb", u"NoCase", Lower, true));
	// A token for this word in the possessive. It takes the place of the general possessive token
	// for "dog", while "play" still gets the general one.
	const int dogs = ngrams.WordToken(dog, words.Key(u"Noun", u"Possessive"));
	// One counted n-gram is enough to give the dictionary a model; the last test shows what comes
	// out without any.
	ngrams.Count(std::vector{noun});
	words.Compile();
	constexpr int unknown = CNGramModel::UnknownToken;

	// Several readings add up, and one that contradicts the word is dropped as long as another
	// fits: "scissors" fails as a singular alone but passes with a plural beside it. Among the
	// capitals, Proper wins over Upper, and Lower wins over Upper too. "#Number" gets the special
	// token even in lower case.
	const struct {
		const DictionaryWriter::CLexemeDescription& Lexeme;
		std::vector<std::vector<std::u16string_view>> Readings;
		CWordCaseTypes CaseTypes;
		std::vector<int> Keys; // none: a contradiction
	} cases[] = {
		{play, {{u"Noun", u"Common"}, {u"Verb", u"NoCase"}}, {}, {noun, verb}},
		{play, {{u"Noun", u"Verb", u"Common"}}, {}, {noun, verb}}, // verbs have no case but that
		{play, {{u"Noun", u"NoCase"}}, {}, {}},                    // nouns have several
		{play, {}, {}, {noun, nouns, verb, unknown}},              // any grammar
		{dog, {{u"Common", u"Possessive"}}, {}, {noun, dogs}},     // the word's own token comes first
		{dog, {{u"Verb"}}, {}, {}},
		{dog, {{u"Common"}}, {WCT_Proper, WCT_Upper}, {name}},
		{dog, {{u"Common"}}, {WCT_Upper}, {capitals}},
		{dog, {{u"Common"}}, {WCT_Upper, WCT_Lower}, {noun}},
		{dog, {{u"Common"}}, {WCT_OccasionalProper}, {name}},
		{number, {{u"Common"}}, {WCT_Lower}, {special}},
		{scissors, {{u"Common", u"Singular"}}, {}, {}},
		{scissors, {{u"Common", u"Singular"}, {u"Common", u"Plural"}}, {}, {noun}},
		{do_, {{}}, {}, {verb, grammar}},
		{be, {{}}, {}, {grammar}},
	};
	const CLexicalNGrammCalculator calculator(words.Convertor);
	for (const auto& test : cases) {
		std::vector<CGrammarValueSet> readings;
		for (const auto& reading : test.Readings)
			readings.push_back(words.Reading(reading));
		CNGrammKeys keys;
		EXPECT_EQ(calculator.AddClassKeys(keys, readings, test.CaseTypes, words[test.Lexeme]), !test.Keys.empty());
		std::vector<int> expected = test.Keys;
		// The keys come out in ascending order, while the cases list them in a readable one. Token
		// numbers depend on the order of registration, so the expected list is sorted before
		// comparing.
		std::ranges::sort(expected);
		EXPECT_EQ(std::vector(keys.begin(), keys.end()), expected)
			<< Utf8Str(test.Lexeme.Lemma) << " " << &test - cases;
	}
}

TEST(LexicalNGrammCalculator, FindsTheTokensOfAHead)
{
	CWordDictionary words;
	const auto& dog = words.Word(u"dog", {u"Noun"});
	const auto& thing = words.Word(u"thing", {});
	// "Nouns" has a condition and the part of speech among its categories. "Cases" has neither,
	// and asking for the tokens of such a head is an error, not just an empty result.
	words.Description.SyntParadigms.Add(
		{.Name = u"Nouns", .Categories = {u"PartOfSpeech", u"Case", u"Number"}, .Condition = u"Noun"});
	words.Description.SyntParadigms.Add({.Name = u"Cases", .Categories = {u"Case"}});
	auto& ngrams = words.Description.Statistics.NGrams;
	const int plain = ngrams.KeyToken(words.Key(u"Noun", u"Common"));
	const int grammatical = ngrams.KeyToken(words.Key(u"Noun", u"Common", TNGramCapitals::Lower, true));
	ngrams.Count(std::vector{plain});
	words.Compile();

	const CLexicalNGrammCalculator calculator(words.Convertor);
	const CSyntParadigm& nouns = *(*words).SyntParadigms()[0];
	const auto keysOf = [&](const CLexeme& lexeme, std::u16string_view value, const CSyntParadigm& paradigm,
	                        bool isGrammatical) {
		// The set starts with the defaults of the category table of "Nouns" and is narrowed to one
		// part of speech and the common case. The table stays the same even when another paradigm
		// is passed.
		CGrammarValueSet values =
			CGrammarValueSet::Create(nouns.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		values.SelectGrammeme(words.Description.Grammar.Grammeme(value));
		values.SelectGrammeme(words.Description.Grammar.Grammeme(u"Common"));
		CNGrammKeys keys;
		const bool isAdded = calculator.AddParadigmKeys(keys, {values, paradigm, isGrammatical}, lexeme);
		// The return value has to agree with the keys in each call, so it is checked here once for
		// all of them.
		EXPECT_EQ(isAdded, !keys.IsEmpty());
		return std::vector(keys.begin(), keys.end());
	};
	EXPECT_EQ(keysOf(words[dog], u"Noun", nouns, false), std::vector{plain});
	// The flag of the head chooses the token here; "dog" itself has no grammatical class.
	EXPECT_EQ(keysOf(words[dog], u"Noun", nouns, true), std::vector{grammatical});
	EXPECT_EQ(keysOf(words[dog], u"Verb", nouns, false), std::vector<int>()) << "the word is no verb";
	EXPECT_EQ(keysOf(words[thing], u"Verb", nouns, false), std::vector<int>()) << "the paradigm is for nouns";
	EXPECT_THROW(keysOf(words[dog], u"Noun", *(*words).SyntParadigms()[1], false), CInternalException);
}

TEST(LexicalNGrammCalculator, KnowsNoTokenWithoutNGrams)
{
	CWordDictionary words;
	const auto& dog = words.Word(u"dog", {u"Noun"});
	words.Compile();
	CNGrammKeys keys;
	// No readings and no case types mean no restriction, so the call succeeds, but the only token
	// it can give is the unknown one.
	EXPECT_TRUE(CLexicalNGrammCalculator(words.Convertor).AddClassKeys(keys, {}, {}, words[dog]));
	EXPECT_EQ(std::vector(keys.begin(), keys.end()), std::vector{CNGramModel::UnknownToken});
}

} // namespace
