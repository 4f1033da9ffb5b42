// Intermediate constituents grow on demand, depth first: a position gets its fragments when somebody needs a path from
// it to the core, and each of those needs its child, and a path from its own inner edge. A position is tried once.

#include "syntax/intermediate/ChildPlace.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/IntermediateSide.h"

namespace {

// Brackets that begin or end together: the inner construction must be able to come first, or last, in the outer one.
bool CoreEntriesAligned(const CGenericConstituent& parent, const CGenericConstituent& child, int begin, int end)
{
	// Only two bracketed constituents can conflict here.
	if (!parent.IsBracketed() || !child.IsBracketed())
		return true;
	const auto& outerOnes = parent.GetFirstArc().BracketedConstructions;
	const auto& innerOnes = child.GetFirstArc().BracketedConstructions;
	const auto fits = [&](const CBracketedConstruction* outer, const CBracketedConstruction* inner) {
		const CConstructionTransitions states = outer->GetEmbeddedConstructionStates(inner->GetNumber());
		// Each test counts only at an edge that both share. In a parent from 2 to 9, a child at 2
		// to 5 must be able to come first, one at 5 to 9 last, one at 2 to 9 both, and one at 3 to
		// 5 passes without a test.
		return (begin != parent.CoreBegin || (outer->GetInitialStates() & states.PrevStates) != 0) &&
		       (end != parent.CoreEnd || (outer->GetFinalStates() & states.NextStates) != 0);
	};
	// One fitting pair of constructions is enough, and an empty list on either side is no
	// objection.
	return outerOnes.empty() || innerOnes.empty() || std::ranges::any_of(outerOnes, [&](const auto* outer) {
			   return std::ranges::any_of(innerOnes, [&](const auto* inner) { return fits(outer, inner); });
		   });
}

// What can be said against an arc of the mini graph before its child is built, which may take a whole subtree.
template <TCoreSide Side>
class CArcPreparation {
public:
	// Fields are initialized in the order of their declaration, and later ones read earlier ones:
	// inner needs arc, and existing is looked up with bracketParent. Keep that order when fields
	// are added or moved.
	CArcPreparation(CIntermediateConstituent& parent, const CMiniArc& arc)
		: parent(parent),
		  arc(arc),
		  roughParent(*parent.Constituent),
		  roughChild(*arc.Child->GenericConstituent),
		  slot(*arc.SurfaceSlot),
		  surfaceSlot(slot.GetSlot()),
		  inner(edge<Inner>()),
		  bracketParent(
			  CIntermediateConstituentsGraph::IsBracketMember(roughParent, roughChild, arc.LogBegin, arc.LogEnd)
				  ? &parent
				  : nullptr),
		  existing(parent.Graph->FindConstituent(roughChild.Id, bracketParent))
	{
	}

	// None for an arc that is of no use.
	CIntermediateConstituent* PrepareChild()
	{
		// A marked inner edge is either still being extended further up the call stack or has come
		// to nothing, so no path to the core can be had from it now.
		if (parent.IsInProgress(inner) || (existing != nullptr && !existing->CanReuse(arc.LogBegin, arc.LogEnd)) ||
		    !hasOuterSeparator())
			return nullptr;
		if (Side == TCoreSide::Right && surfaceSlot.IsOfInternalClass() &&
		    !CoreEntriesAligned(roughParent, roughChild, arc.LogBegin, arc.LogEnd))
			return nullptr;
		// Both findConjunct calls must come first: they set the conjunct fields that the tests
		// behind them read. The child is built only after the whole chain has passed.
		const bool isPossible = findConjunct<Side>() && findConjunct<Inner>() && HasSlotPunctuator() &&
		                        isNearEnough() && leavesRoomToFill<Inner>() && leavesRoomToFill<Side>() &&
		                        keepsOrder() && agrees();
		return isPossible ? parent.Graph->GetOrBuildConstituent(bracketParent, *arc.Child, arc.LogBegin, arc.LogEnd)
		                  : nullptr;
	}

private:
	// The child's edge that faces the parent's core. For a left child from 2 to 5 it is the right
	// one, at 5, and the outer edge is at 2.
	static constexpr TCoreSide Inner = OppositeSide(Side);

