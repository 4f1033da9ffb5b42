/*
 * Opens a file of counts from a user's texts, checks its header and answers lookups in it.
 * References in the file are resolved from the header, which the memory manager's mapping holds,
 * so results live no longer than this object. A pair is looked up in three steps: the table of the
 * language, the class in it, then the other object in the list of that class. What is not found
 * counts as 0.
 */
#include "dictionary/statistics/UserFrequencyStatistics.h"

#include "dictionary/SemanticDictionary.h"

CUserFrequencyStatistics::CUserFrequencyStatistics(std::u16string_view path) : memoryManager(nullptr)
{
	header = static_cast<const CUserFrequencyHeader*>(
		memoryManager.Open(path, sizeof(CUserFrequencyHeader), ERR_BAD_USER_DICTIONARY));
	// The magic number comes before the version, which means something only in a file of this
	// kind.
	if (header->MagicNumber != CUserFrequencyHeader::Magic)
		GenerateCheck(ERR_BAD_USER_DICTIONARY);
	if (header->Version != CUserFrequencyHeader::FormatVersion) {
		GenerateCheck(ERR_WRONG_USER_DICTIONARY_VERSION, UnicodeStr(header->Version),
		              UnicodeStr(CUserFrequencyHeader::FormatVersion), u"0");
	}
}

const CKeyedHashTable& CUserFrequencyStatistics::pairsOfLanguage(std::uint16_t language) const
{
	for (const auto& entry : table<CCountedArray<CUserFrequencyHeader::CLanguageEntry>>(header->Languages)) {
		if (static_cast<std::uint16_t>(entry.Language) == language)
			return table<CKeyedHashTable>(entry.Pairs);
	}
	// Reference 0 yields an empty table, so callers can search the result without asking whether
	// the language is there.
	return table<CKeyedHashTable>(0);
}

// The class is looked up by its Tarvik id, but the other object by its number in the dictionary.
// The dictionary and the language are those of the class.
std::int32_t CUserFrequencyStatistics::GetUserPairFrequency(const void* semanticClass, const void* other) const
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(semanticClass);
	const std::int32_t classId = dictionary.GetClassTarvikId(GetObjectNumber(semanticClass));
	const CKeyedHashTable::CEntry* counts = pairsOfLanguage(dictionary.GetLanguage()).Find(classId);
	if (counts == nullptr)
		return 0;

	using CPairCount = CUserFrequencyHeader::CPairCount;
	const auto& pairs = table<CCountedArray<CPairCount>>(counts->Value);
	const std::int32_t number = GetObjectNumber(other);
	// The pairs must be ascending by number. The search stops at the first number that is not
	// smaller, so it needs the comparison below: among 3, 8 and 12, a search for 9 stops at 12 and
	// gives 0.
	const auto pair = std::ranges::lower_bound(pairs, number, {}, &CPairCount::Number);
	return pair != pairs.end() && pair->Number == number ? pair->Count : 0;
}

std::int32_t CUserFrequencyStatistics::GetUserKeyCount(std::int32_t key) const
{
	const CKeyedHashTable::CEntry* entry = table<CKeyedHashTable>(header->KeyCounts).Find(key);
	// Here the value is the count itself, not a reference to a list as in the table of pairs.
	return entry != nullptr ? entry->Value : 0;
}

std::unique_ptr<CUserFrequencyStatistics> LoadUserFrequencyStatistics(std::u16string_view path)
{
	return std::make_unique<CUserFrequencyStatistics>(path);
}
