#include "languages/russian/Russian.h"

// Words that say what another one says.
void Russian::DescribeDerivations(CLanguage& russian)
{
	russian.Words({u"Noun", u"CommonNoun", u"Neuter", u"Inanimate"})
		.Derive(u"авиаписьмо", u"письмо/Letter")
		.SplitPoints = {4};
	russian.Words({u"Prefix"})(u"авиа", {u"Tool"});
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Inanimate"})
		.UsedAs(u"Uncountable")
		.Nominalize(u"сон", u"спать/Sleeping");
}
