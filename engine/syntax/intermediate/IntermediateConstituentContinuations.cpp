// What may follow a fragment on the way to the core of its parent.

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/intermediate/SlotAttachmentContext.h"
#include "syntax/models/QualityCalculator.h"

namespace {

// Finds the best neighbour at the joint, the inner edge of a new fragment. Each candidate brings its own best path to
// the core along, and changes what the punctuators at the joint cost the fragment: that change is its correction.
//
// Conjuncts in one slot form a chain. All of them count as standing where the innermost does, and long chains get a
// bonus; so a candidate in a chain may overtake better ones, by no more than chainBonus.
template <TCoreSide Side>
class CContinuationSearch {
public:
	// Fields are initialized in the order of their declaration. The chain bonus is computed from
	// the joint and the chain quality, so it has to stay declared after both.
	CContinuationSearch(const CIntermediateConstituent& parent, CConstituentFragment& fragment,
	                    CSlotAttachmentContext& context)
		: parent(parent),
		  rough(*parent.Constituent),
		  fragment(fragment),
		  context(context),
		  joint(EdgeOf<Inner>(fragment).Position()),
		  chainQuality(rough.Graph->QualityCalculator.Parameters().ConjunctionChainQuality),
		  chainBonus(estimateChainBonus()),
		  narrowedRanks(findNarrowedRanks())
	{
	}

	// Returns the path of the best neighbour, while its correction and chain data are stored in
	// the fragment. If no candidate fits, the path returned is the impossible one.
	CQualityPair Run()
	{
		// tryCandidate sets the partner only where there is none, so one from an earlier search
		// has to be dropped first.
		fragment.BestPartner = nullptr;
		for (CConstituentFragment* const candidate : PathsOf<Side>(parent).FragmentsAt(joint)) {
			if (!candidate->ContinuationQuality.IsPossible())
				continue;
			// Stopping here relies on candidates coming in falling order of rank. With a best
			// total of 10 and a bonus of 3, the search ends at the first rank of 7 or less.
			if (best.Total() - chainBonus >= candidate->GetRank())
				break;
			tryCandidate(*candidate);
		}
		fragment.ReplaceComponent(&CConstituentFragment::ContinuationComponent, best.Correction);
		// Joining a chain whose count is 2 gives 3 and takes over the position of its innermost
		// conjunct. Without a chain the count is 0 and the position is the joint.
		fragment.JoinCount = static_cast<std::int16_t>(best.Chain != nullptr ? best.Chain->JoinCount + 1 : 0);
		fragment.JoinPosition = static_cast<std::int16_t>(best.Chain != nullptr ? best.Chain->JoinPosition : joint);
		return best.Path;
	}

private:
	static constexpr TCoreSide Inner = OppositeSide(Side);

	struct CContinuation {
		// Starting from an impossible path lets the first candidate with a possible total win.
		CQualityPair Path = ImpossibleQualityPair;
		CQuality Correction = {};
		const CConstituentFragment* Chain = nullptr; // the candidate, if the fragment joins its chain

		// The correction is kept apart from the path because Run books it on the fragment and
		// returns only the path.
		CQuality Total() const { return Path.GetValue() + Correction; }
	};
	// The fragment and a candidate as conjuncts.
	struct CJoin {
		bool IsPossible;
		// Starts from the edges and slots, but the punctuators at the joint may change it.
		bool IsRequired;
		CQuality Quality;
	};

	const CIntermediateConstituent& parent;
	const CGenericConstituent& rough;
	CConstituentFragment& fragment;
	CSlotAttachmentContext& context;
	const int joint;
	const CQuality chainQuality;
	const CQuality chainBonus;
	const CArray<COrderRankRecord>* const narrowedRanks; // none: those of the slots hold
	CContinuation best;

