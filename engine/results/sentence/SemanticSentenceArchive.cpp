// The archive of a sentence. Each version has added something at the end, or to the records of its objects.

#include "base/ObjectRegistry.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "results/sentence/AnalysisViewsImpl.h"
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticSentenceImpl.h"
#include "sembra/ClassNames.h"

using namespace SembraEngine;

namespace {

// Bytes that any record of an object takes at least.
constexpr int SmallestObjectRecord = 11;

bool namesClassOf(std::u16string_view name, std::string_view interface)
{
	// An older class name is first mapped to its current one, so archives written under the older
	// name still pass. A name in neither table gives false.
	if (const auto older = std::ranges::find(OlderClassNames, name, &COlderClassName::OlderName);
	    older != std::end(OlderClassNames))
		name = older->CurrentName;
	const auto known = std::ranges::find(ClassNames, name, &CClassName::Name);
	return known != std::end(ClassNames) && known->Interface == interface;
}

template <class TInterface>
void serializeAttachedObject(CArchive& archive, CPtr<TInterface>& object, bool (*isAllowed)(std::u16string_view))
{
	if (archive.IsStoring())
		archive.WriteObject(object.Get());
	else
		object = QueryInterface<TInterface>(ReadObject(archive, isAllowed));
}

// Constituents are taken away, each when nothing is left above it. Those in a circle never are.
bool hangInNoCircle(const CSemanticSentenceImpl& sentence)
{
	// Counts links, not parents: a child linked twice below one parent has 2. A constituent with
	// no entry has nothing above it and is where the taking starts.
	CHashMap<const CSemanticConstituentImpl*, int> parentCounts;
	for (const auto& constituent : sentence.GetOwnConstituents())
		constituent->ForEachChildLink([&](const CSemanticTreeLink& link) { ++parentCounts[link.Child]; });
	CArray<const CSemanticConstituentImpl*> taken;
	for (const auto& constituent : sentence.GetOwnConstituents()) {
		if (!parentCounts.contains(constituent.get()))
			taken.push_back(constituent.get());
	}
	for (std::size_t i = 0; i < taken.size(); ++i) {
		taken[i]->ForEachChildLink([&](const CSemanticTreeLink& link) {
			// With links A-B, A-C and B-C, C starts at 2: taking A leaves it at 1, taking B at 0,
			// and all three are taken. If instead A links to B, and B and C link to each other, B
			// stays at 1 and only A is taken, so 1 is compared with 3 and the check fails.
			if (--parentCounts[link.Child] == 0)
				taken.push_back(link.Child);
		});
	}
	return std::ssize(taken) == sentence.GetConstituentsCount();
}

// What is only understood has no place.
bool isPlaceWithin(int begin, int end, std::ptrdiff_t length)
{
	// -1 counts as no place only when both ends have it; -1 and 5 fails. An empty place is
	// allowed, so 4 and 4 passes in a text of length 4.
	return (begin == -1 && end == -1) || (0 <= begin && begin <= end && end <= length);
}

// Hosts find a constituent by its identifier, unless it has none.
bool haveDifferentIds(const CSemanticSentenceImpl& sentence)
{
	CArray<std::int32_t> ids;
	for (const auto& constituent : sentence.GetOwnConstituents()) {
		if (constituent->Id != -1)
			ids.push_back(constituent->Id);
	}
	std::ranges::sort(ids);
	return std::ranges::adjacent_find(ids) == ids.end();
}

// For versions that didn't store it. The first child that tells decides.
TSentenceType deriveSentenceType(const CSemanticSentenceImpl& sentence)
{
	for (const auto& constituent : sentence.GetOwnConstituents()) {
		for (int child = 0; child < constituent->GetChildAlternativeCount(); ++child) {
			const int linkCount = constituent->GetChildLinkCount(child);
			// More than one link under the same child index means a graph. An index with no link,
			// or with one link that has a semantic slot, decides nothing and the search goes on.
			if (linkCount > 1)
				return ST_SemanticGraph;
			if (linkCount == 1 && constituent->GetChildLink(child, 0).GetSemanticSlot() == UndefinedSemanticSlot)
				return ST_BestSyntacticTree;
		}
	}
	return sentence.IsEmpty() ? ST_Lexical : ST_SemanticTree;
}

} // namespace

// Reads or writes the parts of a sentence in one fixed order, with largely the same code for both
// directions. Being nested, it reaches the sentence's private members. Later sections rely on what
// earlier ones have loaded, and the order is the archive format, so none may be moved.
class CSemanticSentenceImpl::CArchiver {
public:
	CArchiver(CArchive& archive, CDictionaryIdSerializer& context)
		: archive(archive), context(context), sentence(context.Sentence), version(context.Version)
	{
	}

