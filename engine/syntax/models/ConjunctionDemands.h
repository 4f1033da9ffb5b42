#pragma once

#include "dictionary/rules/ConjunctionRule.h"

// What a rule asks of the word that heads its chain; nothing if it is missing.
inline const CGrammarValueExpression* GetHeadCondition(const CConjunctionRule& rule)
{
	return rule.IsDouble() ? rule.GetFirstConjunctExpression() : rule.GetHeadExpression();
}
