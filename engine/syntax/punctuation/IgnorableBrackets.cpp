/*
 * Finds the ignorable brackets that have one end at a given position of a parent and judges by its
 * children whether they matter there. The child with its edge at the position is found first, as
 * its slot can rule out all brackets; then each bracket's far end is compared with the parent, its
 * core and the child it falls into. The survivors become punctuators of a request, priced by
 * whether they are confirmed. The side is a template argument, and the worked positions below are
 * for the left one.
 */
#include "syntax/punctuation/IgnorableBrackets.h"

#include "syntax/models/QualityCalculator.h"
#include "syntax/punctuation/PreciseChildEdge.h"

namespace {

// Of the brackets whose left, or right, one stands at a position. That is their near edge, the other their far one.
template <TCoreSide Side>
class CIgnorableBracketFinder {
public:
	CIgnorableBracketFinder(const CPreciseConstituent& parent, int position) : parent(parent), position(position) {}

	CBracketArcs Collect()
	{
		const CGLD<CBracketPunctuators>& all = parent.GetLogCoords().GetBrackets();
		const auto& here = Side == TCoreSide::Left ? all.GetOutgoing(position) : all.GetIncoming(position);
		if (here.empty())
			return {};
		findNearSlot();
		// A strict slot whose child starts at or behind the end of the parent's core allows no
		// brackets, so none need be judged.
		if (isNearSlotStrict && CFar::IsAtOrBeyond(position, CFarEdge{parent}.CorePosition()))
			return {};

		CBracketArcs arcs;
		for (const CBracketPunctuators* const brackets : here) {
			const TVerdict verdict = brackets->IsIgnorable ? judge(*brackets) : TVerdict::Irrelevant;
			// One such bracket empties the whole result, including arcs already collected from
			// earlier ones.
			if (verdict == TVerdict::ExcludesAll)
				return {};
			if (verdict != TVerdict::Irrelevant)
				arcs.push_back({brackets, verdict == TVerdict::Confirmed});
		}
		return arcs;
	}

private:
	enum class TVerdict { Irrelevant, Unconfirmed, Confirmed, ExcludesAll };
	static constexpr TCoreSide FarSide = OppositeSide(Side);
	static constexpr int NoSlot = CPreciseConstituent::NoSlot;
	using CNearEdge = CPreciseEdge<Side>;
	using CFarEdge = CPreciseEdge<FarSide>;
	using CFar = COutwards<FarSide>;

	const CPreciseConstituent& parent;
	const int position;
	int nearSlot = NoSlot;         // whose child has its edge at the position
	bool isNearSlotStrict = false; // it doesn't look past brackets

	// From the near side of the parent to its far side.
	int slotInOrder(int index) const { return Side == TCoreSide::Left ? index : parent.ChildCount() - 1 - index; }

	void findNearSlot()
	{
		// There is no break: if several children have their edge here, the one farthest from the
		// near side is kept, while a single strict slot among them is enough to set the flag.
		for (int i = 0; i < parent.ChildCount(); ++i) {
			const CPreciseChildEdge<Side> edge{parent, slotInOrder(i)};
			if (edge.Position() == position) {
				nearSlot = edge.Slot;
				isNearSlotStrict |= !edge.SurfaceSlot().LooksPastBrackets();
			}
		}
	}

	// Whose child has the position between its core and its far edge.
	int findFarSlot(int farPosition) const
	{
		// A child with its core ending at 5 and its own end at 8 matches a far bracket anywhere
		// from 5 to 8. The first match from the near side wins.
		for (int i = 0; i < parent.ChildCount(); ++i) {
			const CFarEdge child{parent.GetChild(slotInOrder(i))};
			if (CFar::IsAtOrBeyond(farPosition, child.CorePosition()) &&
			    CFar::IsAtOrBeyond(child.Position(), farPosition))
				return slotInOrder(i);
		}
		return NoSlot;
	}

	// Whether the bracket on one side is a part of the word in a slot.
	template <TCoreSide Edge>
	bool belongsToWord(const CBracketPunctuators& brackets, int slot) const
	{
		// Compared by nodes of the lexical structure, not by positions, so that a bracket inside
		// the word's own arc is told from one beside it. A coreless child has no word to own it.
		const CPreciseConstituent& child = parent.GetChild(slot);
		return !child.IsCoreless() &&
		       CPreciseEdge<Edge>{child}.CoreNode() == OnSide<Edge>(brackets.BeginNode, brackets.EndNode);
	}

