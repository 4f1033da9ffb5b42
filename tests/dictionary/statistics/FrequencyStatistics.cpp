/*
 * Checks the qualities that CFrequencyStatistics derives from tables of frequencies: for the words
 * of a meaning, for translations, for pairs of classes in a semantic slot and for surface slots.
 * Each test fills the description, calls Compile, and then asks the statistics with compiled
 * classes or with bare slot and paradigm numbers. A description and its compiled counterpart are
 * linked by Number, which is why Get and Dictionary are usable after Compile but not before.
 * Several expected values are sums, with addends chosen so that the total shows which rows took
 * part.
 */
#include "dictionary/statistics/FrequencyStatistics.h"
#include "support/Languages.h"
#include "support/Qualities.h"

#include "support/CompiledDictionary.h"

#include <gtest/gtest.h>

namespace {

using namespace DictionaryWriter;
using TType = CClassDescription::TType;

// Thing > Animal > bird, beast; Thing > Place > nest.
class CFrequencyTest : public testing::Test {
protected:
	// Members are initialized in the order of their declaration, and that order is needed here:
	// frequencies refers into description, and a class must exist before it can serve as a parent.
	// 1033 is the language of this dictionary, which the rows in Originals are matched against
	// further down.
	CDictionary description{1033};
	CFrequencies& frequencies = description.Statistics.Frequencies;
	// These pointers are kept while more classes are added, so the fixture relies on Add leaving
	// earlier descriptions where they are.
	CClassDescription* const thing = &description.Classes.Add({.Name = u"Thing"});
	CClassDescription* const animal = &description.Classes.Add({.Name = u"Animal", .Parent = thing});
	CClassDescription* const place = &description.Classes.Add({.Name = u"Place", .Parent = thing});
	CClassDescription* const bird = addMeaning(u"bird", animal);
	CClassDescription* const beast = addMeaning(u"beast", animal);
	CClassDescription* const nest = addMeaning(u"nest", place);

	// The dictionary comes first because the statistics are constructed from it. A second call
	// would destroy the dictionary of the first, so classes obtained earlier must not be used
	// after it.
	const CFrequencyStatistics& Compile()
	{
		compiled.emplace(description);
		return statistics.emplace(**compiled);
	}
	// Goes from a description to its compiled class by number. The optional is dereferenced
	// unchecked, so this must follow Compile.
	const CSemanticClass* Get(const CClassDescription* c) const { return (*compiled)->GetClass(c->Number); }
	const CSemanticDictionary& Dictionary() const { return **compiled; }

private:
	// Stands before statistics so that it outlives them: members are destroyed in reverse order of
	// declaration.
	std::optional<CCompiledDictionary> compiled;
	std::optional<CFrequencyStatistics> statistics;

