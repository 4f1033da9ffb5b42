// How good a link is once the child lies over a certain stretch. Many stretches are asked about for one link, so all
// that doesn't depend on them is kept.

#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/WordFormLoss.h"
#include "syntax/trees/TextMarkupChecker.h"
#include "syntax/word_order/OrderRankCalculator.h"

// Rates the link between a parent and a child that covers a given stretch of text.
// CalculateFragmentLinkQuality brings the parts together: the child's forms and own quality, its
// distance, the function words at its edges, its fit to the slot, and finally order and markup.
// Fit and order rank don't depend on the stretch and are kept in caches of the parent, while form
// losses and function word statistics are kept in caches of the child. Nothing here clears these
// caches, so an answer reflects the state in which it was first asked for. A failed fit or order
// leaves the total failed.
static constexpr CQuality FragmentAgainstMarkupPenalty = CQuality::FromReal(-50);

template <class TCache, class TCalculate>
static CQuality findOrRateOnce(TCache& cache, typename TCache::key_type key, TCalculate calculate)
{
	// Failures are kept like other answers, so a hopeless link is rated once too.
	if (const auto known = cache.find(key); known != cache.end())
		return known->second;
	const CQuality quality = calculate();
	cache.emplace(key, quality);
	return quality;
}

static CVariantSet getLiveVariants(const CGenericConstituent& constituent)
{
	return {*constituent.Model, constituent.LexicalClasses, constituent.ParadigmRow};
}

// --- The forms of the word that the slot admits

// How much less likely than the best form of the word the first one is that agrees with a value.
static CQuality getVariantLossForCondition(const CGenericModel& model, const CGrammarValueSet& value)
{
	// Only the categories that belong to forms are compared; a difference in other categories
	// doesn't rule a form out.
	const auto agrees = [&](const CGrammarValueSet& form) {
		return value.AgreesInCategories(value.GetCategoryTable().GetFormCategories(), form);
	};
	// When no form agrees, the slot can't be filled by this word at all, hence a failure and not
	// just a large loss.
	return FindWordFormLoss(model, model.ActiveArcs, agrees).value_or(FailureQuality);
}

static CQuality getSlotVariantQuality(const CGenericConstituent& child, const CSurfaceSlotInstance& slot)
{
	const CGenericModel& model = *child.Model;
	// With no core, with brackets or with a single grammar value there is no choice of forms, so
	// nothing can be lost by it.
	if (!child.HasCore() || child.IsBracketed() || model.GrammarValues.size() < 2)
		return CQuality();
	// The key is the address of the slot instance, so the instance must live as long as the cache
	// does.
	return findOrRateOnce(child.SlotVariantCache, &slot, [&] {
		return getVariantLossForCondition(model, model.GetGrammarValueForCondition(slot.GetFillerExpression()));
	});
}

static CQuality rateFormsOfFragment(const CGenericConstituent& child, const CSurfaceSlotInstance& slot)
{
	const CGenericModel& model = *child.Model;
	// The absorbed and level qualities come from the model and are the same for each slot. The
	// first and last terms depend on what the slot asks of its filler.
	return getSlotVariantQuality(child, slot) + model.AbsorbedQuality + model.LevelsQuality +
	       model.GetConditionQualityLoss(slot.GetFillerExpression());
}

// --- Markup

static bool mayExpressMarkedRole(const CGenericConstituent& parent, const CGenericChildSlot& slot, std::uint16_t role)
{
	// A controlled word gets its meaning, and with it its roles, from elsewhere.
	if (parent.LexicalClasses.Intersects(parent.Model->Family->ControlledClasses))
		return std::ranges::count(slot.GetSlot().GetSemanticSlots(), role) != 0;
	return parent.Model->ChildSlotServesSemanticSlot(slot, role);
}

static CQuality rateFragmentAgainstMarkup(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                          const CGenericConstituent& child)
{
	// The two mismatches are counted separately: a child in the wrong surface slot and in the
	// wrong role gets -50 twice, -100 in all. An undefined slot or role means that the markup asks
	// for nothing there.
	CQuality penalty;
	const auto markup = CTextMarkupChecker::Current();
	const std::uint16_t surfaceSlot = markup.GetMarkupSurfaceSlot(child);
	if (surfaceSlot != UndefinedSurfaceSlot && surfaceSlot != slot.GetSlotNumber())
		penalty += FragmentAgainstMarkupPenalty;
	const std::uint16_t role = markup.GetMarkupSemanticSlot(child);
	if (role != UndefinedSemanticSlot && !mayExpressMarkedRole(parent, slot, role))
		penalty += FragmentAgainstMarkupPenalty;
	return penalty;
}

