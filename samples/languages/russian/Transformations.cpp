#include "languages/Transformations.h"

#include "languages/russian/Russian.h"

// No word tells whether a thing is definite, so that stays open.
void Russian::DescribeTransformations(CLanguage& russian)
{
	// «Книга старая», «письмо написано»: the present needs no auxiliary.
	AddTenseRule(russian,
	             FirstOf({Production({CheckGrammeme(u"Finite"), CheckGrammeme(u"Past")}, SetSemanteme(u"Past")),
	                      Production({CheckGrammeme(u"Finite"), CheckGrammeme(u"Future")}, SetSemanteme(u"Future")),
	                      Production({}, SetSemanteme(u"Present"))}));

	const CCondition isGoverned = {
		CheckNot(CheckGrammeme(u"Uncounted")),
		CheckOr({CheckGrammeme(u"CountedInNominative"), CheckGrammeme(u"CountedInAccusative")})};
	const CCondition isCountedLikeOne =
		CheckChild(NoVariable, {CheckSlot(u"Quantity"), CheckGrammeme(u"LikeOne")}); // «21 книга»
	// «Кошки» in a list could be a genitive, but hardly is.
	AddNumberRule(russian, CheckOr({isGoverned,
	                                isCountedLikeOne,
	                                {CheckSlot(u"Example"), CheckGrammeme(u"Nominative"), CheckGrammeme(u"Plural")}}));
	AddSexRule(russian);
	AddIntentionRule(russian);
	AddDegreeRule(russian);
	AddNegationRule(russian);

	// Who speaks «на собрании» is in it, not on top of it.
	AddAnalysisRule(russian, u"At an event",
	                GiveRole({}, {CheckGrammeme(u"On"), CheckSemanticClass(u"Event")}, u"Surface", u"Inside"));
	// What is taken «у учителя» comes from him.
	AddAnalysisRule(russian, u"From its owner",
	                GiveRole(CheckOr({CheckSemanticClass(u"Taking"), CheckSemanticClass(u"Buying")}),
	                         {CheckGrammeme(u"At"), CheckSemanticClass(u"Being")}, u"Nearness", u"Origin"));
}
