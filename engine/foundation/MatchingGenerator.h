#pragma once

#include "base/Containers.h"
#include "foundation/FixedPoint.h"
#include "foundation/HeapQueue.h"
#include "foundation/MatchingPrices.h"

#include <ranges>

namespace Zentha {

// The penalty of a pair that stores it.
struct CStoredPairPenalty {
	CQuality operator()(const auto& pair) const { return pair.Penalty; }
};

// A matching pairs elements of a left side with elements of a right side. Each is in one pair at most, and any may be
// missed; all of it has its penalty. The generator gives out the matchings one by one, by rising sum of penalties.
// Among equals, those come first whose pairs stand at like places of their sides.
//
// It searches best first: a state has settled the elements of the smaller side, the rows, up to some place. What the
// rest costs at least is known from the best matching of all, which is worked out beforehand: every other choice has a
// loss against it. So the way to the best one is straight, but behind it many alike elements make many states. When too
// many wait, those that are least advanced are given up, and at some size the search ends: later matchings may be
// missing.
template <class TPair, class TGetPenalty = CStoredPairPenalty>
class CMatchingGenerator {
public:
	CMatchingGenerator(int leftCount, int rightCount)
		: MaxOpenStates(std::max<std::int64_t>(10, std::int64_t{leftCount} * rightCount)),
		  leftCount(leftCount),
		  rightCount(rightCount),
		  areRowsLeft(leftCount <= rightCount),
		  rowCount(std::min(leftCount, rightCount)),
		  columnCount(std::max(leftCount, rightCount)),
		  pairs(std::size_t(leftCount) * rightCount),
		  missedLeft(leftCount),
		  missedRight(rightCount)
	{
	}

	// To be filled before Build. What stands for a missed element has the penalty of missing it.
	TPair& Pair(int left, int right) { return pairs[std::size_t(left) * rightCount + right]; }
	TPair& MissedLeft(int left) { return missedLeft[left]; }
	TPair& MissedRight(int right) { return missedRight[right]; }
	std::int64_t MaxOpenStates;

	void Build();

	// Matchings that cost as much or more are not looked for. It may be lowered at any time.
	CQuality Threshold = UnsetQuality - QualityUnit;
	// No matching that is still to come costs less.
	CQuality GetNextPenaltyBound() const
	{
		const std::int64_t bound = std::min(lowestBound(openStates), lowestBound(completeStates));
		return CQuality::FromUnits(std::min<std::int64_t>(UnsetQuality.Units(), bound));
	}
	// The next matching and what it costs: each element of the larger side, in a pair or missed, and then the missed
	// ones of the other side. UnsetQuality, and nothing, when there is none.
	CQuality GetNextMatching(CArray<TPair>& matching);

private:
	static constexpr int None = -1;
	// Costs are penalties times a power of two. What is below has room for how far the places of all pairs are apart.
	static constexpr int CostShift = 24;

	// What may become of the element of a row.
	struct CChoice {
		int Column;        // none: the element is missed
		std::int64_t Cost; // beside missing both elements
		std::int64_t Loss; // beside the best matching, at least
	};
	// A matching that is settled up to a row.
	struct CNextMatchingGenerator {
		int Parent = None; // the state that settled the row before
		int Row = None;
		int Choice = None;      // of the row
		int UsedColumns = 0;    // by the rows before: where the set begins
		std::int64_t Bound = 0; // of the cost of every matching that begins like this
		std::int64_t Total = 0; // if all later rows were missed
	};
	struct CQueuedState {
		std::int64_t Bound;
		int Row;
		int State;

		// Among equals the most advanced comes first: it is next to a result.
		std::pair<std::int64_t, int> GetRank() const { return {-Bound, Row}; }
	};
	using CStateQueue = CHeapQueue<CQueuedState, 8, TEqualRanks::Wait>;

	const int leftCount;
	const int rightCount;
	const bool areRowsLeft;
	const int rowCount;
	const int columnCount;
	CArray<TPair> pairs;
	CArray<TPair> missedLeft;
	CArray<TPair> missedRight;

	CArray<CArray<CChoice>> choices; // of each row, by their losses
	CArray<CNextMatchingGenerator> states;
	CArray<std::uint64_t> usedColumns; // sets of bits, shared by all states with the same parent
	CStateQueue openStates;
	CStateQueue completeStates;
	CArray<std::int64_t> openCounts; // by row
	std::int64_t openCount = 0;      // of the rows that aren't given up
	int firstOpenRow = 0;            // those before it are given up

