/*
 * Reads «можно» with a finite clause beside it as the ability of whoever acts in that clause. The
 * form returned here opens the slot Permitted, and the rule for the meaning looks for that very
 * slot, so neither works without the other.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Можно я возьму твой зонт?»: may I take it? Whoever is to be allowed it has a clause of his own.
CForm Russian::DescribePermission(CLanguage& russian)
{
	// The clause has to follow «можно» and may be neither past nor in the second person.
	russian.SurfaceSlots.Add({.Name = u"Permitted",
	                          .SemanticSlots = {u"Content"},
	                          .FillerCondition = u"Predicate, Statement, Unsubordinated, Verb, Indicative, ~Past, "
	                                             u"~SecondPerson, ~#HasPreviousConjunct",
	                          .CanBeLeft = false});
	return {.Grammeme = u"Befalling", .Slots = {{u"Permitted"}}, .Condition = u"Affirmative, NoAuxiliary, #Analysis"};
}

void Russian::AddMeaningOfPermission(CLanguage& russian)
{
	const CCondition isPermitted = {CheckSurfaceSlot(u"Permitted"), CheckChild("who", CheckSlot(u"Agent"))};
	// «Можно я возьму» ends as the speaker's ability to take: the agent moves up, and the deed
	// gives up its own tense and names him again.
	AddAnalysisRule(russian, u"Who may do so",
	                Production({CheckSemanticClass(u"можно/Ability"), CheckChild("deed", isPermitted)},
	                           {AttachChild("who", SetSlot(u"Agent")),
	                            ModifyVariable("deed", {Default({u"Tense", u"Course"}), NameAgain()})}));
}
