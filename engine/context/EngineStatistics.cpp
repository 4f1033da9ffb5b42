/*
 * Gathers counters, attributes, stage times and used dictionary objects while a request runs, and
 * turns the first three into debug attributes in Collect. Used objects are read through
 * UsedObjects and have a life of their own: Reset leaves them, ForgetUsedObjects drops them.
 * Counters and used objects are allocated under the default memory manager.
 */
#include "context/EngineStatistics.h"

#include "context/TranslationDebugAttribute.h"

// What is kept here outlives the sentence that reports it.

static constexpr std::u16string_view stageNames[ST_Count] = {
	u"TotalAnalysisTime",
	u"SecondPassAnalysis",
	u"00 TranslationTotal",
	u"10  Analysis",
	u"11   InitializeGenericGraphBuilder",
	u"12   AnalysisFirstPass",
	u"13   AnalysisSecondPass",
	u"14   EmergencyAnalysis",
	u"15   RoughAnalysis",
	u"151   BuildGenericConstitientsGraph",
	u"152   BuildIntermediateConstitientsGraph",
	u"1521   BuildIntermediateConstitientsMiniGraph",
	u"1522   BuildIntermediateConstitientsFinalGraph",
	u"16   PreciseAnalysis",
	u"161   BuildPreciseConstitientsGraph",
	u"162   BuildSyntacticStructures",
	u"17   SemanticAnalysis",
	u"20  Synthesis",
};

CNamedCounter& CEngineStatistics::GetOrAddNamedCounter(std::u16string_view name)
{
	const auto found = counters.find(name);
	if (found != counters.end())
		return found->second;
	const CMemoryManagerSwitcher defaultManager;
	return counters.try_emplace(CUnicodeString(name)).first->second;
}

void CEngineStatistics::AddDebugAttribute(std::u16string_view name)
{
	if (IsOn)
		attributes.push_back(CTranslationDebugAttribute::InitMarkerAttribute(name));
}

void CEngineStatistics::AddDebugAttribute(std::u16string_view name, std::u16string_view text)
{
	if (IsOn)
		attributes.push_back(CTranslationDebugAttribute::InitStringAttribute(name, text));
}

void CEngineStatistics::RegisterUsedDictionaryObject(const void* object, const void* user, TObjectUse level)
{
	const CMemoryManagerSwitcher defaultManager;
	// The index offered is that of the next free place, so the third new object gets 2; a known
	// object keeps its own. The array must grow right after this, or the index would point past
	// its end.
	const auto [known, isNew] = usedObjectIndexes.try_emplace(object, static_cast<int>(usedObjects.size()));
	if (isNew)
		usedObjects.push_back({object});
	UsedDictionaryObject& used = usedObjects[known->second];
	// The level can rise but not fall: OU_OnAnalysis (2) followed by OU_Unused (0) stays 2.
	used.Level = std::max(used.Level, level);
	if (user != nullptr)
		AddOnce(used.Users, user);
}

void CEngineStatistics::ForgetUsedObjects()
{
	// Both go together, since the indexes mean places in this array.
	usedObjects.clear();
	usedObjectIndexes.clear();
}

void CEngineStatistics::Reset()
{
	timers = {};
	counters.clear();
	attributes.clear();
}

void CEngineStatistics::Collect(CDebugAttributeList& list) const
{
	list.insert(list.end(), attributes.begin(), attributes.end());
	for (const auto& [name, counter] : counters) {
		// A counter that was asked for but not given a number yet is still New and is left out.
		if (counter.Kind() != CNamedCounter::New)
			list.push_back(CTranslationDebugAttribute::InitIntegerAttribute(name, counter.Get(), counter.IsSummable()));
	}
	for (int i = 0; i < ST_Count; ++i) {
		if (timers[i].IsUsed()) {
			list.push_back(CTranslationDebugAttribute::InitIntegerAttribute(u"zTime: " + CUnicodeString(stageNames[i]),
			                                                                timers[i].Milliseconds(), true));
		}
	}
}
