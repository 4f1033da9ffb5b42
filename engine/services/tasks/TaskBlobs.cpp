/*
 * Turns what a job sends around into bytes and back: descriptors, lists of result sentences, and
 * the compressed data that its tasks share. Descriptors and task data begin with the same head, a
 * version and the job's id; a list of results has none of its own. Most functions here that say
 * Serialize serve both directions, so the order of their calls is the format, and writer and
 * reader must change together.
 */
#include "services/tasks/TaskBlobs.h"

#include "modules/compression/ZlibFile.h"
#include "services/tasks/AnalysisParametersArchive.h"

using namespace SembraEngine;

// They also tell the kinds of blobs apart.
static constexpr int TaskDataVersion = 20001;
static constexpr int TaskInfoVersion = 20002;

static void serializeJobHead(CArchive& archive, int version, CGuid& jobId)
{
	// When storing, this writes the expected version and the check below holds by itself. When
	// loading, the blob's number replaces it before the comparison.
	std::int32_t stored = version;
	archive.SerializeSmallValue(stored);
	Verify(stored == version, "a blob of another kind or version");
	if (archive.IsStoring())
		archive.Write(jobId.data(), sizeof(jobId));
	else
		archive.Read(jobId.data(), sizeof(jobId));
}

// --- Descriptors

CPtr<Text::ITextRange> CAnalysisTaskInfo::GetRangeIn(const Text::ITextDocument& document) const
{
	// GetEnd adds in 64 bits, so a Start of 2147483647 with a Length of 1 gives 2147483648 and
	// fails here instead of wrapping round. Once this holds, the plain int sum in the next line
	// can't overflow.
	Verify(Start >= 0 && Length > 0 && GetEnd() <= document.GetLength(), "a task for text that its document lacks");
	return document.GetRange(*document.GetPosition(Start), *document.GetPosition(Start + Length));
}

void CAnalysisTaskInfo::Serialize(CArchive& archive)
{
	serializeJobHead(archive, TaskInfoVersion, JobId);
	std::int32_t kind = Kind;
	archive.SerializeSmallValue(kind);
	Kind = static_cast<TAnalysisTaskKind>(kind);
	for (std::int32_t* const number : {&TaskIndex, &Start, &Length, &SplitCount})
		archive.SerializeInt32(*number);
}

void CAnalysisTaskInfo::WriteAs(TAnalysisTaskKind kind, CArchive& archive) const
{
	// Serialize also loads and so can't be const; the copy takes the new kind and leaves this
	// descriptor as it was.
	CAnalysisTaskInfo other = *this;
	other.Kind = kind;
	other.Serialize(archive);
}

CAnalysisTaskInfo CAnalysisTaskInfo::Read(CArchive& archive)
{
	CAnalysisTaskInfo info;
	info.Serialize(archive);
	return info;
}

CAnalysisTaskInfo CAnalysisTaskInfo::ReadOfJob(CArchive& archive, const CGuid& jobId)
{
	const CAnalysisTaskInfo info = Read(archive);
	Verify(info.JobId == jobId, "a blob of another job");
	return info;
}

// --- Results

void WriteTaskResultItems(CArchive& archive, std::span<const CTaskResultItem> items)
{
	archive.WriteValue(static_cast<std::int32_t>(items.size()));
	for (const CTaskResultItem& item : items) {
		WriteSentenceOrNone(archive, item.Sentence.Get());
		WriteSentenceOrNone(archive, item.Translation.Get());
		archive.WriteValue(item.Offset);
	}
}

CTaskResultItems ReadTaskResultItems(CArchive& archive)
{
	// In bytes: four for the offset, which leaves one for each of the two sentences. The count is
	// checked against this before the array is allocated, as it comes from the blob.
	constexpr int smallestItem = 6;
	const auto count = archive.ReadValue<std::int32_t>();
	archive.CheckCount(count, smallestItem);
	CTaskResultItems items(count);
	for (CTaskResultItem& item : items) {
		item.Sentence = ReadSentenceOrNone(archive);
		item.Translation = ReadSentenceOrNone(archive);
		item.Offset = archive.ReadValue<std::int32_t>();
	}
	return items;
}

// --- Task data

static void serializeTaskData(CMemoryBlobFile& file, TArchiveDirection direction, CTaskData& data)
{
	Zlib::CZlibFile compressed(file, direction);
	CArchive archive(compressed, direction);
	serializeJobHead(archive, TaskDataVersion, data.JobId);
	SerializeAnalysisParameters(archive, data.Parameters);
	data.Document->Serialize(archive);
	archive.Check(archive.IsStoring() || archive.GetBytesLeft() == 0); // the checksum is seen at the end only
	// The archive lies on the compressed file, and that on the memory file, so they close from the
	// top down. WriteTaskDataBlob takes the blob only after both.
	archive.Close();
	compressed.Close();
}

CPtr<CMemoryBlob> WriteTaskDataBlob(CTaskData data)
{
	CMemoryBlobFile file;
	serializeTaskData(file, TArchiveDirection::Storing, data);
	return file.Blob();
}

CTaskData ReadTaskDataBlob(const CPtr<CMemoryBlob>& blob)
{
	Verify(static_cast<bool>(blob), "the task data is missing");
	CMemoryBlobFile file(blob);
	CTaskData data;
	// Serializing calls the document through this pointer, also when loading, so an empty one must
	// exist first.
	data.Document = CreateTextDocument();
	serializeTaskData(file, TArchiveDirection::Loading, data);
	return data;
}
