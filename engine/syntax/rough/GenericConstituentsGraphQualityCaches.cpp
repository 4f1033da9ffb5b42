// Questions about two readings that come again and again: the quality calculator answers each of them once.

#include "syntax/rough/GenericConstituentsGraph.h"

#include "syntax/models/QualityCalculator.h"

// Rates a pair of readings for a semantic slot or a conjunction and remembers the result. Both
// public methods first turn away a side without classes, then hand their calculation as a lambda
// to findOrRateReadings. That looks up the link with the keys of both readings in the cache of its
// kind and runs the lambda only on a miss. The caches belong to the graph and outlive the call;
// nothing here clears them.
static CReadingKey makeReadingKey(const CReadingSide& side)
{
	// An empty set stands for all active classes of the model, so a key is to be read against what
	// ActiveClasses holds at that moment. A side that really has no classes could not be told
	// apart from it, which is why both callers return before they get here.
	return {&side.Model, side.Classes == side.Model.ActiveClasses ? CDynamicBitSet() : side.Classes, side.ParadigmRow};
}

static CVariantSet getVariantsOfReading(const CReadingSide& side)
{
	return {side.Model, side.Classes, side.ParadigmRow};
}

template <class TCache, class TLink, class TCalculate>
static auto findOrRateReadings(TCache& cache, TLink link, const CReadingSide& first, const CReadingSide& second,
                               TCalculate calculate)
{
	// The two sides are not interchangeable: the same readings in reverse order make another key.
	CReadingPairKey<TLink> key = {link, makeReadingKey(first), makeReadingKey(second)};
	if (const auto known = cache.find(key); known != cache.end())
		return known->second;
	const auto quality = calculate(getVariantsOfReading(first), getVariantsOfReading(second));
	cache.emplace(std::move(key), quality);
	return quality;
}

CQuality CGenericConstituentsGraph::GetSlotFillingQuality(const CSemanticSlot& slot, const CReadingSide& parent,
                                                          const CReadingSide& child)
{
	if (parent.Classes.IsEmpty() || child.Classes.IsEmpty())
		return FailureQuality;
	const auto calculate = [&](const CVariantSet& owner, const CVariantSet& filler) {
		// Only a child with a transit slot can bring along what the slot wants.
		const TWeakFillers weakFillers =
			child.Model.Family->SlotEntryValues.empty() ? TWeakFillers::Refused : TWeakFillers::Accepted;
		// The weak filler choice needs no place in the key, as it follows from the child's model,
		// which is in it.
		return QualityCalculator.CalculateSemanticSlotFillingQualityOverVariants(owner, &slot, filler, weakFillers);
	};
	return findOrRateReadings(SlotLinkQualityCache, &slot, parent, child, calculate);
}

std::pair<CQuality, CQuality> CGenericConstituentsGraph::GetConjunctionQualities(int type, const CReadingSide& first,
                                                                                 const CReadingSide& second)
{
	if (first.Classes.IsEmpty() || second.Classes.IsEmpty())
		return {FailureQuality, FailureQuality};
	const auto calculate = [&](const CVariantSet& one, const CVariantSet& other) {
		const CConjunctedClassesQuality quality = QualityCalculator.CalculateConjunctedClassesQuality(type, one, other);
		return std::pair(quality.First.Total(), quality.Second.Total());
	};
	return findOrRateReadings(ConjunctionQualityCache, type, first, second, calculate);
}
