// Every group of punctuators at the inner edge of a child needs an explanation. Those at its outer edge wait for the
// next child, or for the parent's own parent.

#include "dictionary/forms/Punctuator.h"
#include "syntax/intermediate/BorderPunctuationCache.h"
#include "syntax/intermediate/PositionTables.h"
#include "syntax/intermediate/SlotAttachmentContext.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConstituentSide.h"

namespace {

// Looks for an explanation of each group of punctuators at a child's inner edge and adds up what
// the explanations cost. Evaluate decides which pairs and conjuncts may be used and what the
// result stands for, a last child or one with more to follow; evaluate then walks the groups under
// that choice, and CGroupCosts settles the sum. All of it reads what Prepare left in the context,
// so Prepare must have succeeded for the same slot and positions. EvaluateBest is a coarser test
// that needs no path and returns no costs.
CQuality getGroupQuality(const CPositionQualities& qualities, int group)
{
	return group < std::ssize(qualities) ? qualities[group] : ImpossibleQuality;
}

const CQualityParameters& getPenaltiesOf(const CGenericConstituent* constituent)
{
	return constituent->Graph->QualityCalculator.Parameters();
}

// Sums up what the groups at one position cost. Each is explained by a worse pair of the slot, which is paid for once,
// or otherwise.
class CGroupCosts {
public:
	explicit CGroupCosts(CSlotAttachmentResult& result) : result(result) {}

	// Once a loss of -3 is paid, a group whose pair loses -2 costs nothing more. This has to be
	// asked before Add, which overwrites worstPairLoss without comparing and relies on getting
	// only lower values.
	bool IsPaidFor(CQuality pairLoss) const { return pairLoss >= worstPairLoss; }

	void Add(CQuality pairLoss, CQualityPair otherwise)
	{
		if (otherwise.GetValue() >= CQuality())
			return;
		if (!pairLoss.IsPossible()) {
			// Sums add up over the groups, but of the bounds only the lowest counts: bounds of -2
			// and -5 cost 5 together, not 7.
			result.PunctuationComponent += otherwise.Sum;
			result.CoordinationComponent = std::min(result.CoordinationComponent, otherwise.Bound);
		} else if (pairLoss < otherwise.Sum) {
			// For this group alone the pair is the dearer way, but a later group may force a pair
			// as bad as this one and make it free. So the decision waits until all groups are
			// known.
			choices.push_back({pairLoss, otherwise});
		} else {
			worstPairLoss = pairLoss;
		}
	}

	// An estimate must not be too low: of the groups that have a choice only the dearest counts.
	void Finish()
	{
		result.SlotPunctuationComponent += worstPairLoss;
		if (choices.empty())
			return;
		for (CChoice& choice : choices) {
			// Only what is not yet paid for remains of each choice. If -3 is paid, a choice
			// between a pair loss of -5 and a Sum of -4 with no Bound becomes one between -2 and
			// -4. The pair is now cheaper, and another -2 goes to the slot's component.
			choice.PairLoss = std::min(CQuality(), choice.PairLoss - worstPairLoss);
			choice.Otherwise.Bound = std::min(CQuality(), choice.Otherwise.Bound - result.CoordinationComponent);
		}
		// Each choice is taken at its better alternative, and the lowest of these is the dearest.
		// The others add nothing, which keeps the estimate from falling too low.
		const CChoice& dearest = *std::ranges::min_element(
			choices, {}, [](const CChoice& choice) { return std::max(choice.PairLoss, choice.Otherwise.GetValue()); });
		if (dearest.PairLoss < dearest.Otherwise.GetValue()) {
			result.PunctuationComponent += dearest.Otherwise.Sum;
			result.CoordinationComponent += dearest.Otherwise.Bound;
		} else {
			result.SlotPunctuationComponent += dearest.PairLoss;
		}
	}

private:
	struct CChoice {
		CQuality PairLoss;
		CQualityPair Otherwise;
	};

	CSlotAttachmentResult& result;
	CQuality worstPairLoss;
	CShortArray<CChoice, 2> choices;
};

} // namespace

// The position may be an edge of the parent, whose punctuators are explained farther up.
bool CSlotAttachmentContext::isInnerEdgeOuterEdgeOfCore() const
{
	const CGenericConstituent& parent = *ParentGeneric;
	// In a parent without a core, children on both sides meet at CoreBegin, so a left child that
	// ends there counts as well. With a core, the same position is an ordinary border between
	// child and core.
	return Begin == parent.CoreBegin || (!parent.HasCore() && End == parent.CoreBegin);
}

