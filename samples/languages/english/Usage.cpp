/*
 * Adds wording rules to an English language object, for sentences that would sound odd if their
 * words were carried over one by one. A rule tests a node by its class, slot, grammemes, parent
 * and children, then renames it, moves it to another slot, or adds and removes children.
 * AddWordingOfUsage is the entry and calls the static helpers, each adding a group of rules;
 * nothing is reworded while they run. Rules work together only through what they leave on the
 * nodes: one may set a slot, class or property that another one tests, so a renamed class has to
 * be changed in both places.
 */
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "Speaks English", where others speak "in English".
static void addLanguagesSpoken(CLanguage& english)
{
	// The copy into a u16string is needed: the list holds plain literals, which can't be joined
	// with + to build the class names below.
	for (const std::u16string language :
	     {u"English", u"Russian", u"French", u"German", u"Spanish", u"Italian", u"Chinese", u"Japanese"}) {
		// The language takes the place of the object, so a verb that already has an Object or
		// Content is left alone: "said it in English" keeps its "in".
		const CCondition isSpoken = {IsAny({u"Saying", u"Talking"}), CheckNot(HasRole(u"Object")),
		                             CheckNot(HasRole(u"Content")),
		                             CheckChild("language", CheckSemanticClass(u"In " + language))};
		// For "English", a child of class "In English" becomes "EnglishLanguage" in the Object
		// slot, and the verb becomes "SpeakingLanguage": "speaks English".
		AddWordingRule(english, u"Speaking " + language,
		               Production(isSpoken, {SetSemanticClass(u"SpeakingLanguage"),
		                                     ModifyVariable("language", {SetSemanticClass(language + u"Language"),
		                                                                 SetSlot(u"Object")})}));
	}
}

// Holds for a clause that is the Content of a past verb, as in "he said that he had never seen the
// sea". A verb marked TellsOfNow doesn't count: addPerfect puts that mark on verbs worded with
// "has", and "has already said" leaves its clause in the present.
CCondition English::IsToldOfPast()
{
	return {CheckSlot(u"Content"),
	        IsBelow({CheckGrammeme(u"Verb"), CheckSemanteme(u"Past"), CheckNot(CheckProperty(TellsOfNow))})};
}

