#pragma once

#include "base/Containers.h"
#include "base/Object.h"

#include <span>
#include <string_view>

// Trained models. An archive names the class of a model, which is created by that name and reads itself.
namespace Zentha {

// Numbers of which most are 0.
class CSparseFloatVector {
public:
	struct CElement {
		int Index;
		float Value;
	};

	explicit CSparseFloatVector(int room = 0) { elements.reserve(room); }

	// Keeps its room.
	void Nullify() { elements.clear(); }
	void SetAt(int index, float value);
	// Those that were set, by ascending index.
	std::span<const CElement> Elements() const { return elements; }

private:
	Brindle::CArray<CElement> elements;
};

class CClassificationResult {
public:
	Brindle::CArray<double> Probabilities; // of each class
};

class IModel : public virtual Brindle::IObject {
public:
	virtual int GetClassCount() const = 0;
	virtual void Classify(const CSparseFloatVector& data, CClassificationResult& result) const = 0;
};

// None for any other name. Names come from files, so they are not looked up among all registered classes.
Brindle::CPtr<IModel> CreateModel(std::u16string_view className);

} // namespace Zentha
