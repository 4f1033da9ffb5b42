/*
 * Checks how forms are chosen for a whole tree at once. The first fixture builds performers and
 * their epithets, runs the selector step by step and compares the grammemes, forms and articles
 * that each node ends with. The second runs the step for forms alone on a grammar of costs, where
 * each expected text follows from comparing what the linked nodes would lose. In both, models are
 * attached to the nodes before the selector runs, and the results are read back from them.
 */
#include "PerformerModel.h"
#include "support/MeaningTree.h"
#include "support/SynthesisGrammar.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "synthesis/models/BestFormSelector.h"

namespace {

// Performers in a row, each the epithet of the one before. They agree in number and, as a rule, in gender.
class BestForms : public CPerformerModelTest {
protected:
	std::optional<CMeaningTree> tree;

	void makeRow(const std::vector<CNames>& wanted)
	{
		tree.emplace(dictionary(), "performer");
		tree->Root->SetModel(makePerformer(wanted.front()).release());
		CConstituent* last = tree->Root;
		for (const CNames& grammemes : wanted | std::views::drop(1))
			last = &addEpithet(*last, grammemes);
	}
	CConstituent& addEpithet(CConstituent& parent, const CNames& wanted)
	{
		// The restriction to the epithet slot rules out Alone for the parent: in the expected rows
		// a node with a child is Praised.
		EXPECT_TRUE(parent.Model->RestrictToSlotInstance(epithet()));
		parent.SetModel(parent.Model);
		CConstituent& child = tree->NewNode("performer" + std::to_string(++epithetCount));
		child.SetModel(makePerformer(wanted).release());
		parent.InsertChild(child, grammar.SemanticSlots.Slot(u"Quality"), &epithet(), CConstituentChild::NoInvariant,
		                   nullptr);
		return child;
	}
	bool run(std::initializer_list<TModelStep> steps)
	{
		bool isSuccess = true;
		// A failure doesn't stop the loop: the later steps still run, so even a contradictory tree
		// ends with forms to compare.
		for (const TModelStep step : steps)
			isSuccess &= CBestFormSelector(*tree, step, CBestFormSelector::TRoot::Top).Run();
		return isSuccess;
	}
	// "Singular Masculine: Bound, Calm, Indefinite, Praised; …"
	std::string textOfRow() const
	{
		std::string text;
		tree->Root->ForEachInSubtree([&](const CConstituent& node) {
			const CSynthesisModel& model = *node.Model;
			EXPECT_FALSE(node.GrammarValue.HasEmptyCategory());
			text += (text.empty() ? "" : "; ") + valuesOf(model, u"Number") + " " + valuesOf(model, u"Gender") + ": " +
			        formsOf(model);
		});
		return text;
	}

private:
	int epithetCount = 0;

