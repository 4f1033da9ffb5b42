#pragma once

#include "dictionary/Reference.h"

// One way to find what a pronoun refers to.
class CReferentialControlRuleVariant : public CDictionaryRecord {
public:
	std::int32_t GetQuality() const { return quality; }

private:
	TObjectId controllerCondition;
	TObjectId proformCondition;
	TObjectId meetingNodeCondition;
	std::uint16_t unused12;
	std::uint16_t proformClasses;
	TObjectId agreementRule;
	std::int32_t quality;
	std::int32_t linkConditions;
	std::int32_t analysisRestrictions;
	std::uint32_t flags;
};
static_assert(sizeof(CReferentialControlRuleVariant) == 36);
