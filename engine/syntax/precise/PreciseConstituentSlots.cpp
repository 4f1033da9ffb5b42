/*
 * Decides which surface slots of a model may still be added to a constituent, and whether a given
 * filler fits one. The slot queries gather instances from the model; those for compatible variants
 * then drop what clashes with the slots already filled, first by the slots themselves and then by
 * the semantic slots they admit. The filler checks start from the semantic slots that an instance
 * admits for this constituent and ask whether the filler's classes suit one of them. The
 * constituent itself stays unchanged; what gets narrowed is the class set handed in by the caller.
 */
#include "syntax/precise/FillerClasses.h"
#include "syntax/precise/PreciseConstituent.h"

namespace {

using CAdmittedSemanticSlots = CArray<const CSemanticSlot*>;

// Removes the instances that can't stand beside a filled slot of the parent, by themselves or by what they express.
void keepInstancesBesideFilledSlots(const CPreciseConstituent& parent, CPreciseConstituent::CInstanceList& instances)
{
	if (instances.empty())
		return;
	CPreciseConstituent::CInstanceList filled;
	parent.GetDistinctSurfaceSlots(filled);
	std::erase_if(instances, [&](const CSurfaceSlotInstance* instance) {
		return std::ranges::any_of(filled, [&](const auto* other) { return !other->CanCoexistWith(*instance); });
	});

	if (instances.empty())
		return;
	// The semantic test is made with the classes and grammar value of the whole model, while
	// getAdmittedSemanticSlots uses those of the constituent.
	const CPreciseModel& model = *parent.PreciseModel;
	CAdmittedSemanticSlots admitted;
	CArray<CAdmittedSemanticSlots> taken;
	for (const CSurfaceSlotInstance* const other : filled) {
		model.GetFillerRestrictions(*other, model.LexicalClasses, model.GrammarValue, admitted);
		// A filled slot that admits no semantic slots sets no condition on its neighbours, so it
		// stays out of the comparison.
		if (!admitted.empty())
			taken.push_back(admitted);
	}
	if (taken.empty())
		return;
	std::erase_if(instances, [&](const CSurfaceSlotInstance* instance) {
		model.GetFillerRestrictions(*instance, model.LexicalClasses, model.GrammarValue, admitted);
		return std::ranges::any_of(taken, [&](const CAdmittedSemanticSlots& ofFilled) {
			return !AreSemanticSlotListsCompatible(ofFilled, admitted);
		});
	});
}

CAdmittedSemanticSlots getAdmittedSemanticSlots(const CPreciseConstituent& parent, const CSurfaceSlotInstance& instance)
{
	CAdmittedSemanticSlots semanticSlots;
	parent.PreciseModel->GetFillerRestrictions(instance, parent.LexicalClasses, parent.GrammarValue, semanticSlots);
	return semanticSlots;
}

bool isTakenBySomeSemanticSlot(std::span<const CSemanticSlot* const> semanticSlots, const CSemanticClass& filler,
                               TWeakFillers weakFillers)
{
	return std::ranges::any_of(semanticSlots, [&](const CSemanticSlot* slot) {
		// A weak filler passes the restriction without being accepted outright; it counts only
		// when the caller allows it.
		return slot->AcceptsFiller(filler) || (weakFillers == TWeakFillers::Accepted && slot->CheckRestriction(filler));
	});
}

template <class T, class TKey>
void collectDistinctOfSlots(std::span<const CPreciseChildSlot> slots, TKey keyOf, CArray<T>& found)
{
	found.clear();
	for (const CPreciseChildSlot& slot : slots) {
		// The key may be a data member or a method: std::invoke handles both, which lets the two
		// callers below share this loop.
		const T key = std::invoke(keyOf, slot);
		AddOnce(found, key);
	}
}

} // namespace

void CPreciseConstituent::GetCompatibleSlotVariantsOf(std::uint16_t surfaceSlot, CInstanceList& instances) const
{
	PreciseModel->GetSlotVariantsOf(surfaceSlot, instances);
	keepInstancesBesideFilledSlots(*this, instances);
}

