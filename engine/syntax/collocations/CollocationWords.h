#pragma once

#include "dictionary/expressions/Collocation.h"
#include "syntax/precise/PreciseConstituent.h"

// What the matcher of collocations and its checker both ask about items and their words.

inline bool IsIdiomRoot(const CCollocationItem& item) { return item.IsRoot() && item.GetCollocation().IsIdiom(); }

// Its classes are those of another word, or stand in the place of one.
inline bool HasProformModel(const CPreciseConstituent& word)
{
	return word.PreciseModel->IsProform() || word.PreciseModel->IsSubstitutedPronoun();
}

// It may belong to its parent alone, and not to several conjuncts.
inline bool MayBeUnshared(const CPreciseConstituent& word)
{
	return word.GrammarValue.AllowsGrammeme(CGrammarCategory::GetDefaultGrammemeOf(
		&word.GrammarValue.GetCategoryTable(), &CMainHeader::CommonChildCategory));
}

// The classes of a model that take their meaning from a controller.
inline CDynamicBitSet GetWildcardClasses(const CGenericModel& model)
{
	CDynamicBitSet classes = model.Family->ControlledClasses;
	classes.Unite(model.Family->RefControllableClasses);
	return classes;
}

// A key of the tables that remember what an item has given at a word.
template <class TItem>
struct CAtWord {
	const TItem* Item;
	const CPreciseConstituent* Word;

	bool operator==(const CAtWord&) const = default;
};
using CItemAtWord = CAtWord<CCollocationItem>;
template <class TItem>
struct std::hash<CAtWord<TItem>> {
	std::size_t operator()(const CAtWord<TItem>& key) const
	{
		return 31 * reinterpret_cast<std::uintptr_t>(key.Word) + reinterpret_cast<std::uintptr_t>(key.Item);
	}
};
