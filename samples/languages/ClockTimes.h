#pragma once

#include "languages/Language.h"

// "Half past five", «половина шестого»: what a clock shows between the full hours. Languages put it together in ways of
// their own, so that each such time is a meaning.
struct CClockTime {
	std::vector<std::u16string> Names; // the usual one first
	std::vector<std::u16string> When;  // "at half past five"
};
void AddMeaningsOfClockTimes(CLanguage& language);
// How the language tells that some minutes, from 5 to 55, have passed since an hour from 1 to 12.
void AddClockTimes(CLanguage& language, CClockTime (*tell)(int hour, int minutes));