	// All that follows the version and the language.
	void Serialize()
	{
		serializeHead();
		serializeTrees();
		SerializeArray(archive, sentence.logCoords, 18, [this](CSemanticLogCoord& one) { serializeLogCoord(one); });
		// Cores are loaded without their forms, which this table supplies, so it has to come after
		// them.
		context.SyntFormsZipper.SerializeTable(archive, context.Dictionary, version);
		SerializeStructureNumbers(archive, sentence.incorrectStructures);
		sentence.Collocations.Serialize(archive, context);
		// The type must be settled before the additions, because whether alternatives are allowed
		// depends on it. Deriving it needs the constituents, which are loaded by now.
		if (version >= 45)
			SerializeEnumerator(archive, sentence.sentenceType, ST_SemanticGraph);
		else
			sentence.sentenceType = deriveSentenceType(sentence);
		serializeAdditions();
	}

	static void Clear(CSemanticSentenceImpl& sentence)
	{
		const auto clear = [](auto&... members) { ((members = {}), ...); };
		const auto clearLists = [](auto&... lists) { (lists.clear(), ...); };
		sentence.Collocations.RemoveMatches([](const auto&) { return true; });
		// Links and roots go before the constituents they point at, and constituents before their
		// cores.
		clearLists(sentence.NonTreeLinks, sentence.ExternalNonTreeLinks, sentence.structureRoots, sentence.constituents,
		           sentence.cores, sentence.logCoords, sentence.guid, sentence.text, sentence.structureQualities,
		           sentence.structureArrays, sentence.arraysOfStructures);
		clearLists(sentence.GenericTreeLinks, sentence.GenericConstituents, sentence.IntermediateFragments,
		           sentence.intermediateTreeLinksByEnds, sentence.intermediateTreeLinks,
		           sentence.IntermediateConstituents, sentence.MatchedEllipsisTemplates,
		           sentence.MatchedEllipsisTemplateConstituents);
		clear(sentence.LexicalResult, sentence.sentenceWithAlternatives, sentence.incorrectStructures,
		      sentence.IsAnalysedInEmergency, sentence.IsBeginCut, sentence.IsEndCut);
		sentence.GenericGraphBegin = sentence.GenericGraphEnd = -1;
		sentence.sentenceType = ST_Lexical;
	}

private:
	CArchive& archive;
	CDictionaryIdSerializer& context;
	CSemanticSentenceImpl& sentence;
	const int version;

	// The width of a count is part of the format, so the form given for a list can't be changed
	// without a new version.
	enum class TCount : bool { Long, Small };

	// When they are loaded, all of them are there before the first is read.
	template <class TObject, class TObjects, class TMake, class TSerialize>
	void serializeObjects(TObjects& objects, TCount form, TMake make, TSerialize serialize)
	{
		auto count = static_cast<std::int32_t>(objects.size());
		form == TCount::Long ? archive.SerializeInt32(count) : archive.SerializeSmallValue(count);
		if (archive.IsLoading()) {
			// Checking first keeps a damaged count from reserving memory for objects that the
			// archive can't hold: 1000 objects need at least 11000 bytes.
			archive.CheckCount(count, SmallestObjectRecord);
			objects.reserve(count);
			std::generate_n(std::back_inserter(objects), count, make);
		}
		// A record may refer to an object further on in the list, such as a constituent to its
		// child, which is why the objects exist before this loop.
		for (const auto& object : objects)
			serialize(static_cast<TObject&>(*object));
	}
	template <class TObject, class TObjects, class... TArguments>
	void serializeRecords(TObjects& objects, TCount form, TArguments&... arguments)
	{
		serializeObjects<TObject>(
			objects, form, [&] { return std::make_unique<TObject>(arguments...); },
			[this](TObject& object) { object.Serialize(archive, context); });
	}

	void serializeHead()
	{
		SerializeSentenceText(archive, sentence.text);
		SerializeSentenceText(archive, sentence.guid);
		archive.SerializeBool(sentence.areAllWordsReadyForCompilation);
		archive.SerializeBool(sentence.IsAnalysedInEmergency);
		if (version >= 76) {
			archive.SerializeBool(sentence.IsBeginCut);
			archive.SerializeBool(sentence.IsEndCut);
		}
		SerializeArray(archive, sentence.structureQualities, 8, [this](double& one) { archive.SerializeValue(one); });
	}

