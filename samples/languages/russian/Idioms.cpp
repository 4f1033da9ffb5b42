#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// Words that mean something else together than each of them does.

// Who says «какой красивый дом!» asks nothing, and «какая между ними разница?» asks for something that is known.
static void addThingsAskedAbout(CLanguage& russian)
{
	const CCondition isExclaimed = {CheckSurfaceSlot(u"Heading"), IsBelow(CheckNot(CheckSemanticClass(u"Question")))};
	AddSense(russian, u"What a thing", // «какой красивый дом!»
	         {CheckSemanticClass(u"Choice"), CheckSlot(u"Reference"), IsBelow(isExclaimed)}, u"какой/WhatA");
	AddAnalysisRule(
		russian, u"What the result is", // «какой результат?», but «какой автобус?»
		Production(
			{CheckSurfaceSlot(u"Heading"), IsBelow(CheckSemanticClass(u"Question")),
	         IsAny({u"Result", u"Price", u"PostalAddress", u"Problem", u"Plan"}), CheckNot(HasRole(u"Quality")),
	         CheckChild("which", {CheckSlot(u"Reference"), CheckSemanticClass(u"Choice")})},
			{DeleteVariable("which"), ReplaceCurrentConstituentWithNew(
										  SetSemanticClass(u"быть/Existence"),
										  {SetSlotOfVariable(This), SetSemanteme(u"Present"), SetSemanteme(u"Question"),
	                                       NewChild(SetSemanticClass(u"что/What"), SetSlot(u"Agent")),
	                                       AttachChild(This, {SetSlot(u"Identity"), SetSemanteme(u"Definite")})})}));
	AddSense(russian, u"What day it is", // «какое сегодня число?»
	         {CheckSemanticClass(u"число/Number"), CheckSlot(u"Identity"),
	          IsBelow(HasRole(u"Agent", CheckSemanticClass(u"What")))},
	         u"CalendarDate");
	const CCondition isAskedAbout = {CheckSlot(u"Identity"), CheckGrammeme(u"Noun"),
	                                 IsBelow(HasRole(u"Agent", CheckSemanticClass(u"What")))};
	AddAnalysisRule(russian, u"What that is", // «какая между ними разница?»
	                Production(isAskedAbout, SetSemanteme(u"Definite")));
}

// «Я устал»: he still is.
static void addTiredness(CLanguage& russian)
{
	const CCondition wasVeryTiredThere = {CheckChild(NoVariable, TellsPlace()),
	                                      HasRole(u"Manner", CheckSemanticClass(u"FeltStrongly"))};
	AddAnalysisRule(
		russian, u"Being tired",
		Production({CheckSemanticClass(u"GettingTired"), CheckSemanteme(u"Past"),
	                CheckNot(CheckOr({HasRole(u"Object"),
	                                  HasRole(u"Content"),
	                                  HasRole(u"Time", CheckNot(CheckSemanticClass(u"Today"))),
	                                  HasRole(u"Manner", CheckNot(IsAny({u"SoMuch", u"Simply", u"FeltStrongly"}))),
	                                  wasVeryTiredThere,
	                                  HasRole(u"OnEvent"),
	                                  HasRole(u"ToSuchExtent"),
	                                  {CheckSlot(u"Reason"), IsBelow(CheckSemanteme(u"Past"))}})),
	                CheckChild("who", CheckSlot(u"Agent"))},
	               {SetSemanticClass(u"Tired"), Default({u"Tense"}), SetSemanteme(u"Present"),
	                ModifyVariable("who", SetSlot(u"Bearer"))}));
	AddAnalysisRule(russian, u"So tired that something followed", // «так устала, что сразу легла спать»
	                Production({CheckSemanticClass(u"GettingTired"), CheckSemanteme(u"Past"),
	                            CheckOr({HasRole(u"ToSuchExtent"), wasVeryTiredThere}), CheckNot(HasRole(u"Object")),
	                            CheckChild("who", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"Tired"), ModifyVariable("who", SetSlot(u"Bearer"))}));
}

