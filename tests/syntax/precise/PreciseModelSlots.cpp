/*
 * Checks how surface slots, the forms that open them and the semantic roles they express limit one
 * another in a precise model. A level of deals is added whose four forms open different slots, and
 * the fixture registers a child slot for every slot instance so that filters by children have
 * records to work on. Some tests list or query slots without changing the model, others filter its
 * forms by slots, fillers or roles. The last ones follow a role through the active forms: a slot
 * may express it by its own realization or by a diathesis, which can carry conditions on the
 * parent and on the filler.
 */
#include "GuideModel.h"
#include "dictionary_writer/RequiredFillingRules.h"

#include <set>

namespace {

// A guide also deals: it gives a gift to a partner, in the plural trades a gift or a loan with one, has a hand in
// something, or rests.
CGuideGrammar::CLevels describeDeals(CGuideGrammar& grammar)
{
	using namespace DictionaryWriter;
	// Receiver and Source share a class, so they compete for the one party that a word can have.
	grammar.SemanticSlots.AddClass({.Name = u"Parties", .Slots = {{.Name = u"Receiver"}, {.Name = u"Source"}}});
	grammar.SemanticSlots.Add({.Name = u"Ware"});
	// A person and a rail have both parties, but the ware below goes to the person alone, and a
	// book gets none of the three. The expected class masks of the role tests rest on this.
	for (CClassDescription* owner : {grammar.Meanings[0], grammar.Meanings[1]}) {
		grammar.ClassSlots.Add(*owner, {.Slot = u"Receiver", .Fillings = {{.Classes = {&grammar.Being}}}});
		grammar.ClassSlots.Add(*owner, {.Slot = u"Source", .Fillings = {{.Classes = {&grammar.Text}}}});
	}
	grammar.ClassSlots.Add(*grammar.Meanings[0], {.Slot = u"Ware", .Fillings = {{.Classes = {&grammar.Text}}}});

	grammar.SurfaceSlots.AddClass({.Name = u"Goods"});
	// The rule supplies a partner by itself when the parent is feminine, so a feminine word can do
	// with a partner slot that no child fills.
	const CRequiredFillingDescription filling{.ParentCondition = u"Feminine"};
	grammar.SurfaceSlots.Add(
		{.Name = u"Partner", .RequiredFillingRule = AddRequiredFillingRule(grammar, u"Someone", {&filling, 1})});
	grammar.SurfaceSlots.Add({.Name = u"Gift", .Class = u"Goods", .Realizations = {{u"Ware", u"Genitive"}}});
	grammar.SurfaceSlots.Add({.Name = u"Loan", .Class = u"Goods"});
	grammar.SurfaceSlots.Add({.Name = u"Hand", .Type = TSurfaceSlotType::Idiomatic});
	const CLabel needsGift = grammar.ControlRules.AddCheckDescendantRule(
		u"HasGift", {u"Noun", u"Gift", CSlotCheckDescendantRule::TCheckType::ChildExistence});

	grammar.Grammar.AddCategory(
		{u"Deal", TGrammarCategoryKind::UniversalSyntactic, {u"Give", u"Trade", u"Meddle", u"Rest"}, u"Rest", false});
	// The forms differ in how they use the partner. Give makes it the receiver, and the source in
	// synthesis alone. Trade, which needs a plural, makes it the source of a masculine word, gives
	// the receiver to the loan and wants the ware in the plural instead of the slot's own
	// genitive. Meddle opens the partner without a role, and Rest opens nothing.
	return {grammar.SyntParadigms.AddLevel(
		u"Deal", {{.Grammeme = u"Give",
	               .Slots = {{u"Partner", u"Noun"}, {u"Gift"}},
	               .Diatheses = {{u"Receiver", {u"Partner"}},
	                             {.SemanticSlot = u"Source",
	                              .SurfaceSlots = {u"Partner"},
	                              .Stage = CDiathesisRelation::TStage::Synthesis}},
	               .CheckDescendantRule = needsGift},
	              {.Grammeme = u"Trade",
	               .Slots = {{u"Partner", u"Noun"}, {u"Gift"}, {u"Loan", u"Noun"}},
	               .Diatheses = {{u"Source", {u"Partner"}, u"Masculine"},
	                             {u"Receiver", {u"Loan"}},
	                             {u"Ware", {u"Gift"}, {}, u"Plural"}},
	               .Condition = u"Plural"},
	              {.Grammeme = u"Meddle", .Slots = {{u"Partner", u"Noun"}, {u"Hand", u"Noun"}}},
	              {.Grammeme = u"Rest"}})};
}

class PreciseModelSlots : public CGuideModelTest {
protected:
	using CInstanceList = std::vector<const CSurfaceSlotInstance*>;
	const CDynamicBitSet all = Bits(AllMeanings);

