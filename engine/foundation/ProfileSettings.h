/*
 * Holds the limits of an analysis profile in plain structs, one for each group, gathered in
 * CAnalysisProfileSettings. Each struct derives from CSettingsGroup of itself and so gets the same
 * three operations without virtual calls, driven by its table in ProfileSettings.cpp.
 * BuildProfileSettings gives a complete set with the options applied, ApplyProfileDefaults the
 * built-in values alone. Until one of them has run, the integer and floating-point limits hold
 * just the initialisers written here, nearly all 0.
 */
#pragma once

#include "base/IniFile.h"
#include "foundation/FixedPoint.h"
#include "foundation/OptionStore.h"

// Complete sets of the limits under which a sentence is analysed.
enum TAnalysisProfile : int {
	// The numbers index AnalysisProfileTable and the value rows in ProfileSettings.cpp, so a
	// profile that is added or moved has to be added or moved there too.
	AP_Pass0,
	AP_Pass1,
	AP_LongSentence,
	AP_ExtraLongSentence,
	AP_Parallel,
	AP_FastMode,
	AP_FastModeLongSentence,
	AP_FastModeExtraLongSentence,
	AP_Statistics,
	AP_NoCutoffs,
	AP_Custom,
	// Has to follow the last real profile directly, because it sizes the arrays and ends the loop
	// over the profiles.
	AP_Count,
	// Lies outside all the tables. Check for it before passing a profile to the functions below,
	// which use it as an index unchecked.
	AP_None = AP_Count,
};

// The names that options use.
inline constexpr std::array<std::u16string_view, AP_Count> AnalysisProfileTable = {
	u"Pass_0",
	u"Pass_1",
	u"LongSentence",
	u"ExtraLongSentence",
	u"Parallel",
	u"FastMode",
	u"FastMode_LongSentence",
	u"FastMode_ExtraLongSentence",
	u"Statistics",
	u"NoCutoffs",
	u"Custom",
};

// The settings of one stage of the analysis. Options stand under the name of the field, in a section with the names of
// the group and the profile: [SemanticGraphSettings_FastMode].
template <class TGroup>
class CSettingsGroup {
public:
	// Replaces what the fields held before, values from options included, so it goes before
	// ReadOptions.
	void ApplyDefaults(TAnalysisProfile profile);
	void ReadOptions(const CEngineDebugInfoIni& options, TAnalysisProfile profile);
	// Takes the profile just to name the section; the group itself doesn't remember which profile
	// it was filled for.
	void WriteToIni(CIniFile& file, TAnalysisProfile profile) const;
};

// The methods of the base reach a field only through its row in the table. A field added here
// without a row keeps its initialiser in all profiles, and no option can change it.
struct GenericGraphSettings : CSettingsGroup<GenericGraphSettings> {
	CQuality MinAttachmentQuality;
	std::int32_t MaxAttachmentDistance = 0;
	std::int32_t MaxConjunctionDistance = 0;
	std::int32_t MaxNumberOfFillers = 0;
	std::int32_t MaxNumberOfParents = 0;
	CQuality ParentAttachmentQualityThreshold;
	CQuality HomonymQualityThreshold;
	std::int32_t ThresholdNumberOfArcs = 0;
	CQuality ThresholdArcQualityDelta;
	CQuality MaxMinigraphQualityDelta;
	CQuality InitialMinigraphQualityDelta;
	// The pair of generic-graph weight tables of the dictionary, or -1; no option sets it.
	std::int32_t WeightTableIndex = -1;
};

struct RoughEllipsisSettings : CSettingsGroup<RoughEllipsisSettings> {
	std::int32_t MaxEllipsisAttachmentDistance = 0;
	std::int32_t MaxEllipsisAnchorAttachmentDistance = 0;
	std::int32_t MaxEllipsisToEllipsisAttachmentDistance = 0;
	std::int32_t MaxEllipsisConjunctionDistance = 0;
	std::int32_t MaxEllipsisToEllipsisConjunctionDistance = 0;
	std::int32_t MaxDistanceToController = 0;
	CQuality EllipsisTemplateQuality;
	CQuality EllipsisMatchingQuality;
	CQuality SimilarItemQualityDelta;
};

struct ChildSequencesGeneratorSettings : CSettingsGroup<ChildSequencesGeneratorSettings> {
	std::int32_t MinAllowedFailedPathCount = 0;
	CQuality FailedPathPenalty;
	// The spelling of a field is also the key of its option, so a renamed field no longer matches
	// existing option files.
	CQuality MinPathReoderingDelta;
	CQuality MaxPathReoderingDelta;
	CQuality BuiltPathPriorityDelta;
	std::int32_t BuiltPathQuota = 0;
	CQuality ExtraBuiltPathPriorityDelta;
	CQuality BuiltConstituentPriorityDelta;
	std::int32_t EmergencyPathQuota = 0;
	CQuality ExtraEmergencyPathPriorityDelta;
};

