#include "languages/Wording.h"

#include "languages/english/Syntax.h"

// The forms of an English translation: tenses and their auxiliaries, articles, owners and prepositions.

// "Reads" or "read", and auxiliaries where these don't do: "will read", "does she read", "does not read", "is written",
// "is old".
static void addTenses(CLanguage& english)
{
	const auto withAuxiliary = [](std::u16string_view form, const CAction& ofVerb = {}) {
		return FirstOf(
			{Production(CheckSemanteme(u"Past"), {SetGrammeme(form), SetGrammeme(u"PastAuxiliary"), ofVerb}),
		     Production(CheckSemanteme(u"Present"), {SetGrammeme(form), SetGrammeme(u"PresentAuxiliary"), ofVerb})});
	};
	// Not in "is he a teacher?", "who reads?" and "asks where the girl reads".
	const CCondition asks = {CheckSemanteme(u"Question"), CheckNot(HasRole(u"Agent", IsAskedFor())),
	                         CheckNot(IsIndirectQuestion())};
	const CCondition needsDo = {CheckGrammeme(u"WithDo"), CheckOr({asks, CheckSemanteme(u"Negative")}),
	                            CheckNot(CheckOr({CheckSemanticClass(u"Existence"), CheckSemanticClass(u"Ability"),
	                                              CheckGrammeme(u"Able"), CheckGrammeme(u"PhraseWithBe")}))};
	// "She said that he would come", "I thought that he slept".
	const CCondition isToldOfPast = English::IsToldOfPast();
	AddWordingRule(
		english, u"Present in the past",
		Production({isToldOfPast, CheckSemanteme(u"Present")}, {Default({u"Tense"}), SetSemanteme(u"Past")}));
	AddWordingRule(english, u"Future",
	               Provided(CheckSemanteme(u"Future"), FirstOf({Production(isToldOfPast, SetGrammeme(u"WithWould")),
	                                                            Production({}, SetGrammeme(u"WithWill"))})));
	const CCondition isGoingOn = {CheckSemanteme(u"Ongoing"), CheckNot(CheckSemanticClass(u"Existence")),
	                              CheckGrammeme(u"Verb"), CheckGrammeme(u"Active"), CheckGrammeme(u"WithBe")};
	AddWordingRule(
		english, u"Tense of what goes on", // "is reading"
		Provided(isGoingOn, withAuxiliary(u"WithBe", {SetGrammeme(u"Participle"), SetGrammeme(u"Present")})));
	AddWordingRule(
		english, u"Tense with be",
		Provided({CheckOr({CheckGrammeme(u"Adjective"), CheckGrammeme(u"Passive")}), CheckGrammeme(u"WithBe")},
	             withAuxiliary(u"WithBe")));
	AddWordingRule(
		english, u"Tense with don't",
		Provided({needsDo, CheckSemanteme(u"Negative"), CheckGrammeme(u"Negated")}, withAuxiliary(u"WithDont")));
	AddWordingRule(english, u"Tense with do", Provided(needsDo, withAuxiliary(u"WithDo")));
	AddWordingRule(
		english, u"Tense without an auxiliary",
		Provided(
			{CheckGrammeme(u"Verb"), CheckGrammeme(u"NoAuxiliary")},
			FirstOf({Production(CheckSemanteme(u"Past"), {SetGrammeme(u"NoAuxiliary"), SetGrammeme(u"Past")}),
	                 Production(CheckSemanteme(u"Present"), {SetGrammeme(u"NoAuxiliary"), SetGrammeme(u"Present")})})));
}

static constexpr std::u16string_view wishesForAction = u"WishesForAction";

// "Wants the boy to sleep": who shall do it is named beside the verb that wants it.
static void addWishes(CLanguage& english)
{
	const CCondition tells = IsAny({u"Asking", u"TellingToDo"});
	const CCondition wishes = CheckOr({CheckSemanticClass(u"Wanting"), tells});
	const CCondition isSomebodyElse = {CheckSlot(u"Agent"), CheckNot(CheckController("wisher")),
	                                   CheckNot(CheckCommonChildController(NoVariable))};
	const CAction nameAgain = NewChild(CopyExactClass("doer"), {SetSlot(u"Agent"), AddController("doer")});
	AddWordingRule(english, u"What somebody else shall do",
	               Production({wishes, CheckNot(HasRole(u"Object")), CheckChild("wisher", CheckSlot(u"Agent")),
	                           CheckChild("deed", {IsInfinitive(), CheckChild("doer", isSomebodyElse)})},
	                          {AddProperty(wishesForAction), AttachChild("doer", SetSlot(u"Object")),
	                           ModifyVariable("deed", nameAgain)}));
	// «Попроси его, чтобы он помог»: he is named once.
	AddWordingRule(english, u"Who shall do what is asked of him",
	               Production({tells, CheckChild("asked", CheckSlot(u"Object")),
	                           CheckChild("deed", {IsInfinitive(), CheckChild("he", CheckSlot(u"Agent"))})},
	                          {DeleteVariable("he"),
	                           ModifyVariable("deed", NewChild(CopyExactClass("asked"),
	                                                           {SetSlot(u"Agent"), AddController("asked")}))}));
	// "Wants the boy to buy and read the book".
	const CCondition isSamePerson = {CheckSlot(u"Agent"), CheckNot(CheckController(NoVariable)),
	                                 CheckCompareSemanticClass("asked")};
	AddWordingRule(english, u"What he shall do besides",
	               Production({CheckProperty(wishesForAction), CheckChild("asked", CheckSlot(u"Object")),
	                           CheckChild("deeds", {IsInfinitive(), CheckConjunctionHead(NoVariable),
	                                                CheckChild("again", isSamePerson)})},
	                          {DeleteVariable("again"),
	                           ModifyVariable("deeds", NewChild(CopyExactClass("asked"),
	                                                            {SetSlot(u"Agent"), AddController("asked")}))}));
}

