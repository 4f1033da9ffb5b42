#pragma once

#include "dictionary/statistics/StatisticsTables.h"

// Between which words something may be left out. Words and borders of a sentence are known by their n-gram tokens, a
// left-out word by its lexeme.
class CEllipsisNeighboursTable : public CDictionaryRecord {
public:
	static constexpr int NoToken = -1;

	CQuality GetDefaultQuality() const { return CQuality(defaultQuality); }

private:
	friend class CEllipsisNeighboursStatistics;
	class CNeighbour;
	class CPlace;
	class CPunctuation;
	struct CLexemeQuality;

	std::int32_t defaultQuality;
	std::int32_t leftNeighbours; // 0: nothing was counted
	std::int32_t lexemes;        // those that were counted, ascending
	std::int32_t punctuators;    // a set: the others are looked past

	const CPlace* findPlace(int left, int right) const;
};
static_assert(sizeof(CEllipsisNeighboursTable) == 16);

// The place between two neighbours, to be asked about several lexemes.
class CEllipsisNeighboursStatistics {
public:
	// Neighbours without a token give every lexeme the default quality.
	CEllipsisNeighboursStatistics(const CEllipsisNeighboursTable& table, int left, int right);

	// For a lexeme that is left out where a text has these punctuators, a set.
	CQuality CalculateQuality(std::uint32_t punctuators, std::int32_t lexeme) const;

private:
	using CPlace = CEllipsisNeighboursTable::CPlace;

	const CEllipsisNeighboursTable& table;
	const CPlace* place = nullptr;
	// Tokens that were seldom seen share the statistics of a representative. It also helps out where the place itself
	// lacks a punctuator.
	int leftRepresentative = 0;
	int rightRepresentative = 0;
	bool isGeneralized = true;
};
