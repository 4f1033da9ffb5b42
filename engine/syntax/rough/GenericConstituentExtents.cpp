// How far a rough constituent reaches with a new child, and all above it with it: where their edges may be now, with
// which punctuators and after children of which rank.

#include "syntax/rough/ConstituentSide.h"

namespace {

// Answers whether the position, or one of its punctuators, is new.
template <TCoreSide Side>
bool addEdgePosition(CGenericConstituent& constituent, int position, std::uint32_t punctuators)
{
	// Positions, masks and distances belong to one side of the constituent, so the same gap can be
	// a known begin and still be new as an end.
	const auto side = SideOf<Side>(constituent);
	std::uint32_t& known = side.PunctuationMasks()[position];
	const bool isAtCore = position == side.CoreEdge();
	// Off the core edge the mask alone decides. With known bits 0101, a call with 0100 changes
	// nothing, while 0110 brings the new bit 0010. A position without punctuators is therefore not
	// added there. At the core edge the mask is not consulted, and only membership counts.
	if (isAtCore ? side.Positions().Contains(position) : (punctuators & ~known) == 0)
		return false;
	side.Positions().Add(position);
	if (!isAtCore)
		known |= punctuators;
	side.StampEdges();
	return true;
}

// Ranks only ever go down here, so a repeated call is harmless and the stamp moves only on a real
// change. An empty stretch changes nothing.
template <TCoreSide Side>
void lowerEdgeRanks(CGenericConstituent& constituent, CPositionStretch stretch, std::int16_t rank)
{
	const auto side = SideOf<Side>(constituent);
	// The rank of a child inside of brackets says nothing about those outside.
	if (rank >= CGenericConstituent::InnerEdgeDistance && rank < 0)
		stretch = stretch.Within(COutwards<Side>::Stretch(OnSide<Side>(stretch.Last, stretch.First), side.CoreEdge()));
	// For such an inner rank the part beyond the core edge has been cut off: on the left, with the
	// core edge at 5, a stretch 3..7 becomes 5..7.
	for (int position = stretch.First; position <= stretch.Last; ++position) {
		if (rank < side.Distances()[position]) {
			side.Distances()[position] = rank;
			side.StampDistances();
		}
	}
}

// One side of a parent grows over a child.
template <TCoreSide Side>
class CExtentGrowth {
public:
	CExtentGrowth(CGenericConstituent& parent, const CGenericConstituent& child, const CGenericChildSlot& slot)
		: parent(parent), child(child), slot{slot}
	{
	}

	// For the first contact of parent and child. The values that the child opens hold from the
	// extent of its nearest edge on, not for a shorter parent.
	void ExtendOverNewChild()
	{
		extend([](int) { return true; });
		if (parent.UpdateGrammarValueSteps(parentSide().GrammarValues(), parentSide().ExtentAt(getNearestEdge()),
		                                   slot.Whole, child.GrammarValue))
			parent.GrammarValueStamp = graph().PassNumber;
		// The conjuncts that may share the filler are sought on the other side of the parent from
		// it.
		if (!slot.Whole.GetSlot().CanBeCommonInConjunction())
			return;
		if (Side == TCoreSide::Left)
			parent.ShareFillerWithRightConjuncts(child, slot.Whole);
		else
			parent.ShareFillerWithLeftConjuncts(child, slot.Whole);
	}

	// For a child attached before that has since gained the given positions. Only edges and ranks
	// are renewed; the grammar value steps and the sharing with conjuncts are not repeated.
	void ExtendAgain(const CDynamicBitSet& positions)
	{
		extend([&](int position) { return positions.Contains(position); });
	}

private:
	using TOutwards = COutwards<Side>;
	static constexpr TCoreSide Opposite = OppositeSide(Side);

	CGenericConstituent& parent;
	const CGenericConstituent& child;
	const CChildSlotSide<Side> slot;
	// What the parent gained in this growth. It bounds what is passed on to the ancestors and
	// tells their old edges from the new ones.
	CDynamicBitSet newEdges;