	// Every instance has a child slot, on the right in all order rules but a loan, which only the first has.
	PreciseModelSlots() : CGuideModelTest(describeDeals)
	{
		generic->BuildClassSlotEntries();
		for (const CGenericParadigmLevel& level : generic->ParadigmLevels) {
			for (const CGenericSyntFormVariant& form : level.Forms) {
				for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
					// The same instance can stand in several forms, as the partner does in three.
					// It gets one record, and the lines below add the further forms and classes to
					// it.
					if (generic->FindChildSlotIndex(*instance) < 0)
						generic->AddChildSlot(*instance);
					CGenericChildSlot& slot = generic->ChildSlots[generic->FindChildSlotIndex(*instance)];
					slot.Level = static_cast<int>(&level - generic->ParadigmLevels.data());
					slot.Forms.Add(static_cast<int>(&form - level.Forms.data()));
					slot.Classes.Unite(form.Classes);
					slot.RightRankVariants = slot.GetSlotNumber() == Slot(u"Loan") ? 1 : 3;
				}
			}
		}
	}

	std::uint16_t Slot(std::u16string_view name) const { return grammar.SurfaceSlots.Slot(name); }
	std::uint16_t Role(std::u16string_view name) const { return grammar.SemanticSlots.Slot(name); }
	const CSemanticSlot* RoleOfPerson(std::u16string_view name) const
	{
		// The name must be a role that a person has, since the search result is dereferenced
		// without a check for the end.
		const auto entries = generic->Family->GetClassSlotEntries(Role(name));
		return std::ranges::find_if(entries, [](const auto& entry) { return entry.Classes.Contains(0); })->Slot;
	}
	CGenericChildSlot& ChildSlot(std::u16string_view name) const
	{
		// Needs a slot that some form opens. Subject is opened by none, so the tests pass it by
		// number through Slot() and not through here.
		return generic->ChildSlots[generic->GetChildSlotsBySlot(Slot(name)).front()];
	}
	const CSurfaceSlotInstance& Instance(std::u16string_view name) const { return *ChildSlot(name).SlotInstance; }
	CInstanceList Instances(const CNames& names) const
	{
		CInstanceList instances;
		for (const std::u16string& name : names)
			instances.push_back(&Instance(name));
		return instances;
	}
	std::vector<std::uint16_t> Slots(const CNames& names) const
	{
		std::vector<std::uint16_t> slots;
		for (const std::u16string& name : names)
			slots.push_back(Slot(name));
		return slots;
	}
	CDynamicBitSet ChildSlots(const CNames& names) const
	{
		CDynamicBitSet indexes;
		for (const std::u16string& name : names)
			indexes.Add(ChildSlot(name).Index);
		return indexes;
	}

	// The active forms of the level of deals, and the names of slots, in alphabetical order.
	static std::string Sorted(const std::multiset<std::string>& names)
	{
		// The multiset keeps duplicates, so an instance that a method lists twice shows up twice
		// in the text and fails the comparison.
		std::string text;
		for (const std::string& name : names)
			text += (text.empty() ? "" : " ") + name;
		return text;
	}
	std::string Deals(const CPreciseModel& model) const
	{
		// Reads the last level, where describeDeals puts the deals.
		std::multiset<std::string> names;
		for (const CGenericSyntFormVariant& form : model.ActiveForms(generic->ParadigmLevels.back()))
			names.insert(Utf8Str(CGrammeme::Get(form.Form, form.Form->GetGrammeme()).GetName()));
		return Sorted(names);
	}
	std::string Names(std::span<const CSurfaceSlotInstance* const> instances) const
	{
		std::multiset<std::string> names;
		for (const CSurfaceSlotInstance* instance : instances)
			names.insert(Utf8Str(grammar.SurfaceSlots.Description(instance->GetSlotNumber()).Name));
		return Sorted(names);
	}
};

