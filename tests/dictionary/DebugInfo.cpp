/*
 * Tests how debug information is found by object id and how the information of a user dictionary
 * continues that of the main one. CDebugFile collects a table, records and lookup tables as 32-bit
 * words, then saves them as the first section of a container file and opens it through a memory
 * manager. Ids are positions in these words, so a record is added before the table that refers to
 * it. The tests put CDictionaryDebugInfo on the opened tables and link two of them with
 * SetSuccessor.
 */
#include "ContainerFile.h"
#include "dictionary/file/DictionaryDebugInfo.h"

namespace {

// A file whose first section is a debug information table, followed by whatever a test adds.
class CDebugFile {
public:
	// The block takes the top two bits of an id: block 1 starts at 0x40000000, so ids from the two
	// files don't meet. The words begin as a zeroed table, and records follow it.
	explicit CDebugFile(int block) : firstId(block << 30), words(sizeof(CDebugInfoTable) / 4) {}

	// The reference points into words and may dangle once something is added. Assignments like
	// Table().Objects = AddTable(...) are fine, since C++17 evaluates the right side first.
	CDebugInfoTable& Table() { return *reinterpret_cast<CDebugInfoTable*>(words.data()); }

	TObjectId AddRecord(std::int32_t tarvikId, char16_t name)
	{
		return add({tarvikId, 10, 0, 0, static_cast<int>(TDictionaryObjectType::Lexeme), name});
	}
	TObjectId AddTable(std::initializer_list<std::int32_t> entries)
	{
		// Entries are pairs of key and value, so six numbers are counted as 3. The pairs must
		// directly follow this head, whose id stands for the table.
		const TObjectId table = add({1, 4, static_cast<int>(entries.size() / 2)});
		add(entries);
		return table;
	}

	const CDebugInfoTable* Open(CDictionaryMemoryManager& manager)
	{
		const int size = static_cast<int>(words.size()) * 4;
		file.AddSection(0, CSectionTable::Size, size);
		// The words are copied here, so the table has to be complete before; later additions don't
		// reach what was opened.
		file.Write(CSectionTable::Size, words.data(), size);
		return static_cast<const CDebugInfoTable*>(manager.Open(file.Save(), size));
	}

private:
	const TObjectId firstId;
	std::vector<std::int32_t> words;
	CContainerFile file;

	TObjectId add(std::initializer_list<std::int32_t> record)
	{
		// Taken before the insertion, so the id is that of the record's first word.
		const auto id = static_cast<TObjectId>(firstId + words.size());
		words.insert(words.end(), record);
		return id;
	}
};

TEST(DebugInfo, OfAUserDictionaryContinuesTheMainOne)
{
	constexpr TObjectId mainObject = 1000, userObject = 0x4000'0000 + 1000, bothObject = 2000;
	CDebugFile mainFile(0);
	const TObjectId a = mainFile.AddRecord(1, u'a'), b = mainFile.AddRecord(2, u'b');
	mainFile.Table().Objects = mainFile.AddTable({mainObject, a, bothObject, a, bothObject, b});
	// The key is 0x10000 + 7; the lookup below finds it by 7.
	mainFile.Table().Table1 = mainFile.AddTable({0x10007, b});
	mainFile.Table().Table3 = mainFile.AddTable({7, 70});
	mainFile.Table().Default = mainFile.Table().Default2 = mainFile.AddRecord(-1, u'-');
	CDebugFile userFile(1);
	const TObjectId c = userFile.AddRecord(3, u'c');
	userFile.Table().Objects = userFile.AddTable({userObject, c, bothObject, c});
	userFile.Table().Table3 = userFile.AddTable({8, 80});
	userFile.Table().Default = userFile.AddRecord(-1, u'+');

	CDictionaryMemoryManager manager(nullptr);
	CDictionaryDebugInfo info(mainFile.Open(manager));
	EXPECT_EQ(info.GetObjectDebugInfo(mainObject).Name(), u"a");
	EXPECT_EQ(info.GetObjectDebugInfo(mainObject).TarvikId(), 1);
	// GetObjectDebugInfo falls back to the default record, while FindObjectDebugInfo admits that
	// there is nothing.
	EXPECT_EQ(info.GetObjectDebugInfo(userObject).Name(), u"-");
	EXPECT_EQ(info.FindObjectDebugInfo(userObject), nullptr);
	EXPECT_EQ(info.GetDebugInfoFromTable1(7).Name(), u"b");
	// No default was set for this table, so the answer is an empty name and -1.
	EXPECT_EQ(info.GetDebugInfoFromTable4(7).Name(), u"");
	EXPECT_EQ(info.GetDebugInfoFromTable4(7).TarvikId(), -1);

	const CDictionaryDebugInfo userInfo(userFile.Open(manager));
	info.SetSuccessor(&userInfo);
	EXPECT_EQ(info.GetObjectDebugInfo(mainObject).Name(), u"a");
	EXPECT_EQ(info.GetObjectDebugInfo(userObject).Name(), u"c");
	// With a successor, an unknown object gets the successor's default "+" and no longer "-".
	EXPECT_EQ(info.GetObjectDebugInfo(NoObjectId).Name(), u"+");
	EXPECT_EQ(info.GetDebugInfoFromTable2(7).TarvikId(), -1);
	EXPECT_EQ(info.GetNumberFromTable3(7), 70);
	EXPECT_EQ(info.GetNumberFromTable3(8), 80);
	EXPECT_EQ(info.GetNumberFromTable3(9), -1);

	CArray<const CObjectDebugInfo*> all;
	info.FindAllObjectDebugInfos(bothObject, all);
	// Both records come from the main table; the successor's "c" for the same object isn't added.
	// It is asked when the main table has nothing, as for userObject below. The array is refilled
	// by each call.
	ASSERT_EQ(all.size(), 2u);
	EXPECT_EQ(all[1]->Name(), u"b");
	info.FindAllObjectDebugInfos(userObject, all);
	EXPECT_EQ(all.size(), 1u);
	info.FindAllObjectDebugInfos(3000, all);
	EXPECT_TRUE(all.empty());
}

TEST(DebugInfo, PlaceholdersKnowNothingAlone)
{
	CDebugFile file(0);
	file.Table().Objects = file.AddTable({1000, file.AddRecord(1, u'a')});
	file.Table().IsPlaceholder = 1;
	CDictionaryMemoryManager manager(nullptr);
	CDictionaryDebugInfo info(file.Open(manager));
	EXPECT_EQ(info.FindObjectDebugInfo(1000), nullptr);
	CDebugFile userFile(1);
	const CDictionaryDebugInfo userInfo(userFile.Open(manager));
	info.SetSuccessor(&userInfo);
	// The user file has no entry for 1000, so the name comes from the placeholder's own table,
	// which counts once there is a successor.
	EXPECT_EQ(info.GetObjectDebugInfo(1000).Name(), u"a");
}

} // namespace
