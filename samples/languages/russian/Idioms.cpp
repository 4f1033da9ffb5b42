#include "languages/Transformations.h"
#include "languages/russian/Syntax.h"

// Words that mean something else together than each of them does.
void Russian::AddMeaningOfIdioms(CLanguage& russian)
{
	const CCondition isExclaimed = {CheckSurfaceSlot(u"Heading"), IsBelow(CheckNot(CheckSemanticClass(u"Question")))};
	AddAnalysisRule(russian, u"What a thing", // «какой красивый дом!»
	                Production({CheckSemanticClass(u"Choice"), CheckSlot(u"Reference"), IsBelow(isExclaimed)},
	                           SetSemanticClass(u"какой/WhatA")));
	AddAnalysisRule(russian, u"What day it is", // «какое сегодня число?»
	                Production({CheckSemanticClass(u"число/Number"), CheckSlot(u"Identity"),
	                            IsBelow(HasRole(u"Agent", CheckSemanticClass(u"What")))},
	                           SetSemanticClass(u"CalendarDate")));
	const CCondition isAskedAbout = {CheckSlot(u"Identity"), CheckGrammeme(u"Noun"),
	                                 IsBelow(HasRole(u"Agent", CheckSemanticClass(u"What")))};
	AddAnalysisRule(russian, u"What that is", // «какая между ними разница?»
	                Production(isAskedAbout, SetSemanteme(u"Definite")));
	AddAnalysisRule(russian, u"Being tired", // «я устал»
	                Production({CheckSemanticClass(u"GettingTired"), CheckSemanteme(u"Past"),
	                            CheckNot(CheckOr({HasRole(u"Object"),
	                                              HasRole(u"Content"),
	                                              HasRole(u"Time"),
	                                              HasRole(u"Manner"),
	                                              HasRole(u"OnEvent"),
	                                              HasRole(u"ToSuchExtent"),
	                                              {CheckSlot(u"Reason"), IsBelow(CheckSemanteme(u"Past"))}})),
	                            CheckChild("who", CheckSlot(u"Agent"))},
	                           {SetSemanticClass(u"Tired"), Default({u"Tense"}), SetSemanteme(u"Present"),
	                            ModifyVariable("who", SetSlot(u"Bearer"))}));
	AddAnalysisRule(russian, u"How somebody knows", // «откуда ты знаешь?»
	                Production({CheckOr({CheckSemanticClass(u"Knowing"), CheckSemanticClass(u"FindingOut")}),
	                            CheckChild("whence", CheckSemanticClass(u"Whence"))},
	                           ModifyVariable("whence", {SetSemanticClass(u"How"), SetSlot(u"Manner")})));
	AddAnalysisRule( // «не умею так готовить»
		russian, u"Being able to do it so",
		Production({CheckSemanticClass(u"Ability"), CheckChild("so", CheckSemanticClass(u"SoMuch")),
	                CheckChild("deed", CheckSlot(u"Content"))},
	               ModifyVariable("deed", AttachChild("so", SetSlot(u"Manner")))));
	AddAnalysisRule(russian, u"Open", // «магазин открыт»
	                Production({CheckSemanticClass(u"Opening"), CheckGrammeme(u"Passive"), CheckNot(HasRole(u"Agent")),
	                            CheckNot(HasRole(u"Instrument")), CheckChild("thing", CheckSlot(u"Object"))},
	                           {SetSemanticClass(u"Open"), ModifyVariable("thing", SetSlot(u"Bearer"))}));
	// «Дай мне соль», but «дай мне воды».
	const CCondition isSome = {CheckSlot(u"Object"),
	                           CheckOr({CheckSemanticClass(u"Food"), CheckSemanticClass(u"Drink")}),
	                           ShowsOnly(u"Accusative"), CheckSemanteme(u"Singular"), CheckNot(CheckChild(NoVariable))};
	AddAnalysisRule(
		russian, u"The salt that is there",
		Production({CheckSemanteme(u"Command"), CheckSemanticClass(u"Provision"), CheckChild("some", isSome)},
	               ModifyVariable("some", SetSemanteme(u"Definite"))));
	AddAnalysisRule(russian, u"At the cinema", // «в кино»
	                Production({CheckSemanticClass(u"кино/Movie"), CheckOr({CheckSlot(u"Aim"), CheckSlot(u"Inside")})},
	                           SetSemanticClass(u"Cinema")));
	// «Забыл телефон дома» tells where, not of what house the phone is.
	std::vector<CCondition> movables;
	for (const std::u16string_view kind :
	     {u"Being", u"Device", u"Wearable", u"Container", u"Text", u"Key", u"Money", u"Food", u"Tool", u"Period"})
		movables.push_back(CheckSemanticClass(kind));
	const CCondition isHome = {CheckOr({CheckSlot(u"Whole"), CheckSlot(u"Possessor")}),
	                           CheckSemanticClass(u"дом/House"), CheckSemanteme(u"Singular"),
	                           CheckNot(CheckChild(NoVariable))};
	const CCondition isThingAtHome = {CheckOr(movables), CheckChild("home", isHome)};
	const CAction atHome = {SetSlot(u"Inside"), SetSemanticClass(u"At home")};
	AddAnalysisRule(
		russian, u"At home",
		FirstOf({Production({CheckGrammeme(u"Verb"), CheckChild("thing", isThingAtHome)}, AttachChild("home", atHome)),
	             Production({CheckSurfaceSlot(u"Heading"), isThingAtHome},
	                        ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Existence"),
	                                                         {SetSlot(u"Content"), SetSemanteme(u"Present"),
	                                                          AttachChild(This, SetSlot(u"Agent")),
	                                                          AttachChild("home", atHome)}))}));
	AddAnalysisRule(russian, u"Everything, not everyone", // «он знает всё»
	                Production({CheckSemanticClass(u"весь/Everyone"), ShowsOnly(u"Singular")},
	                           SetSemanticClass(u"весь/Everything")));
	AddAnalysisRule(
		russian, u"The dishes", // «посуда»
		Production(CheckSemanticClass(u"посуда/Dishware"), {Default({u"Number"}), SetSemanteme(u"Plural")}));
	// «Мы давно не виделись», «я давно здесь живу», but «он давно ушёл».
	const CCondition isStillSo = CheckOr({CheckSemanteme(u"Present"), CheckSemanteme(u"Negative")});
	AddAnalysisRule(russian, u"Long since",
	                Production({CheckGrammeme(u"Verb"), isStillSo, CheckChild("time", CheckSemanticClass(u"Long ago"))},
	                           ModifyVariable("time", {SetSemanticClass(u"For a long time"), SetSlot(u"Manner")})));
}
