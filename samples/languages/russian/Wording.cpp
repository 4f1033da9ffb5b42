/*
 * Adds the rules that choose Russian forms when a meaning is put into words: tense, number, case,
 * gender, voice and prepositions. DescribeWording is the entry and calls the static functions
 * above it in a fixed sequence. Many rules set grammemes from the semantic class, slot and roles
 * of a constituent; others first recast the meaning, as when wearing a coat becomes being in one.
 * Agreement with subjects and counted nouns is left to late rules, which read what the ordinary
 * ones have settled.
 */
#include "languages/Wording.h"

#include "languages/russian/Syntax.h"

// «Читает», «читал», «прочитает» or «будет читать»; «написано» and «было написано»; «старая» and «была старой».
static void addTenses(CLanguage& russian)
{
	// Picks one of three actions by the tense in the meaning. A constituent with none of the three
	// semantemes matches no branch and stays as it is, which leaves infinitives to other rules.
	const auto byTense = [](const CAction& past, const CAction& present, const CAction& future) {
		return FirstOf({Production(CheckSemanteme(u"Past"), past), Production(CheckSemanteme(u"Present"), present),
		                Production(CheckSemanteme(u"Future"), future)});
	};
	// Sets the auxiliary and its tense together, since one without the other would leave the form
	// half decided: WithBe and PastAuxiliary make «был».
	const auto with = [](std::u16string_view auxiliary, std::u16string_view tense) {
		return CAction{SetGrammeme(auxiliary), SetGrammeme(tense)};
	};
	const CAction without = SetGrammeme(u"NoAuxiliary");
	// «Читать» gives «будет читать», while «прочитать» fails the test for Imperfective and has a
	// future form of its own. Being, having and being so many years old are left out, or they
	// would come out as «будет быть».
	AddWordingRule(
		russian, u"Future of the imperfective",
		Production({CheckSemanteme(u"Future"), CheckGrammeme(u"WithWill"), CheckGrammeme(u"Imperfective"),
	                CheckGrammeme(u"Active"), CheckNot(IsAny({u"Existence", u"быть/Having", u"BeingYearsOld"}))},
	               with(u"WithWill", u"FutureAuxiliary")));
	const auto finite = [&](std::u16string_view tense) {
		return CAction{without, SetGrammeme(u"Finite"), SetGrammeme(tense)};
	};
	// Asks for NoAuxiliary, so a verb that the rule above has given WithWill is passed over:
	// «будет читать» keeps its infinitive and isn't made finite.
	AddWordingRule(russian, u"Tense of an active verb",
	               Provided({CheckGrammeme(u"Finite"), CheckGrammeme(u"Active"), CheckGrammeme(u"NoAuxiliary")},
	                        byTense(finite(u"Past"), finite(u"Present"), finite(u"Future"))));

	// «Был должен»; the present needs no auxiliary.
	const CCondition isLikeAdjective = {CheckGrammeme(u"Verb"), CheckGrammeme(u"Active"), CheckGrammeme(u"Short"),
	                                    CheckNot(CheckGrammeme(u"Finite"))};
	// Meant for words such as «должен», which Verbs.cpp enters as short participles. Finite is
	// ruled out in the condition, so ordinary verbs stay with the rule above.
	AddWordingRule(russian, u"Tense of a verb like an adjective",
	               Provided(isLikeAdjective,
	                        byTense(with(u"WithBe", u"PastAuxiliary"), without, with(u"WithBe", u"FutureAuxiliary"))));

	// The participle is past and short whatever the tense of the clause, and the auxiliary alone
	// tells the time. So «написано» is the present, «было написано» the past and «будет написано»
	// the future.
	const auto participle = [](const CAction& auxiliary) {
		return CAction{SetGrammeme(u"Participle"), SetGrammeme(u"Past"), SetGrammeme(u"Short"), auxiliary};
	};
	AddWordingRule(russian, u"Tense of a passive verb",
	               Provided({CheckGrammeme(u"Verb"), CheckGrammeme(u"Passive")},
	                        byTense(participle(with(u"WithBe", u"PastAuxiliary")), participle(without),
	                                participle(with(u"WithBe", u"FutureAuxiliary")))));

	// The case goes with the auxiliary: the calls below ask for the instrumental beside «был» or
	// «будет» and for the nominative without one.
	const auto full = [](std::u16string_view grammaticalCase, const CAction& auxiliary) {
		return CAction{SetGrammeme(u"Full"), SetGrammeme(grammaticalCase), auxiliary};
	};
	// «Он готов», «она была рада»: what somebody is just now, or is to something. «Здесь темно», «это хорошо».
	const CCondition isWhatIsShown = {CheckSemanticClass(u"Mentioned"), CheckSemanteme(u"Neither"),
	                                  CheckNot(CheckController(NoVariable))};
	// The bearer here is nothing in particular: "this", "everything", or a neuter pronoun without
	// a controller, which points back at nothing. The adjective has to be of a judging kind as
	// well, so «это новое» isn't shortened by this alone.
	const CCondition judgesEverything = {
		HasRole(u"Bearer", CheckOr({CheckSemanticClass(u"Shown"), CheckSemanticClass(u"Everything"), isWhatIsShown})),
		CheckOr({CheckGrammeme(u"Judging"), CheckGrammeme(u"Demanding"), CheckGrammeme(u"Ambient")})};
	// Shuts Tired out of isPassing in the past and future, which leaves it to the rule for full
	// adjectives and their instrumental.
	const CCondition wasTired = {CheckSemanticClass(u"Tired"), CheckNot(CheckSemanteme(u"Present"))}; // «был усталым»
	// Short forms are for a quality nobody bears, «холодно», for a judgement of everything, or for
	// an adjective that is momentary or governs something, «готов». Comparatives are kept out, as
	// they have a rule of their own. The rule for commands below uses the same condition.
	const CCondition isPassing = {
		CheckGrammeme(u"Adjective"), CheckGrammeme(u"Short"),
		CheckNot(CheckOr({wasTired, CheckSemanteme(u"Comparative")})),
		CheckOr({CheckNot(HasRole(u"Bearer")), judgesEverything, CheckGrammeme(u"Momentary"),
	             CheckGrammeme(u"Transitive"), CheckGrammeme(u"Intending"), CheckGrammeme(u"Reporting")})};
	const auto briefly = [](const CAction& auxiliary) { return CAction{SetGrammeme(u"Short"), auxiliary}; };
	// Has to come before "Tense of an adjective", which asks for Full: an adjective made short
	// here no longer fits there. The other way round «он готов» would become «он готовый».
	AddWordingRule(russian, u"Tense of a short adjective",
	               Provided(isPassing, byTense(briefly(with(u"WithBe", u"PastAuxiliary")), briefly(without),
	                                           briefly(with(u"WithBe", u"FutureAuxiliary")))));
	const CAction bid = SetGrammeme(u"WithBidding");
	const CCondition isOnGuard = {CheckSemanticClass(u"Careful"), CheckGrammeme(u"Short")}; // «будь осторожен»
	// The second branch has no condition and takes whatever is left, so it has to stay last; put
	// first, it would turn «будь готов» into «будь готовым».
	AddWordingRule(russian, u"Being something for somebody", // «будь готов», «не будь глупым»
	               Provided({CheckGrammeme(u"Adjective"), CheckSemanteme(u"Command")},
	                        FirstOf({Production(CheckOr({isPassing, isOnGuard}), briefly(bid)),
	                                 Production({}, {bid, SetGrammeme(u"Full"), SetGrammeme(u"Instrumental")})})));
	const CAction instrumental = {SetGrammeme(u"Full"), SetGrammeme(u"Instrumental")}; // «хочет быть счастливой»
	// A plain infinitive keeps its gender open for the word it agrees with. In the second case
	// there is nobody to agree with, so masculine singular is fixed: «трудно быть счастливым».
	AddWordingRule(russian, u"To be so",
	               FirstOf({Production(ShowsOnly(u"BeingSo"), instrumental),
	                        Production({CheckGrammeme(u"Adjective"), ShowsOnly(u"OfAnybody")},
	                                   {instrumental, SetGrammeme(u"Masculine"), SetGrammeme(u"Singular")})}));
	const CCondition isCompared = {CheckGrammeme(u"Adjective"), CheckGrammeme(u"Comparative")}; // «была старше»
	// «Старше» has no cases, so only the auxiliary changes with the tense and no case is set.
	AddWordingRule(
		russian, u"Tense of a comparative",
		Provided(isCompared, byTense(with(u"WithBe", u"PastAuxiliary"), without, with(u"WithBe", u"FutureAuxiliary"))));
	// Comparatives have had their tense from the rule above; without the exclusion they would be
	// asked for a case here.
	AddWordingRule(
		russian, u"Tense of an adjective",
		Provided({CheckGrammeme(u"Adjective"), CheckGrammeme(u"Full"), CheckNot(isCompared)},
	             byTense(full(u"Instrumental", with(u"WithBe", u"PastAuxiliary")), full(u"Nominative", without),
	                     full(u"Instrumental", with(u"WithBe", u"FutureAuxiliary")))));
}