	const CGenericConstituentsGraph& graph() const { return *parent.Graph; }
	auto parentSide() const { return SideOf<Side>(parent); }
	auto childOuter() const { return SideOf<Side>(child); }
	auto childInner() const { return SideOf<Opposite>(child); }

	// At least one step past the limit of the parent, even if the child ends nearer. On the left,
	// with the limit at 6, a child edge at 6 gives 5 and one at 4 gives 4.
	int getNearestEdge() const
	{
		return TOutwards::Outer(childOuter().ExtendedEdge(), parentSide().Limit() + TOutwards::Step);
	}

	// Nothing grows out of the brackets or the hyphenoid that it stands in.
	int getFarthestEdge() const
	{
		// The bounds below only pull the edge inwards. If it comes to lie nearer than the nearest
		// edge, the loop in extend makes no step and the parent stays as it is.
		int edge = childOuter().FarthestEdge();
		if (slot.Whole.GetSlot().IsOfInternalClass())
			edge = TOutwards::Inner(edge, parentSide().CoreEdge());
		if (parent.HyphenoidId != CGenericConstituent::NoConstituent) {
			const CGenericConstituent& hyphenoid = graph().GetConstituent(parent.HyphenoidId);
			if (hyphenoid.IsAlive())
				edge = TOutwards::Inner(edge, SideOf<Side>(hyphenoid).CoreEdge());
		}
		return edge;
	}

	// Walks outwards over the edges of the child and takes those that are wanted and separated
	// from what follows.
	template <class TFilter>
	void extend(TFilter isWanted)
	{
		const int nearest = getNearestEdge();
		const int farthest = getFarthestEdge();
		std::optional<int> reached;
		for (int position = nearest; TOutwards::IsAtOrBeyond(farthest, position); position += TOutwards::Step) {
			if (childOuter().Positions().Contains(position) && isWanted(position) && isSeparatedAt(position)) {
				takeEdgeOfChild(position);
				// Set also where the parent knew the edge already, since this child may still
				// bring a lower rank to it.
				reached = position;
			}
		}
		// The ranks fall on the whole stretch, not only on the edges taken: on the left, edges
		// taken at 4 and 2 lower position 3 too.
		if (reached)
			lowerEdgeRanks<Side>(parent, TOutwards::Stretch(nearest, *reached), slot.Ranks().Rank);
		if (!newEdges.IsEmpty())
			spreadNewEdges();
	}

	// Flags that the child has at the position separate it by themselves; otherwise one of the
	// punctuators that the slot allows on the outer side has to be there.
	bool isSeparatedAt(int position) const
	{
		return child.PositionFlags[position] != 0 ||
		       (childOuter().GetEdgePunctuators(position, CLogCoordSystem::TBrackets::All) & slot.OuterPunctuators()) !=
		           0;
	}

	// A begin is news for the ancestors also when it only gains punctuators; an end is not.
	void takeEdgeOfChild(int position)
	{
		const std::uint32_t punctuators = childOuter().PunctuationMasks()[position] | slot.OuterPunctuators() |
		                                  childOuter().GetEdgeBrackets(position);
		if constexpr (Side == TCoreSide::Left) {
			if (addEdgePosition<Side>(parent, position, punctuators))
				newEdges.Add(position);
		} else {
			// The answer of addEdgePosition can't serve here, as it is also true for an old end
			// with a new punctuator. So membership is tested first, and the call below only
			// completes the mask.
			if (!parent.EndPositions.Contains(position)) {
				newEdges.Add(position);
				parent.EndPositions.Add(position);
				parentSide().StampEdges();
			}
			addEdgePosition<Side>(parent, position, punctuators);
		}
	}

	// Goes once through the list of ancestors without recursion. The stretch runs from the first
	// to the last new edge and may hold old ones between, so extendAncestor looks each position up
	// again.
	void spreadNewEdges()
	{
		const CPositionStretch gained{newEdges.FindNext(0), newEdges.FindLast()};
		reachAtLeast(parent, gained);
		mergePunctuationIntoPoint(parent);
		for (const int id : parent.Ancestors) {
			CGenericConstituent& ancestor = graph().GetConstituent(id);
			if (SideOf<Side>(ancestor).CanHave(parent)) {
				extendAncestor(ancestor, gained);
				mergePunctuationIntoPoint(ancestor);
			}
		}
	}

