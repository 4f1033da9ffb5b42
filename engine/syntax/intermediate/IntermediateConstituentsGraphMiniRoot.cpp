// The top of the mini graph: the sentences that cover the stretch, and in emergency mode the pieces that cover them.

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/MiniArcCollector.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConstituentSide.h"
#include "syntax/rough/EmergencyBreak.h"

#include <cmath>

namespace {

// --- Chains of pieces

CMiniArc makeMiniChainArc(const CMiniConstituent& chain, CMiniConstituent& link, const CGenericChildSlot* slot,
                          int begin, int end)
{
	// The chain's best quality up to begin is part of the sum, so callers must have settled that
	// position first.
	return {.Child = &link,
	        .SurfaceSlot = slot,
	        .LogBegin = static_cast<std::int16_t>(begin),
	        .LogEnd = static_cast<std::int16_t>(end),
	        .Quality = link.GetQualityAsChild(begin, end) + chain.BestToCoreQualities[begin]};
}

// Covers a sentence with whatever constituents there are, each in its emergency slot.
class CEmergencyMiniChain {
public:
	CEmergencyMiniChain(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool, CMiniConstituent& mini,
	                    const CGenericChildSlot& slot)
		: graph(graph), pool(pool), mini(mini), sentence(*mini.GenericConstituent), slot(slot)
	{
	}

	// Works backwards on demand: each piece that ends here asks for its own begin to be covered
	// first. True means that pieces lead from the sentence's begin to this position.
	bool EnsureEmergencyNode(int end)
	{
		// The begin of the sentence needs no arcs, and a position that has some was settled by an
		// earlier call.
		if (end == mini.CoreBegin || mini.HasArcsAt(end))
			return true;
		if (mini.IsBlocked(end))
			return false;
		mini.MarkPosition(end);

		CMiniArcCollector collector = pool.Acquire(mini.CoreBegin, end, graph.GetEmergencyMargin());
		for (const CGenericConstituent* const piece : graph.GenericGraph.Constituents) {
			if (mayBePieceEndingAt(*piece, end))
				offerPiece(collector, *piece, end);
		}
		return mini.TakeArcs(end, collector);
	}

private:
	// Compared with the best ellipsis quality of a piece without core; a quality of exactly this
	// value still passes.
	static constexpr CQuality MinTemplateQuality = -3 * QualityUnit;

	CIntermediateConstituentsGraph& graph;
	CMiniArcCollectorPool& pool;
	CMiniConstituent& mini;
	const CGenericConstituent& sentence;
	const CGenericChildSlot& slot;

	bool mayBePieceEndingAt(const CGenericConstituent& piece, int end) const
	{
		// Other sentences are never pieces. A piece with a core must have its first lexical arc
		// within that of the sentence, while one without a core must have a template that can
		// stand alone.
		if (end < piece.ExtendedEnd || !piece.CanEndAt(end) || piece.IsSentence || piece.CoreBegin < mini.CoreBegin ||
		    !piece.IsAlive() || !(piece.HasCore() ? liesInSentence(piece.GetFirstArc()) : mayStandAlone(piece)))
			return false;
		// A mark still set at this end means that the final stage got nowhere with the piece
		// there, so it is not offered again.
		const CIntermediateConstituent* const tried = graph.FindConstituent(piece.Id, nullptr);
		return tried == nullptr || !tried->IsInProgress(end);
	}
	bool liesInSentence(const CGenericLexicalArc& arc) const
	{
		return arc.Begin >= sentence.GetFirstArc().Begin && arc.End <= sentence.GetFirstArc().End;
	}
	static bool mayStandAlone(const CGenericConstituent& restored)
	{
		return restored.GetBestEllipsisQuality() >= MinTemplateQuality &&
		       restored.AnyEllipsisMatch(CanEllipsisItemStandAlone);
	}

