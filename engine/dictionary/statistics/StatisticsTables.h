#pragma once

#include "dictionary/file/HashTables.h"
#include "dictionary/statistics/StatisticsHeader.h"
#include "dictionary/words/SemanticClass.h"
#include "foundation/FixedPoint.h"

// What the statistics of a dictionary are made of. A class that a table does not list takes what the table says of the
// nearest class above it.

// One of the tables of a dictionary; an empty one when the dictionary lacks it.
template <class T>
const T& GetStatisticsTable(const CSemanticDictionary& dictionary, TStatisticsTable table)
{
	return TableOrEmpty(CStatisticsHeader::FindTable<T>(dictionary.Header(), table));
}

// How many entries at the beginning of an ascending list have at most the given number.
template <class TEntry, class TGetNumber>
std::size_t CountUpTo(std::span<const TEntry> entries, std::int32_t number, TGetNumber getNumber)
{
	// Long lists are halved. In short ones the place is mostly near the end.
	constexpr std::size_t LongList = 20;
	if (entries.size() >= LongList)
		return std::ranges::upper_bound(entries, number, {}, getNumber) - entries.begin();
	std::size_t count = entries.size();
	while (count > 0 && std::invoke(getNumber, entries[count - 1]) > number)
		--count;
	return count;
}

// References by number. What they are counted from is for the owner to say.
class CReferenceArray : public CCountedArray<std::int32_t> {
public:
	template <class T>
	const T* Find(int number, const void* holder) const
	{
		return number < Count() ? ResolveOptionalReference<T>(holder, (*this)[number]) : nullptr;
	}
};

// A class and what it is worth.
class CClassValue {
public:
	std::int32_t GetClass() const { return static_cast<std::int32_t>(classNumber); }
	CQuality GetQuality() const { return CQuality(quality); }

private:
	std::int32_t quality : 12;
	std::uint32_t classNumber : 20;
};
static_assert(sizeof(CClassValue) == 4);

// Small qualities of classes, ascending by class.
class CSortedClassTable : public CCountedArray<CClassValue> {
public:
	// The table that a reference leads to; the reference 0 is an empty table.
	static const CSortedClassTable& Resolve(const void* holder, std::int32_t reference)
	{
		return TableOrEmpty(ResolveOptionalReference<CSortedClassTable>(holder, reference));
	}

	// The entry of the class itself, else that of the nearest class above it. None if all of them are missing.
	const CClassValue* FindNearestClassEntry(const CClassChain& chain) const;
	CQuality GetNearestClassValue(const CClassChain& chain) const
	{
		const CClassValue* entry = FindNearestClassEntry(chain);
		return entry != nullptr ? entry->GetQuality() : CQuality();
	}

	// The entry of this very class.
	const CClassValue* FindClassEntry(std::int32_t classNumber) const;
};

// How well two classes go together.
class CClassPairTable : public CDictionaryRecord {
public:
	// What each class is worth in its place, whatever the other one is.
	CQuality GetFirstClassValue(const CClassChain& chain) const
	{
		return CSortedClassTable::Resolve(this, firstClasses).GetNearestClassValue(chain);
	}
	CQuality GetSecondClassValue(const CClassChain& chain) const
	{
		return CSortedClassTable::Resolve(this, secondClasses).GetNearestClassValue(chain);
	}
	// What they are worth together: the second class and every class above it add what they know of the first.
	CQuality GetClassPairValue(const CClassChain& first, const CClassChain& second) const;
	CQuality GetClassPairValueWithSingles(const CClassChain& first, const CClassChain& second) const
	{
		return GetClassPairValue(first, second) + GetFirstClassValue(first) + GetSecondClassValue(second);
	}

private:
	std::int32_t firstClasses;
	std::int32_t secondClasses;
	std::int32_t pairs; // a CNumberMap: second class → reference to the table of first classes
};
static_assert(sizeof(CClassPairTable) == 12);

// How common classes are at all. The table lies at the beginning of larger ones.
class CClassMedians : public CDictionaryRecord {
public:
	bool IsEmpty() const { return ResolveList<CRow>(this, classes).empty(); }
	CQuality GetMedianQuality(std::int32_t classNumber) const
	{
		const std::span<const CRow> rows = ResolveList<CRow>(this, classes);
		return static_cast<std::size_t>(classNumber) < rows.size() ? CQuality(rows[classNumber].Median) : CQuality();
	}

private:
	struct CRow {
		std::int32_t Median;
		std::int32_t Topics;
	};
	std::int32_t classes;
};
static_assert(sizeof(CClassMedians) == 4);

// What the statistics say about one meaning of a lexeme; 0 where nothing was counted.
CQuality GetLexicalVariantQuality(const CLexeme& lexeme, std::int32_t classNumber);
