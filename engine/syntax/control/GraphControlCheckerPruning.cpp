// A link that is dropped may take constituents with it, and these further links.

#include "syntax/control/GraphControlChecker.h"

namespace {

// The removal takes place inside the checked expression, so the check can't be taken out without
// losing it. Exactly one entry must go: a link listed twice fails just like one not listed. The
// key stays, perhaps with an empty list.
void removeFromGraphLinkIndex(CGraphControlChecker::CLinkIndex& index, const CPreciseConstituent& key,
                              const CGraphNonTreeLink& link)
{
	CGraphNonTreeLinks* const links = index.Find(&key);
	Verify(links != nullptr && std::erase(*links, &link) == 1, "a dropped link is not listed");
}

// Whether it supplies a proform for a word of the text that fills the position.
bool attachesProformToFillerOf(const CGraphNonTreeLink& link, const CControlledPosition& position)
{
	// The test for a child slot must come before the search below, which uses the position's slot
	// as an index into the children.
	if (!link.AttachesSubstitutedProform() || link.ProformParent == nullptr || !link.ProformParent->IsOvert() ||
	    !position.IsChildSlot())
		return false;
	return std::ranges::any_of(position.Constituent->Children[position.Slot].Fillers(),
	                           [&](const CPreciseFillerLink& filler) { return filler.Child == link.ProformParent; });
}

} // namespace

// --- Dropping

bool CGraphControlChecker::IsGraphLinkValid(const CGraphNonTreeLink& link)
{
	// The parent matters only to a proform that is not overt, as a word of the text stands without
	// it. A missing parent doesn't make the link invalid.
	return link.HasUsableEnds() &&
	       (link.Proform->IsOvert() || link.ProformParent == nullptr || link.ProformParent->IsUsable());
}

// The flag makes PropagateDroppedLinks go over the links once more, to find those that have lost
// an end with this constituent.
void CGraphControlChecker::refuseByPruning(CPreciseConstituent& constituent)
{
	constituent.IsAlive = false;
	isChanged = true;
}

// The link is only marked here and stays in both indexes, because PropagateDroppedLinks is still
// walking through them. It is marked before anything else, so that the searches below don't count
// it as a link that remains.
void CGraphControlChecker::DropLink(CLinkSet& dropped, const CGraphNonTreeLink& link)
{
	if (!dropped.insert(&link).second)
		return;

	// A proform lives as long as some link attaches it. With two such links, dropping the first
	// changes nothing, and dropping the second refuses the proform.
	if (link.Proform->IsUsable() && link.AttachesSubstitutedProform()) {
		Verify(LinksByProform.contains(link.Proform), "a dropped link is not listed");
		const auto stillAttaches = [&](const CGraphNonTreeLink* other) {
			return other->AttachesProform() && !dropped.contains(other);
		};
		if (std::ranges::none_of(linksAt(LinksByProform, *link.Proform), stillAttaches))
			refuseByPruning(*link.Proform);
	}
	if (!link.IsRequiredSlotControl())
		return;
	// Where control was required, the constituent whose slot the link passed through can't do
	// without a link of this type. It is refused unless another one goes through the same
	// position.
	for (const CControlledPosition& position : link.ControlledPositions) {
		if (position.IsChildSlot() && position.Constituent->IsUsable() &&
		    !HasOtherLinkThroughPosition(position, link.Model->GetModelType(), dropped))
			refuseByPruning(*position.Constituent);
	}
}

// The indexes are by proform and by parent, not by position, so the whole of one has to be
// searched. A link being dropped must already be in the set, or it would count as its own
// replacement.
bool CGraphControlChecker::HasOtherLinkThroughPosition(const CControlledPosition& position, TNonTreeLinkType type,
                                                       const CLinkSet& dropped) const
{
	return std::ranges::any_of(LinksByProform, [&](const auto& ofProform) {
		return std::ranges::any_of(ofProform.second, [&](const CGraphNonTreeLink* link) {
			return link->PassesThrough(position) && link->IsOfType(type) && !dropped.contains(link);
		});
	});
}

void CGraphControlChecker::forgetAllLinks()
{
	liveLinkCount = 0;
	LinksByProform.clear();
	LinksByParent.clear();
}

void CGraphControlChecker::RemoveDroppedLinks(const CLinkSet& dropped)
{
	// When no link would be left, clearing the indexes saves looking up each one.
	if (std::ssize(dropped) >= liveLinkCount) {
		forgetAllLinks();
		return;
	}
	for (const CGraphNonTreeLink* const link : dropped) {
		removeFromGraphLinkIndex(LinksByProform, *link->Proform, *link);
		// Only links with a parent are in the second index, and looking up another would fail the
		// check.
		if (link->ProformParent != nullptr)
			removeFromGraphLinkIndex(LinksByParent, *link->ProformParent, *link);
	}
	// A link counts once, although it may have been listed in two indexes.
	liveLinkCount -= static_cast<int>(dropped.size());
}

// Repeats until nothing changes: the marked links are removed, then those with a lost end are
// marked, which may refuse more constituents. If dropping L1 refuses P, the next round drops every
// link that is invalid without P. On return the set is empty, and the answer tells whether any
// link was removed.
bool CGraphControlChecker::PropagateDroppedLinks(CLinkSet& dropped)
{
	for (bool isAnyRemoved = false;;) {
		if (!dropped.empty()) {
			RemoveDroppedLinks(dropped);
			dropped.clear();
			isAnyRemoved = true;
		}
		// The flag is lowered before the links are checked, so a refusal during the check raises
		// it again and brings another round.
		if (!std::exchange(isChanged, false))
			return isAnyRemoved;
		for (const auto& [proform, links] : LinksByProform) {
			for (const CGraphNonTreeLink* const link : links) {
				if (!IsGraphLinkValid(*link))
					DropLink(dropped, *link);
			}
		}
	}
}

