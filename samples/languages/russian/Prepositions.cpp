#include "languages/Prepositions.h"

#include "languages/russian/Russian.h"

// Some cases have a form of pronouns for this alone: «от него». «В» and «на» have another case for an aim, which the
// syntax tells.
const std::vector<CPreposition>& Russian::GetPrepositions()
{
	static const std::vector<CPreposition> prepositions = {{u"Inside", u"In", u"в", u"InPrepositional"},
	                                                       {u"Surface", u"On", u"на", u"InPrepositional"},
	                                                       {u"Nearness", u"At", u"у", u"InGenitive, ~Free"},
	                                                       {u"Origin", u"From", u"из", u"InGenitive, ~Free"},
	                                                       {u"Origin", u"Off", u"с", u"InGenitive, ~Free"},
	                                                       {u"Origin", u"FromSomebody", u"от", u"InGenitive, ~Free"},
	                                                       {u"Aim", u"To", u"к", u"InDative, ~Free"},
	                                                       {u"Company", u"With", u"с", u"InInstrumental, ~Free"},
	                                                       {u"Topic", u"About", u"о", u"InPrepositional, ~Free"},
	                                                       {u"Purpose", u"For", u"для", u"InGenitive, ~Free"}};
	return prepositions;
}
