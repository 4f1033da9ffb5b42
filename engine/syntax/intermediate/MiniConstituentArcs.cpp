// The children of mini constituents. A position gets its arcs when somebody asks for it, once: for each child that may
// have its outer edge there, the child is sketched and the position at its inner edge is asked for in turn.

#include "syntax/intermediate/ChildPlace.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/MiniArcCollector.h"
#include "syntax/intermediate/SlotAttachmentContext.h"
#include "syntax/models/QualityCalculator.h"

// Children inside of brackets belong to the right side, so there the right paths begin at the near
// edge of the core and run across it. The children behind the brackets are reached by a second run
// that starts from CoreEnd.
int CMiniConstituent::GetRightPathsBegin() const
{
	return GenericConstituent == nullptr || GenericConstituent->IsBracketed() ? CoreBegin : CoreEnd;
}

// Needs a GenericConstituent and finished paths at both edges, since an edge without one still
// holds ImpossibleQuality. What lies inside of brackets is counted once, with the end: the paths
// behind the brackets build on the quality at CoreEnd.
CQuality CMiniConstituent::GetQualityAsChild(int begin, int end) const
{
	const CGenericConstituent& rough = *GenericConstituent;
	return BestToCoreQualities[begin] + BestToCoreQualities[end] + rough.LexicalQuality + rough.Model->AbsorbedQuality +
	       rough.Model->LevelsQuality + rough.CalculateProperQuality() + rough.GetBestEllipsisQuality();
}

// extendMini reads three states from what is left here: arcs mean done, a block without arcs means
// under way or failed, and neither means not yet tried.
bool CMiniConstituent::TakeArcs(int position, CMiniArcCollector& collector)
{
	if (collector.IsEmpty())
		return false;
	collector.TakeBest(Arcs[position]);
	// The limit of a collector is at least 1, so the cut leaves an arc to read here.
	BestToCoreQualities[position] = Arcs[position].front().Quality;
	BlockedPositions.Remove(position);
	return true;
}

namespace {

// Whether it has arcs from the outer position to where the paths of that side begin.
template <TCoreSide Side>
bool extendMini(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool, CMiniConstituent& mini,
                int pathsBegin, int outer);

template <TCoreSide Side>
CPositionQualities& miniBorderAt(CMiniConstituent& mini, int position)
{
	return Side == TCoreSide::Left ? mini.BorderQualities.Left(position) : mini.BorderQualities.Right(position);
}

// The arcs of one child over certain positions, through all the slots that it may fill.
template <TCoreSide Side>
class CMiniChildPlacement {
public:
	CMiniChildPlacement(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool,
	                    CMiniArcCollector& collector, CMiniConstituent& mini, const CGenericConstituent& child,
	                    int pathsBegin, int inner, int outer)
		: graph(graph),
		  pool(pool),
		  collector(collector),
		  mini(mini),
		  parent(*mini.GenericConstituent),
		  child(child),
		  pathsBegin(pathsBegin),
		  inner(inner),
		  outer(outer),
		  begin(std::min(inner, outer)),
		  end(std::max(inner, outer)),
		  bracketParent(CIntermediateConstituentsGraph::IsBracketMember(parent, child, begin, end) ? &mini : nullptr)
	{
	}

