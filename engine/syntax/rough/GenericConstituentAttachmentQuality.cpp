// How good a link of the rough graph is, and whether it is good enough to be kept.

#include "context/EngineContext.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/statistics/LinkClassifierWeights.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConjunctPossibility.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/GenericTreeLinkClassifier.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

// Rates a child in a slot by all that their models allow, not by the classes that the two have now.
class CAttachmentRater {
public:
	CAttachmentRater(const CGenericConstituent& parent, const CGenericConstituent& child, const CGenericChildSlot& slot)
		: parent(parent),
		  child(child),
		  slot(slot),
		  model(*parent.Model),
		  calculator(parent.Graph->QualityCalculator),
		  coords(*parent.Graph->LogCoords),
		  servedClasses(model.ActiveClasses)
	{
		// What is left are the active classes of the parent that have this slot.
		servedClasses.Intersect(slot.Classes);
	}

	CGenericLinkQuality Rate() const
	{
		using Link = CGenericLinkQuality;
		Link quality;
		quality.Add(&Link::SyntFormQuality, slot.FormQuality);
		quality.Add(&Link::SurfaceSlotQuality, rateSurfaceSlot());
		quality.Add(&Link::CollocationQuality, parent.CalculateLinkCollocationQuality(child, slot.Index));
		// The loss is a positive cost for giving up the classes without this slot, hence the
		// minus.
		quality.Add(&Link::ParentLexicalVariantQuality,
		            -CalculateFilteringQualityLoss(model, model.ActiveClasses, servedClasses, parent.ParadigmRow));
		quality.Add(&Link::LinearOrderQuality, rateOrder());
		quality.Add(&Link::LinkDistanceQuality, rateDistance());
		// A side where the child can't stand is rated impossible, so the maximum picks the side
		// that is open, or the better of two.
		quality.Add(&Link::PunctuationQuality, std::max(ratePunctuation(TSide::Left), ratePunctuation(TSide::Right)));
		quality.Add(&Link::ControlQuality, rateControl());
		return quality;
	}

private:
	using TSide = CSurfaceSlot::TSide;

	const CGenericConstituent& parent;
	const CGenericConstituent& child;
	const CGenericChildSlot& slot;
	// The model must stay declared before servedClasses, which is initialized from it, since
	// members are initialized in the order of their declaration.
	const CGenericModel& model;
	const CQualityCalculator& calculator;
	const CLogCoordSystem& coords;
	CDynamicBitSet servedClasses;

	CQuality rateSurfaceSlot() const
	{
		const CSlotLink link = {.SurfaceSlot = slot.GetSlotNumber(),
		                        .ParentParadigm = model.Paradigm->GetNumber(),
		                        .Parent = {model, servedClasses, parent.ParadigmRow},
		                        .ChildParadigm = child.Model->Paradigm->GetNumber(),
		                        .Child = {*child.Model, child.Model->ActiveClasses, child.ParadigmRow}};
		return calculator.GetSlotKindQuality(link.SurfaceSlot) + calculator.CalculateSlotStatisticsQuality(link);
	}

	CQuality rateOrder() const
	{
		// It stays impossible if the child can stand on neither side of the parent.
		CQuality best = ImpossibleQuality;
		if (parent.CanHaveOnLeft(child))
			best = std::max(best, slot.LeftOrderQuality);
		if (parent.CanHaveOnRight(child))
			best = std::max(best, slot.RightOrderQuality);
		return best;
	}

	// Positions are compared by their ordinals, so equal positions give 0.
	int countWords(int from, int to) const { return coords.GetPosition(to).Ordinal - coords.GetPosition(from).Ordinal; }

