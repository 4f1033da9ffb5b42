/*
 * Declares the quotes and the apostrophe; a straight mark may open or close, so its neighbors tell
 * which it is.
 */
#include "languages/english/English.h"

void English::DescribePunctuation(CLanguage& english)
{
	// Curly single marks are read as the straight one.
	english.Punctuators.Add(
		{.Name = u"OpeningQuote", .Forms = {u"“", u"\"", u"'"}, .IsAfterSeparator = true, .IsWithoutSourceText = true});
	english.Punctuators.Add(
		{.Name = u"ClosingQuote", .Forms = {u"”", u"\"", u"'"}, .IsBeforeSpace = true, .IsWithoutSourceText = true});
	english.Punctuators.Add({.Name = u"Apostrophe", .Forms = {u"'"}});
	// Adds the marks to the characters that separate words.
	english.Separators += u"“”'‘’";
}
