#pragma once

#include "syntax/models/GenericChildSlot.h"

#include <memory>

class CCommunicativeForm;
class CCommunicativeParadigm;

// All that order ranks depend on: a generic model, and a little of its sentence.
class IOrderedModel : public CManaged {
public:
	static std::unique_ptr<IOrderedModel> Of(CGenericModel& model);
	virtual ~IOrderedModel() = default;

	// May be missing.
	virtual const CCommunicativeParadigm* GetOrderRules() const = 0;
	virtual CQuality GetRuleQuality(const CCommunicativeForm& rule) const = 0;

	virtual const CGrammarValueSet& GetGrammarValue() const = 0;
	virtual const CGrammarValueSet& GetParadigmGrammarValue() const = 0;
	virtual const CGrammarValueSet& GetGrammarValueForCondition(const CGrammarValueExpression* condition) const = 0;

	virtual std::span<CGenericChildSlot> GetChildSlots() const = 0;
	// The indexes of the live ones that some form still opens when the model has this narrower value.
	virtual CDynamicBitSet GetChildSlotsOpenFor(CGrammarValueSet value) const = 0;

	// Whether the model may be joined with its like, and so share children with it.
	virtual bool CanBeHomogeneousConjunct() const = 0;
	// The surface slots whose fillers a double conjunction may share.
	virtual const CDynamicBitSet& GetCommonConjunctionSlots() const = 0;

	// What some word of the sentence may have; and what one may have that fills a surface slot.
	virtual const CGrammarValueSet& GetSentenceGrammarValue() const = 0;
	virtual const CGrammarValueSet& GetFillerGrammarValue(std::uint16_t slot) const = 0;
};
