// Pairs of conjuncts, their rules and the dependents that they share were accepted generously. Here those go that the
// rest of the graph doesn't bear out.

#include "dictionary/SemanticDictionary.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/rough/ConjunctJunction.h"
#include "syntax/rough/ConstituentSide.h"

// --- Pairs

namespace {

// Conjuncts need a common parent that has slots for them, and a separator between them.
class CConjunctPairSupport {
public:
	CConjunctPairSupport(const CGenericConstituent& left, CGenericConstituent& right)
		: left(left),
		  right(right),
		  graph(*right.Graph),
		  first(std::max(left.ExtendedEnd, right.MinBegin)),
		  last(std::min(left.MaxEnd, right.ExtendedBegin))
	{
	}

	// Adds the rules that still join the two; the others become impossible for them.
	bool IsConjunctPairSupported(CDynamicBitSet& supportedRules);

private:
	using CChildSlot = CGenericConstituent::CChildSlot;
	// The names tell where the pair stands, seen from the parent: IsOnLeft means that the parent's
	// core comes behind both conjuncts.
	struct CPlacement {
		bool IsOnLeft;
		bool IsOnRight;
		bool IsInside;
	};
	// What a slot may put between its filler and the core, of a parent that stands behind the pair or before it.
	struct CSlotPunctuation {
		std::uint32_t OfLeftSlots = 0;
		std::uint32_t OfRightSlots = 0;
	};

	const CGenericConstituent& left;
	CGenericConstituent& right;
	const CGenericConstituentsGraph& graph;
	// Where the two may meet.
	const int first;
	const int last;
	CShortArray<CSlotPunctuation, 8> slotPunctuation; // from the first position on
	bool mayFillDifferentSlots = false;
	// Surface slots of common parents.
	CDynamicBitSet slotsOfLeft;
	CDynamicBitSet slotsOfRight;
	bool fillOneSlot = false;

