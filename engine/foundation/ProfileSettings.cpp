/*
 * Fills, reads and writes the limits of an analysis profile by walking tables, one for each group
 * of settings. A row ties an option key to a member pointer and to one built-in value per profile,
 * so the same row serves the defaults, the options and the saved files. BuildProfileSettings sets
 * the built-in values first and then lets the options replace them; SaveAllProfilesToIni does this
 * for each profile and writes out the result. The number of a profile is the column in the rows,
 * so the tables depend on the order of TAnalysisProfile.
 */
#include "foundation/ProfileSettings.h"

#include "base/Path.h"

#include <variant>

namespace {

using CProfileValues = std::array<double, AP_Count>;

// One row of a group's table. The variant holds a pointer to a member of one of three types, and
// std::visit picks the conversion, reading or writing that fits. A field of a fourth type needs
// another alternative here and a ValueText overload.
template <class TGroup>
struct CSetting {
	// An empty key keeps the setting out of ReadOptions and WriteToIni, while ApplyDefaults still
	// sets it.
	std::u16string_view Key;
	std::variant<std::int32_t TGroup::*, double TGroup::*, CQuality TGroup::*> Member;
	// A double holds each std::int32_t exactly, so one array type serves integers too, even
	// 2147483647. A list that is too short still compiles and is filled up with 0, so a new
	// profile needs a value added to each row that is written out in full.
	CProfileValues BuiltIn; // qualities in units
};

constexpr CProfileValues InEveryProfile(double value)
{
	// Left without values at first, which a constexpr function may do as long as nothing is read
	// before fill has written it.
	CProfileValues values;
	values.fill(value);
	return values;
}

// A group without a GROUP line below would compile with an empty name, and its section would be
// called just _FastMode, so add the line together with the group.
template <class TGroup>
constexpr std::u16string_view GroupName;
// Declared without a body, so a group that lacks a table fails the build. The specialisations
// below need not name their group after SettingsOf, because it is deduced from the return type.
template <class TGroup>
std::span<const CSetting<TGroup>> SettingsOf();

// The empty u"" literal joins the narrow text made by #name and turns the whole into UTF-16. The
// section is thus named after the struct, and renaming the struct renames the section in option
// files.
#define GROUP(name) \
	template <>     \
	constexpr std::u16string_view GroupName<name> = u"" #name
GROUP(GenericGraphSettings);
GROUP(RoughEllipsisSettings);
GROUP(ChildSequencesGeneratorSettings);
GROUP(PreciseGraphGeneratorSettings);
GROUP(PreciseSyntacticSettings);
GROUP(IntermediateGraphSettings);
GROUP(SemanticGraphSettings);
#undef GROUP

// A row for each setting, its values in the order of the profiles: Pass_0, Pass_1, LongSentence, ExtraLongSentence,
// Parallel, FastMode, FastMode_LongSentence, FastMode_ExtraLongSentence, Statistics, NoCutoffs, Custom.
// clang-format off
#define SETTING(name) u"" #name, &TGroup::name

template <>
std::span<const CSetting<GenericGraphSettings>> SettingsOf()
{
	using TGroup = GenericGraphSettings;
	// SETTING makes both the key and the member pointer from one name, so they can't drift apart.
	// The table is static because the returned span only refers to it. Column 5, counted from 0,
	// is FastMode: MinAttachmentQuality is -2263 there. The integer limits of NoCutoffs are the
	// largest std::int32_t, so adding to one of them would overflow.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MinAttachmentQuality),             {-4454, -15360, -4710, -4710, -15360, -2263, -2836, -3308, -15360,  -10240000, -4096}},
		{SETTING(MaxAttachmentDistance),            {   40,     40,    40,    50,     40,    34,    40,    40,     50, 2147483647,    20}},
		{SETTING(MaxConjunctionDistance),           {   28,     40,    40,    50,     40,    30,    40,    37,     50, 2147483647,    30}},
		{SETTING(MaxNumberOfFillers),               {    4,      4,     4,     3,      4,     9,     4,     5,      4, 2147483647,     3}},
		{SETTING(MaxNumberOfParents),               {   22,     15,    10,    10,     15,    20,    16,     7,     15, 2147483647,    10}},
		{SETTING(ParentAttachmentQualityThreshold), {-2396,  -3072, -2560, -2048,  -3072, -2488, -2038, -2304,  -5120,  -10240000, -2048}},
		{SETTING(HomonymQualityThreshold),          {-3912,  -3072, -2560, -2560,  -3072, -2755, -3574, -2273,  -5120,  -10240000, -2560}},
		{SETTING(ThresholdNumberOfArcs),            {    8,      5,     5,     5,     10,     5,     1,     3,     10, 2147483647,     5}},
		{SETTING(ThresholdArcQualityDelta),         {-2304,  -5120, -5120, -3072, -10240, -1618, -4588, -2396, -10240,  -10240000, -2560}},
		{SETTING(MaxMinigraphQualityDelta),         {-2990,  -5120, -4096, -4096, -10240, -3410, -1065, -2714, -10240,  -10240000, -2048}},
		{SETTING(InitialMinigraphQualityDelta),     { -666,  -1024, -1024, -1024,  -1024,  -471,  -973,  -758,  -1024,      -1024, -1024}},
		{{}, &TGroup::WeightTableIndex,             {    0,      1,     2,     2,     -1,     0,     2,    -1,     -1,         -1,    -1}},
	};
	return settings;
}