// "Has never seen the sea", "has already come", "hasn't come yet", "has lived there for a long time".
static void addPerfect(CLanguage& english)
{
	// Only the word before the slash changes. The class stays "Still", which isDone below looks
	// for in negative sentences.
	AddWordingRule(english, u"Not yet", // «ещё не пришёл»
	               Production({CheckSemanticClass(u"Still"), IsBelow(CheckSemanteme(u"Negative"))},
	                          SetSemanticClass(u"yet/Still")));
	// "For ten years" says enough without "already". With that child gone, hasWord(u"Already") no
	// longer holds for the verb either.
	AddWordingRule(english, u"For ten years already", // «живу здесь уже десять лет»
	               Production({HasRole(u"Throughout"), CheckChild("already", CheckSemanticClass(u"Already"))},
	                          DeleteVariable("already")));
	// Moves the word to the Manner slot as well, whatever slot it came in. The class "Just now"
	// remains, so isDone still finds it.
	AddWordingRule(english, u"Just now", // «только что ушёл»
	               Production({CheckSemanticClass(u"Just now"), IsBelow(CheckSemanteme(u"Past"))},
	                          {SetSemanticClass(u"just/Just now"), SetSlot(u"Manner")}));
	// Looks at the children of the node in any slot; the child isn't kept under a name, since no
	// action needs it.
	const auto hasWord = [](std::u16string_view word) { return CheckChild(NoVariable, CheckSemanticClass(word)); };
	// A stated moment rules out the perfect: "has already come", but "came two days ago". "Today",
	// "this week" and "earlier" are let through, because they don't fix a moment that is over.
	const CCondition isThen = CheckChild(
		NoVariable, CheckOr({CheckSlot(u"Ago"),
	                         CheckSlot(u"OnEvent"),
	                         CheckSlot(u"Later"),
	                         {CheckSlot(u"Time"), CheckNot(IsAny({u"Today", u"This week", u"EarlierOn"}))}}));
	// A past verb needs one of these signs to take the perfect, and the last line applies to all
	// of them: "has already come" passes, "already came yesterday" doesn't. "Ever" counts only in
	// questions. Seeing and hearing need no such word when the listener is asked and the question
	// doesn't ask for something: "have you seen it?"
	const CCondition isDone = {
		CheckSemanteme(u"Past"),
		CheckOr({hasWord(u"Never"),
	             hasWord(u"Already"),
	             hasWord(u"Just now"),
	             {CheckSemanteme(u"Question"), hasWord(u"Ever")},
	             {CheckSemanteme(u"Question"), IsAny({u"Seeing", u"Hearing"}), // "have you seen it?"
	              HasRole(u"Agent", CheckSemanticClass(u"Listener")), CheckNot(AsksForSomething())},
	             {CheckSemanteme(u"Negative"), hasWord(u"Still")}}),
		CheckNot(isThen)};
	AddWordingRule(
		english, u"So long", // not "so for a long time"
		Production({CheckSemanticClass(u"For a long time"), HasRole(u"Manner", CheckSemanticClass(u"SoMuch"))},
	               SetSemanticClass(u"long/For a long time")));
	// Spans that reach up to now. A beginning with an end is closed, so "since Monday" holds and
	// "from Monday to Friday" doesn't.
	const CCondition isLong = CheckOr({hasWord(u"For a long time"),
	                                   hasWord(u"Since morning"),
	                                   hasWord(u"Since yesterday"),
	                                   HasRole(u"SinceEvent"),
	                                   {HasRole(u"Since"), CheckNot(HasRole(u"Until"))}});
	// The present counts here too, since a state that goes on is told in the perfect: "lives there
	// for a long time" becomes "has lived there for a long time". In the past it must be negative:
	// "hasn't come for a long time". Asking how long does so only for the four listed classes.
	const CCondition isSince = CheckOr({{CheckSemanteme(u"Past"), CheckSemanteme(u"Negative"), isLong},
	                                    {CheckSemanteme(u"Present"), isLong},
	                                    {CheckSemanteme(u"Present"), hasWord(u"HowLongAsked"),
	                                     IsAny({u"Living", u"Knowing", u"Waiting", u"Schooling"})}});
	// "Has never been to London", but "was in London".
	AddWordingRule(english, u"Been somewhere",
	               Production({isDone, CheckSemanticClass(u"Existence"),
	                           CheckChild("city", {CheckSlot(u"Inside"), IsAny({u"Territory", u"City"})})},
	                          ModifyVariable("city", SetSlot(u"Aim"))));
	// Shared by "has" and "had". The tense of the auxiliary isn't part of it, so each rule must
	// add PresentAuxiliary or PastAuxiliary itself.
	const CAction perfect = {SetGrammeme(u"WithHave"), SetGrammeme(u"Participle"), SetGrammeme(u"Past")};
	// isThen counts OnEvent as a stated moment, so isDone fails for these sentences and the rule
	// below doesn't take them by that way. They need "had" with no verb of saying above.
	AddWordingRule(
		english, u"What had been done before something happened", // "had already left when we came"
		Production({CheckSemanteme(u"Past"), hasWord(u"Already"), HasRole(u"OnEvent", CheckSemanteme(u"Past")),
	                CheckGrammeme(u"Verb"), CheckGrammeme(u"WithHave"), CheckNot(CheckSemanteme(u"Ongoing"))},
	               {perfect, SetGrammeme(u"PastAuxiliary")}));
	const CCondition isToldOfPast = English::IsToldOfPast();
	// The order matters, as the second production has no condition and takes whatever the first
	// one leaves: "he said he had never seen it", otherwise "he has never seen it". The second
	// also marks the verb with TellsOfNow, which makes IsToldOfPast fail for a clause below it.
	// The mark helps only if it is there before that clause is tested.
	AddWordingRule(english, u"What has been so until now",
	               Provided({CheckOr({isDone, isSince}), CheckGrammeme(u"Verb"), CheckGrammeme(u"WithHave"),
	                         CheckNot(CheckSemanteme(u"Ongoing"))},
	                        FirstOf({Production(isToldOfPast, {perfect, SetGrammeme(u"PastAuxiliary")}),
	                                 Production({}, {perfect, SetGrammeme(u"PresentAuxiliary"),
	                                                 AddProperty(English::TellsOfNow)})})));
}

