#include "foundation/EngineProfile.h"

#include "base/Path.h"

#include <filesystem>

namespace {

CEngineDebugInfoIni Options(std::initializer_list<std::u16string_view> lines)
{
	CEngineDebugInfoIni options;
	options.ParseLines(CArray<CUnicodeString>(lines.begin(), lines.end()));
	return options;
}

} // namespace

TEST(EngineProfile, OptionsModeAndLengthChooseTheProfiles)
{
	struct CCase {
		TAnalysisMode Mode;
		int SentenceLength;
		std::u16string_view Option;
		std::vector<TAnalysisProfile> Passes;
	};
	const CCase cases[] = {
		{AM_Normal, 30, u"", {AP_Pass0, AP_Pass1}},
		{AM_Normal, 31, u"", {AP_LongSentence}},
		{AM_Normal, 51, u"", {AP_ExtraLongSentence}},
		{AM_Normal, 9, u"DisableSecondPass=1", {AP_Pass0}},
		{AM_Normal, 9, u"DisableSecondPass=2", {AP_Pass0, AP_Pass1}},
		{AM_Normal, 9, u"Mode=Fast", {AP_FastMode}},
		{AM_Normal, 31, u"Mode=Fast", {AP_FastModeLongSentence}},
		{AM_Normal, 51, u"Mode=Fast", {AP_FastModeExtraLongSentence}},
		{AM_Normal, 9, u"Mode=fast", {AP_Pass0, AP_Pass1}},
		{AM_Normal, 99, u"Profile=Custom", {AP_Custom}},
		{AM_Fast, 9, u"Profile=Pass_1", {AP_Pass1}},
		{AM_Normal, 9, u"Profile=pass_1", {AP_Pass0, AP_Pass1}},
		{AM_Parallel, 9, u"", {AP_Parallel}},
		{AM_Parallel, 40, u"", {AP_LongSentence}},
		{AM_Statistics, 99, u"", {AP_Statistics}},
		{AM_NoCutoffs, 99, u"", {AP_NoCutoffs}},
		{AM_Custom, 99, u"", {AP_NoCutoffs}},
	};
	CEngineProfile profile;
	for (const CCase& test : cases) {
		profile.SetRequestedMode(test.Mode);
		profile.SelectProfile(Options({u"[Analysis]", u"x=", test.Option.empty() ? u"y=" : test.Option}),
		                      test.SentenceLength);
		std::vector<TAnalysisProfile> passes;
		for (int pass = 0; pass < profile.NumberOfPasses(); ++pass) {
			profile.SetPass(pass);
			passes.push_back(profile.CurrentProfile());
		}
		EXPECT_EQ(passes, test.Passes) << test.Mode << " " << test.SentenceLength << " " << Utf8Str(test.Option);
		EXPECT_THROW(profile.SetPass(profile.NumberOfPasses()), CInternalException);
	}

	profile.Reset();
	EXPECT_THROW(profile.GetCurrentSettings(), CInternalException);
	EXPECT_THROW(profile.SelectProfile({}, 9), CInternalException);
}

TEST(EngineProfile, OptionsChangeSingleSettings)
{
	const CEngineDebugInfoIni options = Options({
		u"[PreciseGraphGeneratorSettings_FastMode]",
		u"MaxNumberOfTrees=100",
		u"MaxNumberOfTreesCoeff=2.5",
		u"[PreciseGraphGeneratorSettings]",
		u"MaxNumberOfTrees=1",
		u"[GenericGraphSettings_Pass_0]",
		u"MinAttachmentQuality = -4,35",
		u"MaxNumberOfParents = abc",
		u"WeightTableIndex = 5",
		u"=7",
	});
	const CAnalysisProfileSettings fast = BuildProfileSettings(options, AP_FastMode);
	EXPECT_EQ(fast.PreciseGraphGenerator.MaxNumberOfTrees, 100);
	EXPECT_EQ(fast.PreciseGraphGenerator.MaxNumberOfTreesCoeff, 2.5);
	EXPECT_EQ(fast.PreciseGraphGenerator.MaxQualityDelta, CQuality(3451));

	const CAnalysisProfileSettings usual = BuildProfileSettings(options, AP_Pass0);
	EXPECT_EQ(usual.PreciseGraphGenerator.MaxNumberOfTrees, 219);
	EXPECT_EQ(usual.GenericGraph.MinAttachmentQuality, CQuality(-4454));
	EXPECT_EQ(usual.GenericGraph.MaxNumberOfParents, 22);
	EXPECT_EQ(usual.GenericGraph.WeightTableIndex, 0);
}

TEST(EngineProfile, SavedProfilesReadBackTheSame)
{
	const std::filesystem::path folder = std::filesystem::path(testing::TempDir()) / "profiles";
	std::filesystem::create_directories(folder);
	SaveAllProfilesToIni(Options({u"[SemanticGraphSettings_Statistics]", u"MaxBadTrees=31"}),
	                     UnicodeStr(folder.native()));

	CEngineDebugInfoIni saved;
	saved.Load(UnicodeStr((folder / "AnalysisProfile_Statistics.ini").native()));
	EXPECT_EQ(saved.GetValue(u"SemanticGraphSettings_Statistics", u"MaxBadTrees"), u"31");
	EXPECT_EQ(saved.GetValue(u"ChildSequencesGeneratorSettings_Statistics", u"MinPathReoderingDelta"), u"-0.2");
	saved.Load(UnicodeStr((folder / "AnalysisProfile_Pass_0.ini").native()));
	EXPECT_EQ(saved.GetValue(u"GenericGraphSettings_Pass_0", u"MinAttachmentQuality"), u"-4.35");
	EXPECT_EQ(saved.GetValue(u"PreciseGraphGeneratorSettings_Pass_0", u"MaxNumberOfPathsCoeff"), u"564.6");
	EXPECT_EQ(saved.FindSection(u"GenericGraphSettings_Pass_0")->Entries().size(), 11) << "the last setting has no key";

	EXPECT_EQ(BuildProfileSettings(saved, AP_Pass0).PreciseSyntactic.MaxSyntacticIterationsCoeff, 5.12);
	std::filesystem::remove_all(folder);
}
