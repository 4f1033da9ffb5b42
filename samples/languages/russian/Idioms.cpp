#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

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
		                Production({CheckSemanticClass(quality),
		                            CheckOr({HasRole(u"Bearer", isOfKind), {CheckSlot(u"Quality"), IsBelow(isOfKind)}})},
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
		std::vector<CCondition> any;
		for (const std::u16string_view verb : verbs)
			any.push_back(CheckSemanticClass(verb));
		return CCondition{CheckSlot(u"Object"), IsBelow(CheckOr(any))};
	};
	const CCondition isPlace = CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Aim")});
	const CAction single = {Default({u"Number"}), SetSemanteme(u"Singular")};
	read(u"кино/Movie", isPlace, u"Cinema"); // «в кино»
	read(u"Head", isObjectOf({u"DailyCare"}), u"Hair");
	read(u"Post office", isObjectOf({u"MentalAct", u"Perception", u"Transfer"}), u"Mail");
	read(u"номер/Number", CheckOr({isPlace, HasRole(u"Quality", CheckSemanticClass(u"Free")),
	                               isObjectOf({u"Booking", u"Renting", u"RentingHome", u"CleaningPlaces"})}),
	     u"Room");
	read(u"очередь/Queue", HasRole(u"Possessor"), u"TurnOfSomebody");
	read(u"урок/Lesson", {CheckSemanteme(u"Plural"), isObjectOf({u"Doing"})}, u"Homework");
	read(u"вид/Kind", CheckOr({HasRole(u"Aim"), HasRole(u"Quality", CheckSemanticClass(u"OfWorth")),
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
	for (const std::u16string_view one : {u"ворота/Gate", u"похороны/Funeral", u"усы/Mustache", u"каникулы/Vacation",
	                                      u"качели/Swing", u"сани/Sleigh", u"санки/Sleigh", u"весы/WeighingScale"})
		AddAnalysisRule(russian, std::u16string(one) + u" may be one",
		                Production({CheckSemanticClass(one), CheckNot(HasRole(u"Quantity"))}, single));
	AddAnalysisRule(
		russian, u"The dishes", // «посуда»
		Production(CheckSemanticClass(u"посуда/Dishware"), {Default({u"Number"}), SetSemanteme(u"Plural")}));
}

// Words that mean something else together than each of them does.
void Russian::AddMeaningOfIdioms(CLanguage& russian)
{
	chooseQualities(russian);
	chooseThings(russian);
	// «У неё хорошее настроение»: she is in it.
	AddAnalysisRule(russian, u"A mood that somebody has",
	                Production({CheckSemanticClass(u"Having"),
	                            CheckChild("mood", {CheckSlot(u"Object"), CheckSemanticClass(u"Mood"),
	                                                HasRole(u"Quality")})},
	                           {SetSemanticClass(u"Existence"),
	                            ModifyVariable("mood", {SetSlot(u"Inside"), SetSemanteme(u"Indefinite")})}));
	// «Цветы хорошо пахнут».
	AddAnalysisRule(russian, u"How something smells",
	                Production({CheckSemanticClass(u"SpreadingSmell"), CheckNot(HasRole(u"Object")),
	                            CheckChild("how", CheckSemanticClass(u"DoneWell"))},
	                           ModifyVariable("how", {SetSemanticClass(u"Good"), SetSlot(u"Quality")})));
	// «Мы давно не виделись», «я давно здесь живу», but «он давно ушёл».
	const CCondition isStillSo = CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Negative")});
	AddAnalysisRule(russian, u"Long since",
	                Production({CheckGrammeme(u"Verb"), isStillSo, CheckChild("time", CheckSemanticClass(u"Long ago"))},
	                           ModifyVariable("time", {SetSemanticClass(u"For a long time"), SetSlot(u"Manner")})));
}
