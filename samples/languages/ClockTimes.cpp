/*
 * Registers one meaning for each clock time told in words and for each day of a month, grouped
 * under broader meanings. GetClockTimes and GetMeaningOfDay are the single source of the times and
 * names, so that other code reaches the same meanings.
 */
#include "languages/ClockTimes.h"

#include "dictionary_writer/RegularExpressions.h"

std::u16string CClockTime::Meaning() const
{
	return std::u16string(Format(u"At %0:%1", {UnicodeStr(Hour), UnicodeStr(Minutes)}));
}

const std::vector<CClockTime>& GetClockTimes()
{
	// Built on the first call and kept, so the reference stays valid. Twelve hours with eleven
	// steps each give 132 times; full hours are left out.
	static const std::vector<CClockTime> times = [] {
		std::vector<CClockTime> all;
		for (int hour = 1; hour <= 12; ++hour) {
			for (int minutes = 5; minutes < 60; minutes += 5)
				all.push_back({hour, minutes});
		}
		return all;
	}();
	return times;
}

std::u16string GetMeaningOfDay(int day) { return std::u16string(u"DayOfMonth " + UnicodeStr(day)); }

void DescribeMeaningsOfClockTimes(CLanguage& language)
{
	language.AddMeanings(u"ClockHour", {u"HalfPast", u"MinutesPast", u"MinutesTo"});
	// 7:25 goes under MinutesPast and 7:35 under MinutesTo, though both are named after hour 7.
	for (const CClockTime& time : GetClockTimes())
		language.AddMeanings(time.Minutes == 30  ? u"HalfPast"
		                     : time.Minutes < 30 ? u"MinutesPast"
		                                         : u"MinutesTo",
		                     {time.Meaning()});
	language.AddMeanings(u"CalendarDay", {u"DayOfMonth"});
	for (int day = 1; day <= DaysOfLongestMonth; ++day)
		language.AddMeanings(u"DayOfMonth", {GetMeaningOfDay(day)});
}

void DescribeDaysInDigits(CLanguage& language)
{
	auto& day =
		language.Words({u"Noun", u"Singular", u"ThirdPerson"}).UsedAs(u"Temporal").Rigid(u"#Number", {u"DayOfMonth"});
	// The three alternatives cover 1 to 31 without a leading zero.
	day.Patterns = {DictionaryWriter::AddRegularExpression(language.Image, u"[1-9]|[12][0-9]|3[01]")};
	language.CountedAs.emplace_back(&day, u"Numeral");
}
