#pragma once

#include "dictionary/forms/OrderRule.h"
#include "dictionary/forms/SyntForm.h"
#include "dictionary/grammar_values/GrammarValueSet.h"

class CLexeme;
class CSemanticClass;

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

	// The order rules. Without them only inner and emergency slots can be filled.
	const CCommunicativeParadigm* GetCommunicativeParadigm() const
	{
		return ResolveObjectId<CCommunicativeParadigm>(this, communicativeParadigm);
	}
	// Narrows values to those that some selected form allows.
	bool FilterGrammarValueBySelectedVariants(std::uint32_t selectedForms, CGrammarValueSet& values) const;

	// The paradigms that a lexical class can take, alone or as the filler of a slot, in the order of their numbers.
	static void FindParadigmsForClass(const CSemanticClass& lexicalClass, const CSurfaceSlotInstance* slot,
	                                  const CGrammarValueSet& parent, CArray<const CSyntParadigm*>& paradigms);
	// Narrows values to what the words of a class can have in one of their paradigms.
	static bool RestrictGrammarValues(const CSemanticClass& lexicalClass, CGrammarValueSet& values);
	// Whether it certainly does the same for both classes.
	static bool HaveSameGrammar(const CSemanticClass& a, const CSemanticClass& b);

	// Narrows values to what the idioms of a class leave of them, if it has any. Where the answer is false they may be
	// narrowed in part.
	static bool RestrictToIdioms(const CSemanticClass& lexicalClass, CGrammarValueSet& values);

	// Whether the condition allows each grammeme of the lexeme: a quick test; and whether it allows them together.
	bool AllowsGrammemesOf(const CLexeme& lexeme) const;
	bool AcceptsLexeme(const CLexeme& lexeme) const;
	// What a lexeme or a class says of itself, selected in a set over the paradigm's category table.
	bool SelectGrammemesWithDefaults(std::span<const TGrammeme> lexemeGrammemes, CGrammarValueSet& values) const;
	bool MatchesSyntForm(std::span<const TGrammeme> classGrammemes, CGrammarValueSet& values) const;
	// What holds for a word of which only the categories that classify its class are known; clear if nothing does.
	CGrammarValueSet GetDefaultGrammarValue(const CGrammarValueSet& values) const;

	// The levels for words of a class, one for each category, ascending. Those of the class take the place of those of
	// its ancestors, and these of the paradigm's own.
	enum class TIdiomaticLevels { Without, With };
	void CollectLevels(const CSemanticClass& lexicalClass, CArray<const CSyntParadigmLevel*>& levels,
	                   TIdiomaticLevels idiomatic = TIdiomaticLevels::With) const;
	// The same in two parts: what the class and its ancestors have, and the lexical levels that other words share. Each
	// replaces the list.
	void CollectLevelsOfClass(const CSemanticClass& lexicalClass, CArray<const CSyntParadigmLevel*>& levels,
	                          TIdiomaticLevels idiomatic) const;
	void CollectSharedLevels(CArray<const CSyntParadigmLevel*>& levels, TIdiomaticLevels idiomatic) const;
	// Adds the levels for categories of these kinds that have none yet.
	void MergeLevels(const CObjectList<CSyntParadigmLevel>& added, CGrammarCategoryKinds kinds,
	                 CArray<const CSyntParadigmLevel*>& levels) const;

private:
	std::uint16_t number;
	std::uint16_t unused2;
	TObjectId expression;
	TObjectId communicativeParadigm;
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

void WriteSyntParadigmLevel(CXmlLog& log, const CSyntParadigmLevel* level);
