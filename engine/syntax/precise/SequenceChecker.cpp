/*
 * Judges a sequence of children by the slots they fill. Model selection separates the slots that
 * the children fill from those filled from elsewhere, and restricts a copy of the model by the two
 * sets. Order rating lists the slots in text order with the core among them, has a COrderChecker
 * rate the list, and takes off what the children's own bounds already cover. Both remember answers
 * under keys that hold the model's address, so a model must stay alive and unchanged while the
 * checker is in use. The check of slot combinations remembers nothing.
 */
#include "syntax/precise/SequenceChecker.h"

#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/word_order/OrderChecker.h"

namespace {

using CSequenceOfChildren = CSequenceChecker::CFragments;

// The two may be conjuncts, which count as one child.
bool continuesSlotOf(const CConstituentFragment* previous, const CConstituentFragment& child)
{
	return previous != nullptr && previous->Link == child.Link && previous->IsLeftOfCore() == child.IsLeftOfCore();
}

// Adds the slots whose fillers a conjunct on that side may share with the parent. They stand beyond its own children.
template <TCoreSide Side>
void addSlotsSharedFrom(const CGenericConstituent& parent, const CPreciseModel& model, CSequenceOfChildren children,
                        CDynamicBitSet& slots)
{
	CDynamicBitSet shared = OnSide<Side>(parent.SecondLeftFilledSlots, parent.SecondRightFilledSlots);
	if (shared.IsEmpty() || !(Side == TCoreSide::Left ? model.HasFirstOrderGrammeme() : model.HasSecondOrderGrammeme()))
		return;
	for (const CConstituentFragment* const child : children) {
		const CSurfaceSlot& slot = child->GetSlot();
		const bool keepsToEdge = Side == TCoreSide::Left ? slot.KeepsToLeftEdge() : slot.KeepsToRightEdge();
		if (child->IsLeftOfCore() != (Side == TCoreSide::Left) || keepsToEdge || slot.IsOfInternalClass())
			continue;
		const CArray<COrderRankRecord>* const allRanks = GetCachedOrderRanks(*model.GenericModel, model.GrammarValue);
		const COrderRankRecord& ranks = allRanks != nullptr ? (*allRanks)[child->Link->Index] : *child->Link;
		// A shared slot has to be allowed beyond each child that counts on this side. From {1, 4,
		// 6}, children that allow {1, 4} and {4, 9} leave {4}; if no child counts, the whole set
		// goes through.
		shared.Intersect(OnSide<Side>(ranks.PrecedingSlots, ranks.FollowingSlots));
	}
	slots.Unite(shared);
}

CDynamicBitSet getSlotsFilledFromElsewhere(const CGenericConstituent& parent, const CPreciseModel& model,
                                           CSequenceOfChildren children)
{
	CDynamicBitSet slots;
	parent.CollectExternallyFilledSlots(model.GrammarValue, slots);
	parent.CollectEllipsisSlots(model.GrammarValue, slots);
	addSlotsSharedFrom<TCoreSide::Left>(parent, model, children, slots);
	addSlotsSharedFrom<TCoreSide::Right>(parent, model, children, slots);
	return slots;
}

CShortArray<std::uint16_t, 8> listOrderedSlotsWithCore(CSequenceOfChildren children)
{
	CShortArray<std::uint16_t, 8> slots;
	int leftCount = 0;
	const CConstituentFragment* previous = nullptr;
	for (const CConstituentFragment* const child : children) {
		// The exchange comes last, so a skipped child doesn't become the previous one and can't
		// part the two conjuncts around it.
		if (child->GetSlot().IsOfInternalClass() || child->Link->SlotInstance->IsEmergencySlot() ||
		    continuesSlotOf(std::exchange(previous, child), *child))
			continue;
		slots.push_back(child->Link->GetSlotNumber());
		leftCount += child->IsLeftOfCore();
	}
	// Relies on left children preceding right ones. Two conjuncts in slot 7 on the left and a
	// child in slot 3 on the right give 7, core, 3.
	slots.insert(slots.begin() + leftCount, COrderChecker::CoreMarker);
	return slots;
}

CQuality rateSequenceOfSlots(const CGenericConstituent& parent, const CPreciseModel& model,
                             std::span<const std::uint16_t> slots)
{
	COrderChecker checker(model, &parent);
	if (!checker.HasOrderRules())
		return {};
	return checker.SetChildSlots(slots) ? checker.CalculateSequenceQuality(COrderChecker::TSequence::AllChildren)
	                                    : FailureQuality;
}

template <class TNumbers>
std::size_t mixNumbersIntoHash(std::size_t hash, const TNumbers& numbers)
{
	for (const int number : numbers)
		hash = 33 * hash + number;
	return hash;
}

} // namespace

