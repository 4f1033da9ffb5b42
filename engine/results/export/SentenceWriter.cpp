#include "dictionary/Punctuator.h"
#include "results/export/SentenceWriterStructure.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/PreciseAnalysisResult.h"

// --- The text and its words

static CSemanticSentenceCoordsConverter makeSentenceConverter(const CGenericConstituent& root,
                                                              const CTextPositionMap& positionMap,
                                                              std::span<const CLogicalPosition> positions)
{
	Verify(root.HasCore(), "a sentence without a place in the text");
	const CGenericLexicalArc& arc = root.GetFirstArc();
	return {arc.Begin, arc.End - arc.Begin, positionMap, positions};
}

static CPtr<CSemanticSentenceImpl> makeSentenceOfWords(const CSentenceTextRecord& record,
                                                       const CSemanticSentenceCoordsConverter& converter,
                                                       SembraEngine::TSentenceType type)
{
	const CMemoryManagerSwitcher defaultManager;
	const CPtr<CSemanticSentenceImpl> sentence = MakeObject<CSemanticSentenceImpl>();
	sentence->InitFromAnalysedText(record.LexicalStructure, record.Text, record.StartOffset, converter, type);
	return sentence;
}

CSentenceWriter::CSentenceWriter(const CSentenceTextRecord& record, const CGenericConstituent& root,
                                 SembraEngine::TSentenceType type, const CExportSettings& settings,
                                 CRestoredIdTable& restoredIds)
	: root(root),
	  settings(settings),
	  restoredIds(restoredIds),
	  logicalPositions(GetLogicalPositions(*root.Graph->LogCoords)),
	  converter(makeSentenceConverter(root, record.PositionMap, logicalPositions)),
	  sentence(makeSentenceOfWords(record, converter, type)),
	  cores(*sentence, converter, settings)
{
	const CGenericConstituentsGraph& graph = *root.Graph;
	restoredIds.BeginSentence(graph);
	if (!graph.SentenceBreakQualities.empty()) {
		for (int i = 0; i < sentence->GetLogCoordsCount(); ++i)
			sentence->SetBreakQuality(i, graph.SentenceBreakQualities[converter.GetFirstWord() + i].ToReal());
	}
	sentence->GenericGraphBegin = graph.BeginPosition;
	sentence->GenericGraphEnd = graph.EndPosition;
	sentence->IsBeginCut = graph.BeginsInCutWord(root);
	sentence->IsEndCut = graph.EndsInCutWord(root);
}

// --- Structures

void CSentenceWriter::CStructure::CollectEllipsisTemplates(CPreciseConstituent& root)
{
	CPreciseConstituentSet all;
	CollectPreciseConstituentsRecursively(root, all);
	for (const CPreciseConstituent* const constituent : all) {
		if (!constituent->HasEllipsisItems())
			continue;
		for (const int index : constituent->PossibleItems) {
			EllipsisTemplatesByIdentity.Add(constituent->OriginalConstituent,
			                                constituent->GetGenericModel().EllipsisItems[index]);
		}
	}
}

void CSentenceWriter::ExportStructure(std::span<CPreciseConstituent* const> roots, const PreciseAnalysisResult& result,
                                      CQuality quality, CQuality bestTreeQuality)
{
	Verify(result.GetRoot().GenericConstituent == &root, "a structure of another sentence");
	Verify(result.SourceStructure != nullptr, "a result doesn't know what it was chosen from");
	const CSyntacticStructure& parsed = *result.Structure;
	const int number = sentence->GetStructuresCount();
	sentence->AddStructureInfo(number, quality.ToReal(), result.IsCorrectlyAnalysed());
	if (settings.ExportSemantemes) {
		Verify(result.SemanticStructure != nullptr, "semantemes of a sentence without semantic analysis");
		cores.SetSemanticTree(*result.SemanticStructure->Root);
	}

	CStructure structure = {.Number = number,
	                        .BestTreeQuality = bestTreeQuality,
	                        .Restored = {parsed.NonTreeLinks, *result.SourceStructure->Root, restoredIds,
	                                     result.IsIncomplete ? TCheckMode::Tolerant : TCheckMode::Strict},
	                        .Punctuation = CPunctuationDetector(*parsed.Root)};
	structure.Punctuation.Detect(*parsed.Root);
	ExportStructurePunctuation(structure);

	for (const CPreciseConstituent* const tree : roots)
		MapConstituentsToQualityLoss(*tree, tree->BestSubtreeQuality, structure.TreeQualities);
	parsed.Root->RegisterSubtreeByOriginal(structure.ChosenConstituentByIdentity);
	structure.CollectEllipsisTemplates(*parsed.Root);
	for (const CPreciseConstituent* const tree : roots) {
		CSemanticConstituentImpl& exported = exportConstituent(*tree, structure);
		if (tree->GenericConstituent == &root)
			sentence->AddStructureRoot(exported);
	}

	if (isAlternativesMode())
		CollectIdentityVariants(parsed, roots);
	for (const CPreciseNonTreeLink* const link : parsed.NonTreeLinks)
		ExportNonTreeLink(*link, number);
	for (const CPreciseExternalNonTreeLink* const link : parsed.ExternalNonTreeLinks)
		exportExternalLink(*link, number);

	if (!settings.CollocationSources.IsEmpty()) {
		struct CRefusingSink final : CPreciseCollocationMatcher::IMatchSink {
			void OnMatch(const CPreciseCollocationMatcher::CMatch&) override
			{
				GenerateInternalError("the export of collocation matches is not written yet");
			}
		} sink;
		CPreciseCollocationMatcher{.FirstFillerOnly = false}.MatchCollocations(roots, settings.CollocationSources,
		                                                                       sink);
	}
}

// --- Punctuation

// The indexes of those in a gap that are not in a set.
static CDynamicBitSet findIgnoredPunctuators(const SembraEngine::CSemanticLogCoord& gap, std::uint32_t meaningful)
{
	CDynamicBitSet ignored;
	for (int i = 0; i < gap.Punctuators.size(); ++i) {
		if ((meaningful & GetPunctuatorSet(gap.Punctuators[i].Number)) == 0)
			ignored.Add(i);
	}
	return ignored;
}

static CArray<SembraEngine::CPositionPair> convertTextSpans(std::span<const CSourceTextSpan> spans,
                                                            const CSemanticSentenceCoordsConverter& converter)
{
	CArray<SembraEngine::CPositionPair> pairs;
	for (const CSourceTextSpan& span : spans)
		pairs.push_back({converter.ConvertBegin(span.Begin), converter.ConvertEnd(span.End)});
	return pairs;
}

void CSentenceWriter::ExportStructurePunctuation(const CStructure& structure)
{
	const CPunctuationDetector& detector = structure.Punctuation;
	const std::uint32_t space = GetPunctuatorSet(root.Graph->Dictionary.Header().EmptyPunctuator);
	for (int i = 0; i < sentence->GetLogCoordsCount(); ++i) {
		const std::uint32_t claimed = detector.GetClaimedPunctuators(converter.GetFirstWord() + i);
		const CDynamicBitSet ignored = findIgnoredPunctuators(sentence->GetLogCoord(i), claimed | space);
		if (!ignored.IsEmpty())
			sentence->SetIgnoredPunctuators(i, structure.Number, ignored);
	}
	sentence->SetStructureArrays(structure.Number, convertTextSpans(detector.OpeningBracketSpans, converter),
	                             convertTextSpans(detector.ClosingBracketSpans, converter));
}
