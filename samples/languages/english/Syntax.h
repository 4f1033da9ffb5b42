#pragma once

#include "languages/NodeConditions.h"
#include "languages/Syntax.h"
#include "languages/english/English.h"

// The chapters that Syntax.cpp puts together.
namespace English {

void DescribeTerms(CLanguage& english);
CNounPhrases GetNounPhrases(CLanguage& english, const std::vector<CStranding>& stranding);
CClauses GetClauses(CLanguage& english, const std::vector<CStranding>& stranding);

std::vector<CForm> AddAuxiliaries(CLanguage& english);
std::vector<CForm> AddCopula(CLanguage& english);
TOrderRules GetOrderOfVerbs();
TOrderRules GetOrderOfAdjectives();

// Constructions have chapters of their own: what may stand where, what it means, and when a translation says it.
void DescribeThereIs(CLanguage& english);
void AddMeaningOfRemainders(CLanguage& english);
void AddWordingOfRemainders(CLanguage& english);
void AddWordingOfClausesInRow(CLanguage& english);
void AddMeaningOfThereIs(CLanguage& english);
CCondition FindsNone();
inline constexpr std::u16string_view IsNone = u"IsNone"; // of a noun that has "no", once its verb denies nothing
void AddWordingOfThereIs(CLanguage& english);
void AddMeaningOfQuantifiers(CLanguage& english);
void AddWordingOfQuantifiers(CLanguage& english);
void AddWordingOfReflexives(CLanguage& english);
CCondition IsFemale(); // as far as the word itself tells
void AddWordingOfUsage(CLanguage& english);  // "speaks English", "has never slept"
void AddWordingOfPlaces(CLanguage& english); // "at the airport", "on the bus"
void AddMeaningOfNations(CLanguage& english);
void AddWordingOfNations(CLanguage& english);
TPunctuation GetPunctuationAroundAdverbialClause(const CLanguage& english);
void AddMeaningOfAdverbialClauses(CLanguage& english);
void AddWordingOfAdverbialClauses(CLanguage& english);

void AddMeaningOfTimes(CLanguage& english);
void AddWordingOfTimes(CLanguage& english);
void DescribeDates(CLanguage& english); // before the noun phrases

void DescribeModals(CLanguage& english); // behind the clauses
void AddMeaningOfModals(CLanguage& english);
void AddMeaningOfEverydayVerbs(CLanguage& english); // behind the senses
void AddMeaningOfWishes(CLanguage& english);
void AddMeaningOfThoughts(CLanguage& english); // behind the modals
void AddMeaningOfThingsToDo(CLanguage& english);
std::u16string DeclareParticiples(CLanguage& english); // their slot behind a noun
void AddMeaningOfParticiples(CLanguage& english);
void AddMeaningOfQuestions(CLanguage& english);
void AddMeaningOfEmphasis(CLanguage& english);
void AddMeaningOfExclamations(CLanguage& english);
void AddWordingOfModals(CLanguage& english);
void AddFormsOfMissedChances(CLanguage& english, std::vector<CForm>& auxiliaries);
void AddWordingOfMissedChances(CLanguage& english); // before that of the modals

void DescribeOnes(CLanguage& english); // behind the noun phrases
void AddMeaningOfOnes(CLanguage& english);
void AddWordingOfOnes(CLanguage& english);
void AddMeaningOfComparisons(CLanguage& english);

void AddChoiceOfSenses(CLanguage& english);
void AddMeaningOfLightVerbs(CLanguage& english);

void AddVerbsOfWeather(CLanguage& english);
void AddMeaningOfWeather(CLanguage& english);
void AddWordingOfWeather(CLanguage& english);

void DeclareExperiencer(CLanguage& english);
void AddMeaningOfJudgements(CLanguage& english);
void AddWordingOfJudgements(CLanguage& english);

std::vector<CStranding> DeclareStranding(CLanguage& english);
void DescribeStranding(CLanguage& english); // behind the clauses
void AddWordingOfStranding(CLanguage& english);

} // namespace English
