#include "base/ObjectRegistry.h"
#include "services/tasks/ChunkState.h"

using namespace SembraEngine;

namespace {

class CSentencesArrayIterator final : public IConstAnalysisResultsIterator {
public:
	explicit CSentencesArrayIterator(std::span<const CChunkSentence> items) : items(items.begin(), items.end()) {}

	void Reset() override { current = 0; }
	bool IsAtEnd() const override { return current >= items.size(); }
	void GetNext(CPtr<const ISemanticSentence>& sentence, int& offset) override
	{
		Verify(!IsAtEnd(), "no sentence is left");
		sentence = items[current].Sentence;
		offset = items[current++].Offset;
	}

private:
	const CArray<CChunkSentence> items;
	std::size_t current = 0;
};

// The sentences that are attached to the text of a document.
class CTextAnalysisIterator final : public IConstAnalysisResultsIterator {
public:
	explicit CTextAnalysisIterator(CPtr<Text::ITextDocument> document) : document(std::move(document)) { Reset(); }

	void Reset() override { attribute = document->FindAttribute(attributeName, *document->GetBegin()); }
	bool IsAtEnd() const override { return !attribute; }
	void GetNext(CPtr<const ISemanticSentence>& sentence, int& offset) override
	{
		Verify(!IsAtEnd(), "no sentence is left");
		const CPtr<Text::ITextPosition> begin = attribute->GetBegin();
		sentence = QueryInterface<const ISemanticSentence>(document->GetRangeAttribute(attributeName, *begin));
		offset = begin->GetOffset();
		attribute = document->FindAttribute(attributeName, *attribute->GetEnd());
	}

private:
	static constexpr std::u16string_view attributeName = u"SembraEngine.SemanticSentence";

	const CPtr<Text::ITextDocument> document;
	CPtr<Text::ITextRange> attribute; // of the next sentence
};

class CAnalysisResultsChunkReaderImpl final : public IAnalysisResultsChunkReader {
public:
	void SetChunkLimits(int constituents, int sentences) override
	{
		Verify(!chunkState, "limits are set before reading begins");
		constituentLimit = constituents;
		sentenceLimit = sentences;
	}

	void StartDocumentReading(const CPtr<Text::ITextDocument>& document) override
	{
		Verify(static_cast<bool>(document), "there is no document to read");
		StartReading(MakeObject<CTextAnalysisIterator>(document), document);
	}
	void StartArrayReading(std::span<const CChunkSentence> sentences,
	                       const CPtr<Text::ITextDocument>& document) override
	{
		StartReading(MakeObject<CSentencesArrayIterator>(sentences), document);
	}
	void StartReading(const CPtr<IConstAnalysisResultsIterator>& iterator,
	                  const CPtr<Text::ITextDocument>& document) override
	{
		Verify(static_cast<bool>(iterator), "there are no results to read");
		chunkState.emplace(constituentLimit, sentenceLimit, document);
		source = iterator;
	}

	bool ReadNextChunk(CArray<CChunkSentence>& chunk) override
	{
		Verify(chunkState.has_value(), "reading has not begun");
		chunk.clear();
		const int count = readUntilFull() ? chunkState->FindCut() : chunkState->GetCount();
		chunkState->MoveTo(chunk, count);
		return count > 0;
	}
	bool HasMoreChunks() const override { return chunkState && (!chunkState->IsEmpty() || !source->IsAtEnd()); }

private:
	int constituentLimit = 2000;
	int sentenceLimit = 100;
	CPtr<IConstAnalysisResultsIterator> source;
	std::optional<CChunkState> chunkState;

	// False if the source ended before that.
	bool readUntilFull()
	{
		while (!source->IsAtEnd()) {
			CPtr<const ISemanticSentence> sentence;
			int offset = 0;
			source->GetNext(sentence, offset);
			if (chunkState->Add(std::move(sentence), offset))
				return true;
		}
		return false;
	}
};

const CClassRegistration<CAnalysisResultsChunkReaderImpl>
	chunkReaderRegistration(u"SembraEngine.AnalysisResultsChunkReader");

} // namespace
