/*
 * Walks down from a constituent to register, test, sum, hash, find, collect or delete what lies
 * below it. Walks that take only the head of each slot see one tree. Those that go through all
 * fillers see the whole family, where a constituent may be reached by several ways, and so they
 * keep a set of those already met. Deletion follows the same division: DeleteSubtree suits a plain
 * tree, DeletePreciseConstituentTrees also structures with shared parts.
 */
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituent.h"

// --- The best tree

void CPreciseConstituent::RegisterSubtreeByOriginal(CIdentityMap<CPreciseConstituent*>& map)
{
	// The old entry goes first, so that this constituent replaces whichever one stood for the same
	// original. If two in one tree share an original, the one visited last stays.
	map.erase(OriginalConstituent);
	map.Add(OriginalConstituent, this);
	for (const CPreciseChildSlot& slot : Children)
		slot.Child().RegisterSubtreeByOriginal(map);
}

void CollectHeadTree(CPreciseConstituent& root, CPreciseConstituentSet& found)
{
	found.Add(root);
	for (const CPreciseChildSlot& slot : root.Children)
		CollectHeadTree(slot.Child(), found);
}

bool CPreciseConstituent::MatchesMarkupRecursively() const
{
	return MatchesMarkup && std::ranges::all_of(Children, [](const CPreciseChildSlot& slot) {
			   // A default quality means that the link has no markup penalty. The link into this
			   // constituent itself belongs to the parent and isn't tested here.
			   return slot.Head().LinkQuality[TLinkComponent::Markup] == CQuality() &&
		              slot.Child().MatchesMarkupRecursively();
		   });
}

bool CPreciseConstituent::HasDiathesisRestrictionFailure() const
{
	const CQuality penalty = GetQualityCalculator().Parameters().DiathesisRestrictionPenalty;
	return std::ranges::any_of(Children, [&](const CPreciseChildSlot& slot) {
		// A link rated exactly at the penalty or lower counts as a failure; a milder rating
		// passes.
		return slot.Head().LinkQuality[TLinkComponent::DiathesisRestrictions] <= penalty ||
		       slot.Child().HasDiathesisRestrictionFailure();
	});
}

CQuality CPreciseConstituent::SumProperQualityComponent(TProperComponent component) const
{
	CQuality sum = ProperQuality[component];
	for (const CPreciseChildSlot& slot : Children)
		sum += slot.Child().SumProperQualityComponent(component);
	return sum;
}

// Sums the links below this constituent. The link that leads to it is left out, because only its
// parent's slot holds that.
CQuality CPreciseConstituent::SumLinkQualityComponent(TLinkComponent component) const
{
	CQuality sum;
	for (const CPreciseChildSlot& slot : Children)
		sum += slot.Head().LinkQuality[component] + slot.Child().SumLinkQualityComponent(component);
	return sum;
}

std::uint32_t CPreciseConstituent::CalculateHash(CEnumSet<THashed> hashed) const
{
	const CSemanticDictionary& dictionary = GetDictionary();
	std::uint32_t hash = 0;
	// The order of the values matters, and overflow simply wraps. With nothing optional hashed, a
	// leaf with its core from 2 to 3 gives 33 * 2 + 3 = 69, whereas 3 and then 2 would give 101.
	const auto mix = [&hash](std::uint32_t value) { hash = 33 * hash + value; };
	for (const CPreciseChildSlot& slot : Children) {
		mix(slot.Child().CalculateHash(hashed));
		// A slot without a number is mixed in as 0, whereas a missing semantic slot below adds
		// nothing at all.
		if (hashed.Contains(THashed::SurfaceSlot))
			mix(slot.GetSlotNumber() == UndefinedSurfaceSlot ? 0
			                                                 : dictionary.GetSurfaceSlotTarvikId(slot.GetSlotNumber()));
		if (hashed.Contains(THashed::SemanticSlot) && slot.Head().SemanticSlot != nullptr)
			mix(dictionary.GetSemanticSlotTarvikId(slot.Head().SemanticSlot->GetNumber()));
	}
	mix(CoreBegin);
	mix(CoreEnd);
	if (hashed.Contains(THashed::Class))
		mix(dictionary.GetClassTarvikId(GetFirstLexicalClass().GetNumber()));
	return hash;
}

