#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "There is no milk left", "we have two tickets left": others have a verb for what is still there.
void English::AddMeaningOfRemainders(CLanguage& english)
{
	const CCondition isStillThere = {CheckSemanteme(u"Present"),
	                                 CheckChild("left", CheckSemanticClass(u"left/StillThere"))};
	const CAction remain = {SetSemanticClass(u"BeingLeftOver"), Default({u"Tense"}), SetSemanteme(u"Past"),
	                        DeleteVariable("left")};
	AddAnalysisRule(english, u"What is left",
	                Production({CheckSemanticClass(u"Existence"), isStillThere, HasRole(u"Agent")}, remain));
	AddAnalysisRule(english, u"What somebody has left",
	                Production({CheckSemanticClass(u"Having"), isStillThere, CheckChild("who", CheckSlot(u"Agent")),
	                            CheckChild("what", CheckSlot(u"Object"))},
	                           {remain, ModifyVariable("who", SetSlot(u"Nearness")),
	                            ModifyVariable("what", {SetSlot(u"Agent"), SetSemanteme(u"Indefinite")})}));
}

void English::AddWordingOfRemainders(CLanguage& english)
{
	const CCondition isThing = CheckChild("thing", CheckSlot(u"Agent")), wasLeft = CheckSemanteme(u"Past"),
					 isThere = HasRole(u"Agent", CheckSemanteme(u"Indefinite"));
	const CAction left = NewChild(SetSemanticClass(u"left/StillThere"), SetSlot(u"Manner")),
				  now = {Default({u"Tense"}), SetSemanteme(u"Present")}, // «осталось молоко»
		have = {SetSemanticClass(u"have/Having"), left, ModifyVariable("thing", SetSlot(u"Object")),
	            ModifyVariable("who", SetSlot(u"Agent"))},
				  be = {SetSemanticClass(u"be/Existence"), left};
	const CCondition isOwned = {isThing, CheckChild("who", CheckSlot(u"Nearness"))};
	AddWordingRule(english, u"What is left",
	               Provided(CheckSemanticClass(u"BeingLeftOver"),
	                        FirstOf({Production({isOwned, wasLeft}, {have, now}), Production(isOwned, have),
	                                 Production({isThere, wasLeft}, {be, now}), Production(isThere, be)})));
}
