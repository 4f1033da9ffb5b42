/*
 * Looks for a text by comparing spellings within the bucket of its hash.
 */
#include "dictionary/file/HashTables.h"

const CKeyedHashTable::CEntry* CKeyedHashTable::Find(std::u16string_view text) const
{
	for (const CEntry& entry : Bucket(GetUnicodeStringHash(text))) {
		if (HasKey(entry, text))
			return &entry;
	}
	return nullptr;
}
