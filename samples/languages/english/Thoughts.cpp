/*
 * Reshapes what was read in English until its structure suits languages that say it differently. A
 * rule names children through CheckChild, such as "deed" or "who", and its actions then move,
 * change or delete them by these names, so a name must be the same on both sides.
 * AddMeaningOfThoughts gathers the static helpers, grouped by subject; AddMeaningOfThingsToDo is
 * called on its own and deals mostly with infinitives that tell a purpose. Some rules look for a
 * meaning that another rule sets, as the one for being late does with Forgiving.
 */
#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// What somebody thinks, hopes, wishes or is sorry for: other languages often tell it in another way.

// "What do you think he said?" asks what he said: «как ты думаешь, что он сказал?»
static void addOpinions(CLanguage& english)
{
	// One question becomes two: Thinking is asked about with a new "how", and the content becomes
	// a question of its own. "What do you think he said?" is then built like "how do you think,
	// what did he say?"
	AddAnalysisRule(english, u"What somebody thinks it is",
	                Production({CheckGrammeme(u"Guessing"), CheckChild("fact", CheckSlot(u"Content"))},
	                           {NewChild(SetSemanticClass(u"how/How"), SetSlot(u"Manner")),
	                            ModifyVariable("fact", SetSemanteme(u"Question"))}));
	// "It seems that he sleeps" becomes "he sleeps" with "it seems" as a comment. The fact takes
	// over the slot that Seeming had in its own parent, so this works inside a longer sentence
	// too. The Agent must be a pronoun that can only be neuter; "he seems" is left to another
	// rule.
	AddAnalysisRule(
		english, u"It seems that",
		Production({CheckSemanticClass(u"Seeming"),
	                CheckChild(NoVariable, {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")}),
	                CheckChild("fact", CheckSlot(u"Content"))},
	               ReplaceCurrentConstituent("fact", {SetSlotOfVariable(This),
	                                                  NewChild(SetSemanticClass(u"It seems"), SetSlot(u"Comment"))})));
	// The infinitive in "pretended to sleep" has no tense, but the clause that replaces it needs
	// one. It is the present even after a past verb, since both happen at once.
	AddAnalysisRule(english, u"What somebody pretends to do", // «притворился, что спит»
	                Production({CheckSemanticClass(u"Pretending"), CheckGrammeme(u"Intending"),
	                            CheckChild("deed", CheckSlot(u"Content"))},
	                           ModifyVariable("deed", SetSemanteme(u"Present"))));
	AddAnalysisRule(
		english, u"Who thinks so", // «я так думаю»
		Production(CheckSemanticClass(u"ThinkingSo"),
	               {SetSemanticClass(u"Thinking"), NewChild(SetSemanticClass(u"SoStrongly"), SetSlot(u"Manner"))}));
	// "So" only stands in for what is hoped, and «надеюсь» says nothing in its place. Where a real
	// content is told, the rule keeps away.
	AddAnalysisRule(english, u"Who hopes so", // «надеюсь»
	                Production({CheckSemanticClass(u"Hoping"), CheckNot(HasRole(u"Content")),
	                            CheckChild("so", IsAny({u"LikeThat", u"SoMuch"}))},
	                           DeleteVariable("so")));
	AddAnalysisRule(english, u"Having no idea",
	                Production(CheckSemanticClass(u"HavingNoIdea"),
	                           {SetSemanticClass(u"know/Knowing"), SetSemanteme(u"Negative")}));
	// A verb that is negative already is passed over: "doesn't disagree" would otherwise come out
	// as "doesn't agree", the opposite.
	AddAnalysisRule(english, u"Who disagrees", // «я не согласен»
	                Production({CheckSemanticClass(u"Disagreeing"), CheckNot(CheckSemanteme(u"Negative"))},
	                           {SetSemanticClass(u"Agreeing"), SetSemanteme(u"Negative")}));
	// "I like the way he talks": how he does.
	AddAnalysisRule(english, u"How somebody likes something to be done",
	                Production({CheckSemanticClass(u"Emotion"), CheckNot(HasRole(u"Object")),
	                            CheckNot(HasRole(u"Content")), CheckChild("way", CheckSlot(u"InManner"))},
	                           ModifyVariable("way", {SetSlot(u"Content"), SetSemanteme(u"Question"),
	                                                  NewChild(SetSemanticClass(u"how/How"), SetSlot(u"Manner"))})));
}

// "I hope it doesn't rain" tells of what is still to come, but "I hope you are well" of now.
static void addHopes(CLanguage& english)
{
	const CCondition lasts = CheckOr({{CheckSemanticClass(u"State"), CheckNot(CheckSemanticClass(u"Precipitating"))},
	                                  CheckSemanticClass(u"Quality"),
	                                  CheckSemanteme(u"Ongoing")});
	AddAnalysisRule(english, u"What somebody hopes for",
	                Production({CheckSlot(u"Content"), CheckSemanteme(u"Present"), CheckNot(lasts),
	                            IsBelow(CheckSemanticClass(u"Hoping"))},
	                           SetSemanteme(u"Future")));
}

// "I wish you were here", "I wish I could sing": who could would do so.
static void addVainWishes(CLanguage& english)
{
	// "Were" is past in form and not in time, so the tense of the wish is set back, and Supposed
	// on the verb of wishing tells that it isn't so.
	AddAnalysisRule(english, u"What somebody wishes it were",
	                Production({CheckSemanticClass(u"wish/Wanting"), CheckChild("wish", CheckSlot(u"Content"))},
	                           {SetSemanteme(u"Supposed"), ModifyVariable("wish", Default({u"Tense"}))}));
	const CCondition isSame = {CheckSlot(u"Agent"), CheckCompareSemanticClass("who")};
	const CCondition isDeed = {CheckSlot(u"Content"), CheckChild("doer", CheckSlot(u"Agent"))};
	const CCondition isAble = {CheckSlot(u"Content"), CheckSemanticClass(u"Ability"),
	                           CheckNot(CheckSemanteme(u"Negative")), CheckChild(NoVariable, isSame),
	                           CheckChild("deed", isDeed)};
	const CAction nameAgain = NameAgain();
	// "Sing" moves from below "could" to the verb of wishing and loses its own Agent, which would
	// only repeat "who". It has to be moved before "able" is deleted, or it would go with it.
	AddAnalysisRule(
		english, u"What somebody wishes he could do",
		Production(
			{CheckSemanticClass(u"wish/Wanting"), CheckChild("who", CheckSlot(u"Agent")), CheckChild("able", isAble)},
			{AttachChild("deed", {SetSlot(u"Content"), SetSemanteme(u"Ongoing"), DeleteVariable("doer"), nameAgain}),
	         DeleteVariable("able")}));
}

// "I'm sorry I'm late" asks to be forgiven, but "I'm sorry he is ill" doesn't.
static void addApologies(CLanguage& english)
{
	const CCondition isOwnFault = {
		CheckSlot(u"Content"), HasTense(),
		CheckChild(NoVariable, {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}), CheckSemanticClass(u"Speaker")})};
	// The sentence turns round: the speaker is sorry, but it is the listener who is told to
	// forgive. So "who" becomes "you", without the number of "I", and the verb drops its tense for
	// a command.
	AddAnalysisRule(
		english, u"Who is sorry for his own fault",
		Production({CheckSemanticClass(u"BeingSorry"), CheckSemanteme(u"Present"), CheckChild(NoVariable, isOwnFault),
	                CheckChild("who", {CheckSlot(u"Agent"), CheckSemanticClass(u"Speaker")})},
	               {SetSemanticClass(u"Forgiving"), Default({u"Tense"}), SetSemanteme(u"Command"),
	                ModifyVariable("who", {SetSemanticClass(u"you/Listener"), Default({u"Number"})})}));
	AddAnalysisRule(english, u"Who asks to be forgiven has been late", // "sorry I'm late"
	                Production({CheckSemanticClass(u"BeingLate"), CheckSlot(u"Content"), CheckSemanteme(u"Present"),
	                            IsBelow(CheckSemanticClass(u"Forgiving"))},
	                           SetSemanteme(u"Past")));
}

