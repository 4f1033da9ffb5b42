#pragma once

#include "dictionary/Reference.h"

// One way to find the word that controls a slot which nothing in the text fills.
class CSlotControlRuleVariant : public CDictionaryRecord {
public:
	std::int32_t GetQuality() const { return quality; }

private:
	std::int32_t proformClass;
	TObjectId controllerExpression;
	TObjectId proformExpression;
	TObjectId ownerExpression;
	TObjectId ownerExpressionForRequiredControl;
	TObjectId fillerExpressionForRequiredControl;
	std::int32_t quality;
	TObjectId agreementRule;
	std::uint32_t pathAndFlags;
	std::uint16_t proformCategories;
	std::uint16_t possibleControllerSlots;
	std::uint32_t controllerPathAndFlags;
};
static_assert(sizeof(CSlotControlRuleVariant) == 44);
