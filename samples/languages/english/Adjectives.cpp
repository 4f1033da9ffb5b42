/*
 * Enters a few basic adjectives, each under its own meaning; "central" alone goes in as Ungraded.
 */
#include "languages/english/English.h"

void English::DescribeAdjectives(CLanguage& english)
{
	const CWords adjective = english.Words({u"Adjective"});
	adjective(u"old", {u"Old"});
	adjective(u"new", {u"New"});
	adjective(u"big", {u"Big"});
	adjective(u"small", {u"Small"});
	adjective(u"short", {u"Short"});
	adjective.UsedAs(u"Ungraded")(u"central", {u"Central"});
}
