/*
 * Works out how items of a template relate by climbing their parent groups and searching the lists
 * that hold them.
 */
#include "syntax/ellipsis/EllipsisItems.h"

#include <ranges>

const CObjectList<CEllipsisTemplateItem>& GetRowOfItem(const CEllipsisTemplateItem& item)
{
	const CEllipsisTemplateItem* const group = item.GetParentGroup();
	return group != nullptr ? group->GetMembers() : item.GetTemplate().GetItems();
}

int GetIndexInRow(const CEllipsisTemplateItem& item)
{
	const CObjectList<CEllipsisTemplateItem>& row = GetRowOfItem(item);
	for (int index = 0; index < row.Count(); ++index) {
		if (row[index] == &item)
			return index;
	}
	GenerateInternalError("an ellipsis item is missing from its group or template");
}

CItemChain CollectItemChain(const CEllipsisTemplateItem& item)
{
	CItemChain chain;
	for (const CEllipsisTemplateItem* link = &item; link != nullptr; link = link->GetParentGroup())
		chain.push_back(link);
	return chain;
}

const CEllipsisTemplateItem* RemoveCommonGroups(CItemChain& one, CItemChain& other)
{
	const CEllipsisTemplateItem* common = nullptr;
	// Chains run from the item to the top, so shared groups are found from the back. If one item
	// is a group of the other, its own chain ends up empty; for the same item both do.
	while (!one.empty() && !other.empty() && one.back() == other.back()) {
		common = one.back();
		one.pop_back();
		other.pop_back();
	}
	return common;
}

bool AreItemsOfOneCoordination(const CEllipsisTemplateItem& one, const CEllipsisTemplateItem& other)
{
	const CObjectList<CEllipsisTemplateItem>& row = GetRowOfItem(one);
	if (&row != &GetRowOfItem(other))
		return false;
	const auto [first, last] = std::minmax({GetIndexInRow(one), GetIndexInRow(other)});
	// Each adjacent pair is tested. For places 1 and 3 these are 1 with 2 and 2 with 3; for an
	// item and itself there is no pair, and the answer is true.
	return std::ranges::all_of(std::views::iota(first, last), [&](int index) {
		return row[index]->NeedsNextConjunct() && row[index + 1]->NeedsPreviousConjunct();
	});
}
