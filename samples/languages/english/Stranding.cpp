/*
 * Lets a preposition stay at the end of a clause when its noun has moved to the front or is left
 * out. DeclareStranding makes a form of the Stranding category for each preposition with a
 * LeftBehind value and returns these pairs for the noun phrases and clauses. DescribeStranding
 * later gives verbs a paradigm level with the same names, so both loops must join "Stranded" and
 * Form alike. AddWordingOfStranding picks a form when a translation is put into words.
 */
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "Who does he give it to?", "the table that the cat sleeps on", "a chair to sit on".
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
			                    u"WithFronted | (ContactClause, #Analysis) | WithTo"});
	}
	std::vector<CForm> forms = MarkedForms(english, u"Stranded", stranded);
	for (CForm& form : forms)
		form.Quality = -3072; // "he told everything about | them" is no clause "(that) he told everything about"
	// Put in only after the loop, so that the plain form doesn't get the -3072 meant for the
	// stranded ones.
	forms.insert(forms.begin(), {u"NotStranded"});
	const CParadigmLevel level = english.SyntParadigms.AddLevel(u"Stranding", forms);
	for (const std::u16string_view meaning : {u"State", u"Perception", u"Communication", u"Transfer", u"Action"})
		english.Meaning(meaning).PrivateParadigmLevels.push_back(level);
}

// "I have nobody to play with".
void English::AddWordingOfStranding(CLanguage& english)
{
	const auto leaveBehind = [&](std::u16string_view role, std::u16string_view form, const CCondition& deed = {}) {
		const CCondition isMissing = {CheckSlot(role), IsAny({u"Nobody", u"Nothing"})};
		// The noun above already says "nobody", so the child that repeats it goes, and the form on
		// the verb keeps its preposition: "nobody to play | with".
		return Production({deed, CheckChild("missing", isMissing)}, {DeleteVariable("missing"), SetGrammeme(form)});
	};
	// The first match wins, so the narrow case stands first: company in talking gives "nobody to
	// talk to", and other company falls through to "nobody to play with".
	AddWordingRule(
		english, u"Nobody to play with",
		Provided({CheckSlot(u"ForPurpose"), CheckGrammeme(u"Verb")},
	             FirstOf({leaveBehind(u"Company", u"StrandedTo", CheckSemanticClass(u"Talking")),
	                      leaveBehind(u"Company", u"StrandedWith"), leaveBehind(u"Instrument", u"StrandedWith"),
	                      leaveBehind(u"Topic", u"StrandedAbout")})));
}
