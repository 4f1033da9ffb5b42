#pragma once

#include "lexical/graph/QualityCalculatorBase.h"

class CTextMarkup;

// What speaks for or against a segment whatever stands around it.

// A rare form, a misspelling.
CQuality CalculateErrorQuality(const CLexicalReading& reading, const CQualityCalculatorBase& calculator);
// That, and what else holds for all lexemes of a word.
CQuality CalculateWordQuality(const CLexicalSegment& word, const CTextMarkup& markup,
                              const CQualityCalculatorBase& calculator);
// How common one of its lexemes is, with a text of this length.
CQuality CalculateLexemeQuality(const CLexicalSegment& word, const CLexeme& lexeme,
                                const CQualityCalculatorBase& calculator);

bool IsSegmentPreferredByMarkup(const CLexicalSegment& segment, const CTextMarkup& markup,
                                const CSemanticDictionary& dictionary);
