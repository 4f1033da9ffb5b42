#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// Only pronouns show their case; prepositions and the order of words tell the rest.
void English::DescribeTerms(CLanguage& english)
{
	english.AddCategory(TGrammarCategoryKind::UniversalSyntactic, u"Quantity", {u"Uncounted", u"Counted"});
	DescribeSyntacticTerms(english);

	CGrammarValueExpressions& terms = english.Conditions;
	terms.Define(u"InSubjectCase", u"~Belonging, Common | Nominative | ZeroCase");
	terms.Define(u"InObjectCase", u"Common | Objective | ZeroCase");

	terms.Define(u"AsSubject", u"Bare, InSubjectCase");
	terms.Define(u"AsObject", u"Bare, InObjectCase");
	terms.Define(u"AsIndirectObject", u"Nominal, InObjectCase, NoPreposition | To, (~Neuter, ~Demonstrative) | To");
	// "Showed the girl a flower", but no row of nouns, and "went to the boy" tells an aim.
	terms.Define(u"AsSureIndirectObject", u"NoPreposition, ~Undetermined | Personal");
	terms.Define(u"AsMovedIndirectObject", u"To");
	terms.Define(u"AsPerformer", u"Nominal, By");
	terms.Define(
		u"AsPredicative",
		u"(Bare, ~Possessive) | (Numeral, Cardinal, ~Interrogative, NoPreposition, OfNoGroup) | " // "he is ten"
		u"(Belonging, NoPreposition, #Analysis)");                                                // "it is his"
	terms.Define(u"AsImpression", u"Adjective, Dependent");
	terms.Define(u"AsInfinitive", u"(Verb, Dependent) | BeingSo");
	terms.Define(u"AsDeedGoingOn", u"NoAuxiliary, Participle, Present");
	terms.Define(u"AsFullInfinitive", u"WithTo | WithOf | ToDoing | OfDoing | AboutDoing | AsDeedGoingOn");
	terms.Define(u"AsBareInfinitive", u"(Infinitive, NoAuxiliary) | WithInfinitive");
	terms.Define(u"AsPurposeClause", u"Statement, (Verb, Dependent, WithTo) | (Predicate, TellingForPurpose)");
	terms.Define(u"AsIndirectQuestion", u"Predicate, IndirectQuestion");

	terms.Define(u"AsPossessor", u"NoPreposition, (Substantive, Possessive) | Belonging");
	terms.Define(u"AsOwner", u"Nominal, Of");
	terms.Define(u"AsGroup", u"Nominal, Of");
	terms.Define(u"AsHeading", u"InSubjectCase");
	terms.Define(u"AsAnswer", u"(Personal, Objective) | (~Personal, InSubjectCase)"); // "who? Me."
	terms.Define(u"AsMeasurement", u"Temporal, NoPreposition, Counted | WithIndefiniteArticle");
	terms.Define(u"AsStandard", u"Nominal, Than");
	terms.Define(u"AsDifference", u"Temporal, NoPreposition, InObjectCase, Counted | WithIndefiniteArticle");

	terms.Define(u"LeftBehind", u"NoPreposition, Asking | (Relating, #Analysis)"); // "the table that the cat sleeps on"
	terms.Define(u"AsMovedCircumstance", u"Adverb | ~NoPreposition");
	std::map<std::u16string, std::u16string> otherFillers = {
		{u"Instrument", u"Nominal, With, #Synthesis"},            // Transformations.cpp tells it from company
		{u"Inside", u"LeftBehind | (At | On, Noun, #Synthesis)"}, // "at the party", "on the bus"
		{u"Surface", u"LeftBehind | (At | In, Noun, #Synthesis)"},
		{u"Nearness", u"LeftBehind | (By, Noun, #Synthesis)"}, // "by the window"
		{u"Aim", u"Into"},
		{u"Throughout",
	     u"Temporal | Uncountable, For | (Temporal, NoPreposition, InObjectCase, "
	     u"(Counted | WithIndefiniteArticle, #Analysis) | WithPointer)"}, // "slept an hour", "every summer"
		{u"FromNow", u"In, (Temporal, Counted | WithIndefiniteArticle) | Uncountable"}, // "comes in an hour"
		{u"ForTime", u"For | By, Temporal | Uncountable, #Synthesis"},
		{u"WithinTime", u"In, Temporal | Uncountable, #Synthesis"}, // "read it in an hour"
		{u"NotLater", u"By, Temporal | Numeral"},                   // "by Monday"
		{u"Since", u"(Temporal | Numeral, From)"},                  // "from Monday to Friday"
		{u"Until", u"(Temporal | Numeral, To)"}};
	for (const CPreposition& preposition : GetPrepositions()) {
		if (preposition.LeftBehind == preposition.Relation)
			otherFillers.emplace(preposition.Relation, u"LeftBehind");
	}
	DefineRelations(english, GetPrepositions(), otherFillers);
	// "At that time", "on that day", "in this year"; "in an hour" is still to come.
	terms.Define(
		u"AsTime",
		u"(Numeral, At | In | Around) | (Temporal | Uncountable, At | On | (In, WithDefiniteArticle | WithPointer))");
}
