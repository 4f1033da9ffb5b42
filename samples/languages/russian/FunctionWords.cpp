#include "languages/russian/Russian.h"

void Russian::DescribeFunctionWords(CLanguage& russian)
{
	const CWords numeral = russian.Words({u"Numeral", u"Cardinal"});
	numeral(u"один", {u"One"});
	numeral(u"два", {u"Two"});
	numeral(u"три", {u"Three"});
	numeral(u"пять", {u"Five"});

	const CWords preposition = russian.Words({u"Preposition"});
	preposition(u"в", {u"Inside"});
	preposition(u"на", {u"Surface"});
	preposition(u"у", {u"Nearness"});
	preposition(u"из", {u"Origin"});
	preposition(u"к", {u"Aim"});

	const CWords conjunction = russian.Words({u"Conjunction"});
	conjunction(u"и", {u"Addition"});
	conjunction(u"а", {u"Contrast"});
	conjunction(u"или", {u"Alternative"});

	// Abbreviations.
	russian.Words({u"Adverb"}).Rigid(u"напр.", {u"Example"});
}
