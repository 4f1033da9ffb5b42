/*
 * These tests write hash tables into an image, map the image from a file and ask for each key
 * again. HostileKeys supplies the key lists for both: one test covers tables keyed by number, text
 * and object, the other compares compiled maps with std::multimap. Tables are filled first, then
 * moved into the image, and only then is the image laid out and mapped, so nothing can be added
 * after that.
 */
#include "MappedImage.h"

using namespace DictionaryWriter;

namespace {

// Keys that crowd: in a row, with a common step, all alike in their low bits, and spread over everything.
std::vector<std::vector<std::uint32_t>> HostileKeys(std::uint32_t count)
{
	std::vector<std::vector<std::uint32_t>> keys(5);
	// A fixed start makes the sequence the same in every run. The arithmetic is unsigned and wraps
	// round at 32 bits.
	std::uint32_t random = 12345;
	for (std::uint32_t i = 0; i < count; ++i) {
		random = random * 1664525 + 1013904223;
		keys[0].push_back(i);
		keys[1].push_back(i * 64);
		// Only twelve bits of i survive the shift, so the keys repeat from i = 4096 on, and a
		// longer list shrinks to 4096 different keys.
		keys[2].push_back(i << 20 | 7);
		keys[3].push_back(random);
		// Counts down from the top of the range: 0, then 4293967293 for i = 1.
		keys[4].push_back(0u - i * 1000003);
	}
	// Sorting brings equal keys together for unique, and the binary search in the test below needs
	// it too.
	for (std::vector<std::uint32_t>& list : keys) {
		std::ranges::sort(list);
		list.erase(std::ranges::unique(list).begin(), list.end());
	}
	return keys;
}

TEST(KeyedTables, FindNumbersTextsAndObjects)
{
	for (const std::vector<std::uint32_t>& keys : HostileKeys(3000)) {
		CImage image(16);
		CKeyedTable numbers, texts, objects;
		std::vector<CLabel> labels;
		for (const std::uint32_t key : keys) {
			// Keys from 2^31 upwards become negative numbers here, while their text stays that of
			// the unsigned key.
			const auto number = static_cast<std::int32_t>(key);
			const CUnicodeString text = UnicodeStr(key);
			labels.push_back(image.AddText(text));
			numbers.Add(number, number + 1);
			numbers.Add(number, number + 2); // stays behind the first
			texts.Add(text, labels.back(), number);
			objects.Add(labels.back(), number);
		}
		// AddTo uses the tables up, and has to run before the mapping below lays the image out.
		const CLabel numberTable = std::move(numbers).AddTo(image), textTable = std::move(texts).AddTo(image),
					 objectTable = std::move(objects).AddTo(image);

		const CMappedImage mapped(image);
		const auto& byNumber = mapped.Get<CKeyedHashTable>(numberTable);
		const auto& byText = mapped.Get<CKeyedHashTable>(textTable);
		const auto& byObject = mapped.Get<CKeyedHashTable>(objectTable);
		for (std::size_t i = 0; i < keys.size(); ++i) {
			const auto number = static_cast<std::int32_t>(keys[i]);
			ASSERT_NE(byNumber.Find(number), nullptr) << number;
			EXPECT_EQ(byNumber.Find(number)->Value, number + 1);
			ASSERT_NE(byText.Find(UnicodeStr(keys[i])), nullptr) << number;
			EXPECT_EQ(byText.Find(UnicodeStr(keys[i]))->Value, number);
			// Objects are looked up by the id that their label has in the image that was laid out.
			ASSERT_NE(byObject.Find(image.GetId(labels[i])), nullptr) << number;
			EXPECT_EQ(byObject.Find(image.GetId(labels[i]))->Value, number);
			// A neighbour must be missing, unless it is a key itself. In the consecutive list this
			// leaves only the last key to try.
			if (!std::ranges::binary_search(keys, keys[i] + 1)) {
				EXPECT_EQ(byNumber.Find(number + 1), nullptr);
				EXPECT_EQ(byText.Find(UnicodeStr(keys[i] + 1)), nullptr);
			}
		}
	}
}

struct CPairEntry {
	CPairKey Key;
	std::int32_t Value;
};

// Everything that a map answers against std::multimap.
template <class TEntry>
void ExpectSameAnswers(const std::multimap<typename CCompiledHashMap<TEntry>::TKey, std::int32_t>& expected,
                       const CCompiledHashMap<TEntry>& map)
{
	// The inner loop moves the iterator on to the next key, so the header has no step.
	for (auto entry = expected.begin(); entry != expected.end();) {
		const auto& key = entry->first;
		const auto end = expected.upper_bound(key);
		ASSERT_NE(map.Find(key), nullptr);
		EXPECT_EQ(map.Find(key)->Value, entry->second);
		std::vector<std::int32_t> values;
		for (; entry != end; ++entry)
			values.push_back(entry->second);
		// A multimap keeps equal keys in the order of insertion, so this also demands that order
		// from the compiled map.
		EXPECT_TRUE(std::ranges::equal(map.FindAll(key), values, {}, &TEntry::Value));
	}
	// Finds entries that were lost or stored twice, which lookups by key might not show. For an
	// empty map it is the only check that runs.
	std::size_t count = 0;
	for (int array = 0; array < map.EntryArrayCount(); ++array)
		count += map.EntryArray(array).size();
	EXPECT_EQ(count, expected.size()) << "every entry lies in one array";
}

TEST(CompiledMaps, AnswerLikeOrdinaryMaps)
{
	for (const std::uint32_t count : {0u, 1u, 40u, 100'000u}) {
		for (const std::vector<std::uint32_t>& keys : HostileKeys(count)) {
			CImage image(16);
			CCompiledMap<CNumberMapEntry> numbers;
			CCompiledMap<CPairEntry> pairs;
			std::multimap<std::uint32_t, std::int32_t> expectedNumbers;
			std::multimap<CPairKey, std::int32_t> expectedPairs;
			for (const std::uint32_t key : keys) {
				// A key has up to forty values, and forty thousand pairs share one hash.
				const int valueCount = key % 1000 == 7 ? 40 : 1;
				for (int value = 0; value < valueCount; ++value) {
					numbers.Add({static_cast<std::int32_t>(key), value});
					expectedNumbers.emplace(key, value);
				}
				// Two keys in five give a pair with equal halves: 10 becomes (10, 10), but 12
				// becomes (12, 1). Of 100000 consecutive keys, 40000 are of the first kind.
				const CPairKey pair = {key, key % 5 < 2 ? key : key / 7};
				pairs.Add({static_cast<std::int32_t>(pair.First), static_cast<std::int32_t>(pair.Second), valueCount});
				expectedPairs.emplace(pair, valueCount);
			}
			const CLabel numberMap = std::move(numbers).AddTo(image), pairMap = std::move(pairs).AddTo(image);

			const CMappedImage mapped(image);
			ExpectSameAnswers(expectedNumbers, mapped.Get<CNumberMap>(numberMap));
			ExpectSameAnswers(expectedPairs, mapped.Get<CCompiledHashMap<CPairEntry>>(pairMap));
			for (const std::uint32_t key : keys) {
				if (!expectedNumbers.contains(key + 1)) {
					EXPECT_EQ(mapped.Get<CNumberMap>(numberMap).Find(key + 1), nullptr);
				}
			}
		}
	}
}

} // namespace