const CPreciseConstituent* FindCoreConstituentAt(const CPreciseConstituent& root, int position)
{
	Verify(position >= root.Begin && position <= root.End, "a word is looked for outside a constituent");
	// The core of brackets isn't a word itself, so the search goes on inside them even when the
	// position fits.
	if (!root.IsCoreless() && !root.IsBracketed && position == root.CoreBegin)
		return &root;
	for (const CPreciseChildSlot& slot : root.Children) {
		// The ranges are half open: of children 0 to 2 and 2 to 5, position 2 belongs to the
		// second. The search follows the first child that fits and doesn't come back to try its
		// siblings.
		if (slot.Child().Begin <= position && position < slot.Child().End)
			return FindCoreConstituentAt(slot.Child(), position);
	}
	return nullptr;
}

// --- Whole families

void CollectPreciseConstituentsRecursively(CPreciseConstituent& root, CPreciseConstituentSet& found)
{
	if (found.Contains(root))
		return;
	for (const CPreciseChildSlot& slot : root.Children) {
		for (const CPreciseFillerLink& link : slot.Fillers())
			CollectPreciseConstituentsRecursively(*link.Child, found);
	}
	// Added only after its fillers, so the check at the top stops repeated visits but not a cycle;
	// no constituent may contain itself.
	found.Add(root);
}

void CollectConstituentsAndLinks(CPreciseConstituent& root, CPreciseConstituentSet& constituents,
                                 CHashSet<CPreciseFillerLink*>& links)
{
	// Added before its fillers are walked, so each constituent hands in its links once.
	if (!constituents.Add(root))
		return;
	for (const CPreciseChildSlot& slot : root.Children) {
		for (CPreciseFillerLink& link : slot.Fillers()) {
			links.insert(&link);
			CollectConstituentsAndLinks(*link.Child, constituents, links);
		}
	}
}

void RegisterAllByOriginal(std::span<CPreciseConstituent* const> roots, CIdentityMap<CPreciseConstituent*>& map)
{
	// One set serves all roots, so a constituent shared between them is registered once.
	CPreciseConstituentSet all;
	for (CPreciseConstituent* const root : roots)
		CollectPreciseConstituentsRecursively(*root, all);
	for (CPreciseConstituent* const constituent : all)
		map.Add(constituent->OriginalConstituent, constituent);
}

void CollectWithOriginals(CPreciseConstituent& root, CIdentityMap<CPreciseConstituents>& groups,
                          CPreciseConstituentSet& visited)
{
	if (!visited.Add(root))
		return;
	// The caller decides which originals matter by giving them a group beforehand. Others are
	// walked through but not collected.
	if (CPreciseConstituents* const group = groups.Find(root.OriginalConstituent))
		group->push_back(&root);
	for (const CPreciseChildSlot& slot : root.Children) {
		for (const CPreciseFillerLink& link : slot.Fillers())
			CollectWithOriginals(*link.Child, groups, visited);
	}
}

// --- Giving memory back

void CPreciseConstituent::ClearFillerVariants()
{
	// Only the links are freed here, not the constituents they lead to; those need another owner.
	for (const CPreciseChildSlot& slot : Children) {
		for (CPreciseFillerLink* link = slot.FillerVariants; link != nullptr;)
			delete std::exchange(link, link->Next);
	}
	Children.clear();
	AreSlotVariantsPrepared = false;
}

// Frees only the head of each slot, so it fits a tree with one filler to a slot and no shared
// children. The object is gone when the call returns.
void CPreciseConstituent::DeleteSubtree()
{
	for (const CPreciseChildSlot& slot : std::views::reverse(Children)) {
		// The child is reached through the link, so the link is deleted after it.
		slot.Child().DeleteSubtree();
		delete slot.FillerVariants;
	}
	delete this;
}

void DeletePreciseConstituentTrees(std::span<CPreciseConstituent* const> roots)
{
	// Everything is gathered before anything is deleted. Deleting on the way would free a shared
	// constituent twice and walk through links already gone.
	CPreciseConstituentSet constituents;
	CHashSet<CPreciseFillerLink*> links;
	for (CPreciseConstituent* const root : roots)
		CollectConstituentsAndLinks(*root, constituents, links);
	for (CPreciseConstituent* const constituent : constituents)
		delete constituent;
	for (CPreciseFillerLink* const link : links)
		delete link;
}

void DeletePreciseConstituentTree(CPreciseConstituent& root) { DeletePreciseConstituentTrees(std::array{&root}); }
