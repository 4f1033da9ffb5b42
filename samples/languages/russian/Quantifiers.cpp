#include "languages/Groups.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Пять тысяч», «две тысячи», «21 миллион».
static void addThousands(CLanguage& russian)
{
	const CCondition isOne = CheckOr({CheckSemanticClass(u"One"), CheckGrammeme(u"LikeOne")});
	const CCondition areFew = CheckOr({CheckSemanticClass(u"Two"), CheckSemanticClass(u"Three"),
	                                   CheckSemanticClass(u"Four"), CheckGrammeme(u"LikeTwo")});
	for (const auto& [meaning, one, few, many] : std::initializer_list<std::array<std::u16string_view, 4>>{
			 {u"Thousands", u"тысяча/Thousands", u"тысячи/Thousands", u"тысяч/Thousands"},
			 {u"Millions", u"миллион/Millions", u"миллиона/Millions", u"миллионов/Millions"},
			 {u"Billions", u"миллиард/Billions", u"миллиарда/Billions", u"миллиардов/Billions"}})
		AddWordingRule(russian, u"Form of " + std::u16string(meaning),
		               Provided(CheckSemanticClass(meaning),
		                        FirstOf({Production(HasRole(u"Multiplier", isOne), SetSemanticClass(one)),
		                                 Production(HasRole(u"Multiplier", areFew), SetSemanticClass(few)),
		                                 Production({}, SetSemanticClass(many))})));
}

// «Скажи что-нибудь», «кто-нибудь звонил?», but «кто-то звонил».
static void addAnybody(CLanguage& russian)
{
	const std::u16string_view leavesOpen = u"LeavesOpenWhom";
	const CCondition wants = {CheckOr({CheckSemanticClass(u"Wanting"), CheckSemanticClass(u"Needing")}),
	                          CheckNot(CheckSemanteme(u"Past"))};
	AddWordingRule(
		russian, u"What leaves it open whom or what",
		Production(CheckOr({{CheckSemanteme(u"Question"), IsBelow(CheckNot(CheckSemanticClass(u"Perception")))},
	                        CheckSemanteme(u"Command"),
	                        CheckSemanteme(u"Future"),
	                        CheckSlot(u"Condition"),
	                        wants,
	                        {IsInfinitive(), IsBelow(CheckProperty(leavesOpen))}}),
	               AddProperty(leavesOpen)));
	const CCondition isOpen = {CheckNot(HasRole(u"Group")), IsBelow(CheckProperty(leavesOpen))};
	// «Хочу кое-что тебе сказать»: who wants to tell it knows it.
	const std::u16string_view tellsIt = u"TellsWhatIsKnown";
	AddWordingRule(russian, u"What somebody is to be told",
	               Production({CheckOr({CheckSemanticClass(u"Saying"), CheckSemanticClass(u"Showing"),
	                                    CheckSemanticClass(u"Inquiring")}),
	                           IsInfinitive()},
	                          AddProperty(tellsIt)));
	AddWordingRule(russian, u"Anybody",
	               Production({CheckSemanticClass(u"Someone"), isOpen}, SetSemanticClass(u"кто-нибудь/Someone")));
	AddWordingRule(
		russian, u"Anything",
		Provided({CheckSemanticClass(u"Something"), isOpen},
	             FirstOf({Production(IsBelow(CheckProperty(tellsIt)), SetSemanticClass(u"кое-что/Something")),
	                      Production({}, SetSemanticClass(u"что-нибудь/Something"))})));
}

// «Один из мальчиков», «одна из девочек», «многие из нас».
void Russian::AddWordingOfQuantifiers(CLanguage& russian)
{
	AddWordingOfGroups(russian);
	addThousands(russian);
	addAnybody(russian);
	std::vector<CCondition> unnumbered;
	for (const std::u16string_view quantity :
	     {u"One", u"Two", u"Three", u"Four", u"Both", u"AnyNumber", u"Many", u"NotMany", u"HowMany", u"SoMany",
	      u"TooMany", u"TooFew", u"VeryMany", u"MoreOfIt", u"FewerOfThem", u"MostOfThem", u"EnoughOfIt"})
		unnumbered.push_back(CheckSemanticClass(quantity));
	const CCondition isInNominative = {
		CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Object")}),
		IsBelow(CheckNot(CheckOr({CheckSemanticClass(u"Liking"), CheckSemanticClass(u"Needing")})))};
	AddWordingRule(russian, u"Counted people",
	               Production({CheckSemanticClass(u"Somebody"), isInNominative,
	                           HasRole(u"Quantity", CheckNot(CheckOr(unnumbered)))},
	                          SetSemanticClass(u"человек/CountedPerson")));
	const CCondition isOfGroup = HasRole(u"Group");
	// «Он сделал это»: what was not named before.
	AddWordingRule(
		russian, u"It",
		Production({CheckSemanticClass(u"Mentioned"), CheckSemanteme(u"Neither"), CheckNot(CheckController(NoVariable)),
	                CheckOr({CheckSlot(u"Object"), CheckSlot(u"Agent"), CheckSlot(u"Bearer"), CheckSlot(u"Topic")}),
	                IsBelow(CheckNot(CheckSemanteme(u"Undergone")))},
	               {SetSemanticClass(u"этот/Shown"), Default({u"Sex"})}));
	AddWordingRule(russian, u"Number of some of them",
	               Provided({isOfGroup, CheckGrammeme(u"Singular")},
	                        FirstOf({Production(AreSeveralOfGroup(), SetGrammeme(u"Plural")),
	                                 Production({}, SetGrammeme(u"Singular"))})));
	AddLateWordingRule(russian, u"Gender of one of them",
	                   Provided({isOfGroup, CheckGrammeme(u"Singular")},
	                            FirstOf({Production(CheckChild("group", {CheckSlot(u"Group"), CheckGrammeme(u"Noun")}),
	                                                CopyGrammarCategory("group", u"Gender")),
	                                     Production({}, SetGrammeme(u"Masculine"))})));
	AddLateWordingRule(
		russian, u"Gender of both of them",
		Production({CheckSlot(u"Totality"), IsBelow(CheckGrammeme(u"Personal")), CheckGrammeme(u"Masculine")},
	               SetGrammeme(u"Masculine")));
	// «Видел одного из мальчиков», «видел их всех».
	const CCondition isAlive =
		CheckNot(CheckChild(NoVariable, {CheckSlot(u"Group"), CheckGrammeme(u"Noun"), CheckGrammeme(u"Inanimate")}));
	const CCondition isAllOfThem = {CheckSlot(u"Totality"), IsBelow(CheckGrammeme(u"Personal"))};
	AddLateWordingRule(
		russian, u"Animacy of one of them",
		Production({CheckOr({{isOfGroup, isAlive}, isAllOfThem}), CheckGrammeme(u"Animate")}, SetGrammeme(u"Animate")));
}
