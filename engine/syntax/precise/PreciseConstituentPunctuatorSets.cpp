// Which punctuators stand at the edges of the children of a precise constituent, and what explains them.

#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/precise/PreciseChildEdge.h"

// Over the constructions that it may still be; nothing unless it is bracketed.
template <class TGetSet>
static std::uint32_t uniteOverPossibleConstructions(const CPreciseConstituent& constituent, TGetSet getSet)
{
	// For a bracketed constituent PossibleItems holds indices into this span.
	// GetCoreItemPunctuators uses the same field to index EllipsisItems, so an empty span must end
	// the function before an index is applied to it.
	const std::span<const CBracketedConstruction* const> constructions = constituent.GetBracketedConstructions();
	if (constructions.empty())
		return 0;
	std::uint32_t punctuators = 0;
	// The choice between the constructions is still open, so the sets are united, not intersected:
	// with items 0 and 2 possible, a punctuator that construction 2 alone names is in the result.
	for (const int item : constituent.PossibleItems)
		punctuators |= getSet(*constructions[item]);
	return punctuators;
}

// --- What counts as standing beside a child

// Brackets around the parent, and its own, stand in for the punctuators that they absorb.
template <TCoreSide Side>
static std::uint32_t getPunctuatorsBesideChild(CPreciseChildEdge<Side> edge)
{
	constexpr auto counted = CLogCoordSystem::TBrackets::NotIgnorable;
	const CPreciseConstituent& parent = edge.Parent;
	const CLogCoordSystem& coords = parent.GetLogCoords();
	const int position = edge.Position();
	// SidePunctuators stay out of this set. The two boundary methods below add them for their own
	// child, while the walk along a chain does without them.
	std::uint32_t punctuators = edge.Gap().Punctuators;
	// The second condition covers the gap where the core of a coreless parent would stand: it need
	// not be an outer edge of the parent, yet brackets that open or close there are counted in the
	// same way.
	if (edge.IsEdgeOfParent() || (position == parent.CoreBegin && parent.IsCoreless())) {
		punctuators |= edge.IsLeft ? coords.GetOpeningPunctuators(position, parent.End, counted)
		                           : coords.GetClosingPunctuators(position, parent.Begin, counted);
	}
	// The parent's own brackets matter at its core edge on the same side as the edge of the child.
	// For a parent without brackets the union is 0, so no separate test for IsBracketed is needed.
	if (position == CPreciseEdge<Side>{parent}.CorePosition())
		punctuators |= uniteOverPossibleConstructions(parent, CPreciseEdge<Side>::AbsorbedBy);
	return punctuators;
}

std::uint32_t CPreciseConstituent::GetChildLeftBoundaryPunctuators(int slot) const
{
	const CPreciseChildEdge<TCoreSide::Left> edge{*this, slot};
	return edge.Gap().SidePunctuators | getPunctuatorsBesideChild(edge);
}

std::uint32_t CPreciseConstituent::GetChildRightBoundaryPunctuators(int slot) const
{
	const CPreciseChildEdge<TCoreSide::Right> edge{*this, slot};
	return edge.Gap().SidePunctuators | getPunctuatorsBesideChild(edge);
}

template <TCoreSide Side>
static std::uint32_t getAbsorbedByConfirmedBrackets(CPreciseChildEdge<Side> edge)
{
	// Arcs that are not confirmed contribute nothing, so the result can grow as more of them
	// become confirmed.
	std::uint32_t absorbed = 0;
	for (const CPreciseConstituent::CBracketArc& arc : edge.BracketArcs()) {
		if (arc.IsConfirmed)
			absorbed |= CPreciseEdge<Side>::AbsorbedBy(*arc.Brackets->Construction);
	}
	return absorbed;
}

template <TCoreSide Side>
static bool hasChainedNeighbour(CPreciseChildEdge<Side> edge, CPreciseConstituent::TConjunctChain chain)
{
	// This has to come before Pair() is used as an index into Children, and it is also what ends
	// the walk in getPunctuatorsBesideChain at the last slot of its direction.
	if (!edge.HasNextSlot())
		return false;
	// FollowConjunction demands a conjunction recorded between the two children; otherwise it is
	// enough that they may be conjuncts.
	return chain == CPreciseConstituent::TConjunctChain::FollowConjunction
	           ? edge.Parent.Children[edge.Pair()].HasConjunctionWithNext()
	           : edge.Parent.MayBeConjuncts(edge.Pair());
}

