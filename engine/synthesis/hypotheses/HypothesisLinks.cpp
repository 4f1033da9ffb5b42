// What a hypothesis asks of the links of its structure, and which of them it drops.
//
// Links that lead out of a private tree keep their ends in another one, so nodes are compared by their IDs.

#include "semantics/structure/SemanticStructure.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/models/SynthesisModel.h"

using CLink = CSemanticStructureNonTreeLink;

static bool isProform(const CConstituent& node, const auto& link) { return link.Proform->ID == node.ID; }

// Follows the links from proform to controller. The answer is true once a node is the proform of
// an external link, or of an active, class replicating, non-elliptic link, that has no model of
// its own.
bool CConstituentHypothesis::ChainReachesLinkedNode(const CConstituent& node) const
{
	// A step follows one link, so a chain without repeats has at most this many. With two links
	// the passes 0, 1 and 2 are allowed, and a fourth means a circle.
	const std::size_t linkCount = Structure->NonTreeLinks.size() + Structure->CommonChildLinks.size();
	const CConstituent* next = &node;
	for (std::size_t steps = 0; next != nullptr; ++steps) {
		Verify(steps <= linkCount, "a chain of links runs in a circle");
		// Emptying the pointer ends the loop unless a link below sets it again.
		const CConstituent& current = *std::exchange(next, nullptr);
		for (const CSemanticStructureExternalNonTreeLink& link : Structure->ExternalNonTreeLinks) {
			if (link.Model == nullptr && isProform(current, link))
				return true;
		}
		for (const CLink& link : Structure->NonTreeLinks) {
			if (!link.IsActiveClassReplicating() || link.Type == TNonTreeLinkType::Elliptic ||
			    !isProform(current, link))
				continue;
			if (link.Model == nullptr)
				return true;
			next = link.Controller;
		}
		// Comes after the other links, so a common child link decides where the chain goes on if
		// both kinds start at this node.
		for (const CLink& link : Structure->CommonChildLinks) {
			if (!link.IsImproperLink && isProform(current, link))
				next = link.Controller;
		}
	}
	return false;
}

// A shared dependent has the class of the conjunct's one, whatever other links say.
const CSemanticClass* CConstituentHypothesis::findReplicatedClass() const
{
	for (const CSemanticStructure::CNonTreeLinks* const links :
	     {&Structure->CommonChildLinks, &Structure->NonTreeLinks}) {
		for (const CLink& link : *links) {
			// A controller without a model doesn't count, and the search goes on to the next link.
			if (link.IsActiveClassReplicating() && isProform(*Constituent, link) && link.Controller->Model != nullptr)
				return link.Controller->Class;
		}
	}
	return nullptr;
}

// Goes to the end of the chain: with links from A to B and from B to C, node A gets the paradigm
// of C. The result is null if no link starts at the node or the last controller has no model. The
// limit on steps makes even a circle end.
const CSyntParadigm* CConstituentHypothesis::findCommonChildParadigm() const
{
	const CSemanticStructure::CNonTreeLinks& links = Structure->CommonChildLinks;
	const CConstituent* node = Constituent;
	for (std::size_t steps = 0; steps < links.size(); ++steps) {
		const auto link =
			std::ranges::find(links, node->ID, [](const CLink& candidate) { return candidate.Proform->ID; });
		if (link == links.end())
			break;
		node = link->Controller;
	}
	return node->ID != Constituent->ID && node->Model != nullptr ? node->Model->SyntParadigm : nullptr;
}

// Dropped are the nodes found under the old node but no longer under the present one. One dropped
// end is enough to remove a link, which would otherwise lead to a node outside the tree.
void CConstituentHypothesis::RemoveLinksOfDroppedNodes(const CConstituent& oldNode)
{
	CConstituentIdMap kept;
	Constituent->AddSubtreeToIdMap(kept);
	CHashSet<std::int32_t> dropped;
	const auto collect = [&](const auto& self, const CConstituent& node) -> void {
		if (!kept.contains(node.ID))
			dropped.insert(node.ID);
		for (const CConstituentChild& entry : node.Children)
			self(self, *entry.Child);
	};
	collect(collect, oldNode);
	if (dropped.empty())
		return;

	const auto isDropped = [&](const CConstituent* end) { return dropped.contains(end->ID); };
	for (CSemanticStructure::CNonTreeLinks* const links : {&Structure->NonTreeLinks, &Structure->CommonChildLinks})
		std::erase_if(*links, [&](const CLink& link) { return isDropped(link.Proform) || isDropped(link.Controller); });
	// Only the proform is tested, as the other end belongs to another tree.
	std::erase_if(Structure->ExternalNonTreeLinks, [&](const auto& link) { return isDropped(link.Proform); });
	std::erase_if(Structure->ConjunctionLinks,
	              [&](const auto& link) { return isDropped(link.Head) || isDropped(link.Conjunct); });
}
