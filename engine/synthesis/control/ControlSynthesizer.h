#pragma once

#include "semantics/structure/SemanticStructureTransformer.h"
#include "syntax/links/StructureLinksEraser.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Realises the links of one hypothesis by which a word stands for another one: which form and place each proform gets,
// and what agrees with its controller. The links that it replaces are removed when it ends.
class CControlSynthesizer {
public:
	explicit CControlSynthesizer(CConstituentHypothesis& hypothesis);
	~CControlSynthesizer();
	CControlSynthesizer(const CControlSynthesizer&) = delete;
	CControlSynthesizer& operator=(const CControlSynthesizer&) = delete;

	// ---- For the whole sentence, in this order

	void SynthesizeReferentialControl();
	bool SynthesizeModelLessLinks();

	// ---- For a hypothesis of the search

	// What the slots of the node and of its children say about links.
	bool SynthesizeStructuralControl();
	// New hypotheses in which something has moved; the hypothesis itself stays as it is. Either a node below comes up
	// into a free slot, or one inside a child moves away, which may be optional.
	void SynthesizeMovementIntoSlot(const CSurfaceSlotInstance& slot, CConstituentHypotheses& hypotheses);
	void SynthesizeMovementOfChild(int child, CConstituentHypotheses& hypotheses, bool& isOptional);
	// Gives a proform in the tree what was decided for it before it was attached.
	void ApplyItem(CControlSynthesisItem& item);

private:
	CConstituentHypothesis& hypothesis;
	CSemanticStructure& structure;
	CStructureLinksEraser eraser;

	bool hasLinks() const;
	void realizeReferentialControl();
	bool realizeModelLessLinks();
	bool realizeStructuralControl();
};
