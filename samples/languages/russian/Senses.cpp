#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// What stands beside a word tells which of its meanings it has.

// What a quality is said of decides what it means: «высокий» is tall of people, «лёгкий» light of things.
static void chooseQualities(CLanguage& russian)
{
	using TNames = std::initializer_list<std::u16string_view>;
	const auto read = [&](std::u16string_view quality, TNames bearers, std::u16string_view meaning) {
		std::vector<CCondition> kinds;
		for (const std::u16string_view bearer : bearers)
			kinds.push_back(CheckSemanticClass(bearer));
		if (std::ranges::count(bearers, u"Human") != 0) // «он высокий»
			kinds.push_back(CheckOr({SpeaksOrListens(), CheckSemanteme(u"Male"), CheckSemanteme(u"Female")}));
		const CCondition isOfKind = CheckOr(kinds);
		AddAnalysisRule(russian, std::u16string(quality) + u" as " + std::u16string(meaning),
		                Production({CheckSemanticClass(quality), CheckOr({HasRole(u"Bearer", isOfKind),
		                                                                  {CheckSlot(u"Quality"), IsBelow(isOfKind)}})},
		                           SetSemanticClass(meaning)));
	};
	read(u"высокий/HighUp", {u"Human", u"Edifice", u"Tree"}, u"Tall");
	read(u"сильный/Strong", {u"Precipitation"}, u"Heavy");
	read(u"лёгкий/Easy", {u"Container", u"Wearable", u"Device", u"Furniture", u"Vehicle", u"Tool", u"Material"},
	     u"Lightness");
	read(u"тяжёлый/Heavy", {u"Event", u"Notion", u"Period"}, u"Difficult");
	read(u"толстый/Fatness", {u"Thing", u"Text"}, u"Thick");
	read(u"острый/Sharp", {u"Food"}, u"Spicy");
	read(u"дорогой/Expensive", {u"Human"}, u"Dear");
}

