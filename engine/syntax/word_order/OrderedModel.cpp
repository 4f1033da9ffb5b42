/*
 * Lets the word order code see a generic model through a narrow interface. The adapter passes
 * questions on to the model, its quality calculator and the graph of its sentence, and stores no
 * answers. It keeps only a reference, so the model has to outlive it. Cached ranks are read from
 * the model directly, without an adapter.
 */
#include "syntax/word_order/OrderedModel.h"

#include "syntax/models/GenericModel.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/word_order/OrderRankCalculator.h"

namespace {

class COrderedGenericModel final : public IOrderedModel {
public:
	explicit COrderedGenericModel(CGenericModel& model) : model(model) {}

	const CCommunicativeParadigm* GetOrderRules() const override
	{
		return model.Paradigm != nullptr ? model.Paradigm->GetCommunicativeParadigm() : nullptr;
	}
	CQuality GetRuleQuality(const CCommunicativeForm& rule) const override
	{
		return model.GetQualityCalculator().CalculateOrderTemplateQuality(rule);
	}

	const CGrammarValueSet& GetGrammarValue() const override { return model.GrammarValue; }
	const CGrammarValueSet& GetParadigmGrammarValue() const override { return model.ParadigmGrammarValue; }
	const CGrammarValueSet& GetGrammarValueForCondition(const CGrammarValueExpression* condition) const override
	{
		return model.GetGrammarValueForCondition(condition);
	}

	std::span<CGenericChildSlot> GetChildSlots() const override { return model.ChildSlots; }
	CDynamicBitSet GetChildSlotsOpenFor(CGrammarValueSet value) const override
	{
		// The value is a copy, so narrowing it leaves the caller's untouched. It has to precede
		// the loop, which tests each child slot against the narrowed value.
		model.FilterGrammarValueByParadigm(value);
		CDynamicBitSet open;
		for (const CGenericChildSlot& child : model.ChildSlots) {
			// The bits are indexes of child slots, not the order indexes of COrderSlotIndex, which
			// several child slots may share.
			if (HasFormCompatibleWithGrammarValue(model, child, value))
				open.Add(child.Index);
		}
		return open;
	}

	bool CanBeHomogeneousConjunct() const override
	{
		return hasHomogeneousRule(model.ConjunctionRulesA) || hasHomogeneousRule(model.ConjunctionRulesB);
	}
	const CDynamicBitSet& GetCommonConjunctionSlots() const override { return model.CommonConjunctionSlots; }

	const CGrammarValueSet& GetSentenceGrammarValue() const override { return model.GetGraph().AllModelsGrammarValue; }
	const CGrammarValueSet& GetFillerGrammarValue(std::uint16_t slot) const override
	{
		return model.GetGraph().GetGrammarValueByExpression(slot);
	}

private:
	CGenericModel& model;

	bool hasHomogeneousRule(const CDynamicBitSet& rules) const
	{
		// Homogeneous rules have the lowest numbers, so the first rule in the set decides for all.
		// With a count of 10, {4, 12} has one and {12, 15} has none.
		const int first = rules.FindNext(0);
		return first >= 0 && first < model.GetDictionary().Header().HomogeneousConjunctionRuleCount;
	}
};

} // namespace

std::unique_ptr<IOrderedModel> IOrderedModel::Of(CGenericModel& model)
{
	return std::make_unique<COrderedGenericModel>(model);
}

const CArray<COrderRankRecord>* GetCachedOrderRanks(const CGenericModel& model, const CGrammarValueSet& value)
{
	// A model without stored ranks gives null, which the caller must expect.
	return model.OrderRanks != nullptr ? model.OrderRanks->GetRanksForGrammarValue(value) : nullptr;
}
