#include "services/analysis/AnalysisStages.h"

#include "results/export/SemanticSentenceExporter.h"
#include "results/export/SyntacticSentenceExporter.h"
#include "semantics/analysis/SemanticAnalyser.h"
#include "syntax/trees/PageRecords.h"
#include "syntax/trees/SyntacticAnalyser.h"

using namespace SembraEngine;

namespace {

bool includesSyntacticGraph(TAnalysisResultKind kind)
{
	return kind == TAnalysisResultKind::SyntacticGraph || kind == TAnalysisResultKind::BestTreeAndGraph;
}

// One graph holds only readings of the same rough sentence as the best one.
CPreciseAnalysisResults CollectTreesWithSameRoot(const CPreciseAnalysisResults& alternatives)
{
	const CGenericConstituent* const sentence = alternatives.front()->GetRoot().GenericConstituent;
	CPreciseAnalysisResults trees;
	std::ranges::copy_if(alternatives, std::back_inserter(trees), [&](const PreciseAnalysisResult* result) {
		return result->GetRoot().GenericConstituent == sentence;
	});
	return trees;
}

class CAnalysedPiece : public IAnalysedSentences {
public:
	// Runs the syntactic analysis.
	CAnalysedPiece(const CSentencePiece& piece, const AnalysisParameters& parameters, CExternalContext& exportCache);

	int GetEnd() const override { return analyser.RangeEnd; }
	int GetCount() const override { return static_cast<int>(analyser.Results.size()); }
	int GetWordCount(int index) const override { return getRoot(index).End - getRoot(index).Begin; }
	bool IsCorrectlyAnalysed(int index) const override { return analyser.Results[index]->IsCorrectlyAnalysed(); }

	int Interpret() override;
	SentenceResult Export(int index) override;
	CPtr<ISemanticSentence> Translate(int) override
	{
		GenerateInternalError("translation is not written yet: CTranslationExporter");
	}

private:
	const AnalysisParameters& parameters;
	CExternalContext& exportCache;
	CEngineContext& context = GetCurrentEngineContext();
	const CSemanticDictionary& dictionary = context.Source().Dictionary.Get();
	const CSentenceTextRecord text;
	CSyntacticAnalyser analyser;
	CPreciseAnalysisResults semanticResults; // one for each syntactic result, or none at all
	std::optional<CSyntacticSentenceExporter> exporter;

