/*
 * Turns a stretch of a document into a lexical structure, a lexical graph and a generic structure,
 * on a heap made for that fragment. The constructors of CFragmentLexicalAnalysis lead to the last
 * of them, which makes the heap current and calls a function that fills the results. That is
 * either the builder's Build or a function of the caller. Build takes text and markup from the
 * document and leaves the rest to BuildFromText, which also serves texts prepared elsewhere.
 */
#include "services/analysis/FragmentLexicalAnalysis.h"

#include "lexical/graph/TextDocumentMarkupImporter.h"
#include "lexical/markup/DebugMarkupParser.h"
#include "syntax/models/QualityCalculator.h"

CFragmentLexicalResults::~CFragmentLexicalResults()
{
	// If newer results have made their markup current meanwhile, it stays. Otherwise the context
	// would be left with a pointer to a markup that is gone.
	if (&context.TextMarkup() == &Markup)
		context.SetCurrentTextMarkup(nullptr);
}

// The lexical structure must be there already. The generic structure is made from the graph, so
// the graph comes first.
void CFragmentLexicalResults::BuildGraphs(const CSemanticDictionary& dictionary)
{
	const CLexicalStructure& structure = *LexicalStructure;
	LexicalGraph = CLexicalGLDImpl::BuildFromLexicalStructure(
		{.Structure = structure, .Dictionary = &dictionary, .ExportGrammemes = true, .UseDictionaryIds = true},
		structure.GetBegin(), structure.GetEnd(), AllSegmentTypesMask);
	GenericStructure = std::make_unique<CGenericLexicalStructure>(*LexicalGraph, dictionary);
}

// The builder keeps references to the current engine context and to the progress, so both must
// outlive it. ClearMorphologyFlag goes to the analyser inverted.
CFragmentLexicalStructureBuilder::CFragmentLexicalStructureBuilder(
	std::uint16_t language, const CAnalysisProgressCallbackWrapper& progress,
	const SembraEngine::AnalysisParameters& parameters, const CPtr<SembraEngine::ISegmentationRules>& segmentationRules)
	: context(GetCurrentEngineContext()),
	  progress(progress),
	  isDebugMarkupText(parameters.IsDebugMarkupText),
	  analyser(context.GetGrammarValueConvertor(language), !parameters.ClearMorphologyFlag)
{
	analyser.SetDebugInfoIni(&context.Options);
	analyser.SetSpellingCorrectionsDisabled(context.Switches.AreSpellingCorrectionsDisabled);
	analyser.SetTransliterationEnabled(context.Switches.IsAnalysisTransliterationEnabled);
	analyser.HostObject = segmentationRules;
	analyser.Evaluate = true;
	analyser.EvaluateOmittedCommas = true;
	analyser.EvaluateLexicalClasses = true;
	analyser.QualityParameters = &context.GetQualityCalculator(language).LexicalBase();
}

void CFragmentLexicalStructureBuilder::Build(CFragmentLexicalResults& results, const Text::ITextPosition& begin,
                                             const Text::ITextPosition& end) const
{
	const Text::ITextDocument& document = begin.GetDocument();
	Verify(&end.GetDocument() == &document, "a fragment lies in one document");
	// Comes before the import and the analysis, so that whatever asks the context for its markup
	// meanwhile gets the one of this fragment.
	results.MakeMarkupCurrent();
	progress.NotifySentencePosition(begin.GetOffset(), end.GetOffset(), SembraEngine::TEngineStage::PageStart);

	const CSemanticDictionary& dictionary = *analyser.GetSemanticDictionary();
	CEngineTextWithFormatting text(begin, end);
	// Copied before the debug markup is extracted and before the text is moved away below.
	results.Text = text.Text;
	results.StartOffset = begin.GetOffset();
	const CPtr<Text::ITextPosition> documentBegin = document.GetBegin();
	CTextDocumentMarkupImporter(begin, end, *documentBegin).Import(results.Markup, text.Text, &dictionary);
	// The request must allow debug markup and the text itself must pass the test, so other texts
	// of such a request skip this step.
	if (isDebugMarkupText && IsDebugMarkupText(text.Text))
		ExtractDebugMarkup(dictionary, text, results.StartOffset, results.Markup);
	BuildFromText(results, std::move(text));
}

// Reads StartOffset and Markup from the results, so these must be filled before. It doesn't set
// Text, which is left to the caller.
void CFragmentLexicalStructureBuilder::BuildFromText(CFragmentLexicalResults& results,
                                                     CEngineTextWithFormatting text) const
{
	results.LexicalStructure =
		analyser.Analyze(std::move(text), results.Markup, results.StartOffset,
	                     context.Statistics.IsOn ? &context.Statistics : nullptr, context.GetLexicalAnalysisDebugLog());
	results.BuildGraphs(*analyser.GetSemanticDictionary());
}

CFragmentLexicalAnalysis::CFragmentLexicalAnalysis(const Text::ITextPosition& begin, const Text::ITextPosition& end,
                                                   std::uint16_t language, CAnalysisProgressCallbackWrapper& progress,
                                                   const SembraEngine::AnalysisParameters& parameters,
                                                   const CPtr<SembraEngine::ISegmentationRules>& segmentationRules)
	: CFragmentLexicalAnalysis(CFragmentLexicalStructureBuilder(language, progress, parameters, segmentationRules),
                               begin, end, progress)
{
}

// The function holds references to the parameters. That is enough, since the constructor it goes
// to calls it before returning and doesn't keep it.
CFragmentLexicalAnalysis::CFragmentLexicalAnalysis(const CFragmentLexicalStructureBuilder& builder,
                                                   const Text::ITextPosition& begin, const Text::ITextPosition& end,
                                                   CAnalysisProgressCallbackWrapper& progress)
	: CFragmentLexicalAnalysis(progress, [&](CFragmentLexicalResults& found) { builder.Build(found, begin, end); })
{
}

CFragmentLexicalAnalysis::CFragmentLexicalAnalysis(CAnalysisProgressCallbackWrapper& progress,
                                                   const std::function<void(CFragmentLexicalResults&)>& fill)
	: heap(&progress), results(GetCurrentEngineContext())
{
	// This is 536870912. Unlike the limits of CAnalysisHeapScope, it doesn't depend on the
	// options.
	constexpr std::uint64_t maximumSize = 512 << 20;
	heap.SetLimits({.MaximumSize = maximumSize, .WarningSize = maximumSize});
	const CMemoryManagerSwitcher fragmentHeap(&heap);
	fill(results);
}
