#include "languages/english/English.h"

void English::DescribeFunctionWords(CLanguage& english)
{
	const CWords article = english.Words({u"Article"});
	article(u"the", {u"Definite"});
	article(u"a", {u"Indefinite"});

	const CWords numeral = english.Words({u"Numeral", u"Cardinal"});
	numeral(u"one", {u"One"});
	numeral(u"two", {u"Two"});
	numeral(u"three", {u"Three"});
	numeral(u"five", {u"Five"});

	const CWords preposition = english.Words({u"Preposition"});
	preposition(u"in", {u"Inside"});
	preposition(u"on", {u"Surface"});
	preposition(u"at", {u"Nearness"});
	preposition(u"from", {u"Origin"});
	preposition(u"of", {u"Belonging"});
	preposition(u"by", {u"Agent"});
	preposition(u"to", {u"Aim"});

	const CWords conjunction = english.Words({u"Conjunction"});
	conjunction(u"and", {u"Addition"});
	conjunction(u"both", {u"Addition"});
	conjunction(u"but", {u"Contrast"});
	conjunction(u"or", {u"Alternative"});

	// Abbreviations.
	english.Words({u"Adverb"}).Rigid(u"e.g.", {u"Example"});
}
