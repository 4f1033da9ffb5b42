#include "syntax/collocations/PreciseCollocationMatcher.h"

void CPreciseCollocationMatcher::MatchCollocationsInTree(CPreciseConstituent& root, const CDynamicBitSet&,
                                                         IMatchSink&) const
{
	CPreciseConstituentSet constituents;
	CollectHeadTree(root, constituents);
	VerifyNothingMayMatch(constituents);
}

void CPreciseCollocationMatcher::VerifyNothingMayMatch(const CPreciseConstituentSet& constituents)
{
	for (const CPreciseConstituent* const constituent : constituents) {
		const CDynamicBitSet& classes = constituent->LexicalClasses;
		const CGenericModelFamily& family = *constituent->GetGenericModel().Family;
		const auto mayBeginHere = [&](const CGenericCollocationEntry& root) {
			return root.Classes.Intersects(classes);
		};
		if (std::ranges::any_of(family.CollocationRoots, mayBeginHere) || family.ClassesWithIdioms.Intersects(classes))
			GenerateInternalError("CPreciseCollocationMatcher is not written yet");
	}
}