	CQuality rateDistance() const
	{
		// Such slots get a neutral rating and never reach the check for overlapping cores below.
		if (slot.GetSlot().IsOfInternalClass())
			return {};
		// Two empty cores in the same gap count as a child on the right, at distance 0.
		const bool isRight = parent.CoreEnd <= child.CoreBegin;
		int distance =
			isRight ? countWords(parent.CoreEnd, child.CoreBegin) : countWords(child.CoreEnd, parent.CoreBegin);
		// A conjunct follows its partner, which is nearer.
		if (isRight ? HasPartnerUnderParent<TCoreSide::Left>(child, parent)
		            : HasPartnerUnderParent<TCoreSide::Right>(child, parent))
			distance /= 2;
		// With a parent core of 2 to 6 and a child at 3 to 4, the count runs backwards from 4 to 2
		// and comes out negative.
		Verify(distance >= 0, "the cores of a parent and its child overlap");

		// Only the order variants that the slot has on this side and that are still open to the
		// parent take part.
		const std::uint32_t orders = (isRight ? slot.RightRankVariants : slot.LeftRankVariants) & parent.OrderRanks;
		return calculator.CalculateLinkDistanceQuality({.SurfaceSlot = slot.GetSlotNumber(),
		                                                .IsParentElliptic = !parent.HasCore(),
		                                                .IsRight = isRight,
		                                                .IsChildElliptic = !child.HasCore(),
		                                                .Distance = distance},
		                                               {*model.Paradigm, orders});
	}

	// Only the punctuator that faces the parent counts: where the child ends on its other side is not known yet.
	CQuality ratePunctuation(TSide side) const
	{
		// Takes the best of the slot's punctuation variants for this side. A variant counts only
		// if its conditions on the two grammar values are met and its punctuator can be found. If
		// none does, the side is impossible.
		const bool isLeft = side == TSide::Left;
		CQuality best = ImpossibleQuality;
		if (!(isLeft ? parent.CanHaveOnLeft(child) : parent.CanHaveOnRight(child)))
			return best;
		for (const CSlotPunctuators& description : slot.GetSlot().GetPunctuators(side)) {
			if (!description.IsSatisfied(&parent.GrammarValue, &child.GrammarValue))
				continue;
			const CQuality presence = isLeft ? rateBeforeCore(GetPunctuatorSet(description.GetRightPunctuator()))
			                                 : rateBehindCore(GetPunctuatorSet(description.GetLeftPunctuator()));
			if (!presence.IsPossible())
				continue;
			const CQuality own = calculator.CalculatePunctuatorQuality(
				slot.GetSlotNumber(), model.Paradigm->GetNumber(), side, CSlotPunctuationVariant(description));
			// A variant is worth the sum of two things: how surely its punctuator is there, and
			// how well the slot likes it.
			best = std::max(best, presence + own);
		}
		return best;
	}

	// A parent that is left out lies in a gap, and has on either side whatever that gap implies.
	CQuality rateBeforeCore(std::uint32_t punctuator) const
	{
		const int gap = parent.CoreBegin;
		if (!parent.HasCore() &&
		    (coords.GetClosingPunctuators(gap, gap, CLogCoordSystem::TBrackets::All) & punctuator) != 0)
			return {};
		// The gaps run from the end of the child's core to the parent's left limit. For a child on
		// the right they run from the parent's right limit to the start of the child's core.
		return GetPunctuationPresenceQuality(punctuator, child.CoreEnd, parent.LeftLimit);
	}
	CQuality rateBehindCore(std::uint32_t punctuator) const
	{
		const int gap = parent.CoreEnd;
		if (!parent.HasCore() &&
		    (coords.GetOpeningPunctuators(gap, gap, CLogCoordSystem::TBrackets::All) & punctuator) != 0)
			return {};
		return GetPunctuationPresenceQuality(punctuator, parent.RightLimit, child.CoreBegin);
	}

