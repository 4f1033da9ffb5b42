#include "languages/english/English.h"

void English::DescribeNouns(CLanguage& english)
{
	const CWords noun = english.Words({u"Noun", u"CommonNoun"});
	noun(u"man", {u"Man"});
	noun(u"woman", {u"Woman"});
	noun(u"boy", {u"Boy"});
	noun(u"girl", {u"Girl"});
	noun(u"teacher", {u"Teacher"});
	noun.UsedAs(u"BeforeName")(u"doctor", {u"Doctor"});
	noun.Guessed(u"vlogger", {u"Blogger"});

	noun(u"animal", {u"Animal"});
	noun(u"cat", {u"Cat"});
	noun(u"dog", {u"Dog"});

	noun(u"book", {u"Book"});
	noun(u"letter", {u"Letter"});
	noun(u"saw", {u"Saw"});
	noun(u"boat", {u"Boat"});
	noun(u"table", {u"Table"});
	noun(u"key", {u"Key"});
	noun(u"money", {u"Money"});
	noun(u"flower", {u"Flower"});

	noun(u"garden", {u"Garden"});
	noun(u"river", {u"River"});
	noun(u"spring", {u"Spring"});
	noun(u"floor", {u"Floor"});
	noun(u"bank", {u"Riverside", u"MoneyHouse"});

	noun(u"meeting", {u"Meeting"});
	noun(u"part", {u"Participation"});
	noun(u"answer", {u"Answer"});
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
