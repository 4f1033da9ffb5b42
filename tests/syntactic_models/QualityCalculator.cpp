#include "syntactic_models/QualityCalculator.h"

#include "base/ObjectRegistry.h"
#include "dictionary/DictionaryRegistry.h"
#include "modules/neural/Model.h"
#include "sembra/QualityCalculatorSettings.h"
#include "support/CompiledDictionary.h"

#include <filesystem>

namespace {

using namespace DictionaryWriter;

constexpr std::uint16_t English = 1033;

// An option file in a folder of its own, beside which the changed qualities are saved.
class COptionFile {
public:
	COptionFile() : folder(TempFile::New(u"options", u""))
	{
		std::filesystem::remove(Utf8Str(folder));
		std::filesystem::create_directory(Utf8Str(folder));
	}
	~COptionFile() { std::filesystem::remove_all(Utf8Str(folder)); }

	CEngineDebugInfoIni Load(std::string_view text) const
	{
		const CUnicodeString path = MergePath(folder, u"Engine.ini");
		CFile file(path, TFileMode::Create);
		file.Write(text.data(), static_cast<int>(text.size()));
		file.Close();
		CEngineDebugInfoIni options;
		options.Load(path);
		return options;
	}
	std::string GetSaved(std::u16string_view section, std::u16string_view key) const
	{
		return Utf8Str(CIniFile(MergePath(folder, u"ChangedQualities.ini")).GetValue(section, key, u"nothing"));
	}

private:
	const CUnicodeString folder;
};

class CTestModel : public Zentha::IModel {
public:
	int GetClassCount() const override { return classCount; }
	void Classify(const Zentha::CSparseFloatVector&, Zentha::CClassificationResult&) const override {}
	void Serialize(CArchive& archive) override { archive.SerializeSmallValue(classCount); }

private:
	int classCount = 2;
};
const CClassRegistration<CTestModel> modelRegistration(u"Test.Model");

CRecord statisticsWith(TStatisticsTable table, CLabel label)
{
	CRecord header;
	for (int i = 0; i < 30; ++i)
		header.Reference(i == static_cast<int>(table) ? label : CLabel());
	return header;
}

} // namespace

TEST(QualityCalculator, ParametersComeFromTheDictionaryAndThenFromTheOptions)
{
	CDictionary description(English);
	description.QualityParameters = {{u"CollocationQuality", 900}, {u"collocationsynthesisquality", 900}};
	const CCompiledDictionary dictionary(description);
	const COptionFile file;
	CQualityCalculator calculator(*dictionary);
	const CQualityParameters& parameters = calculator.Parameters();
	EXPECT_EQ(parameters.EmergencySentencePrefixQualityFactor, CQuality(20480));
	EXPECT_EQ(parameters.ZeroQualityFrequency.ToReal(), 44.78515625);
	EXPECT_EQ(parameters.CollocationQuality, CQuality(900));
	EXPECT_EQ(parameters.CollocationSynthesisQuality, CQuality()) << "dictionaries spell names exactly";

	calculator.ApplySettings(file.Load("[Quality]\nCollocationQuality=1,5\nbadlinearorderpenalty=-10\n"
	                                   "TermOrderPenalty=high\nSaveQualitiesChangedByIni=true"));
	EXPECT_EQ(parameters.CollocationQuality, CQuality(1536));
	EXPECT_EQ(calculator.LexicalBase().Parameters().CollocationQuality, CQuality(900));
	EXPECT_EQ(parameters.BadLinearOrderPenalty, CQuality(-10240));
	EXPECT_EQ(parameters.TermOrderPenalty, CQuality(-512));
	EXPECT_EQ(file.GetSaved(u"Quality", u"BadLinearOrderPenalty"), "-12.0");
	EXPECT_EQ(file.GetSaved(u"Quality", u"TermOrderPenalty"), "-0.5");
	EXPECT_EQ(file.GetSaved(u"Quality", u"CollocationQuality"), "0.879");

	calculator.ApplySettings(file.Load("[Quality]\nTermOrderPenalty=-1"));
	EXPECT_EQ(parameters.CollocationQuality, CQuality(1536));
	EXPECT_EQ(file.GetSaved(u"Quality", u"TermOrderPenalty"), "-0.5") << "nobody asked for this change";
}

