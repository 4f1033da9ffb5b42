#pragma once

#include "foundation/AlgorithmTime.h"

#include <array>
#include <string_view>

// The stages of a normal form whose processor time the debug log tells.
enum TNormalFormTimer {
	NFT_Total,
	NFT_LexicalSynthesis,
	NFT_Transformation,
	NFT_Export,
	NFT_ApplyRules,
	NFT_NonTreeLinksCreation,
	NFT_RootParadigmReselection,
	NFT_RootClassReselection,
	NFT_SynthesisModelsCreation,
	NFT_SurfaceSlotsCreation,
	NFT_ConjunctionModelsSelection,
	NFT_StructureNormalization,
	NFT_Filter,
	NFT_LinearOrderCalculation,
	NFT_Count
};

using CNormalFormTimers = std::array<CAlgorithmTime, NFT_Count>;

// The blanks show what lies inside of what.
inline constexpr std::u16string_view NormalFormTimerNames[NFT_Count] = {
	u"NTC_Total",
	u"   NTC_LexicalSynthesis",
	u"   NTC_Transformation",
	u"      NTC_Export",
	u"      NTC_ApplyRules",
	u"      NTC_NonTreeLinksCreation",
	u"      NTC_RootParadigmReselection",
	u"      NTC_RootClassReselection",
	u"      NTC_SynthesisModelsCreation",
	u"      NTC_SurfaceSlotsCreation",
	u"      NTC_ConjunctionModelsSelection",
	u"      NTC_StructureNormalization",
	u"         NCT_Filter",
	u"      NTC_LinearOrderCalculation",
};

// Runs a timer, if there is one, as long as it lives.
class CNormalFormTimerScope {
public:
	explicit CNormalFormTimerScope(CAlgorithmTime* timer) : timer(timer)
	{
		if (timer != nullptr)
			timer->Start();
	}
	~CNormalFormTimerScope()
	{
		if (timer != nullptr)
			timer->Stop();
	}
	CNormalFormTimerScope(const CNormalFormTimerScope&) = delete;
	CNormalFormTimerScope& operator=(const CNormalFormTimerScope&) = delete;

private:
	CAlgorithmTime* const timer;
};
