/*
 * Finds the nodes of a tree where a path up from a proform meets one from a possible controller.
 * The proform's side is walked first and yields candidate nodes; the controller's side is then
 * walked against them, and each meeting gives the states of both paths and the movements used.
 * Both sides climb slot by slot and may change to another place of a moved node, and each step
 * works on its own copy of the walk, so branches don't disturb each other. For nodes of earlier
 * sentences, two functions climb by parent pointers alone, without movements.
 */
#include "syntax/links/ReferentialPathSearch.h"

#include "dictionary/rules/ReferentialControlRule.h"
#include "semantics/structure/Constituent.h"

namespace {

// Movements may go in a circle.
constexpr int MaxMovementsOfPath = 13;

CLinkPath joinLinkPaths(CLinkPath first, const CLinkPath& second)
{
	for (CBaseNonTreeLink* const link : second)
		first.push_back(link);
	return first;
}

CNodePath startNodePath(const CPreciseConstituent& start)
{
	CNodePath path;
	path.push_back(&start);
	return path;
}

// The first candidate at the node is taken even if others reach it by other ways. The pointer is
// valid as long as the list doesn't change.
const CMeetingCandidate* findCandidateAt(const CMeetingCandidates& candidates, const CPreciseConstituent* node)
{
	const auto found = std::ranges::find(candidates, node, &CMeetingCandidate::Node);
	return found != candidates.end() ? &*found : nullptr;
}

} // namespace

// How far a path has come.
struct CReferentialPathSearch::CWalk {
	const CControlPath& Path;
	CStateSet States;
	// Holds at least the start, which Node() relies on.
	CNodePath Nodes;
	CLinkPath Links = {};

	const CPreciseConstituent& Node() const { return *Nodes.back(); }

	// Changing the place uses up no part of the path, so the states stay. For the first place of a
	// chain, the node itself, the result is a plain copy.
	CWalk MovedTo(const CMovedPlace& place) const
	{
		CWalk moved = {Path, States, Nodes, joinLinkPaths(Links, place.LinkPath)};
		if (place.Node != &Node())
			moved.Nodes.push_back(place.Node);
		return moved;
	}
	CStateSet GetFinalStates(CControlPath::TCondition mode) const
	{
		return Path.ApplyEmptyTransitions(States, Node().GrammarValue, mode);
	}
	// Whether both came to their last node through another one.
	bool HasMetEarlier(const CMeetingCandidate& other) const
	{
		// The last node is left out, as both sides share it. If this side came by A, B, C and the
		// other by P, B, C, then B is the real meeting and the one at C is dropped.
		return std::find_first_of(Nodes.begin(), Nodes.end() - 1, other.NodePath.begin(), other.NodePath.end()) !=
		       Nodes.end() - 1;
	}
};

struct CReferentialPathSearch::CMeetings {
	const CMeetingCandidates& Candidates;
	const TWanted Wanted;
	CPathConnections Found = {};

	bool AreEnough() const { return Wanted == TWanted::First && !Found.empty(); }
};

auto CReferentialPathSearch::CollectMovementChain(const CPreciseConstituent& start) const -> CMovementChain
{
	// The start itself comes first with no movements, so the chain is never empty and callers need
	// no special case for a node that hasn't moved.
	CMovementChain chain;
	chain.push_back({&start, {}});
	// The list grows while the loop runs, so it is read by index and its size is asked anew. Nodes
	// with fewer movements come first.
	for (int i = 0; i < std::ssize(chain) && i < MaxMovementsOfPath; ++i) {
		for (CPreciseNonTreeLink* const link : movements.ValuesOf(chain[i].Node)) {
			// A node that was reached before isn't added again, which is what ends a circle.
			if (std::ranges::find(chain, link->Proform, &CMovedPlace::Node) != chain.end())
				continue;
			CMovedPlace place = {link->Proform, chain[i].LinkPath};
			place.LinkPath.push_back(link);
			chain.push_back(std::move(place));
		}
	}
	return chain;
}

auto CReferentialPathSearch::stepUp(const CWalk& walk) const -> std::optional<CWalk>
{
	// The climb ends at a node without a slot, and also once the movements on the way reach the
	// limit, since a walk can come round to the same node again.
	const CNonTreeLinkTreeIndex::CPlace* const place = places.FindPlace(walk.Node());
	if (place == nullptr || place->Slot == nullptr || walk.Links.size() >= MaxMovementsOfPath)
		return {};
	const CStateSet states =
		walk.Path.PassSlot(walk.States, place->Slot->GetSlotNumber(), walk.Node().GrammarValue, mode);
	// No states left means that the path doesn't allow this slot.
	if (states.IsEmpty())
		return {};
	Verify(place->Parent != nullptr, "a constituent has a slot but no parent");
	CWalk above = {walk.Path, states, walk.Nodes, walk.Links};
	above.Nodes.push_back(place->Parent);
	return above;
}

// --- From the proform

CMeetingCandidates CReferentialPathSearch::FindControllerCandidates(const CPreciseConstituent& proform,
                                                                    const CControlPath* path) const
{
	CMeetingCandidates found;
	if (WalksAnywhere(path)) {
		WalkProformPath({*path, path->GetInitialStates(), startNodePath(proform)}, found);
		return found;
	}
	// Without a path to walk, the candidates are the proform and the places linked to it by
	// movements, and they have no states.
	for (const CMovedPlace& place : CollectMovementChain(proform)) {
		found.push_back({place.Node, startNodePath(proform), {}, place.LinkPath});
		if (place.Node != &proform)
			found.back().NodePath.push_back(place.Node);
	}
	return found;
}