static CCondition wantsSomebodyToAct()
{
	return CheckOr({CheckSemanticClass(u"Asking"), CheckSemanticClass(u"TellingToDo"), CheckProperty(wishesForAction)});
}

// "Cats sleep" says it of all cats. "The cats slept", "the cats see a dog", "the cats are old" and "gives the cats a
// book" speak of some that are known.
static CCondition addKnownGroups(CLanguage& english)
{
	const std::u16string_view isParticular = u"IsParticular";
	AddWordingRule(english, u"A particular event",
	               Production(CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Future"), CheckSemanteme(u"Ongoing"),
	                                   CheckSemanticClass(u"Existence"), CheckSemanticClass(u"Wanting"),
	                                   CheckSemanticClass(u"Lying"), HasRole(u"Object", CheckSemanteme(u"Singular"))}),
	                          AddProperty(isParticular)));
	const CCondition doesSomethingParticular = {CheckSlot(u"Agent"), IsBelow(CheckProperty(isParticular))};
	const CCondition isAsked = {CheckSlot(u"Object"), IsBelow(wantsSomebodyToAct())};
	return {CheckSemanteme(u"Plural"), CheckNot(CheckSemanteme(u"Indefinite")), CheckNot(HasRole(u"Quantity")),
	        CheckOr({CheckSlot(u"Bearer"),
	                 CheckSlot(u"Possessor"),
	                 CheckSlot(u"Addressee"),
	                 CheckSlot(u"Group"), // "one of the girls"
	                 {CheckSlot(u"Agent"), HasRole(u"Description")},
	                 doesSomethingParticular,
	                 isAsked})};
}

static CCondition isRelative() { return IsAny({u"Kinsman", u"Kinswoman", u"Kin"}); }
// "Mother sleeps": a name, nearly.
static CCondition isNamedLikeThat() { return IsAny({u"Father", u"Mother", u"Grandfather", u"Grandmother"}); }

// Nothing tells whose it is.
static CCondition isAnybodys()
{
	return CheckNot(CheckOr({CheckSemanteme(u"Definite"), CheckSemanteme(u"Indefinite"), HasRole(u"Possessor"),
	                         HasRole(u"Reference"), HasRole(u"Quantity"), HasRole(u"Whole"), HasRole(u"Matter"),
	                         CheckController(NoVariable)})); // «отец просит нас ждать его»
}

