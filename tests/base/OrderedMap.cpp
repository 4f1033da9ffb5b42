/*
 * Tests the ordered map in two ways. The first test applies thousands of random operations to the
 * map and to a plain vector of pairs, and compares both after every step. The second counts memory
 * blocks to see which manager the entries live on through copies and moves.
 */
#include "base/OrderedMap.h"

#include "support/CountingManager.h"

#include <random>

using namespace Brindle;

TEST(OrderedMap, BehavesLikeAListOfPairs)
{
	using TPairs = std::vector<std::pair<int, int>>;
	// The fixed seed repeats the same sequence in every run, so a failure can be reproduced.
	std::mt19937 random(1);
	COrderedMap<int, int> map;
	TPairs expected;
	for (int step = 0; step < 5000; ++step) {
		// Five keys at first give many entries per key; 200 keys later spread them out.
		const int key = static_cast<int>(random() % (step < 2500 ? 5 : 200));
		const int value = static_cast<int>(random() % 4);
		const auto firstOfKey = std::ranges::find(expected, key, &TPairs::value_type::first);
		const unsigned action = random() % 16;
		if (action < 9) {
			map.Add(key, value);
			expected.emplace_back(key, value);
		} else if (action < 11) {
			// Assignment changes the first entry of the key in place, or appends one if the key is
			// new.
			map[key] = value;
			(firstOfKey != expected.end() ? *firstOfKey : expected.emplace_back()) = {key, value};
		} else if (action < 14) {
			const auto found = std::ranges::find(expected, std::pair(key, value));
			ASSERT_EQ(map.EraseValue(key, value), found != expected.end());
			if (found != expected.end())
				expected.erase(found);
		} else if (action == 14) {
			ASSERT_EQ(map.erase(key), std::erase_if(expected, [&](auto& entry) { return entry.first == key; }));
		} else if (!expected.empty()) {
			// Erasing by position must return the iterator to the entry that moved into that
			// place, or the end.
			const std::size_t index = random() % expected.size();
			const auto next = map.erase(std::ranges::next(map.begin(), index));
			ASSERT_EQ(next, std::ranges::next(map.begin(), index));
			expected.erase(expected.begin() + index);
		}

		TPairs walked;
		for (const auto& [k, v] : std::as_const(map))
			walked.emplace_back(k, v);
		ASSERT_EQ(walked, expected);
		ASSERT_EQ(map.size(), std::ssize(expected));
		std::erase_if(walked, [&](auto& entry) { return entry.first != key; });
		ASSERT_TRUE(std::ranges::equal(map.ValuesOf(key), std::views::values(walked)));
		ASSERT_EQ(map.contains(key), !walked.empty());
	}
}

TEST(OrderedMap, KeepsItsManagerAndLeavesNothingBehind)
{
	CCountingManager manager;
	using TMap = COrderedMap<int, std::string>;
	// The switcher is gone when the map is returned, yet the map must go on using the manager that
	// was current when it was made.
	const auto makeOnManager = [&] {
		const CMemoryManagerSwitcher switcher(&manager);
		return TMap();
	};

	TMap outer;
	{
		TMap inner = makeOnManager();
		EXPECT_EQ(manager.Blocks, 0);
		// The reference must survive a hundred further additions, and Find must give this first
		// entry although 7 is added again in the loop.
		const std::string& firstValue = inner.Add(7, "first");
		for (int key = 0; key < 100; ++key)
			inner.Add(key, "later");
		EXPECT_EQ(inner.Find(7), &firstValue);
		const int blocks = manager.Blocks;
		EXPECT_GT(blocks, 100);

		// The copy is made outside the switcher and takes nothing from the counting manager, while
		// the move takes over the existing blocks. Together they leave the count unchanged.
		const TMap copy = inner;
		TMap moved = std::move(inner);
		EXPECT_EQ(manager.Blocks, blocks);
		// The target lives on a different manager, so its entries must not depend on blocks of the
		// counting one: that count has to reach 0 while outer still holds its values.
		outer = std::move(moved);
		EXPECT_TRUE(std::ranges::equal(outer, copy));
	}
	EXPECT_EQ(manager.Blocks, 0);
	EXPECT_EQ(*outer.Find(7), "first");
}
