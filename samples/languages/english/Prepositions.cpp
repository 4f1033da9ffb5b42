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
	                                                       {u"Later", u"After", u"after", object},
	                                                       {u"Earlier", u"Before", u"before", object},
	                                                       {u"Beneath", u"Under", u"under", object},
	                                                       {u"Lack", u"Without", u"without", object},
	                                                       {u"Relation", u"Against", u"against", object},
	                                                       {u"Relation", u"Into", u"into", object},
	                                                       {u"Belonging", u"Of", u"of", object},
	                                                       {u"Agent", u"By", u"by", object},
	                                                       {u"Comparison", u"Than", u"than"}};
	return prepositions;
}

CVocabulary::TComplements English::GetComplements()
{
	CVocabulary::TComplements complements;
	for (const CPreposition& preposition : GetPrepositions())
		complements.emplace(preposition.Word, preposition.Form);
	return complements;
}
