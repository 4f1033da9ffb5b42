// A dependent that conjuncts share stands in one of them, as a controller; the others have proforms in its place.

#include "semantics/structure/LinkEditing.h"

using namespace LinkEditing;

namespace {

// Counts the steps up to the root: the root itself gives 0, and a smaller number means a higher
// place. The node must not be null.
int countAncestorsOfEnd(const CConstituent* node)
{
	int count = 0;
	while ((node = node->Parent) != nullptr)
		++count;
	return count;
}

// Of equals the first.
CLinks::iterator findHighestProperLink(CLinks& links)
{
	// A link counts as high as its higher end: ends with 3 and 5 ancestors give 3. Improper links
	// get INT_MAX and so lose to a proper one; if the minimum is still improper, there is no
	// proper link.
	const auto highest = std::ranges::min_element(links, {}, [](const CLink& link) {
		return link.IsImproperLink ? INT_MAX
		                           : std::min(countAncestorsOfEnd(link.Proform), countAncestorsOfEnd(link.Controller));
	});
	return highest != links.end() && !highest->IsImproperLink ? highest : links.end();
}

// The further conjuncts of a shared coordination follow its first one.
void gatherSharedConjuncts(const CCommonChildLinkGroup& group)
{
	// Swaps exchange the places of nodes but leave the pointers in the group alone. So this has to
	// run again whenever the first controller has moved, or the other controllers would stay
	// behind in its former place.
	const CLink& first = group.ChainLinks.front();
	for (const CLink& link : group.SameProformLinks) {
		Verify(link.Proform == first.Proform, "a link of a group has another proform");
		MoveBeforeSibling(*link.Controller, *first.Controller);
	}
}

// Neighbours in the chain are exchanged until all are in the order of their conjuncts.
void sortCommonChildGroup(CSemanticStructureTransformer& transformer, const CCommonChildLinkGroup& group)
{
	const CLinks& chain = group.ChainLinks;
	// If the first pair stands the wrong way round, the whole chain is taken to run backwards and
	// is turned at once; the passes below put right what is still out of order.
	if (transformer.IsProformBeforeController(chain.front()))
		transformer.ReverseCommonChildGroup(group);
	bool hasSwapped = true;
	for (std::size_t pass = 0; hasSwapped; ++pass) {
		// Keeps a chain that can't be ordered from being swapped forever. One link may need two
		// passes, one that swaps and one that finds nothing left to do.
		Verify(pass <= chain.size() * chain.size(), "the copies of a shared dependent can't be put in order");
		hasSwapped = false;
		for (const CLink& link : chain) {
			if (!transformer.IsProformBeforeController(link))
				continue;
			transformer.SwapLinkedNodes(*link.Controller, *link.Proform);
			if (&link == &chain.front())
				gatherSharedConjuncts(group);
			hasSwapped = true;
		}
	}
}

// One of two nodes that are about to exchange their places.
struct CSwappedNode {
	CConstituent& Node;
	// Its links to controllers beside it.
	CArray<CLink*> ClassLinks = {};
	CArray<CLink*> OtherLinks = {};

	// The subtree of the parent counts as the conjunct, so the answer depends on where the node
	// stands now. That is why links are noted before the nodes move.
	bool HasInConjunct(const CConstituent& other) const { return Node.Parent->IsAncestorOrSelfOf(other); }
	// In its conjunct, but not in what goes with it.
	bool HasBeside(const CConstituent& other) const { return HasInConjunct(other) && !Node.IsAncestorOrSelfOf(other); }
};

// A link between a node and something beside it belongs to the conjunct rather than to the node. What that means for
// each link is noted before the nodes move, and carried out afterwards.
class CLinkedNodesSwap {
public:
	CLinkedNodesSwap(CConstituent& first, CConstituent& second) : first{first}, second{second} {}

	// Needed for each live link before CarryOut. Controllers are changed here at once, while
	// proforms are only remembered, because both nodes must be known before it is clear whether
	// they exchange them. The remembered pointers lead into the link array, so no link may be
	// added or removed in between.
	void Note(CLink& link)
	{
		// Such a child goes along with its parent, and so arrives in the conjunct where its
		// controller is. This outweighs a second link that would keep it in place.
		if (isControlledFromOtherConjunct(link, first, second) || isControlledFromOtherConjunct(link, second, first))
			movingChildren.push_back(link.Proform);
		if (controlsBeside(link, first))
			link.Controller = &second.Node;
		else if (controlsBeside(link, second))
			link.Controller = &first.Node;
		else if (first.HasBeside(*link.Controller))
			noteControllerBeside(link, first);
		else if (second.HasBeside(*link.Controller))
			noteControllerBeside(link, second);
	}

