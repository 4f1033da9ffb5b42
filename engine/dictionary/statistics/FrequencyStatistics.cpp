/*
 * Answers how frequent lexemes, classes, collocations, slots and their combinations are, from
 * tables that the constructor finds once. Most queries descend through nested tables, one key per
 * level, and return a zero quality as soon as a level is missing. Stored references are offsets
 * from a base that differs between tables, so each lookup has to pass the base that belongs to its
 * table. Queries change nothing, so they can be made in any order.
 */
#include "dictionary/statistics/FrequencyStatistics.h"

#include "dictionary/file/MapEntries.h"

namespace {

// Entries of one level of a table, ascending by a short number.
struct CQualityEntry {
	std::uint16_t Key;
	std::uint16_t Unused;
	std::int32_t Quality;
};
struct CReferenceEntry {
	std::uint16_t Key;
	std::uint16_t Unused;
	std::int32_t Reference;
};
struct CRefinedEntry {
	std::uint16_t Key;
	std::uint16_t Unused;
	std::int32_t Quality;
	std::int32_t Languages; // counted from the list of entries
};
// The entries are read in place from the dictionary's data, so their sizes and the unused fields
// that pad them must stay as they are.
static_assert(sizeof(CQualityEntry) == 8 && sizeof(CReferenceEntry) == 8 && sizeof(CRefinedEntry) == 12);

// Needs entries in ascending order of keys. A null list gives null, so the result of a failed
// lookup one level up can be passed straight in.
template <class TEntry>
const TEntry* findEntry(const CCountedArray<TEntry>* entries, std::uint16_t key)
{
	if (entries == nullptr)
		return nullptr;
	const TEntry* entry = std::ranges::lower_bound(*entries, key, {}, &TEntry::Key);
	return entry != entries->end() && entry->Key == key ? entry : nullptr;
}

// The lexemes of a class are known by their place in its list.
class CLexemeFrequencies : public CDictionaryRecord {
public:
	const CReferenceArray& Classes() const
	{
		return TableOrEmpty(ResolveOptionalReference<CReferenceArray>(this, classes));
	}
	std::span<const std::int32_t> OmittedLexemes() const { return ResolveList<std::int32_t>(this, omittedLexemes); }

private:
	std::int32_t classes;
	std::int32_t omittedLexemes;
};

} // namespace

// What was counted for translations from one language.
class CFrequencyStatistics::CLanguageRecord : public CDictionaryRecord {
public:
	std::uint16_t GetLanguage() const { return language; }

	CQuality GetRecordForeignClassQuality(const CSemanticClass& original, std::int32_t translation) const
	{
		// Found first because both fallbacks below use it: alone for an original class without an
		// entry, and shifted for a pair that was not counted.
		const CQuality median =
			TableOrEmpty(ResolveOptionalReference<CClassMedians>(this, medians)).GetMedianQuality(translation);
		// The map is keyed by this id and not by the class number, which belongs to the original's
		// own dictionary.
		const std::int32_t id = CSemanticDictionary::Of(&original).GetClassTarvikId(original.GetNumber());
		const auto& map = TableOrEmpty(ResolveOptionalReference<CCompiledHashMap<CForeignClassEntry>>(this, originals));
		const CForeignClassEntry* entry = map.Find(static_cast<std::uint32_t>(id));
		if (entry == nullptr)
			return median;
		const CClassValue* pair = CSortedClassTable::Resolve(this, entry->Translations).FindClassEntry(translation);
		// A counted pair replaces the median: a base of -50 and 200 for the pair give 150. For
		// another translation of the same original, a shift of -300 and a median of 100 give -200.
		return pair != nullptr ? CQuality(entry->PairBase) + pair->GetQuality() : CQuality(entry->OtherShift) + median;
	}

private:
	std::uint16_t language;
	std::uint16_t unused;
	std::int32_t originals;
	std::int32_t medians;
};

