#include "syntax/intermediate/ChildEvaluation.h"

namespace {

template <TCoreSide Side>
CChildJoint getJointOfChildren(const CConstituentFragment& outer, const CConstituentFragment& inner)
{
	return GetJointOfChildren(OnSide<Side>(outer, inner), OnSide<Side>(inner, outer));
}

// How far the homogeneous conjuncts of a child reach outwards.
struct CConjunctRun {
	int OuterEdge;
	int ExtentEdge; // that of the outermost one that has children on this side
};

template <TCoreSide Side>
CConjunctRun findConjunctRun(const CChildSequencesGenerator& generator, const CChildPathNode* path,
                             const CConstituentFragment& fragment)
{
	const int start = OuterEdgeOfChild<Side>(fragment).Position();
	CConjunctRun run = {start, start};
	const CConstituentFragment* current = &fragment;
	for (const CConstituentFragment& outer : CPathFragments(path)) {
		if (!current->IsConjoinedWith(outer))
			break;
		current = &outer;
		run.OuterEdge = OuterEdgeOfChild<Side>(outer).Position();
		if (COutwards<Side>::Distance(SideOf<Side>(outer.GetRoughChild()).CoreEdge(), run.OuterEdge) > 0)
			run.ExtentEdge = run.OuterEdge;
		// A run doesn't leave the brackets.
		if (run.OuterEdge == SideOf<Side>(generator.GetCore()).CoreEdge())
			break;
	}
	return run;
}

template <TCoreSide Side>
bool isKnownToFail(const CChildSequencesGenerator& generator, const CConstituentFragment& fragment, int outerEdge,
                   int innerEdge, CChildJoint outer, CChildJoint inner)
{
	const CChildJoint& left = OnSide<Side>(outer, inner);
	const CChildJoint& right = OnSide<Side>(inner, outer);
	const std::optional<TKnownFailure> failure =
		generator.Constituent->LookupCheckMemo({.Fragment = &fragment,
	                                            .Begin = static_cast<std::int16_t>(OnSide<Side>(outerEdge, innerEdge)),
	                                            .End = static_cast<std::int16_t>(OnSide<Side>(innerEdge, outerEdge)),
	                                            .MayBeJoined = {left.MayBeJoined, right.MayBeJoined},
	                                            .MustBeJoined = {left.MustBeJoined, right.MustBeJoined}});
	return failure && (*failure == TKnownFailure::Always || !generator.EmergencyMode);
}

// Asks about a child behind a path, which may be missing, and about its conjuncts in that path.
template <TCoreSide Side>
bool isDeadEnd(const CChildSequencesGenerator& generator, const CChildPathNode* path,
               const CConstituentFragment& fragment, CChildJoint innerJoint)
{
	using COut = COutwards<Side>;
	const CConjunctRun run = findConjunctRun<Side>(generator, path, fragment);
	int innerEdge = InnerEdgeOfChild<Side>(fragment).Position();
	for (const CConstituentFragment* current = &fragment;; current = path->Fragment, path = path->Parent) {
		const int ownEdge = OuterEdgeOfChild<Side>(*current).Position();
		const bool hasOuterConjunct = ownEdge != run.OuterEdge;
		CChildJoint outerJoint = path != nullptr ? getJointOfChildren<Side>(*path->Fragment, *current) : CChildJoint();
		outerJoint.MayBeJoined |= hasOuterConjunct;
		if (isKnownToFail<Side>(generator, *current, COut::Outer(run.ExtentEdge, ownEdge), innerEdge, outerJoint,
		                        innerJoint))
			return true;
		if (!hasOuterConjunct)
			return false;
		// A conjunct without children on the inner side doesn't widen the extent of the others.
		if (innerEdge == SideOf<OppositeSide(Side)>(current->GetRoughChild()).CoreEdge())
			innerEdge = ownEdge;
		innerJoint = outerJoint;
	}
}

// The extent of such a child is not settled before its inner neighbour is.
template <TCoreSide Side>
bool mayHaveInnerConjunctInSlot(const CConstituentFragment& fragment)
{
	const auto edge = InnerEdgeOfChild<Side>(fragment);
	if (edge.HasNoConjunction())
		return false;
	return edge.NeedsConjunctInSameSlot() ||
	       (Side == TCoreSide::Left ? fragment.Parent->HasConjoinedNeighbourAtEnd(fragment)
	                                : fragment.Parent->HasConjoinedNeighbourAtBegin(fragment));
}

} // namespace

template <TCoreSide Side>
bool LeadsToKnownDeadEnd(const CChildSequencesGenerator& generator, const CChildPathNode& path,
                         const CConstituentFragment& fragment)
{
	if (generator.Constituent->CheckMemo.empty())
		return false;
	const CConstituentFragment& outer = *path.Fragment;
	if (!mayHaveInnerConjunctInSlot<Side>(fragment)) {
		if (isDeadEnd<Side>(generator, &path, fragment,
		                    {.MayBeJoined = !InnerEdgeOfChild<Side>(fragment).HasNoConjunction()}))
			return true;
	} else if (fragment.IsConjoinedWith(outer)) {
		return false;
	}
	// Now it is known what follows the outer child.
	return !InnerEdgeOfChild<Side>(outer).HasNoConjunction() &&
	       isDeadEnd<Side>(generator, path.Parent, outer, getJointOfChildren<Side>(outer, fragment));
}

template bool LeadsToKnownDeadEnd<TCoreSide::Left>(const CChildSequencesGenerator&, const CChildPathNode&,
                                                   const CConstituentFragment&);
template bool LeadsToKnownDeadEnd<TCoreSide::Right>(const CChildSequencesGenerator&, const CChildPathNode&,
                                                    const CConstituentFragment&);