	// Whether a conjunct is possible at an edge of the child, and whether it would share the
	// child's slot.
	enum class TConjunct { None, InOtherSlot, InSameSlot };

	CIntermediateConstituent& parent;
	const CMiniArc& arc;
	const CGenericConstituent& roughParent;
	const CGenericConstituent& roughChild;
	const CGenericChildSlot& slot;
	const CSurfaceSlot& surfaceSlot;
	const int inner;
	CIntermediateConstituent* const bracketParent;
	const CIntermediateConstituent* const existing;
	TConjunct innerConjunct = TConjunct::None;
	TConjunct outerConjunct = TConjunct::None;

	template <TCoreSide Edge>
	int edge() const
	{
		return OnSide<Edge>(arc.LogBegin, arc.LogEnd);
	}
	template <TCoreSide Edge>
	TConjunct conjunct() const
	{
		return Edge == Side ? outerConjunct : innerConjunct;
	}

	bool hasOuterSeparator() const
	{
		return Side == TCoreSide::Left ? roughChild.CanTakeLeftSeparator(&roughParent, arc.LogBegin, slot)
		                               : roughChild.CanTakeRightSeparator(&roughParent, arc.LogEnd, slot);
	}

	// False when the child needs one there and can have none.
	template <TCoreSide Edge>
	bool findConjunct()
	{
		// In a slot without conjuncts both fields stay at None, and the later tests apply in full.
		if (!MayHaveConjunctAsFiller(slot))
			return true;
		// A child built before may have ruled out the edge already. Without a conjunct there, the
		// child is still possible if its grammar value admits standing without one.
		if ((existing != nullptr && existing->PositionFlags[edge<Edge>()] == 0) ||
		    !CanHaveConjunctAt<Edge>(&roughParent, roughChild, edge<Edge>()))
			return roughChild.GrammarValue.AllowsGrammeme(SideOf<Edge>(roughChild).GetNoConjunctGrammeme());
		(Edge == Side ? outerConjunct : innerConjunct) =
			HasHomogeneousConjunctionRule<Edge>(roughChild) ? TConjunct::InSameSlot : TConjunct::InOtherSlot;
		return true;
	}

	// Behind conjuncts it may stand anywhere on the way to the core.
	bool HasSlotPunctuator() const
	{
		// Without an inner conjunct, only the inner edge itself is examined. With one, the stretch
		// may begin as far in as the parent's limit on this side, and a single position with a
		// fitting punctuator is enough.
		const int nearest =
			innerConjunct == TConjunct::None ? inner : COutwards<Side>::Inner(inner, SideOf<Side>(roughParent).Limit());
		return slot.SlotInstance->IsEmergencySlot() || COutwards<Side>::Stretch(nearest, inner).Any([&](int position) {
			return (getPunctuatorsAt(position) & CChildSlotSide<Side>{slot}.InnerPunctuators()) != 0;
		});
	}

	std::uint32_t getPunctuatorsAt(int position) const
	{
		using enum CLogCoordSystem::TBrackets;
		if (MayEndWithCoreAt<Inner>(roughParent, position))
			return SideOf<Inner>(roughChild)
			    .GetEdgePunctuators(position, surfaceSlot.LooksPastBrackets() ? All : NotIgnorable);
		// The range runs from the core begin of the left one of the two to the core end of the
		// right one: for a left child at 2 to 4 and a parent at 6 to 7, from 2 to 7.
		return roughParent.Graph->LogCoords->GetPunctuatorMask(
			position, OnSide<Side>(roughChild, roughParent).CoreBegin, OnSide<Side>(roughParent, roughChild).CoreEnd,
			surfaceSlot.LooksPastBrackets() ? Ignorable : None);
	}

