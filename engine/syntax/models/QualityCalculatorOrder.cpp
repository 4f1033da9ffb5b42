/*
 * Rates word order: how common an order template is for a word in its place, how far children
 * stand from their parent, and which slots occur together. Templates come as a paradigm and a bit
 * mask of its forms. Where a term is rated over several templates, it is worked out for each of
 * them and joined with the template's own quality through CRelativeQuality. Records are found by
 * the id of the template, together with the place of the word or the measured place of the child.
 */
#include "syntax/models/QualityCalculator.h"

#include "dictionary/forms/SyntParadigm.h"
#include "syntax/models/RelativeQuality.h"
#include "syntax/rough/LogCoordSystem.h"

namespace {

// What the length of a child counts, against the link as such.
constexpr CQuality ChildLengthWeight = CQuality::FromReal(0.25);

TObjectId getOrderTemplateId(const CCommunicativeForm& order) { return GetObjectId(&order, &order); }

// The lowest set bit of the mask is the index of the next form, and rest &= rest - 1 clears it. A
// bit beyond the last form ends the walk, since the higher ones lie beyond it too: the binary mask
// 10110 with four forms visits forms 1 and 2 and stops at 4. Without a communicative paradigm
// nothing is visited.
template <class TVisit>
void forEachOrderTemplate(const COrderTemplateSet& templates, TVisit visit)
{
	const CCommunicativeParadigm* const orders = templates.Paradigm.GetCommunicativeParadigm();
	if (orders == nullptr)
		return;
	const CObjectList<CCommunicativeForm>& forms = orders->GetForms();
	for (std::uint32_t rest = templates.Mask; rest != 0 && std::countr_zero(rest) < forms.Count(); rest &= rest - 1)
		visit(*forms[std::countr_zero(rest)]);
}

// Passes each template's own quality and its term to CRelativeQuality side by side. The own
// quality must not be part of the term, or it would enter twice.
template <class TTerm>
CQuality rateOverOrderTemplates(const CQualityCalculator& calculator, const COrderTemplateSet& templates, TTerm term)
{
	// The own quality of the only order cancels out, so it is not looked up.
	const bool isOnlyOrder = std::has_single_bit(templates.Mask);
	CRelativeQuality quality;
	forEachOrderTemplate(templates, [&](const CCommunicativeForm& order) {
		quality.Add(isOnlyOrder ? CQuality() : calculator.CalculateOrderTemplateQuality(order), term(order));
	});
	return quality.Get();
}

// How common an order is for a class in some place, …
CQuality rateOrderInPlace(const CQualityCalculator& calculator, const CCommunicativeForm& order, std::uint32_t place,
                          const CSemanticClass& word, bool isElliptic)
{
	// The id is narrowed to 32 bits for the key. The overload below builds its key for WasCounted
	// in the same way, and the two must stay alike, or counted orders would be passed over.
	const CPairKey key = {static_cast<std::uint32_t>(getOrderTemplateId(order)), place};
	return calculator.Switches().Weigh(calculator.Statistics().Orders.GetFormQuality(key, word, isElliptic));
}

// … and for a word that may mean several. They are only listed where something was counted.
CQuality rateOrderInPlace(const CQualityCalculator& calculator, const CCommunicativeForm& order, std::uint32_t place,
                          const CVariantSet& word, bool isElliptic)
{
	if (!calculator.Statistics().Orders.WasCounted({static_cast<std::uint32_t>(getOrderTemplateId(order)), place}))
		return CQuality();
	return RateOverVariants(word.Collect(), [&](const CSemanticClass& meaning) {
		return rateOrderInPlace(calculator, order, place, meaning, isElliptic);
	});
}

const CSlotCombinations* findSlotCombinations(const CQualityCalculator& calculator, COrderedWord word,
                                              const CCommunicativeForm& order)
{
	return calculator.Statistics().SlotCombinations.FindRecord(static_cast<int>(word.Location), word.IsElliptic,
	                                                           getOrderTemplateId(order));
}

// Works out the side, length and distance of a child in word ordinals, not in raw coordinates. On
// the left the distance runs from the end of the child's core to the start of the parent's, on the
// right from the end of the parent's core to the start of the child's. With the parent's core
// starting at ordinal 5 and the child's core ending at 3, the distance is 2. OrderTemplate is left
// for the caller to set.
CLinkPlace measureChildPlace(const CLogCoordSystem& coords, const CPlacedConstituent& parent, const CPlacedChild& child)
{
	const auto wordsBetween = [&](int from, int to) {
		return coords.GetPosition(to).Ordinal - coords.GetPosition(from).Ordinal;
	};
	const CPlacedConstituent& place = child.Place;
	// A child that starts no earlier than the parent's core and does not reach past its end counts
	// as a right one at distance 0.
	const bool isLeft = place.Begin < parent.CoreBegin;
	const int distance = isLeft                       ? wordsBetween(place.CoreEnd, parent.CoreBegin)
	                     : place.End > parent.CoreEnd ? wordsBetween(parent.CoreEnd, place.CoreBegin)
	                                                  : 0;
	// An end position that is a composite join makes the child longer by one.
	return {.SurfaceSlot = child.SurfaceSlot,
	        .IsParentElliptic = parent.IsElliptic,
	        .IsRight = !isLeft,
	        .IsChildElliptic = place.IsElliptic,
	        .ChildLength = wordsBetween(place.Begin, place.End) + coords.GetPosition(place.End).IsCompositeJoin,
	        .Distance = distance};
}

} // namespace

