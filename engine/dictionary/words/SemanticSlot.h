#pragma once

#include "dictionary/file/MainHeader.h"
#include "dictionary/file/ObjectList.h"

class CGrammarValueExpression;
class CSemanticClass;
class CSemanticSlotClassInfo;
class CSemanticValue;

// Which meanings may fill a semantic slot.
class CSemanticSlotFilling : public CDictionaryRecord {
public:
	// Both ascending.
	std::span<const std::int32_t> GetClasses() const { return ResolveList<std::int32_t>(this, classes); }
	std::span<const TSemanteme> GetSemantemes() const { return ResolveList<TSemanteme>(this, semantemes); }

	// Whether a class may fill the place: it is below a listed one, and it means what the semantemes say or can do so.
	// A pronoun or an unknown word may mean everything in its scope, a semantic class everything below it.
	bool AcceptsClass(const CSemanticClass& filler) const;
	// The same for a filler of which more is known than its class.
	bool AcceptsClassWithSemantics(const CSemanticClass& filler, const CSemanticValue& meaning) const;
	// Whether the semantemes leave the filler possible.
	bool AllowsSemantemesOf(const CSemanticClass& filler) const;
	// Whether the filler is the core of a phrase whose other slots take what this filling asks for.
	bool MatchesCoreSlot(const CSemanticClass& filler) const;
	// Whether something may fill both places.
	bool Overlaps(const CSemanticSlotFilling& other) const;

private:
	std::uint16_t classes;
	std::uint16_t semantemes;

	bool acceptsScopeOf(const CSemanticClass& pronoun) const;
};
static_assert(sizeof(CSemanticSlotFilling) == 4);

// What a filler must satisfy to express a semantic slot in some way: by its meaning and by its grammar. Either may be
// missing.
class CRealizationRestriction : public CDictionaryRecord {
public:
	const CSemanticSlotFilling* GetSemanticRestriction() const
	{
		return ResolveObjectId<CSemanticSlotFilling>(this, semanticRestriction);
	}
	const CGrammarValueExpression* GetRestrictingExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, restrictingExpression);
	}

private:
	TObjectId semanticRestriction;
	TObjectId restrictingExpression;
};
static_assert(sizeof(CRealizationRestriction) == 8);

// A surface slot that expresses a semantic slot in every form, without a diathesis.
class CDefaultRealization : public CDictionaryRecord {
public:
	std::uint16_t GetSurfaceSlot() const { return surfaceSlot; }
	// One of them must hold; none: any filler will do.
	std::span<const CRealizationRestriction> GetRestrictions() const
	{
		return ResolveList<CRealizationRestriction>(this, restrictions);
	}

private:
	std::uint16_t surfaceSlot;
	std::uint16_t unused;
	std::int32_t restrictions;
};
static_assert(sizeof(CDefaultRealization) == 8);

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

	// What fills the slot isn't linked to its parent when a text is laid beside another one.
	bool IsIgnoredInAlignment() const { return isIgnoredInAlignment; }

	// What never fills the slot, ascending.
	std::span<const std::int32_t> GetExcludedClasses() const
	{
		return ResolveList<std::int32_t>(this, excludedClasses);
	}
	std::span<const TSemanteme> GetExcludedSemantemes() const
	{
		return ElementsOf(ResolveObjectId<CCountedArray<TSemanteme>>(this, excludedSemantemes));
	}
	bool Excludes(const CSemanticClass& filler) const;
	// The surface slots that express the slot without a diathesis.
	const CDictionaryBitSet& GetSurfaceSlots() const { return CDictionaryBitSet::Resolve(this, surfaceSlots); }
	// One for each of these, ascending.
	std::span<const CDefaultRealization> GetDefaultRealizations() const
	{
		return ResolveList<CDefaultRealization>(this, defaultRealizations);
	}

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
	std::int32_t defaultRealizations;
	std::int32_t unused20;
	TObjectId excludedSemantemes;
	std::uint32_t unused28 : 31;
	std::uint32_t isIgnoredInAlignment : 1;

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

	enum class TStatus { Allowed, Neutral, Preferred, Required };
	TStatus GetStatus() const { return static_cast<TStatus>(status); }
	bool IsRequired() const { return GetStatus() == TStatus::Required; }
	// A filler's own children are taken as children of the class.
	bool IsTransit() const { return isTransit; }

	// What the slot admits, and what it lists by itself because that fits best.
	const CObjectList<CSemanticSlotFilling>& GetFillings() const { return list(fillings); }
	const CObjectList<CSemanticSlotFilling>& GetListedFillings() const { return list(listedFillings); }
	// How many lexical classes these are. The first is the greater one wherever more may be admitted than is listed.
	std::int32_t GetAdmittedClassCount() const { return admittedClassCount; }
	std::int32_t GetListedClassCount() const { return listedClassCount; }

	// Two slots of a class: whether both may be filled, and whether one word may be the filler of both.
	bool CanCoexistWith(const CSemanticSlot& other) const;
	bool IsCompatibleWith(const CSemanticSlot& other) const;

	// Whether a class may fill the slot. A pronoun may, unless it is excluded.
	bool AcceptsFiller(const CSemanticClass& filler) const;
	bool AcceptsAnyFiller(std::span<const CSemanticClass* const> fillers) const;
	// These ask the listed fillings first, and say whether one of them took the filler.
	bool AcceptsFillerWithFlag(const CSemanticClass& filler, bool& isListed) const;
	bool AcceptsFillerWithSemantics(const CSemanticClass& filler, const CSemanticValue& meaning, bool& isListed) const;
	// Whether the class can't fill the slot whatever its place in the hierarchy.
	bool IsExcludedFiller(const CSemanticClass& filler) const;
	// For a filler that isn't accepted itself: whether it brings one along as the core of a phrase.
	bool CheckRestriction(const CSemanticClass& filler) const;

private:
	std::uint32_t number : 12;
	std::uint32_t status : 2;
	std::uint32_t isTransit : 1;
	std::uint32_t unused : 17;
	std::int32_t fillings;
	std::int32_t listedFillings;
	std::int32_t admittedClassCount;
	std::int32_t listedClassCount;

	const CObjectList<CSemanticSlotFilling>& list(std::int32_t reference) const
	{
		return CObjectList<CSemanticSlotFilling>::Resolve(this, reference);
	}
	template <class TAccepts>
	bool accepts(const CSemanticClass& filler, bool& isListed, TAccepts acceptsFiller) const;
};
static_assert(sizeof(CSemanticSlot) == 20);
