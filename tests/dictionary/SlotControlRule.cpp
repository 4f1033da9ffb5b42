/*
 * Checks the compiled rules that tie a proform to its controller: control rules with their
 * variants, and anaphora rules put together as plain records. Rules are added to the description
 * under labels, the grammar is compiled, and the labels then lead to the compiled rules. The Check
 * and Test calls only answer whether grammar values fit, while the Restrict calls also narrow the
 * sets they are given. The tables of cases expect both kinds to agree.
 */
#include "dictionary/rules/SlotControlRule.h"

#include "dictionary/rules/AnaphoraRule.h"
#include "dictionary/rules/ControlPath.h"
#include "support/LogText.h"
#include "support/SmallGrammar.h"

namespace {

using DictionaryWriter::CControlVariantDescription;
using DictionaryWriter::CLabel;

// The mode "Synthesis" stands for positions that may not be controlled.
class SlotControlRule : public testing::Test {
protected:
	using TProformType = CSlotControlRuleVariant::TProformType;
	CSmallGrammar grammar;
	DictionaryWriter::CDictionary& description = grammar.Description;

	SlotControlRule()
	{
		// The header has to name the category too. In the expected texts below, a proform is
		// narrowed to its value Controlled.
		description.Header.ControlCategory = description.Grammar.AddCategory(
			{u"Control", TGrammarCategoryKind::Morphological, {u"Controlled", u"Uncontrolled"}, u"Uncontrolled"});
		for (const char16_t* const name : {u"Subject", u"Object", u"Infinitive"})
			description.SurfaceSlots.Add({.Name = name});
	}

	// Makes a rule of this single variant, which GetVariant then takes as number 0.
	CLabel Add(CControlVariantDescription variant) { return description.ControlRules.Add(u"Control", {variant}); }
	const CSlotControlRule& Get(CLabel label) const { return *grammar.Dictionary().Get<CSlotControlRule>(label); }
	const CSlotControlRuleVariant& GetVariant(CLabel label) const { return *Get(label)[0]; }
	// Starts from the universal set, so a category that the text doesn't mention stays open:
	// "Noun" alone leaves the number free to be narrowed to Plural.
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Universal(), values); }
};

TEST_F(SlotControlRule, GrammarValues)
{
	// Shared by the three rules below: proform and controller have to agree in Number.
	const CLabel agreement = description.AgreementRules.Add(u"SameNumber", {{{{u"Number"}}}});
	const CLabel agreeing = Add({.Path = u"Subject",
	                             .ControllerCondition = u"Noun",
	                             .ProformCondition = u"Nominative",
	                             .AgreementRule = agreement});
	// HaveTheSameGrammarValue puts the proform under the controller's condition as well, so
	// Singular Plural is narrowed to Plural on both sides.
	const CLabel equal = Add({.Path = u"Subject",
	                          .ControllerCondition = u"Plural",
	                          .AgreementRule = agreement,
	                          .HaveTheSameGrammarValue = true});
	// A Constituent isn't narrowed to Controlled, so even an Uncontrolled one fits.
	const CLabel constituent =
		Add({.Path = u"Subject", .ProformType = TProformType::Constituent, .AgreementRule = agreement});
	// In the first case the condition Nominative drops Genitive, the condition Noun drops Verb,
	// the agreement carries Plural over to the controller, and the proform becomes Controlled. The
	// cases after it fail on one of these points at a time.
	struct CCase {
		CLabel Rule;
		const char16_t* Proform;
		const char16_t* Controller;
		const char* NarrowedProform; // none: they don't fit
		const char* NarrowedController;
	} const cases[] = {
		{agreeing, u"Nominative Genitive Plural", u"Noun Verb", "Nominative Plural Controlled -Control", "Noun Plural"},
		{agreeing, u"Genitive", u"Noun", nullptr, nullptr},
		{agreeing, u"Nominative", u"Verb", nullptr, nullptr},
		{agreeing, u"Nominative Singular", u"Noun Plural", nullptr, nullptr},
		{agreeing, u"Nominative Uncontrolled", u"Noun", nullptr, nullptr},
		{equal, u"Singular Plural", u"Singular Plural", "Plural Controlled -Control", "Plural"},
		{equal, u"Singular", u"Plural", nullptr, nullptr},
		{constituent, u"Singular Uncontrolled", u"Singular Plural", "Singular Uncontrolled", "Singular"},
		{constituent, u"Singular", u"Plural", nullptr, nullptr},
	};
	grammar.Compile();
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Proform) + " by " + Utf8Str(c.Controller));
		const CSlotControlRuleVariant& variant = GetVariant(c.Rule);
		const CGrammarValueSet proform = Set(c.Proform), controller = Set(c.Controller);
		const bool fits = c.NarrowedProform != nullptr;
		EXPECT_EQ(variant.CheckGrammarValues(proform, controller), fits);
		// Restricting changes its arguments, so it works on copies, and the original sets stay for
		// the calls below.
		CGrammarValueSet narrowedProform = proform, narrowedController = controller;
		EXPECT_EQ(variant.RestrictGrammarValues(narrowedProform, narrowedController), fits);
		// What a failed restriction leaves in the sets isn't checked.
		if (!fits)
			continue;
		EXPECT_EQ(grammar.Text(narrowedProform), c.NarrowedProform);
		EXPECT_EQ(grammar.Text(narrowedController), c.NarrowedController);
		EXPECT_TRUE(variant.TestControllerGrammarValue(controller));
		EXPECT_TRUE(variant.TestProformGrammarValue(proform));
		CGrammarValueSet alone = proform;
		// One side can be narrowed alone against the untouched other one, with the same result as
		// narrowing both at once.
		EXPECT_TRUE(variant.RestrictProformGrammarValueByController(alone, controller));
		EXPECT_EQ(alone, narrowedProform);
		alone = proform;
		EXPECT_TRUE(variant.RestrictProformGrammarValue(alone));
		// With no controller to agree with, the proform may stay wider, so it only has to contain
		// the narrowed set.
		EXPECT_TRUE(alone.Contains(narrowedProform));
		alone = controller;
		EXPECT_TRUE(variant.RestrictControllerGrammarValue(proform, alone));
		EXPECT_EQ(alone, narrowedController);
	}
	EXPECT_FALSE(GetVariant(agreeing).TestControllerGrammarValue(Set(u"Verb")));
	EXPECT_FALSE(GetVariant(equal).TestProformGrammarValue(Set(u"Singular")));
}

