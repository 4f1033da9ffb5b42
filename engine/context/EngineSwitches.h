#pragma once

#include "base/DynamicBitSet.h"
#include "base/EnumSet.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/Genre.h"
#include "foundation/OptionStore.h"

// Dictionary objects whose use a request can report.
enum class TUsedObjectKind { Collocation, Term, Idiom };

// What the options of an engine switch on and off, for components that ask again and again.
class CEngineSwitches {
public:
	CEngineSwitches() = default;
	CEngineSwitches(const CEngineDebugInfoIni& options, const CSemanticDictionary& sourceDictionary);

	bool AreSpellingCorrectionsDisabled = false;
	bool IsAnalysisTransliterationEnabled = false;
	bool IsGarbageDetectionEnabled = false;

	CEnumSet<TGenre> AllowedGenres;

	// Names in capital letters.
	CStringSet RulesToDebug;
	CStringSet RulesToExclude;
	CStringSet RulesThatGenerateEvent;
	CStringSet CollocationsToDebug;
	CStringSet CollocationsToExclude;
	CEnumSet<TUsedObjectKind> UsedObjectsToReport;

	// Of the source dictionary, by their numbers.
	CDynamicBitSet EnabledCollocationSources;

private:
	void readCollocationSources(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary);
};
