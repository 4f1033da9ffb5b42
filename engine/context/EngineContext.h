#pragma once

#include "context/AnalysisHints.h"
#include "context/EngineStatistics.h"
#include "context/EngineSwitches.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/file/DictionaryVersionList.h"
#include "foundation/EngineProfile.h"
#include "foundation/XmlLog.h"

class CEmergencySentenceEndFinderCnn;
class CGrammarValueConvertor;
class CLeftContext;
class CPageContext;
class CPspBorderHolder;
class CQualityCalculator;
class CTextMarkup;
class CUserFrequencyStatistics;
class CWordBreakNNHolder;
class ITransliterator;
struct CLanguageRuleDemands;
struct CQualityCaches;
namespace Morphology {
class ILanguage;
}
namespace UnknownWordTranslator {
class ILexicalTranslationDictionary;
}

// What an engine has for one of its languages.
struct CEngineLanguageSlot {
	CEngineLanguageSlot();
	~CEngineLanguageSlot();

	std::uint16_t Language = 0; // 0: none
	CPtr<const Morphology::ILanguage> MorphologyLanguage;
	CSemanticDictionaryPtr Dictionary;
	std::unique_ptr<CUserFrequencyStatistics> UserStatistics; // may stay empty
	std::unique_ptr<CGrammarValueConvertor> Convertor;
	std::unique_ptr<CQualityCalculator> QualityCalculator;
	std::unique_ptr<CLanguageRuleDemands> RuleDemands;
	CLanguageHints Hints;

	void Reset();
};

// The state of one engine: its languages and settings, and everything that its components share while they work. Each
// public operation of an engine makes its context the thread's current one (CEngineContextScope), and whatever runs
// below reaches it there:
//     GetCurrentEngineContext().GetQualityCalculator(dictionary.GetLanguage())
// A context is set up by SetLanguages and then LoadSettings, as often as its engine is initialised. It serves one
// thread at a time.
class CEngineContext {
public:
	CEngineContext();
	~CEngineContext();
	CEngineContext(const CEngineContext&) = delete;
	CEngineContext& operator=(const CEngineContext&) = delete;

	// --- Setting up

	// An engine for one language gives it twice. ERR_DKT_INCOMPATIBLE_SOURCE_AND_TARGET_DICTIONARIES when the two
	// dictionaries were not made for each other.
	void SetLanguages(std::uint16_t source, std::uint16_t target);
	void ResetLanguages();
	// Reads the options of a file, which lies beside the engine's modules if its path is relative. No path: every
	// option has its default.
	void LoadOptions(std::u16string_view path);
	// The same, and does as they say.
	void LoadSettings(std::u16string_view path, bool showLogInViewer = false);
	// Back to the beginning.
	void ResetSettings();
	void SetUserFrequencyStatistics(std::uint16_t language, std::u16string_view path);

	// --- Languages. What is asked for by language is an internal error when the engine was not set up for it.

	const CEngineLanguageSlot& Source() const { return source; }
	// The same as the source for an engine of one language.
	const CEngineLanguageSlot& Target() const { return target.Language == source.Language ? source : target; }

	const CEngineLanguageSlot& GetLanguageSlot(std::uint16_t language) const
	{
		const bool isSource = source.Language == language;
		Verify(language != 0 && (isSource || target.Language == language), "the engine does not know this language");
		return isSource ? source : target;
	}
	const CSemanticDictionary& GetDictionary(std::uint16_t language) const
	{
		return GetLanguageSlot(language).Dictionary.Get();
	}
	const CGrammarValueConvertor& GetGrammarValueConvertor(std::uint16_t language) const
	{
		return existing(GetLanguageSlot(language).Convertor);
	}
	CQualityCalculator& GetQualityCalculator(std::uint16_t language) const
	{
		return existing(GetLanguageSlot(language).QualityCalculator);
	}
	const CLanguageRuleDemands& GetRuleDemands(std::uint16_t language) const
	{
		return existing(GetLanguageSlot(language).RuleDemands);
	}
	const CUserFrequencyStatistics* GetUserFrequencyStatistics(std::uint16_t language) const
	{
		return GetLanguageSlot(language).UserStatistics.get();
	}

	// None for equal languages, and for a pair that the service does not support.
	CPtr<ITransliterator> GetTransliterator(std::uint16_t sourceLanguage, std::uint16_t targetLanguage);
	CPtr<UnknownWordTranslator::ILexicalTranslationDictionary> GetTranslationDictionary(std::uint16_t sourceLanguage,
	                                                                                    std::uint16_t targetLanguage);
	// Neural networks for texts of the source language.
	CEmergencySentenceEndFinderCnn& GetSentenceBreakNetwork();
	CWordBreakNNHolder& WordBreakModule() { return existing(wordBreakModule); }
	CPspBorderHolder& BoundaryModule() { return existing(boundaryModule); }

