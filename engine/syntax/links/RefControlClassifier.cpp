#include "syntax/links/RefControlClassifier.h"

#include "context/EngineContext.h"
#include "syntax/models/QualityCalculator.h"

#include <cmath>
#include <numeric>

namespace {

std::int32_t CheckedToInt(double feature)
{
	Verify(feature >= INT32_MIN && feature <= INT32_MAX, "a feature of a referential link is no number of an object");
	return static_cast<std::int32_t>(feature);
}

float CheckedToFloat(double feature)
{
	constexpr double LastExactInteger = 1 << std::numeric_limits<float>::digits;
	Verify(std::abs(feature) <= LastExactInteger, "a feature of a referential link is out of range");
	return static_cast<float>(feature);
}

double compareReferentialFeature(const CReferentialControlStatistics& tables, TReferentialFeature feature, double first,
                                 double second)
{
	const auto byTable = [&](auto compare) {
		return (tables.*compare)(CheckedToInt(first), CheckedToInt(second)).ToReal();
	};
	switch (feature) {
	case TReferentialFeature::RuleID:
		return byTable(&CReferentialControlStatistics::CompareRules);
	case TReferentialFeature::ControllerSlot:
		return byTable(&CReferentialControlStatistics::CompareControllerSlots);
	case TReferentialFeature::ControllerClass:
		return byTable(&CReferentialControlStatistics::CompareControllerClasses);
	case TReferentialFeature::ProformSlot:
		return byTable(&CReferentialControlStatistics::CompareProformSlots);
	case TReferentialFeature::ProformClass:
		return byTable(&CReferentialControlStatistics::CompareProformClasses);
	default:
		return first - second;
	}
}

} // namespace

CRefControlClassifier::CRefControlClassifier(CQualityCalculator& calculator)
	: referentialStatistics(calculator.LexicalBase().FindStatistics<CReferentialControlStatistics>(
		  TStatisticsTable::ReferentialControlModel)),
	  bestLinkQualityCoeff(calculator.Parameters().RefControlClassifierBestLinkQualityCoeff.ToReal()),
	  linkQualitySlopeCoeff(calculator.Parameters().RefControlClassifierLinkQualitySlopeCoeff.ToReal()),
	  featureVector(CReferentialFeatures::Count)
{
	if (!GetCurrentEngineContext().Options.GetNumber(u"PreciseAnalysis", u"ProhibitAutoRefControlClassification",
	                                                 false))
		model = calculator.GetReferentialControlModel();
	Verify(model == nullptr || model->GetClassCount() == 2, "the model of referential control needs two classes");
}

void CRefControlClassifier::CalculateFeatures(const CReferentialFeatures& first, const CReferentialFeatures& second)
{
	featureVector.Nullify();
	for (int i = 0; i < CReferentialFeatures::Count; ++i) {
		const auto feature = static_cast<TReferentialFeature>(i);
		const double value =
			compareReferentialFeature(*referentialStatistics, feature, first[feature], second[feature]);
		if (value != 0)
			featureVector.SetAt(i, CheckedToFloat(value));
	}
}

double CRefControlClassifier::GetPreference(const CRankingCandidate& first, const CRankingCandidate& second)
{
	CalculateFeatures(first.Features, second.Features);
	model->Classify(featureVector, result);
	Verify(result.Probabilities.size() == 2, "the model of referential control must answer two probabilities");
	return result.Probabilities[1] - result.Probabilities[0];
}

void CRefControlClassifier::OrderCandidates(std::span<CRankingCandidate> candidates)
{
	const int count = static_cast<int>(candidates.size());
	if (count == 0)
		return;
	CArray<std::optional<double>> preferenceCache(count * count);
	const auto preference = [&](int first, int second) {
		std::optional<double>& known = preferenceCache[first * count + second];
		if (!known) {
			known = GetPreference(candidates[first], candidates[second]);
			preferenceCache[second * count + first] = -*known;
		}
		return *known;
	};

	// This brings the best to the front but doesn't sort the others fully; weights are trained for just this order.
	CArray<int> order(count);
	std::iota(order.begin(), order.end(), 0);
	for (int pass = count - 2; pass >= 0; --pass) {
		for (int i = pass; i >= 0; --i) {
			if (preference(order[i], order[i + 1]) < 0)
				std::swap(order[i], order[i + 1]);
		}
	}

	double quality = candidates[order[0]].BaseQuality * bestLinkQualityCoeff;
	candidates[order[0]].ClassifierQuality = quality;
	for (int i = 1; i < count; ++i) {
		quality -= std::max(0.0, preference(order[i - 1], order[i]) * linkQualitySlopeCoeff);
		candidates[order[i]].ClassifierQuality = quality;
	}
}
