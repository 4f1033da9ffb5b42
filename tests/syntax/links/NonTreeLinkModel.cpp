/*
 * Tests how the models behind non-tree links answer for the dictionary rule they were made from:
 * controller kind, slots, grammar values, equality, compatibility, classes for synthesis and log
 * output. The fixture writes control, anaphora, common-child and ellipsis rules into a small
 * grammar and compiles it. Its helpers then build models on the compiled rules, with plain numbers
 * as the identities of constituents. The tests turn the answers into short texts and compare
 * those, so that one expectation covers several methods.
 */
#include "syntax/links/NonTreeLinkModel.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary_writer/ControlPaths.h"
#include "support/LogText.h"
#include "support/SmallGrammar.h"

namespace {

using namespace DictionaryWriter;
using enum CNonTreeLinkModel::TOrigin;
using enum CNonTreeLinkModel::TCompatibility;
using TKind = CNonTreeLinkModel::TControllerKind;

// Every rule wants a noun as controller and a proform that is not in the dative. The two agree in number or, rarely,
// the controller is a singular.
class NonTreeLinkModel : public testing::Test {
protected:
	// Must be declared before description, which is a reference into it and is initialised next.
	CSmallGrammar grammar;
	CDictionary& description = grammar.Description;
	CLabel agreement, control, reflexive, anyPronoun, sharedObject, gapping;
	// Indexes into the variants of the Want rule, so the order must be that of the list in the
	// constructor.
	enum TVariant { Plain, SameValue, Moved, ForEllipsis, ByFiller, ByFillersChild, ByFarChild };
	// The first four index the items of the Gapping template. Ellipted isn't an item but the
	// second member of Group, so Ellipsis() looks it up separately.
	enum TItem { Partner, Repeated, Group, SameWordGroup, Ellipted };

	NonTreeLinkModel()
	{
		const auto addCategory = [&](std::u16string name, std::vector<std::u16string> values) {
			return description.Grammar.AddCategory({name, TGrammarCategoryKind::Predefined, values, values[0], false});
		};
		// Narrowing adds values of these categories in the tests below: Dependent to a controlled
		// proform, Ours to both sides of a shared child, Silent to its proform.
		description.Header.ControlCategory = addCategory(u"Dependence", {u"Independent", u"Dependent"});
		description.Header.CommonChildCategory = addCategory(u"Sharing", {u"Own", u"Ours"});
		description.Header.PresenceCategory = addCategory(u"Voicing", {u"Spoken", u"Silent"});
		description.Header.FilledSlotCategory = grammar.Category(u"Number");
		for (const char16_t* const name : {u"Subject", u"Object", u"Clause"})
			description.SurfaceSlots.Add({.Name = name});
		// A plural proform under a singular controller passes by the second, rare variant; a
		// singular proform under a plural controller passes by neither.
		agreement = description.AgreementRules.Add(
			u"SameNumber", {{{{u"Number"}}, {.Categories = {}, .HeadCondition = u"Singular", .IsRare = true}}});

		// Only "self" and "oneself" are words that may stand for a pronoun.
		using enum CClassDescription::TType;
		CClassDescription& pronouns = description.Classes.Add({.Name = u"PRONOUN"});
		for (const std::u16string name : {u"self", u"thing", u"oneself"}) {
			CClassDescription& meaning = description.Classes.Add(
				{.Name = name, .Parent = &pronouns, .Type = Lexical, .IsRepresentative = name != u"thing"});
			description.Lexemes.Add({.Lemma = name, .LexicalVariants = {&meaning}});
		}

		control = description.ControlRules.Add(
			u"Want",
			{{.Path = u"Clause Subject",
		      .ProformClass = &pronouns,
		      .ProformSemanticCategories = {u"Number"},
		      .ControllerCondition = u"Noun",
		      .ProformCondition = u"~Dative",
		      .AgreementRule = agreement,
		      .IsRequired = true},
		     {.Path = u"Object -{Plural}",
		      .PathToController = u"Subject",
		      .ControllerCondition = u"Noun",
		      .AgreementRule = agreement,
		      .HaveTheSameGrammarValue = true},
		     {.Path = u"Object", .ProformType = TKind::Constituent, .IsForEllipsis = true, .IsMovement = true},
		     {.Path = u"Object", .PathToController = u"Subject", .IsOwnerController = true, .IsForEllipsis = true},
		     {.Path = u"Object", .IsFillerController = true},
		     {.Path = u"Object", .PathToController = u"Subject", .IsFillerController = true},
		     {.Path = u"Object", .PathToController = u"Clause Subject"}});
		// The two differ in the path: without one, a proform may stand in any slot and the link
		// isn't coreferential.
		reflexive = AddAnaphora(pronouns, u"Object Clause*");
		anyPronoun = AddAnaphora(pronouns, {});
		sharedObject = description.ConjunctionRules.AddCommonSlotRule({.Name = u"Shared", .SurfaceSlots = {u"Object"}});
		gapping = description.EllipsisTemplates.Add(
			{u"Gapping",
		     {{.Name = u"first", .Condition = u"Noun"},
		      {.Partner = u"first", .AgreementRule = agreement, .Condition = u"~Dative", .SurfaceSlots = {u"Object"}},
		      {.Partner = u"first",
		       .IsClassReplicating = true,
		       .Members = {{}, {.Partner = u"first", .IsClassReplicating = true, .IsEllipted = true}},
		       .Centre = 1},
		      {.Partner = u"first", .NeedsSameLexeme = true, .Members = {{}}, .Centre = 1}}});
		grammar.Compile();
	}

