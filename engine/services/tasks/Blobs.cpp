/*
 * Writes and reads small parts of blobs; the topic function serves both directions, while a
 * sentence that may be missing has a mirrored pair.
 */
#include "services/tasks/Blobs.h"

#include "base/ObjectRegistry.h"
#include "base/SerializeArray.h"

using namespace SembraEngine;

void WriteBytesOfBlob(CArchive& archive, const CMemoryBlob& blob)
{
	Verify(blob.Bytes.size() <= INT32_MAX, "a blob too long for an archive");
	// No length goes before the bytes, so a reader must know it from elsewhere.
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

void SerializeSelectedTopics(CArchive& archive, CArray<std::uint16_t>& topics)
{
	SerializeArray(archive, topics, sizeof(std::int32_t), [&archive](std::uint16_t& topic) {
		// Widened to 32 bits, so that a loaded 65536 fails the check instead of turning into topic
		// 0.
		std::int32_t id = topic;
		archive.SerializeInt32(id);
		archive.Check(id >= 0 && id <= UINT16_MAX);
		topic = static_cast<std::uint16_t>(id);
	});
}
