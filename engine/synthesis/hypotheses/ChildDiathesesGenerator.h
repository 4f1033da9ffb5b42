#pragma once

#include "synthesis/hypotheses/ChildPlaceRater.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"
#include "synthesis/hypotheses/DiathesisCombinations.h"

struct CQualityParameters;

// Finds a place for every child of a hypothesis whose node has its model: the surface slot, and the class that the
// child has in it. Answers whole diatheses, the best first.
class CChildDiathesesGenerator : private CDiathesisCombinations::IParent {
public:
	explicit CChildDiathesesGenerator(const CConstituentHypothesis& hypothesis);

	// False when some child has no place at all. Called once, before anything else.
	bool Initialize();

	// False doesn't mean that there are no others: see IsExhausted.
	bool GetNextCombination(CChildDiathesis& diathesis) { return combinations.GetNext(diathesis); }
	bool IsExhausted() const { return combinations.IsExhausted(); }
	// From now on other ways to say what a child says are not worked out.
	void ForbidExpansion() { combinations.IsExpansionAllowed = false; }

	// Why there was no place; empty when there was no failure.
	std::u16string_view GetFailureText() const { return failureText; }

private:
	using CVariants = CDiathesisCombinations::CVariants;

	const CConstituentHypothesis& hypothesis;
	const CConstituent& constituent;
	const CSynthesisModel& model;
	const CQualityParameters& parameters;
	const bool isEmergency;
	const CChildPlaceRater rater;
	CDiathesisCombinations combinations;
	std::u16string_view failureText;

	void collectConjuncts();

	// One child.
	CConstituentHypothesis& createChildHypothesis(int child) const;
	bool addVariants(int child);
	void addDeferredVariant(const CConstituentHypothesis& choice, int child, CQuality penalty);
	enum class TRefused : bool { Dropped, ForcedInEmergency };
	void addPlaces(const CConstituentHypothesis& choice, int child, TRefused refused, CVariants& variants);
	void rate(CChildDiathesisVariant& variant) const;
	bool attach(CChildDiathesisVariant& variant) const;

	// Its slots.
	void collectSlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots);
	void collectModelSlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots);
	void dropUnfitSlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots) const;
	void collectEmergencySlots(const CConstituentHypothesis& choice, CSlotVariantArray& slots) const;

	// For the search.
	bool AcceptsSlots(std::span<const CSlotVariant* const> slots) const override;
	void ExpandVariant(const CChildDiathesisVariant& deferred, CVariants& variants) override;
};
