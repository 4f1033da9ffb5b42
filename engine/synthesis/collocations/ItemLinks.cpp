/*
 * Finds the nodes that realise each target item and turns the links between items into non-tree
 * links between nodes. Nodes are gathered from the translations of the children and from matches
 * of additional items. Words whose partner has no node are then removed, and links are planned for
 * the rest. The planned links wait in a list of their own until the whole set has passed the test
 * for circles and competing classes; only then do they enter the structure, and open proforms get
 * a class.
 */
#include "synthesis/collocations/ItemLinks.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/CollocationChecker.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/LinkedConstituents.h"
#include "semantics/translations/Translation.h"

// Words may already have been deleted when the answer is false, though no link was added. The
// gathered nodes and planned links are not cleared afterwards, so a linker serves for one call.
bool CItemLinker::ApplyItemLinks(const CTranslation& translation, TForce force)
{
	const CCollocationItem* const root = translation.GetTargetItem();
	if (root == nullptr || (root->IsRoot() && !root->HasChildren() && root->GetAdditionalChildren().empty()))
		return true;
	collectLinkedItems(constituent, *root);
	addRealizer(*root, constituent);
	return linkedItems.empty() || createItemLinks(force);
}

// ==== Which nodes stand for which items

void CItemLinker::addRealizer(const CCollocationItem& item, CConstituent& node)
{
	realizers.Add(&item, &node);
	if (item.GetLinkedItem() != nullptr)
		linkedItems.push_back(&item);
}

void CItemLinker::collectLinkedItems(CConstituent& node, const CCollocationItem& item)
{
	CDynamicBitSet usedChildren;
	for (int i = 0; i < node.ChildCount(); ++i) {
		CConstituent& child = node.GetChild(i);
		// A child belongs here if one of its translations has a target item directly below this
		// one. Deeper items are found by the recursion, which goes on from the child that realises
		// their parent.
		for (const CTranslation* const translation : child.Translations) {
			const CCollocationItem* const below = translation->GetTargetItem();
			if (below == nullptr || below->GetParent() != &item)
				continue;
			usedChildren.Add(i);
			addRealizer(*below, child);
			if (below->HasChildren() || !below->GetAdditionalChildren().empty())
				collectLinkedItems(child, *below);
		}
	}
	if (item.GetAdditionalChildren().empty())
		return;
	// Links are left out of the check, as this search runs before the new ones are made. Children
	// that already realise a regular item are handed over as used.
	const CCollocationChecker checker = {.Structure = &structure,
	                                     .Dictionary = &structure.Root->GetDictionary(),
	                                     .UseSemanticValue = true,
	                                     .CheckLinks = false};
	// No match is no failure: the additional items then merely have no nodes.
	if (const auto match = checker.MatchAdditionalItems(item, node, usedChildren))
		collectItemsFromMatch(*match);
}

void CItemLinker::collectItemsFromMatch(const CCollocationItemMatch& match)
{
	for (const CCollocationNodeMatch& node : match.NodeMatches) {
		// An item that makes no link is passed over, but the matches below it are still searched.
		if (node.Item->CreatesLink())
			addRealizer(*node.Item, *node.Constituent);
		std::ranges::for_each(node.ChildMatches, [this](const auto& below) { collectItemsFromMatch(below); });
	}
}

// Those that were not removed meanwhile.
auto CItemLinker::getRealizers(const CCollocationItem& item) const -> CNodes
{
	CNodes nodes;
	std::ranges::copy_if(realizers.ValuesOf(&item), std::back_inserter(nodes),
	                     [this](const CConstituent* node) { return structure.Root->IsAncestorOrSelfOf(*node); });
	return nodes;
}

// ==== The links

bool CItemLinker::createItemLinks(TForce force)
{
	// One of the two asking is enough. The linked item can be followed without a test, since
	// addRealizer lists only items that have one.
	if (force == TForce::IfAsked) {
		std::erase_if(linkedItems, [](const CCollocationItem* item) {
			return !item->CreatesLink() && !item->GetLinkedItem()->CreatesLink();
		});
	}
	if (!removeUnlinked(force))
		return false;
	for (const CCollocationItem* const item : linkedItems) {
		const CNodes proforms = getRealizers(*item), controllers = getRealizers(*item->GetLinkedItem());
		// Controllers may still be missing after removeUnlinked, for instance where the words were
		// kept because they are linked already. Such an item is skipped; findChainHead needs at
		// least one node.
		if (!controllers.empty() && !createLinks(*item, proforms, controllers))
			return false;
	}
	return commitNonTreeLinks();
}