// «С вас триста рублей»: so much do you owe.
static void addDebts(CLanguage& russian)
{
	AddAnalysisRule(
		russian, u"What somebody is to pay",
		Production({CheckSemanticClass(u"Existence"), CheckChild("who", {CheckSlot(u"Origin"), SpeaksOrListens()}),
	                CheckChild("sum", {CheckSlot(u"Agent"), CheckSemanticClass(u"Currency")})},
	               {SetSemanticClass(u"Owing"), ModifyVariable("who", SetSlot(u"Agent")),
	                ModifyVariable("sum", SetSlot(u"Object"))}));
}

// Who is like somebody looks like him.
static void addLikeness(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Very", // «очень старый» tells a degree, «очень люблю» a feeling
	                Production({CheckOr({CheckSemanticClass(u"Quality"), CheckNot(CheckGrammeme(u"Verb"))}),
	                            CheckChild("very", CheckSemanticClass(u"FeltStrongly"))},
	                           {SetSemanteme(u"High"), DeleteVariable("very")}));
	AddAnalysisRule(russian, u"Similar to something", // «очень похож на вас»
	                GiveRole(CheckSemanticClass(u"Similar"), {}, u"Surface", u"Object"));
	AddAnalysisRule(russian, u"Looking like somebody", // «он похож на отца»
	                Production({CheckSemanticClass(u"Similar"), CheckNot(CheckSemanteme(u"High")),
	                            CheckChild("who", {CheckSlot(u"Bearer"), CheckNot(CheckSemanticClass(u"Notion"))}),
	                            HasRole(u"Object")},
	                           {SetSemanticClass(u"LookingLike"), ModifyVariable("who", SetSlot(u"Agent"))}));
}

// «Ты не знаешь, где он?», «вы не видели мои ключи?» ask whether somebody does.
static void addPoliteQuestions(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Asking politely",
	                Production({CheckSemanteme(u"Question"), CheckSemanteme(u"Negative"),
	                            IsAny({u"Knowing", u"Seeing", u"Wanting", u"Ability", u"Remembering", u"Minding"}),
	                            HasRole(u"Agent", CheckSemanticClass(u"Listener")),
	                            CheckNot(CheckChild(
									NoVariable, IsAny({u"Why", u"What", u"Who", u"When", u"Where", u"IsItReallySo"})))},
	                           Default({u"Polarity"})));
}

// What belongs to a thing may seem to stand beside the verb.
static void addThingsTogether(CLanguage& russian)
{
	// «Ваза с цветами», «хлеб с маслом»: things come together with things.
	const CCondition isThing = {CheckOr({CheckSlot(u"Object"), CheckSlot(u"Agent")}), CheckGrammeme(u"Noun"),
	                            CheckNot(CheckSemanticClass(u"Being"))};
	AddAnalysisRule(russian, u"A thing with another one",
	                Production({CheckGrammeme(u"Verb"), CheckChild("thing", isThing),
	                            CheckChild("other", {CheckSlot(u"Company"), CheckGrammeme(u"Noun"),
	                                                 CheckNot(CheckSemanticClass(u"Being"))})},
	                           ModifyVariable("thing", AttachChild("other", SetSlot(u"Company")))));
	AddSense(russian, u"Flowers, not colors", // «с цветами», but «яркими цветами»
	         {CheckSemanticClass(u"Color"), CheckSemanteme(u"Plural"), CheckNot(ShowsOnly(u"Nominative")),
	          CheckSlot(u"Company")},
	         u"Flower");
	// «Потерял ключи от машины».
	const CCondition isLocked = {CheckSlot(u"Origin"), CheckGrammeme(u"FromSomebody"), CheckGrammeme(u"Noun")};
	AddAnalysisRule(
		russian, u"What a key is for",
		FirstOf({Production({CheckSemanticClass(u"Key"), CheckChild("lock", isLocked)},
	                        ModifyVariable("lock", {SetSlot(u"Kind"), Default({u"Number"})})),
	             Production({CheckGrammeme(u"Verb"), CheckChild("key", CheckSemanticClass(u"Key")),
	                         CheckChild("lock", isLocked)},
	                        ModifyVariable("key", AttachChild("lock", {SetSlot(u"Kind"), Default({u"Number"})})))}));
}

