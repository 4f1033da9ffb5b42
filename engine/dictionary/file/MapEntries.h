#pragma once

#include "dictionary/file/HashTables.h"

// Entries of the compiled maps that don't just lead from a number to a number.

// What an object is called in another language.
struct CTranslationEquivalent {
	enum TKind : std::int16_t { Class, Collocation };

	std::uint32_t Key; // the object's number or its identifier
	std::uint16_t Language;
	TKind Kind;
	std::int32_t TarvikId;
};

struct CKeyedPair {
	std::uint32_t Key;
	std::int32_t First;
	std::int32_t Second;
};

// Several ellipsis templates may come from one object of the dictionary tool: an index tells them apart.
struct CEllipsisTemplateKey {
	std::uint32_t TarvikId;
	std::uint32_t Index;

	auto operator<=>(const CEllipsisTemplateKey&) const = default;
};
inline std::uint32_t HashMapKey(const CEllipsisTemplateKey& key) { return key.TarvikId + 1024 * key.Index; }

struct CEllipsisTemplateByKey {
	CEllipsisTemplateKey Key;
	TObjectId Template;
};
struct CEllipsisTemplateIdentity {
	std::uint32_t Key; // the template's object identifier
	std::int32_t TarvikId;
	std::int32_t Index;
};

// A class of another language and how well classes of this one translate it.
struct CForeignClassEntry {
	std::uint32_t Key;         // its persistent identifier
	std::int16_t PairBase;     // for the classes that are listed
	std::int16_t OtherShift;   // for the others
	std::int32_t Translations; // a sorted table of classes
};

// Children that stand in a surface slot of a parent whose words follow an order template. For each of four kinds of
// link, and for both sides of the parent: a quality, and a reference to what is known of lengths and distances.
struct CLinkKey {
	std::uint16_t SurfaceSlot;
	std::uint16_t Unused;
	std::uint32_t OrderTemplate;

	bool operator==(const CLinkKey&) const = default;
	auto operator<=>(const CLinkKey&) const = default;
};
inline std::uint32_t HashMapKey(const CLinkKey& key) { return key.OrderTemplate * 32 + key.SurfaceSlot; }

struct CLinkEntry {
	CLinkKey Key;
	struct CSide {
		std::int32_t Quality;
		std::int32_t Lengths;
	} Sides[4][2];
};
static_assert(sizeof(CLinkEntry) == 72);
