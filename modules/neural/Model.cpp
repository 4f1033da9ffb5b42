/*
 * Keeps a sparse vector sorted by index with a binary search, and turns a class name into a new
 * model, or into null when the name is unknown.
 */
#include "modules/neural/Model.h"

#include "modules/neural/LogisticModel.h"

namespace Zentha {

void CSparseFloatVector::SetAt(int index, float value)
{
	Brindle::Verify(index >= 0, "an element of a vector has a negative index");
	// Setting indices in ascending order appends; any other order shifts the later elements.
	const auto place = std::ranges::lower_bound(elements, index, {}, &CElement::Index);
	if (place != elements.end() && place->Index == index)
		place->Value = value;
	else
		elements.insert(place, {index, value});
}

Brindle::CPtr<IModel> CreateModel(std::u16string_view className)
{
	if (className == CLogisticModel::ClassName)
		return Brindle::MakeObject<CLogisticModel>();
	return {};
}

} // namespace Zentha
