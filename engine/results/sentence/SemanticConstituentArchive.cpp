/*
 * Stores and loads a constituent together with the links to its children. Most steps run the same
 * code in both directions, so their order is the format and must not change. Cores and child
 * constituents are written as references into the sentence, which must be able to answer them when
 * loading. The version in the context decides how older archives are read.
 */
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticSentenceImpl.h"

namespace {

constexpr int SmallestChildLinkRecord = 15; // bytes

// Goes through a plain integer of fixed-point units, so no rounding occurs. When storing, the same
// value is put back.
void serializeQualityUnits(CArchive& archive, CQuality& quality)
{
	std::int32_t units = quality.Units();
	archive.SerializeInt32(units);
	quality = CQuality(units);
}

// -1 stands for no core. With three cores, the indices from -1 to 2 are accepted. The cores of the
// sentence must be there before its constituents are loaded.
void serializeCoreRef(CArchive& archive, const CSemanticSentenceImpl& sentence, CSemanticCoreImpl*& core)
{
	std::int32_t index = core != nullptr ? sentence.IndexOfCore(*core) : -1;
	SerializeCompactInt(archive, index);
	archive.Check(index >= -1 && index < sentence.GetCoresCount());
	core = index != -1 ? sentence.GetOwnCores()[index].get() : nullptr;
}

// The parent is not written, since the link already has it when it is made. Of the child only the
// address is taken, so its contents need not be loaded yet.
void serializeTreeLink(CArchive& archive, const CDictionaryIdSerializer& context, CSemanticTreeLink& link)
{
	context.SerializeId(archive, TDictionaryObjectType::SurfaceSlotInfo, link.SurfaceSlot);
	context.SerializeId(archive, TDictionaryObjectType::SemanticSlotInfo, link.SemanticSlot);
	if (archive.IsStoring())
		context.WriteConstituentRef(archive, link.Child);
	else
		link.Child = &context.ReadConstituent(archive);
	archive.SerializeBool(link.IsApproved);
	context.SerializeIdSet(archive, TDictionaryObjectType::AgreementRuleVariant, link.AgreementRuleVariants);
	// Links from older archives keep the default difference.
	if (context.Version >= 75)
		serializeQualityUnits(archive, link.BsqDiff);
}

void serializeTemplatesOfConstituent(CArchive& archive, const CDictionaryIdSerializer& context,
                                     CCompactIdSet& templates)
{
	if (context.Version >= 57)
		return context.SerializeIdSet(archive, TDictionaryObjectType::EllipsisTemplate, templates);
	// This older form is only ever read. Templates that cannot be found come as -1 and are dropped
	// after the loop.
	for (int count = ReadSetSize(archive); count > 0; --count)
		templates.Add(context.ReadOldEllipsisTemplate(archive));
	templates.Remove(-1);
}

// Their order goes by the numbers of the present dictionary.
void serializePunctuationVariants(CArchive& archive, const CDictionaryIdSerializer& context,
                                  CSentenceArray<SembraEngine::CPunctuationVariant>& variants)
{
	SerializeArray(archive, variants, 8, [&](SembraEngine::CPunctuationVariant& variant) {
		context.SerializeId(archive, TDictionaryObjectType::Punctuator, variant.Left);
		context.SerializeId(archive, TDictionaryObjectType::Punctuator, variant.Right);
	});
	// Identifiers may get other numbers in loading, which upsets the order. It is descending by
	// left, then right: (5, 2), (5, 1), (3, 9). IsEqual compares variants place by place, so the
	// order matters.
	if (archive.IsLoading())
		std::ranges::sort(variants, std::greater(), [](const auto& one) { return std::pair(one.Left, one.Right); });
}

// Rules alone do not count: without HasConjunction they are not stored.
bool saysAnything(const CSemanticConstituentImpl::CConjunctionInfo& conjunction)
{
	return conjunction.HasConjunction || conjunction.IsLeftOrphan || conjunction.IsRightOrphan;
}

} // namespace

void CSemanticConstituentImpl::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	serializeCoreRef(archive, context.Sentence, Core);
	// The links of all children stand in one row. These say where those of each begin.
	CShortArray<int, 16> starts;
	int linkCount = 0;
	// Puts down the total so far and then adds the links of this child. Children with 2, 0 and 3
	// links give 0, 2, 2 and a total of 5. In loading there are no children yet, and the starts
	// come from the archive.
	for (const CChild& child : children)
		starts.push_back(std::exchange(linkCount, linkCount + static_cast<int>(child.Links.size())));
	SerializeNumbers(archive, starts);

	SerializeInts(archive, {&Begin, &End, &Id});
	SerializeStructureNumbers(archive, StructureNumbers);
	context.SerializeIdSet(archive, TDictionaryObjectType::CommunicativeForm, CommunicativeForms);

	archive.SerializeSmallValue(linkCount);
	// The total closes the last range, so child i has the links from starts[i] up to starts[i +
	// 1]: here 0, 2, 2, 5.
	starts.push_back(linkCount);
	serializeChildLinks(archive, context, starts);
	// Has to follow the links, because loading makes the children there.
	serializeConjunctions(archive, context);
	serializeTemplatesOfConstituent(archive, context, EllipsisTemplates);
	serializePunctuationVariants(archive, context, PunctuationVariants);
	SerializeInts(archive, {&LogBegin, &LogEnd});
	serializeQualityUnits(archive, BestTreeQuality);
}

void CSemanticConstituentImpl::serializeChildLinks(CArchive& archive, const CDictionaryIdSerializer& context,
                                                   std::span<const int> starts)
{
	if (archive.IsLoading()) {
		// Rising starts from 0 make each range valid and the last number the largest, so checking
		// that one against the archive is enough before anything is allocated. Without children
		// the only start is the total, which must then be 0.
		archive.Check(starts.front() == 0 && std::ranges::is_sorted(starts));
		archive.CheckCount(starts.back(), SmallestChildLinkRecord);
		children.resize(starts.size() - 1);
		for (std::size_t child = 0; child < children.size(); ++child) {
			// The constructor wants a child, so the parent stands in until serializeTreeLink sets
			// the real one.
			for (int link = starts[child]; link < starts[child + 1]; ++link)
				children[child].Links.push_back(std::make_unique<CSemanticTreeLink>(*this, *this));
		}
	}
	ForEachChildLink([&](CSemanticTreeLink& link) { serializeTreeLink(archive, context, link); });
}

// Up to the last child that has something to say.
void CSemanticConstituentImpl::serializeConjunctions(CArchive& archive, const CDictionaryIdSerializer& context)
{
	// In loading the children have nothing to say yet, so this comes to 0 and the archive supplies
	// the count. If only the second of four children has something, the count is 2 and the first
	// gets just a false flag.
	std::int32_t count = GetChildAlternativeCount();
	while (count > 0 && !saysAnything(children[count - 1].Conjunction))
		--count;
	archive.SerializeInt32(count);
	archive.Check(count >= 0 && count <= GetChildAlternativeCount());
	for (CChild& child : std::span(children).first(count)) {
		CConjunctionInfo& conjunction = child.Conjunction;
		bool isPresent = saysAnything(conjunction);
		archive.SerializeBool(isPresent);
		if (!isPresent)
			continue;
		archive.SerializeBool(conjunction.IsLeftOrphan);
		archive.SerializeBool(conjunction.IsRightOrphan);
		archive.SerializeBool(conjunction.HasConjunction);
		if (conjunction.HasConjunction)
			context.SerializeIdSet(archive, TDictionaryObjectType::ConjunctionRule, conjunction.Rules);
	}
}
