#pragma once

#include "base/Base.h"

// A fixed number of 32-bit words of bits. Short ones live in the object itself; long ones in a body that copies share
// until one of them changes. Whole sets are combined 64 bits at a time: bits beyond the last word are always clear.
class CBitWords {
public:
	CBitWords() = default;
	// All bits clear.
	explicit CBitWords(int wordCount) : pairCount((wordCount + 1) / 2)
	{
		if (isLong())
			body = CBody::Create(pairCount);
	}
	CBitWords(const CBitWords& other) : pairCount(other.pairCount), pairs(other.pairs)
	{
		if (isLong())
			body->AddRef();
	}
	CBitWords(CBitWords&& other) noexcept
		: pairCount(std::exchange(other.pairCount, 0)), pairs(std::exchange(other.pairs, CShortPairs()))
	{
	}
	~CBitWords()
	{
		if (isLong())
			body->Release();
	}
	CBitWords& operator=(const CBitWords& other)
	{
		if (other.isLong())
			other.body->AddRef();
		return take(other.pairCount, other.pairs);
	}
	CBitWords& operator=(CBitWords&& other) noexcept
	{
		const int newCount = std::exchange(other.pairCount, 0);
		return take(newCount, std::exchange(other.pairs, CShortPairs()));
	}

	const std::uint32_t* Words() const { return reinterpret_cast<const std::uint32_t*>(allPairs()); }
	// For a change: afterwards no copy shares the words.
	std::uint32_t* OwnWords() { return reinterpret_cast<std::uint32_t*>(ownPairs()); }

	bool Test(int bit) const { return (Words()[bit / 32] >> bit % 32 & 1) != 0; }
	void Set(int bit) { OwnWords()[bit / 32] |= 1u << bit % 32; }

	bool IsClear() const;
	// The rest is for objects with as many words.
	bool operator==(const CBitWords& other) const;
	bool Contains(const CBitWords& other) const;
	void Unite(const CBitWords& other);
	void Intersect(const CBitWords& other);

	std::uint32_t GetHashCode() const;

private:
	static constexpr int ShortPairCount = 8; // the words of a language's usual paradigms fit
	using CShortPairs = std::array<std::uint64_t, ShortPairCount>;

	class alignas(std::uint64_t) CBody : public CThreadObject<CBody> {
	public:
		static CBody* Create(int pairCount); // counted once
		std::uint64_t* Pairs() { return reinterpret_cast<std::uint64_t*>(this + 1); }

	private:
		CBody() = default;
	};

	int pairCount = 0;
	union {
		CShortPairs pairs = {};
		CBody* body;
	};

	bool isLong() const { return pairCount > ShortPairCount; }
	const std::uint64_t* allPairs() const { return isLong() ? body->Pairs() : pairs.data(); }
	std::uint64_t* ownPairs()
	{
		if (!isLong())
			return pairs.data();
		if (body->IsShared())
			copyBody();
		return body->Pairs();
	}
	void copyBody();
	CBitWords& take(int newCount, const CShortPairs& newPairs)
	{
		CBody* const old = isLong() ? body : nullptr;
		pairCount = newCount;
		pairs = newPairs;
		if (old != nullptr)
			old->Release();
		return *this;
	}
	bool longEqual(const CBitWords& other) const;
	bool longContains(const CBitWords& other) const;
	void longUnite(const CBitWords& other);
	void longIntersect(const CBitWords& other);
};

// The short forms are a handful of instructions.

inline bool CBitWords::IsClear() const
{
	if (isLong()) [[unlikely]]
		return std::all_of(body->Pairs(), body->Pairs() + pairCount, [](std::uint64_t pair) { return pair == 0; });
	std::uint64_t bits = 0;
	for (const std::uint64_t pair : pairs)
		bits |= pair;
	return bits == 0;
}

inline bool CBitWords::operator==(const CBitWords& other) const
{
	return isLong() ? longEqual(other) : pairs == other.pairs;
}

inline bool CBitWords::Contains(const CBitWords& other) const
{
	if (isLong())
		return longContains(other);
	std::uint64_t missing = 0;
	for (int i = 0; i < ShortPairCount; ++i)
		missing |= other.pairs[i] & ~pairs[i];
	return missing == 0;
}

inline void CBitWords::Unite(const CBitWords& other)
{
	if (isLong())
		return longUnite(other);
	const CShortPairs theirs = other.pairs;
	for (int i = 0; i < ShortPairCount; ++i)
		pairs[i] |= theirs[i];
}

inline void CBitWords::Intersect(const CBitWords& other)
{
	if (isLong())
		return longIntersect(other);
	const CShortPairs theirs = other.pairs;
	for (int i = 0; i < ShortPairCount; ++i)
		pairs[i] &= theirs[i];
}
