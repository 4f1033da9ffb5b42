// Where a tree calls for links. Making and pruning them is not written yet.

#include "syntax/control/ControlChecker.h"

bool CControlChecker::ApplySlotControlRules(CPreciseConstituent&, const CSurfaceSlotInstance& slot,
                                            CPreciseConstituent&, CPreciseNonTreeLink* link)
{
	if (HasControlRules(slot.GetSlot()) || (link != nullptr && link->BaseLink != nullptr))
		GenerateInternalError("CControlChecker::ApplyControlRuleVariant is not written yet");
	return true;
}

void CControlChecker::FindCommonChildren(CPreciseConstituent& parent)
{
	for (int pair = 0; pair + 1 < parent.ChildCount(); ++pair) {
		if (!parent.Children[pair].HasConjunctionWithNext())
			continue;
		const CCommonSlotRules& rules = commonSlotRules.at(&parent.GetChild(pair));
		if (HasChildToShare(parent.GetChild(pair), rules, pendingPositions) ||
		    HasChildToShare(parent.GetChild(pair + 1), rules, pendingPositions))
			GenerateInternalError("CControlChecker::FindCommonChildrenOfPair is not written yet");
	}
}

void CControlChecker::MergeCommonChildLinks()
{
	if (!CreatedLinks.empty())
		GenerateInternalError("CControlChecker::MergeCommonChildLinks is not written yet");
}

bool CControlChecker::PruneLinks()
{
	const auto hasRivals = [](const auto& ofProform) { return ofProform.second.size() > 1; };
	if (!CreatedLinks.empty() || !droppedLinks.empty() || std::ranges::any_of(linksByProform, hasRivals))
		GenerateInternalError("CControlChecker::PruneLinks is not written yet");
	return true;
}

void CControlChecker::RemoveUnconfirmedPendingPositions()
{
	if (!pendingPositions.empty())
		GenerateInternalError("CControlChecker::RemoveUnconfirmedPendingPositions is not written yet");
}
