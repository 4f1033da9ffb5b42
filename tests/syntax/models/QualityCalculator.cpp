/*
 * Checks where a quality calculator gets its numbers: first from a dictionary, then from engine
 * options that override them. The tests build a dictionary description, write or open it as a real
 * dictionary, put a calculator on top and compare what it answers before and after ApplySettings.
 * Qualities are fixed-point numbers with 1024 units to 1.0, so expected values appear either as
 * raw units or as reals. Options reach the calculator through an ini file in a temporary folder,
 * where the values they replace are saved and read back. The remaining tests cover the statistics
 * switches, loading the neural model and the settings object that lists parameters by index.
 */
#include "syntax/models/QualityCalculator.h"
#include "support/Languages.h"

#include "base/ObjectRegistry.h"
#include "dictionary/TestDictionary.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary/rules/SlotControlRule.h"
#include "modules/neural/Model.h"
#include "sembra/QualityCalculatorSettings.h"
#include "support/LanguagePair.h"

#include <filesystem>

namespace {

using namespace DictionaryWriter;

// An option file in a folder of its own, beside which the changed qualities are saved.
class COptionFile {
public:
	COptionFile() : folder(TempFile::New(u"options", u""))
	{
		// The path must be free before the folder is made, because create_directory fails where a
		// plain file stands. Removing a path that doesn't exist does no harm.
		std::filesystem::remove(Utf8Str(folder));
		std::filesystem::create_directory(Utf8Str(folder));
	}
	// Takes the option file and the saved qualities along with the folder.
	~COptionFile() { std::filesystem::remove_all(Utf8Str(folder)); }

	// Rewrites Engine.ini on every call but leaves ChangedQualities.ini alone, so one test can
	// apply several option texts in turn and watch what gathers in the saved file.
	CEngineDebugInfoIni Load(std::string_view text) const
	{
		const CUnicodeString path = MergePath(folder, u"Engine.ini");
		CFile file(path, TFileMode::Create);
		file.Write(text.data(), static_cast<int>(text.size()));
		// Closed before it is loaded by its path, so that the whole text is on disk by then.
		file.Close();
		CEngineDebugInfoIni options;
		options.Load(path);
		return options;
	}
	// Opens the saved file anew each time, so it sees the latest ApplySettings. A key that was not
	// saved gives "nothing", which can't be mistaken for a number.
	std::string GetSaved(std::u16string_view section, std::u16string_view key) const
	{
		return Utf8Str(CIniFile(MergePath(folder, u"ChangedQualities.ini")).GetValue(section, key, u"nothing"));
	}

private:
	const CUnicodeString folder;
};

} // namespace

