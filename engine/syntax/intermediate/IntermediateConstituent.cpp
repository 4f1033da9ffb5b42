/*
 * Resets an intermediate constituent to its bare core and answers questions about its fragments
 * and slots. Construction and every later rebuild share one routine, which drops arcs and caches
 * and restarts both sides from the rough constituent's limits, values and flags. Path tables start
 * out unreachable except at the core, and fragments extend them from there.
 */
#include "syntax/intermediate/IntermediateConstituent.h"

#include "syntax/ellipsis/EllipsisItemChecker.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/word_order/OrderRankCalculator.h"

// --- The bare core

template <TCoreSide Side>
static void startPathsAt(CIntermediateConstituent& constituent, int position, std::int16_t distance)
{
	const CGenericConstituent& rough = *constituent.Constituent;
	const auto paths = PathsOf<Side>(constituent);
	const auto roughSide = SideOf<Side>(rough);
	paths.Distances()[position] = distance;
	paths.GrammarValues()[position] = rough.GrammarValue;
	paths.ModelGrammarValues()[position] = roughSide.GrammarValues().GetValueAt(roughSide.ExtentAt(position));
}

// Every position starts as unreachable, then the core edge gets distance 0. Brackets get a second
// start at the opposite edge for the children inside: with a core from 4 to 9, the left side
// starts at 4 with 0 and at 9 with InnerEdgeDistance.
template <TCoreSide Side>
static void startSideAtCore(CIntermediateConstituent& constituent)
{
	const CGenericConstituent& rough = *constituent.Constituent;
	const auto paths = PathsOf<Side>(constituent);
	const int coreEdge = SideOf<Side>(rough).CoreEdge();

	paths.Distances().Assign(rough.MinBegin, rough.MaxEnd, CGenericConstituent::UnreachableDistance);
	paths.GrammarValues().Assign(rough.MinBegin, rough.MaxEnd);
	paths.ModelGrammarValues().Assign(rough.MinBegin, rough.MaxEnd);
	startPathsAt<Side>(constituent, coreEdge, 0);
	if (rough.IsBracketed())
		startPathsAt<Side>(constituent, SideOf<OppositeSide(Side)>(rough).CoreEdge(),
		                   CGenericConstituent::InnerEdgeDistance);

	paths.EdgeDistances().Clear();
	// Only where the core already reaches the extended edge may this side stay empty, so only then
	// is 0 a valid final distance.
	const bool mayHaveNoChildren = COutwards<Side>::IsAtOrBeyond(coreEdge, SideOf<Side>(rough).ExtendedEdge());
	if (mayHaveNoChildren) {
		paths.EdgeDistances().Add(0);
		constituent.EdgePunctuation[coreEdge] = paths.ContinuationPunctuationAt(coreEdge);
	}

	if (!rough.HasCore()) {
		paths.TemplateStates().Assign(rough.MinBegin, rough.MaxEnd);
		CEllipsisItemChecker(rough.GetEllipsisTemplatePointers(), Side).InitializeAll(paths.TemplateStates()[coreEdge]);
	}
}

// Brackets reach their end only over the children inside.
static void startQualitiesAtCore(const CGenericConstituent& rough, CPositionTable<CQualityPair>& qualities)
{
	qualities.Assign(rough.MinBegin, rough.MaxEnd, ImpossibleQualityPair);
	qualities[rough.CoreBegin] = {};
	if (!rough.IsBracketed())
		qualities[rough.CoreEnd] = {};
}

// Only pointers to the graph and the rough constituents are kept, so these must outlive this
// object.
CIntermediateConstituent::CIntermediateConstituent(CIntermediateConstituentsGraph& graph,
                                                   const CGenericConstituent& constituent,
                                                   CIntermediateConstituent* contextConstituent)
	: CGLD(constituent.MinBegin), Graph(&graph), Constituent(&constituent), ContextConstituent(contextConstituent)
{
	SetEnd(constituent.MaxEnd);
	Rebuild();
}

