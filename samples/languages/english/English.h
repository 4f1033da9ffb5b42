#pragma once

#include "languages/Prepositions.h"

namespace English {

// The whole language, chapter after chapter.
void Describe(CLanguage& english);

void DescribeGrammar(CLanguage& english);
void DescribePunctuation(CLanguage& english);
void DescribeNouns(CLanguage& english);
void DescribeVerbs(CLanguage& english);
void DescribeAdjectives(CLanguage& english);
void DescribePronouns(CLanguage& english);
void DescribeFunctionWords(CLanguage& english);
const std::vector<CPreposition>& GetPrepositions();
void DescribeAbbreviations(CLanguage& english);
void DescribeSyntax(CLanguage& english);
void DescribeFixedExpressions(CLanguage& english);
void DescribeReference(CLanguage& english);
void DescribeTransformations(CLanguage& english);
void DescribeWording(CLanguage& english);

} // namespace English
