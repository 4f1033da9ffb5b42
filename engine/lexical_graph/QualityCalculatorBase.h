#pragma once

#include "dictionary/SemanticDictionary.h"
#include "dictionary/StatisticsHeader.h"
#include "foundation/QualityParameters.h"

// What rates words before any syntax is known: the dictionary's own parameters and its statistics. Options for scoring
// change the parameters of CQualityCalculator only, so that they don't change how a text is cut into words.
class CQualityCalculatorBase {
public:
	explicit CQualityCalculatorBase(const CSemanticDictionary& dictionary)
		: parameters(dictionary), dictionary(dictionary), statistics(CStatisticsHeader::Find(dictionary.Header()))
	{
	}

	const CQualityParameters& Parameters() const { return parameters; }
	const CStatisticsSwitches& Switches() const { return switches; }
	const CSemanticDictionary& Dictionary() const { return dictionary; }
	// None when the dictionary lacks the table; what it would add to a score is then 0.
	template <class T>
	const T* FindStatistics(TStatisticsTable table) const
	{
		return statistics != nullptr ? statistics->FindTable<T>(table) : nullptr;
	}

	void ReadSwitches(const CEngineDebugInfoIni& options) { switches.ReadOptions(options); }

private:
	const CQualityParameters parameters;
	const CSemanticDictionary& dictionary;
	const CStatisticsHeader* const statistics;
	CStatisticsSwitches switches;
};
