#pragma once

#include "syntax/precise/PreciseConstituentsGraph.h"

struct CBracketCheckContext;

// Hands out the syntactic trees of one stretch of a sentence, best first.
//
// What the roots yield is still shared with other trees and has only been checked node by node. So each tree is checked
// as a whole and rebuilt from fresh constituents, which its receiver may change. That may lower its quality: then it
// waits until nothing better can come.
class CSyntacticPreciseConstituentsGraph final : public CPreciseConstituentsGraph {
public:
	// Those whose best trees failed in rebuilding or in their collocations: the material for emergency trees.
	CPreciseConstituents RejectedRoots;

	// At least one root, all over the same positions. A tolerant graph lets most checks fail. It is started.
	explicit CSyntacticPreciseConstituentsGraph(std::span<CPreciseConstituent* const> roots,
	                                            TCheckMode mode = TCheckMode::Strict);

	// Those that it was made of.
	const CPreciseConstituents& GetRoots() const { return roots; }
	const CSemanticDictionary& GetDictionary() const;
	bool IsPermissive() const { return mode == TCheckMode::Tolerant; }

	// One call examines only so many roots: none means that all of these failed, or that nothing is left.
	CPreciseConstituent* GetNextTree();
	// No tree that is still to come is better.
	CQuality GetBestObtainableQuality() const;
	// The best tree of a root, whatever fails in it. The graph is tolerant from then on.
	CPreciseConstituent* BuildEmergencyTree(const CPreciseConstituent& root);

private:
	const CPreciseConstituents roots;
	CPreciseConstituents pendingTrees; // the best is the last
	TCheckMode mode;
	const bool doRegardBracketsStrictly;

	void CollectRoots(CPreciseConstituents& collected) override { collected = roots; }

	bool isUnbeatable(const CPreciseConstituent& tree) const
	{
		return tree.BestSubtreeQuality >= GetBestObtainableQuality();
	}
	CPreciseConstituent* takeBestPendingTree();
	CPreciseConstituent* buildCheckedTree(CPreciseConstituent& root);
	CPreciseConstituent* rebuildOrCopy(const CPreciseConstituent& root, const CBracketCheckContext& brackets) const;
	bool checkCollocations(CPreciseConstituent& tree) const;
};
