#pragma once

#include "base/Object.h"

// Trained models. An archive names the class of a model, which is created by that name and reads itself.
namespace Zentha {

class CSparseFloatVector;
class CClassificationResult;

class IModel : public virtual Brindle::IObject {
public:
	virtual int GetClassCount() const = 0;
	// Gives the probability of each class.
	virtual void Classify(const CSparseFloatVector& data, CClassificationResult& result) const = 0;
};

} // namespace Zentha
