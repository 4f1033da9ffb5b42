#pragma once

#include "dictionary/file/MainHeader.h"

// The statistics that a dictionary may carry, in the order of their places.
enum class TStatisticsTable {
	ClassPairsBySemanticSlot = 2,
	Topics = 3,
	LinkDistances = 4,
	ClassesOfOtherLanguages = 5,
	LexemeFrequencies = 6,
	TreeLinks = 7,
	LexicalVariantQualities = 8,
	ObjectsAndForms = 9,
	SlotCombinations = 10,
	Graded = 11,
	GradedBySurfaceSlot = 12,
	NGrams = 13,
	ConjunctionRules = 15,
	ConjunctDistances = 16,
	ConjunctedClasses = 17,
	PairsOfShortKeys = 18,
	EllipsisNeighbours = 19,
	SlotPunctuation = 20,
	SlotFillings = 21,
	SpecialLexemeLengths = 22,
	Capitalization = 23,
	CollocationFrequencies = 24,
	LinkClassifier = 25,
	ReferentialControlModel = 26,
	SentenceBreakNetwork = 27,
	WordBreakModel = 28,
	PspBorderModel = 29,
};

// Bytes of another module that lie in a file section.
class CSectionDescriptor : public CDictionaryRecord {
public:
	int GetSection() const { return section; }

private:
	std::int32_t section;
};
static_assert(sizeof(CSectionDescriptor) == 4);

// Where the statistics of a dictionary begin.
class CStatisticsHeader : public CDictionaryRecord {
public:
	// None when the dictionary has no statistics.
	static const CStatisticsHeader* Find(const CMainHeader& header)
	{
		return header.Statistics != 0 ? ResolveObjectId<CStatisticsHeader>(&header, header.Statistics) : nullptr;
	}

	// None when the dictionary lacks the table.
	template <class T>
	const T* FindTable(TStatisticsTable table) const
	{
		const std::int32_t reference = reinterpret_cast<const std::int32_t*>(this)[static_cast<int>(table)];
		return reference == -1 ? nullptr : ResolveOptionalReference<T>(this, reference);
	}
	template <class T>
	static const T* FindTable(const CMainHeader& header, TStatisticsTable table)
	{
		const CStatisticsHeader* statistics = Find(header);
		return statistics != nullptr ? statistics->FindTable<T>(table) : nullptr;
	}
};