template <>
std::span<const CSetting<RoughEllipsisSettings>> SettingsOf()
{
	using TGroup = RoughEllipsisSettings;
	// The distances of NoCutoffs are 65535 here, not the largest integer as in the table above, so
	// two of them can still be added in std::int32_t: 131070.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MaxEllipsisAttachmentDistance),            {   10,     15,    10,    15,     15,     5,     8,     6,     15,     65535,     7}},
		{SETTING(MaxEllipsisAnchorAttachmentDistance),      {    7,     15,     8,     5,     15,    15,     6,    10,     15,     65535,     7}},
		{SETTING(MaxEllipsisToEllipsisAttachmentDistance),  {    4,      8,     5,     4,      8,     4,     3,     5,      8,     65535,     4}},
		{SETTING(MaxEllipsisConjunctionDistance),           {   18,     30,    20,    15,     30,    17,    19,    16,     30,     65535,    15}},
		{SETTING(MaxEllipsisToEllipsisConjunctionDistance), {   12,     15,     7,     5,     15,     8,     7,     5,     10,     65535,    10}},
		{SETTING(MaxDistanceToController),                  {   17,     20,    15,    15,     20,    17,    15,    17,     20,     65535,    20}},
		{SETTING(EllipsisTemplateQuality),                  {-1823, -10240, -5632, -2048, -10240, -1157, -1239, -1372, -10240, -10240000, -2048}},
		{SETTING(EllipsisMatchingQuality),                  { -707,  -2048, -1536, -1024,  -2048,  -543,  -563,  -522,  -5120, -10240000, -1024}},
		{SETTING(SimilarItemQualityDelta),                  { 2284,      0,  2048,  2048,      0,  2857,   328,   461,      0,         0,  2048}},
	};
	return settings;
}

template <>
std::span<const CSetting<ChildSequencesGeneratorSettings>> SettingsOf()
{
	using TGroup = ChildSequencesGeneratorSettings;
	// These settings don't differ between profiles until options change them. To give one profile
	// its own value, replace the call in that row by a list of eleven values.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MinAllowedFailedPathCount),       InEveryProfile(4)},
		{SETTING(FailedPathPenalty),               InEveryProfile(-51)},
		{SETTING(MinPathReoderingDelta),           InEveryProfile(-205)},
		{SETTING(MaxPathReoderingDelta),           InEveryProfile(-1024)},
		{SETTING(BuiltPathPriorityDelta),          InEveryProfile(-205)},
		{SETTING(BuiltPathQuota),                  InEveryProfile(5)},
		{SETTING(ExtraBuiltPathPriorityDelta),     InEveryProfile(-51)},
		{SETTING(BuiltConstituentPriorityDelta),   InEveryProfile(-1024)},
		{SETTING(EmergencyPathQuota),              InEveryProfile(50)},
		{SETTING(ExtraEmergencyPathPriorityDelta), InEveryProfile(-512)},
	};
	return settings;
}

