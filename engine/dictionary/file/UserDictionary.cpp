/*
 * Attaches a user's own dictionary file to a main dictionary and answers look-ups in its tables.
 * Attaching maps the file second, behind the main one, and checks that the two belong together;
 * detaching undoes this. Look-ups go through Table, which gives an empty table while nothing is
 * attached, so they need no test of their own.
 */
#include "dictionary/file/UserDictionary.h"

#include "dictionary/SemanticDictionary.h"

void CUserDictionary::AttachUserDictionary(CSemanticDictionary& mainDictionary, std::u16string_view path)
{
	CDictionaryMemoryManager& files = mainDictionary.MemoryManager();
	Verify(!IsAttached(), "the dictionary has a user dictionary");
	// Makes the new file mapping number 1, the index that GetFileName relies on.
	Verify(files.MappingCount() == 1, "a user dictionary follows the main file");

	header = static_cast<const CUserDictionaryHeader*>(files.Open(path, sizeof(CUserDictionaryHeader)));
	dictionary = &mainDictionary;
	// Both members are set before the check, because check reads them and DetachUserDictionary
	// needs them to close the file again.
	try {
		check(path);
	} catch (...) {
		DetachUserDictionary();
		throw;
	}
	if (header->DebugInformation != 0)
		debugInfo.emplace(&Table<CDebugInfoTable>(&CUserDictionaryHeader::DebugInformation));
}

void CUserDictionary::check(std::u16string_view path) const
{
	// The magic number and version come first: only when they match can the later fields be
	// trusted to lie where the header declares them.
	if (header->MagicNumber != CUserDictionaryHeader::Magic)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY, path);
	if (header->Version != CUserDictionaryHeader::FormatVersion)
		GenerateCheck(ERR_DKT_BAD_DICTIONARY_VERSION, path);
	if (GetHeaderText(header->MainIdentity) != dictionary->GetIdentityString()) {
		GenerateCheck(ERR_DKT_DIFFERENT_SEMANTIC_DICTIONARY, path, dictionary->MemoryManager().GetMappedFileName(0));
	}
}

void CUserDictionary::DetachUserDictionary()
{
	if (!IsAttached())
		return;
	// Built on a table inside the mapped file, so it goes before the file does.
	debugInfo.reset();
	header = nullptr;
	dictionary->MemoryManager().Close();
}

const CUnicodeString& CUserDictionary::GetFileName() const
{
	Verify(IsAttached(), "there is no user dictionary");
	return dictionary->MemoryManager().GetMappedFileName(1);
}

bool CUserDictionary::ContainsLexemeText(std::u16string_view text) const
{
	return Table<CKeyedHashTable>(&CUserDictionaryHeader::Spellings).Find(text) != nullptr;
}

bool CUserDictionary::FindUserLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const
{
	const auto& spellings = Table<CKeyedHashTable>(&CUserDictionaryHeader::Spellings);
	for (const CKeyedHashTable::CEntry& entry : spellings.Bucket(GetUnicodeStringHash(text))) {
		// A bucket may also hold other texts, so each entry's key is compared.
		if (spellings.HasKey(entry, text))
			found.push_back(ResolveObjectId<CLexeme>(header, entry.Value));
	}
	return !found.empty();
}

bool CUserDictionary::FindUserMapValue(std::int32_t tarvikId, TObjectId& object, TTarvikIdMap map) const
{
	const auto& objects =
		Table<CNumberMap>(map == TTarvikIdMap::Terms ? &CUserDictionaryHeader::TermsByTarvikId
	                                                 : &CUserDictionaryHeader::CollocationsByTarvikId);
	const CNumberMapEntry* entry = objects.Find(tarvikId);
	object = entry != nullptr ? entry->Value : NoObjectId;
	return entry != nullptr;
}

std::int32_t CUserDictionary::GetUserMapValue(TObjectId object) const
{
	// Covers collocations alone; the header has no reverse map for terms.
	const CNumberMapEntry* entry = Table<CNumberMap>(&CUserDictionaryHeader::CollocationTarvikIds).Find(object);
	return entry != nullptr ? entry->Value : -1;
}

bool CUserDictionary::FindUserObjectsByKey(std::int32_t classNumber, CArray<const void*>& found) const
{
	const auto& markers = Table<CKeyedHashTable>(&CUserDictionaryHeader::ClassMarkers);
	// The class number serves as its own hash.
	for (const CKeyedHashTable::CEntry& entry : markers.Bucket(static_cast<std::uint32_t>(classNumber))) {
		if (entry.Key == classNumber)
			found.push_back(ResolveObjectId<void>(header, entry.Value));
	}
	return !found.empty();
}

bool CUserDictionary::UserMapContainsKey(std::int32_t key) const
{
	return Table<CNumberMap>(&CUserDictionaryHeader::KeyValuePairs).Find(key) != nullptr;
}

bool CUserDictionary::UserMapContainsPair(std::int32_t key, std::int32_t value) const
{
	// A key may have several values. With the pairs (5, 1) and (5, 2), the pair (5, 3) is not
	// found although the key 5 is.
	const auto entries = Table<CNumberMap>(&CUserDictionaryHeader::KeyValuePairs).FindAll(key);
	return std::ranges::find(entries, value, &CNumberMapEntry::Value) != entries.end();
}
