/*
 * Checks how conjunction rules decide whether a head and its conjuncts fit together, by grammar
 * values, chains, punctuators and surface slots. The Check methods just answer, while the Filter
 * methods also narrow the sets they are given. The fixture picks the categories that the header
 * assigns to special roles; each test adds its rules, compiles, and finds them by name with Get.
 * Rules must be looked up after Compile, because compilation may renumber them.
 */
#include "dictionary/rules/ConjunctionRule.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "support/SmallGrammar.h"

namespace {

using DictionaryWriter::CConjunctionRuleDescription;
using DictionaryWriter::CLabel;

// The place of a dependent stands for the side of its parent, its topic for common children.
class ConjunctionRule : public testing::Test {
protected:
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;

	ConjunctionRule()
	{
		// Ordinary noun categories are borrowed for the roles, so the sets in the tests can be
		// written with Position, Number and Gender. The roles have an effect even on a rule
		// without conditions: for Plain, Attribute and Predicate can't be head and conjunct.
		description.Header.OrderPositionCategory = description.Grammar.Category(u"Position");
		description.Header.CommonChildCategory = description.Grammar.Category(u"Number");
		description.Header.PresenceCategory = description.Grammar.Category(u"Gender");
	}
	const CConjunctionRule& Get(std::u16string_view name) const
	{
		// The name is turned into the number of the compiled rule, which can differ from the order
		// of the Add calls.
		return *grammar.Dictionary()->ConjunctionRules()[description.ConjunctionRules.Rule(name)];
	}
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Noun(), values); }
};

TEST_F(ConjunctionRule, GrammarValues)
{
	const CLabel sameCase = description.AgreementRules.Add(u"SameCase", {{{{u"Case"}}}});
	description.ConjunctionRules.Add({.Name = u"Plain"});
	description.ConjunctionRules.Add({.Name = u"And",
	                                  .HeadCondition = u"Plural",
	                                  .ConjunctCondition = u"Masculine | Feminine",
	                                  .FirstConjunctCondition = u"Neuter",
	                                  .CommonCondition = u"~Dative",
	                                  .HeadAgreementRule = sameCase,
	                                  .ConjunctAgreementRule = sameCase});
	grammar.Compile();
	// A category that a set doesn't mention is open, and narrowing writes it in. In the first
	// "And" case the common condition drops Dative, the head condition adds Plural to the head,
	// and agreement in case leaves Nominative. The conjunct gains Masculine and Feminine from its
	// own condition and Plural from the head. The refusals that follow come from the head
	// condition, the common condition, the conjunct condition and the agreement in case, in that
	// order.
	struct CCase {
		std::u16string_view Rule, Head, Conjunct;
		const char* NarrowedHead; // none: they can't be coordinated
		const char* NarrowedConjunct;
	} const cases[] = {
		{u"Plain", u"Genitive", u"Dative", "Genitive", "Dative"},
		{u"Plain", u"Attribute", u"Predicate", nullptr, nullptr},
		{u"Plain", u"Attribute Plural", u"Attribute Predicate", "Plural Attribute", "Plural Attribute"},
		{u"And", u"Nominative Dative", u"Dative Nominative Accusative", "Nominative Plural",
	     "Nominative Plural Masculine Feminine"},
		{u"And", u"Singular", u"Nominative", nullptr, nullptr},
		{u"And", u"Dative", u"Dative", nullptr, nullptr},
		{u"And", u"Nominative", u"Neuter", nullptr, nullptr},
		{u"And", u"Nominative", u"Genitive", nullptr, nullptr},
	};
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Rule) + ": " + Utf8Str(c.Head) + " and " + Utf8Str(c.Conjunct));
		const CConjunctionRule& rule = Get(c.Rule);
		const bool fits = c.NarrowedHead != nullptr;
		CGrammarValueSet head = Set(c.Head), conjunct = Set(c.Conjunct);
		// Checked before filtering, since the filter changes both sets.
		EXPECT_EQ(rule.CheckHeadConjunctAgreement(head, conjunct), fits);
		EXPECT_EQ(rule.FilterHeadAndConjunct(head, conjunct), fits);
		// After a refusal the sets aren't compared, so nothing may be assumed about what the
		// filter leaves in them.
		if (!fits)
			continue;
		EXPECT_EQ(grammar.Text(head), c.NarrowedHead);
		EXPECT_EQ(grammar.Text(conjunct), c.NarrowedConjunct);
	}

	const CConjunctionRule &plain = Get(u"Plain"), &rule = Get(u"And");
	// Position is compared between head and conjunct but not between two conjuncts, so the pair
	// refused above passes here.
	EXPECT_TRUE(plain.CheckConjunctsAgreement(Set(u"Attribute"), Set(u"Predicate")));
	EXPECT_TRUE(rule.CheckConjunctsAgreement(Set(u"Genitive"), Set(u"Genitive")));
	// The first conjunct has a condition of its own, Neuter, and Feminine fails it.
	EXPECT_FALSE(rule.CheckConjunctsAgreement(Set(u"Feminine"), Set(u"Feminine")));

	CGrammarValueSet first = Set(u"Genitive Dative"), second = Set(u"Genitive Accusative");
	// Genitive is the one case both share. The first then takes Neuter from its special condition,
	// the second Masculine and Feminine from the ordinary one.
	EXPECT_TRUE(rule.FilterConjuncts(first, second));
	EXPECT_EQ(grammar.Text(first), "Genitive Neuter");
	EXPECT_EQ(grammar.Text(second), "Genitive Masculine Feminine");

	CGrammarValueSet alone = Set(u"Genitive Dative Nominative");
	// The one-sided filters narrow a single set and take the other as given. The conjunct is still
	// held to its condition, so Neuter makes the next call fail.
	EXPECT_TRUE(rule.FilterHeadByConjunct(alone, Set(u"Genitive")));
	EXPECT_EQ(grammar.Text(alone), "Genitive Plural");
	EXPECT_FALSE(rule.FilterHeadByConjunct(alone, Set(u"Neuter")));
	// Filled anew, because the calls above have narrowed it.
	alone = Set(u"Genitive Dative Nominative");
	EXPECT_TRUE(rule.FilterConjunctByHead(Set(u"Genitive"), alone));
	// No Plural this time: the head passed in doesn't mention Number, and the rule's own condition
	// on the head isn't carried over to the conjunct.
	EXPECT_EQ(grammar.Text(alone), "Genitive Masculine Feminine");
	EXPECT_FALSE(rule.FilterConjunctByHead(Set(u"Singular"), alone));
	alone = Set(u"Genitive Dative");
	// With no partner the agreement rule has nothing to compare, so both Genitive and the
	// conditions decide alone: Dative goes, and Plural is added.
	EXPECT_TRUE(rule.FilterHead(alone));
	EXPECT_EQ(grammar.Text(alone), "Genitive Plural");
	alone = Set(u"Genitive Dative");
	EXPECT_TRUE(rule.FilterConjunct(alone));
	EXPECT_EQ(grammar.Text(alone), "Genitive Masculine Feminine");
}

