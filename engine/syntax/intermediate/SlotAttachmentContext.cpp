// The pairs of punctuators that a slot admits around a child, and what the child then accounts for at its edges.

#include "syntax/intermediate/SlotAttachmentContext.h"

#include "dictionary/forms/Punctuator.h"
#include "syntax/intermediate/ChildPlace.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConstituentSide.h"

// Tries the slot's pairs of punctuators against the signs at both edges of a child, and later
// turns the outcome into qualities for whatever borders on those edges. Prepare runs a short-lived
// CPairSearch, which writes straight into the context: the best qualities, the qualities by group
// and the borders that need a conjunct. The collecting methods combine these fields with an
// evaluated result, so the order is Prepare, evaluation, collection. Throughout, inner is the edge
// towards the core and outer the one away from it.
bool CSlotAttachmentContext::isLeftChild() const { return Begin < ParentGeneric->CoreBegin; }

const CLogCoordPosition& CSlotAttachmentContext::gapAt(int position) const
{
	return ParentGeneric->Graph->LogCoords->GetPosition(position);
}

// --- Preparing

class CSlotAttachmentContext::CPairSearch {
public:
	// The edges are read through context, parent, child and slot, so these must stay declared
	// before left and right, and left and right before the references inner and outer.
	explicit CPairSearch(CSlotAttachmentContext& context)
		: context(context),
		  parent(*context.ParentGeneric),
		  child(*context.ChildGeneric),
		  slot(*context.surfaceSlot),
		  left(readEdge<TSide::Left>()),
		  right(readEdge<TSide::Right>()),
		  inner(context.isLeftChild() ? right : left),
		  outer(context.isLeftChild() ? left : right)
	{
		// A single hyphen is also read as it is written, and needs no second reading in the hyphenoid.
		if (context.isLeftChild() && child.IsInShortHyphenoid())
			inner.Standing &= ~child.HyphenoidGrammemes;
		inner.Accepted = inner.Standing;
		outer.Accepted = outer.Standing | (context.isLeftChild() ? getImplied<TSide::Left>(context.Begin)
		                                                         : getImplied<TSide::Right>(context.End));
		// Comes last because it overrides both edges: the sign may stand beyond another conjunct,
		// so its absence here rejects no pair. Standing is left as it was, and takePair can still
		// tell an absent sign from a present one.
		for (CEdge* const edge : {&left, &right}) {
			if (isInChain(*edge))
				edge->Accepted = ~0u;
		}
	}

	bool Run(const CGrammarValueSet& parentValue, const CGrammarValueSet& childValue)
	{
		// The loop doesn't stop at the first pair that fits, since every group keeps its own best
		// pair. One common bit at each edge is enough for a pair to go on to the grammar check.
		for (const CSlotPunctuators& pair : slot.GetPunctuators(context.outerSide())) {
			left.Wanted = GetPunctuatorSet(pair.GetLeftPunctuator());
			right.Wanted = GetPunctuatorSet(pair.GetRightPunctuator());
			if ((left.Wanted & left.Accepted) != 0 && (right.Wanted & right.Accepted) != 0 &&
			    pair.IsSatisfied(&parentValue, &childValue))
				takePair(pair);
		}

		context.isOuterEdgeInChain = isInChain(outer);
		// Open pairs take the place of complete ones only if there are none of those. Otherwise
		// they stay in openVariantQualities, and Evaluate weighs them.
		if (!bestComplete.IsPossible() && bestOpen.IsPossible())
			doWithOpenPairs();
		context.BestCompleteQuality = bestComplete;
		context.BestQuality = std::max(bestComplete, bestOpen);
		// The best qualities have been written by now even if the search fails, so only the
		// returned value tells whether the slot fits.
		if (!bestComplete.IsPossible() || !isJoinedUpToCore())
			return false;
		// The chain let these pairs through although none of their inner signs is in the text, so
		// a conjunct has to follow towards the core.
		if (isInChain(inner) && (innerPunctuators & inner.Standing) == 0)
			inner.IsOpen = true;
		return true;
	}

private:
	struct CEdge {
		const CLogCoordPosition& Gap;
		const bool MayHaveConjunct;
		// This and Qualities refer to fields of the context, so what is written through an edge
		// outlives the search.
		bool& IsOpen;
		CPositionQualities& Qualities;
		std::uint32_t Standing;
		std::uint32_t Accepted = 0;
		std::uint32_t Wanted = 0; // by the pair that is being tried

