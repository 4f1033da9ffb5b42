// What must hold when a production is done.

#include "semantics/rules/RuleInterpreterState.h"

#include "semantics/structure/LinkEditing.h"

namespace {

// Looks up the slot of one child in the class of its parent. Fail does not return, so the first
// slot that is not allowed ends the checks.
void requireAllowedSlot(const CRuleInterpreterState& state, const CConstituent& parent, const CConstituentChild& entry,
                        CRuleStream::TPosition item)
{
	// A child without a semantic slot asks nothing of its parent, and unchecked nodes are exempt.
	if (entry.SemanticSlot == UndefinedSemanticSlot || LinkEditing::IsAmong(entry.Child, state.UncheckedNodes))
		return;
	// A parent without a class allows no slot at all; testing that first also keeps the null
	// pointer from being dereferenced.
	if (parent.Class == nullptr || FindSemanticSlot(*parent.Class, entry.SemanticSlot) == nullptr)
		state.Fail({.Code = TRuleFailure::SlotNotAllowed,
		            .Constituent = &parent,
		            .Slot = entry.SemanticSlot,
		            .Class = parent.Class,
		            .Item = item});
}

void checkRequirement(const CRuleInterpreterState& state, const CDeferredRequirement& requirement)
{
	const CConstituent& node = *requirement.Node;
	switch (requirement.Kind) {
	case CDeferredRequirement::TKind::ParentAllowsSlot:
		// The root only wraps the tree, and has no slots.
		if (node.Parent != nullptr && node.Parent->Parent != nullptr)
			requireAllowedSlot(state, *node.Parent, node.GetEntryInParent(), requirement.Item);
		break;
	// Here the node is the parent and all its children are checked, while the case above looks up
	// from the node at its own entry.
	case CDeferredRequirement::TKind::ClassAllowsChildSlots:
		for (const CConstituentChild& entry : node.Children)
			requireAllowedSlot(state, node, entry, requirement.Item);
		break;
	case CDeferredRequirement::TKind::SameParent:
		// Pointers are compared, so two nodes that both have no parent pass.
		if (requirement.SecondNode->Parent != node.Parent)
			state.Fail({.Code = TRuleFailure::ConjunctsNotSiblings,
			            .Constituent = &node,
			            .SecondConstituent = requirement.SecondNode,
			            .Item = requirement.Item});
		break;
	}
}

// One entry for each node.
void mergeReplacements(CArray<CPendingAttachment>& merged, std::span<const CPendingAttachment> records)
{
	for (const CPendingAttachment& record : records) {
		auto entry = std::ranges::find(merged, record.Node, &CPendingAttachment::Node);
		// Growing the array may invalidate iterators, so the entry is taken from what insert
		// returns.
		if (entry == merged.end())
			entry = merged.insert(merged.end(), {record.Node, {}});
		// Records n: a, b and n: b, c become the one entry n: a, b, c.
		for (CConstituent* const replacement : record.Replacements)
			AddOnce(entry->Replacements, replacement);
	}
}

} // namespace

void CRuleInterpreterState::CheckDeferredRequirements() const
{
	if (!ModificationsAllowed && HasStructureChanged())
		Fail({.Code = TRuleFailure::ModificationNotAllowed});
	for (const CDeferredRequirement& requirement : DeferredRequirements) {
		// Requirements on a parked node are skipped, whatever their kind.
		if (!IsParked(*requirement.Node))
			checkRequirement(*this, requirement);
	}
}

void CRuleInterpreterState::CheckWithStructureChecker() const
{
	if (StructureChecker == nullptr)
		return;
	// A node may have records in both lists, but the checker gets them as one entry.
	CArray<CPendingAttachment> replacements;
	mergeReplacements(replacements, PendingAttachments);
	mergeReplacements(replacements, ParentCopies);
	if (!StructureChecker->VerifyAfterRule(Structure, replacements))
		Fail({.Code = TRuleFailure::RefusedByChecker, .CheckerItem = StructureChecker->GetFailedItem()});
}
