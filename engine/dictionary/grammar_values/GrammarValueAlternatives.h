#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

// Narrows a target, a grammar value set or several of them together, to the union of what each alternative leaves of
// it. narrow(alternative, target) answers whether anything is left. When no alternative leaves anything the answer is
// false, and the target may be narrowed in part.
template <class TTarget, class TAlternatives, class TNarrow>
bool NarrowByAlternatives(TTarget& target, const TAlternatives& alternatives, TNarrow narrow)
{
	TTarget united;
	for (auto next = std::begin(alternatives); next != std::end(alternatives);) {
		auto&& alternative = *next;
		if (++next != std::end(alternatives)) {
			TTarget narrowed = target;
			if (narrow(alternative, narrowed))
				united.Unite(narrowed);
			if (united == target) // then the others can't add anything
				return true;
			continue;
		}

		// Nobody needs the target as it was any more.
		if (narrow(alternative, target))
			target.Unite(united);
		else if (united.IsNull())
			return false;
		else
			target = std::move(united);
		return true;
	}
	return false;
}
