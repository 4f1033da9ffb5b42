#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «В шесть часов», «сейчас шесть часов»: so late it is.
void Russian::AddMeaningOfTimes(CLanguage& russian)
{
	const CCondition tellsHour =
		CheckOr({CheckSlot(u"Time"), {CheckSlot(u"Agent"), IsBelow(CheckSemanticClass(u"Existence"))}});
	AddAnalysisRule(
		russian, u"By the clock",
		Production({CheckSemanticClass(u"Hour"), HasRole(u"Quantity"), tellsHour}, SetSemanticClass(u"ClockHour")));
}

// «Спал час», «пришёл час назад», «придёт через час», «с понедельника до пятницы».
void Russian::AddWordingOfTimes(CLanguage& russian)
{
	AddWordingRule(russian, u"For a time", // «приехал на два дня»
	               Provided(CheckSlot(u"Throughout"),
	                        FirstOf({Production(IsBelow(CheckSemanticClass(u"Movement")), SetGrammeme(u"Onto")),
	                                 Production({}, SetGrammeme(u"NoPreposition"))})));
	AddTimeWording(russian, {{u"ForTime", SetGrammeme(u"Onto")},
	                         {u"WithinTime", SetGrammeme(u"Beyond")},
	                         {u"Ago", SetGrammeme(u"Ago")},
	                         {u"FromNow", SetGrammeme(u"Through")},
	                         {u"Since", SetGrammeme(u"Off")},
	                         {u"Until", SetGrammeme(u"Before")}});
}
