/*
 * Adds analysis rules that replace the broad meaning of a common verb with a narrower one, chosen
 * by its slots, grammemes and neighbours. AddSense only changes the class of the word that fits,
 * GiveRole only moves a child to another slot, and a Production does both and more: CheckChild
 * binds a child to a name, and the actions then rename, move or delete it. Where FirstOf lists
 * several productions, their order decides. AddMeaningOfEverydayVerbs calls the groups and adds
 * some rules of its own; the only thing they share is the language they write to.
 */
#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// The commonest verbs say little by themselves: what stands beside them tells what is done.
namespace {

// "Makes me angry" is one verb where there is one.
void addCausedFeelings(CLanguage& english)
{
	// One alternative for one feeling: the verb takes over its meaning and the adjective goes, or
	// the anger would be told twice. The Object stays, so "makes me angry" becomes Angering with
	// "me".
	const auto cause = [](std::u16string_view feeling, std::u16string_view verb) {
		return Production(CheckChild("feeling", {CheckSlot(u"Quality"), CheckSemanticClass(feeling)}),
		                  {SetSemanticClass(verb), DeleteVariable("feeling")});
	};
	// What holds for both feelings is checked once in Provided. Another feeling needs just one
	// more cause() in the list.
	AddAnalysisRule(english, u"What makes angry",
	                Provided({CheckSemanticClass(u"Doing"), HasRole(u"Object")},
	                         FirstOf({cause(u"Angry", u"Angering"), cause(u"Sad", u"Saddening")})));
}

// "Was just going to call".
void addIntentions(CLanguage& english)
{
	// An Aim rules the intention out: "was going to London" is a journey. "Just" is optional, so
	// "was going to call" fits too; where it stands, it becomes JustThen. The course is reset
	// because Intending needs no "was doing", while the past is left as it is.
	AddAnalysisRule(english, u"What somebody was just going to do",
	                Production({CheckSemanticClass(u"Going"), CheckSemanteme(u"Ongoing"), CheckSemanteme(u"Past"),
	                            CheckNot(HasRole(u"Aim")), HasRole(u"Content"),
	                            CheckChild("just", IsAny({u"Just now", u"just/Simply"}), TPresence::Optional)},
	                           {SetSemanticClass(u"Intending"), Default({u"Course"}),
	                            ModifyVariable("just", SetSemanticClass(u"JustThen"))}));
}

// "Had my car repaired": others did it, but «я починил машину».
void addDeedsOfOthers(CLanguage& english)
{
	const CCondition isDeed = {CheckSlot(u"Content"), CheckGrammeme(u"Passive")};
	// The class is copied while the deed is still there, and only then is the deed deleted.
	AddAnalysisRule(english, u"What somebody has had done",
	                Production({CheckSemanticClass(u"HavingDone"), CheckChild("deed", isDeed)},
	                           {CopySemanticClass("deed"), DeleteVariable("deed")}));
	// Hair and its owner must both be found below the cut, so "have a cut on my hand" stays a
	// wound.
	const CCondition isOfHair = {CheckChild("hair", {CheckSlot(u"Whole"), CheckSemanticClass(u"Hair")}),
	                             CheckChild("whose", CheckSlot(u"Possessor"))};
	// The noun "cut" becomes a haircut, which already tells that hair is meant, so the hair and
	// its possessor are dropped and the verb turns into TakingSteps.
	AddAnalysisRule(
		english, u"Having one's hair cut", // «сделать стрижку»
		Production({IsAny({u"have/Having", u"Getting"}),
	                CheckChild("cut", {CheckSlot(u"Object"), CheckSemanticClass(u"cut/CutInSkin"), isOfHair})},
	               {SetSemanticClass(u"TakingSteps"), DeleteVariable("hair"), DeleteVariable("whose"),
	                ModifyVariable("cut", SetSemanticClass(u"haircut/Haircut"))}));
}

// "Have a good weekend!": «хороших выходных!»
void addGoodWishes(CLanguage& english)
{
	// The quality is what makes it a wish. "Have a break!" has none and stays a plain command.
	const CCondition isWished = {CheckSlot(u"Object"), IsAny({u"Period", u"Event", u"Meal"}), HasRole(u"Quality")};
	// The object takes the place of its verb: in "have a good weekend!" the weekend gets the slot
	// that "have" had, and Command with it, so that it is still known as a wish. A negative
	// command is left alone.
	AddAnalysisRule(english, u"What somebody is wished",
	                Production({CheckSemanticClass(u"Having"), CheckSemanteme(u"Command"),
	                            CheckNot(CheckSemanteme(u"Negative")), CheckChild("what", isWished)},
	                           ReplaceCurrentConstituent("what", {SetSlotOfVariable(This), SetSemanteme(u"Command")})));
}

// "Something is wrong with the car", "there is something wrong": «что-то не так».
void addTroubles(CLanguage& english)
{
	const CCondition isWrong = IsAny({u"Wrongness", u"Incorrect"}), isSomething = CheckSemanticClass(u"Something"),
					 isNothing = CheckSemanticClass(u"Nothing");
	const CAction everything = {SetSemanticClass(u"everything/Everything"), SetSlot(u"Agent")};
	// "Nothing" carries the denial, so when it becomes "everything" the polarity is reset as well,
	// or the sentence would deny that all is right. "Nothing is wrong" comes out as "everything
	// is", with a new child All right in the slot Inside.
	AddAnalysisRule(
		english, u"What isn't wrong", // «всё в порядке»
		Production({isWrong, CheckChild("what", {CheckSlot(u"Bearer"), isNothing})},
	               {SetSemanticClass(u"be/Existence"), Default({u"Polarity"}), ModifyVariable("what", everything),
	                NewChild(SetSemanticClass(u"All right"), SetSlot(u"Inside"))}));
	// The quality had a Bearer, but BeingAmiss is given an Agent, so "something" changes its slot
	// along with the class.
	AddAnalysisRule(english, u"What is wrong",
	                Production({isWrong, CheckChild("what", {CheckSlot(u"Bearer"), isSomething})},
	                           {SetSemanticClass(u"BeingAmiss"), ModifyVariable("what", SetSlot(u"Agent"))}));
	const CCondition isAmiss = {CheckSlot(u"Agent"), isSomething,
	                            CheckChild("wrong", {CheckSlot(u"Quality"), isWrong})};
	// Here "wrong" hangs on "something" and not on the verb. Once it is deleted, the result has
	// the same shape as that of "something is wrong": BeingAmiss with "something" as its Agent.
	AddAnalysisRule(
		english, u"There is something wrong",
		Production({CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")), CheckChild("what", isAmiss)},
	               {SetSemanticClass(u"BeingAmiss"), DeleteVariable("wrong"),
	                ModifyVariable("what", Default({u"Definiteness"}))}));
}

// Who is out isn't at home.
void addAbsence(CLanguage& english)
{
	const CAction fromHome = NewChild(SetSemanticClass(u"At home"), SetSlot(u"Inside"));
	// The order of the three matters. If a place is named, as in "he's out in the garden", he
	// simply is there. "She isn't out" then becomes "she is at home", with its denial reset. The
	// last one has no condition and takes what is left, "he is out", as "he isn't at home"; put
	// earlier, it would take the others' sentences too.
	AddAnalysisRule(
		english, u"Who is out",
		Provided({CheckSemanticClass(u"BeingOut"), HasRole(u"Agent", {IsSomebody(), CheckNot(ShowsOnly(u"Neuter"))})},
	             FirstOf({Production(CheckChild(NoVariable, TellsPlace()), SetSemanticClass(u"be/Existence")),
	                      Production(CheckSemanteme(u"Negative"),
	                                 {SetSemanticClass(u"be/Existence"), Default({u"Polarity"}), fromHome}),
	                      Production({}, {SetSemanticClass(u"be/Existence"), SetSemanteme(u"Negative"), fromHome})})));
}

// "I wasn't supposed to know it": nobody supposes anything.
void addExpectations(CLanguage& english)
{
	// Without a tense the deed is an infinitive, "to know it", and no clause that states a fact.
	const CCondition isDeed = {CheckSlot(u"ForPurpose"), CheckNot(HasTense())};
	// In the passive the one who is supposed to act fills the slot Object. Duty has him as its
	// Agent and the deed as its Content, so both move. An Agent of the verb itself would mean that
	// somebody really supposes it.
	AddAnalysisRule(
		english, u"What somebody is supposed to do",
		Production({CheckSemanticClass(u"Supposing"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                CheckChild("who", CheckSlot(u"Object")), CheckChild("deed", isDeed)},
	               {SetSemanticClass(u"be supposed/Duty"), ModifyVariable("who", SetSlot(u"Agent")),
	                ModifyVariable("deed", SetSlot(u"Content"))}));
}

// Where somebody moves, and by what, tells more of it than his verb.
void addWaysThere(CLanguage& english)
{
	// Only rain without children fits: "in the heavy rain" has a word of its own and stays a noun.
	// Definiteness and number are reset, since the new class is the whole phrase.
	AddAnalysisRule(
		english, u"In the rain as a noun", // not in it, but «под дождём»
		Production({CheckSlot(u"Inside"), CheckSemanticClass(u"Rain"), CheckNot(CheckChild(NoVariable))},
	               {SetSemanticClass(u"In the rain"), SetSlot(u"Manner"), Default({u"Definiteness", u"Number"})}));
	const CCondition isIndoors = IsAny({u"Edifice", u"Apartment", u"Room", u"Office", u"Institution"});
	// The verb and the vehicle keep their classes, only the slot changes from Inside to Surface.
	AddAnalysisRule(english, u"By helicopter",
	                GiveRole(IsAny({u"Flying", u"Going", u"DrivingThere", u"Sailing", u"Coming", u"Arriving"}),
	                         CheckSemanticClass(u"Vehicle"), u"Inside", u"Surface"));
	AddSense(english, u"Walking along a river",
	         {CheckSemanticClass(u"Walking"), HasRole(u"Along", IsAny({u"River", u"Beach", u"Riverside"}))},
	         u"Strolling");
	AddSense(english, u"Running out of a house", {CheckSemanticClass(u"RunningOutOf"), HasRole(u"Object", isIndoors)},
	         u"RunningFromPlace");
	// The Aim is what shows that the thing is brought somewhere; without it the verb keeps its
	// class.
	AddSense(english, u"Taking a thing there",
	         {CheckSemanticClass(u"take/TakingSomebodyThere"), HasRole(u"Object", CheckSemanticClass(u"Thing")),
	          HasRole(u"Aim")},
	         u"TakingThere");
	AddSense(english, u"Coming to see somebody", // «пришёл навестить меня»
	         {CheckSemanticClass(u"Seeing"), CheckNot(HasTense()), IsBelow(IsAny({u"Coming", u"Going"})),
	          HasRole(u"Object", IsSomebody())},
	         u"Visiting");
	AddSense(english, u"I'm coming!", // «иду!»
	         {CheckSemanticClass(u"Coming"), CheckSemanteme(u"Ongoing"),
	          HasRole(u"Agent", CheckSemanticClass(u"Speaker")), CheckNot(HasRole(u"Time"))},
	         u"Going");
	// Any child, as in "the country of my parents", shows that a state is meant, so the noun must
	// stand alone, definite and singular.
	AddSense(english, u"Living in the country", // no land, but where there are no towns
	         {CheckSemanticClass(u"Country"), CheckSemanteme(u"Definite"), CheckSemanteme(u"Singular"),
	          CheckNot(CheckChild(NoVariable)), IsBelow(IsAny({u"Living", u"Relocation", u"House"}))},
	         u"Village");
	AddSense(english, u"Putting glasses somewhere", // which are for the eyes
	         {CheckSemanticClass(u"PuttingUpright"),
	          HasRole(u"Object", {CheckSemanticClass(u"Wearable"), CheckNot(CheckSemanticClass(u"Footwear"))})},
	         u"Putting");
	// Placing moves a thing, so "where" asks for its goal: the class becomes Whither and the slot
	// Aim.
	AddAnalysisRule(english, u"Where it is put", // «куда ты положил ключи?»
	                Production({CheckSemanticClass(u"Placing"), CheckChild("where", CheckSemanticClass(u"Where"))},
	                           ModifyVariable("where", {SetSemanticClass(u"Whither"), SetSlot(u"Aim")})));
	// "Went abroad to study": no research.
	AddAnalysisRule(
		english, u"Going somewhere to study",
		Production({CheckSemanticClass(u"Movement"), CheckChild("who", CheckSlot(u"Agent")),
	                CheckChild("study", {CheckSlot(u"Aim"), CheckSemanticClass(u"study/Research"),
	                                     CheckNot(CheckSemanteme(u"Definite")), CheckNot(CheckChild(NoVariable))})},
	               ModifyVariable("study", {SetSemanticClass(u"Schooling"), SetSlot(u"Content"), Default({u"Number"}),
	                                        NameAgain()})));
}

// "Leave it on the table", "takes his umbrella with him".
void addWhatIsLeftAndTaken(CLanguage& english)
{
	// The verb may have come out as any of three senses of "pick up", so all are listed. "Pick up
	// the milk" is definite and may still be lifted from the floor.
	AddSense(english, u"Picking up something to eat", // "pick up some milk on your way home"
	         {IsAny({u"pick up/LiftingThing", u"pick up/Raising", u"pick up/PickingSomebodyUp"}),
	          HasRole(u"Object", {IsAny({u"Food", u"Drink"}), CheckNot(CheckSemanteme(u"Definite"))})},
	         u"Buying");
	// A pronoun doesn't tell whether a place or a thing is left, so a named place decides: "leave
	// it on the table" can only be about a thing.
	AddSense(english, u"Leaving a thing", // "leave it on the table"
	         {CheckSemanticClass(u"LeavingPlace"), HasRole(u"Object", CheckGrammeme(u"Personal")),
	          CheckChild(NoVariable, TellsPlace())},
	         u"LeavingBehind");
	// "Left the house at eight", but "left the country".
	AddSense(english, u"Leaving a house",
	         {CheckSemanticClass(u"LeavingPlace"),
	          HasRole(u"Object", IsAny({u"Edifice", u"Apartment", u"Room", u"Office", u"Institution"}))},
	         u"LeavingBuilding");
	// The empty condition puts no demand on the child, only its slot counts. In "booked a room for
	// two nights" the nights move from Throughout to ForTime.
	AddAnalysisRule(english, u"Booked and borrowed for a while",
	                GiveRole(IsAny({u"Booking", u"Renting", u"RentingHome", u"Borrowing", u"Lending", u"Inviting"}), {},
	                         u"Throughout", u"ForTime"));
	// "Takes his umbrella with him", "brings her dog with her".
	const CCondition isSame = {CheckSlot(u"Company"),
	                           CheckOr({CheckCompareSemanticClass("who"), CheckController("who")})};
	// "With him" may hang on the object instead of the verb, as if it were "his umbrella with
	// him", so both places are searched.
	const CCondition isOfObject = {CheckSlot(u"Object"), CheckChild("same", isSame)};
	// "Who" is bound in Provided, before isSame compares the company with it. Whichever production
	// fits, "same" is deleted after the given action, since taking along already implies the
	// company. "Takes his umbrella with her" fails the comparison and keeps its words.
	const auto together = [&](std::u16string name, const CCondition& deed, const CAction& action) {
		const CAction act = {action, DeleteVariable("same")};
		AddAnalysisRule(english, std::move(name),
		                Provided({deed, CheckChild("who", CheckSlot(u"Agent"))},
		                         FirstOf({Production(CheckChild("same", isSame), act),
		                                  Production(CheckChild(NoVariable, isOfObject), act)})));
	};
	together(u"Taking along", IsAny({u"Taking", u"TakingThere", u"take/TakingSomebodyThere"}),
	         SetSemanticClass(u"TakingAlong"));
	// The empty action leaves the class as it is, so here only "with her" is dropped.
	together(u"Bringing along", CheckSemanticClass(u"Conveyance"), {});
}

void addErrands(CLanguage& english)
{
	// When a living being is sent, the Aim is where he goes: "sent her son to the doctor" stays
	// so. Otherwise the one at the Aim receives the thing, and in "sent a letter to his aunt" she
	// becomes the Addressee.
	AddAnalysisRule(
		english, u"To whom it is sent", // but "sent to London"
		GiveRole({CheckSemanticClass(u"Sending"), CheckNot(HasRole(u"Object", CheckSemanticClass(u"Being")))},
	             CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(), CheckSemanticClass(u"Mentioned")}), u"Aim",
	             u"Addressee"));
	// "The train arrived ten minutes late".
	AddAnalysisRule(english, u"By how long it came late",
	                Production({IsAny({u"Coming", u"Arriving"}), CheckChild("late", CheckSemanticClass(u"Late")),
	                            CheckChild("time", CheckSlot(u"Throughout"))},
	                           {SetSemanticClass(u"BeingLate"), DeleteVariable("late"),
	                            ModifyVariable("time", SetSlot(u"ForTime"))}));
	// "The light is off", "was the radio on?": somebody switched it so.
	for (const auto& [state, deed] : {std::pair(u"BeingOn", u"SwitchingOn"), std::pair(u"BeingOff", u"SwitchingOff")})
		AddAnalysisRule(
			english, std::u16string(state),
			Production({CheckSemanticClass(state),
		                CheckChild("what", {CheckSlot(u"Agent"), CheckNot(CheckSemanticClass(u"Artwork"))})},
		               {SetSemanticClass(deed), ModifyVariable("what", SetSlot(u"Object"))}));
	// The quality is needed, for "have time" tells of no fun. Time and quality go together, as
	// HavingFun holds both.
	AddAnalysisRule(english, u"Having a good time",
	                Production({CheckSemanticClass(u"Having"),
	                            CheckChild("time", {CheckSlot(u"Object"), CheckSemanticClass(u"Time"),
	                                                HasRole(u"Quality", IsAny({u"Good", u"Great", u"Wonderful"}))})},
	                           {SetSemanticClass(u"HavingFun"), DeleteVariable("time")}));
	AddSense(english, u"What happened is reported", // «сообщить о краже»
	         {CheckSemanticClass(u"Reporting"), HasRole(u"Object", CheckSemanticClass(u"Event"))}, u"ReportingEvent");
	AddSense(
		english, u"The way there", // «показать дорогу»
		{CheckSemanticClass(u"way/Way"), CheckSlot(u"Object"), IsBelow(IsAny({u"Showing", u"Knowing", u"Finding"}))},
		u"Road");
	// The Origin decides: from a device, a container or a garment a thing is taken out.
	AddSense(english, u"Taking something out of an oven",
	         {CheckSemanticClass(u"take/Taking"), HasRole(u"Origin", IsAny({u"Device", u"Container", u"Wearable"}))},
	         u"TakingOut");
	// "First" is read as a reason unless it stands below a verb of doing, moving or telling; there
	// it becomes a Time.
	AddAnalysisRule(english, u"What is done first", // «сначала»
	                Production({CheckSemanticClass(u"first/FirstReason"),
	                            IsBelow(IsAny({u"Action", u"Transfer", u"Communication"}))},
	                           {SetSemanticClass(u"At first"), SetSlot(u"Time")}));
}

// Who is moving or seeing somebody, and when it gets cold.
void addChangesOfLife(CLanguage& english)
{
	// "Close the window, it's getting cold", but "the soup got cold".
	AddAnalysisRule(english, u"When it gets cold",
	                Production({CheckSemanticClass(u"GettingColder"),
	                            CheckChild("it", {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter"),
	                                              CheckNot(IsAny({u"Food", u"Drink", u"Meal", u"Liquid"}))})},
	                           {SetSemanticClass(u"Becoming"), DeleteVariable("it"),
	                            NewChild(SetSemanticClass(u"Coldness"), SetSlot(u"Quality"))}));
	// "We want to move", but "I can't move".
	AddSense(english, u"Who wants to move",
	         {CheckSemanticClass(u"move/Movement"), CheckSlot(u"Content"), CheckNot(HasTense()),
	          CheckNot(HasRole(u"Aim")),
	          IsBelow(IsAny({u"Wanting", u"Helping", u"Deciding", u"Planning", u"Needing"}))},
	         u"Relocation");
	// Pronouns such as "he" may have no class below Being, so the semantemes Male and Female are
	// accepted besides, as are the speaker, the listener and "someone". The three rules below that
	// ask for somebody use it.
	const CCondition isSomebody = CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(), CheckSemanteme(u"Male"),
	                                       CheckSemanteme(u"Female"), CheckSemanticClass(u"Someone")});
	// "The car is moving" has nobody as its Agent, and "he is moving slowly" tells by its manner
	// that he only stirs.
	AddSense(english, u"Who is moving",
	         {CheckSemanticClass(u"move/Movement"), CheckSemanteme(u"Ongoing"), HasRole(u"Agent", isSomebody),
	          CheckNot(HasRole(u"Manner"))},
	         u"Relocation");
	// The ongoing form makes the difference: "she's seeing him" against "she sees him".
	AddSense(english, u"Seeing somebody for a while",
	         {CheckSemanticClass(u"Seeing"), CheckSemanteme(u"Ongoing"), HasRole(u"Object", isSomebody)}, u"Dating");
	AddSense(english, u"Where somebody met his wife",
	         {CheckSemanticClass(u"Encounter"),
	          HasRole(u"Object", IsAny({u"Wife", u"Husband", u"Girlfriend", u"Boyfriend"}))},
	         u"GettingAcquainted");
	AddSense(english, u"Whom one can't reach", {CheckSemanticClass(u"reach/Reaching"), HasRole(u"Object", isSomebody)},
	         u"GettingThroughTo");
}

