#include "languages/Groups.h"
#include "languages/Wording.h"
#include "languages/russian/Syntax.h"

// «Один из мальчиков», «одна из девочек», «многие из нас».
void Russian::AddWordingOfQuantifiers(CLanguage& russian)
{
	AddWordingOfGroups(russian);
	const CCondition isOfGroup = HasRole(u"Group");
	AddWordingRule(russian, u"Number of some of them",
	               Provided({isOfGroup, CheckGrammeme(u"Singular")},
	                        FirstOf({Production(AreSeveralOfGroup(), SetGrammeme(u"Plural")),
	                                 Production({}, SetGrammeme(u"Singular"))})));
	AddLateWordingRule(russian, u"Gender of one of them",
	                   Provided({isOfGroup, CheckGrammeme(u"Singular")},
	                            FirstOf({Production(CheckChild("group", {CheckSlot(u"Group"), CheckGrammeme(u"Noun")}),
	                                                CopyGrammarCategory("group", u"Gender")),
	                                     Production({}, SetGrammeme(u"Masculine"))})));
	// «Видел одного из мальчиков», «видел их всех».
	const CCondition isAlive =
		CheckNot(CheckChild(NoVariable, {CheckSlot(u"Group"), CheckGrammeme(u"Noun"), CheckGrammeme(u"Inanimate")}));
	const CCondition isAllOfThem = {CheckSlot(u"Totality"), IsBelow(CheckGrammeme(u"Personal"))};
	AddLateWordingRule(
		russian, u"Animacy of one of them",
		Production({CheckOr({{isOfGroup, isAlive}, isAllOfThem}), CheckGrammeme(u"Animate")}, SetGrammeme(u"Animate")));
}
