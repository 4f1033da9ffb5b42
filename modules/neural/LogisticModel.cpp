/*
 * Turns a sparse vector into the probabilities of two classes, and stores or reads the weights for
 * it.
 */
#include "modules/neural/LogisticModel.h"

#include "base/Archive.h"

#include <cmath>

namespace Zentha {

void CLogisticModel::Classify(const CSparseFloatVector& data, CClassificationResult& result) const
{
	double sum = 0;
	for (const auto& [index, value] : data.Elements()) {
		if (index < std::ssize(Weights))
			sum += double{Weights[index]} * value;
	}
	// A sum of 0 gives both classes 0.5; a sum of ln 3 gives 0.25 and 0.75.
	const double probability = 1 / (1 + std::exp(-sum));
	result.Probabilities.assign({1 - probability, probability});
}

void CLogisticModel::Serialize(Brindle::CArchive& archive)
{
	archive.SerializeVersion(0);
	if (archive.IsStoring()) {
		archive.WriteSmallValue(static_cast<std::int32_t>(Weights.size()));
		for (const float weight : Weights)
			archive.WriteValue(weight);
		return;
	}
	Weights.resize(archive.ReadCount(sizeof(float)));
	for (float& weight : Weights) {
		weight = archive.ReadValue<float>();
		// A weight that isn't finite could turn the sum into NaN.
		archive.Check(std::isfinite(weight));
	}
}

} // namespace Zentha