CMeetingCandidates CReferentialPathSearch::FindControllerCandidates(const CPreciseConstituent& proform,
                                                                    const CReferentialControlCondition& condition) const
{
	CMeetingCandidates found = FindControllerCandidates(proform, condition.GetProformPath());
	// The condition looks at the node where the path ends, not at the proform.
	std::erase_if(found, [&](const CMeetingCandidate& candidate) {
		return !CGrammarValueExpression::IsSatisfied(condition.GetNodeCondition(), candidate.Node->GrammarValue);
	});
	return found;
}

// All of one level come before those above it: a meeting takes the first candidate at its node.
void CReferentialPathSearch::WalkProformPath(const CWalk& walk, CMeetingCandidates& found) const
{
	const CMovementChain chain = CollectMovementChain(walk.Node());
	for (const CMovedPlace& place : chain) {
		const CWalk here = walk.MovedTo(place);
		if (const CStateSet states = here.GetFinalStates(mode); !states.IsEmpty())
			found.push_back({place.Node, here.Nodes, states, here.Links});
	}
	// This has to be a loop of its own: climbing within the first one would put nodes from above
	// before the rest of this level.
	for (const CMovedPlace& place : chain) {
		if (const std::optional<CWalk> above = stepUp(walk.MovedTo(place)))
			WalkProformPath(*above, found);
	}
}

// --- From the controller

CPathConnections CReferentialPathSearch::FindControllerConnections(const CPreciseConstituent& controller,
                                                                   const CControlPath* path,
                                                                   const CMeetingCandidates& candidates,
                                                                   TWanted wanted) const
{
	if (candidates.empty())
		return {};
	CMeetings meetings = {candidates, wanted};
	if (WalksAnywhere(path)) {
		FindPathConnections({*path, path->GetInitialStates(), startNodePath(controller)}, meetings);
		// Found is a member and not a local variable, so without the move it would be copied.
		return std::move(meetings.Found);
	}
	// A controller without a path to walk must itself be a candidate, or one of its other places
	// must be.
	for (const CMovedPlace& place : CollectMovementChain(controller)) {
		if (const CMeetingCandidate* const met = findCandidateAt(candidates, place.Node))
			meetings.Found.push_back({{}, met->States, joinLinkPaths(met->LinkPath, place.LinkPath)});
		if (meetings.AreEnough())
			break;
	}
	return std::move(meetings.Found);
}

void CReferentialPathSearch::FindPathConnections(const CWalk& walk, CMeetings& meetings) const
{
	for (const CMovedPlace& place : CollectMovementChain(walk.Node())) {
		const CWalk here = walk.MovedTo(place);
		if (const CMeetingCandidate* const met = findCandidateAt(meetings.Candidates, place.Node)) {
			const CStateSet states = here.GetFinalStates(mode);
			// A meeting counts only if the controller's path may end here and the two sides
			// haven't met lower down.
			if (!states.IsEmpty() && !here.HasMetEarlier(*met)) {
				meetings.Found.push_back(
					{states, met->States, joinLinkPaths(joinLinkPaths(walk.Links, met->LinkPath), place.LinkPath)});
			}
		}
		if (meetings.AreEnough())
			return;
		// The climb goes on after a meeting too, since a caller that wants all of them also needs
		// those further up.
		if (const std::optional<CWalk> above = stepUp(here))
			FindPathConnections(*above, meetings);
		// Asked again because the call above may have found the first one, and then each level has
		// to stop.
		if (meetings.AreEnough())
			return;
	}
}

// --- In an earlier sentence

// No states are left where the node hangs in no surface slot.
static CStateSet passSlotOfEarlierNode(const CControlPath& path, const CStateSet& states, const CConstituent& node)
{
	const int index = node.Parent != nullptr ? node.Parent->FindChildIndex(node) : CConstituent::NoChild;
	const CSurfaceSlotInstance* const slot =
		index != CConstituent::NoChild ? node.Parent->Children[index].SurfaceSlotRef : nullptr;
	return slot != nullptr
	           ? path.PassSlot(states, slot->GetSlotNumber(), node.GrammarValue, CReferentialPathSearch::ForLinks)
	           : CStateSet();
}

static CStateSet endPathAtEarlierNode(const CControlPath& path, const CStateSet& states, const CConstituent& node)
{
	return path.ApplyEmptyTransitions(states, node.GrammarValue, CReferentialPathSearch::ForLinks);
}

CStateSet WalkExternalControllerPath(const CConstituent& controller, const CControlPath& path)
{
	CStateSet states = path.GetInitialStates();
	// At the root there is no slot to pass, so the states become empty and the loop ends before
	// node turns null.
	for (const CConstituent* node = &controller; !states.IsEmpty(); node = node->Parent) {
		// The lowest node where the path may end decides, and nodes above it aren't looked at.
		if (const CStateSet reached = endPathAtEarlierNode(path, states, *node); !reached.IsEmpty())
			return reached;
		states = passSlotOfEarlierNode(path, states, *node);
	}
	return {};
}

bool CheckExternalControllerPath(const CConstituent& controller, const CControlPath* path)
{
	// Without a path for the controller, a restriction forbids nothing across sentences.
	if (path == nullptr)
		return true;
	CStateSet states = path->GetInitialStates();
	for (const CConstituent* node = &controller; !states.IsEmpty(); node = node->Parent) {
		// Unlike the walk above, this one passes over nodes where the path could end earlier. Only
		// an end at the root gives false, which isForbidden takes as a forbidden controller.
		if (node->Parent == nullptr)
			return endPathAtEarlierNode(*path, states, *node).IsEmpty();
		states = passSlotOfEarlierNode(*path, states, *node);
	}
	// The path got stuck below the root, so the restriction can't come true.
	return true;
}