// «Две книги» and «пять книг» as subjects and objects, but «вижу двух кошек» and «в двух книгах».
static void addNumbers(CLanguage& russian)
{
	const CCondition isUncounted = CheckGrammeme(u"Uncountable");
	// A pronoun that stands for a noun doesn't ask for it: «какая песня ей нравится?»
	AddWordingRule(
		russian, u"Who is known isn't asked for",
		Production({CheckGrammeme(u"Noun"), CheckGrammeme(u"Interrogative"), CheckGrammeme(u"Personal")},
	               SetGrammarCategory({u"NoPronounType", u"Personal", u"Reflexive", u"Demonstrative", u"Relative"})));
	const CCondition isWeekend = CheckSemanticClass(u"Weekend"); // «выходные»
	// The number comes from the meaning unless something else decides it. Nouns with a quantity
	// wait for the late rule "Counted nouns", weekends and uncountable nouns have the two rules
	// that follow, and a Kind is left alone.
	AddNumberWording(russian, CheckNot(CheckOr({HasRole(u"Quantity"), isUncounted, isWeekend, CheckSlot(u"Kind")})));
	AddWordingRule(russian, u"Number of a weekend", Production(isWeekend, SetGrammeme(u"Plural")));
	// The test for Singular comes first, so a word that has only plural forms isn't forced into a
	// number it lacks.
	AddWordingRule(russian, u"Number of what is not counted",
	               Production({isUncounted, CheckGrammeme(u"Singular")}, SetGrammeme(u"Singular")));

	AddWordingRule(russian, u"Number of a thousand", // «стоит тысячу долларов»
	               Production(IsAny({u"OneThousand", u"OneMillion"}), SetGrammeme(u"Singular")));

	const CCondition byOne = HasRole(
		u"Quantity", CheckOr({CheckGrammeme(u"Single"), CheckGrammeme(u"DigitOne"), CheckGrammeme(u"LikeOne")}));
	const CCondition byFew = HasRole(u"Quantity", CheckOr({CheckGrammeme(u"Few"), CheckGrammeme(u"LikeTwo")}));
	// Holds while the noun may stand in the nominative or accusative, the cases in which a number
	// governs it. Elsewhere, as in «в двух книгах», the noun keeps the case of the phrase and the
	// number agrees with it.
	const CCondition canBeGoverned =
		CheckOr({CheckGrammeme(u"CountedInNominative"), CheckGrammeme(u"CountedInAccusative")});
	// An animate object after a small number isn't governed: both branches for byFew shut it out,
	// the ones for other numbers don't fit, and it ends in the last branch as an agreeing plural,
	// «двух кошек».
	const CCondition isSeenAlive = {CheckSurfaceSlot(u"Object"), CheckGrammeme(u"Animate")};
	const CAction govern = SetGrammarCategory({u"CountedInNominative", u"CountedInAccusative"});
	const CAction agree = SetGrammeme(u"Counted"), singular = SetGrammeme(u"Singular"), plural = SetGrammeme(u"Plural");
	// «Две книги» is few and governable, so it becomes governed and singular. «Пять книг» passes
	// the branches for one and few and becomes governed and plural. «В пяти книгах» can't be
	// governed and reaches the last branch, agreeing and plural. The branch with AfterFew stands
	// before the plain one for few, which would otherwise take the same nouns and leave that
	// special form unused.
	AddLateWordingRule(
		russian, u"Counted nouns",
		Provided(HasRole(u"Quantity"),
	             FirstOf({Production(byOne, {agree, singular}),
	                      Production({canBeGoverned, byFew, CheckNot(isSeenAlive), CheckGrammeme(u"AfterFew")},
	                                 {govern, singular, SetGrammeme(u"AfterFew")}),
	                      Production({canBeGoverned, byFew, CheckNot(isSeenAlive)}, {govern, singular}),
	                      Production({canBeGoverned, isUncounted, CheckGrammeme(u"Singular")}, {govern, singular}),
	                      Production({canBeGoverned, CheckGrammeme(u"Open"), CheckSemanteme(u"Singular")},
	                                 {govern, singular}), // «много работы»
	                      Production({canBeGoverned, CheckNot(byFew)}, {govern, plural}),
	                      Production({}, {agree, plural})})));

	// A noun passes if it has no number or if its number agrees, which the rule above marks with
	// Counted. What fails is governed, like «книг» in «пять книг».
	const CCondition isUngoverned = CheckOr({CheckGrammeme(u"Uncounted"), CheckGrammeme(u"Counted")});
	// «Пять книг лежат», though «лежит» is heard too.
	// But «нужно пять стульев», «осталось много воды».
	const CCondition isNoDoer = CheckOr({CheckSlot(u"Object"), isUncounted});
	const CCondition isThere = {CheckSemanticClass(u"Existence"), // «было много гостей», «сколько людей было?»
	                            CheckOr({ShowsOnly(u"OfSomethingNew"), HasSubject(CheckGrammeme(u"AsksNumber"))})};
	// Works only where the subject is governed by its number. «Пять мальчиков спят» has a doer and
	// falls to the plural; «было пять гостей» tells that somebody was there and takes the
	// singular, provided the verb has such a form.
	AddLateWordingRule(
		russian, u"Predicates of counted nouns",
		Provided({CheckGrammeme(u"Predicate"), HasSubject(CheckNot(isUngoverned))},
	             FirstOf({Production({CheckOr({HasSubject(isNoDoer), isThere}), CheckGrammeme(u"Singular")},
	                                 SetGrammeme(u"Singular")),
	                      Production({}, SetGrammeme(u"Plural"))})));
	// «Пять старых книг» and «два старых стола», but «две старые книги», «эти пять книг» and «мои две кошки».
	const CCondition areFewOfHers = IsBelow({CheckGrammeme(u"Feminine"), CheckGrammeme(u"Singular")});
	// Raise asks about the noun that the attribute belongs to, so attributes change only where
	// that noun is governed by a number.
	const CCondition isOfGoverned = CheckNot(Raise(isUngoverned));
	const CCondition pointsAtThem =
		CheckOr({CheckSlot(u"Reference"), {CheckSlot(u"Possessor"), CheckGrammeme(u"Belonging")}});
	// Added behind "Counted nouns", since it reads the number and government set there. In «две
	// старые книги» the noun is feminine singular, so the adjective is nominative plural; «два
	// старых стола» fails that test and gets the genitive plural. «Эти» and «мои» stand outside
	// the count and stay nominative.
	AddLateWordingRule(
		russian, u"Attributes of counted nouns",
		Provided(isOfGoverned,
	             FirstOf({Production({CheckSlot(u"Quality"), areFewOfHers}, {SetGrammeme(u"Nominative"), plural}),
	                      Production(CheckSlot(u"Quality"), {SetGrammeme(u"Genitive"), plural}),
	                      Production(pointsAtThem, {SetGrammeme(u"Nominative"), plural})})));
}

// What nobody knows is inflected like «стол», or like «мальчик» if it has a name.
static void addGenderOfUnknownWords(CLanguage& russian)
{
	// Animate or not decides the accusative: a masculine name takes the form of the genitive
	// there, a thing that of the nominative. Names are tested first because an unknown name would
	// fit the second branch too. A female name is passed over by the first branch.
	AddWordingRule(
		russian, u"Gender of unknown words",
		FirstOf({Production({CheckSemanticClass(u"Name"), CheckNot(CheckSemanteme(u"Female"))},
	                        {SetGrammeme(u"Masculine"), SetGrammeme(u"Animate")}),
	             Production(CheckSemanticClass(u"Unknown"), {SetGrammeme(u"Masculine"), SetGrammeme(u"Inanimate")})}));
}

