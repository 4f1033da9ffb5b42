#pragma once

#include "foundation/EngineHeap.h"
#include "services/analysis/SentenceWalk.h"
#include "synthesis/words/TargetLexicalStructure.h"

// Also tells in which text the error happened.
class CSembraInternalError : public CInternalException {
public:
	CSembraInternalError(const CInternalException& cause, std::u16string_view text);

	const char* what() const noexcept override { return message.c_str(); }

private:
	std::string message;
};

// Translates a page piece by piece, on the way through its sentences (WalkThroughSentences):
//
//     std::optional<int> VisitPiece(const CSentencePiece& piece) override
//     {
//         const int end = translator.TranslateFragment(piece);
//         for (const auto& sentence : translator.GetSentences())
//             page.AddSentence(*sentence, page.PageContext.FindSentence(sentence->SourceBegin, sentence->SourceEnd));
//         return progress.IsCancelled() ? std::nullopt : std::optional(end);
//     }
//
// It belongs to one request, and works in the current engine context. What later sentences need of a translation is in
// the left context.
class CSimpleFragmentTranslator {
public:
	using CSentences = CArray<std::unique_ptr<CTargetLexicalStructure>>;

	// The markup is what the analysis of the page is only compared with, if the request wants that.
	CSimpleFragmentTranslator(CAnalysisProgressCallbackWrapper& progress, const CTextMarkup& checkMarkup);
	CSimpleFragmentTranslator(const CSimpleFragmentTranslator&) = delete;
	CSimpleFragmentTranslator& operator=(const CSimpleFragmentTranslator&) = delete;

	// Answers where the piece ended: before its end if it was too long. An error goes on to the caller unless the host
	// accepts it; then the piece has no translation. The same becomes of one that needs too much memory.
	int TranslateFragment(const CSentencePiece& piece);

	// The translations of the last piece, in the order of the text. One without segments leaves its sentence as it is.
	// A second pass that has failed has none, so that those of the first one stay. They lie on the heap of the piece,
	// and must be taken over before the next one.
	const CSentences& GetSentences() const { return sentences; }

private:
	CAnalysisProgressCallbackWrapper& progress;
	const CTextMarkup& checkMarkup;
	std::optional<CSembraHeap> heap;
	CSentences sentences; // go before the heap

	void forgetLastPiece();
	void reportOutOfMemory();
	bool translateRange(const CSentencePiece& piece, int& end);
};