TEST(QualityCalculator, ParametersComeFromTheDictionaryAndThenFromTheOptions)
{
	CDictionary description(English);
	description.QualityParameters = {{u"CollocationQuality", 900}, {u"collocationsynthesisquality", 900}};
	const COpenedDictionary dictionary(description);
	const COptionFile file;
	CQualityCalculator calculator(dictionary);
	// A reference, not a copy: the checks after each ApplySettings read the calculator's current
	// values through it.
	const CQualityParameters& parameters = calculator.Parameters();
	EXPECT_EQ(parameters.EmergencySentencePrefixQualityFactor, CQuality(20480));
	// As raw units this is 45860, since 45860 / 1024 = 44.78515625.
	EXPECT_EQ(parameters.ZeroQualityFrequency.ToReal(), 44.78515625);
	EXPECT_EQ(parameters.CollocationQuality, CQuality(900));
	EXPECT_EQ(parameters.CollocationSynthesisQuality, CQuality()) << "dictionaries spell names exactly";

	// Tries the lenient side of option parsing: a comma as decimal sign (1.5 * 1024 = 1536), a key
	// in lower case, and a word instead of a number, which leaves TermOrderPenalty at -512.
	calculator.ApplySettings(file.Load("[Quality]\nCollocationQuality=1,5\nbadlinearorderpenalty=-10\n"
	                                   "TermOrderPenalty=high\nSaveQualitiesChangedByIni=true"));
	EXPECT_EQ(parameters.CollocationQuality, CQuality(1536));
	// Options change the calculator's own parameters; those of the lexical base keep the
	// dictionary's 900.
	EXPECT_EQ(calculator.LexicalBase().Parameters().CollocationQuality, CQuality(900));
	EXPECT_EQ(parameters.BadLinearOrderPenalty, CQuality(-10240));
	EXPECT_EQ(parameters.TermOrderPenalty, CQuality(-512));
	// What is saved is the value from before the options, written as a real: 900 / 1024 becomes
	// 0.879. TermOrderPenalty is saved although its option could not be read.
	EXPECT_EQ(file.GetSaved(u"Quality", u"BadLinearOrderPenalty"), "-12.0");
	EXPECT_EQ(file.GetSaved(u"Quality", u"TermOrderPenalty"), "-0.5");
	EXPECT_EQ(file.GetSaved(u"Quality", u"CollocationQuality"), "0.879");

	// The penalty is already -10 here, yet the saved value must remain the one from before any
	// options.
	calculator.ApplySettings(file.Load("[Quality]\nBadLinearOrderPenalty=-10\nSaveQualitiesChangedByIni=1"));
	EXPECT_EQ(file.GetSaved(u"Quality", u"BadLinearOrderPenalty"), "-12.0") << "at the second request, too";

	// A second calculator on the same dictionary adds its key to the saved file and keeps the
	// entries of the first.
	CQualityCalculator(dictionary).ApplySettings(file.Load("[Quality]\nUserClassBonus=2\nSaveQualitiesChangedByIni=1"));
	EXPECT_EQ(file.GetSaved(u"Quality", u"UserClassBonus"), "1.0");
	EXPECT_EQ(file.GetSaved(u"Quality", u"TermOrderPenalty"), "-0.5") << "an engine has two calculators, but one file";

	// Options add up over calls: CollocationQuality isn't named here and keeps the 1.5 of the
	// first call.
	calculator.ApplySettings(file.Load("[Quality]\nTermOrderPenalty=-1"));
	EXPECT_EQ(parameters.CollocationQuality, CQuality(1536));
	EXPECT_EQ(file.GetSaved(u"Quality", u"TermOrderPenalty"), "-0.5") << "nobody asked for this change";
}

TEST(QualityCalculator, OptionsSwitchStatistics)
{
	struct CCase {
		std::u16string_view Key, Value;
		// Points to the flag that the key controls, so a single loop can check different switches.
		bool CStatisticsSwitches::*Switch;
		bool IsOn;
	};
	// The keys say "Disable", so the flag is the reverse of the number: 0 leaves it on, and any
	// other number tried here, even -1, turns it off. The row with "no" shows that its switch
	// starts out on.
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
		// Reads into the same switches again, so a flag turned off must stay off and not fall back
		// to its default.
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
	// 0.3 * 1024 is 307.2, and the fraction is dropped.
	EXPECT_EQ(switches.StatisticalQualityCoeff, CQuality(307));
	// A share above 1 is refused with an exception, not cut down to 1.
	options.SetValue(u"Statistics", u"UserStatisticsBonusShare", u"1.5");
	EXPECT_THROW(switches.ReadOptions(options), CInternalException);
}

