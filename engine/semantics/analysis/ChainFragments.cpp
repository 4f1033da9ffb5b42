/*
 * Folds the fragments of each chain member into one, in a graph that has already been split. The
 * constructor rates fragments by the best tree that runs through them, ChooseChainFragments
 * records the winner for each member of an open chain, and RedirectChosenFragments walks the tree
 * to rewire links and merge. The choice must be complete before the walk, because each merge is
 * given the whole map of winners.
 */
#include "semantics/analysis/ChainFragments.h"

namespace {

// The links keep their ranks.
void redirectSlotToFragment(CPreciseConstituent& parent, int slot, CPreciseConstituent& chosen)
{
	for (CPreciseFillerLink& link : parent.Children[slot].Fillers()) {
		link.SemanticSlot = nullptr;
		// Keeps the sum of link and subtree as it was: if the old child had 10 and the chosen one
		// has 12, the link gets -2, and 12 - 2 is 10 again.
		link.LinkQuality.Add(TLinkComponent::SurfaceSlot, link.Child->BestSubtreeQuality - chosen.BestSubtreeQuality);
		link.Child = &chosen;
	}
	// All links of the slot now share one child and have no semantic slot, so variants that
	// differed only in these have become duplicates.
	parent.MergeFillerVariants(slot, parent.Children[slot].Head());
	parent.SortFillerVariants(slot);
}

class CChainFragmentMerger {
public:
	explicit CChainFragmentMerger(const CSemanticGraphSplitter& splitter) : splitter(splitter)
	{
		for (const CPreciseConstituent* const root : splitter.ResultRoots) {
			MapConstituentsToQualityLoss(*root, root->BestSubtreeQuality, bestTreeThrough);
			bestTree = std::max(bestTree, root->BestSubtreeQuality);
		}
	}

	// False when no chain is open.
	bool ChooseChainFragments(std::span<const CControlChain> chains)
	{
		const auto rate = [&](const CPreciseConstituent* fragment) { return getBestTreeThrough(*fragment); };
		for (const CControlChain& chain : std::views::filter(chains, &CControlChain::IsOpen)) {
			for (const CPreciseConstituent* const member : chain.Members) {
				const CPreciseConstituents& fragments = splitter.GetFragments(*member);
				Verify(!fragments.empty(), "a member of a chain has no fragment");
				chosen[member->OriginalConstituent] = *std::ranges::max_element(fragments, {}, rate);
			}
		}
		return !chosen.empty();
	}

	void RedirectChosenFragments(const CPreciseConstituent& constituent) const
	{
		const CPreciseConstituents& fragments = splitter.GetFragments(constituent);
		CPreciseConstituent* const own = findChosen(constituent);
		for (int slot = 0; slot < constituent.ChildCount(); ++slot) {
			// Merging does this for the fragments of a member.
			CPreciseConstituent* const ofChild = findChosen(constituent.GetChild(slot));
			// Redirecting precedes the recursion, so links are weighed by the subtree qualities
			// from before the child's own merge.
			if (own == nullptr && ofChild != nullptr) {
				for (CPreciseConstituent* const fragment : fragments)
					redirectSlotToFragment(*fragment, slot, *ofChild);
			}
			RedirectChosenFragments(constituent.GetChild(slot));
		}
		if (own != nullptr)
			mergeInto(*own, fragments);
		else
			std::ranges::for_each(fragments, &CPreciseConstituent::UpdateChildrenState);
	}

private:
	const CSemanticGraphSplitter& splitter;
	CPreciseConstituentMap<CQuality> bestTreeThrough;
	CQuality bestTree = ImpossibleQuality;
	CIdentityMap<CPreciseConstituent*> chosen;

	CQuality getBestTreeThrough(const CPreciseConstituent& fragment) const
	{
		const CQuality* const quality = bestTreeThrough.Find(&fragment);
		Verify(quality != nullptr, "a fragment is in no tree of the graph");
		return *quality;
	}
	CPreciseConstituent* findChosen(const CPreciseConstituent& constituent) const
	{
		CPreciseConstituent* const* const found = chosen.Find(constituent.OriginalConstituent);
		return found != nullptr ? *found : nullptr;
	}

	void mergeInto(CPreciseConstituent& kept, const CPreciseConstituents& fragments) const
	{
		for (CPreciseConstituent* const other : fragments) {
			// If the best tree of all has 20 and the best one through this fragment 17, its
			// content is merged with -3.
			if (other != &kept)
				kept.MergeFrom(*other, getBestTreeThrough(*other) - bestTree, chosen);
		}
		// The loop skips the kept fragment, yet its own links must lead to the chosen neighbours
		// too, so it is merged with itself at no loss.
		kept.MergeFrom(kept, {}, chosen);
		// Trees are drawn by the state, which must know of the new fillers.
		for (int slot = 0; slot < kept.ChildCount(); ++slot)
			kept.SortFillerVariants(slot);
		kept.UpdateChildrenState();
	}
};

} // namespace

void MergeChainFragments(const CSemanticGraphSplitter& splitter, const CPreciseConstituent& tree,
                         std::span<const CControlChain> chains)
{
	CChainFragmentMerger merger(splitter);
	if (merger.ChooseChainFragments(chains))
		merger.RedirectChosenFragments(tree);
}
