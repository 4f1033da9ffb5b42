/*
 * Joins the meanings that all languages share to the prepositions of one language. The name of a
 * relation is the link: a row of CPreposition carries it, and the table of relations says what may
 * fill it and whether it is a place or a time. From the rows come the words and the grammatical
 * category of their forms, then the terms and marked forms in which the syntax speaks of these
 * same forms.
 */
#include "languages/Prepositions.h"

// The table is built once and each call returns the same vector, so an iterator from one call can
// be compared with the end from another, as AddPrepositionsOfPieces does.
const std::vector<CRelation>& GetRelations()
{
	// A field that is left out keeps its default, so Company has the filler Entity, while an
	// explicit empty list, as for Aim, means none. The initializers must follow the order of the
	// fields in CRelation.
	static const std::vector<CRelation> relations = {
		{.Name = u"Inside",
	     .IsPlace = true,
	     .Fillers = {u"Entity", u"Where", u"Spot"},
	     .BestFillers = {u"Place", u"Thing", u"Event", u"Where", u"Spot"},
	     .HasAdverbs = true},
		{.Name = u"Surface", .IsPlace = true, .Fillers = {u"Place", u"Thing", u"Event"}},
		{.Name = u"Nearness", .IsPlace = true, .Fillers = {}},
		{.Name = u"Origin", .Fillers = {u"Entity", u"Whence"}, .HasAdverbs = true},
		{.Name = u"Aim", .Fillers = {}, .HasAdverbs = true},
		{.Name = u"Company"},
		{.Name = u"Instrument", .Fillers = {}}, // "with a knife"
		{.Name = u"Topic", .Fillers = {}},
		{.Name = u"Purpose"},
		{.Name = u"Later", .IsTime = true},
		{.Name = u"Earlier", .IsTime = true},
		{.Name = u"Meantime", .IsTime = true, .BestFillers = {u"Event", u"Period"}},
		{.Name = u"Beneath", .IsPlace = true},
		{.Name = u"Over", .IsPlace = true},
		{.Name = u"Rear", .IsPlace = true},
		{.Name = u"InFront", .IsPlace = true},
		{.Name = u"Beside", .IsPlace = true},
		{.Name = u"AcrossFrom", .IsPlace = true, .Slot = u"Beside"},
		{.Name = u"FarFrom", .IsPlace = true, .Slot = u"Beside"},
		{.Name = u"NotFarFrom", .IsPlace = true, .Slot = u"Beside"},
		{.Name = u"Between", .IsPlace = true},
		{.Name = u"Through"},
		{.Name = u"Along", .Fillers = {}, .Slot = u"Through"},
		{.Name = u"Towards", .Fillers = {}, .Slot = u"Through"},
		{.Name = u"Against"},
		{.Name = u"Lack"},
		{.Name = u"Except"},
		{.Name = u"InsteadOf"},
		{.Name = u"BecauseOf"},
		{.Name = u"Aid"},
		{.Name = u"Despite"},
		{.Name = u"Accordance"},
		{.Name = u"Likeness"},
		{.Name = u"Throughout", .IsTime = true, .IsInTimeSlot = true},
		{.Name = u"Ago", .IsTime = true, .IsInTimeSlot = true},
		{.Name = u"FromNow", .IsTime = true, .IsInTimeSlot = true},
		{.Name = u"ForTime", .IsTime = true, .IsInTimeSlot = true},    // "came for a week"
		{.Name = u"WithinTime", .IsTime = true, .IsInTimeSlot = true}, // "read it in a week"
		{.Name = u"NotLater", .IsTime = true, .IsInTimeSlot = true},   // "by Monday"
		{.Name = u"Since", .IsTime = true, .IsInTimeSlot = true},
		{.Name = u"Until", .IsTime = true, .IsInTimeSlot = true}};
	return relations;
}

std::vector<std::u16string> GetPlaces()
{
	std::vector<std::u16string> places;
	for (const CRelation& relation : GetRelations()) {
		// Relations that borrow a slot are skipped, or the result would name places without a slot
		// of their own. AcrossFrom, FarFrom and NotFarFrom are all covered by Beside.
		if (relation.IsPlace && relation.Slot.empty())
			places.push_back(relation.Name);
	}
	return places;
}

void AddPrepositions(CLanguage& language, const std::vector<CPreposition>& prepositions,
                     const std::vector<std::u16string>& otherForms)
{
	const CWords words = language.Words({u"Preposition"});
	// NoPreposition is also the default value of the category below, so it must stay in this list.
	std::vector<std::u16string> forms = {u"NoPreposition", u"Listed"};
	for (const CPreposition& preposition : prepositions) {
		// A preposition of several words, or one that follows its noun, is entered as a word of
		// one form.
		const bool isPhrase = preposition.Word.find(u' ') != preposition.Word.npos;
		// Two rows may differ only in form and case, and then share one lexical class, such as
		// «за/Rear». The meaning is added for the first of them, but the form of each is still
		// recorded below.
		if (!language.Knows(preposition.LexicalClass())) // «за» has two cases
			(isPhrase || preposition.IsBehind ? words.OfOneForm() : words).Mean(preposition.Word, preposition.Relation);
		AddOnce(forms, preposition.Form);
	}
	// These are appended without a check for repeats, so the caller should give only forms that no
	// row has.
	std::ranges::copy(otherForms, std::back_inserter(forms));
	language.Grammar.AddCategory(
		{u"Preposition", TGrammarCategoryKind::UniversalSyntactic, std::move(forms), u"NoPreposition"});
}

// "With | Beside": any of the forms in which the noun tells this.
static std::u16string formsFor(std::u16string_view relation, const std::vector<CPreposition>& prepositions)
{
	// Stays empty if no row tells of the relation, which DefineRelations tests for.
	std::u16string forms;
	for (const CPreposition& preposition : prepositions) {
		if (preposition.Relation == relation && forms.find(preposition.Form) == forms.npos)
			(forms += forms.empty() ? u"" : u" | ") += preposition.Form;
	}
	return forms;
}

void DefineRelations(CLanguage& language, const std::vector<CPreposition>& prepositions,
                     const std::map<std::u16string, std::u16string>& otherFillers)
{
	for (const CRelation& relation : GetRelations()) {
		// If Company has the form With, the term AsCompany becomes "Nominal, With", and another
		// filler X makes it "Nominal, With | X". If no row has the relation, the other filler
		// stands alone.
		std::u16string fillers = formsFor(relation.Name, prepositions);
		if (!fillers.empty())
			fillers = (relation.IsInTimeSlot ? u"Nominal | Numeral, " : u"Nominal, ") + fillers; // "until five"
		if (const auto others = otherFillers.find(relation.Name); others != otherFillers.end())
			fillers += (fillers.empty() ? u"" : u" | ") + others->second;
		// Defined even when the condition is empty, so that each relation has its term in every
		// language.
		language.Conditions.Define(u"As" + relation.Name, fillers);
	}
}

std::vector<CMarkedForm> FormsWithPreposition(const std::vector<CPreposition>& prepositions, bool isBehind)
{
	std::vector<CMarkedForm> forms;
	for (const CPreposition& preposition : prepositions) {
		// One call gives only one side: the words before their nouns by default, those like "ago"
		// on request. The order of the rows is kept.
		if (preposition.IsBehind == isBehind)
			forms.push_back({preposition.Form, preposition.LexicalClass(), preposition.Condition});
	}
	return forms;
}
