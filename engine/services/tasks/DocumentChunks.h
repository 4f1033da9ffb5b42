#pragma once

#include "base/Base.h"
#include "sembra/TextDocument.h"

struct CAnalysisChunk {
	std::int32_t Offset; // in the document
	std::int32_t Length;

	bool Contains(int offset) const { return offset >= Offset && offset - Offset < Length; }
};

// They follow each other without gaps, and none is empty.
CArray<CAnalysisChunk> CutIntoChunks(const CPtr<Text::ITextDocument>& document, const Text::ITextPosition& begin,
                                     const Text::ITextPosition& end, int minChunkLength);
