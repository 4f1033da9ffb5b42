#pragma once

#include "context/EngineContext.h"
#include "context/TopicDataCollector.h"
#include "base/TemporaryFile.h"
#include "services/translation/EngineTextPage.h"
#include "services/translation/Translation.h"

// The blobs that travel between the engine that shares a document out and those that translate its pages.

// All pages of a document have this in common. None of the files is there if the sender had none.
struct CCommonTaskData {
	struct CLanguage {
		std::uint16_t Language = 0;
		std::unique_ptr<CTemporaryFile> UserDictionary;
		std::unique_ptr<CTemporaryFile> UserStatistics;
	};
	CLanguage Source;
	CLanguage Target; // without files if it is the language of the source
	CUnicodeString OptionText;
	CArray<std::uint16_t> SelectedTopics;
};

// Of an engine that has the settings of the translation.
CPtr<CMemoryBlob> WriteCommonTaskData(const CEngineContext& context, const CTranslationImp& translation);
CCommonTaskData ReadTranslationTask(const CPtr<CMemoryBlob>& commonBlob);

CPtr<CMemoryBlob> WritePageTask(CEngineTextPage& page, const CSemanticDictionary& sourceDictionary);
CPtr<CEngineTextPage> ReadPageTask(const CPtr<CMemoryBlob>& pageBlob, const CSemanticDictionary& sourceDictionary);

// What the translation of a page brings.
CPtr<CMemoryBlob> WriteTranslationResult(CEngineTextPage& page, const CSemanticDictionary& sourceDictionary);
// The page takes it over. Answers what the text of the page is about.
CTopicDataCollector ReadTranslationResult(const CPtr<CMemoryBlob>& resultBlob, CEngineTextPage& page,
                                          const CSemanticDictionary& sourceDictionary);
