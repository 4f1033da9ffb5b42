#pragma once

#include "base/UnicodeString.h"
#include "modules/neural/Blob.h"
#include "modules/neural/MathEngine.h"

#include <optional>

namespace Zentha {

// The numbers by which archives know the layers.
enum class TLayerKind { Source, Sink, NumberLookUp, BitLookUp, SideBySide, Window, Curve };

// One step of a network: makes an object of each object of its inputs.
class CLayer : public Brindle::CThreadObject<CLayer> {
public:
	using CShapes = std::span<const CObjectShape>;
	using CInputs = std::span<const Brindle::CPtr<const CDnnBlob>>;

	virtual ~CLayer() = default;

	virtual TLayerKind Kind() const = 0;
	// None when the layer's sizes and weights don't fit each other, or such inputs.
	virtual std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const = 0;
	// The inputs have shapes that were found to fit, and equally many objects.
	virtual Brindle::CPtr<const CDnnBlob> Run(const IMathEngine& math, CInputs inputs, CObjectShape resultShape) = 0;
	// The layer's own sizes and weights.
	virtual void Serialize(Brindle::CArchive&) {}
};

// Empty, to be read from an archive. None for a number that is no kind.
Brindle::CPtr<CLayer> CreateLayer(TLayerKind kind);

// Where a caller's numbers enter.
class CSourceLayer final : public CLayer {
public:
	explicit CSourceLayer(CObjectShape shape = {}) : shape(shape) {}

	// Feeds the next run, and is held until then: a blob on a heap that may be dropped before must not be set. An
	// internal error when its objects have another shape.
	void SetBlob(Brindle::CPtr<const CDnnBlob> input);

	TLayerKind Kind() const override { return TLayerKind::Source; }
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;
	Brindle::CPtr<const CDnnBlob> Run(const IMathEngine& math, CInputs inputs, CObjectShape resultShape) override;
	void Serialize(Brindle::CArchive& archive) override;

private:
	CObjectShape shape;
	Brindle::CPtr<const CDnnBlob> blob;
};

// Keeps its input for the caller.
class CSinkLayer final : public CLayer {
public:
	// Of the last run; none before the first.
	Brindle::CPtr<const CDnnBlob> GetBlob() const { return blob; }

	TLayerKind Kind() const override { return TLayerKind::Sink; }
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;
	Brindle::CPtr<const CDnnBlob> Run(const IMathEngine& math, CInputs inputs, CObjectShape resultShape) override;

private:
	Brindle::CPtr<const CDnnBlob> blob;
};

// A layer whose result is floats that it works out object by object.
class CComputingLayer : public CLayer {
public:
	Brindle::CPtr<const CDnnBlob> Run(const IMathEngine& math, CInputs inputs, CObjectShape resultShape) final;

protected:
	// The result starts as zeros.
	virtual void compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const = 0;
};

// Turns rows of integers into rows of floats with a table of vectors, which are stored one after another.
class CLookUpLayer : public CComputingLayer {
public:
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;
	void Serialize(Brindle::CArchive& archive) override;

protected:
	CLookUpLayer(int width, std::span<const float> table) : width(width), table(table.begin(), table.end()) {}

	// A number that the table lacks adds nothing.
	void addVector(const IMathEngine& math, std::int64_t number, std::span<float> sum) const;
	virtual void lookUp(const IMathEngine& math, std::span<const std::int32_t> row, std::span<float> sum) const = 0;

private:
	std::int32_t width;
	Brindle::CArray<float> table;

	void compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const final;
};

// For each row, the vector whose number stands in one of its columns.
class CNumberLookUpLayer final : public CLookUpLayer {
public:
	explicit CNumberLookUpLayer(int column = 0, int width = 0, std::span<const float> table = {})
		: CLookUpLayer(width, table), column(column)
	{
	}

	TLayerKind Kind() const override { return TLayerKind::NumberLookUp; }
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;
	void Serialize(Brindle::CArchive& archive) override;

private:
	std::int32_t column;

	void lookUp(const IMathEngine& math, std::span<const std::int32_t> row, std::span<float> sum) const override;
};

// Each row is a set of bits, 32 to an integer: the sum of the vectors of its members.
class CBitLookUpLayer final : public CLookUpLayer {
public:
	explicit CBitLookUpLayer(int width = 0, std::span<const float> table = {}) : CLookUpLayer(width, table) {}

	TLayerKind Kind() const override { return TLayerKind::BitLookUp; }

private:
	void lookUp(const IMathEngine& math, std::span<const std::int32_t> row, std::span<float> sum) const override;
};

// Joins the first rows of its inputs to one, then their second rows, and so on.
class CSideBySideLayer final : public CComputingLayer {
public:
	TLayerKind Kind() const override { return TLayerKind::SideBySide; }
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;

private:
	void compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const override;
};

// Slides a window over the rows. Each place gives a row of weighted sums, one for each bias; the weights of a sum cover
// the window row after row. A window as high as its input is a dense layer.
class CWindowLayer final : public CComputingLayer {
public:
	explicit CWindowLayer(int height = 0, std::span<const float> weights = {}, std::span<const float> biases = {})
		: height(height), weights(weights.begin(), weights.end()), biases(biases.begin(), biases.end())
	{
	}

	TLayerKind Kind() const override { return TLayerKind::Window; }
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;
	void Serialize(Brindle::CArchive& archive) override;

private:
	std::int32_t height;
	Brindle::CArray<float> weights;
	Brindle::CArray<float> biases;

	void compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const override;
};

enum class TCurve {
	PositivePart,
	Logistic,
	Softmax, // over each row
};

// Bends every value.
class CCurveLayer final : public CComputingLayer {
public:
	explicit CCurveLayer(TCurve curve = TCurve::PositivePart) : curve(curve) {}

	TLayerKind Kind() const override { return TLayerKind::Curve; }
	std::optional<CObjectShape> ShapeOfResult(CShapes inputs) const override;
	void Serialize(Brindle::CArchive& archive) override;

private:
	TCurve curve;

	void compute(const IMathEngine& math, CInputs inputs, int object, std::span<float> result) const override;
};

} // namespace Zentha
