/*
 * Teaches Russian to say that somebody has a thing or lacks it, and to understand this when it is
 * read. The slots and governments of «быть» and «нет» are declared first; wording rules choose
 * between them through the grammemes Owning and Lacking, and analysis rules turn a parsed tree
 * back into Having, Existence or a Possessor. One rule often starts from a class or slot that
 * another sets: a clause with «у» may go from Existence to Having and, for a visit or a birthday,
 * back again. So a change to one rule, or to their order, can alter what others match.
 */
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «У девочки есть собака»: the thing is the subject, and its owner stands beside the verb. What is not there is in the
// genitive, and then the verb has no subject: «у девочки нет собаки», «на столе не было книг».
void Russian::DescribePossession(CLanguage& russian)
{
	// The infinitive comes from the role ForPurpose and can't stand to the left of its word:
	// «читать» follows «нет времени». Two forms of нет/Existence below name this slot.
	russian.SurfaceSlots.Add({.Name = u"Prevented", // «нет времени читать»
	                          .SemanticSlots = {u"ForPurpose"},
	                          .FillerCondition = u"Infinitive, Statement",
	                          .CanBeLeft = false});
	// At is the grammeme that the table of prepositions gives to «у», so this slot takes a noun or
	// pronoun with «у». It may stay empty, so a sentence that doesn't name the owner can still use
	// the forms below.
	AddSlotOfPhrase(
		russian,
		{.Name = u"Holder", .SemanticSlots = {u"Agent"}, .FillerCondition = u"Nominal, At", .CanStayEmpty = true});
	// No semantic role is listed, so a rule has to find this filler by its surface slot, as
	// addHowManyThings does for «людей».
	AddSlotOfPhrase(russian, {.Name = u"Absentee", .FillerCondition = u"Bare, InGenitive", .CanStayEmpty = true});

	// The level goes to one lexical class alone, so «быть» in its other meanings keeps its own
	// government.
	const auto govern = [&](std::u16string_view lexicalClass, const std::vector<CForm>& forms) {
		russian.LexicalClass(lexicalClass)
			.PrivateParadigmLevels.push_back(russian.SyntParadigms.AddLevel(u"Government", forms));
	};
	// Owning is for what is there, Lacking for what is absent. The third form gives Lacking to an
	// affirmative question too, because «сколько» puts the thing in the genitive just as a
	// negation does. Its #Analysis lets such a question be read without offering the form to
	// synthesis.
	govern(u"быть/Having", {{.Grammeme = u"Owning", .Slots = {{u"Holder"}}, .Condition = u"Active"},
	                        {.Grammeme = u"Lacking", .Slots = {{u"Holder"}}, .Condition = IsAbsent},
	                        // «Сколько у тебя братьев?»
	                        {.Grammeme = u"Lacking",
	                         .Slots = {{u"Holder"}},
	                         .Condition = u"Question, Affirmative, Active, Finite, Present, #Analysis"}});
	// «Нет» denies by itself, so its one form needs no condition.
	govern(u"нет/Having", {{.Grammeme = u"Lacking", .Slots = {{u"Holder"}}}});
	// The first form has no infinitive. The other two take one in Prevented and differ in what
	// they ask of it, OfAnybody or Dependent; both are kept for synthesis.
	govern(u"нет/Existence",
	       {{.Grammeme = u"Missing"},
	        {.Grammeme = u"Missing", .Slots = {{u"Prevented", u"OfAnybody"}}, .Condition = u"#Synthesis"},
	        {.Grammeme = u"Missing", .Slots = {{u"Prevented", u"Dependent"}}, .Condition = u"#Synthesis"}});
}

