#include "syntax/models/QualityCalculator.h"

#include "base/IniFile.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "foundation/OptionStore.h"
#include "modules/neural/Model.h"

CQualityCalculator::CQualityCalculator(const CSemanticDictionary& dictionary)
	: lexicalBase(dictionary), parameters(lexicalBase.Parameters()), statistics(dictionary)
{
}

CQualityCalculator::~CQualityCalculator() = default;

void CQualityCalculator::ApplySettings(const CEngineDebugInfoIni& options)
{
	lexicalBase.ReadSwitches(options);
	std::optional<CIniFile> savedQualities;
	// The calculators of an engine's languages write one file, one after the other: what is in it stays.
	if (options.GetNumber(u"Quality", u"SaveQualitiesChangedByIni", false))
		savedQualities.emplace(MergePath(GetFolder(options.GetPath()), u"ChangedQualities.ini"));

	readParameters(options, savedQualities ? &*savedQualities : nullptr);
	objectQualities.ReadOverrides(options, Dictionary(), savedQualities ? &*savedQualities : nullptr);
	if (savedQualities)
		savedQualities->Save();
}

void CQualityCalculator::readParameters(const CEngineDebugInfoIni& options, CIniFile* savedQualities)
{
	const COptionSection* section = options.FindSection(u"Quality");
	if (section == nullptr)
		return;
	for (const CQualityParameter& parameter : QualityParameterTable) {
		const CUnicodeString* text = section->FindValue(parameter.Name);
		if (text == nullptr)
			continue;
		// The dictionary's value: the options are applied anew for every request.
		const CQuality original = lexicalBase.Parameters().*parameter.Value;
		if (savedQualities != nullptr)
			savedQualities->SetValue(u"Quality", parameter.Name, FixedPointToString(original));
		ParseFixedPoint(*text, parameters.*parameter.Value);
	}
}

const Zentha::IModel* CQualityCalculator::GetReferentialControlModel()
{
	if (!isModelRead)
		readReferentialControlModel();
	return referentialControlModel.Get();
}

void CQualityCalculator::readReferentialControlModel()
{
	const CMemoryManagerSwitcher defaultManager;
	if (const auto* stored = lexicalBase.FindStatistics<CDictionaryBlob>(TStatisticsTable::ReferentialControlModel)) {
		const CDictionaryMemoryManager& memory = Dictionary().MemoryManager();
		const std::byte* const data = stored->GetData();
		if (!memory.Contains(data, stored->GetSize()))
			GenerateCheck(ERR_DKT_BAD_DICTIONARY, memory.GetMappedFileName(0));

		CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::vector(data, data + stored->GetSize())));
		CArchive archive(file, TArchiveDirection::Loading);
		CPtr<Zentha::IModel> model = CreateObject<Zentha::IModel>(archive.ReadString());
		model->Serialize(archive);
		referentialControlModel = std::move(model);
	}
	isModelRead = true;
}