// "She is good at cooking" cooks well, who "can't wait to see" somebody is impatient, and "what does he look like?"
// asks how he looks.
static void addWaysOfDoing(CLanguage& english)
{
	// Finds the unspoken subject of the deed, the one that has a controller; it must give way to
	// the person who is named.
	const CCondition isAgain = {CheckSurfaceSlot(u"Subject"), CheckController(NoVariable)};
	// "She is good at cooking" has "she" as Bearer and "cooking" as Content. The deed takes the
	// place of the skill, with its slot and its tense, since "cooking" has none of its own. Then
	// the empty subject goes, "she" becomes the Agent and "well" is added: "she cooks well".
	for (const auto& [skill, manner] :
	     {std::pair(u"DoingWell", u"well/DoneWell"), std::pair(u"DoingBadly", u"badly/Badly")})
		AddAnalysisRule(english, u"Doing it " + std::u16string(manner),
		                Production({CheckSemanticClass(skill), CheckChild("who", CheckSlot(u"Bearer")),
		                            CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", isAgain)})},
		                           ReplaceCurrentConstituent(
									   "deed", {SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
		                                        DeleteVariable("again"), AttachChild("who", SetSlot(u"Agent")),
		                                        NewChild(SetSemanticClass(manner), SetSlot(u"Manner"))})));
	// The denial may lie in the word, as in the class "can't/Ability", or in the polarity of
	// "can". It is part of being impatient already, so Polarity is set back; otherwise the result
	// would say that somebody isn't impatient. What he can't wait to do becomes the content.
	AddAnalysisRule(english, u"Who can't wait",
	                Production({CheckOr({CheckSemanticClass(u"can't/Ability"),
	                                     {CheckSemanticClass(u"Ability"), CheckSemanteme(u"Negative")}}),
	                            CheckChild("waiting", {CheckSlot(u"Content"), CheckSemanticClass(u"Waiting")}),
	                            CheckChild("deed", CheckSlot(u"ForPurpose"))},
	                           {SetSemanticClass(u"BeingImpatient"), Default({u"Polarity"}), DeleteVariable("waiting"),
	                            ModifyVariable("deed", SetSlot(u"Content"))}));
	// Goes from the narrowest case to the widest. With "what" the verb asks how somebody looks; in
	// the others he is similar to somebody and becomes Bearer. "Just" must be tried before the
	// plain case, which would match too and leave the word behind instead of turning it into a
	// high degree.
	AddAnalysisRule(
		english, u"How somebody looks",
		FirstOf({Production({CheckSemanticClass(u"HavingLooks"),
	                         CheckChild("what", {CheckSlot(u"Object"), CheckSemanticClass(u"What")})},
	                        {SetSemanticClass(u"LookingSomehow"),
	                         ModifyVariable("what", {SetSemanticClass(u"how/How"), SetSlot(u"Manner")})}),
	             Production({CheckSemanticClass(u"HavingLooks"), CheckChild("who", CheckSlot(u"Agent")),
	                         CheckChild("just", CheckSemanticClass(u"just/Simply"))}, // "looks just like him"
	                        {SetSemanticClass(u"Similar"), ModifyVariable("who", SetSlot(u"Bearer")),
	                         SetSemanteme(u"High"), DeleteVariable("just")}),
	             Production({CheckSemanticClass(u"HavingLooks"), CheckChild("who", CheckSlot(u"Agent"))},
	                        {SetSemanticClass(u"Similar"), ModifyVariable("who", SetSlot(u"Bearer"))})}));
	// The command "enjoy it!" is left out, since nobody can be told to like something.
	AddAnalysisRule(english, u"What somebody enjoys he likes",
	                Production({CheckSemanticClass(u"enjoy/Enjoying"), CheckNot(CheckSemanteme(u"Command"))},
	                           SetSemanticClass(u"like/Liking")));
}

// "I need a book to read", "they want a place to sleep": it is there for that, and does nothing itself.
static void addThingsWanted(CLanguage& english)
{
	const CCondition isThing = {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"), CheckNot(IsSomebody()),
	                            CheckNot(IsAny({u"Institution", u"MoneyHouse"}))};
	// An indefinite thing is enough by itself, unless the deed is an occurrence, existence or
	// quality: those can be true of a thing, so it may well be their subject.
	const CCondition isSome = {CheckChild("thing", {isThing, CheckNot(CheckSemanteme(u"Definite"))}),
	                           CheckNot(IsAny({u"Occurrence", u"Existence", u"Quality"}))};
	const CCondition isDoneWithThis = {CheckChild("thing", isThing), HasRole(u"Object")},
					 isDoneWithSomebody = {CheckChild("thing", CheckSlot(u"Agent")),
	                                       CheckGrammemeComplement(u"NotStranded")};
	const CAction nameAgain = NameAgain();
	// Lifts "thing" out of the deed and makes it the object of needing, while the deed itself
	// turns from content into purpose. Each of the three conditions names the child "thing", so
	// the action works whichever of them matched. A clause with a tense is a real content and
	// stays.
	AddAnalysisRule(
		english, u"What something is wanted for",
		Production(
			{IsAny({u"Needing", u"Wanting"}), CheckGrammeme(u"Wishing"), CheckChild("who", CheckSlot(u"Agent")),
	         CheckChild("deed", {CheckSlot(u"Content"), CheckNot(HasTense()),
	                             CheckOr({isSome, isDoneWithThis, isDoneWithSomebody})})},
			{AttachChild("thing", SetSlot(u"Object")), ModifyVariable("deed", {SetSlot(u"ForPurpose"), nameAgain})}));
}

// "There is nothing to eat", "I have a lot of work to do", "it's too late to call him".
void English::AddMeaningOfThingsToDo(CLanguage& english)
{
	// Any subject in the surface slot will do here, whatever controls it; addWaysOfDoing asks for
	// a controller too.
	const CCondition isAgain = CheckSurfaceSlot(u"Subject");
	const CCondition isDeed = {CheckSlot(u"ForPurpose"), CheckChild("again", isAgain)};
	// "Surprised to see him" has the form of a purpose, but the seeing comes first and causes the
	// surprise.
	AddAnalysisRule(english, u"What somebody is surprised to see", // «удивился, увидев его»
	                Production({CheckSlot(u"ForPurpose"), CheckGrammeme(u"Dependent"),
	                            IsBelow(CheckSemanticClass(u"ChangeOfMood"))},
	                           SetSlot(u"AfterEvent")));
	// "He seems to know" is lifted like "it seems that", but "he" stands above the deed. The empty
	// subject is removed, "he" takes its slot, and only then does the deed replace Seeming, with
	// its slot and tense. Replacing first would leave "he" behind.
	AddAnalysisRule(
		english, u"What somebody seems to do", // «он, кажется, всё знает»
		Production(
			{CheckSemanticClass(u"Seeming"), CheckChild("who", CheckSlot(u"Agent")), CheckChild("deed", isDeed)},
			{DeleteVariable("again"), ModifyVariable("deed", AttachChild("who", SetSlotOfVariable("again"))),
	         ReplaceCurrentConstituent("deed", {SetSlotOfVariable(This), CopySemanticCategory(This, u"Tense"),
	                                            NewChild(SetSemanticClass(u"It seems"), SetSlot(u"Comment"))})}));
	// "It was a pleasure to meet you": "it" and "pleasure" are dropped because Pleasant says both,
	// and the meeting becomes what was pleasant.
	AddAnalysisRule(english, u"A pleasure to do", // «было приятно познакомиться»
	                Production({CheckSemanticClass(u"Existence"), CheckChild("it", CheckSlot(u"Agent")),
	                            CheckChild("pleasure", {CheckSlot(u"Identity"), CheckSemanticClass(u"Pleasure")}),
	                            CheckChild("deed", isDeed)},
	                           {SetSemanticClass(u"Pleasant"), DeleteVariable("it"), DeleteVariable("pleasure"),
	                            ModifyVariable("deed", {SetSlot(u"Content"), DeleteVariable("again")})}));
	// Only "it" can be the Agent here: in "it's too late to call him" the hour is late, while in
	// "he is too late" a person is, and that keeps BeingLate.
	AddAnalysisRule(
		english, u"Too late to do so",
		Production({CheckSemanticClass(u"BeingLate"),
	                CheckChild("it", {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")}),
	                CheckChild("deed", isDeed)},
	               {SetSemanticClass(u"Lateness"),
	                ModifyVariable("deed", {SetSlot(u"Content"), DeleteVariable("again")}), DeleteVariable("it")}));
	AddAnalysisRule(
		english, u"What to wear", // «что надеть»
		Production({CheckSemanticClass(u"Wearing"),
	                CheckOr({{CheckGrammeme(u"WithTo"), CheckGrammeme(u"IndirectQuestion"),
	                          CheckNot(CheckGrammeme(u"Statement"))},
	                         IsBelow(CheckOr({{CheckSemanticClass(u"Advisability"), CheckSemanteme(u"Question")},
	                                          CheckSemanticClass(u"Nothing"),
	                                          HasRole(u"Object", CheckSemanticClass(u"Nothing"))}))})},
	               SetSemanticClass(u"PuttingOn")));
	AddAnalysisRule(
		english, u"Something to tell", // «мне нужно кое-что тебе сказать»
		Production({CheckSemanticClass(u"Having"),
	                CheckChild("something", {CheckSlot(u"Object"), CheckSemanticClass(u"Something")}),
	                CheckChild("deed", {CheckSlot(u"ForPurpose"), IsAny({u"Communication", u"Showing"})})},
	               {SetSemanticClass(u"Needing"),
	                ModifyVariable("deed", {SetSlot(u"Content"), AttachChild("something", SetSlot(u"Object"))})}));
	// "Do" with an object of its own tells more than "work" and must stay.
	const CCondition isDone = {CheckSlot(u"ForPurpose"), CheckSemanticClass(u"Doing"), CheckNot(HasRole(u"Object"))};
	// "Nothing to do" is kept out, as "has nothing" without the deed would mean something else.
	const CCondition hasWork = {CheckSemanticClass(u"Having"),
	                            HasRole(u"Object", CheckNot(IsAny({u"Nothing", u"Nobody"})))};
	AddAnalysisRule(
		english, u"Work to do",
		Provided(hasWork, FirstOf({Production(CheckChild("deed", {isDone, CheckChild("today", CheckSlot(u"Time"))}),
	                                          {AttachChild("today", SetSlot(u"Time")), DeleteVariable("deed")}),
	                               Production(CheckChild("deed", isDone), DeleteVariable("deed"))})));
}

// Several of these rules look for Ability, the meaning of "can" and "could", and thus count on the
// modals being understood beforehand.
void English::AddMeaningOfThoughts(CLanguage& english)
{
	addOpinions(english);
	addHopes(english);
	addVainWishes(english);
	addApologies(english);
	addWaysOfDoing(english);
	addThingsWanted(english);
}
