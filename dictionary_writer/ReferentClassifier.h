#pragma once

#include "dictionary/statistics/ReferentialControlStatistics.h"
#include "dictionary_writer/StatisticsTables.h"

namespace DictionaryWriter {

class CStatistics;

// Which of two controllers a pronoun prefers. Each feature in which their links differ counts with its weight; the sum
// is the natural logarithm of the odds for the first one.
class CReferentClassifier {
public:
	std::map<TReferentialFeature, float> Weights;

	// Features that are names differ by as much as is said here. It holds the other way round too.
	template <class T>
	struct CPreference {
		T Better;
		T Worse;
		CQuality By = QualityUnit;
	};
	std::vector<CPreference<CLabel>> Rules; // their variants
	std::vector<CPreference<std::uint16_t>> ControllerSlots;
	std::vector<CPreference<std::uint16_t>> ProformSlots;
	std::vector<CPreference<const CClassDescription*>> ControllerClasses; // those right above the words
	std::vector<CPreference<const CClassDescription*>> ProformClasses;

	// An archive with the name of the model and its data.
	std::vector<std::byte> StoreModel() const;
	void Write(CImage& image, CStatistics& statistics) const;
};

} // namespace DictionaryWriter
