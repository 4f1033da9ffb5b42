/*
 * Declares the chapters that make up the description of English, most of which write into the
 * CLanguage handed to them, and the word lists that other code asks for.
 */
#pragma once

#include "languages/AdverbialClauses.h"
#include "languages/Prepositions.h"
#include "languages/Vocabulary.h"

namespace English {

// The whole language, chapter after chapter.
void Describe(CLanguage& english);

void DescribeGrammar(CLanguage& english);
void DescribePunctuation(CLanguage& english);
void DescribeNouns(CLanguage& english);
void DescribeVerbs(CLanguage& english);
void AddWordsOfJudgements(CLanguage& english);
void DescribeDerivations(CLanguage& english); // behind the vocabulary
void DescribePronouns(CLanguage& english);
// Describe doesn't call this one or AddShortAnswers itself, so a change of its order doesn't move
// them.
void AddWordsForOnes(CLanguage& english);
void AddShortAnswers(CLanguage& english);
void DescribeFunctionWords(CLanguage& english);
void DescribeClockTimes(CLanguage& english);
std::vector<CAdverbialConjunction> GetAdverbialConjunctions();
// Gives a reference to a list that the caller doesn't own, whereas the conjunctions above come as
// a vector of the caller's own.
const std::vector<CPreposition>& GetPrepositions();
CVocabulary::TComplements GetComplements(); // what verbs of the vocabulary ask of an object
void DescribeAbbreviations(CLanguage& english);
void DescribeSyntax(CLanguage& english);
void DescribeFixedExpressions(CLanguage& english);
void DescribeReference(CLanguage& english);
void DescribeTransformations(CLanguage& english);
void DescribeWording(CLanguage& english);

} // namespace English
