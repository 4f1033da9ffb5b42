#pragma once

#include "foundation/ProfileSettings.h"
#include "semantics/analysis/SemanticPreciseConstituentsGraph.h"

// Chooses meanings. It builds a semantic graph for each of some syntactic structures, and hands out trees in which each
// word has a class and each link its semantic slot, best first across all graphs.
//
//     CSemanticGraphGenerator generator(structures, mode);
//     if (generator.Build()) {
//         while (const CSemanticTree tree = generator.GetNextTree())
//             use(tree.Graph->BuildFinalSyntacticStructure(*tree.Root));
//     }
//     generator.Clear();
//
// Trees that are not IsSuccessfullyChecked are held back until there are too many of them, or nothing else is left.

struct CSemanticTree {
	CPreciseConstituent* Root = nullptr; // shared with nobody; DeleteSubtree frees it
	CSemanticPreciseConstituentsGraph* Graph = nullptr;

	explicit operator bool() const { return Root != nullptr; }
};

class CSemanticGraphGenerator {
public:
	// With the settings of the current profile. Tolerant means that the analysis is in emergency mode.
	CSemanticGraphGenerator(std::span<CSyntacticStructure* const> structures, TCheckMode mode);
	CSemanticGraphGenerator(const CSemanticGraphGenerator&) = delete;
	~CSemanticGraphGenerator();

	// False when no structure has a reading.
	bool Build();
	// Empty when nothing is left.
	CSemanticTree GetNextTree();
	// Frees all trees but those that were handed out. The graphs belong to the heap, and still make final structures.
	void Clear();

private:
	class CGraphEntry;

	const SemanticGraphSettings settings;
	CArray<std::unique_ptr<CGraphEntry>> entries;
	CArray<CSemanticTree> badTrees; // the best is the last

	CGraphEntry* findEntryWithBestTree();
};
