#pragma once

#include "synthesis/word_order/TemplateOrder.h"

#include <functional>

// What a complete order is worth besides its places, its agreement with the source text and its statistics.
using COrderExtras = std::function<CQuality(const CChildrenOrder&)>;

// The best of the orders that some rules allow, together with the children that these have no place for. Answers what
// the rule and the places are worth: FailureQuality when no rule fits the word, impossible when those that do allow no
// order; then the order stays empty.
CQuality SearchBestOrder(const COrderTask& task, const CCommunicativeParadigm& rules, const COrderExtras& rateExtras,
                         CChildrenOrder& bestOrder);
