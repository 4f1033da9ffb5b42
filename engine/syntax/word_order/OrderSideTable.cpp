/*
 * Finds out, for one side of the core and one model, which order indexes an order item can hold
 * and which may stand farther out than a given one. Adding items descends through elements,
 * variables and nested elements to surface slots; the sets of indexes come back up united, while
 * chains and free groups enter their pairs in outerSets on the way. Results for items and
 * variables are stored, so that shared ones are evaluated once. The questions come after the
 * adding and only read these sets; the quality calculation descends again, for a single index and
 * the child value of its context.
 */
#include "syntax/word_order/OrderSideTable.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"

namespace {

bool IsMemberRestrictionSatisfiable(const COrderElementMember& member, const COrderSideTable::CContext& context)
{
	const CGrammarValueExpression* const restriction = member.GetRestriction();
	if (restriction == nullptr)
		return true;
	// A slot member names its slot, so the test can use what fillers of that slot may have. A
	// variable or a nested element may hold several slots and has to do with the child value of
	// the context.
	if (member.GetKind() == COrderElementMember::TKind::Slot)
		return CGrammarValueExpression::IsSatisfied(restriction,
		                                            context.Model.GetFillerGrammarValue(member.GetSlotNumber()));
	return CGrammarValueExpression::IsSatisfied(restriction, context.ChildValue);
}

const COrderElement& elementOfVariable(const COrderElementMember& member)
{
	return CLinearOrderVariable::Get(&member, member.GetVariableNumber()).GetElement();
}

} // namespace

COrderSlotIndex::COrderSlotIndex(std::span<const CGenericChildSlot> children)
{
	for (const CGenericChildSlot& child : children) {
		// An order index is a place in slots, given at the first child slot of a surface slot.
		// Further child slots with the same number are found and add nothing.
		if (Find(child.GetSlotNumber()) == NoIndex && TakesPartInOrder(child)) {
			slots.push_back(child.GetSlotNumber());
			members.Add(child.GetSlotNumber());
			variables.Unite(child.GetSlot().GetLinearOrderVariables().Words());
		}
	}
}

// What items can hold.

COrderSideTable::CItemNumbers COrderSideTable::AddItems(const CSideExpression& expression, const CContext& context)
{
	CItemNumbers numbers;
	VisitTowardsCore(expression, side, [&](const COrderItem& item) {
		if (const int number = findOrAddItem(item, context); number != HoldsNothing)
			numbers.push_back(static_cast<std::uint16_t>(number));
	});
	return numbers;
}

bool COrderSideTable::AddObligatoryItems(const CSideExpression& expression, const CContext& context)
{
	// Stops at the first obligatory item that can hold nothing, so those after it may remain
	// without an entry.
	return std::ranges::all_of(expression, [&](const COrderItem* item) {
		return !item->IsObligatory() || findOrAddItem(*item, context) != HoldsNothing;
	});
}

int COrderSideTable::findOrAddItem(const COrderItem& item, const CContext& context)
{
	if (!context.Slots.HasSlotOf(item.GetGateSlots())) // as for most items
		return HoldsNothing;
	// The evaluation below adds to the variable sets but not to this map, so place stays valid.
	// The first context decides: a later call for the same item gets the stored number, even with
	// another child value.
	const auto [place, isNew] = itemNumbers.try_emplace(&item, HoldsNothing); // rules may share items
	if (isNew)
		place->second = addItem(item, context);
	return place->second;
}

int COrderSideTable::addItem(const COrderItem& item, const CContext& context)
{
	// While sets are built, conditions are tested on the value of the paradigm;
	// CalculateElementQuality tests those of members on the model's own value.
	if (!CGrammarValueExpression::IsSatisfied(item.GetCondition(), context.Model.GetParadigmGrammarValue()))
		return HoldsNothing;
	CDynamicBitSet indexes = EvaluateElement(item.GetElement(), context);
	if (indexes.IsEmpty())
		return HoldsNothing;
	itemSets.push_back(std::move(indexes));
	return static_cast<int>(itemSets.size()) - 1;
}

CDynamicBitSet COrderSideTable::EvaluateElement(const COrderElement& element, const CContext& context)
{
	switch (element.GetKind()) {
	case COrderElement::TKind::OrderedSelection:
	case COrderElement::TKind::Sequence:
		return chainMembers(element, context);
	case COrderElement::TKind::FreeGroup: {
		CDynamicBitSet indexes = uniteMembers(element, context);
		// In a free group any index may stand outside any other, and outside itself too: with 0
		// and 2 in the group, both outer sets gain {0, 2}.
		allowOutside(indexes, indexes);
		return indexes;
	}
	case COrderElement::TKind::RepeatableChoice:
		return uniteMembers(element, context);
	}
	GenerateInternalError("an order element of an unknown kind");
}

CDynamicBitSet COrderSideTable::uniteMembers(const COrderElement& element, const CContext& context)
{
	CDynamicBitSet indexes;
	for (const COrderElementMember* member : element.GetMembers())
		indexes.Unite(EvaluateMember(element, *member, context));
	return indexes;
}

CDynamicBitSet COrderSideTable::chainMembers(const COrderElement& element, const CContext& context)
{
	CDynamicBitSet outer;
	VisitTowardsCore(element.GetMembers(), side, [&](const COrderElementMember& member) {
		const CDynamicBitSet indexes = EvaluateMember(element, member, context);
		// Before the union, so that a member isn't allowed outside itself merely by its own place.
		// Members holding {0}, {1} and {2}, counted from the outer edge, give index 1 the outer
		// set {0} and index 2 the set {0, 1}; the chain as a whole holds {0, 1, 2}.
		allowOutside(indexes, outer);
		outer.Unite(indexes);
	});
	return outer;
}