// The core is written together with a word of the child, and yet a blank parts it from the child's own core.
bool CSlotAttachmentContext::HasSeparatorInsideCoreGap() const
{
	const CGenericConstituent& parent = *ParentGeneric;
	if (!parent.HasCore() || parent.IsBracketed())
		return false;
	const auto isBlank = [this](int position) { return gapAt(position).IsExplicitBoundary; };
	if (Begin == parent.CoreEnd) {
		// For a right child that begins at 5 and has its own core at 8, a blank is looked for at 6
		// to 8. The border at 5 itself must have none.
		return !isBlank(Begin) && gapAt(Begin).End <= parent.GetFirstArc().End &&
		       CPositionStretch{Begin + 1, ChildGeneric->CoreBegin}.Any(isBlank);
	}
	return End == parent.CoreBegin && !isBlank(End) && gapAt(End).Begin >= parent.GetFirstArc().Begin &&
	       CPositionStretch{ChildGeneric->CoreEnd, End - 1}.Any(isBlank);
}

// --- Explanations of one group

// Each of the two brackets pays half.
CQuality CSlotAttachmentContext::rateIgnorableBrackets(std::uint32_t group) const
{
	const CQualityParameters& penalties = getPenaltiesOf(ParentGeneric);
	CQuality best = ImpossibleQuality;
	const auto offer = [&](const CBracketPunctuators& brackets, std::int32_t bracket, int otherEnd) {
		if (!brackets.IsIgnorable || (GetPunctuatorSet(bracket) & group) == 0)
			return;
		CQuality quality =
			CQuality(brackets.Construction->GetQuality().Units() / 2) + penalties.IgnorableBracketPenalty;
		// Of those that lead towards the core nothing is known here.
		const bool leadsOverChild = isLeftChild() ? otherEnd < End : otherEnd > Begin;
		// Take a left child from 2 to 6 with a bracket at 6. A partner at 2 encloses just the
		// child and costs nothing extra, one at 4 is suspicious, one at 1 is suspicious too and
		// needs a slot that looks past brackets, and one at 9 lies towards the core and is not
		// judged.
		if (leadsOverChild && otherEnd != (isLeftChild() ? Begin : End)) {
			if ((otherEnd < Begin || otherEnd > End) && !surfaceSlot->LooksPastBrackets())
				return;
			quality += penalties.SuspiciousIgnorableBracketPenalty;
		}
		best = std::max(best, quality);
	};
	const CGLD<CBracketPunctuators>& allBrackets = ParentGeneric->Graph->LogCoords->GetBrackets();
	// Brackets that close here are arcs that come in, and those that open here are arcs that go
	// out. Both kinds are offered, and the best one wins.
	for (const CBracketPunctuators* const closing : allBrackets.GetIncoming(innerPosition()))
		offer(*closing, closing->Construction->GetRightBracket(), closing->Begin);
	for (const CBracketPunctuators* const opening : allBrackets.GetOutgoing(innerPosition()))
		offer(*opening, opening->Construction->GetLeftBracket(), opening->End);
	return best;
}

// By the child, by the path to the core, or as something that counts for nothing.
CQuality CSlotAttachmentContext::rateWithoutSlot(int group, const CPositionQualities& innerQualities)
{
	CQuality best = getGroupQuality(innerQualities, group);
	if (const CPositionQualities* const own = isLeftChild() ? ChildRightBorderQualities : ChildLeftBorderQualities)
		best = std::max(best, getGroupQuality(*own, group));
	// A free explanation ends the search, so the brackets are not rated without need.
	if (best >= CQuality())
		return best;

	const CLogCoordPosition& gap = gapAt(innerPosition());
	if (surfaceSlot->AllowsIgnorablePunctuators())
		best = std::max(best, RateIgnorablePunctuators(ParentGeneric->Graph->QualityCalculator, gap, group));
	if (gap.BracketPunctuators != 0) {
		// Filled up to the group asked for and kept for later calls, since the rating doesn't
		// depend on innerQualities. Asking for group 2 first also rates 0 and 1, which keeps the
		// indices in step with the groups.
		while (std::ssize(bracketQualities) <= group)
			bracketQualities.push_back(rateIgnorableBrackets(gap.Groups[static_cast<int>(bracketQualities.size())]));
		best = std::max(best, bracketQualities[group]);
	}
	return best;
}

// It joins the child to a conjunct nearer to the core.
CQualityPair CSlotAttachmentContext::rateAsInnerSeparator(int group) const
{
	if (!mayHaveInnerConjunct())
		return NoSeparatorQuality;
	return CBorderPunctuationCache::Of(*ChildGeneric->Graph)
	    .GetSeparators(*ChildGeneric, innerPosition(), OppositeSide(outerSide()))[group];
}

