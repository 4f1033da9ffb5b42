#pragma once

#include "dictionary/file/ObjectNumbers.h"
#include "dictionary/file/Reference.h"
#include "foundation/FixedPoint.h"

// Semantemes are the elements of meaning: "Animate", "SizeSmall". Each belongs to a category, and a value has at most
// one semanteme of a category. Semantemes form little hierarchies: one covers the run of its descendants, which follow
// it.

class CSemantemeCategory : public CDictionaryRecord {
public:
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	TSemanteme GetFirstSemanteme() const { return firstSemanteme; }
	int GetSemantemeCount() const { return semantemeCount; }
	// The number that says "none of this category".
	TSemanteme GetUndefinedSemanteme() const { return undefinedSemanteme; }

	// Where semantic values keep the category: a field inside one 32-bit word.
	int GetBitPosition() const { return bitPosition; }
	std::uint32_t GetFieldMask() const { return fieldMask; }

	// When two values of the category contradict each other: mildly, always, or unless one of them is undefined.
	enum class TKind { Shading, Exclusive, ExclusiveIfDefined };
	TKind GetKind() const { return static_cast<TKind>(kind); }
	// How much that counts when meanings are compared.
	CQuality GetWeight() const { return CQuality(weight); }
	// Its value passes from an antecedent to the proform, and outlasts a change of the class.
	bool IsPropagated() const { return isPropagated; }

private:
	std::uint32_t fieldMask;
	TSemanteme firstSemanteme;
	TSemanteme undefinedSemanteme;
	std::int16_t semantemeCount;
	std::uint16_t name;
	std::uint16_t bitPosition;
	std::uint16_t kind : 3;
	std::uint16_t unused3 : 2;
	std::uint16_t isPropagated : 1;
	std::uint16_t unused6 : 10;
	std::int32_t weight;
};
static_assert(sizeof(CSemantemeCategory) == 20);

class CSemanteme : public CDictionaryRecord {
public:
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	int GetCategory() const { return category; }
	int GetDescendantCount() const { return descendantCount; }

private:
	std::uint32_t category : 10;
	std::uint32_t name : 16;
	std::uint32_t descendantCount : 6;
};
static_assert(sizeof(CSemanteme) == 4);

// Sorted, so that the semantemes of a category stand together.
using CSemantemeList = CCountedArray<TSemanteme>;

// How a list of semantemes answers the question for another one. The list's value is the one that it has in the
// category of the other; a list without such a value leaves the category open.
enum class TSemantemeCheck {
	Covers,         // the value is the semanteme or a descendant; left open, only the undefined semanteme is covered
	Equals,         // the same without descendants
	Allows,         // the value is the semanteme or a descendant, or left open
	AllowsBothWays, // or an ancestor
	Admits,         // the value is the semanteme, or left open
	Reaches,        // the list has the semanteme or a descendant; the undefined semanteme is always reached
};