static void addPrepositions(CLanguage& russian)
{
	using CCases = std::vector<std::pair<CCondition, std::u16string_view>>;
	// Turns a role into a preposition: the cases are tried in the order given, and the usual one
	// stands at the end. The whole rule asks that the usual preposition be still possible, so
	// where something else has already ruled it out, none of the cases is tried either.
	const auto choose = [&](std::u16string_view role, const CCases& cases, std::u16string_view usual) {
		std::vector<CRule> rules;
		for (const auto& [filler, preposition] : cases)
			rules.push_back(Production(filler, SetGrammeme(preposition)));
		// The fallback has no condition. Without it a role with an empty list of cases, such as
		// AcrossFrom, would get no preposition.
		rules.push_back(Production({}, SetGrammeme(usual)));
		AddWordingRule(russian, u"Preposition of " + std::u16string(role),
		               Provided({CheckSlot(role), CheckGrammeme(usual)}, FirstOf(rules)));
	};
	// Whom only a pronoun tells of is somebody unless it says otherwise.
	const CCondition isSomebody = {CheckGrammeme(u"Personal"), CheckNot(CheckController(NoVariable)),
	                               CheckNot(CheckSemanteme(u"Neither"))};
	const CCondition isBeing = CheckOr({CheckSemanteme(u"Animate"), isSomebody});
	// «Говорить на собрании», but «принимать участие в собрании».
	const CCondition takesPart = IsAny({u"принимать/Taking", u"принять/Taking"});
	// Open places and meetings take «на». The same condition serves Inside, Nearness and Origin,
	// so that «на вокзале» and «с вокзала» go together.
	const CCondition isOnIt = CheckOr({CheckGrammeme(u"Open"), CheckSemanticClass(u"Meeting")});
	// «Поставил цветы в вазу».
	const CCondition isPlaced = // «упал на пол», «прыгнула в воду»
		IsBelow(CheckOr({CheckSemanticClass(u"Jumping"), CheckSemanticClass(u"Falling"),
	                     CheckSemanticClass(u"Climbing"), IsPlacing()}));
	const CCondition isSpent = // «тратит деньги на одежду», «произвёл на меня впечатление»
		IsBelow(IsAny({u"Spending", u"MakingImpression"}));
	const CCondition isFallenOn = {IsBelow(CheckSemanticClass(u"Falling")), CheckNot(CheckSemanticClass(u"Way"))};
	// Placing, falling or jumping turns the place into a goal. The word is «на» both times, but
	// «на столе» becomes «на стол», and On and Onto keep the two apart.
	choose(u"Surface", {{isPlaced, u"Onto"}, {isSpent, u"Onto"}, {isFallenOn, u"Onto"}}, u"On");
	choose(u"Beneath", {{isPlaced, u"ToUnder"}}, u"Under"); // «положил под стол»
	const CCondition isSomebodysPlace = {CheckSemanticClass(u"место/Place"), HasRole(u"Possessor")}; // «на моём месте»
	// Taking part is looked for above the noun through Raise. Below «принять» a meeting therefore
	// fails the last case and gets the usual «в».
	choose(u"Inside", {{isPlaced, u"Into"}, {isSomebodysPlace, u"On"}, {{isOnIt, CheckNot(Raise(takesPart))}, u"On"}},
	       u"In");
	// «На вокзале», «в школе», but «у реки».
	const CCondition isSatAt = {CheckSemanticClass(u"Table"), // «сидеть за столом»
	                            IsBelow(IsAny({u"Sitting", u"EatingAndDrinking", u"Working"}))};
	// A table takes «за» only below sitting, eating or working; somebody who merely stands there
	// is «у стола», which is the fallback.
	choose(u"Nearness",
	       {{isSatAt, u"Behind"}, {isOnIt, u"On"}, {IsAny({u"Institution", u"Office", u"Airport"}), u"In"}}, u"At");
	// «Со стола», but «из сада»; «взял у девочки», but «пришёл от девочки».
	const CCondition isTakenFrom = {isBeing, IsBelow(CheckSemanticClass(u"Transfer"))};
	// Starts from isOnIt, so whatever takes «на» as a place takes «с» as an origin. The loop adds
	// things one can be on that need not be open places.
	std::vector<CCondition> surfaces = {isOnIt};
	for (const std::u16string_view thing :
	     {u"Table", u"Chair", u"Armchair", u"Bed", u"Bench", u"River", u"PartOfTrunk", u"Tree", u"Roof", u"Wall"})
		surfaces.push_back(CheckSemanticClass(thing));
	const CCondition isOpen = CheckOr(surfaces);
	const CCondition isThreat = IsBelow(IsAny({u"Protecting", u"Hiding"}));
	// isTakenFrom contains isBeing and so has to be tested before it, or «взял у девочки» would
	// become «от девочки». The second case gives «от» to people and also to what one hides from or
	// is protected from.
	choose(u"Origin",
	       {{isTakenFrom, u"At"},
	        {CheckOr({isBeing, isThreat, IsBelow(CheckSemanticClass(u"Measure"))}), u"FromSomebody"},
	        {isOpen, u"Off"}}, // «от дождя»
	       u"From");
	choose(u"AcrossFrom", {}, u"Opposite");
	// In these four the role and the grammeme share one name, so the same string serves as slot
	// and as preposition.
	for (const std::u16string_view relation : {u"FarFrom", u"NotFarFrom", u"Through", u"Towards"})
		choose(relation, {}, relation);
	// The river is tested first, so it makes no difference whether it also counts as a place. What
	// is no place at all is gone round, and other places get «по».
	choose(u"Along",
	       {{CheckSemanticClass(u"River"), u"Lengthwise"}, // «вдоль реки»
	        {CheckNot(CheckSemanticClass(u"Place")), u"Round"}},
	       u"Along"); // «по городу», «вокруг стола»
	// «В 1988 году», «на этой неделе», «в прошлом месяце», but «в тот день».
	const CCondition isLong = IsAny({u"Month", u"CalendarYear", u"Century", u"Decade", u"Vacation", u"FirstPart",
	                                 u"End", u"Past", u"Future", u"Childhood", u"Youth", u"Old age"});
	// A plural without a number tells of a habit. With one, as in «две пятницы», the days are
	// counted and the case doesn't fit.
	const CCondition isHabitual = {CheckSemanteme(u"Plural"), CheckNot(HasRole(u"Quantity")), // «по пятницам»
	                               IsAny({u"Weekday", u"PartOfDay"})};
	const std::u16string isRough = u"RoughHour"; // «около семи»
	// The word for "roughly" is taken out and the property is left in its place, so that «около»
	// is said once, as a preposition. The rule stands before the choice for Time because that
	// tests the property as its first case.
	AddWordingRule(russian, u"Around some hour",
	               Production({CheckSlot(u"Time"), IsAny({u"Quantity", u"ClockHour"}), CheckGrammeme(u"NearHour"),
	                           CheckChild("about", CheckSemanticClass(u"RoughlySoMuch"))},
	                          {AddProperty(isRough), DeleteVariable("about")}));
	// Goes from the narrow cases to the wide ones. «Около семи», «по пятницам» and «в 1988 году»
	// are settled first, days of the month take no preposition, and long stretches get In, «в
	// прошлом месяце». The rest gets Into, the same word with the accusative: «в тот день».
	choose(u"Time",
	       {{CheckProperty(isRough), u"NearHour"},
	        {isHabitual, u"Along"},
	        {CheckSemanticClass(u"Year"), u"InYear"},
	        {CheckSemanticClass(u"Week"), u"On"},
	        {IsAny({u"DayOfMonth", u"MinutesTo"}), u"NoPreposition"},
	        {CheckSemanticClass(u"HalfPast"), u"In"},
	        {isLong, u"In"}},
	       u"Into");
	const CCondition isThrown = {CheckNot(isBeing), // «в реку»
	                             IsBelow(IsAny({u"Conveyance", u"Falling", u"Jumping", u"Diving"}))};
	// «Купил за пять рублей», «заплатил за рубашку», «на завтрак», «подарил на день рождения».
	const CCondition isPrice = CheckOr({IsAny({u"Money", u"Currency", u"Price"}),
	                                    HasRole(u"Whole", CheckSemanticClass(u"Price")), // «за полцены»
	                                    IsBelow(IsAny({u"Paying", u"Thanking"}))});
	const CCondition isOccasion =
		CheckOr({CheckSemanticClass(u"Period"), CheckSemanticClass(u"Meal"), CheckSemanticClass(u"Holiday"),
	             IsBelow(CheckSemanticClass(u"SettingClock"))});
	const CCondition isExchanged = IsBelow(CheckSemanticClass(u"Exchanging")); // «обменял доллары на евро»
	// Exchange is tested before price, because euros are a currency and would pass as one:
	// «обменял на евро», not «за евро». After prices and occasions, «для» is left for the rest.
	choose(u"Purpose", {{isExchanged, u"Onto"}, {isPrice, u"Beyond"}, {isOccasion, u"Onto"}}, u"For");
	// isThrown stands before the last case, so a river below a verb of falling or jumping is «в
	// реку» and otherwise «к реке». Beings fail isThrown and get «к», as in «к девочке»; what fits
	// no case is a place one goes into, «в школу».
	choose(u"Aim",
	       {{IsBelow(CheckSemanticClass(u"GettingThere")), u"Before"}, // «добраться до вокзала»
	        {IsAny({u"Meal", u"NamedLanguage"}), u"Onto"},             // «на обед»
	        {CheckOr({CheckGrammeme(u"Open"), CheckSemanticClass(u"Sea")}), u"Onto"}, // «на море»
	        {CheckSemanticClass(u"Color"), u"Into"},
	        {IsBelow(CheckSemanticClass(u"BreakingThings")), u"Onto"}, // «порезал на куски»
	        {isThrown, u"Into"},
	        {CheckOr({isBeing, CheckSemanticClass(u"River"), CheckSemanticClass(u"Thing")}), u"To"}},
	       u"Into");
}

