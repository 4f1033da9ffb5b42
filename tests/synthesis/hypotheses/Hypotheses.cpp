/*
 * Checks what happens to a tree and its links when a hypothesis is cloned, when a parent takes
 * over the work of a child, and when a chain of links is followed. A tree is written as text, with
 * its links after the bar. Clones and merges work on structures of their own, so `tree` serves
 * both as the source of every copy and as the proof that nothing leaked back into it.
 */
#include "synthesis/hypotheses/ChildDiathesisVariant.h"
#include "synthesis/hypotheses/HypothesisTest.h"

using ConstituentHypotheses = CHypothesisTest;

TEST_F(ConstituentHypotheses, CloneHasTreeAndLinksOfItsOwn)
{
	CConstituentHypothesis& root = make("sleep(Agent/Subject:cat(Quality:old), Agent:cat2) | cat2->cat");
	EXPECT_EQ(root.SemanticSlot, nullptr);
	EXPECT_EQ(root.SurfaceSlot, UndefinedSurfaceSlot);

	CConstituent& cat = (*tree)["cat"];
	CConstituentHypothesis& child = of(cat, &root);
	child.StructurallyControlledChildren.push_back({1, nullptr});
	// The new structure holds the parent and the whole subtree of "cat", but not the sibling
	// "cat2". CloneIntoOwnStructure goes further and leaves the dependents of "cat" out as well.
	const CConstituentHypothesis& clone = *child.CloneIntoNewStructure(child.Parent);
	EXPECT_TRUE(clone.OwnsStructure);
	EXPECT_EQ(clone.StructurallyControlledChildren, child.StructurallyControlledChildren);
	// Ownership stays with the clone: a plain copy of it refers to the structure without owning
	// it.
	EXPECT_FALSE(CConstituentHypothesis(clone).OwnsStructure);
	EXPECT_EQ(tree->Text(*clone.Structure->Root), "sleep(Agent/Subject:cat(Quality:old))");
	EXPECT_EQ(clone.Structure->Root, clone.Parent);
	EXPECT_EQ(clone.Structure->NonTreeLinks[0].Controller, clone.Constituent);
	EXPECT_EQ(clone.Constituent->GrammarValue, child.GrammarValue);
	EXPECT_EQ(tree->Text(*child.CloneIntoOwnStructure()->Structure->Root), "sleep(Agent/Subject:cat)");

	// The original is as it was.
	EXPECT_EQ(tree->NonTreeLinks[0].Controller, &cat);
	EXPECT_EQ(tree->Text(), "sleep(Agent/Subject:cat(Quality:old), Agent:cat2)");
}

TEST_F(ConstituentHypotheses, ParentTakesOverWhatChildHasDoneToLinks)
{
	CConstituentHypothesis& root = make(
		"sleep(Agent:cat, Agent:cat2, Agent:cat3) | cat2->cat; cat3->cat; cat3=>cat2; cat->>; cat+cat2; cat2+cat3");
	CConstituentHypothesis& parent = *root.CloneIntoOwnStructure();
	parent.Structure->ConjunctionLinks.pop_back(); // as an earlier child has wanted it

	// The child removes a link, changes one and adds one.
	CConstituentHypothesis& chosen = *of((*tree)["cat"], &root).CloneIntoNewStructure(tree->Root);
	CSemanticStructure::CNonTreeLinks& links = chosen.Structure->NonTreeLinks;
	links.erase(links.begin());
	links[0].IsImproperLink = true;
	links.emplace_back(TNonTreeLinkType::Anaphoric, chosen.Constituent, &(*tree)["cat2"]);
	chosen.Structure->CommonChildLinks[0].Proform = chosen.Constituent;
	chosen.Structure->ExternalNonTreeLinks.clear();

	CSlotVariant place;
	place.SemanticSlot = chosen.GetSemanticSlotNumber();
	place.Instance = &instanceOf("Subject");
	const CChildDiathesisVariant item(place, chosen, 0);
	// The parent gets only what the child changed, not the child's whole list of links. So
	// "cat2+cat3", which the parent has already dropped, does not come back.
	const CConstituentHypothesis& child = *parent.CreateChildHypothesisForItem(item, *tree);
	const std::string merged = "cat3->cat improper; cat->cat2; cat=>cat2; cat+cat2";
	EXPECT_EQ(tree->LinksText(*child.Structure), merged);
	EXPECT_EQ(child.Structure->Root, child.Constituent);
	EXPECT_EQ(child.Structure->NonTreeLinks[0].Controller, child.Constituent);
	EXPECT_EQ(child.SurfaceSlotRef, place.Instance);

	CConstituentHypothesis& finished = *child.CloneIntoNewStructure(child.Parent);
	finished.Quality = finished.ChildrenQuality = {};
	finished.AddQuality(&CHypothesisQuality::Slot, CQuality(-5));
	finished.AddQuality(&CHypothesisQuality::DiathesisChoice, CQuality(-20));
	// All three parts count for the parent's ChildrenQuality: -5 - 20 - 100 = -125.
	// ChildrenOwnQuality takes the slot's -5 alone.
	finished.ChildrenQuality = CQuality(-100);
	finished.PendingDescendantSlots.push_back({7, place.Instance});
	parent.AttachChild(finished);
	// Links are passed on in a step of their own after the node is attached, and their ends must
	// then be nodes of the parent's tree.
	finished.Structure->CopyLinksTo(*parent.Structure);
	EXPECT_EQ(tree->Text(*parent.Constituent), "sleep(Agent/Subject:cat)");
	EXPECT_EQ(tree->LinksText(*parent.Structure), merged);
	EXPECT_EQ(parent.Structure->NonTreeLinks[0].Controller, &parent.Constituent->GetChild(0));
	EXPECT_EQ(parent.PendingDescendantSlots, finished.PendingDescendantSlots);
	EXPECT_EQ(parent.ChildrenQuality, CQuality(-125));
	EXPECT_EQ(parent.ChildrenOwnQuality, CQuality(-5));

	// Each link that is left has "cat2" or "cat3" at one end, so none survives.
	parent.RemoveLinksOfDroppedNodes(*tree->Root); // but for "cat" all children are gone
	EXPECT_EQ(tree->LinksText(*parent.Structure), "");
}

TEST_F(ConstituentHypotheses, ChainsOfLinksAreFollowedToTheirEnd)
{
	// From "cat3" the way leads over the shared child to "cat2" and on to "cat". The improper link
	// of "cat4" is not followed, and an elliptic one is no link to arrive by.
	make("sleep(Agent:cat, Agent:cat2, Agent:cat3, Agent:cat4) | cat2->cat; cat3=>cat2; cat4->cat3 improper");
	const CConstituentHypothesis& root = of(*tree->Root, nullptr);
	const auto reaches = [&](std::string_view node) { return root.ChainReachesLinkedNode((*tree)[node]); };
	EXPECT_FALSE(reaches("cat"));
	EXPECT_TRUE(reaches("cat2"));
	EXPECT_TRUE(reaches("cat3"));
	EXPECT_FALSE(reaches("cat4"));
	tree->NonTreeLinks[0].Type = TNonTreeLinkType::Elliptic;
	EXPECT_FALSE(reaches("cat3"));
	// Closes a loop between the two nodes, which has to end in an exception instead of running on
	// forever.
	tree->Share("cat2", "cat3");
	EXPECT_THROW(reaches("cat3"), CInternalException);
}
