/*
 * Checks that the interpreter state notices changes to a tree and can take them back. The tests
 * write to the state and the tree directly, without running a rule. tryChange gives each change a
 * fresh tree, saves the structure, makes the change, runs the checks that end a rule and keeps
 * their failure code, then restores the tree and compares it with an imprint. Settings that steer
 * those checks are made on the shared interpreter before the call.
 */
#include "support/RuleCases.h"

class RuleChanges : public CRuleTest {
protected:
	using TChange = std::function<void(CRuleInterpreterState&, CRuleTree&)>;
	using enum CDeferredRequirement::TKind;

	CRuleInterpreter interpreter{u"Test"};

	// Makes a change as actions do, checks it and undoes it.
	std::optional<TRuleFailure> tryChange(const TChange& change)
	{
		CFastStackManager<16> heap;
		const CSemanticDictionary& compiled = dictionary();
		const CMemoryManagerSwitcher switcher(&heap);
		// Has a link of each sort that the changes below overwrite by index: x->cat and old=>x,
		// the external x->>, and the conjunction cat+cat2.
		CRuleTree tree(compiled, "Text(Agent:Text2(Content:sleep(Agent:cat(Quality:old), Agent:cat2, x))) | x->cat; "
		                         "old=>x; x->>; cat+cat2");
		const CStructureImprint before(tree);
		std::optional<TRuleFailure> result;
		{
			// The state lives in a block of its own, so the imprint is compared after its
			// destructor has run as well.
			CRuleInterpreterState state(interpreter, CRuleStream({}, compiled), TTransformationRuleKind::Analysis, tree,
			                            nullptr);
			state.SaveStructure();
			// Stands outside the try, so a failure thrown by the change itself isn't taken for a
			// result of the checks.
			change(state, tree);
			try {
				state.CheckDeferredRequirements();
				state.CheckWithStructureChecker();
			} catch (const CInterpreterException& failure) {
				result = failure.Code;
			}
			state.RestoreStructure();
		}
		EXPECT_EQ(CStructureImprint(tree), before);
		return result;
	}

	static CConstituent& changed(CRuleInterpreterState& state, CConstituent& node)
	{
		// Comes before the node is handed out, so a change written on the same line finds the
		// original already remembered.
		state.RememberOriginal(node);
		return node;
	}
};

TEST_F(RuleChanges, AreNoticedAndUndone)
{
	interpreter.ModificationsAllowed = false;
	const TChange modifications[] = {
		[](auto& s, auto& t) {
			changed(s, t["cat"]).SetClass(t["old"].Class);
			changed(s, t["cat"]).SetClass(t["sleep"].Class); // the first original counts
		},
		[](auto& s, auto& t) { changed(s, t["sleep"]).Children[0].SemanticSlot = UndefinedSemanticSlot; },
		[](auto&, auto& t) { t.NonTreeLinks[0].IsImproperLink = true; },
		[](auto&, auto& t) { t.Share("cat2", "cat"); },
		[](auto&, auto& t) { t.ExternalNonTreeLinks[0].Proform = &t["cat"]; },
		[](auto&, auto& t) { t.ConjunctionLinks[0].Conjunct = &t["x"]; },
		[](auto& s, auto& t) {
			// Parking the cat takes along old, which hangs below it: old is removed but not parked
			// itself. Links with either of them are dropped, and x->> stays.
			s.ParkNode(t["cat"]);
			s.DropLinksOfRemoved();
			EXPECT_EQ(t.Describe(), "Text(Agent:Text2(Content:sleep(Agent:cat2, x))) | x->>");
			EXPECT_TRUE(s.IsRemoved(t["old"]) && !s.IsParked(t["old"]) && !s.IsRemoved(t["x"]));
		},
		// A new node takes over the children of another, and nobody remembers those.
		[](auto& s, auto& t) {
			CConstituent& heir = t.NewNode("heir");
			changed(s, t["sleep"]).InsertChildWithoutSurfaceSlot(heir, UndefinedSemanticSlot);
			s.ParkNode(t["cat"]);
			heir.MoveChildHere(t["old"]);
			s.RememberOriginal(heir);
		},
	};
	for (const TChange& change : modifications)
		EXPECT_EQ(tryChange(change), TRuleFailure::ModificationNotAllowed) << &change - modifications;

	// Modifications are still forbidden here, but a grammar value, properties and the proform
	// flags don't count as such. They are undone all the same, as the imprint in tryChange shows.
	EXPECT_EQ(tryChange([&](auto& s, auto& t) {
				  CConstituent& node = changed(s, t["x"]);
				  const CMainHeader& header = dictionary().Header();
				  node.GrammarValue = CGrammarValueSet::Create(
					  *ResolveObjectId<CGrammarCategoryTable>(&header, header.UniversalCategoryTable),
					  CGrammarValueSet::TValues::None);
				  node.NamedProperties.push_back(u"Marked");
				  node.IsSubstitutedProform = node.WasEverSubstitutedAsProform = true;
			  }),
	          std::nullopt);
}