	bool shareRuleForDifferentSlots() const;
	CPlacement findPlacement(const CGenericConstituent& parent) const;
	void collectSlots(const CGenericConstituent& parent);
	void collectSlot(const CGenericConstituent& parent, const CChildSlot& slot, const CPlacement& placement);
	void CollectLeftSeparatorKinds(const CGenericConstituent& parent, const CChildSlot& slot, int rankBound);
	void CollectRightSeparatorKinds(const CGenericConstituent& parent, const CChildSlot& slot, int rankBound);
	bool doSlotsSupport(const CConjunctionRule& rule) const;
	bool doesPunctuationSupport(const CConjunctionRule& rule) const;
};

bool CConjunctPairSupport::IsConjunctPairSupported(CDynamicBitSet& supportedRules)
{
	// Returning false leaves the codes alone; separateConjuncts then makes them impossible. The
	// range has to be tested before the array gets one entry for each meeting place: positions 4
	// to 6 give 3 entries, but with first at 6 and last at 4 the count would be -1.
	if (!left.IsAlive() || !left.Parents.Intersects(right.Parents) || last < first)
		return false;
	// The bound on ranks in collectSlot reads this, so it must be set before the parents are gone
	// through.
	mayFillDifferentSlots = shareRuleForDifferentSlots();
	slotPunctuation.resize(last - first + 1);
	for (const int id : right.Parents) {
		if (left.Parents.Contains(id) && graph.GetConstituent(id).IsAlive())
			collectSlots(graph.GetConstituent(id));
	}
	if (slotsOfLeft.IsEmpty() || slotsOfRight.IsEmpty())
		return false;

	bool isSupported = false;
	for (const int number : right.RightConjunctRules) {
		if (right.ConjunctionTable->GetCode(left.Id, number) != TConjunctionCode::Accepted)
			continue;
		const CConjunctionRule& rule = *graph.Dictionary.ConjunctionRules()[number];
		if (doSlotsSupport(rule) && doesPunctuationSupport(rule)) {
			supportedRules.Add(number);
			isSupported = true;
		} else {
			right.ConjunctionTable->SetCode(left.Id, number, TConjunctionCode::Impossible);
		}
	}
	return isSupported;
}

bool CConjunctPairSupport::shareRuleForDifferentSlots() const
{
	// Rules from this number on are not homogeneous. With a count of 10, rule 12 on both sides
	// gives true and rule 7 alone gives false. The sets are compared and not the codes of this
	// pair, so a rule that each has with some other partner counts as well.
	const int homogeneousCount = graph.Dictionary.Header().HomogeneousConjunctionRuleCount;
	return std::ranges::any_of(right.RightConjunctRules, [&](int number) {
		return number >= homogeneousCount && left.LeftConjunctRules.Contains(number);
	});
}

CConjunctPairSupport::CPlacement CConjunctPairSupport::findPlacement(const CGenericConstituent& parent) const
{
	const auto liesInside = [&](const CGenericConstituent& conjunct) {
		return conjunct.ExtendedBegin >= parent.CoreBegin && conjunct.ExtendedEnd <= parent.CoreEnd;
	};
	// A parent whose core stands between the two fits neither side, for it would part them. With
	// the right conjunct ending at 7, a core that begins at 7 is behind the pair if the two can
	// meet before 7. Inside is only for a bracketed parent that encloses both.
	return {.IsOnLeft = first < parent.CoreBegin && parent.CoreBegin >= right.ExtendedEnd,
	        .IsOnRight = parent.CoreEnd < last && left.ExtendedBegin >= parent.CoreEnd,
	        .IsInside = parent.IsBracketed() && first < parent.CoreEnd && parent.CoreBegin < last && liesInside(left) &&
	                    liesInside(right)};
}

void CConjunctPairSupport::collectSlots(const CGenericConstituent& parent)
{
	const CPlacement placement = findPlacement(parent);
	if (!placement.IsOnLeft && !placement.IsOnRight && !placement.IsInside)
		return;
	for (const CChildSlot& slot : parent.Model->ChildSlots) {
		if (MayHaveConjunctAsFiller(slot))
			collectSlot(parent, slot, placement);
	}
}

void CConjunctPairSupport::collectSlot(const CGenericConstituent& parent, const CChildSlot& slot,
                                       const CPlacement& placement)
{
	const bool hasLeft = parent.IsAttached(left.Id, slot.Index);
	const bool hasRight = parent.IsAttached(right.Id, slot.Index);
	if (!hasLeft && !hasRight)
		return;

	// A filler of an internal class slot has to stand inside the parent's brackets, and the slot's
	// order, ranks and punctuators are left out of account. The slot itself still counts below.
	if (slot.GetSlot().IsOfInternalClass()) {
		if (!placement.IsInside)
			return;
	} else {
		// Either the parent has one of the slot's order rules, or the slot's first rank is
		// negative and not below InnerEdgeDistance.
		const auto doesOrderAllow = [&](CChildSlot::CRanks ranks, std::uint32_t orderRules) {
			return (parent.OrderRanks & orderRules) != 0 ||
			       (ranks.From >= CGenericConstituent::InnerEdgeDistance && ranks.From < 0);
		};
		// Distances below this bound pass. From 2 and rank 4 normally give 2, so distances up to 1
		// pass; if the slot holds both conjuncts and a rule may allow them different slots, the
		// bound is 5 and distances up to 4 pass.
		const auto rankBound = [&](CChildSlot::CRanks ranks) {
			return mayFillDifferentSlots && hasLeft && hasRight ? std::max<int>(ranks.From, ranks.Rank + 1)
			                                                    : ranks.From;
		};
		const bool isOnLeft = placement.IsOnLeft && doesOrderAllow(slot.LeftRanks, slot.LeftRankVariants);
		const bool isOnRight = placement.IsOnRight && doesOrderAllow(slot.RightRanks, slot.RightRankVariants);
		if (!isOnLeft && !isOnRight)
			return;
		// Before the parent's core the left conjunct is the outer one, behind it the right one, so
		// each call asks for that one alone. If only the inner conjunct is attached, its slot is
		// noted but adds no punctuators.
		if (isOnLeft && hasLeft)
			CollectLeftSeparatorKinds(parent, slot, rankBound(slot.LeftRanks));
		if (isOnRight && hasRight)
			CollectRightSeparatorKinds(parent, slot, rankBound(slot.RightRanks));
	}

	if (hasLeft)
		slotsOfLeft.Add(slot.GetSlotNumber());
	if (hasRight)
		slotsOfRight.Add(slot.GetSlotNumber());
	fillOneSlot |= hasLeft && hasRight;
}

// Of a pair, the outer conjunct is attached where the inner one ends, so the slot's punctuators may stand between them.

void CConjunctPairSupport::CollectLeftSeparatorKinds(const CGenericConstituent& parent, const CChildSlot& slot,
                                                     int rankBound)
{
	const std::uint32_t ofSlot = slot.PunctuationMasks.Left.RightEdge;
	for (int position = first; position <= std::min(last, parent.CoreBegin - 1); ++position) {
		if (parent.LeftDistances[position] >= rankBound || !parent.CanBeginAt(position) || !left.CanEndAt(position))
			continue;
		// The slot's punctuators are tolerated only where the marks at the position are accounted
		// for by the parent's beginning, the left conjunct's end, the slot, or the separators of
		// conjunctions. Several slots add their bits to the same entry.
		const std::uint32_t accounted = parent.BeginPunctuationMasks[position] | left.EndPunctuationMasks[position] |
		                                ofSlot | left.PositionFlags[position] | left.ConjunctionFlags2;
		if (ArePunctuatorsAccountedFor(graph, position, accounted))
			slotPunctuation[position - first].OfLeftSlots |= ofSlot;
	}
}

void CConjunctPairSupport::CollectRightSeparatorKinds(const CGenericConstituent& parent, const CChildSlot& slot,
                                                      int rankBound)
{
	const std::uint32_t ofSlot = slot.PunctuationMasks.Right.LeftEdge;
	for (int position = std::max(first, parent.CoreEnd + 1); position <= last; ++position) {
		if (parent.RightDistances[position] >= rankBound || !parent.CanEndAt(position) || !right.CanBeginAt(position))
			continue;
		// The same for the other side, with ConjunctionFlags in place of ConjunctionFlags2,
		// because here a conjunct begins and there it ends.
		const std::uint32_t accounted = parent.EndPunctuationMasks[position] | right.BeginPunctuationMasks[position] |
		                                ofSlot | right.PositionFlags[position] | right.ConjunctionFlags;
		if (ArePunctuatorsAccountedFor(graph, position, accounted))
			slotPunctuation[position - first].OfRightSlots |= ofSlot;
	}
}

bool CConjunctPairSupport::doSlotsSupport(const CConjunctionRule& rule) const
{
	const auto listsOneOf = [&](const CDynamicBitSet& slots) {
		return std::ranges::any_of(rule.GetSurfaceSlots(), [&](std::uint16_t slot) { return slots.Contains(slot); });
	};
	// A homogeneous rule needs one slot that holds both. Under another rule each conjunct needs a
	// slot from the rule's list, which may be the same one or not.
	return rule.IsHomogeneous() ? fillOneSlot : listsOneOf(slotsOfLeft) && listsOneOf(slotsOfRight);
}

bool CConjunctPairSupport::doesPunctuationSupport(const CConjunctionRule& rule) const
{
	for (int position = first; position <= last; ++position) {
		const CSlotPunctuation& tolerated = slotPunctuation[position - first];
		// The two masks are tried one by one and not united, as they belong to parents on opposite
		// sides of the pair. An empty mask is tried too, so the rule's own separator may suffice
		// without help from a slot.
		if (CanBeJoinedAt(left, right, rule, position, tolerated.OfLeftSlots) ||
		    CanBeJoinedAt(left, right, rule, position, tolerated.OfRightSlots))
			return true;
	}
	return false;
}

} // namespace

