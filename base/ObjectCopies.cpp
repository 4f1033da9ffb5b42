#include "base/ObjectCopies.h"

#include "base/Archive.h"

namespace Brindle {

static CPtr<CMemoryBlob> store(const IObject& object)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	archive.WriteObject(&object);
	archive.Close();
	return file.Blob();
}

CPtr<IObject> DuplicateObject(const IObject& object)
{
	CMemoryBlobFile file(store(object));
	CArchive archive(file, TArchiveDirection::Loading);
	return archive.ReadObject();
}

bool AreEqualObjects(const IObject& first, const IObject& second)
{
	return &first == &second || store(first)->Bytes == store(second)->Bytes;
}

} // namespace Brindle
