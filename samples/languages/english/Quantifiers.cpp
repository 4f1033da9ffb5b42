/*
 * Registers rules that read English words of denial and amount as meanings, and rules that choose
 * English words for such meanings again. On analysis, a negative verb with an "any" word becomes a
 * plain verb with Nobody, Nothing or Nowhere. On wording, such a word turns back into its "any"
 * form where the verb is denied by something else. The rules work together through what they leave
 * in the tree: semantic classes, slots, polarity and, for wording, the property IsDenied, which a
 * verb must have before the rules that look for it can match.
 */
#include "languages/Groups.h"
#include "languages/Transformations.h"
#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// "Doesn't see anybody" sees nobody.
void English::AddMeaningOfQuantifiers(CLanguage& english)
{
	AddMeaningOfGroups(english);
	// Adds two rules for each call. In the first the verb itself is denied, by its polarity, by
	// Never or by Nobody as its Agent; the "any" word takes over the denial and the polarity is
	// reset, so "doesn't see anybody" becomes "sees" with Nobody. In the second the "any" word is
	// one level deeper, below a Content without tense, and the polarity stays: "can't see anybody"
	// keeps its negative "can't" and still gets Nobody below "see".
	const auto deny = [&](const std::u16string& name, const CCondition& any, std::u16string_view none) {
		const CCondition isNever = HasRole(u"Manner", CheckSemanticClass(u"Never"));
		AddAnalysisRule(english, name,
		                Production({CheckOr({CheckSemanteme(u"Negative"), isNever,
		                                     HasRole(u"Agent", CheckSemanticClass(u"Nobody"))}),
		                            CheckChild("any", any)},
		                           {Default({u"Polarity"}), ModifyVariable("any", SetSemanticClass(none))}));
		// "Can't see anybody".
		AddAnalysisRule(
			english, name + u" in what is denied",
			Production({CheckSemanteme(u"Negative"),
		                CheckChild(NoVariable, {CheckSlot(u"Content"), CheckNot(HasTense()), CheckChild("any", any)})},
		               ModifyVariable("any", SetSemanticClass(none))));
	};
	// The word is named before the slash because Someone is the meaning of other words too:
	// "doesn't see someone" must not turn into "sees nobody".
	deny(u"Not anybody", IsAny({u"anyone/Someone", u"anybody/Someone"}), u"nobody/Nobody");
	deny(u"Not anything", CheckSemanticClass(u"anything/Something"), u"nothing/Nothing");
	// "Can't see anything", «не могу ничего увидеть».
	for (const auto& [any, none] :
	     {std::pair(u"anything/Something", u"nothing/Nothing"), std::pair(u"anyone/Someone", u"nobody/Nobody"),
	      std::pair(u"anybody/Someone", u"nobody/Nobody")})
		AddAnalysisRule(english, u"Not to do so with " + std::u16string(any),
		                Production({CheckOr({CheckSemanteme(u"Negative"), CheckSemanticClass(u"can't/Ability")}),
		                            CheckChild("deed", {CheckSlot(u"Content"), CheckGrammeme(u"Dependent"),
		                                                CheckChild("any", CheckSemanticClass(any))})},
		                           ModifyVariable("any", SetSemanticClass(none))));
	// Being somewhere and going somewhere are separate meanings, so "isn't anywhere" leads to
	// Nowhere and "doesn't go anywhere" to ToNowhere.
	deny(u"Not anywhere", CheckSemanticClass(u"Anywhere"), u"Nowhere");
	deny(u"Not to any place", CheckSemanticClass(u"ToAnywhere"), u"ToNowhere");
	// "More free time", "more cold water": what is colder has a word of its own.
	const CCondition isSo = {CheckSlot(u"Quality"), CheckSemanteme(u"Comparative"), CheckGrammeme(u"WithMore"),
	                         CheckNot(CheckGrammeme(u"Ungraded"))};
	// In "more cold water" the comparative is taken off "cold", and a new child MoreOfIt counts
	// the water instead. A noun that has a Quantity is left alone, so it doesn't get a second one,
	// and so is an adjective marked Ungraded.
	AddAnalysisRule(english, u"More of what is so",
	                Production({CheckGrammeme(u"Noun"), CheckGrammeme(u"Undetermined"), CheckNot(HasRole(u"Quantity")),
	                            CheckChild("so", isSo)},
	                           {ModifyVariable("so", Default({u"Degree"})),
	                            NewChild(SetSemanticClass(u"more/MoreOfIt"), SetSlot(u"Quantity"))}));
	// The mark AfterNeither is on a child, while other rules here look for Negative on the verb or
	// adjective itself, so the denial has to be copied up.
	AddAnalysisRule(english, u"Neither of them does so", // "neither he nor she sleeps": the verb alone denies nothing
	                Production({CheckOr({CheckGrammeme(u"Verb"), CheckGrammeme(u"Adjective")}),
	                            CheckChild(NoVariable, CheckGrammeme(u"AfterNeither"))},
	                           SetSemanteme(u"Negative")));
	// "All of us" are we all; "both my friends" are two.
	for (const auto& [part, whole] : std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{
			 {u"AllOfGroup", u"all/All"}, {u"BothOfGroup", u"both/BothOfThem"}})
		AddAnalysisRule(english, u"Whole group, not " + std::u16string(part),
		                Production({CheckSemanticClass(part), CheckChild("group", CheckSlot(u"Group"))},
		                           ReplaceCurrentConstituent(
									   "group", {SetSlotOfVariable(This),
		                                         AttachChild(This, {SetSlot(u"Totality"), SetSemanticClass(whole)})})));
	// Follows on from the rule above, which hangs BothOfThem as a Totality below whatever the
	// group is. Below a noun it becomes a plain quantity, "both friends"; below a pronoun, as in
	// "both of us", it stays a Totality.
	AddAnalysisRule(
		english, u"Both of them",
		Production({CheckSlot(u"Totality"), CheckSemanticClass(u"BothOfThem"), IsBelow(CheckGrammeme(u"Noun"))},
	               {SetSlot(u"Quantity"), SetSemanticClass(u"both/Both")}));
	// Holds for a bare number, "twenty", as well as for something counted, "twenty minutes".
	const CCondition isAmount = CheckOr({CheckGrammeme(u"Numeral"), HasRole(u"Quantity")});
	// "About" with an amount reads like a topic, as in "about cats". Directly below the phrase,
	// the amount is made its Content, and "about" comes back as a child that means roughly so
	// much.
	AddAnalysisRule(
		english, u"About twenty, I think", // an answer: it tells of nothing
		Production({CheckSlot(u"Topic"), isAmount, IsBelow(CheckSemanticClass(u"Phrase"))},
	               {SetSlot(u"Content"), NewChild(SetSemanticClass(u"about/RoughlySoMuch"), SetSlot(u"Focus"))}));
	// Turns the tree over: in "eat half the cake" the cake is the Object with "half" below it, and
	// afterwards "half" is the Object with the cake below it as its Whole. The new node must take
	// the slot of the cake before the cake is given the slot Whole.
	AddAnalysisRule(
		english, u"Half the cake", // «половина торта»
		Production(
			{CheckGrammeme(u"Noun"), CheckChild("half", {CheckSlot(u"Totality"), CheckSemanticClass(u"HalfOfIt")})},
			ReplaceCurrentConstituentWithNew(SetSemanticClass(u"half/Half"),
	                                         {SetSlotOfVariable(This), SetSemanteme(u"Singular"),
	                                          DeleteVariable("half"), AttachChild(This, SetSlot(u"Whole"))})));
	// "Doesn't eat meat or fish" denies one as well as the other.
	const std::int32_t addition = english.ConjunctionRules.AddType(u"Addition"),
					   alternative = english.ConjunctionRules.AddType(u"Alternative");
	// Both the first thing and the one joined to it must be objects and nouns, so "or" between
	// verbs or subjects is left as it is.
	const CCondition isThing = {CheckSlot(u"Object"), CheckGrammeme(u"Noun")};
	// "First" is the noun that has a conjunct joined by "or", and "next" is found as the one whose
	// head is "first". The link between them is then an addition: not eating "meat or fish" means
	// that meat and fish are both left uneaten.
	AddAnalysisRule(english, u"Things denied together",
	                Production({CheckOr({CheckSemanteme(u"Negative"), CheckGrammeme(u"Negated")}),
	                            CheckChild("first", {isThing, CheckConjunct(NoVariable, isThing, alternative)}),
	                            CheckChild("next", {isThing, CheckConjunctionHead("first")})},
	                           ModifyVariable("next", AddConjunctionHead("first", addition))));
	// For words whose meaning changes while their slot and children stay the same.
	const auto read = [&](std::u16string name, std::u16string_view part, std::u16string_view meaning) {
		AddAnalysisRule(english, std::move(name), Production(CheckSemanticClass(part), SetSemanticClass(meaning)));
	};
	// The rule "Some of them" in the wording goes the other way: Someone with a Group, below a
	// question, is "any" again.
	read(u"Any of them", u"AnyOfGroup", u"anyone/Someone");
	// "Which of them" may ask for a person, but "which of the books" has a Thing as its Group and
	// must not become "who".
	AddAnalysisRule(
		english, u"Which of them",
		Production({CheckSemanticClass(u"WhichOfGroup"), CheckNot(HasRole(u"Group", CheckSemanticClass(u"Thing")))},
	               SetSemanticClass(u"who/Who")));
	// Who doesn't have much time has little.
	const auto haveFew = [&](std::u16string name, const CCondition& many, std::u16string_view few) {
		// Unlike in deny, the word to change is two levels below the verb: "have", then "time",
		// then "much". The verb loses its negative polarity as "much" becomes NotMany, since
		// keeping both would deny twice: "doesn't have little time".
		AddAnalysisRule(english, std::move(name),
		                Production({CheckSemanteme(u"Negative"),
		                            CheckChild(NoVariable, CheckChild("many", {CheckSlot(u"Quantity"), many}))},
		                           {Default({u"Polarity"}), ModifyVariable("many", SetSemanticClass(few))}));
	};
	// One result serves both words. Whether it is said as "few" or "little" is left to the rule
	// "So many or so much" in the wording.
	haveFew(u"Not many", IsAny({u"many/Many", u"much/Many"}), u"few/NotMany");
	// "I only have ten minutes".
	const CCondition isCounted = {CheckOr({CheckSlot(u"Object"), CheckSlot(u"Identity"), CheckSlot(u"Agent")}),
	                              HasRole(u"Quantity"), CheckNot(HasRole(u"Totality"))};
	AddAnalysisRule(english, u"Only so many",
	                Production({CheckChild("only", {CheckSlot(u"Manner"), CheckSemanticClass(u"only/Merely")}),
	                            CheckChild("things", isCounted)},
	                           ModifyVariable("things", AttachChild("only", {SetSlot(u"Totality"),
	                                                                         SetSemanticClass(u"NoOther")}))));
	// The noun has to be undetermined and nothing else, which keeps the quality "only" in "the
	// only bread" from being read as NoOther.
	AddAnalysisRule(english, u"Nothing but bread", // "ate only bread", but "the only bread"
	                Production({ShowsOnly(u"Undetermined"),
	                            CheckChild("only", {CheckSlot(u"Quality"), CheckSemanticClass(u"Only")})},
	                           ModifyVariable("only", {SetSlot(u"Totality"), SetSemanticClass(u"NoOther")})));
	// The definite article decides: "the whole family" is all of it, while "a whole family" keeps
	// its quality.
	AddAnalysisRule(english, u"All the family", // "the whole family", "the whole day"
	                Production({CheckSlot(u"Quality"), CheckSemanticClass(u"Wholeness"),
	                            IsBelow(CheckGrammeme(u"WithDefiniteArticle"))},
	                           {SetSlot(u"Totality"), SetSemanticClass(u"all/All")}));
	// As a Totality, "more" leaves the slot Quantity to the number: "two more cups" has "two" in
	// one and "more" in the other.
	AddAnalysisRule(english, u"Two more of them",
	                Production({CheckSlot(u"Quality"), CheckSemanticClass(u"Additional")}, SetSlot(u"Totality")));
	// "Another cup of coffee": one more.
	const CCondition servings = IsAny({u"Dishware", u"Drink", u"Food", u"ClockHour", u"Minute"});
	// Builds the same tree as "one more cup": "another" becomes Additional in the slot Totality,
	// and a new "one" fills the Quantity. It holds for servings and times of the clock in any
	// slot, but for a Period just where it is the Agent.
	AddAnalysisRule(english, u"Another cup",
	                Production({CheckOr({servings, {CheckSemanticClass(u"Period"), CheckSlot(u"Agent")}}),
	                            CheckChild("another", CheckSemanticClass(u"another/Another"))},
	                           {ModifyVariable("another", {SetSlot(u"Totality"), SetSemanticClass(u"Additional")}),
	                            NewChild(SetSemanticClass(u"one/One"), SetSlot(u"Quantity"))}));
	// "He has little time", but "he has a little dog".
	AddAnalysisRule(english, u"Little of it",
	                Production({ShowsOnly(u"Singular"), ShowsOnly(u"Undetermined"),
	                            CheckChild("little", {CheckSlot(u"Quality"), CheckSemanticClass(u"little/Small")})},
	                           ModifyVariable("little", {SetSlot(u"Quantity"), SetSemanticClass(u"few/NotMany")})));
	// "Some people don't like cats": others do.
	AddAnalysisRule(english, u"Some do, and others don't",
	                Production({ShowsOnly(u"WithIndefiniteArticle"), ShowsOnly(u"Plural"), CheckSurfaceSlot(u"Subject"),
	                            IsBelow({CheckGrammeme(u"Statement"), CheckGrammeme(u"Predicate"),
	                                     CheckNot(CheckGrammeme(u"WithThere"))})},
	                           NewChild(SetSemanticClass(u"some/SomeOrOther"), SetSlot(u"Reference"))));
	// Works like "Not many": "doesn't have enough time" becomes "has" with NotEnoughOfIt below
	// "time".
	haveFew(u"Not enough", CheckSemanticClass(u"EnoughOfIt"), u"NotEnoughOfIt");
}

