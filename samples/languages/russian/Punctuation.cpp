/*
 * Registers the quotation marks, the comma with a dash after direct speech and the apostrophe, and
 * adds the quotation signs to the separators. The opening and closing quotes share some signs, so
 * a sign alone does not tell which of the two it is.
 */
#include "languages/russian/Russian.h"

void Russian::DescribePunctuation(CLanguage& russian)
{
	russian.Punctuators.Add({.Name = u"OpeningQuote",
	                         .Forms = {u"«", u"„", u"“", u"\"", u"'"},
	                         .IsAfterSeparator = true,
	                         .IsWithoutSourceText = true});
	russian.Punctuators.Add({.Name = u"ClosingQuote",
	                         .Forms = {u"»", u"“", u"”", u"\"", u"'"},
	                         .IsBeforeSpace = true,
	                         .IsWithoutSourceText = true});
	// «Собака спит», — сказала девочка. Texts are read sign by sign.
	russian.Punctuators.Add({.Name = u"CommaAndDash",
	                         .Forms = {u", —"},
	                         .IsVirtual = true,
	                         .IsBeforeSpace = true,
	                         .IsWithoutSourceText = true});
	// The same sign is also a form of both quotes above, so adding or removing it here touches
	// three entries.
	russian.Punctuators.Add({.Name = u"Apostrophe", .Forms = {u"'"}});
	russian.Separators += u"«»„“”'‘’";
}
