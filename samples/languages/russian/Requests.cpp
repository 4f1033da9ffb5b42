/*
 * Adds analysis rules that fill in what a Russian request leaves unsaid: the speaker as the one
 * who receives or is asked, or an «оно» as the thing to be tried.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Мама просила купить хлеб», «врач запретил курить»: whom, nobody says, and so it mostly is who tells it.
void Russian::AddMeaningOfRequests(CLanguage& russian)
{
	const CAction me = {SetSemanticClass(u"я/Speaker"), SetSemanteme(u"Singular")};
	const CCondition isGiven = {CheckSlot(u"Object"), CheckGrammeme(u"Noun")};
	// A noun must be given, and a command that already has an Addressee or a Purpose is left
	// alone, so no second receiver appears.
	AddAnalysisRule(
		russian, u"Whom to give something, if nobody says", // «дайте килограмм яблок»
		Production({CheckSemanticClass(u"дать/Giving"), CheckSemanteme(u"Command"), CheckGrammeme(u"Imperative"),
	                CheckNot(CheckSemanteme(u"Negative")), CheckNot(HasRole(u"Addressee")),
	                CheckNot(HasRole(u"Purpose")), CheckChild(NoVariable, isGiven)},
	               NewChild(me, SetSlot(u"Addressee"))));
	AddAnalysisRule(
		russian, u"Trying it", // «попробуй, это вкусно»
		Production({CheckSemanticClass(u"TryingOut"), CheckSemanteme(u"Command"), CheckNot(HasRole(u"Object")),
	                CheckNot(CheckSurfaceSlot(u"Fragment"))}, // «попробуй | открыть окно»
	               NewChild(SetSemanticClass(u"оно/Mentioned"),
	                        {SetSlot(u"Object"), SetSemanteme(u"Singular"), SetSemanteme(u"Neither")})));
	const CCondition isNamedAgain = {CheckSurfaceSlot(u"Subject"), CheckController("who")};
	// The deed has no object and its subject is controlled by «всё»: in this reading «всё» was
	// taken for the one who is asked.
	const CCondition isDoneToAll = {CheckSlot(u"Content"), CheckNot(HasRole(u"Object")),
	                                CheckChild("again", {CheckSurfaceSlot(u"Subject"), CheckController("all")})};
	// «Всё» leaves the asking and becomes the object of «закончить». The speaker takes its old
	// place and also becomes the subject of the deed, so the link from «всё» to that subject has
	// to go.
	AddAnalysisRule(
		russian, u"What somebody is asked to do to everything", // «просил закончить всё»
		Production(
			{CheckSemanticClass(u"Asking"),
	         CheckChild("all",
	                    {CheckSlot(u"Object"), IsAny({u"Everything", u"весь/Everyone"}), ShowsOnly(u"Singular")}),
	         CheckChild("deed", isDoneToAll)},
			{NewChild(me, SetSlot(u"Object")), DeleteNontreeLink("all", "again"), ModifyVariable("again", me),
	         ModifyVariable("deed", AttachChild("all", {SetSlot(u"Object"), SetSemanticClass(u"весь/Everything")}))}));
	// The subject of the deed is linked to the asker at first. Cutting that link makes the speaker
	// buy the bread in «мама просила купить хлеб», not mother.
	AddAnalysisRule(
		russian, u"Who is asked to do it, if nobody says",
		Production({IsAny({u"Asking", u"Advising", u"Forbidding", u"Allowing", u"TellingToDo", u"GivingOrders"}),
	                CheckNot(CheckGrammeme(u"WithProposal")), CheckGrammeme(u"Intending"), CheckNot(HasRole(u"Object")),
	                CheckChild("who", CheckSlot(u"Agent")),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", isNamedAgain)})},
	               {NewChild(me, SetSlot(u"Object")), DeleteNontreeLink("who", "again"), ModifyVariable("again", me)}));
}
