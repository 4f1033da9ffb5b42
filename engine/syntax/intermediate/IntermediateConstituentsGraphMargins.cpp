// The margins of the mini graph. The whole text may lose so much against its best reading; an arc that is not the best
// of its position uses up a part of that, and hands on the rest to its child and to the path behind it. So margins only
// shrink on the way down, and a search that takes the widest one first settles each position at its first visit.

#include "syntax/intermediate/IntermediateConstituentsGraph.h"

namespace {

class CMiniMarginSearch {
public:
	explicit CMiniMarginSearch(CQuality ordinaryMargin) : ordinaryMargin(ordinaryMargin) {}

	void Run(CMiniConstituent& root, CQuality margin)
	{
		widen(root, root.CoreEnd, margin);
		while (!agenda.empty()) {
			std::ranges::pop_heap(agenda, std::greater(), &CEntry::Margin);
			const CEntry entry = agenda.back();
			agenda.pop_back();
			if (entry.Margin == entry.Mini->QualityMargins[entry.Position])
				relax(*entry.Mini, entry.Position);
		}
	}

private:
	struct CEntry {
		CMiniConstituent* Mini;
		int Position;
		CQuality Margin; // the entry is outdated if the position has a wider one by now
	};

	const CQuality ordinaryMargin;
	CArray<CEntry> agenda; // a heap

	void widen(CMiniConstituent& mini, int position, CQuality margin)
	{
		const bool isBareCore = position >= mini.CoreBegin && position <= mini.GetRightPathsBegin();
		if (isBareCore || margin >= mini.QualityMargins[position])
			return;
		mini.QualityMargins[position] = margin;
		agenda.push_back({&mini, position, margin});
		std::ranges::push_heap(agenda, std::greater(), &CEntry::Margin);
	}

	void relax(CMiniConstituent& mini, int position)
	{
		const CQuality threshold = mini.BestToCoreQualities[position] + mini.QualityMargins[position];
		for (const CMiniArc& arc : mini.Arcs[position]) {
			CQuality rest = threshold - arc.Quality;
			if (rest >= CQuality())
				break;
			// The wide margin of emergency mode is for the choice of pieces, not for what is inside of them.
			if (mini.IsRoot)
				rest = std::max(rest, ordinaryMargin);
			widen(*arc.Child, arc.LogBegin, rest);
			widen(*arc.Child, arc.LogEnd, rest);
			widen(mini, position < mini.CoreBegin ? arc.LogEnd : arc.LogBegin, rest);
		}
	}
};

} // namespace

void CIntermediateConstituentsGraph::ComputeQualityMargins()
{
	if (RootMiniConstituent == nullptr)
		return;
	CArray<CMiniConstituent*> minis;
	GetAllMiniConstituents(minis);
	for (CMiniConstituent* const mini : minis)
		mini->QualityMargins.Assign(mini->FirstPosition, mini->LastPosition, UnsetQuality);
	CMiniMarginSearch(MiniArcMargin).Run(*RootMiniConstituent, IsEmergencyMode ? GetEmergencyMargin() : MiniArcMargin);
}