// «Она сломала руку», «он позвонил матери»: whose hand and whose mother that is needs no word.
static void leaveOwnersOut(CLanguage& russian)
{
	// The possessor is dropped for these kinds alone. With a thing of another kind, such as a
	// house, the sentence keeps its word for the owner.
	const CCondition kinds = IsAny({u"Kinsman", u"Kinswoman", u"Kin", u"BodyPart", u"Wearable", u"Pocket", u"Key",
	                                u"Bag", u"Umbrella", u"Wallet", u"Phone", u"JobOfSomebody", u"Homework"});
	// The owned thing may play one of several parts beside the verb: «сломала руку» has it as
	// Object, «позвонил матери» as Addressee. A match with one of them is enough.
	std::vector<CCondition> roles;
	for (const std::u16string_view role :
	     {u"Object", u"Addressee", u"Company", u"Instrument", u"Inside", u"Surface", u"Aim", u"Origin"})
		roles.push_back(CheckSlot(role));
	// Makes one wording rule from a condition on the doer and a condition on the owner. It deletes
	// the owner's node, so the two conditions together must make sure that both are the same
	// person; otherwise the sentence would lose whose thing it is.
	const auto leaveOut = [&](std::u16string name, const CCondition& doer, const CCondition& owner) {
		// The owner is bound two levels below the verb, as a child of the owned thing, and the
		// action of the rule can still reach it by its variable.
		const CCondition isOwn = {CheckOr(roles), kinds, CheckChild("owner", {CheckSlot(u"Possessor"), owner})};
		// One level deeper: in «письмо от дяди» the uncle hangs on the letter and not on the verb,
		// so the search goes through the Object first.
		const CCondition isAtThing = {CheckSlot(u"Object"), CheckChild("own", isOwn)}; // «письмо от дяди»
		// Having, emotions and the two grammemes Pleasing and Befalling are left out, so there the
		// possessor keeps its word. The thing itself needs no variable, since nothing but the
		// owner is changed.
		AddWordingRule(russian, std::move(name),
		               Production({CheckSemanticClass(u"Process"),
		                           CheckNot(CheckOr({CheckSemanticClass(u"Having"), CheckSemanticClass(u"Emotion"),
		                                             CheckGrammeme(u"Pleasing"), CheckGrammeme(u"Befalling")})),
		                           CheckChild("doer", {CheckSlot(u"Agent"), doer}),
		                           CheckOr({CheckChild("own", isOwn), CheckChild(NoVariable, isAtThing)})},
		                          DeleteVariable("owner")));
	};
	// Doer and owner are tested for the same participant. With «я» as the doer, «моей» in
	// «позвонил моей матери» goes, but «твоей» stays: its owner is a Listener and the doer a
	// Speaker, so neither of the two rules matches.
	for (const std::u16string_view participant : {u"Speaker", u"Listener"})
		leaveOut(std::u16string(participant) + u" without a word for his things", CheckSemanticClass(participant),
		         CheckSemanticClass(participant));
	// For other doers the class proves nothing, as «он» and another «он» are both Mentioned. So
	// the doer is left free and the owner is checked against the variable "doer" instead; «он
	// позвонил её матери» must keep «её».
	leaveOut(u"Others without a word for their things", {}, CheckController("doer"));
}

// «У девочки есть собака», but «у девочки нет собаки» and «не было собаки».
void Russian::AddWordingOfPossession(CLanguage& russian)
{
	leaveOwnersOut(russian);
	// The second production has no condition and would match a negative clause as well, so the
	// negative one has to be tried first. The grammemes set here are those that the Government
	// level of быть/Having answers with its forms.
	AddWordingRule(russian, u"What somebody has",
	               Provided(CheckSemanticClass(u"быть/Having"),
	                        FirstOf({Production(CheckSemanteme(u"Negative"), SetGrammeme(u"Lacking")),
	                                 Production({}, SetGrammeme(u"Owning"))})));
	// The meaning has the owner under the aching part, as in "my head".
	const CCondition isPart = {CheckSlot(u"Agent"), CheckChild("owner", CheckSlot(u"Possessor"))};
	// Moves the owner from the part up to the verb and makes it a Nearness, the relation written
	// with «у»: from "my head aches" comes «у меня болит голова». Attaching it takes the place of
	// a possessive word such as «моя».
	AddWordingRule(russian, u"Whose head aches",
	               Production({CheckSemanticClass(u"Aching"), CheckChild("part", isPart)},
	                          AttachChild("owner", SetSlot(u"Nearness"))));
}

// «Сколько у тебя братьев?», «сколько здесь людей?»
static void addHowManyThings(CLanguage& russian)
{
	// «Сколько» is parsed as a child of the verb, while the meaning asks about the number of the
	// things. So the question is moved: "how" is deleted and the things are marked by AskHowMany.
	// For «сколько у тебя братьев?» that leaves the brothers as Object with the question on them.
	AddAnalysisRule(
		russian, u"How many somebody has", // «сколько у тебя братьев?»
		Production({IsAny({u"быть/Having", u"BeingYearsOld"}), CheckChild("how", CheckSemanticClass(u"HowMuchAsked")),
	                CheckChild("things", CheckSlot(u"Object"))},
	               {DeleteVariable("how"), ModifyVariable("things", AskHowMany())}));
	// The same move for existence. Here the counted things are in the genitive and are found by
	// the surface slot Absentee, not by a role.
	AddAnalysisRule(
		russian, u"How many there are", // «сколько здесь людей?»
		Production({CheckSemanticClass(u"быть/Existence"), CheckChild("how", CheckSemanticClass(u"HowMuchAsked")),
	                CheckChild("things", CheckSurfaceSlot(u"Absentee"))},
	               {DeleteVariable("how"), ModifyVariable("things", AskHowMany())}));
}

