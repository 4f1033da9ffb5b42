#pragma once

#include "context/EngineContext.h"
#include "context/TextMarkup.h"
#include "lexical/analysis/LexicalAnalyser.h"
#include "lexical/graph/LexicalGLDImpl.h"
#include "sembra/AnalysisParameters.h"
#include "sembra/SegmentationRules.h"
#include "services/analysis/AnalysisProgressCallbackWrapper.h"
#include "syntax/rough/GenericLexicalStructure.h"

#include <functional>

// What lexical analysis finds in a stretch of a document. Once the results are filled, their markup is the current one
// of the engine context, for as long as they live.
class CFragmentLexicalResults {
public:
	explicit CFragmentLexicalResults(CEngineContext& context) : context(context) {}
	~CFragmentLexicalResults();
	CFragmentLexicalResults(const CFragmentLexicalResults&) = delete;
	CFragmentLexicalResults& operator=(const CFragmentLexicalResults&) = delete;

	CUnicodeString Text; // as the document has it
	int StartOffset = 0; // in the document
	CTextMarkup Markup;
	std::unique_ptr<CLexicalStructure> LexicalStructure;
	CPtr<CLexicalGLDImpl> LexicalGraph;
	std::unique_ptr<CGenericLexicalStructure> GenericStructure;

	void MakeMarkupCurrent() { context.SetCurrentTextMarkup(&Markup); }
	void BuildGraphs(const CSemanticDictionary& dictionary); // from the lexical structure

private:
	CEngineContext& context;
};

// Analyses the words of documents in one of the languages of the current engine context. It remembers them from
// fragment to fragment.
class CFragmentLexicalStructureBuilder {
public:
	CFragmentLexicalStructureBuilder(std::uint16_t language, const CAnalysisProgressCallbackWrapper& progress,
	                                 const SembraEngine::AnalysisParameters& parameters,
	                                 const CPtr<SembraEngine::ISegmentationRules>& segmentationRules = {});

	CLexicalAnalyser& Analyser() { return analyser; }
	void Build(CFragmentLexicalResults& results, const Text::ITextPosition& begin,
	           const Text::ITextPosition& end) const;
	// For a text that is prepared already: the results have its offset and its markup.
	void BuildFromText(CFragmentLexicalResults& results, CEngineTextWithFormatting text) const;

private:
	CEngineContext& context;
	const CAnalysisProgressCallbackWrapper& progress;
	const bool isDebugMarkupText;
	CLexicalAnalyser analyser;
};

// The same for one fragment of a request, on a heap of its own.
class CFragmentLexicalAnalysis {
public:
	CFragmentLexicalAnalysis(const Text::ITextPosition& begin, const Text::ITextPosition& end, std::uint16_t language,
	                         CAnalysisProgressCallbackWrapper& progress,
	                         const SembraEngine::AnalysisParameters& parameters,
	                         const CPtr<SembraEngine::ISegmentationRules>& segmentationRules);
	// One of many with the same builder.
	CFragmentLexicalAnalysis(const CFragmentLexicalStructureBuilder& builder, const Text::ITextPosition& begin,
	                         const Text::ITextPosition& end, CAnalysisProgressCallbackWrapper& progress);
	// For results that were found elsewhere.
	CFragmentLexicalAnalysis(CAnalysisProgressCallbackWrapper& progress,
	                         const std::function<void(CFragmentLexicalResults&)>& fill);

	const CFragmentLexicalResults& Results() const { return results; }

private:
	CSembraHeap heap; // lives longer than what lies on it
	CFragmentLexicalResults results;
};
