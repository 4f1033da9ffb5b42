#pragma once

#include "foundation/FixedPoint.h"

// What the place of a word in its sentence says about its capitals.
enum class TSentencePosition {
	Plain,        // nothing
	FirstCapital, // the first one may be due to the place
	AllCapitals,  // all of them may
	NoText,       // the word is not written anywhere: neither its capitals nor its lexemes count
};
inline constexpr int SentencePositionCount = 4;

// How likely a word means one of its lexical classes: the total, and the parts that it is the sum of.
struct CLexicalVariantQuality {
	CQuality Total;
	CQuality Basic;
	CQuality ParallelAnalysis;
	CQuality FrequencyBonus;
	CQuality TopicBonus;
	CQuality UserStatisticsBonus;
	CQuality RareLexemePenalty;
	CQuality Capitalization;
};