// «Что у тебя в сумке?», «книга у меня», «что у вас болит?»: who has it.
static void addHavers(CLanguage& russian)
{
	// People, other beings and personal pronouns are not taken as things had: «он у меня» should
	// tell where he is.
	const CCondition isThingThere = {CheckSlot(u"Agent"), CheckNot(CheckSemanticClass(u"Being")),
	                                 CheckNot(CheckGrammeme(u"Personal"))};
	const CCondition isHaver = Russian::IsWithSomebody();
	// «К тебе» is moved from the verb to the request and becomes its Purpose. The haver is tested
	// but left in place for the rule "Who has what is there". That rule replaces быть/Existence,
	// which is tested here, so this one has to come before it.
	AddAnalysisRule(russian, u"For whom somebody has a question", // «у меня к тебе просьба»
	                Production({CheckSemanticClass(u"быть/Existence"), CheckChild("thing", isThingThere),
	                            CheckChild(NoVariable, isHaver),
	                            CheckChild("whom", {CheckSlot(u"Aim"), CheckGrammeme(u"To"), IsSomebody()})},
	                           ModifyVariable("thing", AttachChild("whom", SetSlot(u"Purpose")))));
	// Builds the change from "a thing is with somebody" to "somebody has a thing": the thing goes
	// from Agent to Object and the owner becomes Agent. A clause with an Identity says what
	// something is, and is left alone. The action "known" is added to the thing, so that callers
	// can differ in its definiteness.
	const auto haveThere = [&](const CCondition& thing, const CAction& known) {
		return Production({CheckSemanticClass(u"быть/Existence"), CheckNot(HasRole(u"Identity")),
		                   CheckChild("thing", {isThingThere, thing}), CheckChild("owner", isHaver)},
		                  {SetSemanticClass(u"быть/Having"), ModifyVariable("thing", {SetSlot(u"Object"), known}),
		                   ModifyVariable("owner", SetSlot(u"Agent"))});
	};
	// «Ключи у меня в сумке», «они у тебя на голове»: it is told where they are, not who has them.
	const CCondition isNamedFirst = {CheckSlot(u"Agent"), CheckGrammeme(u"#LeftChild"),
	                                 CheckNot(IsAny({u"What", u"Who"}))};
	// The place must not be the «у» phrase itself, hence the check against At, and a place that
	// already has a possessor can't take another.
	const CCondition isOwnPlace = {TellsPlace(), CheckNot(CheckGrammeme(u"At")), CheckGrammeme(u"Noun"),
	                               IsAny({u"Thing", u"BodyPart", u"Room"}), CheckNot(HasRole(u"Possessor"))};
	// «Ключи у меня в сумке» becomes "the keys are in my bag": «у меня» leaves the verb for the
	// bag. The verb then has no haver, so the next rule doesn't turn the clause into Having. «Что
	// у тебя в сумке?» begins with What, which isNamedFirst refuses, and so goes on to that rule.
	AddAnalysisRule(russian, u"In whose bag something is",
	                Production({CheckSemanticClass(u"быть/Existence"), CheckChild(NoVariable, isNamedFirst),
	                            CheckChild("owner", isHaver), CheckChild("place", isOwnPlace)},
	                           ModifyVariable("place", AttachChild("owner", SetSlot(u"Possessor")))));
	// A noun before the verb is something known, so «ключи у соседки» gets Definite. The second
	// call adds no condition and would take this case too if it stood first.
	AddAnalysisRule(russian, u"Who has what is there",
	                FirstOf({haveThere({CheckGrammeme(u"#LeftChild"), CheckGrammeme(u"Noun")},
	                                   SetSemanteme(u"Definite")), // «ключи у соседки»
	                         haveThere({}, {})}));
	// Whether the verb was read as BeingIll or as Aching, the result is Aching with What as its
	// Agent. The person is deleted, so the meaning asks what hurts without saying whom.
	AddAnalysisRule(russian, u"What hurts", // «что у вас болит?»
	                Production({IsAny({u"BeingIll", u"Aching"}), HasRole(u"Agent", CheckSemanticClass(u"What")),
	                            CheckChild("owner", {CheckSlot(u"Nearness"), CheckGrammeme(u"At")})},
	                           {SetSemanticClass(u"Aching"), DeleteVariable("owner")}));
}

