/*
 * Rates the filling of a slot by its punctuation, its paradigm and the classes of the filler.
 * Lookups go from a punctuation record to the slot within it, or straight to the slot whatever the
 * punctuation. What isn't found adds 0. Maps and lists are resolved from the root, but class
 * tables from the very field that refers to them.
 */
#include "dictionary/statistics/SlotFillingStatistics.h"

namespace {

struct CVariant {
	std::uint16_t Number;
	std::uint16_t Unused;
	std::int32_t Quality;
	std::int32_t FirstClasses;
	std::int32_t SecondClasses;
};
static_assert(sizeof(CVariant) == 16);

// The table is taken by reference because its address is the base of the stored offset; a local
// copy would resolve to a wrong place.
CQuality classQuality(const std::int32_t& table, const CClassChain& chain)
{
	return CSortedClassTable::Resolve(&table, table).GetNearestClassValue(chain);
}

template <class TEntry, class TKey>
const TEntry* findInMap(const void* holder, std::int32_t map, const TKey& key)
{
	const auto* entries = ResolveOptionalReference<CCompiledHashMap<TEntry>>(holder, map);
	return entries != nullptr ? entries->Find(key) : nullptr;
}

} // namespace

CSlotFillingStatistics::CSlotFillingStatistics(const CSemanticDictionary& dictionary)
	: root(GetStatisticsTable<CRoot>(dictionary, TStatisticsTable::SlotFillings))
{
}

const CFillingPunctuationRecord* CSlotFillingStatistics::findPunctuation(const CFillingPunctuationKey& key) const
{
	return findInMap<CFillingPunctuationRecord>(&root, root.Punctuations, key.Pack());
}

const CPunctuatedSlot* CSlotFillingStatistics::findSlot(const CFillingPunctuationRecord& punctuation,
                                                        const CFilledSlotKey& key) const
{
	return findInMap<CPunctuatedSlot>(&root, punctuation.Slots, key.Pack());
}

const CFilledSlot* CSlotFillingStatistics::findSlot(const CFilledSlotKey& key) const
{
	return findInMap<CFilledSlot>(&root, root.Slots, key.Pack());
}

// Uses only the first classes of the slot under this punctuation, without the qualities that
// GetQuality adds.
CQuality CSlotFillingStatistics::GetClassQuality(const CFillingPunctuationKey& punctuation, const CFilledSlotKey& slot,
                                                 const CClassChain& chain) const
{
	const CFillingPunctuationRecord* record = findPunctuation(punctuation);
	const CPunctuatedSlot* entry = record != nullptr ? findSlot(*record, slot) : nullptr;
	return entry != nullptr ? classQuality(entry->FirstClasses, chain) : CQuality();
}

CQuality CSlotFillingStatistics::GetQuality(const CFillingPunctuationKey& punctuation, const CFilledSlotKey& slot,
                                            int paradigm, const CClassChain& chain) const
{
	const CFillingPunctuationRecord* record = findPunctuation(punctuation);
	if (record == nullptr)
		return CQuality();
	CQuality quality;
	const std::span<const std::int32_t> tables = ResolveList<std::int32_t>(&root, record->Classes);
	// The cast turns a negative paradigm into a huge number, so it is skipped like one beyond the
	// list.
	if (static_cast<std::size_t>(paradigm) < tables.size())
		quality = classQuality(tables[paradigm], chain);

	if (const CPunctuatedSlot* entry = findSlot(*record, slot))
		return quality + CQuality(entry->Quality) + classQuality(entry->SecondClasses, chain);
	// The slot was seen with other punctuation only.
	if (const CFilledSlot* entry = findSlot(slot))
		quality += std::min(CQuality(record->Threshold) - CQuality(entry->Quality), CQuality());
	return quality;
}

CQuality CSlotFillingStatistics::GetEntryListQuality(const CFilledSlotKey& slot,
                                                     std::span<const std::uint32_t> filledSlots,
                                                     const CClassChain& chain, bool isFirstClass) const
{
	const CFilledSlot* entry = findSlot(slot);
	if (entry == nullptr)
		return CQuality();
	CQuality sum;
	for (const CVariant& variant : ResolveList<CVariant>(&root, entry->Variants)) {
		// Slots that are already filled don't count; the sum runs over the remaining variants.
		if (HasNumber(filledSlots, variant.Number))
			continue;
		// The variant's own quality is part of the second sum only, so adding the results for both
		// classes counts it once.
		sum += isFirstClass ? classQuality(variant.FirstClasses, chain)
		                    : CQuality(variant.Quality) + classQuality(variant.SecondClasses, chain);
	}
	return sum;
}
