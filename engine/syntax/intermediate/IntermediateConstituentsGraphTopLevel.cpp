// The final stage at its top: the sentences of the stretch, as trees or as chains of pieces, whole or cut short.

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/EmergencyBreak.h"

namespace {

// --- Chains of pieces

CIntermediateConstituent& createEmergencyRoot(CIntermediateConstituentsGraph& graph,
                                              const CGenericConstituent& sentence)
{
	// The root is registered at once, so later steps find it by id even if its chain turns out to
	// fail.
	auto* const root = new CIntermediateConstituent(graph, sentence);
	root->IsRoot = true;
	graph.RegisterConstituent(*root);
	return *root;
}

// A sentence that was cut has a model of its own, with the same slots.
const CGenericChildSlot& sameSlotOfRoot(const CIntermediateConstituent& root, const CGenericChildSlot& slot)
{
	// Fragments must refer to a slot of the root's own model, so the slot is looked up by index
	// and not passed on.
	return root.Constituent->Model->ChildSlots[slot.Index];
}

// Whether pieces lead from the begin of the root to the position.
bool ExtendRootChain(CIntermediateConstituent& root, const CMiniConstituent& mini, int end)
{
	// Works backwards like the chains of the mini graph, but with constituents that are really
	// built. A position with incoming fragments is already done.
	if (end == root.Constituent->CoreBegin || !root.GetIncoming(end).empty())
		return true;
	if (root.IsInProgress(end))
		return false;
	// The mark is cleared only on success. Left behind, it makes the next call fail at once, and
	// buildSentenceOfMini reads it as a failed attempt.
	root.MarkInProgress(end);

	// Margins are negative, so the maximum is the narrower one: a wide emergency margin counts
	// here for no more than the ordinary one.
	const CQuality margin = std::max(mini.QualityMargins[end], root.Graph->MiniArcMargin);
	CQuality threshold = ImpossibleQuality;
	// Arcs come best first, so the first one below the threshold ends the search. Until a piece
	// has been attached the threshold is impossible to miss.
	for (const CMiniArc& arc : mini.Arcs[end]) {
		if (arc.Quality < threshold)
			break;
		CIntermediateConstituent* const piece =
			root.Graph->GetOrBuildConstituent(nullptr, *arc.Child, arc.LogBegin, end);
		// A piece without core also needs a complete variant for exactly this stretch. The chain
		// to its left is tried last, because that may build many more constituents.
		if (piece == nullptr || (!piece->Constituent->HasCore() && !piece->HasCompleteVariant(arc.LogBegin, end)) ||
		    !ExtendRootChain(root, mini, arc.LogBegin))
			continue;
		root.AttachChainChild(*piece, sameSlotOfRoot(root, *arc.SurfaceSlot), arc.LogBegin, end);
		// The quality reached may be lower than the arc promised. With a margin of -4, an arc of
		// -10 and a real quality of -12 the threshold is -16; the maximum keeps it from falling
		// again with later pieces.
		threshold = std::max(threshold, margin + std::min(arc.Quality, root.ContinuationEdgeQualities[end].GetValue()));
	}
	if (root.GetIncoming(end).empty())
		return false;
	root.ClearInProgress(end);
	return true;
}

// --- Sentences that go on beyond the stretch

// By the place itself, and by how well the words before it hold together on average.
CQuality rateEmergencyCut(const CIntermediateConstituent& root, int position)
{
	CGenericConstituentsGraph& rough = root.Graph->GenericGraph;
	const int words = rough.LogCoords->GetPosition(position).Ordinal -
	                  rough.LogCoords->GetPosition(root.Constituent->CoreBegin).Ordinal;
	// A quality of -12 over 4 words gives -3 per word. The lower bound of 1 avoids a division by
	// zero when the cut lies in the same word as the begin.
	const CQuality perWord(root.ContinuationEdgeQualities[position].GetValue().Units() / std::max(words, 1));
	return GetEmergencyBreakQuality(rough, position) +
	       perWord * rough.QualityCalculator.Parameters().EmergencySentencePrefixQualityFactor;
}

// In the second half; at the very end if no chain leads there.
int ChooseEmergencyBreak(CIntermediateConstituent& root, const CMiniConstituent& mini)
{
	int cut = mini.CoreEnd;
	CQuality best = ImpossibleQuality;
	// For a sentence from 10 to 20 the positions 16 to 19 are tried. A sentence of one position
	// has none, and keeps its end as the cut.
	for (int position = (mini.CoreBegin + mini.CoreEnd) / 2 + 1; position < mini.CoreEnd; ++position) {
		// Rating needs the quality of the chain up to the position, so the chain is built first.
		// These chains stay in the root, and copyChainsUpTo picks from them.
		if (!ExtendRootChain(root, mini, position))
			continue;
		// Of equally good places the first one wins.
		if (const CQuality quality = rateEmergencyCut(root, position); quality > best) {
			best = quality;
			cut = position;
		}
	}
	return cut;
}

CDynamicBitSet findPositionsOnChainsTo(const CIntermediateConstituent& root, int end)
{
	CDynamicBitSet positions;
	positions.Add(end);
	// Fragments lead to the left, so one pass from the end finds each position that some chain to
	// it goes through.
	for (int position = end; position > root.Constituent->CoreBegin; --position) {
		if (!positions.Contains(position))
			continue;
		for (const CConstituentFragment* const fragment : root.GetIncoming(position))
			positions.Add(fragment->Begin);
	}
	return positions;
}

CIntermediateConstituent& copyChainsUpTo(const CIntermediateConstituent& whole, int end)
{
	CIntermediateConstituentsGraph& graph = *whole.Graph;
	// The shortened sentence is a rough constituent of its own, so it gets a new root. Chains that
	// lead only to other places tried for the cut stay behind in the old one.
	CIntermediateConstituent& root =
		createEmergencyRoot(graph, graph.GenericGraph.GetTruncatedConstituent(*whole.Constituent, end));
	for (const int position : findPositionsOnChainsTo(whole, end)) {
		for (const CConstituentFragment* const piece : whole.GetIncoming(position))
			root.CopyChainChild(*piece, sameSlotOfRoot(root, *piece->Link));
	}
	return root;
}

// The first such sentence decides where the analysed text ends.
CIntermediateConstituent* cutFirstEmergencyRoot(CIntermediateConstituentsGraph& graph, const CMiniConstituent& mini)
{
	// A constituent under this id means that the sentence has been tried before.
	if (graph.FindConstituent(mini.GenericConstituent->Id, nullptr) != nullptr)
		return nullptr;
	CIntermediateConstituent& whole = createEmergencyRoot(graph, *mini.GenericConstituent);
	const int cut = ChooseEmergencyBreak(whole, mini);
	// For a cut before the end this returns at once, as the chain is there already. At the end
	// itself it may be the first attempt, and if it fails EmergencyEnd stays unset for the next
	// sentence to decide.
	if (!ExtendRootChain(whole, mini, cut))
		return nullptr;
	CIntermediateConstituent& root = copyChainsUpTo(whole, cut);
	graph.EmergencyEnd = root.Constituent->CoreEnd;
	return &root;
}

CIntermediateConstituent* BuildEmergencyRoot(CIntermediateConstituentsGraph& graph, const CMiniConstituent& mini)
{
	Verify(mini.IsRoot, "only a chain of pieces can be cut");
	const int end = graph.EmergencyEnd;
	if (end == CIntermediateConstituentsGraph::NoEmergencyEnd)
		return cutFirstEmergencyRoot(graph, mini);
	// A sentence that starts at or behind the cut has nothing left of it.
	if (mini.CoreBegin >= end)
		return nullptr;

	const CGenericConstituent& sentence = *mini.GenericConstituent;
	// A shortened sentence has an id of its own, so it is recognised by its source and its end.
	// One without fragments at the end is a failed attempt and is not repeated.
	for (CIntermediateConstituent* const known : graph.ConstituentsByGenericId) {
		if (known != nullptr && known->Constituent->SourceId == sentence.Id && known->Constituent->CoreEnd == end)
			return known->GetIncoming(end).empty() ? nullptr : known;
	}
	CIntermediateConstituent& root =
		createEmergencyRoot(graph, graph.GenericGraph.GetTruncatedConstituent(sentence, end));
	return ExtendRootChain(root, mini, end) ? &root : nullptr;
}

bool reachesBeyondEmergencyEnd(const CIntermediateConstituentsGraph& graph, const CGenericConstituent& sentence)
{
	if (!graph.GenericGraph.IsCutAtEnd || sentence.SourceId != CGenericConstituent::NoConstituent)
		return false;
	// Before the cut is known, a sentence that fills the stretch to its end counts as going on.
	// Once it is at 40, one from 30 to 50 reaches beyond it and one from 20 to 40 does not.
	return graph.EmergencyEnd == CIntermediateConstituentsGraph::NoEmergencyEnd
	           ? sentence.CoreEnd == graph.RootMiniConstituent->CoreEnd
	           : sentence.CoreEnd > graph.EmergencyEnd;
}

// --- Sentences

CIntermediateConstituent* buildSentenceOfMini(CIntermediateConstituentsGraph& graph, const CMiniConstituent& mini,
                                              CIntermediateConstituentsGraph::TMode mode)
{
	const bool isEmergency = mode == CIntermediateConstituentsGraph::TMode::Emergency;
	// Sentences that go on are built only in emergency mode; otherwise they are left out, which
	// can leave the row of sentences incomplete.
	if (reachesBeyondEmergencyEnd(graph, *mini.GenericConstituent))
		return isEmergency ? BuildEmergencyRoot(graph, mini) : nullptr;

	const CIntermediateConstituent* const known = graph.FindConstituent(mini.GenericConstituent->Id, nullptr);
	const bool hasFailed = known != nullptr && known->IsInProgress(mini.CoreEnd);
	// A tree that failed may still be replaced by a chain of pieces, but a chain that failed is
	// final.
	if (isEmergency)
		return hasFailed && known->IsRoot ? nullptr : graph.BuildRoot(mini);
	return hasFailed ? nullptr : graph.GetOrBuildConstituent(nullptr, mini, mini.CoreBegin, mini.CoreEnd);
}

bool BuildTopConstituent(CIntermediateConstituentsGraph& graph, const CMiniConstituent& mini,
                         CIntermediateConstituentsGraph::TMode mode)
{
	if (graph.BuiltGenericIds.Contains(mini.GenericConstituent->Id))
		return true;
	const CIntermediateConstituent* const sentence = buildSentenceOfMini(graph, mini, mode);
	// The id is that of the constituent built, which for a cut sentence is the shortened one. The
	// original id stays unmarked, so a later call goes through BuildEmergencyRoot again and finds
	// the known copy.
	if (sentence != nullptr)
		graph.BuiltGenericIds.Add(sentence->Constituent->Id);
	return sentence != nullptr;
}

} // namespace

