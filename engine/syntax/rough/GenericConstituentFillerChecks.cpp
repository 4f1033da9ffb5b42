// What a rough constituent asks of another before it takes it as the filler of a slot. The checks run for every pair of
// neighbours and every slot, so the cheap ones come first.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/Punctuator.h"
#include "syntax/rough/BracketCompatibility.h"
#include "syntax/rough/ConstituentSide.h"

namespace {

// The slot decides, so at one and the same edge a pair may have a punctuator for one slot and none
// for another.
CLogCoordSystem::TBrackets getBracketsAtFillerEdge(const CSurfaceSlot& slot)
{
	return slot.LooksPastBrackets() ? CLogCoordSystem::TBrackets::All : CLogCoordSystem::TBrackets::NotIgnorable;
}

// A child in a slot on one side of its parent.
template <TCoreSide Side>
class CFillerOnSide {
public:
	CFillerOnSide(const CGenericConstituent& parent, const CGenericConstituent& child, const CGenericChildSlot& slot,
	              const CSurfaceSlot& surfaceSlot)
		: parent(parent), child(child), slot{slot}, surfaceSlot(surfaceSlot)
	{
	}

	// By what is known of the two before any child is attached.
	bool CanStandHere() const
	{
		// The part of the child nearest to the parent must already end at or before the core edge,
		// seen from outside, and the slot must have an order rank on this side.
		if (!TOutwards::IsAtOrBeyond(childInner().ExtendedEdge(), parentSide().CoreEdge()) || !slot.Ranks().Exist())
			return false;
		// Zero means no restriction. Otherwise one common bit is enough: 0110 goes with 0010 but
		// not with 1000.
		if (parent.OrderRanks != 0 && (parent.OrderRanks & slot.RankVariants()) == 0)
			return false;
		if (!hasInnerPunctuatorOnTheWay())
			return false;
		// Distance rejects only when no conjunct can come between, because a chain of conjuncts
		// may bridge any distance.
		if (parent.Graph->CutoffByCoreDistance && parent.GetWordDistance(child) > slot.GetMaxWordDistance(child) &&
		    !mayConjunctStandBetween())
			return false;
		// Where the two cores touch there is no room for a conjunct between them, so the child
		// must be able to do without one on its inner side.
		return parentSide().CoreEdge() != childInner().CoreEdge() || canDoWithoutInnerConjunct();
	}

	// The two meet at some position, and agree when the child reaches as far as that.
	bool MeetsParentAndAgrees() const
	{
		// IsAdjacentOnly speaks for the left side and IsAdjacentOnly2 for the right; either closes
		// its side to fillers of inner slots.
		if (surfaceSlot.IsInner() && OnSide<Side>(parent.IsAdjacentOnly, parent.IsAdjacentOnly2))
			return false;
		// Has to be known first: it lifts the limit of distance, may raise the bound of ranks and
		// decides which conjunct values count.
		const TCoordination coordination = findCoordination();
		if (coordination == TCoordination::None && isTooFar())
			return false;

		// The walk goes outwards over the gaps that both can reach. On the left, with a core edge
		// at 8, a parent reaching to 3 and a child whose right edge may be anywhere from 5 to 9,
		// it visits 8, 7, 6 and 5.
		const int nearest = TOutwards::Outer(surfaceSlot.IsInner() ? parentSide().Limit() : parentSide().CoreEdge(),
		                                     childInner().FarthestEdge());
		const int farthest = TOutwards::Inner(childInner().ExtendedEdge(), parentSide().FarthestEdge());
		const int rankBound = getRankBound(coordination);
		for (int position = nearest; TOutwards::IsAtOrBeyond(farthest, position); position += TOutwards::Step) {
			// Comes before the tests of punctuators and values because it needs only lookups: the
			// rank of the parent must be below the bound, and both must have an edge here.
			if (parentSide().Distances()[position] >= rankBound || !parentSide().Positions().Contains(position) ||
			    !childInner().Positions().Contains(position))
				continue;
			// For such a slot a common edge is enough; neither punctuators nor agreement are asked
			// for.
			if (instance().IsEmergencySlot())
				return true;
			// Farther out the child is shorter, and has no value that it lacks here.
			if (canMeetAt(position, coordination))
				return (coordination != TCoordination::None || canDoWithoutInnerConjunct()) &&
				       agreesAt(position, coordination);
		}
		return false;
	}

