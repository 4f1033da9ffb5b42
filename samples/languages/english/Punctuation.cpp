#include "languages/english/English.h"

void English::DescribePunctuation(CLanguage& english)
{
	english.Punctuators.Add({.Name = u"OpeningQuote", .Forms = {u"“", u"\""}, .IsAfterSeparator = true});
	english.Punctuators.Add({.Name = u"ClosingQuote", .Forms = {u"”", u"\""}, .IsBeforeSpace = true});
	english.Punctuators.Add({.Name = u"Apostrophe", .Forms = {u"'"}});
	english.Separators += u"“”";
}