// It closes a chain whose other conjuncts stand farther out.
CQuality CSlotAttachmentContext::rateAsOuterSeparator(int group) const
{
	if (!mayHaveOuterConjunct())
		return ImpossibleQuality;
	if (isLeftChild()) {
		// A left child needs just one of its conjunction flags in the group, and the price is
		// fixed. For a right child the cache holds a rating for each group.
		return (gapAt(End).Groups[group] & ChildGeneric->ConjunctionFlags2) != 0
		           ? getPenaltiesOf(ChildGeneric).ConjunctionRightPunctuatorPenalty
		           : ImpossibleQuality;
	}
	return CBorderPunctuationCache::Of(*ChildGeneric->Graph)
	    .GetOuterLeftSeparators(*ChildGeneric, Begin)[group]
	    .GetValue();
}

bool CSlotAttachmentContext::hasOuterSeparatorAtInnerEdge() const
{
	// Without any groups the stretch runs from 0 to -1 and the answer is false.
	return CPositionStretch{0, gapAt(innerPosition()).Groups.size() - 1}.Any(
		[this](int group) { return rateAsOuterSeparator(group).IsPossible(); });
}

// --- All groups

// Leaves FinalQuality and PathQuality 0.
bool CSlotAttachmentContext::evaluate(const CPositionQualities& innerQualities, TPairs pairs,
                                      TOuterConjunct outerConjunct, CSlotAttachmentResult& result)
{
	// Whatever the caller's result held is dropped. The borders that Prepare found open are
	// carried over, and the groups below can only add to them.
	result = {};
	result.LeftOpen = OpenBorders.Left;
	result.RightOpen = OpenBorders.Right;
	result.SlotPunctuationComponent = pairs == TPairs::All ? BestQuality : BestCompleteQuality;
	if (isInnerEdgeOuterEdgeOfCore())
		return true;
	if (HasSeparatorInsideCoreGap())
		result.PunctuationComponent += getPenaltiesOf(ParentGeneric).AllowedPunctuatorPenalty;

	const CLogCoordPosition& gap = gapAt(innerPosition());
	CGroupCosts costs(result);
	for (int group = 0; group < gap.Groups.size(); ++group) {
		// One such sign is enough to excuse the whole group.
		if ((gap.Groups[group] & (gap.InWordPunctuators | ChildGeneric->HyphenoidGrammemes)) != 0)
			continue;
		CQuality pair = getGroupQuality(innerVariantQualities(), group);
		if (pairs == TPairs::All)
			pair = std::max(pair, getGroupQuality(openVariantQualities, group));
		const CQuality pairLoss = pair.IsPossible() ? pair - BestCompleteQuality : ImpossibleQuality;
		// Skipping here saves the ratings below and also keeps the condition on which
		// CGroupCosts::Add relies.
		if (costs.IsPaidFor(pairLoss))
			continue;
		const CQuality withoutSlot = rateWithoutSlot(group, innerQualities);
		if (withoutSlot >= CQuality())
			continue;

		CQualityPair otherwise = rateAsInnerSeparator(group);
		const CQuality asOuter =
			outerConjunct == TOuterConjunct::With ? rateAsOuterSeparator(group) : ImpossibleQuality;
		// Only separators are left to explain this group, and a separator needs a conjunct on its
		// side. If just one side is possible, that border becomes open; if both are, neither is
		// forced; if none is, the child can't stand here. For a left child the inner side is the
		// right one.
		if (!pairLoss.IsPossible() && !withoutSlot.IsPossible()) {
			const bool isInnerSeparator = otherwise.GetValue().IsPossible();
			if (!isInnerSeparator && !asOuter.IsPossible())
				return false;
			if (!asOuter.IsPossible())
				(isLeftChild() ? result.RightOpen : result.LeftOpen) = true;
			if (!isInnerSeparator)
				(isLeftChild() ? result.LeftOpen : result.RightOpen) = true;
		}
		// These explanations carry no Bound, so their price goes to the punctuation component and
		// none of it to coordination.
		RaiseQualityPair(otherwise, {std::max(withoutSlot, asOuter), CQuality()});
		costs.Add(pairLoss, otherwise);
	}
	costs.Finish();
	return true;
}

// The result is that of the outermost child. Before another one it must do with the complete pairs.
void CSlotAttachmentContext::evaluateWithImpliedPunctuator(const CPositionQualities& innerQualities,
                                                           CSlotAttachmentResult& result)
{
	// A separator that closes a chain can improve the result itself, so even a quick evaluation
	// has to look at it. Without one, only PathQuality would come out of this.
	const bool mayCloseChain = hasOuterSeparatorAtInnerEdge();
	if (IsQuick && !mayCloseChain)
		return;
	CSlotAttachmentResult onPath;
	if (!evaluate(innerQualities, TPairs::Complete, mayCloseChain ? TOuterConjunct::With : TOuterConjunct::Without,
	              onPath)) {
		// The child can be the outermost one, but no further child may follow it.
		result.PathQuality = ImpossibleQuality;
		return;
	}
	if (mayCloseChain) {
		// A border stays open only if both readings need a conjunct there, since either of them
		// may be used.
		result.LeftOpen = onPath.LeftOpen = result.LeftOpen && onPath.LeftOpen;
		result.RightOpen = onPath.RightOpen = result.RightOpen && onPath.RightOpen;
		if (onPath.GetComponentSum() > result.GetComponentSum())
			result = onPath;
	}
	// Relative to the result, which may just have been replaced. With -4 for the result and -6 on
	// the path this is -2; with -6 and -4 the path's reading became the result and this is 0.
	result.PathQuality = onPath.GetComponentSum() - result.GetComponentSum();
}

