#pragma once

#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary/file/HashTables.h"
#include "dictionary/file/UserDictionaryHeader.h"

// How often a user's texts have pairs of dictionary objects: a compiled file of its own, for several languages.
class CUserFrequencyStatistics {
public:
	explicit CUserFrequencyStatistics(std::u16string_view path);

	const CUnicodeString& GetFileName() const { return memoryManager.GetMappedFileName(0); }

	// Of a class and another numbered object; 0 for a pair that was never seen.
	std::int32_t GetUserPairFrequency(const void* semanticClass, const void* other) const;
	std::int32_t GetUserKeyCount(std::int32_t key) const;

	// Visits the ways to write a word that the user's texts have; the word is given as in tries of words.
	template <class TVisit>
	void ForEachWrittenForm(std::u16string_view word, TVisit visit) const
	{
		const auto& words = table<CKeyedHashTable>(header->Words);
		for (const CKeyedHashTable::CEntry& entry : words.Bucket(GetUnicodeStringHash(word))) {
			if (words.HasKey(entry, word))
				visit(ZeroTerminatedText(ResolveObjectId<char16_t>(header, entry.Value)));
		}
	}

private:
	CDictionaryMemoryManager memoryManager;
	const CUserFrequencyHeader* header;

	// References inside the file count from its header.
	template <class T>
	const T& table(std::int32_t reference) const
	{
		return TableOrEmpty(ResolveOptionalReference<T>(header, reference));
	}
	const CKeyedHashTable& pairsOfLanguage(std::uint16_t language) const;
};

std::unique_ptr<CUserFrequencyStatistics> LoadUserFrequencyStatistics(std::u16string_view path);