// "Got used to getting up", "tired of waiting", "dreams about flying", but "wants to fly".
static void addDeedsBehindPrepositions(CLanguage& english)
{
	// Each pair joins the class of the upper verb with the form its infinitive takes. Verbs that
	// aren't listed keep the infinitive. To add one, its class and an existing grammeme for the
	// preposition are enough.
	for (const auto& [verb, form] : {std::pair(u"GettingUsed", u"ToDoing"), std::pair(u"GettingTired", u"OfDoing"),
	                                 std::pair(u"Dreaming", u"AboutDoing"), std::pair(u"Pondering", u"AboutDoing")})
		AddWordingRule(
			english, u"Deed beside " + std::u16string(verb),
			Production({IsInfinitive(), CheckGrammeme(u"Verb"), IsBelow(CheckSemanticClass(verb))}, SetGrammeme(form)));
}

// «Вынула ключи из сумки»: she took them out of it. "Left the city", not "left from the city".
static void addWaysOut(CLanguage& english)
{
	// Joins the two rules below: one marks the verb, the other reads the mark on the verb above
	// the origin.
	const std::u16string_view leadsOut = u"LeadsOut";
	// The way out moves from the verb to the preposition: "take out" with an Origin becomes
	// "take", and the property remembers what the plain class no longer tells. Without an Origin
	// the verb keeps its class, as no "out of" would follow.
	for (const auto& [out, plain] :
	     {std::pair(u"TakingOut", u"take/Taking"), std::pair(u"RunningOutside", u"run/Running"),
	      std::pair(u"JumpingOut", u"jump/Jumping"), std::pair(u"FlyingOut", u"fly/Flying"),
	      std::pair(u"ThrowingAway", u"throw/Throwing")})
		AddWordingRule(english, u"Out of something: " + std::u16string(out),
		               Production({CheckSemanticClass(out), HasRole(u"Origin")},
		                          {SetSemanticClass(plain), AddProperty(leadsOut)}));
	// Under a verb marked above, the origin gets "out of": "took the keys out of the bag". The
	// empty condition catches the rest, "came from the city", so it has to come last.
	AddWordingRule(
		english, u"Out of it, or from it",
		Provided(CheckSlot(u"Origin"), FirstOf({Production(IsBelow(CheckProperty(leadsOut)), SetGrammeme(u"OutOf")),
	                                            Production({}, SetGrammeme(u"From"))})));
	// Once the place is an Object, it is no longer an Origin, and the rule above has nothing to
	// put "from" on. Other origins keep their slot.
	AddWordingRule(english, u"Leaving a place",
	               Production({CheckSemanticClass(u"leave/Leaving"),
	                           CheckChild("place", {CheckSlot(u"Origin"), IsAny({u"Place", u"Human", u"Work"})})},
	                          {SetSemanticClass(u"LeavingPlace"), ModifyVariable("place", SetSlot(u"Object"))}));
}

// «Я возьму», «уже починил», «можно примерить?»: what was just spoken of is named again.
static void nameObjectsAgain(CLanguage& english)
{
	const CCondition needsObject =
		IsAny({u"Taking", u"Bringing", u"TakingOut", u"ThrowingAway", u"Buying", u"Repairing", u"Opening", u"Closing",
	           u"PuttingOn", u"TakingClothesOff", u"Finding", u"HeatingFood", u"MakingQuieter", u"MakingLouder",
	           u"TryingOn", u"Returning", u"SwitchingOff", u"SwitchingOn"});
	// "Already" is looked for in two slots, Time and Manner, since it may stand in either.
	const CCondition isDone = {CheckSemanticClass(u"Doing"), // «я сделаю», but «сделал много хорошего»
	                           CheckOr({CheckSemanteme(u"Future"), HasRole(u"Time", CheckSemanticClass(u"Already")),
	                                    HasRole(u"Manner", CheckSemanticClass(u"Already"))})};
	// What makes an added "it" needless. HowLongAsked matters for the rule "How long it takes to
	// do so": it turns the verb into Taking, a class in needsObject, and without this check the
	// question would become "how long does it take it".
	const CCondition isNamed = CheckOr({HasRole(u"Object"),
	                                    HasRole(u"Content"),
	                                    HasRole(u"Identity"),
	                                    {CheckSlot(u"ForPurpose"), CheckNot(HasTense())}, // «нечего надеть»
	                                    HasRole(u"Manner", IsAny({u"MoreSo", u"LessSo", u"HowLongAsked"}))});
	AddWordingRule(
		english, u"Taking it",
		Production({CheckGrammeme(u"Verb"), CheckOr({needsObject, isDone}), CheckNot(isNamed),
	                CheckNot(CheckSemanteme(u"OfNobody")), CheckOr({HasRole(u"Agent"), CheckSemanteme(u"Command")})},
	               NewChild(SetSemanticClass(u"it/Mentioned"), {SetSlot(u"Object"), SetSemanteme(u"Neither")})));
}

