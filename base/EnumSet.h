/*
 * Keeps a set of enumeration values in one 32-bit number, so that union, intersection and
 * membership are plain bit operations, also at compile time.
 */
#pragma once

#include <cstdint>
#include <initializer_list>

namespace Brindle {

// A set over an enumeration whose values lie between 0 and 31: bit n stands for value n.
template <class TEnum>
class CEnumSet {
public:
	constexpr CEnumSet() = default;
	constexpr CEnumSet(std::initializer_list<TEnum> members)
	{
		for (const TEnum member : members)
			bits |= maskOf(member);
	}
	// Takes the bits as they are; none is checked against the enumeration.
	static constexpr CEnumSet FromBits(std::uint32_t bits)
	{
		CEnumSet result;
		result.bits = bits;
		return result;
	}

	constexpr std::uint32_t Bits() const { return bits; }
	constexpr bool IsEmpty() const { return bits == 0; }
	constexpr bool Contains(TEnum member) const { return (bits & maskOf(member)) != 0; }
	constexpr bool ContainsAny(CEnumSet other) const { return (bits & other.bits) != 0; }
	// False only if the other set has a bit that is missing here. An empty one is thus contained,
	// while ContainsAny answers false for it.
	constexpr bool ContainsAll(CEnumSet other) const { return (~bits & other.bits) == 0; }

	constexpr void Add(TEnum member) { bits |= maskOf(member); }
	constexpr void Remove(TEnum member) { bits &= ~maskOf(member); }

	constexpr bool operator==(const CEnumSet&) const = default;
	friend constexpr CEnumSet operator|(CEnumSet a, CEnumSet b) { return FromBits(a.bits | b.bits); }
	friend constexpr CEnumSet operator&(CEnumSet a, CEnumSet b) { return FromBits(a.bits & b.bits); }

private:
	std::uint32_t bits = 0;

	// The one is unsigned so that value 31 has a bit too; shifting by a value outside 0 to 31 is
	// undefined.
	static constexpr std::uint32_t maskOf(TEnum member) { return std::uint32_t{1} << static_cast<int>(member); }
};

} // namespace Brindle
