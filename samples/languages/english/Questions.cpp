/*
 * Rebuilds questions, exclamations and emphatic sentences whose English form hides what is meant,
 * such as "how much is it" for what it costs. Rules match a clause by its class and children, name
 * the children they need, and then change, move or delete them by those names. Several give the
 * clause another verb, mostly Having, Costing or Existence, and move its parts into the slots that
 * verb needs. Where more than one reading fits, the cases are tried from the narrowest to the
 * widest.
 */
#include "languages/Transformations.h"
#include "languages/english/Syntax.h"

// "I know what other people think": what they think, and not which people.
static void addWhatOthersDo(CLanguage& english)
{
	// The name "what" is given here, two levels below the verb, and used by the rule that follows.
	// Choice in the slot Reference means that "what" was taken as "which people".
	const CCondition areOthers = {CheckSlot(u"Agent"), CheckSemanteme(u"Plural"),
	                              HasRole(u"Quality", CheckSemanticClass(u"Other")),
	                              CheckChild("what", {CheckSlot(u"Reference"), CheckSemanticClass(u"Choice")})};
	// "What" leaves "people" and comes back as the Object of the verb. The verb must have no
	// Object yet, or it would end up with two.
	AddAnalysisRule(english, u"What others do",
	                Production({IsAny({u"Thinking", u"Pondering", u"Saying", u"Doing", u"Wanting"}),
	                            CheckNot(HasRole(u"Object")), CheckChild(NoVariable, areOthers)},
	                           {DeleteVariable("what"), NewChild(SetSemanticClass(u"what/What"), SetSlot(u"Object"))}));
}

// "How beautiful she is!": so much is she.
static void addExclaimedDegrees(CLanguage& english)
{
	const CCondition isExclaimed = {CheckSlot(u"Content"), CheckGrammeme(u"Adjective"),
	                                CheckGrammeme(u"IndirectQuestion"), CheckNot(CheckGrammeme(u"Statement")),
	                                IsBelow(CheckSemanticClass(u"Phrase"))};
	AddAnalysisRule(english, u"So much",
	                Production({isExclaimed, CheckChild("how", CheckSemanticClass(u"HowVeryAsked"))},
	                           {Default({u"Intention"}), ModifyVariable("how", SetSemanticClass(u"so/SoMuch"))}));
}