// What was counted for one semantic slot: a quality of its own, one table for each side and a
// table of pairs. All references start from this record.
class CFrequencyStatistics::CSlotRecord : public CDictionaryRecord {
public:
	CQuality GetBaseQuality() const { return CQuality(baseQuality); }
	CQuality GetFirstQuality(const CClassChain& chain) const { return value(firstClasses, chain); }
	CQuality GetSecondQuality(const CClassChain& chain) const { return value(secondClasses, chain); }
	// Adds up one value for every class of the first chain that has a table of second classes. If
	// two classes of three have one, two values are summed, and without any the result is zero.
	CQuality GetPairQuality(const CClassChain& first, const CClassChain& second) const
	{
		const auto* table = ResolveOptionalReference<CKeyedHashTable>(this, pairs);
		if (table == nullptr)
			return CQuality();
		CQuality sum;
		for (int i = first.Count() - 1; i >= 0; --i) {
			// The found value is itself a reference to a table, which is then searched with the
			// whole second chain.
			if (const CKeyedHashTable::CEntry* entry = table->Find(first[i]))
				sum += value(entry->Value, second);
		}
		return sum;
	}

private:
	std::int32_t unused[3];
	std::int32_t baseQuality;
	std::int32_t pairs; // first class → reference to the table of second classes
	std::int32_t firstClasses;
	std::int32_t secondClasses;

	CQuality value(std::int32_t table, const CClassChain& chain) const
	{
		return CSortedClassTable::Resolve(this, table).GetNearestClassValue(chain);
	}
};

// The header may be null, while the tables are held as references and can be queried without a
// check.
CFrequencyStatistics::CFrequencyStatistics(const CSemanticDictionary& dictionary)
	: header(CStatisticsHeader::Find(dictionary.Header())),
	  medians(GetStatisticsTable<CClassMedians>(dictionary, TStatisticsTable::Topics)),
	  lexemesOfClasses(
		  GetStatisticsTable<CLexemeFrequencies>(dictionary, TStatisticsTable::LexemeFrequencies).Classes()),
	  omittedLexemes(
		  GetStatisticsTable<CLexemeFrequencies>(dictionary, TStatisticsTable::LexemeFrequencies).OmittedLexemes()),
	  collocations(GetStatisticsTable<CNumberMap>(dictionary, TStatisticsTable::CollocationFrequencies)),
	  languages(GetStatisticsTable<CReferenceArray>(dictionary, TStatisticsTable::ClassesOfOtherLanguages)),
	  semanticSlots(GetStatisticsTable<CReferenceArray>(dictionary, TStatisticsTable::ClassPairsBySemanticSlot)),
	  sizes(GetStatisticsTable<CReferenceArray>(dictionary, TStatisticsTable::Graded)),
	  surfaceSlots(GetStatisticsTable<CReferenceArray>(dictionary, TStatisticsTable::GradedBySurfaceSlot)),
	  links(GetStatisticsTable<CReferenceArray>(dictionary, TStatisticsTable::PairsOfShortKeys))
{
}

CQuality CFrequencyStatistics::GetQuality(const CLexeme& lexeme, const CSemanticClass& meaning) const
{
	// The qualities run parallel to the class's list of lexemes, so the position found there is
	// the index here.
	const auto* qualities = lexemesOfClasses.Find<CCountedArray<std::int32_t>>(meaning.GetNumber(), &lexemesOfClasses);
	if (qualities == nullptr)
		return CQuality();
	const std::span<const std::int32_t> lexemes = meaning.GetLexemes();
	const auto place = std::ranges::find(lexemes, lexeme.GetNumber());
	// Not being in the class is a failure, unlike a class without counts, which gave zero above.
	return place != lexemes.end() ? CQuality((*qualities)[static_cast<int>(place - lexemes.begin())]) : FailureQuality;
}

