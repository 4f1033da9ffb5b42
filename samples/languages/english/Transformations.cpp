#include "languages/Transformations.h"
#include "languages/Wording.h"

#include "languages/english/Syntax.h"

// "The girl opened the letter, and it was short" goes on with the letter. "She reads, and he writes" sets one person
// beside another, for which other languages have a conjunction of their own.
static void addContinuation(CLanguage& english)
{
	const std::int32_t comparison = english.ConjunctionRules.AddType(u"Comparison"),
					   addition = english.ConjunctionRules.AddType(u"Addition");
	// "The cat is black and the dog is white", but "she came and he left".
	const CCondition lasts = {
		CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Ongoing"), CheckSemanteme(u"Future")}),
		CheckOr({HasOwnAgent(), HasRole(u"Bearer", {CheckNot(CheckController(NoVariable)),
	                                                CheckNot(CheckCommonChildController(NoVariable))})})};
	AddAnalysisRule(english, u"Clauses side by side without a comma",
	                Production({CheckChild("first", {CheckConjunct(NoVariable, {}, addition), lasts}),
	                            CheckChild("next", {CheckConjunctionHead("first"), CheckGrammeme(u"AfterAnd"), lasts})},
	                           ModifyVariable("next", AddConjunctionHead("first", comparison))));
	const CCondition isNamedBefore = {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}), CheckController("named")};
	// "It is late, and I'm tired": nobody is set beside another.
	const CCondition isIt = {CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter"), CheckNot(CheckController(NoVariable))};
	AddAnalysisRule(
		english, u"A clause beside one that tells of nobody",
		Production({CheckChild("first", {CheckConjunct(NoVariable, {}, comparison), CheckGrammeme(u"Predicate"),
	                                     CheckNot(HasRole(u"Agent", CheckNot(isIt))),
	                                     CheckNot(HasRole(u"Bearer", CheckNot(isIt)))}),
	                CheckChild("next", CheckConjunctionHead("first"))},
	               ModifyVariable("next", AddConjunctionHead("first", addition))));
	AddAnalysisRule(
		english, u"A clause that goes on",
		Production({CheckChild("first", {CheckConjunct(NoVariable, {}, comparison), CheckChild("named")}),
	                CheckChild("next", {CheckConjunctionHead("first"), CheckChild(NoVariable, isNamedBefore)})},
	               ModifyVariable("next", AddConjunctionHead("first", addition))));
}

// "The boy lies", but "the boy lies in bed", and a book only does that.
static void addLies(CLanguage& english)
{
	const CCondition isSomewhere = CheckChild(NoVariable, TellsPlace()),
					 isSomebody = HasRole(u"Agent", CheckOr({CheckSemanticClass(u"Human"), SpeaksOrListens(),
	                                                         CheckSemanteme(u"Male"), CheckSemanteme(u"Female")}));
	AddAnalysisRule(
		english, u"Lies",
		FirstOf({Production({CheckSemanticClass(u"lie/Lying"), isSomebody, CheckNot(isSomewhere)},
	                        SetSemanticClass(u"lie to/TellingLies")),
	             Production({CheckSemanticClass(u"lie to/TellingLies"), isSomewhere, CheckNot(HasRole(u"Object"))},
	                        SetSemanticClass(u"lie/Lying"))}));
	AddAnalysisRule(english, u"Whom somebody lies to",
	                Production({CheckSemanticClass(u"TellingLies"), CheckChild("whom", CheckSlot(u"Aim"))},
	                           ModifyVariable("whom", SetSlot(u"Object"))));
}

