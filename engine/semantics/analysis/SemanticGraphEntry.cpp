/*
 * Produces candidate trees for one graph of precise constituents, the most promising first. With
 * control chains there are three stages: a root of the graph becomes a hypothesis, a hypothesis
 * yields sets of classes for the chains, and each set that fits gives a tree generator to draw
 * from; without chains, trees are copied straight from the graph. Build has to succeed first and
 * sets the window, then Fill draws, checks and queues trees and TakeFront hands them out. Sources
 * are kept with the best at the back, the ready queue with the best in front.
 */
#include "semantics/analysis/SemanticGraphEntry.h"

namespace {

// An estimate for a source that has run out lies far below this, whatever has been added to it.
constexpr CQuality ExhaustedSourceQuality(ImpossibleQuality.Units() / 2);

// The links whose semantic slots may bring a surprise.
int CountAmbiguousSlots(const CPreciseConstituent& node)
{
	int count = 0;
	for (const CPreciseChildSlot& slot : node.Children) {
		// What hangs below a grammar slot isn't entered at all. A root with two lexical children,
		// one of which has a lexical child of its own, gives 3 if none is bracketed.
		if (slot.GetSlot().GetType() != TSurfaceSlotType::Grammar)
			count += (slot.IsLexical() && !slot.Child().IsBracketed ? 1 : 0) + CountAmbiguousSlots(slot.Child());
	}
	return count;
}

// In the graph each conjunct was rated beside the best that its neighbours might be.
void rateConjunctsOfTree(CPreciseConstituent& node)
{
	// Children go first, so that a group is evaluated when the subtrees of its conjuncts have been
	// rated.
	for (const CPreciseChildSlot& slot : node.Children)
		rateConjunctsOfTree(slot.Child());
	// The call answers the slot to go on from, which has to lie beyond the one it was given, or
	// the loop wouldn't end.
	for (int slot = 0; slot < node.ChildCount();)
		slot = node.EvaluateConjunctionGroup(slot);
}

CPreciseConstituent* copyNextTreeOf(CPreciseConstituentsGraph& graph)
{
	// The root stays with the graph, while the clone belongs to the caller, who may change or
	// delete it.
	const CPreciseConstituent* const root = graph.GetNextRoot();
	return root != nullptr ? root->CloneSubtree() : nullptr;
}

void deleteTreesOfGraph(CPreciseConstituentsGraph& graph)
{
	// Trees of a graph may share constituents, so all roots are deleted in one call. The lists are
	// emptied so that the graph keeps no pointer to them.
	CPreciseConstituents roots;
	for (CPreciseConstituents* const list : {&graph.OpenRoots, &graph.HandedOutRoots, &graph.ExhaustedRoots}) {
		roots.insert(roots.end(), list->begin(), list->end());
		list->clear();
	}
	DeletePreciseConstituentTrees(roots);
}

// Ascending, behind its equals.
template <class TSource>
void insertSourceByQuality(CArray<std::unique_ptr<TSource>>& sources, std::unique_ptr<TSource> source)
{
	// Into 1, 3, 3, 5 a new 3 goes just before the 5, and is later taken ahead of the older ones.
	// The search needs a sorted list, so a source must be out of it while its quality changes.
	const auto place = std::ranges::upper_bound(sources, source->GetBestQuality(), {}, &TSource::GetBestQuality);
	sources.insert(place, std::move(source));
}

template <class TSource>
std::unique_ptr<TSource> takeBestSource(CArray<std::unique_ptr<TSource>>& sources)
{
	// The list must not be empty.
	std::unique_ptr<TSource> best = std::move(sources.back());
	sources.pop_back();
	return best;
}

} // namespace

// A tree of the graph with its own generator of class sets, so it can be advanced several times.
// If the tree has quality 10 and the best set of the graph 4, the bias is 6, and a next set of 3
// promises 9.
struct CSemanticGraphGenerator::CGraphEntry::CControlHypothesis : CManaged {
	const CPreciseConstituent& Root;
	// What takes the quality of a set of classes from the best tree of the graph to this one.
	const CQuality Bias;
	mutable CControlChainsGenerator Generator; // sorts its variants when it is first asked

	CControlHypothesis(const CPreciseConstituent& root, CQuality bias) : Root(root), Bias(bias) {}
	CQuality GetBestQuality() const { return Bias + Generator.NextSetQuality(); }
};

class CSemanticGraphGenerator::CGraphEntry::CSemanticTreeGenerator final : public CPreciseConstituentsGraph {
public:
	// Start comes after the tree is bound, because CollectRoots reads it.
	explicit CSemanticTreeGenerator(CPreciseConstituent& tree) : tree(tree) { Start(); }

private:
	CPreciseConstituent& tree;

	void CollectRoots(CPreciseConstituents& roots) override { roots.push_back(&tree); }
};

CSemanticGraphGenerator::CGraphEntry::CGraphEntry(const SemanticGraphSettings& settings,
                                                  CSemanticPreciseConstituentsGraph& graph)
	: Graph(graph), settings(settings)
{
}