// What is beside a verb may tell that it says something else than usually.
static void addOtherVerbs(CLanguage& russian)
{
	// «Узнал новости», «узнал адрес», but «узнал голос».
	AddSense(russian, u"Learning something new",
	         {CheckSemanticClass(u"Recognizing"),
	          HasRole(u"Object", CheckOr({IsAny({u"Text", u"Notion", u"Event", u"PostalAddress", u"Price", u"Something",
	                                             u"Everything"}),
	                                      HasRole(u"Whole")})),
	          CheckNot(HasRole(u"Object", IsAny({u"Voice", u"Being"})))},
	         u"FindingOut");
	AddAnalysisRule(
		russian, u"Whose husband it is", // «она замужем за врачом»
		GiveRole({CheckSemanticClass(u"Existence"), CheckChild(NoVariable, CheckSemanticClass(u"HavingHusband"))},
	             CheckSemanticClass(u"Being"), u"Rear", u"Object"));
	AddAnalysisRule(
		russian, u"Who has a husband", // «она замужем»
		Production({CheckSemanticClass(u"Existence"), CheckChild("wed", CheckSemanticClass(u"HavingHusband")),
	                CheckChild("she", CheckSlot(u"Agent"))},
	               {SetSemanticClass(u"Married"), DeleteVariable("wed"), ModifyVariable("she", SetSlot(u"Bearer"))}));
	AddAnalysisRule(
		russian, u"Having a dream", // «мне приснился сон»
		Production({CheckSemanticClass(u"SeeingInDreams"), CheckChild("dream", CheckSemanticClass(u"DreamAtNight"))},
	               {SetSemanticClass(u"Having"), ModifyVariable("dream", SetSemanteme(u"Indefinite"))}));
	AddSense(russian, u"What somebody can't stand", // «не выношу шум»
	         {CheckSemanticClass(u"выносить/TakingOut"), CheckSemanteme(u"Negative"), CheckSemanteme(u"Present")},
	         u"StandingNoMore");
	AddSense(russian, u"What became clear", // «выяснилось, что он дома»
	         {CheckSemanticClass(u"BecomingClear"), HasRole(u"Content")}, u"TurningOut");
	AddAnalysisRule(russian, u"Approaching something", // «подошла к окну»
	                GiveRole(CheckSemanticClass(u"Approaching"), {}, u"Aim", u"Object"));
	AddSense(russian, u"Who can drive", // «умеет водить машину»
	         CheckSemanticClass(u"DrivingSkill"), u"DrivingThere");
	AddAnalysisRule(
		russian, u"How somebody knows", // «откуда ты знаешь?»
		Production({IsAny({u"Knowing", u"FindingOut"}), CheckChild("whence", CheckSemanticClass(u"Whence"))},
	               ModifyVariable("whence", {SetSemanticClass(u"How"), SetSlot(u"Manner")})));
	AddAnalysisRule( // «не умею так готовить»
		russian, u"Being able to do it so",
		Production({CheckSemanticClass(u"Ability"), CheckChild("so", CheckSemanticClass(u"SoMuch")),
	                CheckChild("deed", CheckSlot(u"Content"))},
	               ModifyVariable("deed", AttachChild("so", SetSlot(u"Manner")))));
	AddAnalysisRule(russian, u"What somebody wants", // «чего ты хочешь?», but «чего ты молчишь?»
	                Production({IsAny({u"Wanting", u"Waiting", u"Fearing", u"Needing"}),
	                            CheckNot(CheckOr({HasRole(u"Object"), HasRole(u"Content")})),
	                            CheckChild("what", CheckSemanticClass(u"чего/Why"))},
	                           ModifyVariable("what", {SetSemanticClass(u"что/What"), SetSlot(u"Object")})));
	AddAnalysisRule(russian, u"Open", // «магазин открыт»
	                Production({CheckSemanticClass(u"Opening"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                            CheckNot(HasRole(u"Instrument")), CheckChild("thing", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"Open"), ModifyVariable("thing", SetSlot(u"Bearer"))}));
}

// Which things are meant: «дай мне соль», «не ту книгу», «рубашка белого цвета», «знает всё».
static void addWhatIsMeant(CLanguage& russian)
{
	// «Дай мне соль», but «дай мне воды».
	const CCondition isSome = {CheckSlot(u"Object"), IsAny({u"Food", u"Drink"}), ShowsOnly(u"Accusative"),
	                           CheckSemanteme(u"Singular"), CheckNot(CheckChild(NoVariable))};
	AddAnalysisRule(
		russian, u"The salt that is there",
		Production({CheckSemanteme(u"Command"), CheckSemanticClass(u"Provision"), CheckChild("some", isSome)},
	               ModifyVariable("some", SetSemanteme(u"Definite"))));
	// «Ты взял не ту книгу», «это не тот номер».
	const CCondition isOther = {CheckSlot(u"Reference"), CheckSemanticClass(u"PointingAway"),
	                            CheckNot(HasRole(u"Description"))};
	const CAction wrong = {
		SetSemanteme(u"Definite"), Default({u"Polarity"}),
		ModifyVariable("other", {SetSemanticClass(u"Incorrect"), SetSlot(u"Quality"), Default({u"Polarity"})})};
	AddAnalysisRule(russian, u"The wrong one",
	                FirstOf({Production({CheckSemanteme(u"Negative"), CheckChild("other", isOther)}, wrong),
	                         Production(CheckChild("other", {isOther, CheckSemanteme(u"Negative")}), wrong)}));
	AddAnalysisRule(
		russian, u"What colour it has", // «рубашка белого цвета»
		Production(CheckChild("color", {CheckOr({CheckSlot(u"Whole"), CheckSlot(u"Possessor")}),
	                                    CheckSemanticClass(u"Color"), CheckSemanteme(u"Singular"),
	                                    CheckChild("shade", {CheckSlot(u"Quality"), CheckSemanticClass(u"Colour")})}),
	               {AttachChild("shade", SetSlot(u"Quality")), DeleteVariable("color")}));
	AddSense(russian, u"Everything, not everyone", // «он знает всё»
	         {CheckSemanticClass(u"весь/Everyone"), ShowsOnly(u"Singular")}, u"весь/Everything");
}

// How somebody feels, and how something seems.
static void addMoods(CLanguage& russian)
{
	// «У неё хорошее настроение»: she is in it.
	AddAnalysisRule(
		russian, u"A mood that somebody has",
		Production({CheckSemanticClass(u"Having"),
	                CheckChild("mood", {CheckSlot(u"Object"), CheckSemanticClass(u"Mood"), HasRole(u"Quality")})},
	               {SetSemanticClass(u"Existence"),
	                ModifyVariable("mood", {SetSlot(u"Inside"), SetSemanteme(u"Indefinite")})}));
	// «Цветы хорошо пахнут», «плохо себя чувствует».
	for (const auto& [manner, quality] : {std::pair(u"DoneWell", u"Good"), std::pair(u"Badly", u"Bad")})
		AddAnalysisRule(russian, u"How " + std::u16string(quality) + u" something seems",
		                Production({IsAny({u"SpreadingSmell", u"FeelingSomehow"}), CheckNot(HasRole(u"Object")),
		                            CheckNot(HasRole(u"Quality")),
		                            CheckChild("how", {CheckSlot(u"Manner"), CheckSemanticClass(manner)})},
		                           ModifyVariable("how", {SetSemanticClass(quality), SetSlot(u"Quality")})));
}

// Verbs of movement may tell less of it, or more, than they do by themselves.
static void addMovements(CLanguage& russian)
{
	// «Покачал головой», «машет рукой»: it is the head that he shakes.
	AddAnalysisRule(russian, u"What part of the body moves",
	                GiveRole(IsAny({u"HandlingThings", u"BodyMovement"}), CheckSemanticClass(u"BodyPart"),
	                         u"Instrument", u"Object"));
	// «Стоит хорошая погода».
	AddSense(russian, u"What weather there is",
	         {CheckSemanticClass(u"Standing"), HasRole(u"Agent", IsAny({u"Weather", u"Silence", u"Season"}))},
	         u"Existence");
	AddSense(russian, u"Seeing somebody home", // «проводил её домой»
	         {CheckSemanticClass(u"SeeingOff"), HasRole(u"Aim")}, u"WalkingWith");
}

// «За углом», «до двери», «лежит в больнице».
static void addPlaces(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Around the corner", // «за углом»
	                GiveRole({}, {CheckGrammeme(u"Behind"), CheckSemanticClass(u"Corner")}, u"Rear", u"Along"));
	AddAnalysisRule(
		russian, u"As far as a thing", // «до двери», but «до войны», «до обеда»
		GiveRole(IsAny({u"Movement", u"Conveyance"}),
	             {CheckGrammeme(u"Before"), CheckSemanticClass(u"Thing"), CheckNot(CheckSemanticClass(u"Meal"))},
	             u"Earlier", u"Aim"));
	AddAnalysisRule(russian, u"In somebody's place", // «на твоём месте»
	                GiveRole({}, {CheckSemanticClass(u"место/Place"), HasRole(u"Possessor")}, u"Surface", u"Inside"));
	// «Сидит в тюрьме», «лежит в больнице»: however he sits or lies there.
	const CCondition isKeptThere = {CheckSlot(u"Inside"), IsAny({u"Prison", u"Hospital"})};
	AddAnalysisRule(russian, u"Being in prison or hospital",
	                Production({IsAny({u"Sitting", u"Lying"}), CheckChild(NoVariable, isKeptThere)},
	                           {SetSemanticClass(u"Existence"), Default({u"Course"})}));
}

