#pragma once

#include "base/ShortArray.h"
#include "dictionary/rules/EllipsisTemplate.h"

// How the items of one ellipsis template stand to each other.

// The members of the group that an item belongs to, else the items of its template; and its place among them.
const CObjectList<CEllipsisTemplateItem>& GetRowOfItem(const CEllipsisTemplateItem& item);
int GetIndexInRow(const CEllipsisTemplateItem& item);

// An item, its group, and so on to the top of the template.
using CItemChain = CShortArray<const CEllipsisTemplateItem*, 4>;
CItemChain CollectItemChain(const CEllipsisTemplateItem& item);

// Removes from the ends of both chains the groups that they share; answers the innermost of these, if there is any.
const CEllipsisTemplateItem* RemoveCommonGroups(CItemChain& one, CItemChain& other);

// Whether all items of their row, from one to the other, ask for conjuncts.
bool AreItemsOfOneCoordination(const CEllipsisTemplateItem& one, const CEllipsisTemplateItem& other);
