/*
 * Fills the English language object with two sets of rules about time, one for analysis and one
 * for wording. Analysis takes English forms such as "turned five" or "it is six o'clock" and
 * rebuilds the tree under slots and semantic classes that no longer depend on how English puts it.
 * Wording goes the other way and turns such trees back into English prepositions, verb forms and
 * idioms. Ages, birthdays and clock hours have a rule on both sides, so a change to the tree built
 * by one needs the same change in the other.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "It is six o'clock" tells how late it is now.
void English::AddMeaningOfTimes(CLanguage& english)
{
	// "It got cold in the evening": the same as beside any other verb.
	for (const auto& [part, adverb] :
	     {std::pair(u"Morning", u"In the morning"), std::pair(u"Evening", u"In the evening"),
	      std::pair(u"Afternoon", u"In the afternoon")})
		AddAnalysisRule(english, std::u16string(adverb) + u" as a noun",
		                Production({CheckSlot(u"Time"), CheckSemanticClass(part), CheckSemanteme(u"Definite"),
		                            CheckSemanteme(u"Singular"), CheckNot(CheckChild(NoVariable))},
		                           {SetSemanticClass(adverb), Default({u"Definiteness", u"Number"})}));
	// "I was busy that evening": not on and on.
	const CCondition isOneOfMany = HasRole(u"Reference", IsAny({u"PointingAway", u"SameOne"}));
	// "That evening" comes without a preposition and so sits under Throughout like a duration; a
	// Reference that picks one out of many moves it to Time.
	AddAnalysisRule(
		english, u"That day",
		Production({CheckSlot(u"Throughout"), CheckGrammeme(u"NoPreposition"), isOneOfMany}, SetSlot(u"Time")));
	// The phrase stays under Time, and the roughness goes into a child of its own under Focus.
	AddAnalysisRule(english, u"Around some hour", // "came around six"
	                Production({CheckSlot(u"Time"), CheckGrammeme(u"Around")},
	                           NewChild(SetSemanticClass(u"RoughlySoMuch"), SetSlot(u"Focus"))));
	// "Hasn't slept for days": «несколько дней», but «много лет».
	const CCondition isUncounted = {CheckSlot(u"Throughout"), CheckSemanticClass(u"Period"), ShowsOnly(u"Plural"),
	                                ShowsOnly(u"Undetermined"), CheckNot(HasRole(u"Quantity"))};
	const auto countAs = [](std::u16string_view number) {
		return NewChild(SetSemanticClass(number), SetSlot(u"Quantity"));
	};
	// The order decides: years are tried first and become many, and the empty condition then takes
	// every other period as several. "For two days" has a Quantity already and is left alone.
	AddAnalysisRule(
		english, u"For days",
		Provided(isUncounted, FirstOf({Production(CheckSemanticClass(u"CalendarYear"), countAs(u"many/Many")),
	                                   Production({}, countAs(u"several/Several"))})));
	// "Has slept since Monday", "has lived there for two years": and still does.
	// "How long have you been waiting?"
	const CCondition isContinuous = CheckGrammeme(u"Present"); // of the participle
	// Holds for statements too, not just for the question: "for a long time" and "all my life"
	// stand under Manner as well.
	const CCondition asksHowLong = HasRole(u"Manner", IsAny({u"HowLongAsked", u"For a long time", u"All my life"}));
	const CCondition lasts = CheckOr({HasRole(u"Throughout"), asksHowLong});
	// A starting point such as "since Monday" is enough by itself, but an event as the start needs
	// a state. A mere duration needs a state, a quality or a present participle: "has been reading
	// for an hour" still goes on, while "has read for an hour" need not. The closing CheckNot
	// rules a verb out only if both of its tests hold.
	const CCondition goesOn = {CheckOr({HasRole(u"Since"),
	                                    HasRole(u"Time", IsAny({u"Since morning", u"Since yesterday"})),
	                                    {HasRole(u"SinceEvent"), CheckSemanticClass(u"State")},
	                                    {lasts, CheckOr({IsAny({u"State", u"Quality"}), isContinuous})}}),
	                           CheckNot({CheckGrammeme(u"Negated"), CheckGrammemeComplement(u"Affirmative")})};
	// The perfect with "has" or "have" becomes a plain present: the tense found before is reset
	// first, then Present is set. "Had lived" has no present auxiliary and keeps its tense.
	AddAnalysisRule(english, u"What still goes on",
	                Production({CheckGrammeme(u"WithHave"), CheckGrammeme(u"PresentAuxiliary"),
	                            CheckGrammeme(u"Predicate"), goesOn},
	                           {Default({u"Tense"}), SetSemanteme(u"Present")}));
	// The habit is told by an added Formerly under Time, so a verb that already has a Time is left
	// as it is.
	AddAnalysisRule(english, u"What somebody used to do", // «раньше он курил»
	                Production({CheckGrammeme(u"WithUsedTo"), CheckNot(HasRole(u"Time"))},
	                           NewChild(SetSemanticClass(u"Formerly"), SetSlot(u"Time"))));
	// "Read it in an hour", but "came in an hour".
	AddAnalysisRule(
		english, u"Done in a time",
		GiveRole({CheckSemanteme(u"Past"), CheckNot(CheckSemanticClass(u"Movement"))}, {}, u"FromNow", u"WithinTime"));
	// "I am ten years old" tells an age and no quality.
	AddAnalysisRule(
		english, u"How old somebody is",
		Production({CheckSemanticClass(u"Old"), CheckNot(CheckSemanteme(u"Comparative")),
	                CheckChild("who", CheckSlot(u"Bearer")), CheckChild("years", CheckSlot(u"Measurement"))},
	               {SetSemanticClass(u"BeingYearsOld"), ModifyVariable("who", SetSlot(u"Agent")),
	                ModifyVariable("years", SetSlot(u"Object"))}));
	// Works on the variable "who", so a rule that uses this action must bind it in its condition.
	const CAction asYears = {SetSemanticClass(u"BeingYearsOld"), ModifyVariable("who", SetSlot(u"Agent"))};
	// "How old is he?" becomes a question about a number: "how" is dropped, and a plural
	// CalendarYear under Object asks how many. The tree then has the same shape as that of "he is
	// ten years old".
	AddAnalysisRule(english, u"How many years old somebody is",
	                Production({CheckSemanticClass(u"Old"), CheckChild("who", CheckSlot(u"Bearer")),
	                            CheckChild("how", CheckSemanticClass(u"HowVeryAsked"))},
	                           {asYears, DeleteVariable("how"),
	                            NewChild(SetSemanticClass(u"CalendarYear"),
	                                     {SetSlot(u"Object"), SetSemanteme(u"Plural"), AskHowMany()})}));
	// "He is ten".
	const CCondition isHeOrShe = {CheckGrammeme(u"Personal"), CheckNot(ShowsOnly(u"Neuter"))};
	// A pronoun that can only be neuter doesn't count as somebody, which keeps "it is ten" from
	// telling an age.
	const CCondition isSomebody = {CheckSlot(u"Agent"),
	                               CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(), isHeOrShe})};
	// The numeral moves from Identity to Quantity below a new CalendarYear, so "he is ten" ends up
	// as he, BeingYearsOld, and years with ten below them.
	AddAnalysisRule(english, u"How many years somebody has",
	                Production({CheckSemanticClass(u"Existence"), CheckChild("who", isSomebody),
	                            CheckChild("number", {CheckSlot(u"Identity"), CheckGrammeme(u"Numeral")})},
	                           {asYears, NewChild(SetSemanticClass(u"CalendarYear"),
	                                              {SetSlot(u"Object"), SetSemanteme(u"Plural"),
	                                               AttachChild("number", SetSlot(u"Quantity"))})}));
	// The verb keeps its class here; just the bare number is wrapped, so that "turned five" has
	// five years as its Object.
	AddAnalysisRule(
		english, u"What age somebody reaches", // "turned five"
		Production({CheckSemanticClass(u"TurningYearsOld"), CheckChild("number", CheckSlot(u"Identity"))},
	               NewChild(SetSemanticClass(u"CalendarYear"), {SetSlot(u"Object"), SetSemanteme(u"Plural"),
	                                                            AttachChild("number", SetSlot(u"Quantity"))})));
	// The empty "it" goes, the hour takes its place as Agent, and "now" is added under Time: "it
	// is six o'clock" is stored as six o'clock being now.
	AddAnalysisRule(english, u"How late it is",
	                Production({CheckSemanticClass(u"Existence"),
	                            CheckChild("it", {CheckSlot(u"Agent"), CheckGrammeme(u"Personal")}),
	                            CheckChild("hour", {CheckSlot(u"Identity"), CheckSemanticClass(u"ClockHour")})},
	                           {DeleteVariable("it"), NewChild(SetSemanticClass(u"now/Now"), SetSlot(u"Time")),
	                            ModifyVariable("hour", SetSlot(u"Agent"))}));
}

// "Slept for an hour", "came an hour ago", "since Monday", but "from Monday to Friday".
void English::AddWordingOfTimes(CLanguage& english)
{
	const CCondition recurs = HasRole(u"Reference", CheckSemanticClass(u"Every"));
	// Throughout is worded with "for" in the list below, which fits "for an hour" but not "every
	// summer".
	AddWordingRule(english, u"Every summer",
	               Production({CheckSlot(u"Throughout"), recurs}, SetGrammeme(u"NoPreposition")));
	// Since and Until keep two forms each, because the choice depends on whether the other end is
	// named too; the last rules of this function settle it. Throughout and ForTime both come out
	// as "for", FromNow and WithinTime both as "in".
	AddTimeWording(english, {{u"Throughout", SetGrammeme(u"For")},
	                         {u"Ago", SetGrammeme(u"Ago")},
	                         {u"FromNow", SetGrammeme(u"In")},
	                         {u"ForTime", SetGrammeme(u"For")},
	                         {u"WithinTime", SetGrammeme(u"In")},
	                         {u"NotLater", SetGrammeme(u"By")},
	                         {u"Since", SetGrammarCategory({u"Since", u"From"})},
	                         {u"Until", SetGrammarCategory({u"Until", u"To"})}});
	// «Уже десять часов», «сейчас лето», but «завтра лето».
	const CCondition isPartOfTime = {
		IsAny({u"PartOfDay", u"Springtime", u"Summer", u"Autumn", u"Winter", u"New Year", u"Christmas"}),
		CheckNot(HasRole(u"Quality")),
		IsBelow(CheckNot(HasRole(u"Time", IsAny({u"Today", u"Tomorrow", u"Yesterday"}))))};
	// Gives English the "it" it needs: the hour moves from Agent to Identity, and a new sexless
	// "it" becomes Agent. A place, a quality such as "cold winter", or "tomorrow" beside it keeps
	// the rule out. The test for a missing Identity also stops it from matching its own result.
	AddWordingRule(
		english, u"How late it is",
		Production(
			{CheckSemanticClass(u"Existence"), CheckNot(CheckChild(NoVariable, TellsPlace())),
	         CheckNot(HasRole(u"Identity")),
	         CheckChild("hour", {CheckSlot(u"Agent"), CheckOr({CheckSemanticClass(u"ClockHour"), isPartOfTime})})},
			{ModifyVariable("hour", SetSlot(u"Identity")),
	         NewChild(SetSemanticClass(u"it/Mentioned"), {SetSlot(u"Agent"), SetSemanteme(u"Neither")})}));
	// Looks for the hour under Identity, where the rule above puts it, and drops "now", since "it
	// is six o'clock" says as much.
	AddWordingRule(english, u"How late it is now",
	               Production({CheckSemanticClass(u"Existence"),
	                           HasRole(u"Identity", IsAny({u"ClockHour", u"PartOfDay", u"Season"})),
	                           CheckChild("now", {CheckSlot(u"Time"), CheckSemanticClass(u"Now")})},
	                          DeleteVariable("now")));
	// Undoes what analysis does with "ten years old": Agent goes back to Bearer, and the years
	// from Object to Measurement.
	AddWordingRule(english, u"How old somebody is",
	               Production({CheckSemanticClass(u"BeingYearsOld"), CheckChild("who", CheckSlot(u"Agent")),
	                           CheckChild("years", CheckSlot(u"Object"))},
	                          {SetSemanticClass(u"old/Old"), ModifyVariable("who", SetSlot(u"Bearer")),
	                           ModifyVariable("years", SetSlot(u"Measurement"))}));
	// As a Measurement the time is no longer under ForTime, which would call for a preposition:
	// "two hours late". With an Object the verb stays, and its time is left to the rule for "by"
	// further down.
	AddWordingRule(english, u"How late somebody is", // «опоздал на два часа»
	               Production({CheckSemanticClass(u"BeingLate"), CheckNot(HasRole(u"Object")),
	                           CheckChild("who", CheckSlot(u"Agent")), CheckChild("time", CheckSlot(u"ForTime"))},
	                          {SetSemanticClass(u"late/Lateness"), ModifyVariable("who", SetSlot(u"Bearer")),
	                           ModifyVariable("time", SetSlot(u"Measurement"))}));
	AddWordingRule(english, u"First do so", // but "at first he slept"
	               Production({CheckSemanticClass(u"At first"),
	                           IsBelow({CheckGrammeme(u"Verb"), CheckNot(CheckSemanteme(u"Past"))})},
	                          SetSemanticClass(u"first/At first")));
	// Builds one choice for the rule below, which has to bind "time" before any of these choices
	// runs.
	const auto inFreeTime = [&](std::u16string_view whose, const CCondition& who) {
		return Production(
			HasRole(u"Agent", who),
			ModifyVariable("time", SetSemanticClass(u"in " + std::u16string(whose) + u" free time/In my free time")));
	};
	// The first match wins, so narrow conditions come before wide ones. "We" is a Speaker and
	// Plural and must meet "our" before "my"; other plurals must meet "their" before sex is asked
	// about. "His" takes whatever Agent is left, and a clause without an Agent keeps the wording
	// it has.
	AddWordingRule(english, u"In somebody's free time",
	               Provided(CheckChild("time", CheckSemanticClass(u"In my free time")),
	                        FirstOf({inFreeTime(u"your", CheckSemanticClass(u"Listener")),
	                                 inFreeTime(u"our", {CheckSemanticClass(u"Speaker"), CheckSemanteme(u"Plural")}),
	                                 inFreeTime(u"my", CheckSemanticClass(u"Speaker")),
	                                 inFreeTime(u"their", CheckSemanteme(u"Plural")),
	                                 inFreeTime(u"her", English::IsFemale()), inFreeTime(u"his", {})})));
	// «Вышла замуж в двадцать лет».
	AddWordingRule(english, u"At some age",
	               Production({CheckSlot(u"Time"), CheckSemanticClass(u"CalendarYear"),
	                           CheckChild("years", CheckSlot(u"Quantity"))},
	                          ReplaceCurrentConstituent("years", SetSlotOfVariable(This))));
	// Binds "number" one level further down, below the years and not directly below the verb.
	const CCondition isAge = {CheckSlot(u"Object"), CheckSemanticClass(u"CalendarYear"),
	                          CheckChild("number", CheckSlot(u"Quantity"))};
	// The number has to be moved up to the verb before the years are deleted, or it would go with
	// them: "turned five years" becomes "turned five".
	AddWordingRule(english, u"What age somebody reaches",
	               Production({CheckSemanticClass(u"TurningYearsOld"), CheckChild("years", isAge)},
	                          {AttachChild("number", SetSlot(u"Identity")), DeleteVariable("years")}));
	// ForTime would otherwise be worded with "for": "missed the train by two minutes".
	AddWordingRule(
		english, u"Late by some hours",
		Production({CheckSlot(u"ForTime"), IsBelow(IsAny({u"BeingLate", u"MissingVehicle"}))}, SetGrammeme(u"By")));
	AddWordingRule(english, u"To tomorrow", // «перенесли урок на завтра»
	               Production({CheckSemanticClass(u"For tomorrow"), IsBelow(CheckSemanticClass(u"MovingEvent"))},
	                          SetSemanticClass(u"to tomorrow/For tomorrow")));
	// Both the slot and the preposition change. With "to" settled here, the last rule of this
	// function finds no "until" left to choose.
	AddWordingRule(english, u"To another day", // «перенесли встречу на среду»
	               Production({CheckSlot(u"ForTime"), IsBelow(CheckSemanticClass(u"MovingEvent"))},
	                          {SetSlot(u"Until"), SetGrammeme(u"To")}));
	// "Has lived here for a year", but "has been reading for an hour".
	const CCondition wholeNight = HasRole(u"Manner", IsAny({u"All night", u"All morning"}));
	// Asks for a present meaning together with a start or a span. "Every summer" is a habit and no
	// span, and a named end means that it doesn't go on.
	const CCondition hasLasted = {CheckSemanteme(u"Present"),
	                              CheckOr({wholeNight, HasRole(u"Since"), HasRole(u"Throughout", CheckNot(recurs)),
	                                       HasRole(u"Time", IsAny({u"Since morning", u"Since yesterday"}))}),
	                              CheckNot(HasRole(u"Until"))};
	// Kept apart from the condition above because it counts for adjectives only; the rule for
	// verbs doesn't use it.
	const CCondition isLong = HasRole(u"Manner", CheckSemanticClass(u"For a long time")); // «он давно болен»
	AddWordingRule(english, u"What somebody still is", // "has been married for five years"
	               Production({CheckOr({hasLasted, {CheckSemanteme(u"Present"), isLong}}), CheckGrammeme(u"Adjective"),
	                           CheckGrammeme(u"WithHave"), HasRole(u"Bearer")},
	                          {SetGrammeme(u"WithHave"), SetGrammeme(u"PresentAuxiliary")}));
	// "The film lasts two hours" tells a length and must not turn into "has lasted".
	const CCondition isStillSo = {hasLasted, CheckNot(IsAny({u"Lasting", u"Last"})), CheckGrammeme(u"Verb"),
	                              CheckGrammeme(u"Active"), CheckGrammeme(u"WithHave")};
	// Decides between "has been reading" and "has lived". A whole night makes a deed of any verb
	// that isn't denied: "has been sleeping all night".
	const CCondition isDeed = {CheckNot(CheckSemanteme(u"Negative")),
	                           CheckOr({wholeNight, CheckSemanteme(u"Ongoing"), CheckSemanticClass(u"Action"),
	                                    CheckSemanticClass(u"Communication"), CheckSemanticClass(u"Reading"),
	                                    CheckSemanticClass(u"Writing"), CheckSemanticClass(u"Precipitating")})};
	// Leaves the tense of the participle open; each choice below adds its own.
	const CAction perfect = {SetGrammeme(u"WithHave"), SetGrammeme(u"PresentAuxiliary"), SetGrammeme(u"Participle")};
	// A deed takes the present participle, "has been reading"; the empty condition gives all other
	// verbs the past one, "has lived".
	AddWordingRule(english, u"What still goes on",
	               Provided(isStillSo, FirstOf({Production(isDeed, {perfect, SetGrammeme(u"Present")}),
	                                            Production({}, {perfect, SetGrammeme(u"Past")})})));
	// Links the next two rules: one marks the verb with this property, the other looks for it from
	// the times below.
	const std::u16string_view hasSpan = u"FromOneTimeToAnother";
	AddWordingRule(english, u"A span of time",
	               Production({HasRole(u"Since"), HasRole(u"Until")}, AddProperty(hasSpan)));
	// With both ends named, "since" and "until" give way to "from Monday to Friday".
	AddWordingRule(
		english, u"From one time to another",
		Provided(IsBelow(CheckProperty(hasSpan)), FirstOf({Production(CheckSlot(u"Since"), SetGrammeme(u"From")),
	                                                       Production(CheckSlot(u"Until"), SetGrammeme(u"To"))})));
	// Takes effect only where "since" or "until" is still possible. Once the rule above has
	// settled on "from" or "to", neither test holds, so this choice has to come after it.
	AddWordingRule(english, u"Since or until one time",
	               FirstOf({Production({CheckSlot(u"Since"), CheckGrammeme(u"Since")}, SetGrammeme(u"Since")),
	                        Production({CheckSlot(u"Until"), CheckGrammeme(u"Until")}, SetGrammeme(u"Until"))}));
}
