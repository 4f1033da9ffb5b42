#pragma once

#include "base/Containers.h"
#include "base/Error.h"
#include "base/Object.h"

#include <array>
#include <span>

namespace Zentha {

enum class TValueType { Float = 1, Integer = 2 };

// What each object of a blob is: a table of numbers, stored row after row.
struct CObjectShape {
	TValueType Type = TValueType::Float;
	std::int32_t Rows = 0;
	std::int32_t Width = 0;

	int Size() const { return Rows * Width; }
	bool operator==(const CObjectShape&) const = default;
};

class CBlobDesc {
public:
	CBlobDesc(int objectCount, CObjectShape shape) : objectCount(objectCount), shape(shape) {}

	int ObjectCount() const { return objectCount; }
	int ObjectSize() const { return shape.Size(); }
	const CObjectShape& Shape() const { return shape; }

private:
	int objectCount;
	CObjectShape shape;
};

// Numbers on their way through a network: objects of one shape, each of which is computed apart from the others.
class CDnnBlob : public Brindle::CThreadObject<CDnnBlob> {
public:
	// All zeros.
	explicit CDnnBlob(const CBlobDesc& description);
	// The first three sizes multiply to the count of objects, the next three to their rows; the last is a row's width.
	static Brindle::CPtr<CDnnBlob> CreateTensor(TValueType type, const std::array<int, 7>& sizes);

	const CBlobDesc& Description() const { return description; }

	// The values of one object. An internal error for an object that is not there, or for the other type.
	std::span<float> Floats(int object) { return objectOf(std::span(floats), TValueType::Float, object); }
	std::span<const float> Floats(int object) const { return objectOf(std::span(floats), TValueType::Float, object); }
	std::span<std::int32_t> Integers(int object) { return objectOf(std::span(integers), TValueType::Integer, object); }
	std::span<const std::int32_t> Integers(int object) const
	{
		return objectOf(std::span(integers), TValueType::Integer, object);
	}

private:
	const CBlobDesc description;
	Brindle::CArray<float> floats;
	Brindle::CArray<std::int32_t> integers;

	template <class T>
	std::span<T> objectOf(std::span<T> values, TValueType type, int object) const
	{
		Brindle::Verify(type == description.Shape().Type, "a blob holds numbers of the other type");
		Brindle::Verify(object >= 0 && object < description.ObjectCount(), "a blob has no such object");
		const std::size_t size = description.ObjectSize();
		return values.subspan(object * size, size);
	}
};

} // namespace Zentha