TEST_F(SlotControlRule, ControlMayBeRequired)
{
	const CLabel always = Add({.Path = u"Subject", .IsRequired = true});
	// With neither the flag nor a condition control isn't required, so missing conditions don't
	// count as met.
	const CLabel never = Add({.Path = u"Subject"});
	const CLabel byOwner = Add({.Path = u"Subject", .OwnerConditionForRequiredControl = u"Verb"});
	const CLabel byBoth = Add({.Path = u"Subject",
	                           .OwnerConditionForRequiredControl = u"Verb",
	                           .FillerConditionForRequiredControl = u"Plural"});
	// A condition is met only if the whole set fits it: Noun Verb fails the condition Verb, and
	// Singular Plural fails Plural. Where the filler has a condition too, a fitting owner isn't
	// enough.
	struct CCase {
		CLabel Rule;
		const char16_t* Owner;
		const char16_t* Filler;
		bool IsRequired;
	} const cases[] = {
		{always, u"Noun", u"Singular", true},         {never, u"Verb", u"Plural", false},
		{byOwner, u"Verb", u"Singular", true},        {byOwner, u"Noun", u"Singular", false},
		{byOwner, u"Noun Verb", u"Plural", false}, // some value violates the condition
		{byBoth, u"Verb", u"Singular Plural", false}, {byBoth, u"Verb", u"Plural", true},
	};
	grammar.Compile();
	for (const CCase& c : cases)
		EXPECT_EQ(GetVariant(c.Rule).IsControlRequired(Set(c.Owner), Set(c.Filler)), c.IsRequired);
}

TEST_F(SlotControlRule, RecordsAndLog)
{
	DictionaryWriter::CClassDescription& pro = description.Classes.Add({.Name = u"PRO"});
	const CControlVariantDescription first = {.Path = u"Infinitive* Subject",
	                                          .PathToController = u"Object",
	                                          .ProformType = TProformType::Pronoun,
	                                          .ProformClass = &pro,
	                                          .ProformSemanticCategories = {u"Number"},
	                                          .PossibleControllerSlots = {u"Subject", u"Object"},
	                                          .OwnerCondition = u"Verb",
	                                          .IsOwnerController = true,
	                                          .IsMovement = true,
	                                          .Quality = CQuality::FromReal(-0.5)};
	// The second variant is required and has no path to a controller, which lets the checks below
	// tell it from the first.
	const CLabel label =
		description.ControlRules.Add(u"Infinitives", {first, {.Path = u"Subject", .IsRequired = true}});
	const CLabel check = description.ControlRules.AddCheckDescendantRule(
		u"NoPlural", {.Condition = u"~Plural", .CheckType = CSlotCheckDescendantRule::TCheckType::ChildExistence});
	grammar.Compile();

	const CSlotControlRule& rule = Get(label);
	EXPECT_TRUE(rule.IsMovement());
	EXPECT_FALSE(rule.IsRequired()) << "the first variant speaks for the rule";
	const CSlotControlRuleVariant& variant = *rule[0];
	EXPECT_EQ(variant.GetProformClass(), grammar.Dictionary()->GetClass(pro.Number));
	// The path to the controller ends in Object, one of the two possible slots.
	EXPECT_TRUE(variant.GetPathToController()->HasFinalSlotIn(variant.GetPossibleControllerSlots().Words()));
	EXPECT_EQ(rule[1]->GetPathToController(), nullptr);

	// Both rules go into one log and are told apart there by their element names.
	const CLogElement log = WriteToLog([&](CXmlLog& l) {
		WriteSlotControlRule(l, &rule);
		WriteCheckDescendantRule(l, grammar.Dictionary().Get<CSlotCheckDescendantRule>(check));
	});
	const CLogElement& written = *log.Find("ControlRule");
	EXPECT_EQ(written.Value("IsMovement"), "yes");
	EXPECT_EQ(written.Find("Variants")->Value("Size"), "2");
	// Of the two variants this is the first, and it bears the name of the rule.
	const CLogElement& writtenVariant = *written.Find("ControlRuleVariant");
	EXPECT_EQ(writtenVariant.Value("Name"), "Infinitives");
	EXPECT_EQ(writtenVariant.Value("ProformType"), "Pronoun");
	EXPECT_EQ(writtenVariant.Value("ProformClass"), "PRO");
	EXPECT_EQ(writtenVariant.Value("Quality"), "-0.5");
	EXPECT_EQ(writtenVariant.Find("PossibleControllerSlots")->Children.size(), 2);
	EXPECT_EQ(writtenVariant.Find("Path to controller")->Find("FinalSlots")->Value("SurfaceSlotInfo"), "Object");
	const CLogElement& writtenCheck = *log.Find("CheckDescendantRule");
	EXPECT_EQ(writtenCheck.Value("CheckType"), "Check child existence");
	EXPECT_EQ(writtenCheck.Value("DescendantGrammarValue"), "~Plural");
}

