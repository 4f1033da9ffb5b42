/*
 * Keeps sets of construction states in order of falling quality, so the first entry that holds a
 * state gives its best quality. Step moves such a list over one symbol and collects the results
 * through Add, which keeps the order.
 */
#include "lexical/sentences/StateQualityList.h"

void CStateQualityList::Add(TConstructionStates states, CQuality quality)
{
	for (CEntry& entry : entries) {
		if (entry.Quality() < quality) {
			entries.insert(&entry, {states, quality.Units()});
			return;
		}
		if (entry.Quality() == quality) {
			entry.States |= states;
			return;
		}
		// A better entry already has these states. With 01 at the higher quality, adding 11 at a
		// lower one stores just 10.
		states &= ~entry.States;
		if (states == 0)
			return;
	}
	entries.push_back({states, quality.Units()});
}

void CStateQualityList::AddAll(const CStateQualityList& other)
{
	if (IsEmpty()) {
		*this = other;
		return;
	}
	for (const CEntry& entry : other)
		Add(entry.States, entry.Quality());
}

void CStateQualityList::keep(const CStateQualityList& from, TConstructionStates states)
{
	int count = 0;
	// Writing never overtakes reading, so from may be this very list.
	entries.resize(from.entries.size());
	for (const CEntry& entry : from.entries) {
		if (const TConstructionStates common = entry.States & states)
			entries[count++] = {common, entry.Units};
	}
	entries.resize(count);
}

CStateQualityList Step(const CBracketedConstruction& construction, const CConstructionTransitions& symbol,
                       const CStateQualityList& states, TReading reading)
{
	CStateQualityList result;
	for (const CStateQualityList::CEntry& entry : states) {
		const TConstructionStates next = reading == TReading::Forward ? construction.StepForward(entry.States, symbol)
		                                                              : construction.StepBackward(entry.States, symbol);
		// Add would store an empty set in an empty list, so dead ends are dropped here.
		if (next != 0)
			result.Add(next, entry.Quality());
	}
	return result;
}
