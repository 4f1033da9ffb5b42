/*
 * Checks what the dictionary's statistics say about single lexemes: how a lemma is capitalized,
 * what a word costs when it is written with other capitals, and how the length of a special
 * lexeme's text counts. The fixture sets up a grammar with parts of speech; tests add lexemes and
 * tables, compile, and build the statistics from the result. The same objects are then written to
 * an XML log, whose text is compared as well. A last test, without the fixture, covers how sets of
 * punctuators are logged.
 */
#include "dictionary/file/ObjectLog.h"
#include "dictionary/statistics/CapitalizationStatistics.h"
#include "dictionary/statistics/SpecialLexemeLengthStatistics.h"
#include "support/CompiledDictionary.h"
#include "support/LogText.h"
#include "support/Qualities.h"

#include <gtest/gtest.h>

namespace {

using namespace DictionaryWriter;

// Holds the description and the dictionary compiled from it. The statistics under test are locals
// of the tests, so they are gone before the fixture destroys the dictionary they were built from.
class CLexemeStatistics : public testing::Test {
protected:
	CDictionary description{1033};
	CStatistics& statistics = description.Statistics;

	CLexemeStatistics()
	{
		// The category must exist before the header can point to it and before a test asks for the
		// grammemes by name. The header's entry tells which category holds the part of speech, by
		// which penalties are looked up.
		description.Grammar.AddCategory({u"PartOfSpeech", TGrammarCategoryKind::Morphological, {u"Noun", u"Verb"}});
		description.Header.PartOfSpeechCategory = description.Grammar.Category(u"PartOfSpeech");
	}
	const CLexemeDescription* Add(std::u16string_view lemma, std::vector<std::uint16_t> grammemes = {},
	                              std::vector<CClassDescription*> meanings = {})
	{
		return &description.Lexemes.Add({.Lemma = std::u16string(lemma),
		                                 .Grammemes = std::move(grammemes),
		                                 .LexicalVariants = std::move(meanings)});
	}

	// emplace returns the new compiled dictionary, and the star leads on to the semantic
	// dictionary inside. Compiling again would invalidate the lexemes that Get returned before.
	const CSemanticDictionary& Compile() { return *compiled.emplace(description); }
	// Needs a preceding Compile, since the optional is not checked.
	const CLexeme& Get(const CLexemeDescription* lexeme) const { return *(*compiled)->GetLexeme(lexeme->Number); }

private:
	std::optional<CCompiledDictionary> compiled;
};

TEST_F(CLexemeStatistics, KnowHowALemmaIsWritten)
{
	using enum TLemmaCapitalization;
	// The less obvious cases: a single capital letter is mixed, yet a capital with a digit is
	// uppercase; a lemma without letters is lowercase; a leading # makes a lexeme special whatever
	// letters follow.
	const std::pair<const char16_t*, TLemmaCapitalization> cases[] = {
		{u"dog", Lowercase},   {u"NATO", Uppercase}, {u"McDonald", Mixedcase},    {u"I", Mixedcase},
		{u"x-RAY", Mixedcase}, {u"1984", Lowercase}, {u"#Number", SpecialLexeme}, {u"B2", Uppercase},
	};
	std::vector<const CLexemeDescription*> lexemes;
	for (const auto& [lemma, type] : cases)
		lexemes.push_back(Add(lemma));
	// Lexemes are compiled together after the loop, and the pointers to their descriptions serve
	// to find them again.
	Compile();
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		EXPECT_EQ(CCapitalizationStatistics::GetLexemeCapitalizationType(Get(lexemes[i])), cases[i].second)
			<< Utf8Str(cases[i].first);
	}
}

