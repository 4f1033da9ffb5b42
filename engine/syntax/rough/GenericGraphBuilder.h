#pragma once

#include "syntax/ellipsis/RoughEllipsisProcessor.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/rough/RoughAnalysisDispatcher.h"

// Leads the rough analysis of a stretch of text:
//     CGenericGraphBuilder builder(dictionary, lexicalStructure, genericLexicalStructure, begin, end);
//     builder.Initialize();
//     const auto graph = builder.Build(CGenericGraphBuilder::TPass::Last);
// Every pass works under the current profile of the engine context, and goes on where the one before has stopped.
class CGenericGraphBuilder {
public:
	// The positions are nodes of the lexical structure.
	CGenericGraphBuilder(const CSemanticDictionary& dictionary, const CLexicalStructure* lexicalStructure,
	                     const CGenericLexicalStructure& genericLexicalStructure, int begin, int end);

	// Its own one, until the last pass hands it over.
	CGenericConstituentsGraph& GetGraph() const;

	// For a stretch that is a piece of a longer sentence: where that begins. Before Initialize.
	void SetStartPosition(int position);
	// Makes the constituents, without any link yet. Once.
	void Initialize();

	// Where another pass may follow, the result is a copy.
	enum class TPass { KeepForNext, Last };
	std::unique_ptr<CGenericConstituentsGraph> Build(TPass pass);

	// Adds to the counters of the engine context, if they are on.
	static void CollectStatistics(const CGenericConstituentsGraph& graph);

private:
	std::unique_ptr<CGenericConstituentsGraph> graph;
	std::optional<int> startPosition;
	std::optional<CRoughEllipsisProcessor> ellipsisProcessor;
	std::optional<CRoughAnalysisDispatcher> dispatcher;
	int buildCount = 0;
};