// «Где у вас туалет?», «у мамы сегодня день рождения»: where it is, or when.
static void addOwnersOfPlacesAndDays(CLanguage& russian)
{
	// A thing that has its own possessor is refused, since the actions below attach the owner as
	// Possessor.
	const CCondition isThing = {CheckSlot(u"Object"), CheckNot(HasRole(u"Possessor"))};
	const CCondition isOwner = CheckChild("owner", CheckSlot(u"Agent"));
	// Runs inside the node of the thing, where AttachChild brings the owner from the verb to the
	// thing. Both rules below share it.
	const CAction belong = {SetSemanteme(u"Definite"), AttachChild("owner", SetSlot(u"Possessor"))};
	// Starts from the Having that «у вас» was read as and goes back to Existence: «где у вас
	// туалет?» asks where your toilet is. Pains are left out by the check for Aching, as «где у
	// вас болит?» doesn't ask for the place of a thing.
	AddAnalysisRule(russian, u"Where somebody has his things", // «где у вас туалет?»
	                Production({CheckSemanticClass(u"Having"), HasRole(u"Inside", CheckSemanticClass(u"Where")),
	                            isOwner, CheckChild("thing", {isThing, CheckNot(CheckSemanticClass(u"Aching"))})},
	                           {SetSemanticClass(u"Existence"), ModifyVariable("thing", {SetSlot(u"Agent"), belong})}));
	// «У мамы сегодня день рождения», «у него день рождения в мае».
	const CCondition hasBirthday = {CheckSemanticClass(u"Having"), isOwner,
	                                CheckChild("birthday", {isThing, CheckSemanticClass(u"Birthday")}),
	                                HasRole(u"Time")};
	// Without a Time neither production applies, and somebody simply has a birthday. With an
	// adverb, as in «сегодня», the birthday becomes the Identity of a new «оно»: "it is mother's
	// birthday today". With another time, as in «в мае», it becomes the Agent: "his birthday is in
	// May". The second production doesn't test the kind of time, so it must stay second.
	AddAnalysisRule(
		russian, u"When somebody has his birthday",
		FirstOf(
			{Production({hasBirthday, HasRole(u"Time", CheckGrammeme(u"Adverb"))},
	                    {SetSemanticClass(u"Existence"), ModifyVariable("birthday", {SetSlot(u"Identity"), belong}),
	                     NewChild(SetSemanticClass(u"оно/Mentioned"), {SetSlot(u"Agent"), SetSemanteme(u"Neither")})}),
	         Production(hasBirthday,
	                    {SetSemanticClass(u"Existence"), ModifyVariable("birthday", {SetSlot(u"Agent"), belong})})}));
}