	// How sure it is that the punctuator stands in one of these gaps.
	CQuality GetPunctuationPresenceQuality(std::uint32_t punctuator, int first, int last) const
	{
		// Rates the gaps from first to last, both included. With no gap between them the result
		// stays impossible, unless brackets help below.
		CQuality best = ImpossibleQuality;
		for (int gap = first; gap <= last; ++gap) {
			const CLogCoordPosition& position = coords.GetPosition(gap);
			// Punctuators are bits. If 0100 is wanted and the gap has 0110, a rare mask of 0010
			// leaves the wanted bit standing, and the search ends with no penalty. A rare mask of
			// 0100 clears it, and the gap gets only the penalty for a suspicious punctuator.
			if ((punctuator & position.Punctuators & ~position.RarePunctuators) != 0)
				return {};
			if ((punctuator & position.Punctuators) != 0)
				best = std::max(best, calculator.Parameters().SuspiciousPunctuatorPenalty);
			else if ((punctuator & position.SentenceBreakPunctuators) != 0)
				best = std::max(best, position.BreakQuality);
		}
		// Reached only when no gap has the punctuator for sure, so brackets compete just with the
		// doubtful finds.
		return slot.GetSlot().AllowsIgnorablePunctuators() ? std::max(best, rateIgnorableBrackets(first, last)) : best;
	}

	// A bracket whose partner lies beyond the gaps may stand in for the punctuator. It bears half of the pair's
	// quality.
	CQuality rateIgnorableBrackets(int first, int last) const
	{
		CQuality best = ImpossibleQuality;
		const auto tryBrackets = [&](const CBracketPunctuators* brackets) {
			// For the gaps 4 to 6, a pair from 2 to 5 qualifies since it begins before them, while
			// a pair from 4 to 6 lies wholly within and does not.
			if (brackets->IsIgnorable && (brackets->Begin < first || brackets->End > last)) {
				// Only the construction's quality is halved; the penalty is added in full.
				const CQuality half(brackets->Construction->GetQuality().Units() / 2);
				best = std::max(best, half + calculator.Parameters().IgnorableBracketPenalty);
			}
		};
		for (int gap = first; gap <= last; ++gap) {
			std::ranges::for_each(coords.GetBrackets().GetOutgoing(gap), tryBrackets);
			std::ranges::for_each(coords.GetBrackets().GetIncoming(gap), tryBrackets);
		}
		return best;
	}

	CQuality rateControl() const
	{
		// CheckSlotStage asks the same shared state whether control holds at all; here it is asked
		// how well.
		return parent.Graph->ControlCheckState.CalculateControlQuality(
			parent, parent.GrammarValue, *slot.SlotInstance, child, CRoughControlChecker::TEmergencyPenalty::Without);
	}
};

// A surface slot in the markup decides alone. The semantic slot is looked at only when no surface
// slot is given, and with neither of them nothing is prescribed.
bool isSlotPrescribedByMarkup(const CGenericConstituent& parent, const CGenericConstituent& child,
                              const CGenericChildSlot& slot)
{
	const auto markup = CTextMarkupChecker::Current();
	if (!markup.HasMarkup() || !markup.IsLinkAllowed(parent, child))
		return false;
	if (const std::uint16_t surfaceSlot = markup.GetMarkupSurfaceSlot(child); surfaceSlot != UndefinedSurfaceSlot)
		return surfaceSlot == slot.GetSlotNumber();
	const std::uint16_t semanticSlot = markup.GetMarkupSemanticSlot(child);
	return semanticSlot != UndefinedSemanticSlot && parent.Model->ChildSlotServesSemanticSlot(slot, semanticSlot);
}

CQuality weighLinkComponents(const CLinkFeatureWeights& weights, const CGenericConstituent& parent,
                             const CGenericLinkQuality& link)
{
	// The loss of lexical variants shares its weight with the parent's n-grams. The child's
	// n-grams have no term here.
	return (parent.NGrammsQuality + link.ParentLexicalVariantQuality) * weights.ParentNGramms +
	       link.SyntFormQuality * weights.SyntForm + link.LinearOrderQuality * weights.LinearOrder +
	       link.SurfaceSlotQuality * weights.SurfaceSlot + link.LinkDistanceQuality * weights.LinkDistance +
	       link.PunctuationQuality * weights.Punctuation + link.ControlQuality * weights.Control +
	       link.CollocationQuality * weights.Collocation;
}

} // namespace

