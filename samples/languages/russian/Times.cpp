#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Спал час», «пришёл час назад», «придёт через час», «с понедельника до пятницы».
void Russian::AddWordingOfTimes(CLanguage& russian)
{
	AddTimeWording(russian, {{u"Throughout", SetGrammeme(u"NoPreposition")},
	                         {u"Ago", SetGrammeme(u"Ago")},
	                         {u"FromNow", SetGrammeme(u"Through")},
	                         {u"Since", SetGrammeme(u"Off")},
	                         {u"Until", SetGrammeme(u"Before")}});
}