// "So many books", but "so much water".
static void addWordingOfQuantities(CLanguage& english)
{
	// Tested on the amount word, so it asks about the noun above. Money is named apart from
	// Uncountable so that it takes "much" whatever its grammemes say.
	const CCondition isUncounted = IsBelow(CheckOr({CheckGrammeme(u"Uncountable"), CheckSemanticClass(u"Money")}));
	std::vector<CCondition> ofThings, ofSubstances;
	// Each row is a meaning, then its word for things that are counted, then its word for
	// substances.
	for (const auto& [meaning, many, much] :
	     std::initializer_list<std::array<std::u16string, 3>>{{u"HowMany", u"how many", u"how much"},
	                                                          {u"SoMany", u"so many", u"so much"},
	                                                          {u"TooMany", u"too many", u"too much"},
	                                                          {u"TooFew", u"too few", u"too little"},
	                                                          {u"NotMany", u"few", u"little"},
	                                                          {u"FewerOfThem", u"fewer", u"less"}}) {
		// Joins word and meaning into the name of one class: the row SoMany gives "so many/SoMany"
		// here and "so much/SoMany" below.
		ofThings.push_back(CheckSemanticClass(many + u"/" + meaning));
		ofSubstances.push_back(CheckSemanticClass(much + u"/" + meaning));
	}
	// The rule doesn't replace a word but marks down the one that doesn't fit. Above "water", "so
	// many" gets -8 and "so much" gets nothing, so the second is preferred; above "books" it is
	// the other way round.
	const CAction avoid = SetQuality(CQuality::FromReal(-8));
	AddWordingRule(english, u"So many or so much",
	               FirstOf({Production({CheckOr(ofThings), isUncounted}, avoid),
	                        Production({CheckOr(ofSubstances), CheckNot(isUncounted)}, avoid)}));
}