TEST_F(CLexemeStatistics, HavePenaltiesForCapitalLetters)
{
	const TGrammeme noun = description.Grammar.Grammeme(u"Noun"), verb = description.Grammar.Grammeme(u"Verb");
	CClassDescription* const animal = &description.Classes.Add({.Name = u"animal"});
	CClassDescription* const city = &description.Classes.Add({.Name = u"city"});
	// The meanings are listed with city first although animal was added first, so their order here
	// differs from that of the compiled variants.
	const CLexemeDescription* const turkey = Add(u"turkey", {noun}, {city, animal});
	const CLexemeDescription* const nameless = Add(u"thing", {}, {animal});
	const CLexemeDescription* const unlisted = Add(u"dog", {noun}, {animal});

	using enum TLemmaCapitalization;
	// A row is found by part of speech and lemma type together. The first two rows each differ
	// from noun and Lowercase in one of them, and their 9 would show up if either were ignored.
	statistics.Capitalization.PartsOfSpeech = {
		{verb, Lowercase, {.Lowercase = q(9)}},
		{noun, Mixedcase, {.Lowercase = q(9)}},
		{noun, Lowercase, {.Lowercase = q(-1), .Uppercase = q(-2), .Propercase = q(-3), .Mixedcase = q(-4)}},
	};
	statistics.Capitalization.Lexemes = {
		{turkey, {.Uppercase = q(-20), .Propercase = q(-30)}, {{city, {.Propercase = q(300)}}}},
		{nameless, {.Uppercase = q(-20)}},
	};
	const CCapitalizationStatistics capitalization(Compile());

	using TWord = TWordCapitalization;
	const CCapitalizationPenalties* general = capitalization.FindPartOfSpeechEntry(noun, Lowercase);
	ASSERT_NE(general, nullptr);
	EXPECT_EQ(general->GetPenaltyOfType(TWord::Lowercase), q(-1));
	EXPECT_EQ(general->GetPenaltyOfType(TWord::Uppercase), q(-2));
	EXPECT_EQ(general->GetPenaltyOfType(TWord::Propercase), q(-3));
	EXPECT_EQ(general->GetPenaltyOfType(TWord::Mixedcase), q(-4));
	// Nouns have rows for other lemma types, but there is no falling back to those.
	EXPECT_EQ(capitalization.FindPartOfSpeechEntry(noun, Uppercase), nullptr);
	EXPECT_EQ(capitalization.FindPartOfSpeechEntry(UndefinedGrammeme, Lowercase), nullptr);

	EXPECT_EQ(capitalization.GetLexemePenalty(Get(turkey), TWord::Propercase), q(-30));
	// nameless has a row with -20, but without a part of speech it gets no penalty at all.
	EXPECT_EQ(capitalization.GetLexemePenalty(Get(nameless), TWord::Uppercase), std::nullopt);
	// Here the part of speech is known and the lexeme's own row is missing, which also gives no
	// value instead of 0.
	EXPECT_EQ(capitalization.GetLexemePenalty(Get(unlisted), TWord::Uppercase), std::nullopt);
	// Variants are in the order of their classes' numbers.
	EXPECT_EQ(capitalization.GetLexicalVariantPenalty(Get(turkey), 0, TWord::Propercase), q(0));
	// Variant 1 is city, the one with a row. Variant 0 is animal, which exists without a row and
	// so gives 0, while index 2 lies past the end and gives no value.
	EXPECT_EQ(capitalization.GetLexicalVariantPenalty(Get(turkey), 1, TWord::Propercase), q(300));
	EXPECT_EQ(capitalization.GetLexicalVariantPenalty(Get(turkey), 2, TWord::Propercase), std::nullopt);

	const CLogElement log = WriteToLog([&](CXmlLog& log) {
		log.OpenNode(u"CapitalizationStatistics");
		capitalization.WriteToXmlLog(log, Get(turkey));
		log.CloseNode();
	});
	const CLogElement& shown = log.Children.at(0);
	EXPECT_EQ(shown.Value("Lexeme CCT: "), "DLCT_Lowercase");
	// The log shows units divided by 1024 and rounded: -4 becomes -0.004, -20 becomes -0.02, and
	// 300 becomes 0.293 and not 0.3.
	EXPECT_EQ(shown.Value("Part of speech AWCT_Mixedcase penalty"), "-0.004");
	EXPECT_EQ(shown.Value("Lexeme AWCT_Uppercase penalty"), "-0.02");
	EXPECT_EQ(shown.Value("LV city AWCT_Propercase penalty"), "0.293");
}