template <TCoreSide Side>
static std::uint32_t getPunctuatorsBesideChain(CPreciseChildEdge<Side> edge, CPreciseConstituent::TConjunctChain chain)
{
	// Read once, from the slot where the walk starts: the surface slots met later have no say in
	// whether it goes on.
	const bool continuesChain = edge.SurfaceSlot().ContinuesChain();
	bool looksPastBrackets = true;
	// The edge was passed by value, so moving its Slot along the chain leaves the caller's edge as
	// it was.
	for (std::uint32_t punctuators = 0;; edge.Slot = edge.NextSlot()) {
		punctuators |= getPunctuatorsBesideChild(edge);
		// Once a surface slot does not look past brackets, the flag stays false for the rest of
		// the walk. With the answers true, false, true, absorbed punctuators are taken for the
		// first child alone, though the third would allow them.
		looksPastBrackets &= edge.SurfaceSlot().LooksPastBrackets();
		if (looksPastBrackets)
			punctuators |= getAbsorbedByConfirmedBrackets(edge);
		// Tested after gathering, so the starting child counts even when it has no chained
		// neighbour.
		if (!continuesChain || !hasChainedNeighbour(edge, chain))
			return punctuators;
	}
}

std::uint32_t CPreciseConstituent::GetSlotLeftContextPunctuators(int slot, TConjunctChain chain) const
{
	return getPunctuatorsBesideChain<TCoreSide::Left>({*this, slot}, chain);
}

std::uint32_t CPreciseConstituent::GetSlotRightContextPunctuators(int slot, TConjunctChain chain) const
{
	return getPunctuatorsBesideChain<TCoreSide::Right>({*this, slot}, chain);
}

// --- What belongs to words, and to omitted ones

std::uint32_t CPreciseConstituent::GetCoreItemPunctuators() const
{
	// An omitted core has no gap of its own to look at, and without ellipsis items PossibleItems
	// does not index EllipsisItems, so both cases end here.
	if (!HasEllipsisItems() || !IsOvert())
		return 0;
	std::uint32_t named = 0;
	for (const int item : PossibleItems)
		named |= GetGenericModel().EllipsisItems[item]->GetPunctuators();
	// The items merely name what they could account for; the gap at CoreBegin is passed along to
	// narrow this to what is written there.
	return GetWrittenPunctuators(GetLogCoords().GetPosition(CoreBegin), named);
}

std::uint32_t CPreciseConstituent::GetContractionPunctuators(int position) const
{
	// Both comparisons are strict, so the edges of the core do not count as inside. With Begin 2,
	// CoreBegin 4, CoreEnd 7 and End 9, positions 5 and 6 give 0 as inner ones and 2 and 9 as
	// outer ones, while 4 and 7 give their in-word punctuators.
	const bool isInsideCore = CoreBegin < position && position < CoreEnd;
	if (position == Begin || position == End || isInsideCore)
		return 0;
	return GetLogCoords().GetPosition(position).InWordPunctuators;
}

// --- What belongs to conjunctions

static std::uint32_t getSeparatorsOfConjunction(const CConjunctionRule& rule)
{
	// Required and optional separators are united alike; GetConjunctionRequiredPunctuators checks
	// for itself that none is optional.
	std::uint32_t separators = 0;
	for (const CConjunctionPunctuator& separator : rule.GetPunctuators())
		separators |= GetPunctuatorSet(separator.GetPunctuator());
	return separators;
}

template <class TGetSet>
static std::uint32_t uniteOverConjunctionRules(const CPreciseChildSlot& slot, TGetSet getSet)
{
	std::uint32_t punctuators = 0;
	// A link model may come without a rule. Here it is skipped, whereas
	// GetConjunctionRequiredPunctuators takes it as proof that nothing is required.
	for (const CConjunctionLinkModel* const model : slot.ConjunctionWithNext) {
		if (model->Rule != nullptr)
			punctuators |= getSet(*model->Rule);
	}
	return punctuators;
}

std::uint32_t CPreciseConstituent::GetConjunctionPunctuators(int pair) const
{
	// A pair is numbered by its first child, so the conjunction is kept in Children[pair] and its
	// gap is the one at the end of that child.
	const std::uint32_t named = uniteOverConjunctionRules(Children[pair], getSeparatorsOfConjunction);
	return named != 0 ? GetWrittenPunctuators(GetLogCoords().GetPosition(GetChild(pair).End), named) : 0;
}