	CPositionStretch getPieceBegins(const CGenericConstituent& piece, int end) const
	{
		// A word can't be taken apart, however many positions it has.
		const int wordLength = piece.IsBracketed() ? 0 : piece.CoreEnd - piece.CoreBegin;
		// With a limit of 10, a word of 14 positions and 20 positions back to the sentence's
		// begin, the longest piece is 14. With only 8 positions left it is 8, so no piece starts
		// before the sentence.
		const int longest = std::min(std::max(graph.Settings.MaxEmergencyArcLength, wordLength), end - mini.CoreBegin);
		// The last begin is at most end - 1, so a piece is never empty and the recursion through
		// EnsureEmergencyNode always moves left. If First exceeds Last, the piece simply has no
		// begins to try.
		CPositionStretch begins = {std::max(piece.MinBegin, end - longest), std::min(piece.ExtendedBegin, end - 1)};
		if (end == mini.CoreEnd) {
			// Moving the first begin by one keeps a single piece from covering the whole sentence.
			if (graph.ForbidSingleEmergencySlot && begins.First == mini.CoreBegin)
				++begins.First;
			// Leaves at most the earliest begin, which makes the longest piece allowed here.
			if (graph.ForceSingleEmergencySlot)
				begins.Last = std::min(begins.Last, begins.First);
		}
		return begins;
	}

