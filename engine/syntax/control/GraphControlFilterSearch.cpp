// Follows the paths of rules through all trees below a candidate. The searches themselves are not written yet.

#include "syntax/control/GraphControlFilter.h"
#include "syntax/control/SlotRules.h"

bool CGraphControlFilter::CheckControlRules(const CSurfaceSlot& slot, const CPreciseConstituent&)
{
	if (HasControlRules(slot))
		GenerateInternalError("CGraphControlFilter::CheckRuleVariant is not written yet");
	return true;
}