	void serializeTrees()
	{
		serializeRecords<CSemanticCoreImpl>(sentence.cores, TCount::Long, sentence);
		serializeRecords<CSemanticConstituentImpl>(sentence.constituents, TCount::Long);
		if (archive.IsLoading()) {
			const auto isInText = [this](const auto& part) {
				return isPlaceWithin(part->Begin, part->End, std::ssize(sentence.text));
			};
			const auto hasCore = [](const auto& constituent) { return constituent->Core != nullptr; };
			// All this is checked before later code walks the trees, since a circle could make
			// such a walk endless. The first test that fails ends the rest.
			archive.Check(std::ranges::all_of(sentence.cores, isInText) &&
			              std::ranges::all_of(sentence.constituents, isInText) &&
			              std::ranges::all_of(sentence.constituents, hasCore) && haveDifferentIds(sentence) &&
			              hangInNoCircle(sentence));
		}
		SerializeArray(archive, sentence.structureRoots, 2, [this](CSemanticConstituentImpl*& root) {
			if (archive.IsStoring())
				context.WriteConstituentRef(archive, root);
			else
				root = &context.ReadConstituent(archive);
		});
		serializeRecords<CSemanticNonTreeLinkImpl>(sentence.NonTreeLinks, TCount::Long);
		serializeRecords<CSemanticExternalNonTreeLinkImpl>(sentence.ExternalNonTreeLinks, TCount::Long);
	}

	void serializeLogCoord(CSemanticLogCoord& coord)
	{
		SerializeInts(archive, {&coord.Begin, &coord.End});
		archive.SerializeBool(coord.IsComposite);
		archive.SerializeBool(coord.IsBeginOfApprovedWord);
		if (version >= 84)
			archive.SerializeValue(coord.BreakQuality);
		SerializeArray(archive, coord.Punctuators, 12, [this](CSemanticLogCoord::CPunctuator& punctuator) {
			context.SerializeId(archive, TDictionaryObjectType::Punctuator, punctuator.Number);
			SerializeInts(archive, {&punctuator.Begin, &punctuator.End});
		});
		SerializeArray(archive, coord.IgnoredInStructure, 4,
		               [this](CDynamicBitSet& ignored) { SerializeBitSet(archive, ignored); });
	}

	void serializeAdditions()
	{
		// The blocks stand in the order of their versions. An older archive ends after the last
		// block that its version knew, so a new one goes at the end with its own number.
		if (version >= 49) {
			serializeRecords<CGenericConstituentImpl>(sentence.GenericConstituents, TCount::Long);
			serializeRecords<CGenericTreeLinkImpl>(sentence.GenericTreeLinks, TCount::Long);
		}
		if (version >= 53)
			serializeAlternatives();
		if (version >= 61)
			serializeIntermediateViews();
		if (version >= 69) {
			serializeRecords<CMatchedEllipsisTemplateConstituentImpl>(sentence.MatchedEllipsisTemplateConstituents,
			                                                          TCount::Small);
			serializeRecords<CMatchedEllipsisTemplateImpl>(sentence.MatchedEllipsisTemplates, TCount::Small);
		}
		if (version >= 72)
			SerializeInts(archive, {&sentence.GenericGraphBegin, &sentence.GenericGraphEnd});
		if (version >= 78) {
			serializeAttachedObject(archive, sentence.LexicalResult,
			                        [](std::u16string_view name) { return namesClassOf(name, "ILexicalGLD"); });
		}
		if (version >= 79)
			serializeStructureArrays();
	}

	// Only a tree has them, and they are a graph: so they nest no further.
	void serializeAlternatives()
	{
		const auto isSentence = [](std::u16string_view name) { return namesClassOf(name, "ISemanticSentence"); };
		const auto isNothing = [](std::u16string_view) { return false; };
		const bool isTree = sentence.sentenceType == ST_BestSyntacticTree || sentence.sentenceType == ST_SemanticTree;
		CPtr<ISemanticSentence>& alternatives = sentence.sentenceWithAlternatives;
		// The plus turns each lambda into a function pointer; without it the two branches would
		// have no common type. For a graph or a lexical sentence no class name passes, so no
		// attached object is accepted.
		serializeAttachedObject(archive, alternatives, isTree ? +isSentence : +isNothing);
		// An attached sentence must be a graph, and a graph takes the other branch above when it
		// is loaded itself, so nesting ends after one level.
		archive.Check(!alternatives || alternatives->GetSentenceType() == ST_SemanticGraph);
	}