	static void reachAtLeast(CGenericConstituent& constituent, CPositionStretch edges)
	{
		// The farthest edge of a sentence is never moved from here.
		int& farthest = SideOf<Side>(constituent).FarthestEdge();
		if (!constituent.IsSentence)
			farthest = TOutwards::Outer(farthest, OnSide<Side>(edges.First, edges.Last));
	}

	void extendAncestor(CGenericConstituent& ancestor, CPositionStretch gained) const
	{
		// The ancestor must already have punctuators somewhere between its limit and the inner
		// edge of the child; without them it can't continue over the child.
		const std::uint32_t passed = getPunctuatorsUpToChild(ancestor);
		if (passed == 0)
			return;

		// A sentence has all its children inside.
		const CPositionStretch room = ancestor.IsSentence
		                                  ? CPositionStretch{ancestor.CoreBegin, ancestor.CoreEnd}
		                                  : TOutwards::Stretch(SideOf<Side>(ancestor).CoreEdge() + TOutwards::Step,
		                                                       OnSide<Side>(gained.First, gained.Last));
		// Outside of a sentence only edges past the core of the ancestor count. On the left, with
		// its core edge at 8, gained edges 3..9 leave 3..7.
		const CPositionStretch edges = gained.Within(room);
		// Of the punctuators passed on the way, only those in this set are carried on to the new
		// edges.
		const std::uint32_t spreading = passed & graph().Dictionary.Header().SkipPunctuators[0];
		for (int position = edges.First; position <= edges.Last; ++position) {
			if (newEdges.Contains(position))
				addEdgePosition<Side>(ancestor, position, spreading | parentSide().PunctuationMasks()[position]);
		}
		// The rank has to be read before reachAtLeast moves the farthest edge of the ancestor,
		// which bounds the old edges.
		lowerEdgeRanks<Side>(ancestor, edges, getRankAtOldEdges(ancestor));
		reachAtLeast(ancestor, edges);
	}

	// None: the ancestor has no edge yet that the child could continue.
	std::uint32_t getPunctuatorsUpToChild(const CGenericConstituent& ancestor) const
	{
		const auto side = SideOf<Side>(ancestor);
		const CPositionStretch between = TOutwards::Stretch(side.Limit(), childInner().ExtendedEdge());
		std::uint32_t punctuators = 0;
		for (int position = between.First; position <= between.Last; ++position)
			punctuators |= side.PunctuationMasks()[position];
		return punctuators;
	}

	// The lowest with which the ancestor reached an edge of the parent so far.
	std::int16_t getRankAtOldEdges(const CGenericConstituent& ancestor) const
	{
		const auto side = SideOf<Side>(ancestor);
		const CPositionStretch edges = TOutwards::Stretch(
			parentSide().ExtendedEdge(), TOutwards::Inner(parentSide().FarthestEdge(), side.FarthestEdge()));
		// Remains so if the two share no old edge.
		std::int16_t rank = CGenericConstituent::UnreachableDistance;
		for (int position = edges.First; position <= edges.Last; ++position) {
			if (!newEdges.Contains(position))
				rank = std::min(rank, side.Distances()[position]);
		}
		return rank;
	}

