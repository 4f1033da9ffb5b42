/*
 * Turns one syntactic structure into rated trees of meanings, and later one chosen tree into a
 * final structure. CollectRoots lets a splitter make the fragments, removes trees whose
 * collocations fail and prepares the control chains that are still open.
 * BuildFinalSyntacticStructure takes over a single tree, assigns its final models, narrows the
 * grammar values and checks the links. Tolerant mode runs mostly the same steps but passes over
 * many of their failures.
 */
#include "semantics/analysis/SemanticPreciseConstituentsGraph.h"

#include "context/EngineContext.h"
#include "semantics/analysis/ChainFragments.h"
#include "semantics/analysis/FinalStructureSteps.h"
#include "semantics/analysis/ModelAlternativeSearch.h"
#include "semantics/analysis/PreciseValueFilter.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

int readFinalStructureDebugId()
{
	const CEngineContext& context = GetCurrentEngineContext();
	if (!context.DebugLog.IsEnabled())
		return CGenericConstituent::NoConstituent;
	return context.Options.GetNumber(u"FinalSyntacticStructureBuilding", u"DetailedOutputConstituentID",
	                                 CGenericConstituent::NoConstituent);
}

void dropTreesWithDeadConstituents(CPreciseConstituents& roots, CSemanticPreciseConstituentsGraph::TTrees trees)
{
	// Borrowed constituents are still listed in the splitter, which frees them itself. Owned ones
	// must be collected before the filter, or those that it cuts off could no longer be found.
	const bool isOwned = trees == CSemanticPreciseConstituentsGraph::TTrees::Owned;
	const CPreciseConstituentSet before = isOwned ? CollectFamilies(roots) : CPreciseConstituentSet();
	// One memo for all roots, because they share constituents.
	CPreciseConstituentMap<TFilterResult> memo;
	std::erase_if(roots, [&](CPreciseConstituent* root) {
		return root->FilterForSemanticGraph(memo) == TFilterResult::NonePassed;
	});
	if (isOwned)
		DeleteConstituentsExcept(before, CollectFamilies(roots));
}

} // namespace

CSemanticPreciseConstituentsGraph::CSemanticPreciseConstituentsGraph(CSyntacticStructure& structure, TCheckMode mode)
	: structure(structure), mode(mode), debugConstituentId(readFinalStructureDebugId())
{
}

// --- Building the graph

void CSemanticPreciseConstituentsGraph::CollectRoots(CPreciseConstituents& roots)
{
	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope node(&log, isLogged(), u"Node", u"Building semantic precise constituents graph failure",
	                            nullptr, XNF_CanRollback);
	ControlChains.clear();
	CSemanticGraphSplitter splitter(structure, mode);
	if (splitStructure(splitter)) {
		roots = std::move(splitter.ResultRoots);
		return;
	}
	// Works for a failure at any step, since Clear copes with a splitter before and after pruning.
	splitter.Clear();
	if (isLogged())
		log.KeepRollbackNode();
}

bool CSemanticPreciseConstituentsGraph::splitStructure(CSemanticGraphSplitter& splitter)
{
	if (!splitter.Prepare())
		return false;
	CPreciseConstituents roots = splitter.Split(*structure.Root);
	if (roots.empty() || !CheckCollocations(roots, TTrees::Borrowed))
		return false;
	SortPreciseConstituentsByQuality(roots);
	// Must be set before pruning, which frees all that these roots don't reach, including the
	// trees dropped by the collocation check.
	splitter.ResultRoots = std::move(roots);
	splitter.PruneCache();

	ControlChains = std::move(splitter.Chains);
	// Tolerant mode builds no variants for its chains, so they can't make the graph fail.
	return IsTolerant() || ControlChains.empty() || InitializeControlChains(splitter);
}

bool CSemanticPreciseConstituentsGraph::InitializeControlChains(const CSemanticGraphSplitter& splitter)
{
	if (!ControlChainsGenerator.BuildVariants(*structure.Root, splitter.ResultRoots, ControlChains))
		return false;
	MergeChainFragments(splitter, *structure.Root, ControlChains);
	return true;
}

// --- Collocations

CPreciseCollocationChecker
CSemanticPreciseConstituentsGraph::createCollocationChecker(const CSyntacticStructure& withLinks) const
{
	// The links come from the given structure: the source while the graph is built, the result
	// once it has links of its own.
	CPreciseCollocationChecker checker(structure.Root->GetQualityCalculator());
	checker.NonTreeLinks = withLinks.NonTreeLinks;
	checker.DoCheckIdiomClasses = !IsTolerant();
	checker.DoReorderFillerVariants = false;
	return checker;
}

bool CSemanticPreciseConstituentsGraph::CheckCollocations(CPreciseConstituents& roots, TTrees trees) const
{
	CPreciseCollocationChecker checker = createCollocationChecker(structure);
	checker.CheckGraph(roots);
	if (!checker.FailedConstituents.empty()) {
		// A failed constituent may hang under several parents, so it is only marked here, and the
		// filter then works out which trees can do without it.
		for (CPreciseConstituent* const failed : checker.FailedConstituents)
			failed->IsAlive = false;
		dropTreesWithDeadConstituents(roots, trees);
		if (roots.empty())
			return false;
		// Some collocations have lost their words.
		checker.DoCheckIdiomClasses = false;
		checker.CheckGraph(roots);
	}

	CPreciseConstituentSet prepared;
	for (CPreciseConstituent* const root : roots)
		PrepareFillerVariantsRecursively(*root, prepared, TConjunctRating::BySemanticSlots);
	return true;
}

bool CSemanticPreciseConstituentsGraph::CheckCollocationsOfTree(CPreciseConstituent& tree) const
{
	// The check runs in tolerant mode too; only its verdict is ignored.
	return createCollocationChecker(structure).CheckConstituent(tree) || IsTolerant();
}

// --- The final structure

CSyntacticStructure* CSemanticPreciseConstituentsGraph::BuildFinalSyntacticStructure(CPreciseConstituent& tree) const
{
	const CXmlLogNodeScope node(&GetCurrentDebugLog(), isLogged(), u"Node", u"Building final syntactic structure");
	if (AssignFinalModels(tree, structure, mode, debugConstituentId)) {
		auto result = std::make_unique<CSyntacticStructure>(tree, structure);
		if (settleGrammarValues(*result)) {
			// The grammar values have just been narrowed, so states are renewed before the quality
			// is calculated from the tree.
			tree.UpdateStateRecursively();
			result->CalculateQuality();
			Verify(result->CheckLinks(), "the links of a final structure don't fit its tree");
			return result.release();
		}
	}
	// The tree is used up on failure, so the caller must not touch it after a null result.
	tree.DeleteSubtree();
	return nullptr;
}

bool CSemanticPreciseConstituentsGraph::settleGrammarValues(CSyntacticStructure& result) const
{
	CPreciseConstituent& tree = *result.Root;
	PropagateCommonChildCategory(result);
	// Values are filtered before diatheses, collocations and the search for alternatives, which
	// then work on what is left.
	if (!FilterGrammarValues(result, {.Tolerant = IsTolerant()}))
		return false;
	FilterDiathesisRecursively(tree, debugConstituentId);
	const bool hasCollocations = ApplyCollocations(result);
	CModelAlternativeSearch search(result, ApplyConstraintChain);
	// Strict mode skips the search when nothing is open; tolerant mode always runs it.
	if (IsTolerant() || !search.IsSettled())
		search.Run();
	SetCapitalizationGrammemes(tree);
	// They may not hold for the narrower values.
	return !hasCollocations || createCollocationChecker(result).CheckConstituent(tree) || IsTolerant();
}
