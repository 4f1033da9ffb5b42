#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

// The positions from Begin up to, but without, End.
struct CGrammarValueInterval {
	std::int16_t Begin;
	std::int16_t End;
	CGrammarValueSet GrammarValue;
};

// A grammar value that depends on a position: the further a constituent reaches, the more children it may have, and
// the more values are possible for it. The intervals ascend and cover all positions; before Assign there are none.
class CGrammarValueIntervals {
public:
	static constexpr std::int16_t PositionEnd = 0x7FFF;

	// One value for all positions.
	void Assign(CGrammarValueSet value);
	void Clear();

	std::span<const CGrammarValueInterval> Intervals() const { return intervals; }
	// The index of the interval that holds a position. The search starts where the last one ended.
	int FindInterval(int position) const;
	const CGrammarValueSet& GetValueAt(int position) const { return intervals[FindInterval(position)].GrammarValue; }
	const CGrammarValueSet& GetLastValue() const { return intervals.back().GrammarValue; }

	// These widen the values from a position on.
	void AddGrammemeFrom(TGrammeme grammeme, int position);
	void UniteCategoryFrom(TGrammarCategory category, const CGrammarValueSet& other, int position)
	{
		UniteCategoriesFrom({&category, 1}, other, position);
	}
	void UniteCategoriesFrom(std::span<const TGrammarCategory> categories, CGrammarValueSet other, int position);
	// Narrows all values; neighbours that become equal are merged.
	void IntersectAll(const CGrammarValueSet& value);

private:
	CArray<CGrammarValueInterval> intervals;
	mutable int cursor = 0;

	std::span<CGrammarValueInterval> splitAt(int position);
};
