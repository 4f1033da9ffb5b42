#pragma once

#include "languages/NodeConditions.h"
#include "languages/Syntax.h"
#include "languages/russian/Russian.h"

// The chapters that Syntax.cpp puts together.
namespace Russian {

void DescribeTerms(CLanguage& russian);
CNounPhrases GetNounPhrases(CLanguage& russian);
CClauses GetClauses(CLanguage& russian);

TOrderRules GetOrderOfVerbs();
TOrderRules GetOrderOfAdjectives();

// «Не было», «не будет».
inline const std::u16string IsAbsent = u"Negated, Active, Singular, Neuter | (Future, ThirdPerson)";

// «У учителя».
inline CCondition IsWithSomebody() { return {CheckSlot(u"Nearness"), CheckGrammeme(u"At"), IsSomebody()}; }

// Constructions have chapters of their own: what may stand where, what it means, and when a translation says it.
void DescribePossession(CLanguage& russian);
void AddMeaningOfPossession(CLanguage& russian);
void AddWordingOfPossession(CLanguage& russian);
TPunctuation GetPunctuationAroundAdverbialClause(const CLanguage& russian);
void AddMeaningOfAdverbialClauses(CLanguage& russian);
void AddWordingOfAdverbialClauses(CLanguage& russian);
DictionaryWriter::CParadigmLevel AddQuestionParticle(CLanguage& russian);
void DeclareExperiencer(CLanguage& russian);
void DeclareFrontedObject(CLanguage& russian);
void DescribeExperiencers(CLanguage& russian); // behind the clauses
void AddMeaningOfExperiencers(CLanguage& russian);
void AddMeaningOfPerceptions(CLanguage& russian); // behind the negation
void AddMeaningOfCourse(CLanguage& russian);
void AddMeaningOfPlans(CLanguage& russian); // before that of experiencers
// «Читал», but «прочитал»; «ходил», but «шёл».
CCondition HappensAgainAndAgain();
void AddWordingOfAspect(CLanguage& russian);
void AddWordingOfJourneys(CLanguage& russian);
void AddMeaningOfRegrets(CLanguage& russian);
void AddMeaningOfRequests(CLanguage& russian);
void DescribeRemainders(CLanguage& russian);
void AddMeaningOfRemainders(CLanguage& russian); // before that of possession
void DescribeAmounts(CLanguage& russian);
void AddMeaningOfAmounts(CLanguage& russian); // behind the negation
void DescribeSurroundings(CLanguage& russian);
void AddMeaningOfSurroundings(CLanguage& russian); // before that of the course
void DescribeLack(CLanguage& russian);
void AddMeaningOfLack(CLanguage& russian);
void AddWordingOfLack(CLanguage& russian);
void AddMeaningOfPronounsOfPeople(CLanguage& russian);
void AddMeaningOfExclamations(CLanguage& russian); // behind those that find out what is asked
void DescribeBounds(CLanguage& russian);           // before the noun phrases
DictionaryWriter::CLabel AddAgreementWithNumeral(CLanguage& russian);
void AddMeaningOfBounds(CLanguage& russian);
void DescribeUnsaidDeeds(CLanguage& russian);
void AddMeaningOfUnsaidDeeds(CLanguage& russian);
void AddMeaningOfIdioms(CLanguage& russian); // «лечь спать»
void AddMeaningOfCompany(CLanguage& russian);
void AddMeaningOfWishes(CLanguage& russian);
void AddMeaningOfOutcomes(CLanguage& russian);
void AddWordingOfOutcomes(CLanguage& russian);
void AddMeaningOfHome(CLanguage& russian);  // before that of experiencers
void AddChoiceOfSenses(CLanguage& russian); // «моет голову»
void AddMeaningOfGovernedNouns(CLanguage& russian);
DictionaryWriter::CParadigmLevel DescribeBeneficiaries(CLanguage& russian);
void AddMeaningOfBeneficiaries(CLanguage& russian);
void AddWordingOfExperiencers(CLanguage& russian);
void DescribeObjections(CLanguage& russian); // behind the clauses
CForm DescribeAge(CLanguage& russian);       // a form of «быть» and «исполниться»
void AddMeaningOfAges(CLanguage& russian);
// «Можно я возьму твой зонт?»
CForm DescribePermission(CLanguage& russian); // a form of «можно»
void AddMeaningOfPermission(CLanguage& russian);
// «Важно читать», «здесь холодно».
void AddMeaningOfJudgements(CLanguage& russian);
void AddWordingOfJudgements(CLanguage& russian);

void DescribeErrands(CLanguage& russian); // behind the phrasal verbs
void AddMeaningOfErrands(CLanguage& russian);
void DescribeNames(CLanguage& russian); // behind the clauses
void AddMeaningOfNames(CLanguage& russian);
void AddWordingOfNames(CLanguage& russian);
void AddWordingOfNounsForWomen(CLanguage& russian);
// «Звучит странно».
std::vector<CForm> GetImpressingForms();
void AddMeaningOfImpressions(CLanguage& russian);
void AddWordingOfImpressions(CLanguage& russian);
void AddWordingOfPassives(CLanguage& russian);

// «Я бы пришёл», «давай читать».
DictionaryWriter::CParadigmLevel AddSupposition(CLanguage& russian);
DictionaryWriter::CParadigmLevel AddProposal(CLanguage& russian);
void AddMeaningOfSupposition(CLanguage& russian);
void AddWordingOfSupposition(CLanguage& russian);
void AddWordingOfQuantifiers(CLanguage& russian);
void AddMeaningOfTimes(CLanguage& russian);
void AddWordingOfTimes(CLanguage& russian);
void DescribeDates(CLanguage& russian); // behind the noun phrases
void DescribeOnes(CLanguage& russian);
void AddMeaningOfOnes(CLanguage& russian);
void AddWordingOfOnes(CLanguage& russian);
void DescribeOmittedCopula(CLanguage& russian); // behind the clauses

} // namespace Russian
