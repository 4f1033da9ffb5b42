#pragma once

#include "dictionary/statistics/ReferentialControlStatistics.h"
#include "modules/neural/Model.h"

#include <array>

class CBaseNonTreeLink;
class CQualityCalculator;

class CReferentialFeatures {
public:
	static constexpr int Count = static_cast<int>(TReferentialFeature::Count);
	// So far out of range that the classifier refuses to compare it with any value.
	static constexpr double Unset = std::numeric_limits<double>::max();

	CReferentialFeatures() { values.fill(Unset); }

	double& operator[](TReferentialFeature feature) { return values[static_cast<int>(feature)]; }
	double operator[](TReferentialFeature feature) const { return values[static_cast<int>(feature)]; }

private:
	std::array<double, Count> values;
};

// One of the links that compete for a proform. Its qualities are in decimal orders.
struct CRankingCandidate {
	CBaseNonTreeLink* Link = nullptr;
	CReferentialFeatures Features = {};
	double BaseQuality = 0; // by the rules
	double ClassifierQuality = 0;
};

// Orders the controllers of a proform by a model of the dictionary, which compares two of them at a time.
class CRefControlClassifier {
public:
	explicit CRefControlClassifier(CQualityCalculator& calculator);

	// All else needs one. A dictionary may lack it, and an option may forbid it.
	bool HasModel() const { return model != nullptr; }

	// The best keeps its quality, and each further one loses what the one before is preferred by. They stay in place.
	void OrderCandidates(std::span<CRankingCandidate> candidates);
	// Of the first over the second, from -1 to 1.
	double GetPreference(const CRankingCandidate& first, const CRankingCandidate& second);

private:
	const CReferentialControlStatistics* const referentialStatistics;
	const double bestLinkQualityCoeff;
	const double linkQualitySlopeCoeff;
	const Zentha::IModel* model = nullptr;
	Zentha::CSparseFloatVector featureVector;
	Zentha::CClassificationResult result;

	void CalculateFeatures(const CReferentialFeatures& first, const CReferentialFeatures& second);
};
