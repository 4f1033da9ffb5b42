#pragma once

#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary/file/HashTables.h"
#include "dictionary/statistics/StatisticsHeader.h"
#include "foundation/FixedPoint.h"

// What is known of a link from a pronoun to a possible controller, as the stored model numbers it. The first and the
// last four are names rather than amounts: two links are compared in them by tables.
enum class TReferentialFeature {
	RuleID,
	RuleQuality,
	DistanceInWords,
	IsControllerRightToProform,
	TreeDistance,
	DistanceInSentences,
	DistanceInPotentialControllers,
	ControllerLength,
	IsControllerSubstituted,
	ProformAttachmentQuality,
	IsProformSubstituted,
	PathQuality,
	AgreementQuality,
	SamePronoun,
	SameSlot,
	CouldHaveBeenCommonChildren,
	SameParent,
	ControllerLexemeExistsInProformSentense,
	ReferentSignificance,
	ControllerAnimacy,
	ControllerSlot,
	ControllerClass,
	ProformSlot,
	ProformClass,
	Count
};

// Two rules or classes, and two surface slots.
struct CReferentialPairKey {
	std::uint32_t First;
	std::uint32_t Second;

	auto operator<=>(const CReferentialPairKey&) const = default;
};
struct CReferentialSlotPairKey {
	std::uint32_t Both; // the first in the low half

	static CReferentialSlotPairKey Of(std::uint16_t first, std::uint16_t second)
	{
		return {first | std::uint32_t{second} << 16};
	}
	auto operator<=>(const CReferentialSlotPairKey&) const = default;
};
inline std::uint32_t HashMapKey(const CReferentialPairKey& key) { return key.First + 1024 * key.Second; }
inline std::uint32_t HashMapKey(const CReferentialSlotPairKey& key)
{
	return HashMapKey(CReferentialPairKey{key.Both & 0xFFFF, key.Both >> 16});
}

template <class TKey>
struct CReferentialPairEntry {
	TKey Key;
	std::int32_t Quality;
};

// Which of two controllers a pronoun prefers.
class CReferentialControlStatistics : public CDictionaryRecord {
public:
	// An archive with the name of a model and its data. None if it doesn't lie inside the dictionary.
	std::optional<std::span<const std::byte>> FindModel(const CDictionaryMemoryManager& memory) const
	{
		const auto* const cell = ResolveReference<std::byte>(this, model & ~1); // of a long reference
		if (!memory.Contains(cell, sizeof(TObjectId)))
			return {};
		const std::span bytes(ResolveReference<std::byte>(this, model), modelSize);
		return memory.Contains(bytes.data(), bytes.size()) ? std::optional(bytes) : std::nullopt;
	}

	// How much speaks for a link with the first value against one with the second; 0 where nothing is known.
	CQuality CompareRules(TObjectId first, TObjectId second) const { return compare(rules, first, second); }
	CQuality CompareControllerClasses(std::int32_t first, std::int32_t second) const
	{
		return compare(controllerClasses, first, second);
	}
	CQuality CompareProformClasses(std::int32_t first, std::int32_t second) const
	{
		return compare(proformClasses, first, second);
	}
	CQuality CompareControllerSlots(std::uint16_t first, std::uint16_t second) const
	{
		return find(controllerSlots, CReferentialSlotPairKey::Of(first, second));
	}
	CQuality CompareProformSlots(std::uint16_t first, std::uint16_t second) const
	{
		return find(proformSlots, CReferentialSlotPairKey::Of(first, second));
	}

private:
	std::uint32_t modelSize;
	std::int32_t model;
	std::int32_t rules;
	std::int32_t controllerSlots;
	std::int32_t controllerClasses;
	std::int32_t proformSlots;
	std::int32_t proformClasses;

	template <class TKey>
	CQuality find(std::int32_t table, TKey key) const
	{
		using CTable = CCompiledHashMap<CReferentialPairEntry<TKey>>;
		const auto* const entry = TableOrEmpty(ResolveOptionalReference<CTable>(this, table)).Find(key);
		return entry != nullptr ? CQuality(entry->Quality) : CQuality();
	}
	CQuality compare(std::int32_t table, std::uint32_t first, std::uint32_t second) const
	{
		return find(table, CReferentialPairKey{first, second});
	}
};
static_assert(sizeof(CReferentialControlStatistics) == 28);