	CQuality estimateChainBonus() const
	{
		// No bonus without a possible conjunct at the inner edge; on the right a homogeneous
		// conjunction rule is needed as well.
		if (!MayHaveConjunctAtEdge<Inner>(fragment) ||
		    (Side == TCoreSide::Right && !HasHomogeneousConjunctionRule<Inner>(fragment.GetRoughChild())))
			return {};
		// On the right the path runs back to the core end, or to the core begin if the joint lies
		// before that end.
		const int pathEnd = Side == TCoreSide::Right && joint >= rough.CoreEnd ? rough.CoreEnd : rough.CoreBegin;
		const int roomForConjuncts = COutwards<Side>::Distance(pathEnd, joint);
		// Six positions of room give four times the chain quality, capped by the largest allowed
		// delta. The distance component is subtracted because rateChain may replace it with that
		// of a nearer position.
		return std::min(parent.Graph->Settings.MaxQualityDelta, (roomForConjuncts - 2) * chainQuality) -
		       fragment.LinkDistanceComponent;
	}

	const CArray<COrderRankRecord>* findNarrowedRanks() const
	{
		// Ranks narrowed by the grammar value at the joint are looked up only for a fragment whose
		// outer edge lies beyond the core edge.
		const bool isOutsideCore =
			COutwards<Side>::Distance(SideOf<Side>(rough).CoreEdge(), EdgeOf<Side>(fragment).Position()) > 0;
		return isOutsideCore ? GetCachedOrderRanks(*rough.Model, PathsOf<Side>(parent).GrammarValues()[joint])
		                     : nullptr;
	}

	void tryCandidate(CConstituentFragment& candidate)
	{
		CContinuation continuation = {.Path = candidate.GetValue()};
		// With its own continuation added, the candidate stands for the whole path from the joint
		// to the core.
		continuation.Path.Sum += candidate.ContinuationQuality;
		const bool isSameSlot = candidate.Link == fragment.Link;
		const bool isAlike =
			isSameSlot && candidate.GetRoughChild().Model->Paradigm == fragment.GetRoughChild().Model->Paradigm;
		// Only a candidate with the same slot and paradigm may chain, so only it is granted the
		// bonus. With a best total of 10 and a bonus of 3, an alike candidate of 8 is still tried,
		// but another one of 8 is not.
		if (best.Total() - (isAlike ? chainBonus : CQuality()) >= continuation.Path.GetValue())
			return;
		if (!isSameSlot && !mayFollowInOtherSlot(candidate))
			return;
		// The quality starts as the coordination component already booked, so the correction for
		// it is zero if nothing below changes it.
		CJoin join = {fragment.CanCoordinateWith(candidate), needsCoordination(candidate),
		              fragment.CoordinationComponent};
		if (join.IsRequired && !join.IsPossible)
			return;

		// The partner is the first candidate to pass the slot and coordination tests. It is noted
		// before the punctuators are asked, so it need not be the one that wins.
		if (fragment.BestPartner == nullptr)
			fragment.BestPartner = &candidate;
		if (!explainPunctuators(candidate, join, continuation))
			return;
		// Only the worst form of a level counts, but those of different levels add up.
		if (candidate.GetSlot().GetCategory() != fragment.GetSlot().GetCategory())
			continuation.Path.Bound =
				std::min(continuation.Path.Bound, fragment.Link->FormQuality + candidate.Link->FormQuality);
		rateCoordination(candidate, isAlike && join.IsPossible, join, continuation);
		// On a tie the earlier candidate stays.
		if (continuation.Total() > best.Total())
			best = continuation;
	}

	bool wantsSameSlot(const CConstituentFragment& candidate) const
	{
		// The inner edge of the fragment and the outer edge of the candidate meet at the joint, so
		// a demand from either one counts.
		return EdgeOf<Inner>(fragment).NeedsConjunctInSameSlot() || EdgeOf<Side>(candidate).NeedsConjunctInSameSlot();
	}

