#pragma once

#include "synthesis/hypotheses/ChildDiathesisVariant.h"
#include "synthesis/hypotheses/DiathesisRelations.h"

class CQualityCalculator;
class CSemanticStructure;

// Rates the slots that a child may get, by all that the dictionary and the source sentence say of them.
class CChildPlaceRater {
public:
	using CNeighbours = CDiathesisRelations::CNeighbours;

	explicit CChildPlaceRater(const CConstituentHypothesis& parent);

	// Adds to the qualities of the variant's slot.
	void Rate(CChildDiathesisVariant& variant, CNeighbours neighbours) const;

private:
	// The debug options name a child by its ID, and the slot that it shall get.
	struct CBoost {
		std::int32_t ConstituentID = -1;
		std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;

		explicit CBoost(const CSemanticDictionary& dictionary);
	};

	const CConstituentHypothesis& parent;
	const std::uint16_t parentParadigm;
	const CQualityCalculator& calculator;
	const CDiathesisRelations relations;
	const CBoost boost;

	CQuality getInvariantPenalty(const CConstituentHypothesis& child, const CSurfaceSlot& slot) const;
	CQuality getCommonChildPenalty(const CConstituent& child, std::uint16_t surfaceSlot) const;
	std::uint16_t findSlotOfSharedChild(const CConstituent& child) const;
	CQuality getSlotStatisticsQuality(const CChildDiathesisVariant& variant) const;
	CQuality getParadigmQuality(const CChildDiathesisVariant& variant) const;
	bool isBrokenCompound(const CChildDiathesisVariant& variant) const;
};

// How well a child satisfies what the diathesis asks for.
CQuality RateDiathesisRestriction(const CQualityCalculator& calculator, const CSlotVariant& slot,
                                  const CSemanticClass& childClass, const CGrammarValueSet& childValue);