	CClassDescription* addMeaning(std::u16string_view name, CClassDescription* parent)
	{
		return &description.Classes.Add({.Name = std::u16string(name), .Parent = parent, .Type = TType::Lexical});
	}
};

TEST_F(CFrequencyTest, OfWordsForAMeaning)
{
	const auto add = [&](std::u16string_view lemma, std::vector<CClassDescription*> meanings) {
		return &description.Lexemes.Add({.Lemma = std::u16string(lemma), .LexicalVariants = std::move(meanings)});
	};
	const CLexemeDescription* const common = add(u"bird", {bird, nest});
	const CLexemeDescription* const rare = add(u"fowl", {bird});
	const CLexemeDescription* const unlisted = add(u"birdie", {bird});
	const CLexemeDescription* const stranger = add(u"nest", {nest});
	// The rows are given with the later lexeme first, and the lookups must find both all the same.
	frequencies.Words = {{bird, rare, q(-3000)}, {bird, common, q(-10)}};
	const CFrequencyStatistics& statistics = Compile();
	const auto quality = [&](const CLexemeDescription* lexeme, const CClassDescription* meaning) {
		return statistics.GetQuality(*Dictionary().GetLexeme(lexeme->Number), *Get(meaning));
	};
	EXPECT_EQ(quality(common, bird), q(-10));
	EXPECT_EQ(quality(rare, bird), q(-3000));
	// birdie has the meaning bird but no row of its own, which counts as 0 and not as a failure.
	EXPECT_EQ(quality(unlisted, bird), q(0));
	EXPECT_EQ(quality(common, nest), q(0)) << "a meaning behind the end of the table";
	EXPECT_EQ(quality(common, thing), q(0)) << "a meaning without statistics";
	// Failure is kept for a lexeme that lacks the meaning asked for, when that meaning has rows.
	// common lacks the meaning thing as well, but no row names thing, and so the result above is
	// 0.
	EXPECT_EQ(quality(stranger, bird), FailureQuality);
}

TEST_F(CFrequencyTest, OfTranslations)
{
	// The originals live in a dictionary of their own, so the row for a listed original names it
	// by ToolId and not by a pointer to its description.
	CDictionary russianDescription(Russian);
	const CClassDescription& listed = russianDescription.Classes.Add({.Name = u"птица"});
	const CClassDescription& unlisted = russianDescription.Classes.Add({.Name = u"дом"});
	const CCompiledDictionary russian(russianDescription);

	frequencies.Classes = {{bird, q(5)}, {beast, q(6)}};
	// A listed original has two ways to a result. A translation in its own list gives PairBase
	// plus its value, -100 + 1 = -99 for bird. Another one gives OtherShift plus its value in
	// Classes of the language, -2000 - 20 = -2020 for beast, or -2000 + 0 for nest. The entry for
	// animal is not inherited by beast. An original without a row leaves the language's value,
	// -10, and without an original or a table for the language the general Classes decide.
	frequencies.Languages = {{.Language = Russian,
	                          .Originals = {{.ToolId = listed.ToolId,
	                                         .PairBase = q(-100),
	                                         .OtherShift = q(-2000),
	                                         .Translations = {{bird, q(1)}, {animal, q(2)}}}},
	                          .Classes = {{bird, q(-10)}, {beast, q(-20)}}}};
	const CFrequencyStatistics& statistics = Compile();

	struct CCase {
		const char* Text;
		const CClassDescription* Translation;
		const CClassDescription* Original;
		std::uint16_t Language;
		std::int32_t Expected;
	};
	for (const CCase& c :
	     {CCase{"a pair that was seen", bird, &listed, Russian, -99},
	      CCase{"another translation", beast, &listed, Russian, -2020},
	      CCase{"another translation that was never seen", nest, &listed, Russian, -2000},
	      CCase{"another original", bird, &unlisted, Russian, -10}, CCase{"no original", bird, nullptr, Russian, 5},
	      CCase{"another language", beast, &listed, German, 6}}) {
		// The class is looked up in the Russian dictionary even for the case with German, where
		// the language passed along decides that no table applies.
		const CSemanticClass* original = c.Original != nullptr ? russian->GetClass(c.Original->Number) : nullptr;
		EXPECT_EQ(statistics.GetForeignClassQuality(*Get(c.Translation), original, c.Language), q(c.Expected))
			<< c.Text;
	}
}

TEST_F(CFrequencyTest, OfClassesInASemanticSlot)
{
	frequencies.SemanticSlots = {{2,
	                              q(1000),
	                              {.First = {{animal, q(1)}, {thing, q(9)}},
	                               .Second = {{place, q(20)}},
	                               .Pairs = {{thing, place, q(300)}, {bird, thing, q(400)}, {beast, nest, q(9)}}}},
	                             {4, q(7), {}}};
	const CFrequencyStatistics& statistics = Compile();
	const CSemanticClass *first = Get(bird), *second = Get(nest);
	// The sum is 1000 for the slot, 1 for bird, 20 for nest and 300 + 400 for the pairs. On one
	// side the nearest listed ancestor counts alone: bird takes 1 from animal and not 9 from
	// thing. Pairs add up instead, as each one counts whose two classes both cover the arguments;
	// beast with nest does not.
	EXPECT_EQ(statistics.GetSlotPairQuality(2, first, second), q(1721));
	// The sides are not interchangeable. nest as the first class reaches thing, which gives 9,
	// while bird as the second is not under place and no pair fits, so 1000 + 9 remains.
	EXPECT_EQ(statistics.GetSlotPairQuality(2, second, first), q(1009));
	// A slot with empty tables still gives its base quality, whereas slot 3, which has no entry,
	// gives 0.
	EXPECT_EQ(statistics.GetSlotPairQuality(4, first, second), q(7));
	EXPECT_EQ(statistics.GetSlotPairQuality(3, first, second), q(0));
	EXPECT_EQ(statistics.GetSlotPairQuality(UndefinedSemanticSlot, first, second), q(0));
	using enum CFrequencyStatistics::TSide;
	// One-sided qualities leave out the 1000 of the slot and the value of the other side but keep
	// the pairs: 1 + 700 here and 20 + 700 below.
	EXPECT_EQ(statistics.GetSlotPairQualityOneSided(2, first, second, First), q(701));
	EXPECT_EQ(statistics.GetSlotPairQualityOneSided(2, first, second, Second), q(720));
}

TEST_F(CFrequencyTest, OfSurfaceSlots)
{
	// Qualities is indexed by size, starting from 0. Neither these rows nor those of the next two
	// tables are in ascending order of their slots.
	frequencies.Sizes = {{.SurfaceSlot = 3, .Paradigm = 1, .SemanticSlot = 8, .Qualities = {q(-5000), q(20), q(30)}},
	                     {.SurfaceSlot = 3, .Paradigm = 1, .SemanticSlot = 5, .Qualities = {q(-3000), q(10)}}};
	frequencies.SurfaceSlots = {{.SemanticSlot = 8, .Paradigm = 1, .SurfaceSlot = 4, .Quality = q(40)},
	                            {.SemanticSlot = 8,
	                             .Paradigm = 1,
	                             .SurfaceSlot = 3,
	                             .Quality = q(30),
	                             .Originals = {{1033, -1, q(33)}, {1049, -1, q(99)}}}};
	frequencies.Links = {{.SemanticSlot = 8, .Paradigm = 2, .SurfaceSlot = 4, .Quality = q(24)},
	                     {.SemanticSlot = 8, .Paradigm = 2, .SurfaceSlot = 3, .Quality = q(23)},
	                     {.SemanticSlot = 8, .Paradigm = 1, .SurfaceSlot = 3, .Quality = q(13)}};
	const CFrequencyStatistics& statistics = Compile();

	constexpr int Any = CFrequencyStatistics::AnySemanticSlot;
	// The arguments are the surface slot, the semantic slot, the paradigm and the size.
	EXPECT_EQ(statistics.GetGradedQuality(3, 8, 1, 1), q(20));
	EXPECT_EQ(statistics.GetGradedQuality(3, 8, 1, 7), q(30)) << "larger than any that was counted";
	// With any semantic slot allowed, the better of the two rows wins: 20 against 10.
	EXPECT_EQ(statistics.GetGradedQuality(3, Any, 1, 1), q(20));
	// The better row has -3000 for size 0, which is then raised to the limit of -1024.
	EXPECT_EQ(statistics.GetGradedQuality(3, Any, 1, 0), q(-1024)) << "never worse than one order";
	EXPECT_EQ(statistics.GetGradedQuality(3, 7, 1, 1), q(0));
	EXPECT_EQ(statistics.GetGradedQuality(3, Any, 2, 1), q(0));
	EXPECT_THROW(statistics.GetGradedQuality(UndefinedSurfaceSlot, 8, 1, 1), CInternalException);

	EXPECT_EQ(statistics.GetLanguageRefinedQuality(8, 1, 4), q(40));
	EXPECT_EQ(statistics.GetLanguageRefinedQuality(8, 1, 3), q(30));
	EXPECT_EQ(statistics.GetLanguageRefinedQuality(8, 1, 5), q(0));
	// The row for surface slot 4 lists no originals, so naming one changes nothing.
	EXPECT_EQ(statistics.GetLanguageRefinedQuality(8, 1, 4, &Dictionary(), 1), q(40));
	// The dictionary has no surface slots, so that all of them have the identifier -1.
	EXPECT_EQ(statistics.GetLanguageRefinedQuality(8, 1, 3, &Dictionary(), 1), q(33));

	// Here the surface slot comes before the paradigm, unlike in the calls above. Slot 4 was
	// counted with paradigm 2 but not with 1, hence the 0 further down.
	EXPECT_EQ(statistics.GetTwoKeyQuality(8, 3, 1), q(13));
	EXPECT_EQ(statistics.GetTwoKeyQuality(8, 3, 2), q(23));
	EXPECT_EQ(statistics.GetTwoKeyQuality(8, 4, 1), q(0));
	EXPECT_EQ(statistics.GetTwoKeyQuality(9, 4, 1), q(0));
}

TEST_F(CFrequencyTest, AreZeroWithoutStatistics)
{
	const CLexemeDescription& word = description.Lexemes.Add({.Lemma = u"bird"});
	// With nothing filled in, each lookup must cope with a missing table. The zeros passed below
	// are ordinary slot numbers, unlike the undefined surface slot that throws above.
	const CFrequencyStatistics& statistics = Compile();
	EXPECT_EQ(statistics.GetQuality(*Dictionary().GetLexeme(word.Number), *Get(bird)), q(0));
	EXPECT_EQ(statistics.GetForeignClassQuality(*Get(bird), Get(nest), 1033), q(0));
	EXPECT_EQ(statistics.GetSlotPairQuality(0, Get(bird), Get(nest)), q(0));
	EXPECT_EQ(statistics.GetGradedQuality(0, 0, 0, 0), q(0));
	EXPECT_EQ(statistics.GetLanguageRefinedQuality(0, 0, 0), q(0));
	EXPECT_EQ(statistics.GetTwoKeyQuality(0, 0, 0), q(0));
}

} // namespace
