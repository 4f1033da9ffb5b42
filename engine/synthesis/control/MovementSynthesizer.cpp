#include "synthesis/control/ControlSynthesizer.h"

// As yet nothing moves: each constituent stays in the slot that its diathesis gives it.

void CControlSynthesizer::SynthesizeMovementIntoSlot(const CSurfaceSlotInstance&, CConstituentHypotheses&) {}

void CControlSynthesizer::SynthesizeMovementOfChild(int, CConstituentHypotheses&, bool& isOptional)
{
	isOptional = true;
}
