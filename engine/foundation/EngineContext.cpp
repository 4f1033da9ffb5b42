/*
 * Keeps what the engine needs between sentences: a slot with dictionary and calculators for the
 * source and the target language, services for language pairs, and the current page context and
 * markup. SetLanguages first tears down the old state through ResetLanguages, then fills the
 * slots. Transliterators, translation dictionaries and the sentence break network are made at the
 * first request and kept. The teardown order matters, since calculators, network and caches depend
 * on the dictionaries.
 */
#include "foundation/EngineContext.h"

#include "base/ObjectRegistry.h"
#include "dictionary/UserFrequencyStatistics.h"
#include "foundation/Constants.h"
#include "foundation/DictionaryFiles.h"
#include "foundation/GrammarValueConvertor.h"
#include "foundation/PageContext.h"
#include "lexical_graph/TextMarkup.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"
#include "sentence_finding/EmergencySentenceEndFinderCnn.h"
#include "sentence_finding/WordBreakModules.h"
#include "syntactic_models/QualityCaches.h"
#include "syntactic_models/QualityCalculator.h"
#include "translation/LeftContext.h"

// What a context keeps outlives the sentences that ask for it, so it is made under the default memory manager.

BRINDLE_THREAD_LOCAL CEngineContext* CEngineContextScope::current = nullptr;

CEngineLanguageSlot::CEngineLanguageSlot() = default;
CEngineLanguageSlot::~CEngineLanguageSlot() = default;

void CEngineLanguageSlot::Reset()
{
	Language = 0;
	// The calculator and the convertor were built on the dictionary, so they go before it is
	// released.
	QualityCalculator.reset();
	Convertor.reset();
	UserStatistics.reset();
	Dictionary.Release();
	MorphologyLanguage = nullptr;
	Hints.Clear();
}

// Members are initialised in the order of their declaration, so each own object must be declared
// before the current pointer that is taken from it.
CEngineContext::CEngineContext()
	: ownPageContext(std::make_unique<CPageContext>()),
	  currentPageContext(ownPageContext.get()),
	  ownTextMarkup(std::make_unique<CTextMarkup>()),
	  currentTextMarkup(ownTextMarkup.get()),
	  leftContext(std::make_unique<CLeftContext>()),
	  caches(std::make_unique<CQualityCaches>())
{
}

CEngineContext::~CEngineContext() { ResetSettings(); }

// --- Languages

static void loadLanguage(CEngineLanguageSlot& slot, std::uint16_t language)
{
	slot.Language = language;
	slot.MorphologyLanguage = GetMorphologyLanguage(language);
	slot.Dictionary = GetSemanticDictionary(language);
}

// Expects a slot that loadLanguage has filled: both objects are built on its dictionary.
static void buildCalculators(CEngineLanguageSlot& slot)
{
	slot.Convertor = std::make_unique<CGrammarValueConvertor>();
	slot.Convertor->Build(&slot.Dictionary.Get(), slot.MorphologyLanguage);
	slot.QualityCalculator = std::make_unique<CQualityCalculator>(slot.Dictionary.Get());
}

static void checkCompatibility(const CSemanticDictionary& source, const CSemanticDictionary& target)
{
	if (GetHeaderText(source.Header().Identification) != GetHeaderText(target.Header().Identification))
		GenerateCheck(ERR_DKT_INCOMPATIBLE_SOURCE_AND_TARGET_DICTIONARIES);
}

