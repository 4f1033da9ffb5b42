// A shared child may be the controller by the rule of its slot, and so may its proform in the other conjunct; both must
// then control in the same way. At first the two are independent choices. Here the choice of sharing moves under each
// alternative of the child's control, and keeps only what fits that alternative.
//
// Variants of a link share the lists below them, so what changes there is copied.

#include "syntax/links/LinkSetVariantNode.h"

namespace {

// The first link of a choice tells what it is about; none if its alternatives only hold other choices.
const CBaseNonTreeLink* findFirstLinkOfChoice(const CLinkSetAlternative& choice)
{
	for (const CLinkSetAlternative* cell = &choice; cell != nullptr; cell = cell->Next) {
		if (cell->Node->Link != nullptr)
			return cell->Node->Link;
	}
	return nullptr;
}

// The choice among the links by the rule of the slot that a constituent fills.
int FindSlotControlChoice(const CLinkSetVariantNode& node, const CPreciseConstituent& filler)
{
	for (int i = 0; i < node.Choices.size(); ++i) {
		const CBaseNonTreeLink* const link = findFirstLinkOfChoice(*node.Choices[i]);
		if (link != nullptr &&
		    (link->IsOfType(TNonTreeLinkType::StructControl) || link->IsOfType(TNonTreeLinkType::Movement)) &&
		    link->Model->As<CSlotControlModel>()->RuleSlotFillerIdentity == filler.OriginalConstituent)
			return i;
	}
	return CLinkSetVariantNode::NoChoice;
}

// The link of a node, if it has this controller.
const CPreciseNonTreeLink* findNodeLinkFrom(const CLinkSetVariantNode& node, const CPreciseConstituent& controller)
{
	const CPreciseNonTreeLink* const link = node.Link != nullptr ? node.Link->AsPrecise() : nullptr;
	return link != nullptr && link->Controller == &controller ? link : nullptr;
}

// Either may be missing, but not only one.
bool doControlAlike(const CPreciseNonTreeLink* ofProform, const CPreciseNonTreeLink* ofChild)
{
	if (ofProform == nullptr || ofChild == nullptr)
		return ofProform == ofChild;
	const auto slotOf = [](const CPreciseNonTreeLink* link) {
		return link->ProformSlot != nullptr ? link->ProformSlot->GetSlotNumber() : UndefinedSurfaceSlot;
	};
	return slotOf(ofProform) == slotOf(ofChild) &&
	       ofProform->Model->IsCompatibleWith(*ofChild->Model, CNonTreeLinkModel::TCompatibility::ByRule);
}

// What is left of the node of a shared child when the child controls by this link, or by none. May be nothing.
CLinkSetVariantNode* RestrictToMatchingSlotControl(CLinkSetVariantNode& sharing, const CPreciseNonTreeLink* control)
{
	const CPreciseConstituent& proform = *sharing.Link->Proform;
	const int choice = FindSlotControlChoice(sharing, proform);
	if (choice == CLinkSetVariantNode::NoChoice)
		return control == nullptr ? &sharing : nullptr;

	CAlternativeNodes matching;
	for (CLinkSetVariantNode* const node : GetAlternativeNodes(*sharing.Choices[choice])) {
		if (doControlAlike(findNodeLinkFrom(*node, proform), control))
			matching.push_back(node);
	}
	if (matching.empty())
		return nullptr;
	CLinkSetVariantNode* const restricted = CLinkSetVariantNode::CopyFrom(sharing);
	restricted->Choices[choice] = MakeAlternatives(matching);
	restricted->Normalize();
	return restricted;
}

// An alternative of the child's control with the ways of sharing that fit it. None when none does.
CLinkSetVariantNode* AttachCommonChildChoice(const CLinkSetVariantNode& alternative, const CPreciseConstituent& child,
                                             const CLinkSetAlternative& sharingChoice)
{
	const CPreciseNonTreeLink* const control = findNodeLinkFrom(alternative, child);
	CAlternativeNodes fitting;
	for (CLinkSetVariantNode* const node : GetAlternativeNodes(sharingChoice)) {
		if (auto* const left = node->Link != nullptr ? RestrictToMatchingSlotControl(*node, control) : node)
			fitting.push_back(left);
	}
	if (fitting.empty())
		return nullptr;
	CLinkSetVariantNode* const extended = CLinkSetVariantNode::CopyFrom(alternative);
	if (extended->AddChoice(fitting))
		extended->Normalize();
	return extended;
}

void MergeCommonChildChoices(CLinkSetVariantNode& node)
{
	for (int sharing = node.Choices.size(); sharing-- > 0;) {
		const CBaseNonTreeLink* const link = findFirstLinkOfChoice(*node.Choices[sharing]);
		if (link == nullptr || !link->SharesCommonChild())
			continue;
		const CPreciseConstituent& child = *link->AsPrecise()->Controller;
		const int control = FindSlotControlChoice(node, child);
		if (control == CLinkSetVariantNode::NoChoice)
			continue;

		CAlternativeNodes merged;
		for (const CLinkSetVariantNode* const alternative : GetAlternativeNodes(*node.Choices[control])) {
			if (auto* const extended = AttachCommonChildChoice(*alternative, child, *node.Choices[sharing]))
				merged.push_back(extended);
		}
		if (merged.empty())
			continue;
		node.Choices[control] = MakeAlternatives(merged);
		SortAlternatives(*node.Choices[control]);
		node.Choices.erase(&node.Choices[sharing]);
	}
}

void mergeCommonChildrenUpwards(CLinkSetVariantNode& node, CHashSet<const CLinkSetVariantNode*>& done)
{
	if (node.Choices.empty() || !done.insert(&node).second)
		return;
	for (CLinkSetAlternative* const choice : node.Choices) {
		for (CLinkSetVariantNode* const alternative : GetAlternativeNodes(*choice))
			mergeCommonChildrenUpwards(*alternative, done);
		SortAlternatives(*choice); // some may have lost their best variant
	}
	MergeCommonChildChoices(node);
	node.Normalize();
}

} // namespace

void RunCommonChildPass(CLinkSetVariantNode& root)
{
	CHashSet<const CLinkSetVariantNode*> done;
	mergeCommonChildrenUpwards(root, done);
}
