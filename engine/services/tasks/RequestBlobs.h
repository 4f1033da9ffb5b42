#pragma once

#include "sembra/AnalysisParameters.h"
#include "sembra/SegmentationRules.h"
#include "sembra/TextDocument.h"
#include "services/tasks/DocumentChunks.h"
#include "base/TemporaryFile.h"

// What all chunks of a document share, but for files.
struct CSharedRequest {
	std::uint16_t Language = 0;
	SembraEngine::AnalysisParameters Parameters;
	CPtr<SembraEngine::ISegmentationRules> SegmentationRules; // may be missing
	CPtr<Text::ITextDocument> Document;
	CArray<std::uint16_t> SelectedTopics;
};

// The files that the sender's engine was set up with; each name may be empty.
struct CRequestFileNames {
	CUnicodeString Settings;
	CUnicodeString UserDictionary;
	CUnicodeString UserStatistics;
};

CPtr<CMemoryBlob> WriteSharedRequestBlob(const CSharedRequest& request, const CRequestFileNames& files);
CPtr<CMemoryBlob> WriteChunkRequestBlob(const CAnalysisChunk& chunk);

struct CReceivedRequest : CSharedRequest {
	CUnicodeString OptionText;
	// None where the sender had none.
	std::unique_ptr<CTemporaryFile> UserDictionary;
	std::unique_ptr<CTemporaryFile> UserStatistics;
	CPtr<Text::ITextPosition> Begin; // of the chunk
	CPtr<Text::ITextPosition> End;
};

CReceivedRequest ReadAnalysisRequestBlobs(const CPtr<CMemoryBlob>& sharedBlob, const CPtr<CMemoryBlob>& chunkBlob);