void CEngineContext::SetLanguages(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
{
	const CMemoryManagerSwitcher defaultManager;
	// Comes before the check of the source language, so a call with 0 still drops the languages
	// set before.
	ResetLanguages();
	Verify(sourceLanguage != 0, "an engine has a source language");
	loadLanguage(source, sourceLanguage);
	buildCalculators(source);
	// Set even without a separate target; the slot then has the language number but no dictionary
	// or calculators.
	target.Language = targetLanguage;
	if (hasSeparateTarget()) {
		loadLanguage(target, targetLanguage);
		checkCompatibility(source.Dictionary.Get(), target.Dictionary.Get());
		buildCalculators(target);
	} else {
		// The only place in this function that empties these maps. With a separate target they
		// survive a change of languages, which works because their entries are keyed by pair.
		transliterators.clear();
		translationDictionaries.clear();
	}

	// The two holders don't depend on the languages, so they are made once and stay through later
	// calls.
	if (wordBreakModule == nullptr)
		wordBreakModule = std::make_unique<CWordBreakNNHolder>();
	if (boundaryModule == nullptr)
		boundaryModule = std::make_unique<CPspBorderHolder>();
}

void CEngineContext::ResetLanguages()
{
	// Everything that points into the dictionaries goes before them.
	DeleteCallScopeRecords();
	// The network was constructed from the source slot's dictionary, convertor and calculator. The
	// next GetSentenceBreakNetwork builds it anew.
	sentenceBreakNetwork.reset();
	// Null selects the context's own page context. One that a caller has set is let go without
	// being cleared; only the own one is.
	SetCurrentPageContext(nullptr);
	ownPageContext->Clear();
	Statistics.ForgetUsedObjects();
	caches->ResetLRUCaches(false);
	ClearCaches();
	source.Reset();
	target.Reset();
}

void CEngineContext::SetUserFrequencyStatistics(std::uint16_t language, std::u16string_view path)
{
	const CMemoryManagerSwitcher defaultManager;
	// SetLanguages resets both slots and with them these statistics, so they have to be loaded
	// after it.
	slotOf(language).UserStatistics = LoadUserFrequencyStatistics(path);
}

// --- Services for languages

// An object whose class can't be found is an error each time; it may come later.
template <class TService>
static CPtr<TService> createService(std::u16string_view className)
{
	CPtr<TService> service = CreateObject<TService>(className);
	// The folder is passed on here because both callers initialize the service right after this
	// returns.
	const CUnicodeString dataFolder = GetDictionariesFolder();
	if (!dataFolder.empty())
		service->SetDataFolder(dataFolder);
	return service;
}

static constexpr std::uint32_t languagePair(std::uint16_t first, std::uint16_t second)
{
	// The order of the languages counts: 9 and 25 give 0x00090019, 25 and 9 give 0x00190009. The
	// first is widened before the shift, which would otherwise be done in a signed int.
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
	// A pair that can't be initialized is stored as null, so later requests get null at once
	// instead of trying again.
	if (!transliterator->Initialize(sourceLanguage, targetLanguage))
		transliterator = nullptr;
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
	translationDictionaries.emplace(pair, dictionary);
	return dictionary;
}

// Needs the source language to be set. The reference holds until ResetLanguages destroys the
// network.
CEmergencySentenceEndFinderCnn& CEngineContext::GetSentenceBreakNetwork()
{
	if (sentenceBreakNetwork == nullptr) {
		const CMemoryManagerSwitcher defaultManager;
		sentenceBreakNetwork = std::make_unique<CEmergencySentenceEndFinderCnn>(
			source.Dictionary.Get(), existing(source.Convertor), existing(source.QualityCalculator), DebugLog);
	}
	return *sentenceBreakNetwork;
}

// --- Work

CPageContext* CEngineContext::SetCurrentPageContext(CPageContext* pageContext)
{
	// Returns the previous context, so a caller can restore it by passing it back.
	return std::exchange(currentPageContext, pageContext != nullptr ? pageContext : ownPageContext.get());
}

// Works like SetCurrentPageContext, but ResetLanguages doesn't undo it.
CTextMarkup* CEngineContext::SetCurrentTextMarkup(CTextMarkup* markup)
{
	return std::exchange(currentTextMarkup, markup != nullptr ? markup : ownTextMarkup.get());
}

// Empties the hints of both slots and of the context, not the LRU caches. The weight is set after
// Clear and applies to the context's own hints.
void CEngineContext::ClearCaches(CQuality hintWeight)
{
	source.Hints.Clear();
	target.Hints.Clear();
	Hints.Clear();
	Hints.Weight = hintWeight;
}

void CEngineContext::DeleteCallScopeRecords()
{
	// Deletes the newest record first and stops at the current scope: with 5 records and
	// callScopeBegin at 3, those at 4 and 3 go and three stay.
	while (callScopeRecords.size() > callScopeBegin) {
		// Copied and removed before its deleter runs, so a deleter that reaches this list doesn't
		// find the record again.
		const CallScopeRecord last = callScopeRecords.back();
		callScopeRecords.pop_back();
		last.Delete(last.Object);
	}
}
