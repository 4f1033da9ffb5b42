#include "dictionary/StatisticsTables.h"

// So many entries are left behind the end of a range whose last class is at most the given one.
static int boundOfClass(const CSortedClassTable& table, int count, std::int32_t classNumber)
{
	// Long ranges are halved. In short ones the next entry is mostly near the end.
	constexpr int longRange = 20;
	if (count >= longRange) {
		const CClassValue* const begin = table.begin();
		return static_cast<int>(
			std::ranges::upper_bound(begin, begin + count, classNumber, {}, &CClassValue::GetClass) - begin);
	}
	while (count > 0 && table[count - 1].GetClass() > classNumber)
		--count;
	return count;
}

const CClassValue* CSortedClassTable::FindNearestClassEntry(const CClassChain& chain) const
{
	int bound = Count();
	for (int i = chain.Count() - 1; i >= 0 && bound > 0; --i) {
		const std::int32_t classNumber = chain[i];
		bound = boundOfClass(*this, bound, classNumber);
		if (bound > 0 && (*this)[bound - 1].GetClass() == classNumber)
			return &(*this)[bound - 1];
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
		if (const CNumberMapEntry* entry = map->Find(second[i]))
			sum += CSortedClassTable::Resolve(this, entry->Value).GetNearestClassValue(first);
	}
	return sum;
}
