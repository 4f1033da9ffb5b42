#pragma once

#include "base/DynamicBitSet.h"
#include "modules/dictionaries_holder/SenseStore.h"

#include <span>

// Dictionary data is read where it is mapped. A record is a class laid over its bytes; its address is its identity, so
// records are never made or copied. They refer to each other in two ways:
//   a reference, counted in 2-byte units from the start of the record that holds it;
//   an object identifier, which names an object anywhere in the dictionary.

class CDictionaryRecord {
public:
	CDictionaryRecord(const CDictionaryRecord&) = delete;
	CDictionaryRecord& operator=(const CDictionaryRecord&) = delete;

protected:
	CDictionaryRecord() = default;
	~CDictionaryRecord() = default;
};

using TObjectId = std::int32_t;
inline constexpr TObjectId NoObjectId = -1;

// The target of a reference. Narrow references come zero-extended. Whether 0 means "none" is for the record to say.
template <class T>
inline const T* ResolveReference(const void* holder, std::int32_t reference)
{
	if ((reference & 1) != 0) [[unlikely]]
		return static_cast<const T*>(ISenseStore::f_ApplyLongDictionaryOffset(holder, reference));
	return reinterpret_cast<const T*>(static_cast<const std::byte*>(holder) + 2 * std::ptrdiff_t{reference});
}

template <class T>
inline const T* ResolveOptionalReference(const void* holder, std::int32_t reference)
{
	return reference == 0 ? nullptr : ResolveReference<T>(holder, reference);
}

// The object that an identifier names; none for -1. The owner is any address inside the same dictionary.
template <class T>
inline const T* ResolveObjectId(const void* owner, TObjectId id)
{
	return static_cast<const T*>(DictionaryObject(owner, id));
}

// The identifier of an object, -1 when its address belongs to another dictionary than the owner's.
inline TObjectId GetObjectId(const void* owner, const void* object)
{
	return ISenseStore::f_FindMemoryManagerByPtr(object) != nullptr && DictionaryStart(object) == DictionaryStart(owner)
	           ? DictionaryObjectId(object)
	           : NoObjectId;
}

// Data with no alignment of its own.
template <class T>
inline T LoadUnaligned(const void* place)
{
	T value;
	std::memcpy(&value, place, sizeof(value));
	return value;
}

inline std::u16string_view ZeroTerminatedText(const char16_t* text) { return std::u16string_view(text); }

// Compares without measuring the stored text first.
inline bool IsSameText(const char16_t* stored, std::u16string_view text)
{
	for (const char16_t character : text) {
		if (*stored != character || character == 0)
			return false;
		++stored;
	}
	return *stored == 0;
}

// A count and that many elements behind it. Elements of 2 or 4 bytes, or records of a fixed size.
template <class T>
class CCountedArray : public CDictionaryRecord {
public:
	int Count() const { return count; }
	bool IsEmpty() const { return count == 0; }
	const T* begin() const { return reinterpret_cast<const T*>(this + 1); }
	const T* end() const { return begin() + count; }
	const T& operator[](int index) const { return begin()[index]; }
	operator std::span<const T>() const { return {begin(), static_cast<std::size_t>(count)}; }

private:
	std::int32_t count;
};

// A missing array reads as an empty one.
template <class T>
inline std::span<const T> ElementsOf(const CCountedArray<T>* array)
{
	return array != nullptr ? std::span<const T>(*array) : std::span<const T>();
}

// The elements of the list that a reference leads to; none for the reference 0.
template <class T>
inline std::span<const T> ResolveList(const void* holder, std::int32_t reference)
{
	return ElementsOf(ResolveOptionalReference<CCountedArray<T>>(holder, reference));
}

// Lists that ascend, a short one and any other.
template <class T>
bool HaveCommonNumber(std::span<const T> few, std::span<const T> numbers)
{
	auto place = numbers.begin();
	for (const T number : few) {
		place = std::lower_bound(place, numbers.end(), number);
		if (place == numbers.end())
			return false;
		if (*place == number)
			return true;
	}
	return false;
}

using CObjectIdArray = CCountedArray<TObjectId>;

// Where all words of a table are zero it reads as an empty one, whatever its kind. So look-ups need not ask whether a
// dictionary has a table.
inline constexpr std::int32_t EmptyTable[4] = {};

template <class T>
inline const T& TableOrEmpty(const T* table)
{
	return table != nullptr ? *table : reinterpret_cast<const T&>(EmptyTable);
}

// A set of small numbers.
class CDictionaryBitSet {
public:
	bool Contains(int number) const { return HasNumber(words, number); }
	std::span<const std::uint32_t> Words() const { return words; }

	// The set that a reference leads to; the reference 0 is an empty set.
	static const CDictionaryBitSet& Resolve(const void* holder, std::int32_t reference)
	{
		return TableOrEmpty(ResolveOptionalReference<CDictionaryBitSet>(holder, reference));
	}

private:
	CCountedArray<std::uint32_t> words;
};
