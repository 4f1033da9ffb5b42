// Where the rules of a slot call for links. Applying them is not written yet.

#include "syntax/control/ControlChecker.h"

// Control that builds on control might never end.
static bool isControlChainTooLong(const CBaseNonTreeLink* link)
{
	constexpr int MaxLength = 5;
	int length = 0;
	for (; link != nullptr; link = link->BaseLink)
		length += !link->SharesCommonChild();
	return length > MaxLength;
}

bool CControlChecker::ApplySlotControlRules(CPreciseConstituent&, const CSurfaceSlotInstance& slot,
                                            CPreciseConstituent&, CPreciseNonTreeLink* link)
{
	if (isControlChainTooLong(link))
		return false;
	if (HasControlRules(slot.GetSlot()))
		GenerateInternalError("CControlChecker::ApplyControlRuleVariant is not written yet");
	return true;
}

void CControlChecker::RemoveUnconfirmedPendingPositions()
{
	if (!pendingPositions.empty())
		GenerateInternalError("CControlChecker::RemoveUnconfirmedPendingPositions is not written yet");
}
