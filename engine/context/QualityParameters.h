#pragma once

#include "foundation/FixedPoint.h"

#include <span>

class CEngineDebugInfoIni;
class CSemanticDictionary;

// The penalties, bonuses and coefficients of scoring. Each has a built-in value, which the dictionary of a language may
// replace, and the options after it.
struct CQualityParameters {
#define QUALITY_PARAMETER(name, orders) CQuality name = CQuality::FromReal(orders);
#include "context/QualityParameters.def"
#undef QUALITY_PARAMETER

	CQualityParameters() = default;
	explicit CQualityParameters(const CSemanticDictionary& dictionary);
};

struct CQualityParameter {
	std::u16string_view Name;
	CQuality CQualityParameters::*Value;
};
inline constexpr CQualityParameter QualityParameterTable[] = {
#define QUALITY_PARAMETER(name, orders) {u"" #name, &CQualityParameters::name},
#include "context/QualityParameters.def"
#undef QUALITY_PARAMETER
};

// Which statistics of the dictionary take part in scoring, and how much they weigh.
struct CStatisticsSwitches {
	bool TreeLinks = true;      // with slots and pairs of classes
	bool ClassFrequency = true; // with topics and what the user's texts have
	bool TreeLinkDistance = true;
	bool LexicalClassPairs = true; // across languages
	bool LexemeFrequency = true;
	CQuality UserStatisticsBonusShare = QualityUnit;
	CQuality StatisticalQualityCoeff = 2 * QualityUnit;

	void ReadOptions(const CEngineDebugInfoIni& options);

	// What a statistical value adds to a score.
	CQuality Weigh(CQuality statistic) const { return statistic * StatisticalQualityCoeff; }
};
