/*
 * Does the part of the context's work that lasts beyond one sentence: it loads user statistics
 * into a language's slot, creates transliterators and translation dictionaries on first demand,
 * and keeps them by language pair. It also switches the current page and markup, clears the hints
 * and deletes what an analysis call has registered. Services get the dictionaries folder when they
 * are created; a later change of the folder is not passed on here to those already kept.
 */
#include "context/EngineContext.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"

// What a context keeps outlives the sentences that ask for it, so it is made under the default memory manager.

BRINDLE_THREAD_LOCAL CEngineContext* CEngineContextScope::current = nullptr;

void CEngineContext::SetUserFrequencyStatistics(std::uint16_t language, std::u16string_view path)
{
	const CMemoryManagerSwitcher defaultManager;
	slotOf(language).UserStatistics = LoadUserFrequencyStatistics(path);
}

// --- Services for languages

// An object whose class can't be found is an error each time; it may come later.
template <class TService>
static CPtr<TService> createService(std::u16string_view className)
{
	CPtr<TService> service = CreateObject<TService>(className);
	const CUnicodeString dataFolder = GetDictionariesFolder();
	if (!dataFolder.empty())
		service->SetDataFolder(dataFolder);
	return service;
}

static constexpr std::uint32_t languagePair(std::uint16_t first, std::uint16_t second)
{
	// Widened first, since shifting a promoted 16-bit value could leave the range of int. The
	// order counts: (1, 2) gives 65538 and (2, 1) gives 131073.
	return std::uint32_t{first} << 16 | second;
}

CPtr<ITransliterator> CEngineContext::GetTransliterator(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
{
	if (sourceLanguage == targetLanguage)
		return {};
	const TLanguagePair pair = languagePair(sourceLanguage, targetLanguage);
	if (const auto known = transliterators.find(pair); known != transliterators.end())
		return known->second;

	const CMemoryManagerSwitcher defaultManager;
	CPtr<ITransliterator> transliterator = createService<ITransliterator>(u"Sembra.TransliteratorClass");
	if (!transliterator->Initialize(sourceLanguage, targetLanguage))
		transliterator = nullptr;
	// An unsupported pair is kept as null, so the service is not created and asked again for it.
	// If creation throws, nothing is kept and the next call tries again.
	transliterators.emplace(pair, transliterator);
	return transliterator;
}

CPtr<UnknownWordTranslator::ILexicalTranslationDictionary>
CEngineContext::GetTranslationDictionary(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
{
	if (sourceLanguage == targetLanguage)
		return {};
	const TLanguagePair pair = languagePair(sourceLanguage, targetLanguage);
	if (const auto known = translationDictionaries.find(pair); known != translationDictionaries.end())
		return known->second;

	const CMemoryManagerSwitcher defaultManager;
	const auto dictionary =
		createService<UnknownWordTranslator::ILexicalTranslationDictionary>(u"Sembra.LexicalTranslationDictionary");
	dictionary->Initialize(sourceLanguage, targetLanguage);
	// Kept after Initialize, so that a dictionary that throws there leaves no entry.
	translationDictionaries.emplace(pair, dictionary);
	return dictionary;
}

// --- Work

CPageContext* CEngineContext::SetCurrentPageContext(CPageContext* pageContext)
{
	return std::exchange(currentPageContext, pageContext != nullptr ? pageContext : ownPageContext.get());
}

CTextMarkup* CEngineContext::SetCurrentTextMarkup(CTextMarkup* markup)
{
	return std::exchange(currentTextMarkup, markup != nullptr ? markup : ownTextMarkup.get());
}

void CEngineContext::ClearCaches(CQuality hintWeight)
{
	source.Hints.Clear();
	target.Hints.Clear();
	Hints.Clear();
	Hints.Weight = hintWeight;
}

// Deletes from the newest back to the start of the innermost call: with callScopeBegin 2 and five
// records, those at 4, 3 and 2 go, and the two of the outer calls stay.
void CEngineContext::DeleteCallScopeRecords()
{
	while (callScopeRecords.size() > callScopeBegin) {
		const CallScopeRecord last = callScopeRecords.back();
		// Taken off the list first, so that the list holds no pointer to an object being deleted.
		callScopeRecords.pop_back();
		last.Delete(last.Object);
	}
}
