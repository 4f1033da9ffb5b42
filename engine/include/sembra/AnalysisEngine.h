#pragma once

#include "sembra/AnalysisParameters.h"
#include "sembra/AnalysisSplitter.h"
#include "sembra/EngineProgressCallback.h"
#include "sembra/SegmentationRules.h"
#include "sembra/SemanticSentence.h"
#include "sembra/Topic.h"
#include "sembra/TranslationDebugAttribute.h"

namespace SembraEngine {

class IAnalysisTaskManager;
class IAnalysisTaskProcessor;
class IAnalysisTasksSplitter;

struct AnalysisResultItem {
	CPtr<ISemanticSentence> Sentence;
	CPtr<Text::ITextPosition> BeginPosition; // of its first character in the document
	CPtr<ISemanticSentence> Translation;     // if it was asked for
};
using CAnalysisResults = CArray<AnalysisResultItem>;

using CDebugAttributes = CArray<CPtr<ITranslationDebugAttribute>>;

// Analyses texts of one language, sentence by sentence. Created as "AnalysisEngine". An engine serves one thread at a
// time; engines on several threads share their dictionaries.
class IAnalysisEngine : public virtual IObject {
public:
	virtual CUnicodeString GetVersion() const = 0;
	// Where the dictionaries of all engines in the process lie.
	virtual CUnicodeString GetDictionariesFolder() const = 0;
	virtual void SetDictionariesFolder(std::u16string_view folder) = 0;

	// Must come before any request; may come again. All but the language may be missing. A relative path of the
	// settings counts from the folder of the engine's modules. Settings that can't be used are refused here; each
	// request reads them anew.
	virtual void Initialize(std::uint16_t language, const CPtr<ISegmentationRules>& segmentationRules = {},
	                        std::u16string_view settingsFile = {}, std::u16string_view userDictionary = {},
	                        std::u16string_view userFrequencyStatistics = {}) = 0;
	virtual std::uint16_t GetLanguage() const = 0; // 0 before that

	// What a text may be about, and what the user says that the next ones are about.
	virtual CArray<CPtr<ITopic>> GetAvailableTopics() const = 0;
	virtual void SetSelectedTopics(std::span<const CPtr<ITopic>> topics) = 0;

	// Analyses a stretch of a document. Each sentence gives a result, some give several; what the host does not wait
	// for is missing at the end.
	virtual CAnalysisResults Analyze(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                                 const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                                 IEngineProgressCallback* progress = nullptr) = 0;
	// The same, with what the engine has to report about each result.
	virtual CAnalysisResults
	AnalyzeWithDebugAttributes(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                           const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                           CArray<CDebugAttributes>& attributes, IEngineProgressCallback* progress = nullptr) = 0;
	// The same, with a report about the whole request.
	virtual CAnalysisResults AnalyzeWithStatistics(const Text::ITextDocument& document,
	                                               const Text::ITextPosition& begin, const Text::ITextPosition& end,
	                                               const AnalysisParameters& parameters, CDebugAttributes& statistics,
	                                               IEngineProgressCallback* progress = nullptr) = 0;

	// Cuts a document, or a range of it, into requests that other engines can answer.
	virtual CPtr<IAnalysisSplitter> CreateSplitter(const CPtr<Text::ITextDocument>& document,
	                                               const AnalysisParameters& parameters,
	                                               const CPtr<Text::ITextRange>& range = {}) = 0;
	// Answers such a request, initialised or not; if the host stops it, with the sentences that are done. Afterwards
	// the engine has the request's language and segmentation rules, or its own ones if it had to refuse the request,
	// its own topics, and no files. Options of the request that would write a file are ignored.
	virtual CPtr<CMemoryBlob> AnalyzeToBlob(CPtr<CMemoryBlob> sharedBlob, CPtr<CMemoryBlob> chunkBlob,
	                                        IEngineProgressCallback* progress = nullptr) = 0;

	// Shows the debug log of each request in the viewer of such logs.
	virtual void SetOpenLogInViewer(bool isOn) = 0;

	// Jobs of tasks (sembra/AnalysisTasks.h), for a document or a range of it, which may not be empty. Each task is a
	// fragment of at least so many characters. If the job is to have subtasks, it makes about that many in all; two
	// that follow each other share a sentence, and get no second pass.
	virtual CPtr<IAnalysisTaskManager> CreateTaskManager(const CPtr<Text::ITextDocument>& document,
	                                                     const AnalysisParameters& parameters, int fragmentSize,
	                                                     int subtaskTotal,
	                                                     const CPtr<Text::ITextRange>& range = {}) = 0;
	virtual CPtr<IAnalysisTaskProcessor> CreateTaskProcessor(const CPtr<CMemoryBlob>& taskData) = 0;
	virtual CPtr<IAnalysisTasksSplitter> CreateTasksSplitter(const CPtr<Text::ITextDocument>& document,
	                                                         const AnalysisParameters& parameters,
	                                                         const CPtr<Text::ITextRange>& range = {}) = 0;
	// Replaces a task of a tasks splitter by its result; if that fails, the task stays.
	virtual void ProcessRequestBlob(CPtr<CMemoryBlob>& blob) = 0;
};

} // namespace SembraEngine
