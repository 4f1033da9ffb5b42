/*
 * Gives Russian its words for clock times and days of the month, and lets them tell when something
 * happens without a preposition. Clock times are whole phrases built around the coming hour, while
 * days are put together from a stem and an ending for each case. Where a word has several cases,
 * the first form creates the meaning and the others are attached to it. DescribeDates goes over
 * the classes that exist when it runs, so the words must have been added before it.
 */
#include "languages/ClockTimes.h"

#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Половина восьмого», «двадцать минут восьмого»: of the hour that has begun. «Без десяти восемь».
static void addClockTimes(CLanguage& russian)
{
	// Index 0 is one o'clock here and in begunHours, so both are read with NextHour() - 1, which
	// must lie between 1 and 12.
	static constexpr std::u16string_view hours[] = {u"час",    u"два",    u"три",         u"четыре",
	                                                u"пять",   u"шесть",  u"семь",        u"восемь",
	                                                u"девять", u"десять", u"одиннадцать", u"двенадцать"};
	static constexpr std::u16string_view begunHours[] = {u"первого",  u"второго",  u"третьего",      u"четвёртого",
	                                                     u"пятого",   u"шестого",  u"седьмого",      u"восьмого",
	                                                     u"девятого", u"десятого", u"одиннадцатого", u"двенадцатого"};
	// Steps of five minutes, from 5 to 25; the half hour is built separately because it is
	// inflected.
	static constexpr std::u16string_view passed[] = {u"пять минут", u"десять минут", u"четверть", u"двадцать минут",
	                                                 u"двадцать пять минут"};
	// Genitive, as «без» demands, and counted by the minutes still to go: index 0 is five to the
	// hour.
	static constexpr std::u16string_view missing[] = {u"пяти", u"десяти", u"четверти", u"двадцати", u"двадцати пяти"};
	static constexpr std::pair<std::u16string_view, std::u16string_view> half[] = {{u"Genitive", u"половины "},
	                                                                               {u"Dative", u"половине "},
	                                                                               {u"Accusative", u"половину "},
	                                                                               {u"Prepositional", u"половине "}};
	const CWords noun = russian.Words({u"Noun", u"Neuter"}).UsedAs(u"Temporal");
	for (const CClockTime& time : GetClockTimes()) {
		const std::u16string hour(hours[time.NextHour() - 1]), begunHour(begunHours[time.NextHour() - 1]);
		const auto say = [&](const std::u16string& words) { noun.Rigid(words, {time.Meaning()}); };
		if (time.Minutes < 30) {
			// Minutes must be at least 5 here, or the index falls below zero: 20 / 5 - 1 = 3 gives
			// «двадцать минут», and with 8 as the next hour «двадцать минут восьмого».
			say(std::u16string(passed[time.Minutes / 5 - 1]) + u" " + begunHour);
		} else if (time.Minutes > 30) {
			// For 35 minutes, (60 - 35) / 5 - 1 = 4 picks «двадцати пяти», so with 8 as the next
			// hour this says «без двадцати пяти восемь».
			say(u"без " + std::u16string(missing[(60 - time.Minutes) / 5 - 1]) + u" " + hour);
		} else {
			const std::u16string lemma = u"половина " + begunHour;
			CLanguage::CClass& meaning = *russian.Words({u"Noun", u"Feminine", u"Nominative", u"Singular"})
			                                  .UsedAs(u"Temporal")
			                                  .Rigid(lemma, {time.Meaning()})
			                                  .LexicalVariants.front();
			// The nominative is the lemma above; these cases join its meaning instead of creating
			// a second one.
			for (const auto& [grammaticalCase, word] : half)
				russian.Words({u"Noun", u"Feminine", grammaticalCase, u"Singular"})
					.AnotherForm(std::u16string(word) + begunHour, meaning);
			// Written as one word, «полвосьмого», under the same meaning as «половина восьмого».
			noun.Another(u"пол" + begunHour, meaning.Name).IsFlective = false;
		}
	}
}