// How fine a thing somebody has.
static void addPraiseOfThings(CLanguage& russian)
{
	// «Какая у тебя красивая сумка!»
	const CCondition isExclaimed = {CheckSemanticClass(u"Existence"),
	                                IsBelow(CheckNot(CheckSemanticClass(u"Question"))),
	                                CheckChild("what", {CheckSlot(u"Agent"), CheckSemanticClass(u"What")}),
	                                CheckChild("owner", {CheckSlot(u"Nearness"), CheckGrammeme(u"At")}),
	                                CheckChild("thing", {CheckSlot(u"Identity"), HasRole(u"Quality")})};
	// «Какая» was read as the subject and the bag as its Identity. The rule deletes «какая», makes
	// the owner Agent and the bag Object, and hangs Such on the bag: "you have such a beautiful
	// bag". The thing needs a Quality, and the clause must not stand under a Question, or a real
	// question about the bag would become praise.
	AddAnalysisRule(
		russian, u"What a thing somebody has",
		Production(isExclaimed,
	               {SetSemanticClass(u"Having"), Default({u"Intention"}), DeleteVariable("what"),
	                ModifyVariable("owner", SetSlot(u"Agent")),
	                ModifyVariable("thing", {SetSlot(u"Object"), Default({u"Definiteness"}),
	                                         NewChild(SetSemanticClass(u"Such"), SetSlot(u"Reference"))})}));
	// «Какая красивая у тебя сумка!»: no tree has its quality apart from the bag.
	const CCondition isQualityAlone = {CheckSurfaceSlot(u"Fragment"), CheckSemanticClass(u"Quality"),
	                                   CheckChild("how", IsAny({u"SoMuch", u"What"}))};
	// A thing that has a quality already isn't given the stray one.
	const CCondition hasThing = {CheckSemanticClass(u"Having"),
	                             CheckChild("thing", {CheckSlot(u"Object"), CheckNot(HasRole(u"Quality"))})};
	// The quality and the clause with Having are two children of one Phrase. «Красивая» is carried
	// across from the fragment into the bag, «какая» is deleted and Such is added, so the result
	// is like that of the rule above. Tense, Intention and Completeness are put back to defaults,
	// because the quality was read as a fragment of its own and is now an attribute.
	AddAnalysisRule(
		russian, u"What a thing somebody has, its quality first",
		Production(
			{CheckSemanticClass(u"Phrase"), CheckNot(CheckSemanticClass(u"Question")),
	         CheckChild("quality", isQualityAlone), CheckChild(NoVariable, hasThing)},
			{DeleteVariable("how"),
	         ModifyVariable("thing", {NewChild(SetSemanticClass(u"Such"), SetSlot(u"Reference")),
	                                  AttachChild("quality", {SetSlot(u"Quality"),
	                                                          Default({u"Tense", u"Intention", u"Completeness"})})})}));
}

// «Какой у вас размер?», «какая у тебя машина?»
static void addWhatThingsAreLike(CLanguage& russian)
{
	// The same parts as in an exclamation, but the clause must be a Question, and the thing needs
	// no Quality.
	const CCondition isAskedOf = {CheckSemanticClass(u"Existence"), CheckSemanteme(u"Question"),
	                              CheckChild("what", {CheckSlot(u"Agent"), CheckSemanticClass(u"What")}),
	                              CheckChild("owner", {CheckSlot(u"Nearness"), CheckGrammeme(u"At")})};
	// Picks what one can be said to have. Texts are refused, and so are things marked as favorite,
	// next or last, which are asked about as somebody's own.
	const CCondition isCarried = {CheckSlot(u"Identity"), IsAny({u"Being", u"Thing", u"Event"}),
	                              CheckNot(CheckSemanticClass(u"Text")),
	                              CheckNot(HasRole(u"Quality", IsAny({u"Favorite", u"Next", u"Last"})))};
	// «Какая у тебя машина?» fits isCarried and asks which car you have. «Какая у тебя любимая
	// сумка?» fails there because of Favorite, so the second production keeps Existence and makes
	// you the Possessor: "what is your favorite bag?" The second would accept both, so their order
	// matters.
	AddAnalysisRule(
		russian, u"What somebody's thing is like",
		FirstOf({Production({isAskedOf, CheckChild("thing", isCarried)},
	                        {SetSemanticClass(u"Having"), DeleteVariable("what"),
	                         ModifyVariable("owner", SetSlot(u"Agent")),
	                         ModifyVariable("thing", {SetSlot(u"Object"), Default({u"Definiteness"}),
	                                                  NewChild(SetSemanticClass(u"Choice"), SetSlot(u"Reference"))})}),
	             Production({isAskedOf, CheckChild("thing", CheckSlot(u"Identity"))},
	                        ModifyVariable("thing", AttachChild("owner", SetSlot(u"Possessor"))))}));
}

// «У нас во дворе растёт яблоня».
static void addPlacesOfSomebody(CLanguage& russian)
{
	// Unlike the place in addHavers, this one may be a noun of another kind, but it must stand
	// before its verb.
	const CCondition isOwnPlace = {TellsPlace(), CheckNot(CheckGrammeme(u"At")), CheckGrammeme(u"Noun"),
	                               CheckGrammeme(u"#LeftChild"), CheckNot(HasRole(u"Possessor"))};
	// «У нас» leaves the verb and becomes the Possessor of the yard: "an apple tree grows in our
	// yard". The verb may be of another class than Existence. If the Agent stands before the verb
	// too, nothing is moved.
	AddAnalysisRule(russian, u"Whose place it is",
	                Production({CheckChild("place", isOwnPlace),
	                            CheckChild("owner", {CheckSlot(u"Nearness"), CheckGrammeme(u"At"),
	                                                 CheckGrammeme(u"#LeftChild"), IsSomebody()}),
	                            CheckNot(HasRole(u"Agent", CheckGrammeme(u"#LeftChild")))},
	                           ModifyVariable("place", AttachChild("owner", SetSlot(u"Possessor")))));
}

