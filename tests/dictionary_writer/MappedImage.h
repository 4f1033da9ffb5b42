#pragma once

#include "base/TemporaryFile.h"
#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary_writer/DictionaryFile.h"

// An image written to a file and mapped again, as the engine reads it.
class CMappedImage {
public:
	explicit CMappedImage(DictionaryWriter::CImage& image)
		: image(image), manager(nullptr)
	{
		DictionaryWriter::WriteSections(file.Name(), image.LayOut());
		start = manager.Open(file.Name(), 4);
	}

	template <class T>
	const T& Get(DictionaryWriter::CLabel label) const
	{
		return *ResolveObjectId<T>(start, image.GetId(label));
	}

private:
	const DictionaryWriter::CImage& image;
	const CTemporaryFile file;
	CDictionaryMemoryManager manager;
	const void* start;
};
