#pragma once

#include "syntax/control/ControlChainsGenerator.h"
#include "syntax/precise/PreciseConstituentsGraph.h"

class CPreciseCollocationChecker;
class CSemanticGraphSplitter;
class CSyntacticStructure;

// All readings of one syntactic structure: its tree with a lexical class for each word and a semantic slot for each
// link. Once started, the graph hands them out best first. Where control chains are open, their classes are still to be
// chosen in what it hands out; CSemanticGraphGenerator does that.
class CSemanticPreciseConstituentsGraph final : public CPreciseConstituentsGraph {
public:
	// Both are filled by starting. A tolerant graph leaves the generator empty: each member takes its own class.
	CArray<CControlChain> ControlChains;
	CControlChainsGenerator ControlChainsGenerator;

	// The structure must stay, unchanged, as long as the graph is used.
	CSemanticPreciseConstituentsGraph(CSyntacticStructure& structure, TCheckMode mode);

	CSyntacticStructure& GetStructure() const { return structure; }
	TCheckMode GetMode() const { return mode; }
	bool IsTolerant() const { return mode == TCheckMode::Tolerant; }

	// Rates the collocations of whole families, and drops the trees with a word that lacks its idiom. False when no
	// root is left. What is dropped of owned trees is freed.
	enum class TTrees : bool { Borrowed, Owned };
	bool CheckCollocations(CPreciseConstituents& roots, TTrees trees) const;
	// Rates those of a single tree. False when the graph is strict and a word lacks its idiom.
	bool CheckCollocationsOfTree(CPreciseConstituent& tree) const;

	// Settles models and grammar values in a tree that is shared with nobody, and makes it a structure with links and
	// qualities of its own. None, and the tree is freed, when the tree turns out to be impossible.
	CSyntacticStructure* BuildFinalSyntacticStructure(CPreciseConstituent& tree) const;

private:
	CSyntacticStructure& structure;
	const TCheckMode mode;
	const int debugConstituentId; // of the rough constituent that the log follows

	void CollectRoots(CPreciseConstituents& roots) override;

	bool isLogged() const { return debugConstituentId != CGenericConstituent::NoConstituent; }
	CPreciseCollocationChecker createCollocationChecker(const CSyntacticStructure& withLinks) const;
	bool splitStructure(CSemanticGraphSplitter& splitter);
	bool InitializeControlChains(const CSemanticGraphSplitter& splitter);
	bool settleGrammarValues(CSyntacticStructure& result) const;
};
