/*
 * Runs the outermost search, over the trees of a sentence's graph. Analyze takes trees from the
 * graph and passes each to AnalyzeLinkSets; the ranking of results then tells IsEstimateTooLow
 * when further trees are pointless. If the ranking stays empty and an emergency is allowed,
 * BuildEmergencyTrees goes through the refused trees with tolerant checks. BuildSemanticStructures
 * skips the trees and starts from given structures. Both entries call start first, which insists
 * on an empty ranking.
 */
#include "syntax/trees/PreciseSyntacticAnalyser.h"

#include "context/EngineContext.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/SyntacticPreciseConstituentsGraph.h"
#include "syntax/trees/NodeStore.h"

static int readPreciseAnalysisOption(std::u16string_view key, int defaultValue)
{
	return GetCurrentIntOption(u"PreciseAnalysis", key, defaultValue);
}

CPreciseSyntacticAnalyser::CPreciseSyntacticAnalyser(const CLeftContext& leftContext,
                                                     const CSemanticDictionary& dictionary,
                                                     CSyntacticPreciseConstituentsGraph& graph)
	: settings(GetCurrentEngineContext().Profile.GetCurrentSettings().PreciseSyntactic),
	  LeftContextState(leftContext),
	  QualityCalculator(GetCurrentEngineContext().GetQualityCalculator(dictionary.GetLanguage())),
	  Graph(graph),
	  IsEmergencyGraph(graph.IsPermissive()),
	  BestSyntacticStructure(readPreciseAnalysisOption(u"BestSyntacticStructure", 0)),
	  NumberOfSyntacticStructures(std::max(1, readPreciseAnalysisOption(u"NumberOfSyntacticStructures", 1))),
	  UseSemanticCollocationsQuality(readPreciseAnalysisOption(u"UseSemanticCollocationsQuality", 0) != 0)
{
	// The graph must have a root by now. The number of trees grows with the length of the sentence
	// up to a fixed limit: length 40, coefficient 0.5 and limit 100 give 20 trees, or 10 in an
	// emergency graph. An option overrides the outcome.
	const CPreciseConstituent& root = *graph.GetRoots().front();
	const double forLength = (root.End - root.Begin) * settings.MaxSyntacticIterationsCoeff;
	const int trees = static_cast<int>(std::max(0.0, std::min<double>(settings.MaxSyntacticIterations, forLength)));
	const int divisor = IsEmergencyGraph ? 2 : 1;
	MaxSyntacticIterations = readPreciseAnalysisOption(u"MaxSyntacticIterations", trees / divisor);
	MaxNonTreeLinkSetIterations = readPreciseAnalysisOption(u"MaxNonTreeLinkSetIterations",
	                                                        settings.DefaultMaxNonTreeLinkSetIterations / divisor);
}

void CPreciseSyntacticAnalyser::start()
{
	Verify(ranking.IsEmpty(), "a sentence is analysed twice");
	ranking.WantedCount = NumberOfSyntacticStructures;
	ranking.Window = QualityWindow;
	heapGrowth = {};
	startPhase();
}

void CPreciseSyntacticAnalyser::startPhase()
{
	// The totals are not reset here, so they go on counting from one phase to the next.
	ofPhase = {};
	ofTree = {};
}

bool CPreciseSyntacticAnalyser::hasUsedTooMuchMemory() const { return heapGrowth.Exceeds(150 << 20); }

void CPreciseSyntacticAnalyser::Analyze()
{
	start();
	AnalyzeTrees();
	if (EmergencyAllowed && ranking.IsEmpty())
		BuildEmergencyTrees();

	// Both reports come before the chosen result is moved to the front, so they still see the
	// order of the ranking; the report on the best result comes after it.
	logResults();
	reportResults();
	ranking.MoveToFront(BestSyntacticStructure);
	reportBestResult();
	reportTotals();
}

