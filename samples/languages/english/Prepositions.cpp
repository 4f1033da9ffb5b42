/*
 * Keeps the table that ties English prepositions to the relations they tell, and derives from it
 * the complements that verbs and nouns may ask for. Noun phrases take their forms from the table,
 * and the rules for places walk through it to find what a question can leave at its end. A row
 * names a relation, a grammeme, the word itself, a condition on the noun phrase and, for some, the
 * slot that is left behind.
 */
#include "languages/Prepositions.h"

#include "languages/english/English.h"

// The table is built on the first call and lives as long as the program, so callers may hold on to
// the reference. It doesn't depend on a language object.
const std::vector<CPreposition>& English::GetPrepositions()
{
	// The part in brackets shuts out only a word that is both Relative and NoAnimacy; a relative
	// pronoun with animacy still passes.
	const std::u16string object = u"InObjectCase, (~Relative | ~NoAnimacy)";              // not "to that"
	const std::u16string orHome = u"InObjectCase | Possessive, (~Relative | ~NoAnimacy)"; // "at the doctor's"
	// Such a row is understood but not written. "On" works both ways, while "onto" is read as the
	// same relation and form.
	const std::u16string read = object + u", #Analysis"; // a translation has the word above it
	// A word alone doesn't identify a row: "out of" is read as From but written for OutOf, and
	// "by" and "as" also occur twice with different relations.
	static const std::vector<CPreposition> prepositions = {
		{u"Inside", u"In", u"in", object, u"Inside"},
		{u"Inside", u"In", u"inside", read},
		{u"Surface", u"On", u"on", object, u"Surface"},
		{u"Surface", u"On", u"onto", read},
		{u"Nearness", u"At", u"at", orHome, u"Nearness"},
		{u"Origin", u"From", u"from", object, u"Origin"},
		{u"Origin", u"From", u"off", read},
		{u"Origin", u"From", u"out of", read},
		{u"Origin", u"OutOf", u"out of", object + u", #Synthesis"},
		{u"Aim", u"To", u"to", object, u"IndirectObject"},
		{u"Towards", u"Towards", u"towards", object},
		{u"Towards", u"Towards", u"toward", read},
		{u"Company", u"With", u"with", object, u"Company"},
		{u"Topic", u"About", u"about", object, u"Topic"},
		{u"Purpose", u"For", u"for", object, u"Purpose"},
		{u"Later", u"After", u"after", object},
		{u"Earlier", u"Before", u"before", object},
		{u"Meantime", u"During", u"during", object},
		{u"Beneath", u"Under", u"under", object},
		{u"Beneath", u"Under", u"below", read},
		{u"Beneath", u"Under", u"beneath", read},
		{u"Over", u"Over", u"above", object},
		{u"Over", u"Over", u"over", read},
		{u"Rear", u"Behind", u"behind", object},
		{u"InFront", u"InFrontOf", u"in front of", object},
		{u"Beside", u"Near", u"near", object},
		{u"Beside", u"Near", u"beside", read},
		{u"Beside", u"Near", u"next to", read},
		{u"Beside", u"Near", u"close to", read},
		{u"Beside", u"By", u"by", read},
		{u"Beside", u"Near", u"outside", read},
		{u"AcrossFrom", u"Opposite", u"opposite", object},
		{u"AcrossFrom", u"Opposite", u"across from", read},
		{u"FarFrom", u"FarFrom", u"far from", object},
		{u"FarFrom", u"FarFrom", u"far away from", read},
		{u"NotFarFrom", u"NotFarFrom", u"not far from", object},
		{u"Between", u"Between", u"between", object},
		{u"Between", u"Between", u"among", read},
		{u"Through", u"Through", u"through", object},
		{u"Through", u"Through", u"across", read},
		{u"Along", u"Along", u"along", object},
		{u"Along", u"Around", u"around", object},
		{u"Against", u"Against", u"against", object},
		{u"Lack", u"Without", u"without", object},
		{u"Except", u"Except", u"except", object},
		{u"InsteadOf", u"InsteadOf", u"instead of", object},
		{u"BecauseOf", u"BecauseOf", u"because of", object},
		{u"BecauseOf", u"BecauseOf", u"due to", read},
		{u"Aid", u"ThanksTo", u"thanks to", object},
		{u"Despite", u"Despite", u"despite", object},
		{u"Accordance", u"AccordingTo", u"according to", object},
		{u"Likeness", u"Like", u"like", object, u"Likeness"},
		{u"Since", u"Since", u"since", object},
		{u"Until", u"Until", u"until", object},
		{u"Until", u"Until", u"till", read},
		{.Relation = u"Ago", .Form = u"Ago", .Word = u"ago", .Condition = u"Temporal | Uncountable", .IsBehind = true},
		{u"Relation", u"As", u"as", object},     // "works as a doctor"
		{u"Relation", u"Into", u"into", object}, // beside verbs that ask for it; "goes into the garden" tells an aim
		{u"Belonging", u"Of", u"of", object, u"Complement"},
		{u"Agent", u"By", u"by", object},
		{u"Comparison", u"Than", u"than"},
		{u"Comparison", u"As", u"as"}};
	return prepositions;
}

// Maps the wording of a complement to the condition its form must meet.
CVocabulary::TComplements English::GetComplements()
{
	// An infinitive has no row among the prepositions, so it is entered by hand.
	CVocabulary::TComplements complements = {{u"to do", u"OfAnybody, WithTo"}}; // "a chance to win"
	// "After" gives just After, while "about" gives "About | LeftBehind", so that the verb is also
	// satisfied when its preposition stands at the end of the question. The rules for stranded
	// prepositions look for the form followed by a space, so keep this layout.
	for (const CPreposition& preposition : GetPrepositions())
		complements.emplace(preposition.Word,
		                    preposition.LeftBehind.empty() ? preposition.Form : preposition.Form + u" | LeftBehind");
	return complements;
}