// --- The child in the slot, wherever it begins and ends

static CQuality rateDiathesesOfRole(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                    const CSemanticSlot& role, const CGenericConstituent& child)
{
	CArray<CRestrictionPair> restrictions;
	parent.Model->CollectSemanticSlotRestrictions(slot, role.GetNumber(), restrictions);
	if (restrictions.empty()) // the role is open to any filler
		return CQuality();
	// A role restricted by its lexical core may be rated with that core still unfilled.
	const TUnfilledCore core =
		role.GetInfo().IsRestrictedByLexicalCore() ? TUnfilledCore::Possible : TUnfilledCore::Excluded;
	// Capped at zero: breaking a restriction costs, but meeting one earns nothing.
	return std::min(CQuality(), parent.Graph->QualityCalculator.CalculateDiathesisRestrictionsQuality(
									restrictions, getLiveVariants(child), &child.GrammarValue, core));
}

// Of the role that suits the child best. The parent notes those that it can't play.
static CQuality getSemanticSlotQuality(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                       const CDynamicBitSet& slotClasses, const CGenericConstituent& child)
{
	// Roles are weighed for lexical slots alone; other slot types are neutral here.
	if (slot.GetSlot().GetType() != TSurfaceSlotType::Lexical)
		return CQuality();
	if (!child.IsAlive())
		return FailureQuality;
	// An emergency slot needs no role. Another lexical slot without entries falls through the loop
	// and returns the impossible starting value.
	if (slot.SemanticEntries.empty() && slot.SlotInstance->IsEmergencySlot())
		return CQuality();

	const auto& entries = parent.Model->Family->ClassSlotEntries;
	CQuality best = ImpossibleQuality;
	for (const int entry : slot.SemanticEntries) {
		// A role counts only if some class that is live in the parent and allowed by the slot owns
		// it. The copy keeps slotClasses whole for the next entry.
		CDynamicBitSet owners = slotClasses;
		owners.Intersect(entries[entry].Classes);
		if (owners.IsEmpty())
			continue;
		const CSemanticSlot& role = *entries[entry].Slot;
		CQuality quality =
			parent.Graph->GetSlotFillingQuality(role, {*parent.Model, owners, parent.ParadigmRow}, child.GetReading());
		if (quality.IsFailed())
			parent.FailedSemanticVariants.Add(child.Id * static_cast<int>(entries.size()) + entry);
		else
			quality += rateDiathesesOfRole(parent, slot, role, child);
		// One role that suits is enough, so a failed one doesn't spoil the others.
		best = std::max(best, quality);
	}
	return best;
}

static CQuality rateLinkOfSlotClasses(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                      const CDynamicBitSet& slotClasses, const CGenericConstituent& child)
{
	const CGenericModel& model = *parent.Model;
	const CSlotLink link = {.SurfaceSlot = slot.GetSlotNumber(),
	                        .ParentParadigm = model.Paradigm->GetNumber(),
	                        .Parent = {model, slotClasses, parent.ParadigmRow},
	                        .ChildParadigm = child.Model->Paradigm->GetNumber(),
	                        .Child = getLiveVariants(child)};
	// The statistics are asked for the classes that fit the slot, and the price of giving up the
	// parent's other classes is taken off.
	return parent.Graph->QualityCalculator.CalculateSlotStatisticsQuality(link) -
	       CalculateFilteringQualityLoss(model, parent.LexicalClasses, slotClasses, parent.ParadigmRow);
}

static CQuality getSideSyntFormQuality(const CGenericConstituent& child, const CGenericChildSlot& slot,
                                       TParentSlotLocation location, TOrderRuleMask rules)
{
	const CQualityCalculator& calculator = child.Graph->QualityCalculator;
	const COrderTemplateSet orders = {*child.Model->Paradigm, rules};
	// The second field tells that the word is omitted, hence the negation.
	const COrderedWord word = {location, !child.HasCore()};
	return calculator.CalculateBestOrderTemplateQuality(orders, word, getLiveVariants(child)) +
	       calculator.CalculateBestOrderTemplateSlotQuality(slot.GetSlotNumber(), orders, word, getLiveVariants(child));
}

