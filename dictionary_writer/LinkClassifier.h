#pragma once

#include "dictionary/statistics/LinkClassifierWeights.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

class CStatistics;

// By which weights rough analysis drops links. Paradigms are named by their numbers.
class CLinkClassifier {
public:
	struct CWeights {
		CLinkFeatureWeights Features = {};
		std::map<std::int32_t, CQuality> ParentParadigms = {};
		std::map<std::int32_t, CQuality> ChildParadigms = {};
		CQuality Threshold = {};
	};
	struct CMode {
		std::optional<CWeights> Weights = {};
		std::optional<CWeights> CorelessWeights = {}; // where the parent or the child is left out in the text
	};
	std::vector<CMode> Modes; // by the numbers that profiles give

	void Write(CImage& image, CStatistics& statistics) const;
};

} // namespace DictionaryWriter