// «Пятое марта», «к двадцать первому мая».
static void addDays(CLanguage& russian)
{
	static constexpr std::u16string_view stems[] = {
		u"перв",      u"втор",       u"треть",     u"четвёрт",     u"пят",         u"шест",      u"седьм",
		u"восьм",     u"девят",      u"десят",     u"одиннадцат",  u"двенадцат",   u"тринадцат", u"четырнадцат",
		u"пятнадцат", u"шестнадцат", u"семнадцат", u"восемнадцат", u"девятнадцат", u"двадцат"};
	// The stem «треть» takes soft endings, «третье», «третьего», where the others have «пятое»,
	// «пятого»; hence two columns.
	struct CEnding {
		std::u16string_view Case;
		std::u16string_view Usual;
		std::u16string_view OfThird;
	};
	static constexpr CEnding endings[] = {{u"Nominative", u"ое", u"е"},    {u"Genitive", u"ого", u"его"},
	                                      {u"Dative", u"ому", u"ему"},     {u"Accusative", u"ое", u"е"},
	                                      {u"Instrumental", u"ым", u"им"}, {u"Prepositional", u"ом", u"ем"}};
	for (int day = 1; day <= DaysOfLongestMonth; ++day) {
		// Only the last word of a compound is inflected, so the tens stay as they are. Both 20 and
		// 30 are single words and get no tens.
		const std::u16string_view tens = day > 30 ? u"тридцать " : day > 20 && day < 30 ? u"двадцать " : u"";
		// 23 % 10 - 1 = 2 picks «треть», giving «двадцать третье». Day 30 needs its own stem,
		// since 30 % 10 - 1 would be below zero.
		const std::u16string_view stem = day == 30 ? u"тридцат" : stems[(day > 20 ? day % 10 : day) - 1];
		CLanguage::CClass* meaning = nullptr;
		for (const CEnding& ending : endings) {
			const std::u16string text = std::u16string(tens) + std::u16string(stem) +
			                            std::u16string(stem == u"треть" ? ending.OfThird : ending.Usual);
			const CWords noun =
				russian.Words({u"Noun", u"Neuter", u"Singular", ending.Case}).UsedAs(u"Temporal").OfOneForm();
			// The nominative comes first in the endings, so it creates the meaning; the five other
			// cases become forms of it.
			if (meaning == nullptr)
				meaning = noun.Mean(text, GetMeaningOfDay(day)).LexicalVariants.back();
			else
				noun.AnotherForm(text, *meaning);
		}
	}
}

void Russian::AddClockTimes(CLanguage& russian)
{
	addClockTimes(russian);
	addDays(russian);
}

// «Пришёл без десяти три», «родился пятого марта»: no preposition tells that this is when.
void Russian::DescribeDates(CLanguage& russian)
{
	// The slot is for the month, as «марта» in «пятого марта»; the level for clock times has none.
	const CParadigmLevel ofMonth = russian.SyntParadigms.AddLevel(
		u"Commonness",
		{{.Grammeme = u"TellingWhen", .Slots = {{u"Concern", u"Temporal, NoPreposition, InGenitive, Uncounted"}}}});
	const CParadigmLevel ofClock = russian.SyntParadigms.AddLevel(u"Commonness", {{.Grammeme = u"TellingWhen"}});
	for (CLanguage::CClass& word : russian.Classes.All()) {
		if (word.Type != CLanguage::CClass::TType::Lexical)
			continue;
		// A word gets one of the two levels at most, and a day of the month is tested first.
		if (word.IsBelow(russian.Meaning(u"DayOfMonth")))
			word.PrivateParadigmLevels.push_back(ofMonth);
		else if (word.IsBelow(russian.Meaning(u"MinutesTo")) || word.IsBelow(russian.Meaning(u"MinutesPast")))
			word.PrivateParadigmLevels.push_back(ofClock);
	}
}
