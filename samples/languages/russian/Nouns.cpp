#include "languages/russian/Russian.h"

// Nouns that are more than a line of the vocabulary.
void Russian::DescribeNouns(CLanguage& russian)
{
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate"}).Guessed(u"блогер", {u"Blogger"});
	russian.Words({u"Noun", u"CommonNoun", u"Masculine", u"Animate", u"Plural", u"Genitive"})
		.Rigid(u"человек", {u"CountedPerson"}); // «пять человек», but «много людей»
	russian.Words({u"Noun", u"BeforeNumber"}).Rigid(u"рис.", {u"Text"});
	russian.Words({u"Noun", u"AfterNumber"}).Rigid(u"км", {u"Kilometre"});

	// A word that lives on in idioms only.
	russian.Words({u"Noun", u"CommonNoun", u"Inanimate"}).Unusual().Rigid(u"баклуши", {u"Tool"});
	russian.LexicalClass(u"баклуши/Tool").IsIdiomatic = true;
	russian.LexicalClass(u"баклуши/Tool").IsNormal = false;

	russian.Words({u"Noun", u"ProperNoun", u"Masculine", u"Animate"})(u"Браун", {u"Brown"});
}