struct PreciseGraphGeneratorSettings : CSettingsGroup<PreciseGraphGeneratorSettings> {
	std::int32_t MinNumberOfGenericConstituents = 0;
	double MinNumberOfConstituentsCoeff = 0;
	double InitialNumberOfPathsCoeff = 0;
	double MaxNumberOfPathsCoeff = 0;
	double MaxNumberOfConstituentsCoeff = 0;
	std::int32_t MaxNumberOfTrees = 0;
	double MaxNumberOfTreesCoeff = 0;
	CQuality MaxQualityDelta;
	std::int32_t MaxNumberOfConstituentsFromSingleGenerator = 0;
};

struct PreciseSyntacticSettings : CSettingsGroup<PreciseSyntacticSettings> {
	std::int32_t MaxSyntacticIterations = 0;
	double MaxSyntacticIterationsCoeff = 0;
	std::int32_t MaxBuiltSemanticStructures = 0;
	std::int32_t MinSuccessfulSyntacticIterations = 0;
	std::int32_t MaxEmptyLoops = 0;
	std::int32_t MaxCheckedNonTreeLinkSet = 0;
	std::int32_t DefaultMaxNonTreeLinkSetIterations = 0;
	CQuality ExtraNonTreeLinkSetCutOffDelta;
	std::int32_t MinSuccessfulNonTreeLinkSetsForSyntacticIteration = 0;
	std::int32_t MaxSuccessfulNonTreeLinkSetsForSyntacticIteration = 0;
	double SuccessfulNonTreeLinkSetsDeltaForSyntacticIteration = 0;
	std::int32_t MaxSemanticIterations = 0;
	double AverageNonTreeLinkSetIterations = 0;
	// Must stay a double: the built-in value of FastMode_ExtraLongSentence is 0.61, which an
	// integer would turn into 0.
	double AverageSemanticIterations = 0;
	std::int32_t MaxSemanticStructuresForNonTreeLinkSet = 0;
	std::int32_t MinSemanticStructuresForNonTreeLinkSet = 0;
	double SemanticStructuresDeltaForNonTreeLinkSet = 0;
	double SemanticStructuresDeltaForSyntacticIteration = 0;
	std::int32_t MaxTotalBuiltSyntacticStructures = 0;
};

struct IntermediateGraphSettings : CSettingsGroup<IntermediateGraphSettings> {
	std::int32_t MaxNumberOfArcs = 0;
	std::int32_t MaxEmergencyArcLength = 0;
	CQuality MaxQualityDelta;
	std::int32_t DefaultMaxNumberOfMiniArcs = 0;
	std::int32_t MaxNumberOfMiniArcs = 0;
};

struct SemanticGraphSettings : CSettingsGroup<SemanticGraphSettings> {
	std::int32_t MaxDelayedTrees = 0;
	std::int32_t MaxDelayedTreeIterations = 0;
	std::int32_t MaxBadTrees = 0;
	std::int32_t MaxControlChainTreeGenerators = 0;
	std::int32_t MaxTreeGenerators = 0;
	std::int32_t MaxTreeGeneratorIterations = 0;
	CQuality ConstituentQualityDeltaCoeff;
	CQuality MaxTreeQualityDelta;
};

// Keeps no link to the options it was read from. When they change, build a new set.
struct CAnalysisProfileSettings {
	GenericGraphSettings GenericGraph;
	RoughEllipsisSettings RoughEllipsis;
	ChildSequencesGeneratorSettings ChildSequencesGenerator;
	PreciseGraphGeneratorSettings PreciseGraphGenerator;
	PreciseSyntacticSettings PreciseSyntactic;
	IntermediateGraphSettings IntermediateGraph;
	SemanticGraphSettings SemanticGraph;
};

// Doesn't look at the options, so calling it on a set that is in use puts back the built-in values
// of the profile.
void ApplyProfileDefaults(CAnalysisProfileSettings& settings, TAnalysisProfile profile);
// The built-in settings of a profile, changed as the options say.
CAnalysisProfileSettings BuildProfileSettings(const CEngineDebugInfoIni& options, TAnalysisProfile profile);
// Writes each profile as an option file into the folder, to look at and to start from.
void SaveAllProfilesToIni(const CEngineDebugInfoIni& options, std::u16string_view folder);
