// The order in which references are realised, and what becomes of shared dependents meanwhile.

#include "synthesis/control/ReferentialControlSynthesizer.h"

#include "dictionary/forms/SurfaceSlot.h"

using CLinks = CSemanticStructure::CNonTreeLinks;

void CControlSynthesizer::SynthesizeReferentialControl() { CReferentialControlSynthesizer(*this).Synthesize(); }

CReferentialControlSynthesizer::CReferentialControlSynthesizer(CControlSynthesizer& control) : control(control)
{
	Verify(control.Hypothesis.Constituent->Parent == nullptr, "references are realised in whole sentences only");
	CollectSurfaceOrder(*control.Hypothesis.Constituent);
}

void CReferentialControlSynthesizer::Synthesize()
{
	CStructureLinksEraser& eraser = control.Eraser;
	// A mark from before would be carried out by the first RemoveMarkedLinks below, which could
	// shift the links and make firstConverted wrong.
	Verify(eraser.NonTreeLinks.IsEmpty() && eraser.ExternalNonTreeLinks.IsEmpty() &&
	           eraser.CommonChildLinks.IsEmpty() && eraser.ConjunctionLinks.IsEmpty(),
	       "links wait to be removed before references are realised");
	// Converted links are appended, so they are found again from this index on.
	const int firstConverted = static_cast<int>(structure.NonTreeLinks.size());
	CLinks savedImproperLinks;
	convertCommonChildLinks(savedImproperLinks);
	eraser.RemoveMarkedLinks();
	// The chains were built from the links that have just been removed.
	control.CommonChildChains = CCommonChildChains(structure);

	for (int i = 0; i < std::ssize(structure.ExternalNonTreeLinks); ++i) {
		const CSemanticStructureExternalNonTreeLink& link = structure.ExternalNonTreeLinks[i];
		if (link.Model == nullptr && !eraser.ExternalNonTreeLinks.Contains(i))
			SynthesizeReferentialLink(CNonTreeLinkTemplate(link), TExchange::Never);
	}
	// The order is a list of indexes, so links may only be marked during this loop and removed
	// after it. A link marked meanwhile, by the realisation of another one, is passed over.
	for (const int i : OrderReplicatingLinks()) {
		const CLink& link = structure.NonTreeLinks[i];
		if (!eraser.NonTreeLinks.Contains(i))
			SynthesizeReferentialLink(CNonTreeLinkTemplate(link), link.Type == TNonTreeLinkType::CommonChild
			                                                          ? TExchange::Possible
			                                                          : TExchange::Never);
	}

	CSemanticStructureTransformer transformer(structure, &eraser);
	// Converted links that have got no model become shared dependents again, together with the
	// improper links saved for them.
	for (int i = static_cast<int>(structure.NonTreeLinks.size()) - 1; i >= firstConverted; --i) {
		if (structure.NonTreeLinks[i].Model == nullptr && !eraser.NonTreeLinks.Contains(i))
			transformer.ConvertToCommonChildLink(i, savedImproperLinks);
	}
	eraser.RemoveMarkedLinks();
	control.Hypothesis.FilterGrammarValues();
}

// ==== Shared dependents

void CReferentialControlSynthesizer::convertCommonChildLinks(CLinks& savedImproperLinks)
{
	for (int i = static_cast<int>(structure.CommonChildLinks.size()) - 1; i >= 0; --i) {
		const CLink& link = structure.CommonChildLinks[i];
		// If another link already gives the dependent its class, the conversion would add a second
		// source, so the link stays as it is.
		const auto givesItsClass = [&](const CLink& other) {
			return other.Proform == link.Proform && other.IsActiveClassReplicating();
		};
		if (!control.Eraser.CommonChildLinks.Contains(i) && !link.IsImproperLink && link.Model == nullptr &&
		    std::ranges::none_of(structure.NonTreeLinks, givesItsClass))
			convertCommonChildLink(i, savedImproperLinks);
	}
}

void CReferentialControlSynthesizer::convertCommonChildLink(int index, CLinks& savedImproperLinks)
{
	const CLinks& links = structure.CommonChildLinks;
	// The link is copied before the loop removes it along with the others of the same dependent.
	structure.NonTreeLinks.push_back(links[index]);
	CSemanticStructureTransformer transformer(structure, &control.Eraser);
	for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
		if (links[i].Proform != links[index].Proform)
			continue;
		// Exactly the converted link is proper. The improper ones are set aside, because they are
		// needed if it is turned back later.
		Verify(links[i].IsImproperLink == (i != index), "a shared dependent has its class from two nodes");
		if (i != index)
			savedImproperLinks.push_back(links[i]);
		transformer.RemoveCommonChildLink(i);
	}
}