	// Looks over the whole width of the child, from its inner edge to the farthest outer one, and
	// is content with a single separator. Brackets are treated as the slot demands, whereas the
	// growth of extents always uses all of them.
	bool HasOuterSeparator() const
	{
		const auto isSeparated = [&](int position) {
			return (childOuter().GetEdgePunctuators(position, getBracketsAtFillerEdge(surfaceSlot)) &
			        slot.OuterPunctuators()) != 0 ||
			       child.PositionFlags[position] != 0;
		};
		return parentSide().CanHave(child) &&
		       TOutwards::Stretch(childInner().ExtendedEdge(), childOuter().FarthestEdge()).Any(isSeparated);
	}

private:
	using TOutwards = COutwards<Side>;
	static constexpr TCoreSide Opposite = OppositeSide(Side);

	// Whether the child has a conjunct nearer to the core that is a child of the parent, and may then share its slot.
	enum class TCoordination { None, WithChild, InFilledSlot };

	// References only, so an object must not outlive the check that builds it.
	const CGenericConstituent& parent;
	const CGenericConstituent& child;
	const CChildSlotSide<Side> slot;
	const CSurfaceSlot& surfaceSlot;

	auto parentSide() const { return SideOf<Side>(parent); }
	auto childInner() const { return SideOf<Opposite>(child); }
	auto childOuter() const { return SideOf<Side>(child); }
	const CSurfaceSlotInstance& instance() const { return *slot.Whole.SlotInstance; }
	const CLogCoordSystem& coords() const { return *parent.Graph->LogCoords; }

	// A necessary condition only: some gap between the two has a punctuator that the slot allows,
	// be it absorbed by a bracket. Which position it serves is left to MeetsParentAndAgrees.
	bool hasInnerPunctuatorOnTheWay() const
	{
		const auto hasOne = [&](int position) {
			const CLogCoordPosition& gap = coords().GetPosition(position);
			return ((gap.Punctuators | gap.BracketAbsorbedPunctuators) & slot.InnerPunctuators()) != 0;
		};
		if (TOutwards::Stretch(parentSide().Limit(), childInner().ExtendedEdge()).Any(hasOne))
			return true;
		if (!parent.HasCore())
			return false;
		// Brackets at the core edge of the parent may imply the punctuator that no gap shows:
		// closing ones for a child on the left, opening ones for a child on the right.
		const int edge = parentSide().CoreEdge();
		constexpr auto all = CLogCoordSystem::TBrackets::All;
		const std::uint32_t implied = Side == TCoreSide::Left ? coords().GetClosingPunctuators(edge, edge, all)
		                                                      : coords().GetOpeningPunctuators(edge, edge, all);
		return (implied & slot.InnerPunctuators()) != 0;
	}

	// One of the child, or one of the parent with which it shares the child: then distances tell nothing.
	bool mayConjunctStandBetween() const
	{
		return (MayHaveConjunctAsFiller(slot.Whole) &&
		        child.GrammarValue.HasOtherValuesInCategory(childInner().GetNoConjunctGrammeme())) ||
		       (surfaceSlot.CanBeCommonInConjunction() &&
		        parent.GrammarValue.HasOtherValuesInCategory(parentSide().GetNoConjunctGrammeme()));
	}

	// Not the opposite of mayConjunctStandBetween: a child still undecided between having a
	// conjunct and having none passes both.
	bool canDoWithoutInnerConjunct() const
	{
		return child.GrammarValue.AllowsGrammeme(childInner().GetNoConjunctGrammeme());
	}

	TCoordination findCoordination() const
	{
		if (!MayHaveConjunctAsFiller(slot.Whole) || !hasInnerConjunctAmongChildren())
			return TCoordination::None;
		// Sharing the slot needs two things: the slot is already filled on this side, and the
		// child has rules with conjuncts on its inner side. Otherwise the conjunct only lifts the
		// limit of distance and adds its values.
		return parentSide().FilledSlots().Contains(slot.Whole.Index) && !childInner().RulesWithConjuncts().IsEmpty()
		           ? TCoordination::InFilledSlot
		           : TCoordination::WithChild;
	}