static void separateConjuncts(CGenericConstituent& left, CGenericConstituent& right)
{
	// Goes over RightConjunctRules, so it has to run before RecheckLeftConjuncts replaces that
	// set. CheckConjunctionRules skips Impossible, so the pair isn't joined again under these
	// rules.
	for (const int rule : right.RightConjunctRules) {
		if (right.ConjunctionTable->GetCode(left.Id, rule) != TConjunctionCode::Unchecked)
			right.ConjunctionTable->SetCode(left.Id, rule, TConjunctionCode::Impossible);
	}
	right.LeftConjuncts.Remove(left.Id);
	left.RightConjuncts.Remove(right.Id);
}

void CGenericConstituent::RecheckLeftConjuncts()
{
	if (!IsAlive())
		return;
	CDynamicBitSet supportedRules;
	for (const int id : LeftConjuncts) {
		CGenericConstituent& left = Graph->GetConstituent(id);
		if (!CConjunctPairSupport(left, *this).IsConjunctPairSupported(supportedRules))
			separateConjuncts(left, *this);
	}
	// Only now, since the checks in the loop read the old set. The rule sets of the left partners
	// aren't narrowed here; RestrictLeftConjunctRules does that from this set and the codes, so it
	// sees the result only if it runs on them after this step.
	RightConjunctRules = supportedRules;
	if (RightConjunctRules.IsEmpty())
		LeftConjunctGrammarValues.Assign(Model->FixedGrammemesValue);
}

