/*
 * Counts the words of a subtree and looks for bracketed children in it, by the slots in which
 * children stand.
 */
#include "synthesis/word_order/ConstituentWords.h"

const CSurfaceSlot* FindSurfaceSlot(const CConstituentChild& entry)
{
	return entry.SurfaceSlot != UndefinedSurfaceSlot
	           ? &CSurfaceSlot::Get(&entry.Child->GetDictionary().Header(), entry.SurfaceSlot)
	           : nullptr;
}

int CountWords(const CConstituent& node)
{
	if (node.IsSubstitutedProform)
		return 0;
	// A node with an inner child is itself brackets and adds 0, another adds 1.
	int count = std::ranges::none_of(node.Children, IsInnerChild);
	for (const CConstituentChild& entry : node.Children)
		count += CountWords(*entry.Child);
	return count;
}

bool HasInnerDescendant(const CConstituent& node)
{
	return std::ranges::any_of(node.Children, [](const CConstituentChild& entry) {
		return IsInnerChild(entry) || HasInnerDescendant(*entry.Child);
	});
}
