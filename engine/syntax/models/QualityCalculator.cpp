/*
 * Sets up the qualities of one language and lets the options change them. The constructor copies
 * the dictionary's parameters; ApplySettings then overwrites the named ones in the copy, passes
 * the options on for single objects and, if asked, saves the replaced values. The model for
 * referential control is read apart from this, on the first request.
 */
#include "syntax/models/QualityCalculator.h"

#include "base/IniFile.h"
#include "base/Path.h"
#include "dictionary/statistics/ReferentialControlStatistics.h"
#include "foundation/OptionStore.h"
#include "modules/neural/Model.h"

CQualityCalculator::CQualityCalculator(const CSemanticDictionary& dictionary)
	: lexicalBase(dictionary),
	  parameters(lexicalBase.Parameters()),
	  statistics(dictionary),
	  functionWordForms(dictionary)
{
}

// Defined here because the header only declares Zentha::IModel, which the member pointer refers
// to.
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
	// Saved once, after parameters and objects have both added their values.
	if (savedQualities)
		savedQualities->Save();
}

void CQualityCalculator::readParameters(const CEngineDebugInfoIni& options, CIniFile* savedQualities)
{
	const COptionSection* section = options.FindSection(u"Quality");
	if (section == nullptr)
		return;
	// Goes by the table, not by the section, so other entries of the section, such as
	// SaveQualitiesChangedByIni, are passed over.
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

// None for an archive that names no model.
static CPtr<Zentha::IModel> readStoredModel(const CReferentialControlStatistics& stored,
                                            const CDictionaryMemoryManager& memory)
{
	const auto bytes = stored.FindModel(memory);
	if (!bytes)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY, memory.GetMappedFileName(0));
	CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::vector(bytes->begin(), bytes->end())));
	CArchive archive(file, TArchiveDirection::Loading);
	// The archive holds the class name first and the model's data behind it. The name must be read
	// before Serialize, which goes on from there.
	const CUnicodeString className = archive.ReadString();
	if (className.empty())
		return {};
	CPtr<Zentha::IModel> model = Zentha::CreateModel(className);
	if (!model)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY, memory.GetMappedFileName(0));
	model->Serialize(archive);
	return model;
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
	// Without stored statistics the pointer stays empty, which callers of
	// GetReferentialControlModel must expect.
	if (const auto* const stored =
	        lexicalBase.FindStatistics<CReferentialControlStatistics>(TStatisticsTable::ReferentialControlModel))
		referentialControlModel = readStoredModel(*stored, Dictionary().MemoryManager());
	// Set even when there is no model, so that the dictionary isn't searched again. It comes last:
	// if reading throws, the next request tries anew.
	isModelRead = true;
}
