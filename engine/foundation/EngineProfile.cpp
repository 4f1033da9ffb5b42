/*
 * Chooses the analysis profile of a sentence and builds the settings for its passes. The mode
 * comes from the options or else from the request, and gives the first profile and the number of
 * passes. A profile named in the options, or else one for a long sentence, replaces that sequence
 * with a single pass. Select a profile before setting a pass or reading the current settings.
 */
#include "foundation/EngineProfile.h"

namespace {

constexpr int LongSentence = 30;
constexpr int ExtraLongSentence = 50;

TAnalysisMode FindEffectiveMode(const CEngineDebugInfoIni& options, TAnalysisMode requestedMode)
{
	const CUnicodeString name = options.GetValue(u"Analysis", u"Mode");
	for (int i = 0; i < AM_Count; ++i) {
		if (AnalysisModeTable[i].Name == name)
			return static_cast<TAnalysisMode>(i);
	}
	return requestedMode;
}

std::optional<TAnalysisProfile> FindProfileByName(const CEngineDebugInfoIni& options)
{
	const CUnicodeString name = options.GetValue(u"Analysis", u"Profile");
	for (int i = 0; i < AP_Count; ++i) {
		if (AnalysisProfileTable[i] == name)
			return static_cast<TAnalysisProfile>(i);
	}
	return std::nullopt;
}

// Both bounds belong to the shorter class: in Normal mode 30 positions give no special profile, 31
// to 50 the long one, and 51 the extra long one.
std::optional<TAnalysisProfile> FindLongSentenceProfile(TAnalysisMode mode, int sentenceLength)
{
	if (sentenceLength <= LongSentence)
		return std::nullopt;
	const bool isExtraLong = sentenceLength > ExtraLongSentence;
	switch (mode) {
	case AM_Normal:
	case AM_Parallel:
		return isExtraLong ? AP_ExtraLongSentence : AP_LongSentence;
	case AM_Fast:
		return isExtraLong ? AP_FastModeExtraLongSentence : AP_FastModeLongSentence;
	default:
		return std::nullopt;
	}
}

} // namespace

void CEngineProfile::SelectProfile(const CEngineDebugInfoIni& options, int sentenceLength)
{
	Verify(requestedMode >= 0 && requestedMode < AM_Count, "no analysis mode was requested");
	effectiveMode = FindEffectiveMode(options, requestedMode);
	numberOfPasses =
		options.IsOn(u"Analysis", u"DisableSecondPass") ? 1 : AnalysisModeTable[effectiveMode].NumberOfPasses;
	currentProfile = AnalysisModeTable[effectiveMode].FirstProfile;
	isProfileFixed = false;

	if (const auto named = FindProfileByName(options))
		fixProfile(*named);
	else if (const auto forLength = FindLongSentenceProfile(effectiveMode, sentenceLength))
		fixProfile(*forLength);
	// Comes after any fixing, because the records are built from the current profile and the final
	// number of passes.
	rebuildRecords(options);
}

void CEngineProfile::SetPass(int pass)
{
	Verify(pass >= 0 && pass < numberOfPasses, "a sentence has no such pass");
	// A fixed profile must survive pass 0; otherwise the mode's first profile would return, whose
	// record was not rebuilt for this sentence.
	if (!isProfileFixed)
		currentProfile = static_cast<TAnalysisProfile>(AnalysisModeTable[effectiveMode].FirstProfile + pass);
}

const CAnalysisProfileSettings& CEngineProfile::GetCurrentSettings() const
{
	Verify(currentProfile != AP_None, "no analysis profile is selected");
	return records[currentProfile];
}

void CEngineProfile::rebuildRecords(const CEngineDebugInfoIni& options)
{
	for (int pass = 0; pass < numberOfPasses; ++pass) {
		// Passes use consecutive enumerators: the two passes of Normal need AP_Pass0 and the value
		// after it, the same sum that SetPass makes.
		const auto profile = static_cast<TAnalysisProfile>(currentProfile + pass);
		records[profile] = BuildProfileSettings(options, profile);
	}
}

void CEngineProfile::fixProfile(TAnalysisProfile profile)
{
	currentProfile = profile;
	numberOfPasses = 1;
	isProfileFixed = true;
}
