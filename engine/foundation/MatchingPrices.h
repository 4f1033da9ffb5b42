#pragma once

#include "base/Containers.h"

#include <span>

namespace Zentha {

// Prices of the elements of two sides, none above 0. No pair costs less than its two elements, and all together cost
// what the best matching does; an element that is missed costs nothing. (Duality; the prices are found by shortest
// augmenting paths.)
class CMatchingPrices {
public:
	// The costs of the pairs, row by row.
	CMatchingPrices(std::span<const std::int64_t> costs, int rowCount, int columnCount);

	CArray<std::int64_t> OfRows;
	CArray<std::int64_t> OfColumns;
	// The row of each column in the best matching; none for one that is missed.
	static constexpr int None = -1;
	CArray<int> Partners;

	std::int64_t LowestCost() const;

private:
	struct CReachedColumn {
		std::int64_t Distance = INT64_MAX;
		int Previous = None; // the column whose partner leads here; none: the new row
		bool IsDone = false;
	};

	const std::span<const std::int64_t> costs;
	CArray<CReachedColumn> reached;
	CArray<int> done;

	void addRow(int newRow);
	void reachColumns(int row, int column, std::int64_t distance);
	int findNearestColumn() const;
};

} // namespace Zentha
