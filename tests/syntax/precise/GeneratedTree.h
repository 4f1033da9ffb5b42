#pragma once

#include "support/AnalysedSentence.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

// For GenerateBestTree, which knows nothing of links outside the tree.
inline constexpr std::string_view WithoutControl = "[RoughAnalysis]\nDisableControlChecking=1";

// A copy of the best tree of the precise graph, if need be an emergency one. Its children have no roles yet.
inline CPreciseConstituent& GenerateBestTree(CTestSentence& sentence)
{
	CPreciseConstituentsGraphGenerator generator(sentence.IntermediateGraph()->GetResultConstituents());
	generator.EmergencyAllowed = true;
	if (generator.Prepare())
		generator.Generate();
	Verify(!generator.Output.empty(), "the sentence has no tree");
	return *std::ranges::max(generator.Output, {}, &CPreciseConstituent::BestSubtreeQuality)->CloneSubtree();
}

// The first constituent of a tree that CTestSentence::NameOf calls so.
inline CPreciseConstituent& FindInTree(CPreciseConstituent& root, std::string_view name)
{
	CPreciseConstituentSet all;
	CollectHeadTree(root, all);
	for (CPreciseConstituent* const one : all) {
		if (one->IsOvert() && CTestSentence::NameOf(*one->GenericConstituent) == name)
			return *one;
	}
	GenerateInternalError("no such word in the tree");
}
