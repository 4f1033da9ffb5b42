/*
 * Carries a piece of text through the stages of its analysis. Analyze returns a CAnalysedPiece
 * whose constructor has already run the syntactic analysis; Interpret then adds the meanings and
 * gives the results to the page, and Export and Translate read what is there. Unless the request
 * wants a syntactic graph alone, Interpret must come before Export, which would otherwise pass on
 * a null meaning. The pieces share the export cache of the stages, so the stages must outlive
 * them.
 */
#include "services/analysis/AnalysisStages.h"

#include "results/export/TranslationExporter.h"
#include "semantics/analysis/LeftContext.h"
#include "semantics/analysis/SemanticAnalyser.h"
#include "services/analysis/ResultExporter.h"
#include "syntax/trees/PageRecords.h"
#include "syntax/trees/SyntacticAnalyser.h"

using namespace SembraEngine;

namespace {

class CAnalysedPiece : public IAnalysedSentences {
public:
	// Runs the syntactic analysis.
	CAnalysedPiece(const CSentencePiece& piece, const AnalysisParameters& parameters, CExternalContext& exportCache);

	int GetEnd() const override { return analyser.RangeEnd; }
	int GetCount() const override { return static_cast<int>(analyser.Results.size()); }
	int GetWordCount(int index) const override
	{
		const CPreciseConstituent& root = analyser.Results[index]->GetRoot();
		return root.End - root.Begin;
	}
	bool IsCorrectlyAnalysed(int index) const override { return analyser.Results[index]->IsCorrectlyAnalysed(); }

	int Interpret() override;
	SentenceResult Export(int index) override;
	// Needs a meaning at this index: Interpret must have run, and for more than a syntactic graph,
	// which leaves meanings empty.
	CPtr<ISemanticSentence> Translate(int index) override { return ExportTranslation(*meanings[index]); }

private:
	const AnalysisParameters& parameters;
	// Stands before analyser because members are initialised in the order of their declaration,
	// and the analyser gets its dictionary and left context from here.
	const CEngineContext& context = GetCurrentEngineContext();
	CSyntacticAnalyser analyser;
	CPreciseAnalysisResults meanings; // one for each syntactic result, or none at all
	CResultExporter exporter;
};

CAnalysedPiece::CAnalysedPiece(const CSentencePiece& piece, const AnalysisParameters& parameters,
                               CExternalContext& exportCache)
	: parameters(parameters),
	  analyser(context.Source().Dictionary.Get(), context.LeftContext(), piece.Fragment.LexicalStructure.get(),
               *piece.Fragment.GenericStructure, piece.Begin, piece.End),
	  exporter(context.Source().Dictionary.Get(), piece.Fragment, parameters, &exportCache)
{
	analyser.ContextBegin = piece.SentenceBegin;
	analyser.CutAtWordLimit = !piece.IsSecondPass;
	analyser.HasFilledHeap = piece.HasFilledHeap;
	analyser.KeepGenericConstituents = parameters.ExportGenericConstituents;
	analyser.KeepIntermediateConstituents = parameters.ExportIntermediateConstituents;
	analyser.KeepMatchedEllipsisTemplates = parameters.ExportMatchedEllipsisTemplates;
	analyser.AreResultsRecorded = parameters.TwoPass; // nothing else reads the records
	// Only a graph shows alternatives, so for the other result kinds the analyser keeps its own
	// defaults for their number and quality.
	if (IncludesSyntacticGraph(parameters.ResultKind)) {
		analyser.NumberOfStructures = parameters.MaxStructuresCount;
		analyser.QualityWindow = CQuality::FromReal(parameters.StructureQualityThreshold);
	}
	analyser.Analyze();
}

// The answer counts meanings, not syntactic results: for a syntactic graph alone it is 0, even if
// GetCount is 3.
int CAnalysedPiece::Interpret()
{
	if (parameters.ResultKind != TAnalysisResultKind::SyntacticGraph) {
		// The engine may still have the target language of an earlier request.
		const CEngineLanguageSlot& target = parameters.Translate ? context.Target() : context.Source();
		meanings = RunSemanticAnalysis(analyser.Results, context.LeftContext(), target.Dictionary.Get());
	}
	// Done for a syntactic graph too, since the page takes the syntactic results and not the
	// meanings.
	RegisterResultsOnPage(analyser.Results);
	return static_cast<int>(meanings.size());
}

SentenceResult CAnalysedPiece::Export(int index)
{
	// Stays empty if no graph is wanted; the exporter doesn't look at it then.
	std::span<PreciseAnalysisResult* const> alternatives;
	if (IncludesSyntacticGraph(parameters.ResultKind))
		alternatives = analyser.GetStructureAlternatives(*analyser.Results[index]);
	return exporter.Export(meanings.empty() ? nullptr : meanings[index], alternatives,
	                       FindEndOfSentence(analyser.Results, index, GetEnd()));
}

} // namespace

void CAnalysisStages::ForgetExportedSentences()
{
	// Sentences whose constituents the left context still holds must stay in the cache, so the IDs
	// of those constituents are collected first.
	const CLeftContext& leftContext = GetCurrentEngineContext().LeftContext();
	CArray<std::int32_t> nodes;
	for (int i = 0; i < leftContext.GetEntryCount(); ++i) {
		for (const CConstituent* const node : leftContext.GetEntry(i).Constituents)
			nodes.push_back(node->ID);
	}
	exportCache.KeepSentencesOf(nodes);
}

std::unique_ptr<IAnalysedSentences> CAnalysisStages::Analyze(const CSentencePiece& piece,
                                                             const AnalysisParameters& parameters)
{
	return std::make_unique<CAnalysedPiece>(piece, parameters, exportCache);
}
