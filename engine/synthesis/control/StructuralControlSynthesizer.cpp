#include "synthesis/control/ControlSynthesizer.h"

bool RealizeStructuralControl(CControlSynthesizer& control);

bool CControlSynthesizer::SynthesizeStructuralControl()
{
	const bool hasLinks = !Structure.NonTreeLinks.empty() || !Structure.CommonChildLinks.empty();
	return !hasLinks || RealizeStructuralControl(*this);
}
