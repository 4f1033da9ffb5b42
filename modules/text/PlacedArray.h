#pragma once

#include "modules/text/GapArray.h"

namespace Text {

// Items at places of a text, in their order. Behind the gap, where the text was changed last, places are counted from
// the end of the text; so one change of the text moves all of them at once. An item has an int Place, which only this
// class reads and writes.
template <class TItem>
class CPlacedArray {
public:
	int Count() const { return items.Count(); }
	int GetTextLength() const { return textLength; }
	const TItem& operator[](int index) const { return items[index]; }
	TItem& operator[](int index) { return items[index]; }

	int GetPlace(int index) const
	{
		const int place = items[index].Place;
		return place >= 0 ? place : place + textLength + 1;
	}
	// The first item at or behind the place.
	int FindFrom(int place) const
	{
		int first = 0, count = items.Count();
		while (count > 0) {
			const int half = count / 2;
			if (GetPlace(first + half) < place) {
				first += half + 1;
				count -= half + 1;
			} else {
				count = half;
			}
		}
		return first;
	}
	int FindBehind(int place) const { return FindFrom(place + 1); }

	// Removes the items from first to end and puts new ones there. At the same time the text grows by so much behind
	// the item before them; the new items have their places in the new text.
	void Replace(int first, int end, std::span<TItem> newItems, int growth)
	{
		moveGap(first);
		items.RemoveBehindGap(end - first);
		if (!newItems.empty())
			std::move(newItems.begin(), newItems.end(), items.InsertBeforeGap(static_cast<int>(newItems.size())));
		textLength += growth;
	}
	void Clear()
	{
		items.Clear();
		textLength = 0;
	}

private:
	CGapArray<TItem> items;
	int textLength = 0;

	void moveGap(int index)
	{
		const int gap = items.GetGap();
		for (int i = index; i < gap; ++i)
			items[i].Place -= textLength + 1;
		for (int i = gap; i < index; ++i)
			items[i].Place += textLength + 1;
		items.MoveGap(index);
	}
};

} // namespace Text
