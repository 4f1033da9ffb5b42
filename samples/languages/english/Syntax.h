#pragma once

#include "languages/Syntax.h"
#include "languages/english/English.h"

// The chapters that Syntax.cpp puts together.
namespace English {

void DescribeTerms(CLanguage& english);
CNounPhrases GetNounPhrases(CLanguage& english);
CClauses GetClauses(CLanguage& english);

std::vector<CForm> AddAuxiliaries(CLanguage& english);
std::vector<CForm> AddCopula(CLanguage& english);
TOrderRules GetOrderOfVerbs();
TOrderRules GetOrderOfAdjectives();

void DescribePhrasalVerbs(CLanguage& english);
void DescribeThereIs(CLanguage& english);
std::vector<CStranding> DeclareStranding(CLanguage& english);
void DescribeStranding(CLanguage& english); // behind the clauses

} // namespace English
