// The links of a node that was replaced or removed pass to those that stand for it now.

#include "semantics/rules/Finishing.h"

using namespace Finishing;

namespace {

// The ancestor must be the node itself, which gives 0, or lie above it; otherwise the walk would
// run past the root.
int countStepsUp(const CConstituent* node, const CConstituent* ancestor)
{
	int steps = 0;
	for (; node != ancestor; node = node->Parent)
		++steps;
	return steps;
}

// None if its ends belong to different trees.
std::optional<CNonTreeLinkShape> measureLinkShape(const CLink& link)
{
	const CConstituent* const ancestor = link.Controller->FindCommonAncestor(*link.Proform);
	if (ancestor == nullptr)
		return {};
	// The shape tells whether a link has kept its form after nodes have moved. With the controller
	// directly below the common ancestor and the proform two levels below, it is the ID with 1 and
	// 2.
	return CNonTreeLinkShape{link.ID, countStepsUp(link.Controller, ancestor), countStepsUp(link.Proform, ancestor)};
}

// Proforms of a whole coordination.

// The link from the proform that the actions have put in the place of a node to that node; may be missing.
CLink* findLinkFromReplacement(CRuleInterpreterState& state, const CConstituent* node)
{
	const CPendingAttachment* const record = FindReplacements(state, node);
	if (record == nullptr)
		return nullptr;
	for (CLink& link : state.Structure.NonTreeLinks) {
		// Only the first replacement counts. The first link that fits decides: if the actions
		// didn't add it, there is no result.
		if (link.Proform == record->Replacements.front() && link.Controller == node && link.IsClassReplicating)
			return IsAddedByActions(state, link) ? &link : nullptr;
	}
	return nullptr;
}

// Empty unless the node is a conjunct, and all conjuncts and all their proforms are siblings.
CArray<CLink*> collectConjunctProformLinks(CRuleInterpreterState& state, const CConstituent& node)
{
	CArray<int> chain;
	state.GetConjunctionChainOfConstituent(node, chain);
	if (chain.empty())
		return {};
	const CSemanticStructure::CConjunctionLinks& conjunctions = state.Structure.ConjunctionLinks;
	// A chain of n conjunction links joins n + 1 nodes: the head of the first link, then the
	// conjunct of each. The group points into NonTreeLinks, so that list must not grow or shrink
	// while the group is in use.
	CArray<CLink*> group = {findLinkFromReplacement(state, conjunctions[chain.front()].Head)};
	for (const int index : chain)
		group.push_back(findLinkFromReplacement(state, conjunctions[index].Conjunct));
	// One missing link or one node under another parent rejects the whole group. The first entry
	// is tested for null before its proform and controller are compared with.
	for (const CLink* const link : group) {
		if (link == nullptr || link->Proform->Parent != group.front()->Proform->Parent ||
		    link->Controller->Parent != group.front()->Controller->Parent)
			return {};
	}
	return group;
}

void mergeProformInto(CRuleInterpreterState& state, CLink& link, CConstituent& kept)
{
	state.ParkNode(*link.Proform);
	// The record among the added links is a separate object and has to change in step with the
	// link. It is looked up by the old proform, before the loop overwrites that.
	for (CLink* const changed : {FindLinkBetween(state.AddedNonTreeLinks, link.Proform, link.Controller), &link}) {
		changed->Proform = &kept;
		changed->IsImproperLink = true;
	}
}

// Non-tree links.

bool areMovedConjuncts(const CRuleInterpreterState& state, const CConstituent* first, const CConstituent* second)
{
	// Only direct neighbours in a chain count, in either order.
	const auto joinsThem = [&](const CConjunctionLink& link) {
		return (link.Head == first && link.Conjunct == second) || (link.Head == second && link.Conjunct == first);
	};
	return IsAmong(first, state.MovedNodes) && IsAmong(second, state.MovedNodes) &&
	       std::ranges::any_of(state.Structure.ConjunctionLinks, joinsThem);
}

// A controller that is still in the tree keeps the links that have gone along with it.
bool shouldLeaveController(const CRuleInterpreterState& state, const CLink& link)
{
	// The order of the tests matters: a removed controller gives up its link even where a later
	// test would keep it.
	const CConstituent& controller = *link.Controller;
	if (state.IsRemoved(controller))
		return true;
	if (controller.IsAncestorOrSelfOf(*link.Proform) ||
	    (link.IsClassReplicating && link.Type == TNonTreeLinkType::Elliptic) ||
	    areMovedConjuncts(state, &controller, FindBranch(controller.Parent, link.Proform)))
		return false;
	// A shape that was recorded before means that both ends still lie as they did, so the link has
	// gone along. If 1 and 2 steps were recorded for the ID and there are now 2 and 2, it leaves.
	// So does a link whose ends have come into different trees.
	const std::optional<CNonTreeLinkShape> shape = measureLinkShape(link);
	return !shape || std::ranges::count(state.LinkShapes, *shape) == 0;
}

bool shouldLeaveProform(const CRuleInterpreterState& state, const CLink& link)
{
	// A proform still in the tree keeps the source of its class; other links go to whatever takes
	// its place.
	return !link.IsClassReplicating || state.IsRemoved(*link.Proform);
}

// A rule can't keep control on a node that it replaces: that belongs to the place.
bool staysOnRequest(const CLink& link)
{
	return link.IsClassReplicating && link.Type != TNonTreeLinkType::StructControl &&
	       link.Type != TNonTreeLinkType::StructControlForEllipsis;
}

bool isAmongOrCopyOf(const CRuleInterpreterState& state, const CConstituent* node, CNodeSpan nodes)
{
	// Both sides are traced back to their masters, so two copies of one node count as the same,
	// and so do a copy and its master.
	const auto masterOf = [&](const CConstituent* one) {
		CConstituent* const* const master = state.CopyMasters.Find(one);
		return master != nullptr ? *master : one;
	};
	return std::ranges::count(nodes, masterOf(node), masterOf) != 0;
}

// The first replacement takes over the link itself and the others get copies of it, so there must
// be at least one replacement.
void handEndToReplacements(CLinks& links, int index, TLinkEnd end, CNodeSpan replacements)
{
	links[index].*end = replacements.front();
	InsertLinkCopies(links, index, end, replacements.subspan(1));
}

void moveNonTreeLinkEnds(CRuleInterpreterState& state, const CPendingAttachment& record, TLinkEnd end,
                         TLinkEnd otherEnd, bool (*shouldLeave)(const CRuleInterpreterState&, const CLink&))
{
	const bool isLeftAlone = IsAmong(record.Node, state.LeaveNonTreeLinksNodes);
	CLinks& links = state.Structure.NonTreeLinks;
	// Runs backwards because handing on may insert copies, which would shift the links still to be
	// visited. The reference to the link may be stale after that and is not used again.
	for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
		const CLink& link = links[i];
		if (link.*end != record.Node || IsAddedByActions(state, link) || (isLeftAlone && staysOnRequest(link)))
			continue;
		// Without the second test a link between a node and its own replacement would end up with
		// both ends on one node.
		if (shouldLeave(state, link) && !isAmongOrCopyOf(state, link.*otherEnd, record.Replacements))
			handEndToReplacements(links, i, end, record.Replacements);
	}
}

