#pragma once

#include "dictionary/statistics/StatisticsTables.h"
#include "dictionary/words/PragmaticClassWeights.h"

// What topics, the pragmatic classes, say about words: how much more frequent a class or a lexeme is in texts of a
// topic, and how well a lexeme tells that a text is about it. What is known of a topic holds for those below it too.
class CTopicStatistics : public CDictionaryRecord {
public:
	// Empty when the dictionary has none.
	static const CTopicStatistics& Of(const CSemanticDictionary& dictionary)
	{
		return GetStatisticsTable<CTopicStatistics>(dictionary, TStatisticsTable::Topics);
	}

	// How frequent words are in any text; none for a lexeme that was not counted.
	std::optional<CQuality> FindRowFrequency(std::int32_t lexemeNumber) const;
	// How much such words make up of a text about any topic.
	CQuality GetTopicFrequency(std::uint16_t topic) const;

	CQuality GetClassTopicQuality(std::int32_t classNumber, std::uint16_t topic) const;
	CQuality GetRowTopicQuality(std::int32_t lexemeNumber, std::uint16_t topic) const;
	CQuality GetTopicMarkerQuality(std::int32_t lexemeNumber, std::uint16_t topic) const;
	bool HasTopicMarkers(std::int32_t lexemeNumber) const; // else its quality is 0 for all topics

	// In a text with these topics.
	CQuality GetWeightedClassQuality(std::int32_t classNumber, const CPragmaticClassWeights& weights) const;
	CQuality GetWeightedRowQuality(std::int32_t lexemeNumber, const CPragmaticClassWeights& weights) const;

private:
	struct CTopicEntry {
		std::uint16_t Topic;
		std::int16_t Quality;
	};
	using CTopicList = std::span<const CTopicEntry>; // ascending by topic

	// References in the rows count from their own places.
	struct CClassRow {
		std::int32_t Median;
		std::int32_t Topics;
	};
	struct CLexemeRow {
		std::int32_t Median;
		std::int32_t Topics;
		std::int32_t Markers;
	};
	static_assert(sizeof(CClassRow) == 8 && sizeof(CLexemeRow) == 12);

	std::int32_t classes;
	std::int32_t lexemes;
	std::int32_t topicFrequencies; // qualities of all topics
	std::int32_t markedTopics;     // a list of words with a bit for each topic

	template <class TRow>
	CTopicList listOf(std::int32_t table, std::int32_t number, std::int32_t TRow::*reference) const;
	static const CTopicEntry* FindTopicEntry(CTopicList list, std::uint16_t topic);
	static CQuality GetTopicListValue(CTopicList list, std::uint16_t topic);
	static CQuality weigh(CTopicList list, const CPragmaticClassWeights& weights);
};
static_assert(sizeof(CTopicStatistics) == 16);
