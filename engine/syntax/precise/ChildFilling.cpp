/*
 * Works out how one child of a proposed sequence can stand beside its parent. CalculateChildExtent
 * comes first, since the child's grammar value depends on how far its conjuncts reach.
 * LookUpChildModel then narrows a value by the slot and the parent, and CreateChildModel makes the
 * model if the lookup left it open. Failures go into the memo of the intermediate parent under the
 * same extent, so both sides must calculate extents alike.
 */
#include "syntax/precise/ChildFilling.h"

#include "syntax/intermediate/IntermediateSide.h"

namespace {

CDynamicBitSet getClassesOfChildInSlot(const CConstituentFragment& fragment)
{
	const CGenericConstituent& child = fragment.GetRoughChild();
	CDynamicBitSet classes = child.LexicalClasses;
	// A slot without a required class leaves the child's own classes as they are; otherwise only
	// those below the required one stay.
	if (const std::int32_t required = fragment.Link->SlotInstance->GetRequiredClass(); required != UndefinedClass)
		classes.Intersect(child.Model->SelectClassesWithAncestor(required));
	return classes;
}

// The next child on that side, unless the core or a bracket stands between them.
template <TCoreSide Side>
const CConstituentFragment* findNeighbourInSequence(std::span<const CConstituentFragment* const> children, int index)
{
	const int next = Side == TCoreSide::Left ? index - 1 : index + 1;
	const bool exists = next >= 0 && next < std::ssize(children) &&
	                    GetLocationOfChild(*children[next]) == GetLocationOfChild(*children[index]);
	return exists ? children[next] : nullptr;
}

template <TCoreSide Side>
void widenExtentOverConjuncts(std::span<const CConstituentFragment* const> children, int index, CChildExtent& extent)
{
	const CConstituentFragment* neighbour = findNeighbourInSequence<Side>(children, index);
	if (neighbour == nullptr)
		return;
	// The joint is asked for in text order, so on the left the neighbour comes first and on the
	// right the child does.
	const CChildJoint joint =
		GetJointOfChildren(OnSide<Side>(*neighbour, *extent.Fragment), OnSide<Side>(*extent.Fragment, *neighbour));
	// A reference into the extent, because the loop below may still raise the flag after the joint
	// has set it.
	bool& mayBeJoined = OnSide<Side>(extent.MayBeJoined.Left, extent.MayBeJoined.Right);
	mayBeJoined = joint.MayBeJoined;
	OnSide<Side>(extent.MustBeJoined.Left, extent.MustBeJoined.Right) = joint.MustBeJoined;

	// Each conjunct is compared with the next one outwards, not with the child itself. Going left
	// from a child that begins at 8, a conjunct that begins at 5 with its core at 5 leaves Begin
	// at 8; the next, which begins at 1 with its core at 3, moves it to 1.
	while (neighbour != nullptr && children[index]->IsConjoinedWith(*neighbour)) {
		mayBeJoined = true;
		// A conjunct without children on this side has none to share.
		if (const int edge = EdgeOf<Side>(*neighbour).Position();
		    edge != SideOf<Side>(neighbour->GetRoughChild()).CoreEdge())
			OnSide<Side>(extent.Begin, extent.End) = static_cast<std::int16_t>(edge);
		index += Side == TCoreSide::Left ? -1 : 1;
		neighbour = findNeighbourInSequence<Side>(children, index);
	}
}

// A child that fails when it may have a conjunct on this side fails as well when it must have one, or has none.
template <TCoreSide Side>
void markNarrowerExtentsFailed(CChildExtent extent, TKnownFailure failure)
{
	bool& mayBeJoined = OnSide<Side>(extent.MayBeJoined.Left, extent.MayBeJoined.Right);
	bool& mustBeJoined = OnSide<Side>(extent.MustBeJoined.Left, extent.MustBeJoined.Right);
	// If it may not be joined there is nothing narrower, and if it must be, failing says nothing
	// about standing alone.
	if (!mayBeJoined || mustBeJoined)
		return;
	CIntermediateConstituent& parent = *extent.Fragment->Parent;
	mustBeJoined = true;
	parent.AddToCheckMemo(extent, failure);
	// An extent that reaches beyond the child borrows dependents from a conjunct, so its failure
	// doesn't cover the child alone. Without such a reach, may and must go from true and false to
	// both true, then to both false.
	if (OnSide<Side>(extent.Begin, extent.End) == EdgeOf<Side>(*extent.Fragment).Position()) {
		mayBeJoined = mustBeJoined = false;
		parent.AddToCheckMemo(extent, failure);
	}
}

} // namespace

