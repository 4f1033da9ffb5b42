#include "languages/Wording.h"
#include "languages/english/Syntax.h"

// «Папа в гараже, ремонтирует машину»: where others only put a comma between two clauses with one subject, English says
// who it is again, or joins them with "and".
void English::AddWordingOfClausesInRow(CLanguage& english)
{
	const std::int32_t listing = english.ConjunctionRules.AddType(u"Listing"),
					   addition = english.ConjunctionRules.AddType(u"Addition");
	const CCondition isSubject = CheckOr({CheckSlot(u"Agent"), CheckSlot(u"Bearer")});
	const CCondition isBeforeIt = CheckConjunct(NoVariable, CheckNot(CheckConjunct(NoVariable)), listing);
	const CCondition isLast = {HasTense(), CheckNot(CheckSemanteme(u"Question")), CheckNot(CheckConjunct(NoVariable)),
	                           CheckConjunctionHead("before", {}, listing)};
	// «Она вошла, села за стол»: alike, these are one story.
	const CCondition isDeed = {CheckSemanticClass(u"Process"), CheckNot(CheckSemanticClass(u"Existence")),
	                           CheckNot(CheckSemanteme(u"Negative")), CheckNot(IsDeniedAnyway()),
	                           CheckNot(CheckSemanteme(u"Ongoing"))};
	const CCondition isSharedSubject = {isSubject, CheckCommonChildController(NoVariable)};
	std::vector<CRule> rules;
	for (const std::u16string_view tense : {u"Past", u"Present", u"Future"}) {
		const CCondition happensThen = {isDeed, CheckSemanteme(tense)};
		rules.push_back(Production({CheckChild("before", {happensThen, isBeforeIt}),
		                            CheckChild("next", {happensThen, isLast, CheckChild(NoVariable, isSharedSubject)})},
		                           ModifyVariable("next", AddConjunctionHead("before", addition))));
	}
	const CCondition isSameSubject = {isSubject, CheckCommonChildController("who")};
	rules.push_back(Production({CheckChild("before", {isBeforeIt, CheckChild("who", isSubject)}),
	                            CheckChild("next", {isLast, CheckChild("again", isSameSubject)})},
	                           {DeleteCommonChildLink("who", "again"), ModifyVariable("again", AddController("who"))}));
	AddWordingRule(english, u"Who does something else", FirstOf(rules));
}
