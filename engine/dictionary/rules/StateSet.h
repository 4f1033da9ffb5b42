#pragma once

#include "dictionary/file/Reference.h"

#include <bit>

// States of a compiled automaton, numbered from 0 to 127.
class CStateSet {
public:
	static constexpr int MaxStateCount = 128;

	constexpr CStateSet() = default;
	static constexpr CStateSet Of(int state)
	{
		CStateSet set;
		set.words[state / 64] = std::uint64_t{1} << state % 64;
		return set;
	}

	constexpr bool IsEmpty() const { return (words[0] | words[1]) == 0; }
	constexpr bool Contains(int state) const { return (words[state / 64] >> state % 64 & 1) != 0; }
	constexpr bool Intersects(const CStateSet& other) const { return !(*this & other).IsEmpty(); }
	// Not for an empty set.
	constexpr int GetLowest() const
	{
		return words[0] != 0 ? std::countr_zero(words[0]) : 64 + std::countr_zero(words[1]);
	}

	constexpr CStateSet& operator|=(const CStateSet& other) { return *this = *this | other; }
	friend constexpr CStateSet operator|(const CStateSet& a, const CStateSet& b)
	{
		return {a.words[0] | b.words[0], a.words[1] | b.words[1]};
	}
	friend constexpr CStateSet operator&(const CStateSet& a, const CStateSet& b)
	{
		return {a.words[0] & b.words[0], a.words[1] & b.words[1]};
	}
	// The states of the first set that the second one lacks.
	friend constexpr CStateSet operator-(const CStateSet& a, const CStateSet& b)
	{
		return {a.words[0] & ~b.words[0], a.words[1] & ~b.words[1]};
	}
	constexpr bool operator==(const CStateSet&) const = default;

	// Visits the states from the lowest up.
	template <class TVisit>
	constexpr void ForEach(TVisit visit) const
	{
		for (int word = 0; word < 2; ++word) {
			for (std::uint64_t rest = words[word]; rest != 0; rest &= rest - 1)
				visit(64 * word + std::countr_zero(rest));
		}
	}

	// As other sets of bits have them.
	std::span<const std::uint32_t> Words() const { return {reinterpret_cast<const std::uint32_t*>(words), 4}; }

private:
	std::uint64_t words[2] = {};

	constexpr CStateSet(std::uint64_t low, std::uint64_t high) : words{low, high} {}
};

// The same in a record, whose fields are aligned to 4 bytes only.
class CStoredStateSet {
public:
	operator CStateSet() const { return LoadUnaligned<CStateSet>(words); }

private:
	std::uint32_t words[4];
};
static_assert(sizeof(CStoredStateSet) == sizeof(CStateSet));

// Where something that an automaton reads leads from and to.
struct CStateTransitions {
	CStoredStateSet PrevStates;
	CStoredStateSet NextStates;
};
static_assert(sizeof(CStateTransitions) == 32);