TEST_F(ConjunctionRule, ChainsAndPunctuators)
{
	description.ConjunctionRules.Add({.Name = u"Free"});
	// The punctuators are given as bit numbers, 3 and 5; the second is optional and carries a
	// quality.
	description.ConjunctionRules.Add({.Name = u"Strict",
	                                  .Type = u"Addition",
	                                  .ChainConditions = {u"Plural", u"Genitive"},
	                                  .Punctuators = {{3}, {5, false, CQuality(-100)}}});
	description.ConjunctionRules.Add({.Name = u"Either", .ChainConditions = {u"Plural", u""}});
	grammar.Compile();
	const CConjunctionRule& strict = Get(u"Strict");
	const CGrammarValueSet plural = Set(u"Dative Plural"), genitive = Set(u"Genitive Singular"),
						   neither = Set(u"Dative Singular");
	EXPECT_TRUE(Get(u"Free").IsSatisfiedByAnyExpression(neither));
	EXPECT_TRUE(Get(u"Either").IsSatisfiedByAnyExpression(neither));
	EXPECT_TRUE(strict.IsSatisfiedByAnyExpression(genitive));
	EXPECT_FALSE(strict.IsSatisfiedByAnyExpression(neither));
	const CGrammarValueSet sets[] = {neither, genitive, plural};
	// The conditions may be met by different sets: Genitive by the second and Plural by the third.
	// Without the third nothing meets Plural, and the answer turns false.
	EXPECT_TRUE(strict.SatisfiesEachExpressionByAnyGrammarValue(sets));
	EXPECT_FALSE(strict.SatisfiesEachExpressionByAnyGrammarValue(std::span(sets, 2)));
	// A rule without chain conditions is satisfied even by an empty list of sets.
	EXPECT_TRUE(Get(u"Free").SatisfiesEachExpressionByAnyGrammarValue({}));

	// One shared bit is enough: 5 is listed although 6 isn't.
	EXPECT_TRUE(strict.HasAnyListedBit(1 << 5 | 1 << 6));
	EXPECT_FALSE(strict.HasAnyListedBit(1 << 4));
	EXPECT_FALSE(Get(u"Free").HasAnyListedBit(~0u));
	EXPECT_FALSE(strict.GetPunctuators()[1].IsRequired());
	EXPECT_EQ(strict.GetConjunctionType(), 0);
	// A rule without a type gives -1, so the result must be checked before it is used as an index.
	EXPECT_EQ(Get(u"Free").GetConjunctionType(), -1);
}