// Each pair of child and slot is rated once. Later calls return the stored rating, even if the
// grammar values have been narrowed in the meantime.
CGenericLinkQuality CGenericConstituent::CalculateAttachmentQuality(const CGenericConstituent& child,
                                                                    const CChildSlot& slot) const
{
	const std::uint64_t key = PairKey(child.Id, slot.Index);
	if (const auto known = AttachmentQualityCache.find(key); known != AttachmentQualityCache.end())
		return known->second;

	const CGenericLinkQuality quality = CAttachmentRater(*this, child, slot).Rate();
	// The table is indexed by child id and grows on demand: for child 5 a table of 3 entries grows
	// to 6, the new ones impossible. It must grow before the reference to the entry is taken.
	if (std::ssize(BestChildTotals) <= child.Id)
		BestChildTotals.resize(child.Id + 1, ImpossibleQuality);
	AttachmentQualityCache.emplace(key, quality);
	CQuality& best = BestChildTotals[child.Id];
	// The best total over the slots tried so far, without the distance. A rating from the cache
	// has already been counted here.
	best = std::max(best, quality.TotalQuality - quality.LinkDistanceQuality);
	return quality;
}

// Decides in three steps, from cheap to costly: slots that are exempt, a bound that needs no
// rating, and then the full rating, judged by a trained classifier if there are weights for it.
bool CGenericConstituent::IsBelowAttachmentThreshold(const CGenericConstituent& child, const CChildSlot& slot,
                                                     CQuality parentExtra, CQuality childExtra) const
{
	if (slot.GetSlot().GetType() == TSurfaceSlotType::Idiomatic || isSlotPrescribedByMarkup(*this, child, slot)) {
		CalculateAttachmentQuality(child, slot); // every link that is kept has its share in BestChildTotals
		return false;
	}

	constexpr CQuality mostThatALinkAdds = 2 * QualityUnit;
	const CQuality words = NGrammsQuality + child.NGrammsQuality;
	// Even the best link could not lift the pair to the minimum. With a minimum of -10 units,
	// words at -13 and no extras, the bound is -11 and the link is dropped unrated; at -11 the
	// bound is -9 and the rating goes on. A link dropped here leaves no trace in the cache or in
	// BestChildTotals.
	if (words + parentExtra + childExtra + mostThatALinkAdds < Graph->Settings.MinAttachmentQuality)
		return true;

	const CGenericLinkQuality link = CalculateAttachmentQuality(child, slot);
	const CGenericTreeLinkClassifier* const classifier = Graph->TreeLinkClassifier;
	Verify(classifier != nullptr, "links are judged only while the graph is built");
	// The second set of weights serves links where at least one end has no core.
	const CLinkClassifierWeights* const weights =
		HasCore() && child.HasCore() ? classifier->Weights : classifier->SecondWeights;
	if (weights == nullptr) {
		// An extra counts only for an end without a core, though the bound above includes both as
		// they are.
		const CQuality extras = (HasCore() ? CQuality() : parentExtra) + (child.HasCore() ? CQuality() : childExtra);
		return words + link.TotalQuality + extras < classifier->MinAttachmentQuality;
	}

	const CLinkFeatureWeights& features = weights->Features();
	CQuality score = CGenericTreeLinkClassifier::Classify(*weights, *this, child, *slot.SlotInstance) +
	                 weighLinkComponents(features, *this, link);
	// An end without a core brings its weighted extra and a constant of its own. If both ends lack
	// one, both corrections apply.
	if (!HasCore())
		score += parentExtra * features.ParentEllipsis + features.CorelessParent;
	if (!child.HasCore())
		score += childExtra * features.ChildEllipsis + features.CorelessChild;
	// A score equal to the threshold is good enough.
	return score < weights->GetThreshold();
}