	bool mayFollowInOtherSlot(const CConstituentFragment& candidate) const
	{
		if (wantsSameSlot(candidate) || !fragment.HasSlotCompatibleWith(candidate))
			return false;
		// Slots of the internal class are exempt from the order rules below.
		if (fragment.GetSlot().IsOfInternalClass() || candidate.GetSlot().IsOfInternalClass())
			return true;
		const CChildSlotSide<Side> outerSlot{*fragment.Link}, innerSlot{*candidate.Link};
		const COrderRankRecord& ranks =
			narrowedRanks != nullptr ? (*narrowedRanks)[candidate.Link->Index] : *candidate.Link;
		// Three things must hold: a common order variant, the outer slot among those allowed on
		// that side of the inner one, and a path behind the candidate ranked below the start of
		// the outer slot. Variants 011 and 110 under the mask 111 share 010 and pass; with a start
		// of 4, a path of rank 3 passes and one of rank 4 does not. The ranks come from closing
		// the inner positions, which must therefore be done already.
		return (parent.OrderRankMask & outerSlot.RankVariants() & innerSlot.RankVariants()) != 0 &&
		       OnSide<Side>(ranks.PrecedingSlots, ranks.FollowingSlots).Contains(fragment.Link->Index) &&
		       PathsOf<Side>(parent).Distances()[EdgeOf<Inner>(candidate).Position()] < outerSlot.Ranks().From;
	}

	bool needsCoordination(const CConstituentFragment& candidate) const
	{
		// An open edge asks for a conjunct by itself; otherwise coordination is needed where the
		// two slots or fillers could not stand side by side without it.
		return EdgeOf<Inner>(fragment).IsOpen() || EdgeOf<Side>(candidate).IsOpen() || wantsSameSlot(candidate) ||
		       !fragment.Link->SlotInstance->CanCoexistWith(*candidate.Link->SlotInstance) ||
		       !fragment.CanShareSlotWith(candidate);
	}

	// The punctuators at the joint may themselves call for the coordination.
	bool explainPunctuators(const CConstituentFragment& candidate, CJoin& join, CContinuation& continuation)
	{
		// Without punctuators the correction stays zero and the join is left as it was set up.
		if (rough.Graph->LogCoords->GetPosition(joint).PunctuatorsWithoutBoundary == 0)
			return true;
		// Only the inner side of the shared context is overwritten, anew for each candidate; the
		// outer side keeps what the caller put there.
		OnSide<Inner>(context.PossibleConjuncts.Left, context.PossibleConjuncts.Right) = join.IsPossible;
		OnSide<Inner>(context.OpenBorders.Left, context.OpenBorders.Right) = join.IsRequired;
		CSlotAttachmentResult result;
		if (!context.Evaluate(EdgeOf<Side>(candidate).PunctuationQualities(), result))
			return false;
		// Costs already booked on the fragment are taken off, leaving the difference: -5 at this
		// joint against -2 booked gives -3. The coordination part is settled later, in
		// rateCoordination.
		continuation.Correction = result.SlotPunctuationComponent + result.PunctuationComponent -
		                          fragment.SlotPunctuationComponent - fragment.PunctuationComponent;
		join.Quality = result.CoordinationComponent;
		join.IsRequired = OnSide<Inner>(result.LeftOpen, result.RightOpen);
		return true;
	}

	void rateCoordination(const CConstituentFragment& candidate, bool mayChain, CJoin join,
	                      CContinuation& continuation) const
	{
		if (join.IsRequired || mayChain) {
			using enum CConstituentFragment::TDistance;
			// Distance is left out of the coordination quality when both stand in the same slot.
			const CQuality joined =
				std::min(join.Quality,
			             fragment.GetCoordinationQuality(candidate, candidate.Link == fragment.Link ? Without : With));
			if (join.IsRequired)
				join.Quality = joined;
			if (mayChain) {
				const CQuality gain = rateChain(candidate);
				// A chain is optional unless coordination is required. With a quality of -1, a
				// joined quality of -3 and a gain of 2, both sides are -1 and the fragment joins,
				// since a tie favours the chain.
				if (joined + gain >= join.Quality) {
					join.Quality = joined;
					continuation.Correction += gain;
					continuation.Chain = &candidate;
				}
			}
		}
		continuation.Correction += join.Quality - fragment.CoordinationComponent;
	}