void English::DescribeTransformations(CLanguage& english)
{
	// "They read" may be either, and counts as present.
	const CCondition isOnlyPast = {CheckGrammeme(u"Past"), CheckNot(CheckGrammeme(u"Present"))};
	std::vector<CCondition> pastTimes = {HasRole(u"Ago"), HasRole(u"OnEvent", isOnlyPast)};
	for (const std::u16string_view time : {u"Yesterday", u"The day before yesterday", u"Last night", u"Last week",
	                                       u"Last month", u"Last year", u"Last time", u"Long ago"})
		pastTimes.push_back(HasRole(u"Time", CheckSemanticClass(time)));
	// Who "put the book there" or "cut his finger" has done so.
	const CCondition isOver = {CheckGrammeme(u"Past"), CheckOr({CheckOr(pastTimes),
	                                                            {CheckNot(CheckSemanticClass(u"Reading")),
	                                                             CheckNot(CheckSemanticClass(u"State"))}})};
	AddTenseRule(english, FirstOf({Production(isOver, SetSemanteme(u"Past")),
	                               Production(CheckGrammeme(u"Present"), SetSemanteme(u"Present")),
	                               Production(CheckGrammeme(u"Past"), SetSemanteme(u"Past"))}));

	AddViewRule(english);
	AddMeaningOfPieces(english, GetPrepositions(),
	                   {{u"Of", u"Origin"}, // "out | of the house"
	                    {u"By", u"Aim", CheckGrammeme(u"Temporal")},
	                    {u"Into", u"Aim"}});
	// "I'd rather | stay home", "helped him | learn": the bare form of a verb tells of no time. "Took the knife | cut
	// the bread" does.
	const CCondition isBare = {CheckSurfaceSlot(u"Fragment"), CheckGrammeme(u"Unfinished"), CheckSemanteme(u"Present"),
	                           CheckGrammeme(u"NoAuxiliary"), CheckNot(ShowsOnly(u"ThirdPerson"))},
					 isBesidePast = IsBelow(CheckChild(NoVariable, CheckSemanteme(u"Past")));
	AddAnalysisRule(english, u"A bare verb in a piece",
	                Provided(isBare, FirstOf({Production({CheckGrammeme(u"Past"), isBesidePast},
	                                                     {Default({u"Tense"}), SetSemanteme(u"Past")}),
	                                          Production({}, Default({u"Tense"}))})));
	// "He is | the only one who knows": what he is stands elsewhere, and "is" alone would say that he exists.
	const CCondition isOnlyThere = {CheckSurfaceSlot(u"Fragment"), CheckSemanticClass(u"Existence"),
	                                CheckSemanteme(u"Present"), CheckNot(HasRole(u"Identity")),
	                                CheckNot(CheckChild(NoVariable, TellsPlace()))};
	AddAnalysisRule(english, u"A copula without what it tells",
	                Production({isOnlyThere, CheckGrammeme(u"Affirmative"), CheckChild("who")},
	                           ReplaceCurrentConstituent("who", SetSlot(u"Content"))));
	// "Was reading", but not "was written".
	AddAnalysisRule(english, u"Course",
	                Production({CheckGrammeme(u"Predicate"), CheckGrammeme(u"WithBe"), CheckGrammeme(u"Active")},
	                           SetSemanteme(u"Ongoing")));

	// "Wants the boy to sleep": it isn't the boy that is wanted, but that he sleeps.
	const CCondition isNamedAgain = {CheckSurfaceSlot(u"Subject"), CheckController("doer")};
	AddAnalysisRule(
		english, u"What somebody else shall do",
		Production({CheckGrammeme(u"Wishing"), CheckChild("doer", CheckSlot(u"Object")),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", isNamedAgain)})},
	               {DeleteVariable("again"), ModifyVariable("deed", AttachChild("doer", SetSlotOfVariable("again")))}));

	AddNumberRule(english, CheckNot({}));
	AddAnalysisRule(english, u"What others name in the plural", // «мои часы», «похороны были вчера»
	                Production({IsAny({u"Watch", u"Clock", u"Funeral", u"WeighingScale", u"Mustache", u"Sleigh"}),
	                            CheckSemanteme(u"Singular")},
	                           Default({u"Number"})));
	AddNumberOfRelativePronouns(english);
	AddOwnerRules(english);
	AddSexRule(english, CheckNot({}), CheckOr({CheckGrammeme(u"EitherSex"), CheckGrammeme(u"AnySex")}));
	AddIntentionRule(english);
	AddDegreeRule(english);
	AddNegationRule(english);
	addContinuation(english);
	AddAnalysisRule(english, u"Articles",
	                FirstOf({Production(CheckGrammeme(u"WithDefiniteArticle"), SetSemanteme(u"Definite")),
	                         Production(CheckOr({CheckGrammeme(u"WithIndefiniteArticle"), CheckGrammeme(u"WithNo")}),
	                                    SetSemanteme(u"Indefinite"))}));
	// "The girl has no book" doesn't have one.
	const CCondition isOther = CheckNot(CheckGrammeme(u"WithNo")),
					 isBesideOther =
						 CheckOr({CheckConjunctionHead(NoVariable, isOther), CheckConjunct(NoVariable, isOther)});
	const CCondition hasNo = ShowsOnly(u"WithNo"), // what is only understood could have any article
		isNone = {hasNo, CheckNot(isBesideOther)};
	const CCondition isNobody = {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}), isNone};
	AddAnalysisRule(
		english, u"No",
		Provided(CheckGrammeme(u"Predicate"),
	             FirstOf({Production(
							  {CheckNot(CheckSemanticClass(u"Existence")), CheckChild("nobody", isNobody)},
							  {SetSemanteme(u"Negative"), // "no shop is open", but "there is no shop"
	                           ModifyVariable("nobody", NewChild(SetSemanticClass(u"NotAny"), SetSlot(u"Reference")))}),
	                      Production(CheckOr({HasRole(u"Agent", isNone), HasRole(u"Object", isNone),
	                                          HasRole(u"Identity", isNone)}),
	                                 SetSemanteme(u"Negative"))})));

	AddAnalysisRule(english, u"Bread and no milk",
	                Production({hasNo, isBesideOther}, NewChild(SetSemanticClass(u"NotAny"), SetSlot(u"Reference"))));
	// "No bread!": there is none.
	const CCondition isAlone = {CheckOr({CheckSurfaceSlot(u"Heading"), CheckSurfaceSlot(u"Fragment")}), hasNo};
	const CRule nothingThere =
		Production({isAlone, CheckNot(HasRole(u"Reference"))},
	               ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Existence"),
	                                                {SetSlot(u"Content"), SetSemanteme(u"Present"),
	                                                 SetSemanteme(u"Negative"), AttachChild(This, SetSlot(u"Agent"))}));
	DictionaryWriter::CTransformationRules& rules = english.TransformationRules;
	rules.AddAnalysisRule({.Name = u"Nothing there", .Body = rules.Body(nothingThere)});

	// "Charlie's dog": one thing has an article, but a name needs none.
	AddAnalysisRule(english, u"An owner without an article",
	                Production({CheckSemanticClass(u"#UnknownWord/Unknown"), ShowsOnly(u"Singular"),
	                            ShowsOnly(u"Undetermined"), ShowsOnly(u"Possessive")},
	                           SetSemanticClass(u"#UnknownName/Name")));

	addLies(english);
	AddChoiceOfSenses(english);
	AddMeaningOfNations(english);
	AddMeaningOfLightVerbs(english);
	AddMeaningOfEverydayVerbs(english);
	AddMeaningOfRemainders(english);
	AddMeaningOfWishes(english);
	// "And where is Tom?" asks of something else.
	AddAnalysisRule(english, u"And what of that",
	                Production({CheckSemanticClass(u"Question"), CheckChild("and", CheckSemanticClass(u"AndNow"))},
	                           ModifyVariable("and", SetSemanticClass(u"and/AndWhatOf"))));

	AddMeaningOfOnes(english);
	AddMeaningOfQuestions(english);
	AddMeaningOfEmphasis(english);
	AddMeaningOfExclamations(english);
	AddMeaningOfTimes(english);
	AddMeaningOfWeather(english);
	AddMeaningOfThingsToDo(english);
	AddMeaningOfJudgements(english);
	AddMeaningOfParticiples(english);
	AddMeaningOfAdverbialClauses(english);
	AddMeaningOfQuantifiers(english);
	AddMeaningOfThereIs(english);
	AddMeaningOfModals(english);
	AddMeaningOfThoughts(english);
	AddMeaningOfComparisons(english);

	// "It is a cat" and "whose cat is it?" show one, like "this is a cat", even if another thing was named before.
	const CCondition isIt = {CheckGrammeme(u"Personal"), ShowsOnly(u"Neuter")},
					 asksOfIt = {CheckSemanticClass(u"Existence"), HasRole(u"Agent", IsAskedFor())};
	const CCondition isShown = {
		isIt, CheckOr({{CheckSlot(u"Identity"), IsBelow(asksOfIt)},
	                   {CheckSlot(u"Agent"), IsBelow({CheckSemanticClass(u"Existence"), HasRole(u"Identity")})},
	                   // "It depends on the weather", "it takes an hour".
	                   {CheckSlot(u"Agent"), IsBelow(IsAny({u"Depending", u"TakingTime"}))}})};
	const CAction show = SetSemanticClass(u"this/Shown");
	AddAnalysisRule(
		english, u"It is",
		Provided(isShown, FirstOf({Production(CheckController(NoVariable),
	                                          {LeaveNonTreeLinks(This),
	                                           ReplaceCurrentConstituentWithNew(
												   show, {SetSlotOfVariable(This), SetSemanteme(u"Singular")})}),
	                               Production({}, {show, Default({u"Sex"})})})));

	AddAnalysisRule(english, u"Has been to somebody",
	                GiveRole(CheckSemanticClass(u"Existence"), CheckSemanticClass(u"Human"), u"Aim", u"Nearness"));
	AddAnalysisRule(english, u"By the window", // «у окна»
	                GiveRole({}, {CheckGrammeme(u"By"), English::IsBorder()}, u"Beside", u"Nearness"));
	AddAnalysisRule(english, u"Where the bus goes that there is", // "there's a bus to the airport"
	                Production({CheckSemanticClass(u"Existence"),
	                            CheckChild("bus", {CheckSlot(u"Agent"), IsAny({u"Vehicle", u"Road"})}),
	                            CheckChild("aim", CheckSlot(u"Aim"))},
	                           ModifyVariable("bus", AttachChild("aim", SetSlot(u"Aim")))));
	AddAnalysisRule(english, u"Has been to", GiveRole(CheckSemanticClass(u"Existence"), {}, u"Aim", u"Inside"));
	AddAnalysisRule(english, u"Into", GiveRole(IsPlacing(), CheckGrammeme(u"Into"), u"Aim", u"Inside"));

	// "Cuts the bread with a knife", but "went with a knife".
	const CCondition instruments = IsAny({u"Tool", u"Dishware", u"Stationery", u"Weapon", u"Limb"});
	const CCondition isHandling = {CheckSemanticClass(u"Process"), CheckNot(CheckSemanticClass(u"Movement")),
	                               CheckNot(CheckSemanticClass(u"State"))};
	AddAnalysisRule(english, u"With an instrument", GiveRole(isHandling, instruments, u"Company", u"Instrument"));

	// Who speaks "at the meeting" is in it, not near it.
	AddAnalysisRule(english, u"At an event",
	                GiveRole({}, {CheckGrammeme(u"At"), CheckSemanticClass(u"Event")}, u"Nearness", u"Inside"));
}
