#pragma once

#include "base/SerializeArray.h"
#include "dictionary/file/ObjectTypes.h"
#include "results/sentence/Zippers.h"

class CSemanticConstituentImpl;
class CSemanticSentenceImpl;

// Of a set of dictionary objects.
int ReadSetSize(CArchive& archive);

// What all records in the archive of one sentence share. Only the current version is ever written.
class CDictionaryIdSerializer {
public:
	static constexpr int CurrentVersion = 87;
	static constexpr int OldestVersion = 42;

	const int Version; // of the archive
	const CSemanticDictionary& Dictionary;
	CSemanticSentenceImpl& Sentence; // has all its constituents before a record that names one is read
	CGrammemesZipper GrammemesZipper = {};
	CSyntFormsZipper SyntFormsZipper = {};

	// ---- Objects of the dictionary. Their numbers change with each build of it, so they go by their persistent
	// identifiers. One that the dictionary lacks is read as none.

	template <class TNumber>
	void SerializeId(CArchive& archive, TDictionaryObjectType type, TNumber& number) const
	{
		if (archive.IsStoring())
			WriteId(archive, type, number == static_cast<TNumber>(-1) ? -1 : number);
		else
			number = static_cast<TNumber>(ReadId(archive, type));
	}
	void WriteId(CArchive& archive, TDictionaryObjectType type, std::int32_t number) const;
	std::int32_t ReadId(CArchive& archive, TDictionaryObjectType type) const;
	// Before they had indexes.
	std::int32_t ReadOldEllipsisTemplate(CArchive& archive) const;

	// Loading drops those that are none.
	template <class TNumber>
	void SerializeIdSet(CArchive& archive, TDictionaryObjectType type, CCompactSet<TNumber>& set) const
	{
		if (archive.IsStoring()) {
			archive.WriteValue<std::int32_t>(set.Count());
			for (TNumber number : set.Elements())
				SerializeId(archive, type, number);
			return;
		}
		const int count = ReadSetSize(archive);
		set.ReserveAtLeast(count);
		for (int i = 0; i < count; ++i) {
			if (const std::int32_t number = ReadId(archive, type); number != -1)
				set.Add(static_cast<TNumber>(number));
		}
	}
	// In their order, behind a small count.
	template <class TNumbers>
	void SerializeIdList(CArchive& archive, TDictionaryObjectType type, TNumbers& numbers) const
	{
		SerializeSmallArray(archive, numbers, 4, [&](auto& number) { SerializeId(archive, type, number); });
	}

	// ---- Constituents, by their indexes in the sentence

	// It may be missing.
	void WriteConstituentRef(CArchive& archive, const CSemanticConstituentImpl* constituent) const;
	CSemanticConstituentImpl* ReadConstituentRef(CArchive& archive) const;
	// This one must be there.
	CSemanticConstituentImpl& ReadConstituent(CArchive& archive) const;
	// Loading drops repetitions.
	void SerializeConstituentList(CArchive& archive, CSentenceArray<CSemanticConstituentImpl*>& constituents) const;
};

// Two bytes for most numbers, six for the others.
void SerializeCompactInt(CArchive& archive, std::int32_t& value);
void SerializeSentenceText(CArchive& archive, CSentenceText& text);
void SerializeStructureNumbers(CArchive& archive, CStructureNumbers& numbers);

// As a small value; it counts from 0.
template <class TEnum>
void SerializeEnumerator(CArchive& archive, TEnum& value, TEnum last)
{
	auto number = static_cast<std::int32_t>(value);
	archive.SerializeSmallValue(number);
	archive.Check(number >= 0 && number <= static_cast<std::int32_t>(last));
	value = static_cast<TEnum>(number);
}

inline void SerializeInts(CArchive& archive, std::initializer_list<std::int32_t*> values)
{
	for (std::int32_t* const value : values)
		archive.SerializeInt32(*value);
}

inline void SerializeSmallValues(CArchive& archive, std::initializer_list<std::int32_t*> values)
{
	for (std::int32_t* const value : values)
		archive.SerializeSmallValue(*value);
}