CQuality CFrequencyStatistics::GetEllipsisQuality(std::int32_t lexemeNumber) const
{
	// The cast makes a negative number huge, so it gets zero just like one past the end.
	return static_cast<std::size_t>(lexemeNumber) < omittedLexemes.size() ? CQuality(omittedLexemes[lexemeNumber])
	                                                                      : CQuality();
}

double CFrequencyStatistics::GetCollocationFrequency(const CCollocation& collocation) const
{
	// Collocations are numbered with respect to the header, so without it there is no key to
	// search with.
	if (header == nullptr)
		return 0;
	const CNumberMapEntry* entry = collocations.Find(static_cast<std::uint32_t>(GetObjectId(header, &collocation)));
	// The count is stored in the form of a quality and has to be converted to a plain number.
	return entry != nullptr ? CQuality(entry->Value).ToReal() : 0;
}

// Goes through the records one by one, since the position of a record says nothing about its
// language. Empty places are skipped.
const CFrequencyStatistics::CLanguageRecord* CFrequencyStatistics::findLanguage(std::uint16_t language) const
{
	for (int i = 0; i < languages.Count(); ++i) {
		const auto* record = languages.Find<CLanguageRecord>(i, header);
		if (record != nullptr && record->GetLanguage() == language)
			return record;
	}
	return nullptr;
}

CQuality CFrequencyStatistics::GetForeignClassQuality(const CSemanticClass& translation, const CSemanticClass* original,
                                                      std::uint16_t language) const
{
	// Without an original there is no pair to ask about, so the languages are not even searched.
	const CLanguageRecord* record = original != nullptr ? findLanguage(language) : nullptr;
	return record != nullptr ? record->GetRecordForeignClassQuality(*original, translation.GetNumber())
	                         : medians.GetMedianQuality(translation.GetNumber());
}

CQuality CFrequencyStatistics::GetSlotPairQuality(std::uint16_t semanticSlot, const CClassChain& first,
                                                  const CClassChain& second) const
{
	const auto* slot = semanticSlots.Find<CSlotRecord>(semanticSlot, header);
	if (slot == nullptr)
		return CQuality();
	// Four parts add up: the pair, the slot itself and each class alone. With -20 for the pair, 5
	// for the slot, 10 and 15 for the classes the sum is 10.
	return slot->GetPairQuality(first, second) + slot->GetBaseQuality() + slot->GetFirstQuality(first) +
	       slot->GetSecondQuality(second);
}

CQuality CFrequencyStatistics::GetSlotPairQualityOneSided(std::uint16_t semanticSlot, const CClassChain& first,
                                                          const CClassChain& second, TSide wanted) const
{
	const auto* slot = semanticSlots.Find<CSlotRecord>(semanticSlot, header);
	if (slot == nullptr)
		return CQuality();
	// Only the wanted class adds its own quality. The parts left out would be the same for every
	// candidate, as the slot and the given class are fixed.
	return slot->GetPairQuality(first, second) +
	       (wanted == TSide::Second ? slot->GetSecondQuality(second) : slot->GetFirstQuality(first));
}

