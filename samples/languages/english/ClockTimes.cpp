/*
 * Spells out each time from GetClockTimes() as English phrases and adds every day of the month as
 * digits, all of them as temporal nouns. Each time has one main phrase, whose lexical class the
 * looser wordings join as further spellings. DescribeDates then changes words that exist already:
 * a lexical word below DayOfMonth gets a slot for the month on its left.
 */
#include "languages/ClockTimes.h"

#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Half past seven", "a quarter to eight", "ten past nine".
static void addClockTimes(CLanguage& english)
{
	static constexpr std::u16string_view hours[] = {u"one",   u"two",   u"three", u"four", u"five",   u"six",
	                                                u"seven", u"eight", u"nine",  u"ten",  u"eleven", u"twelve"};
	static constexpr std::u16string_view minutes[] = {u"five",   u"ten",         u"a quarter",
	                                                  u"twenty", u"twenty-five", u"half"};
	const CWords noun = english.Words({u"Noun"}).UsedAs(u"Temporal");
	for (const CClockTime& time : GetClockTimes()) {
		// Up to the half hour the phrase counts from the hour that has begun, later back from the
		// next one. 7:35 gives (60 - 35) / 5 - 1 = 4, "twenty-five", and NextHour(), "to eight".
		// Minutes must be multiples of five from 5 to 55: a full hour would give the index -1.
		const bool isPast = time.Minutes <= 30;
		const std::u16string passed(minutes[(isPast ? time.Minutes : 60 - time.Minutes) / 5 - 1]),
			hour(hours[(isPast ? time.Hour : time.NextHour()) - 1]), rest = (isPast ? u" past " : u" to ") + hour;
		const std::u16string lexicalClass = passed + rest + u"/" + time.Meaning();
		noun.Rigid(passed + rest, {time.Meaning()});
		// "Quarter past" does without its article and "ten minutes past" names the unit, but
		// "half" has no second wording.
		if (passed == u"a quarter")
			noun.Another(u"quarter" + rest, lexicalClass).IsFlective = false;
		else if (passed != u"half")
			noun.Another(passed + u" minutes" + rest, lexicalClass).IsFlective = false;
	}
}

void English::DescribeClockTimes(CLanguage& english)
{
	addClockTimes(english);
	// A text has them as numbers.
	const CWords day = english.Words({u"Noun", u"Singular"}).UsedAs(u"Temporal");
	for (int number = 1; number <= DaysOfLongestMonth; ++number)
		day.Rigid(UnicodeStr(number), {GetMeaningOfDay(number)}).IsForTranslations = true;
}

// "March 5": the month stands before its day.
void English::DescribeDates(CLanguage& english)
{
	english.SurfaceSlots.Add({.Name = u"Month",
	                          .SemanticSlots = {u"Matter"},
	                          .FillerCondition = u"Substantive, Temporal, NoPreposition, Undetermined, Uncounted",
	                          .CanBeRight = false});
	const CParadigmLevel ofMonth =
		english.SyntParadigms.AddLevel(u"Commonness", {{.Grammeme = u"AnyCommonness", .Slots = {{u"Month"}}}});
	// The loop reaches only classes that exist by now, so a word for a day that is added later
	// gets no Month slot.
	for (CLanguage::CClass& word : english.Classes.All()) {
		if (word.Type == CLanguage::CClass::TType::Lexical && word.IsBelow(english.Meaning(u"DayOfMonth")))
			word.PrivateParadigmLevels.push_back(ofMonth);
	}
}
