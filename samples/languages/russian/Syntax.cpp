/*
 * Puts the syntax of Russian together from its chapters, with two helpers for the punctuation
 * around comments and before dependent pieces. DescribeSyntax passes the same language object to
 * each chapter, and the levels from DescribeCommonDependents go on to noun phrases and clauses.
 * The calls depend on their order: bounds precede noun phrases, dates follow them, and
 * experiencers, objections, names and the omitted copula follow the clauses.
 */
#include "languages/russian/Syntax.h"

#include "languages/AdverbialClauses.h"

using namespace DictionaryWriter;

// «Он, наверное, действительно спит».
static TPunctuation getPunctuationAroundComments(const CLanguage& russian)
{
	TPunctuation signs = {Between(russian, u"Comma", u"Comma"), Between(russian, u"Space", u"Space"),
	                      OnlyRead(Between(russian, u"Space", u"Comma", -128))};
	// The conditions are tied to the signs by position, so a reordered list needs new indices. The
	// first and third serve words set off by commas, the second exactly the rest. The third, with
	// a comma on one side, is accepted in reading but not written.
	signs[0].ChildCondition = signs[2].ChildCondition = u"InCommas | EarlyInCommas";
	signs[1].ChildCondition = u"~InCommas, ~EarlyInCommas";
	return signs;
}

// «Он так устал, | что заснул»: also where the grammar knows no tree.
static TPunctuation getCommaBeforePieces(const CLanguage& russian)
{
	TPunctuation signs = {Between(russian, u"Comma", u"Space", 512)};
	std::u16string openings = u"PieceAfterBut | PieceAfterWhereas | AfterThat | Than";
	for (const std::u16string& kind : GetAdverbialClauses())
		openings += u" | " + FormOfAdverbialClause(kind);
	// The condition is one chain of alternatives, so a kind added to GetAdverbialClauses gets its
	// comma without a change here.
	signs[0].ChildCondition = openings;
	return signs;
}

void Russian::DescribeSyntax(CLanguage& russian)
{
	DescribeTerms(russian);
	// A grammeme may be listed once for each of its words, as AfterOr is for «или», «либо» and «а
	// то»; the last is bound to a predicate. A word may also serve two grammemes: «и» alone is
	// AfterAnd, and in a pair it is AfterBoth.
	const CCommonLevels common = DescribeCommonDependents(russian,
	                                                      {{u"AfterAnd", u"и/Addition"},
	                                                       {u"AfterOr", u"или/Alternative"},
	                                                       {u"AfterOr", u"либо/Alternative"},
	                                                       {u"AfterOr", u"а то/Alternative", u"Predicate"},
	                                                       {u"AfterBut", u"но/Contrast"},
	                                                       {u"AfterWhereas", u"а/Comparison"},
	                                                       {u"AfterBoth", u"и/Addition"},
	                                                       {u"AfterEither", u"или/Alternative"},
	                                                       {u"AfterEither", u"либо/Alternative"},
	                                                       {u"AfterNeither", u"ни/Addition"},
	                                                       {u"AfterNor", u"ни/Addition"},
	                                                       {u"AfterNotOnly", u"не только/Enhancement"},
	                                                       {u"AfterButAlso", u"но и/Enhancement"}},
	                                                      {}, getPunctuationAroundComments(russian));
	DescribeBounds(russian);
	DescribeNounPhrases(russian, common, GetNounPhrases(russian));
	DescribeDates(russian);
	DescribePossession(russian);
	DescribeClauses(russian, common, GetClauses(russian));
	DescribeExperiencers(russian);
	DescribeObjections(russian);
	DescribeAmounts(russian);
	DescribeRemainders(russian);
	DescribeSurroundings(russian);
	DescribeLack(russian);
	DescribeUnsaidDeeds(russian);
	DescribeNames(russian);
	DescribeSentences(russian, {}, getCommaBeforePieces(russian));
	// «А» does three jobs here: it compares, joins a clause with a gap, and puts one thing instead
	// of another. The gapped one must also not be marked #NotElliptic.
	DescribeCoordination(russian, {.InsidePair = u"Comma",
	                               .BeforeBut = u"Comma",
	                               .BetweenSentences = u"Comma",
	                               .Comparing = u"AfterWhereas",
	                               .Gapped = u"AfterWhereas, ~#NotElliptic",
	                               .Instead = u"AfterWhereas",
	                               .Offer = u"Command, Infinitive, #Analysis",
	                               .DenyingPair = u"AfterNeither", // its verb is denied, too
	                               .Shared = {u"Holder"}});
	// The missing verb leaves a dash or just a space: «я пью чай, а он — кофе». The conjunction is
	// the one behind AfterWhereas, which Gapped names above.
	DescribeEllipsis(russian, {.Conjunction = u"а", .InPlaceOfVerb = {u"Space", u"Dash"}, .HasFreeOrder = true});
	DescribeOmittedCopula(russian);
	DescribeOnes(russian);
}