	void serializeIntermediateViews()
	{
		serializeRecords<CIntermediateConstituentImpl>(sentence.IntermediateConstituents, TCount::Small);
		// In this one version the fragments carry their links, so there is no list of links to
		// read.
		if (version == 61) {
			for (int count = archive.ReadCount(SmallestObjectRecord); count > 0; --count)
				loadOldFragment();
			return;
		}
		const auto& links = sentence.intermediateTreeLinks;
		serializeRecords<CIntermediateTreeLinkImpl>(sentence.intermediateTreeLinks, TCount::Small);

		// Fragments store their link as its position in the list. The map is filled only for
		// storing, to find that position without searching the list for each fragment.
		CHashMap<const IIntermediateTreeLink*, int> indexes;
		for (int i = 0; archive.IsStoring() && i < std::ssize(links); ++i)
			indexes.emplace(links[i].get(), i);
		const auto serializeFragment = [&](CIntermediateFragmentImpl& fragment) {
			if (archive.IsStoring()) {
				Verify(indexes.contains(fragment.TreeLink), "a fragment has no link of its sentence");
				archive.WriteSmallValue(indexes[fragment.TreeLink]);
			} else {
				const int index = archive.ReadSmallValue();
				// The index is checked before use, and the link is in place when the fragment
				// reads the rest of its record.
				archive.Check(index >= 0 && index < std::ssize(links));
				fragment.AttachTo(static_cast<CIntermediateTreeLinkImpl&>(*links[index]));
			}
			fragment.Serialize(archive, context);
		};
		serializeObjects<CIntermediateFragmentImpl>(
			sentence.IntermediateFragments, TCount::Small, [] { return std::make_unique<CIntermediateFragmentImpl>(); },
			serializeFragment);
	}

	CIntermediateConstituentImpl* loadOldFragmentEnd()
	{
		IIntermediateConstituent* const found = sentence.FindIntermediateConstituentById(archive.ReadSmallValue());
		archive.Check(found != nullptr);
		return static_cast<CIntermediateConstituentImpl*>(found);
	}

	// It carried its link with it.
	void loadOldFragment()
	{
		auto link = std::make_unique<CIntermediateTreeLinkImpl>();
		auto fragment = std::make_unique<CIntermediateFragmentImpl>();
		link->Parent = loadOldFragmentEnd();
		link->Child = loadOldFragmentEnd();
		context.SerializeId(archive, TDictionaryObjectType::SurfaceSlotInfo, link->SurfaceSlot);
		SerializeSmallValues(archive, {&fragment->LogBegin, &fragment->LogEnd});
		CTreeLinkQualities& qualities = link->Qualities;
		std::int32_t ofOthers = 0;
		SerializeInts(archive, {&fragment->BestPathQuality, &ofOthers, &qualities.SyntForm, &qualities.LinearOrder,
		                        &qualities.SurfaceSlot, &qualities.LinkDistance, &fragment->FragmentPunctuationQuality,
		                        &qualities.Control, &fragment->MinQuality, &fragment->BestPathToParentCoreQuality});
		// The old record held the part of others instead of the fragment's own quality: 50 in all
		// and 20 for others give 30. The difference is taken in 64 bits, because it could overflow
		// 32 when the signs differ.
		fragment->FragmentQuality = static_cast<std::int32_t>(std::int64_t{fragment->BestPathQuality} - ofOthers);

		// Several old fragments can carry the same link. The first one read is kept, and later
		// fragments attach to it while their own copy, with its qualities, is dropped.
		IIntermediateTreeLink* known =
			sentence.FindIntermediateTreeLink(*link->Parent, *link->Child, link->SurfaceSlot);
		if (known == nullptr) {
			known = link.get();
			sentence.AddIntermediateTreeLink(std::move(link));
		}
		fragment->AttachTo(static_cast<CIntermediateTreeLinkImpl&>(*known));
		sentence.IntermediateFragments.push_back(std::move(fragment));
	}

	void serializeStructureArrays()
	{
		const auto serializePair = [this](CPositionPair& pair) { SerializeInts(archive, {&pair.First, &pair.Second}); };
		SerializeSmallArray(archive, sentence.structureArrays, 8, [&](CStructureArrays& arrays) {
			SerializeArray(archive, arrays.First, 8, serializePair);
			SerializeArray(archive, arrays.Second, 8, serializePair);
		});
		// Each entry is an index into structureArrays, so those are loaded first. With 3 arrays an
		// index may be at most 2, and NoArrays is the lowest value allowed.
		SerializeArray(archive, sentence.arraysOfStructures, 4, [this](int& index) {
			archive.SerializeInt32(index);
			archive.Check(index >= NoArrays && index < std::ssize(sentence.structureArrays));
		});
	}
};

void CSemanticSentenceImpl::Serialize(CArchive& archive)
{
	const int version =
		archive.SerializeVersion(CDictionaryIdSerializer::CurrentVersion, CDictionaryIdSerializer::OldestVersion);
	std::uint16_t storedLanguage = language;
	archive.SerializeValue(storedLanguage);
	// The dictionary is fetched before the language is taken over, so if that throws, the sentence
	// still has its old language.
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(storedLanguage);
	language = storedLanguage;

	// Must come before context and the loading: containers without the sentence's allocator use
	// whichever manager is current, and what they hold has to last as long as the sentence.
	const CSentenceHeapScope sentenceHeap;
	CDictionaryIdSerializer context = {version, dictionary.Get(), *this};
	SerializeWhole(
		archive, [&] { CArchiver(archive, context).Serialize(); }, [this] { CArchiver::Clear(*this); });
}