std::size_t CSequenceChecker::CKeyHash::operator()(const CSlotsKey& key) const
{
	// The extra factor marks where the first set ends. With 0 for the address, filled {1, 2} and
	// free {} give 1155, but filled {1} and free {2} give 1091; without the factor the two would
	// collide.
	return mixNumbersIntoHash(33 * mixNumbersIntoHash(reinterpret_cast<std::size_t>(key.Model), key.Filled), key.Free);
}

std::size_t CSequenceChecker::CKeyHash::operator()(const COrderKey& key) const
{
	return mixNumbersIntoHash(33 * reinterpret_cast<std::size_t>(key.Model) + key.Parent->Id, key.Slots);
}

const CPreciseModel* CSequenceChecker::SelectParentModel(const CGenericConstituent& parent, const CPreciseModel& model,
                                                         CFragments children)
{
	if (model.GenericModel->ChildSlots.empty()) {
		Verify(children.empty(), "a model without slots is given children");
		return &model;
	}

	CSlotsKey key = {&model, {}, getSlotsFilledFromElsewhere(parent, model, children)};
	for (const CConstituentFragment* const child : children)
		key.Filled.Add(child->Link->Index);
	// A slot that a child fills and that could also be filled from elsewhere counts as filled.
	key.Free.Subtract(key.Filled);
	if (const auto known = parentModels.find(key); known != parentModels.end())
		return known->second;

	auto restricted = std::make_unique<CPreciseModel>(model);
	if (!restricted->RestrictBySlots(key.Filled, key.Free))
		restricted.reset();
	// A null is stored too, so a failed restriction isn't tried again. The pointer is released
	// after the insertion, so that the copy is freed if the insertion throws.
	parentModels.emplace(std::move(key), restricted.get());
	return restricted.release();
}

CQuality CSequenceChecker::CalculateOrderQuality(const CGenericConstituent& parent, const CPreciseModel& model,
                                                 CFragments children)
{
	const COrderKey key = {&parent, &model, listOrderedSlotsWithCore(children)};
	if (key.Slots.size() == 1)
		return {};
	auto known = orderQualityCache.find(key);
	if (known == orderQualityCache.end())
		known = orderQualityCache.emplace(key, rateSequenceOfSlots(parent, model, key.Slots)).first;
	if (known->second.IsFailed())
		return known->second;

	// The worst that a single child says about the order is a part of the sequence's quality already.
	CQuality expected;
	for (const CConstituentFragment* const child : children)
		expected = std::min(expected, child->Quality.Bound);
	// If the sequence costs -5 and the worst child bound is -3, -2 remains; if the sequence costs
	// -2, nothing does.
	return std::min(known->second, expected) - expected;
}

// A run of conjuncts gives one instance. Unlike in the list for the order, internal and emergency
// slots stay in.
bool CheckSlotCombination(const CPreciseModel& model, CSequenceChecker::CFragments children)
{
	CShortArray<const CSurfaceSlotInstance*, 8> instances;
	const CConstituentFragment* previous = nullptr;
	for (const CConstituentFragment* const child : children) {
		if (!continuesSlotOf(std::exchange(previous, child), *child))
			instances.push_back(child->Link->SlotInstance);
	}
	return model.CanFillSlotsTogether(model.LexicalClasses, instances);
}