	// Cheap tests go first, so that a child is sketched only when some slot is likely to take it.
	void OfferArcs()
	{
		// Besides its answer, this may fill in knownQuality from a sketch built for an earlier
		// arc, and then isHopeless can drop slots below before anything is built.
		if (!mayStillSucceed())
			return;
		conjuncts = GetPossibleConjuncts(parent, child, begin, end);
		// For a bracketed core from 3 to 7, an outer edge at 5 or 7 is inside and one at 9 is not.
		// Without brackets the right paths begin at CoreEnd, so the outer edge is past it and this
		// is false.
		const bool isInsideBrackets = !IsLeft && outer <= parent.CoreEnd;
		for (const int index : SideOf<Side>(parent).FilledSlots()) {
			const CGenericChildSlot& slot = parent.Model->ChildSlots[index];
			if (!parent.IsAttached(child.Id, index) || slot.GetSlot().IsOfInternalClass() != isInsideBrackets ||
			    !fitsOrder(slot))
				continue;
			const CGenericLinkQuality link = parent.CalculateAttachmentQuality(child, slot);
			// The distance part is left out of the estimate because joinBestChain may replace it
			// with that of a conjunct nearer to the core.
			if (isHopeless(link.TotalQuality - link.LinkDistanceQuality))
				continue;

			CSlotAttachmentContext context = makeContext(slot);
			if (!context.Prepare(slot, parent.GrammarValue, child.GrammarValue))
				continue;
			if (childMini == nullptr) {
				if (!context.EvaluateBest())
					continue;
				// The first slot that passes the tests above pays for the sketch, and the later
				// ones use it again. A failure ends the whole loop, since nothing in the build
				// depends on the slot.
				if (!buildChildAndInnerPath())
					return;
			}
			offerArc(slot, link, context);
		}
	}

private:
	static constexpr bool IsLeft = Side == TCoreSide::Left;
	static constexpr TCoreSide InnerSide = OppositeSide(Side);

	CIntermediateConstituentsGraph& graph;
	CMiniArcCollectorPool& pool;
	CMiniArcCollector& collector;
	CMiniConstituent& mini;
	const CGenericConstituent& parent;
	const CGenericConstituent& child;
	const int pathsBegin;
	const int inner;
	const int outer;
	const int begin;
	const int end;
	// Computed from parent, child, begin and end, so it must stay declared after them. It is part
	// of the key of the sketch: a child that is a member of the brackets gets one apart from its
	// sketch elsewhere.
	CMiniConstituent* const bracketParent;
	CConjunctSides conjuncts; // that may stand beside the child
	CMiniConstituent* childMini = nullptr;
	std::optional<CQuality> knownQuality; // of the child and of the path from it to the core, once both are there

	// By what has been built for other arcs.
	bool mayStillSucceed()
	{
		// Without arcs at the inner position, all that can be known is whether it is blocked; an
		// untried one still has a chance.
		if (inner != pathsBegin && !mini.HasArcsAt(inner))
			return !mini.IsBlocked(inner);
		const CMiniConstituent* const sketch = graph.FindMiniConstituent(child.Id, bracketParent);
		if (sketch == nullptr)
			return true;
		// An edge at the core needs no arcs. One beyond it does, and if it is blocked without any,
		// the child can't reach these positions.
		const bool lacksBegin = begin < sketch->CoreBegin && !sketch->HasArcsAt(begin);
		const bool lacksEnd = end > sketch->CoreEnd && !sketch->HasArcsAt(end);
		if ((lacksBegin && sketch->IsBlocked(begin)) || (lacksEnd && sketch->IsBlocked(end)))
			return false;
		// While an edge has yet to be extended the quality is unknown, so the child stays in play;
		// otherwise it can be rated at once.
		return lacksBegin || lacksEnd || rateChildAndInnerPath(*sketch);
	}

	// False when no slot could make up for them.
	bool rateChildAndInnerPath(const CMiniConstituent& sketch)
	{
		// At the start of the paths the second term is zero, except behind brackets, where it is
		// the quality of the path through their inside.
		knownQuality = sketch.GetQualityAsChild(begin, end) + mini.BestToCoreQualities[inner];
		const CArray<CQuality>& bestLinks = parent.BestChildTotals;
		// The table goes by child id and may be shorter than the ids run; a child past its end is
		// rated as if it had no possible link.
		return !isHopeless(child.Id < std::ssize(bestLinks) ? bestLinks[child.Id] : ImpossibleQuality);
	}
	bool isHopeless(CQuality link) const
	{
		// As long as the collector is empty there is nothing to compare with, so even a poor child
		// gets its try.
		return knownQuality && !collector.IsEmpty() && collector.Rejects(*knownQuality + link);
	}

