#pragma once

#include "base/Memory.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <type_traits>

namespace Brindle {

// An array of plain values that keeps the first few inside itself and allocates only when more come. What it allocates
// comes from the manager that is current then.
template <class T, int InlineCount>
class CShortArray {
	static_assert(std::is_trivially_copyable_v<T> && std::is_trivially_destructible_v<T>);

public:
	CShortArray() {} // leaves the elements as they are: many arrays stay empty
	CShortArray(const CShortArray& other) { copy(other); }
	CShortArray(CShortArray&& other) noexcept { take(other); }
	~CShortArray() { release(); }
	CShortArray& operator=(const CShortArray& other)
	{
		if (this != &other)
			copy(other);
		return *this;
	}
	CShortArray& operator=(CShortArray&& other) noexcept
	{
		if (this != &other) {
			release();
			take(other);
		}
		return *this;
	}

	int size() const { return count; }
	bool empty() const { return count == 0; }
	T* begin() { return elements; }
	T* end() { return elements + count; }
	const T* begin() const { return elements; }
	const T* end() const { return elements + count; }
	auto rbegin() const { return std::make_reverse_iterator(end()); }
	auto rend() const { return std::make_reverse_iterator(begin()); }
	T& operator[](int index) { return elements[index]; }
	const T& operator[](int index) const { return elements[index]; }
	T& back() { return elements[count - 1]; }
	const T& back() const { return elements[count - 1]; }

	void clear() { count = 0; }
	void pop_back() { --count; }
	void push_back(T element)
	{
		if (count == capacity) [[unlikely]]
			reserve(2 * capacity);
		elements[count++] = element;
	}
	void insert(const T* place, T element)
	{
		const std::ptrdiff_t index = place - elements;
		push_back(element);
		std::rotate(elements + index, end() - 1, end());
	}
	void erase(const T* place)
	{
		std::copy(place + 1, std::as_const(*this).end(), elements + (place - elements)), --count;
	}
	void reserve(int newCapacity)
	{
		if (newCapacity <= capacity)
			return;
		T* grown = static_cast<T*>(doAlloc(sizeof(T) * newCapacity));
		std::copy(begin(), end(), grown);
		release();
		elements = grown;
		capacity = newCapacity;
	}
	void resize(int newCount, T element = T())
	{
		reserve(newCount);
		std::fill(elements + std::min(count, newCount), elements + newCount, element);
		count = newCount;
	}

	bool operator==(const CShortArray& other) const { return std::equal(begin(), end(), other.begin(), other.end()); }

private:
	T* elements = own;
	int count = 0;
	int capacity = InlineCount;
	union {
		T own[InlineCount];
	};

	void copy(const CShortArray& other)
	{
		if (elements == own && other.elements == other.own) [[likely]] {
			std::memcpy(own, other.own, sizeof(own)); // all of it: a fixed size takes no call
			count = other.count;
		} else {
			copyLong(other);
		}
	}
	[[gnu::noinline]] void copyLong(const CShortArray& other)
	{
		count = 0;
		reserve(other.count);
		std::copy(other.begin(), other.end(), elements);
		count = other.count;
	}
	void take(CShortArray& other)
	{
		if (other.elements == other.own) {
			elements = own;
			if (!other.empty())
				std::memcpy(own, other.own, sizeof(own));
		} else {
			elements = std::exchange(other.elements, other.own);
		}
		count = std::exchange(other.count, 0);
		capacity = std::exchange(other.capacity, InlineCount);
	}
	void release()
	{
		if (elements != own)
			doFree(elements);
	}
};

} // namespace Brindle
