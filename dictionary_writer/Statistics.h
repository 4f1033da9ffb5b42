#pragma once

#include "dictionary/statistics/StatisticsHeader.h"
#include "dictionary_writer/FrequencyStatistics.h"
#include "dictionary_writer/LexemeStatistics.h"
#include "dictionary_writer/LinkClassifier.h"
#include "dictionary_writer/NGramCounts.h"
#include "dictionary_writer/PositionStatistics.h"
#include "dictionary_writer/ReferentClassifier.h"
#include "dictionary_writer/SentenceBreakNetwork.h"
#include "dictionary_writer/SlotStatistics.h"
#include "dictionary_writer/WordBreakModels.h"

namespace DictionaryWriter {

// What was counted in texts. Without a description a table stays out of the dictionary.
class CStatistics {
public:
	CFrequencies Frequencies;
	CCapitalization Capitalization;
	CSpecialLexemeLengths SpecialLexemeLengths;
	CNGramCounts NGrams;
	CSentenceBreakNetwork SentenceBreaks;
	CEllipsisNeighbours EllipsisNeighbours;
	CLinkDistances LinkDistances;
	CConjunctionCounts Conjunctions;
	CSlotStatistics Slots;
	CSlotFillings SlotFillings;
	CSlotCombinationStatistics SlotCombinations;
	CLinkClassifier LinkClassifier;
	CReferentClassifier ReferentClassifier;
	CWordBreakWeights WordBreak;
	CPspBorderWeights PspBorder;

	void Set(TStatisticsTable place, CLabel table) { tables.at(static_cast<std::size_t>(place)) = table; }

	// Models of other modules are not mapped but read, each from a section of its own. Answers its number.
	int AddFileSection(std::vector<std::byte> content);
	const std::vector<std::vector<std::byte>>& FileSections() const { return fileSections; }

	// Some tables refer to each other from here.
	CLabel Header() const { return header; }

	// No label when there are no tables at all.
	CLabel AddTo(CImage& image);

private:
	CLabel header;
	std::array<CLabel, 30> tables;
	std::vector<std::vector<std::byte>> fileSections;
};

} // namespace DictionaryWriter