void CPreciseConstituent::GetCompatibleSlotVariants(std::span<const std::uint16_t> surfaceSlots,
                                                    CInstanceList& instances) const
{
	instances.clear();
	CInstanceList ofSlot;
	for (const std::uint16_t surfaceSlot : surfaceSlots) {
		if (surfaceSlot == UndefinedSurfaceSlot) // a path may end with a mere condition
			continue;
		PreciseModel->GetSlotVariantsOf(surfaceSlot, ofSlot);
		instances.insert(instances.end(), ofSlot.begin(), ofSlot.end());
	}
	// Filtering once, after all slots are gathered, reads the filled slots a single time. A slot
	// number given twice brings its instances twice.
	keepInstancesBesideFilledSlots(*this, instances);
}

void CPreciseConstituent::GetUnfilledSlotInstances(CInstanceList& instances) const
{
	PreciseModel->GetSlotInstancesOfKinds(AllSurfaceSlotTypes, instances);
	std::erase_if(instances, [&](const CSurfaceSlotInstance* instance) {
		// Slot numbers are compared, not instances, so one filled variant rules out the other
		// variants of its slot as well. Conflicts with other filled slots are not looked at here.
		return std::ranges::find(Children, instance->GetSlotNumber(), &CPreciseChildSlot::GetSlotNumber) !=
		       Children.end();
	});
}

void CPreciseConstituent::GetDistinctSurfaceSlots(CInstanceList& instances) const
{
	collectDistinctOfSlots(Children, &CPreciseChildSlot::SurfaceSlot, instances);
}

void CPreciseConstituent::GetDistinctSlotNumbers(CArray<std::uint16_t>& surfaceSlots) const
{
	collectDistinctOfSlots(Children, &CPreciseChildSlot::GetSlotNumber, surfaceSlots);
}

bool CPreciseConstituent::CanAcceptFiller(const CSurfaceSlotInstance& instance, const CGrammarValueSet& value,
                                          const CGenericModel& model, const CDynamicBitSet& classes) const
{
	return instance.CheckFillerGrammarValue(value, GrammarValue) &&
	       CheckSlotFillerClasses(instance, TFillerClasses::Own, model, classes);
}

bool CPreciseConstituent::CheckSlotFillerClasses(const CSurfaceSlotInstance& instance, TFillerClasses whose,
                                                 const CGenericModel& model, const CDynamicBitSet& classes) const
{
	const CSurfaceSlot& slot = instance.GetSlot();
	if (slot.GetType() != TSurfaceSlotType::Lexical) {
		const std::int32_t required = instance.GetRequiredClass();
		// Without a required class any filler will do. With one, the answer can be positive only
		// for the filler's own classes, as those alone are looked up.
		return required == UndefinedClass ||
		       (whose == TFillerClasses::Own && model.SelectedClassesHaveId(classes, required));
	}
	// A reduplication slot repeats its parent, hence the demand for a shared lexical class before
	// the semantic slots are consulted.
	if (whose == TFillerClasses::Own && slot.IsReduplication() && !SharesLexicalClassWith(model, classes))
		return false;
	const CAdmittedSemanticSlots semanticSlots = getAdmittedSemanticSlots(*this, instance);
	// One suitable class is enough, and the set is left whole. An empty set, or an instance that
	// admits no semantic slots, gives false.
	return std::ranges::any_of(classes, [&](int index) {
		return isTakenBySomeSemanticSlot(semanticSlots, model.GetClass(index), TWeakFillers::Accepted);
	});
}

bool CPreciseConstituent::CheckSlotFillerRestrictions(const CSurfaceSlotInstance& instance, const CPreciseModel& filler,
                                                      CDynamicBitSet& classes) const
{
	if (instance.GetSlot().GetType() != TSurfaceSlotType::Lexical)
		return true;
	// Unlike CheckSlotFillerClasses, this narrows the caller's set: the classes that no admitted
	// semantic slot takes are gone afterwards, even if the answer is false.
	return KeepClassesForRoles(getAdmittedSemanticSlots(*this, instance), *filler.GenericModel, classes);
}

bool KeepClassesForRoles(std::span<const CSemanticSlot* const> roles, const CGenericModel& filler,
                         CDynamicBitSet& classes)
{
	// Weak fillers are refused when the filler's family has no slot entry values.
	const TWeakFillers weakFillers =
		filler.Family->SlotEntryValues.empty() ? TWeakFillers::Refused : TWeakFillers::Accepted;
	for (const int index : classes) {
		if (!isTakenBySomeSemanticSlot(roles, filler.GetClass(index), weakFillers))
			classes.Remove(index);
	}
	// If the set was 2, 5 and 9 and only class 5 suits some role, 5 remains and the answer is
	// true. False means that the set is now empty.
	return !classes.IsEmpty();
}