template <>
std::span<const CSetting<PreciseGraphGeneratorSettings>> SettingsOf()
{
	using TGroup = PreciseGraphGeneratorSettings;
	// Whether a fraction survives depends on the type of the field, not on the row: 6.81 stays as
	// it is in MinNumberOfConstituentsCoeff, a double, but would become 3 if written as 3.9 in the
	// integer row above it, with no warning.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MinNumberOfGenericConstituents),             {    3,     5,     5,     5,     5,      4,     6,      8,     5,     5,     5}},
		{SETTING(MinNumberOfConstituentsCoeff),               { 6.81,   7.0,   7.0,   7.0,   7.0,   5.25,  2.28,    2.1,   7.0,   7.0,   7.0}},
		{SETTING(InitialNumberOfPathsCoeff),                  {24.71,  40.0,  40.0,  40.0,  40.0,   11.1, 17.95,  29.72,  40.0,  40.0,  40.0}},
		{SETTING(MaxNumberOfPathsCoeff),                      {564.6, 600.0, 600.0, 600.0, 600.0, 311.13,  50.0, 233.25, 600.0, 600.0, 600.0}},
		{SETTING(MaxNumberOfConstituentsCoeff),               {  5.0,  50.0,  50.0,  50.0,  50.0,   5.19, 11.05,  19.47,  50.0,  50.0,  50.0}},
		{SETTING(MaxNumberOfTrees),                           {  219,   300,   300,   300,   300,    271,   138,    260,   300,   300,   300}},
		{SETTING(MaxNumberOfTreesCoeff),                      { 3.96,  15.0,  15.0,  15.0,  15.0,   1.12,  7.71,  14.01,  15.0,  15.0,  15.0}},
		{SETTING(MaxQualityDelta),                            { 5407, 10240, 10240, 10240, 10240,   3451,  4321,  10895, 10240, 10240, 10240}},
		{SETTING(MaxNumberOfConstituentsFromSingleGenerator), {   76,   100,   100,   100,   100,     35,   100,     52,   100,   100,   100}},
	};
	return settings;
}

template <>
std::span<const CSetting<PreciseSyntacticSettings>> SettingsOf()
{
	using TGroup = PreciseSyntacticSettings;
	// The order of the rows has no effect on the defaults. It is the order in which WriteToIni
	// sets the keys and ReadOptions asks for them.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MaxSyntacticIterations),                              {   55,   150,   150,   150,   150,    12,   22,   59,   150,   150,   150}},
		{SETTING(MaxSyntacticIterationsCoeff),                         { 5.12,   6.0,   6.0,   6.0,   6.0,  4.08, 3.23, 6.52,   6.0,   6.0,   6.0}},
		{SETTING(MaxBuiltSemanticStructures),                          {    4,    10,    10,    10,    10,     4,    6,    8,    10,    10,    10}},
		{SETTING(MinSuccessfulSyntacticIterations),                    {   10,    10,    10,    10,    10,     2,    4,    7,    10,    10,    10}},
		{SETTING(MaxEmptyLoops),                                       {    6,    15,    15,    15,    15,     3,    4,    5,    15,    15,    15}},
		{SETTING(MaxCheckedNonTreeLinkSet),                            {   25,   100,   100,   100,   100,    25,   31,   43,   100,   100,   100}},
		{SETTING(DefaultMaxNonTreeLinkSetIterations),                  {  500,   500,   500,   500,   500,   472,  394,  387,   500,   500,   500}},
		{SETTING(ExtraNonTreeLinkSetCutOffDelta),                      {-1290, -1024, -1024, -1024, -1024, -1741, -645, -266, -1024, -1024, -1024}},
		{SETTING(MinSuccessfulNonTreeLinkSetsForSyntacticIteration),   {    1,     2,     2,     2,     2,     1,    1,    1,     2,     2,     2}},
		{SETTING(MaxSuccessfulNonTreeLinkSetsForSyntacticIteration),   {    6,    10,    10,    10,    10,     3,    3,    3,    10,    10,    10}},
		{SETTING(SuccessfulNonTreeLinkSetsDeltaForSyntacticIteration), {  1.9,   2.0,   2.0,   2.0,   2.0,  2.42, 2.57, 1.42,   2.0,   2.0,   2.0}},
		{SETTING(MaxSemanticIterations),                               {   30,    30,    30,    30,    30,    15,   11,   29,    30,    30,    30}},
		{SETTING(AverageNonTreeLinkSetIterations),                     {  2.0,  10.0,  10.0,  10.0,  10.0,  5.19, 1.51, 1.72,  10.0,  10.0,  10.0}},
		{SETTING(AverageSemanticIterations),                           { 2.52,   2.0,   2.0,   2.0,   2.0,  1.74, 2.16, 0.61,   2.0,   2.0,   2.0}},
		{SETTING(MaxSemanticStructuresForNonTreeLinkSet),              {    8,    10,    10,    10,    10,     2,    2,    2,    10,    10,    10}},
		{SETTING(MinSemanticStructuresForNonTreeLinkSet),              {    1,     2,     2,     2,     2,     1,    1,    1,     2,     2,     2}},
		{SETTING(SemanticStructuresDeltaForNonTreeLinkSet),            {  2.5,   1.0,   1.0,   1.0,   1.0,  1.93,  2.5,  1.7,   1.0,   1.0,   1.0}},
		{SETTING(SemanticStructuresDeltaForSyntacticIteration),        { 2.58,   4.0,   4.0,   4.0,   4.0,  1.01, 3.41, 7.59,   4.0,   4.0,   4.0}},
		{SETTING(MaxTotalBuiltSyntacticStructures),                    {  335,   400,   400,   400,   400,    64,  370,  257,   400,   400,   400}},
	};
	return settings;
}