CQuality CQualityCalculator::CalculateLinkDistanceQuality(CLinkPlace place, const COrderTemplateSet& templates) const
{
	if (!Switches().TreeLinkDistance)
		return CQuality();
	return rateOverOrderTemplates(*this, templates, [&](const CCommunicativeForm& order) {
		// The place was taken by value, so the template can be filled in anew for each order
		// without touching the caller's copy.
		place.OrderTemplate = getOrderTemplateId(order);
		const CLinkDistanceQuality counted = statistics.LinkDistances.CalculateQuality(place);
		// A covered place gets the link, the distance and a quarter of the length: 0.2, 0.4 and
		// 0.4 make 0.7 before weighing. Otherwise the distance part alone is returned, and the
		// switches do not weigh it.
		return counted.IsCovered
		           ? Switches().Weigh(counted.Link + counted.Distance + counted.Length * ChildLengthWeight)
		           : counted.Distance;
	});
}

// Unlike CalculateLinkDistanceQuality, this quarters the distance as well as the length, so 0.2,
// 0.4 and 0.4 make 0.4. The result is not weighed and the TreeLinkDistance switch is not asked;
// CalculateChildrenLinkDistanceQuality does both around its calls.
CQuality CQualityCalculator::CalculateChildLinkDistanceQuality(const CLogCoordSystem& coords,
                                                               const CPlacedConstituent& parent,
                                                               const CCommunicativeForm& order,
                                                               const CPlacedChild& child) const
{
	if (Dictionary().SurfaceSlots()[child.SurfaceSlot]->IsOfInternalClass())
		return CQuality();
	CLinkPlace place = measureChildPlace(coords, parent, child);
	place.OrderTemplate = getOrderTemplateId(order);
	const CLinkDistanceQuality counted = statistics.LinkDistances.CalculateQuality(place);
	return counted.IsCovered ? counted.Link + (counted.Length + counted.Distance) * ChildLengthWeight
	                         : counted.Distance;
}

CQuality CQualityCalculator::CalculateChildrenLinkDistanceQuality(const CLogCoordSystem& coords,
                                                                  const CPlacedConstituent& parent,
                                                                  const COrderTemplateSet& templates,
                                                                  std::span<const CPlacedChild> children) const
{
	if (children.empty() || !Switches().TreeLinkDistance)
		return CQuality();
	// The sum is taken inside the term, so that the children are rated under one and the same
	// template at a time.
	return rateOverOrderTemplates(*this, templates, [&](const CCommunicativeForm& order) {
		CQuality sum;
		for (const CPlacedChild& child : children)
			sum += Switches().Weigh(CalculateChildLinkDistanceQuality(coords, parent, order, child));
		return sum;
	});
}

CQuality CQualityCalculator::CalculateOrderTemplateQuality(const CCommunicativeForm& order) const
{
	return order.GetQuality() + Switches().Weigh(statistics.Orders.GetObjectQuality(getOrderTemplateId(order)));
}

CQuality CQualityCalculator::CalculateOrderTemplateKeyQuality(const CCommunicativeForm& order,
                                                              TParentSlotLocation location,
                                                              const CSemanticClass& word) const
{
	const std::uint32_t place = CFormStatistics::PackPlace(static_cast<int>(location));
	return order.GetQuality() + rateOrderInPlace(*this, order, place, word, /*isElliptic=*/false);
}