void COrderSideTable::allowOutside(const CDynamicBitSet& inner, const CDynamicBitSet& outer)
{
	for (const int index : inner)
		outerSets[index].Unite(outer);
}

CDynamicBitSet COrderSideTable::EvaluateMember(const COrderElement& element, const COrderElementMember& member,
                                               const CContext& context)
{
	// The model has few of the slots that rules speak of: ask for those before any condition.
	const auto isPossible = [&] {
		return CGrammarValueExpression::IsSatisfied(member.GetCondition(), context.Model.GetParadigmGrammarValue()) &&
		       IsMemberRestrictionSatisfiable(member, context);
	};
	CDynamicBitSet indexes;
	switch (member.GetKind()) {
	case COrderElementMember::TKind::Slot:
		if (const int index = context.Slots.Find(member.GetSlotNumber());
		    index != COrderSlotIndex::NoIndex && isPossible())
			indexes.Add(index);
		break;
	case COrderElementMember::TKind::Variable:
		// The condition and restriction belong to this member, not to the variable. They are
		// tested here and kept out of the stored set, which other members with the same variable
		// share.
		if (context.Slots.HasVariable(member.GetVariableNumber()) && isPossible())
			indexes = variableSet(member, context);
		break;
	case COrderElementMember::TKind::NestedElement:
		if (isPossible())
			indexes = EvaluateElement(element.GetNestedElement(member), context);
		break;
	case COrderElementMember::TKind::Invalid:
		GenerateInternalError("a member of an order element of an unknown kind");
	}
	return indexes;
}

const CDynamicBitSet& COrderSideTable::variableSet(const COrderElementMember& member, const CContext& context)
{
	const auto [place, isNew] = variableSets.try_emplace(member.GetVariableNumber());
	CDynamicBitSet& indexes = place->second; // outlives the iterator when inner variables are added
	if (isNew)
		indexes = EvaluateElement(elementOfVariable(member), context);
	return indexes;
}

// Questions.

const CDynamicBitSet* COrderSideTable::FindItemSet(const COrderItem& item) const
{
	const auto found = itemNumbers.find(&item);
	// Null stands both for an item never added and for one that can hold nothing; the callers here
	// treat the two alike.
	return found == itemNumbers.end() || found->second == HoldsNothing ? nullptr : &itemSets[found->second];
}

bool COrderSideTable::CanFillObligatoryItems(const CSideExpression& expression, const CDynamicBitSet& indexes) const
{
	for (const COrderItem* item : expression) {
		if (!item->IsObligatory())
			continue;
		const CDynamicBitSet* const held = FindItemSet(*item);
		// Each item is tested by itself, and one index may answer for several. So false rules the
		// expression out, but true doesn't prove that all items can be filled at once.
		if (held == nullptr || !held->Intersects(indexes))
			return false;
	}
	return true;
}

CQuality COrderSideTable::CalculateSideExpressionQuality(const CSideExpression& expression, int index,
                                                         const CContext& context, CItemQualities& known) const
{
	CQuality best = ImpossibleQuality;
	for (const COrderItem* item : expression) {
		const CDynamicBitSet* const held = FindItemSet(*item);
		if (held == nullptr || !held->Contains(index))
			continue;
		// The key is the item alone, so a list of known qualities serves only one index and one
		// context. Another child needs a fresh list.
		const CItemQuality* found = std::ranges::find(known, item, &CItemQuality::Item);
		if (found == known.end()) {
			known.push_back({item, CalculateElementQuality(item->GetElement(), index, context)});
			found = &known.back();
		}
		best = std::max(best, found->Quality);
	}
	return best;
}

CQuality COrderSideTable::CalculateElementQuality(const COrderElement& element, int index,
                                                  const CContext& context) const
{
	CQuality best = ImpossibleQuality;
	for (const COrderElementMember* member : element.GetMembers()) {
		if (!CGrammarValueExpression::IsSatisfied(member->GetCondition(), context.Model.GetGrammarValue()))
			continue;
		const CQuality inside = qualityInside(element, *member, index, context);
		// The restriction comes last, tested only for a member that would raise the best so far.
		// If a member with the total -2 has been accepted, one with -5 is passed over without a
		// test.
		if (inside.IsPossible() && inside + member->GetWeight() > best &&
		    CGrammarValueExpression::IsSatisfied(member->GetRestriction(), context.ChildValue))
			best = inside + member->GetWeight();
	}
	return best;
}

// Without the member's own weight.
CQuality COrderSideTable::qualityInside(const COrderElement& element, const COrderElementMember& member, int index,
                                        const CContext& context) const
{
	// A matching slot counts 0, and each level on the way up adds the weight of its member: a slot
	// of weight -1 in a nested element of weight -2 comes to -3.
	switch (member.GetKind()) {
	case COrderElementMember::TKind::Slot:
		return context.Slots.Find(member.GetSlotNumber()) == index ? CQuality() : ImpossibleQuality;
	case COrderElementMember::TKind::Variable: {
		const auto held = variableSets.find(member.GetVariableNumber());
		// The stored set spares a descent into a variable that can't hold the index. Nested
		// elements have no such set, so the walk enters them and comes back with an impossible
		// quality if nothing matches.
		return held != variableSets.end() && held->second.Contains(index)
		           ? CalculateElementQuality(elementOfVariable(member), index, context)
		           : ImpossibleQuality;
	}
	case COrderElementMember::TKind::NestedElement:
		return CalculateElementQuality(element.GetNestedElement(member), index, context);
	case COrderElementMember::TKind::Invalid:
		break;
	}
	GenerateInternalError("a member of an order element of an unknown kind");
}