// «Он в очках», «на нём шляпа»: he wears them.
static void addWhatIsWorn(CLanguage& russian)
{
	const CCondition isWorn = CheckSemanticClass(u"Wearable");
	const CCondition isWearer = {CheckSlot(u"Surface"),
	                             CheckOr({CheckSemanticClass(u"Human"), CheckGrammeme(u"Personal")})};
	const auto wearIt = [&](const CCondition& form, const CAction& sex) {
		return Production({CheckSemanticClass(u"Existence"), CheckChild("wearer", {isWearer, form}),
		                   CheckChild("clothes", {CheckSlot(u"Agent"), isWorn})},
		                  {SetSemanticClass(u"WearingClothes"), SetSemanteme(u"Ongoing"),
		                   ModifyVariable("clothes", {SetSlot(u"Object"), SetSemanteme(u"Indefinite")}),
		                   ModifyVariable("wearer", {SetSlot(u"Agent"), sex})});
	};
	const CCondition isThirdPerson = {CheckGrammeme(u"Personal"), CheckSemanticClass(u"Mentioned")};
	const auto ofSex = [](std::u16string_view sex) { return CAction{Default({u"Sex"}), SetSemanteme(sex)}; };
	AddAnalysisRule(russian, u"What somebody is in",
	                FirstOf({Production({CheckSemanticClass(u"Existence"), CheckNot(HasRole(u"Identity")),
	                                     HasRole(u"Agent", CheckNot(CheckSemanticClass(u"Thing"))),
	                                     CheckChild("clothes", {CheckSlot(u"Inside"), isWorn})},
	                                    {SetSemanticClass(u"WearingClothes"), SetSemanteme(u"Ongoing"),
	                                     ModifyVariable("clothes", {SetSlot(u"Object"), SetSemanteme(u"Indefinite")})}),
	                         wearIt({isThirdPerson, ShowsOnly(u"Feminine")}, ofSex(u"Female")),
	                         wearIt({isThirdPerson, ShowsOnly(u"Masculine")}, ofSex(u"Male")), wearIt({}, {})}));
}

