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
	AddAnalysisRule(russian, u"How soon it was done", // «прочитал за неделю», but «пришёл через неделю»
	                Production(CheckChild("time", {CheckSlot(u"FromNow"), CheckGrammeme(u"Beyond")}),
	                           ModifyVariable("time", {SetSlot(u"Inside"), SetSemanteme(u"Indefinite")})));
}

// «Спал час», «пришёл час назад», «придёт через час», «с понедельника до пятницы».
void Russian::AddWordingOfTimes(CLanguage& russian)
{
	AddTimeWording(russian, {{u"Throughout", SetGrammeme(u"NoPreposition")},
	                         {u"Ago", SetGrammeme(u"Ago")},
	                         {u"FromNow", SetGrammeme(u"Through")},
	                         {u"Since", SetGrammeme(u"Off")},
	                         {u"Until", SetGrammeme(u"Before")}});
}