CQuality CFrequencyStatistics::GetGradedQuality(std::uint16_t surfaceSlot, int semanticSlot, std::uint16_t paradigm,
                                                int size) const
{
	// Undefined arguments are a caller's error and fail here, while a valid slot or paradigm that
	// was not counted gives zero.
	Verify(surfaceSlot != UndefinedSurfaceSlot && paradigm != UndefinedSyntParadigm && size >= 0,
	       "a quality is asked for without a slot, a paradigm or a size");
	// Keys go from surface slot to paradigm to semantic slot, and the references of all levels are
	// counted from the outermost table.
	const auto* paradigms = sizes.Find<CReferenceArray>(surfaceSlot, &sizes);
	const auto* slots =
		paradigms != nullptr ? paradigms->Find<CCountedArray<CReferenceEntry>>(paradigm, &sizes) : nullptr;
	if (slots == nullptr)
		return CQuality();

	const auto qualityOfSize = [&](const CReferenceEntry& entry) {
		const std::span<const std::int32_t> qualities = ResolveList<std::int32_t>(&sizes, entry.Reference);
		// Sizes past the end share the last value: with four values, size 9 reads index 3. An
		// empty list has to be caught first, or its size minus 1 would wrap around.
		return qualities.empty() ? CQuality() : CQuality(qualities[std::min<std::size_t>(size, qualities.size() - 1)]);
	};
	if (semanticSlot != AnySemanticSlot) {
		const auto entry = std::ranges::find(*slots, semanticSlot, &CReferenceEntry::Key);
		return entry != slots->end() ? qualityOfSize(*entry) : CQuality();
	}
	// This is also the lowest possible result: slots with -3 and -2 units give -1 unit, and so
	// does an empty list.
	CQuality best = -QualityUnit;
	for (const CReferenceEntry& entry : *slots)
		best = std::max(best, qualityOfSize(entry));
	return best;
}

CQuality CFrequencyStatistics::GetLanguageRefinedQuality(std::uint16_t semanticSlot, std::uint16_t paradigm,
                                                         std::uint16_t surfaceSlot,
                                                         const CSemanticDictionary* originalDictionary,
                                                         std::uint16_t originalSurfaceSlot) const
{
	const auto* paradigms = surfaceSlots.Find<CReferenceArray>(semanticSlot, &surfaceSlots);
	// Here references are counted from the table of their own level, unlike in GetGradedQuality,
	// so the bases can't be exchanged.
	const auto* slots =
		paradigms != nullptr ? paradigms->Find<CCountedArray<CRefinedEntry>>(paradigm, paradigms) : nullptr;
	const CRefinedEntry* slot = findEntry(slots, surfaceSlot);
	if (slot == nullptr)
		return CQuality();
	// Without an original slot, or without refinements for this entry, the quality for all
	// languages holds.
	if (originalDictionary == nullptr || originalSurfaceSlot == UndefinedSurfaceSlot || slot->Languages == 0)
		return CQuality(slot->Quality);

	// Two more levels follow: the language of the original, then its surface slot. If either is
	// not found, the general quality is used again.
	const auto& refinements = *ResolveReference<CCountedArray<CReferenceEntry>>(slots, slot->Languages);
	const auto language = std::ranges::find(refinements, originalDictionary->GetLanguage(), &CReferenceEntry::Key);
	if (language == refinements.end())
		return CQuality(slot->Quality);
	Verify(language->Reference != 0, "a language is listed without its statistics");
	const auto* originals = ResolveReference<CKeyedHashTable>(&refinements, language->Reference);
	// The key is the slot's id from the original dictionary, not its number there.
	const CKeyedHashTable::CEntry* refined =
		originals->Find(originalDictionary->GetSurfaceSlotTarvikId(originalSurfaceSlot));
	return CQuality(refined != nullptr ? refined->Value : slot->Quality);
}

CQuality CFrequencyStatistics::GetTwoKeyQuality(std::uint16_t semanticSlot, std::uint16_t surfaceSlot,
                                                std::uint16_t paradigm) const
{
	// The paradigm is the second key and the surface slot the last, which differs from the order
	// of the parameters. Both inner levels are searched by halves.
	const CReferenceEntry* slots =
		findEntry(links.Find<CCountedArray<CReferenceEntry>>(semanticSlot, &links), paradigm);
	if (slots == nullptr)
		return CQuality();
	// The reference is counted from the outermost table and may be empty; findEntry then returns
	// null and the quality is zero.
	const auto* qualities = ResolveOptionalReference<CCountedArray<CQualityEntry>>(&links, slots->Reference);
	const CQualityEntry* entry = findEntry(qualities, surfaceSlot);
	return entry != nullptr ? CQuality(entry->Quality) : CQuality();
}
