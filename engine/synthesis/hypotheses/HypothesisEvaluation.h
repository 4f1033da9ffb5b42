#pragma once

#include "synthesis/hypotheses/ChildDiathesisVariant.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// One place for each child of a hypothesis, and what speaks for this choice.
struct CChildDiathesisEvaluation {
	CChildDiathesis Items;
	CSynthesisModel* Model; // that of the node, fitted to them

	CQuality Quality; // ranks it among others
	CQuality ItemsTotal;
	CQuality SlotChoiceQuality;
	CQuality NormalizationSum;
	CQuality LinkPenalty;
	CQuality AgreementPenalty;
	CDynamicBitSet RarelyAgreeing; // children that this model makes agree in a rare way
	CQuality TranslationEstimate;
	bool IsEmergency = false;

	CChildDiathesisEvaluation(CChildDiathesis items, CSynthesisModel& model, const CSemanticStructure& structure);

private:
	void addItem(const CChildDiathesisVariant& item, const CQualityCalculator& calculator);
	void addAgreement(const CChildDiathesisVariant& item, const CQualityCalculator& calculator);
	CQuality calculateLinkPenalty(const CSemanticStructure& structure, const CQualityCalculator& calculator) const;
};

// The steps behind the choice of places, for a hypothesis that has all its children: HypothesisCompletion.cpp

// Adds what movement makes of a hypothesis, and the hypothesis itself if nothing has to move.
void SynthesizeMovement(CConstituentHypothesis& hypothesis, CConstituentHypotheses& results);
// Realises its links and coordinations, settles the grammar values and rates the order. False when it fails.
bool FinalizeHypothesis(CConstituentHypothesis& hypothesis);
