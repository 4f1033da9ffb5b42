/*
 * Turns one analysed sentence into the result that the request asks for: a semantic tree, a
 * syntactic graph, the best syntactic tree, or that tree with the graph attached. Export chooses
 * by the result kind. A semantic tree gets a new exporter for each sentence, while the syntactic
 * kinds share one, trees, which is made when first needed and gets its settings anew for each
 * sentence.
 */
#include "services/analysis/ResultExporter.h"

#include "results/export/SemanticSentenceExporter.h"
#include "syntax/trees/SyntacticAnalysisSteps.h"

using namespace SembraEngine;

bool IncludesSyntacticGraph(TAnalysisResultKind kind)
{
	return kind == TAnalysisResultKind::SyntacticGraph || kind == TAnalysisResultKind::BestTreeAndGraph;
}

// The last sentence ends with the whole range, any other where the core arc of the next one
// begins. Of three sentences, index 2 gives lastEnd and index 1 the begin of the third's core arc,
// or -1 if that has none.
int FindEndOfSentence(const CPreciseAnalysisResults& sentences, int index, int lastEnd)
{
	if (index + 1 == std::ssize(sentences))
		return lastEnd;
	const CGenericLexicalArc* const next = sentences[index + 1]->GetRoot().GetCoreArc();
	return next != nullptr ? next->Begin : -1;
}

CResultExporter::CResultExporter(const CSemanticDictionary& dictionary, const CFragmentLexicalResults& fragment,
                                 const AnalysisParameters& parameters, CExternalContext* externalContext)
	: dictionary(dictionary),
	  text{fragment.Text, fragment.StartOffset, fragment.Markup.PositionMap(), *fragment.LexicalStructure},
	  parameters(parameters),
	  externalContext(externalContext)
{
}

CExportSettings CResultExporter::getSettings() const
{
	// Syntactic forms have no flag of their own here but follow KeepAllLexicalVariants. If
	// collocations aren't wanted, the set of their sources is empty.
	return {.ExportGrammemes = parameters.ExportGrammaticalInfo,
	        .ExportSyntForms = parameters.KeepAllLexicalVariants,
	        .ExportSemantemes = parameters.ExportSemantemes,
	        .ExportGenericConstituents = parameters.ExportGenericConstituents,
	        .ExportIntermediateConstituents = parameters.ExportIntermediateConstituents,
	        .ExportMatchedEllipsisTemplates = parameters.ExportMatchedEllipsisTemplates,
	        .ExportLexicalResult = parameters.AttachLexicalResult,
	        .CollocationSources = parameters.MatchCollocations
	                                  ? GetCurrentEngineContext().Switches.EnabledCollocationSources
	                                  : CDynamicBitSet(),
	        .ExternalContext = externalContext};
}

SentenceResult CResultExporter::exportMeaning(const PreciseAnalysisResult& meaning, int endOfSentence) const
{
	const CExportSettings settings = getSettings();
	CSemanticSentenceExporter exporter(dictionary, text, meaning, settings);
	SentenceResult result;
	result.Sentence = exporter.Export(endOfSentence);
	// Asked after Export, as the exporter tells where the sentence it has just exported begins.
	result.BeginOffset = exporter.GetSentenceTextBegin();
	return result;
}

CPtr<CSemanticSentenceImpl> CResultExporter::exportBestTree(const PreciseAnalysisResult& meaning, int endOfSentence)
{
	using enum CSyntacticSentenceExporter::TNormalization;
	return trees->Export(meaning, parameters.NormalizeExportedSentence ? On : Off, endOfSentence);
}

CPtr<CSemanticSentenceImpl> CResultExporter::exportGraph(std::span<PreciseAnalysisResult* const> alternatives,
                                                         int endOfSentence)
{
	// The count and the threshold are the same that CAnalysedPiece gives the analyser for its
	// structures.
	return trees->ExportAlternatives(CollectTreesWithSameRoot(alternatives), parameters.MaxStructuresCount,
	                                 CQuality::FromReal(parameters.StructureQualityThreshold), endOfSentence);
}

// The meaning may be null only for a syntactic graph, which is made from the alternatives alone.
// These may be empty for the kinds without a graph.
SentenceResult CResultExporter::Export(const PreciseAnalysisResult* meaning,
                                       std::span<PreciseAnalysisResult* const> alternatives, int endOfSentence)
{
	if (parameters.ResultKind == TAnalysisResultKind::SemanticTree)
		return exportMeaning(*meaning, endOfSentence);
	if (!trees)
		trees.emplace(dictionary, text);
	// A reference, so that what is switched off below reaches the exporter. As it stays off there,
	// the settings must be made afresh for the next sentence.
	CExportSettings& settings = trees->Settings = getSettings();

	SentenceResult result;
	if (parameters.ResultKind == TAnalysisResultKind::SyntacticGraph) {
		Verify(!parameters.ExportSemantemes, "a syntactic graph has no semantemes");
		result.Sentence = exportGraph(alternatives, endOfSentence);
		result.BeginOffset = trees->GetSentenceTextBegin();
		return result;
	}

	const CPtr<CSemanticSentenceImpl> bestTree = exportBestTree(*meaning, endOfSentence);
	result.Sentence = bestTree;
	// Taken before a graph is exported, because the same exporter makes it and could then answer
	// for the graph instead of the best tree.
	result.BeginOffset = trees->GetSentenceTextBegin();
	if (parameters.ResultKind == TAnalysisResultKind::BestTreeAndGraph) {
		// What the best tree shows, its alternatives don't show again.
		settings.ExportSemantemes = settings.ExportGenericConstituents = settings.ExportIntermediateConstituents =
			settings.ExportMatchedEllipsisTemplates = settings.ExportLexicalResult = false;
		bestTree->SetSentenceWithAlternatives(exportGraph(alternatives, endOfSentence));
	}
	return result;
}
