/*
 * Sets up the word-break and the part-of-speech border models, and reads the options that steer
 * them. Both holders follow the same course: any language but Japanese empties them, a filled
 * holder is left as it is, and otherwise a module is created, a model made by it and loaded from a
 * file or from the dictionary. The fields are assigned last, so module and model appear together.
 */
#include "lexical/sentences/WordBreakModules.h"

#include "base/Guid.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/statistics/StatisticsHeader.h"
#include "foundation/OptionStore.h"

namespace {

constexpr std::u16string_view WordBreakSection = u"LexicalAnalysis";

// Model files and logs lie around the host program, unless the options name another folder.
CUnicodeString resolveWordBreakPath(const CEngineDebugInfoIni& options, std::u16string_view path)
{
	return MergePath(MergePath(GetEXEDir(), options.GetValue(WordBreakSection, u"WordBreakNNBaseFolder")), path);
}

struct CModelSource {
	std::u16string_view FromFileOption;
	std::u16string_view FileName;
	TStatisticsTable Table;
};

void loadWordBreakModel(WordBreakNN::IWordBreakModel& model, const CModelSource& source,
                        const CSemanticDictionary& dictionary, const CEngineDebugInfoIni& options)
{
	// The file option takes precedence over the table in the dictionary. If the option is off and
	// the dictionary has no such table, the model stays unloaded, and no error is raised here.
	if (IsWordBreakOptionOn(options, source.FromFileOption)) {
		const CUnicodeString folder = GetSharedFilesFolder(u"StandardWordBreakNNModel", u"../Dictionaries");
		model.LoadFromPath(MergePath(resolveWordBreakPath(options, folder), source.FileName));
	} else if (const auto* section =
	               CStatisticsHeader::FindTable<CSectionDescriptor>(dictionary.Header(), source.Table)) {
		model.LoadFromFile(dictionary.MemoryManager().OpenFileSection(section->GetSection())->File());
	}
}

void applySearchOptions(WordBreakNN::IWordBreakModel& model, const CEngineDebugInfoIni& options)
{
	std::int32_t maxPaths = -1;
	double minScore = 0;
	// The model's own values serve as defaults below, so an option that is not set leaves its
	// parameter as it was.
	model.GetSearchParameters(maxPaths, minScore);
	model.SetSearchParameters(options.GetNumber(WordBreakSection, u"WordBreakNNMaxPaths", maxPaths),
	                          options.GetNumber(WordBreakSection, u"WordBreakNNMinScore", minScore));
}

WordBreakNN::GrammemeDictionary listMorphologicalGrammemes(const CSemanticDictionary& dictionary)
{
	WordBreakNN::GrammemeDictionary grammemes;
	for (const CGrammarCategory* category : dictionary.GrammarCategories()) {
		if (category == nullptr || category->GetKind() != TGrammarCategoryKind::Morphological)
			continue;
		for (int i = 0; i < category->GetGrammemeCount(); ++i) {
			// The grammemes of a category are numbered without gaps: a first one of 40 and a count
			// of 3 give 40, 41 and 42.
			const auto grammeme = static_cast<TGrammeme>(category->GetFirstGrammeme() + i);
			grammemes.push_back({GetGrammemeFeatureName(dictionary, grammeme), GetGrammemeFeatureId(grammeme)});
		}
	}
	return grammemes;
}

} // namespace

bool IsWordBreakOptionOn(const CEngineDebugInfoIni& options, std::u16string_view key)
{
	// A missing key counts as off.
	return options.GetNumber(WordBreakSection, key, false);
}

CUnicodeString GetGrammemeFeatureName(const CSemanticDictionary& dictionary, TGrammeme number)
{
	const CGrammeme& grammeme = *dictionary.Grammemes()[number];
	// Category and grammeme are joined by a colon, because the name of the grammeme alone does not
	// tell its category.
	return Format(u"%0:%1", {dictionary.GrammarCategories()[grammeme.GetCategory()]->GetName(), grammeme.GetName()});
}

void CWordBreakModelHolder::release()
{
	// The model goes before the module that created it.
	model = nullptr;
	module = nullptr;
}

void CWordBreakNNHolder::Initialize(std::uint16_t language, const CSemanticDictionary& dictionary,
                                    const CEngineDebugInfoIni& options)
{
	// This test has to come before the one for a filled holder, or a change of language would
	// leave the old model in place.
	if (language != GetJapaneseLcid()) {
		release();
		logFilePath.clear();
		return;
	}
	if (IsInitialized())
		return;

	const CMemoryManagerSwitcher defaultManager;
	// Kept in local variables until all is loaded: an exception on the way leaves the fields
	// empty, and the next call begins anew.
	const auto newModule = CreateObject<WordBreakNN::IModule>(WordBreakNN::WordBreakModuleName);
	const auto newModel = newModule->CreateModel();
	applySearchOptions(*newModel, options);
	// Training data is gathered before there is a model.
	if (!IsWordBreakOptionOn(options, u"WordBreakNNGetTrainingData")) {
		// While training data is gathered, the holder still gets a module and a model, so
		// IsInitialized() holds though nothing was loaded.
		loadWordBreakModel(*newModel,
		                   {u"WordBreakNNLoadModelFromFile", u"Japanese.WordBreakNN", TStatisticsTable::WordBreakModel},
		                   dictionary, options);
		newModel->SetGrammemeDictionary(listMorphologicalGrammemes(dictionary));
	}
	// The fresh identifier gives each initialization a log file name of its own.
	logFilePath = resolveWordBreakPath(options, u"log_WordBreakNN" + CreateGuidText());
	module = newModule;
	model = newModel;
}

void CPspBorderHolder::Initialize(std::uint16_t language, const CSemanticDictionary& dictionary,
                                  const CEngineDebugInfoIni& options)
{
	if (language != GetJapaneseLcid()) {
		release();
		return;
	}
	if (IsInitialized())
		return;

	const CMemoryManagerSwitcher defaultManager;
	const auto newModule = CreateObject<WordBreakNN::IModule>(WordBreakNN::PspBorderModuleName);
	const auto newModel = newModule->CreateModel();
	// Loaded even while training data for the other model is gathered. This model keeps its own
	// search parameters and gets no list of grammemes.
	loadWordBreakModel(*newModel,
	                   {u"PspBorderLoadModelFromFile", u"Japanese.PspBorder", TStatisticsTable::PspBorderModel},
	                   dictionary, options);
	module = newModule;
	model = newModel;
}