// «Позвони, когда будет время», «есть вопросы?»: nobody is named, but it is the time of who shall call, and who is
// asked may have questions.
static void addThingsOfListener(CLanguage& russian)
{
	// Limited to what a person would be asked about or wait for. A noun with a possessor already
	// tells whose it is.
	const CCondition isSomebodys = {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"),
	                                IsAny({u"Time", u"Money", u"TheQuestion", u"Idea", u"Size", u"Bigger size"}),
	                                CheckNot(HasRole(u"Possessor"))};
	// A clause that tells a place is about what is there, not about what the listener has, so it
	// is refused, and so is the past.
	const CCondition isThere = {CheckSemanticClass(u"быть/Existence"), CheckNot(HasRole(u"Identity")),
	                            CheckNot(CheckSemanteme(u"Past")), CheckNot(CheckChild(NoVariable, TellsPlace())),
	                            CheckChild("thing", isSomebodys)};
	// Makes the thing an Object but adds no Agent: both rules that use it must supply one with
	// NewChild, or nobody would have the thing.
	const CAction have = {SetSemanticClass(u"быть/Having"),
	                      ModifyVariable("thing", {SetSlot(u"Object"), Default({u"Definiteness"})})};
	// «Есть вопросы?» names nobody, so a new «вы» becomes the Agent: "do you have questions?"
	AddAnalysisRule(russian, u"What who is asked may have",
	                Production({isThere, CheckSemanteme(u"Question")},
	                           {have, NewChild(SetSemanticClass(u"вы/Listener"), SetSlot(u"Agent"))}));
	const CCondition isOccasion = CheckOr({CheckSlot(u"OnEvent"), CheckSlot(u"UponEvent"), CheckSlot(u"Condition")});
	// In «позвони, когда будет время» the one who shall call is copied into the clause of time:
	// "call when you have time". It is a copy because that person must stay the Agent of the main
	// verb too; Number is copied with the class so that both agree.
	AddAnalysisRule(russian, u"Who has time for it",
	                Production({CheckChild("who", {CheckSlot(u"Agent"), SpeaksOrListens()}),
	                            CheckChild("occasion", {isOccasion, isThere})},
	                           ModifyVariable("occasion", {have, NewChild(CopyExactClass("who"),
	                                                                      {SetSlot(u"Agent"),
	                                                                       CopySemanticCategory("who", u"Number")})})));
}

// «Хлеб есть?»
static void addWhatThereIs(CLanguage& russian)
{
	// The noun gets Indefinite, so «хлеб есть?» asks whether there is any bread. A possessor or a
	// reference such as «этот» already settles which thing is meant, and a told place makes
	// another sentence, so these are refused. What addThingsOfListener has turned into Having no
	// longer matches.
	AddAnalysisRule(
		russian, u"Whether there is any",
		Production(
			{CheckSemanticClass(u"быть/Existence"), CheckSemanteme(u"Question"), CheckSemanteme(u"Present"),
	         CheckNot(HasRole(u"Identity")), CheckNot(CheckChild(NoVariable, TellsPlace())),
	         CheckChild("thing", {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"), IsAny({u"Thing", u"Notion", u"Place"}),
	                              CheckNot(CheckChild(NoVariable,
	                                                  CheckOr({CheckSlot(u"Possessor"), CheckSlot(u"Reference")})))})},
			ModifyVariable("thing", {Default({u"Definiteness"}), SetSemanteme(u"Indefinite")})));
}