std::uint32_t CPreciseConstituent::GetConjunctionRequiredPunctuators(int pair) const
{
	// A negative pair is accepted and means that there is no child before. The upper bound is not
	// tested, so the pair must be less than ChildCount(). Past this test there is a conjunction,
	// which keeps the starting value of all ones from being taken for an answer.
	if (pair < 0 || !Children[pair].HasConjunctionWithNext())
		return 0;
	// A punctuator is required only if whichever conjunction is chosen demands it, hence an
	// intersection that starts from all ones. Rules with {comma, dash} and {comma} leave {comma};
	// one model without a rule, or with an optional punctuator, makes the answer 0.
	std::uint32_t required = ~0u;
	for (const CConjunctionLinkModel* const model : Children[pair].ConjunctionWithNext) {
		if (model->Rule == nullptr ||
		    !std::ranges::all_of(model->Rule->GetPunctuators(), &CConjunctionPunctuator::IsRequired))
			return 0;
		required &= getSeparatorsOfConjunction(*model->Rule);
	}
	return GetWrittenPunctuators(GetLogCoords().GetPosition(GetChild(pair).End), required);
}

static std::uint32_t getPunctuatorsAroundChild(const CPreciseConstituent& parent, int slot)
{
	const CLogCoordSystem& coords = parent.GetLogCoords();
	const CPreciseConstituent& child = parent.GetChild(slot);
	return coords.GetPosition(child.Begin).Punctuators | coords.GetPosition(child.End).Punctuators;
}

// A separator outside of a chain counts only if it stands at another conjunct too. The first conjunction alone decides
// on the left one.
std::uint32_t CPreciseConstituent::GetCoordinationLeftPunctuators(int slot) const
{
	// Of neighbouring children in the same surface slot, the first alone has an outer left
	// separator; for the others the gap on the left lies within the coordination.
	if (slot > 0 && Children[slot - 1].SurfaceSlot == Children[slot].SurfaceSlot)
		return 0;
	const std::uint32_t named = uniteOverConjunctionRules(
		Children[slot], [](const CConjunctionRule& rule) { return GetPunctuatorSet(rule.GetOuterLeftSeparator()); });
	if (named == 0)
		return 0;
	std::uint32_t inChain = 0;
	// The walk follows the conjunctions to the right and looks at the later conjuncts, not at the
	// first. If slots 2, 3 and 4 are linked, a call for slot 2 gathers the gaps around children 3
	// and 4, and a separator named by the rule survives the intersection if it stands at one of
	// them.
	for (int pair = slot; pair + 1 < ChildCount() && Children[pair].HasConjunctionWithNext(); ++pair)
		inChain |= getPunctuatorsAroundChild(*this, pair + 1);
	return GetWrittenPunctuators(GetLogCoords().GetPosition(GetChild(slot).Begin), named & inChain);
}

// Any conjunction of the chain may allow the right one.
std::uint32_t CPreciseConstituent::GetCoordinationRightPunctuators(int slot) const
{
	// Mirror image of the test in the left method: the last of the neighbouring children in one
	// surface slot owns the outer right separator.
	if (slot + 1 < ChildCount() && Children[slot + 1].SurfaceSlot == Children[slot].SurfaceSlot)
		return 0;
	std::uint32_t named = 0;
	std::uint32_t inChain = 0;
	// Both sets have to be complete before they are intersected, because a separator named by one
	// conjunction may stand at a conjunct that belongs to another.
	for (int pair = slot - 1; pair >= 0 && Children[pair].HasConjunctionWithNext(); --pair) {
		named |= uniteOverConjunctionRules(Children[pair], [](const CConjunctionRule& rule) {
			return GetPunctuatorSet(rule.GetOuterRightSeparator());
		});
		inChain |= getPunctuatorsAroundChild(*this, pair);
	}
	return named != 0 ? GetWrittenPunctuators(GetLogCoords().GetPosition(GetChild(slot).End), named & inChain) : 0;
}

// --- What needs no slot to explain it