// «Порезалась», «представился»: others do it to themselves.
static void addWhatIsDoneToOneself(CLanguage& russian)
{
	const auto doIt = [&](std::u16string_view toOneself, std::u16string_view deed) {
		AddAnalysisRule(
			russian, std::u16string(toOneself) + u" as anybody",
			Production({CheckSemanticClass(toOneself), HasRole(u"Agent")},
		               {SetSemanticClass(deed), NewChild(SetSemanticClass(u"Oneself"), SetSlot(u"Object"))}));
	};
	doIt(u"CuttingOneself", u"Cutting");
	doIt(u"HurtingOneself", u"Hurting");
	doIt(u"IntroducingOneself", u"Introducing");
}

// «Выходные», but «два выходных».
static void addDaysOff(CLanguage& russian)
{
	AddAnalysisRule(russian, u"Two days off",
	                Production({CheckSemanticClass(u"DayOff"), CheckSemanticClass(u"выходной/DayOff"),
	                            ShowsOnly(u"Plural"), CheckNot(HasRole(u"Quantity"))},
	                           {SetSemanticClass(u"Weekend"), Default({u"Number"}), SetSemanteme(u"Singular")}));
}

// «Урок музыки», «учитель истории», «водитель автобуса»: a kind of lesson, teacher or driver. And what «разве» says.
static void addOccupations(CLanguage& russian)
{
	const CCondition isSubject = IsAny({u"Science", u"Music", u"NamedLanguage"});
	AddAnalysisRule(russian, u"What is taught",
	                GiveRole(IsAny({u"StudyAttended", u"Teacher", u"Textbook"}), isSubject, u"Whole", u"Kind"));
	AddAnalysisRule(russian, u"Don't you know it?", // «разве ты не знаешь?»
	                Production({CheckSemanteme(u"Negative"), CheckChild("really", CheckSemanticClass(u"IsItReallySo"))},
	                           DeleteVariable("really")));
	AddAnalysisRule(russian, u"What is driven",
	                GiveRole(CheckSemanticClass(u"Transporter"), CheckSemanticClass(u"Vehicle"), u"Whole", u"Kind"));
}