	bool isNearEnough() const
	{
		const CGenericConstituentsGraph& graph = *roughParent.Graph;
		// The distance counts only without an inner conjunct, with the cutoff switched on, and
		// outside internal slots. Then the stricter limit holds: with 8 for the slot and 5 for the
		// graph, a distance of 6 is too far.
		return innerConjunct != TConjunct::None || !graph.CutoffByCoreDistance || surfaceSlot.IsOfInternalClass() ||
		       roughParent.GetWordDistance(roughChild) <=
		           std::min(CChildSlotSide<Side>{slot}.GetMaxWordDistance(roughChild),
		                    graph.Settings.MaxAttachmentDistance);
	}

	// Where the parent needs more children, the slot must admit some.
	template <TCoreSide Edge>
	bool leavesRoomToFill() const
	{
		// A possible conjunct at the edge settles the matter, as does a parent that needs no child
		// beyond it.
		return conjunct<Edge>() != TConjunct::None || !NeedsChildBeyond<Edge>(roughParent, edge<Edge>()) ||
		       IsSlotRefillable(*roughParent.Model, roughParent.FilledSlots, slot);
	}

	// What stands nearer to the core must have a lower rank; a conjunct in the same slot has the same.
	bool keepsOrder() const
	{
		const COrderRankRecord::CRanks& ranks = CChildSlotSide<Side>{slot}.Ranks();
		// A negative rank sets no order on this side.
		if (ranks.From < 0)
			return true;
		// The comparison below is strict, so an equal rank passes only by raising the bound. With
		// From and Rank both 3, the bound is 3 and a distance of 3 fails; next to a conjunct in
		// the same slot it is 4, and 3 passes.
		const int bound =
			innerConjunct == TConjunct::InSameSlot ? std::max<int>(ranks.From, ranks.Rank + 1) : ranks.From;
		// The rough distance must pass in either case. The distance on the built path is compared
		// only where such a path exists.
		const std::int16_t built = PathsOf<Side>(parent).Distances()[inner];
		return SideOf<Side>(roughParent).Distances()[inner] < bound &&
		       (built == CGenericConstituent::UnreachableDistance || built < bound);
	}

	bool agrees() const
	{
		// The value is null where nothing has been built at the inner edge yet; the filler is then
		// checked against the parent's rough value instead.
		const CGrammarValueSet& built = PathsOf<Side>(parent).GrammarValues()[inner];
		if (!built.IsNull() && !HasFormCompatibleWithGrammarValue(*roughParent.Model, slot, built))
			return false;
		const std::optional<int> left = getConjunctEdge<TCoreSide::Left>();
		const std::optional<int> right = getConjunctEdge<TCoreSide::Right>();
		// A child that exists already answers from its own built paths, a new one from the rough
		// constituent.
		const CGrammarValueSet childValue =
			existing != nullptr ? existing->GetSpanGrammarValue(arc.LogBegin, arc.LogEnd, left, right)
								: roughChild.GetGrammarValueForExtent(arc.LogBegin, arc.LogEnd, left, right);
		return slot.SlotInstance->CheckFillerGrammarValue(childValue,
		                                                  built.IsNull() ? roughParent.GrammarValue : built);
	}

	template <TCoreSide Edge>
	std::optional<int> getConjunctEdge() const
	{
		// An empty result tells the grammar query that no conjunct is assumed at this edge.
		if (conjunct<Edge>() == TConjunct::None)
			return {};
		if (conjunct<Edge>() == TConjunct::InOtherSlot)
			return SideOf<Edge>(roughChild).CoreEdge();
		// In the same slot the conjuncts may stretch as far as the parent allows: to its farthest
		// edge on the outer side, to its limit on the inner one.
		return Edge == Side ? SideOf<Side>(roughParent).FarthestEdge() : SideOf<Side>(roughParent).Limit();
	}
};

// The paths of one constituent on one side of a position: an edge of its core, or its opening bracket.
template <TCoreSide Side>
class CSideExtension {
public:
	CSideExtension(CIntermediateConstituent& parent, const CMiniConstituent& mini, int start)
		: graph(*parent.Graph), parent(parent), mini(mini), start(start)
	{
	}