	void CarryOut()
	{
		first.Node.SwapPositions(second.Node);
		// Class links change hands only if both nodes have some; otherwise the one node that has
		// its class from beside it would lose that source. The other links follow the class links,
		// or are exchanged if both nodes have such links.
		const bool bothHaveClassLinks = !first.ClassLinks.empty() && !second.ClassLinks.empty();
		if (bothHaveClassLinks)
			exchangeProforms(first.ClassLinks, second.ClassLinks);
		if (bothHaveClassLinks || (!first.OtherLinks.empty() && !second.OtherLinks.empty()))
			exchangeProforms(first.OtherLinks, second.OtherLinks);
		for (CConstituent* const child : stayingChildren) {
			// Each node still has its own children after the exchange of places, so a child that
			// stays is given to the other node, which now stands above its old place. A child
			// listed twice would be handed back again, hence AddOnce when it is noted.
			if (!IsAmong(child, movingChildren))
				(child->Parent == &first.Node ? second : first).Node.MoveChildHere(*child);
		}
	}

private:
	CSwappedNode first;
	CSwappedNode second;
	// Proforms under the two nodes: with a controller in their own conjunct, and with one in the other.
	CNodes stayingChildren;
	CNodes movingChildren;

	static bool isControlledFromOtherConjunct(const CLink& link, const CSwappedNode& parent, const CSwappedNode& other)
	{
		return link.Proform->Parent == &parent.Node && other.HasInConjunct(*link.Controller);
	}
	static bool controlsBeside(const CLink& link, const CSwappedNode& side)
	{
		return link.Controller == &side.Node && side.HasBeside(*link.Proform);
	}
	void noteControllerBeside(CLink& link, CSwappedNode& side)
	{
		if (link.Proform == &side.Node)
			(link.IsActiveClassReplicating() ? side.ClassLinks : side.OtherLinks).push_back(&link);
		else if (link.Proform->Parent == &side.Node)
			AddOnce(stayingChildren, link.Proform);
	}
	void exchangeProforms(const CArray<CLink*>& ofFirst, const CArray<CLink*>& ofSecond) const
	{
		for (CLink* const link : ofFirst)
			link->Proform = &second.Node;
		for (CLink* const link : ofSecond)
			link->Proform = &first.Node;
	}
};

bool haveClassesFromDifferentNodes(const CSemanticStructure& structure, CConstituent& first, CConstituent& second)
{
	// A node that is its own ultimate controller has no class from elsewhere and contradicts
	// nothing. Only two outside sources that differ count.
	const CConstituent* const firstSource = &structure.GetUltimateController(first);
	const CConstituent* const secondSource = &structure.GetUltimateController(second);
	return firstSource != &first && secondSource != &second && firstSource != secondSource;
}

} // namespace

void CSemanticStructureTransformer::ResolveCommonChildLinks()
{
	Verify(eraser == nullptr, "shared dependents can't be put in order while links wait to be removed");
	NormalizeCommonChildLinks();
	CArray<CCommonChildLinkGroup> groups;
	GroupCommonChildLinks(groups);
	for (const CCommonChildLinkGroup& group : groups)
		sortCommonChildGroup(*this, group);

	// The groups hold copies of the links, and without an eraser each link is in exactly one
	// group. So they fill the array again exactly, each chain in its order with its same-proform
	// links behind it.
	auto place = structure.CommonChildLinks.begin();
	for (const CCommonChildLinkGroup& group : groups) {
		place = std::ranges::copy(group.ChainLinks, place).out;
		place = std::ranges::copy(group.SameProformLinks, place).out;
	}
}