// ==== The order of links

CArray<int> CReferentialControlSynthesizer::OrderReplicatingLinks() const
{
	const CLinks& links = structure.NonTreeLinks;
	CArray<int> selected;
	// For each proform, how many of the selected links to it are not yet in the order; a link
	// waits until its controller has no such links left.
	CHashMap<const CConstituent*, int> openControllerCounts;
	for (int i = 0; i < std::ssize(links); ++i) {
		if (links[i].Model != nullptr || !links[i].IsActiveClassReplicating() ||
		    control.Eraser.NonTreeLinks.Contains(i))
			continue;
		selected.push_back(i);
		++openControllerCounts[links[i].Proform];
	}

	// The start is made by controllers that are no proform of a selected link. If link 0 leads
	// from B to C and link 1 from A to B, only A is one: link 1 is ordered, the count of B falls
	// to 0, B follows, and the result is 1, 0.
	CArray<const CConstituent*> controllers;
	for (const int i : selected) {
		const CConstituent* const controller = links[i].Controller;
		if (!openControllerCounts.contains(controller))
			AddOnce(controllers, controller);
	}
	CArray<int> ordered;
	// The list grows while it is walked, so the loop needs an index and must read the size anew
	// each time.
	for (std::size_t next = 0; next < controllers.size(); ++next) {
		const CConstituent* const controller = controllers[next];
		const std::size_t first = ordered.size();
		for (const int i : selected) {
			if (links[i].Controller != controller)
				continue;
			ordered.push_back(i);
			if (--openControllerCounts[links[i].Proform] == 0)
				controllers.push_back(links[i].Proform);
		}
		// Only the links of this controller are sorted among themselves; the order between
		// controllers must stay.
		SortLinksByDistance(std::span(ordered).subspan(first));
	}
	// The others run in circles.
	const std::size_t reachedCount = ordered.size();
	// Links in a circle never get a controller with a count of 0 and are added in their original
	// order. The span is made anew each time, because push_back may move the array.
	for (const int i : selected) {
		const auto reached = std::span(ordered).first(reachedCount);
		if (std::ranges::find(reached, i) == reached.end())
			ordered.push_back(i);
	}
	return ordered;
}

static int getDepth(const CConstituent* node)
{
	// The node itself counts, so a root has depth 1.
	int depth = 0;
	for (; node != nullptr; node = node->Parent)
		++depth;
	return depth;
}

// How many steps lead from one end to the other in the tree.
static int GetLinkTreeDistance(const CSemanticStructureNonTreeLink& link)
{
	// With depths 4 and 3 and a common ancestor at depth 2, the distance is 4 + 3 - 2 * 2 = 3
	// steps.
	return getDepth(link.Proform) + getDepth(link.Controller) -
	       2 * getDepth(link.Proform->FindCommonAncestor(*link.Controller));
}

void CReferentialControlSynthesizer::SortLinksByDistance(std::span<int> links) const
{
	// Nearer proforms come first; the sort is stable, so links of equal distance keep their order.
	if (links.size() > 1)
		std::ranges::stable_sort(links, {}, [&](int i) { return GetLinkTreeDistance(structure.NonTreeLinks[i]); });
}

// ==== The order of words

void CReferentialControlSynthesizer::CollectSurfaceOrder(const CConstituent& node)
{
	const auto collect = [&](auto isWanted) {
		for (const CConstituentChild& entry : node.Children) {
			if (isWanted(entry, entry.Child->IsSubtreeTriviallyModelled()))
				CollectSurfaceOrder(*entry.Child);
		}
	};
	const auto isInternal = [](const CSurfaceSlotInstance* slot) {
		return slot != nullptr && slot->GetSlot().IsOfInternalClass();
	};
	// Children with words on the left come first, then the empty ones from either side, then those
	// in internal slots, then the node itself and at last those on the right. A left child L, an
	// empty child E and a right child R give L, E, node, R. Each child brings its whole subtree,
	// ordered in the same way.
	collect([](const CConstituentChild& entry, bool isEmpty) { return entry.IsLeft && !isEmpty; });
	collect([](const CConstituentChild&, bool isEmpty) { return isEmpty; });
	collect([&](const CConstituentChild& entry, bool isEmpty) {
		return !entry.IsLeft && !entry.IsRight && !isEmpty && isInternal(entry.SurfaceSlotRef);
	});
	surfaceOrder.push_back(&node);
	collect([](const CConstituentChild& entry, bool isEmpty) { return entry.IsRight && !isEmpty; });
}
