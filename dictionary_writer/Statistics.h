#pragma once

#include "dictionary/StatisticsHeader.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

// What was counted in texts. Without a description a table stays out of the dictionary.
class CStatistics {
public:
	void Set(TStatisticsTable place, CLabel table) { tables.at(static_cast<std::size_t>(place)) = table; }

	// No label when there are no tables at all.
	CLabel AddTo(CImage& image) const;

private:
	std::array<CLabel, 30> tables;
};

} // namespace DictionaryWriter
