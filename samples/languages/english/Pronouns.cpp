#include "languages/english/English.h"

void English::DescribePronouns(CLanguage& english)
{
	const CWords personal = english.Words({u"Pronoun", u"Personal"});
	personal(u"I", {u"Speaker"});
	personal(u"you", {u"Listener"});
	personal(u"he", {u"Mentioned"});
	personal(u"she", {u"Mentioned"});
	personal(u"it", {u"Mentioned"});
	personal(u"we", {u"Speaker"});
	personal(u"they", {u"Mentioned"});

	const CWords demonstrative = english.Words({u"Pronoun", u"Demonstrative"});
	demonstrative(u"this", {u"Pointing"});
	demonstrative(u"that", {u"Pointing"});

	const CWords relative = english.Words({u"Pronoun", u"Relative"});
	relative(u"that", {u"Relating"});
	relative(u"which", {u"Relating"});
	english.Words({u"Pronoun", u"Interrogative"})(u"which", {u"Choice"});
}
