#pragma once

#include "base/Archive.h"

#include <unordered_map>

namespace Text {

// Objects are stored once and numbered, so that after reading, too, the same object stands wherever it stood.

class CStoredObjects {
public:
	explicit CStoredObjects(CArchive& archive) : archive(archive) {}

	void Write(const CPtr<IObject>& object)
	{
		const auto [place, isNew] = numbers.try_emplace(object.Get(), static_cast<int>(numbers.size()));
		archive.WriteSmallValue(place->second);
		if (isNew)
			archive.WriteObject(object.Get());
	}

private:
	CArchive& archive;
	std::unordered_map<const IObject*, int> numbers;
};

class CLoadedObjects {
public:
	explicit CLoadedObjects(CArchive& archive) : archive(archive) {}

	CPtr<IObject> Read()
	{
		const int number = archive.ReadSmallValue();
		archive.Check(number >= 0 && number <= static_cast<int>(objects.size()));
		if (number == static_cast<int>(objects.size()))
			objects.push_back(archive.ReadObject());
		return objects[number];
	}

private:
	CArchive& archive;
	std::vector<CPtr<IObject>> objects;
};

} // namespace Text
