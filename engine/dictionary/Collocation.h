#pragma once

#include "dictionary/Reference.h"

class CGrammarValueExpression;

// One word, or the place of one, in a collocation.
class CCollocationItem : public CDictionaryRecord {
public:
	// What the word must satisfy, if anything.
	const CGrammarValueExpression* GetExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, expression);
	}

private:
	std::uint32_t header;
	TObjectId expression;
};

// Words that go together: a collocation, a term or an idiom. It is a small tree of items.
class CCollocation : public CDictionaryRecord {
public:
	const CCollocationItem& GetRootItem() const { return reinterpret_cast<const CCollocationItem&>(this[1]); }

private:
	std::uint32_t header;
	std::uint32_t unused4;
};
static_assert(sizeof(CCollocation) == 8);
