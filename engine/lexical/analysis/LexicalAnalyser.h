#pragma once

#include "foundation/OptionStore.h"
#include "lexical/models/LexicalModel.h"

class CEngineStatistics;
class CJapaneseUnknownWordGenerator;
class CQualityCalculatorBase;
class CTextMarkup;

enum class TLexicalAnalysisMode {
	Full,
	Reduced,
	SegmentationOnly // needs no grammar
};

// Finds the lexical graph of texts in one language: its models propose segments, and the steps of a pipeline filter,
// join and rate them. An analyser is made once and serves one thread at a time; its switches change between analyses
// only.
class CLexicalAnalyser : public CManaged {
public:
	using CContext = LexicalAnalyser::CDictionaryContext;

	// Without a convertor there is segmentation only; without a dictionary words are what the morphology knows.
	CLexicalAnalyser(CPtr<const Morphology::ILanguage> morphology, const CSemanticDictionary* dictionary,
	                 const CGrammarValueConvertor* convertor, TLexicalAnalysisMode mode, bool isDictionaryFree,
	                 bool morphologyFlag);
	CLexicalAnalyser(const CGrammarValueConvertor& convertor, bool morphologyFlag);
	~CLexicalAnalyser();
	CLexicalAnalyser(const CLexicalAnalyser&) = delete;
	CLexicalAnalyser& operator=(const CLexicalAnalyser&) = delete;

	const TLexicalAnalysisMode Mode;

	// --- What the models do. Every model hears of a change.

	void SetDictionaryFreeMode(bool isDictionaryFree); // only without a dictionary
	void SetMorphologyFlag(bool flag);
	void SetSpellingCorrectionsDisabled(bool isDisabled);
	bool AreSpellingCorrectionsDisabled() const { return areSpellingCorrectionsDisabled; }
	void SetTransliterationEnabled(bool isEnabled);
	void SetUserFrequencyStatistics(const CUserFrequencyStatistics* statistics);
	void SetModelDetails(bool isEnabled); // segments keep the grammar values of the morphology

	// --- What the pipeline does

	// The options must outlive the analyser; none stands for the defaults.
	void SetDebugInfoIni(const CEngineDebugInfoIni* options);
	const CEngineDebugInfoIni& GetOptions() const { return *options; }

	void SetFindProperNames(bool isEnabled) { context->UnknownNamesEnabled = isEnabled; }
	bool FindSentences = true;
	bool UseDictionaryConstructions = true; // to find sentences
	int SentenceGraphLimit = 0;             // 0: the usual one
	CPtr<IObject> HostObject;               // for whoever finds sentences
	bool KeepSingleSentenceChain = false;
	bool SentenceChainArgument = true;
	// Rates the segments. The parameters are those of the language.
	bool Evaluate = false;
	bool EvaluateOmittedCommas = false;
	bool EvaluateLexicalClasses = false;
	const CQualityCalculatorBase* QualityParameters = nullptr;
	CArray<std::uint16_t> SelectedTopics;

	// --- Analysis

	// The text begins at a position of its document. A log gets the graph after every step.
	std::unique_ptr<CLexicalStructure> Analyze(CEngineTextWithFormatting text, const CTextMarkup& markup, int begin,
	                                           CEngineStatistics* statistics = nullptr, CXmlLog* log = nullptr) const;
	// What the models say, without any step.
	std::unique_ptr<CLexicalStructure> buildLexicalGLD(int begin, CEngineTextWithFormatting text) const;
	// Answers whether a segment may begin there at all.
	bool RunModelsAtNode(int position, CLexicalStructure& structure) const;
	// Reads what begins there as an unknown word, whatever other readings it has. Japanese has no model for that.
	void RunEmergencyModel(int position, CLexicalStructure& structure) const;
	// The first word that nobody knows, unless a known segment covers it; or none.
	CLexicalSegmentPtr FindFirstUnknownSegment(CEngineTextWithFormatting text) const;
	// A segment that no model proposes; not in the structure yet. Its lexemes follow from its lemma.
	CLexicalSegmentPtr CreateSegment(const CLexicalStructure& structure, int begin, int end, TLexicalSegmentKind kind,
	                                 std::u16string_view lemma) const;
	// Does the graph keep what later stages rely on? Costs too much for everyday work.
	bool ValidateLexicalStructure(const CLexicalStructure& structure) const;

	const CContext& GetDictionaryContext() const { return *context; }
	std::uint16_t GetLanguage() const { return context->Language; }
	const CSemanticDictionary* GetSemanticDictionary() const { return context->Dictionary; }
	bool IsDictionaryFree() const { return isDictionaryFree; }
	bool GetMorphologyFlag() const { return morphologyFlag; }
	bool HasModelDetails() const { return hasModelDetails; }
	bool IsFilteredByShortestPath() const { return isFilteredByShortestPath; }
	// None unless the language is Japanese and the options allow it.
	const CJapaneseUnknownWordGenerator* GetUnknownWordGenerator() const
	{
		return isUnknownWordGeneratorOn ? unknownWordGenerator.get() : nullptr;
	}

private:
	const CPtr<CContext> context;
	const CEngineDebugInfoIni ownOptions;
	const CEngineDebugInfoIni* options = nullptr;
	CArray<std::unique_ptr<CLexicalModel>> models;
	std::unique_ptr<CJapaneseUnknownWordGenerator> unknownWordGenerator;
	CLexicalModel* punctuatorModel = nullptr; // one of them

	bool isDictionaryFree;
	bool morphologyFlag;
	bool areSpellingCorrectionsDisabled = false;
	bool isTransliterationEnabled = false;
	bool hasModelDetails = false;
	const CUserFrequencyStatistics* userFrequencyStatistics = nullptr;
	bool isFilteredByShortestPath = false;
	bool isUnknownWordGeneratorOn = false;

	void CheckDictionaryFreeMode(bool isFree) const;
	void CreateModels();
	template <class TModel, class... TArguments>
	TModel& addModel(TArguments&&... arguments);
	template <class T, class TArgument>
	void setForModels(T& current, T value, void (CLexicalModel::*set)(TArgument));

	bool runModels(int position, CLexicalStructure& structure) const;
	void AddMarkedRangeSegments(CLexicalStructure& structure) const;
	void AddMarkedRangeSegment(CLexicalStructure& structure, int begin, int end, std::u16string_view lemma) const;
};
