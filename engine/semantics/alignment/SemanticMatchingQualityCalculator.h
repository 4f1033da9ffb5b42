#pragma once

#include "context/QualityParameters.h"
#include "sembra/MappingFlags.h"

class CSemanticClass;

struct CSemanticMatchingQuality {
	CQuality Penalty;
	std::uint32_t Flags = 0; // SembraEngine::TMappingFlag

	bool IsClassChange() const { return (Flags & SembraEngine::MF_ClassChange) != 0; }
};

// Rates how well a class of one language stands for a class of another: freely if a translation would lead from one to
// the other, at a price if they are only related.
class CSemanticMatchingQualityCalculator {
public:
	explicit CSemanticMatchingQualityCalculator(const CQualityParameters& parameters);

	CSemanticMatchingQuality CalculateQuality(const CSemanticClass& first, const CSemanticClass& second) const;

private:
	const CQualityParameters& parameters;
	const CQuality relatedSemantemesShare; // of the weight of semantemes that contradict each other

	// Adds what the semantemes of the two say.
	CSemanticMatchingQuality withSemantemes(CSemanticMatchingQuality quality, const CSemanticClass& first,
	                                        const CSemanticClass& second) const;
	CQuality calculateSemantemeMismatch(const CSemanticClass& first, const CSemanticClass& second) const;
};
