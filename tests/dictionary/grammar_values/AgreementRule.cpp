/*
 * Checks how agreement rules test and narrow a pair of grammar value sets, one of a head and one
 * of its dependent. Rules are added to the description of a small grammar, which hands out labels;
 * Compile turns the description into a dictionary, and after that Get exchanges a label for the
 * compiled rule. The groups of a rule must be satisfied together, while within a group one variant
 * is enough. Table rows go through the plain tests and the narrowing methods, and the log is read
 * back at the end.
 */
#include "dictionary/grammar_values/AgreementRule.h"

#include "support/LogText.h"
#include "support/SmallGrammar.h"

namespace {

using DictionaryWriter::CAgreementRules;
using DictionaryWriter::CLabel;

class AgreementRule : public testing::Test {
protected:
	CSmallGrammar grammar;

	// A variant lists the categories to agree in, the condition on the head, the condition on the
	// dependent, and whether it is rare; what is left out demands nothing. The innermost struct is
	// a variant, the list around it a group.
	CLabel Add(const std::vector<CAgreementRules::TGroup>& groups)
	{
		return grammar.Description.AgreementRules.Add(u"Agreement", groups);
	}
	const CAgreementRule& Get(CLabel label) const { return *grammar.Dictionary().Get<CAgreementRule>(label); }
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Noun(), values); }
};

TEST_F(AgreementRule, TestsAndNarrowsPairs)
{
	const CLabel none = Add({});
	const CLabel anything = Add({{{{}}}});
	const CLabel attribute = Add({{{{u"Case", u"Number"}}}});
	const CLabel genitive = Add({{{{}, {}, u"Genitive"}}});
	// Either a singular head with a genitive dependent, or a plural head that shares its case.
	// With Dative Singular Plural and Genitive Dative Accusative both variants apply, so the
	// dependent keeps Genitive from the first and Dative from the second.
	const CLabel counted = Add({{{{}, u"Singular", u"Genitive"}, {{u"Case"}, u"Plural"}}});
	const CLabel twoGroups = Add({{{{u"Case"}}}, {{{}, u"Singular"}, {{u"Gender"}, {}, u"Plural"}}});
	struct CCase {
		CLabel Rule;
		const char16_t* Head;
		const char16_t* Dependent;
		const char* NarrowedHead; // none: they don't agree
		const char* NarrowedDependent;
	} const cases[] = {
		{none, u"Dative", u"Genitive", "Dative", "Genitive"},
		{anything, u"Dative", u"Genitive", "Dative", "Genitive"},
		{attribute, u"Nominative Dative", u"Dative Genitive Plural", "Dative Plural", "Dative Plural"},
		{attribute, u"Nominative", u"Dative", nullptr, nullptr},
		{attribute, u"Nominative Singular", u"Nominative Plural", nullptr, nullptr},
		{genitive, u"Nominative", u"Genitive Dative", "Nominative", "Genitive"},
		{genitive, u"Nominative", u"Dative", nullptr, nullptr},
		// What some variant allows stays.
		{counted, u"Dative Singular Plural", u"Genitive Dative Accusative", "Dative Singular Plural",
	     "Genitive Dative"},
		{counted, u"Dative Singular", u"Genitive Dative Accusative", "Dative Singular", "Genitive"},
		{counted, u"Dative Plural", u"Genitive", nullptr, nullptr},
		// Groups narrow one after another.
		{twoGroups, u"Dative Genitive Plural Feminine", u"Dative Plural Feminine Neuter", "Dative Plural Feminine",
	     "Dative Plural Feminine"},
		{twoGroups, u"Dative Genitive Plural", u"Dative Singular", nullptr, nullptr},
	};
	grammar.Compile();

	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Head) + " and " + Utf8Str(c.Dependent));
		const CAgreementRule& rule = Get(c.Rule);
		const CGrammarValueSet head = Set(c.Head), dependent = Set(c.Dependent);
		const bool agrees = c.NarrowedHead != nullptr;
		EXPECT_EQ(rule.IsSatisfied(head, dependent), agrees);

		// Narrowed together here, then one side at a time on fresh copies; both ways must give the
		// same result.
		CGrammarValueSet narrowedHead = head, narrowedDependent = dependent;
		EXPECT_EQ(rule.RestrictGrammarValuePair(narrowedHead, narrowedDependent), agrees);
		CGrammarValueSet headAlone = head, dependentAlone = dependent;
		EXPECT_EQ(rule.FilterGrammarValue(headAlone, dependent), agrees);
		EXPECT_EQ(rule.FilterDependentGrammarValue(head, dependentAlone), agrees);
		if (agrees) {
			EXPECT_EQ(grammar.Text(narrowedHead), c.NarrowedHead);
			EXPECT_EQ(grammar.Text(narrowedDependent), c.NarrowedDependent);
			EXPECT_EQ(headAlone, narrowedHead);
			EXPECT_EQ(dependentAlone, narrowedDependent);
		} else if (c.Rule == twoGroups) {
			// Dative Genitive Plural with Dative Singular passes the first group, which would drop
			// Genitive from the head, but fails the second, as the head isn't singular nor the
			// dependent plural. The head must come back with Genitive.
			EXPECT_EQ(narrowedHead, head) << "rules of several groups change nothing that fails";
		}
	}

	const CAgreementRule& rule = Get(counted);
	EXPECT_TRUE(rule.CheckHeadGrammarValue(Set(u"Plural")));
	// Both variants of this rule name a number for the head, so a head without number fits
	// neither.
	EXPECT_FALSE(rule.CheckHeadGrammarValue(Set(u"-Number")));
	EXPECT_FALSE(Get(genitive).CheckDependentGrammarValue(Set(u"Dative")));
	CGrammarValueSet dependent = Set(u"Genitive Dative");
	EXPECT_TRUE(Get(genitive).FilterDependentByExpressions(dependent));
	EXPECT_EQ(grammar.Text(dependent), "Genitive");
	CArray<const CAgreementRuleVariant*> variants;
	EXPECT_TRUE(rule.CollectAgreeingVariants(variants, Set(u"Genitive"), Set(u"Genitive")));
	EXPECT_EQ(variants.size(), 2);
}

