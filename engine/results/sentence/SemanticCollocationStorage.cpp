/*
 * Records which constituents and links of a sentence's tree fill the items of dictionary
 * collocations. A match mirrors the item tree of its collocation; findOrCreateItem leads from a
 * dictionary item to its counterpart and makes the match on first use. Items point to constituents
 * and links without owning them. Removal through an item also drops the links that hung below in
 * its child items, while removal through the storage erases just the one object and then drops
 * matches left with nothing.
 */
#include "results/sentence/SemanticCollocationStorage.h"

#include "base/Digests.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"

using namespace SembraEngine;
using CItem = CSemanticCollocationItemMatchImpl;

template <class T>
static bool contains(const CSentenceArray<T*>& objects, const T& object)
{
	return std::ranges::find(objects, &object) != objects.end();
}

// Items.

void CItem::Add(CSemanticConstituentImpl& constituent)
{
	if (!contains(Constituents, constituent))
		Constituents.push_back(&constituent);
}

void CItem::Add(CSemanticTreeLink& link)
{
	if (!Holds(link))
		TreeLinks.push_back(&link);
}

// A link stands for the constituent at its lower end, so an item holds that one too although
// Constituents may not list it.
bool CItem::Holds(const CSemanticConstituentImpl& constituent) const
{
	return contains(Constituents, constituent) ||
	       std::ranges::any_of(TreeLinks, [&](const CSemanticTreeLink* link) { return link->Child == &constituent; });
}

bool CItem::Holds(const CSemanticTreeLink& link) const { return contains(TreeLinks, link); }

bool CItem::IsTreeEmpty() const
{
	return Constituents.empty() && TreeLinks.empty() &&
	       std::ranges::all_of(Children, [](const auto& child) { return child->IsTreeEmpty(); });
}

CArray<CSemanticConstituentImpl*> CItem::GetHeldConstituents() const
{
	CArray<CSemanticConstituentImpl*> held(Constituents.begin(), Constituents.end());
	for (const CSemanticTreeLink* const link : TreeLinks)
		AddOnce(held, link->Child);
	return held;
}

void CItem::Release(const CSemanticConstituentImpl& constituent)
{
	std::erase_if(TreeLinks, [&](const CSemanticTreeLink* link) { return link->Child == &constituent; });
	removeConstituent(constituent);
}

void CItem::RemoveTreeLink(ISemanticTreeLink& link)
{
	const auto& own = static_cast<const CSemanticTreeLink&>(link);
	Verify(Holds(own), "a link that doesn't stand in this item");
	removeTreeLink(own);
}

void CItem::RemoveConstituent(ISemanticConstituent& constituent)
{
	const auto& own = static_cast<const CSemanticConstituentImpl&>(constituent);
	Verify(contains(Constituents, own), "a constituent that doesn't stand in this item");
	removeConstituent(own);
}

// Child items may hold links that start at the constituent, and these can't stay without it. With
// a link from a to b in a child item and one from b to c in a grandchild, removing a drops the
// first, and then the second if no other link in the child leads to b.
void CItem::removeConstituent(const CSemanticConstituentImpl& constituent)
{
	std::erase(Constituents, &constituent);
	for (const auto& child : Children) {
		// Links that go may take others with them.
		for (auto i = std::ssize(child->TreeLinks); i-- > 0;) {
			if (i < std::ssize(child->TreeLinks) && child->TreeLinks[i]->Parent == &constituent)
				child->removeTreeLink(*child->TreeLinks[i]);
		}
	}
}

void CItem::removeTreeLink(const CSemanticTreeLink& link)
{
	std::erase(TreeLinks, &link);
	// Another link to the same constituent keeps it, together with what hangs below it.
	const bool isReached =
		std::ranges::any_of(TreeLinks, [&](const CSemanticTreeLink* other) { return other->Child == link.Child; });
	if (!isReached)
		removeConstituent(*link.Child);
}

// Matches.

