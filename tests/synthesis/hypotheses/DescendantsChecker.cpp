/*
 * Checks the rules by which a slot or a form demands a calm cat among the descendants or ancestors
 * of a node. The grammar has a slot for each kind of rule, and make builds a tree of cats in which
 * those not listed as calm are angry. Then checkSlot asks whether the filler of a slot meets its
 * rule, and checkPride which forms of pride a cat keeps. An answer can also be "open", when the
 * part of the tree up to the given top doesn't settle it yet.
 */
#include "support/MeaningTree.h"
#include "support/SynthesisGrammar.h"

#include "synthesis/hypotheses/SynthesisDescendantsChecker.h"

namespace {

using TCheckType = CSlotCheckDescendantRule::TCheckType;

// Cats are Calm or Angry and hang on each other. Some slots ask for calm ones, and only the mother of a calm cat may be
// Proud.
class CCatGrammar : public CTinyGrammar {
public:
	CCatGrammar()
	{
		using enum TGrammarCategoryKind;
		IsDraft = true;
		Grammar.AddCategory({u"Mood", UniversalSyntactic, {u"Calm", u"Angry"}, {}, false});
		Grammar.AddCategory({u"Pride", UniversalSyntactic, {u"Humble", u"Proud"}, {}, false});
		Grammar.AddCategory({u"Family", UniversalSyntactic, {u"Big"}, {}, false});
		SurfaceSlots.Add({.Name = u"Kitten"});
		// A path begins with the slot of the filler itself, so cat1 is checked along with the
		// kittens below it. The star also allows none of them.
		addSlot(u"AllCalm", TCheckType::AllChildren, u"AllCalm Kitten*");
		// The part in front makes the rule depend on the parent: an angry cat1 fails under a calm
		// parent and passes under an angry one.
		addSlot(u"AllCalmOfCalm", TCheckType::AllChildren, u"-{Calm} AllCalmOfCalm Kitten*");
		addSlot(u"SomeCalm", TCheckType::ChildExistence, u"SomeCalm Kitten*");
		addSlot(u"SomeSharedCalm", TCheckType::ChildExistence, u"SomeSharedCalm Kitten*", true);
		// This rule looks upwards, and its path names the slots between the node and the ancestor.
		// With none in between, the parent itself counts.
		addSlot(u"BelowCalm", TCheckType::ParentExistence, u"Kitten*");
		// The order of the levels matters: Pride comes second, and ModelLosesFormsWhoseRulesFail
		// addresses it by the index 1.
		SyntParadigms.Add(
			{.Name = u"Cats",
		     .Categories = {u"PartOfSpeech"},
		     .Condition = u"Noun",
		     .UniversalLevels = {
				 SyntParadigms.AddLevel(u"Mood", {{u"Calm"}, {u"Angry"}}),
				 SyntParadigms.AddLevel(
					 u"Pride", {{u"Humble"},
		                        {.Grammeme = u"Proud",
		                         .CheckDescendantRule = addRule(u"Proud", TCheckType::ChildExistence, u"Kitten+")}}),
				 SyntParadigms.AddLevel(u"Family", {{u"Big",
		                                             {{u"Kitten"},
		                                              {u"AllCalm"},
		                                              {u"AllCalmOfCalm"},
		                                              {u"SomeCalm"},
		                                              {u"SomeSharedCalm"},
		                                              {u"BelowCalm"}}}})}});
	}

private:
	DictionaryWriter::CLabel addRule(std::u16string name, TCheckType type, std::u16string path,
	                                 bool tracesLinks = false)
	{
		return ControlRules.AddCheckDescendantRule(std::move(name), {u"Calm", std::move(path), type, tracesLinks});
	}
	void addSlot(std::u16string name, TCheckType type, std::u16string path, bool tracesLinks = false)
	{
		// The name is copied and not moved, because slot and rule both need it.
		SurfaceSlots.Add({.Name = name, .CheckDescendantRule = addRule(name, type, std::move(path), tracesLinks)});
	}
};

class DescendantsChecker : public CSynthesisGrammarTest<CCatGrammar> {
protected:
	using TRules = CSynthesisDescendantsChecker::TRules;