// Words that lack what they stand for. Each may take with it what another one stands for.
bool CItemLinker::removeUnlinked(TForce force)
{
	CSemanticStructureTransformer transformer(structure);
	// If A stands for B, B for C, and C has no node, then B goes in the first round and A, which
	// now lacks B, in the second. Deleted words no longer show up in getRealizers, so the rounds
	// come to an end.
	for (bool isAnyRemoved = true; isAnyRemoved;) {
		isAnyRemoved = false;
		for (const CCollocationItem* const item : linkedItems) {
			const CCollocationItem& target = *item->GetLinkedItem();
			CNodes words = getRealizers(*item);
			// If links are always made, a missing target that itself creates links is no reason to
			// remove the word.
			if (words.empty() || !getRealizers(target).empty() || (force == TForce::Always && target.CreatesLink()))
				continue;
			if (item->IsObligatory())
				return false;
			// A word that is already the proform of a link has something to stand for and stays.
			// It does not count as removed either, or the loop would not end.
			std::erase_if(words, [this](const CConstituent* word) {
				return structure.FindNonTreeLinkByProform(*word) != CSemanticStructure::NoLink;
			});
			std::ranges::for_each(words, [&](CConstituent* word) { transformer.DeleteSubtree(*word); });
			isAnyRemoved |= !words.empty();
		}
	}
	return true;
}

// The one with which a chain of links through all the nodes begins; none if there is no such chain.
template <class TLink>
static CConstituent* findChainHead(const CArray<TLink>& links, LinkEditing::CNodeSpan nodes,
                                   CConstituent* TLink::*upperEnd, CConstituent* TLink::*lowerEnd)
{
	// The count is shared by both walks, which start at the first node. For B, A, C with A the
	// head of B and B the head of C, the way up reaches A (2), the way down C (3), and A is
	// returned. A single node is its own head. In a circle the count runs one past the number of
	// nodes, which gives null.
	std::size_t count = 1;
	const auto follow = [&](auto from, auto to) {
		CConstituent* reached = nodes.front();
		for (; count <= nodes.size(); ++count) {
			const TLink* const link = LinkEditing::FindLink(links, from, reached);
			if (link == nullptr || !LinkEditing::IsAmong(link->*to, nodes))
				break;
			reached = link->*to;
		}
		return reached;
	};
	CConstituent* const head = follow(lowerEnd, upperEnd);
	follow(upperEnd, lowerEnd);
	return count == nodes.size() ? head : nullptr;
}

bool CItemLinker::createLinks(const CCollocationItem& item, CNodeSpan proforms, CNodeSpan controllers)
{
	using CConjunctionLink = LinkEditing::CConjunctionLink;
	// A coordination is tried first, then a chain of common-child links. If the controllers form
	// neither, no single one can lead and the whole set of links is given up.
	CConstituent* const conjunctHead =
		findChainHead(structure.ConjunctionLinks, controllers, &CConjunctionLink::Head, &CConjunctionLink::Conjunct);
	CConstituent* const head = conjunctHead != nullptr ? conjunctHead
	                                                   : findChainHead(structure.CommonChildLinks, controllers,
	                                                                   &CLink::Controller, &CLink::Proform);
	if (head == nullptr)
		return false;
	addLinks(item, proforms, *head, false);
	if (conjunctHead == nullptr)
		return true;
	// With the coordinated controllers A, B and C, a proform gets a proper link to A and improper
	// ones to B and C. In a common-child chain the head alone is linked.
	for (CConstituent* const controller : controllers) {
		if (controller != head)
			addLinks(item, proforms, *controller, true);
	}
	return true;
}

