#pragma once

#include "syntax/intermediate/ChildSequencesGenerator.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

// What the generator of precise constituents searches in. A node is realised by any of its links, or by a sequence
// that it has yet to propose; a link needs all of its child nodes.

// The most promising sequence that is still to come, somewhere at or below a node or a link.
struct CPreciseConstituentsGraphGenerator::CExpansion {
	CNode* Node = nullptr; // the next step on the way there: a child, or the node itself if the sequence is its own
	CQuality ExpectedQuality = ImpossibleQuality;
	CQuality FallbackQuality = ImpossibleQuality; // what there is without that sequence

	bool IsPossible() const { return ExpectedQuality.IsPossible(); }
	// Of equal ones, that which is needed more.
	bool Beats(const CExpansion& other) const
	{
		return ExpectedQuality != other.ExpectedQuality ? ExpectedQuality > other.ExpectedQuality
		                                                : FallbackQuality < other.FallbackQuality;
	}
	// The same as seen from above, where it is reached through a node and is worth so much more.
	CExpansion Through(CNode& node, CQuality shift) const
	{
		return {&node, ExpectedQuality + shift,
		        FallbackQuality.IsPossible() ? FallbackQuality + shift : FallbackQuality};
	}
	bool operator==(const CExpansion&) const = default;
};

// What a link has come to within certain bounds.
struct CPreciseConstituentsGraphGenerator::CConstituentEntry {
	// No value: it has not been tried. Null: it has failed.
	using CResult = std::optional<CPreciseConstituent*>;

	CTextBounds Bounds;
	CResult Constituent = {};
	CResult Previous = {}; // in the collection before

	bool HasFailed() const { return Constituent == CResult(nullptr); }
	bool IsBuilt() const { return Constituent.value_or(nullptr) != nullptr; }
};

// A sequence of children that the model of a node has accepted.
class CPreciseConstituentsGraphGenerator::CLink : public CManaged {
public:
	CNode& Owner;
	const CPreciseModel& Model; // the owner's, narrowed to these children
	// Side by side, in the order of the text.
	CShortArray<const CConstituentFragment*, 4> Children;
	CShortArray<CNode*, 4> ChildNodes;

	CQuality BaseQuality;               // of the sequence, without what lies below the children
	CQuality Total = ImpossibleQuality; // with their potentials
	CExpansion Expansion;
	CShortArray<CConstituentEntry, 1> Entries;

	CLink(CNode& owner, const CPreciseModel& model) : Owner(owner), Model(model) {}

	// Both work out Total and Expansion. True when the change may concern the owner.
	void Calculate();
	bool Update();

	bool AreChildrenComplete() const;
	// The index of the entry, which is added if there is none.
	int FindOrAddEntry(CTextBounds bounds);
	// It has failed within these bounds, or within wider ones.
	bool HasFailedWithin(CTextBounds bounds) const;
};

// An intermediate constituent over certain positions, under one precise model.
class CPreciseConstituentsGraphGenerator::CNode : public CManaged {
public:
	const bool IsTopLevel;
	CChildSequencesGenerator Generator;
	CArray<std::unique_ptr<CLink>> Links;
	CShortArray<CLink*, 4> ParentLinks;

	CQuality Potential = ImpossibleQuality; // no subtree of it is better, now or later
	CExpansion Expansion;
	bool Complete = false; // it has a link whose children all are

	// While it waits for Update.
	bool IsQueued = false;
	CNode* NextInList = nullptr;

	// At the top, …
	CNode(const ChildSequencesGeneratorSettings& settings, CIntermediateConstituent& input, const CPreciseModel& model);
	// … and as a child.
	CNode(const ChildSequencesGeneratorSettings& settings, const CConstituentFragment& fragment,
	      const CPreciseModel& model);

	const CGenericConstituent& GetRough() const { return Generator.GetCore(); }
	int GetBegin() const { return Generator.Begin; }
	int GetEnd() const { return Generator.End; }
	// What its own next sequence competes with.
	CQuality GetOwnBound() const
	{
		return Generator.IsExhausted() ? ImpossibleQuality : Generator.NextQuality + Generator.PriorityDelta;
	}

	// False when it has nothing to propose.
	bool Start(bool emergencyMode);
	// Until it has proposed a sequence, it can be told to promise no more than this. True when it did promise more.
	bool LimitEstimate(CQuality estimate);
	// Works out Potential and Expansion. True when the change concerns its parents, or the chains of the top level.
	bool Update();
	// And those above that have only waited for it. True when a top-level node is among them.
	bool MarkComplete();

	// All its links have failed within these bounds, or within wider ones.
	bool HasFailedCoveringEntries(CTextBounds bounds) const;
	// Where all links have failed, they will be tried again.
	void ReopenFailedEntries();
};

// Where a child stands against the core of its parent.
TParentSlotLocation GetLocationOfChild(const CConstituentFragment& fragment);
// What the word of a constituent is worth without its children; the link to a parent includes this.
CQuality GetTopLevelWordQuality(const CGenericConstituent& rough);
// No sequence is looked for that can't bring the whole segment up to this.
inline constexpr CQuality HopelessSequenceQuality(-5120000);
