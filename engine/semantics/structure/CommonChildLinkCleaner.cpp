/*
 * Works out which links of a proform are improper, so that its class comes through one of them
 * where several compete. Conjunction links are first turned into two maps that give each conjunct
 * its place in its chain and in its segment. The flags of non-tree links are then set by the
 * chain, those of common child links by the segment, and last a non-tree link gives way to a
 * common child link for the same proform. The other methods find the copies of a node and tell
 * whether a link joins neighbouring conjuncts; the latter reads the flags, so these must be up to
 * date.
 */
#include "semantics/structure/CommonChildLinkCleaner.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/LinkEditing.h"

using namespace LinkEditing;

namespace {

using CConjunctPlaces = CCommonChildLinkCleaner::CConjunctPlaces;

bool joinsHomogeneousConjuncts(const CConjunctionLink& link)
{
	// A link without a model or a rule counts as not homogeneous, which ends a segment.
	return link.Model != nullptr && link.Model->Rule != nullptr && link.Model->Rule->IsHomogeneous();
}

// The lowest conjunct around the first node whose parent has the second one below it decides.
bool liesInEarlierConjunct(const CConstituent& first, CConstituent& second, const CConjunctPlaces& chainOf)
{
	for (const CConstituent* conjunct = &first; conjunct != nullptr; conjunct = conjunct->Parent) {
		const auto place = chainOf.find(conjunct);
		const CConstituent* const sibling = place != chainOf.end() ? FindBranch(conjunct->Parent, &second) : nullptr;
		if (sibling == nullptr)
			continue;
		// The first sibling found settles the matter, and the climb doesn't go on. With conjuncts
		// A and B at indexes 0 and 1, a node below A is earlier than one below B; two nodes below
		// the same conjunct have equal indexes, so neither is earlier.
		const auto other = chainOf.find(sibling);
		return other != chainOf.end() && other->second.First == place->second.First &&
		       place->second.Index < other->second.Index;
	}
	return false;
}

void chooseProperNonTreeLinks(CLinks& links, const CConjunctPlaces& chainOf)
{
	CSemanticStructureTransformer::CClassSources sources;
	for (CLink& link : links) {
		// All old flags must be gone before links are compared, or a result of an earlier run
		// would decide this one.
		link.IsImproperLink = false;
		if (link.IsClassReplicating)
			sources.Add(link.Proform, link.Controller);
	}
	for (auto link = links.begin(); link != links.end(); ++link) {
		// The link itself can lose to a rival, so its state is tested again before each further
		// one.
		for (auto rival = link + 1; rival != links.end() && link->IsActiveClassReplicating(); ++rival) {
			if (rival->Proform != link->Proform || !rival->IsActiveClassReplicating() ||
			    CSemanticStructureTransformer::HasSingleClassSource(*link->Proform, sources))
				continue;
			// Where conjunct order doesn't favour the first link, it is the one that loses, so the
			// later link in the list wins.
			const auto loser = liesInEarlierConjunct(*link->Controller, *rival->Controller, chainOf) ? rival : link;
			loser->IsImproperLink = true;
		}
	}
}

void preferCommonChildLinks(const CSemanticStructureTransformer& transformer)
{
	CLinks& links = transformer.GetLinks(TLinkArray::NonTree);
	const CLinks& shared = transformer.GetLinks(TLinkArray::CommonChild);
	if (links.empty() || shared.empty())
		return;
	const CSemanticStructureTransformer::CClassSources sources = transformer.CollectClassSources();
	for (CLink& link : links) {
		const auto isRival = [&](const CLink& other) {
			return other.Proform == link.Proform && other.IsActiveClassReplicating();
		};
		// Only an active common child link displaces this one, so the flags of the common child
		// links must be set before.
		if (link.IsActiveClassReplicating() && std::ranges::any_of(shared, isRival) &&
		    !transformer.HasSingleClassSource(*link.Proform, sources))
			link.IsImproperLink = true;
	}
}

CConstituent& getProperControllerOfCopy(const CSemanticStructureTransformer& transformer, const CConstituent& proform)
{
	CConstituent* controller = nullptr;
	transformer.ForEachLiveLink(TLinkArray::CommonChild, [&](const CLink& link, int) {
		if (link.Proform == &proform && !link.IsImproperLink) {
			// Exactly one proper link is required, so neither the order of the links nor chance
			// decides which controller is returned.
			Verify(controller == nullptr, "the copy of a shared dependent has several proper links");
			controller = link.Controller;
		}
	});
	Verify(controller != nullptr, "a shared dependent has only improper links");
	return *controller;
}

} // namespace

