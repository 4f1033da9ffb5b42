// The context only declares the services of later stages that it holds. They are made, set up and ended here, under the
// default memory manager, since they outlive every sentence.

#include "context/EngineContext.h"

#include "base/Path.h"
#include "context/DictionaryFiles.h"
#include "context/PageContext.h"
#include "context/TextMarkup.h"
#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "dictionary/statistics/UserFrequencyStatistics.h"
#include "foundation/Constants.h"
#include "lexical/sentences/EmergencySentenceEndFinderCnn.h"
#include "lexical/sentences/WordBreakModules.h"
#include "modules/transliteration/Transliterator.h"
#include "modules/unknown_words/LexicalTranslationDictionary.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/rules/RuleDemands.h"
#include "syntax/models/QualityCaches.h"
#include "syntax/models/QualityCalculator.h"

// Defaulted here rather than in the class, because destroying the calculators held needs their
// complete types.
CEngineLanguageSlot::CEngineLanguageSlot() = default;
CEngineLanguageSlot::~CEngineLanguageSlot() = default;

// The calculators and the convertor are built on the dictionary, so they go before it is released.
// Language 0 marks the slot as empty, which the analysis engine tests before each request.
void CEngineLanguageSlot::Reset()
{
	Language = 0;
	RuleDemands.reset();
	QualityCalculator.reset();
	Convertor.reset();
	UserStatistics.reset();
	Dictionary.Release();
	MorphologyLanguage = nullptr;
	Hints.Clear();
}

CEngineContext::CEngineContext()
	: ownPageContext(std::make_unique<CPageContext>()),
	  currentPageContext(ownPageContext.get()),
	  ownTextMarkup(std::make_unique<CTextMarkup>()),
	  currentTextMarkup(ownTextMarkup.get()),
	  leftContext(std::make_unique<CLeftContext>()),
	  caches(std::make_unique<CQualityCaches>())
{
}

// The reset runs in the body, while all members still exist, so what points into the dictionaries
// is gone before the members themselves are destroyed.
CEngineContext::~CEngineContext() { ResetSettings(); }

// --- Languages

static void loadLanguage(CEngineLanguageSlot& slot, std::uint16_t language)
{
	slot.Language = language;
	slot.MorphologyLanguage = GetMorphologyLanguage(language);
	slot.Dictionary = GetSemanticDictionary(language);
}

// Needs a slot that loadLanguage has filled, since everything made here is built on its
// dictionary.
static void buildCalculators(CEngineLanguageSlot& slot)
{
	slot.Convertor = std::make_unique<CGrammarValueConvertor>();
	slot.Convertor->Build(&slot.Dictionary.Get(), slot.MorphologyLanguage);
	slot.QualityCalculator = std::make_unique<CQualityCalculator>(slot.Dictionary.Get());
	slot.RuleDemands = std::make_unique<CLanguageRuleDemands>(slot.Dictionary.Get());
}

// A pair fits if the identification texts in both headers are equal; otherwise the check is raised
// and SetLanguages ends before the target gets its calculators.
static void checkCompatibility(const CSemanticDictionary& source, const CSemanticDictionary& target)
{
	if (GetHeaderText(source.Header().Identification) != GetHeaderText(target.Header().Identification))
		GenerateCheck(ERR_DKT_INCOMPATIBLE_SOURCE_AND_TARGET_DICTIONARIES);
}

