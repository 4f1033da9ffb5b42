/*
 * Groups the links of one set by the ends they have in common and records for each visited node
 * which links bear on it. The constructor first adds every link, exchanged for an equal one from
 * the shared list if there is one. Only then does it walk the trees, because a later link can
 * still join earlier groups. Get looks up what that walk stored.
 */
#include "syntax/links/LinksOfSubtrees.h"

namespace {

// Whether they do the same to the nodes at their ends.
bool areSameLink(const CBaseNonTreeLink& one, const CBaseNonTreeLink& other)
{
	// Only the total quality counts, so links whose components differ but give the same total are
	// the same here.
	const auto describe = [](const CBaseNonTreeLink& link) {
		return std::tuple(link.Model, link.Proform, link.ProformParent, link.ProformSlot, link.Quality.Total());
	};
	const auto describeController = [](const CPreciseNonTreeLink& link) {
		return std::tuple(link.Controller, link.ControllerParent, link.ControllerSlot, link.IsImproperLink);
	};
	const CPreciseNonTreeLink* const inner = one.AsPrecise();
	const CPreciseNonTreeLink* const otherInner = other.AsPrecise();
	if (describe(one) != describe(other) || (inner == nullptr) != (otherInner == nullptr))
		return false;
	return inner != nullptr ? describeController(*inner) == describeController(*otherInner)
	                        : one.AsExternal()->Controller == other.AsExternal()->Controller;
}

const CBaseNonTreeLink& findOrAddLink(const CBaseNonTreeLink& link, CArray<const CBaseNonTreeLink*>& knownLinks)
{
	const auto known =
		std::ranges::find_if(knownLinks, [&](const CBaseNonTreeLink* one) { return areSameLink(*one, link); });
	return known != knownLinks.end() ? **known : *knownLinks.emplace_back(&link);
}

} // namespace

CLinksOfSubtrees::CLinksOfSubtrees(const CPreciseConstituent& root, const CRequiredFillingMap& requiredFillers,
                                   const CNonTreeLinkSetResult& linkSet, CArray<const CBaseNonTreeLink*>& knownLinks)
	: requiredFillers(requiredFillers)
{
	for (const CPreciseNonTreeLink* const link : linkSet.Links)
		add(*link, knownLinks);
	for (const CPreciseExternalNonTreeLink* const link : linkSet.ExternalLinks)
		add(*link, knownLinks);

	// The root is walked last, so its entry stands where both walks reach a node.
	for (const CLinkWithEnds& entry : links) {
		if (entry.Link->AttachesProform())
			visit(*entry.Link->Proform);
	}
	visit(root);
}

const CLinksOfSubtrees::CLinks& CLinksOfSubtrees::Get(const CPreciseConstituent& constituent) const
{
	const CLinks* const found = linksByConstituent.Find(&constituent);
	Verify(found != nullptr, "a constituent is not in the tree of its links");
	return *found;
}

CLinksOfSubtrees::CLinkWithEnds::CLinkWithEnds(const CBaseNonTreeLink& link, int group) : Link(&link), Group(group)
{
	// Identities are kept, so links also meet at a constituent for which they point to different
	// nodes.
	const auto addEnd = [this](const CPreciseConstituent* end) {
		if (end != nullptr)
			Ends.push_back(end->OriginalConstituent);
	};
	addEnd(link.Proform);
	addEnd(link.ProformParent);
	const CPreciseNonTreeLink* const inner = link.AsPrecise();
	if (inner == nullptr)
		return;
	addEnd(inner->Controller);
	addEnd(inner->ControllerParent);
	if (const auto* const control = link.Model->As<CSlotControlModel>();
	    control != nullptr && control->RuleSlotFillerIdentity != NoConstituentIdentity)
		Ends.push_back(control->RuleSlotFillerIdentity);
	// Every child of the controller's parent becomes an end, which joins this link to all links
	// that end at one of them.
	if (link.SharesCommonChild()) { // with its conjuncts
		for (const CPreciseChildSlot& slot : inner->ControllerParent->Children)
			addEnd(&slot.Child());
	}
}

void CLinksOfSubtrees::add(const CBaseNonTreeLink& link, CArray<const CBaseNonTreeLink*>& knownLinks)
{
	CLinkWithEnds added(findOrAddLink(link, knownLinks), static_cast<int>(links.size()));
	for (const CLinkWithEnds& earlier : links) {
		// Copied, because the loop below overwrites earlier.Group too. A new link starts with its
		// index as group: after {1, 2} in group 0 and {3, 4} in group 1, a link with ends {2, 3}
		// starts group 2 and moves both to it.
		const int joined = earlier.Group;
		if (joined == added.Group || std::ranges::find_first_of(earlier.Ends, added.Ends) == earlier.Ends.end())
			continue;
		for (CLinkWithEnds& member : links) {
			if (member.Group == joined)
				member.Group = added.Group;
		}
	}
	links.push_back(std::move(added));
}

// Answers the groups of the links that have an end there.
CDynamicBitSet CLinksOfSubtrees::visit(const CPreciseConstituent& constituent)
{
	CDynamicBitSet groups;
	for (const CLinkWithEnds& entry : links) {
		if (entry.HasEnd(constituent.OriginalConstituent))
			groups.Add(entry.Group);
	}
	for (const CPreciseChildSlot& slot : constituent.Children)
		groups.Unite(visit(slot.Child()));
	for (const CRequiredFillingEntry& filler : requiredFillers.ValuesOf(constituent.OriginalConstituent))
		groups.Unite(visit(*filler.Constituent));

	// Taken after the recursive calls, since they add entries to the same map.
	CLinks& found = linksByConstituent[&constituent];
	found.clear();
	for (const CLinkWithEnds& entry : links) {
		if (groups.Contains(entry.Group))
			found.push_back(entry.Link);
	}
	// Under their parent conjuncts are narrowed to each other, so a node of one needs all the others to be the same.
	for (int pair = 0; pair + 1 < constituent.ChildCount(); ++pair) {
		// This replaces what the children's own visits stored, while nodes further down keep
		// theirs. With conjunctions after children 0 and 1, the pairs (0, 1) and (1, 2) cover all
		// three.
		if (constituent.Children[pair].HasConjunctionWithNext()) {
			for (const int conjunct : {pair, pair + 1})
				linksByConstituent[&constituent.GetChild(conjunct)] = found;
		}
	}
	return groups;
}
