#pragma once

#include "base/Containers.h"

// Values at some positions of a stretch of text. References to them stay good until it is emptied, which costs no more
// than filling it did.
template <class T>
class CPositionMap {
public:
	CPositionMap(int begin, int end) : first(begin), indexes(end - begin + 1, NoValue) {}

	T* Find(int position)
	{
		const int index = indexes[position - first];
		return index != NoValue ? &values[index] : nullptr;
	}
	const T* Find(int position) const { return const_cast<CPositionMap*>(this)->Find(position); }
	T& operator[](int position)
	{
		int& index = indexes[position - first];
		if (index == NoValue) {
			index = static_cast<int>(positions.size());
			positions.push_back(position);
			if (positions.size() > values.size())
				values.emplace_back();
			else
				values[index] = T();
		}
		return values[index];
	}
	void Clear()
	{
		for (const int position : positions)
			indexes[position - first] = NoValue;
		positions.clear();
	}

private:
	static constexpr int NoValue = -1;

	const int first;
	CArray<int> indexes; // into the values
	CArray<int> positions;
	CDeque<T> values; // more than are in use
};
