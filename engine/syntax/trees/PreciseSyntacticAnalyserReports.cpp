// What the debug log and the counters of the engine context are told about the analysis of a sentence.

#include "context/EngineContext.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/trees/PreciseSyntacticAnalyser.h"
#include "syntax/trees/SyntacticStructureLog.h"

void CPreciseSyntacticAnalyser::logResults() const
{
	CXmlLog& log = GetCurrentDebugLog();
	if (!log.IsEnabled())
		return;
	const CXmlLogNodeScope node(&log, true, u"Array", u"FinalSyntacticStructures");
	for (const PreciseAnalysisResult* const result : GetResults())
		WriteSyntacticStructure(log, *result->Structure);
}

void CPreciseSyntacticAnalyser::reportResults() const
{
	using enum CPreciseConstituent::THashed;
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	if (!statistics.IsOn)
		return;
	for (int i = 0; i < std::ssize(GetResults()); ++i) {
		const PreciseAnalysisResult& result = *GetResults()[i];
		const std::uint32_t hash = result.GetRoot().CalculateHash({Class, SurfaceSlot, SemanticSlot});
		statistics.GetOrAddNamedCounter(u"FinalSyntacticStructureHash" + UnicodeStr(i))
			.Set(static_cast<std::int32_t>(hash));
		statistics.GetOrAddNamedCounter(u"FinalSyntacticStructureQuality" + UnicodeStr(i))
			.Set(result.GetFinalQuality().Units());
	}
}

static bool hasSemanticSlotQualityBelow(const CPreciseConstituent& tree, CQuality limit)
{
	return std::ranges::any_of(tree.Children, [&](const CPreciseChildSlot& slot) {
		return slot.Head().LinkQuality[TLinkComponent::SemanticSlot] < limit ||
		       hasSemanticSlotQualityBelow(slot.Child(), limit);
	});
}

void CPreciseSyntacticAnalyser::reportBestResult() const
{
	constexpr CQuality ViolatedControllerMarkup(-81900);
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	if (!statistics.IsOn || ranking.IsEmpty())
		return;
	const CSyntacticStructure& best = *GetResults().front()->Structure;
	const CPreciseConstituent& root = *best.Root;

	const CSemanticClass& anyClass = root.GetFirstLexicalClass();
	const CQuality inUnrestrictedSlot =
		QualityCalculator.CalculateSemanticSlotFillingQuality(anyClass, nullptr, anyClass, TWeakFillers::Refused);
	if (root.HasDiathesisRestrictionFailure())
		statistics.GetOrAddNamedCounter(u"DiathesisRestrictionsViolation").Add(1);
	if (hasSemanticSlotQualityBelow(root, inUnrestrictedSlot))
		statistics.GetOrAddNamedCounter(u"SemanticSlotPreferredViolation").Add(1);
	if (best.Quality[TStructureComponent::ControllerMarkupPenalty] < ViolatedControllerMarkup)
		statistics.GetOrAddNamedCounter(u"ControllerMarkupViolation").Add(1);

	// A tree that was made of a rejected root has no number.
	if (const auto tree = std::ranges::find(Trees, best.OriginalTree); tree != Trees.end())
		statistics.GetOrAddNamedCounter(u"BestSyntacticIteration").Raise(static_cast<int>(tree - Trees.begin()));
}

void CPreciseSyntacticAnalyser::reportTotals() const
{
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	if (!statistics.IsOn)
		return;
	statistics.GetOrAddNamedCounter(u"SyntacticIterations").Add(totals.Trees);
	statistics.GetOrAddNamedCounter(u"NonTreeLinkSetIterations").Add(totals.LinkSets);
	statistics.GetOrAddNamedCounter(u"SemanticIterations").Add(totals.SemanticIterations);
	statistics.GetOrAddNamedCounter(u"BuiltSemanticStructures").Add(totals.SemanticStructures);
	statistics.GetOrAddNamedCounter(u"MaxNumberOfNonTreeLinkSets").Raise(totals.MaxLinkSetsOfTree);
	if (totals.FirstSuccessfulSyntacticIteration) {
		statistics.GetOrAddNamedCounter(u"FirstSuccessfulSyntacticIteration")
			.Set(*totals.FirstSuccessfulSyntacticIteration);
	}
}
