#include "synthesis/control/ControlSynthesizer.h"

CControlSynthesizer::CControlSynthesizer(CConstituentHypothesis& hypothesis)
	: hypothesis(hypothesis), structure(*hypothesis.Structure), eraser(structure)
{
}

CControlSynthesizer::~CControlSynthesizer() = default;

bool CControlSynthesizer::hasLinks() const
{
	return !structure.NonTreeLinks.empty() || !structure.CommonChildLinks.empty() ||
	       !structure.ExternalNonTreeLinks.empty();
}

void CControlSynthesizer::SynthesizeReferentialControl()
{
	if (hasLinks())
		realizeReferentialControl();
}

bool CControlSynthesizer::SynthesizeModelLessLinks() { return !hasLinks() || realizeModelLessLinks(); }

bool CControlSynthesizer::SynthesizeStructuralControl() { return !hasLinks() || realizeStructuralControl(); }

// As yet nothing moves: each constituent stays in the slot that its diathesis gives it.

void CControlSynthesizer::SynthesizeMovementIntoSlot(const CSurfaceSlotInstance&, CConstituentHypotheses&) {}

void CControlSynthesizer::SynthesizeMovementOfChild(int, CConstituentHypotheses&, bool& isOptional)
{
	isOptional = true;
}
