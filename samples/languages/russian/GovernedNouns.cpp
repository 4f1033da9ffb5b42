#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// «Сходи за хлебом», «иди за мной», «надеемся на тебя», «спроси у него»: what a preposition says beside some verbs.

// «За мной».
static CCondition isBehindSomebody() { return {CheckSlot(u"Rear"), CheckGrammeme(u"Behind"), IsSomebody()}; }

// «Сходи за хлебом», «потратил на книги», «билет до Москвы»: what it is for.
static void addPurposes(CLanguage& russian)
{
	AddAnalysisRule(russian, u"What somebody goes for",
	                GiveRole(CheckSemanticClass(u"Movement"),
	                         {CheckGrammeme(u"Behind"), IsAny({u"Food", u"Drink", u"Text", u"Money", u"Remedy",
	                                                           u"Liquid", u"Purchase", u"Tool", u"Help"})},
	                         u"Rear", u"Purpose"));
	AddAnalysisRule(russian, u"What money is spent on",
	                GiveRole(CheckSemanticClass(u"Spending"), CheckGrammeme(u"Onto"), u"Aim", u"Surface"));
	AddAnalysisRule(
		russian, u"What room something is bought for", // «диван в гостиную»
		GiveRole(CheckSemanticClass(u"BuyingAndSelling"), CheckSemanticClass(u"Place"), u"Aim", u"Purpose"));
	const CCondition isDestination = {CheckOr({CheckSlot(u"Earlier"), CheckSlot(u"Aim")}), CheckGrammeme(u"Before"),
	                                  CheckSemanticClass(u"Place")};
	AddAnalysisRule(russian, u"Where a ticket is to", // «сколько стоит билет до Москвы?»
	                Production({CheckGrammeme(u"Verb"), CheckChild("ticket", CheckSemanticClass(u"Ticket")),
	                            CheckChild("place", isDestination)},
	                           ModifyVariable("ticket", AttachChild("place", SetSlot(u"Aim")))));
}

// «Ударил по лицу», «встал из-за стола», «прыгнул на стол».
static void addPlacesOfDeeds(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Where it hits somebody", // «ударил по лицу»
	                GiveRole(CheckSemanticClass(u"DoingHarm"),
	                         {CheckGrammeme(u"Along"), CheckSemanticClass(u"BodyPart")}, u"Along", u"Inside"));
	AddAnalysisRule(russian, u"From the table", // «встал из-за стола»
	                GiveRole(CheckSemanticClass(u"Movement"),
	                         {CheckSemanticClass(u"Furniture"), CheckSlot(u"BecauseOf")}, u"BecauseOf", u"Origin"));
	AddAnalysisRule(russian, u"Where somebody is kissed", // «поцеловала в щёку»
	                GiveRole(CheckSemanticClass(u"Kissing"), CheckSemanticClass(u"BodyPart"), u"Aim", u"Surface"));
	AddAnalysisRule(russian, u"Onto something", // «прыгнул на стол»
	                GiveRole(IsAny({u"Jumping", u"Climbing", u"Falling"}),
	                         {CheckGrammeme(u"Onto"), CheckSemanticClass(u"Thing")}, u"Aim", u"Surface"));
	AddAnalysisRule(russian, u"Before a meal", // «перед едой»
	                GiveRole({}, {CheckGrammeme(u"InFrontOf"), IsAny({u"Food", u"Event"})}, u"InFront", u"Earlier"));
	AddSense(
		russian, u"Getting off at a stop", // «вышла на следующей остановке»
		{CheckSemanticClass(u"GoingOut"), CheckChild(NoVariable, {CheckGrammeme(u"On"), IsAny({u"Stop", u"Station"})})},
		u"GettingOff");
}

