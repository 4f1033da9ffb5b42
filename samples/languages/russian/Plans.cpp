/*
 * Reads present and future forms that tell of plans, duties and things to come, and marks in the
 * meaning what Russian leaves to the listener. Each helper adds rules for one kind of sentence.
 * They change the tree in place: a time gets a narrower class, a clause another slot, an unnamed
 * agent a person, and a rule may rely on what an earlier helper has changed.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// What is yet to come: what somebody plans or has to do, and what nobody knows yet.

// «Что делаешь вечером?», «вечером я иду в кино»: that is this evening, while «вечером я читаю» tells of every one.
static void addThisEvening(CLanguage& russian)
{
	// Whoever asks the listener «что делаешь вечером?» means one evening, whatever the verb is.
	const CCondition isOfListener = {CheckSemanteme(u"Question"),
	                                 CheckChild(NoVariable, {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}),
	                                                         CheckSemanticClass(u"Listener")})};
	// These verbs tell of one way at one time, so the evening is a certain one even without a
	// question.
	const CCondition isOnWay = IsAny({u"идти/Going", u"ехать/Going", u"лететь/Flying"});
	AddAnalysisRule(
		russian, u"This evening",
		Production({CheckSemanteme(u"Present"), CheckOr({isOfListener, isOnWay}), CheckNot(CheckSlot(u"Condition")),
	                CheckChild("evening", {CheckSlot(u"Time"), CheckSemanticClass(u"In the evening")})},
	               ModifyVariable("evening", SetSemanticClass(u"Tonight"))));
}

// «Завтра я не работаю», «в субботу мы встречаемся с друзьями», «когда ты уезжаешь?», «я ухожу».
static void addSettledPlans(CLanguage& russian)
{
	// The perfective has no present, and a thing without a will plans nothing; hence both checks.
	const CCondition isDeed = {IsAny({u"Action", u"KeepingOn", u"Communication", u"MeetingUp"}),
	                           CheckGrammeme(u"Imperfective"), HasRole(u"Agent", IsSomebody())};
	// Tonight is here for the evenings that addThisEvening has narrowed; a plain «вечером» is not
	// enough.
	const CCondition isAhead = IsAny({u"Tomorrow", u"The day after tomorrow", u"Tomorrow morning", u"Tomorrow evening",
	                                  u"Tonight", u"OnSomeWeekday", u"Next week", u"Next month", u"Next year"});
	// With these verbs the present alone may tell of a plan, so they need no day that lies ahead.
	const CCondition isDeparture =
		IsAny({u"Leaving", u"LeavingBuilding", u"GoingOut", u"Arriving", u"FlyingOut", u"GoingBack"});
	// «Я никогда не ухожу» tells of a habit, even though the verb is one of leaving.
	const CCondition isUsual = CheckChild(NoVariable, IsAny({u"HowOften", u"HowOftenAsked", u"Never"}));
	// «Я ухожу» and «я уже ухожу» mean now. Any other manner or a time makes that doubtful, and
	// then this doesn't hold.
	const CCondition isOnPoint = {HasRole(u"Agent", CheckSemanticClass(u"Speaker")), CheckNot(HasRole(u"Time")),
	                              CheckNot(HasRole(u"Manner", CheckNot(CheckSemanticClass(u"Already"))))};
	// There are three ways to be settled: a time ahead, a weekend with a verb of going, or a
	// departure that is at hand or asked about. «В выходные» alone could be each weekend, so other
	// verbs don't count with it. Conditions and clauses of time are kept out, since their present
	// may be a general one.
	AddAnalysisRule(
		russian, u"What is settled",
		Production(
			{CheckSemanteme(u"Present"), isDeed,
	         CheckOr({HasRole(u"Time", isAhead), // «едем на дачу в выходные»
	                  {IsAny({u"идти/Going", u"ехать/Going"}), HasRole(u"Time", CheckSemanticClass(u"On the weekend"))},
	                  {isDeparture, CheckOr({isOnPoint, HasRole(u"Time", CheckSemanticClass(u"When")),
	                                         HasRole(u"Manner", CheckSemanticClass(u"StayingAwayLong"))})}}),
	         CheckNot(isUsual),
	         CheckNot(CheckOr({CheckSlot(u"Condition"), CheckSlot(u"OnEvent"), HasRole(u"OnEvent")}))},
			SetSemanteme(u"Ongoing")));
}

// «Не знаю, когда вернусь» asks for the time, «позвони, как освободишься» tells it.
static void addClausesOfTime(CLanguage& russian)
{
	// Only a clause behind the verb can be what is asked; one in front more likely tells when.
	const CCondition isClause = {CheckSlot(u"OnEvent"), CheckGrammeme(u"#RightChild")};
	// The clause must not take a place that is filled, so there may be no content yet. An object
	// also speaks against it, except with Inquiring, where it can be the person asked: «спроси
	// его, когда он вернётся». As «когда» was read as a conjunction, the question gets a When of
	// its own.
	AddAnalysisRule(
		russian, u"When it will be",
		Production({IsAny({u"Knowing", u"Inquiring", u"Deciding"}), CheckNot(HasRole(u"Content")),
	                CheckOr({CheckSemanticClass(u"Inquiring"), CheckNot(HasRole(u"Object"))}),
	                CheckChild("clause", isClause)},
	               ModifyVariable("clause", {SetSlot(u"Content"), SetSemanteme(u"Question"),
	                                         NewChild(SetSemanticClass(u"когда/When"), SetSlot(u"Time"))})));
	AddAnalysisRule(russian, u"As soon as it is so", // «позвони, как освободишься»
	                Production({CheckSlot(u"InManner"), CheckSemanteme(u"Future"), CheckGrammeme(u"Perfective")},
	                           SetSlot(u"UponEvent")));
	// Here «как» was read as a question about the manner. The list of verbs is short because with
	// others it may really ask how something will be done.
	const CCondition isArrival = {CheckSlot(u"Content"),
	                              CheckSemanteme(u"Future"),
	                              CheckGrammeme(u"Perfective"),
	                              IsAny({u"GettingThere", u"Arriving", u"Coming", u"BecomingFree", u"GoingBack"}),
	                              HasRole(u"Agent", CheckSemanticClass(u"Listener")),
	                              CheckChild("how", {CheckSlot(u"Manner"), CheckSemanticClass(u"How")})};
	// "how" has to go, or the clause of time would still ask for a manner.
	AddAnalysisRule(russian, u"To write as soon as one arrives", // «напиши, как доберёшься»
	                Production({CheckSemanteme(u"Command"), CheckChild("arrival", isArrival)},
	                           {DeleteVariable("how"),
	                            ModifyVariable("arrival", {SetSlot(u"UponEvent"), Default({u"Intention"})})}));
}

// «Надо купить хлеб»: nobody says who has to, and so it is who speaks and those with him.
static void addDuties(CLanguage& russian)
{
	const CAction we = {SetSemanticClass(u"мы/Speaker"), Default({u"Number"}), SetSemanteme(u"Plural")};
	// An agent that is named never fits, only one that was filled in by default.
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")};
	// The deed has its own double of the agent, and both become «мы», or the one who must and the
	// one who does would differ. Questions, negations and purposes are left as they are, for there
	// the duty may be anybody's.
	AddAnalysisRule(
		russian, u"Who has to do it, if nobody says",
		Production({IsAny({u"Needing", u"Duty", u"HighTime"}), CheckSemanteme(u"Present"), CheckGrammeme(u"Befalling"),
	                CheckNot(CheckGrammeme(u"Negated")), CheckNot(CheckSemanteme(u"Question")),
	                CheckNot(HasRole(u"ForPurpose")),
	                CheckNot(CheckSemanticClass(u"Advisability")), // «фильм стоит посмотреть»
	                CheckNot(IsBelow(CheckGrammeme(u"Verb"))), CheckChild("who", isUnderstood),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", CheckController("who"))})},
	               {ModifyVariable("who", we), ModifyVariable("again", we)}));
}

// «Буду через час», «они скоро будут»: there.
static void addComingSoon(CLanguage& russian)
{
	// «Он скоро будет врачом» has an identity and «он скоро будет дома» a place, so neither gets a
	// "there". «Буду через час» has only a time from now, and the place is added.
	AddAnalysisRule(russian, u"Who will be there",
	                Production({CheckSemanticClass(u"быть/Existence"), CheckSemanteme(u"Future"),
	                            HasRole(u"Agent", CheckOr({IsSomebody(), CheckSemanticClass(u"Vehicle")})),
	                            CheckNot(HasRole(u"Identity")), CheckNot(CheckChild(NoVariable, TellsPlace())),
	                            CheckChild(NoVariable, CheckOr({CheckSlot(u"FromNow"), CheckSemanticClass(u"Soon")}))},
	                           NewChild(SetSemanticClass(u"There"), SetSlot(u"Inside"))));
}

void Russian::AddMeaningOfPlans(CLanguage& russian)
{
	// This goes first: in «вечером я иду в кино» it turns the evening into Tonight, and
	// addSettledPlans then finds a time ahead and marks the going as Ongoing.
	addThisEvening(russian);
	addSettledPlans(russian);
	addClausesOfTime(russian);
	addDuties(russian);
	addComingSoon(russian);
}
