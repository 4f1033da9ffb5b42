#include "languages/russian/Russian.h"

void Russian::DescribePronouns(CLanguage& russian)
{
	const CWords personal = russian.Words({u"Pronoun", u"Personal"});
	personal(u"я", {u"Speaker"});
	personal(u"ты", {u"Listener"});
	personal(u"он", {u"Mentioned"});
	personal(u"она", {u"Mentioned"});
	personal(u"оно", {u"Mentioned"});
	personal(u"мы", {u"Speaker"});
	personal(u"вы", {u"Listener"});
	personal(u"они", {u"Mentioned"});

	russian.Words({u"Pronoun", u"Demonstrative"})(u"этот", {u"Pointing"});
	russian.Words({u"Pronoun", u"Relative"})(u"который", {u"Relating"});
	russian.Words({u"Pronoun", u"Interrogative"})(u"какой", {u"Choice"});
}
