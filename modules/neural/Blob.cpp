/*
 * Turns a description into zeroed storage, held in a float or an integer array but never both,
 * with the sizes multiplied under a check.
 */
#include "modules/neural/Blob.h"

namespace Zentha {

namespace {

int productOfSizes(std::initializer_list<int> sizes)
{
	std::int64_t product = 1;
	for (const int size : sizes) {
		product *= size;
		// Checked after each factor: the product so far fits an int, so one more factor can't
		// overflow 64 bits.
		Brindle::Verify(size >= 0 && product <= INT32_MAX, "a blob can't have such sizes");
	}
	return static_cast<int>(product);
}

} // namespace

CDnnBlob::CDnnBlob(const CBlobDesc& description) : description(description)
{
	const CObjectShape& shape = description.Shape();
	const int count = productOfSizes({shape.Rows, shape.Width, description.ObjectCount()});
	if (shape.Type == TValueType::Float)
		floats.resize(count);
	else
		integers.resize(count);
}

Brindle::CPtr<CDnnBlob> CDnnBlob::CreateTensor(TValueType type, const std::array<int, 7>& sizes)
{
	const CObjectShape shape{type, productOfSizes({sizes[3], sizes[4], sizes[5]}), sizes[6]};
	return Brindle::MakeObject<CDnnBlob>(CBlobDesc(productOfSizes({sizes[0], sizes[1], sizes[2]}), shape));
}

} // namespace Zentha