// Nothing stands above a sentence, so it has to know itself which punctuators in the gap at its edge belong to the text
// on the other side.
template <TCoreSide Side>
static std::uint32_t getBracketFragmentPunctuators(CPreciseEdge<Side> edge)
{
	const CPreciseConstituent& whole = edge.Whole;
	Verify(whole.BracketFlag && whole.IsBracketed, "only brackets at the top look at their neighbours");
	std::uint32_t punctuators = GetEmptyPunctuatorSet(whole);
	// At either end of the text there is no neighbour to ask. With 12 positions these are 0 and
	// 11, and the set for an empty gap is all that is returned.
	const int position = edge.Position();
	const bool isEdgeOfText = position == 0 || position == whole.GetLogCoords().GetPositionCount() - 1;
	if (isEdgeOfText || whole.IntermediateConstituent == nullptr)
		return punctuators;

	const CLogCoordPosition& gap = whole.GetLogCoords().GetPosition(position);
	// The constituents are searched by position, since no parent links this one to what stands
	// beside it. The array is indexed by id and may have empty places.
	for (const CIntermediateConstituent* const neighbour :
	     whole.IntermediateConstituent->Graph->ConstituentsByGenericId) {
		if (neighbour == nullptr)
			continue;
		const CGenericConstituent& rough = *neighbour->Constituent;
		// The neighbour must touch this gap with the opposite edge of its core: a left edge here
		// is met by the right edge of a neighbour's core.
		if (!rough.HasCore() || SideOf<OppositeSide(Side)>(rough).CoreEdge() != position)
			continue;
		// Sharing a position is not enough, so the nodes are compared as well: a neighbour whose
		// facing node lies inward of the core node of this constituent is passed over.
		const int facingNode = OnSide<Side>(rough.GetFirstArc().End, rough.GetFirstArc().Begin);
		if (COutwards<Side>::IsAtOrBeyond(facingNode, edge.CoreNode()))
			punctuators |= GetMaskOfPossiblePositions(neighbour->EdgePunctuation[position], gap.Groups);
	}
	return punctuators;
}

template <TCoreSide Side>
static std::uint32_t getPossibleOwnBrackets(CPreciseEdge<Side> edge)
{
	return uniteOverPossibleConstructions(edge.Whole, [](const CBracketedConstruction& construction) {
		return GetPunctuatorSet(CPreciseEdge<Side>::BracketOf(construction));
	});
}

// What a child that stands beside the core finds of it.
template <TCoreSide Side>
static std::uint32_t getPunctuatorsOfCoreEdge(CPreciseEdge<Side> edge)
{
	// The order matters: a coreless parent answers through its ellipsis items before its words or
	// brackets are asked. Among the rest, a bracketed parent shows the brackets it may have, and
	// another one the punctuators of its word.
	if (edge.Whole.IsCoreless())
		return edge.Whole.GetCoreItemPunctuators();
	return edge.Whole.GetBracketedConstructions().empty() ? edge.WordPunctuators() : getPossibleOwnBrackets(edge);
}

// What the outermost child inside of brackets finds: the bracket, and whatever shares the gap from outside.
template <TCoreSide Side>
static std::uint32_t getPunctuatorsOfBracketEdge(CPreciseEdge<Side> edge)
{
	const CPreciseConstituent& whole = edge.Whole;
	const CLogCoordSystem& coords = whole.GetLogCoords();
	const CGenericLexicalStructure& words = whole.GenericConstituent->Graph->GenericLexicalStructure;
	// Neighbours are consulted only under BracketFlag, which getBracketFragmentPunctuators
	// verifies. Other bracketed constituents are limited to their own brackets and the separators
	// below.
	const std::uint32_t punctuators =
		getPossibleOwnBrackets(edge) | (whole.BracketFlag ? getBracketFragmentPunctuators(edge) : 0);
	if (edge.IsLeft)
		return punctuators | coords.GetSeparatorPunctuatorsBefore(words, edge.CoreNode());
	// The right edge has one source more than the left: punctuators that a possible construction
	// moves under its right bracket.
	return punctuators | coords.GetSeparatorPunctuatorsAfter(words, edge.CoreNode()) |
	       uniteOverPossibleConstructions(whole,
	                                      std::mem_fn(&CBracketedConstruction::GetPunctuatorsMovedUnderRightBracket));
}