	CModelHolder makePerformer(const CNames& wanted) const
	{
		CModelHolder model = make();
		EXPECT_TRUE(model->RestrictGrammarValue(value(wanted)));
		return model;
	}
};

constexpr auto AllSteps = {TModelStep::GrammaticalSlots, TModelStep::Lexeme, TModelStep::Forms};

TEST_F(BestForms, WholeTreeSettlesOnWordsAndFormsThatAgree)
{
	// In the third case the last node alone asks for singular feminine, and the demand travels up
	// two links to the root. In the fourth the genders differ, which the rare variant of the
	// agreement permits, while the plural is still shared. In the singular row Bound holds through
	// the genitive, as its condition is Plural or Genitive.
	const struct {
		std::vector<CNames> Wanted;
		std::string Row;
	} cases[] = {
		{{{u"Masculine"}}, "Plural Masculine: Bound, Calm, Bare, Alone"},
		{{{u"Masculine"}, {}},
	     "Plural Masculine: Bound, Calm, Bare, Praised; Plural Masculine: Bound, Calm, Bare, Alone"},
		{{{}, {}, {u"Singular", u"Feminine"}},
	     "Singular Feminine: Bound, Calm, Indefinite, Praised; Singular Feminine: Bound, Calm, Indefinite, Praised; "
	     "Singular Feminine: Bound, Calm, Indefinite, Alone"},
		// Rare, but possible.
		{{{u"Masculine"}, {u"Feminine"}},
	     "Plural Masculine: Bound, Calm, Bare, Praised; Plural Feminine: Bound, Calm, Bare, Alone"},
	};
	for (const auto& [wanted, row] : cases) {
		makeRow(wanted);
		EXPECT_TRUE(run(AllSteps));
		EXPECT_EQ(textOfRow(), row);
	}
}

TEST_F(BestForms, ParentAgreesWithMostOfItsChildren)
{
	// The children stand two to one. Each gender is the majority once, so a fixed preference for
	// either would fail a round.
	for (const std::u16string_view common : {u"Masculine", u"Feminine"}) {
		makeRow({{}});
		for (const std::u16string_view gender : {u"Masculine", u"Feminine"}) {
			addEpithet(*tree->Root, {gender});
		}
		addEpithet(*tree->Root, {common});
		EXPECT_TRUE(run(AllSteps));
		EXPECT_EQ(valuesOf(*tree->Root->Model, u"Gender"), Utf8Str(common));
	}
}

TEST_F(BestForms, ContradictionEndsInAChoiceOfEachForItself)
{
	// The genders agree, but number has no rare variant to fall back on, so run answers false. The
	// articles then follow each node's own number: Indefinite for the parent, Bare for the child.
	makeRow({{u"Singular", u"Masculine"}, {u"Plural", u"Masculine"}});
	EXPECT_FALSE(run(AllSteps));
	EXPECT_EQ(textOfRow(),
	          "Singular Masculine: Bound, Calm, Indefinite, Praised; Plural Masculine: Bound, Calm, Bare, Alone");
}

// --- Who should choose first. Nodes are Warm or Cold and Wet or Dry, and each kind of node pays for what it dislikes.
// Cold nodes of the kind "Steady" are Dry and warm ones Wet.

class CWeatherGrammar : public CTinyGrammar {
public:
	CWeatherGrammar()
	{
		using enum TGrammarCategoryKind;
		IsDraft = true;
		Grammar.AddCategory({u"Heat", UniversalSyntactic, {u"Warm", u"Cold"}, {}, false});
		Grammar.AddCategory({u"Rain", UniversalSyntactic, {u"Wet", u"Dry"}, {}, false});
		Grammar.AddCategory({u"Climate", UniversalSyntactic, {u"Tropical", u"Polar"}, {}, false});
		Grammar.AddCategory({u"Places", UniversalSyntactic, {u"Open"}, {}, false});
		for (const std::u16string_view category : {u"Heat", u"Rain"}) {
			const std::u16string name(category);
			const DictionaryWriter::CLabel same = AgreementRules.Add(name, {{{.Categories = {category}}}});
			SurfaceSlots.Add({.Name = u"Same" + name, .AgreementRule = same});
			ConjunctionRules.Add({.Name = u"Same" + name, .HeadAgreementRule = same});
		}
		// No node is built with this paradigm. Its one form opens both slots for hang, and their
		// order must match the constants SameHeat = 0 and SameRain = 1.
		addParadigm(u"Slots", {SyntParadigms.AddLevel(u"Places", {{u"Open", {{u"SameHeat"}, {u"SameRain"}}}})});
		// Qualities are costs here, given for warm and then cold, or for wet and then dry. Hot
		// loses 100000 by being cold, while Warmish loses only 500.
		addParadigm(u"Warmish", {heat(0, -500)});
		addParadigm(u"Hot", {heat(0, -100000)});
		addParadigm(u"Cool", {heat(-1000, 0)});
		addParadigm(u"Parched", {rain(-10000, 0)});
		addParadigm(u"Damp", {heat(0, 0), rain(0, -100)});
		// Heat and rain cost nothing here, but Climate admits only warm with wet or cold with dry.
		// A Steady node thus turns a demand on its heat into one on its rain, and the reverse.
		addParadigm(u"Steady",
		            {heat(0, 0), rain(0, 0),
		             SyntParadigms.AddLevel(u"Climate", {{.Grammeme = u"Tropical", .Condition = u"Warm, Wet"},
		                                                 {.Grammeme = u"Polar", .Condition = u"Cold, Dry"}})});
	}

private:
	DictionaryWriter::CParadigmLevel heat(std::int32_t warm, std::int32_t cold)
	{
		return SyntParadigms.AddLevel(u"Heat",
		                              {{.Grammeme = u"Warm", .Quality = warm}, {.Grammeme = u"Cold", .Quality = cold}});
	}
	DictionaryWriter::CParadigmLevel rain(std::int32_t wet, std::int32_t dry)
	{
		return SyntParadigms.AddLevel(u"Rain",
		                              {{.Grammeme = u"Wet", .Quality = wet}, {.Grammeme = u"Dry", .Quality = dry}});
	}
	void addParadigm(std::u16string name, std::vector<DictionaryWriter::CParadigmLevel> levels)
	{
		SyntParadigms.Add({.Name = std::move(name),
		                   .Categories = {u"PartOfSpeech"},
		                   .Condition = u"Noun",
		                   .UniversalLevels = std::move(levels)});
	}
};

class OrderOfChoice : public CSynthesisGrammarTest<CWeatherGrammar> {
protected:
	CConstituent& makeNode(std::u16string_view paradigmName) const
	{
		const CSemanticClass& cat = *dictionary().GetClass(
			std::ranges::find(grammar.Classes.All(), std::u16string_view(u"cat"), &CTinyGrammar::CClass::Name)->Number);
		CConstituent& node = *CConstituent::ConstructWithClass(&cat);
		node.SetModel(makeModel(cat, paradigm(paradigmName)).release());
		return node;
	}
	CConstituent& hang(CConstituent& parent, int slot, std::u16string_view paradigmName) const
	{
		CConstituent& child = makeNode(paradigmName);
		parent.InsertChild(child, UndefinedSemanticSlot,
		                   (*(*paradigm(u"Slots").GetUniversalLevels()[0])[0]).GetSurfaceSlots()[slot],
		                   CConstituentChild::NoInvariant, nullptr);
		return child;
	}
	static constexpr int SameHeat = 0, SameRain = 1;

