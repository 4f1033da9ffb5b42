/*
 * Decides when an imperfective verb tells of something under way rather than of a habit, and marks
 * it as Ongoing. The present needs a reason to think so, such as the verb itself, a word like
 * «сейчас» or an action one can watch, and then must escape several vetoes. Separate rules deal
 * with things that go on by themselves and with «раньше». In the past, the verb must meet another
 * event, or a posture must have its place. The two static functions serve both present and past.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Она идёт домой», «мы ждём автобус»: these verbs tell what goes on right now, as "is going" does. Who goes often
// «ходит».
static CCondition tellsCourseAnyway()
{
	// These verbs need no object, place or word for time as evidence, but the rules that use them
	// still apply their vetoes.
	return IsAny({u"идти/Going",     u"ехать/Going",        u"бежать/Running",
	              u"лететь/Flying",  u"плыть/Swimming",     u"ползти/Crawling",
	              u"нести/Carrying", u"вести/LeadingThere", u"везти/Transporting",
	              u"Waiting",        u"искать/Searching",   u"идти/Precipitating",
	              u"Crying",         u"Knocking",           u"Ringing",
	              u"ExpectingBaby",  u"Building",           u"Becoming",
	              u"TellingLies",    u"GoingDead",          u"Mastering",
	              u"TrainingAs"});
}

// «Папа моет машину», «дети спят в комнате»: one may watch it. But «он хорошо читает», «читает книги», «кошки спят».
static CCondition canBeWatched(bool isToldOfEvent = false)
{
	// No object at all passes too. «Читает книги» fails, being a plural noun with nothing to
	// single it out, and so does «читает две книги»; «читает твои книги» passes through its
	// possessor. «Такие книги» are no particular books, so that reference doesn't help.
	const CCondition hasOneObject = CheckNot(HasRole(
		u"Object",
		{CheckSemanteme(u"Plural"), CheckGrammeme(u"Noun"),
	     CheckOr({HasRole(u"Quantity"), CheckNot(ShowsOnly(u"Singular"))}), // but «жарю картошку»
	     CheckNot(CheckOr({HasRole(u"Possessor"), HasRole(u"Reference", CheckNot(CheckSemanticClass(u"Such")))}))}));
	const CCondition isPastime = {IsAny({u"Reading", u"Writing", u"Looking", u"Watching", u"Listening", u"MakingThings",
	                                     u"MakingWhole", u"Cooking", u"Selling", u"Buying", u"Talking", u"Discussing",
	                                     u"HandlingThings", u"BreakingThings", u"Cultivation"}),
	                              hasOneObject};
	const CCondition isCare =
		IsAny({u"DailyCare", u"DoingDishes", u"Sleeping", u"Napping", u"Resting", u"Laughing", u"Joking", u"Smiling",
	           u"HavingBreakfast", u"HavingLunch", u"Strolling", u"Barking", u"Shouting", u"Screaming", u"Arguing",
	           u"ArguingAbout", u"Fighting", u"Trying"});
	const CCondition isPosture =
		CheckOr({IsAny({u"Sitting", u"Standing", u"Lying"}), // «что ты делаешь?»
	             {IsAny({u"Doing", u"Calling"}), HasRole(u"Object", IsAny({u"What", u"Who"}))}});
	// «Он не ест мясо» and «ты пьёшь кофе?» are mostly about habits, so negation and questions are
	// ruled out for meals alone. A quantity is refused even where a possessor would satisfy
	// hasOneObject.
	const CCondition isMeal = {IsAny({u"Eating", u"Drinking"}), hasOneObject, CheckNot(CheckGrammeme(u"Negated")),
	                           CheckNot(CheckSemanteme(u"Question")),
	                           CheckNot(HasRole(u"Object", HasRole(u"Quantity")))};
	const CCondition areAnybody = HasRole(u"Agent", {CheckSemanteme(u"Plural"), CheckGrammeme(u"Noun")});
	// A plural noun as agent may mean the whole kind, as in «кошки спят», so it needs an object, a
	// place or a question. «Папа спит» and «они спят» pass at once.
	const CCondition isParticular = CheckOr(
		{CheckNot(areAnybody), HasRole(u"Object"), CheckChild(NoVariable, TellsPlace()), CheckSemanteme(u"Question")});
	// Words for manner, amount or returning times turn the sentence into one about skill or habit:
	// «он много читает».
	const CCondition isWayOrSkill = CheckChild(NoVariable, IsAny({u"HowDone", u"MuchOfIt", u"LittleOfIt", u"TooMuch",
	                                                              u"MoreSo", u"LessSo", u"TimeThatReturns"}));
	// An agent is required in either use. For the past, isToldOfEvent drops isParticular, because
	// the other event already fixes the occasion: «кошки спали, когда он пришёл».
	return {HasRole(u"Agent"), CheckOr({isPastime, isCare, isPosture, isMeal}),
	        CheckNot(HasRole(u"Time", CheckSemanticClass(u"ClockHour"))), // «мы обедаем в час»
	        isToldOfEvent ? CCondition() : isParticular, CheckNot(isWayOrSkill)};
}

void Russian::AddMeaningOfCourse(CLanguage& russian)
{
	const CCondition isGame = {CheckSemanticClass(u"Playing"), CheckNot(HasRole(u"Object"))}; // but «играет в футбол»
	const CCondition isNow = {
		IsAny({u"Action", u"KeepingOn", u"Communication", u"Sleeping"}),
		CheckNot(CheckSemanticClass(u"Understanding")),                           // «теперь я понимаю»
		CheckChild(NoVariable, IsAny({u"Now", u"Still", u"Already", u"Again"}))}; // «дети ещё спят»
	const CCondition happens = {IsAny({u"Happening", u"GettingStarted"}), // «что происходит?», «начинается дождь»
	                            HasRole(u"Agent", IsAny({u"What", u"Precipitation"}))};
	// «Каждый» counts both as the child itself and as the reference of a time, as in «каждую
	// субботу».
	const CCondition isUsual = CheckChild(
		NoVariable,
		CheckOr({IsAny({u"HowOften", u"HowOftenAsked", u"Never", u"All the time", u"Every", u"On the weekend"}),
	             HasRole(u"Reference", CheckSemanticClass(u"Every"))}));
	// A thing as agent usually suggests a timetable or a property, so it needs a ringing or dying
	// verb, or isNow. Precipitation is exempt, for «идёт дождь».
	const CCondition isOfBeings = CheckOr(
		{IsAny({u"Ringing", u"GoingDead"}), isNow,
	     CheckNot(HasRole(u"Agent", {CheckSemanticClass(u"Thing"),
	                                 CheckNot(CheckSemanticClass(u"Precipitation"))}))}); // «автобус идёт в центр»
	// «Когда он читает», «если она спит, он читает», «важно, чтобы он читал».
	const CCondition isPlanOrHabit = CheckOr({CheckSlot(u"Condition"),
	                                          CheckSlot(u"EvenOnCondition"),
	                                          CheckSlot(u"OnEvent"),
	                                          HasRole(u"Condition"),
	                                          HasRole(u"OnEvent"),
	                                          CheckGrammeme(u"AfterSoThat"),
	                                          CheckSemanteme(u"OfNobody"),
	                                          {CheckSemanticClass(u"Becoming"), // «зимой рано темнеет»
	                                           HasRole(u"Time", CheckNot(IsAny({u"Now", u"Already"})))}});
	// One reason is enough here; the vetoes are kept apart so that the rule can apply them to
	// every reason alike.
	const CCondition goesOn = CheckOr({tellsCourseAnyway(), isGame, isNow, happens, canBeWatched()});
	// «Живёт и работает в Москве»: what somebody does besides is told alike.
	// But «папа в гараже, моет машину».
	const CCondition isUsualToo = {CheckNot(goesOn), CheckNot(CheckSemanticClass(u"Existence"))};
	const CCondition isOther = {isUsualToo, HasRole(u"Agent", CheckCommonChildController(NoVariable))};
	// Looks both ways, since this verb may be the head of the coordination or a later conjunct. In
	// both cases the agent has to be shared, so a habit of somebody else doesn't count.
	const CCondition isBesideOther = CheckOr(
		{CheckConjunct(NoVariable, isOther),
	     {HasRole(u"Agent", CheckCommonChildController(NoVariable)), CheckConjunctionHead(NoVariable, isUsualToo)}});
	// One veto outweighs any reason: «мы каждый день ждём автобус» passes goesOn through its verb,
	// but isUsual stops it.
	AddAnalysisRule(russian, u"Course",
	                Production({CheckSemanteme(u"Present"), goesOn, isOfBeings, CheckNot(isUsual),
	                            CheckNot(isPlanOrHabit), CheckNot(isBesideOther)},
	                           SetSemanteme(u"Ongoing")));
	// A kettle is a thing and would fail isOfBeings, so these verbs have a rule without that
	// check.
	AddAnalysisRule(russian, u"What goes on by itself", // «чайник кипит»
	                Production({CheckSemanteme(u"Present"), IsAny({u"Boiling", u"Blowing", u"RisingInPrice"}),
	                            HasRole(u"Agent"), CheckNot(isUsual), CheckNot(isPlanOrHabit)},
	                           SetSemanteme(u"Ongoing")));
	// «Раньше он работал в банке»: he doesn't any more.
	AddAnalysisRule(
		russian, u"What somebody used to do",
		Production({CheckSemanteme(u"Past"), CheckGrammeme(u"Imperfective"), CheckNot(CheckSemanteme(u"Negative")),
	                CheckNot(CheckChild(NoVariable, IsAny({u"Never", u"Ever"}))),
	                CheckChild(NoVariable, {CheckSlot(u"Time"), CheckSemanticClass(u"EarlierOn")})},
	               SetSemanteme(u"Ongoing")));
	// «Упал, когда играл в футбол», «когда мы вышли, шёл дождь», «он сидел в углу».
	const CCondition wentOn = {CheckSemanteme(u"Past"), CheckGrammeme(u"Imperfective"), CheckNot(isUsual)};
	// The verb may stand on either side of the event. In «упал, когда играл» it is in the clause
	// below a perfective verb; in «когда мы вышли, шёл дождь» it has the perfective clause below
	// itself. Simultaneity needs no perfective.
	const CCondition meetsEvent = CheckOr({{CheckSlot(u"Reason"), IsBelow(CheckGrammeme(u"Perfective"))},
	                                       HasRole(u"OnEvent", CheckGrammeme(u"Perfective")),
	                                       {CheckSlot(u"OnEvent"), IsBelow(CheckGrammeme(u"Perfective"))},
	                                       CheckSlot(u"Simultaneity"),
	                                       HasRole(u"Simultaneity", CheckGrammeme(u"Predicate"))});
	// With a place, a posture is enough without any event; without one it gets no reading from
	// this condition.
	const CCondition isPosture = {IsAny({u"Sitting", u"Standing", u"Lying"}), CheckChild(NoVariable, TellsPlace())};
	// isPlanOrHabit must stay out of this rule: it refuses the slot OnEvent, which «играл» fills
	// in «упал, когда играл». The last choice lets an imperfective conjunct follow a posture that
	// has its place, as in «сидел в углу и писал», whatever its own verb is.
	AddAnalysisRule(
		russian, u"Course in the past",
		Production({wentOn, isOfBeings,
	                CheckOr({{CheckOr({tellsCourseAnyway(),
	                                   IsAny({u"Playing", u"SkiingOnSnow", u"SkatingOnIce", u"Riding", u"Swimming"}),
	                                   canBeWatched(true)}),
	                          meetsEvent},
	                         isPosture,
	                         CheckConjunctionHead(NoVariable,
	                                              {CheckGrammeme(u"Imperfective"), isPosture})})}, // «сидел и писал»
	               SetSemanteme(u"Ongoing")));
}
