#include "languages/russian/Syntax.h"

using namespace DictionaryWriter;

// «Он, наверное, действительно спит».
static TPunctuation getPunctuationAroundComments(const CLanguage& russian)
{
	TPunctuation signs = {Between(russian, u"Comma", u"Comma"), Between(russian, u"Space", u"Space"),
	                      OnlyRead(Between(russian, u"Space", u"Comma", -128))};
	signs[0].ChildCondition = signs[2].ChildCondition = u"InCommas | EarlyInCommas";
	signs[1].ChildCondition = u"~InCommas, ~EarlyInCommas";
	return signs;
}

void Russian::DescribeSyntax(CLanguage& russian)
{
	DescribeTerms(russian);
	const CCommonLevels common = DescribeCommonDependents(russian,
	                                                      {{u"AfterAnd", u"и/Addition"},
	                                                       {u"AfterOr", u"или/Alternative"},
	                                                       {u"AfterBut", u"но/Contrast"},
	                                                       {u"AfterWhereas", u"а/Comparison"},
	                                                       {u"AfterBoth", u"и/Addition"},
	                                                       {u"AfterEither", u"или/Alternative"},
	                                                       {u"AfterNeither", u"ни/Addition"},
	                                                       {u"AfterNor", u"ни/Addition"}},
	                                                      {}, getPunctuationAroundComments(russian));
	DescribeNounPhrases(russian, common, GetNounPhrases(russian));
	DescribePossession(russian);
	DescribeClauses(russian, common, GetClauses(russian));
	DescribeExperiencers(russian);
	DescribeLack(russian);
	DescribeUnsaidDeeds(russian);
	DescribeNames(russian);
	DescribeSentences(russian);
	DescribeCoordination(russian, {.InsidePair = u"Comma",
	                               .BeforeBut = u"Comma",
	                               .HasDenyingPair = true,
	                               .BetweenSentences = u"Comma",
	                               .Comparing = u"AfterWhereas",
	                               .Gapped = u"AfterWhereas, ~#NotElliptic",
	                               .Instead = u"AfterWhereas",
	                               .Shared = {u"Holder"}});
	DescribeEllipsis(russian, {.Conjunction = u"а", .InPlaceOfVerb = {u"Space", u"Dash"}, .HasFreeOrder = true});
	DescribeOmittedCopula(russian);
}
