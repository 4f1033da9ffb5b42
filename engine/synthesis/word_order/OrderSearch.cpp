#include "synthesis/word_order/OrderSearch.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "synthesis/word_order/OrderCompletion.h"

namespace {

using CTemplateOrders = CArray<std::unique_ptr<CTemplateOrder>>;

// Every step asks one rule for one order.
constexpr int StepsForChild = 40;
constexpr int MaxStepCount = 200;
// A thorough search rates complete orders by statistics too, which may raise them. So it doesn't end when no other
// order promises to be better, but after so many orders, when none promises to come close to the best.
constexpr int FreeOrderCount = 10;
constexpr CQuality CloseDistance = 3 * QualityUnit;

CTemplateOrders createTemplateOrders(const COrderTask& task, const CCommunicativeParadigm& rules)
{
	CTemplateOrders templates;
	for (const CCommunicativeForm* const rule : rules.GetForms()) {
		if (!CGrammarValueExpression::IsSatisfied(rule->GetExpression(), task.GrammarValue))
			continue;
		auto candidate = std::make_unique<CTemplateOrder>(task, *rule);
		if (candidate->Init())
			templates.push_back(std::move(candidate));
	}
	return templates;
}

CQuality rateOrder(const COrderTask& task, const CChildrenOrder& order, const CTemplateOrder& source,
                   const COrderExtras& rateExtras)
{
	const CQuality quality = source.GetRuleQuality() + SumOrderQuality(task, order) + rateExtras(order);
	if (!task.IsThorough())
		return quality;
	COrderedSlots slots;
	for (int i = 0; i < static_cast<int>(order.Placements.size()); ++i)
		slots.Add(order.Placements[i], i < order.LeftCount);
	return quality + slots.CalculateQuality(task, source.GetRule());
}

// What the callers of a search add to their own qualities: neither statistics nor the source text count.
CQuality ratePlaces(const CChildrenOrder& order, const CTemplateOrder& source)
{
	CQuality quality = source.GetRuleQuality();
	for (const COrderPlacement& placement : order.Placements)
		quality += placement.PlaceQuality;
	return quality;
}

} // namespace

CQuality SearchBestOrder(const COrderTask& task, const CCommunicativeParadigm& rules, const COrderExtras& rateExtras,
                         CChildrenOrder& bestOrder)
{
	const auto getPromise = [](const std::unique_ptr<CTemplateOrder>& candidate) {
		return candidate->GetBestReachableQuality();
	};
	CTemplateOrders templates = createTemplateOrders(task, rules); // the most promising comes last
	if (templates.empty())
		return FailureQuality;
	std::ranges::stable_sort(templates, {}, getPromise);

	const int stepLimit = std::min(StepsForChild * task.ChildCount, MaxStepCount) * (task.IsThorough() ? 2 : 1);
	CQuality best = ImpossibleQuality, result = ImpossibleQuality;
	int orderCount = 0;
	for (int step = 0; step < stepLimit && !templates.empty(); ++step) {
		const CQuality promise = getPromise(templates.back());
		if (task.IsThorough() ? orderCount > FreeOrderCount && promise <= best - CloseDistance : promise <= best)
			break;
		std::unique_ptr<CTemplateOrder> candidate = std::move(templates.back());
		templates.pop_back();
		CChildrenOrder order;
		if (candidate->Next(order)) {
			++orderCount;
			CompleteOrder(task, order);
			if (const CQuality quality = rateOrder(task, order, *candidate, rateExtras); quality > best) {
				best = quality;
				result = ratePlaces(order, *candidate);
				bestOrder = std::move(order);
			}
		}
		if (!candidate->IsExhausted())
			templates.insert(std::ranges::upper_bound(templates, getPromise(candidate), {}, getPromise),
			                 std::move(candidate));
	}
	return result;
}
