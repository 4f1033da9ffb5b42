#pragma once

#include "sembra/AnalysisResults.h"

namespace SembraEngine {

// The sentences that a chunk reader has read but not handed out, and where to cut them.
class CChunkState {
public:
	CChunkState(int constituentLimit, int sentenceLimit, CPtr<Text::ITextDocument> document); // or none

	bool IsEmpty() const { return items.empty(); }
	int GetCount() const { return static_cast<int>(items.size()); }

	// Answers whether it is time for a chunk.
	bool Add(CPtr<const ISemanticSentence> sentence, int offset);
	// How many sentences it has; never 0 while any is held.
	int FindCut() const;
	void MoveTo(CArray<CChunkSentence>& chunk, int count);

private:
	const int constituentLimit;
	const int sentenceLimit;
	std::int64_t constituentCount = 0;
	CArray<CChunkSentence> items;
	const CPtr<Text::ITextDocument> document;

	bool startsBlock(int offset, int previousOffset) const;
};

} // namespace SembraEngine