std::uint32_t ComputeCollocationChecksum(const CCollocationItem& root, TChecksumPlaceholders placeholders)
{
	// Feeds persistent identifiers instead of numbers, which change with each build of the
	// dictionary. The order counts: classes, surface slots, semantic slots, then each child with
	// all that is below it.
	CCrc32 checksum;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&root);
	const auto add = [&](const auto& restriction, auto tarvikIdOf) {
		// Without the mark, a lone class identifier 5 and a lone surface slot identifier 5 would
		// feed the same data; with it they give 5, ~0, ~0 and ~0, 5, ~0.
		if (restriction.IsAbsent() && placeholders == TChecksumPlaceholders::On)
			checksum.Update(~0u);
		for (const auto number : restriction)
			checksum.Update(static_cast<std::uint32_t>(tarvikIdOf(number)));
	};
	const auto addItem = [&](const CCollocationItem& item, const auto& addBelow) -> void {
		add(item.GetClasses(), [&](std::int32_t number) { return dictionary.GetClassTarvikId(number); });
		add(item.GetSurfaceSlots(), [&](std::uint16_t slot) { return dictionary.GetSurfaceSlotTarvikId(slot); });
		add(item.GetSemanticSlots(), [&](std::uint16_t slot) { return dictionary.GetSemanticSlotTarvikId(slot); });
		for (const CCollocationItem& child : item.GetChildren())
			addBelow(child, addBelow);
	};
	addItem(root, addItem);
	return __builtin_bswap32(checksum.GetDigest());
}

static void mirrorItems(const CCollocationItem& item, CItem& match)
{
	// Children pair up by position, and those present are reused with the constituents and links
	// they hold; just the missing ones are made.
	match.TemplateItem = GetObjectId(&item, &item);
	std::size_t index = 0;
	for (const CCollocationItem& child : item.GetChildren()) {
		if (index == match.Children.size())
			match.Children.push_back(std::make_unique<CItem>());
		mirrorItems(child, *match.Children[index++]);
	}
}

// Needs Type set beforehand. It renews what depends on the dictionary's present numbers and leaves
// TarvikId, IdiomIndex and Checksum alone.
void CSemanticCollocationMatchImpl::BindToDictionary(const CCollocation& collocation)
{
	const CCollocationItem& root = collocation.GetRootItem();
	Collocation = GetObjectId(&collocation, &collocation);
	if (Type == TCollocationType::Idiom) {
		const auto classes = root.GetClasses();
		Verify(classes.Count() == 1, "an idiom belongs to one class");
		ParentClass = *classes.begin();
	} else {
		ParentClass = Type == TCollocationType::Term ? collocation.GetClass() : UndefinedClass;
	}
	mirrorItems(root, RootItem);
}

void CSemanticCollocationMatchImpl::InitFromDictionary(const CCollocation& collocation)
{
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(&collocation);
	// Type comes first because BindToDictionary branches on it; that call in turn sets ParentClass
	// and Collocation, which the search for the idiom needs.
	Type = static_cast<TCollocationType>(collocation.GetKind());
	BindToDictionary(collocation);
	if (Type == TCollocationType::Idiom) {
		const std::span<const TObjectId> idioms = dictionary.GetClass(ParentClass)->GetIdioms().Ids();
		const auto place = std::ranges::find(idioms, Collocation);
		Verify(place != idioms.end(), "an idiom that its class doesn't know");
		// Idioms of one class share its TarvikId, so the position tells them apart: among 40, 57,
		// 61 the idiom 57 gets 1.
		IdiomIndex = static_cast<int>(place - idioms.begin());
		TarvikId = dictionary.GetClassTarvikId(ParentClass);
	} else {
		TarvikId = dictionary.GetObjectTarvikId(Collocation);
	}
	Verify(TarvikId != -1, "a collocation without a persistent identifier");
	Checksum = ComputeCollocationChecksum(collocation.GetRootItem());
}

// The storage.

CItem& CSemanticCollocationStorage::findOrCreateItem(const CCollocationItem& item)
{
	// Climbs to the root and picks the child on the way back. For an item two levels down, the
	// root call finds or makes the match, then each level searches the children of the one above.
	// mirrorItems has made the whole tree, so a miss is an error.
	const TObjectId id = GetObjectId(&item, &item);
	if (const CCollocationItem* const parent = item.GetParent()) {
		const auto& siblings = findOrCreateItem(*parent).Children;
		const auto found = std::ranges::find(siblings, id, [](const auto& sibling) { return sibling->TemplateItem; });
		Verify(found != siblings.end(), "an item that its collocation doesn't list");
		return **found;
	}
	const auto found = std::ranges::find(matches, id, [](const auto& match) { return match->RootItem.TemplateItem; });
	if (found != matches.end())
		return (*found)->RootItem;

	auto match = std::make_unique<CSemanticCollocationMatchImpl>();
	match->InitFromDictionary(item.GetCollocation());
	return insert(std::move(match)).RootItem;
}

