// Actions that move, make and remove nodes.

#include "semantics/rules/ActionExecutor.h"

#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/NamedProperties.h"

using namespace LinkEditing;

namespace {

// In the first record that names the node as a replacement, at the last place; false if none does.
bool substituteReplacement(CArray<CPendingAttachment>& records, const CConstituent& node, CNodeSpan successors)
{
	for (CPendingAttachment& record : records) {
		CNodes& nodes = record.Replacements;
		if (const auto last = std::find(nodes.rbegin(), nodes.rend(), &node); last != nodes.rend()) {
			// The base of a reverse iterator lies one past its element, hence the - 1. With nodes
			// {a, b, a}, node a and successors {x, y}, the third element is erased and the result
			// is {a, b, x, y}.
			nodes.insert(nodes.erase(last.base() - 1), successors.begin(), successors.end());
			return true;
		}
	}
	return false;
}

// Takes the node out of every record, at every place, and drops the records that are left without
// a replacement.
void withdrawReplacement(CArray<CPendingAttachment>& records, const CConstituent& node)
{
	for (CPendingAttachment& record : records)
		std::erase(record.Replacements, &node);
	std::erase_if(records, [](const CPendingAttachment& record) { return record.Replacements.empty(); });
}

bool isEndOfConjunctionLink(const CSemanticStructure& structure, const CConstituent& node)
{
	return std::ranges::any_of(structure.ConjunctionLinks, [&](const CConjunctionLink& link) {
		return link.Head == &node || link.Conjunct == &node;
	});
}

} // namespace

// Places.

CConstituentChild CActionExecutor::entryOf(const CConstituent& node)
{
	// Answers by value, so callers can take the node out of its parent and still use the slots to
	// hang it elsewhere.
	return node.Parent != nullptr ? node.GetEntryInParent() : CConstituentChild();
}

void CActionExecutor::appendChild(CConstituent& parent, CConstituent& child, const CConstituentChild& slots)
{
	parent.InsertChildBySlotNumber(child, slots.SemanticSlot, slots.SurfaceSlot, slots.SurfaceSlotInvariant,
	                               slots.SourceSurfaceSlot);
}

// To be called before an edit that moves the node: the parent is saved too because its list of
// children changes. Repeated calls do no harm, as RememberOriginal keeps the first snapshot.
void CActionExecutor::rememberWithParent(CConstituent& node)
{
	if (node.Parent != nullptr)
		state.RememberOriginal(*node.Parent);
	state.RememberOriginal(node);
}

CConstituent& CActionExecutor::requireParent(const CConstituent& node) const
{
	if (node.Parent == nullptr)
		state.Fail({.Code = TRuleFailure::NoParent, .Constituent = &node});
	return *node.Parent;
}

// The root counts as above what is parked, too: that may come back into the tree.
void CActionExecutor::requireNotAbove(const CConstituent& moved, const CConstituent& place) const
{
	if (moved.IsAncestorOrSelfOf(place) || &moved == structure.Root)
		state.Fail({.Code = TRuleFailure::OwnAncestor, .Constituent = &place});
}

// The notes on moved, copied and replaced nodes.

CConstituent& CActionExecutor::masterOf(CConstituent& node) const
{
	CConstituent* const* const master = state.CopyMasters.Find(&node);
	return master != nullptr ? **master : node;
}

// Copies are filed under the master, never under another copy: if c1 is a copy of a, then copying
// c1 gives c2 with a as its master. The copy has no place yet, and the caller must attach it.
CConstituent& CActionExecutor::makeRecordedCopy(CConstituent& node)
{
	CConstituent& master = masterOf(node);
	CConstituent& copy = *node.CloneWithNewId();
	state.CopyMasters.Add(&copy, &master);
	state.MasterCopies.Add(&master, &copy);
	AddOnce(state.CopiedMasters, &master);
	return copy;
}