	static std::int64_t penaltyOf(const TPair& pair) { return TGetPenalty()(pair).Units(); }
	TPair& pairOf(int row, int column) { return areRowsLeft ? Pair(row, column) : Pair(column, row); }
	TPair& missedRow(int row) { return areRowsLeft ? missedLeft[row] : missedRight[row]; }
	TPair& missedColumn(int column) { return areRowsLeft ? missedRight[column] : missedLeft[column]; }
	bool isSearchTooLarge() const
	{
		constexpr std::size_t maxBytes = 32 << 20;
		return states.size() * sizeof(states[0]) + usedColumns.size() * sizeof(usedColumns[0]) > maxBytes;
	}
	static std::int64_t lowestBound(const CStateQueue& queue)
	{
		return queue.IsEmpty() ? INT64_MAX : queue.Peek().Bound;
	}

	// What a missed row counts as, which is more than any pair.
	std::int64_t longestDistance() const { return (std::int64_t{1} << CostShift) / (rowCount + 1); }
	std::int64_t costOf(int row, int column)
	{
		const std::int64_t penalty =
			penaltyOf(pairOf(row, column)) - penaltyOf(missedRow(row)) - penaltyOf(missedColumn(column));
		const std::int64_t distance = std::abs(std::int64_t{row} * columnCount - std::int64_t{column} * rowCount);
		return (penalty << CostShift) + distance * longestDistance() / (std::int64_t{rowCount} * columnCount) -
		       longestDistance();
	}
	std::int64_t costThreshold() const { return std::int64_t{Threshold.Units()} << CostShift; }
	std::int64_t buildChoices(std::int64_t totalMissed);
	void buildNextMatchings();
	CNextMatchingGenerator makeChild(int parent);
	bool stepRight(CNextMatchingGenerator& state) const;
	void openIfCheap(CNextMatchingGenerator state);
	bool isUsed(const CNextMatchingGenerator& state, int column) const
	{
		return column != None && (usedColumns[state.UsedColumns + column / 64] >> column % 64 & 1) != 0;
	}
};

template <class TPair, class TGetPenalty>
void CMatchingGenerator<TPair, TGetPenalty>::Build()
{
	std::int64_t totalMissed = 0;
	for (const TPair& pair : missedLeft)
		totalMissed += penaltyOf(pair);
	for (const TPair& pair : missedRight)
		totalMissed += penaltyOf(pair);
	totalMissed = (totalMissed << CostShift) + rowCount * longestDistance();

	CNextMatchingGenerator root;
	root.Total = totalMissed;
	root.Bound = buildChoices(totalMissed);
	usedColumns.resize(columnCount / 64 + 1);
	openCounts.resize(rowCount);
	states.push_back(root);
	openStates.Push({root.Bound >> CostShift, root.Row, 0});
}

// Answers what the best matching costs.
template <class TPair, class TGetPenalty>
std::int64_t CMatchingGenerator<TPair, TGetPenalty>::buildChoices(std::int64_t totalMissed)
{
	CArray<std::int64_t> costs;
	costs.reserve(pairs.size());
	for (int row = 0; row < rowCount; ++row) {
		for (int column = 0; column < columnCount; ++column)
			costs.push_back(costOf(row, column));
	}
	const CMatchingPrices prices(costs, rowCount, columnCount);
	const std::int64_t lowestTotal = totalMissed + prices.LowestCost();

	CArray<int> bestColumns(rowCount, None);
	for (int column = 0; column < columnCount; ++column) {
		if (prices.Partners[column] != None)
			bestColumns[prices.Partners[column]] = column;
	}
	choices.resize(rowCount);
	for (int row = 0; row < rowCount; ++row) {
		const std::int64_t* const cost = costs.data() + std::size_t(row) * columnCount;
		for (int column = 0; column < columnCount; ++column) {
			const std::int64_t loss = cost[column] - prices.OfRows[row] - prices.OfColumns[column];
			if (lowestTotal + loss < costThreshold())
				choices[row].push_back({column, cost[column], loss});
		}
		choices[row].push_back({None, 0, -prices.OfRows[row]});
		std::ranges::stable_sort(choices[row], {}, [&](const CChoice& choice) {
			return std::pair(choice.Loss, choice.Column != bestColumns[row]);
		});
	}
	return lowestTotal;
}

// Until no open state can lead to a better matching than the best complete one, or the search ends early.
template <class TPair, class TGetPenalty>
void CMatchingGenerator<TPair, TGetPenalty>::buildNextMatchings()
{
	while (lowestBound(openStates) < std::min<std::int64_t>(lowestBound(completeStates), Threshold.Units()) &&
	       !isSearchTooLarge()) {
		const CQueuedState next = openStates.Pop();
		if (next.Row != None) {
			--openCounts[next.Row];
			if (next.Row < firstOpenRow)
				continue;
			--openCount;
			openIfCheap(states[next.State]); // with another choice for the row
		}
		if (next.Row + 1 == rowCount)
			completeStates.Push({states[next.State].Total >> CostShift, next.Row, next.State});
		else
			openIfCheap(makeChild(next.State));
		if (openCount > MaxOpenStates)
			openCount -= openCounts[firstOpenRow++];
	}
}

template <class TPair, class TGetPenalty>
auto CMatchingGenerator<TPair, TGetPenalty>::makeChild(int parent) -> CNextMatchingGenerator
{
	CNextMatchingGenerator child = states[parent];
	const int column = child.Row != None ? choices[child.Row][child.Choice].Column : None;
	if (column != None) {
		const int wordCount = columnCount / 64 + 1;
		const int begin = static_cast<int>(usedColumns.size());
		usedColumns.resize(begin + wordCount);
		std::copy_n(usedColumns.begin() + child.UsedColumns, wordCount, usedColumns.begin() + begin);
		usedColumns[begin + column / 64] |= std::uint64_t{1} << column % 64;
		child.UsedColumns = begin;
	}
	child.Parent = parent;
	++child.Row;
	child.Choice = None;
	return child;
}

// To the next choice of its row; false when none is left.
template <class TPair, class TGetPenalty>
bool CMatchingGenerator<TPair, TGetPenalty>::stepRight(CNextMatchingGenerator& state) const
{
	const CArray<CChoice>& ofRow = choices[state.Row];
	if (state.Choice != None) {
		state.Total -= ofRow[state.Choice].Cost;
		state.Bound -= ofRow[state.Choice].Loss;
	}
	do {
		if (++state.Choice == std::ssize(ofRow))
			return false;
	} while (isUsed(state, ofRow[state.Choice].Column));
	state.Total += ofRow[state.Choice].Cost;
	state.Bound += ofRow[state.Choice].Loss;
	Verify(state.Total >= state.Bound, "a matching costs less than its bound");
	return true;
}

template <class TPair, class TGetPenalty>
void CMatchingGenerator<TPair, TGetPenalty>::openIfCheap(CNextMatchingGenerator state)
{
	if (!stepRight(state) || state.Bound >= costThreshold())
		return;
	openStates.Push({state.Bound >> CostShift, state.Row, static_cast<int>(states.size())});
	states.push_back(state);
	++openCounts[state.Row];
	++openCount;
}

template <class TPair, class TGetPenalty>
CQuality CMatchingGenerator<TPair, TGetPenalty>::GetNextMatching(CArray<TPair>& matching)
{
	matching.clear();
	buildNextMatchings();
	if (completeStates.IsEmpty())
		return UnsetQuality;
	const int complete = completeStates.Pop().State;

	CArray<int> rowOfColumn(columnCount, None);
	CArray<int> missedRows;
	for (int state = complete; states[state].Row != None; state = states[state].Parent) {
		const int row = states[state].Row;
		const int column = choices[row][states[state].Choice].Column;
		if (column != None)
			rowOfColumn[column] = row;
		else
			missedRows.push_back(row);
	}
	matching.reserve(columnCount + missedRows.size());
	for (int column = 0; column < columnCount; ++column)
		matching.push_back(rowOfColumn[column] != None ? pairOf(rowOfColumn[column], column) : missedColumn(column));
	for (const int row : missedRows | std::views::reverse)
		matching.push_back(missedRow(row));

	std::int64_t total = 0;
	for (const TPair& pair : matching)
		total += penaltyOf(pair);
	Verify(total == states[complete].Total >> CostShift, "a matching costs something else than its parts");
	return CQuality::FromUnits(total);
}

} // namespace Zentha
