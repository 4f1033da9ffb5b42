#pragma once

#include "base/Archive.h"
#include "sembra/AnalysisResults.h"
#include "base/TemporaryFile.h"

#include <optional>

namespace SembraEngine {

struct AnalysisResultItem;

// First results are appended or loaded, then they are read. It keeps a file open while it lives, and a process has only
// so many: nobody keeps one for each piece of a document.
class CAnalysisResultsIteratorImpl : public IAnalysisResultsIterator {
public:
	CAnalysisResultsIteratorImpl();

	// An iterator that failed to append is of no further use: half a record may have been written.
	void AppendResult(const AnalysisResultItem& result); // it must have its position
	void AppendSentence(const ISemanticSentence* sentence, int offset);
	void AppendResults(IAnalysisResultsIterator& other);
	void RewindForReading();

	void Reset() override;
	bool IsAtEnd() const override;
	void GetNext(CPtr<const ISemanticSentence>& sentence, int& offset) override;
	void GetNextEditable(CPtr<ISemanticSentence>& sentence, int& offset) override;
	int GetTotalLength() const override { return totalLength; }

	// Takes up the rest of the archive. Only a new iterator can load, and is ready for reading then; damage inside the
	// records shows when they are read.
	void Serialize(CArchive& results) override;

private:
	const CTemporaryFile temporaryFile;
	CFile file;
	std::optional<CArchive> archive;
	std::int32_t totalLength = 0;
	std::int64_t fileLength = 0; // while reading
	std::int64_t lengthRead = 0; // the part of totalLength

	void verifyWriting() const;
	void verifyReading() const;
	void load(CArchive& results);
	void store(CArchive& results);
};

} // namespace SembraEngine
