/*
 * Narrows the grammar values of words to the forms that the collocations found in the tree ask
 * for. ApplyCollocations lets the matcher report to a sink, where OnMatch pools the items of each
 * collocation and keeps its best match quality. Only after the whole tree has been matched does
 * Apply change words, going from the heaviest collocation to the lightest.
 */
#include "semantics/analysis/FinalStructureSteps.h"

#include "context/EngineContext.h"
#include "dictionary/expressions/Collocation.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/CapitalGrammemes.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

CQuality getPrecedenceOfCollocation(const CCollocation& collocation)
{
	switch (collocation.GetKind()) {
	case CCollocation::TKind::Collocation:
		return {};
	case CCollocation::TKind::Term:
		return CQuality::FromReal(50);
	case CCollocation::TKind::Idiom:
		return CQuality::FromReal(100);
	}
	GenerateInternalError("a collocation of an unknown kind");
}

// A word that can't have the form is left alone.
void ApplyCollocationMatch(const CCollocationItem& item, CPreciseConstituent& word)
{
	CGrammarValueSet value = word.GrammarValue;
	if (!CGrammarValueExpression::Filter(item.GetExpression(), value))
		return;
	if (item.RequiresCapitalization() && AllowsOwnCapital(value))
		RequireOwnCapital(value);
	word.SetGrammarValue(value);
}

} // namespace

void CCollocationSink::OnMatch(const CPreciseCollocationMatcher::CMatch& match)
{
	CMatches& known = matches[&match.RootItem->GetCollocation()];
	CQuality sum;
	const auto add = [&](const CCollocationItem& item, CPreciseConstituent& word) {
		known.Items.push_back({&item, &word});
		sum += word.GetQualityCalculator().CalculateCollocationQuality(item, TCollocationUse::Analysis);
	};
	add(*match.RootItem, match.GetRootWord());
	for (const CPreciseCollocationMatcher::CItemMatch& below : match.ItemMatches)
		add(*below.Item, *below.Filler->Child);
	// The best single match sets the weight, but the items of all matches are kept: with sums of 5
	// and -3, Best is 5 and the words of both matches get narrowed.
	known.Best = std::max(known.Best, sum);
}

bool CCollocationSink::Apply() const
{
	struct CWeighed {
		CQuality Weight;
		TObjectId Id;
		const CMatches* Matches;
	};
	CArray<CWeighed> weighed;
	for (const auto& [collocation, ofCollocation] : matches) {
		// An idiom with -20 weighs 80 and goes before a term with 10, which weighs 60. A plain
		// collocation needs a positive quality of its own to count.
		const CQuality weight = ofCollocation.Best + getPrecedenceOfCollocation(*collocation);
		if (weight > CQuality())
			weighed.push_back({weight, GetObjectId(collocation, collocation), &ofCollocation});
	}
	std::ranges::sort(weighed, {},
	                  [](const CWeighed& one) { return std::pair(-one.Weight, static_cast<std::uint32_t>(one.Id)); });

	// A later collocation filters what earlier ones have left, and passes over those words that no
	// longer fit it.
	for (const CWeighed& one : weighed) {
		for (const CMatchedItem& matched : one.Matches->Items)
			ApplyCollocationMatch(*matched.Item, *matched.Word);
	}
	return !matches.empty();
}

bool ApplyCollocations(const CSyntacticStructure& structure)
{
	const CPreciseCollocationMatcher matcher = {.NonTreeLinks = structure.NonTreeLinks};
	CCollocationSink sink;
	matcher.MatchCollocationsInTree(*structure.Root, GetCurrentEngineContext().Switches.EnabledCollocationSources,
	                                sink);
	return sink.Apply();
}