// What other languages say with words that would be odd here.
void English::AddWordingOfUsage(CLanguage& english)
{
	// «Ушёл домой»: who leaves for a place goes there.
	AddWordingRule(english, u"Going somewhere",
	               Production({CheckSemanticClass(u"leave/Leaving"), HasRole(u"Aim")}, SetSemanticClass(u"go/Going")));
	// Turns "how much time is needed" into "how long does it take". The counted time is deleted
	// together with its "how many", and a single question word takes over in the Manner slot.
	AddWordingRule(english, u"How long it takes to do so", // «сколько ехать до центра?»
	               Production({CheckSemanticClass(u"Needing"), CheckSemanteme(u"Question"), HasRole(u"ForPurpose"),
	                           HasRole(u"Agent", CheckSemanteme(u"Neither")),
	                           CheckChild("time", {CheckSlot(u"Object"), CheckSemanticClass(u"Time"),
	                                               HasRole(u"Quantity", CheckSemanticClass(u"HowMany"))})},
	                          {SetSemanticClass(u"take/Taking"), DeleteVariable("time"),
	                           NewChild(SetSemanticClass(u"HowLongAsked"), SetSlot(u"Manner"))}));
	// Here the period is a plain answer and stays the Object; only the verb changes.
	AddWordingRule(
		english, u"It takes ten minutes", // «до центра идти десять минут»
		Production({CheckSemanticClass(u"Needing"), HasRole(u"ForPurpose"),
	                HasRole(u"Agent", CheckSemanteme(u"Neither")), HasRole(u"Object", CheckSemanticClass(u"Period"))},
	               SetSemanticClass(u"take/TakingTime")));
	AddWordingRule(english, u"Would rather", // «я лучше останусь дома»
	               Production({CheckSemanteme(u"Future"), CheckGrammeme(u"WithRather"),
	                           CheckChild("rather", CheckSemanticClass(u"Preferably"))},
	                          {SetGrammeme(u"WithRather"), SetGrammeme(u"Infinitive"), SetGrammeme(u"Active"),
	                           DeleteVariable("rather")}));
	AddWordingRule(
		english, u"The nearest one",
		Production({CheckSemanticClass(u"Close"), CheckSemanteme(u"Superlative")}, SetSemanticClass(u"near/Close")));
	AddWordingRule(
		english, u"How to get there", // «как пройти к вокзалу?»
		Production({CheckSemanticClass(u"Passing"), HasRole(u"Aim"), HasRole(u"Manner", CheckSemanticClass(u"How"))},
	               SetSemanticClass(u"GettingThere")));
	AddWordingRule(english, u"Going outside", // «вышел на улицу»
	               Production({CheckSemanticClass(u"GoingOut"), HasRole(u"Aim", CheckSemanticClass(u"ToOutside"))},
	                          SetSemanticClass(u"go/Going")));
	// With an addressee it is "tell me where you were". With none, a statement gets "say". A
	// question with no addressee matches neither production and keeps its class.
	AddWordingRule(
		english, u"Telling somebody where it is", // «расскажи мне, где ты был»
		Provided(CheckSemanticClass(u"Telling"),
	             FirstOf({Production({HasRole(u"Content"), HasRole(u"Addressee")}, SetSemanticClass(u"tell/Saying")),
	                      Production(HasRole(u"Content", CheckNot(CheckSemanteme(u"Question"))),
	                                 SetSemanticClass(u"say/Saying"))})));
	// English asks "what", not "how", so the question word also moves from Manner to Object: "What
	// is this street called?"
	AddWordingRule(english, u"What something is called", // «как называется эта улица?»
	               Production({CheckSemanticClass(u"BeingCalled"),
	                           CheckChild("how", {CheckSlot(u"Manner"), CheckSemanticClass(u"How")})},
	                          ModifyVariable("how", {SetSlot(u"Object"), SetSemanticClass(u"what/What")})));
	AddWordingRule(english, u"To go far", // but "he is far away"
	               Production({CheckSemanticClass(u"Far away"), IsBelow(CheckSemanticClass(u"Movement"))},
	                          SetSemanticClass(u"far/Far away")));
	// A given place keeps plain "put", whether it is an Aim or any other child that tells a place.
	// Food is excluded though it is a Thing.
	AddWordingRule(
		english, u"Putting it down", // «положи телефон», but «положи сахар»
		Production({CheckSemanticClass(u"Putting"), CheckNot(HasRole(u"Aim")),
	                CheckNot(CheckChild(NoVariable, TellsPlace())),
	                HasRole(u"Object", {CheckSemanticClass(u"Thing"), CheckNot(CheckSemanticClass(u"Food"))})},
	               SetSemanticClass(u"put down/Putting")));
	AddWordingRule(english, u"Getting there", // «когда доедешь»
	               Production({CheckSemanticClass(u"GettingThere"), CheckNot(HasRole(u"Aim"))},
	                          NewChild(SetSemanticClass(u"ToThere"), SetSlot(u"Aim"))));
	AddWordingRule(
		english, u"Not at all", // «совсем не устал»
		Production({CheckSemanticClass(u"Completely"), IsBelow({CheckGrammeme(u"Verb"), CheckSemanteme(u"Negative")})},
	               SetSemanticClass(u"At all")));
	// The negation moves from the adjective into the adverb: Polarity goes back to its default
	// while "completely" becomes "not at all", giving "not at all difficult". If Polarity stayed
	// negative, the sentence would be negated twice.
	AddWordingRule(english, u"Not so at all", // «совсем не трудно»
	               Production({CheckGrammeme(u"Adjective"), CheckSemanteme(u"Negative"),
	                           CheckChild("so", CheckSemanticClass(u"Completely"))},
	                          {Default({u"Polarity"}), ModifyVariable("so", SetSemanticClass(u"Not at all"))}));
	AddWordingRule(english, u"Not anymore", // «хлеба больше нет»
	               Production({CheckSemanticClass(u"NoLonger"), IsBelow(CheckSemanteme(u"Negative"))},
	                          SetSemanticClass(u"anymore/NoLonger")));
	AddWordingRule(english, u"As good as then", // «не так холодно, как вчера»
	               Production({CheckSemanticClass(u"OtherCase"), IsBelow(CheckSemanteme(u"Equal"))},
	                          SetSemanticClass(u"as/OtherCase")));
	AddWordingRule(english, u"It is getting dark",
	               Production({CheckSemanticClass(u"become/Becoming"), CheckNot(HasRole(u"Agent"))},
	                          SetSemanticClass(u"get/Becoming")));
	AddWordingRule(english, u"Than me", // not "older than I"
	               Production({CheckSlot(u"Standard"), CheckGrammeme(u"Personal")}, SetGrammeme(u"Objective")));
	// "In an hour" counts from now, which doesn't fit a past verb, so it becomes "an hour later".
	// The slot Later is also one of those in isThen, so such a verb isn't put in the perfect.
	AddWordingRule(english, u"After some time", // «пришёл через час»
	               Production({CheckSemanteme(u"Past"), CheckChild("time", CheckSlot(u"FromNow"))},
	                          ModifyVariable("time", {SetSlot(u"Later"), SetSemanteme(u"Indefinite")})));
	addDeedsBehindPrepositions(english);
	AddWordingRule(english, u"The shore of the sea", // but the bank of a river
	               Production({CheckSemanticClass(u"Riverside"), HasRole(u"Whole", IsAny({u"Sea", u"Ocean", u"Lake"}))},
	                          SetSemanticClass(u"shore/Riverside")));
	addWaysOut(english);
	// The Aim becomes Inside only when it is a Thing; for other aims the rule doesn't apply, and
	// the verb stays as it was too.
	AddWordingRule(english, u"Putting something away somewhere", // "put the toys in the closet"
	               Production({IsAny({u"PuttingAway", u"Folding"}),
	                           CheckChild("where", {CheckSlot(u"Aim"), CheckSemanticClass(u"Thing")})},
	                          {SetSemanticClass(u"put/Putting"), ModifyVariable("where", SetSlot(u"Inside"))}));
	// «Почему ты так думаешь?», «я так скучаю», «не говори так», but «так громко».
	const CCondition isSo = CheckSemanticClass(u"so/SoMuch");
	// Builds the test for the verb above "so". A verb with a clause of extent is left out: in
	// "shouted so much that he lost his voice" the word points to that clause and must stay.
	const auto below = [](CLanguage::TNames verbs) {
		const CCondition alternatives = IsAny(verbs);
		return IsBelow({CheckGrammeme(u"Verb"), alternatives, CheckNot(HasRole(u"ToSuchExtent"))});
	};
	AddWordingRule(
		english, u"Very afraid", // but "wants very much"
		Production({CheckSemanticClass(u"Much"), CheckSlot(u"Manner"), IsBelow(CheckGrammeme(u"PhraseWithBe"))},
	               SetSemanticClass(u"very/Much")));
	// The word is still "so", but its class is now LikeThat. It no longer meets isSo, so the two
	// rules below can't change it again.
	AddWordingRule(english, u"To think so",
	               Production({isSo, below({u"Thinking", u"Pondering", u"Hoping"})}, SetSemanticClass(u"so/LikeThat")));
	AddWordingRule(
		english, u"To love so much",
		Production({isSo, below({u"Emotion", u"Wanting", u"ChangeOfMood"})}, SetSemanticClass(u"SoStrongly")));
	AddWordingRule(english, u"To cook like that",
	               Production({isSo, below({u"Saying", u"Talking", u"Looking", u"EatingAndDrinking", u"DoingWork",
	                                        u"Shouting", u"Perception", u"Movement", u"Laughing"})},
	                          SetSemanticClass(u"LikeThat")));
	// "How many years has your brother" becomes "how old is your brother": the years go away with
	// their "how many", the brother turns from Agent into Bearer of the quality, and a new
	// question word asks for its degree.
	AddWordingRule(
		english, u"How old somebody is", // «сколько лет твоему брату?»
		Production({CheckSemanticClass(u"BeingYearsOld"), CheckChild("who", CheckSlot(u"Agent")),
	                CheckChild("years", HasRole(u"Quantity", CheckSemanticClass(u"HowMany")))},
	               {SetSemanticClass(u"Old"), ModifyVariable("who", SetSlot(u"Bearer")), DeleteVariable("years"),
	                NewChild(SetSemanticClass(u"HowVeryAsked"), SetSlot(u"Manner"))}));
	// "Used to live here" already says that it was earlier, so that word is deleted. Without it
	// the rule doesn't apply, and an ongoing past keeps its form.
	AddWordingRule(english, u"What somebody used to do",
	               Production({CheckSemanteme(u"Past"), CheckSemanteme(u"Ongoing"), CheckGrammeme(u"WithUsedTo"),
	                           CheckChild("earlier", CheckSemanticClass(u"EarlierOn"))},
	                          {SetGrammeme(u"WithUsedTo"), SetGrammeme(u"Infinitive"), SetGrammeme(u"Active"),
	                           DeleteVariable("earlier")}));
	// «Ваза стоит на столе»: things are there, whatever they do.
	AddWordingRule(
		english, u"Where things stand",
		Production({IsAny({u"Standing", u"Lying"}), CheckNot(CheckSemanteme(u"Command")),
	                HasRole(u"Agent", {IsAny({u"Thing", u"Edifice"}), CheckNot(CheckSemanticClass(u"Being"))}),
	                CheckChild(NoVariable, TellsPlace())},
	               {SetSemanticClass(u"be/Existence"), Default({u"Course"})}));
	// Content counts as well as Object, so "liked reading" gets no "it".
	AddWordingRule(
		english, u"Liking it", // «нам понравилось»
		Production({CheckSemanticClass(u"Liking"), CheckNot(CheckOr({HasRole(u"Object"), HasRole(u"Content")}))},
	               NewChild(SetSemanticClass(u"it/Mentioned"), {SetSlot(u"Object"), SetSemanteme(u"Neither")})));
	// A sentence with nobody named gets a plural "they": "they shouted at him". HasTense keeps
	// infinitives out, and verbs already turned into the passive need no new subject.
	AddWordingRule(
		english, u"Who shouted at somebody", // «на него кричали»: he can't be the subject here
		Production({CheckGrammeme(u"Verb"), HasTense(), IsOnlyDone(), CheckNot(CheckGrammeme(u"Passivized")),
	                CheckNot(CheckOr({HasRole(u"Content"), HasRole(u"Quality")})), CheckNot(CheckSlot(u"Description"))},
	               NewChild(SetSemanticClass(u"they/Mentioned"), {SetSlot(u"Agent"), SetSemanteme(u"Plural")})));
	AddWordingRule(
		english, u"Whose fault it is", // «это моя вина»
		Production({CheckSemanticClass(u"guilt/Guilt"), HasRole(u"Possessor")}, SetSemanticClass(u"fault/Guilt")));
	// "Doesn't love her" stays: living beings, the speaker or listener, and things meant by a
	// pronoun can be loved. For the rest, "doesn't like to read".
	AddWordingRule(english, u"Not love but like", // «не любит читать»
	               Production({CheckSemanticClass(u"Loving"), CheckSemanteme(u"Negative"),
	                           CheckNot(HasRole(u"Object", CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(),
	                                                                CheckSemanticClass(u"Mentioned")})))},
	                          SetSemanticClass(u"like/Liking")));
	// The thanks are worded as a command, with no tense of their own, so the agent has to turn
	// from the speaker into the listener; otherwise "I" would remain the subject.
	AddWordingRule(english, u"Thank you for it", // «я благодарю вас» is "thank you"
	               Production({CheckSemanticClass(u"Thanking"), CheckSemanteme(u"Present"),
	                           HasRole(u"Object", CheckSemanticClass(u"Listener")),
	                           CheckChild("who", {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker")})},
	                          {Default({u"Tense"}), SetSemanteme(u"Command"),
	                           ModifyVariable("who", SetSemanticClass(u"you/Listener"))}));
	AddWordingRule(
		english, u"Only wanting to sleep", // not "wanting to only sleep"
		Production(CheckChild(NoVariable, {IsInfinitive(),
	                                       CheckChild("only", {CheckSlot(u"Manner"), CheckSemanticClass(u"Merely")})}),
	               AttachChild("only", SetSlot(u"Manner"))));
	// Gets a class of its own, SimplyNot, so that this "just" can be told from others and stand
	// before the negation. Questions and "there is no" sentences are left out.
	AddWordingRule(english, u"Just not wanting it", // «я просто не хочу»: "I just don't want to"
	               Production({CheckSemanteme(u"Negative"), HasTense(), CheckNot(CheckSemanteme(u"Question")),
	                           CheckNot(CheckSemanticClass(u"Existence")),
	                           CheckChild("just", {CheckSlot(u"Manner"), CheckSemanticClass(u"Simply")})},
	                          ModifyVariable("just", SetSemanticClass(u"just/SimplyNot"))));
	// The word is dropped altogether, which leaves a plain "don't forget".
	AddWordingRule(english, u"Just don't forget it", // «только не забудь»
	               Production({CheckSemanteme(u"Command"), CheckSemanteme(u"Negative"),
	                           CheckChild("only", {CheckSlot(u"Manner"), CheckSemanticClass(u"Merely")})},
	                          DeleteVariable("only")));
	AddWordingRule(english, u"Who is worried", // «она волнуется»
	               Production({CheckSemanticClass(u"Worrying"), CheckSemanteme(u"Present"), HasRole(u"Agent")},
	                          SetSemanticClass(u"be worried about/Worrying")));
	// "Go and have supper", but "go to sleep", hence the exception. The rules above that produce
	// "go/Going" all need an Aim, and a verb with an Aim is refused here, so their results don't
	// become "go and do".
	AddWordingRule(
		english, u"Going and doing it", // «пойду поставлю чайник», «иди ужинать»
		Production({CheckSemanticClass(u"go/Going"), CheckNot(CheckSemanteme(u"Negative")),
	                CheckOr({CheckSemanteme(u"Future"), CheckSemanteme(u"Command")}), CheckNot(HasRole(u"Aim")),
	                CheckChild(NoVariable, {IsInfinitive(), CheckNot(CheckSemanticClass(u"Sleeping"))})},
	               SetSemanticClass(u"GoingAndDoing")));
	// Only for the object of a command: "show me another one". Elsewhere the choice between "the
	// other" and "another" is left as it was.
	AddWordingRule(english, u"Another one", // «покажите другой»
	               Production({CheckSemanteme(u"Command"),
	                           CheckChild("other", {CheckSlot(u"Object"), CheckSemanticClass(u"OtherOne")})},
	                          ModifyVariable("other", SetSemanticClass(u"another one/OtherOne"))));
	nameObjectsAgain(english);
	addLanguagesSpoken(english);
	addPerfect(english);
}
