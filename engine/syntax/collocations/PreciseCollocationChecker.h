#pragma once

#include "syntax/collocations/CollocationRater.h"

// Rewards the links that make up a collocation of the dictionary, and finds the constituents whose only meanings need
// an idiom that isn't there. It lives on the stack for one task: set its switches, run it, read what it has found.
class CPreciseCollocationChecker {
public:
	// Before semantic slots are chosen.
	bool SyntacticMode = false;
	// Children that have moved away from their slots count too.
	bool UseMovementResultSlots = false;
	// Classes that exist in idioms alone are kept only where one of these has matched.
	bool DoCheckIdiomClasses = false;
	bool DoApplyQualities = true;
	// When something has changed, fillers are sorted and states updated.
	bool DoReorderFillerVariants = true;
	// The statistics of the engine context are told what has matched.
	bool DoRegisterUsedCollocations = false;
	// Those of the tree, once they are known: a moved word belongs to a collocation in the place that it comes from.
	CPreciseCollocationMatcher::CLinks NonTreeLinks;

	// Of the last run: those left without classes, and whether a quality or a mark has changed.
	CPreciseConstituentSet FailedConstituents;
	bool IsChanged = false;

	explicit CPreciseCollocationChecker(const CQualityCalculator& calculator) : itemValues(calculator) {}
	// For syntactic trees that have no links yet to lead a moved word back to its place.
	static CPreciseCollocationChecker ForUnlinkedTrees(const CPreciseConstituent& root)
	{
		CPreciseCollocationChecker checker(root.GetQualityCalculator());
		checker.SyntacticMode = true;
		checker.UseMovementResultSlots = true;
		return checker;
	}

	// Over all trees of the roots.
	void CheckGraph(std::span<CPreciseConstituent* const> roots);
	// Over the best tree. False when some constituent has failed. The links may lead into it, or into another copy.
	enum class TLinkEnds : bool { InTree, ByOriginalIdentity };
	bool CheckConstituent(CPreciseConstituent& root, TLinkEnds linkEnds = TLinkEnds::InTree);

private:
	class CRun;

	CCollocationItemValues itemValues;
};