TEST(QualityCalculator, OptionsReplaceTheQualitiesOfObjects)
{
	// Objects of every kind, with their qualities as the only field that isn't 0.
	struct CKind {
		std::u16string_view Section;
		// Index of the 32-bit word that holds the quality, out of WordCount words in the object's
		// record.
		int QualityWord;
		int WordCount;
		// Header field that leads to the table of these objects, keyed by identifier.
		TObjectId CMainHeader::*Objects;
		// Filled in while the image is built; needed later to find the table and the object in the
		// opened dictionary.
		CLabel Table = {}, Object = {};
	};
	CKind kinds[] = {
		{u"English_SyntFormQuality", 3, 5, &CMainHeader::SyntFormsByTarvikId},
		{u"English_ReferentialControlRuleVariantQuality", 5, 9, &CMainHeader::ReferentialControlRuleVariantsByTarvikId},
		{u"English_SlotControlRuleVariantQuality", 6, 11, &CMainHeader::SlotControlRuleVariantsByTarvikId},
		{u"English_ConjunctionCommonSlotRuleQuality", 0, 2, &CMainHeader::ConjunctionCommonSlotRulesByTarvikId},
		{u"English_EllipsisTemplateQuality", 2, 5, &CMainHeader::EllipsisTemplatesByTarvikId},
	};
	CDictionary description(English);
	const auto add = [&](const CKind& kind) {
		CRecord record;
		// Only the quality word gets 1024, which is 1.0. Were it at another index, the quality
		// would read as 0 and the checks would fail.
		for (int i = 0; i < kind.WordCount; ++i)
			record.Int32(i == kind.QualityWord ? 1024 : 0);
		return description.Image.Add(record);
	};
	CLabel otherForm;
	for (CKind& kind : kinds) {
		kind.Object = add(kind);
		CKeyedTable objects;
		objects.Add(12345, kind.Object);
		// Only syntactic forms have their quality in word 3, so this picks the first row.
		if (kind.QualityWord == 3)
			objects.Add(12345, otherForm = add(kind)); // forms may share an identifier
		kind.Table = std::move(objects).AddTo(description.Image);
	}
	const CTestFile dictionaryFile;
	description.Write(dictionaryFile);
	// The header fields are set in the written file and before the dictionary is opened, so that
	// the calculator finds the tables.
	for (const CKind& kind : kinds)
		dictionaryFile.Patch(kind.Objects, description.Image.GetId(kind.Table));
	const CSemanticDictionary dictionary(dictionaryFile);
	CQualityCalculator calculator(dictionary);
	const CObjectsQualityCalculator& qualities = calculator.ObjectQualities();
	// The pointer argument is never dereferenced; its type alone chooses the GetObjectQuality
	// overload for the untyped object.
	const auto qualityOf = [&](CLabel label, const auto* kindOfObject) {
		const void* object = ResolveObjectId<void>(&dictionary.Header(), description.Image.GetId(label));
		return qualities.GetObjectQuality(*static_cast<decltype(kindOfObject)>(object)).ToReal();
	};
	constexpr const CSyntForm* form = nullptr;
	EXPECT_EQ(qualityOf(kinds[0].Object, form), 1);

	const COptionFile file;
	// With IsQualityFormatInt the number is in raw units, so -512 means -0.5; the other sections
	// hold reals. Words after the number are ignored. Identifier 1 belongs to no object, and the
	// Russian section must not touch an English dictionary.
	calculator.ApplySettings(file.Load("[Quality]\nSaveQualitiesChangedByIni=1\n"
	                                   "[English_SyntFormQuality]\nIsQualityFormatInt=1\n12345=-512 old value\n1=1\n"
	                                   "[English_ReferentialControlRuleVariantQuality]\n12345=-2\n"
	                                   "[English_SlotControlRuleVariantQuality]\n12345 = -3\n"
	                                   "[English_ConjunctionCommonSlotRuleQuality]\n12345=-4\n"
	                                   "[English_EllipsisTemplateQuality]\n12345=-5,5 old value\n"
	                                   "[Russian_EllipsisTemplateQuality]\n12345=7"));
	EXPECT_EQ(qualityOf(kinds[0].Object, form), -0.5);
	// One option line changes both forms that share the identifier.
	EXPECT_EQ(qualityOf(otherForm, form), -0.5);
	EXPECT_EQ(qualityOf(kinds[1].Object, static_cast<const CReferentialControlRuleVariant*>(nullptr)), -2);
	EXPECT_EQ(qualityOf(kinds[2].Object, static_cast<const CSlotControlRuleVariant*>(nullptr)), -3);
	EXPECT_EQ(qualityOf(kinds[3].Object, static_cast<const CConjunctionCommonSlotRule*>(nullptr)), -4);
	EXPECT_EQ(qualityOf(kinds[4].Object, static_cast<const CEllipsisTemplate*>(nullptr)), -5.5);
	// The old 1024 is saved as a real in all sections, including the one whose options are in raw
	// units.
	for (const CKind& kind : kinds)
		EXPECT_EQ(file.GetSaved(kind.Section, u"12345"), "1.0") << Utf8Str(kind.Section);
	EXPECT_EQ(file.GetSaved(u"English_SyntFormQuality", u"1"), "nothing");

	// Stricter than for parameters, where a word instead of a number is passed over.
	EXPECT_THROW(calculator.ApplySettings(file.Load("[English_EllipsisTemplateQuality]\n12345=abc")),
	             CInternalException);
}