TEST_F(RuleChanges, RequirementsAreCheckedAtTheEnd)
{
	enum class TExcuse { None, Unchecked, Parked };
	constexpr auto NotAllowed = TRuleFailure::SlotNotAllowed;
	const struct {
		CDeferredRequirement::TKind Kind;
		const char* Node;
		const char* Other;
		TExcuse Excuse; // of the other
		std::optional<TRuleFailure> Failure;
	} cases[] = {
		{ParentAllowsSlot, "cat", "cat", TExcuse::None, {}},
		{ParentAllowsSlot, "x", "x", TExcuse::None, {}},         // it has no slot
		{ParentAllowsSlot, "Text2", "Text2", TExcuse::None, {}}, // under the root
		{ParentAllowsSlot, "old", "old", TExcuse::None, NotAllowed},
		{ParentAllowsSlot, "old", "old", TExcuse::Unchecked, {}},
		{ClassAllowsChildSlots, "sleep", "x", TExcuse::None, {}},
		{ClassAllowsChildSlots, "cat", "old", TExcuse::None, NotAllowed},
		{ClassAllowsChildSlots, "cat", "old", TExcuse::Unchecked, {}},
		{ClassAllowsChildSlots, "cat", "cat", TExcuse::Parked, {}},
		{SameParent, "cat", "x", TExcuse::None, {}},
		{SameParent, "cat", "old", TExcuse::None, TRuleFailure::ConjunctsNotSiblings},
	};
	for (const auto& c : cases) {
		const auto change = [&](CRuleInterpreterState& state, CRuleTree& tree) {
			// Made in every case, also where no failure is expected: the slot of old is then no
			// longer allowed, but only a requirement that concerns it reports this.
			changed(state, tree["cat"]).SetClass(tree["sleep"].Class); // which has no qualities
			state.DeferredRequirements.push_back({c.Kind, &tree[c.Node], &tree[c.Other], nullptr});
			if (c.Excuse == TExcuse::Unchecked)
				state.UncheckedNodes.push_back(&tree[c.Other]);
			if (c.Excuse == TExcuse::Parked)
				state.ParkNode(tree[c.Other]);
		};
		EXPECT_EQ(tryChange(change), c.Failure) << &c - cases;
	}
}

TEST_F(RuleChanges, TheCheckerLearnsWhatStandsForEachNode)
{
	struct CRefuser : IStructureChecker {
		std::string Seen;

		bool VerifyAfterRule(const CSemanticStructure& structure, std::span<const CPendingAttachment> all) override
		{
			// The structure is the tree that tryChange made, so the cast is valid and gives access
			// to the names.
			const auto& tree = static_cast<const CRuleTree&>(structure);
			for (const CPendingAttachment& entry : all)
				Seen += tree.NameOf(entry.Node) + ": " + tree.NamesOf(entry.Replacements) + ". ";
			return false;
		}
		const CCollocationItem* GetFailedItem() const override { return nullptr; }
	} checker;
	interpreter.StructureChecker = &checker;
	const auto change = [](CRuleInterpreterState& state, CRuleTree& tree) {
		state.PendingAttachments = {{&tree["cat"], {&tree["old"], &tree["x"]}}};
		// The checker gets both lists as one. The cat was replaced by old and x and split into x
		// and cat2, which makes "old x cat2" with x named once; sleep has only a split and stands
		// for itself.
		state.ParentCopies = {{&tree["sleep"], {&tree["sleep"]}}, {&tree["cat"], {&tree["x"], &tree["cat2"]}}};
	};
	EXPECT_EQ(tryChange(change), TRuleFailure::RefusedByChecker);
	EXPECT_EQ(checker.Seen, "cat: old x cat2. sleep: sleep. ");
}