// «Никто ничего не знает»: one denial is enough, "nobody knows anything". "Does anyone know it?"
static void addWordsBesideDenials(CLanguage& english)
{
	// Pairs a denial with the word that stands for it once something else in the clause denies.
	// The rules below take both their conditions and their replacements from here.
	constexpr std::pair<std::u16string_view, std::u16string_view> words[] = {{u"Nobody", u"anyone/Someone"},
	                                                                         {u"Nothing", u"anything/Something"},
	                                                                         {u"Nowhere", u"Anywhere"},
	                                                                         {u"ToNowhere", u"ToAnywhere"},
	                                                                         {u"Never", u"Ever"}};
	std::vector<CCondition> denials;
	for (const auto& [denial, any] : words)
		denials.push_back(CheckSemanticClass(denial));
	const CCondition denies = CheckOr(denials), isVerb = CheckGrammeme(u"Verb");
	// A verb is denied by its own polarity, by an Agent from the table, or by standing after
	// "without", as in "without seeing anybody".
	const CCondition isDeniedAlready =
		CheckOr({CheckSemanteme(u"Negative"), HasRole(u"Agent", denies), CheckSlot(u"WithoutDoing")});
	const std::u16string_view isDenied = u"IsDenied";
	// With two denials and none of them the Agent, neither can be left to deny alone, so the verb
	// is made negative. The rules below then change both words: "won't tell anyone anything". This
	// is registered before "Denied already", which reads the polarity set here.
	AddWordingRule(english, u"Denied twice", // «никому ничего не скажу»
	               Production({isVerb, CheckNot(HasRole(u"Agent", denies)), CheckNot(CheckSemanteme(u"Negative")),
	                           CheckChild(NoVariable, CheckSemanticClass(u"Nobody")),
	                           CheckChild(NoVariable, CheckSemanticClass(u"Nothing"))},
	                          SetSemanteme(u"Negative")));
	// English puts this denial on the noun: "no shop is open". The verb gives up its negative
	// polarity, or the result would be "no shop isn't open", and NotAny is replaced by the
	// property IsNone on the noun.
	AddWordingRule(
		english, u"Denied of all", // «ни один магазин не открыт»
		Production(
			{CheckSemanteme(u"Negative"), CheckChild("nobody", CheckChild("any", CheckSemanticClass(u"NotAny")))},
			{Default({u"Polarity"}), DeleteVariable("any"), ModifyVariable("nobody", AddProperty(English::IsNone))}));
	// A command with a single denial becomes negative too, and the table then gives "don't go
	// anywhere".
	AddWordingRule(english, u"What not to do", // «никуда не ходи»: not "go nowhere"
	               Production({isVerb, CheckSemanteme(u"Command"), HasRole(u"Agent", CheckSemanticClass(u"Listener")),
	                           CheckChild(NoVariable, denies)},
	                          SetSemanteme(u"Negative")));
	// Puts the three ways of being denied into one property, which an infinitive below can ask for
	// without knowing how its verb was denied.
	AddWordingRule(english, u"Denied already", Production({isVerb, isDeniedAlready}, AddProperty(isDenied)));
	// Hands the denial down: "doesn't want" is denied, so "to do" below it counts as denied, and
	// its Nothing becomes "anything".
	AddWordingRule(english, u"To do something denied", // «не хочет ничего делать»
	               Production({isVerb, IsInfinitive(), IsBelow(CheckProperty(isDenied))}, AddProperty(isDenied)));
	for (const auto& [denial, any] : words) {
		// The Agent keeps its denial, because it is what denies the others: "nobody knows
		// anything", not "anybody knows anything".
		const CCondition isOther = {CheckSemanticClass(denial), CheckNot(CheckSlot(u"Agent"))};
		const CCondition isBesideNever = {HasRole(u"Manner", CheckSemanticClass(u"Never")),
		                                  CheckNot(CheckSemanticClass(u"Never"))};
		// "Never" denies the words beside it, as in "never sees anyone", but it can't be the
		// reason to change itself. Its own row therefore asks for IsDenied as well; without that,
		// "never sleeps" would turn into "ever sleeps".
		AddWordingRule(
			english, std::u16string(denial) + u" beside another denial",
			Production({isVerb, CheckOr({CheckProperty(isDenied), isBesideNever}), CheckChild("other", isOther),
		                denial == u"Never" ? CheckProperty(isDenied) : CCondition()},
		               ModifyVariable("other", SetSemanticClass(any))));
	}
	// Matches a question by its polarity-like mark or by the class Question, which covers
	// questions without a verb. Words with a Group are left to "Some of them", which has its own
	// forms for them.
	const auto ask = [&](std::u16string_view some, std::u16string_view any) {
		AddWordingRule(
			english, u"Asking for " + std::u16string(any),
			Production({CheckOr({CheckSemanteme(u"Question"), CheckSemanticClass(u"Question")}), // «что-нибудь ещё?»
		                CheckChild("some", {CheckSemanticClass(some), CheckNot(HasRole(u"Group"))})},
		               ModifyVariable("some", SetSemanticClass(any))));
	};
	ask(u"Someone", u"anyone/Someone");
	ask(u"Something", u"anything/Something");
}