	// With a path it is coreferential.
	CLabel AddAnaphora(const CClassDescription& proformClass, std::u16string_view proformPath)
	{
		CLabel conditions;
		if (!proformPath.empty()) {
			const CLabel path = AddControlPath(
				description.Image, description.Conditions, [&](std::u16string_view name) { return Slot(name); },
				proformPath);
			conditions = description.Image.Add(CRecord().Int32(1).Int32(0).Id({}).Id({}).Id(path));
		}
		// The record is read back as a CReferentialControlRuleVariant, so the order and width of
		// its fields must match that layout.
		CRecord record;
		record.Id(description.Conditions.Add(u"Noun")).Id(description.Conditions.Add(u"~Dative")).Id({});
		record.Reference(description.List({grammar.Category(u"Gender")}), 16);
		record.Reference(description.Image.Add(CRecord().Int32(1).Int32(proformClass.Number)), 16).Id(agreement);
		// The coreference flag follows five clear bits and precedes 26 more, which fills one word
		// of 32 bits.
		record.Int32(0).Reference(conditions).Int32(0).Bits(5, 0).Flag(!proformPath.empty()).Bits(26, 0);
		const CLabel variant = description.Image.Add(record);
		description.Name(TDictionaryObjectType::ReferentialControlRuleVariant, variant, u"Reference");
		return variant;
	}

	std::uint16_t Slot(std::u16string_view name) const { return description.SurfaceSlots.Slot(name); }
	// Models only compare and log the instances of slots, so any record will do.
	const CSurfaceSlotInstance* Instance(int slot) const
	{
		return reinterpret_cast<const CSurfaceSlotInstance*>(grammar.Dictionary()->SurfaceSlots()[slot]);
	}
	CGrammarValueSet Set(std::u16string_view values) const { return grammar.Set(grammar.Universal(), values); }

