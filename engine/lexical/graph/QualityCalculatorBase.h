#pragma once

#include "context/QualityParameters.h"
#include "dictionary/statistics/CapitalizationStatistics.h"
#include "dictionary/statistics/SpecialLexemeLengthStatistics.h"
#include "dictionary/statistics/TopicStatistics.h"
#include "lexical/graph/LexicalSegment.h"

// What a word's place says about its capitals: nothing, that the first one may be due to the place, or all of them.
enum class TCapitalizationContext { Plain, FirstCapital, AllCapitals };

// What rates words before any syntax is known: the dictionary's own parameters and its statistics. Options for scoring
// change the parameters of CQualityCalculator only, so that they don't change how a text is cut into words.
class CQualityCalculatorBase {
public:
	explicit CQualityCalculatorBase(const CSemanticDictionary& dictionary);

	const CQualityParameters& Parameters() const { return parameters; }
	const CStatisticsSwitches& Switches() const { return switches; }
	const CSemanticDictionary& Dictionary() const { return dictionary; }
	// None when the dictionary lacks the table; what it would add to a score is then 0.
	template <class T>
	const T* FindStatistics(TStatisticsTable table) const
	{
		return statistics != nullptr ? statistics->FindTable<T>(table) : nullptr;
	}

	void ReadSwitches(const CEngineDebugInfoIni& options) { switches.ReadOptions(options); }

	// How likely the lexeme is written as the word is. One of its meanings, where it is known, may say more.
	CQuality CalculateCapitalizationQuality(const CLexeme& lexeme, const CSemanticClass* meaning,
	                                        CWordCaseTypes caseTypes, CWordCaseTypes classifyingCaseTypes,
	                                        TCapitalizationContext context) const;

	// How common the lexeme is, in any text and in one about the topics of this page.
	struct CClassFrequencyQuality {
		CQuality Frequency;
		CQuality Topic;

		CQuality Total() const { return Frequency + Topic; }
	};
	CClassFrequencyQuality CalculateClassFrequencyQuality(const CLexeme& lexeme) const;

	// How likely a special lexeme, such as "#Number", stands for a text of some length; 0 for all others.
	CQuality CalculateSpecialClassQuality(const CLexeme& lexeme, int length) const;

	CQuality CalculateSpellingCorrectionQuality(CQuality cost) const;

private:
	const CQualityParameters parameters;
	const CSemanticDictionary& dictionary;
	const CStatisticsHeader* const statistics;
	const CCapitalizationStatistics capitalization;
	const CSpecialLexemeLengthStatistics specialLexemeLengths;
	const CTopicStatistics& topics;
	CStatisticsSwitches switches;

	CQuality GetCapitalizationStatistic(const CLexeme& lexeme, const CSemanticClass* meaning,
	                                    TWordCapitalization kind) const;
};