	// --- Settings

	CEngineDebugInfoIni Options;
	CEngineProfile Profile;
	CEngineSwitches Switches; // what the options say, for those who ask often

	// Set by whoever starts a request.
	bool IsDebugMarkupRead = false;
	bool IsDebugMarkupChecked = false;
	bool IsComparedWithBaseVersion = false;
	bool AreParadigmLevelsKept = false;
	CUnicodeString DebugText;

	// --- What is known about the text

	// Of the page that is being worked on; by default the context's own one. The operations that change it answer what
	// was current before, and take none for the default.
	CPageContext& PageContext() const { return *currentPageContext; }
	CPageContext* SetCurrentPageContext(CPageContext* pageContext);
	// What a user or a document says about it.
	CTextMarkup& TextMarkup() const { return *currentTextMarkup; }
	CTextMarkup* SetCurrentTextMarkup(CTextMarkup* markup);
	// The sentences before the current one.
	CLeftContext& LeftContext() const { return *leftContext; }

	// --- Hints: what is expected in the text. The quality calculator prefers it.

	CCommonHints Hints;
	const CObjectHints& GetObjectHints(std::uint16_t language) const { return GetLanguageSlot(language).Hints.Objects; }
	const CPairHints& GetPairHints(std::uint16_t language) const { return GetLanguageSlot(language).Hints.Pairs; }
	void AddObjectHint(std::int32_t object, std::uint16_t language) { slotOf(language).Hints.Objects.insert(object); }
	void AddPairHint(const CLinkHintKey& key, std::int32_t value, std::uint16_t language)
	{
		slotOf(language).Hints.Pairs.insert_or_assign(key, value);
	}
	// Forgets all hints; those that come weigh so much.
	void ClearCaches(CQuality hintWeight = QualityUnit);

	// --- Work

	CQualityCaches& Caches() const { return *caches; }

	// Numbers of new objects, counted from 1 after each load of the settings.
	std::int32_t NextConstituentNumber() { return ++constituentCount; }
	std::int32_t NextLinkNumber() { return ++linkCount; }
	// Analysis makes so many that 32 bits would run out.
	std::uint64_t NextPreciseConstituentIdentity() { return ++preciseConstituentCount; }

	// Keeps an object until the analysis call that made it ends (CallDepthScope).
	template <class T>
	T& AddCallScopeRecord(std::unique_ptr<T> record)
	{
		Verify(callDepth > 0, "there is no analysis call");
		callScopeRecords.push_back({record.get(), [](void* object) { delete static_cast<T*>(object); }});
		return *record.release();
	}
	// Those of the innermost call.
	void DeleteCallScopeRecords();

	// --- Reports

	CXmlLog DebugLog;
	// Is there to be a log of the calls?
	bool IsLoggingOn() const { return isLogShownInViewer || !logFileName.empty(); }
	void OpenDebugLog();
	enum class TFinishedLog { ShowIfWanted, KeepClosed };
	void CloseDebugLog(TFinishedLog finishedLog);
	// None unless the options ask for it.
	CXmlLog* GetLexicalAnalysisDebugLog();
	void CollectDictionaryVersions(CDictionaryVersionList& versions) const;

	CEngineStatistics Statistics;
	// Replaces the list by all that the statistics say; empty while they are off.
	void CollectDebugAttributes(CDebugAttributeList& list);

private:
	friend class CallDepthScope;

	struct CallScopeRecord {
		void* Object;
		void (*Delete)(void*);
	};
	using TLanguagePair = std::uint32_t;

	CEngineLanguageSlot source;
	CEngineLanguageSlot target; // empty, but for its language, when that is the source's

	std::unique_ptr<CWordBreakNNHolder> wordBreakModule;
	std::unique_ptr<CPspBorderHolder> boundaryModule;
	std::unique_ptr<CEmergencySentenceEndFinderCnn> sentenceBreakNetwork; // uses the source slot
	CHashMap<TLanguagePair, CPtr<ITransliterator>> transliterators;
	CHashMap<TLanguagePair, CPtr<UnknownWordTranslator::ILexicalTranslationDictionary>> translationDictionaries;

	std::unique_ptr<CPageContext> ownPageContext;
	CPageContext* currentPageContext;
	std::unique_ptr<CTextMarkup> ownTextMarkup;
	CTextMarkup* currentTextMarkup;
	std::unique_ptr<CLeftContext> leftContext;