void CIntermediateConstituent::Rebuild()
{
	const CGenericConstituent& rough = *Constituent;
	FreeNodesAndArcs();
	// Memo and cache entries describe the fragments just freed, so they must not survive them.
	PositionsInProgress.Clear();
	CheckMemo.clear();
	GrammarValueCache.clear();
	ChildGrammarValueCache.clear();

	PositionFlags.Assign(rough.MinBegin, rough.MaxEnd);
	for (int position = rough.MinBegin; position <= rough.MaxEnd; ++position)
		PositionFlags[position] = rough.PositionFlags[position];
	// Both punctuation tables must be ready before the sides start, since startSideAtCore reads
	// the one and writes the other.
	ContinuationPunctuation.Initialize(rough);
	EdgePunctuation.Assign(rough.MinBegin, rough.MaxEnd);
	startSideAtCore<TCoreSide::Left>(*this);
	startSideAtCore<TCoreSide::Right>(*this);
	startQualitiesAtCore(rough, EdgeQualities);
	startQualitiesAtCore(rough, ContinuationEdgeQualities);

	// Stays 0 if the model has no order ranks.
	OrderRankMask = 0;
	if (const COrderRankCalculator* const ranks = rough.Model->OrderRanks)
		ranks->SelectRanksByGrammarValue(rough.GrammarValue, OrderRankMask);
	SlotCounters.assign(rough.Model->ChildSlots.size(), 0);
}

// --- Questions

bool CIntermediateConstituent::HasPathOfSlotKinds(int from, int to, CEnumSet<TSurfaceSlotType> kinds) const
{
	if (from >= to)
		return false;
	// Fragments only lead forwards, so one sweep finds all that can be reached.
	CDynamicBitSet reached;
	// Offsets are added while the loop runs. That works because each fragment ends behind its
	// begin, so a new offset lies ahead of the current one. From 3 to 7 over fragments 3 to 5 and
	// 5 to 7, offset 0 adds 2, and offset 2 finds the end.
	reached.Add(0);
	for (const int offset : reached) {
		for (const CConstituentFragment* const fragment : GetOutgoing(from + offset)) {
			if (fragment->End > to || !kinds.Contains(fragment->GetSlot().GetType()))
				continue;
			if (fragment->End == to)
				return true;
			reached.Add(fragment->End - from);
		}
	}
	return false;
}

// An empty result means that no failure is known, not that the check would succeed.
std::optional<TKnownFailure> CIntermediateConstituent::LookupCheckMemo(const CChildExtent& extent) const
{
	const auto known = CheckMemo.find(extent);
	return known != CheckMemo.end() ? std::optional(known->second) : std::nullopt;
}

void CIntermediateConstituent::AddToCheckMemo(const CChildExtent& extent, TKnownFailure failure)
{
	// An existing entry is left by try_emplace and then only raised, so the order of the
	// TKnownFailure values decides which failure is kept.
	TKnownFailure& known = CheckMemo.try_emplace(extent, failure).first->second;
	known = std::max(known, failure);
}

// A slot that takes one filler still counts if another filled slot can stand beside it. Its own
// index is skipped, or its present filling would vouch for itself.
bool IsSlotRefillable(const CGenericModel& model, const CDynamicBitSet& filledSlots, const CGenericChildSlot& slot)
{
	const auto goesWithIt = [&](int index) {
		if (index == slot.Index || !filledSlots.Contains(index))
			return false;
		const CGenericChildSlot& other = model.ChildSlots[index];
		return other.GetSlot().IsOfInternalClass() == slot.GetSlot().IsOfInternalClass() &&
		       other.SlotInstance->CanCoexistWith(*slot.SlotInstance);
	};
	return slot.GetSlot().AllowsMultipleFilling() || std::ranges::any_of(slot.CompatibleSlots, goesWithIt);
}

// One suitable slot is enough, but the child must be attached in that very slot; a parent with no
// filled slots gives false.
bool HasRefillableSlotFor(const CGenericConstituent& parent, const CGenericConstituent& child)
{
	return std::ranges::any_of(parent.FilledSlots, [&](int index) {
		return parent.IsAttached(child.Id, index) &&
		       IsSlotRefillable(*parent.Model, parent.FilledSlots, parent.Model->ChildSlots[index]);
	});
}
