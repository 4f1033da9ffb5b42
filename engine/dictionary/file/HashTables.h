#pragma once

#include "dictionary/file/Reference.h"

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
	const CEntry* Find(std::u16string_view text) const;
	const CEntry* Find(std::int32_t number) const
	{
		for (const CEntry& entry : Bucket(static_cast<std::uint32_t>(number))) {
			if (entry.Key == number)
				return &entry;
		}
		return nullptr;
	}
	const CEntry* Find(std::uint16_t number) const
	{
		for (const CEntry& entry : Bucket(number)) {
			if (static_cast<std::uint16_t>(entry.Key) == number)
				return &entry;
		}
		return nullptr;
	}

	bool HasPair(std::int32_t number, std::int32_t value) const
	{
		return std::ranges::any_of(Bucket(static_cast<std::uint32_t>(number)),
		                           [&](const CEntry& entry) { return entry.Key == number && entry.Value == value; });
	}

	// The value of that entry, -1 when there is none.
	template <class TKey>
	std::int32_t GetValue(TKey key) const
	{
		const CEntry* entry = Find(key);
		return entry != nullptr ? entry->Value : -1;
	}

	// Every entry that shares the bucket of a hash: all entries of a key are among them, in their order.
	std::span<const CEntry> Bucket(std::uint32_t hash) const
	{
		if (bucketCount == 0)
			return {};
		const std::int32_t reference = buckets()[hash % bucketCount];
		return ElementsOf(ResolveOptionalReference<CCountedArray<CEntry>>(this, reference));
	}
	bool HasKey(const CEntry& entry, std::u16string_view text) const
	{
		return IsSameText(ResolveObjectId<char16_t>(this, entry.Key), text);
	}

	std::uint32_t BucketCount() const { return bucketCount; }

private:
	std::uint32_t bucketCount;

	const std::int32_t* buckets() const { return reinterpret_cast<const std::int32_t*>(this + 1); }
};

// How compiled maps are laid out. A key's hash picks a page and a slot of that page; the slot names the entries that
// may have the key, in the page's own entry array or, when they are too many, in an overflow array of their own.
namespace CompiledMapLayout {

// Bits of a page's first word.
inline constexpr std::int32_t CompactPage = 1;      // slots of 16 bits
inline constexpr std::int32_t SingleValuedPage = 2; // no key has several entries

// A slot of 16 bits: the index of its only entry, or the way to a slot of 32 bits behind the compact ones.
inline constexpr std::uint16_t EmptyCompactSlot = 0xFFFF;
inline constexpr std::uint16_t EscapedSlot = 0x8000;

// A slot of 32 bits: a count and the index of the first entry, or the number of an overflow array.
inline constexpr std::uint32_t OverflowSlot = 0x8000'0000;
inline constexpr int SlotCountShift = 20;
inline constexpr std::uint32_t MaxSlotCount = 0x1F;
inline constexpr std::uint32_t SlotIndexMask = 0xF'FFFF;

} // namespace CompiledMapLayout

// The key of a map is hashed by the function of this name for its type, found beside the type.
inline std::uint32_t HashMapKey(std::uint32_t key) { return key; }

struct CPairKey {
	std::uint32_t First;
	std::uint32_t Second;

	auto operator<=>(const CPairKey&) const = default;
};
inline std::uint32_t HashMapKey(const CPairKey& key) { return key.First ^ key.Second; }

// A map of entries that begin with a member Key, for which HashMapKey and an order exist. Entries that may have a key
// lie together, sorted by key; in a multi-valued map several have the same one.
template <class TEntry>
class CCompiledHashMap : public CDictionaryRecord {
public:
	using TKey = decltype(TEntry::Key);

	// The first entry with the key, or none.
	const TEntry* Find(const TKey& key) const
	{
		const std::span<const TEntry> candidates = findCandidates(HashMapKey(key));
		const auto entry = std::ranges::lower_bound(candidates, key, {}, &TEntry::Key);
		return entry != candidates.end() && entry->Key == key ? &*entry : nullptr;
	}
	std::span<const TEntry> FindAll(const TKey& key) const
	{
		const auto entries = std::ranges::equal_range(findCandidates(HashMapKey(key)), key, {}, &TEntry::Key);
		return {entries.begin(), entries.end()};
	}

	// Every entry of the map is in one of its arrays.
	int EntryArrayCount() const { return modulus != 0 ? entryArrayCount : 0; }
	std::span<const TEntry> EntryArray(int number) const
	{
		return *ResolveReference<CCountedArray<TEntry>>(this, references()[pageMask + 1 + number]);
	}

private:
	struct CPage {
		std::int32_t Flags;
		std::int32_t Reserved;
	};

	std::uint32_t pageMask;
	std::uint32_t modulus; // 0: the map is empty
	std::int32_t escapeBase;
	std::int32_t entryArrayCount;

	// To the pages, then to their entry arrays, then to the overflow arrays.
	const std::int32_t* references() const { return reinterpret_cast<const std::int32_t*>(this + 1); }

	std::span<const TEntry> findCandidates(std::uint32_t hash) const
	{
		using namespace CompiledMapLayout;
		if (modulus == 0)
			return {};
		const std::uint32_t pageNumber = hash / modulus & pageMask;
		const CPage* page = ResolveReference<CPage>(this, references()[pageNumber]);
		std::uint32_t slotIndex = hash % modulus;
		if ((page->Flags & CompactPage) != 0) {
			const std::uint16_t slot = reinterpret_cast<const std::uint16_t*>(page + 1)[slotIndex];
			if (slot == EmptyCompactSlot)
				return {};
			if ((slot & EscapedSlot) == 0)
				return EntryArray(pageNumber).subspan(slot, 1);
			slotIndex = (slot & ~EscapedSlot) + escapeBase;
		}
		const std::uint32_t slot = reinterpret_cast<const std::uint32_t*>(page + 1)[slotIndex];
		if ((slot & OverflowSlot) != 0)
			return EntryArray(slot & ~OverflowSlot);
		const std::uint32_t count = slot >> SlotCountShift & MaxSlotCount;
		return count != 0 ? EntryArray(pageNumber).subspan(slot & SlotIndexMask, count) : std::span<const TEntry>();
	}
};

// The most common map: a number to a number.
struct CNumberMapEntry {
	std::uint32_t Key;
	std::int32_t Value;
};
using CNumberMap = CCompiledHashMap<CNumberMapEntry>;
