// How rough constituents become neighbours, and neighbours become parent and child.

#include "context/EngineContext.h"
#include "syntax/rough/ConstituentSide.h"
#include "syntax/rough/RoughAnalysisDispatcher.h"
#include "syntax/trees/TextMarkupChecker.h"

// --- Neighbours

template <TCoreSide Side>
static void addNeighbourOnSide(CGenericConstituent& constituent, int id)
{
	// A link is kept at both ends: if 7 gets 3 on its left, the recursion gives 3 the 7 on its
	// right. The innermost call finds the bit already set and stops, so the dispatcher, if there
	// is one, gets a new pair in both orders, (3, 7) first.
	CDynamicBitSet& neighbours = SideOf<Side>(constituent).Neighbours();
	if (neighbours.Contains(id))
		return;
	// The bit has to be set before the recursion, or the two ends would call each other forever.
	neighbours.Add(id);
	CGenericConstituent& neighbour = constituent.Graph->GetConstituent(id);
	addNeighbourOnSide<OppositeSide(Side)>(neighbour, constituent.Id);
	if (CRoughAnalysisDispatcher* const dispatcher = constituent.Graph->Dispatcher)
		dispatcher->AddPair(constituent, neighbour);
}

template <TCoreSide Side>
static void adoptNeighboursOnSide(CGenericConstituent& parent, const CGenericConstituent& child)
{
	for (const int id : SideOf<Side>(child).Neighbours()) {
		// The parent can itself be among the child's neighbours and must not become its own.
		if (id != parent.Id)
			addNeighbourOnSide<Side>(parent, id);
	}
}

// What lies beyond a child on one side lies beyond its parent too. If 7 has {3} on its left and 3
// has {1, 2}, then 7 ends with {1, 2, 3}, and 1 and 2 get 7 on their right.
template <TCoreSide Side>
static void inheritNeighboursOnSide(CGenericConstituent& parent, const CGenericConstituent& child)
{
	const CDynamicBitSet& neighbours = SideOf<Side>(parent).Neighbours();
	// The child must already be a neighbour on this side. The subset test saves the walk when it
	// would bring nothing new.
	if (!neighbours.Contains(child.Id) || SideOf<Side>(child).Neighbours().IsSubsetOf(neighbours))
		return;
	adoptNeighboursOnSide<Side>(parent, child);
	// Inside of brackets a child is on both sides.
	if (parent.IsBracketed() && SideOf<OppositeSide(Side)>(parent).CanHave(child))
		adoptNeighboursOnSide<OppositeSide(Side)>(parent, child);
}

void CGenericConstituent::AddLeftNeighbour(int id) { addNeighbourOnSide<TCoreSide::Left>(*this, id); }

void CGenericConstituent::AddRightNeighbour(int id) { addNeighbourOnSide<TCoreSide::Right>(*this, id); }

void CGenericConstituent::InheritLeftNeighbours(const CGenericConstituent& child)
{
	inheritNeighboursOnSide<TCoreSide::Left>(*this, child);
}

void CGenericConstituent::InheritRightNeighbours(const CGenericConstituent& child)
{
	inheritNeighboursOnSide<TCoreSide::Right>(*this, child);
}

// --- Trying a child

static bool isMarkedForAnotherSlot(const CGenericConstituent& child, const CGenericChildSlot& slot)
{
	// A child whose markup names no slot is in conflict with none.
	const std::uint16_t marked = CTextMarkupChecker::Current().GetMarkupSurfaceSlot(child);
	return marked != UndefinedSurfaceSlot && marked != slot.GetSlotNumber();
}

// All of the sentence that the child may come to cover.
static CRoughControlRange getControlRangeOfChild(const CGenericConstituent& parent, const CGenericConstituent& child)
{
	// With a parent core of 2 to 3, a child at 5 to 6 gets everything from 3 to the end, and a
	// child at 0 to 1 gets 0 to 2.
	if (child.CoreBegin >= parent.CoreEnd) {
		// This holds only if both cores are empty and lie in the same gap. The child may then grow
		// either way, so it gets the whole sentence.
		const bool isOnBothSides = child.CoreEnd == parent.CoreBegin;
		return {isOnBothSides ? 0 : parent.CoreEnd, parent.Graph->GetPositionCount()};
	}
	if (child.CoreEnd <= parent.CoreBegin)
		return {0, parent.CoreBegin};
	// The child lies beside neither edge of the core, as inside of brackets, so the core itself is
	// the limit.
	return {parent.CoreBegin, parent.CoreEnd};
}

// Resumes at the test that failed last time instead of starting over, which relies on the order of
// the values in TFillerCode. After PunctuationFailed, for example, the slot and the agreement are
// not tested again, but the separator and the control are. A start code beyond ControlFailed gives
// Attached at once, unless markup objects, and leaves the quality to the caller.
TFillerCode CGenericConstituent::CheckSlotStage(TFillerCode startCode, const CGenericConstituent& child,
                                                int slotIndex) const
{
	using enum TFillerCode;
	const CChildSlot& slot = Model->ChildSlots[slotIndex];
	if (Graph->ForceMarkupChecking && isMarkedForAnotherSlot(child, slot))
		return Impossible;
	if (startCode == Unchecked && !CanFillSlot(child, slot))
		return Impossible;
	if (startCode <= AgreementFailed && !CheckSlotAgreement(child, slotIndex))
		return AgreementFailed;
	if (startCode <= PunctuationFailed && !HasSeparatorBetween(child, slot))
		return PunctuationFailed;
	if (startCode <= ControlFailed &&
	    !Graph->ControlCheckState.CheckControl(*this, GrammarValue, *slot.SlotInstance, child, child.ChildGrammarValue,
	                                           getControlRangeOfChild(*this, child),
	                                           CRoughControlChecker::TParentRules::Skip))
		return ControlFailed;
	return Attached;
}

