/*
 * Turns children into the entries that order rules are matched against, split at the core into a
 * left and a right side. They come either from a bare sequence of slots or from a constituent,
 * where a shared child is placed by the words it stands for. Slot positions are built once the
 * entries of a side are final, and position records are sized after that. The rest works out which
 * slots could still be filled, which matters for places left empty.
 */
#include "syntax/word_order/OrderChecker.h"

#include "syntax/links/NonTreeLink.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Needed beside the limit of each side: on a crowded side conjuncts join an existing entry, so the
// number of entries doesn't bound the number of children.
constexpr int MaxOrderedChildCount = 2 * COrderSide::MaxEntryCount;

// Slots alone don't tell whether two neighbours are coordinated, only whether they may be.
bool mayContinueCoordination(const CSurfaceSlot& previous, const CSurfaceSlot& slot)
{
	constexpr CSurfaceSlotTypes coordinatedTypes = {TSurfaceSlotType::Lexical, TSurfaceSlotType::MovementResult,
	                                                TSurfaceSlotType::Core};
	// The test has a direction: it is the later slot that must list the earlier one as
	// conjunctable.
	return (&previous == &slot && coordinatedTypes.Contains(slot.GetType())) ||
	       slot.GetConjunctableSlots().Contains(previous.GetNumber());
}

// The words of the text that a child stands for: its own, or those that it shares with another conjunct. May be
// missing.
const CPreciseConstituent* findWordsOfChild(const CPreciseConstituent& child, CNonTreeLinkSpan links)
{
	if (child.IsOvert())
		return &child;
	for (const CBaseNonTreeLink* const link : links) {
		// The first link whose proform has the same original constituent decides. If the words
		// found through it aren't overt either, the child gets no place in the order.
		if (link->Proform->OriginalConstituent != child.OriginalConstituent)
			continue;
		Verify(link->SharesCommonChild(), "only a common child can be ordered by the place of its controller");
		const CPreciseConstituent& original = static_cast<const CPreciseNonTreeLink*>(link)->FindOriginalCommonChild();
		return original.IsOvert() ? &original : nullptr;
	}
	return nullptr;
}

COrderEntry makeEntryOfChild(const CPreciseConstituent& parent, int child, const CPreciseConstituent& words)
{
	COrderEntry entry = {.Slot = &parent.Children[child].GetSlot(),
	                     .FirstChild = child,
	                     .LastChild = child,
	                     .GrammarValue = parent.GetSlotFillersGrammarValue(child),
	                     .TextPosition = words.Begin,
	                     .IsJoined = child > 0 && parent.Children[child - 1].HasConjunctionWithNext(),
	                     .IsDisplaced = !parent.GetChild(child).IsOvert()};
	if (entry.IsJoined) {
		entry.IsBound = parent.AreAllConjunctionRulesMarked(child - 1);
	} else {
		entry.GrammarValue.SelectGrammeme(
			CGrammarCategory::GetDefaultGrammemeOf(entry.Slot, &CMainHeader::NoConjunctionCategory));
	}
	return entry;
}

// On a crowded side a conjunct goes into the entry of the one before it, and has none of its own.
bool distributeEntry(COrderSide& side, COrderEntry entry)
{
	// Only the direct neighbour is merged: an entry of children 2 to 3 takes a joined child 4, but
	// not a joined 5 when 4 was skipped. The merged entry keeps the slot, value and text position
	// of its first child.
	if (!side.IsCrowded() || !entry.IsJoined || side.Entries.back().LastChild != entry.FirstChild - 1)
		return side.Add(std::move(entry));
	side.Entries.back().LastChild = entry.LastChild;
	return true;
}

bool isBlockedByFilledSlot(const CSurfaceSlot& slot, const COrderSide& side)
{
	const CSurfaceSlotClassInfo* const slotClass = slot.GetClass();
	const bool isClassExclusive = slotClass != nullptr && !slotClass->AllowsSeveralSlots();
	return std::ranges::any_of(side.Entries, [&](const COrderEntry& entry) {
		return (entry.Slot == &slot && !slot.AllowsMultipleFilling()) ||
		       (isClassExclusive && entry.Slot->GetClassIndex() == slot.GetClassIndex());
	});
}

} // namespace

