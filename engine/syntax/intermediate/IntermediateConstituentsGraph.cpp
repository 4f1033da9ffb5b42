#include "syntax/intermediate/IntermediateConstituentsGraph.h"

#include "context/EngineContext.h"

// A position that may keep no fragment has no worst one to compare with: such a limit is ignored.
static std::int32_t chooseMaxNumberOfArcs(std::int32_t ofOptions, std::int32_t ofProfile)
{
	constexpr std::int32_t ofMostProfiles = 50;
	return ofOptions >= 1 ? ofOptions : ofProfile >= 1 ? ofProfile : ofMostProfiles;
}

CIntermediateConstituentsGraph::CIntermediateConstituentsGraph(CGenericConstituentsGraph& genericGraph)
	: GenericGraph(genericGraph),
	  Settings(GetCurrentEngineContext().Profile.GetCurrentSettings().IntermediateGraph),
	  MiniConstituentsByGenericId(genericGraph.Constituents.size()),
	  ConstituentsByGenericId(genericGraph.Constituents.size()),
	  EmergencyEnd(genericGraph.LogCoords->FindPosition(genericGraph.EndPosition))
{
	const CEngineDebugInfoIni& options = GetCurrentEngineContext().Options;
	constexpr std::u16string_view section = u"RoughAnalysis";
	Settings.MaxNumberOfArcs =
		chooseMaxNumberOfArcs(options.GetNumber(section, u"MaxNumberOfArcs", 0), Settings.MaxNumberOfArcs);
	ForceEmergencyMode = options.GetNumber(section, u"ForceEmergencyMode", false);
	ForbidSingleEmergencySlot = options.GetNumber(section, u"ForbidSingleEmergencySlot", false);
	ForceSingleEmergencySlot = options.GetNumber(section, u"ForceSingleEmergencySlot", false);
	Verify(!ForbidSingleEmergencySlot || !ForceSingleEmergencySlot,
	       "a single emergency slot is both forbidden and forced");
}
