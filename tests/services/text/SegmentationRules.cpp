/*
 * Tests a store of words kept by language, together with one option number. The first test adds,
 * finds and removes words; the second writes a store to an archive, loads it into another one and
 * then feeds that one damaged archives. Words are compared in the order in which GetWords returns
 * them, and archives pass through a memory blob, so no disk is used.
 */
#include "sembra/SegmentationRules.h"
#include "support/Languages.h"

#include "base/ObjectRegistry.h"

using SembraEngine::ISegmentationRules;

static constexpr std::uint16_t Other = 0xFFFF;

static std::vector<std::string> wordsOf(const ISegmentationRules& rules, std::uint16_t language)
{
	// GetWords appends to the array and does not clear it, so each expected list begins with this
	// entry.
	CArray<CUnicodeString> words = {u"before"};
	rules.GetWords(language, words);
	std::vector<std::string> texts;
	for (const CUnicodeString& word : words)
		texts.push_back(Utf8Str(word));
	return texts;
}
using CTexts = std::vector<std::string>;

TEST(SegmentationRules, FindWordsWhateverTheirCase)
{
	const auto rules = CreateObject<ISegmentationRules>(u"Sembra.LexicalEngine.SegmentationRules");
	EXPECT_EQ(rules->GetOption(), 20);
	for (const std::u16string_view word : {u"approx.", u"New York", u"etc.", u"Approx."})
		rules->AddWord(word, English);
	EXPECT_TRUE(rules->HasWord(u"NEW YORK", English));
	EXPECT_FALSE(rules->HasWord(u"New York", Other));
	EXPECT_FALSE(rules->HasWord(u"New", English));

	rules->RemoveWord(u"APPROX.", English);
	EXPECT_FALSE(rules->HasWord(u"approx.", English));
	// The two spellings of "approx." are one word for HasWord but two entries in the list. One
	// removal takes out the first entry and ends the lookup, so a second removal throws although
	// "Approx." is still listed.
	EXPECT_EQ(wordsOf(*rules, English), (CTexts{"before", "New York", "etc.", "Approx."}));
	EXPECT_THROW(rules->RemoveWord(u"approx.", English), CInternalException);
	EXPECT_THROW(rules->RemoveWord(u"etc.", Other), CInternalException);

	rules->SetOption(-3);
	// Other has no words here: removing a language that is absent passes quietly, while removing
	// an absent word throws.
	rules->RemoveKey(Other);
	rules->RemoveKey(English);
	EXPECT_EQ(wordsOf(*rules, English), CTexts{"before"});
	rules->RemoveAll();
	// The option is not part of the words, so RemoveAll leaves it alone.
	EXPECT_EQ(rules->GetOption(), -3);
}

// Archives of four bytes a number, but for the version.
static CPtr<CMemoryBlob> archiveOf(const std::function<void(CArchive&)>& write)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	write(archive);
	// Closed before the blob is taken, as the archive may still hold back bytes.
	archive.Close();
	return file.Blob();
}
static void load(ISegmentationRules& rules, const CPtr<CMemoryBlob>& blob)
{
	CMemoryBlobFile file(blob);
	CArchive archive(file, TArchiveDirection::Loading);
	rules.Serialize(archive);
}

TEST(SegmentationRules, AreStoredInArchives)
{
	const auto rules = CreateObject<ISegmentationRules>(u"SegmentationRules");
	rules->AddWord(u"z.B.", Other);
	rules->AddWord(u"etc.", English);
	rules->AddWord(u"e.g.", English);
	rules->SetOption(7);
	const CPtr<CMemoryBlob> blob = archiveOf([&](CArchive& archive) { rules->Serialize(archive); });

	const auto copy = CreateObject<ISegmentationRules>(u"SegmentationRules");
	// Not in the archive, and gone from the list below: loading replaces the content and does not
	// add to it.
	copy->AddWord(u"old", Other);
	load(*copy, blob);
	EXPECT_EQ(wordsOf(*copy, English), (CTexts{"before", "etc.", "e.g."}));
	EXPECT_EQ(wordsOf(*copy, Other), (CTexts{"before", "z.B."}));
	EXPECT_TRUE(copy->HasWord(u"ETC.", English));
	EXPECT_EQ(copy->GetOption(), 7);

	struct CEntry {
		std::int32_t Index;
		std::uint16_t Language;
		std::int32_t WordCount;
	};
	// The layout is a count, the entries and the count again as an end mark. Each line breaks one
	// rule: the count is not negative and fits the data, indexes run from 0, word counts are
	// possible, and languages rise without repeats.
	struct {
		std::int32_t Count;
		std::vector<CEntry> Entries;
		std::int32_t EndMark;
	} const damagedArchives[] = {
		{-1, {}, -1},
		{1, {}, 1},
		{0, {}, 1},
		{INT32_MAX, {{0, 1, 0}}, INT32_MAX},
		{1, {{1, 1, 0}}, 1},
		{1, {{0, 1, -1}}, 1},
		{1, {{0, 1, INT32_MAX}}, 1},
		{2, {{0, 2, 0}, {1, 2, 0}}, 2},
		{2, {{0, 2, 0}, {1, 1, 0}}, 2},
	};
	for (const auto& damaged : damagedArchives) {
		const CPtr<CMemoryBlob> archived = archiveOf([&damaged](CArchive& archive) {
			archive.SerializeVersion(2);
			archive.WriteValue(damaged.Count);
			for (const CEntry& entry : damaged.Entries) {
				archive.WriteValue(entry.Index);
				archive.WriteValue(entry.Language);
				archive.WriteValue(entry.WordCount);
			}
			archive.WriteValue(damaged.EndMark);
			archive.WriteValue(std::int32_t{20});
		});
		EXPECT_THROW(load(*copy, archived), CCheckException);
		// The same copy serves for all cases and keeps its words after each throw, so a load may
		// not replace anything before the whole archive has proved good.
		EXPECT_TRUE(copy->HasWord(u"etc.", English));
	}
}