template <TCoreSide Side>
static std::uint32_t getPunctuatorsOfCoordinationAt(CPreciseChildEdge<Side> edge)
{
	// The outer separators of the child count whether or not a conjunction links it to the next
	// slot.
	const std::uint32_t outer = edge.CoordinationPunctuators();
	if (!edge.Parent.AreInOneConjunctionGroup(edge.Slot, edge.NextSlot()))
		return outer;
	// Between two conjuncts the gap is shared, so the separators of the conjunction and those that
	// the facing child has on its side are explained here too.
	return outer | edge.Parent.GetConjunctionPunctuators(edge.Pair()) | edge.Facing().CoordinationPunctuators();
}

template <TCoreSide Side>
static std::uint32_t findExplainedPunctuators(CPreciseChildEdge<Side> edge,
                                              CPreciseConstituent::TConjunctionPunctuators conjunctions)
{
	const CPreciseConstituent& parent = edge.Parent;
	std::uint32_t explained = GetEmptyPunctuatorSet(parent);
	// A shortcut for gaps with nothing beyond the empty set. It skips the lookups below, some of
	// which walk whole chains or the intermediate graph.
	if ((edge.Gap().Punctuators & ~explained) == 0)
		return explained;

	// The child touches the core from outside when its edge meets the opposite edge of the core,
	// as the left edge of a child that follows the core does.
	if (const CPreciseEdge<OppositeSide(Side)> facing{parent}; edge.Position() == facing.CorePosition())
		explained |= getPunctuatorsOfCoreEdge(facing);
	// Here the sides agree instead: the child is the outermost one within the brackets of the
	// parent.
	if (const CPreciseEdge<Side> around{parent}; parent.IsBracketed && edge.Position() == around.CorePosition())
		explained |= getPunctuatorsOfBracketEdge(around);
	// These bits are united with punctuators as they are, so both have to share one numbering.
	explained |= parent.GetChild(edge.Slot).GenericConstituent->HyphenoidGrammemes;
	if (conjunctions == CPreciseConstituent::TConjunctionPunctuators::Counted)
		explained |= getPunctuatorsOfCoordinationAt(edge);
	return GetWrittenPunctuators(edge.Gap(), explained);
}

std::uint32_t CPreciseConstituent::GetExplainedLeftPunctuators(int slot, TConjunctionPunctuators conjunctions) const
{
	return findExplainedPunctuators<TCoreSide::Left>({*this, slot}, conjunctions);
}

std::uint32_t CPreciseConstituent::GetExplainedRightPunctuators(int slot, TConjunctionPunctuators conjunctions) const
{
	return findExplainedPunctuators<TCoreSide::Right>({*this, slot}, conjunctions);
}

// The cheap explanations come first: most gaps have nothing but a blank.
template <TCoreSide Side>
static std::uint32_t findUnexplainedPunctuators(CPreciseChildEdge<Side> edge)
{
	// The outer edges of the parent are not judged at this level, so nothing is reported for them.
	if (edge.IsEdgeOfParent())
		return 0;
	const CPreciseConstituent& parent = edge.Parent;
	const int position = edge.Position();
	// From here on bits are only taken away from the rest, so a step may be skipped once nothing
	// is left without changing the answer.
	std::uint32_t rest = edge.Gap().Punctuators & ~(edge.Gap().IgnorablePunctuators | GetEmptyPunctuatorSet(parent) |
	                                                parent.GetContractionPunctuators(position));
	if (rest != 0)
		rest &= ~parent.GetLogCoords().GetBracketPunctuatorKinds(position, position, position);
	if (rest != 0)
		rest &= ~edge.ExplainedPunctuators(CPreciseConstituent::TConjunctionPunctuators::Counted);
	// The neighbour can explain the rest only if its facing edge is in the same gap. When the core
	// lies between the two children their positions differ, and the rest stands as it is.
	if (rest == 0 || !edge.HasNextSlot() || edge.Facing().Position() != position)
		return rest;
	rest &= ~edge.Facing().FillerPunctuators();
	if (rest != 0)
		rest &= ~edge.Facing().SlotVariantPunctuators(CPreciseConstituent::TConjunctChain::FollowConjunction);
	return rest;
}

std::uint32_t CPreciseConstituent::GetUnexplainedLeftPunctuators(int slot) const
{
	return findUnexplainedPunctuators<TCoreSide::Left>({*this, slot});
}

std::uint32_t CPreciseConstituent::GetUnexplainedRightPunctuators(int slot) const
{
	return findUnexplainedPunctuators<TCoreSide::Right>({*this, slot});
}
