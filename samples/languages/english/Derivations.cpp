#include "languages/english/English.h"

// Words that say what another one says.
void English::DescribeDerivations(CLanguage& english)
{
	english.Words({u"Verb"}).Derive(u"rebuild", u"build/Building");
	english.Words({u"Noun", u"CommonNoun"}).Nominalize(u"sleep", u"sleep/Sleeping");
}
