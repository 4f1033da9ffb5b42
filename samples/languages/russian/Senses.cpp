/*
 * Registers analysis rules that give an ambiguous Russian word the meaning its neighbours in the
 * tree call for. AddChoiceOfSenses is the way in: it calls the static choosers one after another,
 * and each adds its rules to the language object it is given. Where a new semantic class is
 * enough, AddSense or a local helper sets it. Where children must be moved, added or deleted, a
 * Production binds them to names in its conditions and uses those names in its actions. Some rules
 * test a class that an earlier one sets, so they should keep their order.
 */
#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// What stands beside a word tells which of its meanings it has.

// What a quality is said of decides what it means: «высокий» is tall of people, «лёгкий» light of things.
static void chooseQualities(CLanguage& russian)
{
	using TNames = std::initializer_list<std::u16string_view>;
	// Ties one adjective to the kinds of noun that change its meaning. «Высокий» becomes Tall when
	// its noun is a Human, an Edifice or a Tree; beside a noun of another kind it stays HighUp.
	const auto read = [&](std::u16string_view quality, TNames bearers, std::u16string_view meaning) {
		std::vector<CCondition> kinds;
		for (const std::u16string_view bearer : bearers)
			kinds.push_back(CheckSemanticClass(bearer));
		// A pronoun need not carry the class Human, so a list with Human also takes the speaker,
		// the listener and whoever is marked Male or Female. A list without it, such as
		// Precipitation for «сильный», gets no such addition.
		if (std::ranges::count(bearers, u"Human") != 0) // «он высокий»
			kinds.push_back(CheckOr({SpeaksOrListens(), CheckSemanteme(u"Male"), CheckSemanteme(u"Female")}));
		const CCondition isOfKind = CheckOr(kinds);
		// The adjective can stand in two places. As a predicate it has the noun as its Bearer,
		// «дом высокий»; as an attribute it fills Quality below the noun, «высокий дом». With one
		// test alone, the other phrase would keep the old meaning.
		AddSense(russian, std::u16string(quality) + u" as " + std::u16string(meaning),
		         {CheckSemanticClass(quality),
		          CheckOr({HasRole(u"Bearer", isOfKind), {CheckSlot(u"Quality"), IsBelow(isOfKind)}})},
		         meaning);
	};
	read(u"высокий/HighUp", {u"Human", u"Edifice", u"Tree"}, u"Tall");
	read(u"сильный/Strong", {u"Precipitation"}, u"Heavy");
	read(u"лёгкий/Easy", {u"Container", u"Wearable", u"Device", u"Furniture", u"Vehicle", u"Tool", u"Material"},
	     u"Lightness");
	read(u"тяжёлый/Heavy", {u"Event", u"Notion", u"Period"}, u"Difficult");
	read(u"толстый/Fatness", {u"Thing", u"Text"}, u"Thick");
	read(u"острый/Sharp", {u"Food"}, u"Spicy");
	read(u"дорогой/Expensive", {u"Human"}, u"Dear");
	// Takes the adjective away before the general rule below can see it. Otherwise «детская
	// площадка» would become a playground for children, which says the same thing twice.
	AddAnalysisRule(
		russian, u"A playground is for children anyway", // «детская площадка»
		Production({CheckSemanticClass(u"Playground"),
	                CheckChild("childish", {CheckSlot(u"Quality"), CheckSemanticClass(u"детский/Childish")})},
	               DeleteVariable("childish")));
	// The adjective turns into a noun: «детская больница» loses «детский» and gains a plural,
	// indefinite Child as its Purpose, a hospital for children. The noun has to be a place, a
	// thing or a text.
	AddAnalysisRule(
		russian, u"For children", // «детская больница»
		Production({IsAny({u"Place", u"Thing", u"Text"}),
	                CheckChild("childish", {CheckSlot(u"Quality"), CheckSemanticClass(u"детский/Childish")})},
	               {DeleteVariable("childish"),
	                NewChild(SetSemanticClass(u"Child"),
	                         {SetSlot(u"Purpose"), SetSemanteme(u"Plural"), SetSemanteme(u"Indefinite")})}));
}

// «Говори потише»: a little more so.
static void compareAdverbs(CLanguage& russian)
{
	// The rules go by semantic class and not by spelling, so the classes of each adverb are first
	// looked up from its lemma.
	for (const std::u16string_view adverb : {u"потише", u"погромче", u"побыстрее", u"помедленнее", u"почаще"}) {
		// The lexemes have to be in the language by now: an adverb that isn't found silently adds
		// no rule. The scan goes on after a match, so further lexemes with the same lemma are
		// covered too.
		for (const DictionaryWriter::CLexemeDescription& lexeme : russian.Lexemes.All()) {
			if (lexeme.Lemma != adverb)
				continue;
			for (const CLanguage::CClass* const meaning : lexeme.LexicalVariants)
				AddAnalysisRule(russian, u"More so: " + meaning->Name,
				                Production(CheckSemanticClass(meaning->Name), SetSemanteme(u"Comparative")));
		}
	}
}