TEST_F(PreciseModelSlots, ListsWhatActiveFormsOpen)
{
	CArray<const CSurfaceSlotInstance*> instances;
	Model().GetSlotInstancesOfKinds(AllSurfaceSlotTypes, instances);
	EXPECT_EQ(Names(instances), "Gift Hand Loan Object Particle Partner");
	// The singular rules out Trade with its loan and Phrasal with its particle, and the lexical
	// kind rules out the idiomatic hand. The list still holds the six names from before, so the
	// call must replace them.
	Model({u"Singular"}).GetSlotInstancesOfKinds({TSurfaceSlotType::Lexical}, instances);
	EXPECT_EQ(Names(instances), "Gift Object Partner");
	Model().GetSlotVariantsOf(Slot(u"Partner"), instances);
	EXPECT_EQ(Names(instances), "Partner");
	Model().GetSlotVariantsOf(Slot(u"Subject"), instances);
	EXPECT_EQ(Names(instances), "");
	Model().GetSlotsWithRequiredFilling(instances);
	EXPECT_EQ(Names(instances), "Partner");
	Model({u"Masculine"}).GetSlotsWithRequiredFilling(instances);
	EXPECT_EQ(Names(instances), "");

	// Starts full, so that leftovers would show if the method added to the set instead of
	// overwriting it.
	CDynamicBitSet numbers = all;
	Model().GetSlotObjectsOfKinds({TSurfaceSlotType::Idiomatic}, numbers);
	EXPECT_EQ(std::vector<std::uint16_t>(numbers.begin(), numbers.end()), Slots({u"Hand"}));
	CArray<const CGenericSyntFormVariant*> forms;
	Model().GetFormsOfLevel(1, forms, Bits(Rail), Value({u"Plural"}));
	ASSERT_EQ(forms.size(), 1u);
	EXPECT_EQ(forms[0]->Form, &Form(u"Direct"));
}

TEST_F(PreciseModelSlots, SlotIsInSomeFormsInAllOrAlone)
{
	// Alone means that the slot can take a filler without a rival. Under Trade the gift is in
	// every form, yet the loan belongs to the same class of goods and could take the filler as
	// well, so Alone is false there.
	const struct {
		CNames Grammemes;
		const char16_t* Slot;
		bool InSome, InAll, Alone;
	} cases[] = {
		{{}, u"Gift", true, false, false},
		{{u"Give"}, u"Gift", true, true, true},
		{{u"Trade"}, u"Gift", true, true, false},
		{{u"Singular"}, u"Loan", false, false, false},
		// Slots without a class are no alternatives of each other.
		{{u"Meddle"}, u"Partner", true, true, true},
	};
	const CPreciseModel wide = Model();
	for (const auto& expected : cases) {
		SCOPED_TRACE(&expected - cases);
		const CGrammarValueSet value = Value(expected.Grammemes);
		const std::uint16_t slot = Slot(expected.Slot);
		// Set to the opposite of what is expected, so the check fails if the method leaves it
		// untouched.
		bool isInEveryForm = !expected.InAll;
		EXPECT_EQ(wide.GetSlotPresence(all, value, slot, isInEveryForm), expected.InSome);
		EXPECT_EQ(isInEveryForm, expected.InAll);
		EXPECT_EQ(wide.HasActiveFormWithSlot(all, value, slot), expected.InSome);
		EXPECT_EQ(wide.AcceptsFillerInSlot(all, value, slot), expected.Alone);

		// Narrowing the model first has to give the same answers as passing the value to a wide
		// one.
		const CPreciseModel narrow = Model(expected.Grammemes);
		EXPECT_EQ(narrow.HasActiveFormOfSlotRecord(ChildSlot(expected.Slot)), expected.InSome);
		EXPECT_EQ(narrow.HasActiveSlotFor(Instance(expected.Slot)), expected.Alone);
	}

	const std::uint16_t goods = Instance(u"Gift").GetSlot().GetClassIndex();
	EXPECT_TRUE(wide.AcceptsFillerInSlotKind(all, Value({u"Trade"}), goods));
	// A plural may still be Meddle or Rest, which have no goods. Under Trade, above, gift and loan
	// are both of the kind, so they are no rivals when the kind is asked for.
	EXPECT_FALSE(wide.AcceptsFillerInSlotKind(all, Value({u"Plural"}), goods));
	EXPECT_FALSE(wide.HasActiveFormWithSlot(Bits(Rail), Value(), Slot(u"Particle")));
	EXPECT_FALSE(wide.AcceptsFillerInSlot(all, Value(), Slot(u"Subject")));
}

