#pragma once

#include "semantics/analysis/ControlChain.h"

class CPreciseExternalNonTreeLink;
class CSyntacticStructure;
struct PreciseAnalysisResult;

// Turns the tree of a syntactic structure into a graph of meanings. Each constituent is split into fragments: copies
// with one lexical class, whose slots hold those fragments of the children that suit it, in their semantic slots.
//
// Links outside the tree tie constituents into chains that need one class. Where the members meet in one place, as
// siblings or as grandparent and grandchild, splitting keeps them in step; where only one class is possible, they get
// it. The other chains are left to the caller.
//
//     CSemanticGraphSplitter splitter(structure, mode);
//     if (splitter.Prepare()) {
//         splitter.ResultRoots = splitter.Split(*structure.Root);
//         splitter.PruneCache();
//     }
class CSemanticGraphSplitter {
public:
	// After Prepare: those in which a class is still to be chosen.
	CArray<CControlChain> Chains;
	// The fragments of the root that the caller wants to keep.
	CPreciseConstituents ResultRoots;

	// A tolerant splitter passes over conflicts. The structure is never changed.
	CSemanticGraphSplitter(const CSyntacticStructure& structure, TCheckMode mode) : structure(structure), mode(mode) {}
	CSemanticGraphSplitter(const CSemanticGraphSplitter&) = delete;

	// Once, before all else. False when the links ask for a class that some constituent can't have.
	bool Prepare();

	// The fragments of a constituent of the structure, best first; made once. A word that is only a shell may also be
	// split by the class that it passes on.
	enum class TTransferredClasses : bool { Mixed, Separated };
	const CPreciseConstituents& Split(const CPreciseConstituent& constituent,
	                                  TTransferredClasses transferred = TTransferredClasses::Mixed);
	// Those of a constituent that has been split.
	const CPreciseConstituents& GetFragments(const CPreciseConstituent& constituent) const;

	// Frees the fragments that ResultRoots don't lead to. The others belong to the caller from now on.
	void PruneCache();
	// Frees all of them, also after PruneCache.
	void Clear();

private:
	// Slots of one constituent whose fillers are members of one chain.
	struct CChainJunction {
		const CControlChain* Chain; // only while junctions are looked for
		bool HoldsParent;           // so is the parent of that constituent
		CShortArray<int, 2> Slots = {};
	};

	const CSyntacticStructure& structure;
	const TCheckMode mode;
	CPreciseConstituentMap<const CSemanticClass*> forcedClasses;
	CPreciseConstituentMap<CChainJunction> junctions;
	// For a controlled proform, the heads of the chains that control it.
	CPreciseConstituentMap<const CPreciseConstituent*> controlledBy;
	CPreciseConstituentMap<CPreciseConstituents> memo;
	CPreciseConstituentSet created;

	bool isTolerant() const { return mode == TCheckMode::Tolerant; }

	// SemanticGraphSplitterChains.cpp
	CControlChain* findChain(const CPreciseConstituent& member);
	CControlChain& getOrCreateChain(const CPreciseConstituent& head);
	void forceClass(const CControlChain& chain, const CSemanticClass& lexicalClass);
	bool CollectControlChains();
	void CollectControlledProforms();
	void FindChainJunctions();
	void CollectJunctions(const CPreciseConstituent& node, const CControlChain* chain,
	                      const CControlChain* parentChain);
	bool isResolvedByJunctions(const CControlChain& chain) const;
	bool FixSingleClassChains();
	bool ApplyExternalLinkClasses();
	bool applyClassOfExternalLink(const CPreciseExternalNonTreeLink& link);

	// SemanticGraphSplitter.cpp
	void noteCreated(const CPreciseConstituents& fragments);
	void CreateClassFragments(const CPreciseConstituent& source, CPreciseConstituents& fragments);
	bool BuildFragmentChildren(const CPreciseConstituent& source, CPreciseConstituent& fragment);
	void SplitChild(const CPreciseConstituent& child, const CSemanticClass& parentClass,
	                TTransferredClasses transferred, CPreciseConstituents& suitable);
	void SplitByFlaggedSlot(const CPreciseConstituent& source, CPreciseConstituents& fragments);
	void splitBySlotForms(CPreciseConstituents& fragments);
	void splitByJunctions(const CPreciseConstituent& source, CPreciseConstituents& fragments);
	bool evaluateFragment(const CPreciseConstituent& source, CPreciseConstituent& fragment) const;
};

// The tree that a reading was chosen from, in all meanings that its words may have. None when its links leave no class.
CPreciseConstituents SplitSourceTree(const PreciseAnalysisResult& reading);

// Highest first, equal ones as they were.
void SortPreciseConstituentsByQuality(CPreciseConstituents& constituents);
// All that the roots lead to.
CPreciseConstituentSet CollectFamilies(std::span<CPreciseConstituent* const> roots);
// For constituents that have lists of fillers of their own.
void DeleteConstituentsExcept(const CPreciseConstituentSet& constituents, const CPreciseConstituentSet& kept);
