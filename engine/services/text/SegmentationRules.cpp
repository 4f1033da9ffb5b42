/*
 * Keeps lists of words by language, together with one number as an option, and saves and loads
 * them. Adding a word creates the entry of its language when there is none. An entry holds its
 * words twice: an array keeps their order for listing and saving, and a hash set answers whether a
 * word is there, whatever its case. Adding and removing must therefore touch both. Loading fills a
 * fresh map through the same Add and puts it in place at the end.
 */
#include "sembra/SegmentationRules.h"

#include "base/ObjectRegistry.h"

namespace {

// Must agree with CNoCaseEqual: words that differ in case alone need the same hash, so both fold
// with ToUpperCase. "ab" and "AB" both give 33 * 65 + 66 = 2211.
struct CNoCaseHash {
	using is_transparent = void;
	std::size_t operator()(std::u16string_view text) const
	{
		std::size_t hash = 0;
		for (const char16_t character : text)
			hash = 33 * hash + ToUpperCase(character);
		return hash;
	}
};
struct CNoCaseEqual {
	using is_transparent = void;
	bool operator()(std::u16string_view first, std::u16string_view second) const
	{
		return std::ranges::equal(first, second, {}, ToUpperCase, ToUpperCase);
	}
};

class CSegmentationRules final : public SembraEngine::ISegmentationRules {
public:
	void AddWord(std::u16string_view word, std::uint16_t language) override { entries[language].Add(word); }
	void RemoveWord(std::u16string_view word, std::uint16_t language) override
	{
		const auto entry = entries.find(language);
		Verify(entry != entries.end(), "no segmentation rule has the language");
		entry->second.Remove(word);
	}
	// A language without an entry is no error here, unlike in RemoveWord.
	void RemoveKey(std::uint16_t language) override { entries.erase(language); }
	void RemoveAll() override { entries.clear(); }

	bool HasWord(std::u16string_view word, std::uint16_t language) const override
	{
		const auto entry = entries.find(language);
		return entry != entries.end() && entry->second.WordSet.contains(word);
	}
	// Appends in the order of adding; what the caller's array holds already stays.
	void GetWords(std::uint16_t language, CArray<CUnicodeString>& words) const override
	{
		if (const auto entry = entries.find(language); entry != entries.end())
			words.insert(words.end(), entry->second.Words.begin(), entry->second.Words.end());
	}

	int GetOption() const override { return option; }
	void SetOption(int value) override { option = value; }

	void Serialize(CArchive& archive) override
	{
		archive.SerializeVersion(2);
		if (archive.IsStoring())
			store(archive);
		else
			load(archive);
	}

private:
	struct CEntry {
		CArray<CUnicodeString> Words;
		CHashSet<CUnicodeString, CNoCaseHash, CNoCaseEqual> WordSet;

		void Add(std::u16string_view word)
		{
			Words.emplace_back(word);
			WordSet.emplace(word);
		}
		void Remove(std::u16string_view word)
		{
			const auto place = WordSet.find(word);
			Verify(place != WordSet.end(), "no segmentation rule has the word");
			Words.erase(std::ranges::find_if(Words, [word](const auto& other) { return CNoCaseEqual()(other, word); }));
			WordSet.erase(place);
		}
	};
	using CEntries = CSortedMap<std::uint16_t, CEntry>;

	CEntries entries;
	std::int32_t option = 20;

	// Each entry follows its index, and the number of entries stands at both ends.
	void store(CArchive& archive) const
	{
		archive.WriteValue(static_cast<std::int32_t>(entries.size()));
		std::int32_t index = 0;
		// Two languages give 2, then 0 with the first entry, 1 with the second, 2 again and the
		// option. The map is sorted, so the languages go out ascending, as load demands.
		for (const auto& [language, entry] : entries) {
			archive.WriteValue(index++);
			archive.WriteValue(language);
			archive.WriteValue(static_cast<std::int32_t>(entry.Words.size()));
			for (const CUnicodeString& word : entry.Words)
				archive.WriteString(word);
		}
		archive.WriteValue(index);
		archive.WriteValue(option);
	}

	// Replaces everything, or nothing when the archive is damaged.
	void load(CArchive& archive)
	{
		CEntries loaded;
		const auto count = archive.ReadValue<std::int32_t>();
		archive.Check(count >= 0);
		for (std::int32_t index = 0; index < count; ++index) {
			archive.Check(archive.ReadValue<std::int32_t>() == index);
			const auto language = archive.ReadValue<std::uint16_t>();
			// Strictly ascending, which also keeps a language from coming twice and having its
			// lists merged.
			archive.Check(loaded.empty() || loaded.rbegin()->first < language);
			CEntry& entry = loaded[language];
			const auto wordCount = archive.ReadValue<std::int32_t>();
			archive.Check(wordCount >= 0);
			for (std::int32_t i = 0; i < wordCount; ++i)
				entry.Add(archive.ReadString());
		}
		archive.Check(archive.ReadValue<std::int32_t>() == count);
		// The last read comes before the entries are replaced: should it fail, they are untouched.
		option = archive.ReadValue<std::int32_t>();
		entries = std::move(loaded);
	}
};

const CClassRegistration<CSegmentationRules> registration(u"SegmentationRules");

} // namespace