CIntermediateConstituent* CIntermediateConstituentsGraph::BuildRoot(const CMiniConstituent& mini)
{
	Verify(mini.IsRoot, "the mini graph has no chain of pieces for the sentence");
	// Tested before anything is changed, so a mini graph without a full chain leaves an existing
	// constituent as it was.
	if (!mini.HasArcsAt(mini.CoreEnd))
		return nullptr;
	CIntermediateConstituent* root = FindConstituent(mini.GenericConstituent->Id, nullptr);
	if (root != nullptr) {
		// A constituent that already exists under this id is rebuilt as a chain, without
		// registering a second one.
		root->Rebuild();
		root->IsRoot = true;
	} else {
		root = &createEmergencyRoot(*this, *mini.GenericConstituent);
	}
	return ExtendRootChain(*root, mini, mini.CoreEnd) ? root : nullptr;
}

bool CIntermediateConstituentsGraph::BuildTopLevel(TMode mode)
{
	if (RootMiniConstituent == nullptr)
		return false;
	const CMiniConstituent& stretch = *RootMiniConstituent;
	CDynamicBitSet reached;
	// Goes from the end to the begin, so a sentence is built only if built sentences already lead
	// from its end to the end of the stretch. This also lets the sentences at the very end settle
	// EmergencyEnd before those further left are looked at.
	for (int end = stretch.CoreEnd; end > stretch.CoreBegin; --end) {
		if (end != stretch.CoreEnd && !reached.Contains(end))
			continue;
		// All arcs of the position are tried, not just the best, so that other readings are built
		// as well. A failed one only leaves its begin unreached.
		for (const CMiniArc& arc : stretch.Arcs[end]) {
			if (BuildTopConstituent(*this, *arc.Child, mode))
				reached.Add(arc.LogBegin);
		}
	}
	// True only if at least one unbroken row of sentences covers the stretch.
	return reached.Contains(stretch.CoreBegin);
}