template <>
std::span<const CSetting<IntermediateGraphSettings>> SettingsOf()
{
	using TGroup = IntermediateGraphSettings;
	// MaxQualityDelta is a key of PreciseGraphGeneratorSettings as well. The section keeps the two
	// apart: for Pass_0 the built-in number is 1843 here and 5407 there.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MaxNumberOfArcs),            {  48,   50,   50,   50,   50,   42,   22,   37,   50,   50,   50}},
		{SETTING(MaxEmergencyArcLength),      {  26,   50,   50,   50,   50,   37,   48,   50,   50,   50,   50}},
		{SETTING(MaxQualityDelta),            {1843, 1024, 1024, 1024, 1024, 1720, 3789, 1587, 1024, 1024, 1024}},
		{SETTING(DefaultMaxNumberOfMiniArcs), {  14,   16,   16,   16,   16,    7,   13,   15,   16,   16,   16}},
		{SETTING(MaxNumberOfMiniArcs),        { 339,  500,  500,  500,  500,  346,  478,  419,  500,  500,  500}},
	};
	return settings;
}

template <>
std::span<const CSetting<SemanticGraphSettings>> SettingsOf()
{
	using TGroup = SemanticGraphSettings;
	// ConstituentQualityDeltaCoeff is a CQuality, so it is saved through FixedPointToString,
	// unlike the coefficients of the other groups, which are doubles.
	static constexpr CSetting<TGroup> settings[] = {
		{SETTING(MaxDelayedTrees),               {  4,   10,   10,   10,   10,   4,    4,    4,   10,   10,   10}},
		{SETTING(MaxDelayedTreeIterations),      {800, 1000, 1000, 1000, 1000, 661,  533, 1971, 1000, 1000, 1000}},
		{SETTING(MaxBadTrees),                   { 26,   30,   30,   30,   30,  28,   41,   24,   30,   30,   30}},
		{SETTING(MaxControlChainTreeGenerators), {  7,   10,   10,   10,   10,   5,    4,    9,   10,   10,   10}},
		{SETTING(MaxTreeGenerators),             { 37,   30,   30,   30,   30,  29,   46,   15,   30,   30,   30}},
		{SETTING(MaxTreeGeneratorIterations),    { 74,  100,  100,  100,  100, 127,  135,  165,  100,  100,  100}},
		{SETTING(ConstituentQualityDeltaCoeff),  {584,  205,  205,  205,  205, 881,  195,  922,  205,  205,  205}},
		{SETTING(MaxTreeQualityDelta),           {215, 1024, 1024, 1024, 1024, 512, 1382,  512, 1024, 1024, 1024}},
	};
	return settings;
}

#undef SETTING
// clang-format on

CUnicodeString SectionName(std::u16string_view group, TAnalysisProfile profile)
{
	// GenericGraphSettings with AP_Pass0 gives GenericGraphSettings_Pass_0. The profile indexes
	// the table of names unchecked, so AP_None must not get here.
	CUnicodeString name(group);
	name += u'_';
	name += AnalysisProfileTable[profile];
	return name;
}

// The type of the member picks the overload inside std::visit. A quality is written as fixed-point
// text, so it need not look like the number in the table.
CUnicodeString ValueText(std::int32_t value) { return UnicodeStr(value); }
CUnicodeString ValueText(double value) { return UnicodeStr(value); }
CUnicodeString ValueText(CQuality value) { return FixedPointToString(value); }

// Does the same with each group, in the order in which files have them.
template <class TSettings, class TAction>
void ForEachGroup(TSettings& settings, TAction action)
{
	// A new group needs a line here besides its table, its GROUP line and its explicit
	// instantiation; without it the group would keep its initialisers and be neither read nor
	// saved. TSettings may be const, which is how saving uses it.
	action(settings.GenericGraph);
	action(settings.RoughEllipsis);
	action(settings.ChildSequencesGenerator);
	action(settings.PreciseGraphGenerator);
	action(settings.PreciseSyntactic);
	action(settings.IntermediateGraph);
	action(settings.SemanticGraph);
}

} // namespace