	std::optional<CMeaningTree> tree;

	// All cats are angry but for these.
	void make(std::string_view notation, std::initializer_list<std::string_view> calmCats)
	{
		// Replaces the tree of the last call, so references to its nodes must not be kept.
		tree.emplace(dictionary(), notation);
		tree->Root->ForEachInSubtree([&](CConstituent& cat) {
			const bool isCalm = std::ranges::find(calmCats, tree->NameOf(&cat)) != calmCats.end();
			giveMood(cat, isCalm ? u"Calm" : u"Angry");
		});
	}
	void giveMood(CConstituent& cat, std::u16string_view mood) const
	{
		auto model = makeModel(*cat.Class, lastParadigm());
		// The value is narrowed on a copy and then handed to the model, before the node takes the
		// model over.
		CGrammarValueSet value = model->GrammarValue;
		EXPECT_TRUE(value.SelectGrammeme(grammar.Grammar.Grammeme(mood)) && model->RestrictGrammarValue(value));
		cat.SetModel(model.release());
	}

	// "yes", "no" or "open".
	std::string checkSlot(std::string_view filler, std::string_view top, TRules rules = TRules::All) const
	{
		CConstituent& node = (*tree)[filler];
		CArray<const CSurfaceSlotInstance*> instances;
		// Called only for the instances it collects; whether the slot is mandatory plays no part.
		// The slot must exist in the model of the parent, as the first instance is used below.
		node.Parent->Model->IsSurfaceSlotMandatory(node.GetEntryInParent().SurfaceSlot, instances);
		const CSynthesisDescendantsChecker checker(*tree, (*tree)[top], rules);
		bool isOpen = false;
		const bool isSatisfied = checker.CheckSlotRule(node, instances.at(0), isOpen);
		// An open answer comes before the result, which decides nothing as long as the rest of the
		// tree may still change it.
		return isOpen ? "open" : isSatisfied ? "yes" : "no";
	}
	// The forms that a check leaves of the pride of a cat.
	std::string checkPride(std::string_view name) const
	{
		CConstituent& cat = (*tree)[name];
		bool isOpen = false;
		// The check narrows the grammar value of the cat itself, so the forms can be read from the
		// node afterwards.
		if (!CSynthesisDescendantsChecker(*tree, cat, TRules::All).CheckFormRules(cat, isOpen))
			return "none";
		return Utf8Str(cat.GrammarValue.GetCategoryText(grammar.Grammar.Category(u"Pride")));
	}
};

TEST_F(DescendantsChecker, SlotAsksForDescendantsAndAncestors)
{
	// Rows may leave out the top and the rules. With cat2 as top, the calm cat above it isn't
	// looked at, and the answer is open. Without any calm cat it is open too, as one may still
	// come above; but a SomeCalm slot on the way ends the path, and the answer is a plain "no".
	// ForAncestors lets rules about descendants pass unchecked.
	const struct {
		std::string Tree;
		std::initializer_list<std::string_view> CalmCats;
		std::string Result, Top = "cat";
		TRules Rules = TRules::All;
	} cases[] = {
		{"cat(/AllCalm:cat1(/Kitten:cat2))", {"cat1", "cat2"}, "yes"},
		{"cat(/AllCalm:cat1(/Kitten:cat2))", {"cat1"}, "no"},
		{"cat(/AllCalm:cat1(/SomeCalm:cat2))", {"cat1"}, "yes"}, // the path doesn't lead there
		{"cat(/AllCalm:cat1)", {}, "no"},
		{"cat(/AllCalm:cat1)", {}, "yes", "cat", TRules::ForAncestors},
		{"cat(/AllCalmOfCalm:cat1)", {"cat"}, "no"},
		{"cat(/AllCalmOfCalm:cat1)", {}, "yes"},
		{"cat(/SomeCalm:cat1(/Kitten:cat2, /Kitten:cat3))", {"cat3"}, "yes"},
		{"cat(/SomeCalm:cat1(/Kitten:cat2, /Kitten:cat3))", {"cat"}, "no"},
		{"cat(/Kitten:cat2(/BelowCalm:cat1))", {"cat2"}, "yes"},
		{"cat(/Kitten:cat2(/BelowCalm:cat1))", {"cat"}, "yes"},
		{"cat(/SomeCalm:cat2(/BelowCalm:cat1))", {"cat"}, "no"},
		{"cat(/Kitten:cat2(/BelowCalm:cat1))", {}, "open"},
		{"cat(/Kitten:cat2(/BelowCalm:cat1))", {"cat"}, "open", "cat2"},
		{"cat(/Kitten:cat2(/BelowCalm:cat1))", {}, "open", "cat1", TRules::ForAncestors},
		{"cat(/Kitten:cat1)", {}, "yes"}, // it asks for nothing
	};
	for (const auto& [notation, calmCats, result, top, rules] : cases) {
		make(notation, calmCats);
		EXPECT_EQ(checkSlot("cat1", top, rules), result) << notation;
	}
}

TEST_F(DescendantsChecker, SearchPassesProformsByAndFollowsSharedChildren)
{
	make("cat(/SomeCalm:cat1(/Kitten:cat2))", {"cat2"});
	(*tree)["cat2"].IsSubstitutedProform = true;
	// The only calm cat is a proform, which doesn't count, and cat1 itself is angry.
	EXPECT_EQ(checkSlot("cat1", "cat"), "no");

	const char* const shared = "cat(/SomeSharedCalm:cat1(/Kitten:cat2), /Kitten:cat3(/Kitten:cat4))";
	make(shared, {"cat4"});
	EXPECT_EQ(checkSlot("cat1", "cat"), "no");
	// Now cat2 also leads to the children of cat3, so the search gets from cat1 through cat2 to
	// the calm cat4. The slot's rule traces links, unlike that of SomeCalm.
	tree->Share("cat2", "cat3");
	EXPECT_EQ(checkSlot("cat1", "cat"), "yes");

	// In a circle it ends.
	make(shared, {});
	// Each of the two shares with the other, and no cat is calm, so a search that didn't notice
	// where it had been would go round for ever.
	tree->Share("cat2", "cat3");
	tree->Share("cat3", "cat2");
	EXPECT_EQ(checkSlot("cat1", "cat"), "no");
}

TEST_F(DescendantsChecker, ModelLosesFormsWhoseRulesFail)
{
	make("cat(/Kitten:cat1(/Kitten:cat2))", {"cat2"});
	// The path Kitten+ needs at least one step down. The first cat reaches the calm cat2 in two
	// steps and cat1 in one; cat2 has nothing below it, and its own calm doesn't help, so it loses
	// Proud.
	EXPECT_EQ(checkPride("cat"), "Humble | Proud");
	EXPECT_EQ(checkPride("cat1"), "Humble | Proud");
	EXPECT_EQ(checkPride("cat2"), "Humble");

	// A form that is settled must have what it needs.
	CConstituent& lonely = (*tree)["cat2"];
	// A fresh model brings back the form that the check above took away, so that it can be settled
	// next.
	giveMood(lonely, u"Calm");
	// The last form of the level is Proud, as the grammar lists it after Humble.
	ASSERT_TRUE(lonely.Model->SetLevelForm(1, *lonely.Model->GetAllowedForms(1).back()));
	const CSynthesisModel* const model = lonely.Model;
	EXPECT_EQ(checkPride("cat2"), "none");
	// A failed check leaves the node with the very model it had.
	EXPECT_EQ(lonely.Model, model);
}

} // namespace
