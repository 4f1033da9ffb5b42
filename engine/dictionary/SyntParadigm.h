#pragma once

#include "dictionary/GrammarCategories.h"
#include "dictionary/SyntForm.h"

// The syntactic forms of words for each value of one grammatical category. There is at least one.
class CSyntParadigmLevel : public CObjectList<CSyntForm> {
public:
	TGrammarCategory GetCategory() const { return (*this)[0]->GetCategory(); }
};

// How words of some classes behave in syntax.
class CSyntParadigm : public CDictionaryRecord {
public:
	// Of the dictionary that any record belongs to.
	static const CSyntParadigm& Get(const void* owner, std::uint16_t paradigm)
	{
		return *CMainHeader::FindObject<CSyntParadigm>(owner, &CMainHeader::SyntParadigms, paradigm);
	}

	std::uint16_t GetNumber() const { return number; }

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

	// Levels of universal syntactic categories, and those that a class may replace by its own.
	const CObjectList<CSyntParadigmLevel>& GetUniversalLevels() const { return levels(universalLevels); }
	const CObjectList<CSyntParadigmLevel>& GetLexicalLevels() const { return levels(lexicalLevels); }

	// The rules for the order of its words' children; none if every order is right.
	TObjectId GetOrderDescription() const { return orderDescription; }

private:
	std::uint16_t number;
	std::uint16_t unused2;
	TObjectId expression;
	TObjectId orderDescription;
	std::int32_t universalLevels;
	std::uint32_t lexicalLevels : 30;
	std::uint32_t unused16 : 2;
	TObjectId categoryTable;

	const CObjectList<CSyntParadigmLevel>& levels(std::int32_t reference) const
	{
		return CObjectList<CSyntParadigmLevel>::Resolve(this, reference);
	}
};
static_assert(sizeof(CSyntParadigm) == 24);