	bool hasInnerConjunctAmongChildren() const
	{
		// Inside of brackets a child is on both sides.
		if (SideOf<Opposite>(parent).CanHave(child))
			return childInner().Conjuncts().Intersects(parent.Children);
		// Outside of brackets the conjunct must also be a neighbour on this side; one attached to
		// the parent elsewhere does not count.
		return parentSide().CanHave(child) &&
		       HaveCommonMember(childInner().Conjuncts(), parent.Children, parentSide().Neighbours());
	}

	bool isTooFar() const
	{
		// The lower of the two limits holds: with 10 in the settings and 6 for the slot, a
		// distance of 6 passes and 7 does not. CanStandHere has compared with the limit of the
		// slot alone.
		return parent.Graph->CutoffByCoreDistance && !surfaceSlot.IsInner() &&
		       parent.GetWordDistance(child) >
		           std::min(parent.Graph->Settings.MaxAttachmentDistance, slot.GetMaxWordDistance(child));
	}

	// What stands nearer to the core must have a lower rank; a conjunct in the same slot has the same.
	int getRankBound(TCoordination coordination) const
	{
		const COrderRankRecord::CRanks& ranks = slot.Ranks();
		// With Rank and From both 3, the bound is 4 for a conjunct in the same slot, so an edge of
		// rank 3 is still open to it. For any other child the bound is 3 and only ranks up to 2
		// pass.
		return coordination == TCoordination::InFilledSlot ? std::max<int>(ranks.Rank + 1, ranks.From) : ranks.From;
	}

	bool canMeetAt(int position, TCoordination coordination) const
	{
		// Here a conjunct continues a chain. The flags of the child then count as separators of
		// conjuncts, and a slot that continues chains needs no punctuator at all.
		if (coordination != TCoordination::None && position != parentSide().Limit() &&
		    child.PositionFlags[position] != 0) {
			return surfaceSlot.ContinuesChain() ||
			       (getInnerPunctuatorsAt(position) != 0 && isAllAccountedFor(position, child.PositionFlags[position]));
		}
		// The loop may have let the position through by the raised bound for a filled slot.
		// Outside of a chain the stricter one applies again.
		if (parentSide().Distances()[position] >= slot.Ranks().From)
			return false;
		const std::uint32_t punctuators = getInnerPunctuatorsAt(position);
		return punctuators != 0 && areWrittenIfOptional(punctuators, position) && isAllAccountedFor(position, 0);
	}

	std::uint32_t getInnerPunctuatorsAt(int position) const
	{
		// The child ends with the brackets that it stands in, or meets a parent of no width.
		if (position == SideOf<Opposite>(parent).CoreEdge() && position == childInner().ExtendedEdge())
			return childInner().GetEdgePunctuators(position, getBracketsAtFillerEdge(surfaceSlot)) &
			       slot.InnerPunctuators();

		using enum CLogCoordSystem::TBrackets;
		// The span runs from the core begin of whichever stands first in the text to the core end
		// of the other, hence the exchange of parent and child by side.
		return coords().GetPunctuatorMask(position, OnSide<Side>(child, parent).CoreBegin,
		                                  OnSide<Side>(parent, child).CoreEnd,
		                                  surfaceSlot.LooksPastBrackets() ? Ignorable : None) &
		       slot.InnerPunctuators();
	}

	// Those that join the parts of words can't be merely implied.
	bool areWrittenIfOptional(std::uint32_t punctuators, int position) const
	{
		// One punctuator that is not optional is enough. If all are optional, at least one must
		// really stand in a gap between the meeting point and the core of the parent, both ends
		// included.
		if ((punctuators & ~parent.Graph->Dictionary.Header().OptionalPunctuators) != 0)
			return true;
		const int edge = parentSide().CoreEdge();
		return CPositionStretch{std::min(position, edge), std::max(position, edge)}.Any(
			[&](int between) { return (coords().GetPosition(between).Punctuators & punctuators) != 0; });
	}

