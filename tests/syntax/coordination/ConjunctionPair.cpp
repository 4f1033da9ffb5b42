/*
 * Tests how two neighbouring conjuncts are judged and narrowed, with a conjunction rule between
 * them or with none. The constructor enters into the dictionary header the categories that tell
 * whether a conjunct has neighbours, an opener and a kind of chain. A test adds its rules to the
 * description and compiles it before it asks for sets or rules. Further tests cover the bit mask
 * of chain kinds and the charge for rare agreement.
 */
#include "syntax/coordination/ConjunctionPair.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "support/SmallGrammar.h"
#include "syntax/coordination/ConjunctionLinkModel.h"

namespace {

class ConjunctionPair : public testing::Test {
protected:
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;

	ConjunctionPair()
	{
		const auto add = [&](std::u16string name, std::vector<std::u16string> values) {
			return description.Grammar.AddCategory({name, TGrammarCategoryKind::Predefined, values, values[0], false});
		};
		description.Header.ConjunctionHeadCategory = add(u"Next", {u"Last", u"HasNext"});
		description.Header.NoConjunctionCategory = add(u"Previous", {u"First", u"HasPrevious"});
		description.Header.DoubleConjunctionCategory = add(u"Opener", {u"Bare", u"Either"});
		description.Header.CoordinationCategory = add(u"Chain", {u"Alone", u"AndChain", u"OrChain"});
	}

	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Universal(), values); }
	const CConjunctionRule* Rule(std::u16string_view name) const
	{
		// The number comes from the description but the rule from the compiled dictionary, so
		// Compile() has to be called first.
		return grammar.Dictionary()->ConjunctionRules()[description.ConjunctionRules.Rule(name)];
	}
};

TEST_F(ConjunctionPair, NeighboursAreJoinedOrStayApart)
{
	description.ConjunctionRules.Add({.Name = u"And",
	                                  .HeadCondition = u"HasNext",
	                                  .ConjunctCondition = u"HasPrevious",
	                                  .HeadAgreementRule = description.AgreementRules.Add(u"Case", {{{{u"Case"}}}})});
	grammar.Compile();
	// Without a rule the left one must be Last and Bare and the right one First. A conjunct that
	// is both First and Last stands in no chain, so it is narrowed to Alone, and First AndChain on
	// the left therefore fails.
	const struct {
		const CConjunctionRule* Rule;
		const char16_t* Left;
		const char16_t* Right;
		bool PassesTest;
		const char16_t* NarrowedLeft; // none: narrowing this side fails
		const char16_t* NarrowedRight;
	} cases[] = {
		{nullptr, u"", u"", true, u"Last Bare", u"First"},
		{nullptr, u"First", u"Last", true, u"Last First Bare Alone", u"Last First Alone"},
		{nullptr, u"AndChain", u"OrChain", true, u"Last Bare AndChain", u"First OrChain"},
		{nullptr, u"HasNext", u"", false, nullptr, nullptr},
		{nullptr, u"Either", u"", false, nullptr, nullptr},
		{nullptr, u"First AndChain", u"", false, nullptr, nullptr},
		{nullptr, u"", u"HasPrevious", false, nullptr, nullptr},
		// Testing and narrowing look at different sides of the right one.
		{nullptr, u"", u"Last OrChain", true, u"Last Bare", nullptr},
		{nullptr, u"", u"First OrChain", false, nullptr, u"First OrChain"},
		{Rule(u"And"), u"Dative Genitive", u"Dative Accusative", true, u"Dative HasNext", u"Dative HasPrevious"},
		{Rule(u"And"), u"Genitive", u"Dative", false, nullptr, nullptr},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Left) + " | " + Utf8Str(c.Right));
		// The set comes by reference, so it is seen as narrowed even if it is bound before the
		// filter in the first argument runs.
		const auto expect = [&](bool isNarrowed, const CGrammarValueSet& set, const char16_t* expected) {
			EXPECT_EQ(isNarrowed ? grammar.Text(set) : "fails", expected ? grammar.Text(Set(expected)) : "fails");
		};
		EXPECT_EQ(CheckConjunctionPair(c.Rule, Set(c.Left), Set(c.Right)), c.PassesTest);
		CGrammarValueSet left = Set(c.Left), right = Set(c.Right);
		expect(FilterConjunctionPairHead(c.Rule, left, Set(c.Right)), left, c.NarrowedLeft);
		expect(FilterConjunctionPairConjunct(c.Rule, Set(c.Left), right), right, c.NarrowedRight);

		left = Set(c.Left), right = Set(c.Right);
		// The answer for the pair is held to that of the right side alone: with "First OrChain" on
		// the right it succeeds, although narrowing the left side by itself fails. The left set is
		// compared only where both sides have an expected value.
		expect(FilterConjunctionPair(c.Rule, left, right), right, c.NarrowedRight);
		if (c.NarrowedLeft != nullptr && c.NarrowedRight != nullptr)
			expect(true, left, c.NarrowedLeft);
	}
	// Bits follow the order of the values: Alone is bit 0, AndChain bit 1 and OrChain bit 2.
	EXPECT_EQ(GetCoordinationMask(Set(u"")), 0b111u);
	EXPECT_EQ(GetCoordinationMask(Set(u"AndChain OrChain")), 0b110u);
	EXPECT_EQ(GetCoordinationMask(Set(u"Alone")), 0b001u);
}

