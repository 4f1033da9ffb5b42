#pragma once

#include "modules/neural/Model.h"

namespace Zentha {

// Decides between two classes: the weighted sum of the features is the natural logarithm of the odds for class 1.
class CLogisticModel : public IModel {
public:
	static constexpr std::u16string_view ClassName = u"Zentha.LogisticModel";

	Brindle::CArray<float> Weights; // features beyond them don't count

	int GetClassCount() const override { return 2; }
	void Classify(const CSparseFloatVector& data, CClassificationResult& result) const override;
	void Serialize(Brindle::CArchive& archive) override;
};

} // namespace Zentha