// A pronoun and what it refers to.
TEST_F(SlotControlRule, Anaphora)
{
	// The order of the fields has to be the one that CAnaphoraRule reads: the condition for the
	// controller, the condition for the proform, two numbers and the agreement rule. The cases
	// below show which condition is whose: Verb is refused for a controller and Dative for a
	// proform.
	DictionaryWriter::CRecord record;
	record.Id(description.Conditions.Add(u"Noun")).Id(description.Conditions.Add(u"~Dative")).Int32(0).Int32(0);
	const CLabel label =
		description.Image.Add(record.Id(description.AgreementRules.Add(u"SameNumber", {{{{u"Number"}}}})));
	// The same layout with neither conditions nor agreement.
	const CLabel empty = description.Image.Add(DictionaryWriter::CRecord().Id({}).Id({}).Int32(0).Int32(0).Id({}));
	// The first case loses Dative and Verb to the conditions, and Plural goes over to the
	// controller by agreement. An Uncontrolled proform is refused although neither condition
	// mentions it.
	struct CCase {
		const char16_t* Proform;
		const char16_t* Controller;
		const char* NarrowedProform; // none: they don't fit
		const char* NarrowedController;
	} const cases[] = {
		{u"Genitive Dative Plural", u"Noun Verb", "Genitive Plural Controlled -Control", "Noun Plural"},
		{u"Dative", u"Noun", nullptr, nullptr},
		{u"Genitive Uncontrolled", u"Noun", nullptr, nullptr},
		{u"Genitive", u"Verb", nullptr, nullptr},
		{u"Genitive Plural", u"Noun Singular", nullptr, nullptr},
	};
	grammar.Compile();
	const CAnaphoraRule& rule = *grammar.Dictionary().Get<CAnaphoraRule>(label);
	for (const CCase& c : cases) {
		SCOPED_TRACE(Utf8Str(c.Proform) + " by " + Utf8Str(c.Controller));
		const CGrammarValueSet proform = Set(c.Proform), controller = Set(c.Controller);
		const bool fits = c.NarrowedProform != nullptr;
		EXPECT_EQ(rule.CheckGrammarValuePair(proform, controller), fits);
		CGrammarValueSet narrowedProform = proform, narrowedController = controller;
		EXPECT_EQ(rule.RestrictGrammarValuePair(narrowedProform, narrowedController), fits);
		CGrammarValueSet proformAlone = proform;
		// Narrowing the proform alone has to fail in the same cases as narrowing the pair.
		EXPECT_EQ(rule.RestrictProformGrammarValue(proformAlone, controller), fits);
		if (!fits)
			continue;
		EXPECT_EQ(grammar.Text(narrowedProform), c.NarrowedProform);
		EXPECT_EQ(grammar.Text(narrowedController), c.NarrowedController);
		EXPECT_EQ(proformAlone, narrowedProform);
		CGrammarValueSet controllerAlone = controller;
		EXPECT_TRUE(rule.RestrictControllerGrammarValue(proform, controllerAlone));
		EXPECT_EQ(controllerAlone, narrowedController);
	}
	// No controller is given here: the condition drops Dative, and the proform still becomes
	// Controlled.
	CGrammarValueSet proform = Set(u"Dative Genitive");
	EXPECT_TRUE(rule.RestrictProformForSynthesis(proform));
	EXPECT_EQ(grammar.Text(proform), "Genitive Controlled -Control");
	const CAnaphoraRule& anything = *grammar.Dictionary().Get<CAnaphoraRule>(empty);
	EXPECT_TRUE(anything.CheckGrammarValuePair(Set(u"Dative"), Set(u"Verb")));
	// Even the empty rule refuses an Uncontrolled proform, so this demand doesn't depend on the
	// conditions in the record.
	EXPECT_FALSE(anything.CheckProformGrammarValue(Set(u"Uncontrolled")));
}

} // namespace