	// Makes sure that a path leads from the position to start. It calls itself through attachArc
	// for the inner edge of each arc tried, until it meets start, a position that has fragments,
	// or one that can't be opened.
	bool ExtendTo(int position)
	{
		Verify(COutwards<Side>::IsAtOrBeyond(position, start), "a position on the wrong side of the core");
		const auto paths = PathsOf<Side>(parent);
		if (position == start || !paths.FragmentsAt(position).empty())
			return true;
		// A margin above the default quality marks a position that is not wanted; it would also
		// put the threshold above the best path.
		if (parent.IsInProgress(position) || mini.Arcs[position].empty() || mini.QualityMargins[position] > CQuality())
			return false;

		// The mark ends cycles, and stays where nothing comes of the position.
		parent.MarkInProgress(position);
		if (!attachArcsAt(position))
			return false;
		// The position is closed once, after its last arc, and only then is its grammar value
		// read.
		if (Side == TCoreSide::Left)
			parent.CloseLeftNode(position);
		else
			parent.CloseRightNode(position);
		// Fragments alone are not enough: without a common grammar value the position has failed.
		// Its mark stays, so PrepareChild turns down further arcs that lead to it.
		if (paths.GrammarValues()[position].IsNullOrClear())
			return false;
		parent.NarrowPunctuatorMask(position);
		parent.ClearInProgress(position);
		return true;
	}

private:
	CIntermediateConstituentsGraph& graph;
	CIntermediateConstituent& parent;
	const CMiniConstituent& mini;
	const int start;

	bool attachArcsAt(int position)
	{
		// With plain numbers, a best path of -10 and a margin of -3 give -13: an arc of -12 is
		// tried, one of -14 is not.
		const CQuality threshold = mini.BestToCoreQualities[position] + mini.QualityMargins[position];
		bool isAttached = false;
		for (const CMiniArc& arc : mini.Arcs[position]) {
			// Stopping here relies on arcs sorted from the best downwards; in another order good
			// ones would be lost.
			if (arc.Quality < threshold)
				break;
			// This operator doesn't short-circuit, so the arcs behind the first success are
			// attached as well and the position keeps its alternatives.
			isAttached |= attachArc(arc);
		}
		return isAttached;
	}

	bool attachArc(const CMiniArc& arc)
	{
		CIntermediateConstituent* const child = CArcPreparation<Side>(parent, arc).PrepareChild();
		// A fragment needs both its child and the rest of the way to the core. For a left arc from
		// 2 to 5, the child over 2 to 5 is prepared first, then the parent is extended to 5, and
		// only then are they joined.
		if (child == nullptr || !ExtendTo(OnSide<Side>(arc.LogEnd, arc.LogBegin)))
			return false;
		// Counted only when child and path exist, so arcs dropped earlier don't show up as failed
		// attempts.
		++graph.AttachmentAttemptsCount;
		const bool isAttached = Side == TCoreSide::Left
		                            ? parent.AttachLeftChild(*child, *arc.SurfaceSlot, arc.LogBegin, arc.LogEnd)
		                            : parent.AttachRightChild(*child, *arc.SurfaceSlot, arc.LogBegin, arc.LogEnd);
		if (!isAttached)
			return false;
		++graph.SuccessAttachmentsCount;
		if (graph.CollectSlotStatistics)
			graph.RecordSlotStatistics(mini, arc);
		return true;
	}
};

bool ExtendLeft(CIntermediateConstituent& parent, const CMiniConstituent& mini, int position, int coreBegin)
{
	return CSideExtension<TCoreSide::Left>(parent, mini, coreBegin).ExtendTo(position);
}

// The third argument is where paths start, which need not be the end of the core: for the inside
// of brackets GetOrBuildConstituent passes the begin of the core.
bool ExtendRight(CIntermediateConstituent& parent, const CMiniConstituent& mini, int coreEnd, int position)
{
	return CSideExtension<TCoreSide::Right>(parent, mini, coreEnd).ExtendTo(position);
}

} // namespace