TEST_F(CLexemeStatistics, HavePenaltiesForLongTexts)
{
	const CLexemeDescription* const number = Add(u"#Number");
	const CLexemeDescription* const name = Add(u"#Name");
	// Penalties are indexed by length and apply to special lexemes in general; the last one holds
	// for greater lengths too.
	statistics.SpecialLexemeLengths.Penalties = {q(0), q(-1), q(-2), q(-3)};
	// Each pair gives the length from which a value applies, up to the start of the next pair.
	statistics.SpecialLexemeLengths.Lexemes = {{number, {{1, q(100)}, {3, q(300)}, {10, q(1000)}}}};
	const CSpecialLexemeLengthStatistics lengths(Compile());

	// The two tables are added. Length 2 is still in the range from 1, so 100 - 2 = 98. Length 5
	// takes 300 from the range that starts at 3 and the last penalty, -3, giving 297. Length 40
	// gives 1000 - 3 = 997. Length 0 lies before the first range and gives 0.
	for (const auto& [length, expected] : {std::pair(0, 0), {1, 99}, {2, 98}, {3, 297}, {5, 297}, {40, 997}})
		EXPECT_EQ(lengths.GetQuality(number->Number, length), q(expected)) << length;
	// A lexeme without ranges of its own still gets the general penalty.
	EXPECT_EQ(lengths.GetQuality(name->Number, 2), q(-2));
	EXPECT_THROW(lengths.GetQuality(UndefinedLexeme, 2), CInternalException);

	const CLogElement log = WriteToLog([&](CXmlLog& log) {
		for (const CLexemeDescription* lexeme : {number, name}) {
			log.OpenNode(u"SpecialLexemeLengthStatistics");
			lengths.WriteToXmlLog(log, Get(lexeme));
			log.CloseNode();
		}
	});
	// A range is labelled with its last length, one before the next start; the last range is open.
	EXPECT_EQ(log.Children.at(0).Value("Attraction for 3-9"), "0.293");
	EXPECT_EQ(log.Children[0].Value("Attraction for 10-..."), "0.977");
	// Length 10 is beyond the four penalties, and the log shows the last one for it, as GetQuality
	// does.
	EXPECT_EQ(log.Children[0].Value("Frequency penalty for 10"), "-0.003");
	EXPECT_EQ(log.Children[0].Children.size(), 13u);
	// The log speaks of no data when a lexeme has no ranges, although its quality for length 2 is
	// -2.
	EXPECT_EQ(log.Children.at(1).Value("<No data>"), "0");
}

TEST_F(CLexemeStatistics, AreZeroWhenTheDictionaryHasNone)
{
	const CLexemeDescription* const word = Add(u"word", {description.Grammar.Grammeme(u"Noun")});
	const CSemanticDictionary& dictionary = Compile();
	// The length statistics answer 0 without tables, whereas the capitalization statistics below
	// answer with no value or a null pointer, which callers must tell apart from a penalty of 0.
	EXPECT_EQ(CSpecialLexemeLengthStatistics(dictionary).GetQuality(word->Number, 3), q(0));
	const CCapitalizationStatistics capitalization(dictionary);
	EXPECT_EQ(capitalization.GetLexemePenalty(Get(word), TWordCapitalization::Uppercase), std::nullopt);
	EXPECT_EQ(capitalization.FindPartOfSpeechEntry(0, TLemmaCapitalization::Lowercase), nullptr);
}

TEST(PunctuatorSets, AreShownByName)
{
	CDictionary description(1033);
	description.Punctuators.Add({.Name = u"Comma"});
	const CCompiledDictionary dictionary(description);
	const CLogElement log = WriteToLog([&](CXmlLog& log) {
		// Each set bit stands for the punctuator of that number. Bit 0 is Comma; bit 2 has no
		// punctuator in this dictionary and is shown as a number.
		WritePunctuatorSet(log, 0b101, &*dictionary);
		// Without a dictionary there are no names to look up, so both bits appear as numbers. The
		// last argument replaces the default title.
		WritePunctuatorSet(log, 0b101, nullptr, u"Left");
	});
	EXPECT_EQ(log.Value("PunctuatorsSet"), "Comma, 2");
	EXPECT_EQ(log.Value("Left"), "0, 2");
}

} // namespace
