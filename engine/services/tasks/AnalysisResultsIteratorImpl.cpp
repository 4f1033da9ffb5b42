#include "services/tasks/AnalysisResultsIteratorImpl.h"

#include "base/ObjectRegistry.h"
#include "sembra/AnalysisEngine.h"
#include "services/tasks/Blobs.h"

namespace SembraEngine {

static const CClassRegistration<CAnalysisResultsIteratorImpl>
	resultsIteratorRegistration(u"SembraEngine.AnalysisResultsIteratorClass");

static constexpr int resultsArchiveVersion = 1;

// Logical coordinates are the gaps around the words.
static int getLengthOfResult(const ISemanticSentence* sentence)
{
	return sentence == nullptr ? 0 : std::max(sentence->GetLogCoordsCount() - 1, 0);
}

CAnalysisResultsIteratorImpl::CAnalysisResultsIteratorImpl() : file(temporaryFile.Name(), TFileMode::ReadWrite)
{
	archive.emplace(file, TArchiveDirection::Storing);
}

void CAnalysisResultsIteratorImpl::verifyWriting() const
{
	Verify(archive && archive->IsStoring(), "these results are not being written");
}

void CAnalysisResultsIteratorImpl::verifyReading() const
{
	Verify(archive && archive->IsLoading(), "these results are not ready for reading");
}

// --- Writing

void CAnalysisResultsIteratorImpl::AppendResult(const AnalysisResultItem& result)
{
	Verify(static_cast<bool>(result.BeginPosition), "a result without a place in its document");
	AppendSentence(result.Sentence.Get(), result.BeginPosition->GetOffset());
}

void CAnalysisResultsIteratorImpl::AppendSentence(const ISemanticSentence* sentence, int offset)
{
	verifyWriting();
	try {
		WriteSentenceOrNone(*archive, sentence);
		archive->WriteValue<std::int32_t>(offset);
		archive->WriteBool(false); // no second object follows
	} catch (...) {
		archive.reset();
		throw;
	}
	totalLength += getLengthOfResult(sentence);
}

void CAnalysisResultsIteratorImpl::AppendResults(IAnalysisResultsIterator& other)
{
	verifyWriting();
	for (other.Reset(); !other.IsAtEnd();) {
		CPtr<ISemanticSentence> sentence;
		int offset = 0;
		other.GetNextEditable(sentence, offset);
		AppendSentence(sentence.Get(), offset);
	}
}

// --- Reading

void CAnalysisResultsIteratorImpl::RewindForReading()
{
	Verify(archive.has_value(), "these results could not be written");
	archive->Close();
	fileLength = file.GetLength();
	lengthRead = 0;
	file.Seek(0, TSeekFrom::Begin);
	archive.emplace(file, TArchiveDirection::Loading);
}

void CAnalysisResultsIteratorImpl::Reset()
{
	verifyReading();
	RewindForReading();
}

bool CAnalysisResultsIteratorImpl::IsAtEnd() const
{
	verifyReading();
	return archive->GetPosition() == fileLength;
}

void CAnalysisResultsIteratorImpl::GetNext(CPtr<const ISemanticSentence>& sentence, int& offset)
{
	CPtr<ISemanticSentence> editable;
	GetNextEditable(editable, offset);
	sentence = editable;
}

void CAnalysisResultsIteratorImpl::GetNextEditable(CPtr<ISemanticSentence>& sentence, int& offset)
{
	Verify(!IsAtEnd(), "no result is left");
	const CMemoryManagerSwitcher defaultManager;
	CPtr<ISemanticSentence> loaded = ReadSentenceOrNone(*archive);
	const auto loadedOffset = archive->ReadValue<std::int32_t>();
	const bool hasSecondObject = archive->ReadBool();
	archive->Check(loadedOffset >= 0 && !hasSecondObject);
	// Records are not counted: only their length tells that an archive was cut between two of them.
	lengthRead += getLengthOfResult(loaded.Get());
	archive->Check(lengthRead == totalLength || !IsAtEnd());
	sentence = std::move(loaded);
	offset = loadedOffset;
}

// --- The archive of all results

void CAnalysisResultsIteratorImpl::Serialize(CArchive& results)
{
	if (results.IsLoading())
		load(results);
	else
		store(results);
}

void CAnalysisResultsIteratorImpl::load(CArchive& results)
{
	verifyWriting();
	Verify(archive->GetPosition() == 0, "only a new iterator can load results");
	results.SerializeVersion(resultsArchiveVersion, resultsArchiveVersion);
	const auto length = results.ReadValue<std::int32_t>();
	const std::int64_t bytesLeft = results.GetBytesLeft();
	results.Check(length >= 0 && (length == 0 || bytesLeft > 0));
	try {
		results.CopyTo(*archive, bytesLeft);
	} catch (...) {
		archive.reset();
		throw;
	}
	totalLength = length;
	RewindForReading();
}

void CAnalysisResultsIteratorImpl::store(CArchive& results)
{
	Reset();
	results.SerializeVersion(resultsArchiveVersion);
	results.WriteValue(totalLength);
	archive->CopyTo(results, fileLength);
	Reset();
}

} // namespace SembraEngine
