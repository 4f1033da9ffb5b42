#pragma once

#include "dictionary/statistics/StatisticsTables.h"
#include "dictionary/words/Lexeme.h"
#include "foundation/XmlLog.h"

// How likely a special lexeme, such as "#Number", stands for a text of some length.
class CSpecialLexemeLengthStatistics {
public:
	explicit CSpecialLexemeLengthStatistics(const CSemanticDictionary& dictionary);

	// What the length costs in general, and what the lexeme adds.
	CQuality GetQuality(std::int32_t lexemeNumber, int length) const;

	void WriteToXmlLog(CXmlLog& log, const CLexeme& lexeme) const;

private:
	// Holds from this length to the next range; the last one has no end.
	struct CRange {
		std::uint16_t FirstLength;
		std::int16_t Attraction;
	};

	const CNumberMap* lexemes; // to their ranges, from the start of the map; may be missing
	std::span<const std::int16_t> frequencyPenalties;

	std::span<const CRange> FindAttractionTable(std::int32_t lexemeNumber) const;
	CQuality getFrequencyPenalty(int length) const;
};