// Tries the child in every slot that has no final code yet. The result is false as long as some
// slot failed a test that comes before the quality threshold, and true if markup forbids the link,
// in which case nothing is recorded.
bool CGenericConstituent::CheckAttachment(CGenericConstituent& child)
{
	using enum TFillerCode;
	if (!CTextMarkupChecker::Current().IsLinkAllowed(*this, child))
		return true;

	bool isSettled = true;
	for (const CChildSlot& slot : Model->ChildSlots) {
		const TFillerCode oldCode = SlotFillerTable.GetCode(child.Id, slot.Index);
		if (oldCode == Impossible || oldCode == Attached)
			continue;
		TFillerCode code = CheckSlotStage(oldCode, child, slot.Index);
		// Quality is rated last, for a link that has passed all the other tests.
		if (code == Attached && IsBelowAttachmentThreshold(child, slot))
			code = BelowQualityThreshold;
		SlotFillerTable.SetCode(child.Id, slot.Index, code);
		if (code == Attached) {
			// One child can be attached through several slots, so this pair of calls may run more
			// than once for it. UpdateAfterAttachment does its work only for what is new.
			AttachChild(child, slot);
			UpdateAfterAttachment(child);
		}
		isSettled = isSettled && code >= BelowQualityThreshold;
	}
	SlotFillerTable.SetCheckStamp(child.Id, Graph->PassNumber);
	return isSettled;
}

// --- Relations

static void inheritNeighboursOfDescendant(CGenericConstituent& ancestor, const CGenericConstituent& descendant)
{
	ancestor.InheritLeftNeighbours(descendant);
	ancestor.InheritRightNeighbours(descendant);
}

// The sets are copies, since in a cycle the two are among those that change.
static void joinAncestorsWithDescendants(CGenericConstituent& parent, CGenericConstituent& child)
{
	const CGenericConstituentsGraph& graph = *parent.Graph;
	// Ancestors and Descendants are kept transitively closed. If 2 has the ancestor 1, and 3 has
	// the descendant 4, attaching 3 to 2 gives 3 and 4 the ancestors {1, 2}, and 1 and 2 the
	// descendants {3, 4}.
	CDynamicBitSet above = parent.Ancestors;
	above.Add(parent.Id);
	CDynamicBitSet below = child.Descendants;
	below.Add(child.Id);
	CDynamicBitSet newAncestors = above;
	// This has to be computed before the first loop, which adds all of these to the child's own
	// ancestors. Whoever was above the child before already has its descendants.
	newAncestors.Subtract(child.Ancestors);

	for (const int id : below) {
		if (!parent.Descendants.Contains(id))
			graph.GetConstituent(id).Ancestors.Unite(above);
	}
	for (const int id : newAncestors) {
		CGenericConstituent& ancestor = graph.GetConstituent(id);
		ancestor.Descendants.Unite(below);
		ancestor.DescendantsStamp = graph.PassNumber;
	}
}

void CGenericConstituent::UpdateAfterAttachment(CGenericConstituent& child)
{
	if (!Children.Contains(child.Id)) {
		Children.Add(child.Id);
		child.Parents.Add(Id);
		// Neighbours pass to the ancestors known before this link, and each takes them only if the
		// child is its neighbour.
		for (const int id : Ancestors)
			inheritNeighboursOfDescendant(Graph->GetConstituent(id), child);
		// In a cycle the constituent is its own ancestor and was served by the loop.
		if (!Ancestors.Contains(Id))
			inheritNeighboursOfDescendant(*this, child);
	}
	// The child may already be a descendant by another path, and then the closure holds as it is.
	if (!Descendants.Contains(child.Id))
		joinAncestorsWithDescendants(*this, child);
}

// --- Questions

template <class TTest>
static bool isAttachedThroughSuchSlot(const CGenericConstituent& parent, const CGenericConstituent& child, TTest test)
{
	return std::ranges::any_of(parent.Model->ChildSlots, [&](const CGenericChildSlot& slot) {
		return parent.IsAttached(child.Id, slot.Index) && test(slot);
	});
}

bool CGenericConstituent::HasChildThroughSlots(const CGenericConstituent& child,
                                               std::span<const std::uint16_t> surfaceSlots) const
{
	const auto isListed = [&](const CChildSlot& slot) {
		return std::ranges::find(surfaceSlots, slot.GetSlotNumber()) != surfaceSlots.end();
	};
	// An empty list of slots means that any slot will do.
	return Children.Contains(child.Id) && (surfaceSlots.empty() || isAttachedThroughSuchSlot(*this, child, isListed));
}

bool CGenericConstituent::HasAttachedChildInSlot(const CGenericConstituent& child, std::uint16_t surfaceSlot,
                                                 std::uint16_t semanticSlot) const
{
	if (!Children.Contains(child.Id))
		return false;
	if (surfaceSlot == UndefinedSurfaceSlot && semanticSlot == UndefinedSemanticSlot)
		return true;
	// Both conditions must be met by one and the same slot, not by two slots that share the child.
	// An undefined number sets no condition.
	return isAttachedThroughSuchSlot(*this, child, [&](const CChildSlot& slot) {
		return (surfaceSlot == UndefinedSurfaceSlot || slot.GetSlotNumber() == surfaceSlot) &&
		       (semanticSlot == UndefinedSemanticSlot || Model->ChildSlotServesSemanticSlot(slot, semanticSlot));
	});
}
