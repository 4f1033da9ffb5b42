#pragma once

#include <algorithm>

// Sets of numbers that are kept as arrays, ascending and each number once.

template <class TArray, class TNumber>
void InsertSorted(TArray& numbers, TNumber number)
{
	const auto place = std::lower_bound(numbers.begin(), numbers.end(), number);
	if (place == numbers.end() || *place != number)
		numbers.insert(place, number);
}

template <class TArray, class TNumbers>
void MergeSorted(TArray& numbers, const TNumbers& added)
{
	for (const auto number : added)
		InsertSorted(numbers, number);
}