// --- Fillers that need a link of their own

// The slots that links of some type can serve in one way only: by a proform directly under the filler.
class CGraphControlChecker::CControllerPositions {
public:
	// For one type of link: the rough constituent that has the proform; none where the links differ.
	struct CProformParent {
		TNonTreeLinkType Type;
		const CGenericConstituent* Word;
	};
	// A position may have records for several types of link. A disputed one stays with an empty
	// word, which lets every filler pass.
	COrderedMap<CControlledPosition, CProformParent, CControlledPositionHash> Recorded;

	CControllerPositions(const CGraphControlChecker& checker, const CLinkSet& dropped)
		: checker(checker), dropped(dropped)
	{
	}

	// All are recorded before any is disputed, so that the order of the links doesn't matter.
	void CollectUniqueControllerPositions()
	{
		forEachPassage([this](const CGraphNonTreeLink& link, const CControlledPosition& position) {
			if (link.IsRequiredSlotControl() && attachesProformToFillerOf(link, position) && !find(position, link))
				Recorded.Add(position, {link.Model->GetModelType(), link.ProformParent->GenericConstituent});
		});
		// A link of the recorded type that goes through the position in another way disputes the
		// record. If one link has its proform under the word A and another under B, A is recorded
		// first and then cleared because of B. Two links under A leave it standing.
		forEachPassage([this](const CGraphNonTreeLink& link, const CControlledPosition& position) {
			CProformParent* const recorded = find(position, link);
			if (recorded != nullptr && !(attachesProformToFillerOf(link, position) &&
			                             link.ProformParent->GenericConstituent == recorded->Word))
				recorded->Word = nullptr;
		});
	}

	// A filler needs a link for each undisputed record of the position. Where nothing is recorded
	// it passes.
	bool CheckFillerAtOccurrence(const CPreciseConstituent& filler, const CControlledPosition& occurrence) const
	{
		return std::ranges::all_of(Recorded.ValuesOf(occurrence), [&](const CProformParent& recorded) {
			return recorded.Word == nullptr || HasLinkThroughOccurrence(filler, occurrence, recorded.Type);
		});
	}

private:
	// Both are references, so the checker and the set must outlive this object. A link added to
	// the set later is skipped from then on.
	const CGraphControlChecker& checker;
	const CLinkSet& dropped;

	// Visits each position of each link that still counts, so a link with three positions is
	// visited three times.
	template <class TVisit>
	void forEachPassage(TVisit visit) const
	{
		for (const auto& [proform, links] : checker.LinksByProform) {
			for (const CGraphNonTreeLink* const link : links) {
				if (dropped.contains(link) || (link->ProformParent != nullptr && !link->ProformParent->IsUsable()))
					continue;
				for (const CControlledPosition& position : link->ControlledPositions)
					visit(*link, position);
			}
		}
	}

	CProformParent* find(const CControlledPosition& position, const CGraphNonTreeLink& link)
	{
		for (CProformParent& recorded : Recorded.ValuesOf(position)) {
			if (link.IsOfType(recorded.Type))
				return &recorded;
		}
		return nullptr;
	}

	// The index by parent is used because the proform has to stand directly under this very
	// filler, not just under one with the same rough constituent.
	bool HasLinkThroughOccurrence(const CPreciseConstituent& filler, const CControlledPosition& occurrence,
	                              TNonTreeLinkType type) const
	{
		return std::ranges::any_of(linksAt(checker.LinksByParent, filler), [&](const CGraphNonTreeLink* link) {
			return link->IsOfType(type) && !dropped.contains(link) && link->HasUsableEnds() &&
			       link->PassesThrough(occurrence);
		});
	}
};

// A child that fills several positions is checked once, since the check goes over all its parents
// by itself. Those refused are only marked; their links go when the drops are next propagated.
void CGraphControlChecker::RestrictControllerPositions(const CLinkSet& dropped)
{
	CControllerPositions positions(*this, dropped);
	positions.CollectUniqueControllerPositions();

	CPreciseConstituentSet checked;
	for (const auto& [position, recorded] : positions.Recorded) {
		if (recorded.Word == nullptr)
			continue;
		for (const CPreciseFillerLink& filler : position.Constituent->Children[position.Slot].Fillers()) {
			CPreciseConstituent& child = *filler.Child;
			if (child.IsUsable() && checked.Add(child) && !CheckFillerAsProformParent(child, positions))
				refuseByPruning(child);
		}
	}
}

// Whether some parent keeps it; it is then taken from the others.
bool CGraphControlChecker::CheckFillerAsProformParent(CPreciseConstituent& filler,
                                                      const CControllerPositions& positions)
{
	// Parents that are no longer usable count neither way, so a filler with no usable parent is
	// refused. If it passes under A but not under B, it is kept and only its variants in B are
	// noted; if it passes nowhere, nothing is noted.
	bool isKept = false;
	CShortArray<const CPreciseChildSlot*, 8> lost;
	for (const auto& [parent, slot] : Marks[filler].ParentOccurrences) {
		if (!parent->IsUsable())
			continue;
		if (positions.CheckFillerAtOccurrence(filler, {parent, slot}))
			isKept = true;
		else
			lost.push_back(&parent->Children[slot]);
	}
	if (!isKept)
		return false;

	// The variants are only noted here. They are replaced in detachFromDroppedFillerVariants, when
	// the filler itself is restricted.
	for (const CPreciseChildSlot* const slot : lost) {
		for (CPreciseFillerLink& variant : slot->Fillers()) {
			if (variant.Child == &filler)
				droppedFillerVariants.Add(&filler, &variant);
		}
	}
	return true;
}
