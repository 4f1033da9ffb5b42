#pragma once

#include "base/EnumSet.h"
#include "dictionary/SemanticDictionary.h"
#include "foundation/BitWords.h"
#include "foundation/OptionStore.h"

// Styles of speech. A dictionary object that belongs to one is used when it is allowed.
enum class TGenre { Neutral, Dictionary, Bureaucratic, Informal };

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

	// One bit for each collocation source of the source dictionary.
	const CBitWords& EnabledCollocationSources() const { return enabledSources; }
	bool IsCollocationSourceEnabled(int source) const { return source < sourceCount && enabledSources.Test(source); }

private:
	int sourceCount = 0;
	CBitWords enabledSources;

	void readCollocationSources(const CEngineDebugInfoIni& options, const CSemanticDictionary& dictionary);
};
