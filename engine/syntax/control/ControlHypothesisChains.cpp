// Which links the path of a hypothesis may pass, and the queue of those that it has still to pass.

#include "syntax/control/ControlHypothesis.h"

namespace {

using CLinkClosure = CShortArray<const CBaseNonTreeLink*, 16>;

// Appends a link and all that it can't be without, each once.
void CollectLinkDependencies(const CBaseNonTreeLink* link, CLinkClosure& closure)
{
	if (link == nullptr || !AddOnce(closure, link))
		return;
	CollectLinkDependencies(link->BaseLink, closure);
	for (const CBaseNonTreeLink* const passed : link->GoesThrough)
		CollectLinkDependencies(passed, closure);
	for (const CBaseNonTreeLink* const needed : link->AdditionalDependencies)
		CollectLinkDependencies(needed, closure);
}

// Long rows of conjuncts are common, long chains of control are not.
int getWeightInChain(const CBaseNonTreeLink& link) { return link.SharesCommonChild() ? 1 : 5; }

bool leadsBackAlong(const CPreciseNonTreeLink& link, const CBaseNonTreeLink& passed)
{
	return passed.Proform == link.Controller && passed.ProformParent == link.ControllerParent &&
	       passed.ProformSlot != nullptr && link.ControllerSlot != nullptr &&
	       passed.ProformSlot->GetSlotNumber() == link.ControllerSlot->GetSlotNumber();
}

} // namespace

bool CControlHypothesis::CanChainLink(const CPreciseNonTreeLink& link) const
{
	constexpr int MaxWeight = 13;
	int weight = getWeightInChain(link);
	for (const CLinks* const links : {&GoesThrough, &AdditionalDependencies}) {
		for (const CBaseNonTreeLink* const passed : *links)
			weight += getWeightInChain(*passed);
	}
	if (weight > MaxWeight || Model->IsEqual(*link.Model))
		return false;

	// Two links for one position are never in a structure together.
	CLinkClosure needed;
	CollectLinkDependencies(BaseLink, needed);
	for (const CBaseNonTreeLink* const passed : GoesThrough)
		CollectLinkDependencies(passed, needed);
	const auto forSamePosition = std::ranges::find_if(
		needed, [&](const CBaseNonTreeLink* other) { return other == &link || link.Model->IsEqual(*other->Model); });
	return forSamePosition == needed.end() || *forSamePosition == &link;
}

void CControlHypothesis::QueueLink(CPreciseNonTreeLink& link, const CStateSet& states)
{
	if (std::ranges::any_of(GoesThrough, [&](const CBaseNonTreeLink* passed) { return leadsBackAlong(link, *passed); }))
		return;
	CStateSet& visited = VisitedStates[&link];
	const CStateSet fresh = states - visited;
	if (fresh.IsEmpty())
		return;
	PathQueue.push_back({CurrentPathItem, &link, fresh});
	visited |= fresh;
}

void CControlHypothesis::RebuildGoesThroughLinks(int pathItem)
{
	if (pathItem == NoPathItem)
		return;
	RebuildGoesThroughLinks(PathQueue[pathItem].Previous);
	GoesThrough.push_back(PathQueue[pathItem].Link);
}