void moveExternalLinks(CRuleInterpreterState& state, const CPendingAttachment& record)
{
	if (!state.IsRemoved(*record.Node) || IsAmong(record.Node, state.LeaveNonTreeLinksNodes))
		return;
	// An external link is not multiplied: it goes to the first replacement alone.
	for (CSemanticStructureExternalNonTreeLink& link : state.Structure.ExternalNonTreeLinks) {
		if (link.Proform == record.Node)
			link.Proform = record.Replacements.front();
	}
}

// Common children.

bool isSharedInItsPlace(const CRuleInterpreterState& state, const CConstituent& node, const CConstituent& replacement)
{
	// A replacement with common-child links of its own keeps just those. If the node is still in
	// the tree, its replacement must stand above it or be it, and the node must have no non-tree
	// links.
	if (HasLinkAt(state.Structure.CommonChildLinks, &replacement))
		return false;
	return state.IsRemoved(node) ||
	       (replacement.IsAncestorOrSelfOf(node) && !HasLinkAt(state.Structure.NonTreeLinks, &node));
}

} // namespace

void CRuleInterpreterState::RecordLinkShapes()
{
	// Must run before the actions move nodes. Taken later, the shapes would match the new places,
	// and shouldLeaveController would keep links that ought to pass on. Links between different
	// trees get no entry.
	LinkShapes.reserve(Structure.NonTreeLinks.size());
	for (const CLink& link : Structure.NonTreeLinks) {
		if (const std::optional<CNonTreeLinkShape> shape = measureLinkShape(link))
			LinkShapes.push_back(*shape);
	}
}