bool CChildFilling::LookUpChildModel(CReading& reading, const CGrammarValueSet& child, CGrammarValueSet parent) const
{
	// The reading keeps the narrowed value, which CreateChildModel relies on later. The parent's
	// value is a copy, so the caller's stays untouched.
	reading.GrammarValue = child;
	if (!GetSlotInstance().RestrictFillerAndParentGrammarValues(reading.GrammarValue, parent))
		return false;
	const bool isKnown = GetFragment().GetRoughChild().Model->FindPreciseModel(getClassesOfChildInSlot(GetFragment()),
	                                                                           reading.GrammarValue, reading.Model);
	// A model that is known to be missing ends the matter, while one not looked for yet still
	// counts as possible.
	return !isKnown || reading.Model != nullptr;
}

bool CChildFilling::CreateChildModel(CReading& reading) const
{
	if (reading.Model == nullptr) {
		reading.Model = GetFragment().GetRoughChild().Model->GetOrCreatePreciseModel(
			getClassesOfChildInSlot(GetFragment()), reading.GrammarValue);
	}
	return reading.Model != nullptr;
}

CChildExtent CalculateChildExtent(std::span<const CConstituentFragment* const> children, int index)
{
	const CConstituentFragment& child = *children[index];
	CChildExtent extent = {&child, child.Begin, child.End, {}, {}};
	if (child.Link->SlotInstance->IsEmergencySlot()) {
		// Unrelated pieces are no conjuncts of each other, but one that needs a conjunct may stay as it is.
		extent.MayBeJoined = {child.LeftOpen, child.RightOpen};
	} else {
		widenExtentOverConjuncts<TCoreSide::Left>(children, index, extent);
		widenExtentOverConjuncts<TCoreSide::Right>(children, index, extent);
	}
	return extent;
}

CGrammarValueSet CalculateChildGrammarValue(const CChildExtent& extent)
{
	const CConstituentFragment& child = *extent.Fragment;
	// An edge is passed on only if the child may be joined there and its link may take a conjunct
	// as filler; otherwise the value is calculated without a conjunct on that side.
	const auto conjunctEdge = [&](bool mayBeJoined, int edge) {
		return mayBeJoined && MayHaveConjunctAsFiller(*child.Link) ? std::optional(edge) : std::nullopt;
	};
	const CGrammarValueSet value =
		child.Child->GetSpanGrammarValue(child.Begin, child.End, conjunctEdge(extent.MayBeJoined.Left, extent.Begin),
	                                     conjunctEdge(extent.MayBeJoined.Right, extent.End));
	// A value with an empty category counts as none, just like a null one.
	if (!value.IsNull() && !value.HasEmptyCategory())
		return value;
	// A piece of a chain may lack a child that all its values need, as a verb its subject. Nothing else covers it.
	return child.Parent->IsRoot ? child.GetRoughChild().GrammarValue : CGrammarValueSet();
}

void MarkChildAttachmentFailed(const CChildExtent& extent, TKnownFailure failure)
{
	extent.Fragment->Parent->AddToCheckMemo(extent, failure);
	// Only the side away from the core is narrowed; the flags on the inner side stay as they were
	// tried.
	if (extent.Fragment->IsLeftOfCore())
		markNarrowerExtentsFailed<TCoreSide::Left>(extent, failure);
	else
		markNarrowerExtentsFailed<TCoreSide::Right>(extent, failure);
}
