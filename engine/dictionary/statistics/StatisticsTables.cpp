/*
 * Reads the qualities of classes from sorted tables, where a class without an entry can take that
 * of a class above it. The value of a pair builds on this: it looks up the first class in a
 * separate table for each class in the chain of the second. The qualities of a lexeme's meanings
 * are found by position instead.
 */
#include "dictionary/statistics/StatisticsTables.h"

#include "dictionary/words/Lexeme.h"

const CClassValue* CSortedClassTable::FindNearestClassEntry(const CClassChain& chain) const
{
	std::span<const CClassValue> entries = *this;
	// The chain is walked from its end, and its numbers must fall on the way, because each step
	// drops the entries above the current class for good. With entries 3, 8, 20 and the chain 3,
	// 5, 12, class 12 leaves 3 and 8, class 5 leaves 3, and class 3 matches.
	for (int i = chain.Count() - 1; i >= 0 && !entries.empty(); --i) {
		entries = entries.first(CountUpTo(entries, chain[i], &CClassValue::GetClass));
		if (!entries.empty() && entries.back().GetClass() == chain[i])
			return &entries.back();
	}
	return nullptr;
}

const CClassValue* CSortedClassTable::FindClassEntry(std::int32_t classNumber) const
{
	const CClassValue* entry = std::ranges::lower_bound(*this, classNumber, {}, &CClassValue::GetClass);
	return entry != end() && entry->GetClass() == classNumber ? entry : nullptr;
}

CQuality CClassPairTable::GetClassPairValue(const CClassChain& first, const CClassChain& second) const
{
	const CNumberMap* const map = ResolveOptionalReference<CNumberMap>(this, pairs);
	if (map == nullptr || first.Count() == 0)
		return CQuality();
	CQuality sum;
	for (int i = second.Count() - 1; i >= 0; --i) {
		// The map's values are counted from this pair table, not from the map.
		if (const CNumberMapEntry* entry = map->Find(second[i]))
			sum += CSortedClassTable::Resolve(this, entry->Value).GetNearestClassValue(first);
	}
	return sum;
}

CQuality GetLexicalVariantQuality(const CLexeme& lexeme, std::int32_t classNumber)
{
	const auto& rows = GetStatisticsTable<CReferenceArray>(CSemanticDictionary::Of(&lexeme),
	                                                       TStatisticsTable::LexicalVariantQualities);
	const auto* qualities = rows.Find<CCountedArray<std::int32_t>>(lexeme.GetNumber(), &rows);
	const std::span<const std::int32_t> meanings = lexeme.GetLexicalVariants();
	// A row runs parallel to the lexeme's meanings, so the place of the class among them is the
	// index. A row too short for that place gives 0.
	const auto place = std::ranges::find(meanings, classNumber) - meanings.begin();
	return qualities != nullptr && place < qualities->Count() ? CQuality((*qualities)[static_cast<int>(place)])
	                                                          : CQuality();
}
