#include "languages/Prepositions.h"

const std::vector<CRelation>& GetRelations()
{
	static const std::vector<CRelation> relations = {
		{.Name = u"Inside",
	     .Fillers = {u"Entity", u"Where", u"Spot"},
	     .BestFillers = {u"Place", u"Thing", u"Event", u"Where", u"Spot"},
	     .HasAdverbs = true},
		{.Name = u"Surface", .Fillers = {u"Place", u"Thing", u"Event"}},
		{.Name = u"Nearness"},
		{.Name = u"Origin", .Fillers = {u"Entity", u"Whence"}, .HasAdverbs = true},
		{.Name = u"Aim", .HasAdverbs = true},
		{.Name = u"Company", .Fillers = {u"Entity"}},
		{.Name = u"Topic"},
		{.Name = u"Purpose", .Fillers = {u"Entity"}},
		{.Name = u"Later", .Fillers = {u"Entity"}},
		{.Name = u"Earlier", .Fillers = {u"Entity"}},
		{.Name = u"Meantime", .Fillers = {u"Event", u"Period"}},
		{.Name = u"Beneath", .Fillers = {u"Entity"}},
		{.Name = u"Over", .Fillers = {u"Entity"}},
		{.Name = u"Rear", .Fillers = {u"Entity"}},
		{.Name = u"InFront", .Fillers = {u"Entity"}},
		{.Name = u"Beside", .Fillers = {u"Entity"}},
		{.Name = u"Between", .Fillers = {u"Entity"}},
		{.Name = u"Through", .Fillers = {u"Entity"}},
		{.Name = u"Against", .Fillers = {u"Entity"}},
		{.Name = u"Lack", .Fillers = {u"Entity"}},
		{.Name = u"Except", .Fillers = {u"Entity"}},
		{.Name = u"InsteadOf", .Fillers = {u"Entity"}},
		{.Name = u"BecauseOf", .Fillers = {u"Entity"}},
		{.Name = u"Aid", .Fillers = {u"Entity"}},
		{.Name = u"Despite", .Fillers = {u"Entity"}},
		{.Name = u"Accordance", .Fillers = {u"Entity"}}};
	return relations;
}

void AddPrepositions(CLanguage& language, const std::vector<CPreposition>& prepositions,
                     const std::vector<std::u16string>& otherForms)
{
	const CWords words = language.Words({u"Preposition"});
	std::vector<std::u16string> forms = {u"NoPreposition", u"Listed"};
	for (const CPreposition& preposition : prepositions) {
		const bool isPhrase = preposition.Word.find(u' ') != preposition.Word.npos;
		if (!language.Knows(preposition.LexicalClass())) // «за» has two cases
			(isPhrase ? words.OfOneForm() : words).Mean(preposition.Word, preposition.Relation);
		AddOnce(forms, preposition.Form);
	}
	std::ranges::copy(otherForms, std::back_inserter(forms));
	language.Grammar.AddCategory(
		{u"Preposition", TGrammarCategoryKind::UniversalSyntactic, std::move(forms), u"NoPreposition"});
}

// "With | Beside": any of the forms in which the noun tells this.
static std::u16string formsFor(std::u16string_view relation, const std::vector<CPreposition>& prepositions)
{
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
		std::u16string fillers = u"Nominal, " + formsFor(relation.Name, prepositions);
		if (const auto others = otherFillers.find(relation.Name); others != otherFillers.end())
			fillers += u" | " + others->second;
		language.Conditions.Define(u"As" + relation.Name, fillers);
	}
}

std::vector<CMarkedForm> FormsWithPreposition(const std::vector<CPreposition>& prepositions)
{
	std::vector<CMarkedForm> forms;
	for (const CPreposition& preposition : prepositions)
		forms.push_back({preposition.Form, preposition.LexicalClass(), preposition.Condition});
	return forms;
}
