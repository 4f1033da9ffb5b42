/*
 * Puts the English syntax together from its chapters and adds the punctuation around quoted speech
 * and comments. DescribeSyntax runs once through the chapters, and their order matters: terms come
 * first, the levels from DescribeCommonDependents and the list from DeclareStranding are handed to
 * the noun phrases and clauses, and what refers to these follows behind.
 */
#include "languages/english/Syntax.h"

using namespace DictionaryWriter;

// "'The dog sleeps,' said the girl."
static TPunctuation englishEndOfSpeech(CLanguage& english)
{
	// Ends a quotation by where it stands: to the left of its parent with a comma, to the right
	// with a full stop. The third case, on neither side, takes a full stop only for a predicate or
	// command. A part with another conjunct behind it gets no end sign.
	const auto endOf = [&](std::u16string_view sign, const std::u16string& place, const std::u16string& what = {}) {
		CSlotPunctuatorsDescription end = Between(english, u"Space", sign);
		end.ParentCondition = u"Quotation, Independent, #Synthesis, " + place;
		end.ChildCondition = CGrammarValueExpressions::Both(u"#NoNextConjunct", what);
		return end;
	};
	// What stands alone may be a title.
	return {endOf(u"Comma", u"#LeftChild"), endOf(u"FullStop", u"#RightChild"),
	        endOf(u"FullStop", u"~#LeftChild, ~#RightChild", u"Predicate | Command")};
}

// "By the way, he is probably asleep."
static TPunctuation getPunctuationAroundComments(const CLanguage& english)
{
	TPunctuation signs = {Between(english, u"Space", u"Space"), Between(english, u"Comma", u"Comma"),
	                      OnlyRead(Between(english, u"Space", u"Space", -128)),
	                      OnlyRead(Between(english, u"Comma", u"Comma", -128))};
	// The indexes follow the list above. Signs 0 and 1 put spaces around a plain comment and
	// commas around one that is InCommas; 2 and 3 take the opposite when reading, at a cost of
	// 128. Whoever reorders the list must change the indexes too.
	signs[0].ChildCondition = signs[3].ChildCondition = u"~InCommas";
	signs[1].ChildCondition = signs[2].ChildCondition = u"InCommas";
	return signs;
}

void English::DescribeSyntax(CLanguage& english)
{
	DescribeTerms(english);
	const CCommonLevels common =
		DescribeCommonDependents(english,
	                             {{u"AfterAnd", u"and/Addition"},
	                              {u"AfterOr", u"or/Alternative"},
	                              {u"AfterBut", u"but/Contrast"},
	                              {u"AfterBoth", u"both/Addition"},
	                              {u"AfterEither", u"either/Alternative"},
	                              {u"AfterNeither", u"neither/Addition"},
	                              {u"AfterNor", u"nor/Addition"},
	                              {u"AfterNotOnly", u"not only/Enhancement"},
	                              {u"AfterButAlso", u"but also/Enhancement"}},
	                             {Between(english, u"Space", u"Space"), OnlyRead(Between(english, u"Space", u"Comma"))},
	                             getPunctuationAroundComments(english));
	// Must come before GetNounPhrases and GetClauses, which both take the result; the levels for
	// verbs wait until the clauses are described.
	const std::vector<CStranding> stranding = DeclareStranding(english);
	DescribeDates(english);
	DescribeNounPhrases(english, common, GetNounPhrases(english, stranding));
	DescribeOnes(english);
	DescribeClauses(english, common, GetClauses(english, stranding));
	DescribeStranding(english);
	DescribeModals(english);
	DescribeSentences(english, englishEndOfSpeech(english));
	DescribeCoordination(english, {.InsidePair = u"Space",
	                               .BeforeBut = u"Space",
	                               .Comparing = u"AfterAnd",
	                               .Gapped = u"AfterAnd, ~#NotElliptic",
	                               .Instead = u"AfterBut",
	                               .SaysSubjectAgain = true,
	                               .DenyingPair = u"AfterNeither, #Analysis",
	                               .RarePredicatesInSeries = -4096,
	                               .Shared = {u"PassiveMarker", u"InfinitiveMarker", u"IntentionMarker"},
	                               .Repeated = {u"Determiner"}});
	DescribeEllipsis(english, {.Conjunction = u"and", .InPlaceOfVerb = {u"Space", u"Comma"}});
}
