/*
 * Keeps a value that changes with the position as a row of adjoining intervals. To widen it from
 * some position on, splitAt makes a border there and the intervals behind it are changed;
 * IntersectAll merges equal neighbours again. Assign must come before any search or widening, and
 * the cursor must be reset whenever intervals are removed.
 */
#include "dictionary/grammar_values/GrammarValueIntervals.h"

void CGrammarValueIntervals::Assign(CGrammarValueSet value)
{
	Clear();
	intervals.push_back({0, PositionEnd, std::move(value)});
}

void CGrammarValueIntervals::Clear()
{
	intervals.clear();
	cursor = 0;
}

int CGrammarValueIntervals::FindInterval(int position) const
{
	Verify(!intervals.empty() && position >= 0 && position < PositionEnd, "no grammar value at this position");
	// The intervals cover the whole checked range without gaps, so neither loop can leave the
	// array.
	while (position < intervals[cursor].Begin)
		--cursor;
	while (position >= intervals[cursor].End)
		++cursor;
	return cursor;
}

// Makes an interval begin at the position; answers it and those behind it.
std::span<CGrammarValueInterval> CGrammarValueIntervals::splitAt(int position)
{
	int index = FindInterval(position);
	if (intervals[index].Begin < position) {
		const auto border = static_cast<std::int16_t>(position);
		// Split at 5, an interval from 0 to 9 becomes 0 to 5 and 5 to 9, both with its value.
		intervals.insert(intervals.begin() + index + 1, {border, intervals[index].End, intervals[index].GrammarValue});
		intervals[index++].End = border;
	}
	return std::span(intervals).subspan(index);
}

void CGrammarValueIntervals::AddGrammemeFrom(TGrammeme grammeme, int position)
{
	const int index = FindInterval(position);
	const bool isAllowedThere = intervals[index].GrammarValue.AllowsGrammeme(grammeme);
	// Where the grammeme is already allowed, a border would only part equal values, so just the
	// later intervals get it.
	for (CGrammarValueInterval& interval : isAllowedThere ? std::span(intervals).subspan(index + 1) : splitAt(position))
		interval.GrammarValue.AddGrammeme(grammeme);
}

void CGrammarValueIntervals::UniteCategoriesFrom(std::span<const TGrammarCategory> categories, CGrammarValueSet other,
                                                 int position)
{
	// The other value was taken as a copy, since a reference into the intervals might not outlast
	// the split.
	for (CGrammarValueInterval& interval : splitAt(position))
		interval.GrammarValue.UniteCategories(categories, other);
}

void CGrammarValueIntervals::IntersectAll(const CGrammarValueSet& value)
{
	cursor = 0;
	if (intervals.empty())
		return;
	for (CGrammarValueInterval& interval : intervals)
		interval.GrammarValue.Intersect(value);

	// Compacts in place: values A, B, B, C become A, B, C, with the first B stretched to the end
	// of the second.
	auto kept = intervals.begin();
	for (auto next = kept + 1; next != intervals.end(); ++next) {
		if (next->GrammarValue == kept->GrammarValue)
			kept->End = next->End;
		else if (++kept != next)
			*kept = std::move(*next);
	}
	intervals.erase(kept + 1, intervals.end());
}
