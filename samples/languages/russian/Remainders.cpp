/*
 * Registers the government of the two Russian verbs for being left over and two analysis rules,
 * one that rebuilds a question of how much is left and one that tells being left over from
 * staying.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Осталось два яблока», «у нас не осталось хлеба»: what is still there.
void Russian::DescribeRemainders(CLanguage& russian)
{
	// «Сколько осталось денег?» denies nothing, yet takes the same Missing grammeme as an absent
	// thing, hence the separate entry for questions.
	const CParadigmLevel level = russian.SyntParadigms.AddLevel(
		u"Government", {{.Grammeme = u"Intransitive", .Condition = u"Active"},
	                    {.Grammeme = u"Missing", .Condition = IsAbsent},
	                    // «Сколько у нас осталось денег?»
	                    {.Grammeme = u"Missing",
	                     .Condition = u"Question, Affirmative, Active, Singular, Neuter | Future, #Analysis"}});
	for (const std::u16string_view verb : {u"оставаться/BeingLeftOver", u"остаться/BeingLeftOver"})
		russian.LexicalClass(verb).PrivateParadigmLevels.push_back(level);
}

// But somebody stays, and a book stays on the table.
void Russian::AddMeaningOfRemainders(CLanguage& russian)
{
	const CCondition isSomewhere = {TellsPlace(), CheckNot(CheckSlot(u"Nearness"))};
	const CCondition isThing = {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"), CheckNot(CheckSemanticClass(u"Being"))};
	// «Сколько» hangs from the verb, so it is deleted there and a HowMany quantity is put beneath
	// the thing instead.
	AddAnalysisRule(russian, u"How much is left",
	                Production({CheckSemanticClass(u"BeingLeftOver"), CheckChild("thing", isThing),
	                            CheckChild("how", CheckSemanticClass(u"HowMuchAsked"))},
	                           {DeleteVariable("how"), ModifyVariable("thing", NewChild(SetSemanticClass(u"HowMany"),
	                                                                                    SetSlot(u"Quantity")))}));
	// «Осталось два яблока» has a thing as agent and no place; «книга осталась на столе» names a
	// place and stays as it was. «У нас» takes Nearness and does not count as a place.
	AddAnalysisRule(russian, u"What is left",
	                Production({IsAny({u"Staying", u"BeingLeftOver"}), CheckNot(CheckChild(NoVariable, isSomewhere)),
	                            CheckNot(HasRole(u"Quality")), CheckChild("thing", isThing)},
	                           {SetSemanticClass(u"BeingLeftOver"),
	                            ModifyVariable("thing", {Default({u"Definiteness"}), SetSemanteme(u"Indefinite")})}));
}
