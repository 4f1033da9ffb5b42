/*
 * Hands out checked trees for roots that lie over the same positions. A request takes roots one by
 * one, checks the brackets, rebuilds the tree and then checks its collocations, which also adds to
 * its qualities. A tree that isUnbeatable accepts is returned at once; others wait in
 * pendingTrees, sorted by rising BestSubtreeQuality, so that the best is at the back. Building an
 * emergency tree leaves the graph in tolerant mode, which later requests then follow.
 */
#include "syntax/precise/SyntacticPreciseConstituentsGraph.h"

#include "context/EngineContext.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/precise/TreeRebuilder.h"

namespace {

// How many roots one request examines: while it has nothing to answer, and once a tree waits.
constexpr int MaxRootsWithoutTree = 40;
constexpr int MaxRootsWithPendingTree = 20;

// A rough constituent without a width fits in several places, but a tree may have it only once.
bool hasRepeatedSource(const CPreciseConstituent& tree, CDynamicBitSet& sources)
{
	Verify(tree.IsOvert(), "a syntactic tree has a constituent that rough analysis didn't find");
	if (sources.Contains(tree.GenericConstituent->Id))
		return true;
	// The set serves the whole walk, so a repetition is found between distant branches as well.
	sources.Add(tree.GenericConstituent->Id);
	return std::ranges::any_of(tree.Children,
	                           [&](const CPreciseChildSlot& slot) { return hasRepeatedSource(slot.Child(), sources); });
}

bool passesTreeChecks(const CPreciseConstituent& root, CBracketCheckContext& brackets)
{
	// A tolerant graph skips the tests for repeated sources and bracket patterns; nesting and
	// bracketed constructions are checked in either mode.
	const bool isStrict = brackets.Mode == TCheckMode::Strict;
	if (CDynamicBitSet sources; isStrict && hasRepeatedSource(root, sources))
		return false;
	return CheckBracketNesting(brackets, root) && CheckBracketedConstructions(brackets, root) &&
	       (!isStrict || CheckBracketPatterns(root));
}

} // namespace

CSyntacticPreciseConstituentsGraph::CSyntacticPreciseConstituentsGraph(std::span<CPreciseConstituent* const> roots,
                                                                       TCheckMode mode)
	: roots(roots.begin(), roots.end()),
	  mode(mode),
	  doRegardBracketsStrictly(GetCurrentIntOption(u"PreciseAnalysis", u"DoRegardBracketsStrictly", 0) != 0)
{
	Verify(!roots.empty(), "a graph without roots");
	for (const CPreciseConstituent* const root : roots)
		Verify(root->Begin == roots.front()->Begin && root->End == roots.front()->End,
		       "the roots of a graph lie over different positions");
	Start();
}

const CSemanticDictionary& CSyntacticPreciseConstituentsGraph::GetDictionary() const
{
	return roots.front()->GetDictionary();
}

CQuality CSyntacticPreciseConstituentsGraph::GetBestObtainableQuality() const
{
	const CQuality ofRoots = GetBestQuality();
	return pendingTrees.empty() ? ofRoots : std::max(ofRoots, pendingTrees.back()->BestSubtreeQuality);
}

CPreciseConstituent* CSyntacticPreciseConstituentsGraph::GetNextTree()
{
	if (!pendingTrees.empty() && isUnbeatable(*pendingTrees.back()))
		return takeBestPendingTree();

	// The limit is chosen anew on every turn, and failed roots count too. If the first tree comes
	// to wait at root 5, the search may go on to root 20; if at root 25, it stops there.
	for (int count = 0; count < (pendingTrees.empty() ? MaxRootsWithoutTree : MaxRootsWithPendingTree); ++count) {
		CPreciseConstituent* const root = GetNextRoot();
		if (root == nullptr)
			break;
		CPreciseConstituent* const tree = buildCheckedTree(*root);
		if (tree == nullptr)
			continue;
		if (isUnbeatable(*tree))
			return tree;
		// Among equal qualities the newcomer goes nearer to the back and is taken first.
		pendingTrees.insert(std::ranges::upper_bound(pendingTrees, tree->BestSubtreeQuality, {},
		                                             &CPreciseConstituent::BestSubtreeQuality),
		                    tree);
	}
	return pendingTrees.empty() ? nullptr : takeBestPendingTree();
}

CPreciseConstituent* CSyntacticPreciseConstituentsGraph::takeBestPendingTree()
{
	CPreciseConstituent* const tree = pendingTrees.back();
	pendingTrees.pop_back();
	return tree;
}

CPreciseConstituent* CSyntacticPreciseConstituentsGraph::BuildEmergencyTree(const CPreciseConstituent& root)
{
	// Set before the rebuilding, so that a failure there yields a copy and the collocations refuse
	// nothing.
	mode = TCheckMode::Tolerant;
	CPreciseConstituent* const tree = rebuildOrCopy(root, {mode, {}});
	checkCollocations(*tree);
	return tree;
}

CPreciseConstituent* CSyntacticPreciseConstituentsGraph::buildCheckedTree(CPreciseConstituent& root)
{
	// The checks work on this context before the rebuilder receives it, so their order matters.
	CBracketCheckContext brackets{mode, {}};
	if (!passesTreeChecks(root, brackets))
		return nullptr;
	CPreciseConstituent* const tree = rebuildOrCopy(root, brackets);
	if (tree != nullptr && checkCollocations(*tree))
		return tree;
	// Roots that fail the earlier tree checks return before this and are not recorded here.
	RejectedRoots.push_back(&root);
	return nullptr;
}

// Only a tolerant graph makes do with a copy.
CPreciseConstituent* CSyntacticPreciseConstituentsGraph::rebuildOrCopy(const CPreciseConstituent& root,
                                                                       const CBracketCheckContext& brackets) const
{
	using enum CTreeRebuilder::TMarkedBrackets;
	CPreciseConstituent* const tree =
		CTreeRebuilder(root, brackets, doRegardBracketsStrictly ? Strict : Loose).RebuildTree();
	return tree == nullptr && IsPermissive() ? root.CloneSubtree() : tree;
}

// Also adds their qualities. A tolerant graph refuses nothing.
bool CSyntacticPreciseConstituentsGraph::checkCollocations(CPreciseConstituent& tree) const
{
	auto checker = CPreciseCollocationChecker::ForUnlinkedTrees(tree);
	checker.DoCheckIdiomClasses = !IsPermissive();
	// The check stands before the question about the mode, so that it runs and adds the qualities
	// in a tolerant graph too.
	return checker.CheckConstituent(tree) || IsPermissive();
}
