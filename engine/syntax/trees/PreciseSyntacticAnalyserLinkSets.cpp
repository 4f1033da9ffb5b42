// The search over the sets of links outside one tree.

#include "context/EngineContext.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/trees/PreciseSyntacticAnalyser.h"
#include "syntax/trees/SyntacticStructureBuilder.h"

#include <cmath>

// The estimate of a set counts a common child in every conjunct, a result counts it once.
static CQuality getCostOfCommonChildren(const CNonTreeLinksGenerator& links)
{
	CQuality cost;
	for (const CPreciseNonTreeLink* const link : links.Links) {
		if (link->SharesCommonChild())
			cost += std::max(CQuality(), -link->Quality.Total());
	}
	return cost;
}

// False when the tree can have no set that is worth a try.
bool CPreciseSyntacticAnalyser::AnalyzeLinkSets(CPreciseConstituent& tree)
{
	ofTree = {};
	CNonTreeLinksGenerator links(&LeftContextState, tree, getMode());
	const bool hasLinkSets = links.Generate();
	if (ranking.IsEmpty())
		(IsEmergencyGraph ? EmergencyModeCandidates : EmergencyCandidates).push_back(&tree);
	if (!hasLinkSets) {
		tree.UpdateStateRecursively();
		return false;
	}

	ofTree.QualityWithoutLinks =
		tree.BestSubtreeQuality - tree.SumProperQualityComponent(TProperComponent::NonTreeEstimate);
	ofTree.CostOfCommonChildren = getCostOfCommonChildren(links);
	CNodeStore nodesOfTree;
	bool isSetForced = false;
	int emptyLoops = 0;
	for (int i = 0; i < MaxNonTreeLinkSetIterations && ofTree.LinkSets < settings.MaxCheckedNonTreeLinkSet; ++i) {
		if (IsEmergencyGraph)
			lowerDemandsOnLinks(links, i);
		if (const CQuality ofNextSet = links.GetBestPendingQuality(); !isWorthTrying(ofNextSet)) {
			const bool isPossible = ofNextSet >= FailureQuality;
			if (isPossible && ofTree.LinkSets == 0)
				countUntriedTree();
			return ofTree.SuccessfulLinkSets > 0 || isPossible;
		}

		CNonTreeLinkSetResult linkSet;
		if (!links.BuildNextHypothesis(linkSet)) {
			if (isSetForced || !isTimeToForceLinkSet(i))
				continue;
			isSetForced = true;
		}
		emptyLoops = tryLinkSet(links, linkSet, nodesOfTree) ? 0 : emptyLoops + 1;
		if (hasTriedEnoughLinkSets(i, emptyLoops))
			break;
	}
	return true;
}

// In an emergency, the longer nothing comes of the search the more is let through.
void CPreciseSyntacticAnalyser::lowerDemandsOnLinks(CNonTreeLinksGenerator& links, int iteration) const
{
	const bool isLate = iteration >= MaxNonTreeLinkSetIterations / 2;
	if (ofTree.LinkSets == 0 && isLate)
		links.ClearPendingHypotheses();
	if (totals.SuccessfulLinkSets == 0 && (isLate || ofTree.LinkSets >= settings.MaxCheckedNonTreeLinkSet / 10))
		links.IsCheckRelaxed = true;
}

// In the end even a set that was refused is tried.
bool CPreciseSyntacticAnalyser::isTimeToForceLinkSet(int iteration) const
{
	return IsEmergencyGraph && totals.SuccessfulLinkSets == 0 &&
	       (ofTree.LinkSets >= settings.MaxCheckedNonTreeLinkSet / 5 || iteration >= MaxNonTreeLinkSetIterations / 2);
}

// Of the result that a set of links may lead to.
CQuality CPreciseSyntacticAnalyser::estimateResult(CQuality ofLinkSet) const
{
	const CQuality ofEmergency =
		IsEmergencyGraph ? QualityCalculator.Parameters().EmergencySentencePenalty : CQuality();
	return ofTree.QualityWithoutLinks + ofLinkSet + ofEmergency;
}

// Whether a set may lead to a better result, as far as its quality tells.
bool CPreciseSyntacticAnalyser::isWorthTrying(CQuality ofLinkSet) const
{
	if (ofLinkSet < FailureQuality || !ranking.HasWantedCount() || !ofPhase.BestQuality.IsPossible())
		return ofLinkSet >= FailureQuality;
	const CQuality estimate = estimateResult(ofLinkSet);
	return estimate >= ofTree.BestQuality && (!isOnlyBestResultWanted() || mayBeatOtherTrees(estimate));
}