// «У девочки сломалась кукла».
static void addThingsOfSomebody(CLanguage& russian)
{
	// Gives the owner beside the verb to the thing in one role: «у девочки сломалась кукла»
	// becomes "the girl's doll broke".
	const auto belongsTo = [&](std::u16string_view role) {
		// Beings are refused unless they are kin: a brother who fell ill can be the girl's, but a
		// stranger can't be called hers. A pronoun takes no possessor.
		const CCondition isThing = {CheckSlot(role),
		                            CheckOr({CheckNot(CheckSemanticClass(u"Being")), CheckSemanticClass(u"Kinswoman"),
		                                     CheckSemanticClass(u"Kinsman")}),
		                            CheckNot(CheckGrammeme(u"Pronoun")), CheckNot(HasRole(u"Possessor"))};
		// States are refused except Aching, as in «у меня болит голова». With BeingLeftOver the
		// owner stays beside the verb, for he is the one who still has the thing.
		return Production({CheckOr({CheckNot(CheckSemanticClass(u"State")), CheckSemanticClass(u"Aching")}),
		                   CheckNot(CheckSemanticClass(u"BeingLeftOver")), CheckChild("thing", isThing),
		                   CheckChild("owner", Russian::IsWithSomebody())},
		                  ModifyVariable("thing", AttachChild("owner", SetSlot(u"Possessor"))));
	};
	// The Object is tried first: if there is both an Object and an Agent, it is the Object that
	// gets the owner, and the Agent does so only when no Object fits.
	AddAnalysisRule(russian, u"Whose thing it is", FirstOf({belongsTo(u"Object"), belongsTo(u"Agent")}));
}

// «Мы были у врача», but «у девочки был брат»; «он на пенсии».
static void addGuests(CLanguage& russian)
{
	// The order of words tells a visit from having: the guest stands before the verb and the host
	// with «у» after it.
	const CCondition isGuest = {CheckSlot(u"Object"), CheckGrammeme(u"#LeftChild"), IsSomebody()};
	const CCondition isHost = {CheckSlot(u"Agent"), CheckGrammeme(u"At"), CheckGrammeme(u"#RightChild")};
	// The pension is no place here, so it is deleted and the person becomes Bearer of
	// BeingRetired.
	AddAnalysisRule(russian, u"Who is retired", // «он на пенсии»
	                Production({CheckSemanticClass(u"Existence"), CheckChild("who", CheckSlot(u"Agent")),
	                            CheckChild("pension", {CheckSlot(u"Surface"), CheckSemanticClass(u"Pension")})},
	                           {SetSemanticClass(u"BeingRetired"), DeleteVariable("pension"),
	                            ModifyVariable("who", SetSlot(u"Bearer"))}));
	// Undoes a reading as быть/Having. «Мы были у врача» has «мы» on the left and the doctor on
	// the right, so it becomes Existence near the doctor. «У девочки был брат» has them the other
	// way round and remains Having.
	AddAnalysisRule(
		russian, u"At whose place somebody is",
		Production({CheckSemanticClass(u"быть/Having"), CheckChild("guest", isGuest), CheckChild("host", isHost)},
	               {SetSemanticClass(u"Existence"), ModifyVariable("host", SetSlot(u"Nearness")),
	                ModifyVariable("guest", SetSlot(u"Agent"))}));
}

// «У меня болит голова», «сколько у тебя братьев?»: who has something, and whose thing it is that something happens to.
void Russian::AddMeaningOfPossession(CLanguage& russian)
{
	// Changes the role of the person beside a body part or hair from Nearness to Possessor: they
	// are my feet, not feet near me.
	AddAnalysisRule(russian, u"Whose feet are cold", // «ноги у меня замёрзли»
	                GiveRole(IsAny({u"BodyPart", u"Hair"}), IsSomebody(), u"Nearness", u"Possessor"));
	// An adjective such as «мамина» has the number of the cup and not of the mother, so Singular
	// is set for her. The check against Possessor keeps the rule from matching its own result.
	AddAnalysisRule(
		russian, u"Mother's", // «мамина чашка»
		Production({CheckGrammeme(u"Adjective"), IsAny({u"Kinsman", u"Kinswoman"}), CheckNot(CheckSlot(u"Possessor"))},
	               {SetSlot(u"Possessor"), SetSemanteme(u"Singular")}));
	// Keep addHavers before addOwnersOfPlacesAndDays, which starts from Having, and before
	// addThingsOfListener, which gives a haver to clauses that still have none. Praise and
	// questions about what a thing is like have an Identity, which haveThere refuses, so they
	// still find Existence.
	addHowManyThings(russian);
	addHavers(russian);
	addOwnersOfPlacesAndDays(russian);
	addPraiseOfThings(russian);
	addWhatThingsAreLike(russian);
	addPlacesOfSomebody(russian);
	addThingsOfListener(russian);
	addWhatThereIs(russian);
	addThingsOfSomebody(russian);
	addGuests(russian);
}