	// Passing NoConstituentIdentity as the filler makes this a model of synthesis; otherwise its
	// origin is analysis.
	CSlotControlModel Control(TVariant variant, TConstituentIdentity owner = 1, TConstituentIdentity filler = 2,
	                          int slot = 0) const
	{
		return {filler != NoConstituentIdentity ? Analysis : Synthesis, owner, Instance(slot),
		        *(*grammar.Dictionary().Get<CSlotControlRule>(control))[variant], filler};
	}
	CCommonChildModel Shared(TConstituentIdentity child = 1, TConstituentIdentity conjunct = 2,
	                         std::uint16_t slot = 0) const
	{
		return {Analysis, *grammar.Dictionary().Get<CConjunctionCommonSlotRule>(sharedObject), child, conjunct, slot};
	}
	CAnaphoricModel Anaphora(CLabel variant, CProformPlace place = {1, 2, nullptr},
	                         CAnaphoricModel::TProform presence = CAnaphoricModel::TProform::InText) const
	{
		return {Analysis, place, presence, *grammar.Dictionary().Get<CReferentialControlRuleVariant>(variant)};
	}
	CAnaphoricEntityModel Entity(TConstituentIdentity proform = 1) const { return {*grammar.Dictionary(), proform}; }
	CEllipsisControlModel Ellipsis(TItem item, CProformPlace place = {1, 2, nullptr},
	                               TConstituentIdentity controller = 3) const
	{
		const auto& items = grammar.Dictionary().Get<CEllipsisTemplate>(gapping)->GetItems();
		return {Analysis, place, *(item == Ellipted ? items[Group]->GetMembers()[1] : items[item]), controller};
	}
};

TEST_F(NonTreeLinkModel, AnswersFollowTheRule)
{
	const auto describe = [&](const CNonTreeLinkModel& original) {
		// The questions go to a clone, so each expected text also checks that Clone() carries the
		// rule over.
		const std::unique_ptr<CNonTreeLinkModel> model(original.Clone());
		EXPECT_EQ(&model->GetDictionary(), &*grammar.Dictionary());
		std::string text = Utf8Str(model->GetDisplayName()) + ": " +
		                   std::array{"pronoun", "empty", "any"}[static_cast<int>(model->GetControllerKind())];
		const auto add = [&](bool holds, std::string_view word) { text += holds ? " " + std::string(word) : ""; };
		for (const char16_t* const slot : {u"Subject", u"Object", u"Clause"})
			add(model->HasRuleForKey(Slot(slot)), Utf8Str(slot).substr(0, 1));
		add(model->IsClassReplicating(), "class");
		add(model->IsCoreferentialLink(), "referent");
		add(model->ControllerAndProformHaveTheSameGrammarValue(), "value");
		add(model->HasRuleFlagB(), "slots");
		add(model->IsRuleFlag28Clear(), "dependent");
		add(model->IsMovementLike(), "moved");
		add(model->HasShortControllerPath(), "short");
		add(model->HasExtraCondition(), "rare");
		return text;
	};
	EXPECT_EQ(describe(Control(Plain)), "Struct control - Want: empty S class referent dependent rare");
	EXPECT_EQ(describe(Control(SameValue)),
	          "Struct control - Want: empty O class referent value slots dependent short");
	// This variant is marked for ellipsis as well, but movement decides the name.
	EXPECT_EQ(describe(Control(Moved)), "Movement - Want: any O dependent moved");
	// "dependent" is missing here although Moved, also for ellipsis, has it. What this variant has
	// and Moved lacks is IsOwnerController.
	EXPECT_EQ(describe(Control(ForEllipsis)), "Struct control for ellipsis - Want: empty O class referent");
	// The filler itself counts as a short way to the controller. A child of the filler is one step
	// further, and "Clause Subject" has two steps, so neither is short; SameValue above, with
	// Subject alone, is.
	EXPECT_TRUE(Control(ByFiller).HasShortControllerPath());
	EXPECT_FALSE(Control(ByFillersChild).HasShortControllerPath());
	EXPECT_FALSE(Control(ByFarChild).HasShortControllerPath());
	EXPECT_EQ(describe(Shared()), "Common child - Shared: empty O class referent value slots dependent moved");
	EXPECT_EQ(describe(Anaphora(reflexive)), "Anaphoric - Reference: pronoun O class referent rare");
	EXPECT_EQ(describe(Anaphora(anyPronoun)), "Anaphoric - Reference: pronoun S O C class rare");
	EXPECT_EQ(describe(Entity()), "AnaphoricEntityModel: any S O C class referent");
	EXPECT_EQ(describe(Ellipsis(Repeated)), "Ellipsis - Gapping: any O rare");
	EXPECT_EQ(describe(Ellipsis(Group)), "Ellipsis - Gapping: pronoun S O C class referent slots");
	EXPECT_EQ(describe(Ellipsis(SameWordGroup)), "Ellipsis - Gapping: any S O C slots");
	EXPECT_EQ(describe(Ellipsis(Ellipted)), "Ellipsis - Gapping: empty S O C class referent");

	EXPECT_THAT(Control(Plain).GetRuleCategoryList(), testing::ElementsAre(grammar.Category(u"Number")));
	EXPECT_THAT(Anaphora(reflexive).GetRuleCategoryList(), testing::ElementsAre(grammar.Category(u"Gender")));
	EXPECT_THROW(GetNonTreeLinkTypeName(static_cast<TNonTreeLinkType>(8)), CInternalException);
}

TEST_F(NonTreeLinkModel, GrammarValuesAreCheckedAndNarrowed)
{
	// Without narrowed values the pair doesn't fit.
	const auto expect = [&](const CNonTreeLinkModel& model, const char16_t* proform, const char16_t* controller,
	                        const char16_t* narrowedProform = nullptr, const char16_t* narrowedController = nullptr) {
		SCOPED_TRACE(Utf8Str(model.GetDisplayName()) + ": " + Utf8Str(proform) + " by " + Utf8Str(controller));
		// A pair that doesn't fit is compared as the text "fails", so the verdict and the narrowed
		// values are checked together.
		const auto expectSet = [&](bool fits, const CGrammarValueSet& set, const char16_t* expected) {
			EXPECT_EQ(fits ? grammar.Text(set) : "fails", expected ? grammar.Text(Set(expected)) : "fails");
		};
		EXPECT_EQ(model.CheckGrammarValuePair(Set(proform), Set(controller)), narrowedProform != nullptr);
		CGrammarValueSet p = Set(proform), c = Set(controller);
		const bool fits = model.RestrictGrammarValuePair(p, c);
		expectSet(fits, p, narrowedProform);
		expectSet(fits, c, narrowedController);
		// Starts from fresh sets, as the call above has narrowed them. Narrowing one side alone
		// must give the same as narrowing both.
		p = Set(proform), c = Set(controller);
		expectSet(model.RestrictProformGrammarValue(p, Set(controller)), p, narrowedProform);
		expectSet(model.RestrictControllerGrammarValue(Set(proform), c), c, narrowedController);
	};
	const auto expectUsualRule = [&](const CNonTreeLinkModel& model, const char16_t* narrowedProform) {
		// The proform loses Dative to its condition and Singular to agreement with the plural
		// controller; the controller loses Verb. Control and anaphora also add Dependent while
		// ellipsis doesn't, so the caller passes the proform's result.
		expect(model, u"Genitive Dative Singular Plural", u"Noun Verb Plural", narrowedProform, u"Noun Plural");
		expect(model, u"Singular", u"Plural");
		expect(model, u"", u"Verb");
		EXPECT_TRUE(model.CheckControllerGrammarValue(Set(u"Noun Dative")));
		EXPECT_FALSE(model.CheckControllerGrammarValue(Set(u"Verb")));
		EXPECT_TRUE(model.CheckProformGrammarValue(Set(u"Verb")));
		EXPECT_FALSE(model.CheckProformGrammarValue(Set(u"Dative")));
		EXPECT_TRUE(model.CheckGrammarValuePair(Set(u"Plural"), Set(u"Singular")));
		// The pair fits by the rare variant, and this is where that shows: false for plural by
		// singular, true for equal numbers.
		EXPECT_FALSE(model.CheckExtraCondition(Set(u"Plural"), Set(u"Singular")));
		EXPECT_TRUE(model.CheckExtraCondition(Set(u"Plural"), Set(u"Plural")));
	};
	expectUsualRule(Control(Plain), u"Genitive Plural Dependent");
	expectUsualRule(Anaphora(reflexive), u"Genitive Plural Dependent");
	expectUsualRule(Ellipsis(Repeated), u"Genitive Plural");
	// This variant names the same agreement rule, yet singular by plural fits. The controller's
	// condition reaches the proform too, which gains Noun.
	expect(Control(SameValue), u"Singular", u"Plural", u"Noun Singular Dependent", u"Noun Plural");
	EXPECT_TRUE(Control(SameValue).CheckExtraCondition(Set(u"Plural"), Set(u"Singular")));

	// A number known on one side is passed to the other, here from proform to controller and in
	// the next line back; two different numbers fail.
	expect(Shared(), u"Plural", u"", u"Plural Ours Silent", u"Plural Ours");
	expect(Shared(), u"", u"Singular", u"Singular Ours Silent", u"Singular Ours");
	expect(Shared(), u"Plural", u"Singular");
	expect(Shared(), u"Own", u"");
	expect(Shared(), u"Spoken", u"");
	expect(Shared(), u"", u"Own");
	// Silent is asked of the proform alone, so a controller may be spoken, while Own is refused on
	// both sides.
	EXPECT_TRUE(Shared().CheckControllerGrammarValue(Set(u"Spoken")));
	EXPECT_FALSE(Shared().CheckControllerGrammarValue(Set(u"Own")));
	EXPECT_TRUE(Shared().CheckProformGrammarValue(Set(u"")));
	EXPECT_FALSE(Shared().CheckProformGrammarValue(Set(u"Spoken")));
}

TEST_F(NonTreeLinkModel, EqualityAndCompatibility)
{
	// Builds a code: "=" for equal, "r" for compatible by rule, "c" by class replication. Equality
	// is asked both ways, compatibility just from a to b.
	const auto compare = [](const CNonTreeLinkModel& a, const CNonTreeLinkModel& b) {
		EXPECT_EQ(a.IsEqual(b), b.IsEqual(a));
		return std::string(a.IsEqual(b) ? "=" : "") + (a.IsCompatibleWith(b, ByRule) ? "r" : "") +
		       (a.IsCompatibleWith(b, ByClassReplication) ? "c" : "");
	};
	// Equality looks past the variant here: owner, filler and slot are the same and neither is for
	// ellipsis. Different variants rule out "r"; both replicate the class, hence "c".
	EXPECT_EQ(compare(Control(Plain), Control(SameValue)), "=c");
	EXPECT_EQ(compare(Control(Plain), Control(ForEllipsis)), "c");
	// Both are for ellipsis, so they are equal, but Moved doesn't replicate the class and "c" is
	// gone.
	EXPECT_EQ(compare(Control(Moved), Control(ForEllipsis)), "=");
	// Another owner or filler breaks equality but not compatibility; another slot, two lines down,
	// breaks both.
	EXPECT_EQ(compare(Control(Plain), Control(Plain, 9)), "rc");
	EXPECT_EQ(compare(Control(Plain), Control(Plain, 1, 9)), "rc");
	EXPECT_EQ(compare(Control(Plain), Control(Plain, 1, 2, 1)), "");

	EXPECT_EQ(compare(Shared(), Shared()), "=rc");
	// Child, conjunct and slot each count for equality, and none of them for compatibility.
	for (const CCommonChildModel& other : {Shared(9), Shared(1, 9), Shared(1, 2, 1)})
		EXPECT_EQ(compare(Shared(), other), "rc");

	constexpr auto Empty = CAnaphoricModel::TProform::Empty;
	const CProformPlace place = {1, 2, nullptr}, samePlace = {9, 2, nullptr}, otherSlot = {9, 2, Instance(0)};
	EXPECT_EQ(compare(Anaphora(reflexive), Anaphora(anyPronoun)), "=");
	EXPECT_EQ(compare(Anaphora(reflexive), Anaphora(reflexive, samePlace, Empty)), "rc");
	// For two empty proforms the first identity doesn't matter, so 1 and 9 are equal. The slot
	// does matter, as the next line shows.
	EXPECT_EQ(compare(Anaphora(reflexive, place, Empty), Anaphora(reflexive, samePlace, Empty)), "=rc");
	EXPECT_EQ(compare(Anaphora(reflexive, place, Empty), Anaphora(reflexive, otherSlot, Empty)), "rc");
	EXPECT_EQ(compare(Entity(), Entity()), "=rc");
	EXPECT_EQ(compare(Entity(), Entity(9)), "rc");

	EXPECT_EQ(compare(Ellipsis(Repeated), Ellipsis(Repeated)), "=rc");
	EXPECT_EQ(compare(Ellipsis(Repeated), Ellipsis(Repeated, place, 9)), "rc");
	EXPECT_EQ(compare(Ellipsis(Repeated), Ellipsis(Partner)), "");
	// Two groups at one place are equal though item and controller differ; with another first
	// identity, as in the next line, they aren't.
	EXPECT_EQ(compare(Ellipsis(Group), Ellipsis(SameWordGroup, place, 9)), "=");
	EXPECT_EQ(compare(Ellipsis(Group), Ellipsis(Group, samePlace)), "rc");
	EXPECT_EQ(compare(Ellipsis(Group), Ellipsis(Ellipted)), "");
	// An ellipted member compares like an empty proform: 9 as first identity and as controller
	// changes nothing, but another slot undoes even compatibility.
	EXPECT_EQ(compare(Ellipsis(Ellipted), Ellipsis(Ellipted, samePlace, 9)), "=rc");
	EXPECT_EQ(compare(Ellipsis(Ellipted), Ellipsis(Ellipted, otherSlot)), "");

	EXPECT_EQ(compare(Control(Plain), Shared()), "");
	EXPECT_EQ(compare(Entity(), Anaphora(reflexive)), "");
}

TEST_F(NonTreeLinkModel, SynthesisGetsClassesThatHaveWords)
{
	// Shared by the calls below, whose expected names hold only if CollectRuleObjects replaces the
	// earlier contents.
	CArray<const CSemanticClass*> classes;
	const auto namesOf = [&](const CNonTreeLinkModel& model) {
		model.CollectRuleObjects(classes);
		std::string names;
		for (const CSemanticClass* const found : classes)
			names += Utf8Str(GetDebugInfoOf(found).Name()) + ";";
		return names;
	};
	EXPECT_EQ(namesOf(Control(Plain)), "PRONOUN;");
	EXPECT_EQ(namesOf(Anaphora(reflexive)), "PRONOUN;");
	// For synthesis, PRONOUN is resolved to its words: self and oneself are representative, thing
	// isn't and drops out. Analysis above gets the class as it stands.
	EXPECT_EQ(namesOf(Control(Plain, 1, NoConstituentIdentity)), "self;oneself;");
	EXPECT_EQ(namesOf(Control(Moved)), "");
}

TEST_F(NonTreeLinkModel, DebugLog)
{
	const auto logOf = [&](const CNonTreeLinkModel& model) {
		return WriteToLog([&](CXmlLog& log) { WriteNonTreeLinkModel(log, model, Set(u"Singular"), Set(u"Plural")); })
		    .Summary();
	};
	const std::string agreed = "AgreementRule=SameNumber; Agreement { SameNumber=SameNumber }";
	// The identity needs more than 32 bits, and just its low half is logged: 0x1000000AB comes out
	// as 0x000000ab.
	EXPECT_EQ(logOf(Control(Plain, 0x1'0000'00AB)),
	          "CSlotControlModel[SlotControlModel] { RuleSlot=Subject; RuleVariant=Want; " + agreed +
	              "; OriginalRuleOwner=0x000000ab; OriginalRuleSlotFiller=0x00000002; IsMovement=no; IsRequired=yes }");
	// A synthesis model logs no slot filler, and a variant without an agreement rule leaves out
	// both agreement entries.
	EXPECT_EQ(logOf(Control(Moved, 1, NoConstituentIdentity)),
	          "CSlotControlModel[SlotControlModel_Movement] { RuleSlot=Subject; RuleVariant=Want; "
	          "OriginalRuleOwner=0x00000001; IsMovement=yes; IsRequired=no }");
	EXPECT_EQ(logOf(Shared()), "CCommonChildModel[CommonChildModel] { Rule=Shared }");
	EXPECT_EQ(logOf(Anaphora(reflexive)), "AnaphoricModel { RuleVariant=Reference; " + agreed + " }");
	EXPECT_EQ(logOf(Ellipsis(Repeated)),
	          "EllipsisControl { EllipsisTemplate=Gapping; ProformItem=Gapping; " + agreed + " }");
	// An entity model has no rule to show and writes nothing.
	EXPECT_EQ(logOf(Entity()), "");
}

} // namespace
