// The search over the meanings of syntactic structures, which gives the results.

#include "semantics/analysis/SemanticGraphGenerator.h"
#include "semantics/analysis/SemanticPreciseConstituentsGraph.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/structure/SyntacticToSemanticStructureConverter.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/trees/PageRecords.h"
#include "syntax/trees/PreciseSyntacticAnalyser.h"
#include "syntax/trees/TextMarkupChecker.h"

void CPreciseSyntacticAnalyser::analyzeMeanings(std::span<CSyntacticStructure* const> structures)
{
	// Choosing meanings makes no tree better, so the costly graph of meanings is built only where there is a chance.
	if (std::ranges::none_of(structures, [this](const CSyntacticStructure* structure) {
			return isWorthFinishing(*structure->Root, *structure);
		}))
		return;
	if (countIfOutOfReach(*structures.front()->Root, *structures.front()))
		return;
	CSemanticGraphGenerator generator(structures, getMode());
	if (!generator.Build())
		return;
	const bool hadStructures = totals.SemanticStructures > 0;
	GenerateSemanticStructures(generator);
	generator.Clear();
	if (!hadStructures && totals.SemanticStructures > 0)
		totals.FirstSuccessfulSyntacticIteration = totals.Trees;
}

void CPreciseSyntacticAnalyser::GenerateSemanticStructures(CSemanticGraphGenerator& generator)
{
	ranking.AreIncompleteOnesWanted = EmergencyAllowed;
	const int resultsBefore = ranking.Count();
	const int structuresBefore = totals.SemanticStructures;
	for (int i = 0; i < settings.MaxSemanticIterations; ++i) {
		const auto [tree, graph] = generator.GetNextTree();
		if (tree == nullptr)
			return;
		const bool isChecked = tree->IsSuccessfullyChecked;
		const bool mayBeUnchecked = (IsEmergencyGraph || EmergencyAllowed) && !ranking.HasCompleteResult();
		const bool isTooPoor = ranking.Count() >= resultsBefore && !isWorthFinishing(*tree, graph->GetStructure());
		if (isTooPoor || !(isChecked || mayBeUnchecked) || countIfOutOfReach(*tree, graph->GetStructure())) {
			tree->DeleteSubtree();
			return;
		}

		++totals.SemanticIterations;
		if (CSyntacticStructure* const structure = graph->BuildFinalSyntacticStructure(*tree)) {
			if (PreciseAnalysisResult* const result = MakeResult(*graph, *structure))
				ranking.AddResult(*result);
		}

		const bool hasEnough =
			ranking.HasWantedCount() && totals.SemanticStructures - structuresBefore >= getSemanticStructureLimit();
		if (!isChecked || hasEnough || hasUsedTooMuchMemory())
			return;
	}
}

// Whether a tree of meanings may beat the other readings of its syntactic tree.
bool CPreciseSyntacticAnalyser::isWorthFinishing(const CPreciseConstituent& tree,
                                                 const CSyntacticStructure& source) const
{
	const CQuality outsideTree = source.Quality.Total() - source.Quality[TStructureComponent::ConstituentTreeQuality];
	const CQuality toBeat = std::max(ofTree.BestQuality, ofTree.BestSemanticQuality);
	return !ranking.HasWantedCount() || !toBeat.IsPossible() || tree.BestSubtreeQuality + outsideTree > toBeat;
}

// The best that can become of a tree of meanings.
static CQuality estimateFinalQuality(const CPreciseConstituent& tree, const CSyntacticStructure& source)
{
	const auto getPartOfTree = [](const CPreciseConstituent& root) {
		return root.BestSubtreeQuality - root.SumLinkQualityComponent(TLinkComponent::StatisticalDiathesis);
	};
	return source.GetFinalQuality() - getPartOfTree(*source.Root) + getPartOfTree(tree);
}

// Whether a reading can't become the best one, where no other is wanted. That is sure as long as no further set of
// links is measured by this one.
bool CPreciseSyntacticAnalyser::isOutOfReach(const CPreciseConstituent& tree, const CSyntacticStructure& source) const
{
	return isOnlyBestResultWanted() && !ofTree.HasFurtherLinkSets && !ranking.IsEmpty() &&
	       estimateFinalQuality(tree, source) < ranking.Results().front()->GetFinalQuality();
}

