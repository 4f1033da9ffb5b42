/*
 * Serves a host with translation, updates, lexical analysis and dictionary queries for one pair of
 * languages. Work on a document marks the engine busy, checks the request, enters the engine's
 * context, makes sure that the engine has its own languages, and only then hands the text to a
 * translator, finder or pass. Findings go back into the request at the end. Initialize has to come
 * first, since a source language of 0 is refused. Frame and context are shared by successive
 * requests, so each request sets or resets what it depends on.
 */
#include "services/translation/TranslationEngine.h"

#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "context/DictionaryFiles.h"
#include "dictionary/file/DictionaryIntegrity.h"
#include "modules/letters/Letters.h"
#include "services/translation/DocumentLexicalPass.h"
#include "services/translation/DocumentTranslator.h"
#include "services/translation/ParallelBlocks.h"
#include "services/translation/ProgressCallbackWrapper.h"
#include "services/translation/TranslationSplitters.h"

using namespace SembraEngine;

static const CClassRegistration<CTranslationEngine> translationEngineRegistration(u"TranslationEngine");

// --- Setting up

void CTranslationEngine::Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	const CEngineContextScope scope(context);
	// Languages remembered from before a task are dropped, or the next restoreLanguages would put
	// them back over the new pair.
	ownLanguages.reset();
	// Emptied before the switch, so that no topics of the old pair remain if SetLanguages throws.
	topics.clear();
	frame.SetLanguages(sourceLanguage, targetLanguage);
	topics = frame.GetAvailableTopics();
}

// Only the second argument is used. A null one takes the memory away, and updates then run without
// it.
void CTranslationEngine::SetPreviousTranslation(std::span<const CPtr<TMEngine::ITMBase>>,
                                                const CPtr<TMEngine::ITMBase>& newPreviousTranslation, bool)
{
	previousTranslation = newPreviousTranslation;
}

void CTranslationEngine::SetUserDictionary(std::uint16_t language, std::u16string_view path)
{
	const CMemoryManagerSwitcher defaultManager;
	// The path goes to a store reached through a single instance and is kept by language, not in
	// this engine.
	ISenseStore::Instance().SetUserDictionaryPath(language, path);
}

void CTranslationEngine::SetUserFrequencyStatistics(std::uint16_t language, std::u16string_view path)
{
	// Unlike the user dictionary, the statistics go into this engine's own context.
	context.SetUserFrequencyStatistics(language, path);
}

// The leading colons pick the free function; without them the method would call itself without
// end. The folder is not kept in the engine, and the same holds for the setter below.
CUnicodeString CTranslationEngine::GetDictionariesFolder() const { return ::GetDictionariesFolder(); }
void CTranslationEngine::SetDictionariesFolder(std::u16string_view folder) { ::SetDictionariesFolder(folder); }

// --- Requests

static CTranslationImp& getImplementation(ITranslation& translation)
{
	// The engine reads and writes the fields of its own class directly, so another implementation
	// of the interface can't be used.
	auto* const implementation = dynamic_cast<CTranslationImp*>(&translation);
	Verify(implementation != nullptr, "a translation that the engine did not create");
	// Callers dereference the document without a further check.
	Verify(static_cast<bool>(implementation->Document), "a translation without a document");
	return *implementation;
}

// Common start of translations, updates and splits. It puts the request's settings into the frame;
// the caller must already have opened the context scope.
void CTranslationEngine::startRequest(CTranslationImp& translation)
{
	// Comes before the check, so that the check and all later steps see the engine's own pair,
	// even if a task could not restore it at its end.
	restoreLanguages();
	Verify(context.Source().Language != 0, "the engine is not initialised");
	translation.DebugAttributes.clear();
	// The frame must hold the file and the topics of this request before StartRequest, or it would
	// start with those of the previous one.
	frame.SettingsFile = translation.Options;
	frame.SelectedTopics = translation.SelectedTopicIds;
	frame.StartRequest({.AnalysisMode = translation.AnalysisMode}, translation.IsLogShownInViewer);
}

void CTranslationEngine::setDetectedTopics(CTranslationImp& translation, std::span<const std::uint16_t> ids) const
{
	// Topics that the host has chosen take precedence: nothing is detected for it, and
	// DetectedTopics stay untouched.
	if (!translation.SelectedTopicIds.empty())
		return;
	translation.DetectedTopics.clear();
	// The result follows the order of the ids, and an id without a known topic is dropped. With
	// topics 3, 5 and 7, the ids 7, 9, 3 give topic 7, then topic 3.
	for (const std::uint16_t id : ids)
		std::ranges::copy_if(topics, std::back_inserter(translation.DetectedTopics),
		                     [id](const CPtr<ITopic>& topic) { return topic->GetId() == id; });
}

