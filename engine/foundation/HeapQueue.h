#pragma once

#include "base/ShortArray.h"

// A queue of plain values that gives out the one with the highest GetRank first. Unlike that of the standard library,
// it treats equal ranks the same way everywhere: a new element rises above the equal ones on its way.
template <class T, int InlineCount = 8>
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
		for (; place > 0 && rank >= elements[parentOf(place)].GetRank(); place = parentOf(place))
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

	void sinkFromTop(T element)
	{
		const auto rank = element.GetRank();
		int place = 0;
		for (int child = 1; child < Size(); child = 2 * place + 1) {
			if (child + 1 < Size() && elements[child + 1].GetRank() > elements[child].GetRank())
				++child;
			if (elements[child].GetRank() < rank)
				break;
			elements[place] = elements[child];
			place = child;
		}
		elements[place] = element;
	}
};
