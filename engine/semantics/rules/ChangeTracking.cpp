// Removing nodes, and undoing what a production has done.

#include "semantics/rules/RuleInterpreterState.h"

#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/LinkEditing.h"

namespace {

bool isSameExternalLink(const CSemanticStructureExternalNonTreeLink& first,
                        const CSemanticStructureExternalNonTreeLink& second)
{
	if (first.Proform->ID != second.Proform->ID || first.Controller != second.Controller || first.Type != second.Type)
		return false;
	// If either model is missing, the links are the same only if both are.
	if (first.Model == nullptr || second.Model == nullptr)
		return first.Model == second.Model;
	return first.Model->IsEqual(*second.Model);
}

bool isSameConjunctionLink(const CSemanticStructureConjunctionLink& first,
                           const CSemanticStructureConjunctionLink& second)
{
	if (first.Head->ID != second.Head->ID || first.Conjunct->ID != second.Conjunct->ID)
		return false;
	if (first.Model == nullptr || second.Model == nullptr)
		return first.Model == second.Model;
	return first.Model->Rule == second.Model->Rule && first.Model->LeftBracketPos == second.Model->LeftBracketPos;
}

// The surface slot invariant is left out, so an action that sets nothing else doesn't count as a
// change of structure.
bool isSameChildEntry(const CConstituentChild& first, const CConstituentChild& second)
{
	return first.Child == second.Child && first.SemanticSlot == second.SemanticSlot &&
	       first.SurfaceSlot == second.SurfaceSlot && first.SurfaceSlotRef == second.SurfaceSlotRef &&
	       first.SourceSurfaceSlot == second.SourceSurfaceSlot;
}

std::int32_t classNumberOfNode(const CConstituent& node)
{
	return node.Class != nullptr ? node.Class->GetNumber() : UndefinedClass;
}

// Sets the parent pointers anew from the lists of children, which are taken as the truth.
void claimChildren(CConstituent& parent)
{
	for (const CConstituentChild& entry : parent.Children)
		entry.Child->Parent = &parent;
}

} // namespace

// Removing.

CConstituent& CRuleInterpreterState::GetRemovedHolder()
{
	if (holderNode == nullptr)
		holderNode.reset(CConstituent::ConstructWithClass(nullptr));
	return *holderNode;
}

// Moves the node under the holder, to the end of its children; a node that is already parked is
// taken out and added again. The entry is returned so that the caller can complete it, but the
// reference holds only until the holder's children change again.
CConstituentChild& CRuleInterpreterState::ParkNode(CConstituent& node)
{
	CConstituent& holder = GetRemovedHolder();
	std::uint16_t semanticSlot = UndefinedSemanticSlot;
	// Must come before the node is taken out: a node not yet saved is accepted only while it is in
	// the tree or parked.
	RememberOriginal(node);
	if (node.Parent != nullptr) {
		RememberOriginal(*node.Parent);
		semanticSlot = node.GetEntryInParent().SemanticSlot;
		LinkEditing::TakeFromParent(node);
	}
	holder.InsertChildWithoutSurfaceSlot(node, semanticSlot);
	return holder.Children.back();
}

void CRuleInterpreterState::DropLinksOfRemoved()
{
	if (holderNode == nullptr)
		return;
	CSemanticStructureTransformer transformer(Structure);
	// Only links are dropped here; the nodes stay parked until detachRemoved lets them go.
	for (const CConstituentChild& entry : std::views::reverse(holderNode->Children))
		transformer.RemoveLinksOfSubtree(*entry.Child);
}

// They live on: callers and checkers may still point at them.
void CRuleInterpreterState::detachRemoved()
{
	if (holderNode == nullptr)
		return;
	for (const CConstituentChild& entry : holderNode->Children)
		entry.Child->Parent = nullptr;
	holderNode->Children.clear();
}

// Undoing.

void CRuleInterpreterState::SaveStructure()
{
	// Copies the root and the links only. Nodes are saved one by one, when RememberOriginal is
	// first called for them.
	savedStructure = {Structure.Root, Structure.NonTreeLinks, Structure.CommonChildLinks,
	                  Structure.ExternalNonTreeLinks, Structure.ConjunctionLinks};
}

void CRuleInterpreterState::RememberOriginal(CConstituent& node)
{
	// The first snapshot wins, so each node is saved as it was before its first change. This works
	// only if every action calls here before it edits. The holder is never saved, as it isn't part
	// of the structure.
	if (&node == holderNode.get() || savedConstituents.contains(&node))
		return;
	if (!isOwnNode(node))
		Fail({.Code = TRuleFailure::ModificationNotAllowed, .Constituent = &node});
	savedConstituents.Add(&node, CSavedConstituent(node));
}

bool CRuleInterpreterState::isOwnNode(const CConstituent& node) const { return IsInTree(node) || IsRemoved(node); }

bool CRuleInterpreterState::HasStructureChanged() const
{
	Verify(savedStructure.has_value(), "no production has begun");
	// Looking at the saved nodes is enough, because a node is saved before it is changed. Only the
	// class and the child entries count: a production that altered just grammemes or semantemes
	// has not changed the structure.
	const auto isUnchanged = [](const auto& entry) {
		const auto& [node, saved] = entry;
		return classNumberOfNode(*node) == classNumberOfNode(saved.Node) &&
		       std::ranges::equal(node->Children, saved.Children, isSameChildEntry);
	};
	// Links are compared in order, so the same links in another sequence count as a change.
	return Structure.NonTreeLinks != savedStructure->NonTreeLinks ||
	       Structure.CommonChildLinks != savedStructure->CommonChildLinks ||
	       !std::ranges::equal(Structure.ExternalNonTreeLinks, savedStructure->ExternalNonTreeLinks,
	                           isSameExternalLink) ||
	       !std::ranges::equal(Structure.ConjunctionLinks, savedStructure->ConjunctionLinks, isSameConjunctionLink) ||
	       !std::ranges::all_of(savedConstituents, isUnchanged);
}

void CRuleInterpreterState::RestoreStructure()
{
	Verify(savedStructure.has_value(), "no production has begun");
	// Comes first because it clears the parent of every parked node. Done at the end, it would
	// wipe out parents that have just been restored.
	detachRemoved();
	// The root is only checked, not put back, so no action may replace it.
	Verify(Structure.Root == savedStructure->Root, "a production has changed the root");
	Structure.NonTreeLinks = savedStructure->NonTreeLinks;
	Structure.CommonChildLinks = savedStructure->CommonChildLinks;
	Structure.ExternalNonTreeLinks = savedStructure->ExternalNonTreeLinks;
	Structure.ConjunctionLinks = savedStructure->ConjunctionLinks;
	for (auto& [node, saved] : savedConstituents)
		std::move(saved).RestoreTo(*node);
	// The snapshots were moved from in the loop and can't be used a second time.
	savedConstituents.clear();
	// Where all children of a node were handed to another, only the two parents are remembered.
	Structure.Root->ForEachInSubtree(claimChildren);
}
