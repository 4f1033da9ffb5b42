#pragma once

#include "base/Base.h"

namespace Text {

// An array whose free space lies where it was changed last: changes that come near each other cost little, however long
// the array is. Its memory is the process's, whatever manager is current.
template <class T>
class CGapArray {
public:
	int Count() const { return capacity - GapLength(); }
	int GetGap() const { return gapBegin; }
	T& operator[](int index) { return items[index < gapBegin ? index : index + GapLength()]; }
	const T& operator[](int index) const { return items[index < gapBegin ? index : index + GapLength()]; }

	// The items from begin on, up to the end or to the gap.
	std::span<const T> GetPiece(int begin, int end) const
	{
		if (begin < gapBegin)
			end = std::min(end, gapBegin);
		return {items.get() + (begin < gapBegin ? begin : begin + GapLength()), static_cast<std::size_t>(end - begin)};
	}

	// Does the item lie in this array, so that a change may move it?
	bool Holds(const T* item) const
	{
		return !std::less<const T*>()(item, items.get()) && std::less<const T*>()(item, items.get() + capacity);
	}

	void MoveGap(int index)
	{
		T* const begin = items.get();
		if (index < gapBegin)
			std::move_backward(begin + index, begin + gapBegin, begin + gapEnd);
		else
			std::move(begin + gapEnd, begin + index + GapLength(), begin + gapBegin);
		gapEnd += index - gapBegin;
		gapBegin = index;
	}
	void RemoveBehindGap(int count)
	{
		if constexpr (!std::is_trivially_destructible_v<T>) {
			for (int i = 0; i < count; ++i)
				items[gapEnd + i] = T();
		}
		gapEnd += count;
	}
	// So many items can come without another allocation.
	void MakeRoom(int count)
	{
		if (count > GapLength())
			grow(count);
	}
	// New items before the gap; the caller fills them.
	T* InsertBeforeGap(int count)
	{
		MakeRoom(count);
		gapBegin += count;
		return items.get() + gapBegin - count;
	}
	void Clear() { *this = CGapArray(); }

	CGapArray() = default;
	CGapArray(CGapArray&& other) noexcept { *this = std::move(other); }
	CGapArray& operator=(CGapArray&& other) noexcept
	{
		items = std::move(other.items);
		capacity = std::exchange(other.capacity, 0);
		gapBegin = std::exchange(other.gapBegin, 0);
		gapEnd = std::exchange(other.gapEnd, 0);
		return *this;
	}

private:
	std::unique_ptr<T[]> items;
	int capacity = 0;
	int gapBegin = 0;
	int gapEnd = 0;

	int GapLength() const { return gapEnd - gapBegin; }

	// The first items get exactly the room they need: most documents are read and never changed.
	void grow(int count)
	{
		const std::int64_t needed = std::int64_t{Count()} + count;
		Verify(needed <= INT32_MAX, "a document too long");
		const int newCapacity =
			static_cast<int>(Count() == 0 ? needed : std::min<std::int64_t>(needed + needed / 4 + 16, INT32_MAX));
		auto newItems = std::make_unique_for_overwrite<T[]>(newCapacity);
		std::move(items.get(), items.get() + gapBegin, newItems.get());
		const int newGapEnd = newCapacity - (capacity - gapEnd);
		std::move(items.get() + gapEnd, items.get() + capacity, newItems.get() + newGapEnd);
		items = std::move(newItems);
		gapEnd = newGapEnd;
		capacity = newCapacity;
	}
};

} // namespace Text
