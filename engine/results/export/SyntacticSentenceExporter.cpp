/*
 * Drives one CSentenceWriter per sentence, either for the single best tree or for a graph of
 * alternative structures. Both ways record where the text begins, let the writer export
 * structures, and then add the analysis views and, if the settings ask for it, the lexical result.
 * For a graph, the trees of each structure are first split anew from the structure that the result
 * was chosen from. The table of restored IDs belongs to the exporter and is shared by all the
 * sentences it writes.
 */
#include "results/export/SyntacticSentenceExporter.h"

#include "lexical/graph/LexicalStructure.h"
#include "results/export/AnalysisViewsExporter.h"
#include "results/export/ExportedSemanticSentenceNormalizer.h"
#include "results/export/SentenceWriter.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
#include "semantics/analysis/SemanticPreciseConstituentsGraph.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/PreciseAnalysisResult.h"

CSyntacticSentenceExporter::CSyntacticSentenceExporter(const CSemanticDictionary& dictionary,
                                                       const CSentenceTextRecord& sentenceRecord)
	: dictionary(dictionary), sentenceRecord(sentenceRecord)
{
	Verify(dictionary.GetLanguage() == sentenceRecord.LexicalStructure.Language, "a dictionary of another language");
}

int CSyntacticSentenceExporter::GetSentenceTextBegin() const
{
	Verify(sentenceTextBegin.has_value(), "no sentence has been exported");
	return *sentenceTextBegin;
}

static const CGenericConstituent& getRoughRootOf(const PreciseAnalysisResult& result)
{
	Verify(result.GetRoot().IsOvert(), "a sentence that is not in the text");
	return *result.GetRoot().GenericConstituent;
}

// --- The best tree

CPtr<CSemanticSentenceImpl> CSyntacticSentenceExporter::Export(const PreciseAnalysisResult& result,
                                                               TNormalization normalization, int rangeEnd)
{
	const CGenericConstituent& roughRoot = getRoughRootOf(result);
	CSentenceWriter writer(sentenceRecord, roughRoot, SembraEngine::ST_BestSyntacticTree, Settings, restoredIds);
	sentenceTextBegin = writer.GetWords().Converter.GetTextBegin();
	CSemanticSentenceImpl& sentence = *writer.GetSentence();

	const CSyntacticStructure& structure = *result.Structure;
	// The one root is passed as a span of length 1, so that a tree takes the same path as the
	// alternatives.
	writer.ExportStructure({&structure.Root, 1}, result, structure.Quality.Total(), structure.Root->BestSubtreeQuality);
	ExportAnalysisViews(Settings, result.GetRoot(), writer.GetWords());
	if (normalization == TNormalization::On)
		CExportedSemanticSentenceNormalizer(dictionary, sentence, Settings.ExternalContext).Normalize();

	// The order matters: normalisation may still change the sentence, so IDs come after it, and
	// RegisterAntecedents reads both the IDs and the GUID.
	sentence.AssignConstituentIds();
	sentence.CreateGuid();
	writer.RegisterAntecedents(result);
	if (Settings.ExportLexicalResult)
		writer.GetWords().ExportLexicalResultView(dictionary, Settings, rangeEnd);
	return writer.GetSentence();
}

// --- Alternatives

// All meanings of the tree that a result was chosen from, best first. There may be none.
static CPreciseConstituents PrepareAlternativeRoots(const PreciseAnalysisResult& result)
{
	Verify(result.SourceStructure != nullptr, "a result doesn't know what it was chosen from");
	CSyntacticStructure& source = *result.SourceStructure;
	const TCheckMode mode = result.GetCheckMode();
	CSemanticGraphSplitter splitter(source, mode);
	const bool isPrepared = splitter.Prepare();
	Verify(isPrepared, "the links of a result leave it no classes");
	CPreciseConstituents roots = splitter.Split(*source.Root);
	Verify(!roots.empty(), "a result has no meaning");

	const CSemanticPreciseConstituentsGraph graph(source, mode);
	// Trees that fail here are given up together: the splitter is cleared and the caller gets an
	// empty list, which it accepts for any structure but the first.
	if (!graph.CheckCollocations(roots, CSemanticPreciseConstituentsGraph::TTrees::Borrowed)) {
		splitter.Clear();
		return {};
	}
	// ExportAlternatives takes the front root as the best one, so the list must be sorted before
	// it is returned.
	SortPreciseConstituentsByQuality(roots);
	splitter.ResultRoots = roots;
	splitter.PruneCache();
	return roots;
}

CPtr<CSemanticSentenceImpl>
CSyntacticSentenceExporter::ExportAlternatives(std::span<PreciseAnalysisResult* const> results, int maxCount,
                                               CQuality threshold, int rangeEnd)
{
	Verify(!results.empty(), "there is nothing to export");
	const CGenericConstituent& roughRoot = getRoughRootOf(*results.front());
	CSentenceWriter writer(sentenceRecord, roughRoot, SembraEngine::ST_SemanticGraph, Settings, restoredIds);
	sentenceTextBegin = writer.GetWords().Converter.GetTextBegin();
	writer.QualityThreshold = threshold;

	const CQuality firstQuality = results.front()->GetFinalQuality();
	// The threshold is added, being 0 or negative. With a first quality of -10 and a threshold of
	// -5 the limit is -15: a structure at -15 is still exported, one at -16 ends the loop, and one
	// at -9 is skipped as better than the first.
	const CQuality lowestQuality = firstQuality + threshold;
	// Set by the first structure alone and then passed along with each later one, so that all are
	// measured against the same best tree.
	CQuality bestTreeQuality = ImpossibleQuality;
	CHashSet<const CSyntacticStructure*> exported;
	for (const PreciseAnalysisResult* const result : results) {
		// Counts distinct source structures, including those that turned out to have no roots,
		// because they are inserted before their roots are prepared.
		if (std::ssize(exported) >= maxCount)
			break;
		// An option may put a worse result first, and the structures of a sentence never rise in quality.
		if (result->GetFinalQuality() > firstQuality)
			continue;
		// Must be read before the insertion below, which makes the set non-empty.
		const bool isFirst = exported.empty();
		// Several results may come from one source structure. It is exported once, since
		// PrepareAlternativeRoots already takes all its meanings.
		if (!exported.insert(result->SourceStructure).second)
			continue;
		Verify(&getRoughRootOf(*result) == &roughRoot, "an alternative of another sentence");
		// Results come best first, so nothing after this one could reach the limit either.
		if (!isFirst && result->GetFinalQuality() < lowestQuality)
			break;
		const CPreciseConstituents roots = PrepareAlternativeRoots(*result);
		if (isFirst) {
			Verify(!roots.empty(), "the best structure has no tree left");
			bestTreeQuality = std::max(bestTreeQuality, roots.front()->BestSubtreeQuality);
		}
		writer.ExportStructure(roots, *result, result->GetFinalQuality(), bestTreeQuality);
	}

	ExportAnalysisViews(Settings, results.front()->GetRoot(), writer.GetWords());
	if (Settings.ExportLexicalResult)
		writer.GetWords().ExportLexicalResultView(dictionary, Settings, rangeEnd);
	// Unlike Export, this creates no GUID and registers no antecedents, so later sentences can't
	// refer to a graph through this call.
	writer.GetSentence()->AssignConstituentIds();
	return writer.GetSentence();
}
