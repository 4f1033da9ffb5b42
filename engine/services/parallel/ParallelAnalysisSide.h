#pragma once

#include "context/TextMarkupScope.h"
#include "semantics/analysis/LeftContext.h"
#include "syntax/trees/PreciseAnalysisResult.h"

class CGenericConstituentsGraph;
class CGenericLexicalStructure;
class CIntermediateConstituentsGraph;
class CLexicalStructure;

// One of the two texts of a parallel analysis.
struct CParallelAnalysisInput {
	const CSemanticDictionary& Dictionary;
	const CLexicalStructure* LexicalStructure;
	const CGenericLexicalStructure& GenericLexicalStructure;
	// The range to analyse, in nodes of that structure.
	int Begin;
	int End;
	CTextMarkup* TextMarkup = nullptr; // may be none
};

// A stretch of the text that is analysed as a whole. All but the arrays belongs to the heap of the sentence.
struct CParallelGraphRecord {
	CGenericConstituentsGraph* GenericGraph = nullptr;
	CIntermediateConstituentsGraph* IntermediateGraph = nullptr;
	CPreciseConstituents PreciseRoots;
	CPreciseAnalysisResults Results; // one for each sentence
};

// What has become of a text so far.
struct CParallelAnalysisSide : CParallelAnalysisInput {
	explicit CParallelAnalysisSide(const CParallelAnalysisInput& input) : CParallelAnalysisInput(input) {}

	CLeftContext LeftContext;
	CArray<CParallelGraphRecord> Graphs; // in the order of the text
	// By what the root of a result stands for in the text: the result and the others that were kept for its sentence.
	COrderedMap<const CGenericConstituent*, CPreciseAnalysisResults> Alternatives;
	CPreciseAnalysisResults Results;

	CPreciseAnalysisResults& GetAlternatives(const PreciseAnalysisResult& result)
	{
		CPreciseAnalysisResults* const found = Alternatives.Find(result.GetRoot().GenericConstituent);
		Verify(found != nullptr, "a result has no alternatives, not even itself");
		return *found;
	}
};

// Both texts begin at 0, so what is known by position must be that of the side on which a step works.
class CParallelSideScope : public CTextMarkupScope {
public:
	explicit CParallelSideScope(const CParallelAnalysisSide& side) : CTextMarkupScope(side.TextMarkup) {}
};

// Rates the alternatives anew after the hints from the other side have changed.
void RescoreAlternatives(CParallelAnalysisSide& side);
