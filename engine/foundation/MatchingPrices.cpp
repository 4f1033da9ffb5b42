/*
 * Builds the cheapest matching by adding one row at a time, keeping prices and partners right for
 * the rows so far. For each new row addRow settles columns by rising distance: reachColumns
 * updates the distances, findNearestColumn picks the next column. Only when the search has ended
 * are the prices corrected and then the partners moved along the path.
 */
#include "foundation/MatchingPrices.h"

#include <numeric>

namespace Zentha {

// The costs are not copied, but they are read only while rows are added; LowestCost needs just the
// prices.
CMatchingPrices::CMatchingPrices(std::span<const std::int64_t> costs, int rowCount, int columnCount)
	: OfRows(rowCount), OfColumns(columnCount), Partners(columnCount, None), costs(costs)
{
	for (int row = 0; row < rowCount; ++row)
		addRow(row);
}

std::int64_t CMatchingPrices::LowestCost() const
{
	return std::accumulate(OfRows.begin(), OfRows.end(), std::int64_t{}) +
	       std::accumulate(OfColumns.begin(), OfColumns.end(), std::int64_t{});
}

// Finds the cheapest way to give the new row a partner or to miss it, where rows that lose their partners may go on to
// others or be missed.
void CMatchingPrices::addRow(int newRow)
{
	reached.assign(Partners.size(), {});
	done.clear();
	std::int64_t length = 0;
	std::int64_t lengthToMissed = INT64_MAX;
	int last = None; // the column whose partner is missed then; none: the new row itself
	int column = None;
	for (int row = newRow; row != None; row = Partners[column]) {
		// Missing a row costs 0, which is -OfRows[row] above its price, so a path may also end
		// here.
		if (length - OfRows[row] < lengthToMissed) {
			lengthToMissed = length - OfRows[row];
			last = column;
		}
		reachColumns(row, column, length);
		column = findNearestColumn();
		if (column == None || reached[column].Distance >= lengthToMissed) {
			length = lengthToMissed;
			column = last;
			break;
		}
		length = reached[column].Distance;
		reached[column].IsDone = true;
		done.push_back(column);
	}

	OfRows[newRow] += length;
	// With one column and costs -5 and -8, the second row ends with length -3: its price becomes
	// -3, the column's -5 and the first row's 0, together -8.
	for (const int passed : done) {
		const std::int64_t change = length - reached[passed].Distance;
		OfColumns[passed] -= change;
		if (Partners[passed] != None)
			OfRows[Partners[passed]] += change;
	}
	// Goes from the end back, so that Partners[previous] is read before it is overwritten.
	for (; column != None; column = reached[column].Previous) {
		const int previous = reached[column].Previous;
		Partners[column] = previous != None ? Partners[previous] : newRow;
	}
}

void CMatchingPrices::reachColumns(int row, int column, std::int64_t distance)
{
	const std::int64_t* const cost = costs.data() + std::size_t(row) * Partners.size();
	for (std::size_t next = 0; next < Partners.size(); ++next) {
		const std::int64_t longer = distance + cost[next] - OfRows[row] - OfColumns[next];
		if (!reached[next].IsDone && longer < reached[next].Distance)
			reached[next] = {longer, column};
	}
}

int CMatchingPrices::findNearestColumn() const
{
	int nearest = None;
	for (int column = 0; column < std::ssize(reached); ++column) {
		if (!reached[column].IsDone && (nearest == None || reached[column].Distance < reached[nearest].Distance))
			nearest = column;
	}
	return nearest;
}

} // namespace Zentha