bool CSlotAttachmentContext::Evaluate(const CPositionQualities& innerQualities, CSlotAttachmentResult& result)
{
	// The slot's outer sign has to come after another conjunct, and beyond this child there is no
	// room for one.
	if (needsOuterConjunct && IsAtOutermostEdge)
		return false;

	// Open pairs exist beside complete ones, and their outer sign is implied, which holds only
	// where the parent ends with this child. That is why the result is first sought for the
	// outermost child and the path is rated afterwards.
	if (!isOuterEdgeInChain && (BestCompleteQuality != BestQuality || !openVariantQualities.empty())) {
		if (evaluate(innerQualities, TPairs::All, TOuterConjunct::Without, result)) {
			if (IsAtOutermostEdge)
				result.PathQuality = ImpossibleQuality;
			else
				evaluateWithImpliedPunctuator(innerQualities, result);
			return true;
		}
		// As the outermost child it fails, but it may still close a chain whose other conjuncts
		// stand farther out. It can't be the last one then, hence the impossible FinalQuality.
		if (IsAtOutermostEdge || !hasOuterSeparatorAtInnerEdge() ||
		    !evaluate(innerQualities, TPairs::Complete, TOuterConjunct::With, result))
			return false;
		result.FinalQuality = ImpossibleQuality;
		return true;
	}

	// The result is that of a child before a conjunct. The outermost one must do without.
	if (!evaluate(innerQualities, TPairs::All, TOuterConjunct::With, result))
		return false;
	// FinalQuality stays 0 here: either nobody asks for it, or no outer conjunct was possible and
	// the result already holds for a last child.
	if (IsQuick || !mayHaveOuterConjunct())
		return true;
	CSlotAttachmentResult asLast;
	const bool canBeLast =
		!needsOuterConjunct && evaluate(innerQualities, TPairs::Complete, TOuterConjunct::Without, asLast);
	// The difference between being last and standing before a conjunct. If the result sums up to
	// -3 and the reading as last to -5, ending here costs another -2.
	result.FinalQuality = canBeLast ? asLast.GetComponentSum() - result.GetComponentSum() : ImpossibleQuality;
	return true;
}

bool CSlotAttachmentContext::EvaluateBest()
{
	const int position = innerPosition();
	const CLogCoordPosition& gap = gapAt(position);
	// With no punctuators to explain, or at an edge that is explained farther up, the child passes
	// at once.
	if (gap.PunctuatorsWithoutBoundary == 0 || isInnerEdgeOuterEdgeOfCore())
		return true;

	const CGenericConstituent& parent = *ParentGeneric;
	const CGenericConstituent& child = *ChildGeneric;
	const CGenericConstituent& before = isLeftChild() ? child : parent;
	const CGenericConstituent& behind = isLeftChild() ? parent : child;
	// The masks stand in for the qualities of the path and of the child, which aren't needed yet.
	// Which constituent lends its end and which its beginning depends on the side of the child.
	std::uint32_t explained = gap.InWordPunctuators | child.HyphenoidGrammemes | before.EndPunctuationMasks[position] |
	                          behind.BeginPunctuationMasks[position];
	if (surfaceSlot->AllowsIgnorablePunctuators())
		explained |= gap.IgnorablePunctuators;
	if (mayHaveInnerConjunct())
		explained |= child.PositionFlags[position];
	if (mayHaveOuterConjunct())
		explained |= isLeftChild() ? child.ConjunctionFlags2 : child.ConjunctionFlags;
	// A possible pair or bracket explains its whole group, whatever it costs. Open pairs count as
	// much as complete ones, since this only asks whether an explanation might exist.
	for (int group = 0; group < gap.Groups.size(); ++group) {
		if (getGroupQuality(innerVariantQualities(), group).IsPossible() ||
		    getGroupQuality(openVariantQualities, group).IsPossible() ||
		    (gap.BracketPunctuators != 0 && rateIgnorableBrackets(gap.Groups[group]).IsPossible()))
			explained |= gap.Groups[group];
	}
	// Signs that are not at this position are dropped before combinations are completed, so that
	// they can't help to explain others. A single sign left over is enough to fail.
	return (gap.PunctuatorsWithoutBoundary & ~gap.CloseOverCombinations(explained & gap.Punctuators)) == 0;
}
