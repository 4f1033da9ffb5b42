#include "results/sentence/DictionaryIdSerializer.h"

#include "results/sentence/SemanticSentenceImpl.h"

void SerializeCompactInt(CArchive& archive, std::int32_t& value)
{
	constexpr std::int16_t LongForm = INT16_MAX;
	if (archive.IsLoading()) {
		value = archive.ReadValue<std::int16_t>();
		if (value == LongForm)
			value = archive.ReadValue<std::int32_t>();
	} else if (value >= INT16_MIN && value < LongForm) {
		archive.WriteValue(static_cast<std::int16_t>(value));
	} else {
		archive.WriteValue(LongForm);
		archive.WriteValue(value);
	}
}

void CDictionaryIdSerializer::WriteConstituentRef(CArchive& archive, const CSemanticConstituentImpl* constituent) const
{
	std::int32_t index = constituent != nullptr ? Sentence.IndexOfConstituent(*constituent) : -1;
	SerializeCompactInt(archive, index);
}

CSemanticConstituentImpl* CDictionaryIdSerializer::ReadConstituentRef(CArchive& archive) const
{
	std::int32_t index = -1;
	SerializeCompactInt(archive, index);
	archive.Check(index >= -1 && index < Sentence.GetConstituentsCount());
	return index != -1 ? Sentence.GetOwnConstituents()[index].get() : nullptr;
}