	std::string weatherAfterChoice(CConstituent& root,
	                               std::vector<CSemanticStructureConjunctionLink> conjunctions = {}) const
	{
		CSemanticStructure structure;
		structure.Root = &root;
		structure.ConjunctionLinks.assign(conjunctions.begin(), conjunctions.end());
		EXPECT_TRUE(CBestFormSelector(structure, TModelStep::Forms, CBestFormSelector::TRoot::Top).Run());
		std::string text;
		root.ForEachInSubtree([&](const CConstituent& node) {
			text += text.empty() ? "" : ", ";
			// The forms of one node are run together, so ColdDryPolar is a single node with three
			// levels. A level without a chosen form shows as a question mark.
			for (const CSyntForm* const form : node.Model->ChosenForms)
				text += form == nullptr ? "?" : Utf8Str(CGrammeme::Get(form, form->GetGrammeme()).GetName());
		});
		return text;
	}

private:
	const CSyntParadigm& paradigm(std::u16string_view name) const
	{
		for (const CSyntParadigm* const paradigm : dictionary().SyntParadigms()) {
			if (GetDebugInfoOf(paradigm).Name() == name)
				return *paradigm;
		}
		GenerateInternalError("no such paradigm");
	}
};

TEST_F(OrderOfChoice, ChildrenFirstWhereTheyHaveMoreToLose)
{
	// Parched would lose 10000 by being wet, so it is dry. Steady must then be cold, and the root
	// follows at a loss of 500.
	CConstituent& root = makeNode(u"Warmish");
	hang(hang(root, SameHeat, u"Steady"), SameRain, u"Parched");
	EXPECT_EQ(weatherAfterChoice(root), "Cold, ColdDryPolar, Dry");
}

TEST_F(OrderOfChoice, ParentFirstWhereItHasMoreToLose)
{
	// Cold would cost this root 100000, more than the 10000 that Parched loses by being wet, so
	// Steady is warm and wet.
	CConstituent& root = makeNode(u"Hot");
	hang(hang(root, SameHeat, u"Steady"), SameRain, u"Parched");
	EXPECT_EQ(weatherAfterChoice(root), "Warm, WarmWetTropical, Wet");
}

TEST_F(OrderOfChoice, EachSubtreeMayHaveAnOrderOfItsOwn)
{
	// Heat is settled by the root, whose 100000 outweighs the 1000 that Cool loses by being warm.
	// Rain is settled lower down by the child: Damp loses 100 by being dry, but Parched would lose
	// 10000 by being wet.
	CConstituent& root = makeNode(u"Hot");
	hang(hang(root, SameHeat, u"Damp"), SameRain, u"Parched");
	hang(root, SameHeat, u"Cool");
	EXPECT_EQ(weatherAfterChoice(root), "Warm, WarmDry, Dry, Warm");
}

// Two nodes would rather be cold, but the third one, which can't, must be like the second.
TEST_F(OrderOfChoice, BestChoiceWithWhichAllLinksAgreeWins)
{
	const auto choose = [&](CConjunctionLinkModel* conjunction) {
		CConstituent& root = makeNode(u"Warmish");
		CConstituent& cool = hang(root, SameHeat, u"Cool");
		// Hot has no Rain level, and this slot compares rain, so the conjunction alone can tie its
		// heat to that of cool.
		CConstituent& hot = hang(root, SameRain, u"Hot");
		return weatherAfterChoice(root, {{.Head = &cool, .Conjunct = &hot, .Model = conjunction}});
	};
	// Without a link model the root and cool settle on cold, which costs 500 against 1000 for
	// warm. With SameHeat cold would cost hot another 100000, so all three are warm for 1000.
	EXPECT_EQ(choose(nullptr), "Cold, Cold, Warm");
	EXPECT_EQ(choose(new CConjunctionLinkModel(CMainHeader::FindObject<CConjunctionRule>(
				  &dictionary().Header(), &CMainHeader::ConjunctionRules, grammar.ConjunctionRules.Rule(u"SameHeat")))),
	          "Warm, Warm, Warm");
}

} // namespace