// «Сестра прислала письмо», «мы с женой»: mostly the relatives of who speaks. But "mother sleeps".
static void addRelativesOfSpeaker(CLanguage& english)
{
	const CCondition isSomebodys = {CheckOr({isRelative(), IsAny({u"Colleague", u"Neighbor"})}), isAnybodys(),
	                                CheckSemanteme(u"Singular")};
	const CCondition isClose = CheckOr({isRelative(), CheckSemanticClass(u"Friend")});
	const CAction mine = NewChild(SetSemanticClass(u"my/Speaker"), {SetSlot(u"Possessor"), SetSemanteme(u"Singular")});
	AddWordingRule(
		english, u"My relatives",
		Production({isSomebodys, CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer"), CheckSlot(u"Possessor")}),
	                CheckNot(isNamedLikeThat())},
	               mine));
	AddWordingRule(english, u"My parents", // «родители живут в деревне»
	               Production({IsAny({u"Parent", u"Grandparent"}), isAnybodys(), CheckSemanteme(u"Plural"),
	                           CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer"), CheckSlot(u"Possessor")})},
	                          mine));
	const CCondition isToMe = {CheckOr({CheckSlot(u"Addressee"), CheckSlot(u"Object")}),
	                           CheckSemanticClass(u"Speaker")};
	AddWordingRule(
		english, u"My friends", // «друзья подарили мне книгу»
		Production({CheckChild(NoVariable, isToMe),
	                CheckChild("friends", {CheckSlot(u"Agent"), isClose, isAnybodys(), CheckNot(isNamedLikeThat())})},
	               ModifyVariable("friends", mine)));
	AddWordingRule(english, u"My leg hurts", // «нога болит»
	               Production({CheckSlot(u"Agent"), CheckSemanticClass(u"BodyPart"), isAnybodys(),
	                           IsBelow(CheckSemanticClass(u"Aching"))},
	                          mine));
	AddWordingRule(
		english, u"My friends and I",
		Production({isClose, isAnybodys(), CheckConjunct(NoVariable, CheckSemanticClass(u"Speaker"))}, mine));
	AddWordingRule(english, u"With them, not with them together", // «живёт вместе с родителями»
	               Production({HasRole(u"Company"), CheckChild("together", CheckSemanticClass(u"Together"))},
	                          DeleteVariable("together")));
	AddWordingRule(english, u"Together with my relatives",
	               Production({HasRole(u"Agent", CheckSemanticClass(u"Speaker")),
	                           CheckChild("relative", {CheckSlot(u"Company"), isSomebodys})},
	                          ModifyVariable("relative", mine)));
}

struct COwner {
	std::u16string Whose;
	CCondition IsOwner;
	CAction Reference = {}; // to who was named before: "his"
};

static std::vector<COwner> getOwners()
{
	return {{u"My ", SpeaksOrListens()}, {u"His ", IsAny({u"Being", u"Mentioned"}), AddController("owner")}};
}

static CAction tellOwner(const COwner& owner)
{
	return NewChild(CopyExactClass("owner"),
	                {SetSlot(u"Possessor"), CopySemanticCategory("owner", u"Number"), owner.Reference});
}

// Who does this does it with something of his own.
static void addOwnThings(CLanguage& english, const std::u16string& name, const CCondition& deed,
                         const CCondition& thing)
{
	const CCondition isDoer = CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")});
	const CCondition isOwn = {
		CheckOr({CheckSlot(u"Object"), CheckSlot(u"Addressee"), CheckSlot(u"Aim"), CheckSlot(u"Company"),
	             CheckSlot(u"Purpose"), CheckSlot(u"Inside"), CheckSlot(u"Surface"), CheckSlot(u"Origin")}),
		thing, isAnybodys()};
	for (const COwner& owner : getOwners())
		AddWordingRule(english, owner.Whose + name,
		               Production({CheckOr({CheckGrammeme(u"Verb"), CheckGrammeme(u"Adjective")}), deed,
		                           CheckNot(CheckSlot(u"Description")), // "who sold me the car"
		                           CheckChild("owner", {isDoer, owner.IsOwner}), CheckChild("own", isOwn)},
		                          ModifyVariable("own", tellOwner(owner))));
}

// «Подарил ей цветы на день рождения».
static void addBirthdays(CLanguage& english)
{
	const CCondition isBirthday = {CheckSemanticClass(u"Birthday"), CheckSlot(u"Purpose"), isAnybodys()};
	for (const COwner& owner : getOwners())
		AddWordingRule(english, owner.Whose + u"birthday",
		               Production({CheckChild("owner", {CheckSlot(u"Addressee"), owner.IsOwner}),
		                           CheckChild("birthday", isBirthday)},
		                          ModifyVariable("birthday", tellOwner(owner))));
}

// «Я предупредил маму», «девочка сняла шапку»: whose they are needs no word there. Others may have a mother, too.
static void addOwners(CLanguage& english)
{
	const CCondition isTheirs =
		CheckOr({isRelative(),
	             {IsAny({u"Friend", u"Neighbor"}), CheckNot(CheckSlot(u"Object"))}, // but "met a friend"
	             {CheckSemanticClass(u"BodyPart"), IsBelow({CheckSemanticClass(u"Action"), CheckGrammeme(u"Verb")}),
	              CheckNot({CheckSlot(u"Inside"), IsBelow(CheckSemanticClass(u"DoingHarm"))})}, // "hit me in the face"
	             {CheckSemanticClass(u"Wearable"), CheckNot(HasRole(u"Quality", IsAny({u"Different", u"New"}))),
	              Raise(IsAny({u"DailyCare", u"HandlingThings", u"BreakingThings", u"DoingHarm", u"Dyeing",
	                           u"BurningLimbs"}))}});
	AddWordingRule(
		english, u"Whose shirt is ironed", // «погладь мне рубашку»
		Production({CheckSemanticClass(u"DailyCare"), CheckChild("owner", {CheckSlot(u"Purpose"), SpeaksOrListens()}),
	                CheckChild("own", {CheckSlot(u"Object"), CheckSemanticClass(u"Wearable"), isAnybodys()})},
	               ModifyVariable("own", AttachChild("owner", SetSlot(u"Possessor")))));
	addOwnThings(english, u"relatives, hands and clothes", CheckNot(CheckSemanticClass(u"Having")), isTheirs);
	addOwnThings(english, u"temperature", CheckSemanticClass(u"MeasuringTemperature"),
	             IsAny({u"Temperature", u"BloodPressure"}));
	addBirthdays(english);
	addOwnThings(english, u"goods", CheckSemanticClass(u"Selling"), IsAny({u"Vehicle", u"Device"}));
	// «Положила деньги в карман», «держит в руке письмо».
	addOwnThings(english, u"pocket", IsAny({u"Transfer", u"Holding", u"Perception", u"Having"}),
	             {CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Inside"), CheckSlot(u"Origin")}),
	              IsAny({u"BodyPart", u"Pocket", u"Bag", u"Backpack", u"Purse", u"Wallet", u"Suitcase"})});
	addOwnThings(english, u"sleeve", CheckSemanticClass(u"Having"), // «у тебя пятно на рубашке»
	             {CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Surface")}), CheckSemanticClass(u"Wearable")});
	addOwnThings(english, u"watch", CheckSemanticClass(u"Looking"), CheckSemanticClass(u"Watch"));
	addOwnThings(english, u"homework", IsAny({u"Doing", u"Checking"}), CheckSemanticClass(u"Homework"));
	// «Я потерял кошелёк», «она забыла телефон».
	addOwnThings(english, u"belongings", IsAny({u"Losing", u"Forgetting", u"LeavingBehind"}),
	             CheckOr({IsAny({u"Wearable", u"Container", u"Device", u"Key", u"Umbrella", u"Document",
	                             u"JobOfSomebody", u"Voice"}),
	                      {CheckSemanticClass(u"Vehicle"), CheckSlot(u"Object")}}));
}

// «Ему подарили часы»: he was given a watch. But «часы были подарены ему» tells it of the watch.
static constexpr std::u16string_view tellsWhoGotIt = u"TellsWhoGotIt";

static void addThingsGiven(CLanguage& english)
{
	const CCondition isGiven = {CheckGrammeme(u"Passive"), CheckGrammeme(u"Endowed"), CheckNot(HasRole(u"Agent")),
	                            CheckNot(CheckSemanteme(u"Undergone"))};
	AddWordingRule(english, u"Who is given something",
	               Production({isGiven, HasRole(u"Object"), HasRole(u"Addressee")},
	                          {SetGrammeme(u"Passive"), SetGrammeme(u"Endowed"), AddProperty(tellsWhoGotIt)}));
}

// "Goes to school", "father sleeps", "tea with lemon": things that have no article anyway.
static CCondition needsNoArticle()
{
	// But "sees the school" and "goes to the old school".
	const CCondition comesFromThere = {CheckSlot(u"Origin"), // "came from school", but "ran out of the school"
	                                   IsBelow(IsAny({u"Coming", u"GoingBack", u"Arriving", u"PickingSomebodyUp"}))};
	const CCondition isAttended = {CheckSlot(u"Object"), IsBelow(IsAny({u"BeginningAndEnding", u"BeingLate"}))};
	const CCondition isOccupation = {
		CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Nearness"), CheckSlot(u"Inside"), comesFromThere, isAttended}),
		IsAny({u"School", u"Prison", u"Vacation"}), CheckNot(CheckChild(NoVariable)), CheckSemanteme(u"Singular")};
	// Whose father it is, nobody said.
	const CCondition isParent = {isNamedLikeThat(), CheckSemanteme(u"Singular"),
	                             CheckNot(CheckChild(NoVariable, CheckNot(CheckSlot(u"Focus")))),
	                             CheckNot(CheckOr({CheckSemanteme(u"Definite"), CheckSemanteme(u"Indefinite")}))};
	const CCondition isIngredient = {CheckSlot(u"Company"), CheckSemanticClass(u"Food")};
	// "Life is short", "autumn is here".
	const CCondition isInGeneral = {CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")}),
	                                IsAny({u"Season", u"Life", u"Sport", u"Love"}), CheckSemanteme(u"Singular"),
	                                CheckNot(CheckSemanteme(u"Definite")), CheckNot(CheckChild(NoVariable))};
	// "It is already morning".
	const CCondition isTimeOfDay = {CheckSlot(u"Identity"), CheckNot(CheckChild(NoVariable)),
	                                IsAny({u"PartOfDay", u"Springtime", u"Summer", u"Autumn", u"Winter"})};
	const CCondition areHow = {
		CheckSemanticClass(u"Thing"), CheckSemanteme(u"Plural"), // "how are things?"
		IsBelow({CheckSemanticClass(u"Existence"), CheckChild(NoVariable, CheckSemanticClass(u"How"))})};
	const CCondition isSomebodyElses = HasRole(u"Quality", CheckSemanticClass(u"Foreignness"));
	return CheckOr({isIngredient, isInGeneral, isTimeOfDay, areHow, isSomebodyElses, CheckGrammeme(u"ProperNoun"),
	                CheckSlot(u"Title"), CheckSlot(u"Kind"), isOccupation, isParent, HasRole(u"Wording"),
	                IsAny({u"God", u"DayOfMonth", u"ClockHour", u"RestOfList"})});
}

// "The soup is hot", "the milk ran out": some that is there.
static CCondition isHelping()
{
	return {CheckOr({CheckSemanticClass(u"Drink"),
	                 {CheckSemanticClass(u"Food"), CheckNot(CheckSemanticClass(u"Meal"))},
	                 CheckSemanticClass(u"Money"),
	                 {CheckSemanticClass(u"Precipitation"), CheckNot(HasRole(u"Quality"))}}),
	        CheckNot(CheckSemanteme(u"Indefinite")), CheckNot(HasRole(u"Quantity")),
	        CheckOr({CheckSlot(u"Bearer"),
	                 {IsAny({u"Drink", u"Soup", u"Salad"}), CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Inside")}),
	                  IsBelow(CheckGrammeme(u"Verb"))}, // "into the water"
	                 {CheckSlot(u"Agent"),
	                  IsBelow(CheckOr({CheckSemanteme(u"Past"), CheckSemanticClass(u"Existence")}))}})};
}

// "The weather", "the truth", but "good weather".
static CCondition isOnlyOne()
{
	const CCondition areKeys = {CheckSemanticClass(u"Key"), CheckSemanteme(u"Plural"), CheckNot(HasRole(u"Quantity"))};
	return {CheckOr({IsAny({u"weather/Weather", u"News", u"Truth", u"Sky", u"Sea", u"Police", u"Bill", u"Menu",
	                        u"Trash", u"Internet"}),
	                 areKeys}),
	        CheckNot(HasRole(u"Quality"))};
}

// "The biggest garden", "the second book", "the only key".
static CCondition isOneOfRow()
{
	return CheckOr({HasRole(u"Quality", CheckSemanteme(u"Superlative")),
	                HasRole(u"PlaceInRow"),
	                {CheckSemanticClass(u"Key"), HasRole(u"Matter")},
	                {CheckNot(CheckGrammeme(u"Temporal")), // but "next summer"
	                 HasRole(u"Quality", IsAny({u"Next", u"Last", u"Only", u"Main"}))}});
}

// "What is the difference?"
static CCondition isAskedAbout()
{
	return {CheckSlot(u"Identity"), IsBelow(HasRole(u"Agent", CheckSemanticClass(u"What")))};
}

// "Spent the summer", but "spent an hour".
static CCondition isPartOfYear()
{
	return {IsAny({u"Season", u"Weekend", u"PartOfDay", u"Day", u"Holiday"}),
	        CheckOr({CheckSlot(u"Purpose"),
	                 {CheckSlot(u"ForTime"), CheckNot(CheckSemanticClass(u"Day"))},
	                 IsBelow(CheckSemanticClass(u"SpendingTime"))})};
}

// "Put the books on the table", "washed the windows".
static CCondition areHandled()
{
	return {CheckOr({CheckSemanteme(u"Plural"), CheckSemanticClass(u"Money"), CheckSemanticClass(u"Dishware")}),
	        CheckSlot(u"Object"), CheckNot(HasRole(u"Quantity")),
	        CheckNot(HasRole(u"Quality", CheckSemanticClass(u"Different"))),
	        IsBelow({IsAny({u"Placing", u"DoingDishes", u"ShoutingAt", u"Watering", u"Feeding", u"TakingOut",
	                        u"MixingUp", u"HandlingThings", u"DailyCare", u"MakingWhole"}),
	                 CheckNot(CheckSemanteme(u"Present"))})};
}

// Of an object: who knows, loves, changes or opens something mostly has it already.
static CCondition isKnownObject()
{
	const CCondition thinksOfIt =
		IsAny({u"Mind", u"Emotion", u"MentalAct", u"CausingEmotion", u"Explaining", u"Inquiring", u"Apologizing",
	           u"Discussing", u"Describing", u"Examining", u"Overlooking", u"AnsweringQuestion", u"Listening",
	           u"Waiting", u"WatchingOver", u"LookingAfter", u"Barking", u"BeingResponsible", u"BeingInCharge"});
	const CCondition isThere =
		IsAny({u"Placing", u"Entering", u"Knocking", u"BeingLate", u"Crossing", u"LeavingPlace", u"LeavingBuilding",
	           u"LeavingVehicle", u"Reaching", u"Approaching", u"CatchingVehicle", u"MissingVehicle", u"SittingAtTable",
	           u"Occupying", u"HappeningTo"});
	const CCondition handlesIt =
		IsAny({u"LeavingBehind",     u"Changing",      u"HandlingThings", u"BeginningAndEnding",
	           u"PlayingInstrument", u"DailyCare",     u"MakingWhole",    u"HoldingByHand",
	           u"TakingByHand",      u"Feeding",       u"PuttingAway",    u"TakingOut",
	           u"BreakingThings",    u"BreakingGlass", u"DoingHarm",      u"Returning",
	           u"RepayingDebt",      u"GivingAway",    u"Selling",        u"Using",
	           u"Replacing",         u"Raising",       u"LiftingThing",   u"Lowering",
	           u"FittingWearer",     u"PayingFor",     u"GoingTogether"});
	return Raise({CheckOr({thinksOfIt, isThere, handlesIt}), CheckNot(IsAny({u"Devising", u"Pouring"}))});
}

// "Reads a letter", "cut it with a knife", "works in a big office", "a cup of tea".
static CCondition isNew()
{
	// In "the letter is written" it is what the sentence is about.
	const CCondition isAskedOrDone =
		Raise(CheckOr({{CheckGrammeme(u"Passive"), CheckNot(CheckProperty(tellsWhoGotIt))}, wantsSomebodyToAct()}));
	// But "works in the office".
	const CCondition isDescribedPlace = {TellsPlace(), CheckOr({HasRole(u"Quality"), HasRole(u"Purpose")})};
	// But "the beginning of the film".
	const CCondition isPart = HasRole(u"Whole"), isAmount = {isPart, IsAny({u"Container", u"Dishware", u"Measure"})};
	const CCondition isPartOfKnown = {isPart, CheckNot(isAmount), CheckNot(IsBelow(CheckSemanticClass(u"Having")))};
	const CCondition isAny = {HasRole(u"Focus", CheckSemanticClass(u"Even")), // "even a child knows it"
	                          IsBelow(CheckSemanteme(u"Present"))};
	return CheckOr({isAmount,
	                isAny,
	                {CheckSlot(u"Object"), CheckNot(isAskedOrDone), CheckNot(isKnownObject()), CheckNot(isPartOfKnown)},
	                CheckSlot(u"Likeness"),   // "snores like a bear"
	                CheckSlot(u"Instrument"), // "cut it with a knife"
	                CheckSlot(u"Lack"),       // "without a hat"
	                CheckSlot(u"Identity"),
	                {isDescribedPlace, CheckNot(HasRole(u"Whole"))},
	                CheckSlot(u"Throughout"), // "an hour ago"
	                CheckSlot(u"Ago"),
	                CheckSlot(u"Measurement"), // "an hour late"
	                CheckSlot(u"ForTime"),
	                CheckSlot(u"WithinTime"),
	                CheckSlot(u"FromNow")});
}

// A language without articles leaves open whether a thing is known. What a sentence is about mostly is, and so are
// places and who is asked to do something; what somebody does something to may as well be new.
static void addArticles(CLanguage& english)
{
	const CCondition hasDeterminer = CheckOr({HasRole(u"Reference"), HasRole(u"Possessor")});
	// "Watch television", but "buy a television".
	const CCondition isProgramme = {CheckSemanticClass(u"Television"), IsBelow(CheckSemanticClass(u"Watching"))};
	// "Take part", but "take a big part".
	const CCondition isSubstance = CheckOr({CheckGrammeme(u"Uncountable"),
	                                        CheckSemanticClass(u"Money"),
	                                        {CheckSemanticClass(u"Participation"), CheckNot(HasRole(u"Quality"))}});
	const CCondition isHeading =
		CheckOr({CheckSlot(u"Content"), CheckSlot(u"Example"), IsBelow(CheckSemanticClass(u"Label"))});
	const CCondition isKnownGroup = addKnownGroups(english);

	const CAction without = SetGrammeme(u"Undetermined"), definite = SetGrammeme(u"WithDefiniteArticle"),
				  indefinite = SetGrammeme(u"WithIndefiniteArticle");
	AddWordingRule(
		english, u"Articles",
		Provided(
			{CheckGrammeme(u"Noun"), CheckGrammeme(u"Undetermined")},
			FirstOf(
				{Production(CheckProperty(English::IsNone), SetGrammeme(u"WithNo")),
	             Production(hasDeterminer, SetGrammarCategory({u"WithPointer", u"WithQuestionWord", u"WithPossessor"})),
	             Production(needsNoArticle(), without), Production(isProgramme, without),
	             Production({CheckSlot(u"Agent"), IsBelow(English::FindsNone())}, SetGrammeme(u"WithNo")),
	             Production(CheckOr({CheckSemanteme(u"Definite"), isOneOfRow(), isKnownGroup}), definite),
	             Production(isOnlyOne(), definite), Production(CheckOr({isAskedAbout(), isPartOfYear()}), definite),
	             Production(isHelping(), definite), Production(areHandled(), definite),
	             Production({isSubstance, HasRole(u"Totality", CheckSemanticClass(u"All"))}, definite),
	             Production(CheckOr({CheckSemanteme(u"Plural"), HasRole(u"Quantity"), isSubstance}), without),
	             Production(CheckSemanteme(u"Indefinite"), indefinite), Production(isHeading, without),
	             Production(isNew(), indefinite), Production({}, definite)})));
}

// «Кто-то другой», «пойдём куда-нибудь».
static void addWordsForAnybody(CLanguage& english)
{
	AddWordingRule(
		english, u"Somebody else",
		Production({IsAny({u"Someone", u"Something"}), CheckChild("other", IsAny({u"OtherThanThat", u"Other"}))},
	               ModifyVariable("other", SetSemanticClass(u"else/OtherThanThat"))));
	const CCondition isOpen = CheckOr({CheckSemanteme(u"Question"), CheckSemanteme(u"Negative")});
	const CCondition isWithinOpen = {IsInfinitive(), IsBelow(isOpen)}; // «не хочу никуда идти»
	for (const auto& [any, some] : {std::pair(u"Anywhere", u"Somewhere"), std::pair(u"ToAnywhere", u"ToSomewhere")})
		AddWordingRule(
			english, std::u16string(some) + u" if it isn't asked",
			Production({CheckNot(isOpen), CheckNot(isWithinOpen), CheckChild("place", CheckSemanticClass(any))},
		               ModifyVariable("place", SetSemanticClass(some))));
}

// "The whole city", but "all children" and "all the bread".
static void addWholes(CLanguage& english)
{
	AddWordingRule(
		english, u"The whole",
		Production(
			{CheckGrammeme(u"Noun"), CheckSemanteme(u"Singular"), CheckNot(CheckGrammeme(u"Uncountable")),
	         CheckChild("all", {CheckSlot(u"Totality"), CheckSemanticClass(u"All")})},
			{SetSemanteme(u"Definite"), ModifyVariable("all", {SetSemanticClass(u"Wholeness"), SetSlot(u"Quality")})}));
}

// "Along the street", but "around the town".
static void addWays(CLanguage& english)
{
	const CCondition isWay = IsAny({u"Way", u"Corridor", u"River", u"Riverside", u"Coast", u"Beach"});
	for (const std::u16string place : {u"FarFrom", u"NotFarFrom", u"Through", u"Towards"})
		AddWordingRule(english, place, Production(CheckSlot(place), SetGrammeme(place)));
	AddWordingRule(english, u"Across from something", Production(CheckSlot(u"AcrossFrom"), SetGrammeme(u"Opposite")));
	AddWordingRule(english, u"Ways",
	               Provided(CheckSlot(u"Along"), FirstOf({Production(isWay, SetGrammeme(u"Along")),
	                                                      Production({}, SetGrammeme(u"Around"))})));
}

// "Dr. Brown", but "the doctor sleeps".
static void addTitles(CLanguage& english)
{
	const CCondition isSpelledOut = IsAny({u"doctor/Doctor", u"mister/Mister", u"missus/Missus"});
	AddWordingRule(english, u"Titles",
	               Production({CheckSlot(u"Title"), isSpelledOut}, SetQuality(CQuality::FromReal(-4))));
}

// "Take the floor": as a dictionary lists it.
static void addLabels(CLanguage& english)
{
	AddWordingRule(english, u"Labels",
	               Production({CheckGrammeme(u"Verb"), CheckOr({CheckSlot({}), IsBelow(CheckSemanticClass(u"Label"))})},
	                          {SetGrammeme(u"Infinitive"), SetGrammeme(u"NoAuxiliary")}));
}

// "Gives the girl a flower", but "says to the girl", "gives it to the girl" and "is given to the girl".
static void addAddressees(CLanguage& english)
{
	const std::u16string_view hasPronoun = u"PronounAsObject";
	const CCondition isPronoun = CheckOr({CheckSemanticClass(u"Mentioned"), CheckSemanticClass(u"Speaker"),
	                                      CheckSemanticClass(u"Listener"), CheckController(NoVariable)});
	AddWordingRule(english, u"A pronoun as object", // but "what did you tell him?"
	               Production(HasRole(u"Object", {isPronoun, CheckNot(IsAskedFor())}), AddProperty(hasPronoun)));
	// The head marks him: what hangs on "say" and on "tell" is worked out once for both.
	const std::u16string_view isSpokenTo = u"SpokenTo";
	AddWordingRule(english, u"Say to somebody",
	               Production({CheckSemanticClass(u"say/Saying"), CheckChild("whom", CheckSlot(u"Addressee"))},
	                          ModifyVariable("whom", AddProperty(isSpokenTo))));
	AddWordingRule(english, u"Write to somebody", // «я тебе напишу», but "writes her a letter"
	               Production({CheckSemanticClass(u"Writing"), CheckNot(HasRole(u"Object")),
	                           CheckChild("whom", {CheckSlot(u"Addressee"), CheckNot(IsAskedFor())})},
	                          ModifyVariable("whom", AddProperty(isSpokenTo))));
	const CCondition needsPreposition = CheckOr(
		{CheckProperty(isSpokenTo),
	     IsBelow(CheckOr({{CheckGrammeme(u"Passive"), CheckNot(CheckProperty(tellsWhoGotIt))},
	                      CheckProperty(hasPronoun),
	                      IsAny({u"Explaining", u"Describing", u"Returning", u"Reporting", u"Announcing", u"Declaring",
	                             u"Whispering", u"SayingAgain", u"Entrusting", u"Recommending", u"Demonstrating",
	                             u"Mentioning", u"Admitting", u"Confirming", u"Devoting"})}))});
	AddWordingRule(english, u"Who is spoken to",
	               Production({CheckSlot(u"Addressee"), needsPreposition}, SetGrammeme(u"To")));
}

// "At 9:30", but "in 1988".
static void addPrepositions(CLanguage& english)
{
	const CCondition longTimes = IsAny({u"Week", u"Month", u"CalendarYear", u"Decade", u"Century",
	                                    u"Season"}); // "in this month", but "at that moment"
	const CCondition isLong = longTimes;
	AddWordingRule(
		english, u"By the hand",
		Production({CheckSlot(u"Matter"), IsBelow(IsAny({u"HoldingByHand", u"TakingByHand"}))}, SetGrammeme(u"By")));
	AddWordingRule(
		english, u"Prepositions of time",
		Provided(CheckSlot(u"Time"), FirstOf({Production(CheckSemanticClass(u"ClockTime"), SetGrammeme(u"At")),
	                                          Production(CheckSemanticClass(u"Year"), SetGrammeme(u"In")),
	                                          Production(CheckSemanticClass(u"Quantity"), SetGrammeme(u"At")),
	                                          Production(IsAny({u"Day", u"CalendarDay"}), SetGrammeme(u"On")),
	                                          Production({CheckGrammeme(u"Temporal"), isLong}, SetGrammeme(u"In")),
	                                          Production(CheckGrammeme(u"Temporal"), SetGrammeme(u"At"))})));
}

// "This is a book", "these are books"; "who is he?", "who are you?"
static void addNumberOfWhatIsShown(CLanguage& english)
{
	const std::u16string_view severalAreShown = u"SeveralAreShown";
	const CCondition areSeveral = CheckOr({CheckSemanteme(u"Plural"), CheckSemanticClass(u"Listener")});
	const CCondition asksOfThem = {HasRole(u"Identity", CheckSemanticClass(u"Shown")), HasRole(u"Agent", areSeveral)};
	AddWordingRule(english, u"Several things that are shown", // "whose keys are these?"
	               Production(CheckOr({HasRole(u"Identity", areSeveral), asksOfThem}), AddProperty(severalAreShown)));
	const CCondition isOne = CheckNot(Raise(CheckProperty(severalAreShown)));
	const CCondition asks = {IsAny({u"Who", u"What"}), CheckSlot(u"Agent")};
	AddWordingRule(
		english, u"Number of what is shown",
		Provided(CheckOr({CheckSemanticClass(u"Shown"), asks}),
	             FirstOf({Production(isOne, SetGrammeme(u"Singular")), Production({}, SetGrammeme(u"Plural"))})));
}

void English::DescribeWording(CLanguage& english)
{
	AddWordingOfClausesInRow(english);
	AddWordingOfRemainders(english);
	AddWordingOfUsage(english);
	AddWordingOfTimes(english);
	AddWordingOfAdverbialClauses(english);
	AddWordingOfQuantifiers(english);
	AddWordingOfJudgements(english);
	AddWordingOfReflexives(english);
	AddWordingOfWeather(english);
	AddWordingOfStranding(english);
	AddWordingOfOnes(english);
	addWishes(english);
	AddWordingRule(english, u"Who somebody is", // "who are they?"
	               Production({CheckSlot(u"Identity"), CheckGrammeme(u"Personal"), CheckGrammeme(u"Nominative")},
	                          SetGrammeme(u"Nominative")));
	addNumberOfWhatIsShown(english);
	AddCaseWording(english, {u"Common", u"Possessive", u"Nominative", u"Objective"});
	AddWordingRule(english, u"Police are several", // «полиция ищет»
	               Production(CheckSemanticClass(u"Police"), {Default({u"Number"}), SetSemanteme(u"Plural")}));
	// «Не принимает участия» could be a plural.
	const CCondition isUncounted =
		CheckOr({CheckGrammeme(u"Uncountable"), CheckSemanticClass(u"Money"), CheckSemanticClass(u"Participation")});
	AddNumberWording(english, CheckNot(isUncounted));
	const CCondition isSomeNumber = CheckOr({CheckSemanteme(u"Singular"), CheckSemanteme(u"Plural")});
	AddWordingRule(english, u"Number of a kind", // "family holidays"
	               Production({CheckSlot(u"Kind"), CheckNot(isSomeNumber)}, SetGrammeme(u"Singular")));
	AddWordingRule(english, u"Number of what is not counted", Production(isUncounted, SetGrammeme(u"Singular")));
	AddSexWording(english);
	AddDegreeWording(english, CheckNot(CheckGrammeme(u"Ungraded"))); // "more central"
	AddRelativeWording(english);
	AddVoiceWording(english);
	AddNegationWording(english, CheckOr({CheckSemanticClass(u"can't/Ability"), English::FindsNone()}));
	const CAction withDont = {SetGrammeme(u"WithDont"), SetGrammeme(u"PresentAuxiliary")};
	const CCondition isQuality = CheckGrammeme(u"Adjective"); // "don't be late", "be careful"
	AddWordingRule(english, u"Do not",
	               Provided({CheckSemanteme(u"Command"), CheckNot(IsProposed())}, // but "let's not"
	                        FirstOf({Production({CheckSemanteme(u"Negative"), isQuality}, withDont),
	                                 Production(CheckSemanteme(u"Negative"), {withDont, SetGrammeme(u"Infinitive")}),
	                                 Production(isQuality, SetGrammeme(u"WithBidding"))})));
	AddWordingOfMissedChances(english);
	AddWordingOfModals(english);
	AddWordingOfPieces(english, u"Objective");
	AddClauseWording(english, {}, {.Type = u"IndirectQuestion", .Whether = u"AfterWhether"});
	addTenses(english);
	addThingsGiven(english);
	addRelativesOfSpeaker(english);
	addOwners(english);
	addWholes(english);
	addWordsForAnybody(english);
	addArticles(english);
	addAddressees(english);
	addPrepositions(english);
	AddWordingOfPlaces(english);
	AddWordingOfNations(english);
	AddPrepositionsOfPieces(english, GetPrepositions());
	addWays(english);
	addTitles(english);
	addLabels(english);
	AddWordingOfThereIs(english);
}
