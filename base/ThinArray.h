#pragma once

#include "base/Memory.h"

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <span>

namespace Brindle {

// An array for objects that come in masses and have lists that mostly stay empty: it takes a single word, since its
// count stands before the elements. What it allocates comes from the manager that is current then.
template <class T>
class CThinArray {
	struct CHeader {
		std::uint32_t Count;
		std::uint32_t Capacity;
	};
	static_assert(alignof(T) <= sizeof(CHeader));

public:
	using value_type = T;

	CThinArray() = default;
	CThinArray(std::initializer_list<T> list) : CThinArray() { append_range(list); }
	CThinArray(const CThinArray& other) : CThinArray() { append_range(other); }
	CThinArray(CThinArray&& other) noexcept : elements(std::exchange(other.elements, nullptr)) {}
	~CThinArray() { release(); }
	CThinArray& operator=(CThinArray other) noexcept
	{
		std::swap(elements, other.elements);
		return *this;
	}

	std::size_t size() const { return elements != nullptr ? header().Count : 0; }
	bool empty() const { return size() == 0; }
	T* data() { return elements; }
	const T* data() const { return elements; }
	T* begin() { return elements; }
	T* end() { return elements + size(); }
	const T* begin() const { return elements; }
	const T* end() const { return elements + size(); }
	T& operator[](std::size_t index) { return elements[index]; }
	const T& operator[](std::size_t index) const { return elements[index]; }
	T& front() { return elements[0]; }
	const T& front() const { return elements[0]; }
	T& back() { return end()[-1]; }
	const T& back() const { return end()[-1]; }

	void reserve(std::size_t count)
	{
		if (count > capacity())
			moveTo(count);
	}
	template <class... TArguments>
	T& emplace_back(TArguments&&... arguments)
	{
		if (size() == capacity())
			moveTo(std::max(2 * size(), FirstCapacity));
		T* const element = std::construct_at(end(), std::forward<TArguments>(arguments)...);
		++header().Count;
		return *element;
	}
	void push_back(T element) { emplace_back(std::move(element)); }
	void insert(const T* place, T element)
	{
		const std::ptrdiff_t index = place - elements;
		push_back(std::move(element));
		std::rotate(begin() + index, end() - 1, end());
	}
	void append_range(std::span<const T> added)
	{
		reserve(size() + added.size());
		for (const T& element : added)
			emplace_back(element);
	}
	void resize(std::size_t count, const T& element = T())
	{
		if (count < size())
			return truncate(count);
		reserve(count);
		while (size() < count)
			emplace_back(element);
	}
	void pop_back() { truncate(size() - 1); }
	void clear() { truncate(0); }
	void erase(const T* place)
	{
		std::move(elements + (place - elements) + 1, end(), elements + (place - elements));
		pop_back();
	}

	bool operator==(const CThinArray& other) const { return std::ranges::equal(*this, other); }

private:
	static constexpr std::size_t FirstCapacity = std::max<std::size_t>(2 * sizeof(CHeader) / sizeof(T), 1);

	T* elements = nullptr;

	CHeader& header() const { return reinterpret_cast<CHeader*>(elements)[-1]; }
	std::size_t capacity() const { return elements != nullptr ? header().Capacity : 0; }

	void moveTo(std::size_t newCapacity)
	{
		const std::size_t count = size();
		auto* const block = static_cast<CHeader*>(doAlloc(sizeof(CHeader) + newCapacity * sizeof(T)));
		T* const moved = reinterpret_cast<T*>(block + 1);
		std::uninitialized_move_n(elements, count, moved);
		release();
		*block = {static_cast<std::uint32_t>(count), static_cast<std::uint32_t>(newCapacity)};
		elements = moved;
	}
	void truncate(std::size_t count)
	{
		if (count == size())
			return;
		std::destroy(elements + count, end());
		header().Count = static_cast<std::uint32_t>(count);
	}
	void release()
	{
		if (elements == nullptr)
			return;
		std::destroy(begin(), end());
		doFree(&header());
	}
};

// For lists whose order matters.
template <class T, class TTest>
void erase_if(CThinArray<T>& array, TTest test)
{
	const T* const kept = std::remove_if(array.begin(), array.end(), test);
	array.resize(kept - array.begin());
}

} // namespace Brindle
