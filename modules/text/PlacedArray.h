#pragma once

#include "modules/text/Edit.h"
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

	// So many more items can come without another allocation.
	void MakeRoom(int count) { items.MakeRoom(count); }

	// Removes the items from first to end and puts new ones there. At the same time the text grows by so much behind
	// the item before them; the new items have their places in the new text. All or nothing.
	void Replace(int first, int end, std::span<TItem> newItems, int growth)
	{
		const int newCount = static_cast<int>(newItems.size());
		MakeRoom(newCount - (end - first));
		moveGap(first);
		if (CEdit::IsRunning())
			remember(first, end, newCount, growth);
		items.RemoveBehindGap(end - first);
		if (!newItems.empty())
			std::move(newItems.begin(), newItems.end(), items.InsertBeforeGap(newCount));
		textLength += growth;
	}
	void Clear()
	{
		items.Clear();
		textLength = 0;
	}

private:
	struct CReplacement : CEdit::IChange {
		CPlacedArray& Array;
		const int First;
		const int End; // of the new items
		const int Growth;
		std::vector<TItem> Removed;

		CReplacement(CPlacedArray& array, int first, int end, int growth, int removedCount)
			: Array(array), First(first), End(end), Growth(growth), Removed(removedCount)
		{
		}
		void TakeBack() noexcept override { Array.Replace(First, End, Removed, -Growth); }
	};

	CGapArray<TItem> items;
	int textLength = 0;

	// Takes the old items out of the array.
	void remember(int first, int end, int newCount, int growth)
	{
		auto replacement = std::make_unique<CReplacement>(*this, first, first + newCount, growth, end - first);
		std::vector<TItem>& removed = replacement->Removed;
		CEdit::Remember(std::move(replacement));
		for (int i = first; i < end; ++i) {
			const int place = GetPlace(i);
			removed[i - first] = std::move(items[i]);
			removed[i - first].Place = place;
		}
	}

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
