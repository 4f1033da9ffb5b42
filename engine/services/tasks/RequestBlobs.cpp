/*
 * Packs an analysis request into two blobs: a compressed one with what all chunks of a document
 * share, including the contents of the settings and user files, and a plain one with the bounds of
 * a single chunk. The reader restores the shared blob first, because the bounds are checked
 * against the document's length and turned into its positions. The fields carry no names, so
 * writer and reader have to go through them in the same order.
 */
#include "services/tasks/RequestBlobs.h"

#include "base/ObjectRegistry.h"
#include "modules/compression/ZlibFile.h"
#include "services/tasks/AnalysisParametersArchive.h"
#include "services/tasks/Blobs.h"
#include "services/tasks/RequestOptions.h"
#include "services/tasks/SerializeFile.h"

static constexpr int sharedRequestVersion = 1;
static constexpr int chunkRequestVersion = 1001;

// --- Writing

CPtr<CMemoryBlob> WriteSharedRequestBlob(const CSharedRequest& request, const CRequestFileNames& files)
{
	CMemoryBlobFile file;
	Zlib::CZlibFile compressed(file, TArchiveDirection::Storing);
	CArchive archive(compressed, TArchiveDirection::Storing);
	CSharedRequest stored = request; // the routines that also load take no constants
	archive.SerializeVersion(sharedRequestVersion);
	archive.WriteValue(stored.Language);
	SerializeAnalysisParameters(archive, stored.Parameters);
	archive.WriteBool(static_cast<bool>(stored.SegmentationRules));
	if (stored.SegmentationRules)
		stored.SegmentationRules->Serialize(archive);
	// The text itself travels, so the reader needs no access to the sender's settings file.
	archive.WriteString(ReadOptionText(files.Settings));
	stored.Document->Serialize(archive);
	SerializeSelectedTopics(archive, stored.SelectedTopics);
	SerializeFileIntoArchive(archive, files.UserDictionary);
	SerializeFileIntoArchive(archive, files.UserStatistics);
	// The archive may still write into the compressed stream when it closes, and that one into the
	// file. So they close in this order, and the blob is taken only after both.
	archive.Close();
	compressed.Close();
	return file.Blob();
}

CPtr<CMemoryBlob> WriteChunkRequestBlob(const CAnalysisChunk& chunk)
{
	return WriteBlob([&](CArchive& archive) {
		archive.SerializeVersion(chunkRequestVersion);
		archive.WriteValue(chunk.Offset);
		archive.WriteValue(chunk.Length);
	});
}

// --- Reading

static void readSharedRequest(const CPtr<CMemoryBlob>& blob, CReceivedRequest& request)
{
	CMemoryBlobFile file(blob);
	Zlib::CZlibFile compressed(file, TArchiveDirection::Loading);
	CArchive archive(compressed, TArchiveDirection::Loading);
	archive.SerializeVersion(sharedRequestVersion, sharedRequestVersion);
	request.Language = archive.ReadValue<std::uint16_t>();
	// Zero is what a request holds before a language is set.
	archive.Check(request.Language != 0);
	SerializeAnalysisParameters(archive, request.Parameters);
	if (archive.ReadBool()) {
		request.SegmentationRules = CreateObject<SembraEngine::ISegmentationRules>(u"SegmentationRules");
		request.SegmentationRules->Serialize(archive);
	}
	request.OptionText = archive.ReadString();
	request.Document = CreateTextDocument();
	request.Document->Serialize(archive);
	SerializeSelectedTopics(archive, request.SelectedTopics);
	request.UserDictionary = ReadFileFromArchive(archive);
	request.UserStatistics = ReadFileFromArchive(archive);
	archive.Check(archive.GetBytesLeft() == 0); // only at its end the stream has compared its checksum
}

static void readChunkRequest(const CPtr<CMemoryBlob>& blob, CReceivedRequest& request)
{
	CBlobReader reader(blob);
	CArchive& archive = reader.Archive();
	archive.SerializeVersion(chunkRequestVersion, chunkRequestVersion);
	const auto offset = archive.ReadValue<std::int32_t>();
	const auto length = archive.ReadValue<std::int32_t>();
	// The length is compared with what remains behind the offset, as the sum of two large numbers
	// could overflow. In a document of 100, offset 90 with length 20 fails, since 20 > 10.
	archive.Check(offset >= 0 && length > 0 && length <= request.Document->GetLength() - offset);
	request.Begin = request.Document->GetPosition(offset);
	request.End = request.Document->GetPosition(offset + length);
}

CReceivedRequest ReadAnalysisRequestBlobs(const CPtr<CMemoryBlob>& sharedBlob, const CPtr<CMemoryBlob>& chunkBlob)
{
	Verify(sharedBlob && chunkBlob, "a request has two blobs");
	CReceivedRequest request;
	readSharedRequest(sharedBlob, request);
	readChunkRequest(chunkBlob, request);
	return request;
}
