#pragma once

#include "dictionary/file/ObjectList.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

class CSemanticClass;

// When a surface slot must be filled: "he put the book" lacks a place. Each variant names a grammar value of the parent
// for which it must, and may say by what.
class CRequiredFillingRuleVariant : public CDictionaryRecord {
public:
	// Any parent and any filler where these are missing.
	const CGrammarValueExpression* GetParentExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, parentExpression);
	}
	const CGrammarValueExpression* GetFillerExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, fillerExpression);
	}
	std::int32_t GetFillerClassNumber() const { return fillerClass; } // may be undefined
	const CSemanticClass* GetFillerClass() const;

	std::int32_t GetQuality() const { return quality; }
	bool ShouldUseInSynthesis() const { return shouldUseInSynthesis; }

private:
	TObjectId parentExpression;
	TObjectId fillerExpression;
	std::int32_t fillerClass;
	std::int32_t quality;
	std::uint32_t shouldUseInSynthesis : 1;
	std::uint32_t unused : 31;
};
static_assert(sizeof(CRequiredFillingRuleVariant) == 20);

class CRequiredFillingRule : public CObjectList<CRequiredFillingRuleVariant> {
public:
	// Whether the slot must be filled for some of the parent's values.
	bool HasMatchingVariant(const CGrammarValueSet& parent) const;
};

// The debug log.
void WriteRequiredFillingRule(CXmlLog& log, const CRequiredFillingRule* rule);
void WriteRequiredFillingRuleVariant(CXmlLog& log, const CRequiredFillingRuleVariant& variant);
