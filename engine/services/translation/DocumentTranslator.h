#pragma once

#include "context/TopicDataCollector.h"
#include "services/analysis/RequestFrame.h"
#include "services/analysis/SentenceWalk.h"
#include "services/translation/DocumentTranslatorProgress.h"
#include "services/translation/DocumentUpdatesFinder.h"

#include <functional>

// Translates documents page by page, for one request, within the scope of its context. The page that came last stays
// the current one of the context for as long as the translator lives.
class CDocumentTranslator {
public:
	CDocumentTranslator(CRequestFrame& frame, SembraEngine::IEngineProgressCallback* host);
	~CDocumentTranslator();
	CDocumentTranslator(const CDocumentTranslator&) = delete;
	CDocumentTranslator& operator=(const CDocumentTranslator&) = delete;

	// Makes the target a translation of the source.
	void TranslateDocument(Text::IParallelDocument& pair);
	// Translates what was changed since, in a range of either side or everywhere. The memory gets what the user has
	// written there; there may be none.
	void UpdateTranslation(const CPtr<Text::IParallelDocument>& pair, const CPtr<TMEngine::ITMBase>& memory,
	                       const CPtr<Text::ITextRange>& updateRange);
	// Translates a page that is written elsewhere. Answers whether the host let the engine finish it.
	bool TranslatePage(const CPtr<CEngineTextPage>& page);

	// What the text is about, ascending. Nothing is known of a text that was not translated to its end.
	std::span<const std::uint16_t> DetectedTopicIds() const { return detectedTopicIds; }

private:
	enum class TPagePlace { First, Further };
	using CPageWriter = std::function<void(const CPtr<CEngineTextPage>&)>;

	CRequestFrame& frame;
	CEngineContext& context = frame.Context;
	SembraEngine::IEngineProgressCallback* const host;
	std::unique_ptr<CDocumentTranslatorProgress> progress; // of the current operation

	bool isSecondPassOn;
	const bool isWordChoiceLearnt; // by the second pass from the first one
	const bool areTopicsUsed;
	const bool isStoppedAfterWords; // nothing is translated then
	bool isComparedWithBaseVersion = false;

	CPtr<CEngineTextPage> currentPage;
	CTopicDataCollector topics; // of all pages
	CArray<std::uint16_t> detectedTopicIds;

	void translateFragment(Text::IParallelDocument& pair, CUpdateFragment& fragment);
	void prepareContext(const Text::IParallelDocument& pair, const CUpdateFragment& fragment, int translated);
	void translatePages(CPageSet pages, const CPageWriter& writePage);
	void startPage(const CPtr<CEngineTextPage>& page, TPagePlace place);
	void translateCurrentPage(const CFragmentLexicalStructureBuilder& wordBuilder);
	void translateSentences(const CFragmentLexicalResults& words);
	void translateAgain(const CFragmentLexicalResults& words, ISentenceVisitor& translation);
	void finishPage(int index);
	void detectTopics();
	void describeDictionaries();
};
