#pragma once

#include "foundation/ProfileSettings.h"
#include "foundation/XmlLog.h"
#include "syntax/precise/ConstituentBounds.h"
#include "syntax/precise/PreciseConstituent.h"

#include <memory>

class CBuildAttemptLog;
class CConstituentFragment;
class CSembraHeap;
class CSequenceChecker;
struct CChildFilling;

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
	explicit CPreciseConstituentsGraphGenerator(std::span<CIntermediateConstituent* const> constituents);
	~CPreciseConstituentsGraphGenerator();
	CPreciseConstituentsGraphGenerator(const CPreciseConstituentsGraphGenerator&) = delete;
	CPreciseConstituentsGraphGenerator& operator=(const CPreciseConstituentsGraphGenerator&) = delete;

	// False when none of the inputs has a chance.
	bool Prepare();
	// Once, and only if Prepare has answered true.
	void Generate();

	const CLimits& GetLimits() const { return limits; }

private:
	struct COptions {
		int DetailedOutputConstituentID = CGenericConstituent::NoConstituent;
		bool ChildSequenceGeneratorDetailedOutput = false;
		bool OutputFullGraph = false;
		std::optional<int> Steps; // a single batch of so many sequences
	};
	struct CUpdateList {
		CNode* Head = nullptr;
		CNode* Tail = nullptr;
	};
	// Fragments of any parents share a node if they agree in this.
	struct CChildKey {
		const CIntermediateConstituent* Child;
		const CPreciseModel* Model;
		TParentSlotLocation Location;
		std::int16_t Begin;
		std::int16_t End;

		CChildKey(const CConstituentFragment& fragment, const CPreciseModel& model);
		bool operator==(const CChildKey&) const = default;
		struct CHash {
			std::size_t operator()(const CChildKey& key) const;
		};
	};
	// Its lists of fillers go with it, its children stay.
	struct CConstituentDeleter {
		void operator()(CPreciseConstituent* constituent) const;
	};
	using COwnedConstituent = std::unique_ptr<CPreciseConstituent, CConstituentDeleter>;
	// A stretch of the segment, for the chains.
	struct CPiece {
		int Begin;
		int End;
		CQuality Quality;
	};
	// What the statistics are told.
	struct CTotals {
		int Paths = 0;
		int BuiltConstituents = 0;
	};

	const PreciseGraphGeneratorSettings settings;
	const ChildSequencesGeneratorSettings childSequenceSettings;
	COptions options;
	CLimits limits;
	bool controlCheckingDisabled = false;
	bool incompleteNodesAllowed = false;
	bool emergencyInputCollected = false; // a chain of unrelated pieces is among the roots that are being built

	CArray<CIntermediateConstituent*> inputs; // by their positions
	int segmentBegin = 0;
	int segmentEnd = 0;
	bool isPartial = false; // some input is shorter than the segment

	// ---- The search

	CArray<std::unique_ptr<CNode>> topLevelNodes;                                // in the order of the inputs
	COrderedMap<CChildKey, std::unique_ptr<CNode>, CChildKey::CHash> childNodes; // none where there is no sequence
	CArray<CUpdateList> updateLists; // the nodes whose bounds are out of date, by their length
	// The best row of top-level nodes from the begin of the segment, and from its end, by its length. The first is
	// emptied when they are out of date.
	CArray<CQuality> forwardChain;
	CArray<CQuality> backwardChain;
	// The lengths of the rows whose nodes are all complete.
	CDynamicBitSet forwardReach;
	CDynamicBitSet backwardReach;
	CQuality bestQuality = ImpossibleQuality; // of the whole segment, through any sequence so far

	std::unique_ptr<CSequenceChecker> sequenceChecker;
	CArray<CChildFilling> fillings; // of the current sequence

	// ---- Its results

	CArray<COwnedConstituent> builtConstituents; // Output has copies
	int numberOfBuiltConstituents = 0;           // that the last collection has used
	int numberOfCycles = 0;

	const CSembraHeap* const heap; // may be none

	int segmentLength() const { return segmentEnd - segmentBegin; }
	TCheckMode checkMode() const { return EmergencyMode ? TCheckMode::Tolerant : TCheckMode::Strict; }
	bool isLoggedInDetail(const CGenericConstituent& rough) const
	{
		return rough.Id == options.DetailedOutputConstituentID;
	}

	// Setting up, and cycles: PreciseConstituentsGraphGenerator.cpp
	int estimateNumberOfGenericConstituents() const;
	void readOptions();
	void addTopLevelNode(CIntermediateConstituent& input);
	CTotals runSteps(int count);
	CTotals runUntilDone();
	void runCycles(CPreciseConstituents& roots, CTotals& totals);
	void OpenBuildLogNode(std::optional<CXmlLogNodeScope>& node) const;
	void ReleaseWorkingData();
	void addStatistics(const CTotals& totals) const;

	// Whose turn it is: PreciseConstituentsGraphGeneratorSearch.cpp
	void RunBatch(int count);
	CExpansion FindBestExpansion();
	void EnqueueNode(CNode& node);
	void updateQueuedNodes();
	void calculateChains(std::span<const CPiece> pieces);
	void RecalculateChainQualities();
	CQuality getQualityAround(int begin, int end) const;
	void PropagateReachability();

	// From sequences to links: PreciseConstituentsGraphGeneratorLinks.cpp
	bool ProcessSequence(CNode& node, CQuality quality, CFragments children);
	bool FillChildSlots(const CPreciseModel& model, CFragments children, CBuildAttemptLog& log);
	bool findChildNode(CChildFilling& filling) const;
	bool createChildNodes(CBuildAttemptLog& log);
	CNode* CreateChildNode(const CConstituentFragment& fragment, const CPreciseModel& model);
	bool refuseChildNode(const CChildFilling& filling, CBuildAttemptLog& log) const;
	void addLink(CNode& node, const CPreciseModel& model, CQuality quality);

	// From links to constituents: PreciseConstituentsGraphGeneratorBuilding.cpp
	void CollectGraph(CPreciseConstituents& roots);
	void ResetConstituentEntries();
	void appendRoots(std::span<CNode* const> nodes, CPreciseConstituents& roots);
	bool GetNodeConstituents(CNode& node, CTextBounds bounds, CPreciseConstituents& constituents);
	CPreciseConstituent* BuildPreciseConstituent(const CLink& link, CConstituentEntry entry);
	const CConstituentFragment* collectChildVariants(const CLink& link, CTextBounds bounds,
	                                                 std::span<CPreciseConstituents> variants, bool& isChanged);
	bool IsOmissibleChild(const CConstituentFragment& child) const;
	bool CheckBuiltConstituent(CPreciseConstituent& constituent, CFragments children,
	                           std::span<CPreciseConstituents> variants, CBuildAttemptLog& log) const;
	bool attachChildVariants(CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot,
	                         const CPreciseConstituents& variants) const;
	bool attachChildren(CPreciseConstituent& constituent, CFragments children, std::span<CPreciseConstituents> variants,
	                    CBuildAttemptLog& log) const;
	template <class TVisit>
	void visitNodes(TVisit visit)
	{
		for (const std::unique_ptr<CNode>& node : topLevelNodes)
			visit(*node);
		for (const auto& [key, node] : childNodes) {
			if (node != nullptr)
				visit(*node);
		}
	}

	// Handing out: PreciseConstituentsGraphGeneratorOutput.cpp
	bool FilterAndOutputGraph(CPreciseConstituents& roots);
	void checkControl(CPreciseConstituents& roots) const;
	bool CoversSegment(std::span<CPreciseConstituent* const> roots) const;
	void BuildEmergency();
	CPreciseConstituents CollectAllBuiltConstituents() const;
};
