/*
 * Builds the conditions that rules put to a node, by joining smaller checks into larger ones. A
 * braced list asks for its members together, whereas CheckOr is content with one of them. HasRole
 * is the building block for questions about a child in a named slot, and the rest look at
 * meanings, grammemes or the head.
 */
#include "languages/NodeConditions.h"

#include "languages/Prepositions.h"

CCondition HasRole(std::u16string_view role, const CCondition& filler)
{
	return CheckChild(NoVariable, {CheckSlot(role), filler});
}

// The two negations cancel out in the result. What they change is that the step up to the head
// stays inside them.
CCondition IsBelow(const CCondition& head) { return CheckNot(Raise(CheckNot(head))); }

CCondition IsAny(CLanguage::TNames meanings)
{
	std::vector<CCondition> alternatives;
	for (const std::u16string_view meaning : meanings)
		alternatives.push_back(CheckSemanticClass(meaning));
	return CheckOr(alternatives);
}

CCondition ShowsOnly(std::u16string_view grammeme)
{
	return {CheckGrammeme(grammeme), CheckNot(CheckGrammemeComplement(grammeme))};
}

CCondition SpeaksOrListens() { return CheckOr({CheckSemanticClass(u"Speaker"), CheckSemanticClass(u"Listener")}); }

CCondition IsSomebody() { return CheckOr({CheckSemanticClass(u"Being"), CheckGrammeme(u"Personal")}); }

CCondition TellsPlace()
{
	std::vector<CCondition> alternatives;
	// A relation that is marked IsPlace in the table counts here at once, with no list of slots to
	// keep in step.
	for (const CRelation& relation : GetRelations()) {
		if (relation.IsPlace)
			alternatives.push_back(CheckSlot(relation.Name));
	}
	return CheckOr(alternatives);
}

CCondition IsDeniedAnyway()
{
	const CCondition denies =
		CheckOr({CheckSemanticClass(u"Nobody"), CheckSemanticClass(u"Nothing"), CheckSemanticClass(u"Never"),
	             CheckSemanticClass(u"Nowhere"), CheckSemanticClass(u"ToNowhere")});
	// "Nobody wants to sleep" doesn't deny the sleeping.
	return {CheckOr({CheckGrammeme(u"Verb"), CheckGrammeme(u"Adjective")}),
	        CheckChild(NoVariable, {denies, CheckNot(CheckController(NoVariable))})};
}

CCondition IsPlacing()
{
	return CheckOr(
		{CheckSemanticClass(u"Placing"), CheckSemanticClass(u"SittingDown"), CheckSemanticClass(u"LyingDown")});
}

CCondition IsProposed() { return {CheckSemanteme(u"Command"), HasRole(u"Agent", CheckSemanticClass(u"Speaker"))}; }

CCondition HasTense()
{
	return CheckOr({CheckSemanteme(u"Past"), CheckSemanteme(u"Present"), CheckSemanteme(u"Future")});
}
