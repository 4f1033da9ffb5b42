#include "languages/ClockTimes.h"

static void forEachClockTime(const std::function<void(int hour, int minutes, std::u16string name)>& act)
{
	for (int hour = 1; hour <= 12; ++hour) {
		for (const int minutes : {5, 10, 15, 20, 30, 40, 45, 50, 55})
			act(hour, minutes, std::u16string(Format(u"%0:%1", {UnicodeStr(hour), UnicodeStr(minutes)})));
	}
}

void AddMeaningsOfClockTimes(CLanguage& language)
{
	forEachClockTime([&](int, int, const std::u16string& name) {
		language.AddMeanings(u"ClockHour", {name});
		language.AddMeanings(u"Moment", {u"At " + name});
	});
}

void AddClockTimes(CLanguage& language, CClockTime (*tell)(int hour, int minutes))
{
	const auto add = [](const CWords& words, const std::vector<std::u16string>& names, const std::u16string& meaning) {
		for (const std::u16string& name : names)
			(&name == &names.front() ? words : words.Unusual()).Rigid(name, {meaning});
	};
	const CWords noun = language.Words({u"Noun", u"CommonNoun"}).UsedAs(u"Temporal"),
				 adverb = language.Words({u"Adverb", u"Demonstrative"});
	forEachClockTime([&](int hour, int minutes, const std::u16string& name) {
		const CClockTime time = tell(hour, minutes);
		add(noun, time.Names, name);
		add(adverb, time.When, u"At " + name);
	});
}
