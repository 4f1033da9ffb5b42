#pragma once

#include "synthesis/word_order/OrderTask.h"

// Gives the children that an order leaves without a place the one that disturbs the others least.
void CompleteOrder(const COrderTask& task, CChildrenOrder& order);

// Of a complete order: the places by themselves, and how they agree with the source text and with collocations.
CQuality SumOrderQuality(const COrderTask& task, const CChildrenOrder& order);
