/*
 * Writes one structure after another into a common sentence, together with its punctuation.
 * ExportStructure first gathers in a CStructure what the constituents will ask for, such as tree
 * qualities, punctuation records and ellipsis templates. Then it writes the trees, and last the
 * links and collocations, which refer to constituents that must already have been exported.
 */
#include "dictionary/forms/Punctuator.h"
#include "results/export/SentenceWriterStructure.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
#include "semantics/structure/SemanticStructure.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/PreciseAnalysisResult.h"

CSentenceWriter::CSentenceWriter(const CSentenceTextRecord& record, const CGenericConstituent& root,
                                 SembraEngine::TSentenceType type, const CExportSettings& settings,
                                 CRestoredIdTable& restoredIds)
	: root(root),
	  settings(settings),
	  restoredIds(restoredIds),
	  words(record, root, type),
	  cores(*sentence, converter, settings)
{
	restoredIds.BeginSentence(*root.Graph);
}

// --- Structures

void CSentenceWriter::CStructure::CollectEllipsisTemplates(CPreciseConstituent& root)
{
	// The templates are filed under the original constituent, so that FillConstituent finds them
	// from any variant of it. PossibleItems holds indexes into the items of the model: 0 and 2
	// stand for its first and third item.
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
	// Read before the structure is added, so the numbers run 0, 1, 2 in the order of the calls.
	const int number = sentence->GetStructuresCount();
	sentence->AddStructureInfo(number, quality.ToReal(), result.IsCorrectlyAnalysed());
	// Set before any core of this structure is created; otherwise the cores would be written with
	// the tree of the structure before.
	if (settings.ExportSemantemes) {
		Verify(result.SemanticStructure != nullptr, "semantemes of a sentence without semantic analysis");
		cores.SetSemanticTree(*result.SemanticStructure->Root);
	}

	CStructure structure = {
		.Number = number,
		.BestTreeQuality = bestTreeQuality,
		.Restored = {parsed.NonTreeLinks, *result.SourceStructure->Root, restoredIds, result.GetCheckMode()},
		.Punctuation = CPunctuationDetector(*parsed.Root)};
	// Must come before the punctuation is exported and before any constituent is filled, since
	// both read what the detector has found.
	structure.Punctuation.Detect(*parsed.Root);
	ExportStructurePunctuation(structure);

	// All trees are mapped before the first is written, because FillConstituent insists on a
	// quality for every constituent it meets.
	for (const CPreciseConstituent* const tree : roots)
		MapConstituentsToQualityLoss(*tree, tree->BestSubtreeQuality, structure.TreeQualities);
	// Punctuation is detected in the chosen tree only. This map leads from a variant in another
	// tree to its counterpart there.
	parsed.Root->RegisterSubtreeByOriginal(structure.ChosenConstituentByIdentity);
	structure.CollectEllipsisTemplates(*parsed.Root);
	for (const CPreciseConstituent* const tree : roots) {
		CSemanticConstituentImpl& exported = exportConstituent(*tree, structure);
		// A tree over only a part of the sentence is exported too, but isn't entered as a root.
		if (tree->GenericConstituent == &root)
			sentence->AddStructureRoot(exported);
	}

	// In a graph, an end of a link may be represented by several variants, so these are collected
	// before the links are written.
	if (isAlternativesMode())
		CollectIdentityVariants(parsed, roots);
	for (const CPreciseNonTreeLink* const link : parsed.NonTreeLinks)
		ExportNonTreeLink(*link, number);
	for (const CPreciseExternalNonTreeLink* const link : parsed.ExternalNonTreeLinks)
		exportExternalLink(*link, number);

	if (!settings.CollocationSources.IsEmpty())
		ExportCollocations(roots, parsed);
}

// --- Punctuation

// The indexes of those in a gap that are not in a set.
static CDynamicBitSet findIgnoredPunctuators(const SembraEngine::CSemanticLogCoord& gap, std::uint32_t meaningful)
{
	CDynamicBitSet ignored;
	for (int i = 0; i < gap.Punctuators.size(); ++i) {
		// Sets of punctuators are bit masks. If a gap has three and only the middle one is in the
		// set, the result is 0 and 2.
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
	// Added to the claimed ones below, so that the empty punctuator is never reported as ignored.
	const std::uint32_t space = GetPunctuatorSet(root.Graph->Dictionary.Header().EmptyPunctuator);
	for (int i = 0; i < sentence->GetLogCoordsCount(); ++i) {
		// The detector counts gaps over the whole graph and the sentence counts its own from 0,
		// hence the offset.
		const std::uint32_t claimed = detector.GetClaimedPunctuators(converter.GetFirstWord() + i);
		const CDynamicBitSet ignored = findIgnoredPunctuators(sentence->GetLogCoord(i), claimed | space);
		if (!ignored.IsEmpty())
			sentence->SetIgnoredPunctuators(i, structure.Number, ignored);
	}
	sentence->SetStructureArrays(structure.Number, convertTextSpans(detector.OpeningBracketSpans, converter),
	                             convertTextSpans(detector.ClosingBracketSpans, converter));
}
