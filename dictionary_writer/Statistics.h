#pragma once

#include "dictionary/statistics/StatisticsHeader.h"
#include "dictionary_writer/FrequencyStatistics.h"
#include "dictionary_writer/LexemeStatistics.h"
#include "dictionary_writer/LinkClassifier.h"
#include "dictionary_writer/NGramCounts.h"
#include "dictionary_writer/PositionStatistics.h"
#include "dictionary_writer/ReferentClassifier.h"
#include "dictionary_writer/SlotStatistics.h"

namespace DictionaryWriter {

// What was counted in texts. Without a description a table stays out of the dictionary.
class CStatistics {
public:
	CFrequencies Frequencies;
	CCapitalization Capitalization;
	CSpecialLexemeLengths SpecialLexemeLengths;
	CNGramCounts NGrams;
	CEllipsisNeighbours EllipsisNeighbours;
	CLinkDistances LinkDistances;
	CConjunctionCounts Conjunctions;
	CSlotStatistics Slots;
	CSlotFillings SlotFillings;
	CSlotCombinationStatistics SlotCombinations;
	CLinkClassifier LinkClassifier;
	CReferentClassifier ReferentClassifier;

	void Set(TStatisticsTable place, CLabel table) { tables.at(static_cast<std::size_t>(place)) = table; }

	// Some tables refer to each other from here.
	CLabel Header() const { return header; }

	// No label when there are no tables at all.
	CLabel AddTo(CImage& image);

private:
	CLabel header;
	std::array<CLabel, 30> tables;
};

} // namespace DictionaryWriter
