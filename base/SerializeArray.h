#pragma once

#include "base/Archive.h"
#include "base/DynamicBitSet.h"
#include "base/EnumSet.h"

namespace Brindle {

// Lists in archives: a count, then the elements, each stored or loaded by serialize(element). A loaded count is refused
// when the rest of the archive can't hold so many elements of the smallest size.

template <class TArray, class TSerialize>
void SerializeElements(CArchive& archive, TArray& array, std::int32_t count, int smallestElement, TSerialize serialize)
{
	if (archive.IsLoading()) {
		archive.CheckCount(count, smallestElement);
		array.clear();
		array.resize(count);
	}
	for (auto& element : array)
		serialize(element);
}

template <class TArray, class TSerialize>
void SerializeArray(CArchive& archive, TArray& array, int smallestElement, TSerialize serialize)
{
	auto count = static_cast<std::int32_t>(array.size());
	archive.SerializeInt32(count);
	SerializeElements(archive, array, count, smallestElement, serialize);
}

// The count is a small value.
template <class TArray, class TSerialize>
void SerializeSmallArray(CArchive& archive, TArray& array, int smallestElement, TSerialize serialize)
{
	auto count = static_cast<std::int32_t>(array.size());
	archive.SerializeSmallValue(count);
	SerializeElements(archive, array, count, smallestElement, serialize);
}

template <class TArray>
void SerializeNumbers(CArchive& archive, TArray& numbers)
{
	SerializeArray(archive, numbers, 4, [&archive](std::int32_t& number) { archive.SerializeInt32(number); });
}

template <class TArray>
void SerializeTexts(CArchive& archive, TArray& texts)
{
	SerializeArray(archive, texts, 1, [&archive](CUnicodeString& text) { archive.SerializeString(text); });
}

// The words of its bits, up to the last one that is not clear.
inline void SerializeBitSet(CArchive& archive, CDynamicBitSet& bits)
{
	std::vector<std::uint32_t> words(bits.Words().begin(), bits.Words().end());
	while (!words.empty() && words.back() == 0)
		words.pop_back();
	SerializeArray(archive, words, 4, [&archive](std::uint32_t& word) { archive.SerializeValue(word); });
	if (archive.IsLoading())
		bits = CDynamicBitSet(words);
}

// All 32 bits. Members behind the last one of the enumeration are refused.
template <class TEnum>
void SerializeEnumSet(CArchive& archive, CEnumSet<TEnum>& set, TEnum lastMember)
{
	auto bits = static_cast<std::int32_t>(set.Bits());
	archive.SerializeInt32(bits);
	archive.Check(static_cast<std::uint32_t>(bits) >> lastMember <= 1);
	if (archive.IsLoading())
		set = CEnumSet<TEnum>::FromBits(bits);
}

// Stores an object, or loads it whole: when that fails it is clear afterwards, not half full.
template <class TSerialize, class TClear>
void SerializeWhole(CArchive& archive, TSerialize serialize, TClear clear)
{
	if (archive.IsStoring()) {
		serialize();
		return;
	}
	clear();
	try {
		serialize();
	} catch (...) {
		clear();
		throw;
	}
}

} // namespace Brindle