// «Приезжают к нам», «иди за мной», «спроси у него»: whom it is done to.
static void addPeopleAround(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Whom somebody comes to see", // «приезжают к нам»
	                Production({CheckSemanticClass(u"Arriving"),
	                            CheckChild("host", {CheckSlot(u"Aim"), CheckGrammeme(u"To"), IsSomebody()})},
	                           {SetSemanticClass(u"Visiting"), ModifyVariable("host", SetSlot(u"Object"))}));
	AddAnalysisRule(russian, u"Whom somebody follows",
	                Production({IsAny({u"Going", u"Walking", u"Running"}), CheckNot(HasRole(u"Aim")),
	                            CheckChild("leader", isBehindSomebody())},
	                           {SetSemanticClass(u"Following"), ModifyVariable("leader", SetSlot(u"Object"))}));
	AddSense(russian, u"Whom somebody counts on", {CheckSemanticClass(u"Hoping"), HasRole(u"Object", IsSomebody())},
	         u"Relying");
	// «Спросил у учителя», «попросил у отца денег».
	AddAnalysisRule(russian, u"Whom somebody asks",
	                Production({CheckSemanticClass(u"Inquiring"), CheckNot(HasRole(u"Object")),
	                            CheckChild("asked", Russian::IsWithSomebody())},
	                           ModifyVariable("asked", SetSlot(u"Object"))));
	AddAnalysisRule(
		russian, u"Whom somebody asks for something",
		Production({IsAny({u"AskingFor", u"AskingForHelp", u"Asking"}), CheckChild("asked", Russian::IsWithSomebody()),
	                CheckChild("thing", CheckSlot(u"Object"))},
	               {SetSemanticClass(u"AskingSomebodyFor"), ModifyVariable("thing", SetSlot(u"Matter")),
	                ModifyVariable("asked", SetSlot(u"Object"))}));
	AddAnalysisRule(russian, u"Whom somebody picks up", // «зайди за мной»
	                Production({CheckSemanticClass(u"DroppingBy"), CheckChild("who", isBehindSomebody())},
	                           {SetSemanticClass(u"PickingSomebodyUp"), ModifyVariable("who", SetSlot(u"Object"))}));
	AddAnalysisRule(
		russian, u"Whom somebody drops in on", // «заехал к другу»
		Production({CheckSemanticClass(u"DroppingBy"), CheckChild("who", {CheckSlot(u"Aim"), IsSomebody()})},
	               {SetSemanticClass(u"Visiting"), ModifyVariable("who", SetSlot(u"Object"))}));
	// «Она похожа на мать»: she looks like her.
	AddAnalysisRule(russian, u"Whom somebody looks like",
	                Production({CheckSemanticClass(u"Similar"), HasRole(u"Object", IsSomebody()),
	                            CheckChild("who", {CheckSlot(u"Bearer"), IsSomebody()})},
	                           {SetSemanticClass(u"LookingLike"), ModifyVariable("who", SetSlot(u"Agent"))}));
}

