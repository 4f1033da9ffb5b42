/*
 * Builds the Russian language by running its chapters in a fixed order on one language object,
 * from grammar and words through notation and syntax to rules, wording and link weights.
 */
#include "languages/russian/Russian.h"

#include "languages/ClockTimes.h"

void Russian::Describe(CLanguage& russian)
{
	DescribeGrammar(russian);
	DescribePunctuation(russian);
	DescribeNouns(russian);
	DescribeVerbs(russian);
	// Comes after the verbs, whose objects these complements describe.
	russian.Vocabulary->AddWords(GetComplements());
	DescribeReflexives(russian);
	DescribeDerivations(russian);
	AddWordsOfJudgements(russian);
	AddWordsOfObjections(russian);
	DescribePronouns(russian);
	AddWordsOfExclamations(russian);
	DescribeFunctionWords(russian);
	AddClockTimes(russian);
	AddWordsOfBounds(russian);
	DescribeAbbreviations(russian);
	DescribeWordKinds(russian);
	russian.MeansSeldom(u"#UnknownName/Name"); // «Глорп спит»: any first word has a capital
	DescribeTopics(russian);
	// Has to stand before the numbers in digits, which rely on this notation.
	DescribeNumberNotation(russian, u",", u" ");
	DescribeNumbersInDigits(russian);
	DescribeDaysInDigits(russian);
	DescribeBrackets(russian);
	DescribeDialogues(russian);
	DescribeSyntax(russian);
	DescribeFixedExpressions(russian);
	DescribeReference(russian);
	DescribeTransformations(russian);
	DescribeWording(russian);
	DescribeLinkWeights(russian);
}