TEST(QualityCalculator, ReadsItsModelOnceAndRefusesADamagedOne)
{
	using CBytes = std::vector<std::byte>;
	// Stores the bytes as the dictionary's model and tells whether the calculator finds one.
	// missingBytes falsifies the recorded size, and reference replaces the real link to the data.
	const auto hasModel = [](CBytes bytes, int missingBytes = 0, std::optional<std::int32_t> reference = {}) {
		const int size = static_cast<int>(bytes.size());
		// Pads the data to whole groups of four bytes, so 5 bytes become 8, while the record keeps
		// the unpadded size.
		bytes.resize((size + 3) / 4 * 4);
		CDictionary description(English);
		CRecord data, record;
		for (const std::byte byte : bytes)
			data.Bits(8, static_cast<std::uint32_t>(byte));
		record.Int32(size + missingBytes);
		reference ? record.Int32(*reference) : record.Reference(description.Image.Add(data));
		description.Statistics.Set(TStatisticsTable::ReferentialControlModel, description.Image.Add(record));

		const COpenedDictionary dictionary(description);
		CQualityCalculator calculator(dictionary);
		const Zentha::IModel* model = calculator.GetReferentialControlModel();
		// The second request must give the same object, not load another.
		EXPECT_EQ(calculator.GetReferentialControlModel(), model);
		return model != nullptr;
	};
	// Makes an archive that holds a class name and no data after it.
	const auto named = [](std::u16string_view className) {
		CMemoryFile file;
		CArchive archive(file, TArchiveDirection::Storing);
		archive.WriteString(className);
		archive.Close();
		return file.Blob()->Bytes;
	};
	CReferentClassifier classifier;
	const CBytes whole = classifier.StoreModel();
	EXPECT_TRUE(hasModel(whole));
	EXPECT_FALSE(hasModel(named(u"")));

	EXPECT_THROW(hasModel(whole, 1 << 20), CCheckException) << "more than the dictionary has";
	EXPECT_THROW(hasModel(whole, -1), CCheckException) << "cut short";
	EXPECT_THROW(hasModel(whole, 0, 1 << 30), CCheckException) << "outside the dictionary";
	EXPECT_THROW(hasModel(whole, 0, (1 << 30) + 1), CCheckException) << "so is the cell of a long reference";
	// The next test creates an object by this very name, so the class can be found but is of the
	// wrong kind.
	EXPECT_THROW(hasModel(named(u"QualityCalcualatorSettings")), CCheckException) << "a class, but no model";
	// Size and reference stay correct here; a single weight that is not a number is enough for
	// refusal.
	classifier.Weights[TReferentialFeature::SameSlot] = std::numeric_limits<float>::quiet_NaN();
	EXPECT_THROW(hasModel(classifier.StoreModel()), CCheckException);

	CDictionary description(English);
	const COpenedDictionary dictionary(description);
	// A dictionary without a model record is no error: the answer is null.
	EXPECT_EQ(CQualityCalculator(dictionary).GetReferentialControlModel(), nullptr);
}

TEST(QualityCalculatorSettings, ShowsTheParametersOfALanguage)
{
	const auto settings = CreateObject<SembraEngine::IQualityCalculatorSettings>(u"QualityCalcualatorSettings");
	// Before a dictionary is set, questions throw instead of answering with zero or defaults.
	EXPECT_THROW(settings->GetParameterCount(), CInternalException);
	EXPECT_THROW(settings->GetParameterValue(0), CInternalException);

	CDictionary description(Russian);
	description.QualityParameters = {{u"AdditionalEllipsisPenalty", -5}};
	const CUnicodeString path = TempFile::New(u"dictionary", u".bin");
	description.Write(path);
	ISenseStore::Instance().SetDictionaryPath(Russian, path);
	settings->SetDictionary(Russian);
	// The refused call leaves the former choice in place, as the checks below still get Russian
	// values.
	EXPECT_THROW(settings->SetDictionary(2052), CCheckException);
	ISenseStore::Instance().SetDictionaryPath(Russian, u"");
	// The file is gone before the parameters are read, so the answers must come from what
	// SetDictionary loaded.
	TempFile::Delete(path);

	// Valid indexes run from 0 to 142; both 143 and -1 must throw.
	ASSERT_EQ(settings->GetParameterCount(), 143);
	// Values are shown in raw units, just as the dictionary has them: -5, not -5 / 1024.
	EXPECT_EQ(settings->GetParameterValue(0), -5);
	EXPECT_EQ(settings->GetParameterName(5), u"AlternativeRepresenationPenalty");
	EXPECT_EQ(settings->GetParameterValue(44), 20480);
	EXPECT_EQ(settings->GetParameterName(142), u"BaseCollocationQualityCoeff");
	EXPECT_THROW(settings->GetParameterName(143), CInternalException);
	EXPECT_THROW(settings->GetParameterValue(-1), CInternalException);
}
