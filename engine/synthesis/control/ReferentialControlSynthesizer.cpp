#include "synthesis/control/ControlSynthesizer.h"

void RealizeReferentialControl(CControlSynthesizer& control);

void CControlSynthesizer::SynthesizeReferentialControl()
{
	const auto isOpen = [](const auto& link) { return link.Model == nullptr; };
	if (std::ranges::any_of(Structure.NonTreeLinks, isOpen) ||
	    std::ranges::any_of(Structure.CommonChildLinks, isOpen) ||
	    std::ranges::any_of(Structure.ExternalNonTreeLinks, isOpen))
		RealizeReferentialControl(*this);
}
