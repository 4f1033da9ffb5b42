#include "languages/ClockTimes.h"

#include "languages/russian/Russian.h"

// «Десять минут шестого», «половина шестого», «без четверти шесть»: the next hour is named, not the last one.
static CClockTime tellTime(int hour, int minutes)
{
	static const std::u16string hours[] = {u"час",  u"два",    u"три",    u"четыре", u"пять",        u"шесть",
	                                       u"семь", u"восемь", u"девять", u"десять", u"одиннадцать", u"двенадцать"},
								ofHours[] = {u"первого",  u"второго",  u"третьего",      u"четвёртого",
	                                         u"пятого",   u"шестого",  u"седьмого",      u"восьмого",
	                                         u"девятого", u"десятого", u"одиннадцатого", u"двенадцатого"};
	static const std::map<int, std::u16string> passed = {{5, u"пять минут"},
	                                                     {10, u"десять минут"},
	                                                     {15, u"четверть"},
	                                                     {20, u"двадцать минут"},
	                                                     {30, u"половина"}},
											   missing = {
												   {5, u"пяти"}, {10, u"десяти"}, {15, u"четверти"}, {20, u"двадцати"}};
	const std::u16string &next = hours[hour % 12], &ofNext = ofHours[hour % 12];
	if (minutes > 30) {
		const std::u16string name = u"без " + missing.at(60 - minutes) + u" " + next;
		return {{name}, {name}};
	}
	const std::u16string name = passed.at(minutes) + u" " + ofNext;
	if (minutes == 30)
		return {{name, u"пол" + ofNext}, {u"в половине " + ofNext, u"в пол" + ofNext}};
	return {{name}, {u"в " + name}};
}

void Russian::AddWordsForClockTimes(CLanguage& russian) { AddClockTimes(russian, tellTime); }