	bool isAllAccountedFor(int position, std::uint32_t conjunctSeparators) const
	{
		// At its core edge the parent has nothing between itself and the child that would need an
		// explanation.
		if (parent.HasCore() && position == parentSide().CoreEdge())
			return true;
		// The gap may be explained from several sources together: what either side has gathered at
		// this edge, the empty punctuator, the slot itself and, where a conjunct may fill it, the
		// conjunctions of the child.
		return coords().GetPosition(position).IsAccountedFor(
			parentSide().PunctuationMasks()[position] | childInner().PunctuationMasks()[position] |
			GetPunctuatorSet(parent.Graph->Dictionary.Header().EmptyPunctuator) | slot.InnerPunctuators() |
			conjunctSeparators | (MayHaveConjunctAsFiller(slot.Whole) ? childInner().ConjunctionFlags() : 0));
	}

	bool agreesAt(int position, TCoordination coordination) const
	{
		// Saves building the value for the position when the value that the model keeps for slots
		// already agrees.
		if (instance().CheckFillerGrammarValue(child.Model->SlotValue, parent.GrammarValue))
			return true;
		CGrammarValueSet value = getChildValueUpTo(position, coordination);
		// Tested twice on purpose: the first test rejects before the paradigm is consulted, and
		// the second is needed because the filter may remove the very values that agreed.
		if (!instance().CheckFillerGrammarValue(value, parent.GrammarValue))
			return false;
		child.Model->FilterGrammarValueByParadigm(value);
		return instance().CheckFillerGrammarValue(value, parent.GrammarValue);
	}

	// On its outer side it may reach as far as it likes.
	CGrammarValueSet getChildValueUpTo(int position, TCoordination coordination) const
	{
		// On the inner side only the values count that the child has when it reaches just as far
		// as the position, so what a child of its own opens nearer to the parent is left out.
		const auto inner = childInner();
		CGrammarValueSet value = childOuter().GrammarValues().GetLastValue();
		if (MayHaveConjunctAsFiller(slot.Whole))
			value.Unite(childOuter().ConjunctGrammarValues().GetLastValue());
		value.Unite(inner.GrammarValues().GetValueAt(inner.ExtentAt(position)));
		if (coordination != TCoordination::None) {
			// In a filled slot the chain may run up to the limit of the parent; otherwise conjunct
			// values are taken only at the inner extended edge of the child.
			const int chainEdge =
				coordination == TCoordination::InFilledSlot ? parentSide().Limit() : inner.ExtendedEdge();
			value.Unite(inner.ConjunctGrammarValues().GetValueAt(inner.ExtentAt(chainEdge)));
		}
		// The steps may hold values that the paradigm does not admit; ChildGrammarValue has been
		// filtered by it.
		value.Intersect(child.ChildGrammarValue);
		return value;
	}
};

using CLeftFiller = CFillerOnSide<TCoreSide::Left>;
using CRightFiller = CFillerOnSide<TCoreSide::Right>;

// An idiom may be bound to some slots, from which its root may also have moved.
bool canIdiomFillSlot(const CCollocation& idiom, const CSurfaceSlot& slot, const CDynamicBitSet& activeSlots)
{
	const CItemRestriction<std::uint16_t> boundTo = idiom.GetRootItem().GetSurfaceSlots();
	// An idiom bound to slot 12 may fill slot 30 if 12 is among the movement sources of 30 and is
	// itself active.
	return boundTo.Allows(slot.GetNumber()) || std::ranges::any_of(boundTo, [&](std::uint16_t source) {
			   return slot.GetMovementSources().Contains(source) && activeSlots.Contains(source);
		   });
}

bool ClassAllowsSlot(const CGenericConstituent& child, const CSurfaceSlot& slot)
{
	// A single class outside of the restricted ones frees the child from this check.
	if (!child.LexicalClasses.IsSubsetOf(child.Model->Family->ClassesWithRestrictedIdioms))
		return true;
	// One idiom of one class that fits the slot is enough.
	return std::ranges::any_of(child.LexicalClasses, [&](int index) {
		return std::ranges::any_of(child.Model->GetClass(index).GetIdioms(), [&](const CCollocation* idiom) {
			return canIdiomFillSlot(*idiom, slot, child.Graph->ActiveSlots);
		});
	});
}

} // namespace