TEST_F(ConjunctionRule, SlotPairs)
{
	using DictionaryWriter::CSurfaceSlotDescription;
	DictionaryWriter::CSurfaceSlots& slots = description.SurfaceSlots;
	slots.AddClass({.Name = u"Inside", .IsInternal = true});
	slots.Add({.Name = u"Subject"});
	slots.Add({.Name = u"Object", .CanCoordinateOwnFillers = false});
	slots.Add({.Name = u"Insertion", .Class = u"Inside"});
	slots.Add({.Name = u"Idiom", .Type = TSurfaceSlotType::Idiomatic});
	slots.Add({.Name = u"Other"});
	// Added before the homogeneous rule on purpose of the check at the end, where the numbers come
	// out the other way round.
	description.ConjunctionRules.Add({.Name = u"Different",
	                                  .IsHomogeneous = false,
	                                  .SurfaceSlots = {u"Subject", u"Object", u"Insertion", u"Idiom"}});
	description.ConjunctionRules.Add({.Name = u"Same"});
	std::map<std::u16string, CLabel> instances;
	for (const char16_t* const name : {u"Subject", u"Object", u"Insertion", u"Idiom", u"Other"})
		instances[name] = slots.AddInstance(description, {name});
	instances[u"Plural subject"] = slots.AddInstance(description, {u"Subject", u"Plural"});
	const CCompiledDictionary& dictionary = grammar.Compile();
	// The homogeneous rule needs the same slot instance on both sides, so Subject and Plural
	// subject fail it. The other rule takes pairs from its list of slots, but not two fillers of
	// Object, which can't coordinate its own. Insertion and Idiom are refused although listed, one
	// for its internal class and the other for its type.
	struct CCase {
		const char16_t *A, *B;
		bool IsAllowedBySame, IsAllowedByDifferent;
	} const cases[] = {
		{u"Subject", u"Subject", true, true},     {u"Subject", u"Plural subject", false, true},
		{u"Subject", u"Object", false, true},     {u"Object", u"Object", true, false},
		{u"Subject", u"Insertion", false, false}, {u"Subject", u"Idiom", false, false},
		{u"Other", u"Other", true, false},        {u"Subject", u"Other", false, false},
		{u"Subject", u"", false, false},
	};
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.A) + " and " + Utf8Str(c.B));
		const auto* a = dictionary.Get<CSurfaceSlotInstance>(instances[c.A]);
		const auto* b = dictionary.Get<CSurfaceSlotInstance>(instances[c.B]);
		EXPECT_EQ(Get(u"Same").AllowsSlotPair(a, b), c.IsAllowedBySame);
		EXPECT_EQ(Get(u"Different").AllowsSlotPair(a, b), c.IsAllowedByDifferent);
	}
	EXPECT_EQ(Get(u"Same").GetNumber(), 0) << "rules for one slot come first";
	// Homogeneous rules fill the numbers below this count, here just 0, and the others follow.
	EXPECT_EQ(dictionary->Header().HomogeneousConjunctionRuleCount, 1);
	// A slot keeps the numbers of rules that list it; 1 is Different after the renumbering.
	EXPECT_TRUE(CSurfaceSlot::Get(&dictionary->Header(), slots.Slot(u"Object")).GetConjunctionRules().Contains(1));
}

TEST_F(ConjunctionRule, CommonSlots)
{
	description.SurfaceSlots.Add({.Name = u"Object"});
	description.SurfaceSlots.Add({.Name = u"Subject"});
	// The common slot rule is added first because the conjunction rule refers to it by label.
	const CLabel label = description.ConjunctionRules.AddCommonSlotRule(
		{.Name = u"Shared subject", .SurfaceSlots = {u"Subject"}, .AllowsInnerDependents = true});
	description.ConjunctionRules.Add({.Name = u"And", .AllowedCommonSlotRules = {label}});
	grammar.Compile();
	const CConjunctionCommonSlotRule& rule = *Get(u"And").GetAllowedCommonSlotRules()[0];
	// The keys are surface slot numbers, and Subject was added second.
	EXPECT_TRUE(rule.HasKey(1));
	EXPECT_FALSE(rule.HasKey(0));
	EXPECT_TRUE(rule.AllowsInnerDependents());
	EXPECT_FALSE(rule.NeedsPartnerLink());

	// The first category is Number. Singular alone isn't enough, but it does no harm with Plural
	// beside it.
	EXPECT_FALSE(rule.CheckFirstCategory(Set(u"Singular")));
	EXPECT_TRUE(rule.CheckFirstCategory(Set(u"Singular Plural")));
	EXPECT_TRUE(rule.CheckSecondCategory(Set(u"Feminine")));
	CGrammarValueSet set = Set(u"Singular Plural Neuter");
	// Both calls work on the same set. The first takes Singular out and leaves Plural; the second
	// returns false, and Neuter is still there afterwards.
	EXPECT_TRUE(rule.ExcludeFirstCategoryDefault(set));
	EXPECT_FALSE(rule.ExcludeSecondCategoryDefault(set));
	EXPECT_EQ(grammar.Text(set), "Plural Neuter");
}

} // namespace