	// A constituent of no width has both edges in one gap: what the child explains there is explained for the other
	// too.
	void mergePunctuationIntoPoint(CGenericConstituent& point) const
	{
		const int position = point.CoreBegin;
		if (point.CoreEnd != position || !childInner().CanHaveEdgeAt(position))
			return;
		const CLogCoordPosition& gap = graph().LogCoords->GetPosition(position);
		// The slot must allow a punctuator of this gap on its inner side; otherwise nothing is
		// merged, not even what the child itself has explained there.
		std::uint32_t punctuators = gap.CloseOverCombinations(gap.Punctuators & slot.InnerPunctuators());
		if (punctuators == 0)
			return;
		punctuators |= childInner().PunctuationMasks()[position] | childInner().GetEdgeBrackets(position);
		const auto otherSide = SideOf<Opposite>(point);
		if ((punctuators & ~otherSide.PunctuationMasks()[position]) != 0) {
			otherSide.PunctuationMasks()[position] |= punctuators;
			otherSide.StampEdges();
		}
	}
};

// A child in a slot of an internal class grows the parent on both sides. Any other must lie wholly
// beyond the core edge, on a side where the slot has ranks.
template <TCoreSide Side>
void extendOverChildIfOnSide(CGenericConstituent& parent, const CGenericConstituent& child,
                             const CGenericChildSlot& slot)
{
	const int innerEdge = SideOf<OppositeSide(Side)>(child).ExtendedEdge();
	if (slot.GetSlot().IsOfInternalClass() ||
	    (COutwards<Side>::IsAtOrBeyond(innerEdge, SideOf<Side>(parent).CoreEdge()) &&
	     CChildSlotSide<Side>{slot}.Ranks().Exist()))
		CExtentGrowth<Side>(parent, child, slot).ExtendOverNewChild();
}

template <TCoreSide Side>
void markSlotFilledIfOnSide(CGenericConstituent& parent, const CGenericConstituent& child, int slotIndex)
{
	const auto side = SideOf<Side>(parent);
	// The stamp moves only when the slot is first filled on this side. CFillerOnSide reads these
	// sets to recognise a conjunct that joins a filled slot.
	if (side.CanHave(child) && !side.FilledSlots().Contains(slotIndex)) {
		side.FilledSlots().Add(slotIndex);
		side.StampEdges();
	}
}

template <TCoreSide Side>
void reextendParentsOnSide(const CGenericConstituent& child, const CDynamicBitSet& positions)
{
	constexpr TCoreSide opposite = OppositeSide(Side);
	const int innerEdge = SideOf<opposite>(child).CoreEdge();
	for (const int id : child.Parents) {
		CGenericConstituent& parent = child.Graph->GetConstituent(id);
		const bool isOutside = COutwards<Side>::IsAtOrBeyond(innerEdge, SideOf<Side>(parent).CoreEdge());
		// A parent in brackets is also kept when the child stands inside. For the left side and a
		// core 4..10, a child core ending at 7 passes here, though it would be skipped without
		// brackets.
		if (parent.IsBracketed() ? !COutwards<Side>::IsAtOrBeyond(innerEdge, SideOf<opposite>(parent).CoreEdge())
		                         : !isOutside)
			continue;
		// One child may be attached in several slots, and each has its own ranks and punctuators.
		for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
			if (!parent.IsAttached(child.Id, slot.Index))
				continue;
			if (slot.GetSlot().IsOfInternalClass()) {
				CExtentGrowth<TCoreSide::Left>(parent, child, slot).ExtendAgain(positions);
				CExtentGrowth<TCoreSide::Right>(parent, child, slot).ExtendAgain(positions);
			} else if (isOutside && CChildSlotSide<Side>{slot}.Ranks().Exist()) {
				CExtentGrowth<Side>(parent, child, slot).ExtendAgain(positions);
			}
		}
	}
}

} // namespace

// Being marked on a side depends on CanHave, not on the growth, so a slot may count as filled on a
// side where no edge has moved.
void CGenericConstituent::AttachChild(const CGenericConstituent& child, const CChildSlot& slot)
{
	extendOverChildIfOnSide<TCoreSide::Left>(*this, child, slot);
	extendOverChildIfOnSide<TCoreSide::Right>(*this, child, slot);
	FilledSlots.Add(slot.Index);
	markSlotFilledIfOnSide<TCoreSide::Left>(*this, child, slot.Index);
	markSlotFilledIfOnSide<TCoreSide::Right>(*this, child, slot.Index);
}

// Called on the child that has changed; it is its parents that grow to the left.
void CGenericConstituent::ReextendToLeftChild(const CDynamicBitSet& positions)
{
	reextendParentsOnSide<TCoreSide::Left>(*this, positions);
}

// The mirror case, in which the parents grow to the right.
void CGenericConstituent::ReextendToRightChild(const CDynamicBitSet& positions)
{
	reextendParentsOnSide<TCoreSide::Right>(*this, positions);
}
