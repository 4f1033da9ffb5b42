#pragma once

#include "foundation/GrammarValueSet.h"

// Narrows a target, a grammar value set or several of them together, to the union of what each alternative leaves of
// it. narrow(alternative, target) answers whether anything is left. When no alternative leaves anything the answer is
// false, and the target may be narrowed in part.
template <class TTarget, class TAlternatives, class TNarrow>
bool NarrowByAlternatives(TTarget& target, const TAlternatives& alternatives, TNarrow narrow)
{
	TTarget united;
	auto alternative = std::begin(alternatives);
	for (auto left = std::size(alternatives); left > 1; --left, ++alternative) {
		TTarget narrowed = target;
		if (narrow(*alternative, narrowed))
			united.Unite(narrowed);
		if (united == target) // then the others can't add anything
			return true;
	}
	if (alternative == std::end(alternatives))
		return false;

	// Nobody needs the target as it was any more.
	if (narrow(*alternative, target))
		target.Unite(united);
	else if (united.IsNull())
		return false;
	else
		target = std::move(united);
	return true;
}
