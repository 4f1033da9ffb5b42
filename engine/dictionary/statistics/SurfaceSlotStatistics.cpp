/*
 * Connects readers to the tables on surface slots, conjoined classes, orders of children and
 * punctuation, and looks qualities up in them. The constructors only resolve references into the
 * dictionary, which has to stay loaded as long as the readers. A missing table is kept as null or
 * replaced by an empty one, so the quality lookups here give 0 for it, just as for a key that is
 * not found.
 */
#include "dictionary/statistics/SurfaceSlotStatistics.h"

namespace {

struct CSlotRoot {
	std::int32_t Unused[4];
	std::int32_t Records;
};

struct CFormRoot {
	std::int32_t Objects;
	std::int32_t Forms;
};

} // namespace

CSlotStatistics::CSlotStatistics(const CSemanticDictionary& dictionary)
{
	const auto* root = CStatisticsHeader::FindTable<CSlotRoot>(dictionary.Header(), TStatisticsTable::TreeLinks);
	// Null stands both for a missing table and for one without records; IsEmpty does not tell them
	// apart.
	records = root != nullptr ? ResolveOptionalReference<CCompiledHashMap<CSlotRecord>>(root, root->Records) : nullptr;
}

CConjunctedClassStatistics::CConjunctedClassStatistics(const CSemanticDictionary& dictionary)
	: tables(CStatisticsHeader::FindTable<CClassPairTable>(dictionary.Header(), TStatisticsTable::ConjunctedClasses))
{
}

const CClassPairTable& CConjunctedClassStatistics::GetClasses(int kind) const
{
	Verify(kind == 1 || kind == 2, "there is no such kind of conjunction");
	// The two tables lie one behind the other: kind 1 is the first, kind 2 the next.
	return TableOrEmpty(tables != nullptr ? tables + kind - 1 : nullptr);
}

CFormStatistics::CFormStatistics(const CSemanticDictionary& dictionary)
{
	const auto& root = GetStatisticsTable<CFormRoot>(dictionary, TStatisticsTable::ObjectsAndForms);
	objects = ResolveOptionalReference<CNumberMap>(&root, root.Objects);
	forms = ResolveOptionalReference<CCompiledHashMap<COrderKeyRecord>>(&root, root.Forms);
}

CQuality CFormStatistics::GetObjectQuality(TObjectId orderTemplate) const
{
	const CNumberMapEntry* entry =
		objects != nullptr ? objects->Find(static_cast<std::uint32_t>(orderTemplate)) : nullptr;
	return CQuality(entry != nullptr ? entry->Value : 0);
}

CQuality CFormStatistics::GetFormQuality(const CPairKey& key, const CSemanticClass& semanticClass,
                                         bool isElliptic) const
{
	const COrderKeyRecord* record = forms != nullptr ? forms->Find(key) : nullptr;
	if (record == nullptr)
		return CQuality();
	const CQuality base(record->BaseQuality);
	// A lexical class is first sought among the single words, in the list picked by isElliptic,
	// and only under its own number. If it is not there, it is treated like other classes and may
	// take the value of a class above it.
	if (semanticClass.IsLexical()) {
		const auto& words = CSortedClassTable::Resolve(&record->BaseQuality, record->Words[isElliptic]);
		if (const CClassValue* word = words.FindClassEntry(semanticClass.GetNumber()))
			return base + word->GetQuality();
	}
	// This reference is counted from its own field, while those of the words start at the base
	// quality. With the holders exchanged, the lookup would land beside the table.
	return base + CSortedClassTable::Resolve(&record->Classes, record->Classes).GetNearestClassValue(&semanticClass);
}

CSlotPunctuationStatistics::CSlotPunctuationStatistics(const CSemanticDictionary& dictionary)
	: qualities(GetStatisticsTable<CNumberMap>(dictionary, TStatisticsTable::SlotPunctuation))
{
}

std::uint32_t CSlotPunctuationStatistics::PackKey(std::uint16_t surfaceSlot, std::uint16_t paradigm, bool isLeft,
                                                  std::int32_t leftPunctuator, std::int32_t rightPunctuator)
{
	// Masking would turn undefined numbers into keys that look like ordinary ones, so they are
	// refused first.
	Verify(surfaceSlot != UndefinedSurfaceSlot && paradigm != UndefinedSyntParadigm &&
	           leftPunctuator != UndefinedPunctuator && rightPunctuator != UndefinedPunctuator,
	       "a slot, its paradigm or a punctuator is undefined");
	// From the lowest bit: 12 bits of slot, 5 of paradigm, 1 for the side, then 6 for each
	// punctuator. Slot 5, paradigm 2, left, with punctuators 1 and 3, gives 0x3062005. Higher bits
	// are lost, so paradigm 33 is stored as 1.
	return (surfaceSlot & 0xFFFu) | (paradigm & 0x1Fu) << 12 | static_cast<std::uint32_t>(isLeft) << 17 |
	       (leftPunctuator & 0x3Fu) << 18 | (rightPunctuator & 0x3Fu) << 24;
}

CQuality CSlotPunctuationStatistics::GetQuality(std::uint16_t surfaceSlot, std::uint16_t paradigm, bool isLeft,
                                                std::int32_t leftPunctuator, std::int32_t rightPunctuator) const
{
	const CNumberMapEntry* entry =
		qualities.Find(PackKey(surfaceSlot, paradigm, isLeft, leftPunctuator, rightPunctuator));
	return CQuality(entry != nullptr ? entry->Value : 0);
}
