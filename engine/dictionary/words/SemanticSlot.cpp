/*
 * Decides which classes may fill a semantic slot and which two slots may be used together. The
 * acceptance tests first ask the record shared by all slots of one number whether it excludes the
 * filler, and then look for one filling of the slot that takes it. They differ in the test that
 * they run on a filling and in whether they report a listed one. The tests on pairs compare slot
 * numbers and then the classes to which the slots belong.
 */
#include "dictionary/words/SemanticSlot.h"

#include "dictionary/words/SemanticClass.h"

bool CSemanticSlotInfo::Excludes(const CSemanticClass& filler) const
{
	return filler.IsInClassList(GetExcludedClasses()) ||
	       HaveCommonNumber(filler.GetSemantemes(), GetExcludedSemantemes());
}

bool CSemanticSlot::CanCoexistWith(const CSemanticSlot& other) const
{
	const CSemanticSlotInfo& info = GetInfo();
	// Two different records of one number never coexist. Sameness is judged by address, so both
	// arguments must be the dictionary's own records, not copies.
	if (number == other.number)
		return this == &other && info.AllowsMultipleFilling();
	const CSemanticSlotClassInfo* const slotClass = info.GetClass();
	// The null test has to come first: two slots without a class both have the index NoClass,
	// would pass for members of one class and lead to a null dereference.
	return slotClass == nullptr || info.GetClassIndex() != other.GetInfo().GetClassIndex() ||
	       slotClass->AllowsSeveralSlots();
}

bool CSemanticSlot::IsCompatibleWith(const CSemanticSlot& other) const
{
	if (isTransit != other.isTransit)
		return false;
	const CSemanticSlotInfo& info = GetInfo();
	const int otherClass = other.GetInfo().GetClassIndex();
	if (number == other.number || info.GetClassIndex() == otherClass)
		return true;
	const CSemanticSlotClassInfo* const slotClass = info.GetClass();
	// Only this slot's class is asked for its exclusions, so swapping the two slots may change the
	// answer unless the dictionary records the exclusion on both sides.
	return slotClass == nullptr || !slotClass->GetExcludedClasses().Contains(otherClass);
}

template <class TFillings, class TAccepts>
static bool isAccepted(const TFillings& fillings, TAccepts accepts)
{
	return std::ranges::any_of(fillings, [&](const CSemanticSlotFilling* filling) { return accepts(*filling); });
}

bool CSemanticSlot::AcceptsFiller(const CSemanticClass& filler) const
{
	// An exclusion outweighs everything, even for a pronoun. A pronoun that isn't excluded passes
	// without a look at the fillings, so it fits a slot that has none.
	return !GetInfo().Excludes(filler) &&
	       (filler.IsPronoun() || isAccepted(GetFillings(), [&](const CSemanticSlotFilling& filling) {
				return filling.AcceptsClass(filler);
			}));
}

bool CSemanticSlot::AcceptsAnyFiller(std::span<const CSemanticClass* const> fillers) const
{
	return std::ranges::any_of(fillers, [this](const CSemanticClass* filler) { return AcceptsFiller(*filler); });
}

template <class TAccepts>
bool CSemanticSlot::accepts(const CSemanticClass& filler, bool& isListed, TAccepts acceptsFiller) const
{
	// Set before the first return, so that the caller gets a defined flag for an excluded filler
	// too.
	isListed = false;
	if (GetInfo().Excludes(filler))
		return false;
	// The listed fillings are asked before the pronoun shortcut, because the flag must be right
	// for pronouns as well.
	isListed = isAccepted(GetListedFillings(), acceptsFiller);
	// The full list is searched only if it admits more than is listed. With 2 classes listed and 5
	// admitted a filler may still pass here with isListed false; with 5 and 5 the search is
	// skipped.
	return isListed || filler.IsPronoun() ||
	       (listedClassCount < admittedClassCount && isAccepted(GetFillings(), acceptsFiller));
}

bool CSemanticSlot::AcceptsFillerWithFlag(const CSemanticClass& filler, bool& isListed) const
{
	return accepts(filler, isListed, [&](const CSemanticSlotFilling& filling) { return filling.AcceptsClass(filler); });
}

bool CSemanticSlot::AcceptsFillerWithSemantics(const CSemanticClass& filler, const CSemanticValue& meaning,
                                               bool& isListed) const
{
	return accepts(filler, isListed, [&](const CSemanticSlotFilling& filling) {
		return filling.AcceptsClassWithSemantics(filler, meaning);
	});
}

bool CSemanticSlot::IsExcludedFiller(const CSemanticClass& filler) const
{
	// Only semantemes are compared, not classes. One filling that leaves the filler possible is
	// enough, and a slot without fillings excludes every class.
	return GetInfo().Excludes(filler) || !isAccepted(GetFillings(), [&](const CSemanticSlotFilling& filling) {
			   return filling.AllowsSemantemesOf(filler);
		   });
}

bool CSemanticSlot::CheckRestriction(const CSemanticClass& filler) const
{
	return GetInfo().IsRestrictedByLexicalCore() && filler.GetLexicalCoreSlot() != nullptr &&
	       !IsExcludedFiller(filler) && isAccepted(GetFillings(), [&](const CSemanticSlotFilling& filling) {
			   return filling.MatchesCoreSlot(filler);
		   });
}
