#pragma once

#include "dictionary/file/HashTables.h"
#include "dictionary_writer/Image.h"

namespace DictionaryWriter {

// Counted arrays, the most common objects of all.
CRecord ListOf(std::span<const std::int32_t> numbers);
CRecord ShortListOf(std::span<const std::uint16_t> numbers);
CRecord ListOf(std::span<const CLabel> objects);
// A set of small numbers, a bit for each.
CRecord BitSetOf(std::span<const std::uint16_t> members);

// A field of 32 bits in a table: a number, an object's identifier, or a reference.
class CField {
public:
	CField(std::int32_t number) : number(number) {}
	CField(CLabel object) : kind(object ? TKind::Id : TKind::Number), object(object), number(NoObjectId) {}

	// Counted from another object, or from the start of the table.
	static CField Reference(CLabel target, CLabel base = {})
	{
		CField field(target);
		field.kind = TKind::Reference;
		field.base = base;
		return field;
	}

	// An object of its own begins here, so that references may count from it.
	CField&& Begin(CLabel label) &&
	{
		mark = label;
		return std::move(*this);
	}

	std::int32_t Number() const { return number; }
	std::uint32_t Value(const CImage& image) const
	{
		return static_cast<std::uint32_t>(object ? image.GetId(object) : number);
	}
	void WriteTo(CRecord& record) const
	{
		if (mark)
			record.Mark(mark);
		switch (kind) {
		case TKind::Number:
			record.Int32(number);
			break;
		case TKind::Id:
			record.Id(object);
			break;
		case TKind::Reference:
			record.ReferenceFrom(base, object);
			break;
		}
	}

private:
	enum class TKind : std::uint8_t { Number, Id, Reference };
	TKind kind = TKind::Number;
	CLabel object;
	union {
		std::int32_t number;
		CLabel base;
	};
	CLabel mark;
};

// Two fields of 16 bits in one of 32.
inline std::int32_t PackShorts(std::int32_t low, std::int32_t high)
{
	return static_cast<std::int32_t>(static_cast<std::uint16_t>(low) | static_cast<std::uint32_t>(high) << 16);
}

// A table keyed by numbers, objects or texts. Entries with one key stay in their order.
class CKeyedTable {
public:
	void Add(CField key, CField value) { entries.push_back({key, value, std::nullopt}); }
	// The text is stored already.
	void Add(std::u16string_view text, CLabel storedText, CField value)
	{
		entries.push_back({storedText, value, GetUnicodeStringHash(text)});
	}

	CLabel AddTo(CImage& image) &&;

private:
	struct CEntry {
		CField Key;
		CField Value;
		std::optional<std::uint32_t> TextHash;
	};
	std::vector<CEntry> entries;

	CRecord build(const CImage& image) const;
};

// A map for many entries of a few words, the key words first. Entries with one key stay in their order.
class CCompiledMapBase {
public:
	void Add(std::span<const CField> entry);
	void Add(std::initializer_list<CField> entry) { Add(std::span(entry.begin(), entry.size())); }

	CLabel AddTo(CImage& image) &&;

protected:
	using THash = std::uint32_t (*)(const std::uint32_t* key);

	CCompiledMapBase(std::size_t keyWords, std::size_t entryWords, THash hash)
		: keyWords(keyWords), entryWords(entryWords), hash(hash)
	{
	}

private:
	struct CPlacedEntry;
	class CPage;

	const std::size_t keyWords;
	const std::size_t entryWords;
	const THash hash;
	std::vector<CField> fields; // of all entries

	CRecord build(const CImage& image) const;
	std::vector<CPlacedEntry> sortIntoSlots(const CImage& image, std::uint32_t modulus, std::uint32_t pageCount) const;
	CRecord entryArray(std::span<const std::uint32_t> entries) const;
};

// For the entries that CCompiledHashMap<TEntry> reads.
template <class TEntry>
class CCompiledMap : public CCompiledMapBase {
public:
	CCompiledMap() : CCompiledMapBase(sizeof(TKey) / 4, sizeof(TEntry) / 4, hashKey) {}

private:
	using TKey = decltype(TEntry::Key);

	static std::uint32_t hashKey(const std::uint32_t* words)
	{
		TKey key;
		std::memcpy(&key, words, sizeof(key));
		return HashMapKey(key);
	}
};

// A modulus that spreads keys with a common step.
std::uint32_t PrimeAtLeast(std::uint32_t number);

} // namespace DictionaryWriter
