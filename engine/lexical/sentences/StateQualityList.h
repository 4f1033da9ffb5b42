#pragma once

#include "base/ShortArray.h"
#include "dictionary/expressions/BracketedConstruction.h"

// The states that an automaton may be in at some position, each with the best quality by which it got there. Entries
// stand by falling quality, and no two have the same.
class CStateQualityList {
public:
	struct CEntry {
		TConstructionStates States;
		std::int32_t Units;

		CQuality Quality() const { return CQuality(Units); }
	};

	CStateQualityList() = default;
	explicit CStateQualityList(TConstructionStates states) { Add(states, CQuality()); }

	bool IsEmpty() const { return entries.empty(); }
	const CEntry* begin() const { return entries.begin(); }
	const CEntry* end() const { return entries.end(); }
	// That of the best state; impossible for an empty list.
	CQuality BestQuality() const { return IsEmpty() ? ImpossibleQuality : begin()->Quality(); }
	TConstructionStates StatesUnion() const
	{
		TConstructionStates states = 0;
		for (const CEntry& entry : entries)
			states |= entry.States;
		return states;
	}
	bool Intersects(TConstructionStates states) const
	{
		return std::any_of(begin(), end(), [states](const CEntry& entry) { return (entry.States & states) != 0; });
	}

	// States that are there with a better quality already are left out.
	void Add(TConstructionStates states, CQuality quality);
	void AddAll(const CStateQualityList& other);
	void AddToQualities(CQuality quality)
	{
		for (CEntry& entry : entries)
			entry.Units = (entry.Quality() + quality).Units();
	}

	// Keep what is in the set. The second one does so with another list; false when nothing is left.
	void IntersectWith(TConstructionStates states) { keep(*this, states); }
	bool CopyIntersection(const CStateQualityList& from, TConstructionStates states)
	{
		keep(from, states);
		return !IsEmpty();
	}

private:
	CShortArray<CEntry, 4> entries;

	void keep(const CStateQualityList& from, TConstructionStates states);
};

enum class TReading { Forward, Backward };

// Where a construction's automaton gets by reading a symbol.
CStateQualityList Step(const CBracketedConstruction& construction, const CConstructionTransitions& symbol,
                       const CStateQualityList& states, TReading reading);
inline CStateQualityList StepForward(const CBracketedConstruction& construction, const CConstructionTransitions& symbol,
                                     const CStateQualityList& states)
{
	return Step(construction, symbol, states, TReading::Forward);
}
inline CStateQualityList StepBackward(const CBracketedConstruction& construction,
                                      const CConstructionTransitions& symbol, const CStateQualityList& states)
{
	return Step(construction, symbol, states, TReading::Backward);
}
