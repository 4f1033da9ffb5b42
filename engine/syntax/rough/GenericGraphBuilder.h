#pragma once

#include "syntax/ellipsis/RoughEllipsisProcessor.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/RoughAnalysisDispatcher.h"

// Leads the rough analysis of a stretch of text:
//     CGenericGraphBuilder builder(dictionary, lexicalStructure, genericLexicalStructure, begin, end);
//     builder.Initialize();
//     builder.Attach();
//     const auto graph = builder.Finish();
class CGenericGraphBuilder {
public:
	// The positions are nodes of the lexical structure.
	CGenericGraphBuilder(const CSemanticDictionary& dictionary, const CLexicalStructure* lexicalStructure,
	                     const CGenericLexicalStructure& genericLexicalStructure, int begin, int end);

	// Its own one, until it is finished.
	CGenericConstituentsGraph& GetGraph() const;

	// For a stretch that is a piece of a longer sentence: where that begins. Before Initialize.
	void SetStartPosition(int position);
	// Makes the constituents, without any link yet. Once.
	void Initialize();

	// A pass: links the constituents as the current profile of the engine context allows. Another one, under a wider
	// profile, goes on where this one has stopped.
	void Attach();
	// Narrows the graph to what has been attached, and hands it over.
	std::unique_ptr<CGenericConstituentsGraph> Finish();

	// Adds to the counters of the engine context, if they are on.
	static void CollectStatistics(const CGenericConstituentsGraph& graph);

private:
	std::unique_ptr<CGenericConstituentsGraph> graph;
	std::optional<int> startPosition;
	std::optional<CRoughEllipsisProcessor> ellipsisProcessor;
	std::optional<CRoughAnalysisDispatcher> dispatcher;
	int passCount = 0;
};