// Of two proper links with one controller, the later one is hung on the proform of the earlier. A
// to B, A to C and A to D first become A to B, B to C and B to D, and then B to D becomes C to D.
// The order in the array thus decides the order in the chain.
void CSemanticStructureTransformer::NormalizeCommonChildLinks()
{
	CLinks& links = structure.CommonChildLinks;
	if (links.size() < 2)
		return;
	CArray<CLink*> proper;
	ForEachLiveLink(TLinkArray::CommonChild, [&](CLink& link, int) {
		if (!link.IsImproperLink)
			proper.push_back(&link);
	});

	CConstituentSet rehung;
	// One pass may not do, since a link can be rehung on the controller of a link already passed.
	// With B to X, A to B and A to C, the last becomes B to C in the first pass and X to C in the
	// second.
	bool hasChanged = true;
	for (std::size_t pass = 0; hasChanged; ++pass) {
		Verify(pass <= links.size(), "a chain of links runs in a circle");
		hasChanged = false;
		for (auto earlier = proper.begin(); earlier != proper.end(); ++earlier) {
			const CLink& link = **earlier;
			for (CLink* const later : std::span(earlier + 1, proper.end())) {
				if (later->Controller == link.Controller && link.Proform != link.Controller) {
					later->Controller = link.Proform;
					rehung.insert(later->Proform);
					hasChanged = true;
				}
			}
		}
	}
	// The improper links of a rehung proform named further controllers beside its old one, and
	// don't fit the new one. This must come last, because the pointers in the list of proper links
	// lead into the array.
	RemoveLiveLinksIf(*this, TLinkArray::CommonChild,
	                  [&](const CLink& link) { return link.IsImproperLink && rehung.contains(link.Proform); });
}

void CSemanticStructureTransformer::GroupCommonChildLinks(CArray<CCommonChildLinkGroup>& groups) const
{
	groups.clear();
	CLinks rest;
	ForEachLiveLink(TLinkArray::CommonChild, [&](const CLink& link, int) { rest.push_back(link); });
	while (!rest.empty()) {
		const bool isTaken = TakeNextCommonChildGroup(rest, groups.emplace_back());
		Verify(isTaken, "a shared dependent has only improper links");
	}
}

bool CSemanticStructureTransformer::TakeNextCommonChildGroup(CLinks& links, CCommonChildLinkGroup& group)
{
	CLinks& chain = group.ChainLinks;
	chain.clear();
	group.SameProformLinks.clear();
	// Takes a link out of the list and puts it into the chain; the end iterator means that nothing
	// was found and stops the loops below. The copy comes first, as erasing invalidates the
	// iterator.
	const auto take = [&](CLinks::iterator link, CLinks::iterator place) {
		if (link == links.end())
			return false;
		chain.insert(place, *link);
		links.erase(link);
		return true;
	};
	const auto leadsToChain = [&](const CLink& link) {
		return !link.IsImproperLink && link.Proform == chain.front().Controller;
	};
	if (!take(findHighestProperLink(links), chain.end()))
		return false;
	// The highest link need not be the first of its chain, so the chain grows downwards from its
	// last proform and then upwards from its first controller. Each step shortens the list, so
	// even a circle comes to an end.
	while (take(std::ranges::find(links, chain.back().Proform, &CLink::Controller), chain.end())) {
	}
	while (take(std::ranges::find_if(links, leadsToChain), chain.begin())) {
	}

	// This has to wait until the chain is complete, because its first link may have changed on the
	// way up.
	const auto hasSameProform = [&](const CLink& link) { return link.Proform == chain.front().Proform; };
	std::ranges::copy_if(std::views::reverse(links), std::back_inserter(group.SameProformLinks), hasSameProform);
	std::erase_if(links, hasSameProform);
	return true;
}

bool CSemanticStructureTransformer::IsProformBeforeController(const CLink& link) const
{
	Verify(link.Controller->Parent != nullptr && link.Proform->Parent != nullptr, "a shared dependent has no parent");
	// The search starts from the parents, so the fork lies strictly above both ends and each of
	// them has a branch below it.
	const CConstituent* const fork = link.Controller->Parent->FindCommonAncestor(*link.Proform->Parent);
	Verify(fork != nullptr && structure.Root->IsAncestorOrSelfOf(*fork), "a shared dependent lies outside the tree");
	const CConstituent* const withController = FindBranch(fork, link.Controller);

	CNodes conjuncts;
	structure.GetConjunctionChain(*withController, conjuncts);
	// Only conjuncts before the branch of the controller are looked at. A proform in the same
	// branch, in a later conjunct or outside the chain gives false.
	return IsAmong(FindBranch(fork, link.Proform), {conjuncts.begin(), std::ranges::find(conjuncts, withController)});
}