TEST_F(PreciseModelSlots, KeepsFormsWithOrWithoutSlots)
{
	CPreciseModel model = Model();
	// A form has to open all the listed instances: Meddle has a partner but no gift, so it goes.
	EXPECT_TRUE(model.KeepFormsWithInstances(Instances({u"Partner", u"Gift"})));
	EXPECT_EQ(Deals(model), "Give Trade");
	EXPECT_FALSE(model.IsConsistent);
	EXPECT_TRUE(model.RemoveFormsWithInstance(Instance(u"Loan")));
	EXPECT_EQ(Deals(model), "Give");
	// Give is the last deal left and opens a gift, so removing it would leave the level without a
	// form.
	EXPECT_FALSE(model.RemoveFormsWithInstance(Instance(u"Gift")));

	model = Model();
	EXPECT_TRUE(model.KeepFormsWithSlots(Slots({u"Hand"})));
	EXPECT_EQ(Deals(model), "Meddle");
	EXPECT_FALSE(model.KeepFormsWithSlots(Slots({u"Gift"})));
	EXPECT_FALSE(Model().KeepFormsWithSlots(Slots({u"Subject"})));
}

TEST_F(PreciseModelSlots, KeepsFormsThatSlotsCover)
{
	// A form stays if the list covers what it opens, and one slot of a class is enough for the
	// whole class. A gift therefore satisfies Trade without a loan, and a loan satisfies it
	// without a gift. Give opens no loan, so a loan can't stand in for its gift. Rest opens
	// nothing and stays in every case.
	const std::pair<CNames, std::string> cases[] = {{{}, "Rest"},
	                                                {{u"Partner"}, "Rest"},
	                                                {{u"Partner", u"Hand"}, "Meddle Rest"},
	                                                {{u"Partner", u"Gift"}, "Give Rest Trade"},
	                                                {{u"Partner", u"Loan"}, "Rest Trade"}};
	for (const auto& [names, deals] : cases) {
		CPreciseModel byList = Model();
		CPreciseModel bySet = Model();
		CDynamicBitSet set;
		for (const std::uint16_t slot : Slots(names))
			set.Add(slot);
		EXPECT_TRUE(byList.FilterSlotFormsByCondition(Slots(names)) && bySet.FilterSlotFormsBySlotSet(set));
		EXPECT_EQ(Deals(byList), deals);
		EXPECT_EQ(Deals(bySet), deals);
		// No case lists an object, which Direct and Phrasal both need.
		EXPECT_EQ(Values(byList.GrammarValue, u"Bare"), "Bare");
	}

	// No frame of a plural does without an object.
	EXPECT_FALSE(Model({u"Plural"}).FilterSlotFormsByCondition({}));
	CPreciseModel lenient = Model({u"Plural"});
	// Where the strict filter fails, this one keeps a level that would be left without forms:
	// Direct and Phrasal stay, while the level of deals is still narrowed to Rest.
	lenient.PreferFormsCoveredBySlots({});
	EXPECT_EQ(Forms(lenient), "Plain Slang Direct Phrasal Neutral Stressed Rest");

	CPreciseModel proform = Model();
	generic->DerivedKey = 1;
	// With DerivedKey set, Meddle stays although nothing covers its hand. Give and Trade still go,
	// so the goods are wanted as before.
	EXPECT_TRUE(proform.FilterSlotFormsByCondition(Slots({u"Partner"})));
	EXPECT_EQ(Deals(proform), "Meddle Rest");
}

