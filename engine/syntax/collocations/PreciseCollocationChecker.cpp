#include "syntax/collocations/PreciseCollocationChecker.h"

void CPreciseCollocationChecker::CheckGraph(std::span<CPreciseConstituent* const> roots)
{
	CPreciseConstituentSet constituents;
	for (CPreciseConstituent* const root : roots)
		CollectPreciseConstituentsRecursively(*root, constituents);
	check(constituents);
}

bool CPreciseCollocationChecker::CheckConstituent(CPreciseConstituent& root)
{
	CPreciseConstituentSet constituents;
	CollectHeadTree(root, constituents);
	check(constituents);
	return FailedConstituents.empty();
}

void CPreciseCollocationChecker::check(const CPreciseConstituentSet& constituents)
{
	Verify(DoCheckIdiomClasses || DoApplyQualities, "the collocation checker has nothing to do");
	FailedConstituents = {};
	IsChanged = false;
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