// Where, when and by what means something is done is often a fixed expression.
static void addCircumstances(CLanguage& russian)
{
	for (const auto& [medium, how] : {std::pair(u"Television", u"On TV"), std::pair(u"Radio", u"On the radio")})
		AddAnalysisRule(russian, std::u16string(how), // «по телевизору»
		                Production({CheckGrammeme(u"Along"), CheckSemanticClass(medium)},
		                           {SetSemanticClass(how), SetSlot(u"Manner"), Default({u"Number"})}));
	AddAnalysisRule(
		russian, u"At work", // «устал на работе»
		Production({CheckGrammeme(u"On"), CheckSemanticClass(u"работа/Work"), CheckNot(CheckChild(NoVariable))},
	               {SetSemanticClass(u"At work"), SetSlot(u"Inside"), Default({u"Number"})}));
	// «По дороге он купил хлеб», but «идёт по дороге».
	AddAnalysisRule(
		russian, u"On the way",
		Production({CheckNot(CheckSemanticClass(u"Movement")),
	                CheckChild("way", {CheckSlot(u"Along"), CheckSemanticClass(u"Road"),
	                                   CheckNot(CheckChild(NoVariable, CheckNot(CheckSemanticClass(u"Relation"))))})},
	               ModifyVariable("way", {SetSemanticClass(u"On the way"), SetSlot(u"Inside"), Default({u"Number"})})));
	// «Мы давно не виделись», «я давно здесь живу», but «он давно ушёл».
	const CCondition isStillSo = CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Negative")});
	AddAnalysisRule(
		russian, u"Long since",
		Production({CheckGrammeme(u"Predicate"), isStillSo, CheckChild("time", CheckSemanticClass(u"Long ago"))},
	               ModifyVariable("time", {SetSemanticClass(u"For a long time"), SetSlot(u"Manner")})));
}

void Russian::AddMeaningOfIdioms(CLanguage& russian)
{
	AddChoiceOfSenses(russian);
	addThingsAskedAbout(russian);
	addTiredness(russian);
	addDebts(russian);
	addLikeness(russian);
	addPoliteQuestions(russian);
	addThingsTogether(russian);
	addOtherVerbs(russian);
	addWhatIsMeant(russian);
	addMoods(russian);
	addMovements(russian);
	addPlaces(russian);
	addWhatIsWorn(russian);
	addWhatIsDoneToOneself(russian);
	addDaysOff(russian);
	addOccupations(russian);
	addCircumstances(russian);
}