// The first move takes the node itself out of its place, and each later one leaves it there and
// yields a copy. So a node that a rule puts in two places ends up as the original in the first and
// a copy in the second. The caller must attach what it gets.
CConstituent& CActionExecutor::takeForMove(CConstituent& node)
{
	if (IsAmong(&node, state.MovedNodes))
		return makeRecordedCopy(node);
	rememberWithParent(node);
	state.MovedNodes.push_back(&node);
	TakeFromParent(node);
	return node;
}

// Ends the node's part in the production: its copies are parked as well, and no record names it as
// a replacement any longer. The records are cleaned even if the node was never moved.
void CActionExecutor::releaseMovedNode(CConstituent& node)
{
	if (std::erase(state.MovedNodes, &node) != 0) {
		for (CConstituent* const copy : state.MasterCopies.ValuesOf(&node)) {
			state.CopyMasters.erase(copy);
			// Read before parking, because ParkNode carries over just the semantic slot; the two
			// other values are put back by hand.
			const CConstituentChild former = entryOf(*copy);
			CConstituentChild& parked = state.ParkNode(*copy);
			parked.SurfaceSlotInvariant = former.SurfaceSlotInvariant;
			parked.SourceSurfaceSlot = former.SourceSurfaceSlot;
		}
		state.MasterCopies.erase(&node);
		std::erase(state.CopiedMasters, &node);
	}
	withdrawReplacement(state.PendingAttachments, node);
	withdrawReplacement(state.ParentCopies, node);
}

// What the node stood for, its replacements stand for now.
void CActionExecutor::addPendingAttachment(CConstituent& node, CNodeSpan replacements)
{
	// Chains of replacements are kept short. If A was replaced by B and B is now replaced by C,
	// the record of A changes from {B} to {C}, and B gets no record of its own.
	substituteReplacement(state.ParentCopies, node, replacements);
	if (!substituteReplacement(state.PendingAttachments, node, replacements))
		state.PendingAttachments.push_back({&node, CNodes(replacements.begin(), replacements.end())});
}

// The node keeps its semantic slot, for the action that may fetch it back.
void CActionExecutor::replaceAndPark(CConstituent& node, CConstituent& replacement)
{
	// Read while the node still has its place, since ReplaceWith gives that place to the
	// replacement; the slot is written into the parked entry afterwards.
	const std::uint16_t slot = node.GetEntryInParent().SemanticSlot;
	rememberWithParent(node);
	node.ReplaceWith(replacement);
	state.ParkNode(node).SemanticSlot = slot;
	addPendingAttachment(node, std::array{&replacement});
	// Must follow addPendingAttachment. Releasing first would withdraw the node from the records
	// of earlier replacements, and the new one could no longer take its place there.
	releaseMovedNode(node);
}

// Children.

void CActionExecutor::attachChild(CConstituent& node)
{
	const int variable = stream.ReadVariable();
	forEachBound(variable, resolve(variable), [&](CConstituent& bound) {
		// A node that already hangs here stays where it is and isn't counted as moved.
		CConstituent& child = bound.Parent == &node ? bound : moveUnder(node, bound);
		Execute(child);
		// The nested item may have removed the child, and then there is no slot left to check.
		if (!state.IsParked(child))
			defer(TRequirement::ParentAllowsSlot, child);
	});
}

// Answers what hangs there now, which may be a copy.
CConstituent& CActionExecutor::moveUnder(CConstituent& parent, CConstituent& child)
{
	// Tested before anything is changed: a node hung under its own descendant would close a cycle.
	requireNotAbove(child, parent);
	state.RememberOriginal(parent);
	const CConstituentChild slots = entryOf(child);
	CConstituent& moved = takeForMove(child);
	appendChild(parent, moved, slots);
	return moved;
}

void CActionExecutor::deleteVariable()
{
	for (CConstituent* const node : readNodes()) {
		requireParent(*node);
		state.ParkNode(*node);
		// Parks the copies of the node too, so a deletion also reaches the places it was copied
		// to.
		releaseMovedNode(*node);
	}
}