CSemanticCollocationMatchImpl& CSemanticCollocationStorage::insert(std::unique_ptr<CSemanticCollocationMatchImpl> match)
{
	// The key rests on persistent identifiers, so the order doesn't follow the dictionary's
	// numbering. Equal keys go behind those already there. Only pointers move on insertion, so
	// references to items of other matches stay valid.
	const auto key = [](const auto& m) { return std::tuple(m->Type, m->TarvikId, m->IdiomIndex); };
	const auto place = std::ranges::upper_bound(matches, key(match), {}, key);
	return **matches.insert(place, std::move(match));
}

void CSemanticCollocationStorage::AddConstituent(const CCollocationItem& item, CSemanticConstituentImpl& constituent)
{
	findOrCreateItem(item).Add(constituent);
}

void CSemanticCollocationStorage::AddTreeLink(const CCollocationItem& item, CSemanticTreeLink& link)
{
	findOrCreateItem(item).Add(link);
}

void CSemanticCollocationStorage::pruneEmptyMatches()
{
	RemoveMatches([](const CSemanticCollocationMatchImpl& match) { return match.RootItem.IsTreeEmpty(); });
}

// Links that lead to the constituent stay, and an item may still hold it through them;
// RemoveTreeLink takes those out.
void CSemanticCollocationStorage::RemoveConstituent(const CSemanticConstituentImpl& constituent)
{
	for (const auto& match : matches)
		match->RootItem.ForEach([&](CItem& item) { std::erase(item.Constituents, &constituent); });
	pruneEmptyMatches();
}

void CSemanticCollocationStorage::RemoveTreeLink(const CSemanticTreeLink& link)
{
	for (const auto& match : matches)
		match->RootItem.ForEach([&](CItem& item) { std::erase(item.TreeLinks, &link); });
	pruneEmptyMatches();
}

void CSemanticCollocationStorage::GetItemTemplateIds(const CSemanticConstituentImpl& constituent,
                                                     CArray<std::int32_t>& ids) const
{
	CArray<ISemanticCollocationItemMatch*> items;
	GetItemsOf(constituent, items);
	// Starts the list anew, unlike GetTermClasses and AddMultiwordCores, which add to what the
	// caller has.
	ids.clear();
	for (const ISemanticCollocationItemMatch* const item : items) {
		if (item->GetTemplateItem() != -1)
			ids.push_back(item->GetTemplateItem());
	}
}

void CSemanticCollocationStorage::GetTermClasses(const CSemanticConstituentImpl& constituent,
                                                 CArray<std::int32_t>& classes) const
{
	for (const auto& match : matches) {
		// Only the root item counts: a constituent that stands just in deeper items of a term gets
		// no class from it.
		if (match->Type == TCollocationType::Term && match->RootItem.Holds(constituent))
			AddOnce(classes, match->ParentClass);
	}
}

// The words that stand below a constituent in the items below one: of alternative links the first counts.
static void addCoresBelow(const CSemanticConstituentImpl& constituent, const CItem& item, CArray<ISemanticCore*>& cores)
{
	for (const auto& child : item.Children) {
		const auto link = std::ranges::find(
			child->TreeLinks, &constituent, [](const CSemanticTreeLink* l) -> const auto* { return l->Parent; });
		if (link == child->TreeLinks.end())
			continue;
		const CSemanticConstituentImpl& below = *(*link)->Child;
		// Links of other parents may lead to the same constituent, and the earliest in the list
		// claims it. With x to w before y to w, w counts below x and not below y.
		const bool isReachedBefore = std::any_of(
			child->TreeLinks.begin(), link, [&](const CSemanticTreeLink* earlier) { return earlier->Child == &below; });
		if (isReachedBefore)
			continue;
		AddOnce(cores, below.GetCore());
		addCoresBelow(below, *child, cores);
	}
}

void CSemanticCollocationStorage::AddMultiwordCores(const CSemanticConstituentImpl& constituent,
                                                    CArray<ISemanticCore*>& cores) const
{
	// The core of the constituent itself isn't added by its own match, as the walk starts in the
	// items below the root. Matches of type Collocation are passed over.
	for (const auto& match : matches) {
		if (match->Type != TCollocationType::Collocation && match->RootItem.Holds(constituent))
			addCoresBelow(constituent, match->RootItem, cores);
	}
}
