#include "languages/ClockTimes.h"

#include "languages/english/English.h"

// "Ten past five", "a quarter to six".
static CClockTime tellTime(int hour, int minutes)
{
	static const std::u16string hours[] = {u"one",   u"two",   u"three", u"four", u"five",   u"six",
	                                       u"seven", u"eight", u"nine",  u"ten",  u"eleven", u"twelve"};
	static const std::map<int, std::u16string> steps = {
		{5, u"five"}, {10, u"ten"}, {15, u"quarter"}, {20, u"twenty"}, {30, u"half"}};
	const bool isPast = minutes <= 30;
	const std::u16string name = steps.at(isPast ? minutes : 60 - minutes) + (isPast ? u" past " : u" to ") +
	                            hours[isPast ? hour - 1 : hour % 12];
	CClockTime time = {{name}, {}};
	if (name.starts_with(u"quarter"))
		time.Names.insert(time.Names.begin(), u"a " + name);
	for (const std::u16string& known : time.Names)
		time.When.push_back(u"at " + known);
	return time;
}

void English::AddWordsForClockTimes(CLanguage& english) { AddClockTimes(english, tellTime); }
