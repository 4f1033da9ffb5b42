/*
 * Builds the whole description of English by calling its chapters one after another on the same
 * CLanguage, which they all fill.
 */
#include "languages/english/English.h"

#include "languages/ClockTimes.h"

void English::Describe(CLanguage& english)
{
	DescribeGrammar(english);
	DescribePunctuation(english);
	DescribeNouns(english);
	DescribeVerbs(english);
	english.Vocabulary->AddWords(GetComplements());
	// Derivations refer to words such as "build/Building" by name, so they come after the
	// vocabulary has been added.
	DescribeDerivations(english);
	AddWordsOfJudgements(english);
	DescribePronouns(english);
	DescribeFunctionWords(english);
	DescribeClockTimes(english);
	DescribeAbbreviations(english);
	DescribeWordKinds(english);
	DescribeDaysInDigits(english);
	DescribeTopics(english);
	DescribeNumberNotation(english, u".", u",");
	DescribeBrackets(english);
	DescribeStopsInQuotations(english);
	DescribeSyntax(english);
	DescribeFixedExpressions(english);
	DescribeReference(english);
	DescribeTransformations(english);
	DescribeWording(english);
	DescribeLinkWeights(english);
}