	void offerPiece(CMiniArcCollector& collector, const CGenericConstituent& piece, int end)
	{
		const CPositionStretch begins = getPieceBegins(piece, end);
		for (int begin = begins.Last; begin >= begins.First; --begin) {
			// The child is built before the chain to its left is looked for, so a begin at which
			// the piece can't be built costs no recursion. Both must succeed, since the arc's
			// quality is read from the two of them.
			CMiniConstituent* const child = graph.GetOrBuildMini(pool, nullptr, piece, begin, end);
			if (child == nullptr || !EnsureEmergencyNode(begin))
				continue;
			CMiniArc arc = makeMiniChainArc(mini, *child, &slot, begin, end);
			arc.Quality += piece.GetEmergencyQuality() + sentence.CalculateSlotFillingQuality(piece.Id, slot.Index);
			// A break is paid for only between pieces: a chain of three pays for two breaks, and
			// the sentence's own begin is free.
			if (begin > mini.CoreBegin)
				arc.Quality += GetEmergencyBreakQuality(graph.GenericGraph, begin);
			collector.Add(arc);
		}
	}
};

// Takes the place of what normal mode has found for the sentence.
CMiniConstituent* BuildEmergencyMiniConstituent(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool,
                                                const CGenericConstituent& sentence)
{
	// Both tests come before the lookup, so a sentence that fails them keeps the mini constituent
	// it had.
	if (!graph.CanSpan(sentence, sentence.CoreBegin, sentence.CoreEnd) ||
	    !graph.CheckBracketCore(sentence, CIntermediateConstituentsGraph::TInnerWords::OfGraph))
		return nullptr;

	CMiniConstituent* mini = graph.FindMiniConstituent(sentence.Id, nullptr);
	if (mini != nullptr) {
		// The known object is emptied in place and not registered a second time.
		mini->Reset();
	} else {
		mini = new CMiniConstituent(sentence, nullptr);
		graph.RegisterMiniConstituent(*mini);
	}
	// This flag tells a chain of pieces from an ordinary mini constituent. It stays set when the
	// covering fails, and then getOrBuildSentenceMini does not try the chain again under an id
	// that is not among the roots.
	mini->IsRoot = true;

	const CGenericChildSlot* const slot = sentence.Model->FindEmergencyChildSlot();
	const bool isCovered =
		slot != nullptr && CEmergencyMiniChain(graph, pool, *mini, *slot).EnsureEmergencyNode(mini->CoreEnd);
	return isCovered ? mini : nullptr;
}

// --- Sentences

// The last end first, and then by id.
using CRootCandidates = CArray<const CGenericConstituent*>;

CRootCandidates listRootCandidates(const CIntermediateConstituentsGraph& graph)
{
	// Sentences that the graph already holds as results come first; the rough ones are looked
	// through only if there are none.
	CRootCandidates candidates;
	for (const CIntermediateConstituent* const result : graph.ResultConstituents)
		candidates.push_back(result->Constituent);
	if (candidates.empty()) {
		for (const CGenericConstituent* const rough : graph.GenericGraph.Constituents) {
			// A sentence with a source was derived from another one, so only originals are taken.
			if (rough->IsSentence && rough->SourceId == CGenericConstituent::NoConstituent && rough->IsAlive())
				candidates.push_back(rough);
		}
	}
	// EnsureRootNode searches this list by binary search on CoreEnd and needs the descending
	// order. The id settles the order among sentences with the same end.
	std::ranges::sort(candidates, {}, [](const CGenericConstituent* c) { return std::pair(-c->CoreEnd, c->Id); });
	return candidates;
}

CQuality getConstructionQuality(const CGenericConstituent* sentence)
{
	return sentence->GetFirstArc().GetBestConstructionQuality();
}

// A chain of pieces may break anywhere, so it needs no shorter sentences beside it: unless they lead to one that
// crosses its edge, or the dictionary prefers their kind.
void FilterNestedCandidates(CRootCandidates& candidates)
{
	// Only entries behind the current one are erased, so the index stays valid while the list
	// shrinks.
	for (std::size_t index = 0; index < candidates.size(); ++index) {
		const int begin = candidates[index]->CoreBegin;
		const int end = candidates[index]->CoreEnd;
		const auto isInside = [&](int position) { return begin < position && position < end; };
		// For a sentence from 3 to 9, one from 6 to 12 crosses the edge, and so does one from 0 to
		// 5. Either keeps all the shorter ones in the list.
		const auto crossesEdge = [&](const CGenericConstituent* other) {
			return (other->CoreBegin < begin && isInside(other->CoreEnd)) ||
			       (isInside(other->CoreBegin) && other->CoreEnd > end);
		};
		if (end - begin == 1 || std::ranges::any_of(candidates, crossesEdge))
			continue;
		// Later candidates end no further right than this one, so a greater begin alone proves
		// that they lie inside. A candidate with exactly the same stretch is not nested and stays.
		const auto isNested = [&](const CGenericConstituent* later) {
			return later->CoreBegin > begin || (later->CoreBegin == begin && later->CoreEnd < end);
		};
		const auto isPreferred = [&](const CGenericConstituent* later) {
			return isNested(later) && getConstructionQuality(later) > getConstructionQuality(candidates[index]);
		};
		// One preferred sentence inside is enough to keep all the nested ones.
		if (std::none_of(candidates.begin() + index + 1, candidates.end(), isPreferred))
			candidates.erase(std::remove_if(candidates.begin() + index + 1, candidates.end(), isNested),
			                 candidates.end());
	}
}

CMiniConstituent* getOrBuildSentenceMini(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool,
                                         const CGenericConstituent& sentence)
{
	CMiniConstituent* const known = graph.FindMiniConstituent(sentence.Id, nullptr);
	// EnsureRootNode adds an id only once it has the mini constituent, which is why known is read
	// here without a null test.
	if (graph.RootGenericIds.Contains(sentence.Id) && known->IsRoot == graph.IsEmergencyMode)
		return known;
	if (known != nullptr && known->IsRoot)
		return nullptr;
	if (graph.IsEmergencyMode)
		return BuildEmergencyMiniConstituent(graph, pool, sentence);
	// An ordinary mini constituent without arcs at its end has failed before, and is not built
	// again.
	if (known != nullptr)
		return known->HasArcsAt(known->CoreEnd) ? known : nullptr;
	return graph.GetOrBuildMini(pool, nullptr, sentence, sentence.CoreBegin, sentence.CoreEnd);
}

// Whether a row of sentences leads from the begin of the stretch to the position.
bool EnsureRootNode(CIntermediateConstituentsGraph& graph, CMiniArcCollectorPool& pool,
                    const CRootCandidates& candidates, int end)
{
	// Fills the position from the sentences that end there, after making sure of their begins.
	// Positions are thus settled only when some row of sentences from the right asks for them.
	CMiniConstituent& root = *graph.RootMiniConstituent;
	if (end <= root.CoreBegin || root.HasArcsAt(end))
		return true;
	if (root.IsBlocked(end))
		return false;
	root.MarkPosition(end);

	CMiniArcCollector collector = pool.Acquire(root.CoreBegin, end, graph.MiniArcMargin);
	for (const CGenericConstituent* const sentence :
	     std::ranges::equal_range(candidates, end, std::greater(), &CGenericConstituent::CoreEnd)) {
		// Must come before the arc is made, because makeMiniChainArc reads the root's best quality
		// at this begin.
		if (!EnsureRootNode(graph, pool, candidates, sentence->CoreBegin))
			continue;
		if (CMiniConstituent* const mini = getOrBuildSentenceMini(graph, pool, *sentence)) {
			// The id is added even if no path to the end of the stretch will use the sentence;
			// BuildRootMiniGraph removes such ids afterwards.
			graph.RootGenericIds.Add(sentence->Id);
			collector.Add(makeMiniChainArc(root, *mini, nullptr, mini->CoreBegin, end));
		}
	}
	return root.TakeArcs(end, collector);
}

CDynamicBitSet findSentencesOnRootPaths(const CMiniConstituent& root)
{
	CDynamicBitSet ids;
	CDynamicBitSet reached;
	reached.Add(root.CoreEnd);
	// Arcs lead to the left, so going down from the end marks each position before its turn comes.
	// With arcs from 10 to 6, from 6 to 0 and from 8 to 0, position 8 is never reached and its
	// sentence is left out.
	for (int end = root.CoreEnd; end > root.CoreBegin; --end) {
		if (!reached.Contains(end))
			continue;
		for (const CMiniArc& arc : root.Arcs[end]) {
			reached.Add(arc.LogBegin);
			ids.Add(arc.Child->GenericConstituent->Id);
		}
	}
	return ids;
}

// The longer the text, the more the best reading may differ from its sketch.
CQuality calculateMiniArcMargin(const CGenericConstituentsGraph& graph)
{
	// The initial delta counts once for each doubling of the positions: 3 times for 8 positions,
	// 10 times for 1024.
	return graph.Settings.MaxMinigraphQualityDelta +
	       graph.Settings.InitialMinigraphQualityDelta * CQuality::FromReal(std::log2(graph.GetPositionCount()));
}

} // namespace

