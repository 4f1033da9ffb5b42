#pragma once

#include "services/analysis/AnalysisStages.h"

class CAnalysisEngine : public SembraEngine::IAnalysisEngine {
public:
	using CAnalysisResults = SembraEngine::CAnalysisResults;
	using CDebugAttributes = SembraEngine::CDebugAttributes;
	using IProgress = SembraEngine::IEngineProgressCallback;
	using AnalysisParameters = SembraEngine::AnalysisParameters;

	CAnalysisEngine() : stages(ownStages) {}
	// With other stages behind the lexical analysis, which must outlive the engine.
	explicit CAnalysisEngine(ISentenceStages* stages) : stages(*stages) {}

	CUnicodeString GetVersion() const override { return u"1.29.657.0"; }
	CUnicodeString GetDictionariesFolder() const override;
	void SetDictionariesFolder(std::u16string_view folder) override;

	void Initialize(std::uint16_t language, const CPtr<SembraEngine::ISegmentationRules>& newSegmentationRules,
	                std::u16string_view newSettingsFile, std::u16string_view userDictionary,
	                std::u16string_view newUserFrequencyStatistics) override;
	std::uint16_t GetLanguage() const override { return sourceLanguage; }
	CArray<CPtr<SembraEngine::ITopic>> GetAvailableTopics() const override;
	void SetSelectedTopics(std::span<const CPtr<SembraEngine::ITopic>> topics) override;
	void SetOpenLogInViewer(bool isOn) override { isLogOpenedInViewer = isOn; }

	CAnalysisResults Analyze(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                         const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                         IProgress* progress) override;
	CAnalysisResults AnalyzeWithDebugAttributes(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                                            const Text::ITextPosition& end, const AnalysisParameters& parameters,
	                                            CArray<CDebugAttributes>& attributes, IProgress* progress) override;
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
	struct CTextRange {
		const Text::ITextDocument& Document;
		const Text::ITextPosition& Begin;
		const Text::ITextPosition& End;
	};

	CAnalysisStages ownStages;
	ISentenceStages& stages;
	CEngineContext context;
	std::uint16_t sourceLanguage = 0; // once it is initialised
	CPtr<SembraEngine::ISegmentationRules> segmentationRules;
	CUnicodeString settingsFile;
	CUnicodeString userFrequencyStatistics; // a file
	CArray<std::uint16_t> selectedTopics;
	bool isLogOpenedInViewer = false;

	enum class TAttributes { None, OfEachSentence };
	CArray<SentenceResult> AnalyzeTextRange(const CTextRange& range, const AnalysisParameters& parameters,
	                                        TAttributes attributes, IProgress* host);
	void setLanguages(std::uint16_t source, std::uint16_t target);
	void setTargetLanguage(const AnalysisParameters& parameters);
	void startPage(bool isFirst);
};