void English::AddWordingOfQuantifiers(CLanguage& english)
{
	addWordsBesideDenials(english);
	addWordingOfQuantities(english);
	// The slot Hundreds means that the number is part of a larger one, so 120 is "one hundred
	// twenty"; elsewhere the word is left unchanged.
	for (const auto& [number, exact] :
	     {std::pair(u"OneHundred", u"one hundred/OneHundred"),
	      std::pair(u"OneThousand", u"one thousand/OneThousand")}) // not "a hundred twenty"
		AddWordingRule(english, u"Exactly one " + std::u16string(number),
		               Production({CheckSemanticClass(number), CheckSlot(u"Hundreds")}, SetSemanticClass(exact)));
	AddWordingOfGroups(english);
	const CCondition isOfGroup = HasRole(u"Group");
	// The order of the last two cases matters: the final one takes any Someone with a Group, so
	// the case for questions has to come before it. "Does any of them know?" is chosen there, and
	// "one of them knows" is what remains.
	AddWordingRule(
		english, u"Some of them",
		Provided(isOfGroup,
	             FirstOf({Production(CheckSemanticClass(u"Nobody"), SetSemanticClass(u"none/Nobody")),
	                      Production(CheckSemanticClass(u"Who"), SetSemanticClass(u"which/WhichOfGroup")),
	                      Production({CheckSemanticClass(u"Someone"), IsBelow(CheckSemanteme(u"Question"))},
	                                 SetSemanticClass(u"any/AnyOfGroup")),
	                      Production(CheckSemanticClass(u"Someone"), SetSemanticClass(u"one/OneOfGroup"))})));
	// "Such a book", but "such books".
	const CCondition isOneThing = IsBelow({CheckSemanteme(u"Singular"), CheckNot(CheckGrammeme(u"Uncountable"))});
	// Half the penalty used for "so many" and "so much". "Such" gets it above a single countable
	// thing, "such a" above anything else, plurals and "water" included.
	const CAction avoid = SetQuality(CQuality::FromReal(-4));
	for (const auto& [many, one] : {std::pair(u"such/Such", u"such a/Such"), std::pair(u"what/WhatA", u"what a/WhatA")})
		AddWordingRule(english, u"One thing, " + std::u16string(one),
		               FirstOf({Production({CheckSemanticClass(many), isOneThing}, avoid),
		                        Production({CheckSemanticClass(one), CheckNot(isOneThing)}, avoid)}));
}
