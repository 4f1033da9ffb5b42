#pragma once

#include "base/Path.h"
#include "dictionary/file/DictionaryMemoryManager.h"
#include "dictionary_writer/DictionaryFile.h"

// An image written to a file and mapped again, as the engine reads it.
class CMappedImage {
public:
	explicit CMappedImage(DictionaryWriter::CImage& image)
		: image(image), path(TempFile::New(u"image", u"bin")), manager(nullptr)
	{
		DictionaryWriter::WriteSections(path, image.LayOut());
		start = manager.Open(path, 4);
	}
	~CMappedImage() { TempFile::Delete(path); }

	template <class T>
	const T& Get(DictionaryWriter::CLabel label) const
	{
		return *ResolveObjectId<T>(start, image.GetId(label));
	}

private:
	const DictionaryWriter::CImage& image;
	const CUnicodeString path;
	CDictionaryMemoryManager manager;
	const void* start;
};
