#pragma once

#include "languages/Language.h"

// "Half past seven", «в половине восьмого», "March 5", «пятого марта». Each is told by words that belong together in
// one language only, so each is one meaning.

// Between seven and eight: five minutes past seven, or five to eight.
struct CClockTime {
	int Hour;    // from 1 to 12, the one that the clock struck last
	int Minutes; // in steps of five

	int NextHour() const { return Hour % 12 + 1; }
	std::u16string Meaning() const;
};
const std::vector<CClockTime>& GetClockTimes();

constexpr int DaysOfLongestMonth = 31;
std::u16string GetMeaningOfDay(int day);

void DescribeMeaningsOfClockTimes(CLanguage& language); // behind the vocabulary's
void DescribeDaysInDigits(CLanguage& language);         // «5 марта»; behind the other numbers
