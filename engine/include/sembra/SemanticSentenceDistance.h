#pragma once

#include "sembra/SemanticSentence.h"

namespace SembraEngine {

// What a pair of words adds to a distance. All values lie between 0 and 1. Semantemes go by the number of their
// category in the source language.
class ISentenceDistanceParams {
public:
	virtual ~ISentenceDistanceParams() = default;

	virtual double GetMissedPairWeight() const = 0; // of a word without a partner, which makes all others count less
	virtual double GetSameParentClassesValue() const = 0;
	virtual double GetDescendantClassValue() const = 0;
	virtual double GetEqualSemantemesValue(std::uint16_t category) const = 0;
	virtual double GetDifferentSemantemesValue(std::uint16_t category) const = 0;
	// Of numbers, names and unknown words.
	virtual double GetEqualTextsValue() const = 0;
	virtual double GetEqualTextsIgnoringCaseValue() const = 0;
	virtual double GetDifferentTextsValue() const = 0;
};

// Folds what the words of two sentences have in common into one number. Created as
// "Sembra.Engine.SemanticSentenceDistance".
//
// It is no plain measure: words of the same meaning without semantemes count 0, and so do unrelated ones, while words
// that are alike may count more. To learn how near a translation is, ask ISemanticSentenceMapper::GetTotalPenalty.
class ISemanticSentenceDistance : public virtual IObject {
public:
	// Without parameters the usual ones hold. The log shows what each pair adds.
	virtual double CalculateDistance(const CPtr<const ISemanticSentence>& source,
	                                 const CPtr<const ISemanticSentence>& target, bool opensLogInViewer = false,
	                                 const ISentenceDistanceParams* parameters = nullptr) = 0;
};

} // namespace SembraEngine
