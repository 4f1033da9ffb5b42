#include "languages/english/English.h"

// Nouns that are more than a line of the vocabulary.
void English::DescribeNouns(CLanguage& english)
{
	const CWords noun = english.Words({u"Noun", u"CommonNoun"});
	noun(u"blogger", {u"Blogger"});
	noun.Unusual().Guessed(u"vlogger", {u"Blogger"});
	english.Words({u"Noun", u"BeforeNumber"}).Rigid(u"Fig.", {u"Text"});
	english.Words({u"Noun", u"AfterNumber"}).Rigid(u"km", {u"Kilometre"});

	// A word that lives on in idioms only.
	noun.Rigid(u"umbrage", {u"Event"});
	english.LexicalClass(u"umbrage/Event").IsIdiomatic = true;
	english.LexicalClass(u"umbrage/Event").IsNormal = false;

	const CWords name = english.Words({u"Noun", u"ProperNoun"});
	name.Unusual().UsedAs(u"BeforeName")(u"Dr.", {u"Doctor"});
	name(u"Brown", {u"Brown"});
}