// Defined here, where the types of the sources are complete. Trees are deleted by Release, not by
// this.
CSemanticGraphGenerator::CGraphEntry::~CGraphEntry() = default;

bool CSemanticGraphGenerator::CGraphEntry::Build()
{
	if (!Graph.Start())
		return false;
	// The first ambiguous slot is free. With a coefficient of 0.1, one slot gives no window, five
	// give 0.4 of the largest delta, and eleven or more give all of it.
	const int count = std::max(CountAmbiguousSlots(*Graph.OpenRoots.front()) - 1, 0);
	window = std::min(settings.MaxTreeQualityDelta,
	                  count * settings.ConstituentQualityDeltaCoeff * settings.MaxTreeQualityDelta);
	hypothesisCount = 0;
	return true;
}

void CSemanticGraphGenerator::CGraphEntry::Release()
{
	// Hypotheses refer to roots of the graph, so they go before its trees do.
	hypotheses.clear();
	deleteTreesOfGraph(Graph);
	while (!treeGenerators.empty())
		deleteTreesOfGraph(*takeBestSource(treeGenerators));
	std::ranges::for_each(ready, &CPreciseConstituent::DeleteSubtree);
	ready.clear();
}

// --- Estimates

CQuality CSemanticGraphGenerator::CGraphEntry::getBestHypothesisQuality() const
{
	return hypotheses.empty() ? ImpossibleQuality : hypotheses.back()->GetBestQuality();
}

CQuality CSemanticGraphGenerator::CGraphEntry::getBestTreeGeneratorQuality() const
{
	return treeGenerators.empty() ? ImpossibleQuality : treeGenerators.back()->GetBestQuality();
}

// For the next candidate. A stage whose successor is at its limit doesn't count.
CQuality CSemanticGraphGenerator::CGraphEntry::Estimate() const
{
	// With tree generators at 5 and hypotheses at 7 the answer is 7, but only 5 once the list of
	// tree generators is full, since the hypothesis couldn't be advanced.
	CQuality best = getBestTreeGeneratorQuality();
	if (hypothesisCount >= settings.MaxTreeGeneratorIterations ||
	    std::ssize(treeGenerators) >= settings.MaxTreeGenerators)
		return best;
	best = std::max(best, getBestHypothesisQuality());
	if (std::ssize(hypotheses) >= settings.MaxControlChainTreeGenerators)
		return best;
	return std::max(best, Graph.GetBestQuality());
}

CQuality CSemanticGraphGenerator::CGraphEntry::GetBestAvailableQuality() const
{
	// A full queue takes in nothing new, so only its front can be had.
	if (isQueueFull())
		return GetFrontQuality();
	return std::max(GetFrontQuality(), hasControlChains() ? Estimate() : Graph.GetBestQuality());
}

// --- The queue

void CSemanticGraphGenerator::CGraphEntry::Fill(CQuality threshold)
{
	// In an emergency one tree at a time is enough.
	const auto hasEnough = [&] { return isQueueFull() || (Graph.IsTolerant() && !ready.empty()); };
	// Rounds that bring no tree count as well, which bounds the work of one call.
	for (int round = 0; round < settings.MaxDelayedTreeIterations && !hasEnough(); ++round) {
		const CQuality estimate = Estimate();
		// Stops when even the window can't lift the next candidate above both the threshold and
		// the front. With a window of 3 and a front of 10, an estimate of 7 ends the filling and 8
		// goes on.
		if (!estimate.IsPossible() || estimate + window <= std::max(threshold, GetFrontQuality()))
			return;
		CPreciseConstituent* const tree = NextCandidate();
		if (tree != nullptr && !enqueue(*tree))
			tree->DeleteSubtree();
	}
}

bool CSemanticGraphGenerator::CGraphEntry::enqueue(CPreciseConstituent& tree)
{
	rateConjunctsOfTree(tree);
	if (!Graph.CheckCollocationsOfTree(tree))
		return false;
	// Has to come before the ranking, which reads the state of the tree.
	tree.UpdateStateRecursively();
	const auto rank = [](const CPreciseConstituent* one) {
		return std::pair(one->IsSuccessfullyChecked, one->BestSubtreeQuality);
	};
	// A tree that has passed its checks stands before any that hasn't, whatever their qualities;
	// then the higher quality wins, and equals keep their order of arrival.
	ready.insert(std::ranges::upper_bound(ready, rank(&tree), std::greater(), rank), &tree);
	return true;
}

CPreciseConstituent& CSemanticGraphGenerator::CGraphEntry::TakeFront()
{
	// The queue must not be empty. The tree now belongs to the caller, and Release no longer
	// deletes it.
	CPreciseConstituent& tree = *ready.front();
	ready.erase(ready.begin());
	return tree;
}

// --- Candidates