// An estimate may be too low, but hardly by more than others of the same sentence were.
bool CPreciseSyntacticAnalyser::mayBeatOtherTrees(CQuality estimate) const
{
	const CSyntacticStructure& best = *ranking.Results().front()->Structure;
	return estimate + ofPhase.HighestSurplus + ofTree.CostOfCommonChildren >=
	       best.GetFinalQuality() - best.GetBonuses();
}

void CPreciseSyntacticAnalyser::compareWithEstimate(std::span<CSyntacticStructure* const> structures, CQuality estimate)
{
	for (const CSyntacticStructure* const structure : structures)
		ofPhase.HighestSurplus = std::max(ofPhase.HighestSurplus, structure->GetFinalQuality() - estimate);
}

// It counts like one whose best set has given a structure, only none that could be the best one.
void CPreciseSyntacticAnalyser::countUntriedTree()
{
	++totals.SuccessfulLinkSets;
	++totals.SemanticStructures;
}

// Answers whether a semantic structure came of it.
bool CPreciseSyntacticAnalyser::tryLinkSet(CNonTreeLinksGenerator& links, const CNonTreeLinkSetResult& linkSet,
                                           CNodeStore& nodesOfTree)
{
	CXmlLog& log = GetCurrentDebugLog();
	CUnicodeString title;
	if (log.IsEnabled())
		title = (linkSet.IsEmergency ? u"EmergencyNonTreeLinkSet " : u"OriginalNonTreeLinkSet ") +
		        UnicodeStr(ofTree.LinkSets);
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"BuiltNonTreeLinkSet", title, linkSet.Hypothesis);

	++ofTree.LinkSets;
	++ofPhase.LinkSets;
	++totals.LinkSets;
	totals.MaxLinkSetsOfTree = std::max(totals.MaxLinkSetsOfTree, ofTree.LinkSets);

	const int structuresBefore = totals.SemanticStructures;
	BuildStructure(links, linkSet, nodesOfTree);
	const bool isSuccessful = totals.SemanticStructures > structuresBefore;
	ofTree.SuccessfulLinkSets += isSuccessful;
	totals.SuccessfulLinkSets += isSuccessful;
	return isSuccessful;
}

bool CPreciseSyntacticAnalyser::hasTriedEnoughLinkSets(int iteration, int emptyLoops) const
{
	if (ofTree.SuccessfulLinkSets > 0 && ranking.HasWantedCount()) {
		// Later trees get fewer.
		const double enough = std::max<double>(
			settings.MinSuccessfulNonTreeLinkSetsForSyntacticIteration,
			std::trunc(settings.MaxSuccessfulNonTreeLinkSetsForSyntacticIteration -
		               totals.ProductiveTrees * settings.SuccessfulNonTreeLinkSetsDeltaForSyntacticIteration));
		if (emptyLoops >= settings.MaxEmptyLoops || iteration >= MaxNonTreeLinkSetIterations / 2 ||
		    ofTree.SuccessfulLinkSets >= enough)
			return true;
	}
	return ofPhase.LinkSets >=
	       std::trunc(ofPhase.Trees * settings.AverageNonTreeLinkSetIterations) + settings.MaxCheckedNonTreeLinkSet;
}

void CPreciseSyntacticAnalyser::BuildStructure(CNonTreeLinksGenerator& links, const CNonTreeLinkSetResult& linkSet,
                                               CNodeStore& nodesOfTree)
{
	CSyntacticStructureBuilder builder(links.Root, links.RequiredFillers, links.EllipsisHypotheses, linkSet);
	builder.IsEmergency = IsEmergencyGraph;
	builder.LeftContext = links.LeftContext;
	builder.NodesOfTree = &nodesOfTree;
	if (builder.BuildStructures()) {
		++totals.SyntacticStructures;
		if (linkSet.Hypothesis != nullptr)
			compareWithEstimate(builder.AcceptedStructures, estimateResult(linkSet.Hypothesis->BestQuality));
		ofTree.HasFurtherLinkSets = isWorthTrying(links.GetBestPendingQuality());
		analyzeMeanings(builder.AcceptedStructures);
	} else if (links.LastChosenHypothesis != nullptr) {
		// The next sets differ first where this one failed.
		links.LastChosenHypothesis->MarkPreferredSubtrees(builder.FailedConstituents);
	}
}