void CPreciseSyntacticAnalyser::BuildSemanticStructures(std::span<CSyntacticStructure* const> structures)
{
	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"BuildSemanticStructures",
	                            u"Build semantic structures from syntactic", nullptr, XNF_KeepOrder);
	start();
	for (CSyntacticStructure* const& structure : structures) {
		Verify(structure != nullptr, "one of the structures is missing");
		if (ranking.HasWantedCount() && IsEstimateTooLow(structure->Quality.Total()))
			continue;
		// Each structure counts as a tree of its own, so the progress of the one before must not
		// carry over.
		ofTree = {};
		analyzeMeanings({&structure, 1});
	}
	logResults();
}

// --- Estimates

// In an emergency quality alone decides, and nothing is refused.
bool CPreciseSyntacticAnalyser::isOnlyBestResultWanted() const
{
	// The other conditions rule out any need for lesser results: an index of 2, for example, puts
	// the third result first, so that one has to be made.
	return IsEmergencyGraph && getNeededCount() == 1 && BestSyntacticStructure == 0 && !AreResultsRecorded &&
	       !UseSemanticCollocationsQuality;
}

// What the estimate of another tree must exceed to have a chance against a structure. That tree may earn the same
// bonuses, and need not pay for links.
static CQuality getEstimateToBeat(const CSyntacticStructure& structure)
{
	// A total of 50 with bonuses of 8 and links of -5 gives 50 - 8 + 5 = 47. Links that earned 3
	// are not taken off, so the same total gives 42.
	const CQuality quality =
		structure.Quality.Total() - structure.GetBonuses() - std::min(structure.LinksFinalQuality, CQuality());
	if (structure.OriginalTree == nullptr)
		return quality;
	return std::min(quality, structure.OriginalTree->BestSubtreeQuality - structure.LexicalSlotBonus);
}

bool CPreciseSyntacticAnalyser::IsEstimateTooLow(CQuality estimate) const
{
	if (ranking.IsEmpty())
		return false;
	CQuality highest = ImpossibleQuality;
	// One needed result that the estimate beats is enough to go on. Otherwise the window decides
	// while results are lacking: with three needed, two found at 40 and 45 and a window of -10, an
	// estimate of 38 passes and 34 is refused. With three found, 38 would be refused too.
	for (const PreciseAnalysisResult* const result : ranking.Results() | std::views::take(getNeededCount())) {
		const CQuality toBeat = getEstimateToBeat(*result->Structure);
		if (estimate > toBeat)
			return false;
		highest = std::max(highest, toBeat);
	}
	return estimate < highest + QualityWindow || ranking.Count() >= getNeededCount();
}

// --- The trees of the graph

void CPreciseSyntacticAnalyser::AnalyzeTrees()
{
	CXmlLog& log = GetCurrentDebugLog();
	// At least as many trees are allowed as structures are wanted, even if the limit on iterations
	// is 0.
	const int budget = std::max(NumberOfSyntacticStructures, MaxSyntacticIterations);
	for (int i = 0, emptyLoops = 0; i < budget; ++i) {
		CPreciseConstituent* const tree = Graph.GetNextTree();
		// Trees come best first, so the first one that is too low ends the search.
		if (tree == nullptr || IsEstimateTooLow(tree->BestSubtreeQuality))
			return;
		Trees.push_back(tree);

		const int structuresBefore = totals.SemanticStructures;
		CUnicodeString title;
		if (log.IsEnabled())
			title = (IsEmergencyGraph ? u"Emergency syntactic tree " : u"Syntactic tree ") + UnicodeStr(i);
		const CXmlLogNodeScope node(&log, log.IsEnabled(), u"SyntacticTree", title, tree, XNF_IsTreePreviewNode);
		totals.SuccessfulTrees += AnalyzeLinkSets(*tree);
		++ofPhase.Trees;
		++totals.Trees;
		const bool isProductive = totals.SemanticStructures > structuresBefore;
		totals.ProductiveTrees += isProductive;
		// Only unproductive trees in a row count; a productive one starts the count again.
		emptyLoops = isProductive ? 0 : emptyLoops + 1;

		if (hasTriedEnoughTrees(i, emptyLoops))
			return;
		if (hasUsedTooMuchMemory()) {
			EmergencyAllowed = true; // a further pass would need even more
			return;
		}
	}
}