// A tree that is shared with nobody. None doesn't mean the end: the step may have served an earlier stage.
CPreciseConstituent* CSemanticGraphGenerator::CGraphEntry::NextCandidate()
{
	if (!hasControlChains())
		return copyNextTreeOf(Graph);
	return makeTreeGeneratorLead() ? drawFromBestTreeGenerator() : nullptr;
}

// Takes one step in each earlier stage that promises more. False when that wasn't enough.
bool CSemanticGraphGenerator::CGraphEntry::makeTreeGeneratorLead()
{
	const CQuality estimate = Estimate();
	// Also true when nothing is left anywhere, as both sides are then impossible; the draw that
	// follows has to cope with an empty list.
	if (getBestTreeGeneratorQuality() >= estimate)
		return true;
	// The estimate is above both later stages here, so it came from the graph, and a new
	// hypothesis is needed.
	if (getBestHypothesisQuality() < estimate) {
		if (!createHypothesis()) {
			// A failure uses up an iteration too, or roots that never fit could go past the limit.
			++hypothesisCount;
			return false;
		}
		// The new hypothesis may promise less than the next root of the graph, which then has its
		// turn in a later round.
		if (getBestHypothesisQuality() < Estimate())
			return false;
	}
	++hypothesisCount;
	return Advance() && getBestTreeGeneratorQuality() >= Estimate();
}

bool CSemanticGraphGenerator::CGraphEntry::createHypothesis()
{
	const CPreciseConstituent* const root = Graph.GetNextRoot();
	if (root == nullptr)
		return false;
	auto hypothesis = std::make_unique<CControlHypothesis>(*root, root->BestSubtreeQuality -
	                                                                  Graph.ControlChainsGenerator.NextSetQuality());
	if (!hypothesis->Generator.RestrictToTree(Graph.ControlChainsGenerator, Graph.ControlChains, *root))
		return false;
	insertSourceByQuality(hypotheses, std::move(hypothesis));
	return true;
}

// Makes a tree generator of the next classes of the best hypothesis. False when its tree can't take them.
bool CSemanticGraphGenerator::CGraphEntry::Advance()
{
	// Taken out of the list because asking for the next set changes its quality. It goes back to
	// its new place unless it has run out, even if this set gave no tree.
	std::unique_ptr<CControlHypothesis> hypothesis = takeBestSource(hypotheses);
	CArray<const CSemanticClass*> choices;
	CPreciseConstituent* const tree =
		hypothesis->Generator.GetNextChainSet(choices) ? BuildTreeFromChains(*hypothesis, choices) : nullptr;
	if (hypothesis->GetBestQuality() > ExhaustedSourceQuality)
		insertSourceByQuality(hypotheses, std::move(hypothesis));
	if (tree == nullptr)
		return false;
	insertSourceByQuality(treeGenerators, std::make_unique<CSemanticTreeGenerator>(*tree));
	return true;
}

CPreciseConstituent*
CSemanticGraphGenerator::CGraphEntry::BuildTreeFromChains(const CControlHypothesis& hypothesis,
                                                          std::span<const CSemanticClass* const> choices) const
{
	// Choice i belongs to chain i. The tree is a clone with nodes of its own, so the maps go by
	// the original constituent, which links a clone to the members of the chains.
	CIdentityMap<const CSemanticClass*> ofMembers;
	CIdentityMap<CArray<const CSemanticClass*>> ofControllers;
	for (std::size_t i = 0; i < choices.size(); ++i) {
		const CControlChain& chain = Graph.ControlChains[i];
		if (!chain.IsOpen())
			continue;
		for (const CPreciseConstituent* const member : chain.Members)
			ofMembers[member->OriginalConstituent] = choices[i];
		// Several chains may control one proform, so it collects a class from each, while a member
		// gets a single one.
		for (const CPreciseConstituent* const proform : chain.ControlledProforms)
			ofControllers[proform->OriginalConstituent].push_back(choices[i]);
	}

	CPreciseConstituents roots = {hypothesis.Root.CloneSubtree()};
	if (!roots[0]->ApplyLexicalClassSelection(ofMembers, ofControllers, Graph.GetMode())) {
		DeletePreciseConstituentTrees(roots);
		return nullptr;
	}
	return Graph.CheckCollocations(roots, CSemanticPreciseConstituentsGraph::TTrees::Owned) ? roots[0] : nullptr;
}

CPreciseConstituent* CSemanticGraphGenerator::CGraphEntry::drawFromBestTreeGenerator()
{
	if (treeGenerators.empty())
		return nullptr;
	std::unique_ptr<CSemanticTreeGenerator> generator = takeBestSource(treeGenerators);
	CPreciseConstituent* const tree = copyNextTreeOf(*generator);
	// The tree handed out is a copy, so it survives when a generator that has run out is deleted
	// with its own trees.
	if (generator->GetBestQuality() > ExhaustedSourceQuality)
		insertSourceByQuality(treeGenerators, std::move(generator));
	else
		deleteTreesOfGraph(*generator);
	return tree;
}
