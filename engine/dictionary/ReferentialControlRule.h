#pragma once

#include "dictionary/AnaphoraRule.h"

// One way to find what a pronoun refers to.
class CReferentialControlRuleVariant : public CAnaphoraRule {
public:
	std::int32_t GetQuality() const { return quality; }

private:
	std::int32_t quality;
	std::int32_t linkConditions;
	std::int32_t analysisRestrictions;
	std::uint32_t flags;
};
static_assert(sizeof(CReferentialControlRuleVariant) == 36);
