#include "syntax/intermediate/ChildEvaluation.h"

#include "syntax/models/QualityCalculator.h"

namespace {

bool hasPunctuatorsToExplain(const CChildSequencesGenerator& generator, int position)
{
	return !generator.GetCore().Graph->LogCoords->GetPosition(position).Groups.empty();
}

// Conjuncts in one slot count as if all stood as near to the core as the innermost one, and long chains get a bonus.
// So many of them lie between the last child of the path and the position.
CQuality rateConjunctChain(const CChildPathNode& last, int innerEdge, int innerCount)
{
	const CQualityCalculator& calculator = last.Fragment->GetRoughParent().Graph->QualityCalculator;
	CQuality total;
	for (const CChildPathNode* node = &last;; node = node->Parent, ++innerCount) {
		if (innerCount > 2)
			total += (innerCount - 2) * calculator.Parameters().ConjunctionChainQuality;
		if (innerCount > 0)
			total += node->Fragment->GetLinkDistanceQuality(innerEdge) - node->Fragment->LinkDistanceComponent;
		if (!node->IsConjunct)
			return total;
	}
}

CQuality rateChainEndingWith(const CChildPathNode& last)
{
	const CConstituentFragment& fragment = *last.Fragment;
	return rateConjunctChain(last, fragment.IsLeftOfCore() ? fragment.End : fragment.Begin, 0);
}

// The chain is expected to go on as that suits the next fragment best.
CQuality rateChainContinuedBy(const CChildPathNode& last, const CConstituentFragment& next)
{
	return rateConjunctChain(last, next.JoinPosition, next.JoinCount + 1);
}

bool formConjunctChain(const CConstituentFragment& fragment, const CConstituentFragment& outer)
{
	return fragment.GetRoughChild().Model->Paradigm == outer.GetRoughChild().Model->Paradigm &&
	       fragment.IsConjoinedWith(outer);
}

// Settles whether the node continues a chain and rates it for that. Answers the quality of the conjunction rule between
// the two children; their punctuators alone would give it the join's minimum.
CQuality chooseCoordination(CChildPathNode& node, bool canJoin, const CJoinPunctuation& join)
{
	const CChildPathNode& parent = *node.Parent;
	const CConstituentFragment& fragment = *node.Fragment;
	const CConstituentFragment& outer = *parent.Fragment;
	const bool mayChain = canJoin && formConjunctChain(fragment, outer);

	CQuality joined = join.Minimum;
	if (join.MustJoin || mayChain) {
		using enum CConstituentFragment::TDistance;
		joined = std::min(joined, fragment.GetCoordinationQuality(outer, fragment.Link != outer.Link ? With : Without));
	}
	const CQuality unchained = join.MustJoin ? joined : join.Minimum;
	if (!mayChain && outer.JoinCount == 0)
		return unchained;

	const CQuality ended = rateChainEndingWith(parent);
	if (mayChain) {
		const CQuality continued = rateChainContinuedBy(parent, fragment);
		node.IsConjunct = joined + continued >= unchained + ended;
		if (node.IsConjunct)
			node.ChainQuality = continued;
	}
	node.Quality.Sum += (node.IsConjunct ? node.ChainQuality : ended) - parent.ChainQuality;
	return node.IsConjunct ? joined : unchained;
}

template <TCoreSide Side>
bool evaluateJoinToOuterChild(const CChildSequencesGenerator& generator, CChildPathNode& node, bool canJoin,
                              bool mustJoin)
{
	const CConstituentFragment& fragment = *node.Fragment;
	const CConstituentFragment& outer = *node.Parent->Fragment;
	CJoinPunctuation join;
	join.MustJoin = mustJoin || InnerEdgeOfChild<Side>(outer).IsOpen() ||
	                !outer.Link->SlotInstance->CanCoexistWith(*fragment.Link->SlotInstance);
	if (join.MustJoin && !canJoin)
		return false;

	CQuality punctuationChange;
	if (hasPunctuatorsToExplain(generator, InnerEdgeOfChild<Side>(outer).Position())) {
		if (!generator.PairPunctuation(Side, *node.Parent, fragment, canJoin, join))
			return false;
		punctuationChange = join.Sum - outer.PunctuationComponent;
	} else {
		join.Minimum = outer.CoordinationComponent;
	}

	const CQuality coordination = chooseCoordination(node, canJoin, join);
	// Together they can't be better than what the fragment costs for having any neighbour there.
	if (fragment.ContinuationQuality < coordination)
		punctuationChange = std::min(punctuationChange, fragment.ContinuationQuality - coordination);
	node.Quality.Sum += coordination - outer.CoordinationComponent + punctuationChange;
	return true;
}

} // namespace

template <TCoreSide Side>
bool EvaluateChild(const CChildSequencesGenerator& generator, CChildPathNode& node)
{
	const CConstituentFragment& fragment = *node.Fragment;
	if (fragment.Link->SlotInstance->IsEmergencySlot())
		return true;

	const bool canJoin = node.Parent != nullptr && fragment.CanCoordinateWith(*node.Parent->Fragment);
	CJoinPunctuation atCore = {.MustJoin = OuterEdgeOfChild<Side>(fragment).IsOpen()};
	if (atCore.MustJoin && !canJoin)
		return false;

	const int coreEdge = SideOf<Side>(generator.GetCore()).CoreEdge();
	if (InnerEdgeOfChild<Side>(fragment).Position() == coreEdge && hasPunctuatorsToExplain(generator, coreEdge)) {
		if (!generator.CoreBoundaryPunctuation(Side, node, canJoin, atCore))
			return false;
		node.Quality.Sum += atCore.Sum - fragment.PunctuationComponent;
	}

	if (node.Parent != nullptr)
		return evaluateJoinToOuterChild<Side>(generator, node, canJoin, atCore.MustJoin);
	node.Quality.Sum += fragment.SideQuality;
	return true;
}

template bool EvaluateChild<TCoreSide::Left>(const CChildSequencesGenerator&, CChildPathNode&);
template bool EvaluateChild<TCoreSide::Right>(const CChildSequencesGenerator&, CChildPathNode&);
