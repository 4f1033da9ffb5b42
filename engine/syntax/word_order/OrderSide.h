#pragma once

#include "base/ShortArray.h"
#include "dictionary/forms/OrderRule.h"
#include "dictionary/grammar_values/GrammarValueSet.h"

// The children on one side of a core as the order checker sees them, and what it has found out about each.

// A child, or several neighbours that take one place together.
struct COrderEntry {
	const CSurfaceSlot* Slot;
	int FirstChild;
	int LastChild;
	CGrammarValueSet GrammarValue; // a null set suits every place
	std::int16_t TextPosition = 0;
	bool IsJoined = false;    // coordinated with the child before it
	bool IsBound = false;     // so closely that both get the same order position
	bool IsDisplaced = false; // shared with another conjunct, with which it stands
};

// Lists of expressions: a value must satisfy all of one list. An empty list makes the others pointless.
class CExpressionAlternatives {
public:
	using CExpressions = std::span<const CGrammarValueExpression* const>;

	bool IsFree() const { return isFree; }
	void Add(CExpressions alternative);
	// Undoes all but the first so many calls of Add.
	void Truncate(int count);
	// False, and the value as it was, when no alternative leaves anything. Without alternatives nothing changes.
	bool Filter(CGrammarValueSet& value) const;

private:
	CShortArray<const CGrammarValueExpression*, 8> expressions;
	CShortArray<int, 8> ends;
	bool isFree = false;
};

// The places that have taken an entry, and on what terms. Stamps tell which match came later.
class COrderPositionRecord {
public:
	using CExpressions = CExpressionAlternatives::CExpressions;
	struct CMatch {
		int Stamp;
		const COrderItem* Item;
	};

	std::span<const CMatch> Matches() const { return matches; }
	const CExpressionAlternatives& Conditions() const { return conditions; }     // on the parent
	const CExpressionAlternatives& Restrictions() const { return restrictions; } // on the children
	bool IsFree() const { return conditions.IsFree() && restrictions.IsFree(); }

	void RecordMatch(CMatch match, CExpressions onParent, CExpressions onChildren);
	// Forgets the matches with later stamps.
	void Truncate(int stamp);

private:
	CShortArray<CMatch, 8> matches;
	CExpressionAlternatives conditions;
	CExpressionAlternatives restrictions;
};

// Positions are the gaps between the entries: entry k leads from position k to k + 1.
class COrderSide {
public:
	// So that a set of positions is one word.
	static constexpr int MaxEntryCount = 31;
	// From here on neighbours share an entry wherever they can.
	static constexpr int CrowdedEntryCount = 15;

	const CSurfaceSlot::TSide Side;
	CArray<COrderEntry> Entries;
	CArray<COrderPositionRecord> Records; // one for each entry, or none

	explicit COrderSide(CSurfaceSlot::TSide side) : Side(side) {}

	int End() const { return static_cast<int>(Entries.size()); }
	bool IsCrowded() const { return End() >= CrowdedEntryCount; }
	bool HasRecords() const { return !Records.empty(); }

	void Clear();
	// False when the side is full.
	bool Add(COrderEntry entry);
	// These three end the setting up, in this order; entries that came in the order of the text need only the last.
	void SortByTextPosition();
	void PlaceEdgeEntries();
	void BuildSlotPositions();

	// Bit k stands for entry k.
	std::uint32_t GetPositionsOf(std::uint16_t slot) const;
	bool HasSlotOf(const CDictionaryBitSet& slots) const;
	bool HasVariable(std::uint16_t variable) const;

	// After a rule that began at a stamp: forget all its matches if it failed, else those that led nowhere.
	void RollBackRecords(int stamp);
	void PruneRecords(int stamp);

private:
	struct CSlotPositions {
		const CSurfaceSlot* Slot;
		std::uint32_t Positions;
	};
	CShortArray<CSlotPositions, 8> slotPositions;
};