// The order of the child's own children, as it goes with its place in the parent.
static CQuality rateInnerOrderOfFiller(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                       const CGenericConstituent& child)
{
	using enum TParentSlotLocation;
	// A model without order rules has nothing to say about inner order.
	if (child.Model->OrderRanks == nullptr)
		return CQuality();
	// Filled by the call below with the rules that go with this slot instance. If none can be
	// selected, the child has no order in which it could stand here.
	TOrderRuleMask rules = 0;
	if (!child.Model->OrderRanks->SelectRanksBySlotInstance(*slot.SlotInstance, rules))
		return FailureQuality;

	const auto rate = [&](TParentSlotLocation location) {
		return getSideSyntFormQuality(child, slot, location, rules);
	};
	if (slot.GetSlot().IsOfInternalClass())
		return rate(Internal);
	// The child is on the right if it ends after the parent's core begins. For a core from 5 to 6,
	// a child from 7 to 8 gives 5 < 8 and is right, while one from 3 to 4 gives 5 < 4 and is not.
	if (parent.CoreBegin < child.CoreEnd)
		return rate(Right);
	// Two omitted words at one position may stand in either order.
	if (!child.HasCore() && child.CoreBegin >= parent.CoreEnd)
		return std::max(rate(Left), rate(Right));
	return rate(Left);
}

static CQuality rateRareAgreementOfFiller(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                          const CGenericConstituent& child)
{
	const CAgreementRule* const rule = FindSlotAgreement(slot.GetSlot());
	// No penalty if the slot has no agreement rule or if regular variants satisfy it. What remains
	// is agreement by rare variants.
	return rule == nullptr || rule->IsSatisfiedByRegularVariants(parent.GrammarValue, child.GrammarValue)
	           ? CQuality()
	           : parent.Graph->QualityCalculator.Parameters().RareTreeAgreementPenalty;
}

CQuality CGenericConstituent::CalculateSlotFillingQuality(int childId, int slotIndex) const
{
	// The lambda runs once for a child and slot index. Neither the stretch nor its ends may be
	// used inside it, since the answer is shared by all stretches.
	return findOrRateOnce(SlotFillingCache, PairKey(childId, slotIndex), [&] {
		const CGenericConstituent& child = Graph->GetConstituent(childId);
		const CChildSlot& slot = Model->ChildSlots[slotIndex];
		// The parent's classes that can own this slot. The set is a copy, so rating a link doesn't
		// narrow the parent.
		CDynamicBitSet slotClasses = LexicalClasses;
		slotClasses.Intersect(slot.Classes);

		CQuality quality = Graph->QualityCalculator.GetSlotKindQuality(slot.GetSlotNumber()) +
		                   getSemanticSlotQuality(*this, slot, slotClasses, child);
		// Slot and role settle the matter first. If they fail, the statistics, inner order,
		// collocations and control are not worked out.
		if (quality.IsFailed())
			return quality;
		// Emergency slots are left out of the link statistics; their price is added in
		// CalculateFragmentLinkQuality.
		if (!slot.SlotInstance->IsEmergencySlot())
			quality += rateLinkOfSlotClasses(*this, slot, slotClasses, child);
		quality += rateInnerOrderOfFiller(*this, slot, child);
		quality += CalculateLinkCollocationQuality(child, slotIndex);
		quality += rateRareAgreementOfFiller(*this, slot, child);
		return quality +
		       Graph->ControlCheckState.CalculateControlQuality(*this, GrammarValue, *slot.SlotInstance, child,
		                                                        CRoughControlChecker::TEmergencyPenalty::Without);
	});
}