bool CCommonChildLinkCleaner::IsJoiningConjuncts(const CLink& link) const
{
	// The proper partner is looked up for improper links only; a proper link goes straight to the
	// test of the parents.
	if (link.IsImproperLink && &structure.GetConjunctionChainHead(getProperControllerOfCopy(
								   transformer, *link.Proform)) != &structure.GetConjunctionChainHead(*link.Controller))
		return false;
	const CConstituent* const one = link.Controller->Parent;
	const CConstituent* const other = link.Proform->Parent;
	return std::ranges::any_of(structure.ConjunctionLinks, [&](const CConjunctionLink& conjunction) {
		return (conjunction.Head == one && conjunction.Conjunct == other) ||
		       (conjunction.Head == other && conjunction.Conjunct == one);
	});
}

void CCommonChildLinkCleaner::CollectCopies(CConstituent& node, CNodes& copies) const
{
	if (IsAmong(&node, copies))
		return;
	// Entered before the links are followed, so that a circle of links comes to an end. A node
	// already in the list is not followed again.
	copies.push_back(&node);
	transformer.ForEachLiveLink(TLinkArray::CommonChild, [&](const CLink& link, int) {
		if (link.Controller == &node)
			CollectCopies(*link.Proform, copies);
	});
	transformer.ForEachLiveLink(TLinkArray::NonTree, [&](const CLink& link, int) {
		if (link.Controller == &node && link.Type == TNonTreeLinkType::Movement)
			CollectCopies(*link.Proform, copies);
	});
}

void CCommonChildLinkCleaner::BuildConjunctionMaps(CConjunctPlaces& chainOf, CConjunctPlaces& segmentOf) const
{
	chainOf.clear();
	segmentOf.clear();
	const auto sharesSlotWithNext = [&](const CConstituent* conjunct) {
		const CConjunctionLink* const link = FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, conjunct);
		return link != nullptr && joinsHomogeneousConjuncts(*link);
	};
	CNodes chain;
	for (const CConjunctionLink& link : structure.ConjunctionLinks) {
		// A chain is walked whole from whichever of its links comes first, so its other links have
		// nothing to add.
		if (chainOf.contains(link.Head))
			continue;
		structure.GetConjunctionChain(*link.Head, chain);
		for (int i = 0, segmentBegin = 0; i < std::ssize(chain); ++i) {
			chainOf[chain[i]] = {chain.front(), i};
			const bool goesOn = sharesSlotWithNext(chain[i]);
			// A conjunct gets a segment only if it shares its slot with a neighbour. In a chain A,
			// B, C where only A and B are joined homogeneously, A gets index 0 and B index 1 in
			// the segment of A, while C gets none.
			if (goesOn || segmentBegin < i)
				segmentOf[chain[i]] = {chain[segmentBegin], i - segmentBegin};
			if (!goesOn)
				segmentBegin = i + 1;
		}
	}
}

void CCommonChildLinkCleaner::ComputeImproperFlags()
{
	if (structure.NonTreeLinks.empty() && structure.CommonChildLinks.empty())
		return;
	CConjunctPlaces chainOf, segmentOf;
	BuildConjunctionMaps(chainOf, segmentOf);
	chooseProperNonTreeLinks(structure.NonTreeLinks, chainOf);
	for (CLink& link : structure.CommonChildLinks) {
		const auto place = segmentOf.find(link.Controller);
		// The first conjunct of a segment keeps the proper link and the later ones get improper
		// links. A controller outside any segment has a proper link.
		link.IsImproperLink = place != segmentOf.end() && place->second.Index > 0;
	}
	preferCommonChildLinks(transformer);
}
