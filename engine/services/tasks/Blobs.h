#pragma once

#include "base/Archive.h"
#include "base/File.h"
#include "sembra/SemanticSentence.h"

// What requests, tasks and their results are written and read with.

// The archive over a blob that is read.
class CBlobReader {
public:
	explicit CBlobReader(const CPtr<CMemoryBlob>& blob) : file(blob), archive(file, TArchiveDirection::Loading)
	{
		Verify(static_cast<bool>(blob), "a blob is missing");
	}

	CArchive& Archive() { return archive; }

private:
	CMemoryBlobFile file;
	CArchive archive;
};

// A new blob with what write(archive) stores.
template <class TWrite>
CPtr<CMemoryBlob> WriteBlob(TWrite write)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing);
	write(archive);
	archive.Close();
	return file.Blob();
}

void WriteBytesOfBlob(CArchive& archive, const CMemoryBlob& blob);

void WriteSentenceOrNone(CArchive& archive, const SembraEngine::ISemanticSentence* sentence);
CPtr<SembraEngine::ISemanticSentence> ReadSentenceOrNone(CArchive& archive);

// By their identifiers.
void SerializeSelectedTopics(CArchive& archive, CArray<std::uint16_t>& topics);
