#pragma once

#include "lexical/word_break/TextLogFile.h"
#include "lexical/word_break/WordBreakArc.h"

class CQualityCalculatorBase;
class CWordBreakNNHolder;

// A text without spaces can be cut in far more ways than syntax could try. The word-break model is shown the candidate
// words of each sentence, and only those of its best paths stay.
//
// Options make the evaluator write into the holder's log instead, and leave the graph alone: data to train the models
// on, the model's opinion of every candidate, or the sentences in which it contradicts a markup.
class CJapaneseWordBreakEvaluator {
public:
	// All must live longer; the holder has a module.
	CJapaneseWordBreakEvaluator(const CQualityCalculatorBase& qualityParameters, const CWordBreakNNHolder& holder,
	                            const CEngineDebugInfoIni& options);

	// Needs a current engine context.
	void Evaluate(CLexicalStructure& structure, const CTextMarkup& markup);

private:
	using TFeatureForm = CWordBreakFeatures::TForm;
	using CWords = std::span<const CWordInterval>;

	enum class TMode { Filter, TrainingData, PspBorderTrainingData, InconsistentMarkup, Estimates };
	struct CWordBreakStatistics {
		std::int32_t MarkupWords = 0;
		std::int32_t ArcsInMarkupRegions = 0;
		std::int32_t RatedArcsInMarkupRegions = 0;
		std::int32_t ArcsOutsideMarkup = 0;
		std::int32_t TruePositives = 0;
		std::int32_t FalsePositives = 0;
		std::int32_t FalseNegatives = 0;
		std::int32_t RankOfMarkupPath = 0;
		std::int32_t MarkupArcsOnFirstPath = 0;

		std::int32_t WordsNeverOffered() const { return MarkupWords - FalseNegatives - TruePositives; }
	};

	const CQualityCalculatorBase& qualityParameters;
	const CWordBreakNNHolder& holder;
	const TMode mode;
	const bool writesCounters;
	const CPtr<WordBreakNN::IWordBreakProcessor> processor;
	std::optional<CTextLogFile> log;
	CWordBreakFeatures features;

	CArray<const CLexicalSegment*> regions; // the main sentences, by their beginnings; they may overlap
	CArray<CWordBreakArc> arcTable;         // by their spans
	CSortedSet<CWordInterval> readRegions;  // through which the model has found a way

	static TMode readMode(const CEngineDebugInfoIni& options);

	// Candidates.
	void Reset();
	void BuildArcTable(const CLexicalStructure& structure);
	void addArcs(const CLexicalStructure::CArcs& segments, int maxEnd);
	CWordBreakArc* findArc(CWordInterval span);
	template <class TAction>
	void forEachArcOf(const CLexicalSegment& region, TAction action)
	{
		auto arc = std::ranges::lower_bound(arcTable, region.Begin, {}, &CWordBreakArc::Begin);
		for (; arc != arcTable.end() && arc->Begin < region.End; ++arc) {
			if (arc->End <= region.End)
				action(*arc);
		}
	}

	// The model.
	void RunModel(const CLexicalStructure& structure, TFeatureForm form);
	CPtr<WordBreakNN::IWordBreakSample> makeSample(const CLexicalStructure& structure, const CLexicalSegment& region,
	                                               TFeatureForm form);
	void takeResults(const CLexicalSegment& region, WordBreakNN::IWordBreakResults& results);

	// The filter.
	void FilterByModel(CLexicalStructure& structure, const CTextMarkup& markup);
	void ApplyResults(CLexicalStructure& structure, const CTextMarkup& markup);
	void SetArcQualities(const CWordBreakArc& arc, const CTextMarkup& markup) const;
	CQuality CalculatePriorQuality(const CLexicalSegment& segment, const CTextMarkup& markup) const;

	// Comparison with a markup.
	void MarkMarkupArcs(const CLexicalStructure& structure, CWords words);
	void CountMarkupStatistics(const CLexicalStructure& structure, CWordBreakStatistics& statistics);
	int countMarkupArcsOnFirstPath(const CLexicalStructure& structure);
	void reportMarkupStatistics(const CLexicalStructure& structure, CWords words);
	void ReportInconsistentMarkup(const CLexicalStructure& structure, CWords words);
	void WriteInconsistentMarkupRecord(const CLexicalStructure& structure, CWords words, std::u16string_view label);

	// Exports.
	void WriteTrainingData(const CLexicalStructure& structure);
	CUnicodeString describeForTraining(const CWordBreakArc& arc, int regionBegin);
	void WritePspBorderTrainingData(const CLexicalStructure& structure);
	std::u16string_view findPartOfSpeechLabel(const CWordBreakArc& arc);
	void WriteEstimates(const CLexicalStructure& structure);
};