TEST(QualityCalculator, OptionsSwitchStatistics)
{
	struct CCase {
		std::u16string_view Key, Value;
		bool CStatisticsSwitches::*Switch;
		bool IsOn;
	};
	const CCase cases[] = {
		{u"DisableTreeLinkStatistics", u"0", &CStatisticsSwitches::TreeLinks, true},
		{u"DisableTreeLinkStatistics", u"2", &CStatisticsSwitches::TreeLinks, false},
		{u"DisableClassFrequencyStatistics", u"1", &CStatisticsSwitches::ClassFrequency, false},
		{u"DisableTreeLinkDistanceStatistics", u"no", &CStatisticsSwitches::TreeLinkDistance, true},
		{u"DisableLexicalClassPairsStatistics", u"1", &CStatisticsSwitches::LexicalClassPairs, false},
		{u"DisableLexemesFrequency", u"-1", &CStatisticsSwitches::LexemeFrequency, false},
	};
	for (const CCase& test : cases) {
		CEngineDebugInfoIni options;
		options.SetValue(u"Statistics", test.Key, test.Value);
		CStatisticsSwitches switches;
		switches.ReadOptions(options);
		EXPECT_EQ(switches.*test.Switch, test.IsOn) << Utf8Str(test.Key) << "=" << Utf8Str(test.Value);
		options.SetValue(u"Statistics", test.Key, u"no");
		switches.ReadOptions(options);
		EXPECT_EQ(switches.*test.Switch, test.IsOn) << "what is no number changes nothing";
	}

	CEngineDebugInfoIni options;
	options.SetValue(u"Statistics", u"UserStatisticsBonusShare", u"0.5");
	options.SetValue(u"Statistics", u"StatisticalQualityCoeff", u"0.3");
	CStatisticsSwitches switches;
	switches.ReadOptions(options);
	EXPECT_EQ(switches.UserStatisticsBonusShare, CQuality(512));
	EXPECT_EQ(switches.StatisticalQualityCoeff, CQuality(307));
	options.SetValue(u"Statistics", u"UserStatisticsBonusShare", u"1.5");
	EXPECT_THROW(switches.ReadOptions(options), CInternalException);
}

TEST(QualityCalculator, ReadsItsModelOnce)
{
	const auto modelOf = [](std::u16string_view className, int missingBytes) {
		CMemoryFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		archive.WriteString(className);
		archive.WriteSmallValue(7);
		archive.Close();
		std::vector<std::byte>& bytes = file.Blob()->Bytes;
		const int size = static_cast<int>(bytes.size());
		bytes.resize((size + 3) / 4 * 4);

		CDictionary description(English);
		CRecord data;
		for (std::size_t i = 0; i < bytes.size(); ++i)
			data.Bits(8, static_cast<std::uint32_t>(bytes[i]));
		const CLabel blob =
			description.Image.Add(CRecord().Int32(size + missingBytes).Reference(description.Image.Add(data)));
		description.Set(&CMainHeader::Statistics,
		                description.Image.Add(statisticsWith(TStatisticsTable::ReferentialControlModel, blob)));
		const CCompiledDictionary dictionary(description);
		CQualityCalculator calculator(*dictionary);
		const Zentha::IModel* model = calculator.GetReferentialControlModel();
		EXPECT_EQ(calculator.GetReferentialControlModel(), model);
		return model->GetClassCount();
	};
	EXPECT_EQ(modelOf(u"Test.Model", 0), 7);
	EXPECT_THROW(modelOf(u"Test.Model", 1 << 20), CCheckException) << "more than the dictionary has";
	EXPECT_THROW(modelOf(u"Test.NoModel", 0), CCheckException);
	EXPECT_THROW(modelOf(u"QualityCalcualatorSettings", 0), CInternalException);

	CDictionary description(English);
	const CCompiledDictionary dictionary(description);
	EXPECT_EQ(CQualityCalculator(*dictionary).GetReferentialControlModel(), nullptr);
}

TEST(QualityCalculatorSettings, ShowsTheParametersOfALanguage)
{
	constexpr std::uint16_t Russian = 1049;
	const auto settings = CreateObject<SembraEngine::IQualityCalculatorSettings>(u"QualityCalcualatorSettings");
	EXPECT_THROW(settings->GetParameterCount(), CInternalException);
	EXPECT_THROW(settings->GetParameterValue(0), CInternalException);

	CDictionary description(Russian);
	description.QualityParameters = {{u"AdditionalEllipsisPenalty", -5}};
	const CUnicodeString path = TempFile::New(u"dictionary", u".bin");
	description.Write(path);
	ISenseStore::Instance().SetDictionaryPath(Russian, path);
	settings->SetDictionary(Russian);
	EXPECT_THROW(settings->SetDictionary(2052), CCheckException);
	ISenseStore::Instance().SetDictionaryPath(Russian, u"");
	TempFile::Delete(path);

	ASSERT_EQ(settings->GetParameterCount(), 143);
	EXPECT_EQ(settings->GetParameterValue(0), -5);
	EXPECT_EQ(settings->GetParameterName(5), u"AlternativeRepresenationPenalty");
	EXPECT_EQ(settings->GetParameterValue(44), 20480);
	EXPECT_EQ(settings->GetParameterName(142), u"BaseCollocationQualityCoeff");
	EXPECT_THROW(settings->GetParameterName(143), CInternalException);
	EXPECT_THROW(settings->GetParameterValue(-1), CInternalException);
}
