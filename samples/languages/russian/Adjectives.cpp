/*
 * Pairs six Russian adjectives, in their masculine singular form, with meanings, and marks only
 * «центральный» as Ungraded.
 */
#include "languages/russian/Russian.h"

void Russian::DescribeAdjectives(CLanguage& russian)
{
	const CWords adjective = russian.Words({u"Adjective"});
	adjective(u"старый", {u"Old"});
	adjective(u"новый", {u"New"});
	adjective(u"большой", {u"Big"});
	adjective(u"маленький", {u"Small"});
	adjective(u"короткий", {u"Short"});
	adjective.UsedAs(u"Ungraded")(u"центральный", {u"Central"});
}
