/*
 * Picks the link classifier's weights for a mode by its index, giving null for one outside the
 * table.
 */
#include "dictionary/statistics/LinkClassifierWeights.h"

#include "dictionary/statistics/StatisticsTables.h"

const CLinkClassifierMode* CLinkClassifierMode::Find(const CSemanticDictionary& dictionary, int mode)
{
	const auto& modes =
		GetStatisticsTable<CCountedArray<CLinkClassifierMode>>(dictionary, TStatisticsTable::LinkClassifier);
	return mode >= 0 && mode < modes.Count() ? &modes[mode] : nullptr;
}