	const CPreciseConstituent& getRoot(int index) const { return analyser.Results[index]->GetRoot(); }
	void RunSemanticAnalysis();
	CExportSettings getExportSettings() const;
	int findEndOfSentence(int index) const;
	SentenceResult exportMeaning(int index) const;
	CPtr<CSemanticSentenceImpl> exportBestTree(int index);
	CPtr<CSemanticSentenceImpl> exportGraph(int index);
};

CAnalysedPiece::CAnalysedPiece(const CSentencePiece& piece, const AnalysisParameters& parameters,
                               CExternalContext& exportCache)
	: parameters(parameters),
	  exportCache(exportCache),
	  text{piece.Fragment.Text, piece.Fragment.StartOffset, piece.Fragment.Markup.PositionMap(),
           *piece.Fragment.LexicalStructure},
	  analyser(dictionary, context.LeftContext(), piece.Fragment.LexicalStructure.get(),
               *piece.Fragment.GenericStructure, piece.Begin, piece.End)
{
	analyser.ContextBegin = piece.SentenceBegin;
	analyser.CutAtWordLimit = !piece.IsSecondPass;
	analyser.KeepGenericConstituents = parameters.ExportGenericConstituents;
	analyser.KeepIntermediateConstituents = parameters.ExportIntermediateConstituents;
	analyser.KeepMatchedEllipsisTemplates = parameters.ExportMatchedEllipsisTemplates;
	analyser.AreResultsRecorded = parameters.TwoPass; // nothing else reads the records
	if (includesSyntacticGraph(parameters.ResultKind)) {
		analyser.NumberOfStructures = parameters.MaxStructuresCount;
		analyser.QualityWindow = CQuality::FromReal(parameters.StructureQualityThreshold);
	}
	analyser.Analyze();
}

// --- Meaning

int CAnalysedPiece::Interpret()
{
	if (parameters.ResultKind != TAnalysisResultKind::SyntacticGraph)
		RunSemanticAnalysis();
	RegisterResultsOnPage(analyser.Results);
	return static_cast<int>(semanticResults.size());
}

void CAnalysedPiece::RunSemanticAnalysis()
{
	for (const PreciseAnalysisResult* const syntactic : analyser.Results) {
		auto* const result = new PreciseAnalysisResult(*syntactic);
		CSemanticAnalyser(context.LeftContext(), *result, context.Target().Dictionary.Get()).Analyze();
		semanticResults.push_back(result);
	}
}

// --- Export

CExportSettings CAnalysedPiece::getExportSettings() const
{
	return {.ExportGrammemes = parameters.ExportGrammaticalInfo,
	        .ExportSyntForms = parameters.KeepAllLexicalVariants,
	        .ExportSemantemes = parameters.ExportSemantemes,
	        .ExportGenericConstituents = parameters.ExportGenericConstituents,
	        .ExportIntermediateConstituents = parameters.ExportIntermediateConstituents,
	        .ExportMatchedEllipsisTemplates = parameters.ExportMatchedEllipsisTemplates,
	        .ExportLexicalResult = parameters.AttachLexicalResult,
	        .CollocationSources =
	            parameters.MatchCollocations ? context.Switches.EnabledCollocationSources : CDynamicBitSet(),
	        .ExternalContext = &exportCache};
}

// Where the next one begins; -1 if that is not known.
int CAnalysedPiece::findEndOfSentence(int index) const
{
	if (index + 1 == GetCount())
		return GetEnd();
	const CGenericLexicalArc* const next = getRoot(index + 1).GetCoreArc();
	return next != nullptr ? next->Begin : -1;
}

SentenceResult CAnalysedPiece::exportMeaning(int index) const
{
	const CExportSettings settings = getExportSettings();
	CSemanticSentenceExporter meaning(dictionary, text, *semanticResults[index], settings);
	SentenceResult result;
	result.Sentence = meaning.Export(findEndOfSentence(index));
	result.BeginOffset = meaning.GetSentenceTextBegin();
	return result;
}

CPtr<CSemanticSentenceImpl> CAnalysedPiece::exportBestTree(int index)
{
	using enum CSyntacticSentenceExporter::TNormalization;
	return exporter->Export(*semanticResults[index], parameters.NormalizeExportedSentence ? On : Off,
	                        findEndOfSentence(index));
}

CPtr<CSemanticSentenceImpl> CAnalysedPiece::exportGraph(int index)
{
	return exporter->ExportAlternatives(
		CollectTreesWithSameRoot(analyser.GetStructureAlternatives(*analyser.Results[index])),
		parameters.MaxStructuresCount, analyser.QualityWindow, findEndOfSentence(index));
}

SentenceResult CAnalysedPiece::Export(int index)
{
	if (parameters.ResultKind == TAnalysisResultKind::SemanticTree)
		return exportMeaning(index);
	if (!exporter)
		exporter.emplace(dictionary, text);
	CExportSettings& settings = exporter->Settings = getExportSettings();

	SentenceResult result;
	if (parameters.ResultKind == TAnalysisResultKind::SyntacticGraph) {
		Verify(!parameters.ExportSemantemes, "a syntactic graph has no semantemes");
		result.Sentence = exportGraph(index);
		result.BeginOffset = exporter->GetSentenceTextBegin();
		return result;
	}

	const CPtr<CSemanticSentenceImpl> bestTree = exportBestTree(index);
	result.Sentence = bestTree;
	result.BeginOffset = exporter->GetSentenceTextBegin();
	if (parameters.ResultKind == TAnalysisResultKind::BestTreeAndGraph) {
		// What the best tree shows, its alternatives don't show again.
		settings.ExportSemantemes = settings.ExportGenericConstituents = settings.ExportIntermediateConstituents =
			settings.ExportMatchedEllipsisTemplates = settings.ExportLexicalResult = false;
		bestTree->SetSentenceWithAlternatives(exportGraph(index));
	}
	return result;
}

} // namespace

std::unique_ptr<IAnalysedSentences> CAnalysisStages::Analyze(const CSentencePiece& piece,
                                                             const AnalysisParameters& parameters)
{
	return std::make_unique<CAnalysedPiece>(piece, parameters, exportCache);
}