// The thing that a verb is about, or nobody but oneself, tells another verb.
void addOtherVerbs(CLanguage& english)
{
	// "Did you remember to buy eggs?": or has he forgotten it?
	AddAnalysisRule(english, u"What somebody remembered to do",
	                Production({CheckSemanticClass(u"Remembering"), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckChild("deed", {CheckSlot(u"ForPurpose"), CheckNot(HasTense())})},
	                           {SetSemanticClass(u"Forgetting"), SetSemanteme(u"Negative"),
	                            ModifyVariable("deed", SetSlot(u"Content"))}));
	// "In cash" looks like a place, so the money moves from Inside to Instrument. The classes
	// stay.
	AddAnalysisRule(english, u"Paying in cash", // «наличными»
	                GiveRole(CheckSemanticClass(u"Paying"), CheckSemanticClass(u"Cash"), u"Inside", u"Instrument"));
	// English has the word in the singular only. The number is reset before Plural is set, and a
	// plural no longer fits the condition, so the rule doesn't act twice.
	AddAnalysisRule(english, u"News are many", // «новости»
	                Production({CheckSemanticClass(u"News"), CheckSemanteme(u"Singular")},
	                           {Default({u"Number"}), SetSemanteme(u"Plural")}));
	AddSense(english, u"Dreaming by day", {CheckSemanticClass(u"SeeingInDreams"), CheckSemanteme(u"Present")},
	         u"Dreaming");
	// "It took me an hour" is first read as if "me" were taken and "an hour" were the duration.
	// "Me" leaves the slot Object before the hour moves into it, so that the two never share it.
	AddAnalysisRule(english, u"What took somebody time", // «это заняло у меня час»
	                Production({IsAny({u"TakingSomebodyThere", u"TakingThere", u"Taking"}),
	                            CheckChild("whom", {CheckSlot(u"Object"), CheckGrammeme(u"Personal")}),
	                            CheckChild("time", {CheckSlot(u"Throughout"), CheckSemanticClass(u"Period")})},
	                           {SetSemanticClass(u"TakingTime"), ModifyVariable("whom", SetSlot(u"Nearness")),
	                            ModifyVariable("time", SetSlot(u"Object"))}));
	// The same exchange for "give me a minute": "me" goes to Addressee, which has to be empty, and
	// the minute becomes the Object. A time with a preposition, "give him to us for a week", is a
	// real duration and doesn't fit.
	AddAnalysisRule(
		english, u"Whom somebody gives time", // «дай мне минуту»
		Production({CheckSemanticClass(u"Giving"), CheckNot(HasRole(u"Addressee")),
	                CheckChild("whom", {CheckSlot(u"Object"), IsSomebody()}),
	                CheckChild("time", {CheckSlot(u"Throughout"), CheckGrammeme(u"NoPreposition")})},
	               {ModifyVariable("whom", SetSlot(u"Addressee")), ModifyVariable("time", SetSlot(u"Object"))}));
	// The new class has "oneself" in its meaning, so the pronoun must go: "she cut herself"
	// becomes CuttingOneself without an object.
	const auto doToOneself = [&](std::u16string_view deed, std::u16string_view meaning) { // «порезалась»
		AddAnalysisRule(english, std::u16string(meaning),
		                Production({CheckSemanticClass(deed),
		                            CheckChild("self", {CheckSlot(u"Object"), CheckSemanticClass(u"Oneself")})},
		                           {SetSemanticClass(meaning), DeleteVariable("self")}));
	};
	doToOneself(u"Cutting", u"CuttingOneself");
	doToOneself(u"DoingHarm", u"HurtingOneself");
	AddSense(
		english, u"Checking the oil", // no petroleum
		{CheckSemanticClass(u"Petroleum"), IsBelow(IsAny({u"Checking", u"Changing", u"ChangingThings", u"Adding"}))},
		u"Oil");
	// "Is stuck" looks like a passive of "stick". Its present state comes from something that has
	// happened, so the tense is reset and set to Past, and the one who was the Object becomes the
	// Agent. A named Agent would make it a true passive.
	AddAnalysisRule(english, u"Who is stuck",
	                Production({CheckSemanticClass(u"Shoving"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                            CheckChild("what", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"GettingStuck"), Default({u"Tense"}), SetSemanteme(u"Past"),
	                            ModifyVariable("what", SetSlot(u"Agent"))}));
	// Only "a hand" is help. "Needs his hands" is neither indefinite nor singular.
	AddSense(english, u"Who needs a hand",
	         {CheckSemanticClass(u"Hand"), CheckSemanteme(u"Indefinite"), CheckSemanteme(u"Singular"),
	          IsBelow(CheckSemanticClass(u"Needing"))},
	         u"Help");
	// Verb and noun explain each other, so both change at once: what is kept is money, and the
	// change is coins.
	AddAnalysisRule(
		english, u"The change that somebody may keep", // «оставить себе сдачу»
		Production({CheckSemanticClass(u"keep/KeepingThings"),
	                CheckChild("change", {CheckSlot(u"Object"), CheckSemanticClass(u"Change")})},
	               {SetSemanticClass(u"KeepingMoney"), ModifyVariable("change", SetSemanticClass(u"SmallChange"))}));
	const CCondition saidHello = {CheckSlot(u"Content"), CheckSemanticClass(u"SayingHello"),
	                              HasRole(u"Agent", CheckSemanticClass(u"Speaker")), CheckNot(HasRole(u"Object"))};
	// SendingRegards holds the greeting, so the clause with "hello" is deleted, and the one who
	// was told becomes the Object.
	AddAnalysisRule(english, u"Tell her I said hello", // «передай ей привет»
	                Production({IsAny({u"Saying", u"Telling"}), CheckChild("whom", CheckSlot(u"Addressee")),
	                            CheckChild("hello", saidHello)},
	                           {SetSemanticClass(u"SendingRegards"), DeleteVariable("hello"),
	                            ModifyVariable("whom", SetSlot(u"Object"))}));
	// The time tells the clock from the siren: an alarm that went off at six rang to wake
	// somebody, while without a time it stays an AlarmSystem.
	AddAnalysisRule(
		english, u"An alarm at six", // «будильник зазвонил»
		Production({CheckSemanticClass(u"GoingOff"), HasRole(u"Time"),
	                CheckChild("alarm", {CheckSlot(u"Agent"), CheckSemanticClass(u"AlarmSystem")})},
	               {SetSemanticClass(u"Ringing"), ModifyVariable("alarm", SetSemanticClass(u"AlarmClock"))}));
	// The counterpart of the rule for "it's getting cold", which turns GettingColder into Becoming
	// with Coldness. They can't undo each other: that one excludes food and drink and drops its
	// Agent, and this one needs food or drink as the Agent.
	AddAnalysisRule(english, u"What has gone cold",
	                Production({IsAny({u"Becoming", u"GettingSomehow"}), HasRole(u"Agent", IsAny({u"Food", u"Drink"})),
	                            CheckChild("cold", {CheckSlot(u"Quality"), CheckSemanticClass(u"Coldness")})},
	                           {SetSemanticClass(u"GettingColder"), DeleteVariable("cold")}));
	AddSense(english, u"Who goes to do it", CheckSemanticClass(u"GoingAndDoing"), u"Going"); // "go wash your hands"
	// Without an Object nothing is hung anywhere, so a call is ended. "Hang up your coat" has one.
	AddSense(english, u"Who hangs up", {CheckSemanticClass(u"HangingSomething"), CheckNot(HasRole(u"Object"))},
	         u"HangingUp");
	// Who washes nothing else washes himself; "washes the car" has an Object and stays.
	AddSense(english, u"Who washes", {CheckSemanticClass(u"wash/Washing"), CheckNot(HasRole(u"Object"))},
	         u"WashingOneself");
}

// "I don't swim well", "doesn't speak very well".
void addPoorWays(CLanguage& english)
{
	// The denial moves from the verb into the adverb: the polarity is reset and "well" takes a
	// manner that is already negative. Its degree is reset too, as NotVeryWell contains the
	// "very".
	const auto deny = [](const CCondition& well, std::u16string_view manner) {
		return Production(
			CheckChild("well", {CheckSemanticClass(u"DoneWell"), well}),
			{Default({u"Polarity"}), ModifyVariable("well", {SetSemanticClass(manner), Default({u"Degree"})})});
	};
	// "Very well" has to be tried first, since the second alternative excludes only the
	// comparative and would take it as well. "Doesn't speak very well" thus becomes "speaks not
	// very well", and "don't swim well" becomes "swim badly". "Doesn't swim better" fits neither.
	AddAnalysisRule(english, u"What isn't done well",
	                Provided({CheckSemanteme(u"Negative"), CheckGrammeme(u"Verb")},
	                         FirstOf({deny(CheckSemanteme(u"High"), u"NotVeryWell"),
	                                  deny(CheckNot(CheckSemanteme(u"Comparative")), u"badly/Badly")})));
}

// "Where do I pay?", "what do I do now?": who asks doesn't do so yet.
void addDoubts(CLanguage& english)
{
	const CCondition isDeed = {IsAny({u"Action", u"Transfer", u"Communication"}),
	                           CheckSemanteme(u"Question"),
	                           CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Future")}),
	                           CheckNot(CheckSemanteme(u"Ongoing")),
	                           CheckNot(CheckSemanteme(u"Negative")),
	                           CheckNot(CheckChild(NoVariable, CheckSemanticClass(u"HowOften")))};
	// "What" counts only as the Object, since in "what helps?" it is the one who acts. The others
	// may fill any slot.
	const CCondition isAsked =
		CheckOr({IsAny({u"Where", u"Whither", u"How"}), {CheckSlot(u"Object"), CheckSemanticClass(u"What")}});
	AddAnalysisRule(
		english, u"What somebody should do now",
		Production({isDeed, HasRole(u"Agent", CheckSemanticClass(u"Speaker")), CheckChild(NoVariable, isAsked)},
	               Default({u"Tense"})));
	// "Shall I open the window?", "should I call him?", but "shall we go?"
	const CCondition isMe = {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker"), CheckSemanteme(u"Singular")};
	// No question word is needed here, as "shall" itself makes the offer. With "at what time" it
	// would be a question about a plan.
	const CCondition isOffered = {isDeed, CheckGrammeme(u"WithWill"), CheckNot(CheckGrammeme(u"NoAuxiliary")),
	                              CheckNot(HasRole(u"Time", CheckSemanticClass(u"AtWhatTime")))};
	// The speaker has to be singular, which leaves "shall we go?" to mean an invitation.
	AddAnalysisRule(english, u"What somebody offers to do",
	                Production({isOffered, CheckChild(NoVariable, isMe)}, Default({u"Tense"})));
}

} // namespace

// Groups depend on each other through the classes they read and set: addWaysThere makes
// TakingThere, which addWhatIsLeftAndTaken accepts as one of the verbs for taking along. Before a
// class is renamed in one group, look for it in the others.
void English::AddMeaningOfEverydayVerbs(CLanguage& english)
{
	addCausedFeelings(english);
	addIntentions(english);
	addDeedsOfOthers(english);
	addGoodWishes(english);
	addTroubles(english);
	addAbsence(english);
	addExpectations(english);
	addWaysThere(english);
	addWhatIsLeftAndTaken(english);
	addErrands(english);
	addChangesOfLife(english);
	addOtherVerbs(english);
	addPoorWays(english);
	// "Something" is no question, so it becomes the Topic, and the one asked moves from Addressee
	// to Object. "Asked a question" has another object and doesn't fit.
	AddAnalysisRule(english, u"Asking something", // but "asked a question"
	                Production({CheckSemanticClass(u"AskingQuestion"), CheckChild("whom", CheckSlot(u"Addressee")),
	                            CheckChild("what", {CheckSlot(u"Object"), CheckSemanticClass(u"Something")})},
	                           {SetSemanticClass(u"Inquiring"), ModifyVariable("whom", SetSlot(u"Object")),
	                            ModifyVariable("what", SetSlot(u"Topic"))}));
	// "Call me a taxi" is first read like "call me Tom", with the taxi as a name. A vehicle or a
	// doctor can't be one, so "me" becomes the Addressee and the taxi the Object.
	AddAnalysisRule(english, u"Call me a taxi", // nobody is called so
	                Production({CheckSemanticClass(u"Naming"), CheckChild("whom", CheckSlot(u"Object")),
	                            CheckChild("taxi", {CheckSlot(u"Identity"), IsAny({u"Vehicle", u"Doctor"})})},
	                           {SetSemanticClass(u"SummoningHelp"), ModifyVariable("whom", SetSlot(u"Addressee")),
	                            ModifyVariable("taxi", SetSlot(u"Object"))}));
	addDoubts(english);
	AddSense(english, u"What shall be brought", // rather a thing than somebody
	         {CheckSemanticClass(u"BringingAlong"), HasRole(u"Object", IsAny({u"What", u"Something", u"Nothing"}))},
	         u"Bringing");
	// Stopping nothing in particular: "stopped the car" has an Object and "stopped reading" a
	// Content, and both explain themselves.
	const CCondition isAllSaid = {IsAny({u"stop/Stopping", u"Ceasing", u"Halting"}), CheckNot(HasRole(u"Object")),
	                              CheckNot(HasRole(u"Content"))};
	// The first conjunct must tell of a habit, by "used to" or by smoking, and "stop" must be
	// joined to it. Only the second verb changes: "he used to smoke but stopped" means that he
	// gave it up.
	AddAnalysisRule(
		english, u"Who used to do so, but stopped", // «раньше курил, но бросил»
		Production({CheckChild("habit", CheckOr({CheckGrammeme(u"WithUsedTo"), CheckSemanticClass(u"Smoking")})),
	                CheckChild("stop", {CheckConjunctionHead("habit"), isAllSaid})},
	               ModifyVariable("stop", SetSemanticClass(u"QuittingOccupation"))));
	// Without such a habit, "he stopped" means that he stood still. Halting is itself among the
	// verbs of isAllSaid, so a verb already turned into it can still become QuittingOccupation.
	AddSense(english, u"Stopping there", isAllSaid, u"Halting");
	// StayingSomewhere is the act of putting up there, so an ongoing stay becomes a finished deed:
	// course and tense are reset and Past is set.
	AddAnalysisRule(
		english, u"Who is staying at a hotel", // where he has put up
		Production({CheckSemanticClass(u"Staying"), CheckSemanteme(u"Ongoing"),
	                CheckChild(NoVariable, IsAny({u"Hotel", u"Motel"}))},
	               {SetSemanticClass(u"StayingSomewhere"), Default({u"Course", u"Tense"}), SetSemanteme(u"Past")}));
	// "For dinner" is first read as a Manner, as in "had fish for dinner". Below Paying it is what
	// the money is for, so the phrase turns into the meal itself, in the slot Purpose.
	for (const auto& [purpose, meal] : {std::pair(u"For breakfast", u"Breakfast"), std::pair(u"For lunch", u"Lunch"),
	                                    std::pair(u"For dinner", u"Dinner")})
		AddAnalysisRule(
			english, u"Paying " + std::u16string(purpose),
			Production({CheckSlot(u"Manner"), CheckSemanticClass(purpose), IsBelow(CheckSemanticClass(u"Paying"))},
		               {SetSemanticClass(meal), SetSlot(u"Purpose")}));
	// Neither keeps out things, as in "the bread is getting old". "Getting older" is a
	// comparative, which Aging would lose, so it stays too.
	AddAnalysisRule(
		english, u"Who gets old",
		Production({CheckSemanticClass(u"Becoming"), HasRole(u"Agent", CheckNot(CheckSemanteme(u"Neither"))),
	                CheckChild("old", {CheckSlot(u"Quality"), CheckSemanticClass(u"Old"),
	                                   CheckNot(CheckSemanteme(u"Comparative"))})},
	               {SetSemanticClass(u"Aging"), DeleteVariable("old")}));
	// The stranded "about" is a grammeme of the verb and no word with a slot, so "what" was taken
	// for the Object. It is moved to Topic, where "about what" would have put it.
	AddAnalysisRule(english, u"What they are talking about",
	                Production({CheckGrammeme(u"StrandedAbout"), CheckSemanticClass(u"Communication"),
	                            CheckChild("what", {CheckSlot(u"Object"), IsAny({u"What", u"Who"})})},
	                           ModifyVariable("what", SetSlot(u"Topic"))));
	// "We are lost", but "the key is lost".
	AddAnalysisRule(english, u"Who is lost",
	                Production({CheckSemanticClass(u"Lost"), CheckSemanteme(u"Present"),
	                            CheckChild("who", {CheckSlot(u"Bearer"), SpeaksOrListens()})},
	                           {SetSemanticClass(u"GettingLost"), Default({u"Tense"}), SetSemanteme(u"Past"),
	                            ModifyVariable("who", SetSlot(u"Agent"))}));
}
