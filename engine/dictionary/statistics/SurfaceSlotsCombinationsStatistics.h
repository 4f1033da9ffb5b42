#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/statistics/NGramModel.h"
#include "dictionary/statistics/StatisticsTables.h"

// A child as its parent's slots see it.
struct CSlotChild {
	static constexpr int NotFilled = -1;

	std::uint16_t SurfaceSlot;
	std::uint16_t Paradigm;
	bool JoinsPrevious = false; // a conjunct of the child before it
	int FillerCount = 1;        // its length in words
};

// Where a child stands: inner slots lie on no side.
enum class TChildSide { NotFilled, Left, Right, Inner };

// What is known of the children of words that follow an order template, by where the word stands against its own parent
// (a variant from 0 to 3) and whether it is left out in the text (a flag). References are counted from the beginning of
// the statistics.
struct CSlotCombinations {
	CPairKey Key;
	std::int32_t Presence;   // CNumberMaps: qualities by slot, paradigm and whether the slot is filled …
	std::int32_t Sides;      // … or where
	std::int32_t LeftCounts; // qualities by the number of fillers
	std::int32_t RightCounts;
	std::int32_t Symbols;   // a CNumberMap: a child → its symbol for the model
	std::int32_t Sequences; // a CNGramModel

	static CPairKey PackKey(TObjectId orderTemplate, int variant, bool flag)
	{
		return {static_cast<std::uint32_t>(orderTemplate), static_cast<std::uint32_t>(variant + 4 * flag)};
	}
	static std::uint32_t PackPresence(std::uint16_t slot, std::uint16_t paradigm, bool isFilled)
	{
		return packSlot(slot, paradigm) | static_cast<std::uint32_t>(isFilled) << 18;
	}
	static std::uint32_t PackSide(std::uint16_t slot, std::uint16_t paradigm, TChildSide side)
	{
		return packSlot(slot, paradigm) | static_cast<std::uint32_t>(side) << 18;
	}
	static std::uint32_t PackSymbol(std::uint16_t slot, std::uint16_t paradigm, TChildSide side, int fillerCount);

private:
	// Undefined numbers have all their bits set.
	static std::uint32_t packSlot(std::uint16_t slot, std::uint16_t paradigm)
	{
		return (slot & 0xFFFu) | (paradigm & 0x3Fu) << 12;
	}
};
static_assert(sizeof(CSlotCombinations) == 32);

// Which slots of a word are filled together, on which sides of it and in which order.
class CDictionarySurfaceSlotsCombinationsStatistics {
public:
	explicit CDictionarySurfaceSlotsCombinationsStatistics(const CSemanticDictionary& dictionary);

	// None for an order template that was never seen so.
	const CSlotCombinations* FindRecord(int variant, bool flag, TObjectId orderTemplate) const;

	// One child alone.
	CQuality GetChildQuality(const CSlotCombinations* record, bool isLeft, const CSlotChild& child) const;
	// All children, in the order of the text: those from headPosition on stand right of the head.
	CQuality CalculateQuality(const CSlotCombinations* record, std::span<const CSlotChild> children,
	                          int headPosition) const;
	// Their order alone.
	CQuality GetSequenceQuality(const CSlotCombinations& record, std::span<const CSlotChild> children,
	                            int headPosition) const;

private:
	struct CRoot;
	const CSemanticDictionary& dictionary;
	const CRoot* root; // may be missing

	TChildSide getSide(const CSlotChild& child, bool isLeft) const;
	CQuality getChildQuality(const CSlotCombinations& record, const CSlotChild& child, TChildSide side) const;
	CQuality getCountQuality(std::int32_t counts, int fillerCount) const;
};