// Deeds that are others if they are done to such things, or by somebody.
static void addDeedsByWhatTheyAreDoneTo(CLanguage& russian)
{
	AddSense(russian, u"Lighting a lamp", // nobody needs a match for it today
	         {CheckSemanticClass(u"LightingSomething"), HasRole(u"Object", IsAny({u"Light", u"Lamp"}))},
	         u"SwitchingOn");
	AddSense(russian, u"Please come in", // «проходите»
	         {CheckSemanticClass(u"Passing"), CheckSemanteme(u"Command"), CheckNot(HasRole(u"Aim"))}, u"Entering");
	AddAnalysisRule(russian, u"How much it changed", // «сильно изменился», but «сильно ударил»
	                Production({CheckNot(IsAny({u"DoingHarm", u"HandlingThings"})),
	                            CheckChild("how", {CheckSlot(u"Manner"), CheckSemanticClass(u"Strongly"),
	                                               CheckNot(CheckChild(NoVariable))})},
	                           ModifyVariable("how", SetSemanticClass(u"MuchOfIt"))));
	AddSense(russian, u"Who leaves hospital", // «его выписали»
	         {CheckSemanticClass(u"Prescribing"), HasRole(u"Object", IsSomebody())}, u"Discharging");
	AddSense(russian, u"Who grows up", // but prices grow
	         {CheckSemanticClass(u"Growing"), HasRole(u"Agent", CheckSemanticClass(u"Human"))}, u"GrowingUp");
	AddSense(russian, u"Whom somebody raises", // but he grows flowers
	         {CheckSemanticClass(u"GrowingSomething"), HasRole(u"Object", CheckSemanticClass(u"Human"))},
	         u"BringingUp");
	AddSense(russian, u"Come here",
	         {CheckSemanticClass(u"Going"), CheckSemanteme(u"Command"),
	          CheckChild(NoVariable, {CheckSlot(u"Aim"), CheckSemanticClass(u"ToHere")})},
	         u"Coming");
	AddAnalysisRule(
		russian, u"Who is busy", // «он занят», «телефон занят», but «место занято»
		Production({CheckSemanticClass(u"Occupying"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                CheckChild("who", {CheckSlot(u"Object"), CheckOr({IsSomebody(), CheckSemanticClass(u"Phone")})})},
	               {SetSemanticClass(u"Busy"), ModifyVariable("who", SetSlot(u"Bearer"))}));
	AddSense(russian, u"Who goes up", // but the sun rises
	         {CheckSemanticClass(u"Rising"),
	          HasRole(u"Agent", CheckOr({CheckSemanticClass(u"Human"), SpeaksOrListens(), CheckSemanteme(u"Male"),
	                                     CheckSemanteme(u"Female")}))},
	         u"GoingUp");
	// «Он мешает мне работать»: he doesn't let me.
	AddAnalysisRule(
		russian, u"What somebody is kept from",
		FirstOf({Production({CheckSemanticClass(u"Disturbing"), HasRole(u"Content"), CheckSemanteme(u"Negative")},
	                        {SetSemanticClass(u"Allowing"), Default({u"Polarity"})}),
	             Production({CheckSemanticClass(u"Disturbing"), HasRole(u"Content")},
	                        {SetSemanticClass(u"Allowing"), SetSemanteme(u"Negative")})}));
	// «Интересуется историей», «урок истории».
	AddSense(russian, u"History, not a story",
	         {CheckSemanticClass(u"история/Story"),
	          CheckOr({CheckSlot(u"Matter"),
	                   {CheckSlot(u"Object"), IsBelow(IsAny({u"BeingInterested", u"GainingKnowledge",
	                                                         u"StudyingSubject", u"TeachingSubject"}))}})},
	         u"History");
}

// «Молоко закончилось», «у нас кончился хлеб».
static void addEnds(CLanguage& russian)
{
	AddSense(russian, u"What ran out", // «молоко закончилось»
	         {CheckSemanticClass(u"Ending"), CheckNot(HasRole(u"Nearness")),
	          HasRole(u"Agent", IsAny({u"Food", u"Drink", u"Money", u"Material", u"Liquid"}))},
	         u"GettingUsedUp");
	AddAnalysisRule(russian, u"What somebody ran out of", // «у нас кончился хлеб»
	                Production({CheckSemanticClass(u"Ending"), CheckChild("owner", Russian::IsWithSomebody()),
	                            CheckChild("thing", {CheckSlot(u"Agent"), CheckSemanticClass(u"Thing")})},
	                           {SetSemanticClass(u"RunningOutOf"), ModifyVariable("owner", SetSlot(u"Agent")),
	                            ModifyVariable("thing", SetSlot(u"Object"))}));
}

void Russian::AddMeaningOfGovernedNouns(CLanguage& russian)
{
	addPurposes(russian);
	addPlacesOfDeeds(russian);
	addPeopleAround(russian);
	addDeedsByWhatTheyAreDoneTo(russian);
	addEnds(russian);
}
