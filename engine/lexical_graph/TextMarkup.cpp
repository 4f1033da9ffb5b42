/*
 * Keeps the markup items sorted by begin, end and type, with at most one item for each such place,
 * so that a second statement about a stretch is merged into the first.
 */
#include "lexical_graph/TextMarkup.h"

void CTextMarkupItem::Merge(CTextMarkupItem&& other)
{
	Verify(LexicalClass == -1 || other.LexicalClass == -1, "the markup gives one word two classes");
	LexicalClass = std::max(LexicalClass, other.LexicalClass);
	PreferredLexicalClass.insert(PreferredLexicalClass.end(), other.PreferredLexicalClass.begin(),
	                             other.PreferredLexicalClass.end());
}

void CTextMarkup::AddItem(std::unique_ptr<CTextMarkupItem> item)
{
	const auto place = [](const std::unique_ptr<CTextMarkupItem>& marked) {
		return std::tuple(marked->BeginPos, marked->EndPos, marked->Type);
	};
	const auto next = std::ranges::lower_bound(markedWords, place(item), {}, place);
	CTextMarkupItem* added = item.get();
	if (next != markedWords.end() && place(*next) == place(item)) {
		added = next->get();
		added->Merge(std::move(*item));
	} else {
		markedWords.insert(next, std::move(item));
	}
	// Merging appends one list behind the other, so the ascending order has to be restored here.
	std::ranges::sort(added->PreferredLexicalClass);
}
