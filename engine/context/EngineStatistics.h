#pragma once

#include "foundation/AlgorithmTime.h"
#include "sembra/TranslationDebugAttribute.h"

#include <span>

// Stages whose processor time is measured.
enum TStageTimer : int {
	ST_TotalAnalysis,
	ST_SecondPassAnalysis,
	ST_TranslationTotal,
	ST_Analysis,
	ST_InitializeGenericGraphBuilder,
	ST_AnalysisFirstPass,
	ST_AnalysisSecondPass,
	ST_EmergencyAnalysis,
	ST_RoughAnalysis,
	ST_BuildGenericConstituentsGraph,
	ST_BuildIntermediateConstituentsGraph,
	ST_BuildIntermediateConstituentsMiniGraph,
	ST_BuildIntermediateConstituentsFinalGraph,
	ST_PreciseAnalysis,
	ST_BuildPreciseConstituentsGraph,
	ST_BuildSyntacticStructures,
	ST_SemanticAnalysis,
	ST_Synthesis,
	ST_Count
};

// A number that stages report under a name. The first use decides what it is.
class CNamedCounter {
public:
	enum TKind : std::int32_t { New, Value, Maximum, Sum, Fingerprint };

	TKind Kind() const { return kind; }
	std::int32_t Get() const { return value; }
	bool IsSummable() const { return kind != Fingerprint; } // over several runs

	void Set(std::int32_t number)
	{
		use(Value);
		value = number;
	}
	void Raise(std::int32_t number) { value = use(Maximum) ? number : std::max(value, number); }
	void Add(std::int32_t number)
	{
		use(Sum);
		value += number;
	}
	// Of one more object, in the order of the objects.
	void AddFingerprint(std::uint32_t hash)
	{
		use(Fingerprint);
		value = static_cast<std::int32_t>(33 * static_cast<std::uint32_t>(value) + hash);
	}

private:
	TKind kind = New;
	std::int32_t value = 0;

	// Is this the first use?
	bool use(TKind wanted)
	{
		Verify(kind == New || kind == wanted, "the counter is of another kind");
		return std::exchange(kind, wanted) == New;
	}
};

// How far a dictionary object came in the analysis.
enum TObjectUse : int { OU_Unused, OU_InNotBestStructure, OU_OnAnalysis, OU_Used };

struct UsedDictionaryObject {
	const void* Object;
	TObjectUse Level = OU_Unused;
	CArray<const void*> Users = {}; // what referred to it
};

using CDebugAttributeList = CArray<CPtr<SembraEngine::ITranslationDebugAttribute>>;

// What a request reports about itself when its host asks for debug attributes.
class CEngineStatistics {
public:
	// On while such a request runs. Counters and attributes cost time: who reports them asks first.
	bool IsOn = false;

	CAlgorithmTime& Timer(TStageTimer timer) { return timers[timer]; }

	CNamedCounter& GetOrAddNamedCounter(std::u16string_view name);

	// Nothing while statistics are off.
	void AddDebugAttribute(std::u16string_view name);
	void AddDebugAttribute(std::u16string_view name, std::u16string_view text);

	// Callers ask first whether objects of this kind are wanted. A user may be none.
	void RegisterUsedDictionaryObject(const void* object, const void* user, TObjectUse level);
	std::span<UsedDictionaryObject> UsedObjects() { return usedObjects; }
	void ForgetUsedObjects();

	// Forgets counters, attributes and times.
	void Reset();

	// Appends attributes, counters in the order of their names, and the times of the stages that ran.
	void Collect(CDebugAttributeList& list) const;

private:
	std::array<CAlgorithmTime, ST_Count> timers;
	CSortedMap<CUnicodeString, CNamedCounter, std::less<>> counters;
	CDebugAttributeList attributes;
	CArray<UsedDictionaryObject> usedObjects;
	CHashMap<const void*, int> usedObjectIndexes;
};
