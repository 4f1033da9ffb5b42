#pragma once

#include "syntax/intermediate/ChildSequencesGenerator.h"

// The rules of syntax for the child paths on one side of a core, as CChildPathEnumerator asks for them: which fragments
// may begin a path, which may follow, and what a path is worth.
//
// What depends on two neighbours alone is worked out once, as the list of candidates that may follow a fragment. What
// depends on the whole path is left to each node.
template <CSurfaceSlot::TSide Side>
class CSequenceBuilder {
public:
	CChildCandidates FirstCandidates;

	// Lists of candidates come from the memory manager and are never freed.
	CSequenceBuilder(IMemoryManager& memory, CChildSequencesGenerator& generator);

	// False when no child can be the outermost one.
	bool Initialize(CSideSlotSets&& sideSlots);
	bool CanFollow(const CChildPathNode& node, const CConstituentFragment& fragment) const;
	bool EvaluateNode(CChildPathNode& node);
	bool IsComplete(const CChildPathNode& node) const
	{
		return (Side == CSurfaceSlot::TSide::Left ? node.Fragment->End : node.Fragment->Begin) == stopPosition;
	}

private:
	using CSuccessors = CHashMap<const CConstituentFragment*, CChildCandidates>;

	IMemoryManager& memory;
	CChildSequencesGenerator& generator;
	const int stopPosition;
	const std::uint32_t orderRankMask; // that every path starts with
	CSideSlotSets slots;
	CDynamicBitSet firstSlots; // that the outermost child may fill
	CSuccessors successorCandidates;

	CChildCandidates collectCandidates(const CChildPathNode* node);
	CChildCandidates getSuccessors(const CConstituentFragment& fragment);
	bool isAdmissible(const CConstituentFragment* outer, const CConstituentFragment& fragment);
	bool isCompletePathValid(const CChildPathNode& path) const;
};

using CLeftSequenceBuilder = CSequenceBuilder<CSurfaceSlot::TSide::Left>;
using CRightSequenceBuilder = CSequenceBuilder<CSurfaceSlot::TSide::Right>;
