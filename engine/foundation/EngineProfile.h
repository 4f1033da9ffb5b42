#pragma once

#include "foundation/ProfileSettings.h"
#include "sembra/AnalysisParameters.h"

using SembraEngine::TAnalysisMode;
using enum SembraEngine::TAnalysisMode;

struct CAnalysisMode {
	std::u16string_view Name; // as options write it
	int NumberOfPasses;
	TAnalysisProfile FirstProfile;
};

inline constexpr std::array<CAnalysisMode, AM_Count> AnalysisModeTable = {{
	{u"Normal", 2, AP_Pass0},
	{u"Parallel", 1, AP_Parallel},
	{u"Fast", 1, AP_FastMode},
	{u"Statistics", 1, AP_Statistics},
	{u"NoCutoffs", 1, AP_NoCutoffs},
	{u"Custom", 1, AP_NoCutoffs}, // the profile named Custom is reached through an option only
}};

// The passes that a sentence gets, and the limits of each. An engine context has one: whoever sets up a request names
// the mode, a sentence's analysis selects its profile, and the stages read their limits from the current one.
class CEngineProfile {
public:
	void Reset() { *this = CEngineProfile(); }
	void SetRequestedMode(TAnalysisMode mode) { requestedMode = mode; }
	TAnalysisMode GetRequestedMode() const { return requestedMode; }

	// For a sentence of so many logical positions; options override the requested mode.
	void SelectProfile(const CEngineDebugInfoIni& options, int sentenceLength);
	int NumberOfPasses() const { return numberOfPasses; }
	// Each pass has its own profile unless the sentence or an option fixed one.
	void SetPass(int pass);

	TAnalysisProfile CurrentProfile() const { return currentProfile; }
	const CAnalysisProfileSettings& GetCurrentSettings() const;

private:
	TAnalysisMode requestedMode = AM_None;
	TAnalysisMode effectiveMode = AM_None;
	int numberOfPasses = -1;
	bool isProfileFixed = false;
	TAnalysisProfile currentProfile = AP_None;
	std::array<CAnalysisProfileSettings, AP_Count> records;

	void rebuildRecords(const CEngineDebugInfoIni& options);
	void fixProfile(TAnalysisProfile profile);
};