// Unlike the ratings that go through rateOverOrderTemplates, this one returns a plain maximum with
// the template's own quality in it.
CQuality CQualityCalculator::CalculateBestOrderTemplateQuality(const COrderTemplateSet& templates, COrderedWord word,
                                                               const CVariantSet& variants) const
{
	// With an empty mask no template would be visited and best would stay at ImpossibleQuality, so
	// zero is returned first.
	if (templates.Mask == 0 || variants.IsEmpty())
		return CQuality();
	const std::uint32_t place = CFormStatistics::PackPlace(static_cast<int>(word.Location));
	CQuality best = ImpossibleQuality;
	forEachOrderTemplate(templates, [&](const CCommunicativeForm& order) {
		best = std::max(best, order.GetQuality() + rateOrderInPlace(*this, order, place, variants, word.IsElliptic));
	});
	return best;
}

// The place includes the surface slot here, and the template's own quality is left out, in
// contrast to CalculateOrderTemplateKeyQuality.
CQuality CQualityCalculator::CalculateOrderTemplateSlotQuality(std::uint16_t surfaceSlot, TParentSlotLocation location,
                                                               const CCommunicativeForm& order,
                                                               const CSemanticClass& word) const
{
	if (surfaceSlot == UndefinedSurfaceSlot)
		return CQuality();
	const std::uint32_t place = CFormStatistics::PackPlace(static_cast<int>(location), surfaceSlot);
	return rateOrderInPlace(*this, order, place, word, /*isElliptic=*/false);
}

CQuality CQualityCalculator::CalculateBestOrderTemplateSlotQuality(std::uint16_t surfaceSlot,
                                                                   const COrderTemplateSet& templates,
                                                                   COrderedWord word, const CVariantSet& variants) const
{
	if (surfaceSlot == UndefinedSurfaceSlot)
		return CQuality();
	const std::uint32_t place = CFormStatistics::PackPlace(static_cast<int>(word.Location), surfaceSlot);
	return rateOverOrderTemplates(*this, templates, [&](const CCommunicativeForm& order) {
		return rateOrderInPlace(*this, order, place, variants, word.IsElliptic);
	});
}

CQuality CQualityCalculator::CalculateSlotCombinationsQuality(COrderedWord word, const COrderTemplateSet& templates,
                                                              CSurfaceSlot::TSide side, const CSlotChild& child) const
{
	return rateOverOrderTemplates(*this, templates, [&](const CCommunicativeForm& order) {
		return Switches().Weigh(statistics.SlotCombinations.GetChildQuality(findSlotCombinations(*this, word, order),
		                                                                    side == CSurfaceSlot::TSide::Left, child));
	});
}

CQuality CQualityCalculator::CalculateChildrenSlotCombinationsQuality(COrderedWord word,
                                                                      const COrderTemplateSet& templates,
                                                                      std::span<const CSlotChild> children,
                                                                      int leftCount) const
{
	return rateOverOrderTemplates(*this, templates, [&](const CCommunicativeForm& order) {
		return CalculateTemplateSlotCombinationsQuality(word, order, children, leftCount);
	});
}

// Serves as the term for one template in CalculateChildrenSlotCombinationsQuality, so the
// template's own quality is not included.
CQuality CQualityCalculator::CalculateTemplateSlotCombinationsQuality(COrderedWord word,
                                                                      const CCommunicativeForm& order,
                                                                      std::span<const CSlotChild> children,
                                                                      int leftCount) const
{
	return Switches().Weigh(
		statistics.SlotCombinations.CalculateQuality(findSlotCombinations(*this, word, order), children, leftCount));
}

CQuality CQualityCalculator::GetLinearOrderZoneQuality(TGrammeme position, const CGrammarValueSet& child) const
{
	// An undefined position stands for the default grammeme of the order position category, and
	// the child is then tested for that one. The answer is either zero or the fixed penalty.
	if (position == UndefinedGrammeme)
		position = CGrammarCategory::GetDefaultGrammemeOf(&Dictionary().Header(), &CMainHeader::OrderPositionCategory);
	return child.AllowsGrammeme(position) ? CQuality() : parameters.LinearOrderZonePenalty;
}
