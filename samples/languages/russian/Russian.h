#pragma once

#include "languages/Prepositions.h"

namespace Russian {

// The whole language, chapter after chapter.
void Describe(CLanguage& russian);

void DescribeGrammar(CLanguage& russian);
void DescribePunctuation(CLanguage& russian);
void DescribeNouns(CLanguage& russian);
void DescribeVerbs(CLanguage& russian);
void DescribeAdjectives(CLanguage& russian);
void DescribePronouns(CLanguage& russian);
void DescribeFunctionWords(CLanguage& russian);
const std::vector<CPreposition>& GetPrepositions();
void DescribeAbbreviations(CLanguage& russian);
void DescribeNumbersInDigits(CLanguage& russian); // needs their notation
void DescribeDialogues(CLanguage& russian);       // behind all other brackets
void DescribeSyntax(CLanguage& russian);
void DescribeFixedExpressions(CLanguage& russian);
void DescribeReference(CLanguage& russian);
void DescribeTransformations(CLanguage& russian);
void DescribeWording(CLanguage& russian);

} // namespace Russian