template <class TGroup>
void CSettingsGroup<TGroup>::ApplyDefaults(TAnalysisProfile profile)
{
	// Valid because each group derives from CSettingsGroup of itself. The member pointers belong
	// to the derived struct and can't be applied to the base.
	TGroup& group = static_cast<TGroup&>(*this);
	for (const CSetting<TGroup>& setting : SettingsOf<TGroup>()) {
		// No range check: the profile must be below AP_Count, or this reads past the end of the
		// row.
		const double value = setting.BuiltIn[profile];
		// The expression group.*member is an lvalue, so decltype yields a reference type; the
		// reference has to be removed to name the type to convert to. For an integer member the
		// conversion drops any fraction.
		std::visit([&](auto member) { group.*member = std::remove_reference_t<decltype(group.*member)>(value); },
		           setting.Member);
	}
}

template <class TGroup>
void CSettingsGroup<TGroup>::ReadOptions(const CEngineDebugInfoIni& options, TAnalysisProfile profile)
{
	const COptionSection* section = options.FindSection(SectionName(GroupName<TGroup>, profile));
	// Without a section for this group and profile the values set before stay as they are.
	if (section == nullptr)
		return;
	TGroup& group = static_cast<TGroup&>(*this);
	for (const CSetting<TGroup>& setting : SettingsOf<TGroup>()) {
		// WeightTableIndex has no key, so it keeps the value of the profile. For the others the
		// field itself is passed on, and its type tells ReadValue what to read.
		if (!setting.Key.empty())
			std::visit([&](auto member) { section->ReadValue(setting.Key, group.*member); }, setting.Member);
	}
}

// Sets all settings that have a key, including those equal to the built-in ones, with the values
// the group holds now. The file object is only filled; saving it is left to the caller.
template <class TGroup>
void CSettingsGroup<TGroup>::WriteToIni(CIniFile& file, TAnalysisProfile profile) const
{
	const CUnicodeString section = SectionName(GroupName<TGroup>, profile);
	const TGroup& group = static_cast<const TGroup&>(*this);
	for (const CSetting<TGroup>& setting : SettingsOf<TGroup>()) {
		if (!setting.Key.empty())
			std::visit([&](auto member) { file.SetValue(section, setting.Key, ValueText(group.*member)); },
			           setting.Member);
	}
}

// The methods are defined in this source file, so other sources can link only to the groups
// instantiated here. These lines have to follow the specialisations of GroupName and SettingsOf,
// which must be declared before their first use.
template class CSettingsGroup<GenericGraphSettings>;
template class CSettingsGroup<RoughEllipsisSettings>;
template class CSettingsGroup<ChildSequencesGeneratorSettings>;
template class CSettingsGroup<PreciseGraphGeneratorSettings>;
template class CSettingsGroup<PreciseSyntacticSettings>;
template class CSettingsGroup<IntermediateGraphSettings>;
template class CSettingsGroup<SemanticGraphSettings>;

void ApplyProfileDefaults(CAnalysisProfileSettings& settings, TAnalysisProfile profile)
{
	// The groups have no common base, since each derives from a different CSettingsGroup, so a
	// generic lambda is compiled for each of them.
	ForEachGroup(settings, [&](auto& group) { group.ApplyDefaults(profile); });
}

CAnalysisProfileSettings BuildProfileSettings(const CEngineDebugInfoIni& options, TAnalysisProfile profile)
{
	CAnalysisProfileSettings settings;
	// The defaults must come first, or they would wipe out the options. If the section
	// SemanticGraphSettings_Pass_0 sets MaxBadTrees to 12, the field is 26 after this line and 12
	// after the next, while settings without an option keep their built-in values.
	ApplyProfileDefaults(settings, profile);
	ForEachGroup(settings, [&](auto& group) { group.ReadOptions(options, profile); });
	return settings;
}

void SaveAllProfilesToIni(const CEngineDebugInfoIni& options, std::u16string_view folder)
{
	// Stops before AP_Count, so AP_None, which has the same number, is not taken for a profile.
	for (int i = 0; i < AP_Count; ++i) {
		const auto profile = static_cast<TAnalysisProfile>(i);
		// The first file is AnalysisProfile_Pass_0.ini. The names in AnalysisProfileTable
		// therefore have to be distinct and fit for file names.
		CIniFile file(MergePath(folder, Format(u"AnalysisProfile_%0.ini", {AnalysisProfileTable[profile]})));
		// Built with the options applied, so the files show the limits in force and not just the
		// built-in ones.
		const CAnalysisProfileSettings settings = BuildProfileSettings(options, profile);
		ForEachGroup(settings, [&](const auto& group) { group.WriteToIni(file, profile); });
		// After all groups, since they share this one file, each with its own section.
		file.Save();
	}
}