CQuality CIntermediateConstituentsGraph::GetEmergencyMargin() const
{
	// Ten emergency penalties on top of the ordinary margin leave room for chains that have more
	// pieces than the best one.
	return MiniArcMargin + 10 * GenericGraph.QualityCalculator.Parameters().EmergencyConstituentPenalty;
}

bool CIntermediateConstituentsGraph::BuildRootMiniGraph(CMiniArcCollectorPool& pool)
{
	// On a repeated call the root is emptied but stays the same object, and MiniArcMargin keeps
	// its value.
	if (RootMiniConstituent != nullptr) {
		RootMiniConstituent->Reset();
	} else {
		const int first = GenericGraph.LogCoords->FindPosition(GenericGraph.BeginPosition);
		const int last = GenericGraph.LogCoords->FindPosition(GenericGraph.EndPosition);
		// If an edge of the stretch has no position of its own, no root is made, and the later
		// stages find a null pointer.
		if (first == -1 || last == -1)
			return false;
		RootMiniConstituent = new CMiniConstituent(first, last);
		MiniArcMargin = calculateMiniArcMargin(GenericGraph);
	}

	CRootCandidates candidates = listRootCandidates(*this);
	// Results of an earlier run are all kept as candidates; only a list drawn from the rough graph
	// is thinned out.
	if (IsEmergencyMode && ResultConstituents.empty())
		FilterNestedCandidates(candidates);
	if (!EnsureRootNode(*this, pool, candidates, RootMiniConstituent->CoreEnd))
		return false;
	RootGenericIds.Intersect(findSentencesOnRootPaths(*RootMiniConstituent));
	return true;
}
