/*
 * Runs one search per syntactic structure and merges the results into a single stream of trees,
 * best first. Build drops the entries whose graph has no tree, so the later steps meet only
 * entries that can deliver. GetNextTree lets findEntryWithBestTree fill the queues, takes the
 * front of the winning entry and sets unchecked trees aside in badTrees, which lives on from call
 * to call.
 */
#include "semantics/analysis/SemanticGraphGenerator.h"

#include "context/EngineContext.h"
#include "semantics/analysis/SemanticGraphEntry.h"

CSemanticGraphGenerator::CSemanticGraphGenerator(std::span<CSyntacticStructure* const> structures, TCheckMode mode)
	: settings(GetCurrentEngineContext().Profile.GetCurrentSettings().SemanticGraph)
{
	for (CSyntacticStructure* const structure : structures)
		entries.push_back(
			std::make_unique<CGraphEntry>(settings, *new CSemanticPreciseConstituentsGraph(*structure, mode)));
}

CSemanticGraphGenerator::~CSemanticGraphGenerator() = default;

bool CSemanticGraphGenerator::Build()
{
	for (auto index = std::ssize(entries) - 1; index >= 0; --index) {
		if (!entries[index]->Build())
			entries.erase(entries.begin() + index);
	}
	return !entries.empty();
}

CSemanticTree CSemanticGraphGenerator::GetNextTree()
{
	// A graph that can't beat the tree of an earlier one stays idle.
	std::ranges::stable_sort(entries, std::greater(), &CGraphEntry::GetBestAvailableQuality);
	while (CGraphEntry* const entry = findEntryWithBestTree()) {
		const CQuality best = entry->GetFrontQuality();
		// The threshold is the entry's own front, so only trees that might beat it are still made.
		entry->Fill(best);
		// A checked tree has come to the front, and must first be held against the other graphs.
		if (entry->GetFrontQuality() < best)
			continue;

		const CSemanticTree tree = {&entry->TakeFront(), &entry->Graph};
		if (tree.Root->IsSuccessfullyChecked)
			return tree;
		const auto rate = [](const CSemanticTree& one) { return one.Root->BestSubtreeQuality; };
		// Ascending order puts the best at the back, and of equal trees the newest.
		badTrees.insert(std::ranges::upper_bound(badTrees, rate(tree), {}, rate), tree);
		// With a limit of 3 the fourth bad tree ends the search. One is handed out, three stay,
		// and the next bad one ends the following call.
		if (std::ssize(badTrees) > settings.MaxBadTrees)
			break;
	}

	if (badTrees.empty())
		return {};
	const CSemanticTree tree = badTrees.back();
	badTrees.pop_back();
	return tree;
}

// The first of equally good ones; none when all queues stay empty.
CSemanticGraphGenerator::CGraphEntry* CSemanticGraphGenerator::findEntryWithBestTree()
{
	CGraphEntry* chosen = nullptr;
	CQuality best = ImpossibleQuality;
	for (const std::unique_ptr<CGraphEntry>& entry : entries) {
		entry->Fill(best);
		if (entry->GetFrontQuality() > best) {
			chosen = entry.get();
			best = entry->GetFrontQuality();
		}
	}
	return chosen;
}

void CSemanticGraphGenerator::Clear()
{
	std::ranges::for_each(entries, &CGraphEntry::Release);
	entries.clear();
	// Trees handed out from here were popped first, so they are not freed.
	for (const CSemanticTree& tree : badTrees)
		tree.Root->DeleteSubtree();
	badTrees.clear();
}