TEST_F(PreciseModelSlots, ChildrenNarrowEveryPart)
{
	// All that could be an object in this sentence is masculine.
	CGrammarValueSet fillers = CGrammarValueSet::CreateUniversal(dictionary, CGrammarValueSet::TValues::Defaults);
	fillers.SelectGrammeme(dictionary.FindGrammemeByName(u"Masculine"));
	graph->GrammarValueBySlotExpression[Slot(u"Object")] = fillers;
	// Chosen are slots with a child, and AlsoFilled may be filled besides. A partner alone fits no
	// deal: Give and Trade want goods, Meddle wants a hand, and Rest has no place for a partner.
	// With a gift also filled, Give and Trade pass. The object is masculine and agrees with its
	// parent, so it removes the feminine book, which leaves Person | Rail. A loan leaves order
	// rule 1, the one rule that has it on the right.
	const struct {
		CNames Grammemes, Chosen, AlsoFilled;
		std::string Deals; // none: impossible
		std::uint32_t Classes = 0, OrderRules = 0;
	} cases[] = {
		{{}, {}, {}, "Rest", AllMeanings, 3},
		{{u"Plural"}, {}, {}, ""},
		{{}, {u"Object"}, {}, "Rest", Person | Rail, 3},
		{{u"Feminine"}, {u"Object"}, {}, ""},
		{{}, {u"Object", u"Particle"}, {}, "Rest", Person, 3},
		{{}, {u"Partner"}, {}, ""},
		{{}, {u"Partner", u"Object"}, {u"Gift"}, "Give Trade", Person | Rail, 3},
		{{}, {u"Partner", u"Loan", u"Object"}, {}, "Trade", Person | Rail, 1},
		{{}, {u"Gift", u"Hand"}, {u"Partner"}, ""},
		// A rule supplies the partner of a feminine word.
		{{u"Feminine"}, {u"Hand"}, {}, "Meddle", Rail | Book, 1},
		{{u"Masculine"}, {u"Hand"}, {}, ""},
	};
	for (const auto& expected : cases) {
		SCOPED_TRACE(&expected - cases);
		CPreciseModel model = Model(expected.Grammemes);
		ASSERT_EQ(model.RestrictBySlots(ChildSlots(expected.Chosen), ChildSlots(expected.AlsoFilled)),
		          !expected.Deals.empty());
		if (expected.Deals.empty())
			continue;
		EXPECT_TRUE(model.IsConsistent);
		EXPECT_EQ(Deals(model), expected.Deals);
		EXPECT_EQ(model.LexicalClasses, Bits(expected.Classes));
		EXPECT_EQ(model.ParadigmVariants, expected.OrderRules);
	}

	// Control may fill slots, but one who gives needs a gift among its children all the same.
	graph->ControlRuleSlots.Add(Slot(u"Gift"));
	CPreciseModel model = Model();
	EXPECT_TRUE(model.RestrictBySlots(ChildSlots({u"Partner", u"Object"}), {}));
	EXPECT_EQ(Deals(model), "Trade");

	// A slot that only some classes have takes their grammemes along, even where no form goes.
	ChildSlot(u"Hand").Classes = Bits(Person);
	// Meddle is already the one deal here, so the filter removes no form, but the classes of the
	// hand must still reach the grammar value.
	model = Model({u"Meddle", u"Bare"});
	EXPECT_TRUE(model.RestrictBySlots(ChildSlots({u"Partner", u"Hand"}), {}));
	EXPECT_EQ(Values(model.GrammarValue, u"Animate"), "Animate");
}

