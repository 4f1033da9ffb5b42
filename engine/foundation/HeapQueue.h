#pragma once

#include "base/ShortArray.h"

// Whether an element passes the equal ones on its way up, or stays below them.
enum class TEqualRanks { Overtake, Wait };

// A queue of plain values that gives out the one with the highest GetRank first. Unlike that of the standard library,
// it treats equal ranks the same way everywhere.
template <class T, int InlineCount = 8, TEqualRanks EqualRanks = TEqualRanks::Overtake>
class CHeapQueue {
public:
	int Size() const { return elements.size(); }
	bool IsEmpty() const { return elements.empty(); }

	const T& Peek() const
	{
		Verify(!IsEmpty(), "the queue is empty");
		return elements[0];
	}

	void Push(T element)
	{
		const auto rank = element.GetRank();
		int place = Size();
		elements.push_back(element);
		for (; place > 0 && risesAbove(rank, elements[parentOf(place)].GetRank()); place = parentOf(place))
			elements[place] = elements[parentOf(place)];
		elements[place] = element;
	}

	T Pop()
	{
		const T top = Peek();
		const T last = elements.back();
		elements.pop_back();
		if (!IsEmpty())
			sinkFromTop(last);
		return top;
	}

	void KeepBest(int count)
	{
		CHeapQueue best;
		best.elements.reserve(Size());
		while (best.Size() < count && !IsEmpty())
			best.Push(Pop());
		*this = std::move(best);
	}

private:
	CShortArray<T, InlineCount> elements;

	static int parentOf(int place) { return (place - 1) / 2; }
	static bool risesAbove(auto rank, auto other)
	{
		return EqualRanks == TEqualRanks::Overtake ? rank >= other : rank > other;
	}

	void sinkFromTop(T element)
	{
		const auto rank = element.GetRank();
		int place = 0;
		for (int child = 1; child < Size(); child = 2 * place + 1) {
			if (child + 1 < Size() && elements[child + 1].GetRank() > elements[child].GetRank())
				++child;
			if (!risesAbove(elements[child].GetRank(), rank))
				break;
			elements[place] = elements[child];
			place = child;
		}
		elements[place] = element;
	}
};