bool CIntermediateConstituentsGraph::IsIncompleteSentence(const CGenericConstituent& constituent) const
{
	if (!constituent.IsSentence)
		return false;
	const CLogCoordSystem& coords = *GenericGraph.LogCoords;
	const int end = EmergencyEnd != NoEmergencyEnd ? EmergencyEnd : coords.FindPosition(GenericGraph.EndPosition);
	// Any one of three signs is enough: a truncated copy, an end at or behind the cut, or a begin
	// at the first position of a stretch that starts inside a longer text. With a cut at 20, a
	// sentence ending at 20 is incomplete, one ending at 15 is not for that reason.
	return constituent.SourceId != CGenericConstituent::NoConstituent ||
	       (GenericGraph.IsCutAtEnd && constituent.CoreEnd >= end) ||
	       (GenericGraph.BeginPosition > GenericGraph.OuterBegin &&
	        constituent.CoreBegin == coords.FindPosition(GenericGraph.BeginPosition));
}

// Such a child could have its parent inside of itself in turn.
bool CIntermediateConstituentsGraph::IsBracketMember(const CGenericConstituent& parent,
                                                     const CGenericConstituent& child, int begin, int end)
{
	// A child that leaves even one edge of the parent's core uncovered is an ordinary one, shared
	// between parents.
	if (!parent.IsBracketed() || begin != parent.CoreBegin || end != parent.CoreEnd)
		return false;
	if (!child.HasCore())
		return child.CoreBegin == begin || child.CoreBegin == end;
	// Both must stand in the same pair of brackets, which the bounds of their first arcs tell.
	return child.IsBracketed() && child.GetFirstArc().Begin == parent.GetFirstArc().Begin &&
	       child.GetFirstArc().End == parent.GetFirstArc().End;
}

CIntermediateConstituent* CIntermediateConstituentsGraph::GetOrBuildConstituent(CIntermediateConstituent* bracketParent,
                                                                                const CMiniConstituent& mini, int begin,
                                                                                int end)
{
	const CGenericConstituent& rough = *mini.GenericConstituent;
	// Tested before the lookup, so that no constituent is made or registered for such a sentence.
	if (IsIncompleteSentence(rough))
		return nullptr;

	CIntermediateConstituent* constituent = FindConstituent(rough.Id, bracketParent);
	if (constituent == nullptr) {
		constituent = new CIntermediateConstituent(*this, rough, bracketParent);
		// Registration comes before any extension: a request for the same id and bracket parent
		// from deeper in the recursion must find this one, not make a second.
		RegisterConstituent(*constituent);
		// Brackets first need a path through their inside, from one core edge to the other. If
		// there is none, the constituent stays registered, and later requests are decided by
		// CanReuse.
		if (rough.IsBracketed() && !ExtendRight(*constituent, mini, rough.CoreBegin, rough.CoreEnd))
			return nullptr;
	} else if (!constituent->CanReuse(begin, end)) {
		return nullptr;
	}
	// With a core from 4 to 5 and a request for 2 to 8, paths are built from 2 to 4 and from 5 to
	// 8; a side that ends at the core succeeds at once. The last two questions come after the
	// paths, since they concern the finished positions.
	const bool isBuilt = ExtendLeft(*constituent, mini, begin, rough.CoreBegin) &&
	                     ExtendRight(*constituent, mini, rough.CoreEnd, end) && constituent->MayBeginAt(begin) &&
	                     constituent->MayEndAt(end);
	return isBuilt ? constituent : nullptr;
}
