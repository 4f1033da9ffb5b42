#include "dictionary/file/HashTables.h"
#include "ContainerFile.h"

namespace {

// Tables are laid out by hand here, word by word; references count in units of 2 bytes.

template <class T>
const T& RecordOver(const std::int32_t* words)
{
	return *reinterpret_cast<const T*>(words);
}

TEST(KeyedHashTables, FindTheFirstEntryOfAKey)
{
	const std::int32_t words[] = {
		2, 6, 0,                 // two buckets, the second one empty
		3, 4, 10, -2, 20, 4, 30, // even numbers
	};
	const auto& table = RecordOver<CKeyedHashTable>(words);
	ASSERT_NE(table.Find(4), nullptr);
	EXPECT_EQ(table.Find(4)->Value, 10);
	EXPECT_EQ(table.Find(-2)->Value, 20);
	EXPECT_EQ(table.Find(std::uint16_t{0xFFFE})->Value, 20);
	EXPECT_EQ(table.Find(6), nullptr);
	EXPECT_EQ(table.Find(5), nullptr);

	const std::int32_t noBuckets[] = {0};
	EXPECT_EQ(RecordOver<CKeyedHashTable>(noBuckets).Find(4), nullptr);
}

TEST(KeyedHashTables, FindTextsOfTheirDictionary)
{
	CContainerFile file;
	file.AddSection(0, CSectionTable::Size, 100);
	const std::int32_t table[] = {1, 4, 2, 10, 1, 13, 2}; // objects 10 and 13 are the texts
	file.Write(CSectionTable::Size, table);
	file.Write(CSectionTable::Size + 40, u"word");
	file.Write(CSectionTable::Size + 52, u"words");
	CDictionaryMemoryManager manager(nullptr);
	const auto* words = static_cast<const CKeyedHashTable*>(manager.Open(file.Save(), 100));

	EXPECT_EQ(words->Find(u"word")->Value, 1);
	EXPECT_EQ(words->Find(u"words")->Value, 2);
	EXPECT_EQ(words->Find(u"wor"), nullptr);
	EXPECT_EQ(words->Find(u"Word"), nullptr);
	EXPECT_EQ(words->Find(std::u16string_view(u"word\0s", 6)), nullptr);
}

// Keys 0 to 3, 8 to 11 and so on go to the first page of four slots, the others to the second one.
TEST(CompiledHashMaps, ReadEveryKindOfSlot)
{
	std::vector<std::int32_t> map = {1, 4, 2, 3, 0, 0, 0, 0, 0}; // the last five refer to what follows
	const auto add = [&](int reference, std::initializer_list<std::uint32_t> words) {
		map[reference] = 2 * static_cast<int>(map.size());
		map.insert(map.end(), words.begin(), words.end());
	};
	// Compact slots: none, escaped to the 32-bit slot behind them, entry 0, none. That slot has two entries from 1 on.
	add(4, {CompiledMapLayout::CompactPage, 0, 0x8000'FFFF, 0xFFFF'0000, 2 << 20 | 1});
	// Wide slots: none, an overflow array, none, entry 0.
	add(5, {0, 0, 0, 0x8000'0002, 0, 1 << 20 | 0});
	add(6, {3, 2, 20, 1, 10, 9, 90});
	add(7, {1, 7, 70});
	add(8, {3, 5, 50, 13, 130, 13, 131});

	const auto& numbers = RecordOver<CNumberMap>(map.data());
	const struct {
		std::uint32_t Key;
		std::vector<int> Values;
	} cases[] = {
		{0, {}}, {1, {10}}, {2, {20}}, {3, {}},   {9, {90}},        {10, {}}, {17, {}},
		{4, {}}, {5, {50}}, {6, {}},   {7, {70}}, {13, {130, 131}}, {21, {}},
	};
	for (const auto& [key, values] : cases) {
		std::vector<int> found;
		for (const CNumberMapEntry& entry : numbers.FindAll(key))
			found.push_back(entry.Value);
		EXPECT_EQ(found, values) << key;
		const CNumberMapEntry* first = numbers.Find(key);
		ASSERT_EQ(first != nullptr, !values.empty()) << key;
		EXPECT_TRUE(first == nullptr || first->Value == values.front()) << key;
	}

	map[1] = 0;
	EXPECT_EQ(numbers.Find(1), nullptr);
	EXPECT_EQ(numbers.EntryArrayCount(), 0);
}

} // namespace
