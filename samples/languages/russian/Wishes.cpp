/*
 * Adds analysis rules that fill in what Russian wishes and small talk leave unsaid. A rule tests a
 * constituent and its surroundings and then rewrites it: a wished evening becomes a command to
 * have one, luck becomes good luck, and the listener is supplied where nobody is named.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Хорошего вечера!», «удачи с новой работой!», «поздравляю с победой!», «как дела в школе?»: what is wished is a
// genitive without a verb, and whom one congratulates needs no word.
void Russian::AddMeaningOfWishes(CLanguage& russian)
{
	// The period is wrapped in a new Having: the listener is its Agent, the old constituent its
	// Object. The test against Nominative keeps a plain «хороший вечер» out.
	AddAnalysisRule(
		russian, u"A good evening to somebody",
		Production(
			{CheckSemanticClass(u"Period"), CheckSlot(u"Content"), CheckNot(CheckGrammeme(u"Nominative")),
	         HasRole(u"Quality", CheckSemanticClass(u"Good"))},
			ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Having"),
	                                         {SetSlot(u"Content"), SetSemanteme(u"Command"),
	                                          NewChild(SetSemanticClass(u"Listener"), SetSlot(u"Agent")),
	                                          AttachChild(This, {SetSlot(u"Object"), SetSemanteme(u"Indefinite")})})));
	AddAnalysisRule(russian, u"Good luck to somebody", // others call it good
	                Production({CheckSemanticClass(u"Luck"), CheckSlot(u"Content"), CheckNot(HasRole(u"Quality"))},
	                           {Default({u"Number", u"Definiteness"}), SetSemanteme(u"Singular"),
	                            NewChild(SetSemanticClass(u"Good"), SetSlot(u"Quality"))}));
	// Once the listener is added as Object, the test for a missing Object fails, so the rule can't
	// fit the same constituent twice.
	AddAnalysisRule(russian, u"Congratulating the one who listens",
	                Production({CheckSemanticClass(u"Congratulating"), CheckNot(HasRole(u"Object")),
	                            CheckChild("event", CheckSlot(u"Company"))},
	                           {ModifyVariable("event", SetSlot(u"Matter")),
	                            NewChild(SetSemanticClass(u"Listener"), SetSlot(u"Object"))}));
	AddAnalysisRule(
		russian, u"How things are",
		Production({CheckSemanticClass(u"Matter"), CheckSemanteme(u"Plural"),
	                IsBelow({CheckSemanticClass(u"Existence"), HasRole(u"Manner", CheckSemanticClass(u"How"))})},
	               {SetSemanticClass(u"Thing"), SetSemanteme(u"Indefinite")}));
}