	std::unique_ptr<CQualityCaches> caches;
	std::int32_t constituentCount = 0;
	std::int32_t linkCount = 0;
	std::uint64_t preciseConstituentCount = 0;

	int callDepth = 0;
	std::size_t callScopeBegin = 0; // the first record of the innermost call
	std::vector<CallScopeRecord> callScopeRecords;

	bool isLogShownInViewer = false;
	CUnicodeString logFileName;
	CUnicodeString temporaryLogFileName;

	template <class T>
	static T& existing(const std::unique_ptr<T>& part)
	{
		Verify(part != nullptr, "the engine is not set up");
		return *part;
	}
	bool hasSeparateTarget() const { return target.Language != 0 && target.Language != source.Language; }
	CEngineLanguageSlot& slotOf(std::uint16_t language)
	{
		return &GetLanguageSlot(language) == &source ? source : target;
	}
	void deleteTemporaryLog() noexcept;
	void addTopics(CDebugAttributeList& list) const;
	void addUsedObjects(CDebugAttributeList& list);
};

// Scopes of a public operation, in the order in which it opens them.

// The engine's context is the thread's current one. Engines may call each other: the caller's context comes back.
class CEngineContextScope {
public:
	explicit CEngineContextScope(CEngineContext& context) : CEngineContextScope(&context) {}
	explicit CEngineContextScope(CEngineContext* contextOrNone) : previous(std::exchange(current, contextOrNone)) {}
	~CEngineContextScope() { current = previous; }
	CEngineContextScope(const CEngineContextScope&) = delete;
	CEngineContextScope& operator=(const CEngineContextScope&) = delete;

private:
	friend CEngineContext* FindCurrentEngineContext();

	static BRINDLE_THREAD_LOCAL CEngineContext* current;
	CEngineContext* const previous;
};

// The context of the engine that runs on this thread. A lexical analysis may do without one.
inline CEngineContext* FindCurrentEngineContext() { return CEngineContextScope::current; }
inline CEngineContext& GetCurrentEngineContext()
{
	CEngineContext* const context = FindCurrentEngineContext();
	Verify(context != nullptr, "no engine runs on this thread");
	return *context;
}
inline CXmlLog& GetCurrentDebugLog() { return GetCurrentEngineContext().DebugLog; }
// The default also stands for what is no number.
inline std::int32_t GetCurrentIntOption(std::u16string_view section, std::u16string_view key, std::int32_t defaultValue)
{
	return GetCurrentEngineContext().Options.GetNumber(section, key, defaultValue);
}

// Ends the debug log of the call, with all that was written.
class DebugLogCloseScope {
public:
	// What becomes of open nodes that would vanish: after a failure they tell what led to it.
	enum class TOpenNodes { Keep, RollBack };

	explicit DebugLogCloseScope(CEngineContext& context, TOpenNodes openNodes = TOpenNodes::Keep)
		: context(context), openNodes(openNodes), exceptionsBefore(std::uncaught_exceptions())
	{
	}
	~DebugLogCloseScope() noexcept(false);
	DebugLogCloseScope(const DebugLogCloseScope&) = delete;
	DebugLogCloseScope& operator=(const DebugLogCloseScope&) = delete;

private:
	CEngineContext& context;
	const TOpenNodes openNodes;
	const int exceptionsBefore;
};

// An analysis call: what it registers with AddCallScopeRecord lives until the scope ends.
class CallDepthScope {
public:
	explicit CallDepthScope(CEngineContext& context)
		: context(context), previousBegin(std::exchange(context.callScopeBegin, context.callScopeRecords.size()))
	{
		++context.callDepth;
	}
	~CallDepthScope()
	{
		context.DeleteCallScopeRecords();
		context.callScopeBegin = previousBegin;
		--context.callDepth;
	}
	CallDepthScope(const CallDepthScope&) = delete;
	CallDepthScope& operator=(const CallDepthScope&) = delete;

private:
	CEngineContext& context;
	const std::size_t previousBegin;
};

// Measures a stage, if somebody will ask for the time: the system takes long to tell it. A stage that runs inside of
// itself is measured once.
class StageTimerScope {
public:
	StageTimerScope(CEngineContext& context, TStageTimer stage)
		: timer(context.Statistics.Timer(stage)), isOutermost(context.Statistics.IsOn && !timer.IsRunning())
	{
		if (isOutermost)
			timer.Start();
	}
	~StageTimerScope()
	{
		if (isOutermost && timer.IsRunning())
			timer.Stop();
	}
	StageTimerScope(const StageTimerScope&) = delete;
	StageTimerScope& operator=(const StageTimerScope&) = delete;

private:
	CAlgorithmTime& timer;
	const bool isOutermost;
};