TEST_F(AgreementRule, RareVariantsCountLast)
{
	// The first and last variants are rare. Dative Singular with Dative Plural shares the case but
	// not the number and needs the first; Genitive with Dative needs the last.
	const CLabel label =
		Add({{{{u"Case"}, {}, {}, true}, {{u"Case", u"Number"}}, {{}, u"Verb | Genitive", u"Dative", true}}});
	const CLabel regular = Add({{{{u"Case"}}}});
	grammar.Compile();
	const CAgreementRule& rule = Get(label);
	struct CCase {
		const char16_t* Head;
		const char16_t* Dependent;
		bool IsRegular, IsSatisfied;
	} const cases[] = {
		{u"Dative Singular", u"Dative Singular", true, true},
		{u"Dative Singular", u"Dative Plural", false, true},
		{u"Genitive Singular", u"Dative Singular", false, true},
		{u"Nominative", u"Dative", false, false},
	};
	for (const CCase& c : cases) {
		const CGrammarValueSet head = Set(c.Head), dependent = Set(c.Dependent);
		EXPECT_EQ(rule.IsSatisfied(head, dependent), c.IsSatisfied);
		EXPECT_EQ(rule.IsSatisfiedByRegularVariants(head, dependent), c.IsRegular);
		// With Dative Singular on both sides the rare first variant fits too, yet the flag must
		// stay false because the regular one suffices.
		bool usesRare = false;
		EXPECT_EQ(rule.IsSatisfiedAllowingRare(head, dependent, usesRare), c.IsSatisfied);
		EXPECT_EQ(usesRare, c.IsSatisfied && !c.IsRegular);
	}
	EXPECT_TRUE(rule.HasRareVariants());
	EXPECT_FALSE(Get(regular).HasRareVariants());
}

TEST_F(AgreementRule, Log)
{
	const CLabel label = Add({{{{u"Case"}, u"~Plural"}, {{}, {}, u"Genitive", true}}});
	grammar.Compile();
	const CAgreementRule& rule = Get(label);

	const CLogElement written = WriteToLog([&](CXmlLog& log) {
		WriteAgreementRule(log, &rule);
		WriteAgreementRule(log, nullptr);
	});
	// One element after two calls: a null rule writes nothing.
	ASSERT_EQ(written.Children.size(), 1);
	const CLogElement& node = written.Children.front();
	EXPECT_EQ(node.Name, "AgreementRule");
	EXPECT_EQ(node.Value("Look in Tarvik"), "Agreement");
	const CLogElement* const group = node.Find("AgreementVariantGroup");
	ASSERT_NE(group, nullptr);
	EXPECT_EQ(group->Value("Size"), "2");
	const CLogElement* const variant = group->Find("AgreementVariant");
	ASSERT_NE(variant, nullptr);
	EXPECT_EQ(variant->Find("AgreementCategories")->Value("GrammarCategoryInfo"), "Case");
	EXPECT_EQ(variant->Value("Parent_Controller_Head"), "~Plural");
	EXPECT_EQ(variant->Value("Child_Proform_Conjunct"), "(none)");
	EXPECT_EQ(variant->Value("IsRare"), "no");

	const CLogElement match = WriteToLog([&](CXmlLog& log) {
		// A plural head violates ~Plural, which leaves the variant that asks for a genitive
		// dependent.
		WriteAgreementRuleMatch(log, &rule, Set(u"Plural"), Set(u"Genitive"));
		WriteAgreementRuleMatch(log, &rule, {}, Set(u"Genitive"));
	});
	ASSERT_EQ(match.Children.size(), 2);
	EXPECT_EQ(match.Find("Agreement")->Children.size(), 1) << "the second variant alone";
}

} // namespace