void CGenericConstituent::RestrictLeftConjunctRules()
{
	CDynamicBitSet accepted;
	CDynamicBitSet ofPair;
	for (const int id : RightConjuncts) {
		GetConjunctionRulesWith(Graph->GetConstituent(id), ofPair);
		accepted.Unite(ofPair);
	}
	// Assigned after the loop, because GetConjunctionRulesWith starts from LeftConjunctRules, and
	// a narrowed set would lose the rules of later partners. Without a right partner the set
	// becomes empty.
	LeftConjunctRules = accepted;
	if (LeftConjunctRules.IsEmpty())
		RightConjunctGrammarValues.Assign(Model->FixedGrammemesValue);
}

// --- Shared dependents

namespace {

// The dependents on one side of a conjunct that belong to its partners there.
template <TCoreSide Side>
class CSharedFillersRecheck {
public:
	explicit CSharedFillersRecheck(CGenericConstituent& conjunct) : conjunct(conjunct) {}

	void Run();

private:
	using CChildSlot = CGenericConstituent::CChildSlot;

	static constexpr TCoreSide OtherSide = OppositeSide(Side);

	CGenericConstituent& conjunct;
	// Children that stay in some slot, and that have left one.
	CDynamicBitSet kept;
	CDynamicBitSet dropped;