TEST_F(PreciseModelSlots, SlotExpressesRolesDirectlyOrByDiathesis)
{
	// The first case has Rest, which opens no gift, and still finds the ware: a slot's own
	// realization depends on the slot and the class, not on the form. The partner has no such
	// realization and needs a diathesis of a form that the value allows, with its condition met.
	const struct {
		const char16_t* Slot;
		const char16_t* Role;
		CNames Grammemes;
		std::uint32_t Classes, ClassesFound;
	} cases[] = {
		{u"Gift", u"Ware", {u"Rest"}, Person, Person},
		{u"Gift", u"Source", {}, AllMeanings, 0},
		{u"Partner", u"Receiver", {}, Person | Rail, Person | Rail},
		{u"Partner", u"Receiver", {u"Trade"}, AllMeanings, 0},
		{u"Partner", u"Source", {u"Masculine"}, Rail, Rail},
		{u"Partner", u"Source", {u"Feminine"}, Rail, 0},
		{u"Partner", u"Source", {u"Give"}, Rail, 0}, // only in synthesis
		{u"Object", u"Patient", {u"Phrasal"}, AllMeanings, Person},
		{u"Hand", u"Ware", {}, AllMeanings, 0},
	};
	const CPreciseModel model = Model();
	for (const auto& expected : cases) {
		SCOPED_TRACE(&expected - cases);
		const CGrammarValueSet value = Value(expected.Grammemes);
		const CDynamicBitSet classes = Bits(expected.Classes);
		// Starts with all classes, because the method has to empty the set when it finds none.
		CDynamicBitSet found = all;
		EXPECT_EQ(model.CanSlotExpress(Slot(expected.Slot), classes, value, Role(expected.Role)),
		          expected.ClassesFound != 0);
		EXPECT_EQ(model.GetClassesForSemanticSlot(Slot(expected.Slot), classes, value, Role(expected.Role), found),
		          expected.ClassesFound != 0);
		EXPECT_EQ(found, Bits(expected.ClassesFound));
	}
	EXPECT_TRUE(model.CanInstanceExpress(Instance(u"Hand"), all, UndefinedSemanticSlot));
	EXPECT_FALSE(model.CanInstanceExpress(Instance(u"Gift"), all, UndefinedSemanticSlot));
	// This check goes by the active forms and not by the condition of the diathesis. A feminine
	// model can still be Trade, so the source is accepted, although the value Feminine refuses it
	// in the cases above. The singular removes Trade itself.
	EXPECT_TRUE(Model({u"Feminine"}).CanInstanceExpress(Instance(u"Partner"), all, Role(u"Source")));
	EXPECT_FALSE(Model({u"Singular"}).CanInstanceExpress(Instance(u"Partner"), all, Role(u"Source")));

	const auto rolesIn = [&](const CPreciseModel& parent, const char16_t* slot, std::uint32_t classes,
	                         const CGrammarValueSet& value) {
		CArray<const CSemanticSlot*> roles;
		parent.GetFillerRestrictions(Instance(slot), Bits(classes), value, roles);
		// Roles are compared by number, since classes can have separate slot objects for the same
		// role.
		std::set<std::uint16_t> numbers;
		for (const CSemanticSlot* role : roles)
			numbers.insert(role->GetNumber());
		return numbers;
	};
	const auto rolesOf = [&](const char16_t* slot, std::uint32_t classes, const CNames& grammemes) {
		return rolesIn(model, slot, classes, Value(grammemes));
	};
	EXPECT_EQ(rolesOf(u"Partner", Rail, {}), (std::set{Role(u"Receiver"), Role(u"Source")}));
	EXPECT_EQ(rolesOf(u"Partner", Rail, {u"Feminine"}), std::set{Role(u"Receiver")});
	// A model that is feminine itself, asked with its own value, has to agree with a wide model
	// asked with the value Feminine.
	const CPreciseModel narrowed = Model({u"Feminine"});
	EXPECT_EQ(rolesIn(narrowed, u"Partner", Rail, narrowed.GrammarValue), std::set{Role(u"Receiver")});
	EXPECT_EQ(rolesOf(u"Gift", Person, {u"Give"}), std::set{Role(u"Ware")});
	EXPECT_TRUE(rolesOf(u"Gift", Rail, {}).empty());
	EXPECT_TRUE(rolesOf(u"Hand", Person, {}).empty());
}

