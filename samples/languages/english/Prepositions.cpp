#include "languages/Prepositions.h"

#include "languages/english/English.h"

const std::vector<CPreposition>& English::GetPrepositions()
{
	const std::u16string object = u"InObjectCase, (~Relative | ~NoAnimacy)"; // not "to that"
	static const std::vector<CPreposition> prepositions = {{u"Inside", u"In", u"in", object, u"Inside"},
	                                                       {u"Surface", u"On", u"on", object, u"Surface"},
	                                                       {u"Nearness", u"At", u"at", object, u"Nearness"},
	                                                       {u"Origin", u"From", u"from", object, u"Origin"},
	                                                       {u"Aim", u"To", u"to", object, u"IndirectObject"},
	                                                       {u"Company", u"With", u"with", object},
	                                                       {u"Topic", u"About", u"about", object},
	                                                       {u"Purpose", u"For", u"for", object},
	                                                       {u"Belonging", u"Of", u"of", object},
	                                                       {u"Agent", u"By", u"by", object},
	                                                       {u"Comparison", u"Than", u"than"}};
	return prepositions;
}
