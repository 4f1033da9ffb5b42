#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Who does he give it to?", "the table that the cat sleeps on".
std::vector<CStranding> English::DeclareStranding(CLanguage& english)
{
	std::vector<CStranding> stranding;
	std::vector<std::u16string> forms = {u"NotStranded"};
	for (const CPreposition& preposition : GetPrepositions()) {
		if (!preposition.LeftBehind.empty()) {
			forms.push_back(u"Stranded" + preposition.Form);
			stranding.push_back({forms.back(), preposition.LeftBehind});
		}
	}
	english.Grammar.AddCategory(
		{u"Stranding", TGrammarCategoryKind::LexicalSyntactic, std::move(forms), u"NotStranded"});
	english.SurfaceSlots.Add({.Name = u"Stranded", .CanBeLeft = false});
	return stranding;
}

void English::DescribeStranding(CLanguage& english)
{
	std::vector<CMarkedForm> stranded;
	for (const CPreposition& preposition : GetPrepositions()) {
		if (!preposition.LeftBehind.empty())
			stranded.push_back({u"Stranded" + preposition.Form, preposition.LexicalClass(),
			                    u"WithFronted | (ContactClause, #Analysis)"});
	}
	std::vector<CForm> forms = MarkedForms(english, u"Stranded", stranded);
	for (CForm& form : forms)
		form.Quality = -3072; // "he told everything about | them" is no clause "(that) he told everything about"
	forms.insert(forms.begin(), {u"NotStranded"});
	const CParadigmLevel level = english.SyntParadigms.AddLevel(u"Stranding", forms);
	for (const std::u16string_view meaning : {u"State", u"Perception", u"Communication", u"Transfer", u"Action"})
		english.Meaning(meaning).PrivateParadigmLevels.push_back(level);
}
