/*
 * Small dictionaries with chosen statistics are compiled, and the qualities that the calculator
 * derives from them are compared with sums worked out by hand. The first test covers
 * capitalization by part of speech, lexeme and meaning; the second covers frequency, topics, the
 * length of special words and spelling corrections. Descriptions must be filled in before Compile,
 * while page context and switches are changed afterwards and still affect the same calculator.
 */
#include "lexical/graph/QualityCalculatorBase.h"

#include "context/PageContext.h"
#include "support/WordDictionary.h"

using enum Morphology::TWordCaseType;

namespace {

constexpr CQuality units(int quality) { return CQuality(quality); }

TEST(QualityCalculatorBase, RatesCapitals)
{
	CWordDictionary words;
	auto& polish = words.Word(u"polish", {u"Noun"});
	polish.LexicalVariants = {
		&words.Description.Classes.Add({.Name = u"Wax", .Type = DictionaryWriter::CClassDescription::TType::Lexical}),
		&words.Description.Classes.Add(
			{.Name = u"Tongue", .Type = DictionaryWriter::CClassDescription::TType::Lexical})};
	auto& wood = words.Word(u"wood", {u"Noun"});
	auto& thing = words.Word(u"thing", {});
	DictionaryWriter::CCapitalization& capitalization = words.Description.Statistics.Capitalization;
	// The four values differ from each other, so a result shows which of them was used.
	capitalization.PartsOfSpeech = {
		{words.Description.Grammar.Grammeme(u"Noun"),
	     TLemmaCapitalization::Lowercase,
	     {.Lowercase = units(-10), .Uppercase = units(-300), .Propercase = units(-200), .Mixedcase = units(-101)}}};
	// These values are added to those of the part of speech. The first variant has none of its
	// own, the second adds 30 for a proper case.
	capitalization.Lexemes = {
		{&polish,
	     {.Propercase = units(150)},
	     {{polish.LexicalVariants[0], {}}, {polish.LexicalVariants[1], {.Propercase = units(30)}}}}};
	words.Compile();

	using enum TCapitalizationContext;
	// A capital costs as little as lowercase where the context explains it: WCT_Proper after
	// FirstCapital and WCT_Upper within AllCapitals both give -10. FirstCapital does not excuse a
	// word written all in capitals. No case types at all give 0.
	const struct {
		CWordCaseTypes CaseTypes, ClassifyingCaseTypes;
		TCapitalizationContext Context;
		int Wood; // before the coefficient, which is 2
	} cases[] = {
		{{}, {}, Plain, 0},
		{{WCT_Lower}, {}, Plain, -10},
		{{WCT_Native}, {}, Plain, -10},
		{{WCT_Upper}, {}, Plain, -300},
		{{WCT_Upper}, {}, FirstCapital, -300},
		{{WCT_Upper}, {}, AllCapitals, -10}, // everything is written so here
		{{WCT_Proper}, {}, Plain, -200},
		{{WCT_Proper}, {}, FirstCapital, -10},
		{{WCT_Proper, WCT_Upper}, {}, Plain, -200}, // the better one
		{{WCT_OccasionalProper}, {}, Plain, -101},
	};
	const CQualityCalculatorBase& qualities = words.Qualities();
	for (const auto& test : cases) {
		EXPECT_EQ(qualities.CalculateCapitalizationQuality(words[wood], nullptr, test.CaseTypes,
		                                                   test.ClassifyingCaseTypes, test.Context),
		          units(2 * test.Wood))
			<< &test - cases;
	}

	const auto properQuality = [&](const auto& lexeme, const CSemanticClass* meaning) {
		return qualities.CalculateCapitalizationQuality(words[lexeme], meaning, {WCT_Proper}, {}, Plain).Units();
	};
	const auto meaning = [&](int variant) { return (*words).GetClass(polish.LexicalVariants[variant]->Number); };
	// -200 for the noun and 150 for the lexeme give -50; the second meaning adds 30 and gives -20.
	// All are doubled by the coefficient.
	EXPECT_EQ(properQuality(polish, nullptr), 2 * -50);
	EXPECT_EQ(properQuality(polish, meaning(0)), 2 * -50);
	EXPECT_EQ(properQuality(polish, meaning(1)), 2 * -20);
	EXPECT_EQ(properQuality(thing, nullptr), 0) << "no part of speech";
}

TEST(QualityCalculatorBase, RatesFrequencyLengthAndSpelling)
{
	CWordDictionary words;
	auto& dog = words.Word(u"dog", {u"Noun"});
	auto& number = words.Word(u"#Number", {u"Noun"});
	// The coefficient of 2 applies here as well: -1025 becomes -2050, and the topic's 500 becomes
	// 1000.
	words.Description.Topics.FrequentLexemes = {{&dog, units(-1025)}};
	const auto& pets = words.Description.Topics.Add({.Name = u"Pets"});
	words.Description.Topics.Lexemes = {{&dog, &pets, units(500)}};
	words.Description.Statistics.SpecialLexemeLengths.Penalties = {units(0), units(-10), units(-20)};
	words.Compile();
	CQualityCalculatorBase& qualities = words.Qualities();

	const auto frequencyOf = [&](const auto& lexeme) {
		const auto quality = qualities.CalculateClassFrequencyQuality(words[lexeme]);
		EXPECT_EQ(quality.Total(), quality.Frequency + quality.Topic);
		return std::pair(quality.Frequency.Units(), quality.Topic.Units());
	};
	// No topic has been set for the page yet, so the entry for Pets does not count.
	EXPECT_EQ(frequencyOf(dog), std::pair(-2050, 0));
	EXPECT_EQ(frequencyOf(number), std::pair(0, 0));
	// Makes Pets a topic of the page. Only the topic part of the quality changes; the frequency
	// stays at -2050.
	words.Context.PageContext().Initialize(words.Context.Options, *words, nullptr, std::vector{pets.Number});
	EXPECT_EQ(frequencyOf(dog), std::pair(-2050, 1000));

	const auto lengthQuality = [&](const auto& lexeme, int length) {
		return qualities.CalculateSpecialClassQuality(words[lexeme], length).Units();
	};
	EXPECT_EQ(lengthQuality(number, 0), 0);
	// Each character costs 307, and the third and last penalty is doubled: -921 - 40 = -961.
	EXPECT_EQ(lengthQuality(number, 3), 3 * -307 + 2 * -20);
	EXPECT_EQ(lengthQuality(number, 5000), lengthQuality(number, 100)) << "no length makes a word impossible";
	// An ordinary word is not rated by its length.
	EXPECT_EQ(lengthQuality(dog, 3), 0);

	const auto spellingQuality = [&](int cost) {
		return qualities.CalculateSpellingCorrectionQuality(units(cost)).Units();
	};
	EXPECT_EQ(spellingQuality(0), 0);
	EXPECT_EQ(spellingQuality(1024), -645);
	// Allowing the informal genre halves the cost of a correction, from -645 to -322.
	words.Context.Switches.AllowedGenres.Add(TGenre::Informal);
	EXPECT_EQ(spellingQuality(1024), -322);
}

} // namespace
