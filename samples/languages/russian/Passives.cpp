/*
 * Words a need, a duty or an ability whose agent is really what the deed is done to. A thing stays
 * the subject, as in «письмо должно быть написано»; where the verb governs a complement, the thing
 * moves down to the infinitive and an impersonal word is chosen. Later rules make the word that
 * takes the infinitive agree with its subject.
 */
#include "languages/Vocabulary.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Письмо должно быть написано»: what must be done to something, and what can be. A verb whose object isn't plain has
// no such form: «нужно помочь ему».
void Russian::AddWordingOfPassives(CLanguage& russian)
{
	// The list is made when this runs, so the vocabulary must have its governments by then. A
	// single word counts by its parent, and the check then holds for the meaning, whichever word
	// says it.
	std::vector<CCondition> verbs;
	for (const CVocabulary::CGovernment& government : russian.Vocabulary->GetGovernments()) {
		if (!government.Complement.empty())
			verbs.push_back(CheckSemanticClass(government.Verb->Type == CLanguage::CClass::TType::Lexical
			                                       ? government.Verb->Parent->Name
			                                       : government.Verb->Name));
	}
	// The object is the modal's own agent again, and nobody is named who does the deed.
	const CCondition isControlled = {CheckSlot(u"Object"), CheckController("who")},
					 isUndergone = {CheckSlot(u"Content"), CheckNot(HasRole(u"Agent")),
	                                CheckChild("again", isControlled)};
	// The special case comes first: "who" takes the place of its double, so that «ему» depends on
	// «помочь». The plain case has no condition and would otherwise take everything.
	const auto say = [&](std::u16string_view meaning, std::u16string_view ofThings, std::u16string_view ofAnybody) {
		AddWordingRule(
			russian, u"What undergoes it: " + std::u16string(meaning),
			Provided(
				{CheckSemanticClass(meaning), CheckChild("who", CheckSlot(u"Agent")), CheckChild("deed", isUndergone)},
				FirstOf({Production(CheckChild(NoVariable, {CheckSlot(u"Content"), CheckOr(verbs)}),
		                            {DeleteVariable("again"),
		                             ModifyVariable("deed", AttachChild("who", SetSlotOfVariable("again"))),
		                             SetSemanticClass(ofAnybody)}),
		                 Production({}, SetSemanticClass(ofThings))})));
	};
	say(u"Needing", u"должен/Duty", u"нужен/Needing");
	say(u"Duty", u"должен/Duty", u"нужен/Needing");
	say(u"Ability", u"мочь/Ability", u"можно/Ability");
	// This fits where the agent has moved into the deed, or where there was none.
	AddWordingRule(
		russian, u"What can't be done",
		Production({CheckSemanticClass(u"можно/Ability"), CheckSemanteme(u"Negative"), CheckNot(HasRole(u"Agent"))},
	               SetSemanticClass(u"нельзя/Ability")));

	// Joined subjects come first, for each of them may be singular: «письмо и книга должны». Of
	// the rest, a gender also sets the singular.
	std::vector<CRule> forms = {
		Production(IsBelow(HasSubject(CheckGrammeme(u"#Coordinated"))), SetGrammeme(u"Plural"))};
	for (const std::u16string_view form : {u"Plural", u"Feminine", u"Neuter", u"Masculine"})
		forms.push_back(Production(IsBelow(HasSubject(ShowsOnly(form))),
		                           {SetGrammeme(form), SetGrammeme(form == u"Plural" ? u"Plural" : u"Singular")}));
	AddLateWordingRule(russian, u"Form of what is to be done",
	                   Provided({CheckGrammeme(u"Verb"), ShowsOnly(u"WithInfinitive")}, FirstOf(forms)));
}