		void Raise(CPositionQualities& qualities, CQuality quality) const
		{
			// Only the first group with a wanted sign is credited. At an edge in a chain there may
			// be no such group, and then nothing is raised.
			const auto group = std::ranges::find_if(Gap.Groups, [&](std::uint32_t g) { return (g & Wanted) != 0; });
			if (group != Gap.Groups.end())
				RaiseQualityAt(qualities, static_cast<int>(group - Gap.Groups.begin()), quality);
		}
	};

	CSlotAttachmentContext& context;
	const CGenericConstituent& parent;
	const CGenericConstituent& child;
	const CSurfaceSlot& slot;
	CEdge left;
	CEdge right;
	CEdge& inner;
	CEdge& outer;
	CQuality bestComplete = ImpossibleQuality;
	CQuality bestOpen = ImpossibleQuality;
	std::uint32_t innerPunctuators = 0; // of all pairs taken

	template <TSide Edge>
	CEdge readEdge() const
	{
		const int position = OnSide<Edge>(context.Begin, context.End);
		return {context.gapAt(position), OnSide<Edge>(context.PossibleConjuncts.Left, context.PossibleConjuncts.Right),
		        OnSide<Edge>(context.OpenBorders.Left, context.OpenBorders.Right),
		        OnSide<Edge>(context.leftVariantQualities, context.rightVariantQualities), getStanding<Edge>(position)};
	}

	template <TSide Edge>
	std::uint32_t getStanding(int position) const
	{
		using enum CLogCoordSystem::TBrackets;
		const std::uint32_t standing =
			context.gapAt(position).SentenceBreakPunctuators |
			parent.Graph->LogCoords->GetPunctuatorMask(position, OnSide<Edge>(parent, child).CoreBegin,
		                                               OnSide<Edge>(child, parent).CoreEnd,
		                                               slot.LooksPastBrackets() ? Ignorable : None);
		// Where the parent may end with its core, implied signs count as standing, which makes a
		// pair complete that would otherwise be open.
		return MayEndWithCoreAt<Edge>(parent, position) ? standing | getImplied<Edge>(position) : standing;
	}

	template <TSide Edge>
	std::uint32_t getImplied(int position) const
	{
		using enum CLogCoordSystem::TBrackets;
		return SideOf<Edge>(child).GetEdgePunctuators(position, slot.LooksPastBrackets() ? All : NotIgnorable);
	}

	// The slot's punctuators stand around a whole chain of conjuncts, not around each of them.
	bool isInChain(const CEdge& edge) const { return slot.ContinuesChain() && edge.MayHaveConjunct; }

	void takePair(const CSlotPunctuators& pair)
	{
		const CQuality quality = parent.Graph->QualityCalculator.CalculatePunctuatorQuality(
									 slot.GetNumber(), parent.Model->Paradigm->GetNumber(), context.outerSide(),
									 CSlotPunctuationVariant(pair)) +
		                         rateDoubts(left) + rateDoubts(right);
		innerPunctuators |= inner.Wanted;
		// Standing decides here, not Accepted: an outer sign that only Accepted lets in makes the
		// pair open. Such a pair explains nothing at the outer edge, so only the inner one is
		// raised.
		if ((outer.Wanted & outer.Standing) != 0) {
			bestComplete = std::max(bestComplete, quality);
			left.Raise(left.Qualities, quality);
			right.Raise(right.Qualities, quality);
		} else {
			bestOpen = std::max(bestOpen, quality);
			inner.Raise(context.openVariantQualities, quality);
		}
	}

	// Beside a conjunct the punctuator may be meant for another place.
	CQuality rateDoubts(const CEdge& edge) const
	{
		CQuality quality;
		if (edge.MayHaveConjunct)
			return quality;
		if ((edge.Wanted & edge.Gap.SentenceBreakPunctuators) != 0)
			quality += edge.Gap.BreakQuality;
		if ((edge.Wanted & edge.Gap.RarePunctuators) != 0)
			quality += parent.Graph->QualityCalculator.Parameters().SuspiciousPunctuatorPenalty;
		return quality;
	}

	void doWithOpenPairs()
	{
		if (isInChain(outer))
			outer.IsOpen = context.needsOuterConjunct = true;
		// The target is still empty, since only complete pairs raise it. Afterwards no open
		// qualities are left and both best qualities are equal, which leads Evaluate past its
		// branch for implied punctuators.
		MergeShiftedQualities(inner.Qualities, context.openVariantQualities, CQuality());
		context.openVariantQualities.clear();
		bestComplete = bestOpen;
	}