bool COrderChecker::SetChildSlots(std::span<const std::uint16_t> slots, std::span<const CGrammarValueSet> values)
{
	Verify(values.empty() || values.size() == slots.size(), "there must be a grammar value for each slot, or none");
	grammarValue = model.GrammarValue;
	left.Clear();
	right.Clear();

	CSide* side = &left;
	// Here child is a place in the sequence, and the marker counts too. Without values, {4, 4,
	// CoreMarker, 6} gives one left entry for places 0 to 1 and one right entry for place 3.
	for (int child = 0; child < std::ssize(slots); ++child) {
		if (slots[child] == CoreMarker) {
			side = &right;
			continue;
		}
		const CSurfaceSlot& slot = model.GetSurfaceSlot(slots[child]);
		CEntry* const previous = side->Entries.empty() ? nullptr : &side->Entries.back();
		if (previous != nullptr && previous->Slot == &slot &&
		    (side->IsCrowded() || values.empty() || previous->GrammarValue == values[child])) {
			previous->LastChild = child;
			continue;
		}
		const CGrammarValueSet& value =
			values.empty() ? model.GenericModel->GetGraph().GetGrammarValueByExpression(slots[child]) : values[child];
		if (!side->Add({.Slot = &slot,
		                .FirstChild = child,
		                .LastChild = child,
		                .GrammarValue = value,
		                .IsJoined = previous != nullptr && mayContinueCoordination(*previous->Slot, slot)}))
			return false;
	}
	// Reached only when everything fitted. After a refusal the sides are left partly filled and
	// without slot positions.
	left.BuildSlotPositions();
	right.BuildSlotPositions();
	return true;
}

bool COrderChecker::CollectConstituentEntries(const CPreciseConstituent& constituent, CNonTreeLinkSpan links)
{
	left.Clear();
	right.Clear();
	if (!constituent.IsOvert())
		return true;

	int count = 0;
	for (int child = 0; child < constituent.ChildCount(); ++child) {
		const CPreciseChildSlot& slot = constituent.Children[child];
		if (slot.GetSlot().IsOfInternalClass() || slot.IsEmergency())
			continue;
		const CPreciseConstituent* const words = findWordsOfChild(slot.Child(), links);
		if (words == nullptr)
			continue;
		// The words decide the side, not the child itself: with a core that begins at 5, words at
		// 3 go left and words at 7 go right.
		CSide& side = words->Begin < constituent.CoreBegin ? left : right;
		if (++count > MaxOrderedChildCount || !distributeEntry(side, makeEntryOfChild(constituent, child, *words)))
			return false;
	}
	for (CSide* const side : {&left, &right}) {
		// Children needn't come in text order, because a shared one stands where its words are.
		// Slot positions come last, since sorting changes the index of an entry.
		side->SortByTextPosition();
		side->PlaceEdgeEntries();
		side->BuildSlotPositions();
	}
	return true;
}

void COrderChecker::PreparePositionRecords()
{
	// From here on, record k belongs to entry k. This has to follow the collecting of entries and
	// precede the recording of matches.
	left.Records.resize(left.Entries.size());
	right.Records.resize(right.Entries.size());
}

COrderChecker::CAllowedSlots COrderChecker::CalculateAllowedSlots() const
{
	CDynamicBitSet open;
	model.GetSlotObjectsOfKinds(AllSurfaceSlotTypes, open);
	// Without a rough constituent, or for conjuncts, nothing tells which slots are out of reach,
	// so every slot counts as open on both sides.
	if (isTolerant || rough == nullptr)
		return {open, open};

	CAllowedSlots allowed;
	for (const int slot : open) {
		for (const int childSlot : model.GenericModel->GetChildSlotsBySlot(static_cast<std::uint16_t>(slot))) {
			if (rough->LeftFilledSlots.Contains(childSlot) || rough->SecondLeftFilledSlots.Contains(childSlot))
				allowed.Left.Add(slot);
			if (rough->RightFilledSlots.Contains(childSlot) || rough->SecondRightFilledSlots.Contains(childSlot))
				allowed.Right.Add(slot);
		}
	}
	return allowed;
}

const CDynamicBitSet& COrderChecker::allowedSlotsOf(const CSide& side)
{
	if (!allowedSlots)
		allowedSlots = CalculateAllowedSlots();
	return side.Side == TSide::Left ? allowedSlots->Left : allowedSlots->Right;
}

bool COrderChecker::CanSlotStillBeFilled(const CSide& side, const COrderItem& item)
{
	for (const int number : allowedSlotsOf(side)) {
		if (!item.GetGateSlots().Contains(number))
			continue;
		const CSurfaceSlot& slot = model.GetSurfaceSlot(static_cast<std::uint16_t>(number));
		// Both sides are asked, because a slot that takes one filler, or a class that takes one
		// slot, is used up wherever it was filled.
		if (!isBlockedByFilledSlot(slot, left) && !isBlockedByFilledSlot(slot, right))
			return true;
	}
	return false;
}
