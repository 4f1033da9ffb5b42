// What a translation engine does for pages that another one has sent.

#include "context/DictionaryFiles.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "services/tasks/RequestDictionary.h"
#include "services/tasks/RequestOptions.h"
#include "services/translation/DocumentTranslator.h"
#include "services/translation/TranslationEngine.h"
#include "services/translation/TranslationTasks.h"

// Gives the engine the languages of a task. At its end, on every way out, the engine has its own again.
class CTranslationEngine::CTaskScope {
public:
	explicit CTaskScope(CTranslationEngine& engine) : engine(engine)
	{
		// The set-up is taken down only if none is waiting. After a failed restore the slots may
		// still hold a task's languages, and describing them would overwrite the engine's own. An
		// engine that was never initialised has nothing to take down.
		if (!engine.ownLanguages && engine.context.Source().Language != 0)
			engine.ownLanguages = std::array{describe(engine.context.Source()), describe(engine.context.Target())};
		engine.context.ResetSettings(); // the process may have a language with one user dictionary only
	}
	~CTaskScope()
	{
		// The order matters: first the engine lets go of the task's dictionaries, then their
		// owners go, and only then are the engine's own loaded.
		engine.context.ResetSettings();
		source.reset();
		target.reset();
		// An exception that left a destructor would end the process.
		try {
			engine.restoreLanguages();
		} catch (...) {
			// The engine's next request tries it again, and says what is wrong.
		}
	}
	CTaskScope(const CTaskScope&) = delete;
	CTaskScope& operator=(const CTaskScope&) = delete;

	void SetLanguages(CCommonTaskData& task)
	{
		// Both dictionaries are made before frame.SetLanguages, which gets nothing but the
		// language numbers.
		source.emplace(task.Source.Language, std::move(task.Source.UserDictionary));
		target.emplace(task.Target.Language, std::move(task.Target.UserDictionary));
		engine.frame.SetLanguages(task.Source.Language, task.Target.Language);
		for (const CCommonTaskData::CLanguage* const language : {&task.Source, &task.Target}) {
			if (language->UserStatistics)
				engine.context.SetUserFrequencyStatistics(language->Language, language->UserStatistics->Name());
		}
	}

private:
	// The scope must end before the engine does, as its destructor works on it.
	CTranslationEngine& engine;
	// They outlive the engine's own references.
	std::optional<CRequestDictionary> source;
	// Emptied by hand in the destructor, because the members would otherwise go only after
	// restoreLanguages has run.
	std::optional<CRequestDictionary> target;

	static CLanguageSetUp describe(const CEngineLanguageSlot& slot)
	{
		// A slot without statistics gives an empty name, which restoreLanguages skips.
		return {slot.Language, ISenseStore::Instance().GetUserDictionaryPath(slot.Language),
		        slot.UserStatistics ? slot.UserStatistics->GetFileName() : CUnicodeString()};
	}
};

void CTranslationEngine::restoreLanguages()
{
	if (!ownLanguages)
		return;
	const CMemoryManagerSwitcher defaultManager;
	// Callers may not have entered the context yet.
	const CEngineContextScope scope(context);
	// These names refer into ownLanguages, so it must not be reset before the last use.
	const auto& [source, target] = *ownLanguages;
	// Holds both dictionaries, each with its user dictionary, while the frame switches to them by
	// number.
	const CSemanticDictionaryPtr dictionaries[] = {
		GetDictionaryWithUserDictionary(source.Language, source.UserDictionary),
		GetDictionaryWithUserDictionary(target.Language, target.UserDictionary)};
	frame.SetLanguages(source.Language, target.Language);
	for (const CLanguageSetUp& language : *ownLanguages) {
		if (!language.UserStatistics.empty())
			context.SetUserFrequencyStatistics(language.Language, language.UserStatistics);
	}
	// Comes last: if a step above throws, the set-up is kept for another try.
	ownLanguages.reset();
}

CPtr<CMemoryBlob> CTranslationEngine::TranslateDocumentBlobWithProgress(CPtr<CMemoryBlob> commonBlob,
                                                                        CPtr<CMemoryBlob> pageBlob, IProgress* progress)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	// Task and settings file are declared before the task scope and so go after it; the files stay
	// until the engine has its own languages again.
	CCommonTaskData task = ReadTranslationTask(commonBlob);
	const std::unique_ptr<CTemporaryFile> settings = WriteRequestOptions(task.OptionText);

	const CEngineContextScope scope(context);
	CTaskScope taskScope(*this);
	taskScope.SetLanguages(task);
	frame.SettingsFile = GetNameIfAny(settings);
	frame.SelectedTopics = std::move(task.SelectedTopics);
	frame.StartRequest({}, false);
	const CSemanticDictionary& dictionary = context.Source().Dictionary.Get();
	// The page can be read only after the languages are set, since reading needs the source
	// dictionary of the task.
	const CPtr<CEngineTextPage> page = ReadPageTask(pageBlob, dictionary);
	CDocumentTranslator translator(frame, progress);
	// The answer is written before the task scope ends and takes the dictionary away. Null goes
	// back if the page was not translated; an update leaves out the fragment concerned, while a
	// split of a whole document refuses it.
	return translator.TranslatePage(page) ? WriteTranslationResult(*page, dictionary) : nullptr;
}
