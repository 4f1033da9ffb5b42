/*
 * Finds places for children that have none yet, and rates a whole order. An order is one row of
 * placements: the first LeftCount stand left of the word, the rest right of it. CompleteOrder cuts
 * off the unplaced tail and inserts its children one at a time where they cost least.
 * SumOrderQuality adds up a complete row. Both rate pairs through COrderRater, so they agree on
 * what a pair costs.
 */
#include "synthesis/word_order/OrderCompletion.h"

#include "dictionary/expressions/Collocation.h"
#include "semantics/translations/Translation.h"

namespace {

bool hasSourcePosition(const COrderedChild& child) { return child.SourcePosition != NoSourcePosition; }

// A child and the side of the word on which it stands.
struct CStandingChild {
	// A reference, so the child must outlive this short-lived pairing.
	const COrderedChild& Child;
	bool IsLeft;
};

class COrderRater {
public:
	explicit COrderRater(const CQualityParameters& parameters) : parameters(parameters) {}

	// The arguments are not interchangeable: the first must stand before the second in the row.
	CQuality RatePair(CStandingChild earlier, CStandingChild later) const
	{
		return CalculateInversionPenalty(earlier.Child, later.Child) + CalculateCollocationPairPenalty(earlier, later);
	}

private:
	const CQualityParameters& parameters;

	static bool isTerm(const CTranslation& member)
	{
		return member.GetTargetItem()->GetCollocation().GetKind() != CCollocation::TKind::Collocation;
	}
	CQuality getPenalty(const CTranslation& member) const
	{
		return isTerm(member) ? parameters.TermOrderPenalty : parameters.CollocationOrderPenalty;
	}

	// Two members of one collocation are rated by their mutual order alone. Otherwise the outer
	// child of the two is charged if it is a member that the inner one cuts off from the word.
	CQuality CalculateCollocationPairPenalty(CStandingChild earlier, CStandingChild later) const
	{
		const CTranslation* const member = earlier.Child.CollocationMember;
		if (member != nullptr) {
			for (const CTranslation* const other : later.Child.Child->Translations) {
				if (other->GetParentTargetItem() == member->GetParentTargetItem())
					return rateMembers(earlier.Child, *member, later.Child, *other);
			}
		}
		// Between a member and the word only members should stand.
		const bool isLaterInside = earlier.IsLeft && later.IsLeft;
		// On the right the word comes before both, so the earlier child is the inner one; on the
		// left it is the later. Children on different sides do not come between each other and the
		// word.
		const bool isEarlierInside = !earlier.IsLeft && !later.IsLeft;
		return (isLaterInside ? CalculateCollocationGapPenalty(earlier.Child) : CQuality()) +
		       (isEarlierInside ? CalculateCollocationGapPenalty(later.Child) : CQuality());
	}

	// Members of one collocation stand in its order, unless the source text has them in another. A term is strict.
	CQuality rateMembers(const COrderedChild& earlier, const CTranslation& member, const COrderedChild& later,
	                     const CTranslation& other) const
	{
		constexpr int noNumber = -1;
		const int number = member.GetTargetItemNumber(), otherNumber = other.GetTargetItemNumber();
		const bool isOrderFree = !isTerm(member) && hasSourcePosition(earlier) && hasSourcePosition(later);
		// Number 2 standing before number 1 is penalised, equal or missing numbers are not.
		return !isOrderFree && number != noNumber && otherNumber != noNumber && otherNumber < number
		           ? getPenalty(member)
		           : CQuality();
	}

	CQuality CalculateCollocationGapPenalty(const COrderedChild& outer) const
	{
		const CTranslation* const member = outer.CollocationMember;
		if (member == nullptr || member->GetTargetItem()->GetSurfaceSlots().IsAbsent())
			return CQuality();
		// A member of a plain collocation is excused when it has a source position; a term is
		// charged regardless.
		return isTerm(*member) || !hasSourcePosition(outer) ? getPenalty(*member) : CQuality();
	}
};

// Where one more child would stand, and what that would change.
struct CGap {
	// The child goes before the placement with this number. The gap at LeftCount belongs to both
	// sides, which is why IsLeft is needed too.
	int Index;
	bool IsLeft;
	CQuality Quality = ImpossibleQuality;
};

// The first of the best from one place to another.
CGap findBestGap(const COrderRater& rater, const CChildrenOrder& order, const COrderedChild& extra, CGap first, int end)
{
	CGap best = first;
	const CStandingChild child = {extra, first.IsLeft};
	for (int gap = first.Index; gap <= end; ++gap) {
		CQuality quality = first.IsLeft ? extra.LeftSidePenalty : extra.RightSidePenalty;
		for (int i = 0; i < static_cast<int>(order.Placements.size()); ++i) {
			const CStandingChild other = {*order.Placements[i].Child, i < order.LeftCount};
			// With three placements and gap 1, number 0 precedes the child and numbers 1 and 2
			// follow it. Pairs among the placed children are left out, as they cost the same at
			// every gap.
			quality += i < gap ? rater.RatePair(other, child) : rater.RatePair(child, other);
		}
		// Strictly better, so among equal gaps the first one stays.
		if (quality > best.Quality)
			best = {gap, first.IsLeft, quality};
	}
	return best;
}

void PlaceExtraChild(const COrderRater& rater, CChildrenOrder& order, COrderPlacement extra)
{
	const COrderedChild& child = *extra.Child;
	// Also the fallback: a child that can stand on neither side goes to the far left.
	CGap best = {0, /*IsLeft=*/true};
	if (child.CanBeLeft)
		best = findBestGap(rater, order, child, best, order.LeftCount);
	if (child.CanBeRight) {
		const CGap right = findBestGap(rater, order, child, {order.LeftCount, /*IsLeft=*/false},
		                               static_cast<int>(order.Placements.size()));
		// On a tie the left side wins.
		if (right.Quality > best.Quality)
			best = right;
	}
	extra.SideChangePenalty = best.IsLeft ? child.LeftSidePenalty : child.RightSidePenalty;
	order.Placements.insert(order.Placements.begin() + best.Index, extra);
	// Keeps the rule that the first LeftCount placements are the left ones.
	order.LeftCount += best.IsLeft;
}

} // namespace

void CompleteOrder(const COrderTask& task, CChildrenOrder& order)
{
	const COrderRater rater(task.Calculator.Parameters());
	const auto firstExtra = std::ranges::find_if_not(order.Placements, &COrderPlacement::IsPlaced);
	// Copied before the row is cut, since the extras are put back into that same row. Everything
	// from the first unplaced child on counts as extra, so placed children have to come first.
	const CArray<COrderPlacement> extras(firstExtra, order.Placements.end());
	order.Placements.erase(firstExtra, order.Placements.end());
	// Later extras are rated against those already inserted, so their order can affect the result.
	for (const COrderPlacement& extra : extras)
		PlaceExtraChild(rater, order, extra);
}

CQuality SumOrderQuality(const COrderTask& task, const CChildrenOrder& order)
{
	const COrderRater rater(task.Calculator.Parameters());
	const int count = static_cast<int>(order.Placements.size());
	const auto childAt = [&](int i) -> CStandingChild { return {*order.Placements[i].Child, i < order.LeftCount}; };
	CQuality sum;
	for (int later = 0; later < count; ++later) {
		sum += order.Placements[later].OwnQuality();
		// Takes each pair once, the earlier child first: four children give six pairs.
		for (int earlier = 0; earlier < later; ++earlier)
			sum += rater.RatePair(childAt(earlier), childAt(later));
	}
	return sum;
}
