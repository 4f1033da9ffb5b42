// What the graph tells about its work: of single fragments for the result, and in sums for the counters of a request.

#include "context/EngineContext.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/file/ObjectLog.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"

// Records the figures of single fragments for later lookup, and adds up the work of the whole
// graph for the counters of a request. RecordSlotStatistics stores one entry per parent, child,
// slot and stretch, the same key that FindSlotStatistics searches by. It reads the parent's best
// qualities and margins, so both must be computed before it runs. WriteStatistics does nothing
// while statistics are off, and the counts by slot need an option as well.
void CIntermediateConstituentsGraph::RecordSlotStatistics(const CMiniConstituent& parent, const CMiniArc& arc)
{
	const CGenericConstituent& roughParent = *parent.GenericConstituent;
	const CGenericConstituent& roughChild = *arc.Child->GenericConstituent;
	const CGenericChildSlot& slot = *arc.SurfaceSlot;
	const bool isInternal = slot.GetSlot().IsOfInternalClass();
	const bool isLeft = arc.LogBegin < parent.CoreBegin;
	const int outer = isLeft ? arc.LogBegin : arc.LogEnd;
	Verify(isInternal || isLeft || outer >= parent.CoreEnd, "a child in an outer slot lies inside the core");

	const CGenericLinkQuality link = roughParent.CalculateAttachmentQuality(roughChild, slot);
	const CQuality punctuation = EstimateFragmentQuality(roughParent, slot, roughChild, arc.LogBegin, arc.LogEnd);
	const CQuality bestPath = parent.BestToCoreQualities[outer];
	// The link's own punctuation is exchanged for that of the actual edges: a total of -5 with -2
	// for punctuation becomes -6 if the edges are rated -3. The threshold is the lowest quality
	// still kept at the outer position, so a best path of -10 with a margin of -4 gives -14.
	SlotStatistics[{roughParent.Id, roughChild.Id, slot.GetSlotNumber(), arc.LogBegin, arc.LogEnd}] = {
		.ArcQuality = arc.Quality,
		.AttachmentQuality = link.TotalQuality - link.PunctuationQuality + punctuation,
		.BestPathQuality = isInternal ? CQuality() : bestPath,
		.Threshold = bestPath + parent.QualityMargins[outer]};
}

static void writeFragmentCountsBySlot(const CIntermediateConstituentsGraph& graph, CEngineStatistics& statistics)
{
	const auto& slots = graph.GenericGraph.Dictionary.SurfaceSlots();
	CArray<std::int32_t> counts(slots.Count());
	CArray<CIntermediateConstituent*> constituents;
	graph.GetAllConstituents(constituents);
	for (const CIntermediateConstituent* const constituent : constituents) {
		// SlotCounters go by the index within a model, counts by the number in the dictionary, so
		// models that share a slot add to the same sum.
		for (const CGenericChildSlot& slot : constituent->Constituent->Model->ChildSlots)
			counts[slot.GetSlotNumber()] += constituent->SlotCounters[slot.Index];
	}
	for (int number = 0; number < slots.Count(); ++number) {
		if (counts[number] > 0) {
			CUnicodeString name(u"IntermediateGraph:SlotStatistics:");
			name += GetDebugInfoOf(slots[number]).Name();
			statistics.GetOrAddNamedCounter(name).Add(counts[number]);
		}
	}
}

void CIntermediateConstituentsGraph::WriteStatistics() const
{
	CEngineContext& context = GetCurrentEngineContext();
	CEngineStatistics& statistics = context.Statistics;
	if (!statistics.IsOn)
		return;
	statistics.GetOrAddNamedCounter(u"IntermediateConstituentAttachmentAttemptsCount").Add(AttachmentAttemptsCount);
	statistics.GetOrAddNamedCounter(u"IntermediateConstituentSuccessAttachmentsCount").Add(SuccessAttachmentsCount);
	if (context.Options.IsOn(u"RoughAnalysis", u"OutputIntermediateSlotStatistics"))
		writeFragmentCountsBySlot(*this, statistics);
}
