#pragma once

#include "dictionary/statistics/FrequencyStatistics.h"
#include "dictionary/statistics/TopicStatistics.h"

class CLexicalSegment;
class CLexicalStructure;

// Rates what the words of an evaluated text may mean: their lexemes and classes, by how frequent these are in texts
// about the same topics. Without selected topics the text itself tells what it is about.
class CLexicalClassesEvaluator {
public:
	CLexicalClassesEvaluator(const CSemanticDictionary& dictionary, CLexicalStructure& structure,
	                         std::span<const std::uint16_t> selectedTopics);

	void Evaluate();

private:
	// For each lexeme of a segment what the text around it adds to its frequency.
	using CShares = CShortArray<CQuality, 8>;

	CLexicalStructure& structure;
	const CTopicStatistics& topicStatistics;
	const CClassMedians& classMedians;
	const CFrequencyStatistics frequencyStatistics;
	CPragmaticClassWeights topicWeights;

	CQuality priorOf(const CLexeme& lexeme) const;
	void CalculateLexemeNGrammShares(const CLexicalSegment& segment, CShares& shares) const;
	void SetLexemeQualities(CLexicalSegment& segment, const CShares& shares) const;
	void BuildLexicalClasses(CLexicalSegment& segment, const CShares& shares) const;
};
