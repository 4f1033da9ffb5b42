#include "languages/Wording.h"
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "If I had known, I would have come", "you should have called": it is too late now.

// They cost something, so that only the rules below choose them.
void English::AddFormsOfMissedChances(CLanguage& english, std::vector<CForm>& auxiliaries)
{
	const std::u16string done = u"Participle, Past, Active, #Synthesis";
	CForm wouldHave = MarkedForms(english, u"Auxiliary", {{u"WithWould", u"would/Auxiliary", done}}).front();
	wouldHave.Slots.push_back({u"AspectMarker", u"Infinitive", &english.LexicalClass(u"have/Auxiliary")});
	auxiliaries.push_back(std::move(wouldHave));
	auxiliaries.push_back(
		MarkedForms(english, u"AspectMarker", {{u"WithInfinitive", u"have/Auxiliary", done, u"Infinitive"}}).front());
	for (std::size_t form = auxiliaries.size() - 2; form < auxiliaries.size(); ++form)
		auxiliaries[form].Quality = -1024;
}

void English::AddWordingOfMissedChances(CLanguage& english)
{
	const CCondition isMissed = {CheckSemanteme(u"Supposed"), CheckSemanteme(u"Past")};
	const CAction hadDone = {SetGrammeme(u"WithHave"), SetGrammeme(u"PastAuxiliary")},
				  done = {SetGrammeme(u"Participle"), SetGrammeme(u"Past")};
	AddWordingRule(
		english, u"What would have been",
		Provided({isMissed, CheckNot(CheckSemanticClass(u"Ability"))},
	             FirstOf({Production({CheckSlot(u"Condition"), CheckGrammeme(u"Verb"), CheckGrammeme(u"Active")},
	                                 {hadDone, done}),
	                      Production(CheckSlot(u"Condition"), hadDone),
	                      Production({CheckGrammeme(u"Verb"), CheckGrammeme(u"Active")},
	                                 {SetGrammeme(u"WithWould"), done})})));
	const std::u16string_view isPast = u"ShouldHave"; // "should" has no past of its own
	AddWordingRule(english, u"What somebody should have done",
	               Production({CheckSemanticClass(u"should/Advisability"), CheckSemanteme(u"Past")},
	                          {Default({u"Tense"}), SetSemanteme(u"Present"), AddProperty(isPast)}));
	AddWordingRule(
		english, u"What should have been done",
		Production({IsInfinitive(), CheckGrammeme(u"Verb"), CheckGrammeme(u"Active"), IsBelow(CheckProperty(isPast))},
	               {SetGrammeme(u"WithInfinitive"), done}));
}
