#pragma once

#include "dictionary/statistics/StatisticsTables.h"

// What was counted in texts about surface slots and what fills them. Numbers that say nothing are stored with all their
// bits set, so undefined slots and paradigms are keys like others.

// Links through a surface slot between words of two paradigms.
struct CSlotRecord {
	std::uint32_t Key;
	std::int32_t BaseQuality;
	CClassPairTable Classes;

	static std::uint32_t PackKey(std::uint16_t surfaceSlot, std::uint16_t firstParadigm, std::uint16_t secondParadigm)
	{
		return surfaceSlot | (firstParadigm & 0xFFu) << 16 | (secondParadigm & 0xFFu) << 24;
	}
};
static_assert(sizeof(CSlotRecord) == 20);

class CSlotStatistics {
public:
	explicit CSlotStatistics(const CSemanticDictionary& dictionary);

	bool IsEmpty() const { return records == nullptr; }
	// None for links that were never seen. The parent is the first word.
	const CSlotRecord* FindSlotRecord(std::uint16_t surfaceSlot, std::uint16_t firstParadigm,
	                                  std::uint16_t secondParadigm) const
	{
		return records != nullptr ? records->Find(CSlotRecord::PackKey(surfaceSlot, firstParadigm, secondParadigm))
		                          : nullptr;
	}

private:
	const CCompiledHashMap<CSlotRecord>* records;
};

// Classes that conjunctions join.
class CConjunctedClassStatistics {
public:
	explicit CConjunctedClassStatistics(const CSemanticDictionary& dictionary);

	// Conjunctions are of kind 1 or 2.
	const CClassPairTable& GetClasses(int kind) const;

private:
	const CClassPairTable* tables; // two, or none
};

// The orders that a word's children may have.
struct COrderKeyRecord {
	CPairKey Key; // an order template, and where the word stands against its own parent
	std::int32_t BaseQuality;
	std::int32_t Classes;  // references to sorted tables of classes: this one is counted from itself …
	std::int32_t Words[2]; // … and these, for single words, from the base quality
};
static_assert(sizeof(COrderKeyRecord) == 24);

class CFormStatistics {
public:
	explicit CFormStatistics(const CSemanticDictionary& dictionary);

	// The second half of a key: the location alone, from 0 to 3, or with the slot that the word fills.
	static std::uint32_t PackPlace(int location, std::uint16_t surfaceSlot = 0) { return location + 4u * surfaceSlot; }

	CQuality GetObjectQuality(TObjectId orderTemplate) const;
	// Otherwise the quality is 0 for all classes.
	bool WasCounted(const CPairKey& key) const { return forms != nullptr && forms->Find(key) != nullptr; }
	CQuality GetFormQuality(const CPairKey& key, const CSemanticClass& semanticClass, bool isElliptic) const;

private:
	const CNumberMap* objects; // both may be missing
	const CCompiledHashMap<COrderKeyRecord>* forms;
};

// Punctuators on both sides of what fills a surface slot of words with a paradigm.
class CSlotPunctuationStatistics {
public:
	explicit CSlotPunctuationStatistics(const CSemanticDictionary& dictionary);

	static std::uint32_t PackKey(std::uint16_t surfaceSlot, std::uint16_t paradigm, bool isLeft,
	                             std::int32_t leftPunctuator, std::int32_t rightPunctuator);
	CQuality GetQuality(std::uint16_t surfaceSlot, std::uint16_t paradigm, bool isLeft, std::int32_t leftPunctuator,
	                    std::int32_t rightPunctuator) const;

private:
	const CNumberMap& qualities;
};
