#pragma once

#include "context/AnalysisStatistics.h"

class CXmlLog;

// The words around one word of a page, counted by what they can mean. It decides what the word means in this text.
class CAnalysisStatisticsWindow {
public:
	// Classes that the request prefers.
	CAnalysisStatisticsWindow(std::span<CWordInStatistics* const> pageWords, const CHashSet<std::int32_t>& preferred,
	                          CXmlLog& log)
		: pageWords(pageWords), preferredClasses(preferred), log(log)
	{
	}

	// By their indexes on the page.
	void AddWord(int index);
	void RemoveWord(int index);

	// Sets the final variant of a word in the window where there is reason to.
	void ChooseFinalVariant(CWordInStatistics& word);

private:
	struct COccurrences {
		int Count = 0;
		CQuality Sum;
	};

	const std::span<CWordInStatistics* const> pageWords;
	const CHashSet<std::int32_t>& preferredClasses;
	CXmlLog& log;
	CHashMap<CWordStatisticsVariant::CKey, COccurrences, CWordStatisticsVariant::CKeyHash> variants;

	void choose(CWordInStatistics& word);
	void ChooseByTextStatistics(CWordInStatistics& word);
	int findPreferredVariant(const CWordInStatistics& word) const;
	void writeChoice(const CWordInStatistics& word, std::span<const COccurrences> occurrences,
	                 std::span<const CQuality> qualities, int best, CQuality second);
};