// Questions with "how much", "how far" and "what time", for which other languages have other verbs.
void English::AddMeaningOfQuestions(CLanguage& english)
{
	addWhatOthersDo(english);
	// "How come" stands beside the clause, not in it. It is deleted, and the clause becomes a
	// question with a Cause of its own: "why do you know her?"
	AddAnalysisRule(english, u"How come", // "how come you know her?"
	                Production({CheckSemanticClass(u"Phrase"), CheckChild("how", CheckSemanticClass(u"HowCome")),
	                            CheckChild("clause", {CheckSlot(u"Content"), CheckGrammeme(u"Predicate")})},
	                           {DeleteVariable("how"), ModifyVariable("clause", {SetSemanteme(u"Question"),
	                                                                             NewChild(SetSemanticClass(u"why/Why"),
	                                                                                      SetSlot(u"Cause"))})}));
	addExclaimedDegrees(english);
	// "How much is the ticket?", "how much are these shoes?"
	const CCondition asksPrice = {CheckSemanticClass(u"Existence"), CheckNot(CheckChild(NoVariable, TellsPlace())),
	                              CheckChild(NoVariable, CheckSemanticClass(u"HowMuchAsked"))};
	// In "how much are these shoes?" the word "these" is taken as the Agent and "shoes" as what
	// they are.
	const CCondition isPointedAt = {CheckChild("these", {CheckSlot(u"Agent"), CheckSemanticClass(u"Shown")}),
	                                CheckChild("things", CheckSlot(u"Identity"))};
	// The case with "these" must come first, since "these" is an Agent and would satisfy the
	// second case as well. There "shoes" becomes the Agent of Costing and gets Pointing in place
	// of the deleted word; "how much is the ticket?" just changes its verb. A clause that tells a
	// place is kept out by asksPrice.
	AddAnalysisRule(
		english, u"How much something is",
		Provided(asksPrice,
	             FirstOf({Production(isPointedAt, {SetSemanticClass(u"Costing"), DeleteVariable("these"),
	                                               ModifyVariable("things", {SetSlot(u"Agent"),
	                                                                         NewChild(SetSemanticClass(u"Pointing"),
	                                                                                  SetSlot(u"Reference"))})}),
	                      Production(HasRole(u"Agent"), SetSemanticClass(u"Costing"))})));
	// "What color do you like?" asks for a thing, "what color is it?" for what something is like.
	for (const auto& [asked, thing] : {std::pair(u"OfWhatColor", u"Color"), std::pair(u"OfWhatSize", u"SizeOfThing")})
		AddAnalysisRule(
			english, u"Which " + std::u16string(thing),
			Production({CheckNot(CheckSemanticClass(u"Existence")), CheckNot(HasRole(u"Object")),
		                CheckChild("what", CheckSemanticClass(asked))},
		               ModifyVariable("what", {SetSemanticClass(thing), SetSlot(u"Object"), SetSemanteme(u"Singular"),
		                                       NewChild(SetSemanticClass(u"Choice"), SetSlot(u"Reference"))})));
	// "How far is it to the airport?"
	AddAnalysisRule(
		english, u"How far it is to a place",
		Production({CheckSemanticClass(u"Existence"), CheckChild(NoVariable, CheckSemanticClass(u"HowFarAsked")),
	                CheckChild("it", {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")}),
	                CheckChild("place", CheckSlot(u"Aim"))},
	               {DeleteVariable("it"), ModifyVariable("place", SetSlot(u"Agent"))}));
	// "How tall are you?": «какой у тебя рост?»
	const CCondition isSomebody = {CheckSlot(u"Bearer"), CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens(),
	                                                              CheckSemanticClass(u"Mentioned")})};
	// "How tall are you?" becomes "you have which height": the Bearer turns into the Agent of
	// Having, and a new Object with Choice does the asking, so "how" is no longer needed. The
	// condition isSomebody leaves out things such as towers, which have no HeightOfBody.
	AddAnalysisRule(
		english, u"How tall somebody is",
		Production({CheckSemanticClass(u"Tall"), CheckChild("how", CheckSemanticClass(u"HowVeryAsked")),
	                CheckChild("who", isSomebody)},
	               {SetSemanticClass(u"Having"), DeleteVariable("how"), ModifyVariable("who", SetSlot(u"Agent")),
	                NewChild(SetSemanticClass(u"HeightOfBody"),
	                         {SetSlot(u"Object"), SetSemanteme(u"Singular"),
	                          NewChild(SetSemanticClass(u"Choice"), SetSlot(u"Reference"))})}));
	// "How far is the school?", "is it far?": where it is, and not what it is like.
	AddAnalysisRule(
		english, u"How far away",
		Production({CheckSemanticClass(u"Distant"), CheckGrammeme(u"Predicate"),
	                CheckChild("how", CheckSemanticClass(u"HowVeryAsked")), CheckChild("what", CheckSlot(u"Bearer"))},
	               {SetSemanticClass(u"Existence"), ModifyVariable("what", SetSlot(u"Agent")),
	                ModifyVariable("how", {SetSlot(u"Inside"), SetSemanticClass(u"how far/HowFarAsked")})}));
	// The counterpart of the rule above for clauses that don't ask. A Manner, as in "very far", or
	// a comparison would be lost or left without its adjective once the clause is Existence, so
	// such clauses are not touched.
	AddAnalysisRule(english, u"Far away",
	                Production({CheckSemanticClass(u"Distant"), CheckGrammeme(u"Predicate"),
	                            CheckNot(HasRole(u"Manner")), CheckNot(CheckSemanteme(u"Comparative")),
	                            CheckNot(CheckSemanteme(u"Superlative")), CheckChild("what", CheckSlot(u"Bearer"))},
	                           {SetSemanticClass(u"Existence"), ModifyVariable("what", SetSlot(u"Agent")),
	                            NewChild(SetSemanticClass(u"Far away"), SetSlot(u"Inside"))}));
	// "Is this the bus to the airport?": it isn't there, but goes there.
	AddAnalysisRule(english, u"Where the bus goes that this is",
	                Production({CheckSemanticClass(u"Existence"),
	                            CheckChild("what", {CheckSlot(u"Identity"), CheckGrammeme(u"Noun")}),
	                            CheckChild("aim", CheckSlot(u"Aim"))},
	                           ModifyVariable("what", AttachChild("aim", SetSlot(u"Aim")))));
	// "The lake is two kilometers from here": «в двух километрах отсюда».
	AddAnalysisRule(
		english, u"How many kilometers away it is",
		Production({CheckSemanticClass(u"Existence"), CheckChild("origin", CheckSlot(u"Origin")),
	                CheckChild("distance", {CheckSlot(u"Identity"), CheckSemanticClass(u"Measure")})},
	               ModifyVariable("distance", {SetSlot(u"Inside"), AttachChild("origin", SetSlot(u"Origin"))})));
	// "Tell me what time it is": «сколько времени».
	AddAnalysisRule(
		english, u"What time it is",
		Production(
			{CheckSemanticClass(u"Existence"),
	         CheckChild("it", {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")}),
	         CheckChild("when", CheckSemanticClass(u"AtWhatTime"))},
			{DeleteVariable("it"), ModifyVariable("when", SetSemanticClass(u"now/Now")),
	         NewChild(SetSemanticClass(u"Time"), {SetSlot(u"Agent"), SetSemanteme(u"Singular"), AskHowMany()})}));
	// "What was the weather like?", "what is your new teacher like?": «какой у тебя новый учитель?»
	const CCondition asksWhatLike = {CheckSemanticClass(u"Existence"),
	                                 CheckChild("what", {CheckSlot(u"Likeness"), CheckSemanticClass(u"What")})};
	// Makes a thing asked about, "which teacher"; the three kinds of answer below share it.
	const CAction which = NewChild(SetSemanticClass(u"Choice"), SetSlot(u"Reference"));
	// Filled in the order in which FirstOf tries the cases: an owned thing, then a present clause
	// with no time or place, then whatever is left.
	std::vector<CRule> rules;
	for (const auto& [his, he] :
	     {std::pair(u"my/Speaker", u"I/Speaker"), std::pair(u"your/Listener", u"you/Listener"),
	      std::pair(u"his/Mentioned", u"he/Mentioned"), std::pair(u"her/Mentioned", u"she/Mentioned"),
	      std::pair(u"their/Mentioned", u"they/Mentioned")})
		rules.push_back(Production(
			CheckChild("thing", {CheckSlot(u"Agent"), CheckChild("whose", CheckSemanticClass(his))}),
			{SetSemanticClass(u"Having"), DeleteVariable("what"), ModifyVariable("thing", {SetSlot(u"Object"), which}),
		     AttachChild("whose", {SetSlot(u"Agent"), SetSemanticClass(he)})}));
	// No more than an Agent is asked for, so this alone also fits the clauses of the cases before
	// it.
	const CCondition isThing = CheckChild("thing", CheckSlot(u"Agent"));
	// A time or a place would vanish together with the clause in the next case, so it has to rule
	// that case out.
	const CCondition isThenOrThere = CheckChild(NoVariable, CheckOr({CheckSlot(u"Time"), TellsPlace()}));
	// "What is the weather like?" shrinks to "which weather?": the thing takes the place and slot
	// of the whole clause, and "what" goes with the clause.
	rules.push_back(Production({CheckSemanteme(u"Present"), CheckNot(isThenOrThere), isThing},
	                           ReplaceCurrentConstituent("thing", {SetSlotOfVariable(This), which})));
	// "What was the weather like?" keeps its verb, because the past would be lost without it;
	// "what" is deleted and the weather gets the Choice.
	rules.push_back(Production(isThing, {DeleteVariable("what"), ModifyVariable("thing", which)}));
	// The shared condition names "what", which the first and last cases delete, so they can't be
	// used without it. "What is your new teacher like?" takes the first case and becomes "which
	// new teacher do you have?", with "your" turned into the Agent "you".
	AddAnalysisRule(english, u"What something is like", Provided(asksWhatLike, FirstOf(rules)));
}

// "What a beautiful garden you have!": you have it.
void English::AddMeaningOfExclamations(CLanguage& english)
{
	// The owner is named here, inside the description, so that it can be taken out before the
	// description is deleted.
	const CCondition isHad = {CheckSlot(u"Description"), CheckSemanticClass(u"Having"),
	                          CheckChild("who", CheckSlot(u"Agent"))};
	// The garden is on top and "you have" describes it; afterwards Having is on top, with "you" as
	// its Agent and the garden as its Object. The new verb takes the garden's slot before the
	// garden gets its own, and "who" is moved before "having" is deleted, or it would go too.
	AddAnalysisRule(
		english, u"What a thing somebody has",
		Production({HasRole(u"Reference", CheckSemanticClass(u"WhatA")), CheckChild("having", isHad)},
	               ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Having"),
	                                                {SetSlotOfVariable(This), SetSemanteme(u"Present"),
	                                                 AttachChild("who", SetSlot(u"Agent")), DeleteVariable("having"),
	                                                 AttachChild(This, SetSlot(u"Object"))})));
}

// "It was my brother who broke the window": he did.
void English::AddMeaningOfEmphasis(CLanguage& english)
{
	const CCondition isIt = {CheckSlot(u"Agent"), CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")};
	// Somebody known has to be named. "It was a man who lived here" may just describe him, and is
	// left as it is.
	const CCondition isKnown =
		CheckOr({HasRole(u"Possessor"), CheckGrammeme(u"ProperNoun"), CheckGrammeme(u"Personal")});
	// "Again" is the relative word, which stands for the person a second time and shows what part
	// he has in the deed.
	const CCondition isDeed = {CheckSlot(u"Description"), CheckGrammeme(u"RelativeClause"),
	                           CheckChild("again", CheckGrammeme(u"Relative"))};
	// The deed takes the place of "it was", and the person takes the slot of the relative word:
	// "who" is an Agent, so "my brother" becomes the Agent of "broke".
	AddAnalysisRule(english, u"Who it was that did so",
	                Production({CheckSemanticClass(u"Existence"), CheckChild(NoVariable, isIt),
	                            CheckChild("who", {CheckSlot(u"Identity"), isKnown, CheckChild("deed", isDeed)})},
	                           ReplaceCurrentConstituent("deed", {SetSlotOfVariable(This), DeleteVariable("again"),
	                                                              AttachChild("who", SetSlotOfVariable("again"))})));
}