bool CGenericConstituent::CanFillSlot(const CGenericConstituent& child, const CChildSlot& slot) const
{
	// Bit set lookups and positions go first and drop most pairs before any grammar value is
	// compared.
	if (&child == this || !slot.IsLive() || !child.Model->CandidateSlots.Contains(slot.GetSlotNumber()) ||
	    !slot.Classes.Intersects(LexicalClasses) || !CanStandAtSlotSide(child, slot))
		return false;

	const CSurfaceSlotInstance& instance = *slot.SlotInstance;
	const CSurfaceSlot& surfaceSlot = instance.GetSlot();
	if (instance.GetRequiredClass() != UndefinedClass && !child.Model->HasClassId(instance.GetRequiredClass()))
		return false;
	if (surfaceSlot.IsReduplication() && !SharesRestrictedClass(child))
		return false;
	// Compares the values known so far, whatever the position; CheckSlotAgreement asks again for
	// the place where the two meet. Emergency slots are refused here however well the child fits.
	return instance.CheckFillerGrammarValue(child.GrammarValue, GrammarValue) &&
	       slot.AcceptsFillerClasses(*child.Model, child.LexicalClasses) &&
	       Model->CheckSlotAgreementForms(slot, child.GrammarValue) &&
	       (!surfaceSlot.IsInner() || CheckBracketedParentCompatibility(*this, child)) &&
	       ClassAllowsSlot(child, surfaceSlot) && !instance.IsEmergencySlot();
}

bool CGenericConstituent::CanStandAtSlotSide(const CGenericConstituent& child, const CChildSlot& slot) const
{
	// The child must stand in the same hyphenoid as this constituent or belong to the hyphenoid
	// that this constituent is.
	if (child.HyphenoidId != HyphenoidId && child.HyphenoidId != Id)
		return false;
	const CSurfaceSlot& surfaceSlot = slot.GetSlot();
	if (surfaceSlot.IsInner()) {
		// The child must lie within the core with its extended edges: for a core 4..9, a child
		// 4..9 passes and 3..7 does not. A hyphenoid takes only its own parts.
		return IsBracketed() && child.ExtendedBegin >= CoreBegin && child.ExtendedEnd <= CoreEnd &&
		       (!IsHyphenoid || child.HyphenoidId == Id);
	}
	return CLeftFiller(*this, child, slot, surfaceSlot).CanStandHere() ||
	       CRightFiller(*this, child, slot, surfaceSlot).CanStandHere();
}

bool CGenericConstituent::SharesRestrictedClass(const CGenericConstituent& child) const
{
	// Indexes are local to a model, so index 2 here and 5 there may be the same class. Therefore
	// the class objects are compared by address, and both must be active in their models.
	return std::ranges::any_of(child.LexicalClasses, [&](int childIndex) {
		return child.Model->ActiveClasses.Contains(childIndex) && std::ranges::any_of(LexicalClasses, [&](int index) {
				   return Model->ActiveClasses.Contains(index) &&
			              &Model->GetClass(index) == &child.Model->GetClass(childIndex);
			   });
	});
}

bool CGenericConstituent::CheckSlotAgreement(const CGenericConstituent& child, int slotIndex) const
{
	const CChildSlot& slot = Model->ChildSlots[slotIndex];
	const CSurfaceSlot& surfaceSlot = slot.GetSlot();
	const CLeftFiller left(*this, child, slot, surfaceSlot);
	const CRightFiller right(*this, child, slot, surfaceSlot);
	// A child inside of brackets may meet the core from either side, so no side is asked whether
	// it can have the child.
	if (surfaceSlot.IsInner())
		return left.MeetsParentAndAgrees() || right.MeetsParentAndAgrees();
	// The expression is tested once on the whole value of the child, which spares the walk over
	// positions when it fails. Each side is then tried only if the child can stand there.
	return CGrammarValueExpression::IsSatisfied(slot.SlotInstance->GetFillerExpression(), child.ChildGrammarValue) &&
	       ((CanHaveOnLeft(child) && left.MeetsParentAndAgrees()) ||
	        (CanHaveOnRight(child) && right.MeetsParentAndAgrees()));
}

bool CGenericConstituent::HasSeparatorBetween(const CGenericConstituent& child, const CChildSlot& slot) const
{
	// One separated side is enough, and a side that can't have the child answers no by itself.
	const CSurfaceSlot& surfaceSlot = slot.GetSlot();
	return CLeftFiller(*this, child, slot, surfaceSlot).HasOuterSeparator() ||
	       CRightFiller(*this, child, slot, surfaceSlot).HasOuterSeparator();
}
