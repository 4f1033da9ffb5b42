// Where the fillers of a generic model's child slots may stand: in which order, how far away, between which
// punctuators.

#include "syntax/models/GenericModel.h"

#include "dictionary/forms/Punctuator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/word_order/OrderRankCalculator.h"

// --- Order

void CGenericModel::CreateOrderRankCalculator()
{
	// Order rules come only from the communicative paradigm, so a model without a paradigm, or
	// whose paradigm has no communicative one, has none.
	const bool hasOrderRules = Paradigm != nullptr && Paradigm->GetCommunicativeParadigm() != nullptr;
	// A derived model gets no calculator. A model with order rules but no child slots still gets
	// one, because the check of the rule mask at the end needs it.
	if (DerivedKey != 0 || (ChildSlots.empty() && !hasOrderRules))
		return;
	OrderRanks = new COrderRankCalculator(*this);

	if (!ChildSlots.empty()) {
		CArray<COrderRankRecord> records;
		OrderRanks->CalculateRanks(OrderRanks->GetRuleMask(), records);
		// The cast makes the assignment replace only the rank part of the slot, leaving its other
		// fields alone. Records are looked up by the slot's index, so there must be one for each
		// child slot.
		for (CChildSlot& slot : ChildSlots)
			static_cast<COrderRankRecord&>(slot) = std::move(records[slot.Index]);
	}
	if (hasOrderRules && OrderRanks->GetRuleMask() == 0)
		MakeImpossible();
}

// --- Distances

void CGenericModel::CalculateLinkDistanceBounds()
{
	const CLinkDistanceStatistics& statistics = GetQualityCalculator().Statistics().LinkDistances;
	for (CChildSlot& slot : ChildSlots) {
		// Slots skipped here keep whatever bounds they had; nothing is reset.
		if (!slot.IsLive() || slot.GetSlot().IsOfInternalClass())
			continue;
		if (slot.HasLeftRanks())
			slot.LeftDistanceBounds = GetLinkDistanceBound(statistics, slot, CSurfaceSlot::TSide::Left);
		if (slot.HasRightRanks())
			slot.RightDistanceBounds = GetLinkDistanceBound(statistics, slot, CSurfaceSlot::TSide::Right);
	}
}

CGenericChildSlot::CDistanceBounds CGenericModel::GetLinkDistanceBound(const CLinkDistanceStatistics& statistics,
                                                                       const CChildSlot& slot,
                                                                       CSurfaceSlot::TSide side) const
{
	// The bound is the largest distance that the statistics give under the order rules in which
	// the slot has a rank on this side. With no such rule both bounds stay 0.
	CLinkPlace place = {.SurfaceSlot = slot.GetSlotNumber(),
	                    .IsParentElliptic = HasEllipsisItems(),
	                    .IsRight = side == CSurfaceSlot::TSide::Right};
	CChildSlot::CDistanceBounds bounds = {0, 0};
	VisitOrderRules(place.IsRight ? slot.RightRankVariants : slot.LeftRankVariants, [&](int rule) {
		place.OrderTemplate = Paradigm->GetCommunicativeParadigm()->GetForms().Ids()[rule];
		// The two questions differ only in this flag, and the same place serves each rule in turn,
		// so the flag has to be set again before both calls.
		place.IsChildElliptic = false;
		bounds.WithCore = std::max(bounds.WithCore, statistics.GetMaxDistance(place));
		place.IsChildElliptic = true;
		bounds.Coreless = std::max(bounds.Coreless, statistics.GetMaxDistance(place));
	});
	return bounds;
}

// --- Punctuation

// What the sentence has for the edges of fillers. The edge that faces the core lies inside the parent, unless the core
// is omitted: then it may be the parent's own edge, or have the sign that stands for the core.
static CGenericChildSlot::CPunctuationMasksBySide punctuatorsOfferedToFillers(const CGenericModel& model)
{
	const CLogCoordSystem& coords = *model.GetGraph().LogCoords;
	const std::uint32_t left = coords.GetAllLeftPunctuators();
	const std::uint32_t right = coords.GetAllRightPunctuators();
	if (!model.HasEllipsisItems())
		return {.Left = {left, coords.GetAllPunctuators()}, .Right = {coords.GetAllPunctuators(), right}};
	std::uint32_t forCore = 0;
	// Adds to the mask the signs that the ellipsis items allow in the place of the core.
	model.AddItemPunctuatorClasses(forCore);
	// For a left filler the right edge faces the core. With the core omitted, that edge may have a
	// sign from the parent's right edge or the core's own sign, but no longer just any sign of the
	// sentence.
	return {.Left = {left, right | forCore}, .Right = {left | forCore, right}};
}

void CGenericModel::CalculateChildSlotPunctuation()
{
	const CChildSlot::CPunctuationMasksBySide offered = punctuatorsOfferedToFillers(*this);
	const std::uint32_t omissible = GetGraph().LogCoords->GetAllSentenceBreakPunctuators();

	CArray<CSlotPunctuationVariant> variants;
	const auto masksOf = [&](const CSurfaceSlot& slot, CSurfaceSlot::TSide side, CChildSlot::CPunctuationMasks edges) {
		slot.CollectPunctuatorDescriptions(side, GrammarValue, GetGraph().AllModelsGrammarValue, variants);
		AddReplacementVariants(slot, variants, omissible, CQuality(), omissible, CQuality());
		CChildSlot::CPunctuationMasks masks;
		for (const CSlotPunctuationVariant& variant : variants) {
			const std::uint32_t left = GetPunctuatorSet(variant.LeftPunctuator) & edges.LeftEdge;
			const std::uint32_t right = GetPunctuatorSet(variant.RightPunctuator) & edges.RightEdge;
			// A variant counts only if both its edges can be met; one with a fitting left edge and
			// no right one adds nothing. The masks are then united edge by edge, which loses the
			// pairing: variants (1, 2) and (4, 8) give left 5 and right 10, which also admits 1
			// with 8.
			if (left != 0 && right != 0) {
				masks.LeftEdge |= left;
				masks.RightEdge |= right;
			}
		}
		return masks;
	};

	for (CChildSlot& slot : ChildSlots) {
		// Without this a side that has no ranks would keep masks from an earlier calculation.
		slot.PunctuationMasks = {};
		if (slot.HasLeftRanks())
			slot.PunctuationMasks.Left = masksOf(slot.GetSlot(), CSurfaceSlot::TSide::Left, offered.Left);
		if (slot.HasRightRanks())
			slot.PunctuationMasks.Right = masksOf(slot.GetSlot(), CSurfaceSlot::TSide::Right, offered.Right);
	}
}