	bool liesOn(TCoreSide side, const CGenericConstituent& child) const
	{
		// A child that only touches the core counts. One without width, at a core without width,
		// lies on both sides.
		return side == TCoreSide::Left ? conjunct.CoreBegin >= child.ExtendedEnd
		                               : child.ExtendedBegin >= conjunct.CoreEnd;
	}
	bool recheckSlot(const CChildSlot& slot);
	bool isStillShared(const CGenericConstituent& child, const CChildSlot& slot) const;
	static bool HoldsChildThroughSurfaceSlot(const CGenericConstituent& partner, int childId,
	                                         std::uint16_t surfaceSlot);
};

template <TCoreSide Side>
void CSharedFillersRecheck<Side>::Run()
{
	if (!conjunct.IsAlive())
		return;
	CDynamicBitSet& slots = SideOf<Side>(conjunct).SecondFilledSlots();
	for (const int index : slots) {
		if (!recheckSlot(conjunct.Model->ChildSlots[index]))
			slots.Remove(index);
	}
	if (dropped.IsEmpty())
		return;

	const CDynamicBitSet& otherSlots = SideOf<OtherSide>(conjunct).SecondFilledSlots();
	conjunct.SecondFilledSlots = slots;
	conjunct.SecondFilledSlots.Unite(otherSlots);
	// A child may leave one slot and stay in another: if 8 goes from slot 2 but stays in slot 5,
	// kept takes it out of dropped. The rest are removed only if no slot filled from the other
	// side shares them either.
	dropped.Subtract(kept);
	for (const int id : dropped) {
		if (std::ranges::none_of(otherSlots, [&](int index) { return conjunct.SlotFillerTable.IsShared(id, index); }))
			conjunct.SecondChildren.Remove(id);
	}
}

// False when the slot has no shared filler left on this side.
template <TCoreSide Side>
bool CSharedFillersRecheck<Side>::recheckSlot(const CChildSlot& slot)
{
	bool isFilled = false;
	for (const int id : conjunct.SecondChildren) {
		if (!conjunct.SlotFillerTable.IsShared(id, slot.Index))
			continue;
		const CGenericConstituent& child = conjunct.Graph->GetConstituent(id);
		// A child that lies on the other side alone isn't judged in this run: it stays shared but
		// doesn't make the slot count as filled here.
		if (!liesOn(Side, child)) {
			kept.Add(id);
		} else if (isStillShared(child, slot)) {
			kept.Add(id);
			isFilled = true;
		} else {
			conjunct.SlotFillerTable.UnmarkShared(id, slot.Index);
			dropped.Add(id);
		}
	}
	return isFilled;
}

template <TCoreSide Side>
bool CSharedFillersRecheck<Side>::isStillShared(const CGenericConstituent& child, const CChildSlot& slot) const
{
	const std::span<const std::uint32_t> sharingRules = slot.GetSlot().GetConjunctionRules().Words();
	if (!SideOf<Side>(conjunct).RulesWithConjuncts().Intersects(sharingRules))
		return false;
	// Without width a child lies on both sides, and may have come from the other one.
	if (liesOn(OtherSide, child) && SideOf<OtherSide>(conjunct).SecondFilledSlots().Contains(slot.Index))
		return true;
	// The partner may have the child as its own or share it in turn, so a dependent can pass along
	// a chain. OtherSide is the partner's side that faces this conjunct: for a left partner, its
	// rules with conjuncts on the right.
	return std::ranges::any_of(SideOf<Side>(conjunct).Conjuncts(), [&](int id) {
		const CGenericConstituent& partner = conjunct.Graph->GetConstituent(id);
		return partner.IsAlive() &&
		       (partner.Children.Contains(child.Id) || partner.SecondChildren.Contains(child.Id)) &&
		       SideOf<OtherSide>(partner).RulesWithConjuncts().Intersects(sharingRules) &&
		       HoldsChildThroughSurfaceSlot(partner, child.Id, slot.GetSlotNumber());
	});
}

template <TCoreSide Side>
bool CSharedFillersRecheck<Side>::HoldsChildThroughSurfaceSlot(const CGenericConstituent& partner, int childId,
                                                               std::uint16_t surfaceSlot)
{
	// Slot indices belong to one model, and the partner may have another, so the two are matched
	// by the number of the surface slot.
	return std::ranges::any_of(partner.Model->GetChildSlotsBySlot(surfaceSlot), [&](int index) {
		return partner.IsAttached(childId, index) || partner.SlotFillerTable.IsShared(childId, index);
	});
}

} // namespace

void CGenericConstituent::RecheckLeftSharedFillers() { CSharedFillersRecheck<TCoreSide::Left>(*this).Run(); }

void CGenericConstituent::RecheckRightSharedFillers() { CSharedFillersRecheck<TCoreSide::Right>(*this).Run(); }