// New nodes.

CConstituent& CActionExecutor::makeNode()
{
	CConstituent& node = *CConstituent::ConstructWithDictionary(state.RuleDictionary);
	node.NamedProperties.push_back(SubstitutedByRuleOrCollocationProperty);
	// A new node counts as moved from the start, so a later move of it makes a copy and doesn't
	// take it from the place it was made for.
	state.MovedNodes.push_back(&node);
	return node;
}

// By two nested items, of which the first must give it a class.
void CActionExecutor::describeNewNode(CConstituent& node)
{
	// The two items are read from the stream one after the other, so the second can rely on the
	// class that the first has set.
	Execute(node);
	if (node.Class == nullptr)
		state.Fail({.Code = TRuleFailure::NewNodeWithoutClass, .Constituent = &node});
	Execute(node);
}

void CActionExecutor::newChild(CConstituent& node)
{
	CConstituent& child = makeNode();
	defer(TRequirement::ParentAllowsSlot, child);
	state.RememberOriginal(node);
	node.InsertChildWithoutSurfaceSlot(child, UndefinedSemanticSlot);
	describeNewNode(child);
}

void CActionExecutor::replaceCurrentConstituentWithNew(CConstituent& node)
{
	requireParent(node);
	CConstituent& replacement = makeNode();
	if (node.TextInfo) {
		// The replacement takes over a clone of the text information, but with the text of the
		// word emptied.
		replacement.TextInfo = node.TextInfo->Clone();
		replacement.TextInfo->Word.Text = {};
	}
	// The replacement gets its place before it is described, because nested items that set a slot
	// fail on a node without a parent.
	replaceAndPark(node, replacement);
	describeNewNode(replacement);
}

// Nodes of the tree in the place of another.

void CActionExecutor::replaceCurrentConstituent(CConstituent& node)
{
	const int variable = stream.ReadVariable();
	CVariableValues raised = resolve(variable);
	Verify(!raised.empty(), "a rule replaces a node by a variable without nodes");
	orderAlongConjunctionChain(raised);

	CConstituent& first = *raised[0];
	// Three cases. Conjuncts right below the node first get a parent each, and every one then
	// replaces its own. A single node replaces this one directly. Several others all go under the
	// node's parent, side by side.
	if (first.Parent == &node && isEndOfConjunctionLink(structure, first)) {
		splitConjunctionParent(first);
		for (CConstituent* const conjunct : raised)
			raiseAbove(requireParent(*conjunct), *conjunct);
	} else if (raised.size() == 1) {
		raiseAbove(node, first);
	} else {
		raiseChainAbove(node, raised);
	}
	executeOnEach(variable, raised);
}

void CActionExecutor::raiseAbove(CConstituent& node, CConstituent& raised)
{
	if (&raised == &node)
		return;
	requireParent(node);
	CConstituent& moved = takeForMove(raised);
	// Tested after the taking, because a node that was moved before is represented by a copy, and
	// it is the copy that will stand here.
	requireNotAbove(moved, node);
	replaceAndPark(node, moved);
}

void CActionExecutor::raiseChainAbove(CConstituent& node, CNodeSpan chain)
{
	// Fetched now, as parking the node makes the holder its parent.
	CConstituent& parent = requireParent(node);
	CConstituentChild slots = node.GetEntryInParent();
	// All members share the semantic slot of the replaced node, but none inherits its surface
	// slot.
	slots.SurfaceSlot = UndefinedSurfaceSlot;
	state.ParkNode(node);
	addPendingAttachment(node, chain);
	releaseMovedNode(node);

	for (CConstituent* const member : chain) {
		// The node is already parked at this point, so it can't also be put in its own place.
		Verify(member != &node, "a rule replaces a node by a chain that contains it");
		CConstituent& moved = takeForMove(*member);
		requireNotAbove(moved, parent);
		appendChild(parent, moved, slots);
	}
}