// Only the first of several controllers gives its class.
void CItemLinker::addLinks(const CCollocationItem& item, CNodeSpan proforms, CConstituent& controller, bool isImproper)
{
	const CSemanticStructureTransformer transformer(structure);
	for (CConstituent* const proform : proforms) {
		const CLink link = {.Proform = proform,
		                    .Controller = &controller,
		                    .IsClassReplicating = item.IsLinkClassReplicating(),
		                    .IsImproperLink = isImproper};
		// Proper and improper links are told apart, so an existing proper link does not stop an
		// improper one to the same controller.
		if (!transformer.HasEquivalentLink(link, CSemanticStructureTransformer::TLinkArray::NonTree,
		                                   CSemanticStructureTransformer::TImproperFlag::Compared))
			newLinks.push_back(link);
	}
}

// ==== Taking them into the structure

using CClassSources = CSemanticStructureTransformer::CClassSources;

static void addClassSources(const CSemanticStructure::CNonTreeLinks& links, CClassSources& sources)
{
	for (const CSemanticStructureNonTreeLink& link : links) {
		if (link.IsActiveClassReplicating())
			sources.Add(link.Proform, link.Controller);
	}
}

// All nodes from which it has its class, the nearest first. In a circle it is one of them itself.
static CSemanticStructureTransformer::CNodes collectControllers(const CConstituent& node, const CClassSources& sources)
{
	CSemanticStructureTransformer::CNodes reached;
	const auto addControllersOf = [&](const CConstituent& proform) {
		for (CConstituent* const controller : sources.ValuesOf(&proform))
			AddOnce(reached, controller);
	};
	addControllersOf(node);
	// The list grows during the loop, hence the index. Each node is added only once, which ends
	// the search even in a circle.
	for (std::size_t i = 0; i < reached.size(); ++i)
		addControllersOf(*reached[i]);
	return reached;
}

bool CItemLinker::commitNonTreeLinks()
{
	CClassSources sources = CSemanticStructureTransformer(structure).CollectClassSources();
	addClassSources(newLinks, sources);
	// Old and new links are judged together, before the structure is touched. Each proform must
	// reach exactly one node that has no source itself: P to A to B passes with B, while P to both
	// A and B fails if neither has a source.
	for (const auto& [proform, controller] : sources) {
		const CNodes controllers = collectControllers(*proform, sources);
		const auto hasOwnClass = [&](const CConstituent* node) { return !sources.contains(node); };
		if (LinkEditing::IsAmong(proform, controllers) || std::ranges::count_if(controllers, hasOwnClass) != 1)
			return false;
	}
	// A way of several steps takes at least two new links. This must come before the new ones are
	// added, or they could be removed as shortcuts themselves.
	if (newLinks.size() > 1)
		removeShortcuts();
	for (const CLink& link : newLinks) {
		structure.NonTreeLinks.push_back(link);
		giveClassOfController(link);
	}
	return true;
}

// Links from a proform to what the new ones reach from it in several steps.
void CItemLinker::removeShortcuts()
{
	CClassSources sources;
	addClassSources(newLinks, sources);
	// With new links from P to A and from A to C, an old link from P to C goes. A new link
	// straight from P to C would not remove it, as the search starts beyond the first controller.
	std::erase_if(structure.NonTreeLinks, [&](const CLink& link) {
		return std::ranges::any_of(sources.ValuesOf(link.Proform), [&](const CConstituent* controller) {
			return LinkEditing::IsAmong(link.Controller, collectControllers(*controller, sources));
		});
	});
}

// A proform that was made for an item without a class waits for one.
void CItemLinker::giveClassOfController(const CLink& link)
{
	CConstituent& proform = *link.Proform;
	const auto isOpen = [](const CConstituent& node) {
		return node.Class->GetNumber() == node.GetDictionary().Header().ProformClass;
	};
	if (!isOpen(proform) || proform.Model != nullptr)
		return;
	const CConstituent* source = link.Controller;
	// Goes up from proform to proform until a node has a class of its own. It stops early where no
	// link leads on or the next controller lies outside the scope; the class of the last node
	// reached is then taken as it is.
	while (isOpen(*source)) {
		const CLink* const next = FindClassLink(structure, *source);
		if (next == nullptr || !scope.IsAncestorOrSelfOf(*next->Controller))
			break;
		source = next->Controller;
	}
	Verify(proform.SourceClass == nullptr, "a proform that was made for an expression has a source");
	proform.ChangeClass(source->Class);
}