// Such a reading counts like any other, but isn't finished.
bool CPreciseSyntacticAnalyser::countIfOutOfReach(const CPreciseConstituent& tree, const CSyntacticStructure& source)
{
	if (!isOutOfReach(tree, source))
		return false;
	++totals.SemanticStructures;
	ranking.AddUnfinished(estimateFinalQuality(tree, source), *source.OriginalTree);
	return true;
}

// For one set of links: the more has been found before, the fewer.
int CPreciseSyntacticAnalyser::getSemanticStructureLimit() const
{
	const double perLinkSet = settings.SemanticStructuresDeltaForNonTreeLinkSet;
	const double forEarlierTrees =
		std::min(totals.ProductiveTrees * settings.SemanticStructuresDeltaForSyntacticIteration,
	             (totals.SuccessfulLinkSets - ofTree.SuccessfulLinkSets) * perLinkSet);
	const double limit =
		settings.MaxSemanticStructuresForNonTreeLinkSet - forEarlierTrees - ofTree.SuccessfulLinkSets * perLinkSet;
	return static_cast<int>(std::clamp<double>(limit, settings.MinSemanticStructuresForNonTreeLinkSet, INT32_MAX));
}

// --- Results

static bool isIncompleteStructure(const CSyntacticStructure& structure)
{
	const CPreciseConstituent& root = *structure.Root;
	const bool isChainOfPieces = root.IntermediateConstituent != nullptr && root.IntermediateConstituent->IsRoot;
	if (structure.IsEmergencySentence || structure.IsEmergencyLinkSet || isChainOfPieces ||
	    !root.IsSuccessfullyChecked || root.HasDiathesisRestrictionFailure())
		return true;
	return CTextMarkupChecker::Current().HasMarkup() &&
	       (!root.MatchesMarkupRecursively() ||
	        structure.Quality[TStructureComponent::ControllerMarkupPenalty] != CQuality());
}

static bool hasClippedSentence(const CPreciseConstituent& tree)
{
	if (tree.IsSentence && tree.IsOvert()) {
		const CGenericConstituent& rough = *tree.GenericConstituent;
		if (rough.Graph->BeginsInCutWord(rough) || rough.Graph->EndsInCutWord(rough))
			return true;
	}
	return std::ranges::any_of(tree.Children,
	                           [](const CPreciseChildSlot& slot) { return hasClippedSentence(slot.Child()); });
}

// None when the structure makes no sense.
PreciseAnalysisResult* CPreciseSyntacticAnalyser::MakeResult(const CSemanticPreciseConstituentsGraph& graph,
                                                             CSyntacticStructure& structure)
{
	using enum TStructureComponent;
	auto meaning = std::make_unique<CSemanticStructure>();
	CSyntacticToSemanticStructureConverter converter(QualityCalculator, *meaning, QualityCalculator.Dictionary());
	converter.IsEmergency = IsEmergencyGraph;
	if (!converter.Convert(structure))
		return nullptr;
	Verify(meaning->AreLinksValid(), "a converted structure has broken links");
	if (UseSemanticCollocationsQuality) {
		const CQuality counted = structure.Root->SumLinkQualityComponent(TLinkComponent::Collocation);
		structure.Quality.Add(Collocations, converter.CollocationQuality - counted);
	}

	const CQuality withoutBonuses = structure.Quality.Total() - structure.GetBonuses();
	ofTree.BestSemanticQuality = std::max(ofTree.BestSemanticQuality, withoutBonuses + structure.StatisticalQuality);
	ofTree.BestQuality = std::max(ofTree.BestQuality, withoutBonuses);
	ofPhase.BestQuality = std::max(ofPhase.BestQuality, withoutBonuses);
	totals.SemanticStructures += structure.Root->IsSuccessfullyChecked || IsEmergencyGraph;

	auto* const result = new PreciseAnalysisResult;
	result->SourceStructure = &graph.GetStructure();
	result->Structure = &structure;
	result->ConvertedStructure = meaning.release();
	result->IsIncomplete = IsEmergencyGraph || isIncompleteStructure(structure);
	result->HasClippedWord = hasClippedSentence(*structure.Root);
	if (AreResultsRecorded)
		result->PageRecord = AddPageRecord(*result, graph);
	return result;
}
