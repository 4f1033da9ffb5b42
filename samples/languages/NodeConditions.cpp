#include "languages/NodeConditions.h"

CCondition HasRole(std::u16string_view role, const CCondition& filler)
{
	return CheckChild(NoVariable, {CheckSlot(role), filler});
}

CCondition IsBelow(const CCondition& head) { return CheckNot(Raise(CheckNot(head))); }

CCondition ShowsOnly(std::u16string_view grammeme)
{
	return {CheckGrammeme(grammeme), CheckNot(CheckGrammemeComplement(grammeme))};
}

CCondition SpeaksOrListens() { return CheckOr({CheckSemanticClass(u"Speaker"), CheckSemanticClass(u"Listener")}); }

CCondition TellsPlace() { return CheckOr({CheckSlot(u"Inside"), CheckSlot(u"Surface"), CheckSlot(u"Nearness")}); }

CCondition IsDeniedAnyway()
{
	const CCondition denies =
		CheckOr({CheckSemanticClass(u"Nobody"), CheckSemanticClass(u"Nothing"), CheckSemanticClass(u"Never")});
	return {CheckGrammeme(u"Verb"), CheckChild(NoVariable, denies)};
}
