#pragma once

#include "dictionary/statistics/StatisticsTables.h"

// Function words mark a link as punctuation does: which preposition the child has, or that it has none, goes with the
// classes of parent and child. Parts of a key that say nothing have all their bits set.

// A function word, in a slot of the link's child.
struct CFillingPunctuationKey {
	std::uint16_t SurfaceSlot; // 12 bits are stored, 20 of the others
	std::int32_t Class;
	std::int32_t Lexeme;

	CPairKey Pack() const { return {(SurfaceSlot & 0xFFFu) | (Class & 0xF'FFFFu) << 12, Lexeme & 0xF'FFFFu}; }
};

// The link.
struct CFilledSlotKey {
	std::uint16_t SurfaceSlot; // 12 bits are stored, 6 of the others
	std::uint16_t ParentParadigm;
	std::uint16_t ChildParadigm;

	std::uint32_t Pack() const
	{
		return (SurfaceSlot & 0xFFFu) | (ParentParadigm & 0x3Fu) << 12 | (ChildParadigm & 0x3Fu) << 18;
	}
};

// Entries of the maps. Classes are references to sorted tables, each counted from itself.
struct CFillingPunctuationRecord {
	CPairKey Key;
	std::int32_t Threshold;
	std::int32_t Classes; // a list of such references
	std::int32_t Slots;   // a map of CPunctuatedSlot
};
struct CPunctuatedSlot {
	std::uint32_t Key;
	std::int32_t Quality;
	std::int32_t FirstClasses;
	std::int32_t SecondClasses;
};
struct CFilledSlot {
	std::uint32_t Key;
	std::int32_t Quality;
	std::int32_t Variants;
};
static_assert(sizeof(CFillingPunctuationRecord) == 20 && sizeof(CPunctuatedSlot) == 16 && sizeof(CFilledSlot) == 12);

class CSlotFillingStatistics {
public:
	explicit CSlotFillingStatistics(const CSemanticDictionary& dictionary);

	// The slots whose fillers were counted as function words.
	const CDictionaryBitSet& GetFunctionWordSlots() const
	{
		return CDictionaryBitSet::Resolve(&root, root.FunctionWordSlots);
	}

	// For the class of the parent.
	CQuality GetClassQuality(const CFillingPunctuationKey& punctuation, const CFilledSlotKey& slot,
	                         const CClassChain& chain) const;
	// For the link itself and the class of the child. What holds for the child in any slot is listed by its paradigm.
	CQuality GetQuality(const CFillingPunctuationKey& punctuation, const CFilledSlotKey& slot, int paradigm,
	                    const CClassChain& chain) const;
	// Whether such links were seen at all. Otherwise it says nothing that one has no function word.
	bool WasCounted(const CFilledSlotKey& slot) const { return findSlot(slot) != nullptr; }
	// For having no function word in any slot but those of a set. The first class is the parent's.
	CQuality GetEntryListQuality(const CFilledSlotKey& slot, std::span<const std::uint32_t> filledSlots,
	                             const CClassChain& chain, bool isFirstClass) const;

private:
	struct CRoot {
		std::int32_t FunctionWordSlots;
		std::int32_t Punctuations;
		std::int32_t Slots;
	};
	const CRoot& root;

	const CFillingPunctuationRecord* findPunctuation(const CFillingPunctuationKey& key) const;
	const CPunctuatedSlot* findSlot(const CFillingPunctuationRecord& punctuation, const CFilledSlotKey& key) const;
	const CFilledSlot* findSlot(const CFilledSlotKey& key) const;
};