	// A child that is joined to its parent as a part of one word can't have a border between words on the way there.
	bool isJoinedUpToCore() const
	{
		const std::uint32_t joins = parent.Graph->Dictionary.Header().OptionalPunctuators;
		const std::uint32_t doubtful = inner.Gap.Punctuators & inner.Gap.RarePunctuators;
		// The way to the core matters only if the inner signs taken include a join and, apart from
		// joins, nothing but doubtful ones.
		if (inner.MayHaveConjunct || (innerPunctuators & joins) == 0 || (innerPunctuators & ~doubtful & ~joins) != 0)
			return true;
		// The inner edge itself is left out. For a left child that ends at 4 and a core that
		// begins at 7, positions 5 to 7 must each have a join; for a core that ends at 3 and a
		// right child that begins at 6, positions 3 to 5.
		const CPositionStretch way = context.isLeftChild() ? CPositionStretch{context.End + 1, parent.CoreBegin}
		                                                   : CPositionStretch{parent.CoreEnd, context.Begin - 1};
		return !way.Any([&](int position) { return (context.gapAt(position).Punctuators & joins) == 0; });
	}
};

bool CSlotAttachmentContext::Prepare(const CGenericChildSlot& slot, const CGrammarValueSet& parentValue,
                                     const CGrammarValueSet& childValue)
{
	surfaceSlot = &slot.GetSlot();
	needsOuterConjunct = false;
	// Qualities are only ever raised, so leftovers would pass for pairs of this slot. The brackets
	// are cleared too, as their rating depends on the slot. OpenBorders is not reset here.
	for (auto* const qualities :
	     {&leftVariantQualities, &rightVariantQualities, &openVariantQualities, &bracketQualities})
		qualities->clear();
	// Must precede the search, which copies PossibleConjuncts into its edges. A left child keeps
	// its outer conjunct for now, and Evaluate refuses it at the outermost edge if it can't do
	// without one.
	if (IsAtOutermostEdge && !isLeftChild())
		PossibleConjuncts.Right = false;
	return CPairSearch(*this).Run(parentValue, childValue);
}

// --- What the edges hand on

void CSlotAttachmentContext::collectBorderQualities(TSide edge, const CSlotAttachmentResult& result, CQuality offset,
                                                    CPositionQualities& target) const
{
	const bool isLeft = edge == TSide::Left;
	if (const CPositionQualities* const own = isLeft ? ChildLeftBorderQualities : ChildRightBorderQualities)
		MergeShiftedQualities(target, *own, offset);

	// Neither edge has been rated then, and both may ask for the same pair.
	const bool isShared = isInnerEdgeOuterEdgeOfCore();
	const auto addLosses = [&](const CPositionQualities& pairs, CQuality counted) {
		for (int group = 0; group < std::ssize(pairs); ++group) {
			if (!pairs[group].IsPossible())
				continue;
			// The result already contains the counted quality, so only the difference is passed
			// on. With a pair of -6, a counted -2 and an offset of -10 the group gets -14, or -12
			// where the loss is shared by two edges. A pair better than the counted one brings no
			// gain.
			const CQuality loss = std::min(CQuality(), pairs[group] - counted);
			RaiseQualityAt(target, group, offset + (isShared ? CQuality(loss.Units() / 2) : loss));
		}
	};
	addLosses(isLeft ? leftVariantQualities : rightVariantQualities, result.SlotPunctuationComponent);

	// In a chain an open pair needs another conjunct, so the path goes on; otherwise it needs the
	// parent to end here. If that case is impossible, open pairs explain nothing.
	const CQuality withOpenPair = isOuterEdgeInChain ? result.PathQuality : result.FinalQuality;
	if (edge != outerSide() && withOpenPair.IsPossible())
		addLosses(openVariantQualities, withOpenPair + result.SlotPunctuationComponent);
}

void CSlotAttachmentContext::CollectLeftBorderQualities(const CSlotAttachmentResult& result, CQuality offset,
                                                        CPositionQualities& target) const
{
	collectBorderQualities(TSide::Left, result, offset, target);
}

void CSlotAttachmentContext::CollectRightBorderQualities(const CSlotAttachmentResult& result, CQuality offset,
                                                         CPositionQualities& target) const
{
	collectBorderQualities(TSide::Right, result, offset, target);
}
