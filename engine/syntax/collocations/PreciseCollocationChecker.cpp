#include "syntax/collocations/PreciseCollocationChecker.h"

#include "syntax/collocations/PreciseCollocationMatcher.h"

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
	CPreciseCollocationMatcher::VerifyNothingMayMatch(constituents);
}
