/*
 * Builds the steps of a network and runs them on blobs. CreateLayer gives an empty layer,
 * Serialize fills it, and ShapeOfResult then tells whether its sizes and weights fit the inputs;
 * the computing code relies on that answer for its indexes. Computing layers share one loop over
 * the objects and differ in how they fill the result of one object, while the source and the sink
 * only pass blobs on.
 */
#include "modules/neural/Layers.h"

#include "base/SerializeArray.h"

#include <bit>
#include <cmath>

namespace Zentha {

using namespace Brindle;

namespace {

// Sizes come from files: this keeps a few damaged bytes from asking for all memory.
constexpr std::int64_t LargestObject = 1 << 20;

// Dividing the limit by the rows, which are at least 1 by then, avoids a product that could
// overflow. With 1024 rows a width of 1024 passes and 1025 does not. A width of 0 is allowed.
std::optional<CObjectShape> checkedShape(TValueType type, std::int64_t rows, std::int64_t width)
{
	if (rows < 1 || width < 0 || rows > LargestObject || width > LargestObject / rows)
		return {};
	return CObjectShape{type, static_cast<std::int32_t>(rows), static_cast<std::int32_t>(width)};
}

bool isOneInputOf(TValueType type, CLayer::CShapes inputs) { return inputs.size() == 1 && inputs[0].Type == type; }

template <class TEnum>
void serializeChoice(CArchive& archive, TEnum& choice, TEnum first, TEnum last)
{
	auto number = static_cast<std::int32_t>(choice);
	archive.SerializeSmallValue(number);
	choice = static_cast<TEnum>(number);
	// Tested after the cast, so a number from an archive has to lie between the first and the last
	// choice. This counts on choices that are numbered without gaps.
	archive.Check(choice >= first && choice <= last);
}

void serializeWeights(CArchive& archive, CArray<float>& weights)
{
	SerializeArray(archive, weights, sizeof(float), [&](float& weight) {
		if (archive.IsStoring()) {
			archive.WriteValue(weight);
		} else {
			weight = archive.ReadValue<float>();
			// One infinity or NaN among the weights would spread through the sums into the
			// results.
			archive.Check(std::isfinite(weight));
		}
	});
}

template <class T>
std::span<T> rowOf(std::span<T> values, std::size_t width, int row)
{
	return values.subspan(row * width, width);
}

// The row must not be empty, which CCurveLayer::ShapeOfResult sees to. Two values of 1000 both
// become exp(0) = 1, their sum is 2, and each ends as 0.5. The largest value gives 1, so with
// finite values the divisor is at least 1.
void applySoftmax(std::span<float> row)
{
	const float largest = std::ranges::max(row); // taken off, so that no power overflows
	float sum = 0;
	for (float& value : row) {
		value = std::exp(value - largest);
		sum += value;
	}
	for (float& value : row)
		value /= sum;
}

} // namespace

CPtr<CLayer> CreateLayer(TLayerKind kind)
{
	switch (kind) {
	case TLayerKind::Source:
		return MakeObject<CSourceLayer>();
	case TLayerKind::Sink:
		return MakeObject<CSinkLayer>();
	case TLayerKind::NumberLookUp:
		return MakeObject<CNumberLookUpLayer>();
	case TLayerKind::BitLookUp:
		return MakeObject<CBitLookUpLayer>();
	case TLayerKind::SideBySide:
		return MakeObject<CSideBySideLayer>();
	case TLayerKind::Window:
		return MakeObject<CWindowLayer>();
	case TLayerKind::Curve:
		return MakeObject<CCurveLayer>();
	}
	return {};
}

void CSourceLayer::SetBlob(CPtr<const CDnnBlob> input)
{
	Verify(input && input->Description().Shape() == shape, "a network takes objects of another shape");
	blob = std::move(input);
}

std::optional<CObjectShape> CSourceLayer::ShapeOfResult(CShapes inputs) const
{
	// Sizes that Serialize has read are tested here, not while reading.
	return inputs.empty() ? checkedShape(shape.Type, shape.Rows, shape.Width) : std::nullopt;
}

// Moves the blob out, so the layer holds nothing after a run and the next run needs a SetBlob of
// its own.
CPtr<const CDnnBlob> CSourceLayer::Run(const IMathEngine&, CInputs, CObjectShape) { return std::move(blob); }

void CSourceLayer::Serialize(CArchive& archive)
{
	serializeChoice(archive, shape.Type, TValueType::Float, TValueType::Integer);
	archive.SerializeSmallValue(shape.Rows);
	archive.SerializeSmallValue(shape.Width);
}

std::optional<CObjectShape> CSinkLayer::ShapeOfResult(CShapes inputs) const
{
	return inputs.size() == 1 ? std::optional(inputs[0]) : std::nullopt;
}

CPtr<const CDnnBlob> CSinkLayer::Run(const IMathEngine&, CInputs inputs, CObjectShape)
{
	// Holds the input itself rather than a copy, until the next run replaces it.
	blob = inputs[0];
	return blob;
}

CPtr<const CDnnBlob> CComputingLayer::Run(const IMathEngine& math, CInputs inputs, CObjectShape resultShape)
{
	// The count comes from the first input, so a computing layer needs at least one.
	const int objectCount = inputs[0]->Description().ObjectCount();
	const auto result = MakeObject<CDnnBlob>(CBlobDesc(objectCount, resultShape));
	for (int object = 0; object < objectCount; ++object)
		compute(math, inputs, object, result->Floats(object));
	return result;
}

std::optional<CObjectShape> CLookUpLayer::ShapeOfResult(CShapes inputs) const
{
	// The width is tested before the remainder is taken, since it may be 0. A table of 12 floats
	// with width 4 holds 3 vectors.
	if (!isOneInputOf(TValueType::Integer, inputs) || width < 1 || table.size() % width != 0)
		return {};
	return checkedShape(TValueType::Float, inputs[0].Rows, width);
}

void CLookUpLayer::Serialize(CArchive& archive)
{
	archive.SerializeSmallValue(width);
	serializeWeights(archive, table);
}

void CLookUpLayer::addVector(const IMathEngine& math, std::int64_t number, std::span<float> sum) const
{
	// With 12 floats and width 4, number 2 starts at 8 and is added, while number 3 would start at
	// 12 and is passed over. The 64-bit number keeps the product from overflowing.
	if (number >= 0 && number * width < std::ssize(table))
		math.Add(std::span(table).subspan(number * width, width), sum);
}

void CLookUpLayer::compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const
{
	const CObjectShape& shape = inputs[0]->Description().Shape();
	const std::span<const std::int32_t> values = inputs[0]->Integers(object);
	for (int row = 0; row < shape.Rows; ++row)
		lookUp(math, rowOf(values, shape.Width, row), rowOf(result, width, row));
}

std::optional<CObjectShape> CNumberLookUpLayer::ShapeOfResult(CShapes inputs) const
{
	const std::optional<CObjectShape> shape = CLookUpLayer::ShapeOfResult(inputs);
	return shape && column >= 0 && column < inputs[0].Width ? shape : std::nullopt;
}

void CNumberLookUpLayer::Serialize(CArchive& archive)
{
	// The column stands before the width and the table; storing and reading share this order.
	archive.SerializeSmallValue(column);
	CLookUpLayer::Serialize(archive);
}

void CNumberLookUpLayer::lookUp(const IMathEngine& math, std::span<const std::int32_t> row, std::span<float> sum) const
{
	addVector(math, row[column], sum);
}

void CBitLookUpLayer::lookUp(const IMathEngine& math, std::span<const std::int32_t> row, std::span<float> sum) const
{
	for (int word = 0; word < std::ssize(row); ++word) {
		// Each step clears the lowest set bit, so the loop runs once for each member. Bits 1 and 3
		// of the second integer give the numbers 32 + 1 = 33 and 32 + 3 = 35.
		for (auto bits = static_cast<std::uint32_t>(row[word]); bits != 0; bits &= bits - 1)
			addVector(math, word * 32 + std::countr_zero(bits), sum);
	}
}

std::optional<CObjectShape> CSideBySideLayer::ShapeOfResult(CShapes inputs) const
{
	std::int64_t width = 0;
	for (const CObjectShape& input : inputs) {
		if (input.Type != TValueType::Float || input.Rows != inputs[0].Rows)
			return {};
		// Added up in 64 bits and limited by checkedShape afterwards. Widths 2 and 3 give rows of
		// 5.
		width += input.Width;
	}
	return inputs.empty() ? std::nullopt : checkedShape(TValueType::Float, inputs[0].Rows, width);
}

void CSideBySideLayer::compute(const IMathEngine&, CInputs inputs, int object, std::span<float> result) const
{
	// Runs through the result without gaps, because the widths of the inputs add up to the width
	// of a result row.
	auto next = result.begin();
	for (int row = 0; row < inputs[0]->Description().Shape().Rows; ++row) {
		for (const CPtr<const CDnnBlob>& input : inputs)
			next = std::ranges::copy(rowOf(input->Floats(object), input->Description().Shape().Width, row), next).out;
	}
}

std::optional<CObjectShape> CWindowLayer::ShapeOfResult(CShapes inputs) const
{
	// Every bias needs weights for a whole window: 2 biases with height 3 and width 4 take 24.
	if (!isOneInputOf(TValueType::Float, inputs) || height < 1 || height > inputs[0].Rows || biases.empty() ||
	    weights.size() != biases.size() * height * inputs[0].Width)
		return {};
	// A window of height 3 has 8 places on 10 rows.
	return checkedShape(TValueType::Float, inputs[0].Rows - height + 1, std::ssize(biases));
}

void CWindowLayer::Serialize(CArchive& archive)
{
	archive.SerializeSmallValue(height);
	serializeWeights(archive, weights);
	serializeWeights(archive, biases);
}

void CWindowLayer::compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const
{
	const CObjectShape& shape = inputs[0]->Description().Shape();
	const std::span<const float> values = inputs[0]->Floats(object);
	const int windowSize = height * shape.Width;
	auto next = result.begin();
	for (int top = 0; top + height <= shape.Rows; ++top) {
		// Rows lie one after another, so a window is a single stretch of the values and needs no
		// copying. The next one starts a row further.
		const std::span<const float> window = values.subspan(top * shape.Width, windowSize);
		for (int sum = 0; sum < std::ssize(biases); ++sum)
			*next++ = biases[sum] + math.DotProduct(window, rowOf(std::span(weights), windowSize, sum));
	}
}

std::optional<CObjectShape> CCurveLayer::ShapeOfResult(CShapes inputs) const
{
	return isOneInputOf(TValueType::Float, inputs) && inputs[0].Width > 0 ? std::optional(inputs[0]) : std::nullopt;
}

void CCurveLayer::Serialize(CArchive& archive)
{
	serializeChoice(archive, curve, TCurve::PositivePart, TCurve::Softmax);
}

void CCurveLayer::compute(const IMathEngine&, CInputs inputs, int object, std::span<float> result) const
{
	const CObjectShape& shape = inputs[0]->Description().Shape();
	const std::span<const float> values = inputs[0]->Floats(object);
	switch (curve) {
	case TCurve::PositivePart:
		std::ranges::transform(values, result.begin(), [](float value) { return std::max(value, 0.0f); });
		break;
	case TCurve::Logistic:
		// Far below zero the power becomes infinite and the result 0, not NaN.
		std::ranges::transform(values, result.begin(), [](float value) { return 1 / (1 + std::exp(-value)); });
		break;
	case TCurve::Softmax:
		// The softmax works in place, so it is given a copy and the input stays as it was.
		std::ranges::copy(values, result.begin());
		for (int row = 0; row < shape.Rows; ++row)
			applySoftmax(rowOf(result, shape.Width, row));
		break;
	}
}

} // namespace Zentha
