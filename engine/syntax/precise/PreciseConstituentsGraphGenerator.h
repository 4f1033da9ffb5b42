#pragma once

#include "foundation/ProfileSettings.h"
#include "foundation/XmlLog.h"
#include "syntax/precise/PreciseConstituent.h"

#include <memory>

class CConstituentFragment;
class CSembraHeap;

// Makes the precise constituents of one segment of a sentence: roots that together cover it, each of which stands for
// its best trees.
//     CPreciseConstituentsGraphGenerator generator(sentenceConstituents);
//     if (generator.Prepare())
//         generator.Generate(); // see Output
//
// It is a best-first search over alternatives (nodes) and their parts (links); see PreciseGeneratorNode.h. A node is an
// intermediate constituent over certain positions under one precise model, and proposes sequences of children, the best
// first. A sequence that the model accepts becomes a link to further nodes. The qualities of both are upper bounds, and
// the node that the best bound leads to is always asked next.
//
// Sequences are taken in batches. After each batch the links whose subtrees are complete are turned into precise
// constituents, which is where the costly checks are made. When there are enough, the best trees are copied and checked
// as a whole; all else is given back.
class CPreciseConstituentsGraphGenerator {
public:
	class CNode;
	class CLink;
	struct CExpansion;
	struct CConstituentEntry;
	using CFragments = std::span<const CConstituentFragment* const>;

	// How much work a segment gets; they grow with its words. A "path" is a sequence of children.
	struct CLimits {
		int MinNumberOfConstituents = 0;
		int MaxNumberOfConstituents = 0;
		int InitialNumberOfPaths = 0;
		int MaxNumberOfPaths = 0;
		int EffectiveMaxNumberOfTrees = 0;
	};

	// Set it before Prepare: where nothing else covers the segment, checks are relaxed and children left out.
	bool EmergencyAllowed = false;
	// The checks have been relaxed, by that or because an input is a chain of unrelated pieces.
	bool EmergencyMode = false;
	// By their positions; empty when nothing covers the segment. They outlive the generator.
	CPreciseConstituents Output;

	// The constituents that may stand at the top, at least one.
	explicit CPreciseConstituentsGraphGenerator(std::span<CIntermediateConstituent* const> inputs);
	~CPreciseConstituentsGraphGenerator();
	CPreciseConstituentsGraphGenerator(const CPreciseConstituentsGraphGenerator&) = delete;
	CPreciseConstituentsGraphGenerator& operator=(const CPreciseConstituentsGraphGenerator&) = delete;

	// False when none of the inputs has a chance.
	bool Prepare();
	// Once, and only if Prepare has answered true.
	void Generate();
};
