/*
 * Handles the long form of the bit sets, whose 64-bit pairs lie in a counted body that copies
 * share. Comparisons read the shared bodies directly; changes go through ownPairs, which calls
 * copyBody if another object holds the same body.
 */
#include "foundation/BitWords.h"

CBitWords::CBody* CBitWords::CBody::Create(int pairCount)
{
	const std::size_t pairsSize = pairCount * sizeof(std::uint64_t);
	// One block holds the body and, right behind it, the pairs that Pairs() finds at this + 1.
	CBody* const body = new (doAlloc(sizeof(CBody) + pairsSize)) CBody();
	std::memset(body->Pairs(), 0, pairsSize);
	body->AddRef();
	return body;
}

void CBitWords::copyBody()
{
	CBody* const copy = CBody::Create(pairCount);
	std::copy_n(body->Pairs(), pairCount, copy->Pairs());
	// Released only after the copying, as this may have become the last reference.
	body->Release();
	body = copy;
}

bool CBitWords::longEqual(const CBitWords& other) const
{
	return body == other.body || std::equal(body->Pairs(), body->Pairs() + pairCount, other.body->Pairs());
}

bool CBitWords::longContains(const CBitWords& other) const
{
	const std::uint64_t* const mine = body->Pairs();
	const std::uint64_t* const theirs = other.body->Pairs();
	for (int i = 0; i < pairCount; ++i) {
		if ((theirs[i] & ~mine[i]) != 0)
			return false;
	}
	return true;
}

// A shared body is copied only when a bit really changes.

void CBitWords::longUnite(const CBitWords& other)
{
	if (body == other.body || longContains(other))
		return;
	std::uint64_t* const mine = ownPairs();
	const std::uint64_t* const theirs = other.body->Pairs();
	for (int i = 0; i < pairCount; ++i)
		mine[i] |= theirs[i];
}

void CBitWords::longIntersect(const CBitWords& other)
{
	// If the other set has all our bits, the intersection changes nothing.
	if (body == other.body || other.longContains(*this))
		return;
	std::uint64_t* const mine = ownPairs();
	const std::uint64_t* const theirs = other.body->Pairs();
	for (int i = 0; i < pairCount; ++i)
		mine[i] &= theirs[i];
}

std::uint32_t CBitWords::GetHashCode() const
{
	std::uint64_t hash = pairCount;
	const std::uint64_t* const all = allPairs();
	for (int i = 0; i < pairCount; ++i) {
		hash = (hash ^ all[i]) * 0x9E37'79B9'7F4A'7C15;
		// Folds the upper half into the lower, the only part that is returned.
		hash ^= hash >> 32;
	}
	return static_cast<std::uint32_t>(hash);
}
