/*
 * Writes and reads the pieces that the records of a sentence archive share: compact integers, set
 * sizes, text, dictionary objects and constituents. A dictionary object goes through WriteId and
 * ReadId, where useIdTables picks the pair of dictionary methods for its type to translate between
 * number and identifier. A constituent goes as its index in the sentence, in the form of
 * SerializeCompactInt. Reading must take the same bytes that writing put there, so the two sides
 * change together.
 */
#include "results/sentence/DictionaryIdSerializer.h"

#include "dictionary/SemanticDictionary.h"
#include "results/sentence/SemanticSentenceImpl.h"

void SerializeCompactInt(CArchive& archive, std::int32_t& value)
{
	// The largest 16-bit number marks the long form, so it can't stand for itself: 32766 goes as
	// two bytes, 32767 as the mark and four more.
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

int ReadSetSize(CArchive& archive)
{
	constexpr int LargestSet = 8190;
	const auto count = archive.ReadValue<std::int32_t>();
	archive.CheckCount(count, 4);
	// SerializeIdSet reserves room for this many numbers before it reads them, so the count is
	// bounded first; 8190 also fits the 16-bit capacity of a set's block.
	archive.Check(count <= LargestSet);
	return count;
}

void SerializeSentenceText(CArchive& archive, CSentenceText& text)
{
	if (archive.IsStoring())
		archive.WriteString(text);
	else
		text = std::u16string_view(archive.ReadString());
}

void SerializeStructureNumbers(CArchive& archive, CStructureNumbers& numbers)
{
	// Both directions work on a local copy, so loaded bits reach numbers only through Unite.
	CDynamicBitSet bits = numbers.Get();
	SerializeBitSet(archive, bits);
	if (archive.IsLoading())
		numbers.Unite(bits);
}

// --- Objects of the dictionary

namespace {

// How the objects of one type get their identifiers, and are found by them.
template <class TNumber>
struct CIdTables {
	std::int32_t (CSemanticDictionary::*GetId)(TNumber) const;
	bool (CSemanticDictionary::*FindObject)(std::int32_t, TNumber&) const;

	std::int32_t IdOf(const CSemanticDictionary& dictionary, std::int32_t number) const
	{
		return (dictionary.*GetId)(static_cast<TNumber>(number));
	}
	std::int32_t ObjectOf(const CSemanticDictionary& dictionary, std::int32_t id) const
	{
		TNumber number;
		// number has no value before the call, so it is read only on success. The result is 32
		// bits wide, which keeps -1 apart from the 16-bit number 65535.
		return (dictionary.*FindObject)(id, number) ? number : -1;
	}
};

// use must be generic, as the two widths of numbers make different table types. Ellipsis templates
// have no case here and end in the error, so callers handle them apart.
template <class TUse>
std::int32_t useIdTables(TDictionaryObjectType type, TUse use)
{
	using enum TDictionaryObjectType;
	using D = CSemanticDictionary;
	using CLong = CIdTables<std::int32_t>;
	using CShort = CIdTables<std::uint16_t>;
	switch (type) {
	case Lexeme:
		return use(CLong{&D::GetLexemeTarvikId, &D::FindLexemeByTarvikId});
	case SemanticClass:
		return use(CLong{&D::GetClassTarvikId, &D::GetClassByTarvikId});
	case Punctuator:
		return use(CLong{&D::GetPunctuatorTarvikId, &D::FindPunctuatorByTarvikId});
	case BracketedConstruction:
		return use(CLong{&D::GetBracketedConstructionTarvikId, &D::FindBracketedConstructionByTarvikId});
	case ConjunctionRule:
		return use(CLong{&D::GetConjunctionRuleTarvikId, &D::FindConjunctionRuleByTarvikId});
	case CommunicativeForm:
		return use(CLong{&D::GetCommunicativeFormTarvikId, &D::FindCommunicativeFormByTarvikId});
	case AgreementRuleVariant:
		return use(CLong{&D::GetAgreementRuleVariantTarvikId, &D::FindAgreementRuleVariantByTarvikId});
	case SemantemeInfo:
		return use(CShort{&D::GetSemantemeTarvikId, &D::FindSemantemeByTarvikId});
	case GrammemeInfo:
		return use(CShort{&D::GetGrammemeTarvikId, &D::FindGrammemeByTarvikId});
	case SyntParadigm:
		return use(CShort{&D::GetSyntParadigmTarvikId, &D::FindSyntParadigmByTarvikId});
	case SurfaceSlotInfo:
		return use(CShort{&D::GetSurfaceSlotTarvikId, &D::FindSurfaceSlotByTarvikId});
	case SemanticSlotInfo:
		return use(CShort{&D::GetSemanticSlotTarvikId, &D::FindSemanticSlotByTarvikId});
	default:
		GenerateInternalError("sentences name no objects of this type");
	}
}

} // namespace

// An ellipsis template shares its identifier with its items, and an index tells them apart.
void CDictionaryIdSerializer::WriteId(CArchive& archive, TDictionaryObjectType type, std::int32_t number) const
{
	// None is a lone -1, without an index even for an ellipsis template; ReadId returns at the
	// same point and so stays in step.
	if (number == -1)
		return archive.WriteValue<std::int32_t>(-1);
	const bool hasIndex = type == TDictionaryObjectType::EllipsisTemplate;
	std::int32_t id = -1, index = 0;
	if (!hasIndex)
		id = useIdTables(type, [&](const auto& tables) { return tables.IdOf(Dictionary, number); });
	else if (!Dictionary.GetEllipsisTemplateTarvikIdAndIndex(number, id, index))
		id = -1;
	Verify(id != -1, "the object has no persistent identifier");
	archive.WriteValue(id);
	if (hasIndex)
		archive.WriteValue(index);
}

std::int32_t CDictionaryIdSerializer::ReadId(CArchive& archive, TDictionaryObjectType type) const
{
	const auto id = archive.ReadValue<std::int32_t>();
	if (id == -1)
		return -1;
	if (type != TDictionaryObjectType::EllipsisTemplate)
		return useIdTables(type, [&](const auto& tables) { return tables.ObjectOf(Dictionary, id); });
	TObjectId found = NoObjectId;
	// The index is read while the arguments are evaluated, so the archive moves past it even when
	// the dictionary lacks the template.
	Dictionary.FindEllipsisTemplateByTarvikIdAndIndex(id, archive.ReadValue<std::int32_t>(), found);
	return found;
}

// Takes four bytes where ReadId takes eight for a template, so the wrong choice for an archive's
// version puts the records that follow out of step.
std::int32_t CDictionaryIdSerializer::ReadOldEllipsisTemplate(CArchive& archive) const
{
	TObjectId found = NoObjectId;
	Dictionary.FindEllipsisTemplateByTarvikId(archive.ReadValue<std::int32_t>(), found);
	return found;
}

// --- Constituents

void CDictionaryIdSerializer::WriteConstituentRef(CArchive& archive, const CSemanticConstituentImpl* constituent) const
{
	std::int32_t index = constituent != nullptr ? Sentence.IndexOfConstituent(*constituent) : -1;
	SerializeCompactInt(archive, index);
}

CSemanticConstituentImpl* CDictionaryIdSerializer::ReadConstituentRef(CArchive& archive) const
{
	std::int32_t index = -1;
	SerializeCompactInt(archive, index);
	// -1 stands for a missing constituent. The upper bound counts the constituents present now, so
	// a reference read before they are created fails.
	archive.Check(index >= -1 && index < Sentence.GetConstituentsCount());
	return index != -1 ? Sentence.GetOwnConstituents()[index].get() : nullptr;
}

CSemanticConstituentImpl& CDictionaryIdSerializer::ReadConstituent(CArchive& archive) const
{
	CSemanticConstituentImpl* const constituent = ReadConstituentRef(archive);
	archive.Check(constituent != nullptr);
	return *constituent;
}

void CDictionaryIdSerializer::SerializeConstituentList(CArchive& archive,
                                                       CSentenceArray<CSemanticConstituentImpl*>& constituents) const
{
	if (archive.IsStoring()) {
		archive.WriteSmallValue(static_cast<std::int32_t>(constituents.size()));
		for (const CSemanticConstituentImpl* const constituent : constituents)
			WriteConstituentRef(archive, constituent);
		return;
	}
	// A reference takes at least two bytes, the figure passed here. The list isn't emptied first,
	// and a null pointer, written as -1, fails the check in ReadConstituent.
	for (int count = archive.ReadCount(2); count > 0; --count) {
		CSemanticConstituentImpl* const constituent = &ReadConstituent(archive);
		AddOnce(constituents, constituent);
	}
}