// «Моет голову», «забронировал номер», «твоя очередь»: so do the words around a noun.
static void chooseThings(CLanguage& russian)
{
	const auto read = [&](std::u16string_view thing, const CCondition& use, std::u16string_view meaning,
	                      const CAction& action = {}) {
		AddAnalysisRule(russian, std::u16string(thing) + u" as " + std::u16string(meaning),
		                Production({CheckSemanticClass(thing), use}, {SetSemanticClass(meaning), action}));
	};
	const auto isObjectOf = [](std::initializer_list<std::u16string_view> verbs) {
		const CCondition any = IsAny(verbs);
		return CCondition{CheckSlot(u"Object"), IsBelow(any)};
	};
	const CCondition isPlace = CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Aim")});
	const CAction single = {Default({u"Number"}), SetSemanteme(u"Singular")};
	read(u"кино/Movie", isPlace, u"Cinema"); // «в кино»
	read(u"Head", isObjectOf({u"DailyCare"}), u"Hair");
	read(u"рыба/Fish", isObjectOf({u"Emotion", u"EatingAndDrinking", u"BuyingAndSelling"}), u"FishMeat");
	const CCondition isLed = IsAny({u"Place", u"Group"});
	read(u"глава/Chapter", CheckOr({HasRole(u"Whole", isLed), HasRole(u"Possessor", isLed)}), u"HeadOfMany");
	AddAnalysisRule(russian, u"Half of the students",
	                GiveRole(IsAny({u"Half", u"HeadOfMany"}), {}, u"Possessor", u"Whole"));
	read(u"работа/Work",
	     isObjectOf({u"Finding", u"Searching", u"Losing", u"Changing", u"Offering", u"Getting", u"QuittingOccupation"}),
	     u"JobOfSomebody");
	read(u"работа/Work", {isObjectOf({u"Having"}), HasRole(u"Quality")}, u"JobOfSomebody"); // «у меня новая работа»
	read(u"место/Place", // «нужно больше места»
	     {CheckGrammeme(u"Singular"), CheckGrammeme(u"Genitive"),
	      HasRole(u"Quantity", IsAny({u"Many", u"NotMany", u"EnoughOfIt", u"MoreOfIt", u"HowMany"}))},
	     u"FreeSpace", single);
	read(u"ящик/Box", HasRole(u"Whole", CheckSemanticClass(u"Furniture")), u"Drawer");
	read(u"рука/Hand", isObjectOf({u"BreakingThings", u"DoingHarm"}), u"ArmOfBody");
	read(u"Post office", isObjectOf({u"MentalAct", u"Perception", u"Transfer"}), u"Mail");
	read(u"номер/Number",
	     CheckOr({isPlace, HasRole(u"Quality", CheckSemanticClass(u"Free")),
	              isObjectOf({u"Booking", u"Renting", u"RentingHome", u"CleaningPlaces"})}),
	     u"Room");
	read(u"давление/Pressure", isObjectOf({u"Having", u"MeasuringTemperature"}), u"BloodPressure");
	read(u"очередь/Queue", HasRole(u"Possessor"), u"TurnOfSomebody");
	read(u"урок/Lesson", {CheckSemanteme(u"Plural"), isObjectOf({u"Doing"})}, u"Homework");
	read(u"карта/Map",
	     CheckOr({isObjectOf({u"Playing", u"Accepting"}),
	              {CheckSlot(u"Instrument"), IsBelow(CheckSemanticClass(u"BuyingAndSelling"))}}),
	     u"Card");
	read(u"класс/SchoolClass", HasRole(u"PlaceInRow"), u"SchoolGrade");
	read(u"язык/Language", isObjectOf({u"Showing", u"Biting"}), u"TongueInMouth");
	const CCondition isWithKey = IsBelow(
		CheckOr({HasRole(u"Object", CheckSemanticClass(u"Key")), HasRole(u"Agent", CheckSemanticClass(u"Key"))}));
	read(u"замок/Castle",
	     CheckOr({isObjectOf({u"HandlingThings", u"BreakingThings", u"MakingWhole", u"BuyingAndSelling", u"Changing"}),
	              {CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Object"), CheckSlot(u"Aim")}), isWithKey}}),
	     u"Lock");
	read(u"работа/Work",
	     isObjectOf({u"Finding", u"Searching", u"Losing", u"Replacing", u"Changing", u"Offering", u"Getting"}),
	     u"JobOfSomebody");
	read(u"дорога/Road", isObjectOf({u"Explaining", u"Showing", u"Knowing", u"Finding"}), u"Way");
	read(u"банка/Jar", HasRole(u"Whole", CheckSemanticClass(u"Drink")), u"TinCan");
	read(u"цвет/Color", {CheckSemanteme(u"Plural"), isObjectOf({u"LookingAfter", u"Giving", u"Buying", u"Watering"})},
	     u"Flower");
	read(u"выходной/Weekend", ShowsOnly(u"Singular"), u"DayOff");
	read(u"вид/Kind",
	     CheckOr({HasRole(u"Aim"), HasRole(u"Quality", CheckSemanticClass(u"OfWorth")),
	              HasRole(u"Quality", CheckSemanticClass(u"OfLooks"))}),
	     u"View");

	// «Часы отстают», «посмотрел на часы»: nobody counts hours there.
	const CCondition isThing = {CheckNot(HasRole(u"Quantity")), CheckSemanteme(u"Plural"),
	                            CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer"), CheckSlot(u"Object")})};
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
	AddAnalysisRule(
		russian, u"The dishes", // «посуда»
		Production(CheckSemanticClass(u"посуда/Dishware"), {Default({u"Number"}), SetSemanteme(u"Plural")}));
}

// «Ехали два часа», «говорит, чтобы он пришёл»: what stands beside a verb tells what somebody does.
static void chooseDeeds(CLanguage& russian)
{
	const auto read = [&](std::u16string name, const CCondition& use, std::u16string_view meaning) {
		AddAnalysisRule(russian, std::move(name), Production(use, SetSemanticClass(meaning)));
	};
	const CCondition isVehicle = HasRole(u"Agent", CheckSemanticClass(u"Vehicle"));
	read(u"Who drives", // «едешь слишком быстро», but «едешь домой»
	     {CheckSemanticClass(u"ехать/Going"), CheckNot(isVehicle), HasRole(u"Agent"),
	      CheckNot(CheckOr({HasRole(u"Aim"), HasRole(u"Origin"), HasRole(u"Instrument"), HasRole(u"Inside"),
	                        HasRole(u"Surface"), HasRole(u"Content"), HasRole(u"Purpose")})),
	      CheckOr({HasRole(u"Throughout"), HasRole(u"Along"), HasRole(u"Manner", CheckSemanticClass(u"HowDone"))})},
	     u"DrivingThere");
	read(u"Who pays in cash", // «я плачу наличными»
	     {CheckSemanticClass(u"Crying"), CheckChild(NoVariable, IsAny({u"By card", u"Cash"}))}, u"Paying");
	AddAnalysisRule(russian, u"What is no business of somebody", // «меня это не касается»
	                Production({CheckSemanticClass(u"Touching"),
	                            HasRole(u"Agent", IsAny({u"Shown", u"Notion", u"Event", u"What"}))},
	                           {SetSemanticClass(u"Concerning"), Default({u"Course"})}));
	read(u"Who goes to bed", // «мы легли поздно», but «лёг на диван»
	     {CheckSemanticClass(u"LyingDown"), CheckNot(CheckSemanticClass(u"GoingToBed")),
	      CheckNot(CheckSemanteme(u"Command")),
	      CheckNot(CheckOr({HasRole(u"Aim"), HasRole(u"Inside"), HasRole(u"Surface"), HasRole(u"Content")})),
	      CheckOr({HasRole(u"Time"), HasRole(u"Manner")})},
	     u"GoingToBed");
	read(u"What fits", // «эти туфли мне не подошли»
	     {IsAny({u"Suiting", u"Approaching"}),
	      HasRole(u"Agent", CheckOr({IsAny({u"Wearable", u"Key"}),
	                                 CheckController(NoVariable, CheckSemanticClass(u"Wearable"))}))},
	     u"FittingWearer");
	AddAnalysisRule(russian, u"Getting on a bus", // «сел не на тот автобус»
	                Production({CheckSemanticClass(u"SittingDown"),
	                            CheckChild("bus", {CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Surface")}),
	                                               CheckSemanticClass(u"Vehicle")})},
	                           {SetSemanticClass(u"Boarding"), ModifyVariable("bus", SetSlot(u"Object"))}));
	read(u"What doesn't fit", // «ключ не подходит»
	     {CheckSemanticClass(u"Approaching"), CheckNot(HasRole(u"Object")), CheckNot(HasRole(u"Aim")),
	      HasRole(u"Agent", {CheckSemanticClass(u"Thing"), CheckNot(CheckSemanticClass(u"Vehicle"))})},
	     u"Suiting");
	read(u"How long a film is", // «фильм идёт два часа»
	     {IsAny({u"идти/Going", u"идти/BeingOn"}), HasRole(u"Agent", IsAny({u"Event", u"Artwork"})),
	      HasRole(u"Throughout")},
	     u"Lasting");
	AddAnalysisRule(
		russian, u"What something costs", // «это стоит пятьдесят рублей»
		Production({CheckSemanticClass(u"Costing"), CheckChild("sum", {CheckSlot(u"Agent"), HasRole(u"Quantity")}),
	                CheckChild("thing", {CheckSlot(u"Object"), CheckSemanticClass(u"Shown")})},
	               {ModifyVariable("sum", SetSlot(u"Object")), ModifyVariable("thing", SetSlot(u"Agent"))}));
	AddAnalysisRule(
		russian, u"What a word means", // «что значит это слово?»
		Production({CheckSemanticClass(u"Signifying"),
	                CheckChild("what", {CheckSlot(u"Agent"), CheckSemanticClass(u"What")}),
	                CheckChild("word", {CheckSlot(u"Object"), CheckGrammeme(u"Noun")})},
	               {ModifyVariable("what", SetSlot(u"Object")), ModifyVariable("word", SetSlot(u"Agent"))}));
	read(u"What somebody is told", // «что ему передать?»
	     {IsAny({u"передать/Handing", u"передавать/Handing"}), HasRole(u"Addressee"),
	      HasRole(u"Object", IsAny({u"What", u"Everything", u"Something", u"Nothing"}))},
	     u"Saying");
}

void Russian::AddChoiceOfSenses(CLanguage& russian)
{
	chooseQualities(russian);
	chooseThings(russian);
	chooseDeeds(russian);
}
