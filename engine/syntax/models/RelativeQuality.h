#pragma once

#include "syntax/models/VariantSet.h"

// What a further term changes about the best of some alternatives: the best sum, less the best without the term. A term
// that is the same for all comes out as it is, one that is 0 for all changes nothing. 0 without alternatives.
class CRelativeQuality {
public:
	void Add(CQuality base, CQuality term)
	{
		bestBase = std::max(bestBase, base);
		bestSum = std::max(bestSum, base + term);
	}
	CQuality Get() const { return bestSum - bestBase; }

private:
	CQuality bestBase = ImpossibleQuality;
	CQuality bestSum = ImpossibleQuality;
};

// The same for a term of a word's class, …
template <class TTerm>
CQuality RateOverVariants(const CLexicalVariantList& variants, TTerm term)
{
	CRelativeQuality quality;
	for (const CLexicalVariant& variant : variants)
		quality.Add(variant.Quality, term(*variant.Class));
	return quality.Get();
}

// … and for a term of the classes of two words.
template <class TTerm>
CQuality RateOverVariantPairs(const CVariantSet& parent, const CVariantSet& child, TTerm term)
{
	const CLexicalVariantList parents = parent.Collect();
	CRelativeQuality quality;
	for (const CLexicalVariant& second : child.Collect()) {
		for (const CLexicalVariant& first : parents)
			quality.Add(first.Quality + second.Quality, term(*first.Class, *second.Class));
	}
	return quality.Get();
}

inline CQuality GetBestVariantQuality(const CLexicalVariantList& variants)
{
	CQuality best = ImpossibleQuality;
	for (const CLexicalVariant& variant : variants)
		best = std::max(best, variant.Quality);
	return best;
}
