#include "languages/english/English.h"

void English::DescribeVerbs(CLanguage& english)
{
	const CWords verb = english.Words({u"Verb"});
	verb(u"be", {u"Existence"});
	verb(u"sleep", {u"Sleeping"});
	verb(u"lie", {u"Lying"});
	verb(u"want", {u"Wanting"});
	verb(u"have", {u"Having"});
	verb(u"come", {u"Coming"});
	verb(u"do", {u"Doing"});

	verb(u"see", {u"Seeing"});
	verb(u"read", {u"Reading"});
	verb(u"write", {u"Writing"});
	verb(u"say", {u"Saying"});
	verb(u"ask", {u"Asking", u"Inquiring"});

	verb(u"give", {u"Giving"});
	verb(u"take", {u"Taking", u"Speaking"});
	verb(u"buy", {u"Buying"});
	verb(u"open", {u"Opening"});
	verb(u"build", {u"Building"});
	verb.Derive(u"rebuild", u"build/Building");

	english.Words({u"Noun", u"CommonNoun"}).Nominalize(u"sleep", u"sleep/Sleeping");
}
