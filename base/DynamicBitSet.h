#pragma once

#include "base/ShortArray.h"

#include <bit>
#include <cstdint>
#include <span>

namespace Brindle {

// Sets of small numbers have a bit for each, in as many words as they need: no later number is in them.
inline bool HasNumber(std::span<const std::uint32_t> words, int number)
{
	const auto bit = static_cast<std::uint32_t>(number); // that of a negative number is behind all words
	return bit / 32 < words.size() && (words[bit / 32] >> bit % 32 & 1) != 0;
}

// A set of small numbers that grows with them. Sets are equal when they have the same members.
class CDynamicBitSet {
public:
	CDynamicBitSet() = default;
	explicit CDynamicBitSet(std::span<const std::uint32_t> bits)
	{
		words.resize(static_cast<int>(bits.size()));
		std::ranges::copy(bits, words.begin());
	}
	// The numbers from 0 to count - 1.
	static CDynamicBitSet Full(int count)
	{
		CDynamicBitSet set;
		set.words.resize((count + 31) / 32, ~0u);
		if (count % 32 != 0)
			set.words.back() >>= 32 - count % 32;
		return set;
	}

	bool Contains(int number) const { return HasNumber(Words(), number); }
	void Add(int number)
	{
		const auto bit = static_cast<std::uint32_t>(number);
		const int word = static_cast<int>(bit / 32);
		if (word >= words.size()) [[unlikely]]
			grow(word + 1);
		words[word] |= 1u << bit % 32;
	}
	void Remove(int number)
	{
		if (number / 32 < words.size())
			words[number / 32] &= ~(1u << number % 32);
	}
	void Clear() { words.clear(); }

	bool IsEmpty() const
	{
		return std::ranges::all_of(words, [](std::uint32_t word) { return word == 0; });
	}
	int Count() const
	{
		int count = 0;
		for (const std::uint32_t word : words)
			count += std::popcount(word);
		return count;
	}
	// The first member from a number on; -1 when there is none.
	int FindNext(int from) const
	{
		const auto bit = static_cast<std::uint32_t>(from);
		int word = static_cast<int>(bit / 32);
		if (word >= words.size())
			return -1;
		std::uint32_t rest = words[word] & ~0u << bit % 32;
		while (rest == 0) {
			if (++word == words.size())
				return -1;
			rest = words[word];
		}
		return 32 * word + std::countr_zero(rest);
	}
	// The last member; -1 when there is none.
	int FindLast() const
	{
		for (int i = words.size(); i-- > 0;) {
			if (words[i] != 0)
				return 32 * i + 31 - std::countl_zero(words[i]);
		}
		return -1;
	}

	// Walks the members, ascending. The set may change meanwhile.
	class CIterator {
	public:
		using value_type = int;
		using difference_type = std::ptrdiff_t;

		CIterator() = default;
		CIterator(const CDynamicBitSet& set, int number) : set(&set), number(number) {}

		int operator*() const { return number; }
		CIterator& operator++()
		{
			number = set->FindNext(number + 1);
			return *this;
		}
		CIterator operator++(int)
		{
			const CIterator old = *this;
			++*this;
			return old;
		}
		bool operator==(const CIterator& other) const { return number == other.number; }

	private:
		const CDynamicBitSet* set = nullptr;
		int number = -1;
	};
	CIterator begin() const { return {*this, FindNext(0)}; }
	CIterator end() const { return {}; }

	void Unite(std::span<const std::uint32_t> other)
	{
		if (static_cast<int>(other.size()) > words.size()) [[unlikely]]
			grow(static_cast<int>(other.size()));
		for (std::size_t i = 0; i < other.size(); ++i)
			words[i] |= other[i];
	}
	void Intersect(std::span<const std::uint32_t> other)
	{
		for (int i = 0; i < words.size(); ++i)
			words[i] &= wordOf(other, i);
	}
	void Subtract(std::span<const std::uint32_t> other)
	{
		for (int i = 0; i < words.size(); ++i)
			words[i] &= ~wordOf(other, i);
	}
	bool Intersects(std::span<const std::uint32_t> other) const
	{
		for (int i = 0; i < words.size(); ++i) {
			if ((words[i] & wordOf(other, i)) != 0)
				return true;
		}
		return false;
	}
	bool IsSubsetOf(std::span<const std::uint32_t> other) const
	{
		for (int i = 0; i < words.size(); ++i) {
			if ((words[i] & ~wordOf(other, i)) != 0)
				return false;
		}
		return true;
	}

	// Other sets of bits, such as those in dictionaries, have this form too.
	std::span<const std::uint32_t> Words() const { return {words.begin(), static_cast<std::size_t>(words.size())}; }
	operator std::span<const std::uint32_t>() const { return Words(); }

	bool operator==(const CDynamicBitSet& other) const
	{
		for (int i = 0; i < std::max(words.size(), other.words.size()); ++i) {
			if (wordOf(*this, i) != wordOf(other, i))
				return false;
		}
		return true;
	}

private:
	CShortArray<std::uint32_t, 4> words;

	[[gnu::noinline]] void grow(int wordCount) { words.resize(wordCount); }
	static std::uint32_t wordOf(std::span<const std::uint32_t> words, int index)
	{
		return index < static_cast<int>(words.size()) ? words[index] : 0;
	}
};

} // namespace Brindle