	// Whether a conjunct between the child and the core may fill the same slot.
	bool mayContinueChain(const CGenericChildSlot& slot) const
	{
		return MayHaveConjunctAsFiller(slot) && OnSide<InnerSide>(conjuncts.Left, conjuncts.Right) &&
		       HasHomogeneousConjunctionRule<InnerSide>(child);
	}
	bool fitsOrder(const CGenericChildSlot& slot) const
	{
		// The inner edge must lie below the bound of the slot. A conjunct may also stand outside
		// of another filler of its own slot, so the bound then rises to just past its own rank:
		// with From 2 and Rank 2, a distance of 2 fits only in a chain, where the bound is max(2,
		// 3) = 3.
		const COrderRankRecord::CRanks& ranks = CChildSlotSide<Side>{slot}.Ranks();
		const int bound = mayContinueChain(slot) ? std::max<int>(ranks.From, ranks.Rank + 1) : ranks.From;
		return SideOf<Side>(parent).Distances()[inner] < bound;
	}

	CSlotAttachmentContext makeContext(const CGenericChildSlot& slot) const
	{
		CSlotAttachmentContext context(parent, child, begin, end);
		context.IsQuick = true;
		// This compares with the farthest position that the parent may ever reach, not with the
		// stretch being filled at the moment.
		context.IsAtOutermostEdge = outer == (IsLeft ? mini.FirstPosition : mini.LastPosition);
		if (MayHaveConjunctAsFiller(slot))
			context.PossibleConjuncts = conjuncts;
		return context;
	}

	// What the child leaves uncovered on its side of the core takes a conjunct of it, or the filler of another slot.
	bool mayHaveNeededSiblings() const
	{
		const bool needsOtherSlot = (NeedsChildBeyond<TCoreSide::Left>(parent, begin) && !conjuncts.Left) ||
		                            (NeedsChildBeyond<TCoreSide::Right>(parent, end) && !conjuncts.Right);
		return !needsOtherSlot || HasRefillableSlotFor(parent, child);
	}

	bool buildChildAndInnerPath()
	{
		if (mini.IsBlocked(inner) || !mayHaveNeededSiblings())
			return false;
		childMini = graph.GetOrBuildMini(pool, bracketParent, child, begin, end);
		// The order matters: rateChildAndInnerPath reads the qualities at both edges of the child
		// and at the inner position, which the two calls before it fill in.
		return childMini != nullptr && extendMini<Side>(graph, pool, mini, pathsBegin, inner) &&
		       rateChildAndInnerPath(*childMini);
	}

	void offerArc(const CGenericChildSlot& slot, const CGenericLinkQuality& link, CSlotAttachmentContext& context)
	{
		context.ChildLeftBorderQualities = &childMini->BorderQualities.Left(begin);
		context.ChildRightBorderQualities = &childMini->BorderQualities.Right(end);
		CSlotAttachmentResult punctuation;
		if (!context.Evaluate(miniBorderAt<Side>(mini, inner), punctuation))
			return;

		// The punctuation in the rough link is exchanged for the one evaluated against the real
		// borders. With a total of 10, of which -2 for punctuation, an evaluated sum of -3 and a
		// known quality of 5, the arc gets 10 + 2 - 3 + 5 = 14.
		CMiniArc arc = {.Child = childMini,
		                .SurfaceSlot = &slot,
		                .LogBegin = static_cast<std::int16_t>(begin),
		                .LogEnd = static_cast<std::int16_t>(end),
		                .Quality =
		                    link.TotalQuality - link.PunctuationQuality + punctuation.GetComponentSum() + *knownQuality,
		                .ConjunctBonus = link.LinkDistanceQuality};
		if (mayContinueChain(slot))
			joinBestChain(arc);
		collector.Add(arc);

		// Beside an omitted word and inside of brackets, the child touches the other edge of the core too.
		if (inner == SideOf<InnerSide>(parent).CoreEdge())
			collectBorder<InnerSide>(context, punctuation, {}, miniBorderAt<InnerSide>(mini, inner));
		// The border is collected with the quality of the whole arc added, so that entries from
		// different arcs can compete; extendMini takes the best quality off again.
		collectBorder<Side>(context, punctuation, arc.Quality, collector.BorderQualities());
	}

	template <TCoreSide Edge>
	static void collectBorder(const CSlotAttachmentContext& context, const CSlotAttachmentResult& punctuation,
	                          CQuality offset, CPositionQualities& target)
	{
		if constexpr (Edge == TCoreSide::Left)
			context.CollectLeftBorderQualities(punctuation, offset, target);
		else
			context.CollectRightBorderQualities(punctuation, offset, target);
	}

