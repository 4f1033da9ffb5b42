/*
 * Prunes the trees of competing roots by a quality threshold. Each run of neighbouring roots with
 * the same core gets its own threshold, found from the best tree through each constituent and from
 * swaps of single fillers. The distance to it becomes the constituent's margin, and the surviving
 * roots are copied within these margins.
 */
#include "syntax/precise/BestTrees.h"

namespace {

// The best few different ones.
class CBestTreeQualities {
public:
	explicit CBestTreeQualities(int limit) : limit(std::max(limit, 1)) {}

	CQuality GetWorst() const { return qualities.back(); }

	void InsertTreeQuality(CQuality quality)
	{
		// The list falls, so this finds the first quality that is not better. With limit 3 and 5,
		// 4, 2 in the list, 3 goes before 2 and pushes it out, a second 4 is ignored, and 1 falls
		// behind the limit.
		const auto place = std::ranges::lower_bound(qualities, quality, std::greater());
		if (place - qualities.begin() == limit || (place != qualities.end() && *place == quality))
			return;
		qualities.insert(place, quality);
		if (std::ssize(qualities) > limit)
			qualities.pop_back();
	}

private:
	const int limit;
	CArray<CQuality> qualities; // falling
};

// The qualities are those of the best tree through each constituent.
CQuality findWorstKeptTreeQuality(const CPreciseConstituentMap<CQuality>& qualities, int maxNumberOfTrees)
{
	CBestTreeQualities best(maxNumberOfTrees);
	for (const auto& [constituent, quality] : qualities) {
		best.InsertTreeQuality(quality);
		for (const CPreciseChildSlot& slot : constituent->Children) {
			// Swaps the slot's head for this filler: a tree of -3 with a head of -1 and a filler
			// of -1.5 gives -3.5. The head itself only repeats the known quality, which is dropped
			// as a duplicate.
			for (const CPreciseFillerLink& link : slot.Fillers())
				best.InsertTreeQuality(quality + link.GetRankingKey() - slot.Head().GetRankingKey());
		}
	}
	return best.GetWorst();
}

// Notes how much each constituent may lose by its fillers, and appends the roots that stay.
void selectAmongRivalRoots(std::span<CPreciseConstituent* const> rivals, int maxNumberOfTrees,
                           CPreciseConstituentMap<CQuality>& margins, CPreciseConstituents& kept)
{
	CPreciseConstituentMap<CQuality> qualities;
	for (const CPreciseConstituent* const root : rivals)
		MapConstituentsToQualityLoss(*root, root->BestSubtreeQuality, qualities);
	const CQuality worst = findWorstKeptTreeQuality(qualities, maxNumberOfTrees);

	for (const auto& [constituent, quality] : qualities) {
		if (quality >= worst) {
			// A new entry starts at 0, and a margin is never positive. With a worst of -5 and a
			// quality of -3 it is -2; a constituent met in several groups keeps the widest margin.
			CQuality& margin = margins[constituent];
			margin = std::min(margin, worst - quality);
		}
	}
	std::ranges::copy_if(rivals, std::back_inserter(kept),
	                     [&](const CPreciseConstituent* root) { return root->BestSubtreeQuality >= worst; });
}

} // namespace

void PruneToBestTrees(CPreciseConstituents& roots, int maxNumberOfTrees)
{
	CPreciseConstituentMap<CQuality> margins;
	CPreciseConstituents kept;
	for (auto first = roots.begin(); first != roots.end();) {
		const auto last = std::find_if(first, roots.end(), [&](const CPreciseConstituent* root) {
			return root->CoreBegin != (*first)->CoreBegin || root->CoreEnd != (*first)->CoreEnd;
		});
		selectAmongRivalRoots({first, last}, maxNumberOfTrees, margins, kept);
		first = last;
	}

	// Copying waits until all groups are rated, because a later group may still widen the margin
	// of a shared constituent.
	CPreciseConstituentMap<CPreciseConstituent*> copies;
	for (CPreciseConstituent*& root : kept)
		root = CopySubtreeWithinMargin(*root, margins, copies);
	roots = std::move(kept);
}
