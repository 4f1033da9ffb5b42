/*
 * Finds the collocations in the trees of a structure and stores them on exported constituents and
 * links. The matcher works on precise constituents and reports to the sink, which translates them
 * through semanticConstituentByPrecise, so the trees must have been exported before.
 */
#include "context/EngineContext.h"
#include "results/export/SentenceWriter.h"
#include "syntax/precise/PreciseConstituentLog.h"
#include "syntax/trees/SyntacticStructureLog.h"

static void writeTreesOfCollocations(CXmlLog& log, std::span<CPreciseConstituent* const> roots,
                                     const CSyntacticStructure& structure)
{
	if (roots.size() == 1 && roots.front() == structure.Root) {
		WriteSyntacticStructure(log, structure);
		return;
	}
	const CXmlLogNodeScope node(&log, true, u"SemanticPreciseConstituentsGraph");
	// Shared by all the roots, so that what was logged under one tree is known while the next is
	// logged.
	CHashSet<const CPreciseConstituent*> written;
	for (const CPreciseConstituent* const root : roots)
		WritePreciseConstituent(log, *root, {}, TPreciseLogMode::AllVariants, &written);
}

void CSentenceWriter::ExportCollocations(std::span<CPreciseConstituent* const> roots,
                                         const CSyntacticStructure& structure)
{
	CXmlLog& log = GetCurrentDebugLog();
	const bool isLogged = log.IsEnabled() && !GetCurrentEngineContext().Switches.CollocationsToDebug.empty();
	const CXmlLogNodeScope node(&log, isLogged, u"Collocations");
	if (isLogged)
		writeTreesOfCollocations(log, roots, structure);

	// Outside a graph only the first filler of each slot was exported, so the matcher needn't look
	// at the others.
	CPreciseCollocationMatcher matcher = {.FirstFillerOnly = !isAlternativesMode(),
	                                      .NonTreeLinks = structure.NonTreeLinks,
	                                      .IncludeFlaggedCollocations = true};
	// Links know the constituents of one tree, and a graph has other variants of them.
	CIdentityMap<CPreciseConstituent*> constituentsByOriginal;
	// The matcher is given only a pointer to the map, which therefore has to live until matching
	// is over.
	if (isAlternativesMode() && matcher.HasCommonChildLinks()) {
		for (CPreciseConstituent* const tree : roots)
			tree->RegisterSubtreeByOriginal(constituentsByOriginal);
		matcher.ConstituentsByOriginal = &constituentsByOriginal;
	}
	CCollocationSink sink(*this);
	matcher.MatchCollocations(roots, settings.CollocationSources, sink);
}

void CSentenceWriter::CCollocationSink::OnMatch(const CPreciseCollocationMatcher::CMatch& match)
{
	// With a filler, the root item is tied to the link that leads to it; without one, to the
	// constituent itself, provided that it was exported.
	if (match.Filler != nullptr)
		AddItemLinks(*match.Constituent, match.SlotIndex, *match.Filler, *match.RootItem);
	else if (const auto* const root = writer.semanticConstituentByPrecise.Find(match.Constituent))
		writer.sentence->Collocations.AddConstituent(*match.RootItem, **root);
	for (const CPreciseCollocationMatcher::CItemMatch& below : match.ItemMatches)
		AddItemLinks(*below.Parent, below.SlotIndex, *below.Filler, *below.Item);
}

// A graph leaves out fillers that are not good enough.
void CSentenceWriter::CCollocationSink::AddItemLinks(const CPreciseConstituent& node, int slotIndex,
                                                     const CPreciseFillerLink& filler, const CCollocationItem& item)
{
	const auto* const parent = writer.semanticConstituentByPrecise.Find(&node);
	const auto* const child = writer.semanticConstituentByPrecise.Find(filler.Child);
	if (parent == nullptr || child == nullptr)
		return;
	for (int i = 0; i < (*parent)->GetChildLinkCount(slotIndex); ++i) {
		auto& link = static_cast<CSemanticTreeLink&>((*parent)->GetChildLink(slotIndex, i));
		// The child alone doesn't identify a link, since in a graph one child may fill two
		// semantic slots. Comparing exported children also works for those replaced by an equal
		// one, because the map holds the replacement.
		if (link.Child == *child && link.SemanticSlot == filler.GetSemanticSlotNumber())
			writer.sentence->Collocations.AddTreeLink(item, link);
	}
}