// "Cats and dogs" leave one proform behind, not two.
void CRuleInterpreterState::MergeConjunctProforms()
{
	if (AddedNonTreeLinks.empty())
		return;
	for (const CPendingAttachment& record : PendingAttachments) {
		// The group covers the whole chain, so the records of the other conjuncts are skipped once
		// one of them has been handled. For two conjuncts the second link is turned to the first
		// proform and becomes improper, and the second proform is parked.
		if (IsAmong(record.Node, MergedProformControllers))
			continue;
		const CArray<CLink*> group = collectConjunctProformLinks(*this, *record.Node);
		for (CLink* const link : group) {
			MergedProformControllers.push_back(link->Controller);
			if (link->Proform != group.front()->Proform)
				mergeProformInto(*this, *link, *group.front()->Proform);
		}
	}
}

void CRuleInterpreterState::ReresolveRemovedControllers()
{
	if (Structure.NonTreeLinks.size() < 2 || holderNode == nullptr)
		return;
	CConstituentSet controllers;
	for (const CLink& link : Structure.NonTreeLinks) {
		// Removed controllers that have replacements are left out, since
		// MoveNonTreeLinksToReplacements hands their links on.
		if (IsRemoved(*link.Controller) && FindReplacements(*this, link.Controller) == nullptr)
			controllers.insert(link.Controller);
	}
	if (!controllers.empty())
		CSemanticStructureTransformer(Structure).BridgeLinksThroughNodes(controllers);
}

void CRuleInterpreterState::MoveNonTreeLinksToReplacements()
{
	for (const CPendingAttachment& record : PendingAttachments) {
		// Proform ends go first, so the test for controllers already measures the link with its
		// new proform. A link between two replaced nodes gets its ends moved by two different
		// records.
		moveNonTreeLinkEnds(*this, record, &CLink::Proform, &CLink::Controller, shouldLeaveProform);
		moveNonTreeLinkEnds(*this, record, &CLink::Controller, &CLink::Proform, shouldLeaveController);
		moveExternalLinks(*this, record);
	}
}

void CRuleInterpreterState::MoveCommonChildLinksToReplacements()
{
	CLinks& links = Structure.CommonChildLinks;
	for (const auto& [node, replacements] : PendingAttachments) {
		if (!isSharedInItsPlace(*this, *node, *replacements.front()))
			continue;
		// Going backwards allows a link to be erased or copied on the spot. All replacements
		// become controllers, but only the first becomes a proform. A link whose ends have met is
		// dropped.
		for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
			if (links[i].Controller == node)
				handEndToReplacements(links, i, &CLink::Controller, replacements);
			if (links[i].Proform == node)
				links[i].Proform = replacements.front();
			if (links[i].Proform == links[i].Controller)
				links.erase(links.begin() + i);
		}
	}
}