	// For a parent from 3 to 7, brackets from 2 to 7 enclose it whole and are no matter of its
	// children. For a bracketed parent, those reaching outside its core arc are left out as well.
	bool belongsElsewhere(const CBracketPunctuators& brackets) const
	{
		if (brackets.Begin <= parent.Begin && brackets.End >= parent.End)
			return true;
		if (parent.IsBracketed &&
		    (brackets.BeginNode < parent.GetCoreArc()->Begin || brackets.EndNode > parent.GetCoreArc()->End))
			return true;
		return nearSlot != NoSlot && belongsToWord<Side>(brackets, nearSlot);
	}

	TVerdict judge(const CBracketPunctuators& brackets) const
	{
		if (belongsElsewhere(brackets))
			return TVerdict::Irrelevant;

		const int farPosition = OnSide<FarSide>(brackets.Begin, brackets.End);
		const CFarEdge whole{parent};
		// With a parent ending at 8 and its core at 4, brackets from 6 to 10 start behind the core
		// and run out of the parent, so they stay possible but unconfirmed. Had they started
		// before the core, no child would reach 10 and they would be irrelevant.
		const bool leavesParent =
			!CFar::IsAtOrBeyond(whole.Position(), farPosition) && CFar::IsAtOrBeyond(position, whole.CorePosition());
		if (leavesParent || (farPosition == whole.CorePosition() && !parent.IsBracketed))
			return TVerdict::Unconfirmed;

		const CPreciseChildEdge<FarSide> farEdge{parent, findFarSlot(farPosition)};
		// Must come before any other use of the edge, since its position and slot are read from
		// the parent's children by this index.
		if (farEdge.Slot == NoSlot)
			return TVerdict::Irrelevant;
		// The far bracket falls inside the child, behind its core, so it cuts the child instead of
		// closing after it.
		if (farEdge.Position() != farPosition)
			return TVerdict::Unconfirmed;
		if (isNearSlotStrict &&
		    (!farEdge.SurfaceSlot().LooksPastBrackets() || belongsToWord<FarSide>(brackets, farEdge.Slot)))
			return TVerdict::ExcludesAll;
		// Confirmation takes children of one conjunction group at both ends, or a single child,
		// and a near bracket that doesn't stand right at the near edge of the core.
		const bool holdsOneChain = nearSlot != NoSlot && parent.AreInOneConjunctionGroup(nearSlot, farEdge.Slot);
		return holdsOneChain && position != CNearEdge{parent}.CorePosition() ? TVerdict::Confirmed
		                                                                     : TVerdict::Unconfirmed;
	}
};

} // namespace

template <TCoreSide Side>
CBracketArcs CollectBracketArcs(const CPreciseConstituent& parent, int position)
{
	return CIgnorableBracketFinder<Side>(parent, position).Collect();
}

// Each of the two brackets brings half of the quality of their construction.
template <TCoreSide Side>
void AddBracketArcVariants(const CPreciseConstituent& parent, int position, CPunctuatorsRequest& request)
{
	for (const CBracketArc& arc : CollectBracketArcs<Side>(parent, position)) {
		const CQualityParameters& parameters = parent.GetQualityCalculator().Parameters();
		const CBracketedConstruction& construction = *arc.Brackets->Construction;
		// A construction worth 10 units brings 5 here, plus the penalty for an ignorable bracket;
		// an unconfirmed arc gets the suspicious penalty on top.
		const CQuality quality = CQuality(construction.GetQuality().Units() / 2) + parameters.IgnorableBracketPenalty +
		                         (arc.IsConfirmed ? CQuality() : parameters.SuspiciousIgnorableBracketPenalty);
		request.AddPunctuators(GetPunctuatorSet(CPreciseEdge<Side>::BracketOf(construction)), quality);
	}
}

// The header only declares these templates, so both sides must be instantiated here for other
// translation units to link.
template CBracketArcs CollectBracketArcs<TCoreSide::Left>(const CPreciseConstituent&, int);
template CBracketArcs CollectBracketArcs<TCoreSide::Right>(const CPreciseConstituent&, int);
template void AddBracketArcVariants<TCoreSide::Left>(const CPreciseConstituent&, int, CPunctuatorsRequest&);
template void AddBracketArcVariants<TCoreSide::Right>(const CPreciseConstituent&, int, CPunctuatorsRequest&);