// «Кошка в саду»: the present of «быть» is seldom said. But what is new stands last: «в саду есть кошка». «Он был
// учителем».
static void addExistence(CLanguage& russian)
{
	const CCondition isNobody = IsAny({u"Nobody", u"Nothing"});
	// «На столе лежит книга» and «в саду есть кошка» tell of something new.
	const CCondition findsSomething = {IsAny({u"State", u"BeingLeftOver"}), CheckChild(NoVariable, TellsPlace()),
	                                   HasRole(u"Agent", CheckOr({CheckSemanteme(u"Indefinite"), isNobody}))};
	// The counterpart of findsSomething, which asks for a place where this asks that there be
	// none, so the two can't both hold of one clause.
	const CCondition isThere = {IsAny({u"Existence", u"BeingLeftOver"}), CheckNot(HasRole(u"Identity")),
	                            HasRole(u"Agent", {CheckSemanteme(u"Indefinite"), CheckNot(isNobody)}),
	                            CheckNot(CheckChild(NoVariable, TellsPlace()))}; // «есть вопросы?»
	// The denial may sit in the verb or in its agent: «никого нет» counts as well as «кошки нет».
	const CCondition isDenied = CheckOr({CheckSemanteme(u"Negative"), HasRole(u"Agent", isNobody)});
	const CCondition falls = {CheckSemanticClass(u"Precipitating"), CheckNot(isDenied)}; // «дождь не шёл»
	const CCondition isNewEvent = {CheckSemanticClass(u"Event"), // «завтра мой день рождения»
	                               CheckOr({CheckSemanteme(u"Indefinite"), HasRole(u"Possessor")})};
	const CCondition isDate = {CheckSemanticClass(u"Existence"),
	                           HasRole(u"Time"), // «сегодня понедельник», «сегодня концерт»
	                           HasRole(u"Agent", CheckOr({CheckSemanticClass(u"Period"), isNewEvent}))};
	const CCondition setsIn = {CheckSemanticClass(u"GettingStarted"),
	                           HasRole(u"Agent", CheckSemanticClass(u"Precipitation"))}; // «начался дождь»
	const CCondition isNeeded = {CheckSemanticClass(u"Needing"), CheckNot(HasRole(u"Agent"))}; // «нужен час»
	const CCondition runsOut = {CheckSemanticClass(u"Ending"), HasRole(u"Nearness")}; // «у нас закончился хлеб»
	// Gathers the other clauses that have their subject behind the verb, «идёт дождь» or «болит
	// голова», and shuts out questions for all of them at once.
	const CCondition happens = {
		CheckOr({falls, runsOut, setsIn, isNeeded, IsAny({u"Aching", u"BeingLeftOver"}), isDate}),
		CheckNot(CheckSemanteme(u"Question"))};
	// Makes «есть» heard, which the present otherwise leaves out. A counted agent is excepted,
	// since «во дворе две собаки?» does without it.
	AddWordingRule(
		russian, u"Asking whether something is there", // «во дворе есть собака?»
		Production({findsSomething, CheckSemanteme(u"Question"), CheckSemanteme(u"Present"),
	                CheckSemanticClass(u"быть/Existence"), CheckNot(HasRole(u"Agent", HasRole(u"Quantity")))},
	               SetGrammeme(u"#NotElliptic")));
	// Missing is kept where a form for it is possible. The order "Nobody there" in WordOrder.cpp
	// is open only to verbs that have it.
	AddWordingRule(
		russian, u"What isn't there", // «в саду не было кошки»
		Production({CheckOr({findsSomething, isThere}), isDenied, CheckGrammeme(u"Missing")}, SetGrammeme(u"Missing")));
	// Decides each verb that still leaves the matter open, one way or the other. WordOrder.cpp
	// depends on the outcome: "Behind the place" and "Behind the verb" need OfSomethingNew, and
	// the plain statement is closed to it.
	AddWordingRule(
		russian, u"Telling of something new",
		Provided({CheckGrammeme(u"Verb"), CheckGrammeme(u"OfSomethingNew")},
	             FirstOf({Production(CheckOr({findsSomething, isThere, happens}), SetGrammeme(u"OfSomethingNew")),
	                      Production({}, SetGrammeme(u"OfSomethingKnown"))})));
	// «Кошка в саду», but «кошка не находится в саду» and «где находится кошка?»
	const CCondition needsVerb = isDenied;
	// Lowers the quality of «быть» but doesn't forbid it, so another verb of existence such as
	// «находиться» can win in a denied present. Clauses with an identity, «он не учитель», are not
	// touched.
	AddWordingRule(russian, u"Being somewhere",
	               Production({CheckSemanticClass(u"быть/Existence"), CheckSemanteme(u"Present"), needsVerb,
	                           CheckNot(HasRole(u"Identity"))},
	                          SetQuality(CQuality::FromReal(-8))));
	const std::u16string_view introduces = u"Introduces"; // «это была книга»
	// Leaves a mark on the clause that the identity below it can look up; needsNominative reads
	// it, so this rule has to come before "Being something".
	AddWordingRule(russian, u"Introducing something",
	               Production(HasRole(u"Agent", CheckSemanticClass(u"Shown")), AddProperty(introduces)));
	const CCondition needsNominative = Raise(
		{CheckSemanticClass(u"Existence"),
	     CheckOr({{CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Supposed"))}, CheckProperty(introduces)})});
	// «Он учитель» is present and nominative, «он был учителем» past and instrumental. «Это была
	// книга» is past too, but carries the mark from the rule above and keeps the nominative.
	AddWordingRule(
		russian, u"Being something",
		Provided(CheckSlot(u"Identity"), FirstOf({Production(CheckNot(needsNominative), SetGrammeme(u"Instrumental")),
	                                              Production({}, SetGrammeme(u"Nominative"))})));
	AddLateWordingRule(russian, u"Being somebody", // «кто он?», «это был он»
	                   Production({CheckSlot(u"Identity"), CheckGrammeme(u"Personal"), CheckGrammeme(u"Nominative")},
	                              SetGrammeme(u"Nominative")));
}

// «Она в красном пальто», but «она носит очки».
static void addClothes(CLanguage& russian)
{
	const CCondition isWornNow = CheckOr({CheckSemanteme(u"Ongoing"), CheckSemanteme(u"Past")});
	// Recasts wearing as being inside the clothes: the object moves to Inside and the course goes
	// back to its default. A denial, a manner or a time keeps the verb, and so does a habit, which
	// isWornNow doesn't admit.
	AddWordingRule(russian, u"What somebody is in",
	               Production({CheckSemanticClass(u"WearingClothes"), isWornNow, CheckNot(CheckSemanteme(u"Negative")),
	                           CheckNot(HasRole(u"Manner")), CheckNot(HasRole(u"Time")),
	                           CheckChild("clothes", {CheckSlot(u"Object"), CheckSemanticClass(u"Wearable")})},
	                          {SetSemanticClass(u"быть/Existence"), Default({u"Course"}),
	                           ModifyVariable("clothes", SetSlot(u"Inside"))}));
}

// «Книга прочитана мальчиками» is what they have done, not what they do. And nobody «был попрошен»: «её попросили».
// What somebody wants to be done to him is told so, too: «хочет, чтобы её увидели».
static void addVoice(CLanguage& russian)
{
	const CCondition isAsking = IsAny({u"Asking", u"Inquiring"});
	const CCondition isMentioned = HasRole(u"Object", CheckController(NoVariable)); // «собака укусила его»
	const CCondition isOwnWish = {isMentioned, IsBelow(CheckSemanticClass(u"Wanting"))};
	// «Меня пригласили», «мне предложили чай».
	const CCondition isSomebody = CheckOr({CheckSemanticClass(u"Being"),
	                                       SpeaksOrListens(),
	                                       {CheckSemanticClass(u"Mentioned"), CheckNot(CheckSemanteme(u"Neither"))}});
	const CCondition happensToSomebody = CheckOr({HasRole(u"Object", isSomebody), HasRole(u"Addressee")});
	// «Мальчик должен быть накормлен».
	const CCondition isToBeDone = {isMentioned, IsBelow(IsAny({u"Duty", u"Ability"}))};
	// For a deed whose doer isn't named. isToBeDone is tested first, since somebody who is to be
	// fed would also fit the second branch, and there the passive would be lost. The second branch
	// gives an active third person plural without a subject. A question without a tense is kept
	// out.
	AddWordingRule(
		russian, u"What somebody unnamed does",
		Provided({IsOnlyDone(), CheckGrammeme(u"Predicate"), CheckGrammeme(u"ThirdPerson"),
	              CheckNot({CheckSemanteme(u"Question"), CheckNot(HasTense())})}, // «где его найти»
	             FirstOf({Production(isToBeDone, SetGrammeme(u"Passive")),
	                      Production(CheckOr({isAsking, isOwnWish, happensToSomebody}),
	                                 {SetGrammeme(u"Active"), SetGrammeme(u"Plural"), SetGrammeme(u"ThirdPerson")})})));
	// Talking has no object that could become a subject, so it needs its own rule for the same
	// plural. HasTense and the test against Command keep infinitives and requests out.
	AddWordingRule(
		russian, u"What language is spoken", // «здесь говорят по-русски»
		Production({CheckSemanticClass(u"Talking"), CheckNot(HasRole(u"Agent")), HasTense(),
	                CheckNot(CheckSemanteme(u"Command")), CheckGrammeme(u"Predicate"), CheckGrammeme(u"ThirdPerson")},
	               {SetGrammeme(u"Active"), SetGrammeme(u"Plural"), SetGrammeme(u"ThirdPerson")}));
	// «Окно, которое было разбито детьми».
	const CCondition isTopic = CheckOr({CheckSlot(u"Description"), CheckNot(isMentioned)});
	// Lets through clauses that are not in the present and whose object isn't a mere pronoun with
	// a controller; in a relative clause such a pronoun is accepted.
	AddVoiceWording(russian, {CheckNot(CheckSemanteme(u"Present")), isTopic});
}

// «Не открывай окно», but «не ест мяса»; «дай мне воды».
static void addCasesOfObjects(CLanguage& russian)
{
	// Objects with a quantity are left out because their number decides the case.
	const CCondition isObject = {CheckSurfaceSlot(u"Object"), CheckNot(HasRole(u"Quantity"))};
	const CCondition isKnown = CheckOr({CheckSemanteme(u"Definite"), HasRole(u"Possessor"), HasRole(u"Reference")});
	const CCondition consuming =
		IsAny({u"Giving", u"Drinking", u"Eating", u"Buying", u"Bringing", u"Pouring", u"Wanting"});
	// Some of a substance: uncountable, indefinite, without a quality, and below a verb of giving,
	// taking in or wanting. In «пьёт холодную воду» the quality is enough to keep the accusative.
	const CCondition isSome = {CheckGrammeme(u"Uncountable"), CheckSemanteme(u"Indefinite"),
	                           CheckNot(HasRole(u"Quality")), IsBelow(consuming)};
	// «Я этого не знаю».
	const CCondition isDeniedFact = {CheckSemanticClass(u"Shown"),
	                                 IsBelow({CheckSemanteme(u"Negative"), CheckNot(CheckSemanteme(u"Command"))})};
	// «Не ест мясо и рыбу»: both have one case.
	const CCondition isOneOfSeveral = CheckOr({CheckConjunct(NoVariable), CheckConjunctionHead(NoVariable)});
	// The genitives come first, for «дай мне воды» is below a verb without a denial and would fit
	// the accusative branch as well. An indefinite single object of a denied verb fits no branch,
	// so both cases stay open and «не ест мяса» remains possible.
	AddLateWordingRule(
		russian, u"Case of an object",
		Provided(
			isObject,
			FirstOf({Production({isDeniedFact, CheckGrammeme(u"Genitive")}, SetGrammeme(u"Genitive")),
	                 Production({isSome, CheckGrammeme(u"Genitive")}, SetGrammeme(u"Genitive")),
	                 Production({CheckOr({isKnown, isOneOfSeveral, IsBelow(CheckNot(CheckSemanteme(u"Negative")))}),
	                             CheckGrammeme(u"Accusative")},
	                            SetGrammeme(u"Accusative"))})));
}

// «Ничего нового», «хороших выходных!»: nothing in the sentence asks for a case.
static void addCasesOfAnswers(CLanguage& russian)
{
	const CCondition isNothing = {CheckSemanticClass(u"Nothing"), CheckSlot(u"Content")},
					 isWished = {CheckGrammeme(u"Noun"), CheckSemanteme(u"Command")};
	AddWordingRule(russian, u"Case of a number that stands alone", // «примерно двадцать, я думаю»
	               Production({CheckGrammeme(u"Numeral"), CheckSlot(u"Content"), CheckGrammeme(u"Nominative")},
	                          SetGrammeme(u"Nominative")));
	// Needs a genitive that is still possible. The verb that would govern it, as «желаю» does in a
	// full wish, isn't said, so the case is set directly.
	AddWordingRule(russian, u"Case of what stands alone",
	               Production({CheckOr({isNothing, isWished}), CheckGrammeme(u"Genitive")}, SetGrammeme(u"Genitive")));
}

// «Вся семья», but «целая бутылка».
static void addWholes(CLanguage& russian)
{
	// Works on the noun, whose definiteness decides: for a known or possessed one the child
	// changes its class to All and its slot to Totality, while an indefinite bottle stays «целая».
	AddWordingRule(
		russian, u"The whole",
		Production({CheckOr({CheckSemanteme(u"Definite"), HasRole(u"Possessor")}), CheckSemanteme(u"Singular"),
	                CheckChild("whole", {CheckSlot(u"Quality"), CheckSemanticClass(u"Wholeness")})},
	               ModifyVariable("whole", {SetSemanticClass(u"All"), SetSlot(u"Totality")})));
}

// «Она замужем», but «он женат».
static void addMarriages(CLanguage& russian)
{
	const CCondition isWoman = CheckOr({CheckSemanteme(u"Female"), CheckSemanticClass(u"Woman"),
	                                    CheckSemanticClass(u"Girl"), CheckSemanticClass(u"Kinswoman")});
	// A woman is looked for in the bearer itself and, if it is a pronoun, in whatever it refers
	// to. BeingWife has an agent where Married has a bearer, hence the change of slot.
	AddWordingRule(russian, u"Being somebody's wife",
	               Production({CheckSemanticClass(u"Married"), HasTense(),
	                           CheckChild("wife", {CheckSlot(u"Bearer"),
	                                               CheckOr({isWoman, CheckController(NoVariable, isWoman)})})},
	                          {SetSemanticClass(u"BeingWife"), ModifyVariable("wife", SetSlot(u"Agent"))}));
}

// «Умеет плавать», but «может прийти».
static void addSkills(CLanguage& russian)
{
	// An object would make these a single deed: «умеет готовить», but «может приготовить обед».
	// The second list keeps its things, as «умеет играть на гитаре» is still a skill. A time rules
	// out both lists.
	const CCondition skills = IsAny({u"Swimming", u"Cooking", u"Dancing", u"Singing", u"Sewing", u"Knitting"});
	const CCondition skillsWithThings =
		IsAny({u"Riding", u"PlayingInstrument", u"SkatingOnIce", u"SkiingOnSnow", u"DrivingSkill"});
	const CCondition isSkill = {CheckSlot(u"Content"), CheckNot(HasRole(u"Time")),
	                            CheckOr({{skills, CheckNot(HasRole(u"Object"))}, skillsWithThings})};
	AddWordingRule(
		russian, u"What somebody has learned",
		Production({CheckSemanticClass(u"Ability"), CheckSemanteme(u"Present"), CheckChild(NoVariable, isSkill)},
	               SetSemanticClass(u"уметь/Ability")));
}

// «Такой старый», but «так стар», «так быстро».
static void addExtents(CLanguage& russian)
{
	// Fits only when nothing but the full form is left, so a short adjective keeps «так». That is
	// settled in addTenses, which DescribeWording calls earlier.
	AddWordingRule(
		russian, u"So old",
		Production({CheckGrammeme(u"Adjective"), ShowsOnly(u"Full"), CheckChild("so", CheckSemanticClass(u"SoMuch"))},
	               ModifyVariable("so", SetSemanticClass(u"такой/SoMuch"))));
}

// «Он знает больше, чем я», «у него больше книг, чем у меня».
static void addWordingOfStandards(CLanguage& russian)
{
	AddWordingRule(russian, u"Another case of the same degree", // «такой же трудный, как я думал»
	               Production({CheckSemanticClass(u"OtherCase"), IsBelow(CheckSemanteme(u"Equal"))},
	                          SetSemanticClass(u"как/OtherCase")));
	const CCondition isOfDeed = {CheckSlot(u"Standard"), CheckNot(CheckSemanticClass(u"OtherCase"))};
	// The one compared has to be a holder again, «чем у меня». So he is put as Nearness below a
	// new «чем», which takes over his slot as the standard.
	AddWordingRule(russian, u"Who has less",
	               Production({CheckSemanticClass(u"быть/Having"), CheckChild("who", isOfDeed)},
	                          NewChild(SetSemanticClass(u"чем/OtherCase"),
	                                   {SetSlot(u"Standard"), AttachChild("who", SetSlot(u"Nearness"))})));
	// Beside a deed the standard needs «чем». Beside an adjective nothing is set here, and the
	// bare genitive stays possible: «старше меня».
	AddWordingRule(
		russian, u"Who does less",
		Production({isOfDeed, CheckGrammeme(u"Than"), IsBelow(CheckSemanticClass(u"Process"))}, SetGrammeme(u"Than")));
}

// «Животные (1) кошки; (2) собаки».
static void addItems(CLanguage& russian)
{
	const CCondition isHeading = {CheckSlot(u"Content"), CheckGrammeme(u"Noun"), CheckNot(HasRole(u"Quantity"))};
	AddWordingRule(russian, u"Headings and items of a list",
	               Production({CheckOr({CheckSlot(u"Example"), isHeading}), CheckGrammeme(u"Nominative")},
	                          SetGrammeme(u"Nominative")));
}

// «Новый», «центральный банк»: as a dictionary lists them.
static void addLabels(CLanguage& russian)
{
	// A label has either no slot at all or a Label above it; the second half of the condition
	// covers verbs inside a longer label.
	AddWordingRule(russian, u"Labels that are verbs",
	               Production({CheckGrammeme(u"Verb"), CheckOr({CheckSlot({}), IsBelow(CheckSemanticClass(u"Label"))})},
	                          SetGrammeme(u"Infinitive")));
	const CAction nominative = SetGrammeme(u"Nominative"), singular = SetGrammeme(u"Singular");
	// Adjectives get the form a dictionary lists, masculine singular. Plural nouns are caught
	// before the last branch, which would set them to the singular.
	AddWordingRule(
		russian, u"Labels",
		Provided({Raise(CheckSemanticClass(u"Label")), CheckGrammeme(u"Nominative")},
	             FirstOf({Production(CheckGrammeme(u"Adjective"), {nominative, singular, SetGrammeme(u"Masculine")}),
	                      Production(CheckSemanteme(u"Plural"), nominative), Production({}, {nominative, singular})})));
}

// «Мужчина — не учитель»: the present leaves the verb out, and its "not" goes on.
// «Я нигде не могу его найти».
static void addDenialBeforeInfinitive(CLanguage& russian)
{
	const CCondition isNowhere = IsAny({u"Nowhere", u"ToNowhere"});
	// Lifts «нигде» from the infinitive to the clause with the denied verb, keeping the slot it
	// had, so that it can stand before «не могу».
	AddWordingRule(russian, u"Where nobody can do it",
	               Production({CheckSemanteme(u"Negative"),
	                           CheckChild(NoVariable, {IsInfinitive(), CheckChild("nowhere", isNowhere)})},
	                          AttachChild("nowhere", SetSlotOfVariable("nowhere"))));
}

static void addNegationWithoutVerb(CLanguage& russian)
{
	// The denial moves from the unsaid verb to the identity and the polarity of the clause goes
	// back to its default; otherwise there would be two of them. Identities joined by a
	// conjunction are left alone.
	AddWordingRule(
		russian, u"Negation without a verb",
		Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Present"), CheckSemanteme(u"Negative"),
	                CheckChild("identity", {CheckSlot(u"Identity"), CheckNot(CheckConjunctionHead(NoVariable))})},
	               {Default({u"Polarity"}), ModifyVariable("identity", SetSemanteme(u"Negative"))}));
}

// «Я старый», «ты пришёл»: no word tells whether it is a man or a woman.
static void addGenderOfParticipants(CLanguage& russian)
{
	const CCondition isOfOtherGender = HasSubject(CheckOr({ShowsOnly(u"Feminine"), ShowsOnly(u"Neuter")}));
	// Fixes the masculine only if the subject isn't bound to be feminine or neuter, so «она хочет
	// быть счастливой» keeps its agreement.
	AddLateWordingRule(russian, u"Gender of who will be so", // «я хочу быть счастливым»
	                   Production({ShowsOnly(u"BeingSo"), CheckNot(isOfOtherGender), CheckGrammeme(u"Masculine")},
	                              SetGrammeme(u"Masculine")));
	// «Я стала медсестрой».
	const CCondition isHer = {CheckSemanticClass(u"Human"), ShowsOnly(u"Feminine")};
	const CCondition isWoman =
		CheckOr({HasRole(u"Identity", isHer), {CheckSemanticClass(u"Becoming"), HasRole(u"Object", isHer)}});
	// The feminine needs evidence: the speaker is, or becomes, somebody whose noun is only
	// feminine. The second branch is the default and would take every such clause if it came
	// first. A subject of several people is excluded by #Uncoordinated.
	AddLateWordingRule(
		russian, u"Gender of who speaks or listens",
		Provided({CheckOr({CheckGrammeme(u"Predicate"), CheckGrammeme(u"Command")}),
	              HasSubject({SpeaksOrListens(), CheckGrammeme(u"Singular"), CheckGrammeme(u"#Uncoordinated")})},
	             FirstOf({Production({CheckGrammeme(u"Feminine"), isWoman}, SetGrammeme(u"Feminine")),
	                      Production(CheckGrammeme(u"Masculine"), SetGrammeme(u"Masculine"))})));
}

// «Это книга», «это была книга».
static void addIntroductions(CLanguage& russian)
{
	const CCondition isShown = CheckSemanticClass(u"Shown");
	// «Это» is settled as neuter singular first. The late rules below then decide whether the verb
	// follows it, «это звучит странно», or the noun that it introduces.
	AddWordingRule(russian, u"Gender of what is shown",
	               Production(isShown, {SetGrammeme(u"Singular"), SetGrammeme(u"Neuter")}));
	AddLateWordingRule(russian, u"Person of what is shown", // «это звучит странно»
	                   Production({HasSubject(isShown), CheckNot(HasRole(u"Identity")), CheckGrammeme(u"ThirdPerson"),
	                               CheckGrammeme(u"Singular")},
	                              {SetGrammeme(u"ThirdPerson"), SetGrammeme(u"Singular")}));
	const CCondition introduces = {HasSubject(isShown), CheckChild("identity", CheckSlot(u"Identity"))};
	// Number and gender are taken from the identity, so «была» in «это была книга» agrees with
	// «книга» and not with its neuter subject.
	AddLateWordingRule(russian, u"Agreement of an introduction",
	                   Production(introduces, {CopyGrammarCategory("identity", u"Number"),
	                                           CopyGrammarCategory("identity", u"Gender")}));
	AddLateWordingRule(russian, u"Person of an introduction", // «это будет книга»
	                   Production({introduces, CheckGrammeme(u"ThirdPerson")}, SetGrammeme(u"ThirdPerson")));
}

// «Какой твой адрес?», «какая столица Франции?», but «что это?»: there is one, and who asks wants to know which.
static void addQuestionsForOneOfKind(CLanguage& russian)
{
	// There is one such thing if it belongs to somebody, is part of something or is definite.
	// Beings are left out, and so is the asking word itself, which keeps it from being matched as
	// the thing asked about.
	const CCondition isOneOfKind = {CheckNot(CheckSemanticClass(u"Being")), CheckNot(CheckSemanticClass(u"What")),
	                                CheckOr({HasRole(u"Possessor"), HasRole(u"Whole"), CheckSemanteme(u"Definite")})};
	const CCondition isPart = CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Identity")});
	// Either part may be agent or identity; their classes tell them apart. Wrapped as a function
	// because it is needed before and after the asking word has been exchanged.
	const auto asks = [&](const CCondition& which) {
		return CCondition{CheckSemanticClass(u"Existence"), CheckSemanteme(u"Present"),
		                  CheckChild("which", {isPart, which}), CheckChild("thing", {isPart, isOneOfKind})};
	};
	// Whatever the slots were, the asking word ends as Agent and the thing as Identity. The number
	// may show in either part.
	const auto askWhich = [&](std::u16string_view word, const CCondition& number) {
		return Production({asks(CheckSemanticClass(u"What")), CheckChild(NoVariable, {isPart, number})},
		                  {ModifyVariable("which", {SetSemanticClass(word), SetSlot(u"Agent")}),
		                   ModifyVariable("thing", SetSlot(u"Identity"))});
	};
	// The plural is tried first, since the branch for «какой» has no condition on number and would
	// take it too.
	AddWordingRule(russian, u"Which one it is",
	               FirstOf({askWhich(u"какие/What", CheckSemanteme(u"Plural")), askWhich(u"какой/What", {})}));
	// Only «какой» is matched, as the plural «какие» has no gender: «какая столица», «какое имя».
	AddLateWordingRule(russian, u"Agreement of what is asked for",
	                   Production(asks(CheckSemanticClass(u"какой/What")),
	                              ModifyVariable("which", CopyGrammarCategory("thing", u"Gender"))));
}

// «Мальчик хочет спать» and «просит девочку спать», but «хочет, чтобы девочка спала».
static void addWishes(CLanguage& russian)
{
	const CCondition isNamed = CheckController("somebody");
	// "Wants to read"; but "wants to be seen" and "wants the girl to see him" need the clause.
	const CCondition isTold = HasRole(u"Agent", isNamed);
	// The agent of the wanted deed has to refer to somebody in this very clause: the subject in
	// «хочет спать», the object in «просит девочку спать». Both kinds of government are left open,
	// and the verb decides which it has. If the agent is somebody else, nothing is set here.
	AddWordingRule(russian, u"Who shall do what is wanted",
	               Production({CheckGrammeme(u"Wishing"), CheckChild("somebody"), HasRole(u"Content", isTold)},
	                          SetGrammarCategory({u"Intending", u"Requesting"})));
}

// «Закрой за собой дверь», «я видел его перед собой»: who does it is there himself.
static void addReflexives(CLanguage& russian)
{
	// Slots where a speaker or listener may turn up again beside himself: «с собой», «за собой»,
	// «перед собой», «над собой» and «под собой».
	std::vector<CCondition> places = {CheckSlot(u"Company")};
	for (const std::u16string_view place : {u"Rear", u"InFront", u"Over", u"Beneath"})
		places.push_back(CheckSlot(place));
	// Equal classes prove the same person only for those who speak or listen, so others are not
	// matched.
	AddWordingRule(russian, u"Behind oneself",
	               Production({CheckChild("who", {CheckSlot(u"Agent"), SpeaksOrListens()}),
	                           CheckChild("same", {CheckOr(places), CheckCompareSemanticClass("who")})},
	                          ModifyVariable("same", SetSemanticClass(u"себя/Oneself"))));
}

// «Чья это сумка?», «какой это город?»
static void askOfThis(CLanguage& russian)
{
	const CCondition asks = CheckOr(
		{HasRole(u"Possessor", CheckSemanticClass(u"Whose")), HasRole(u"Reference", CheckSemanticClass(u"Choice"))});
	const std::u16string asked = u"asked of this";
	// Takes the verb away: the thing asked about replaces the clause and inherits its slot. The
	// property remains as the sign that «это» has to be said, and the last rule of this function
	// turns it into a grammeme.
	AddWordingRule(russian, u"Asked of this",
	               Production({CheckSemanteme(u"Present"), CheckChild("thing", {CheckSlot(u"Agent"), asks}),
	                           HasRole(u"Identity", CheckSemanticClass(u"Shown"))},
	                          ReplaceCurrentConstituent("thing", {SetSlotOfVariable(This), AddProperty(asked)})));
	const CCondition isThatOne =
		CheckOr({CheckSemanticClass(u"Shown"), HasRole(u"Reference", IsAny({u"Pointing", u"PointingAway"}))});
	// Exchanges the two slots, so «это» becomes the subject and the asking word its identity. That
	// is the shape the rules for introductions expect.
	AddWordingRule(
		russian, u"Who that was", // «кто это был?»
		Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Past"),
	                CheckChild("who", {CheckSlot(u"Agent"), IsAny({u"Who", u"What"})}),
	                CheckChild("that", {CheckSlot(u"Identity"), isThatOne})},
	               {ModifyVariable("who", SetSlot(u"Identity")), ModifyVariable("that", SetSlot(u"Agent"))}));
	AddWordingRule(russian, u"What is asked of this", Production(CheckProperty(asked), SetGrammeme(u"AskedOfThis")));
}

// The sequence of calls matters. Recasting of phrases stands mostly in front, then come case,
// number and gender, then degree, voice and negation, then aspect, tense and prepositions. Some
// functions near the end recast too. Before moving a call, see which classes, slots or properties
// its rules read and which earlier rules set them.
void Russian::DescribeWording(CLanguage& russian)
{
	askOfThis(russian);
	// «Больше» needs a denied verb, so the command is made negative here, ahead of the rules that
	// word negation.
	AddWordingRule(
		russian, u"What shall not be done anymore", // «не звони мне больше»
		Production({CheckSemanteme(u"Command"), CheckChild("longer", CheckSemanticClass(u"NoLonger"))},
	               {SetSemanteme(u"Negative"), ModifyVariable("longer", SetSemanticClass(u"больше/MoreSo"))}));
	addReflexives(russian);
	AddWordingOfLack(russian);
	AddWordingOfTimes(russian);
	AddWordingOfQuantifiers(russian);
	AddWordingOfAdverbialClauses(russian);
	addWishes(russian);
	// Chooses the variant with a genitive object, which suits things that happen or are sent;
	// vehicles and people keep the accusative.
	AddWordingRule(
		russian, u"Waiting for a call", // «ждёт звонка», but «ждёт автобус»
		Production({CheckSemanticClass(u"Waiting"), HasRole(u"Object", IsAny({u"Event", u"Answer", u"Notion"}))},
	               SetSemanticClass(u"ждать чего/Waiting")));
	// Leaves Ending with a Nearness, the very pair that runsOut in addExistence tests, so that the
	// thing comes behind its verb.
	AddWordingRule(russian, u"What somebody has run out of", // «у нас закончился хлеб»
	               Production({CheckSemanticClass(u"RunningOutOf"), CheckChild("who", CheckSlot(u"Agent")),
	                           CheckChild("what", CheckSlot(u"Object"))},
	                          {SetSemanticClass(u"Ending"), ModifyVariable("who", SetSlot(u"Nearness")),
	                           ModifyVariable("what", SetSlot(u"Agent"))}));
	AddWordingRule(russian, u"Who died in a war", // «погиб»
	               Production({CheckSemanticClass(u"Dying"), CheckSemanteme(u"Past"),
	                           HasRole(u"Inside", CheckSemanticClass(u"Event"))},
	                          SetSemanticClass(u"погибнуть/Dying")));
	// Uses the word that Verbs.cpp enters like an adjective; in other tenses the class stays as it
	// was and a plain verb can serve.
	AddWordingRule(russian, u"Who agrees", // «я согласен с тобой», but «она согласилась»
	               Production({CheckSemanticClass(u"Agreeing"), CheckSemanteme(u"Present")},
	                          SetSemanticClass(u"согласен/Agreeing")));
	// The deeds listed are mishaps nobody intends. A denied verb is left out, since «чуть не»
	// brings a «не» of its own.
	AddWordingRule(russian, u"What almost went wrong", // «чуть не упал», but «почти закончил»
	               Production({CheckSemanticClass(u"Almost"),
	                           IsBelow({CheckSemanteme(u"Past"), CheckNot(CheckSemanteme(u"Negative")),
	                                    IsAny({u"Falling", u"Forgetting", u"Losing", u"Dropping", u"Dying",
	                                           u"MissingVehicle", u"MissingEvent", u"Overlooking", u"BeingLate",
	                                           u"BreakingThings", u"Killing", u"Oversleeping", u"Crying"})})},
	                          SetSemanticClass(u"чуть не/Almost")));
	AddWordingOfJudgements(russian);
	addQuestionsForOneOfKind(russian);
	AddWordingOfNounsForWomen(russian);
	AddCaseWording(russian, {u"Nominative", u"Genitive", u"Dative", u"Accusative", u"Instrumental", u"Prepositional"});
	addNumbers(russian);
	addGenderOfUnknownWords(russian);
	AddSexWording(russian);
	// Exchanges an adjective for a word that has the degree in it and sets the degree back to its
	// default, so that no «самый» or «более» is added later. Fits attributes of nouns only, for
	// what stands above may not be a verb; noun narrows this further and is empty unless given.
	// These calls must stay ahead of AddDegreeWording.
	const auto sayDegree = [&](std::u16string_view quality, std::u16string_view degree, std::u16string_view word,
	                           const CCondition& noun = {}) {
		AddWordingRule(russian, std::u16string(degree) + u" " + std::u16string(quality),
		               Production({CheckSemanticClass(quality), CheckSemanteme(degree), CheckSlot(u"Quality"),
		                           IsBelow({CheckNot(CheckGrammeme(u"Verb")), noun})},
		                          {SetSemanticClass(word), Default({u"Degree"})}));
	};
	sayDegree(u"Good", u"Superlative", u"лучший/Good"); // «лучший друг»
	sayDegree(u"Bad", u"Superlative", u"худший/Bad");
	sayDegree(u"Close", u"Superlative", u"ближайший/Close");
	// The same exchange for a predicate, which has a bearer where sayDegree wants the slot
	// Quality.
	AddWordingRule(russian, u"Who is the best", // «моя сестра лучшая»
	               Production({CheckSemanticClass(u"Good"), CheckSemanteme(u"Superlative"), CheckSemanteme(u"Present"),
	                           HasRole(u"Bearer")},
	                          {SetSemanticClass(u"лучший/Good"), Default({u"Degree"})}));
	sayDegree(u"Big", u"Comparative", u"больший/Big"); // «в большую квартиру»
	sayDegree(u"Small", u"Comparative", u"меньший/Small");
	// Limits «младший» and «старший» to relatives; other nouns keep the adjective with its
	// comparative degree.
	const CCondition isRelative = IsAny({u"Kinsman", u"Kinswoman", u"Kin"});
	sayDegree(u"Young", u"Comparative", u"младший/Young", isRelative); // «младшая сестра»
	sayDegree(u"Old", u"Comparative", u"старший/Elder", isRelative);
	// «Собака старше», but «более старая собака» and «самая старая».
	const CCondition isOfNoun = {CheckSlot(u"Quality"), IsBelow(CheckNot(CheckGrammeme(u"Verb")))};
	AddDegreeWording(russian,
	                 CheckNot(CheckOr({CheckSemanteme(u"Superlative"), CheckGrammeme(u"Ungraded"), isOfNoun})));
	AddRelativeWording(russian);
	AddWordingOfPassives(russian);
	addVoice(russian);
	addNegationWithoutVerb(russian);
	addDenialBeforeInfinitive(russian);
	// Says «не» beside a word that denies already, as in «никто не пришёл». «Нет» is excepted
	// because it is the negation, and an infinitive below a denied verb because the upper verb has
	// the «не».
	AddWordingRule(
		russian, u"Negation of what is denied anyway",
		Production({IsDeniedAnyway(), CheckNot(IsAny({u"нет/Having", u"нет/Existence"})),
	                CheckNot({IsInfinitive(), IsBelow(CheckSemanteme(u"Negative"))}), CheckGrammeme(u"Negated")},
	               SetGrammeme(u"Negated"))); // but «не могу никого видеть»
	// «Это был не я», «это была не моя вина».
	AddWordingRule(russian, u"What it was not",
	               Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Negative"), CheckSemanteme(u"Past"),
	                           HasRole(u"Agent", CheckSemanticClass(u"Shown")),
	                           CheckChild("identity", {CheckSlot(u"Identity"), CheckNot(HasRole(u"Quality")),
	                                                   CheckNot(CheckSemanticClass(u"Mentioned"))})},
	                          {Default({u"Polarity"}), ModifyVariable("identity", SetSemanteme(u"Negative"))}));
	// Names the words that deny by themselves: «нет» and «нельзя».
	AddNegationWording(russian, IsAny({u"нет/Having", u"нет/Existence", u"нельзя/Ability"}));
	AddWordingOfPossession(russian);
	AddWordingOfOnes(russian);
	AddWordingOfExperiencers(russian);
	AddWordingOfOutcomes(russian);
	AddWordingOfNames(russian);
	AddWordingOfImpressions(russian);
	AddWordingOfSupposition(russian);
	AddWordingOfPieces(russian, u"Accusative");
	// «Мальчик или его сестра открыли дверь»: the verb can't take after both.
	AddLateWordingRule(
		russian, u"A boy or a girl",
		Production({CheckGrammeme(u"Past"), CheckGrammeme(u"Plural"), HasSubject(CheckGrammeme(u"AfterOr")),
	                HasSubject(ShowsOnly(u"Masculine")), HasSubject(ShowsOnly(u"Feminine"))},
	               SetGrammeme(u"Plural")));
	// «Одна кошка спит, другая читает», but «другой читает».
	const CCondition isOther = {CheckSurfaceSlot(u"Subject"), CheckSemanticClass(u"OtherOne")};
	const CCondition ofOne = CheckChild("one", {CheckSurfaceSlot(u"Subject"), HasRole(u"Quantity")});
	// Looks from the whole phrase down into one of its clauses, since the two subjects are in
	// different clauses and neither can see the other.
	const CCondition besideOther = {CheckSemanticClass(u"Phrase"), CheckChild("deed", CheckChild("other", isOther))};
	// With a counted subject in some clause, «другая» takes its gender. Otherwise the second
	// branch settles for the masculine, so the gender isn't left open.
	AddLateWordingRule(
		russian, u"The other one",
		Provided(besideOther, FirstOf({Production(CheckChild(NoVariable, ofOne),
	                                              ModifyVariable("other", CopyGrammarCategory("one", u"Gender"))),
	                                   Production({}, ModifyVariable("other", SetGrammeme(u"Masculine")))})));
	// A rule of its own behind the one above, because the verb copies the gender that «другая» has
	// just been given: «другая читала».
	AddLateWordingRule(russian, u"What the other one did",
	                   Production(besideOther, ModifyVariable("deed", CopyGrammarCategory("other", u"Gender"))));
	// Without a word that asks, a question has the order of a statement.
	AddClauseWording(russian, AsksForSomething(), {.Type = u"Question", .Whether = u"WithDoubt"});
	// Aspect goes before tense, as addTenses tests Imperfective to choose between «будет читать»
	// and «прочитает».
	AddWordingOfAspect(russian);
	addTenses(russian);
	addPrepositions(russian);
	AddPrepositionsOfPieces(russian, GetPrepositions());
	// Stands before addExistence, whose rules test for the «быть» that clothes are turned into.
	addClothes(russian);
	addExistence(russian);
	AddWordingOfJourneys(russian);
	addCasesOfObjects(russian);
	addCasesOfAnswers(russian);
	addExtents(russian);
	addSkills(russian);
	addMarriages(russian);
	addWholes(russian);
	addWordingOfStandards(russian);
	addItems(russian);
	addLabels(russian);
	addIntroductions(russian);
	addGenderOfParticipants(russian);
}
