// What happens to roots that cover the segment, and what is tried when there are none.

#include "context/EngineContext.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/control/GraphControlChecker.h"
#include "syntax/precise/BestTrees.h"
#include "syntax/precise/PreciseConstituentLog.h"
#include "syntax/precise/PreciseGeneratorNode.h"

namespace {

// Before the best trees are chosen. A word without its idiom stays, as the last choice.
void rateCollocationsOfRoots(std::span<CPreciseConstituent* const> roots)
{
	// There must be at least one root; the caller sees to that.
	CPreciseCollocationChecker checker(roots.front()->GetQualityCalculator());
	checker.SyntacticMode = true;
	checker.DoCheckIdiomClasses = true;
	checker.DoReorderFillerVariants = false;
	checker.DoRegisterUsedCollocations = !GetCurrentEngineContext().Switches.UsedObjectsToReport.IsEmpty();
	checker.CheckGraph(roots);

	for (CPreciseConstituent* const failed : checker.FailedConstituents)
		failed->ProperQuality.Set(TProperComponent::NonTreeEstimate, FailureQuality);
	if (checker.IsChanged || !checker.FailedConstituents.empty()) {
		// One set serves all roots, as they may share subtrees.
		CPreciseConstituentSet visited;
		for (CPreciseConstituent* const root : roots)
			PrepareFillerVariantsRecursively(*root, visited, TConjunctRating::ByClasses);
	}
}

// Takes a copy of the roots, because sorting them by quality would break the order by begins that
// CoversSegment needs.
void writeGeneratedGraph(CPreciseConstituents roots, std::u16string_view title)
{
	std::ranges::stable_sort(roots, std::greater(), &CPreciseConstituent::BestSubtreeQuality);
	CXmlLog& log = GetCurrentDebugLog();
	const CXmlLogNodeScope node(&log, true, u"SyntacticPreciseConstituentsGraph", title);
	CHashSet<const CPreciseConstituent*> written;
	for (const CPreciseConstituent* const root : roots)
		WritePreciseConstituent(log, *root, {}, TPreciseLogMode::AllVariants, &written);
}

// All that some roots lead to.
struct CReachableGraphParts {
	CPreciseConstituentSet Constituents;
	CHashSet<CPreciseFillerLink*> Links;

	explicit CReachableGraphParts(std::span<CPreciseConstituent* const> roots)
	{
		for (CPreciseConstituent* const root : roots)
			CollectConstituentsAndLinks(*root, Constituents, Links);
	}
};

// Both sets must be collected before anything is deleted, as collecting walks through the links.
// What the remaining roots still share with dropped ones is in both sets and survives.
void DeleteUnreachableConstituents(const CReachableGraphParts& before, const CReachableGraphParts& after)
{
	for (CPreciseFillerLink* const link : before.Links) {
		if (!after.Links.contains(link))
			delete link;
	}
	for (CPreciseConstituent* const constituent : before.Constituents) {
		if (!after.Constituents.Contains(*constituent))
			delete constituent;
	}
}

} // namespace

// Takes the roots, and answers whether something is left of them in Output.
bool CPreciseConstituentsGraphGenerator::FilterAndOutputGraph(CPreciseConstituents& roots)
{
	if (!roots.empty())
		rateCollocationsOfRoots(roots);
	if (options.OutputFullGraph)
		writeGeneratedGraph(roots, u"FullSyntacticPreciseConstituentsGraph");
	PruneToBestTrees(roots, limits.EffectiveMaxNumberOfTrees);
	if (options.OutputFullGraph)
		writeGeneratedGraph(roots, u"UnfilteredSyntacticPreciseConstituentsGraph");

	// Collected after pruning but before the control check, so that whatever the check cuts off
	// can still be found and deleted.
	const CReachableGraphParts before(roots);
	checkControl(roots);
	// Roots that leave a gap are of no use. With none left the second set is empty, and everything
	// collected before is deleted.
	if (!CoversSegment(roots))
		roots.clear();
	DeleteUnreachableConstituents(before, CReachableGraphParts(roots));

	Output = std::exchange(roots, {});
	return !Output.empty();
}

void CPreciseConstituentsGraphGenerator::checkControl(CPreciseConstituents& roots) const
{
	CGraphControlChecker checker;
	// Once control has been given up, only the light pass is run.
	if (controlCheckingDisabled) {
		using enum CGraphControlChecker::TGraphKind;
		checker.RunLightPass(roots, EmergencyMode ? Emergency : Ordinary);
	} else {
		checker.DebugConstituentId = options.DetailedOutputConstituentID;
		checker.Check(roots);
	}
}

// They are sorted by their begins.
bool CPreciseConstituentsGraphGenerator::CoversSegment(std::span<CPreciseConstituent* const> roots) const
{
	// Holds the offsets that a row of roots can reach from the start. For a segment from 10 to 15,
	// roots 10–12 and 12–15 add 2 and then 5, the length. In the reverse order 12–15 would be
	// passed over, since 2 is not reached yet, so one pass is enough only for sorted roots.
	CDynamicBitSet reached;
	reached.Add(0);
	for (const CPreciseConstituent* const root : roots) {
		if (reached.Contains(root->Begin - segmentBegin))
			reached.Add(root->End - segmentBegin);
	}
	return reached.Contains(segmentLength());
}

// --- Emergency

// No more sequences are looked for. First control is given up, then the strictness of all checks.
void CPreciseConstituentsGraphGenerator::BuildEmergency()
{
	// The exchange lets this attempt happen once at most: it reuses what is already built, with
	// the light control pass. If control had been given up earlier, or the attempt leaves nothing,
	// the looser collection below follows.
	if (!std::exchange(controlCheckingDisabled, true)) {
		CPreciseConstituents roots = CollectAllBuiltConstituents();
		if (CoversSegment(roots) && FilterAndOutputGraph(roots))
			return;
	}

	incompleteNodesAllowed = true;
	// Must come before CollectGraph, which would otherwise meet the old failures as final.
	visitNodes([](CNode& node) { node.ReopenFailedEntries(); });
	CPreciseConstituents roots;
	CollectGraph(roots);
	if (!roots.empty())
		FilterAndOutputGraph(roots);
}

CPreciseConstituents CPreciseConstituentsGraphGenerator::CollectAllBuiltConstituents() const
{
	CPreciseConstituents roots;
	for (const std::unique_ptr<CNode>& node : topLevelNodes) {
		for (const std::unique_ptr<CLink>& link : node->Links) {
			// A link can give several roots, one for each of its bounds. Entries that are untried
			// or have failed hold no constituent and are passed over.
			for (const CConstituentEntry& entry : link->Entries) {
				if (entry.IsBuilt())
					roots.push_back(*entry.Constituent);
			}
		}
	}
	return roots;
}
