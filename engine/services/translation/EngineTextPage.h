#pragma once

#include "context/PageContext.h"
#include "lexical/graph/EngineTextWithFormatting.h"
#include "services/translation/SentenceInParallelText.h"

// A stretch of a document that is translated at once: its text as the engine reads it, what is known about it, and what
// its translation brings, until that is written into the document. Offsets count from the begin of the document.
class CEngineTextPage : public CThreadObject<CEngineTextPage> {
public:
	struct CProperName {
		CUnicodeString Name;
		int Begin; // in the analysed text
		int End;
	};

	// These need a current engine context, which says how the text is prepared.
	CEngineTextPage(const CPtr<Text::ITextDocument>& document, const Text::ITextPosition& begin,
	                const Text::ITextPosition& end);
	CEngineTextPage() = default; // to be loaded from an archive
	CEngineTextPage(const CEngineTextPage&) = delete;
	CEngineTextPage& operator=(const CEngineTextPage&) = delete;

	int Offset = -1;                // of its first character
	CEngineTextWithFormatting Text; // to be analysed
	CTextMarkup Markup;             // what the analysis must heed
	CTextMarkup CheckMarkup;        // what its results are compared with
	CPageContext PageContext;       // must live until the page is written
	CArray<CProperName> ProperNames;
	CArray<std::unique_ptr<CSentenceInParallelText>> Sentences; // in the order of the text; an archive may leave gaps

	// None for a page from an archive.
	CPtr<Text::ITextPosition> GetBegin() const { return begin; }
	CPtr<Text::ITextPosition> GetEnd() const { return end; }

	// Reads the text, which begins with "#", as debug markup. It goes from the copy of the page, too, which begins here
	// in the target; there may be none. CParserException for a mistake.
	void ApplyDebugMarkup(const CSemanticDictionary& dictionary, const CPtr<Text::ITextPosition>& copyBegin = {});

	// Takes over a translation. It replaces those of all sentences that it overlaps.
	CSentenceInParallelText& AddSentence(const CTargetLexicalStructure& structure,
	                                     const CSentenceAnalysisStatistics* statistics);

	// Marks the proper names, and puts the translations in place of the copy of the page, which begins here in the
	// target. Answers where they end. Only once.
	CPtr<Text::ITextPosition> WriteResults(const Text::ITextPosition& copyBegin, bool isUpdate);

	// The page as it is before its translation, and each part of the results. A damaged archive is ERR_BAD_ARCHIVE and
	// changes nothing.
	void Serialize(CArchive& archive, const CSemanticDictionary& dictionary);
	void SerializeProperNames(CArchive& archive);
	void SerializeSentences(CArchive& archive);

	void WriteToXmlLog(CXmlLog& log) const;

private:
	CPtr<Text::ITextDocument> document;
	CPtr<Text::ITextPosition> begin;
	CPtr<Text::ITextPosition> end;
	CTextPositionMap copyMap; // from the document to the copy of the page
	bool isWritten = false;

	void InitializeText();
	void importMarkup();
	void replaceAsterisks(std::u16string_view replacement);
	void WriteProperNames();
	CPtr<Text::ITextPosition> WriteSentences(const Text::ITextPosition& copyBegin, bool isUpdate);
};