// «Моет голову», «забронировал номер», «твоя очередь»: so do the words around a noun.
static void chooseThings(CLanguage& russian)
{
	// The use is tested on the noun itself: a slot check in it means the noun's own slot, and
	// HasRole means something that hangs beneath the noun. The action holds changes beyond the new
	// class and is empty unless given.
	const auto read = [&](std::u16string_view thing, const CCondition& use, std::u16string_view meaning,
	                      const CAction& action = {}) {
		AddAnalysisRule(russian, std::u16string(thing) + u" as " + std::u16string(meaning),
		                Production({CheckSemanticClass(thing), use}, {SetSemanticClass(meaning), action}));
	};
	// Both halves are needed: the noun fills the object slot, and one of the listed verbs stands
	// above it. Without the slot check, a place or an instrument near the same verb would change
	// its meaning as well.
	const auto isObjectOf = [](std::initializer_list<std::u16string_view> verbs) {
		const CCondition any = IsAny(verbs);
		return CCondition{CheckSlot(u"Object"), IsBelow(any)};
	};
	// «Был в кино» has a place and «пошёл в кино» a goal, so both slots count.
	const CCondition isPlace = CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Aim")});
	// Default goes first, so that the number taken from the word's form makes way for the
	// singular.
	const CAction single = {Default({u"Number"}), SetSemanteme(u"Singular")};
	read(u"кино/Movie", isPlace, u"Cinema");                                                // «в кино»
	// «На свете» fills the Surface slot but means being in the world, hence the change to Inside.
	// With a possessor it is the light of something and stays a light.
	read(u"свет/Light", {CheckSlot(u"Surface"), CheckNot(HasRole(u"Possessor"))}, u"World", // «на свете»
	     {SetSlot(u"Inside"), SetSemanteme(u"Definite")});
	read(u"свет/Light", isObjectOf({u"отключать/SwitchingOff", u"отключить/SwitchingOff"}), u"Electricity");
	read(u"Head", isObjectOf({u"DailyCare"}), u"Hair");
	// Fish that somebody likes, eats, buys or sells is food, and so is fish that something smells
	// of, in the next rule.
	read(u"рыба/Fish", isObjectOf({u"Emotion", u"EatingAndDrinking", u"BuyingAndSelling"}), u"FishMeat");
	read(u"рыба/Fish", IsBelow(CheckSemanticClass(u"Smell")), u"FishMeat"); // «пахнет рыбой»
	const CCondition isLed = IsAny({u"Place", u"Group"});
	// «Глава» starts out as a chapter. A place or a group beneath it, as whole or as possessor,
	// makes it a head: «глава города».
	read(u"глава/Chapter", CheckOr({HasRole(u"Whole", isLed), HasRole(u"Possessor", isLed)}), u"HeadOfMany");
	// Picks up the HeadOfMany set just above, along with Half, and turns the Possessor into the
	// Whole: «глава компании» doesn't belong to the company but leads it.
	AddAnalysisRule(russian, u"Half of the students",
	                GiveRole(IsAny({u"Half", u"HeadOfMany"}), {}, u"Possessor", u"Whole"));
	read(u"работа/Work",
	     isObjectOf({u"Finding", u"Searching", u"Losing", u"Changing", u"Offering", u"Getting", u"QuittingOccupation"}),
	     u"JobOfSomebody");
	// Having or liking work doesn't yet make it a job, so here a quality is asked for as well.
	// With the verbs of the rule above, such as finding or losing, none is needed.
	read(u"работа/Work", {isObjectOf({u"Having", u"Emotion", u"Liking"}), HasRole(u"Quality")},
	     u"JobOfSomebody"); // «у меня новая работа»
	// «Больше места» is a genitive singular beneath a word of quantity and means free space.
	// «Много мест» is plural and still counts places.
	read(u"место/Place",    // «нужно больше места»
	     {CheckGrammeme(u"Singular"), CheckGrammeme(u"Genitive"),
	      HasRole(u"Quantity", IsAny({u"Many", u"NotMany", u"EnoughOfIt", u"MoreOfIt", u"HowMany"}))},
	     u"FreeSpace", single);
	read(u"ящик/Box", HasRole(u"Whole", CheckSemanticClass(u"Furniture")), u"Drawer");
	read(u"рука/Hand", isObjectOf({u"BreakingThings", u"DoingHarm"}), u"ArmOfBody");
	read(u"Post office", isObjectOf({u"MentalAct", u"Perception", u"Transfer"}), u"Mail");
	// Four uses make a number a room: it is a place or goal, it is free, it is booked, rented or
	// cleaned, or it is needed. The last one is weak evidence, so there a whole or a possessor
	// speaks against it: «нужен номер телефона» is about a number.
	read(u"номер/Number",
	     CheckOr({isPlace,
	              HasRole(u"Quality", CheckSemanticClass(u"Free")),
	              isObjectOf({u"Booking", u"Renting", u"RentingHome", u"CleaningPlaces"}),
	              {isObjectOf({u"Needing"}), CheckNot(HasRole(u"Whole")), CheckNot(HasRole(u"Possessor"))}}),
	     u"Room");
	read(u"давление/Pressure", isObjectOf({u"Having", u"MeasuringTemperature"}), u"BloodPressure");
	read(u"очередь/Queue", HasRole(u"Possessor"), u"Turn");
	// In «сейчас твоя очередь» the word «твоя» may be read as a subject of its own: the possessor
	// of an unnamed OneOfKind.
	const CCondition isWhose = {CheckSlot(u"Agent"), CheckSemanticClass(u"OneOfKind"),
	                            CheckChild("who", CheckSlot(u"Possessor"))};
	// The possessor moves over to «очередь», which becomes a Turn, and the agent it leaves behind
	// becomes a neuter Mentioned, as in "it is your turn". The Queue rule above can't do this,
	// since it wants the possessor beneath «очередь» already.
	AddAnalysisRule(russian, u"Whose turn it is", // «сейчас твоя очередь»
	                Production({CheckSemanticClass(u"Existence"), CheckChild("whose", isWhose),
	                            CheckChild("turn", {CheckSlot(u"Identity"), CheckSemanticClass(u"очередь/Queue")})},
	                           {ModifyVariable("turn", {SetSemanticClass(u"Turn"), AttachChild("who")}),
	                            ModifyVariable("whose", {SetSemanticClass(u"Mentioned"), SetSemanteme(u"Neither")})}));
	// The plural matters: «делать уроки» is homework, while one lesson stays a lesson.
	read(u"урок/Lesson", {CheckSemanteme(u"Plural"), isObjectOf({u"Doing"})}, u"Homework");
	// Crying stands among the verbs of paying because «плачу» is a form of both «плакать» and
	// «платить»; «плачу картой» may still be read as crying when the card is looked at.
	read(u"карта/Map",
	     CheckOr({isObjectOf({u"Playing", u"Accepting"}),
	              {CheckSlot(u"Instrument"), IsBelow(IsAny({u"BuyingAndSelling", u"Paying", u"Crying"}))}}),
	     u"Card");
	// A place in a row tells the school grade from the pupils: «пятый класс» is a grade, «весь
	// класс» is not. The next rule does the same for a course, and chooseDeeds builds on both
	// results.
	read(u"класс/SchoolClass", HasRole(u"PlaceInRow"), u"SchoolGrade");
	read(u"курс/Course", HasRole(u"PlaceInRow"), u"CalendarYear"); // «на третьем курсе»
	read(u"язык/Language", isObjectOf({u"Showing", u"Biting"}), u"TongueInMouth");
	// Looks at what stands above the lock for a key, be it the object, «вставил ключ в замок», or
	// the agent, «ключ не входит в замок».
	const CCondition isWithKey = IsBelow(
		CheckOr({HasRole(u"Object", CheckSemanticClass(u"Key")), HasRole(u"Agent", CheckSemanticClass(u"Key"))}));
	// A castle and a lock are spelled alike. What people handle, break, mend, buy or change is a
	// lock; a place, an object or a goal is one if a key is there too.
	read(u"замок/Castle",
	     CheckOr({isObjectOf({u"HandlingThings", u"BreakingThings", u"MakingWhole", u"BuyingAndSelling", u"Changing"}),
	              {CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Object"), CheckSlot(u"Aim")}), isWithKey}}),
	     u"Lock");
	read(u"работа/Work",
	     isObjectOf({u"Finding", u"Searching", u"Losing", u"Replacing", u"Changing", u"Offering", u"Getting"}),
	     u"JobOfSomebody");
	read(u"дорога/Road", isObjectOf({u"Explaining", u"Showing", u"Knowing", u"Finding"}), u"Way");
	read(u"банка/Jar", HasRole(u"Whole", CheckSemanticClass(u"Drink")), u"TinCan");
	// «Цветов» is the genitive plural of both «цвет» and «цветок», so the form doesn't decide.
	// What is given, bought, watered or looked after is a flower.
	read(u"цвет/Color", {CheckSemanteme(u"Plural"), isObjectOf({u"LookingAfter", u"Giving", u"Buying", u"Watering"})},
	     u"Flower");
	read(u"выходной/Weekend", ShowsOnly(u"Singular"), u"DayOff");
	// One sign of three is enough: an aim, «вид на море», or a quality of worth or of looks,
	// «красивый вид».
	read(u"вид/Kind",
	     CheckOr({HasRole(u"Aim"), HasRole(u"Quality", CheckSemanticClass(u"OfWorth")),
	              HasRole(u"Quality", CheckSemanticClass(u"OfLooks"))}),
	     u"View");

	// «Часы отстают», «посмотрел на часы»: nobody counts hours there.
	const CCondition isThing = {CheckNot(HasRole(u"Quantity")), CheckSemanteme(u"Plural"),
	                            CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer"), CheckSlot(u"Object")})};
	// An object, or something with a possessor, fails here and is left to the second rule in the
	// loop: «надел часы» and «мои часы отстают» are about a watch. «Часы отстают» passes, and the
	// Clock rule stands first.
	const CCondition isOnWall = {CheckNot(CheckSlot(u"Object")), CheckNot(HasRole(u"Possessor"))};
	for (const std::u16string_view hours : {u"час/Hour", u"часы/Watch", u"часы/Clock"}) {
		read(hours, {isThing, isOnWall}, u"Clock", single);
		read(hours, isThing, u"Watch", single);
	}
	// One gate is «ворота», and many are.
	for (const std::u16string_view one :
	     {u"ворота/Gate", u"похороны/Funeral", u"усы/Mustache", u"каникулы/Vacation", u"качели/Swing",
	      u"выходной/Weekend", u"сани/Sleigh", u"санки/Sleigh", u"весы/WeighingScale"})
		AddAnalysisRule(russian, std::u16string(one) + u" may be one",
		                Production({CheckSemanticClass(one), CheckNot(HasRole(u"Quantity"))}, single));
	// «Посуда» is singular in form but means many pieces, so its number changes whatever stands
	// beside it.
	AddAnalysisRule(
		russian, u"The dishes", // «посуда»
		Production(CheckSemanticClass(u"посуда/Dishware"), {Default({u"Number"}), SetSemanteme(u"Plural")}));
}

// «Ехали два часа», «говорит, чтобы он пришёл»: what stands beside a verb tells what somebody does.
static void chooseDeeds(CLanguage& russian)
{
	// Keeps the vehicle itself from becoming a driver further down: in «автобус едет быстро» the
	// agent is the bus.
	const CCondition isVehicle = HasRole(u"Agent", CheckSemanticClass(u"Vehicle"));
	const CCondition isWornOrEaten = IsAny({u"Wearable", u"Wallpaper", u"Food", u"Drink"});
	// The agent must not be a person or another being, for «он подошёл к столу с едой» is still
	// walking. A wearable agent with Approaching would also suit the rule for FittingWearer below,
	// so the one with an object comes first.
	AddSense(russian, u"What goes with something", // «эта сумка подходит к туфлям»
	         {CheckSemanticClass(u"Approaching"), HasRole(u"Object", isWornOrEaten),
	          HasRole(u"Agent", CheckNot(CheckOr({CheckSemanticClass(u"Being"), SpeaksOrListens()})))},
	         u"GoingTogether");
	// «Сколько стоит это платье?»: how much this dress costs, not what it costs besides.
	AddAnalysisRule(
		russian, u"How much this one costs",
		Production(
			{CheckSemanticClass(u"Costing"), CheckChild(NoVariable, CheckSemanticClass(u"HowMuchAsked")),
	         CheckChild("this", {CheckSlot(u"Object"), CheckSemanticClass(u"Shown")}),
	         CheckChild("thing", {CheckSlot(u"Agent"), CheckGrammeme(u"Noun"), CheckNot(HasRole(u"Reference"))})},
			ModifyVariable("thing", AttachChild("this", {SetSlot(u"Reference"), SetSemanticClass(u"Pointing")}))));
	// The agent decides: a tap, a device or a part of the house leaks, while a river goes on
	// flowing.
	AddSense(russian, u"What leaks", // «кран течёт»
	         {CheckSemanticClass(u"Flowing"), HasRole(u"Agent", IsAny({u"Device", u"PartOfHouse", u"Faucet"}))},
	         u"LeakingOfTaps");
	// Driving needs an agent, none of the seven roles that tell of a trip or its purpose, and a
	// word on how, how long or along what. «Едешь слишком быстро» has a manner and no goal; «едешь
	// домой» has a goal and is left as it is.
	AddSense(russian, u"Who drives", // «едешь слишком быстро», but «едешь домой»
	         {CheckSemanticClass(u"ехать/Going"), CheckNot(isVehicle), HasRole(u"Agent"),
	          CheckNot(CheckOr({HasRole(u"Aim"), HasRole(u"Origin"), HasRole(u"Instrument"), HasRole(u"Inside"),
	                            HasRole(u"Surface"), HasRole(u"Content"), HasRole(u"Purpose")})),
	          CheckOr({HasRole(u"Throughout"), HasRole(u"Along"), HasRole(u"Manner", CheckSemanticClass(u"HowDone"))})},
	         u"DrivingThere");
	// The child may fill whatever slot it likes, since NoVariable with a class check asks for no
	// slot: cash or a card beside «плачу» settles it.
	AddSense(russian, u"Who pays in cash", // «я плачу наличными»
	         {CheckSemanticClass(u"Crying"), CheckChild(NoVariable, IsAny({u"By card", u"Cash"}))}, u"Paying");
	// A notion, an event or a mere «это» can't touch anybody with a hand, so «касаться» means
	// concerning here.
	AddAnalysisRule(russian, u"What is no business of somebody", // «меня это не касается»
	                Production({CheckSemanticClass(u"Touching"),
	                            HasRole(u"Agent", IsAny({u"Shown", u"Notion", u"Event", u"What"}))},
	                           {SetSemanticClass(u"Concerning"), Default({u"Course"})}));
	// A time or a manner without a place means going to bed: «легли поздно». In «лёг на диван» the
	// sofa is a goal, which rules it out. Commands are left alone, as is a verb that already has
	// the meaning.
	AddSense(russian, u"Who goes to bed", // «мы легли поздно», but «лёг на диван»
	         {CheckSemanticClass(u"LyingDown"), CheckNot(CheckSemanticClass(u"GoingToBed")),
	          CheckNot(CheckSemanteme(u"Command")),
	          CheckNot(CheckOr({HasRole(u"Aim"), HasRole(u"Inside"), HasRole(u"Surface"), HasRole(u"Content")})),
	          CheckOr({HasRole(u"Time"), HasRole(u"Manner")})},
	         u"GoingToBed");
	AddSense(russian, u"What fits", // «эти туфли мне не подошли»
	         {IsAny({u"Suiting", u"Approaching"}),
	          HasRole(u"Agent", CheckOr({IsAny({u"Wearable", u"Key"}),
	                                     CheckController(NoVariable, CheckSemanticClass(u"Wearable"))}))},
	         u"FittingWearer");
	// «В автобус» and «на автобус» come with different slots, so both are accepted. Either way the
	// vehicle becomes the plain object of Boarding.
	AddAnalysisRule(russian, u"Getting on a bus", // «сел не на тот автобус»
	                Production({CheckSemanticClass(u"SittingDown"),
	                            CheckChild("bus", {CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Surface")}),
	                                               CheckSemanticClass(u"Vehicle")})},
	                           {SetSemanticClass(u"Boarding"), ModifyVariable("bus", SetSlot(u"Object"))}));
	AddSense(russian, u"What doesn't fit", // «ключ не подходит»
	         {CheckSemanticClass(u"Approaching"), CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Aim")),
	          HasRole(u"Agent", {CheckSemanticClass(u"Thing"), CheckNot(CheckSemanticClass(u"Vehicle"))})},
	         u"Suiting");
	// Without a length of time nothing lasts: «фильм идёт два часа» changes, and «фильм идёт в
	// кинотеатре» stays.
	AddSense(russian, u"How long a film is", // «фильм идёт два часа»
	         {IsAny({u"идти/Going", u"идти/BeingOn"}), HasRole(u"Agent", IsAny({u"Event", u"Artwork"})),
	          HasRole(u"Throughout")},
	         u"Lasting");
	// «Заниматься» asks for the instrumental, so «чем» comes as an Instrument. Doing wants it as
	// an Object, and the slot has to change together with the verb.
	AddAnalysisRule(russian, u"What somebody does", // «чем он занимается?»
	                Production({CheckSemanticClass(u"заниматься/Schooling"),
	                            CheckChild("what", {CheckSlot(u"Instrument"), CheckSemanticClass(u"What")})},
	                           {SetSemanticClass(u"Doing"), ModifyVariable("what", SetSlot(u"Object"))}));
	// Having no cases, «на метро» looks like a goal with Onto. The rule undoes that: the subway
	// becomes the definite object of GoingBy.
	AddAnalysisRule(
		russian, u"Taking the subway", // «поехали на метро»: the word has no cases
		Production(
			{CheckSemanticClass(u"Going"),
	         CheckChild("subway", {CheckSlot(u"Aim"), CheckGrammeme(u"Onto"), CheckSemanticClass(u"Subway")})},
			{SetSemanticClass(u"GoingBy"), ModifyVariable("subway", {SetSlot(u"Object"), SetSemanteme(u"Definite")})}));
	// Rain doesn't stand over somebody like a roof, so Beneath becomes Inside, and the rain is
	// made definite.
	AddAnalysisRule(russian, u"In the rain", // «гулять под дождём»
	                Production({CheckSlot(u"Beneath"), CheckSemanticClass(u"Precipitation")},
	                           {SetSlot(u"Inside"), SetSemanteme(u"Definite")}));
	// Shared by the next two rules, so that whoever is sorry and whoever did the deed end up as
	// the same singular speaker.
	const CAction asSpeaker = {SetSemanticClass(u"я/Speaker"), Default({u"Number"}), SetSemanteme(u"Singular")};
	// «Извини» is a command to the listener, but what it tells is the speaker's regret. Tense and
	// intention are put back first, then the present is set, and the agent becomes the speaker.
	// With an object, as in «извини меня», the command stays.
	AddAnalysisRule(russian, u"Sorry that it happened", // «извини, что разбудил тебя»
	                Production({IsAny({u"Forgiving", u"Excusing"}), CheckSemanteme(u"Command"), HasRole(u"Content"),
	                            CheckNot(HasRole(u"Object")), CheckChild("who", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"BeingSorry"), Default({u"Tense", u"Intention"}),
	                            SetSemanteme(u"Present"), ModifyVariable("who", asSpeaker)}));
	// Goes on from the BeingSorry set above. The subject of the deed is controlled by the old
	// agent and doesn't change along with it, so it is rewritten too: in «извини, что разбудил
	// тебя» the speaker did the waking.
	AddAnalysisRule(
		russian, u"Who is sorry for what he did", // «извини, что разбудил тебя»
		Production({CheckSemanticClass(u"BeingSorry"), CheckChild("who", CheckSlot(u"Agent")),
	                CheckChild("deed", {CheckSlot(u"Content"), CheckChild("again", CheckController("who"))})},
	               ModifyVariable("again", asSpeaker)));
	// «У меня» is first read as the owner of the drill. The drill moves to Matter, which frees the
	// Object slot, and then the person is attached there as the one who is asked.
	AddAnalysisRule(russian, u"Asking somebody for something", // «попросил у меня дрель»
	                Production({CheckSemanticClass(u"AskingSomebodyFor"),
	                            CheckChild("thing", {CheckSlot(u"Object"), CheckChild("who", {CheckSlot(u"Possessor"),
	                                                                                          CheckGrammeme(u"At")})})},
	                           {ModifyVariable("thing", {SetSlot(u"Matter"), SetSemanteme(u"Indefinite")}),
	                            AttachChild("who", SetSlot(u"Object"))}));
	AddAnalysisRule(
		russian, u"Training as a doctor",
		Production({CheckSlot(u"Object"), IsBelow(CheckSemanticClass(u"TrainingAs"))}, SetSemanteme(u"Indefinite")));
	// «Заплачу» is the future of both «заплакать» and «заплатить», but in the first person
	// singular alone, hence the check for the speaker. An object, a purpose or an instrument then
	// speaks for paying.
	AddSense(russian, u"Paying, not crying", // «я заплачу картой», «я заплачу за всё»
	         {CheckSemanticClass(u"Crying"), CheckSemanteme(u"Future"),
	          HasRole(u"Agent", CheckSemanticClass(u"Speaker")),
	          CheckOr({HasRole(u"Object"), HasRole(u"Purpose"), HasRole(u"Instrument")})},
	         u"Paying");
	// «Я замёрз» tells how somebody feels now, so the past becomes a present FeelingCold. A time,
	// an event, an extent or a manner makes it a story of the past, and then nothing changes.
	AddAnalysisRule(russian, u"Who froze is cold", // «я замёрз»
	                Production({CheckSemanticClass(u"Freezing"), CheckSemanteme(u"Past"),
	                            CheckNot(CheckSemanteme(u"Negative")), HasRole(u"Agent", IsSomebody()),
	                            CheckNot(CheckOr({HasRole(u"Time"), HasRole(u"OnEvent"), HasRole(u"ToSuchExtent"),
	                                              HasRole(u"Manner")}))},
	                           {SetSemanticClass(u"FeelingCold"), Default({u"Tense"}), SetSemanteme(u"Present")}));
	// «У тебя» comes in as Nearness, though it names the person for whom things work out and not a
	// place.
	AddAnalysisRule(russian, u"For whom it works out", // «у тебя всё получится»
	                GiveRole(CheckSemanticClass(u"WorkingOut"), IsSomebody(), u"Nearness", u"Purpose"));
	// A place where it happened is what counts: «вырос в деревне» has one, «как ты вырос!» has
	// none and is about height.
	AddSense(russian, u"Who grew up", // «я вырос в деревне», but «как ты вырос!»
	         {CheckSemanticClass(u"Growing"), HasRole(u"Inside"),
	          HasRole(u"Agent", CheckOr({SpeaksOrListens(), CheckSemanticClass(u"Human")}))},
	         u"GrowingUp");
	// Moves the denial from the adverb to the verb: «плохо слышит» becomes not hearing well. A
	// verb that is already negative is skipped, since one more negation would be lost on it, and
	// so is the comparative «хуже».
	AddAnalysisRule(russian, u"Who doesn't hear well", // «дедушка плохо слышит», «я плохо понимаю»
	                Production({IsAny({u"Hearing", u"Seeing", u"Understanding", u"Remembering", u"Knowing"}),
	                            CheckSemanteme(u"Present"), CheckNot(CheckSemanteme(u"Negative")),
	                            CheckChild("badly", {CheckSlot(u"Manner"), CheckSemanticClass(u"Badly"),
	                                                 CheckNot(CheckSemanteme(u"Comparative"))})},
	                           {SetSemanteme(u"Negative"), ModifyVariable("badly", SetSemanticClass(u"DoneWell"))}));
	AddSense(russian, u"Writing an address down", // «напиши мне его адрес»
	         {CheckSemanticClass(u"Spelling"), HasRole(u"Object", CheckSemanticClass(u"PostalAddress"))},
	         u"WritingDown");
	// Somebody who wants it quieter means the sound that is playing, so the object becomes
	// definite.
	AddAnalysisRule(russian, u"What is too loud", // «сделай музыку потише»
	                Production({IsAny({u"MakingQuieter", u"MakingLouder"}), CheckChild("sound", CheckSlot(u"Object"))},
	                           ModifyVariable("sound", SetSemanteme(u"Definite"))));
	// Like the subway, «на такси» is taken for a goal at first. Here the verb stays as it is and
	// the taxi becomes a manner without a number. A taxi with a quality is not touched.
	AddAnalysisRule(
		russian, u"Going by taxi", // «поедем на такси»
		Production({CheckSemanticClass(u"Movement"),
	                CheckChild("taxi", {CheckSlot(u"Aim"), CheckSemanticClass(u"такси/Taxi"), CheckGrammeme(u"Onto"),
	                                    CheckNot(HasRole(u"Quality"))})},
	               ModifyVariable("taxi", {SetSemanticClass(u"By taxi"), SetSlot(u"Manner"), Default({u"Number"})})));
	AddSense(russian, u"Who is asked to come", // «приезжай скорее»
	         {CheckSemanticClass(u"приезжать/Arriving"), CheckSemanteme(u"Command")}, u"Coming");
	// The place has to be bare: a reference, a quality or a whole, as in «на место водителя»,
	// would name some other spot, and the phrase would no longer mean putting something back.
	AddAnalysisRule(
		russian, u"Putting something back", // «положи книгу на место»
		Production({IsAny({u"Putting", u"PuttingUpright"}), HasRole(u"Object"),
	                CheckChild("place", {CheckSlot(u"Surface"), CheckSemanticClass(u"место/Place"),
	                                     CheckSemanteme(u"Singular"), CheckNot(HasRole(u"Reference")),
	                                     CheckNot(HasRole(u"Quality")), CheckNot(HasRole(u"Whole"))})},
	               ModifyVariable("place", {SetSemanticClass(u"ToBehind"), SetSlot(u"Aim"), Default({u"Number"})})));
	// Relies on chooseThings, which turns «курс» and «класс» with a place in a row into
	// CalendarYear and SchoolGrade. «Учится на третьем курсе» then says which year somebody is in.
	AddSense(
		russian, u"In which year of school somebody is", // «учится на третьем курсе», «в пятом классе»
		{CheckSemanticClass(u"Schooling"),
	     CheckChild("year", {CheckSlot(u"Inside"), IsAny({u"CalendarYear", u"SchoolGrade"}), HasRole(u"PlaceInRow")})},
		u"быть/Existence");
	// «Лучше» may be read as an adverb or as an adjective, so both readings are allowed for. The
	// two rules that use this condition need the comparative.
	const CCondition isBetter = {CheckOr({{CheckSlot(u"Manner"), CheckSemanticClass(u"DoneWell")},
	                                      {CheckSlot(u"Quality"), CheckSemanticClass(u"Good")}}),
	                             CheckSemanteme(u"Comparative")};
	// An agent that nobody named, filled in by default.
	const CCondition isUnderstood = {CheckSlot(u"Agent"), CheckGrammeme(u"#DefaultFiller")};
	// The bare infinitive in «билеты лучше купить заранее» is read as a command. «Лучше» and the
	// filled-in agent are deleted, and a new comparative Good takes over the slot of the verb,
	// with the verb as its content: buying them early is better.
	AddAnalysisRule(russian, u"What had better be done", // «билеты лучше купить заранее»
	                Production({CheckSemanteme(u"Command"), CheckGrammeme(u"Verb"), ShowsOnly(u"Infinitive"),
	                            CheckChild("better", isBetter), CheckChild("who", isUnderstood)},
	                           {DeleteVariable("better"), DeleteVariable("who"),
	                            ReplaceCurrentConstituentWithNew(
									SetSemanticClass(u"Good"),
									{SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Comparative"),
	                                 AttachChild(This, {SetSlot(u"Content"), Default({u"Intention"})})})}));
	// With the speaker's own future, «лучше» compares nothing but states a preference. It becomes
	// a Comment, and its degree is put back, since Preferably is no comparative.
	AddAnalysisRule(russian, u"Rather staying at home", // «я лучше останусь дома»
	                Production({CheckSemanteme(u"Future"), HasRole(u"Agent", CheckSemanticClass(u"Speaker")),
	                            CheckChild("rather", isBetter)},
	                           ModifyVariable("rather", {SetSemanticClass(u"Preferably"), SetSlot(u"Comment"),
	                                                     Default({u"Degree"})})));
	// Agent and object change places: in «что значит это слово?» it is the word that means
	// something, and «что» is what it means.
	AddAnalysisRule(
		russian, u"What a word means", // «что значит это слово?»
		Production({CheckSemanticClass(u"Signifying"),
	                CheckChild("what", {CheckSlot(u"Agent"), CheckSemanticClass(u"What")}),
	                CheckChild("word", {CheckSlot(u"Object"), CheckGrammeme(u"Noun")})},
	               {ModifyVariable("what", SetSlot(u"Object")), ModifyVariable("word", SetSlot(u"Agent"))}));
	// A kettle put nowhere in particular is put on to boil. A place or a goal, as in «на стол»,
	// leaves plain putting.
	AddAnalysisRule(
		russian, u"Who makes tea", // «поставь чайник», but «поставь чайник на стол»
		Production({CheckSemanticClass(u"PuttingUpright"),
	                CheckChild("kettle", {CheckSlot(u"Object"), CheckSemanticClass(u"Kettle")}),
	                CheckNot(CheckChild(NoVariable, TellsPlace())), CheckNot(HasRole(u"Aim"))},
	               {SetSemanticClass(u"PuttingKettleOn"), ModifyVariable("kettle", SetSemanteme(u"Definite"))}));
	// The one class holds both the verb and its object, so it is taken apart into Saying and a
	// single indefinite Word.
	AddAnalysisRule(russian, u"Not a word", // «ушёл, не сказав ни слова»
	                Production(CheckSemanticClass(u"SayingNoWord"),
	                           {SetSemanticClass(u"Saying"),
	                            NewChild(SetSemanticClass(u"Word"), {SetSlot(u"Object"), SetSemanteme(u"Singular"),
	                                                                 SetSemanteme(u"Indefinite")})}));
	// The verb above decides. A future or a question makes «точно» a matter of certainty, as in
	// «точно приду»; beneath a mental act, «точно не знаю», it keeps its meaning.
	AddSense(russian, u"Who surely does so", // «я точно приду», but «точно не знаю»
	         {CheckSemanticClass(u"Exactly"), CheckSlot(u"Manner"),
	          IsBelow({CheckGrammeme(u"Verb"), CheckNot(CheckSemanticClass(u"MentalAct")),
	                   CheckOr({CheckSemanteme(u"Future"), CheckSemanteme(u"Question")})})},
	         u"Definitely");
	// The object has to be a person: «примет вас» is about a visit, while accepting a thing stays
	// Accepting.
	AddSense(russian, u"Whom a doctor sees", // «директор примет вас»
	         {CheckSemanticClass(u"Accepting"), HasRole(u"Agent"), HasRole(u"Object", IsSomebody())}, u"Seeing");
	// «Пять минут» looks like a duration, but is what is given. If something else is the object
	// already, the period remains a duration.
	AddAnalysisRule(russian, u"Giving somebody some time", // «дай мне пять минут»
	                GiveRole({CheckSemanticClass(u"Giving"), CheckNot(HasRole(u"Object"))},
	                         CheckSemanticClass(u"Period"), u"Throughout", u"Object"));
	// A common noun after its verb, with no pointing word and no owner, is new to the listener.
	// Russian has no article, so the word order has to show it.
	const CCondition isNews = {CheckSlot(u"Agent"), CheckGrammeme(u"CommonNoun"), CheckGrammeme(u"#RightChild"),
	                           CheckNot(CheckOr({HasRole(u"Reference"), HasRole(u"Possessor")}))};
	// With an Identity the sentence tells what something is and not that it was there, so it is
	// left out.
	AddAnalysisRule(
		russian, u"What there was", // «потому что была пробка»
		Production({CheckSemanticClass(u"Existence"), CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Future")}),
	                CheckNot(HasRole(u"Identity")), CheckChild("what", isNews)},
	               ModifyVariable("what", SetSemanteme(u"Indefinite"))));
	// «Почти не спали» already means hardly sleeping. Hardly carries the denial, so the verb goes
	// back to its default polarity, or the sentence would deny it twice.
	AddAnalysisRule(russian, u"Hardly doing so", // «почти не спали»
	                Production({CheckGrammeme(u"Verb"), CheckSemanteme(u"Negative"),
	                            CheckChild("almost", CheckSemanticClass(u"Almost"))},
	                           {Default({u"Polarity"}), ModifyVariable("almost", SetSemanticClass(u"Hardly"))}));
	// «Очень» hangs from the verb beside «хорошо», where it would mean strong feeling. It is
	// deleted, and the adverb itself gets the high degree.
	AddAnalysisRule(russian, u"Very well", // «мама очень хорошо поёт»
	                Production({CheckChild("very", CheckSemanticClass(u"очень/FeltStrongly")),
	                            CheckChild("how", {CheckSlot(u"Manner"), CheckSemanticClass(u"HowDone")})},
	                           {DeleteVariable("very"), ModifyVariable("how", SetSemanteme(u"High"))}));
	// Words like «что» or «всё» name no thing to hand over, so with an addressee they are
	// something to be said.
	AddSense(russian, u"What somebody is told", // «что ему передать?»
	         {IsAny({u"передать/Handing", u"передавать/Handing"}), HasRole(u"Addressee"),
	          HasRole(u"Object", IsAny({u"What", u"Everything", u"Something", u"Nothing"}))},
	         u"Saying");
}

// «Забыл телефон дома», «позвони в офис», «как прошёл день?»: what people do from morning to evening.
static void chooseDailyDeeds(CLanguage& russian)
{
	// Forgetting a thing and naming a place means it was left there. Without the place, «забыл
	// телефон» stays Forgetting.
	AddSense(russian, u"What somebody left somewhere", // «забыл телефон дома»
	         {CheckSemanticClass(u"Forgetting"), HasRole(u"Object", IsAny({u"Thing", u"Text"})),
	          CheckChild(NoVariable, TellsPlace())},
	         u"LeavingBehind");
	// «День» is first taken for a duration, with some agent beside it. That agent goes and the day
	// becomes the definite agent. A counted period is a real duration and is left alone.
	AddAnalysisRule(russian, u"How the day went", // «как прошёл день?»: nobody passed for a day
	                Production({CheckSemanticClass(u"Passing"), HasRole(u"Manner", CheckSemanticClass(u"How")),
	                            CheckChild("who", CheckSlot(u"Agent")),
	                            CheckChild("day", {CheckSlot(u"Throughout"), CheckNot(HasRole(u"Quantity"))})},
	                           {SetSemanticClass(u"PassingWell"), DeleteVariable("who"),
	                            ModifyVariable("day", {SetSlot(u"Agent"), SetSemanteme(u"Definite")})}));
	// «Чем» asks for an instrument in form, but what is wanted is how it ended.
	AddAnalysisRule(russian, u"How it ended", // «чем всё закончилось?»
	                Production({CheckSemanticClass(u"Ending"),
	                            CheckChild("what", {CheckSlot(u"Instrument"), CheckSemanticClass(u"What")})},
	                           ModifyVariable("what", {SetSemanticClass(u"How"), SetSlot(u"Manner")})));
	// Here the event is the agent already, so a new class is enough, unlike in the rule for the
	// day above.
	AddSense(russian, u"How an event went", // «как прошла встреча?»
	         {CheckSemanticClass(u"Passing"), HasRole(u"Agent", IsAny({u"Event", u"Period"})), HasRole(u"Manner")},
	         u"PassingWell");
	AddSense(russian, u"What somebody takes along", // «захвати зонт»
	         {CheckSemanticClass(u"Capturing"), CheckSemanteme(u"Command"),
	          HasRole(u"Object", CheckSemanticClass(u"Thing"))},
	         u"TakingAlong");
	AddSense(russian, u"Who gives blood", // «сдать кровь»
	         {CheckSemanticClass(u"HandingIn"), HasRole(u"Object", CheckSemanticClass(u"Blood"))}, u"Giving");
	// The object has to be a place. It is then called, whichever of the two readings of the verb
	// came first, and it is made definite.
	AddAnalysisRule(russian, u"Where somebody phones", // «позвони в офис», but «позвонил в колокол»
	                Production({IsAny({u"RingingSomething", u"PhoningPolice"}),
	                            CheckChild("place", {CheckSlot(u"Object"), CheckSemanticClass(u"Place")})},
	                           {SetSemanticClass(u"Calling"), ModifyVariable("place", SetSemanteme(u"Definite"))}));
	// The same word can say that somebody is sick. If «это» is what bears it, it is painful.
	AddSense(russian, u"Whether something hurts", // «это больно?»
	         {CheckSemanticClass(u"Sick"), HasRole(u"Bearer", CheckSemanticClass(u"Shown"))}, u"Painful");
	AddSense(russian, u"Whom somebody visits", // «приходи к нам в гости»
	         {CheckSemanticClass(u"VisitingPeople"), HasRole(u"Object")}, u"Visiting");
	// «Потом» means later when nothing is told in a row. A verb joined to others keeps Then, for
	// there it gives the order of deeds. The agent has to be named as well and not filled in by
	// default.
	AddAnalysisRule(russian, u"Later, not then", // «я потом всё расскажу», but «сначала поедим, потом погуляем»
	                Production({CheckSemanteme(u"Future"), CheckNot(CheckConjunctionHead(NoVariable)),
	                            HasRole(u"Agent", CheckNot(CheckGrammeme(u"#DefaultFiller"))),
	                            CheckChild("then", {CheckSlot(u"Time"), CheckSemanticClass(u"Then")})},
	                           ModifyVariable("then", {SetSemanticClass(u"LaterOn")})));
	// The two nested denials mean that the meeting may have no child except a Relation. So «на
	// совещании» becomes being in an indefinite meeting, and a meeting described more closely is
	// not changed.
	AddAnalysisRule(
		russian, u"Who is in a meeting", // «он на совещании»
		Production(
			{CheckSemanticClass(u"Existence"), CheckSemanteme(u"Present"), HasRole(u"Agent", IsSomebody()),
	         CheckChild("meeting", {TellsPlace(), CheckSemanticClass(u"Meeting"), CheckGrammeme(u"On"),
	                                CheckNot(CheckChild(NoVariable, CheckNot(CheckSemanticClass(u"Relation"))))})},
			ModifyVariable("meeting", {SetSlot(u"Inside"), SetSemanteme(u"Indefinite")})));
	// «Учились в одной школе», «живём в одном доме».
	const CCondition areSeveral = CheckOr({CheckSemanteme(u"Plural"), CheckConjunct(NoVariable)});
	// «Один» means the same one when several people share the place, be it a plural agent, joined
	// ones or somebody in company. The numeral is deleted and SameOne put in its stead; for a
	// single person it stays a number.
	AddAnalysisRule(
		russian, u"In the same place",
		Production({IsAny({u"Schooling", u"Living", u"Working", u"Sitting", u"Existence"}),
	                CheckOr({HasRole(u"Agent", areSeveral), HasRole(u"Company")}),
	                CheckChild("place", {TellsPlace(), CheckSemanteme(u"Singular"),
	                                     CheckChild("one", {CheckSlot(u"Quantity"), CheckSemanticClass(u"One")})})},
	               {DeleteVariable("one"),
	                ModifyVariable("place", NewChild(SetSemanticClass(u"SameOne"), SetSlot(u"Reference")))}));
	AddSense(russian, u"What a teacher gives", // «задал нам трудную задачу»
	         {CheckSemanticClass(u"AskingQuestion"), HasRole(u"Object", IsAny({u"Task", u"Homework", u"Exercise"}))},
	         u"Giving");
	// «К телефону» comes as an object, which suits Approaching. Coming needs a goal, so the slot
	// changes with the verb.
	AddAnalysisRule(russian, u"Who comes to the phone", // «подойди к телефону»
	                Production({CheckSemanticClass(u"Approaching"),
	                            CheckChild("phone", {CheckSlot(u"Object"), CheckSemanticClass(u"Phone")})},
	                           {SetSemanticClass(u"Coming"),
	                            ModifyVariable("phone", {SetSlot(u"Aim"), SetSemanteme(u"Definite")})}));
}

// «Я буду чай», «мне пришло письмо»: what somebody gets.
static void chooseGettingThings(CLanguage& russian)
{
	// Food or drink in the Identity slot would say that somebody is going to be tea, which is how
	// «я буду чай» comes out at first.
	const CCondition isOrdered = {CheckSlot(u"Identity"), IsAny({u"Food", u"Drink"})};
	AddAnalysisRule(russian, u"What somebody will have", // «я буду чай с лимоном»
	                Production({CheckSemanticClass(u"Existence"), CheckSemanteme(u"Future"),
	                            HasRole(u"Agent", IsSomebody()), CheckChild("order", isOrdered)},
	                           {SetSemanticClass(u"быть/Having"), ModifyVariable("order", SetSlot(u"Object"))}));
	// The roles turn round: the person, whether Beneficiary or Purpose, becomes the agent who gets
	// something, and the letter becomes the object. It is news, so it is indefinite.
	AddAnalysisRule(russian, u"Who got a letter", // «мне пришло письмо»
	                Production({CheckSemanticClass(u"Coming"),
	                            CheckChild("letter", {CheckSlot(u"Agent"), CheckSemanticClass(u"Text")}),
	                            CheckChild("who", CheckOr({CheckSlot(u"Beneficiary"), CheckSlot(u"Purpose")}))},
	                           {SetSemanticClass(u"Getting"), ModifyVariable("who", SetSlot(u"Agent")),
	                            ModifyVariable("letter", {SetSlot(u"Object"), SetSemanteme(u"Indefinite")})}));
}

// «Скажите, который час», «скажите, где метро»: whom it is to be told.
static void chooseWhatIsTold(CLanguage& russian)
{
	// A question inside «скажите» or «знаете» is no question of its own but the thing told or
	// known. It becomes a definite Time object, which the next rule looks for.
	AddAnalysisRule(russian, u"Telling the time", // «скажите, который час»
	                Production({CheckSemanticClass(u"WhatTimeIsIt"), IsBelow(IsAny({u"Saying", u"Knowing"}))},
	                           {SetSemanticClass(u"Time"), SetSlot(u"Object"), SetSemanteme(u"Definite")}));
	// The speaker is added as the one to be told if nobody is named and there is something to
	// tell: an event, a question or the time. A bare «скажите» stays as it is.
	AddAnalysisRule(
		russian, u"Please tell me", // «скажите, пожалуйста, где метро»
		Production({CheckSemanticClass(u"Saying"), CheckSemanteme(u"Command"), CheckNot(HasRole(u"Addressee")),
	                CheckOr({HasRole(u"OnEvent"), // «скажи, когда будешь готов»
	                         HasRole(u"Content", CheckSemanteme(u"Question")),
	                         HasRole(u"Object", CheckSemanticClass(u"Time"))})},
	               NewChild(SetSemanticClass(u"я/Speaker"), {SetSlot(u"Addressee"), SetSemanteme(u"Singular")})));
}

// «Это самое вкусное блюдо в городе» tells what this is, and not where this dish is.
static void chooseWhatIsShown(CLanguage& russian)
{
	// «Это» is taken for a pointing word beside the noun, which must show the neuter alone, as
	// «это» does, and have a superlative quality.
	const CCondition isBest = {CheckSlot(u"Agent"), ShowsOnly(u"Neuter"),
	                           HasRole(u"Quality", CheckSemanteme(u"Superlative")),
	                           CheckChild("this", {CheckSlot(u"Reference"), CheckSemanticClass(u"Pointing")})};
	// «Это» leaves the noun and comes back as the agent. The dish becomes what it is, and the
	// place moves beneath the dish in the slot it had, so «в городе» says where it is the best.
	AddAnalysisRule(
		russian, u"What this is",
		Production({CheckSemanticClass(u"Existence"), CheckChild("best", isBest), CheckChild("place", TellsPlace())},
	               {DeleteVariable("this"), ModifyVariable("best", SetSlot(u"Identity")),
	                ModifyVariable("best", AttachChild("place", SetSlotOfVariable("place"))),
	                NewChild(SetSemanticClass(u"Shown"), SetSlot(u"Agent"))}));
}

// «Купи ещё», «хочу ещё кусочек»: more of it, while «ещё читает» is still doing so.
static void chooseMoreOfIt(CLanguage& russian)
{
	// Limits the rules to verbs of getting, giving, using or wanting something. Reading isn't
	// among them, so «ещё читает» keeps its Still.
	const CCondition isGivenOrTaken =
		IsAny({u"Buying", u"Taking", u"Bringing", u"Giving", u"Eating", u"Drinking", u"Wanting", u"Needing", u"Getting",
	           u"Having", u"Ability", u"OrderingGoods", u"Cooking"});
	const CCondition still = CheckChild("still", {CheckSlot(u"Manner"), CheckSemanticClass(u"ещё/Still")});
	// An unmarked single portion. One with a reference, an owner or a quantity already says which
	// or how many, and Another would clash with it.
	const CCondition isPortion = {IsAny({u"Piece", u"Container", u"Dishware", u"Food", u"Drink"}),
	                              CheckSemanteme(u"Singular"), CheckNot(HasRole(u"Reference")),
	                              CheckNot(HasRole(u"Possessor")), CheckNot(HasRole(u"Quantity"))};
	const CCondition takesPortion = CheckChild("portion", {CheckSlot(u"Object"), isPortion});
	// Fits the first two tries below, as both bind the same two names. «Ещё» is deleted from the
	// verb and comes back as Another beneath the portion: «ещё кусочек» is another piece.
	const CAction another = {DeleteVariable("still"),
	                         ModifyVariable("portion", NewChild(SetSemanticClass(u"Another"), SetSlot(u"Reference")))};
	// Without a portion, «ещё» means more just where the verb has no object, content or purpose
	// and is neither past nor negative. Ability is shut out as well; it is listed above for the
	// sake of its content.
	const CCondition isAlone =
		CheckNot(CheckOr({HasRole(u"Object"), HasRole(u"Content"), HasRole(u"Purpose"), CheckSemanteme(u"Past"),
	                      CheckSemanteme(u"Negative"), CheckSemanticClass(u"Ability")}));
	// The tries go from the closest to the loosest: a portion beneath the verb itself, «хочу ещё
	// кусочек», then one beneath its content, «хочу съесть ещё кусочек», and last a verb that
	// stands alone, «купи ещё», where «ещё» becomes a comparative MoreSo.
	AddAnalysisRule(
		russian, u"More of it",
		Provided({isGivenOrTaken, still},
	             FirstOf({Production(takesPortion, another),
	                      Production(CheckChild(NoVariable, {CheckSlot(u"Content"), takesPortion}), another),
	                      Production(isAlone, ModifyVariable("still", {SetSemanticClass(u"MoreSo"),
	                                                                   SetSemanteme(u"Comparative")}))})));
}

void Russian::AddChoiceOfSenses(CLanguage& russian)
{
	chooseMoreOfIt(russian);
	chooseGettingThings(russian);
	chooseWhatIsTold(russian);
	chooseWhatIsShown(russian);
	chooseQualities(russian);
	compareAdverbs(russian);
	// Nouns come before verbs, since chooseDeeds tests classes that are set here.
	chooseThings(russian);
	chooseDeeds(russian);
	chooseDailyDeeds(russian);
}