	CQuality rateChain(const CConstituentFragment& candidate) const
	{
		// Compares the distance quality the fragment would have at the innermost conjunct with the
		// one it has now.
		const CQuality byComingNearer =
			fragment.GetLinkDistanceQuality(candidate.JoinPosition) - fragment.LinkDistanceComponent;
		// Chain quality counts only from a candidate whose join count is at least 2: a count of 3
		// adds it twice, 0 or 1 not at all. A position that rates worse costs nothing.
		return std::max(candidate.JoinCount - 1, 0) * chainQuality + std::max(byComingNearer, CQuality());
	}
};

} // namespace

CQualityPair CIntermediateConstituent::GetLeftContinuation(CConstituentFragment& fragment,
                                                           CSlotAttachmentContext& context) const
{
	// The fragment touches the core, so there is no neighbour to search for, and its partner and
	// join data are left untouched.
	if (fragment.End == Constituent->CoreBegin)
		return {};
	return CContinuationSearch<TCoreSide::Left>(*this, fragment, context).Run();
}

CQualityPair CIntermediateConstituent::GetRightContinuation(CConstituentFragment& fragment,
                                                            CSlotAttachmentContext& context) const
{
	if (fragment.Begin == Constituent->CoreBegin)
		return {};
	// Behind brackets that is the best path inside of them.
	if (fragment.Begin == Constituent->CoreEnd)
		return ContinuationEdgeQualities[fragment.Begin];
	return CContinuationSearch<TCoreSide::Right>(*this, fragment, context).Run();
}

// --- Neighbours

template <TCoreSide Side>
static bool hasContinuationBesideSlot(const CIntermediateConstituent& parent, int position,
                                      const CGenericChildSlot& link)
{
	// At the core edge no neighbour is needed, and slots of the internal class are not tested
	// against theirs.
	if (position == SideOf<Side>(*parent.Constituent).CoreEdge() || link.GetSlot().IsOfInternalClass())
		return true;
	return std::ranges::any_of(PathsOf<Side>(parent).FragmentsAt(position), [&](const CConstituentFragment* fragment) {
		const CGenericChildSlot& other = *fragment->Link;
		// Links are compared by address: a neighbour in this very slot is acceptable only if the
		// slot may be filled more than once.
		if (&other == &link)
			return link.GetSlot().AllowsMultipleFilling();
		return other.SlotInstance->CanCoexistWith(*link.SlotInstance) && AreSlotsCompatible(other, link);
	});
}

bool CIntermediateConstituent::HasLeftContinuation(int position, const CChildSlot& link) const
{
	return hasContinuationBesideSlot<TCoreSide::Left>(*this, position, link);
}

bool CIntermediateConstituent::HasRightContinuation(int position, const CChildSlot& link) const
{
	return hasContinuationBesideSlot<TCoreSide::Right>(*this, position, link);
}

template <TCoreSide Side>
static bool hasConjoinedNeighbour(const CIntermediateConstituent& parent, const CConstituentFragment& fragment)
{
	const int joint = EdgeOf<Side>(fragment).Position();
	// The flags of the child may have been cleared by NarrowPunctuatorMask, and then no conjunct
	// can be joined at this edge.
	if (joint == parent.Constituent->CoreBegin || joint == parent.Constituent->CoreEnd ||
	    !MayHaveConjunctAsFiller(*fragment.Link) || fragment.Child->PositionFlags[joint] == 0)
		return false;
	// A neighbour touches the joint with its opposite edge: one on the left ends where this
	// fragment begins. Hence the lists of the other side are searched.
	return std::ranges::any_of(PathsOf<OppositeSide(Side)>(parent).FragmentsAt(joint),
	                           [&](const CConstituentFragment* other) { return fragment.IsConjoinedWith(*other); });
}

bool CIntermediateConstituent::HasConjoinedNeighbourAtBegin(const CConstituentFragment& fragment) const
{
	return hasConjoinedNeighbour<TCoreSide::Left>(*this, fragment);
}

bool CIntermediateConstituent::HasConjoinedNeighbourAtEnd(const CConstituentFragment& fragment) const
{
	return hasConjoinedNeighbour<TCoreSide::Right>(*this, fragment);
}
