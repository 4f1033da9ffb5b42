#pragma once

#include "dictionary/GrammarCategories.h"

class CGrammarValueExpression;

// How words of some classes behave in syntax.
class CSyntParadigm : public CDictionaryRecord {
public:
	// What grammar values of its words consist of, and the condition that they satisfy, if there is one.
	const CGrammarCategoryTable& GetCategoryTable() const
	{
		return *ResolveObjectId<CGrammarCategoryTable>(this, categoryTable);
	}
	TObjectId GetCategoryTableId() const { return categoryTable; }
	const CGrammarValueExpression* GetExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, expression);
	}

private:
	std::int32_t unused0;
	TObjectId expression;
	std::int32_t unused8;
	std::int32_t levels;
	std::uint32_t universalLevels;
	TObjectId categoryTable;
};
static_assert(sizeof(CSyntParadigm) == 24);
