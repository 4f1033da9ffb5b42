#pragma once

#include "base/Archive.h"

// A list that misses some of its objects: its length, the others with their indexes, then the length again.
template <class T, class TSerialize>
void SerializeListWithGaps(CArchive& archive, CArray<std::unique_ptr<T>>& list, int maximumLength, TSerialize serialize)
{
	auto length = static_cast<std::int32_t>(list.size());
	archive.SerializeInt32(length);
	if (archive.IsStoring()) {
		for (std::int32_t i = 0; i < length; ++i) {
			if (list[i] != nullptr) {
				archive.WriteValue(i);
				serialize(*list[i]);
			}
		}
		archive.WriteValue(length);
		return;
	}

	archive.Check(0 <= length && length <= maximumLength);
	list.clear();
	for (;;) {
		const auto index = archive.ReadValue<std::int32_t>();
		archive.Check(std::ssize(list) <= index && index <= length);
		list.resize(index);
		if (index == length)
			break;
		serialize(*list.emplace_back(std::make_unique<T>()));
	}
}