	// A conjunct is as far from the core as the first of its chain, and long chains are rewarded.
	void joinBestChain(CMiniArc& arc) const
	{
		const CQuality chainQuality = graph.GenericGraph.QualityCalculator.Parameters().ConjunctionChainQuality;
		// This much of the arc's quality stands for the path inside of it and its own distance.
		// Only the gain over it is added at the end: with 20 for the path and -3 for the distance
		// it is 17, so a conjunct of quality 19 with a bonus of -1 makes 18 and raises the arc by
		// 1.
		const CQuality alone = mini.BestToCoreQualities[inner] + arc.ConjunctBonus;
		CQuality best = alone;
		for (const CMiniArc& next : mini.Arcs[inner]) {
			if (next.Quality < best)
				break;
			if (next.SurfaceSlot != arc.SurfaceSlot ||
			    next.Child->GenericConstituent->Model->Paradigm != child.Model->Paradigm)
				continue;
			// Counting outwards, the first three conjuncts have counts 0, 1 and 2, so the fourth
			// is the first to gain chainQuality. It is kept in the bonus that the next one
			// inherits, and so the fifth gains it twice.
			const CQuality bonus = next.ConjunctBonus + (next.ConjunctCount >= 2 ? chainQuality : CQuality());
			if (next.Quality + bonus > best) {
				best = next.Quality + bonus;
				arc.ConjunctCount = next.ConjunctCount + 1;
				arc.ConjunctBonus = bonus;
			}
		}
		arc.Quality += best - alone;
	}
};

// Nodes of the lexical structure, between which the cores of children must lie.
struct CMiniTextRange {
	int Begin;
	int End;

