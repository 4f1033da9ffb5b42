#include "services/tasks/Blobs.h"

#include "base/ObjectRegistry.h"

using namespace SembraEngine;

void WriteBytesOfBlob(CArchive& archive, const CMemoryBlob& blob)
{
	Verify(blob.Bytes.size() <= INT32_MAX, "a blob too long for an archive");
	archive.Write(blob.Bytes.data(), static_cast<int>(blob.Bytes.size()));
}

void WriteSentenceOrNone(CArchive& archive, const ISemanticSentence* sentence)
{
	archive.WriteBool(sentence != nullptr);
	if (sentence != nullptr)
		const_cast<ISemanticSentence*>(sentence)->Serialize(archive); // a storing archive only reads it
}

CPtr<ISemanticSentence> ReadSentenceOrNone(CArchive& archive)
{
	if (!archive.ReadBool())
		return nullptr;
	auto sentence = CreateObject<ISemanticSentence>(u"SembraEngine.SemanticSentence");
	sentence->Serialize(archive);
	return sentence;
}