template <class TWork>
static void runWithSimpleProgress(ITranslationProgressCallback* callback, TWork work)
{
	// The wrapper needs an object to refer to, so a missing callback is passed on as null instead
	// of being wrapped.
	if (callback == nullptr) {
		work(nullptr);
		return;
	}
	// Lives on the stack until the work returns, so the work must not keep the pointer.
	CProgressCallbackWrapper progress(*callback);
	work(&progress);
}

void CTranslationEngine::Translate(ITranslation& translation, ISimpleProgress* callback)
{
	runWithSimpleProgress(callback, [&](IProgress* progress) { TranslateWithProgress(translation, progress); });
}

void CTranslationEngine::TranslateWithProgress(ITranslation& translation, IProgress* progress)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CTranslationImp& request = getImplementation(translation);
	const CEngineContextScope scope(context);
	startRequest(request);
	CDocumentTranslator translator(frame, progress);
	translator.TranslateDocument(*request.Document);
	// Reached only if the translation did not throw; after a failure the request keeps its earlier
	// topics.
	setDetectedTopics(request, translator.DetectedTopicIds());
}

// What only translations with debug attributes heed: a later one must not.
class CTranslationEngine::CDebugScope {
public:
	CDebugScope(CEngineContext& context, const CTranslationImp& translation) : context(context)
	{
		context.DebugText = translation.DebugText;
		// The settings decide whether attributes are gathered, while debug markup is read in
		// either case.
		context.Statistics.IsOn = context.Options.GetNumber(u"General", u"EnableDebugAttributes", true);
		context.IsDebugMarkupRead = true;
		context.IsDebugMarkupChecked = translation.IsDebugMarkupChecked;
		context.IsComparedWithBaseVersion = translation.IsComparedWithBaseVersion;
	}
	~CDebugScope()
	{
		// The flags go back to off, not to their former values, so these scopes must not be
		// nested.
		context.Statistics.IsOn = context.IsDebugMarkupRead = false;
		context.IsDebugMarkupChecked = context.IsComparedWithBaseVersion = false;
		context.DebugText.clear();
	}
	// The end of a copy would switch the debug state off while the first scope is still in use.
	CDebugScope(const CDebugScope&) = delete;
	CDebugScope& operator=(const CDebugScope&) = delete;

private:
	CEngineContext& context;
};

void CTranslationEngine::TranslateWithDebugAttributes(ITranslation& translation, IProgress* progress)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CTranslationImp& request = getImplementation(translation);
	const CEngineContextScope scope(context);
	startRequest(request);
	// Comes after startRequest, because it reads the options that belong to this request. Being
	// declared after the context scope, it is undone before that scope ends.
	const CDebugScope debugScope(context, request);
	CDocumentTranslator translator(frame, progress);
	translator.TranslateDocument(*request.Document);
	// Collected while the debug scope is still open, since its end switches the statistics off.
	context.CollectDebugAttributes(request.DebugAttributes);
}

void CTranslationEngine::UpdateTranslation(ITranslation& translation, ISimpleProgress* callback,
                                           const CPtr<Text::ITextRange>& updateRange)
{
	runWithSimpleProgress(
		callback, [&](IProgress* progress) { UpdateTranslationWithProgress(translation, progress, updateRange); });
}

// None has two causes: no memory was set, or source and target language are the same. The
// languages must have been restored before the call, or those of a task would be compared.
CPtr<TMEngine::ITMBase> CTranslationEngine::getMemoryForEdits() const
{
	// A memory can't tell the two sides of a text that was rewritten in its own language.
	return context.Source().Language != context.Target().Language ? previousTranslation : nullptr;
}

void CTranslationEngine::UpdateTranslationWithProgress(ITranslation& translation, IProgress* progress,
                                                       const CPtr<Text::ITextRange>& updateRange)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CTranslationImp& request = getImplementation(translation);
	// A pair that can't be updated is left without an error and before startRequest, so its
	// earlier debug attributes stay too.
	if (!CanBeUpdated(*request.Document))
		return;
	const CEngineContextScope scope(context);
	startRequest(request);
	// The memory is looked up after startRequest has restored the languages. It may be null here,
	// unlike in FindDocumentUpdates.
	CDocumentTranslator(frame, progress).UpdateTranslation(request.Document, getMemoryForEdits(), updateRange);
}

// Stores what the user has edited in the translation memory and translates nothing. No request is
// started, so the frame's settings and the request's results stay as they were.
void CTranslationEngine::FindDocumentUpdates(ITranslation& translation)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	const CTranslationImp& request = getImplementation(translation);
	// The comparison of languages below must see the engine's own pair.
	restoreLanguages();
	Verify(context.Source().Language != 0, "the engine is not initialised");
	Verify(context.Source().Language != context.Target().Language, "a text has no translation in its own language");
	// For an update the memory is optional; here it is where the edits go, so it is required.
	Verify(static_cast<bool>(previousTranslation), "there is no translation memory for what the user has edited");
	const CEngineContextScope scope(context);
	CDocumentUpdatesFinder(request.Document, previousTranslation).StoreEditsToTranslationMemory();
}

