/*
 * Maps between two shapes of the same statement. In TurningOutToBe the verb itself holds the noun
 * or the quality; in TurningOut it holds a whole clause as its Content. Reading builds that clause
 * and wording takes it apart again, so both have to agree on the slots Content, Identity and
 * Bearer.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Он оказался хорошим врачом»: he turned out to be one. There is no "be" here.
void Russian::AddMeaningOfOutcomes(CLanguage& russian)
{
	const CCondition turnsOut = {CheckSemanticClass(u"TurningOutToBe"), CheckChild("who", CheckSlot(u"Agent"))};
	// The agent stays with the verb, and the clause gets a copy controlled by it. "who" is bound
	// in turnsOut, so only a production with that condition may use this.
	const auto nameAgain = [](std::u16string_view role) {
		return NewChild(CopyExactClass("who"), {SetSlot(role), AddController("who")});
	};
	// A noun needs «быть» to carry it as Identity, while a quality becomes the content itself.
	// Joined qualities and whatever else is left only change their class.
	AddAnalysisRule(
		russian, u"What somebody turned out to be",
		FirstOf(
			{Production({turnsOut, CheckChild("what", CheckSlot(u"Object"))},
	                    {SetSemanticClass(u"TurningOut"),
	                     NewChild(SetSemanticClass(u"быть/Existence"), {SetSlot(u"Content"), nameAgain(u"Agent"),
	                                                                    AttachChild("what", SetSlot(u"Identity"))})}),
	         Production({turnsOut, CheckChild("quality", {CheckSlot(u"Quality"), CheckNot(CheckConjunct(NoVariable)),
	                                                      CheckNot(CheckConjunctionHead(NoVariable))})},
	                    {SetSemanticClass(u"TurningOut"),
	                     ModifyVariable("quality", {SetSlot(u"Content"), nameAgain(u"Bearer")})}),
	         Production(CheckSemanticClass(u"TurningOutToBe"), SetSemanticClass(u"TurningOut"))}));
}

void Russian::AddWordingOfOutcomes(CLanguage& russian)
{
	// A clause with a tense of its own is not taken apart, for the tense would be lost along with
	// it.
	const CCondition isWhat = {CheckSlot(u"Content"), CheckSemanticClass(u"Existence"), CheckNot(HasTense()),
	                           CheckChild("what", CheckSlot(u"Identity"))};
	const CCondition isSo = {CheckSlot(u"Content"), CheckSemanticClass(u"Quality"), CheckNot(HasTense()),
	                         CheckChild("he", CheckSlot(u"Bearer"))};
	// The noun is moved to the verb before its clause is deleted, or it would go with it. A
	// quality stays, and only its bearer goes, since the verb has its agent already.
	AddWordingRule(russian, u"What somebody turned out to be",
	               FirstOf({Production({CheckSemanticClass(u"TurningOut"), CheckChild("being", isWhat)},
	                                   {SetSemanticClass(u"TurningOutToBe"), AttachChild("what", SetSlot(u"Object")),
	                                    DeleteVariable("being")}),
	                        Production({CheckSemanticClass(u"TurningOut"), CheckChild("quality", isSo)},
	                                   {SetSemanticClass(u"TurningOutToBe"), DeleteVariable("he"),
	                                    ModifyVariable("quality", SetSlot(u"Quality"))})}));
}
