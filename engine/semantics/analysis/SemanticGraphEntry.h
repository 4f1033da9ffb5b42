#pragma once

#include "semantics/analysis/SemanticGraphGenerator.h"

// The search in one semantic graph. Its trees are rated once more as a whole, which may change their order, so a few of
// them wait in a queue until the graph promises nothing much better.
//
// With open control chains a tree passes three stages. A tree of the graph becomes a hypothesis, which yields classes
// for the chains; the tree with one such set of classes becomes a tree generator, which yields the semantic slots
// around the members. Each step is taken in the stage that promises most.
class CSemanticGraphGenerator::CGraphEntry : public CManaged {
public:
	CSemanticPreciseConstituentsGraph& Graph;

	CGraphEntry(const SemanticGraphSettings& settings, CSemanticPreciseConstituentsGraph& graph);
	~CGraphEntry();

	// False when the graph has no tree.
	bool Build();
	// Of what it has, or may still make.
	CQuality GetBestAvailableQuality() const;
	// Makes trees as long as one might beat both the threshold and the front of the queue.
	void Fill(CQuality threshold);
	// Checked trees come first, so another one may be better. Impossible while the queue is empty.
	CQuality GetFrontQuality() const { return ready.empty() ? ImpossibleQuality : ready.front()->BestSubtreeQuality; }
	CPreciseConstituent& TakeFront();
	// Frees all trees that it has.
	void Release();

private:
	struct CControlHypothesis;
	class CSemanticTreeGenerator;

	const SemanticGraphSettings& settings;
	CQuality window; // how much better than its estimate a tree may turn out
	CPreciseConstituents ready;
	// The best is the last.
	CArray<std::unique_ptr<CControlHypothesis>> hypotheses;
	CArray<std::unique_ptr<CSemanticTreeGenerator>> treeGenerators;
	int hypothesisCount = 0; // steps, and hypotheses that came to nothing

	bool hasControlChains() const { return Graph.ControlChainsGenerator.HasChains(); }
	bool isQueueFull() const { return std::ssize(ready) >= settings.MaxDelayedTrees; }
	CQuality getBestHypothesisQuality() const;
	CQuality getBestTreeGeneratorQuality() const;
	CQuality Estimate() const;

	bool enqueue(CPreciseConstituent& tree);
	CPreciseConstituent* NextCandidate();
	bool makeTreeGeneratorLead();
	bool createHypothesis();
	bool Advance();
	CPreciseConstituent* BuildTreeFromChains(const CControlHypothesis& hypothesis,
	                                         std::span<const CSemanticClass* const> choices) const;
	CPreciseConstituent* drawFromBestTreeGenerator();
};
