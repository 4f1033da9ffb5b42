#pragma once

#include "dictionary/statistics/StatisticsTables.h"

// Punctuation that goes with what fills a surface slot. A punctuation is known by two objects of the dictionary beside
// the slot, the words on both sides by their paradigms. Parts of a key that say nothing have all their bits set.
struct CFillingPunctuationKey {
	std::uint16_t Number; // 12 bits are stored, 20 of the others
	std::int32_t FillerVariant;
	std::int32_t PunctuationVariant;

	CPairKey Pack() const
	{
		return {(Number & 0xFFFu) | (FillerVariant & 0xF'FFFFu) << 12, PunctuationVariant & 0xF'FFFFu};
	}
};

struct CFilledSlotKey {
	std::uint16_t SurfaceSlot; // 12 bits are stored, 6 of the others
	std::uint16_t First;
	std::uint16_t Second;

	std::uint32_t Pack() const { return (SurfaceSlot & 0xFFFu) | (First & 0x3Fu) << 12 | (Second & 0x3Fu) << 18; }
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

	// For the class of a word that the slot's key does not tell.
	CQuality GetClassQuality(const CFillingPunctuationKey& punctuation, const CFilledSlotKey& slot,
	                         const CClassChain& chain) const;
	// For the class of the other word; it has a number of its own.
	CQuality GetQuality(const CFillingPunctuationKey& punctuation, const CFilledSlotKey& slot, int classIndex,
	                    const CClassChain& chain) const;
	// For all punctuation variants of the slot that are not in a set.
	CQuality GetEntryListQuality(const CFilledSlotKey& slot, std::span<const std::uint32_t> excludedVariants,
	                             const CClassChain& chain, bool isFirstClass) const;

private:
	struct CRoot {
		std::int32_t Unused;
		std::int32_t Punctuations;
		std::int32_t Slots;
	};
	const CRoot& root;

	const CFillingPunctuationRecord* findPunctuation(const CFillingPunctuationKey& key) const;
	const CPunctuatedSlot* findSlot(const CFillingPunctuationRecord& punctuation, const CFilledSlotKey& key) const;
	const CFilledSlot* findSlot(const CFilledSlotKey& key) const;
};