TEST_F(PreciseModelSlots, DiathesisReplacesDefaultConditionsOfFiller)
{
	CArray<CFillerCondition> conditions;
	const auto text = [&] {
		std::multiset<std::string> texts;
		// A condition without a restriction prints as any, which keeps it apart from an empty
		// list, printed as nothing.
		for (const CFillerCondition& condition : conditions)
			texts.insert(condition.DiathesisRestriction ? Utf8Str(condition.DiathesisRestriction->ToText()) : "any");
		return Sorted(texts);
	};
	// Give says nothing of the ware, so the gift keeps its default genitive, while Trade puts the
	// plural in its place. With the deal open both are possible. Rest opens no gift, so the first
	// method lists nothing, whereas the second falls back to one condition without a restriction.
	const std::pair<CNames, std::string> cases[] = {
		{{u"Give"}, "Genitive"}, {{u"Trade"}, "Plural"}, {{}, "Genitive Plural"}, {{u"Rest"}, ""}};
	for (const auto& [grammemes, expected] : cases) {
		Model(grammemes).GetSlotFillerConditions(Instance(u"Gift"), Role(u"Ware"), conditions);
		EXPECT_EQ(text(), expected);
		Model().GetFillerConditions(Instance(u"Gift"), RoleOfPerson(u"Ware"), all, Value(grammemes), conditions);
		EXPECT_EQ(text(), expected.empty() ? "any" : expected);
	}
	Model().GetFillerConditions(Instance(u"Gift"), nullptr, all, Value(), conditions);
	EXPECT_EQ(text(), "any");
	Model().GetSlotFillerConditions(Instance(u"Hand"), UndefinedSemanticSlot, conditions);
	EXPECT_EQ(text(), "any");
}

TEST_F(PreciseModelSlots, RolesMustGoTogether)
{
	const CPreciseModel model = Model();
	const auto together = [&](const char16_t* partnerRole, const char16_t* slot, const char16_t* role) {
		return model.CanExpressTogether(all, Value(), Instance(u"Partner"), Instance(slot), *RoleOfPerson(partnerRole),
		                                *RoleOfPerson(role));
	};
	// Trade gives the source to the partner and the receiver to the loan. No deal lets both be the
	// receiver, and a partner as receiver with a gift as ware is what Give offers.
	EXPECT_TRUE(together(u"Source", u"Loan", u"Receiver"));
	EXPECT_FALSE(together(u"Receiver", u"Loan", u"Receiver"));
	EXPECT_TRUE(together(u"Receiver", u"Gift", u"Ware"));
	EXPECT_TRUE(together(u"Receiver", u"Object", u"Patient"));

	// A word has one party only.
	EXPECT_TRUE(model.CanFillSlotsTogether(all, Instances({u"Partner", u"Hand", u"Gift", u"Object"})));
	EXPECT_FALSE(model.CanFillSlotsTogether(all, Instances({u"Partner", u"Gift", u"Loan"})));
}

TEST_F(PreciseModelSlots, KeepsFormsWhoseDiathesesTakeFillers)
{
	CPreciseModel model = Model();
	// The two lists run in parallel, and a null role puts no demand on its slot, so the hand
	// doesn't remove Trade. Give goes because its partner is a source in synthesis alone.
	EXPECT_TRUE(model.FilterFormsBySemanticSlots(Instances({u"Gift", u"Hand", u"Partner"}),
	                                             std::vector{RoleOfPerson(u"Ware"), {}, RoleOfPerson(u"Source")}));
	EXPECT_EQ(Deals(model), "Trade");
	// Trade is what is left, and its partner can't be the receiver.
	EXPECT_FALSE(model.FilterFormsBySemanticSlots(Instances({u"Partner"}), std::array{RoleOfPerson(u"Receiver")}));

	const std::array person{Class(0)};
	const std::array book{Class(2)};
	model = Model();
	// The gift expresses the ware by itself and a book is a text, while the hand has no role to
	// check. No form goes, so the model stays consistent.
	EXPECT_TRUE(model.FilterFormsByFiller(Instance(u"Gift"), book) &&
	            model.FilterFormsByFiller(Instance(u"Hand"), book));
	EXPECT_TRUE(model.IsConsistent);
	// A person is a being and so can be a receiver but not a source. Give alone makes the partner
	// a receiver, and the deals that offer the partner no role go too.
	EXPECT_TRUE(model.FilterFormsByFiller(Instance(u"Partner"), person));
	EXPECT_EQ(Deals(model), "Give");
	// The loan is a receiver and wants a being, so a book leaves no form.
	EXPECT_FALSE(Model().FilterFormsByFiller(Instance(u"Loan"), book));
}

} // namespace
