/*
 * Declares an analysis engine that is initialised for one source language and then analyses ranges
 * of text documents on request. Its calls share one request frame, the context inside that frame
 * and one set of sentence stages, so each request works on the same state as the last. The target
 * language is not fixed at initialisation but comes with the parameters of each request. Besides
 * analysing a range in one go, the interface lets work be split into tasks, passed in blobs or run
 * stage by stage.
 */
#pragma once

#include "services/analysis/AnalysisEnginePrivate.h"
#include "services/analysis/AnalysisStages.h"
#include "services/analysis/RequestFrame.h"

// An engine must stay the object it was made as: its references point at its own members, and a
// memberwise copy would go on using the frame of the first engine.
class CAnalysisEngine : public IAnalysisEnginePrivate {
public:
	using CAnalysisResults = SembraEngine::CAnalysisResults;
	using CDebugAttributes = SembraEngine::CDebugAttributes;
	using IProgress = SembraEngine::IEngineProgressCallback;
	using AnalysisParameters = SembraEngine::AnalysisParameters;

	// Works with the engine's own stages. The other constructor dereferences its pointer at once,
	// so it must not be null, and then ownStages exists but is not used.
	CAnalysisEngine() : stages(ownStages) {}
	// With other stages behind the lexical analysis, which must outlive the engine.
	explicit CAnalysisEngine(ISentenceStages* stages) : stages(*stages) {}

	CUnicodeString GetVersion() const override { return u"1.29.657.0"; }
	CUnicodeString GetDictionariesFolder() const override;
	void SetDictionariesFolder(std::u16string_view folder) override;

	// May be called again to change the language or settings, since it begins by resetting the
	// context. If it throws, the engine has to be initialised anew before the next analysis.
	void Initialize(std::uint16_t language, const CPtr<SembraEngine::ISegmentationRules>& newSegmentationRules,
	                std::u16string_view newSettingsFile, std::u16string_view userDictionary,
	                std::u16string_view newUserFrequencyStatistics) override;
	// Gives 0 until Initialize has succeeded.
	std::uint16_t GetLanguage() const override { return sourceLanguage; }
	CArray<CPtr<SembraEngine::ITopic>> GetAvailableTopics() const override { return frame.GetAvailableTopics(); }
	void SetSelectedTopics(std::span<const CPtr<SembraEngine::ITopic>> topics) override { frame.SelectTopics(topics); }
	// Just stored here; it takes effect when the next request over a range starts.
	void SetOpenLogInViewer(bool isOn) override { frame.IsLogOpenedInViewer = isOn; }

	// Defined in services/tasks/.
	CPtr<SembraEngine::IAnalysisTaskManager> CreateTaskManager(const CPtr<Text::ITextDocument>& document,
	                                                           const AnalysisParameters& parameters, int fragmentSize,
	                                                           int subtaskTotal,
	                                                           const CPtr<Text::ITextRange>& range) override;
	CPtr<SembraEngine::IAnalysisTaskProcessor> CreateTaskProcessor(const CPtr<CMemoryBlob>& taskData) override;
	CPtr<SembraEngine::IAnalysisTasksSplitter> CreateTasksSplitter(const CPtr<Text::ITextDocument>& document,
	                                                               const AnalysisParameters& parameters,
	                                                               const CPtr<Text::ITextRange>& range) override;
	void ProcessRequestBlob(CPtr<CMemoryBlob>& blob) override;
	CAnalysisResults AnalyzeForJob(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                               const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                               CAnalysisProgressCallbackWrapper& progress) override;
	void RunLexicalStage(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                     const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                     ILexicalStageReceiver& receiver) override;
	void RunSyntacticAndSemanticStages(const AnalysisParameters& parameters, int textOffset, CArchive& words,
	                                   CArchive& results, CAnalysisProgressCallbackWrapper& progress) override;

	// Returns the sentences in text order, or none for an empty range. After a cancellation the
	// list covers the fragments finished by then.
	CAnalysisResults Analyze(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                         const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                         IProgress* progress) override;
	// Replaces the content of attributes with one list for each sentence returned, so that equal
	// indices belong together.
	CAnalysisResults AnalyzeWithDebugAttributes(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                                            const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                                            CArray<CDebugAttributes>& attributes, IProgress* progress) override;
	// Fills one list for the whole range, with counts of sentences, words and incorrectly analysed
	// sentences, unlike the lists by sentence above.
	CAnalysisResults AnalyzeWithStatistics(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                                       const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                                       CDebugAttributes& statistics, IProgress* progress) override;

	CPtr<SembraEngine::IAnalysisSplitter> CreateSplitter(const CPtr<Text::ITextDocument>& document,
	                                                     const AnalysisParameters& parameters,
	                                                     const CPtr<Text::ITextRange>& range) override;
	CPtr<CMemoryBlob> AnalyzeToBlob(CPtr<CMemoryBlob> sharedBlob, CPtr<CMemoryBlob> chunkBlob,
	                                IProgress* progress) override;

private:
	class CRequestScope;
	// Holds references alone, so it is good just for the call that builds it. Both positions must
	// belong to the document, which AnalyzeTextRange verifies.
	struct CTextRange {
		const Text::ITextDocument& Document;
		const Text::ITextPosition& Begin;
		const Text::ITextPosition& End;
	};

	// Declared before the reference that may be bound to it, as members are initialised in this
	// order.
	CAnalysisStages ownStages;
	ISentenceStages& stages;
	CRequestFrame frame;
	// A shorthand for the context inside the frame, so the frame has to be declared above it.
	CEngineContext& context = frame.Context;
	std::uint16_t sourceLanguage = 0; // once it is initialised
	// Kept from Initialize and given to the word builder of every later request over a range.
	CPtr<SembraEngine::ISegmentationRules> segmentationRules;

	// Does not mark the engine as busy; that is left to the caller, as Initialize does it.
	void setUp(std::uint16_t language, const CPtr<SembraEngine::ISegmentationRules>& newSegmentationRules,
	           std::u16string_view newSettingsFile, std::u16string_view userDictionary,
	           std::u16string_view newUserFrequencyStatistics);

	// Decides what the stages keep. Results keeps translations, ResultsWithAttributes keeps them
	// and collects debug attributes too, and JobResults does neither.
	enum class TPurpose { Results, ResultsWithAttributes, JobResults };
	CAnalysisResults analyzeWithoutStatistics(const CTextRange& range, const AnalysisParameters& parameters,
	                                          TPurpose purpose, CAnalysisProgressCallbackWrapper& progress);
	CArray<SentenceResult> AnalyzeTextRange(const CTextRange& range, const AnalysisParameters& parameters,
	                                        TPurpose purpose, CAnalysisProgressCallbackWrapper& progress);
	// Within the scope of the context. They make the engine forget all earlier requests.
	void startRequest(const AnalysisParameters& parameters, bool showLogInViewer);
	void PrepareStagedRequest(const AnalysisParameters& parameters, bool showLogInViewer);
	// Does nothing more if the request does not translate or its target is already loaded.
	// Otherwise both languages are set again, even though the source stays the same.
	void setTargetLanguage(const AnalysisParameters& parameters);
	void forgetSentences();
};