void CSemanticStructureTransformer::SwapLinkedNodes(CConstituent& controller, CConstituent& proform)
{
	Verify(controller.Parent != nullptr && proform.Parent != nullptr, "a shared dependent has no parent");
	CLinkedNodesSwap swap(controller, proform);
	// Common-child links are left as they are: controller and proform keep their roles and only
	// change places, which is what turns their order round.
	ForEachLiveLink(TLinkArray::NonTree, [&](CLink& link, int) { swap.Note(link); });
	swap.CarryOut();
}

void CSemanticStructureTransformer::ReverseCommonChildGroup(const CCommonChildLinkGroup& group)
{
	const CLinks& chain = group.ChainLinks;
	Verify(!chain.empty(), "a group without links");
	// Exchanges the nodes from both ends inwards. For A, B, C and D, joined by three links, A
	// changes with D and then B with C, which are the two ends of the middle link. With two links
	// the middle node stays.
	for (int front = 0, back = static_cast<int>(chain.size()) - 1; front <= back; ++front, --back)
		SwapLinkedNodes(*chain[front].Controller, *chain[back].Proform);
	gatherSharedConjuncts(group);
}

// For synthesis, which decides anew what is shared.

void CSemanticStructureTransformer::ConvertToCommonChildLink(int index, CLinks& improperLinks)
{
	Verify(index >= 0 && index < std::ssize(structure.NonTreeLinks) && IsLive(index, TLinkArray::NonTree),
	       "no such link");
	// The proper link goes in first and its improper ones directly behind it. They are taken out
	// of the caller's list, so that they can't be added a second time.
	const CConstituent* const proform = structure.CommonChildLinks.emplace_back(structure.NonTreeLinks[index]).Proform;
	for (const CLink& link : std::views::reverse(improperLinks)) {
		Verify(link.IsImproperLink, "a proper link among the improper ones");
		if (link.Proform == proform)
			structure.CommonChildLinks.push_back(link);
	}
	std::erase_if(improperLinks, [&](const CLink& link) { return link.Proform == proform; });
	RemoveNonTreeLink(index);
}

bool CSemanticStructureTransformer::ReplaceCommonChildController(const CConstituent& oldController,
                                                                 CConstituent& newController)
{
	Verify(eraser == nullptr, "a shared dependent can't be replaced while links wait to be removed");
	CLink* const first = FindLink(structure.CommonChildLinks, &CLink::Controller, &oldController);
	if (first == nullptr)
		return false;
	first->Controller = &newController;
	const auto dropOtherControllers = [&](const CLink& shared) {
		std::erase_if(structure.NonTreeLinks, [&](const CLink& link) { return link.Proform == shared.Proform; });
	};
	dropOtherControllers(*first);
	// The walk begins below the first link, so that one is treated separately above. Only non-tree
	// links are erased meanwhile, and the pointer to the first link stays valid.
	ForEachLinkAlong(structure.CommonChildLinks, first->Proform, &CLink::Controller, &CLink::Proform,
	                 dropOtherControllers);
	return true;
}

bool LiftCommonChildLink(CSemanticStructure& structure, std::int32_t id, CConstituentSet& proformChildren)
{
	CLinks& links = structure.CommonChildLinks;
	const auto link = std::ranges::find(links, id, &CLink::ID);
	if (link == links.end())
		return false;
	CConstituent* const controller = link->Controller->Parent;
	CConstituent* const proform = link->Proform->Parent;
	Verify(controller != nullptr && proform != nullptr, "a shared dependent has no parent");
	// Siblings have one parent, which the link would join with itself. A parent that already
	// controls a common child would get a second link, and the chain would fork.
	if (controller == proform || FindLink(links, &CLink::Controller, controller) != nullptr)
		return false;
	// An improper link only adds a further controller, so its proform may well have one already. A
	// proper link must be the first for its proform, and must not bring together two classes from
	// different sources.
	if (!link->IsImproperLink && (FindLink(links, &CLink::Proform, proform) != nullptr ||
	                              haveClassesFromDifferentNodes(structure, *controller, *proform)))
		return false;

	// Reached only when the link is really lifted; on every refusal both the link and the set stay
	// unchanged.
	for (const CConstituentChild& entry : proform->Children)
		proformChildren.insert(entry.Child);
	link->Controller = controller;
	link->Proform = proform;
	return true;
}