// The best place that the parent's order rules have for the child.
static CQuality calculateSideQuality(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                     const CGenericConstituent& child)
{
	return findOrRateOnce(parent.SideQualityCache, PairKey(child.Id, slot.GetSlotNumber()), [&] {
		using enum CSurfaceSlot::TSide;
		const CGrammarValueSet& value =
			child.Model->GetGrammarValueForCondition(slot.SlotInstance->GetFillerExpression());
		const auto rate = [&](CSurfaceSlot::TSide side, TOrderRuleMask rules) {
			return parent.Model->OrderRanks->CalculateOrderQuality(rules, slot.GetSlotNumber(), value, side);
		};
		// When both sides are open, each is rated with all the order rules of the parent and the
		// better one counts. When one is, just the rules that allow the slot there are asked.
		if (parent.CanHaveOnLeft(child) && parent.CanHaveOnRight(child))
			return std::max(rate(Left, parent.OrderRanks), rate(Right, parent.OrderRanks));
		if (parent.CanHaveOnLeft(child))
			return rate(Left, parent.OrderRanks & slot.LeftRankVariants);
		if (parent.CanHaveOnRight(child))
			return rate(Right, parent.OrderRanks & slot.RightRankVariants);
		// No side is open to the child. The caller sees a failed place and leaves the total
		// failed.
		return ImpossibleQuality;
	});
}

CQuality CGenericConstituent::GetEmergencyQuality() const
{
	const CQualityParameters& parameters = Graph->QualityCalculator.Parameters();
	const CGenericModelFamily& family = *Model->Family;
	CQuality quality = parameters.EmergencyConstituentPenalty + LexicalQuality;
	if (!HasCore())
		quality += parameters.EmergencyCorelessConstituentPenalty;
	// Grammatical words, and those that need a controller in their own sentence, say nothing when they stand alone.
	if (family.HasClassFlag100)
		quality += parameters.EmergencySlotPenalty;
	// Can add the same penalty a second time. Every live class must be a controlled one: a single
	// class outside that set is enough to escape it, and so is one that can take its controller by
	// reference.
	if (LexicalClasses.IsSubsetOf(family.ControlledClasses) &&
	    !LexicalClasses.Intersects(family.RefControllableClasses))
		quality += parameters.EmergencySlotPenalty;
	return quality;
}

// --- What depends on the stretch

static CQuality getFragmentDistanceQuality(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                           const CGenericConstituent& child, int begin, int end)
{
	// Inside a word there is no distance to speak of.
	if (slot.GetSlot().IsOfInternalClass())
		return CQuality();
	const CLogCoordSystem& coords = *parent.Graph->LogCoords;
	const CLogCoordPosition& last = coords.GetPosition(end);
	// Length counts words, not positions. If the ends have ordinals 4 and 7, it is 3, and 4 when
	// the end is a composite join, as the flag adds one.
	const int length = last.Ordinal - coords.GetPosition(begin).Ordinal + last.IsCompositeJoin;
	const bool isRight = parent.CoreBegin < end;
	const CLinkPlace place = {.SurfaceSlot = slot.GetSlotNumber(),
	                          .IsParentElliptic = !parent.HasCore(),
	                          .IsRight = isRight,
	                          .IsChildElliptic = !child.HasCore(),
	                          .ChildLength = length,
	                          .Distance = parent.GetWordDistance(child)};
	// Only the rules that are open to the parent and also place this slot on the child's side.
	const TOrderRuleMask rules = parent.OrderRanks & (isRight ? slot.RightRankVariants : slot.LeftRankVariants);
	return parent.Graph->QualityCalculator.CalculateLinkDistanceQuality(place, {*parent.Model->Paradigm, rules});
}

// The best of the function words that may fill one slot of the child between two positions.
static CQuality getDependentPairQuality(const CGenericConstituent& child, const CSlotLink& link,
                                        const CGenericChildSlot& wordSlot, int from, int to)
{
	// Starts at zero, so a negative statistic never lowers the result; that of
	// getDependentStatisticsQuality rests on this.
	CQuality best;
	for (const int id : child.Children) {
		const CGenericConstituent& word = child.Graph->GetConstituent(id);
		// The word has to lie wholly between the two positions; one that sticks out belongs to a
		// longer stretch.
		if (word.ExtendedBegin >= from && word.ExtendedEnd <= to && child.IsAttached(id, wordSlot.Index))
			best = std::max(best, child.Graph->QualityCalculator.CalculateBestFillingPunctuationQuality(
									  link, wordSlot.GetSlotNumber(), *word.Model, word.LexicalClasses));
	}
	return best;
}

