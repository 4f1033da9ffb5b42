#pragma once

#include "dictionary/Reference.h"

// The two shapes of look-up table inside dictionaries. dictionary_writer/ builds both.

// A table keyed by text or by number. A text is stored as the object identifier of its spelling; a table with 16-bit
// keys or values keeps them in the low half of their fields.
class CKeyedHashTable : public CDictionaryRecord {
public:
	struct CEntry {
		std::int32_t Key;
		std::int32_t Value;
	};

	// The first entry with the key, or none.
	const CEntry* Find(std::u16string_view text) const { return findText(text); }
	const CEntry* Find(std::int32_t number) const
	{
		for (const CEntry& entry : Bucket(static_cast<std::uint32_t>(number))) {
			if (entry.Key == number)
				return &entry;
		}
		return nullptr;
	}
	const CEntry* FindShort(std::uint16_t number) const
	{
		for (const CEntry& entry : Bucket(number)) {
			if (static_cast<std::uint16_t>(entry.Key) == number)
				return &entry;
		}
		return nullptr;
	}

	// Every entry that shares the bucket of a hash: all entries of a key are among them, in their order.
	std::span<const CEntry> Bucket(std::uint32_t hash) const
	{
		if (bucketCount == 0)
			return {};
		const std::int32_t reference = buckets()[hash % bucketCount];
		return ElementsOf(ResolveOptionalReference<CCountedArray<CEntry>>(this, reference));
	}

	std::uint32_t BucketCount() const { return bucketCount; }

private:
	std::uint32_t bucketCount;

	const std::int32_t* buckets() const { return reinterpret_cast<const std::int32_t*>(this + 1); }
	const CEntry* findText(std::u16string_view text) const;
};

// A map from keys of a few 32-bit words to entries that begin with the key words. Entries with the same hash lie
// together, sorted by key; a multi-valued map has several entries with one key.
class CCompiledHashMap : public CDictionaryRecord {
public:
	// How a map's keys and entries are built; every map has one shape, which the writer knows as well.
	struct CShape {
		int KeyWords = 1;
		int EntryWords = 2;
		std::uint32_t (*Hash)(const std::uint32_t* key) = XorHash;
	};
	static std::uint32_t XorHash(const std::uint32_t* key) { return *key; } // of one word
	static std::uint32_t XorHash2(const std::uint32_t* key) { return key[0] ^ key[1]; }

	// The first entry with the key, its key words included, or none.
	const std::int32_t* Find(const CShape& shape, const std::uint32_t* key) const;
	// All entries with the key, one after another: their count, and the first in `first`.
	int FindAll(const CShape& shape, const std::uint32_t* key, const std::int32_t*& first) const;

	// The most common shape: a number to a number.
	bool Find(std::int32_t key, std::int32_t& value) const
	{
		const std::int32_t* entry = Find(CShape(), reinterpret_cast<const std::uint32_t*>(&key));
		if (entry == nullptr)
			return false;
		value = entry[1];
		return true;
	}

private:
	std::uint32_t pageMask;
	std::uint32_t modulus; // 0: the map is empty
	std::int32_t escapeBase;
	std::int32_t reserved;
};
