// A match is stored by the persistent identifier of its collocation, so that a later dictionary can find it again.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "results/sentence/DictionaryIdSerializer.h"
#include "results/sentence/SemanticCollocationStorage.h"

namespace {

using CStoredItem = CSemanticCollocationItemMatchImpl;

// In bytes.
constexpr int SmallestItemRecord = 3;
// The type takes at least one byte, and the identifier, the idiom index and the checksum take four
// each: 1 + 4 + 4 + 4 = 13. The root item follows them.
constexpr int SmallestMatchRecord = 13 + SmallestItemRecord;
constexpr int SmallestConstituentRecord = 2;
// The parent's reference, then an index of at least one byte.
constexpr int SmallestTreeLinkRecord = SmallestConstituentRecord + 1;
// Items find their collocation within 1024 words, and each takes several.
constexpr int DeepestStoredItem = 1024;

// A link goes by its parent and its index among all links of that one.
CArray<CSemanticTreeLink*> listChildLinks(const CSemanticConstituentImpl& parent)
{
	// The order is that of ForEachChildLink, which loading rebuilds, so an index means the same
	// link on both sides. If the children have 2 and 3 links, the second link of the second child
	// has index 2 + 1 = 3.
	CArray<CSemanticTreeLink*> links;
	parent.ForEachChildLink([&](CSemanticTreeLink& link) { links.push_back(&link); });
	return links;
}

// Goes down to the children before it writes what the item itself holds; loadItemMatch has to read
// in the same order. Template items are not written, since they are found again through the
// collocation.
void storeItemMatch(CArchive& archive, const CDictionaryIdSerializer& context, const CStoredItem& item)
{
	archive.WriteSmallValue(item.GetChildItemCount());
	for (const auto& child : item.Children)
		storeItemMatch(archive, context, *child);
	archive.WriteSmallValue(item.GetConstituentCount());
	for (const CSemanticConstituentImpl* const constituent : item.Constituents)
		context.WriteConstituentRef(archive, constituent);
	archive.WriteSmallValue(item.GetTreeLinkCount());
	for (const CSemanticTreeLink* const link : item.TreeLinks) {
		context.WriteConstituentRef(archive, link->Parent);
		const CArray<CSemanticTreeLink*> links = listChildLinks(*link->Parent);
		// The link must still be among those of its parent. Otherwise the index would equal their
		// number, which loading refuses.
		archive.WriteSmallValue(static_cast<std::int32_t>(std::ranges::find(links, link) - links.begin()));
	}
}

// Fills an empty item. The constituents must have their own links by now, because a tree link is
// looked up among those of its parent.
void loadItemMatch(CArchive& archive, const CDictionaryIdSerializer& context, CStoredItem& item, int depth)
{
	// The root has depth 0. The limit keeps a damaged archive from nesting items until the stack
	// runs out.
	archive.Check(depth <= DeepestStoredItem);
	for (int count = archive.ReadCount(SmallestItemRecord); count > 0; --count)
		loadItemMatch(archive, context, *item.Children.emplace_back(std::make_unique<CStoredItem>()), depth + 1);
	for (int count = archive.ReadCount(SmallestConstituentRecord); count > 0; --count)
		item.Add(context.ReadConstituent(archive));
	for (int count = archive.ReadCount(SmallestTreeLinkRecord); count > 0; --count) {
		const CArray<CSemanticTreeLink*> links = listChildLinks(context.ReadConstituent(archive));
		const std::int32_t index = archive.ReadSmallValue();
		archive.Check(index >= 0 && index < std::ssize(links));
		item.Add(*links[index]);
	}
}

// None where the dictionary lacks it.
const CCollocation* findStoredCollocation(const CSemanticCollocationMatchImpl& match,
                                          const CSemanticDictionary& dictionary)
{
	using enum SembraEngine::TCollocationType;
	if (match.TarvikId == -1)
		return nullptr;
	// For an idiom, TarvikId names the class that owns it, and IdiomIndex is its place among the
	// idioms of that class. An index past the end, as when the class has fewer idioms now, finds
	// nothing.
	if (match.Type == Idiom) {
		std::int32_t owner = UndefinedClass;
		if (!dictionary.GetClassByTarvikId(match.TarvikId, owner))
			return nullptr;
		const CObjectList<CCollocation>& idioms = dictionary.GetClass(owner)->GetIdioms();
		return match.IdiomIndex >= 0 && match.IdiomIndex < idioms.Count() ? idioms[match.IdiomIndex] : nullptr;
	}
	TObjectId id = NoObjectId;
	const TTarvikIdMap map = match.Type == Term ? TTarvikIdMap::Terms : TTarvikIdMap::Collocations;
	return dictionary.FindByTarvikIdMap(match.TarvikId, id, map)
	           ? ResolveObjectId<CCollocation>(&dictionary.Header(), id)
	           : nullptr;
}

// Compares the number of children at each place, in order and all the way down. What the items
// hold plays no part, and two items without children are alike.
bool hasShapeOf(const CStoredItem& match, const CCollocationItem& item)
{
	return std::ranges::equal(match.Children, item.GetChildren(),
	                          [](const auto& child, const CCollocationItem& own) { return hasShapeOf(*child, own); });
}

// A collocation that has changed is another one: the match stays without.
void resolveStoredMatch(CSemanticCollocationMatchImpl& match, const CDictionaryIdSerializer& context)
{
	const CCollocation* const collocation = findStoredCollocation(match, context.Dictionary);
	if (collocation == nullptr)
		return;
	const CCollocationItem& root = collocation->GetRootItem();
	// Archives of these versions hold a checksum made without placeholders, so the collocation has
	// to be summed the same way before the two can be compared.
	const bool lacksPlaceholders = context.Version >= 63 && context.Version <= 65;
	if (match.Checksum != ComputeCollocationChecksum(root, TChecksumPlaceholders(!lacksPlaceholders)))
		return;
	// The match now carries the checksum in its present form, as it will be written when the
	// sentence is stored again.
	if (lacksPlaceholders)
		match.Checksum = ComputeCollocationChecksum(root);
	// Binding makes the items that a match lacks, so a tree of another shape must not get that
	// far.
	if (hasShapeOf(match.RootItem, root))
		match.BindToDictionary(*collocation);
}

// Reads the fields in the order in which Serialize writes them. A match that could not be bound is
// returned all the same and keeps its identifier, constituents and links.
std::unique_ptr<CSemanticCollocationMatchImpl> loadCollocationMatch(CArchive& archive,
                                                                    const CDictionaryIdSerializer& context)
{
	using SembraEngine::TCollocationType;
	auto match = std::make_unique<CSemanticCollocationMatchImpl>();
	match->Type = static_cast<TCollocationType>(archive.ReadSmallValue());
	// Checked before the type decides where the collocation is looked up.
	archive.Check(match->Type >= TCollocationType::Collocation && match->Type <= TCollocationType::Idiom);
	match->TarvikId = archive.ReadValue<std::int32_t>();
	match->IdiomIndex = archive.ReadValue<std::int32_t>();
	match->Checksum = archive.ReadValue<std::uint32_t>();
	loadItemMatch(archive, context, match->RootItem, 0);
	resolveStoredMatch(*match, context);
	return match;
}

} // namespace

void CSemanticCollocationStorage::Serialize(CArchive& archive, const CDictionaryIdSerializer& context)
{
	if (archive.IsLoading()) {
		// Loading replaces what the storage held.
		matches.clear();
		for (int count = archive.ReadCount(SmallestMatchRecord); count > 0; --count)
			insert(loadCollocationMatch(archive, context));
		return;
	}
	archive.WriteSmallValue(static_cast<std::int32_t>(matches.size()));
	for (const auto& match : matches) {
		archive.WriteSmallValue(static_cast<std::int32_t>(match->Type));
		archive.WriteValue(match->TarvikId);
		archive.WriteValue<std::int32_t>(match->IdiomIndex);
		archive.WriteValue(match->Checksum);
		storeItemMatch(archive, context, match->RootItem);
	}
}
