#pragma once

#include "dictionary/SemanticDictionary.h"
#include "foundation/BitWords.h"

class CXmlLog;

// What a constituent means, in the dictionary's terms: for every category of semantemes the one that it carries, or
// none. Copies of long values share their words until one of them changes; they stay inside one thread.
class CSemanticValue {
public:
	CSemanticValue() = default; // the null value: nothing may be asked of it
	static CSemanticValue CreateUndefined(const CSemanticDictionary& dictionary);
	// Of two semantemes of one category the later stays.
	static CSemanticValue CreateFromSemantemes(const CSemantemeList& semantemes);
	// The same meaning in the dictionary of any language: all number their semantemes alike. It shares nothing.
	CSemanticValue CopyFor(const CSemanticDictionary& target) const;

	bool IsNull() const { return dictionary == nullptr; }
	const CSemanticDictionary& GetDictionary() const
	{
		Verify(dictionary != nullptr, "a null semantic value");
		return *dictionary;
	}
	bool operator==(const CSemanticValue& other) const = default;

	bool IsCategoryUndefined(int category) const;
	// The category's undefined semanteme where it has none.
	TSemanteme GetCategoryValue(int category) const;
	// Whether the value is the semanteme or one of its descendants.
	bool ContainsSemanteme(TSemanteme semanteme) const;
	// Whether the value contains one semanteme of every run of the same category in the list.
	bool MatchesSemantemes(std::span<const TSemanteme> semantemes) const;

	void SetSemanteme(TSemanteme semanteme);
	void SetSemantemes(std::span<const TSemanteme> semantemes);
	void SetCategoryUndefined(int category);
	void ResetSemantemeCategory(TSemanteme semanteme);
	void ResetSemantemeCategories(std::span<const TSemanteme> semantemes);

private:
	const CSemanticDictionary* dictionary = nullptr;
	CBitWords words;

	const CSemantemeCategory& getCategory(int category) const
	{
		return *GetDictionary().SemantemeCategories()[category];
	}
	const CSemanteme& getSemanteme(TSemanteme semanteme) const { return *GetDictionary().Semantemes()[semanteme]; }
	void store(const CSemantemeCategory& category, TSemanteme semanteme);
};

void WriteSemanticValue(CXmlLog& log, const CSemanticValue& value);
