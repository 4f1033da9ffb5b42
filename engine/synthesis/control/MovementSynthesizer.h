#pragma once

#include "synthesis/control/ControlSynthesizer.h"

// A word of a hypothesis that may move to a free slot of its node, and the walk along the path of a rule that found it.
struct CMovementCandidate {
	CConstituent* Constituent = nullptr;        // none as long as the walk goes on
	const CSlotControlModel* Model = nullptr;   // its path begins above the word
	const CSurfaceSlotInstance* Slot = nullptr; // where it goes
	const CSynthesisModel* RootModel = nullptr; // what the node is with this slot
	CQuality Quality = {};

	// Where the walk began, or went on behind the last jump along a link.
	const CConstituent* Start = nullptr;
	int JumpCount = 0;
	bool IsBehindSharedWord = false; // it has moved already, from where conjuncts share it
	bool FitsBesideChildren = true;  // otherwise the walk can only find out that the word has moved already
};
using CMovementCandidates = CArray<CMovementCandidate>;

// Copies of the hypothesis in which candidates have moved: one, or several that are coordinated in different slots.
void ApplyMovementCandidates(CControlSynthesizer& control, const CMovementCandidates& candidates,
                             CConstituentHypotheses& results);