void CEngineContext::SetLanguages(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
{
	const CMemoryManagerSwitcher defaultManager;
	// The old languages go before the argument is checked, so a source language of 0 leaves the
	// context with none.
	ResetLanguages();
	Verify(sourceLanguage != 0, "an engine has a source language");
	loadLanguage(source, sourceLanguage);
	buildCalculators(source);
	// Set even if the target needs no dictionary of its own, because LoadSettings insists that it
	// is not 0.
	target.Language = targetLanguage;
	if (hasSeparateTarget()) {
		loadLanguage(target, targetLanguage);
		checkCompatibility(source.Dictionary.Get(), target.Dictionary.Get());
		buildCalculators(target);
	} else {
		// These survive a change from one separate target to another and are dropped here once
		// there is none.
		transliterators.clear();
		translationDictionaries.clear();
	}

	// Both modules are made once and kept when the languages change; LoadSettings initialises them
	// for the current source language.
	if (wordBreakModule == nullptr)
		wordBreakModule = std::make_unique<CWordBreakNNHolder>();
	if (boundaryModule == nullptr)
		boundaryModule = std::make_unique<CPspBorderHolder>();
}

void CEngineContext::ResetLanguages()
{
	// Everything that points into the dictionaries goes before them.
	DeleteCallScopeRecords();
	sentenceBreakNetwork.reset();
	SetCurrentPageContext(nullptr);
	ownPageContext->Clear();
	Statistics.ForgetUsedObjects();
	caches->ResetLRUCaches(false);
	ClearCaches();
	source.Reset();
	target.Reset();
}

// Made at the first call, from the source dictionary and what was built on it, so SetLanguages
// must have run. ResetLanguages drops it, and the next call builds it for the new language.
CEmergencySentenceEndFinderCnn& CEngineContext::GetSentenceBreakNetwork()
{
	if (sentenceBreakNetwork == nullptr) {
		const CMemoryManagerSwitcher defaultManager;
		sentenceBreakNetwork = std::make_unique<CEmergencySentenceEndFinderCnn>(
			source.Dictionary.Get(), existing(source.Convertor), existing(source.QualityCalculator).LexicalBase(),
			DebugLog);
	}
	return *sentenceBreakNetwork;
}

// --- Settings

void CEngineContext::LoadOptions(std::u16string_view path)
{
	const CMemoryManagerSwitcher defaultManager;
	// An empty path goes on as an empty name; merging it would give the path of the folder itself.
	Options.Load(path.empty() ? CUnicodeString() : MergePath(GetBinariesDir(), path));
}

// Needs the languages in place, since it applies the options to their calculators. The options are
// loaded before anything that reads them: the log name, the page context, the calculators, both
// modules and the switches.
void CEngineContext::LoadSettings(std::u16string_view path, bool showLogInViewer)
{
	const CMemoryManagerSwitcher defaultManager;
	const CSemanticDictionary& dictionary = GetDictionary(source.Language);
	isLogShownInViewer = showLogInViewer;
	LoadOptions(path);
	logFileName = Options.GetValue(u"DocumentTranslation", u"LogFileName");

	SetCurrentTextMarkup(nullptr);
	SetCurrentPageContext(nullptr);
	ownPageContext->Initialize(Options, dictionary, hasSeparateTarget() ? &target.Dictionary.Get() : nullptr, {});
	existing(source.QualityCalculator).ApplySettings(Options);
	if (hasSeparateTarget())
		existing(target.QualityCalculator).ApplySettings(Options);
	WordBreakModule().Initialize(source.Language, dictionary, Options);
	BoundaryModule().Initialize(source.Language, dictionary, Options);
	Verify(target.Language != 0, "an engine for one language has it as its target too");

	ClearCaches();
	caches->ResetLRUCaches(false);
	leftContext->ClearEntries();
	Statistics.Reset();
	Statistics.ForgetUsedObjects();
	Switches = CEngineSwitches(Options, dictionary);
	constituentCount = 0;
	linkCount = 0;
	preciseConstituentCount = 0;
	if (Options.IsOn(u"Analysis", u"SaveAllProfilesToIni"))
		SaveAllProfilesToIni(Options, GetEXEDir());
}

// Leaves the context with neither languages nor options, ready for SetLanguages and then
// LoadSettings. The destructor and the engine's setUp both come through here.
void CEngineContext::ResetSettings()
{
	const CMemoryManagerSwitcher defaultManager;
	ResetLanguages();
	Options.Load({});
	Switches = {};
	Profile.Reset();
	// ResetLanguages leaves these alone, so they have to be cleared separately.
	transliterators.clear();
	translationDictionaries.clear();
	caches->ResetLRUCaches(true);
	deleteTemporaryLog();
}