TEST_F(ConjunctionPair, MasksHave64Values)
{
	std::vector<std::u16string> values;
	for (int i = 0; i < 64; ++i)
		values.push_back(u"Kind" + std::u16string(UnicodeStr(i)));
	// Replaces the Chain category from the constructor, which has to happen before Compile().
	description.Header.CoordinationCategory =
		description.Grammar.AddCategory({u"Kind", TGrammarCategoryKind::Predefined, values, values[0]});
	grammar.Compile();
	// Kind1 sets bit 1, Kind32 bit 32 and Kind63 the highest one, so the mask needs its full 64
	// bits.
	EXPECT_EQ(GetCoordinationMask(Set(u"Kind1 Kind32 Kind63 -Kind")), 0x8000'0001'0000'0002u);

	CSmallGrammar tooMany;
	tooMany.Description.Header.CoordinationCategory = tooMany.Category(u"Topic");
	tooMany.Compile();
	EXPECT_THROW(GetCoordinationMask(tooMany.Set(tooMany.Universal(), u"")), CInternalException);
}

TEST_F(ConjunctionPair, RareAgreementIsChargedOnce)
{
	auto& agreement = description.AgreementRules;
	description.ConjunctionRules.Add({.Name = u"Free"});
	description.ConjunctionRules.Add({.Name = u"Strict", .HeadAgreementRule = agreement.Add(u"S", {{{{u"Case"}}}})});
	description.ConjunctionRules.Add(
		{.Name = u"Lenient",
	     .HeadAgreementRule = agreement.Add(u"L", {{{{u"Case"}}, {.Categories = {u"Number"}, .IsRare = true}}})});
	grammar.Compile();
	const auto charge = [&](const CConjunctionRule* rule, std::u16string_view right) {
		CConjunctionLinkModel model(rule);
		model.Quality.Distance = CQuality(-5);
		// Two different penalties show that the second call adds nothing: Dative against Genitive
		// agrees only through the rare variant, so the total is -5 - 1000 = -1005 and not -3005.
		for (const int penalty : {-1000, -2000})
			CAgreementRuleCheck::ApplyPenaltyOnce(model, Set(u"Dative"), Set(right), CQuality(penalty));
		return model.Quality.Total().Units();
	};
	EXPECT_EQ(charge(Rule(u"Lenient"), u"Genitive"), -1005);
	EXPECT_EQ(charge(Rule(u"Lenient"), u"Dative"), -5);
	// Strict has no rare variant to charge for, so the mismatch in case leaves the total alone.
	EXPECT_EQ(charge(Rule(u"Strict"), u"Genitive"), -5);
	EXPECT_EQ(charge(Rule(u"Free"), u"Genitive"), -5);
	EXPECT_EQ(charge(nullptr, u"Genitive"), -5);
}

} // namespace
