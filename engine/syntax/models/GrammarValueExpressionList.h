#pragma once

#include "base/ShortArray.h"
#include "dictionary/grammar_values/GrammarValueAlternatives.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

// A condition with several alternatives, of which a value must satisfy one. A missing expression accepts everything, an
// empty list nothing.
class CGrammarValueExpressionList : public CShortArray<const CGrammarValueExpression*, 8> {
public:
	bool Contains(const CGrammarValueExpression* expression) const
	{
		return std::find(begin(), end(), expression) != end();
	}
	// As good as AddOnce where equal expressions come side by side, as those of a level's forms do.
	void AddUnlessLast(const CGrammarValueExpression* expression)
	{
		if (empty() || back() != expression)
			push_back(expression);
	}

	// Narrows the value to the union of what each alternative accepts. Where the answer is false the value may be
	// narrowed in part.
	bool FilterGrammarValue(CGrammarValueSet& value) const;
	// The same with two more sets to work in, so that long sets need no new memory.
	bool FilterGrammarValueWithWork(CGrammarValueSet& value, CGrammarValueSet& united, CGrammarValueSet& part) const;
};

// What a syntactic form asks of its word: the form's own expression, and that of one of its diatheses.
struct CGenericFormCondition {
	const CGrammarValueExpression* RequiredExpression = nullptr;
	CGrammarValueExpressionList ParentConditions; // empty: the diatheses ask nothing

	bool FilterGrammarValue(CGrammarValueSet& value) const;
	bool operator==(const CGenericFormCondition&) const = default;
};

// The conditions of some forms, of which a value must meet one.
class CFormConditionList {
public:
	void AddUnlessLast(CGenericFormCondition condition)
	{
		if (conditions.empty() || conditions.back() != condition)
			conditions.push_back(std::move(condition));
	}
	void Clear() { conditions.clear(); }

	bool FilterGrammarValueWithWork(CGrammarValueSet& value, CGrammarValueSet& united, CGrammarValueSet& part) const;

private:
	CArray<CGenericFormCondition> conditions;
};
