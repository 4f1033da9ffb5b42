#pragma once

#include "languages/AdverbialClauses.h"
#include "languages/Prepositions.h"
#include "languages/Vocabulary.h"

namespace Russian {

// The whole language, chapter after chapter.
void Describe(CLanguage& russian);

void DescribeGrammar(CLanguage& russian);
void DescribePunctuation(CLanguage& russian);
void DescribeNouns(CLanguage& russian);
void DescribeVerbs(CLanguage& russian);
void AddWordsOfJudgements(CLanguage& russian);
void AddWordsOfObjections(CLanguage& russian);
void AddVerbsOfExperiencers(CLanguage& russian);
void AddVerbsOfSurroundings(CLanguage& russian);
void AddWordsOfLack(CLanguage& russian);
void AddWordsOfAmounts(CLanguage& russian);
void AddVerbOfNames(CLanguage& russian);
void AddClockTimes(CLanguage& russian);
void AddWordsOfBounds(CLanguage& russian);
void AddWordsOfExclamations(CLanguage& russian); // behind the pronouns
void DescribeDerivations(CLanguage& russian);    // behind the vocabulary
void DescribeReflexives(CLanguage& russian);     // behind the vocabulary
void AddWordsForOnes(CLanguage& russian);
void DescribePronouns(CLanguage& russian);
void DescribeFunctionWords(CLanguage& russian);
std::vector<CAdverbialConjunction> GetAdverbialConjunctions();
const std::vector<CPreposition>& GetPrepositions();
CVocabulary::TComplements GetComplements(); // what verbs of the vocabulary ask of an object
void DescribeAbbreviations(CLanguage& russian);
void DescribeNumbersInDigits(CLanguage& russian); // needs their notation
void DescribeDialogues(CLanguage& russian);       // behind all other brackets
void DescribeSyntax(CLanguage& russian);
void DescribeFixedExpressions(CLanguage& russian);
void DescribeReference(CLanguage& russian);
void DescribeTransformations(CLanguage& russian);
void DescribeWording(CLanguage& russian);

} // namespace Russian