void CTranslationEngine::AnalyzeLexically(ITranslation& translation, ISimpleProgress* callback)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CTranslationImp& request = getImplementation(translation);
	restoreLanguages();
	Verify(context.Source().Language != 0, "the engine is not initialised");
	const CEngineContextScope scope(context);
	// Loaded without a file name: the options file of the request plays no part in this analysis.
	context.LoadSettings({});
	CDocumentLexicalPass pass(callback);
	// Only the source text is analysed; the target text is not passed on.
	pass.Run(*request.Document->GetDocument(Text::DS_Source), request.SelectedTopicIds);
	setDetectedTopics(request, pass.GetTopicIds());
}

// --- Documents that are shared out

CPtr<ITranslationSplitter> CTranslationEngine::CreateTranslationSplitter(ITranslation& translation, bool isForUpdate)
{
	// The splitter gets this engine and this request and works on them in its later calls, for
	// which it opens scopes of its own.
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CTranslationImp& request = getImplementation(translation);
	request.DebugAttributes.clear();
	// Needed before getMemoryForEdits, which compares the languages.
	restoreLanguages();
	// The memory is fixed here; a later SetPreviousTranslation does not reach this splitter.
	if (isForUpdate)
		return MakeObject<CUpdateTranslationSplitterImpl>(this, &request, getMemoryForEdits());
	return MakeObject<CTranslationSplitterImpl>(this, &request);
}

CPtr<CMemoryBlob> CTranslationEngine::TranslateDocumentBlob(CPtr<CMemoryBlob> commonBlob, CPtr<CMemoryBlob> pageBlob,
                                                            ISimpleProgress* callback)
{
	// Carries the answer out of the callback. It stays null if the page's translation gives no
	// result.
	CPtr<CMemoryBlob> result;
	runWithSimpleProgress(callback, [&](IProgress* progress) {
		result = TranslateDocumentBlobWithProgress(commonBlob, pageBlob, progress);
	});
	return result;
}

// --- Dictionaries

namespace {

// Takes its values from the dictionary once, when it is made, so a later change of languages
// doesn't alter what it tells.
class CDictionaryInfoImp : public IDictionaryInfo {
public:
	explicit CDictionaryInfoImp(const CSemanticDictionaryPtr& dictionary)
	{
		// Without a dictionary the language stays 0 and the three texts keep their placeholder.
		if (!dictionary)
			return;
		language = dictionary->GetLanguage();
		languageName = Languages::GetDisplayName(language);
		version = GetHeaderText(dictionary->Header().VersionText);
		label = GetHeaderText(dictionary->Header().Label);
	}

	std::uint16_t GetLanguage() const override { return language; }
	CUnicodeString GetLanguageName() const override { return languageName; }
	CUnicodeString GetVersion() const override { return version; }
	CUnicodeString GetLabel() const override { return label; }

private:
	static constexpr std::u16string_view noDictionary = u"No Dictionary Loaded";

	std::uint16_t language = 0;
	CUnicodeString languageName{noDictionary};
	CUnicodeString version{noDictionary};
	CUnicodeString label{noDictionary};
};

} // namespace

CPtr<IDictionaryInfo> CTranslationEngine::GetSourceDictionaryInfo() const
{
	return MakeObject<CDictionaryInfoImp>(context.Source().Dictionary);
}

CPtr<IDictionaryInfo> CTranslationEngine::GetTargetDictionaryInfo() const
{
	return MakeObject<CDictionaryInfoImp>(context.Target().Dictionary);
}

CArray<std::uint16_t> CTranslationEngine::GetAvailableLanguages() const
{
	CArray<std::uint16_t> languages = GetAvailableDictionaryLanguages();
	// A language counts only if its standard dictionary file exists at the time of the call, so
	// the answer can change as files come and go.
	std::erase_if(languages, [](std::uint16_t language) { return !FileExists(GetStandardDictionaryPath(language)); });
	return languages;
}

void CTranslationEngine::PreloadDictionaries()
{
	// Works on the dictionaries that the two slots hold now, so Initialize has to come first.
	context.Source().Dictionary->TouchMemory();
	context.Target().Dictionary->TouchMemory();
}

bool CTranslationEngine::CheckDictionaryIntegrity(std::uint16_t language) const
{
	// As with the folder, the colons reach the free function instead of this method.
	return ::CheckDictionaryIntegrity(language);
}
