#include "semantics/translations/CompatibleSets.h"

#include <algorithm>
#include <numeric>
#include <optional>

namespace {

constexpr int MostItemsOfExactSearch = 7;
constexpr std::size_t MostGreedySets = 16;

using CItemSets = CArray<CItemSet>;

void addUnlessContained(CItemSets& sets, CItemSet set)
{
	if (std::ranges::none_of(sets, [&](const CItemSet& known) { return std::ranges::includes(known, set); }))
		sets.push_back(std::move(set));
}

// The places in the set of the first two items that don't go together.
std::optional<std::pair<int, int>> findConflict(const CItemSet& set, const CCompatibilityMatrix& matrix)
{
	for (int i = 0; i < std::ssize(set); ++i) {
		for (int j = i + 1; j < std::ssize(set); ++j) {
			if (!matrix.AreCompatible(set[i], set[j]))
				return std::pair(i, j);
		}
	}
	return std::nullopt;
}

void removeRepeatedSets(CItemSets& sets)
{
	for (auto i = std::ssize(sets) - 1; i > 0; --i) {
		if (std::find(sets.begin(), sets.begin() + i, sets[i]) != sets.begin() + i)
			sets.erase(sets.begin() + i);
	}
}

// A set with a conflict gives way to two, each without one of the two items. All sets of a round have one size, so a
// set is met after all that could contain it.
CItemSets findCompatibleSetsExactly(CItemSet all, const CCompatibilityMatrix& matrix)
{
	CItemSets found, work;
	work.push_back(std::move(all));
	while (!work.empty()) {
		for (auto index = std::ssize(work) - 1; index >= 0; --index) {
			CItemSet& set = work[index];
			if (const auto conflict = findConflict(set, matrix)) {
				CItemSet other = set;
				other.erase(other.begin() + conflict->second);
				set.erase(set.begin() + conflict->first);
				work.push_back(std::move(other));
			} else {
				addUnlessContained(found, std::move(set));
				work.erase(work.begin() + index);
			}
		}
		removeRepeatedSets(work);
	}
	return found;
}

void KeepLargestSets(CItemSets& sets)
{
	std::ranges::stable_sort(sets, std::greater(), &CItemSet::size);
	if (sets.size() > MostGreedySets)
		sets.resize(MostGreedySets);
}

// Every item that has a conflict begins a set, which takes whatever fits.
CItemSets FindCompatibleSetsGreedy(const CItemSet& all, const CCompatibilityMatrix& matrix)
{
	CItemSets found;
	for (auto seed = all.rbegin(); seed != all.rend(); ++seed) {
		if (std::ranges::all_of(all, [&](int item) { return item == *seed || matrix.AreCompatible(item, *seed); }))
			continue;
		CItemSet set = {*seed};
		for (const int item : all) {
			if (std::ranges::all_of(set, [&](int member) { return matrix.AreCompatible(item, member); }))
				set.push_back(item);
		}
		std::ranges::sort(set);
		addUnlessContained(found, std::move(set));
	}
	if (found.empty())
		found.push_back(all);
	KeepLargestSets(found);
	return found;
}

} // namespace

CArray<CItemSet> FindMaximalCompatibleSets(const CCompatibilityMatrix& matrix)
{
	CItemSet all(matrix.Count());
	std::iota(all.begin(), all.end(), 0);
	return matrix.Count() > MostItemsOfExactSearch ? FindCompatibleSetsGreedy(all, matrix)
	                                               : findCompatibleSetsExactly(std::move(all), matrix);
}
