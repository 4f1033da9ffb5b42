#pragma once

#include "base/Containers.h"

#include <span>

// Values at some positions of a stretch of text. References to them stay good until it is emptied, which costs no more
// than filling it did.
template <class T>
class CPositionMap {
public:
	CPositionMap(int begin, int end) : first(begin), places(end - begin + 1) {}
	CPositionMap(const CPositionMap&) = delete; // it points into itself
	CPositionMap& operator=(const CPositionMap&) = delete;

	T* Find(int position) { return places[position - first]; }
	const T* Find(int position) const { return places[position - first]; }
	T& operator[](int position)
	{
		T*& place = places[position - first];
		if (place == nullptr) {
			if (usedCount == entries.size())
				entries.push_back({&values.emplace_back()});
			CEntry& entry = entries[usedCount++];
			entry.Position = position;
			place = entry.Value;
		}
		return *place;
	}
	void Clear()
	{
		for (const CEntry& entry : std::span(entries).first(usedCount)) {
			places[entry.Position - first] = nullptr;
			*entry.Value = T();
		}
		usedCount = 0;
	}

private:
	struct CEntry {
		T* Value;
		int Position = 0;
	};

	const int first;
	CArray<T*> places;
	CDeque<T> values;
	CArray<CEntry> entries; // one for each value; those in use come first
	std::size_t usedCount = 0;
};