// What the function words between the child's core and one of its edges say for the link; never negative.
static CQuality getDependentStatisticsQuality(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                              const CGenericConstituent& child, int edge)
{
	const bool isLeft = edge < child.CoreBegin;
	const CDictionaryBitSet& wordSlots =
		child.Graph->QualityCalculator.Statistics().SlotFillings.GetFunctionWordSlots();
	// An edge at the core or inside it leaves no room for words. For a core from 5 to 6, edges 5
	// and 6 give zero, edge 3 looks at 3 to 5 and edge 8 at 6 to 8.
	if ((!isLeft && edge <= child.CoreEnd) || !child.Model->FormSlots.Intersects(wordSlots.Words()))
		return CQuality();

	// The classes of the parent stay out, so that all parents of one paradigm share the answer.
	const CSlotLink link = {.SurfaceSlot = slot.GetSlotNumber(),
	                        .ParentParadigm = parent.Model->Paradigm->GetNumber(),
	                        .Parent = {},
	                        .ChildParadigm = child.Model->Paradigm->GetNumber(),
	                        .Child = getLiveVariants(child)};
	// The first half holds the parent's paradigm and the slot number, the second the edge,
	// negative for the left side.
	const std::uint64_t key = PairKey(link.ParentParadigm << 16 | link.SurfaceSlot, isLeft ? -edge : edge);
	return findOrRateOnce(child.DependentStatisticsCache, key, [&] {
		const auto [from, to] = isLeft ? std::pair(edge, child.CoreBegin) : std::pair(child.CoreEnd, edge);
		CQuality best;
		// The side sets narrow the search to slots filled on the side in question; the positions
		// of each word are then checked in getDependentPairQuality.
		for (const int index : isLeft ? child.LeftFilledSlots : child.RightFilledSlots) {
			const CGenericChildSlot& wordSlot = child.Model->ChildSlots[index];
			if (wordSlots.Contains(wordSlot.GetSlotNumber()))
				best = std::max(best, getDependentPairQuality(child, link, wordSlot, from, to));
		}
		return best;
	});
}

CFragmentLinkQuality CGenericConstituent::CalculateFragmentLinkQuality(int begin, int end, const CChildSlot& slot,
                                                                       const CGenericConstituent& parent) const
{
	CFragmentLinkQuality link;
	// Failed from the start, so that both early returns below leave a failed total while the
	// components worked out so far can still be read.
	link.Total = {FailureQuality, FailureQuality};
	link.VariantComponent = rateFormsOfFragment(*this, *slot.SlotInstance);
	link.ProperComponent = CalculateProperQuality();
	link.LinkDistanceComponent = getFragmentDistanceQuality(parent, slot, *this, begin, end);
	// The better of the two edges counts, not their sum, so words on both sides don't support the
	// link twice.
	link.SlotFillingComponent = std::max(getDependentStatisticsQuality(parent, slot, *this, end),
	                                     getDependentStatisticsQuality(parent, slot, *this, begin)) +
	                            parent.CalculateSlotFillingQuality(Id, slot.Index);
	if (link.SlotFillingComponent.IsFailed())
		return link;

	// An omitted word has no form of its own to speak for it, so the best ellipsis is rated
	// instead.
	if (!HasCore())
		link.TemplateComponent = GetBestEllipsisQuality();
	link.SyntFormComponent = slot.FormQuality;
	const CQuality place = calculateSideQuality(parent, slot, *this);
	if (place.IsFailed())
		return link;
	// The side is told by where the stretch begins, unlike the place above, which is the same for
	// each stretch.
	const CQuality side = begin < parent.LeftLimit ? slot.LeftOrderQuality : slot.RightOrderQuality;
	link.OrderComponent = side + place;
	// Added outside CalculateSlotFillingQuality, so the cached answer stays free of it.
	if (slot.SlotInstance->IsEmergencySlot())
		link.SlotFillingComponent += GetEmergencyQuality();

	// The parent pays for its form and its order once, however many children need them.
	link.Total.Bound = link.SyntFormComponent + side;
	// OrderComponent shows side and place together, but they part here: side went into the bound
	// with the form of the slot, and place is summed with what belongs to this child alone.
	link.Total.Sum = link.VariantComponent + link.ProperComponent + link.LinkDistanceComponent +
	                 link.SlotFillingComponent + link.TemplateComponent + place +
	                 rateFragmentAgainstMarkup(parent, slot, *this);
	return link;
}