	bool Contains(const CGenericLexicalArc& arc) const { return Begin <= arc.Begin && arc.End <= End; }
};

CMiniTextRange GetMiniTextRange(const CMiniConstituent& mini, CPositionStretch positions)
{
	const CLogCoordSystem& coords = *mini.GenericConstituent->Graph->LogCoords;
	CMiniTextRange range = {coords.GetBegin(positions.First), coords.GetEnd(positions.Last)};
	// The nearest brackets may be the constituent itself or some way up. If the stretch ends where
	// they close, the text is cut before the closing bracket, because the logical position alone
	// does not tell its two sides apart.
	const CMiniConstituent* brackets = &mini;
	while (brackets != nullptr && !brackets->GenericConstituent->IsBracketed())
		brackets = brackets->BracketParent;
	if (brackets != nullptr && positions.Last == brackets->CoreEnd)
		range.End = std::min(range.End, brackets->GenericConstituent->GetFirstArc().InternalEnd);
	return range;
}

// Brackets over the same positions could otherwise enclose each other without end.
bool isAmongBracketParents(const CMiniConstituent& mini, const CGenericConstituent& rough)
{
	for (const CMiniConstituent* above = mini.BracketParent; above != nullptr; above = above->BracketParent) {
		if (above->GenericConstituent == &rough)
			return true;
	}
	return false;
}

template <TCoreSide Side>
bool mayBeMiniChildAt(const CMiniConstituent& mini, const CGenericConstituent& child, int outer, CMiniTextRange text)
{
	const auto childSide = SideOf<Side>(child);
	// A child without a core has no word to place in the text, so the range is not asked of it.
	return SideOf<Side>(*mini.GenericConstituent).CanHave(child) &&
	       COutwards<Side>::IsAtOrBeyond(outer, childSide.ExtendedEdge()) && childSide.CanHaveEdgeAt(outer) &&
	       child.IsAlive() && (!child.HasCore() || text.Contains(child.GetFirstArc())) &&
	       !isAmongBracketParents(mini, child);
}

template <TCoreSide Side>
void collectMiniArcs(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool, CMiniArcCollector& collector,
                     CMiniConstituent& mini, const CGenericConstituent& child, int pathsBegin, int outer)
{
	using TOutwards = COutwards<Side>;
	const auto childInner = SideOf<OppositeSide(Side)>(child);
	// The stretch stops one step short of the outer edge, so that a child covers something and
	// each inner position asked for is nearer to the start. On the right, with paths from 4 and an
	// outer edge at 7, the inner edge may be at 4, 5 or 6, as far as the child can begin there.
	const CPositionStretch innerEdges =
		TOutwards::Stretch(pathsBegin, outer - TOutwards::Step)
			.Within(TOutwards::Stretch(childInner.FarthestEdge(), childInner.ExtendedEdge()));
	// The direction of this loop shows in the result: of equally good arcs, the one offered
	// earlier comes first and survives a cut.
	for (int inner = innerEdges.Last; inner >= innerEdges.First; --inner) {
		if (SideOf<Side>(*mini.GenericConstituent).CanHaveEdgeAt(inner) && childInner.CanHaveEdgeAt(inner))
			CMiniChildPlacement<Side>(graph, pool, collector, mini, child, pathsBegin, inner, outer).OfferArcs();
	}
}

template <TCoreSide Side>
bool extendMini(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool, CMiniConstituent& mini,
                int pathsBegin, int outer)
{
	Verify(COutwards<Side>::IsAtOrBeyond(outer, pathsBegin), "a mini constituent is extended into its core");
	if (outer == pathsBegin || mini.HasArcsAt(outer))
		return true;
	if (mini.IsBlocked(outer))
		return false;
	// The mark must come before any child is looked at. Sketching children may lead back to this
	// position, and the nested call then gives up on it instead of recursing without end.
	mini.MarkPosition(outer);

	const CPositionStretch positions = COutwards<Side>::Stretch(pathsBegin, outer);
	const CMiniTextRange text = GetMiniTextRange(mini, positions);
	CMiniArcCollector collector = pool.Acquire(positions.First, positions.Last, graph.MiniArcMargin);
	for (const int id : mini.GenericConstituent->Children) {
		const CGenericConstituent& child = graph.GenericGraph.GetConstituent(id);
		if (mayBeMiniChildAt<Side>(mini, child, outer, text))
			collectMiniArcs<Side>(graph, pool, collector, mini, child, pathsBegin, outer);
	}
	if (!mini.TakeArcs(outer, collector))
		return false;
	// Takes off the quality of the best path, which leaves the borders relative to it. If the best
	// arc has 15, an entry collected through an arc of 12 ends up 3 lower than it would through
	// the best.
	MergeShiftedQualities(miniBorderAt<Side>(mini, outer), collector.BorderQualities(),
	                      -mini.BestToCoreQualities[outer]);
	return true;
}

} // namespace

// One sketch serves all the stretches that a constituent is asked to cover under the same
// bracketParent. A call adds just the positions still lacking, and after a null answer the sketch
// stays registered with what it has learnt.
CMiniConstituent* CIntermediateConstituentsGraph::GetOrBuildMini(CMiniArcCollectorPool& pool,
                                                                 CMiniConstituent* bracketParent,
                                                                 const CGenericConstituent& constituent, int begin,
                                                                 int end)
{
	if (IsIncompleteSentence(constituent) || !CanSpan(constituent, begin, end))
		return nullptr;

	CMiniConstituent* mini = FindMiniConstituent(constituent.Id, bracketParent);
	if (mini == nullptr) {
		mini = new CMiniConstituent(constituent, bracketParent);
		// Registered before it is extended, so that a nested request for the same constituent
		// finds this sketch and its marks and does not start another.
		RegisterMiniConstituent(*mini);
		if (constituent.IsBracketed() && CheckBracketCore(constituent, TInnerWords::OfConstituent))
			extendMini<TCoreSide::Right>(*this, pool, *mini, mini->CoreBegin, mini->CoreEnd);
	}
	// The inside is tried when the sketch is made. If that gave no arcs, or the check of the
	// bracket core failed, there is no path across the brackets and no use in extending outwards.
	if (constituent.IsBracketed() && !mini->HasArcsAt(mini->CoreEnd))
		return nullptr;

	const bool reachesBothEdges = extendMini<TCoreSide::Left>(*this, pool, *mini, mini->CoreBegin, begin) &&
	                              extendMini<TCoreSide::Right>(*this, pool, *mini, mini->CoreEnd, end);
	return reachesBothEdges ? mini : nullptr;
}
