#pragma once

#include "dictionary/MainHeader.h"
#include "dictionary/ObjectList.h"

class CSemanticSlotClassInfo;

// Which meanings may fill a semantic slot.
class CSemanticSlotFilling : public CDictionaryRecord {
public:
	// Both ascending.
	std::span<const std::int32_t> GetClasses() const { return ResolveList<std::int32_t>(this, classes); }
	std::span<const TSemanteme> GetSemantemes() const { return ResolveList<TSemanteme>(this, semantemes); }

private:
	std::uint16_t classes;
	std::uint16_t semantemes;
};
static_assert(sizeof(CSemanticSlotFilling) == 4);

// What all slots of one number have in common: "Agent", "Locative".
class CSemanticSlotInfo : public CDictionaryRecord {
public:
	// Of the dictionary that any record belongs to.
	static const CSemanticSlotInfo& Get(const void* owner, std::uint16_t slot)
	{
		return *CMainHeader::FindObject<CSemanticSlotInfo>(owner, &CMainHeader::SemanticSlots, slot);
	}

	static constexpr int NoClass = 0x3FFF;
	int GetClassIndex() const { return classIndex; }
	const CSemanticSlotClassInfo* GetClass() const
	{
		return classIndex == NoClass ? nullptr
		                             : CMainHeader::FindObject<CSemanticSlotClassInfo>(
										   this, &CMainHeader::SemanticSlotClasses, classIndex);
	}
	bool AllowsMultipleFilling() const { return allowsMultipleFilling; }
	// A filler's lexical core decides whether it fits.
	bool IsRestrictedByLexicalCore() const { return isRestrictedByLexicalCore; }

	// What never fills the slot, ascending.
	std::span<const std::int32_t> GetExcludedClasses() const
	{
		return ResolveList<std::int32_t>(this, excludedClasses);
	}
	std::span<const TSemanteme> GetExcludedSemantemes() const
	{
		return ElementsOf(ResolveObjectId<CCountedArray<TSemanteme>>(this, excludedSemantemes));
	}
	// The surface slots that express the slot without a diathesis.
	const CDictionaryBitSet& GetSurfaceSlots() const { return CDictionaryBitSet::Resolve(this, surfaceSlots); }

private:
	std::int32_t number;
	std::uint32_t classIndex : 14;
	std::uint32_t allowsMultipleFilling : 1;
	std::uint32_t isRestrictedByLexicalCore : 1;
	std::uint32_t unused4 : 16;
	std::uint16_t unused8;
	std::uint16_t excludedClasses;
	std::uint16_t unused12;
	std::uint16_t surfaceSlots;
	std::int32_t unused16[2];
	TObjectId excludedSemantemes;
	std::int32_t unused28;

	static void checkLayout()
	{
		static_assert(offsetof(CSemanticSlotInfo, excludedClasses) == 10);
		static_assert(offsetof(CSemanticSlotInfo, surfaceSlots) == 14);
		static_assert(offsetof(CSemanticSlotInfo, excludedSemantemes) == 24);
	}
};
static_assert(sizeof(CSemanticSlotInfo) == 32);

class CSemanticSlotClassInfo : public CDictionaryRecord {
public:
	// The slots of the class have numbers that follow each other.
	std::uint16_t GetFirstSlot() const { return firstSlot; }
	int GetSlotCount() const { return slotCount; }
	// Whether two slots of the class may be filled side by side.
	bool AllowsSeveralSlots() const { return allowsSeveralSlots; }
	// Classes whose slots can't be filled beside those of this class.
	const CDictionaryBitSet& GetExcludedClasses() const { return CDictionaryBitSet::Resolve(this, excludedClasses); }

private:
	std::uint32_t firstSlot : 16;
	std::uint32_t allowsSeveralSlots : 1;
	std::uint32_t slotCount : 15;
	std::int32_t excludedClasses;
};
static_assert(sizeof(CSemanticSlotClassInfo) == 8);

// A slot that a class opens for other meanings.
class CSemanticSlot : public CDictionaryRecord {
public:
	std::uint16_t GetNumber() const { return number; }
	const CSemanticSlotInfo& GetInfo() const { return CSemanticSlotInfo::Get(this, number); }

	int GetStatus() const { return status; }
	bool IsRequired() const { return status == RequiredStatus; }
	// A filler's own children are taken as children of the class.
	bool IsTransit() const { return isTransit; }

	const CObjectList<CSemanticSlotFilling>& GetFillings() const { return list(fillings); }
	const CObjectList<CSemanticSlotFilling>& GetTransitFillings() const { return list(transitFillings); }

	// How often the slot was seen filled, and how often through transit.
	std::int32_t GetFrequency() const { return frequency; }
	std::int32_t GetTransitFrequency() const { return transitFrequency; }

private:
	static constexpr int RequiredStatus = 3;

	std::uint32_t number : 12;
	std::uint32_t status : 2;
	std::uint32_t isTransit : 1;
	std::uint32_t unused : 17;
	std::int32_t fillings;
	std::int32_t transitFillings;
	std::int32_t frequency;
	std::int32_t transitFrequency;

	const CObjectList<CSemanticSlotFilling>& list(std::int32_t reference) const
	{
		return CObjectList<CSemanticSlotFilling>::Resolve(this, reference);
	}
};
static_assert(sizeof(CSemanticSlot) == 20);