bool CPreciseSyntacticAnalyser::hasTriedEnoughTrees(int iteration, int emptyLoops) const
{
	// With enough results, half the limit will do: at a limit of 20 the search ends after index
	// 10, the eleventh tree.
	if (totals.SemanticStructures > 0 && ranking.Count() >= getNeededCount()) {
		const bool hasEnoughChoice = totals.SuccessfulTrees >= settings.MinSuccessfulSyntacticIterations &&
		                             totals.SemanticStructures >= settings.MaxBuiltSemanticStructures;
		if (hasEnoughChoice || emptyLoops >= settings.MaxEmptyLoops || 2 * iteration >= MaxSyntacticIterations)
			return true;
	}
	// This bound holds even without results. Three needed results, 4 sets for each further one and
	// a limit of 50 make 2 * 4 + 50 = 58 structures. The product is taken in 64 bits so that large
	// settings don't overflow.
	const std::int64_t forFurtherResults =
		std::int64_t{getNeededCount() - 1} * settings.MinSuccessfulNonTreeLinkSetsForSyntacticIteration;
	return totals.SyntacticStructures >= forFurtherResults + settings.MaxTotalBuiltSyntacticStructures;
}

// --- When no tree has come through

void CPreciseSyntacticAnalyser::BuildEmergencyTrees()
{
	// From here on getMode answers Tolerant; the flag is not put back.
	IsEmergencyGraph = true;
	startPhase();
	if (EmergencyCandidates.empty()) {
		for (const CPreciseConstituent* const root : Graph.RejectedRoots)
			EmergencyCandidates.push_back(Graph.BuildEmergencyTree(*root));
	}

	const auto tryEach = [this](CPreciseConstituents& trees, CQuality penalty, auto analyze) {
		CXmlLog& log = GetCurrentDebugLog();
		PrepareEmergencyTrees(trees);
		for (CPreciseConstituent* const tree : trees) {
			// The trees have just been sorted, so the rest can't do better. The return leaves only
			// this lambda, and the penalty lowers the estimate by what such a structure will cost.
			if (IsEstimateTooLow(tree->BestSubtreeQuality + penalty))
				return;
			const CXmlLogNodeScope node(&log, log.IsEnabled(), u"SyntacticTree", u"Emergency syntactic tree", tree,
			                            XNF_IsTreePreviewNode);
			analyze(*tree);
		}
	};
	tryEach(EmergencyCandidates, {}, [this](CPreciseConstituent& tree) { AnalyzeLinkSets(tree); });
	if (!ranking.IsEmpty())
		return;

	// The last resort: trees without any link outside them.
	tryEach(EmergencyModeCandidates, QualityCalculator.Parameters().EmergencyNonTreeLinkSetPenalty,
	        [this](CPreciseConstituent& tree) {
				CNonTreeLinksGenerator noLinks(&LeftContextState, tree, getMode());
				// The store serves a single tree and frees its nodes when the lambda ends.
				CNodeStore nodesOfTree;
				BuildStructure(noLinks, {.Links = {}, .ExternalLinks = {}, .IsEmergency = true}, nodesOfTree);
			});
}

static void addCoreBonusToTree(CPreciseConstituent& tree)
{
	tree.AddCoreBonus();
	for (const CPreciseChildSlot& slot : tree.Children)
		addCoreBonusToTree(slot.Child());
	// Called on the way up, when the children already have their bonuses.
	tree.UpdateChildrenState();
}

void CPreciseSyntacticAnalyser::PrepareEmergencyTrees(CPreciseConstituents& trees) const
{
	for (CPreciseConstituent* const tree : trees)
		addCoreBonusToTree(*tree);
	// Sorting has to follow the bonuses, since they may change the order, and to precede the cut,
	// which keeps the front. A limit of 40 leaves 8 trees; a limit of 4 would leave none, but the
	// needed count keeps at least one.
	std::ranges::stable_sort(trees, std::greater(), &CPreciseConstituent::BestSubtreeQuality);
	trees.resize(std::min<std::size_t>(trees.size(), std::max(getNeededCount(), MaxSyntacticIterations / 5)));
}
