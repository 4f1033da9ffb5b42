// Which punctuators stand at the edges of the children of a precise constituent, and what explains them.

#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/punctuation/IgnorableBrackets.h"
#include "syntax/punctuation/PreciseChildEdge.h"
#include "syntax/punctuation/PrecisePunctuation.h"

// Over the constructions that it may still be; nothing unless it is bracketed.
template <class TGetSet>
static std::uint32_t uniteOverPossibleConstructions(const CPreciseConstituent& constituent, TGetSet getSet)
{
	// PossibleItems holds indexes into this list, so the two must belong to the same constituent.
	// The result is a union: a punctuator counts as soon as one construction that is still
	// possible has it.
	const std::span<const CBracketedConstruction* const> constructions = constituent.GetBracketedConstructions();
	if (constructions.empty())
		return 0;
	std::uint32_t punctuators = 0;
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
	std::uint32_t punctuators = edge.Gap().Punctuators;
	// A left edge looks for brackets that open here, a right edge for brackets that close here,
	// each searched as far as the other end of the parent. A coreless parent gets the same
	// treatment at CoreBegin, although that may be an inner position.
	if (edge.IsEdgeOfParent() || (position == parent.CoreBegin && parent.IsCoreless())) {
		punctuators |= edge.IsLeft ? coords.GetOpeningPunctuators(position, parent.End, counted)
		                           : coords.GetClosingPunctuators(position, parent.Begin, counted);
	}
	// The child's edge is compared with the core edge of the same side, so this holds for a child
	// inside the parent's brackets, not for one that stands next to the core from outside.
	if (position == CPreciseEdge<Side>{parent}.CorePosition())
		punctuators |= uniteOverPossibleConstructions(parent, CPreciseEdge<Side>::AbsorbedBy);
	return punctuators;
}

// Used to test what the fillers require. It is wider than ContextPunctuators for a single slot in
// that it also takes the SidePunctuators of the gap, which the slot's own variants are not
// offered.
template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::BoundaryPunctuators() const
{
	return Gap().SidePunctuators | getPunctuatorsBesideChild(*this);
}

template <TCoreSide Side>
static std::uint32_t getAbsorbedByConfirmedBrackets(CPreciseChildEdge<Side> edge)
{
	std::uint32_t absorbed = 0;
	for (const CBracketArc& arc : CollectBracketArcs<Side>(edge.Parent, edge.Position())) {
		// Brackets that are not confirmed absorb nothing here; otherwise a mere possibility could
		// satisfy a slot.
		if (arc.IsConfirmed)
			absorbed |= CPreciseEdge<Side>::AbsorbedBy(*arc.Brackets->Construction);
	}
	return absorbed;
}

// FollowConjunction goes on only over a conjunction that is actually linked; any other chain mode
// is content if the pair may be conjuncts. The end of the slots stops both.
template <TCoreSide Side>
static bool hasChainedNeighbour(CPreciseChildEdge<Side> edge, CPreciseConstituent::TConjunctChain chain)
{
	if (!edge.HasNextSlot())
		return false;
	return chain == CPreciseConstituent::TConjunctChain::FollowConjunction
	           ? edge.Parent.Children[edge.Pair()].HasConjunctionWithNext()
	           : edge.Parent.MayBeConjuncts(edge.Pair());
}

// Collects what stands at the same side of this child and of the conjuncts reached by walking
// outwards across this edge. For the left edge of the last of three linked conjuncts, that is the
// left edges of the third, the second and the first, so a punctuator before the first can serve
// the third.
template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::ContextPunctuators(TConjunctChain chain) const
{
	// Asked of the starting slot only; the slots met on the way cannot stop the walk by their own
	// setting.
	const bool continuesChain = SurfaceSlot().ContinuesChain();
	bool looksPastBrackets = true;
	std::uint32_t punctuators = 0;
	for (CPreciseChildEdge edge = *this;; edge.Slot = edge.NextSlot()) {
		punctuators |= getPunctuatorsBesideChild(edge);
		// Once one slot on the way does not look past brackets, it stays off for the rest of the
		// walk. With yes, no, yes, only the first slot contributes absorbed punctuators.
		looksPastBrackets &= edge.SurfaceSlot().LooksPastBrackets();
		if (looksPastBrackets)
			punctuators |= getAbsorbedByConfirmedBrackets(edge);
		if (!continuesChain || !hasChainedNeighbour(edge, chain))
			return punctuators;
	}
}

// --- What belongs to words, and to omitted ones

std::uint32_t GetCoreItemPunctuators(const CPreciseConstituent& constituent)
{
	// All items that are still possible contribute, and the result is cut down to what is written
	// in the gap at CoreBegin.
	if (!constituent.HasEllipsisItems() || !constituent.IsOvert())
		return 0;
	std::uint32_t named = 0;
	for (const int item : constituent.PossibleItems)
		named |= constituent.GetGenericModel().EllipsisItems[item]->GetPunctuators();
	return GetWrittenPunctuators(constituent.GetLogCoords().GetPosition(constituent.CoreBegin), named);
}

std::uint32_t GetContractionPunctuators(const CPreciseConstituent& constituent, int position)
{
	// Both comparisons are strict, so the edges of the core do count. With a core from 3 to 5,
	// position 4 gives nothing, while 3 and 5 give their in-word punctuators unless they are also
	// the outer edges of the constituent.
	const bool isInsideCore = constituent.CoreBegin < position && position < constituent.CoreEnd;
	if (position == constituent.Begin || position == constituent.End || isInsideCore)
		return 0;
	return constituent.GetLogCoords().GetPosition(position).InWordPunctuators;
}

// --- What belongs to conjunctions

static std::uint32_t getSeparatorsOfConjunction(const CConjunctionRule& rule)
{
	std::uint32_t separators = 0;
	for (const CConjunctionPunctuator& separator : rule.GetPunctuators())
		separators |= GetPunctuatorSet(separator.GetPunctuator());
	return separators;
}

template <class TGetSet>
static std::uint32_t uniteOverConjunctionRules(const CPreciseChildSlot& slot, TGetSet getSet)
{
	std::uint32_t punctuators = 0;
	// A link without a rule simply adds nothing here, whereas in GetConjunctionRequiredPunctuators
	// it makes the whole answer empty.
	for (const CConjunctionLinkModel* const model : slot.ConjunctionWithNext) {
		if (model->Rule != nullptr)
			punctuators |= getSet(*model->Rule);
	}
	return punctuators;
}

// Those of them that stand behind the left child of a pair.
static std::uint32_t getSeparatorsWrittenInPair(const CPreciseConstituent& parent, int pair, std::uint32_t separators)
{
	// The gap is taken from the end of the left child whichever side asks, so both children of a
	// pair get the same answer.
	return GetWrittenPunctuators(parent.GetLogCoords().GetPosition(parent.GetChild(pair).End), separators);
}

std::uint32_t GetConjunctionPunctuators(const CPreciseConstituent& parent, int pair)
{
	const std::uint32_t named = uniteOverConjunctionRules(parent.Children[pair], getSeparatorsOfConjunction);
	return named != 0 ? getSeparatorsWrittenInPair(parent, pair, named) : 0;
}

std::uint32_t GetConjunctionRequiredPunctuators(const CPreciseConstituent& parent, int pair)
{
	// A pair of -1 is accepted and requires nothing, so a caller may ask about the pair before the
	// first slot.
	if (pair < 0 || !parent.Children[pair].HasConjunctionWithNext())
		return 0;
	// Starts with all bits set because the sets are intersected: a punctuator is required only if
	// every possible rule names it. Rules with {a, b} and {b} leave b.
	std::uint32_t required = ~0u;
	for (const CConjunctionLinkModel* const model : parent.Children[pair].ConjunctionWithNext) {
		// One reading without a rule, or with an optional separator, is enough to make the
		// conjunction possible without punctuators, so nothing is required then.
		if (model->Rule == nullptr ||
		    !std::ranges::all_of(model->Rule->GetPunctuators(), &CConjunctionPunctuator::IsRequired))
			return 0;
		required &= getSeparatorsOfConjunction(*model->Rule);
	}
	return getSeparatorsWrittenInPair(parent, pair, required);
}

static std::uint32_t getPunctuatorsAroundChild(const CPreciseConstituent& parent, int slot)
{
	const CLogCoordSystem& coords = parent.GetLogCoords();
	const CPreciseConstituent& child = parent.GetChild(slot);
	return coords.GetPosition(child.Begin).Punctuators | coords.GetPosition(child.End).Punctuators;
}

// A separator outside of a chain counts only if it stands at another conjunct too. The first conjunction alone decides
// on the left one; any of the chain may allow the right one.
template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::CoordinationPunctuators() const
{
	// Only the outer edge of a group has outer separators. If the neighbour across this edge fills
	// the same surface slot, the edge lies inside the group.
	if (HasNextSlot() && Parent.Children[NextSlot()].SurfaceSlot == Parent.Children[Slot].SurfaceSlot)
		return 0;
	std::uint32_t named = 0;
	std::uint32_t inChain = 0;
	// Walks from this child into the group, away from the edge in question, hence the opposite
	// side. It stops at the first pair without a conjunction.
	CPreciseChildEdge<OppositeSide(Side)> conjunct{Parent, Slot};
	for (; conjunct.HasNextSlot(); conjunct.Slot = conjunct.NextSlot()) {
		const CPreciseChildSlot& left = Parent.Children[conjunct.Pair()];
		if (!left.HasConjunctionWithNext())
			break;
		if (!IsLeft || conjunct.Slot == Slot) {
			named |= uniteOverConjunctionRules(left, [](const CConjunctionRule& rule) {
				return GetPunctuatorSet(IsLeft ? rule.GetOuterLeftSeparator() : rule.GetOuterRightSeparator());
			});
		}
		// The child itself is left out, but the gap between it and the next conjunct is included
		// as the near edge of that conjunct.
		inChain |= getPunctuatorsAroundChild(Parent, conjunct.NextSlot());
	}
	// A separator must be named by a rule, stand around a further conjunct and be written in this
	// gap. If the rules name a comma but none stands around the other conjuncts, a comma here is
	// not explained by the coordination.
	return named != 0 ? GetWrittenPunctuators(Gap(), named & inChain) : 0;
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
	const int position = edge.Position();
	// At either end of the text there is no other side, and without an intermediate constituent
	// there is no graph to search for neighbours.
	const bool isEdgeOfText = position == 0 || position == whole.GetLogCoords().GetPositionCount() - 1;
	if (isEdgeOfText || whole.IntermediateConstituent == nullptr)
		return punctuators;

	const CLogCoordPosition& gap = whole.GetLogCoords().GetPosition(position);
	for (const CIntermediateConstituent* const neighbour :
	     whole.IntermediateConstituent->Graph->ConstituentsByGenericId) {
		if (neighbour == nullptr)
			continue;
		const CGenericConstituent& rough = *neighbour->Constituent;
		// For a left edge this keeps the constituents whose core ends at this position, for a
		// right edge those whose core begins there.
		if (!rough.HasCore() || SideOf<OppositeSide(Side)>(rough).CoreEdge() != position)
			continue;
		// Sharing the gap is not enough, as the words may still overlap. If the left bracket
		// begins at node 12, a neighbour whose first arc ends at 11 or 12 counts, but one that
		// ends at 13 does not.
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
	// Without a core there are no words to ask, so the omitted items answer instead. A bracketed
	// core answers with its brackets, any other with the punctuators of its words.
	if (edge.Whole.IsCoreless())
		return GetCoreItemPunctuators(edge.Whole);
	return edge.Whole.GetBracketedConstructions().empty() ? edge.WordPunctuators() : getPossibleOwnBrackets(edge);
}

// What the outermost child inside of brackets finds: the bracket, and whatever shares the gap from outside.
template <TCoreSide Side>
static std::uint32_t getPunctuatorsOfBracketEdge(CPreciseEdge<Side> edge)
{
	const CPreciseConstituent& whole = edge.Whole;
	const CLogCoordSystem& coords = whole.GetLogCoords();
	const CGenericLexicalStructure& words = whole.GenericConstituent->Graph->GenericLexicalStructure;
	// The fragment is asked only under BracketFlag, since getBracketFragmentPunctuators verifies
	// that flag.
	const std::uint32_t punctuators =
		getPossibleOwnBrackets(edge) | (whole.BracketFlag ? getBracketFragmentPunctuators(edge) : 0);
	if (edge.IsLeft)
		return punctuators | coords.GetSeparatorPunctuatorsBefore(words, edge.CoreNode());
	return punctuators | coords.GetSeparatorPunctuatorsAfter(words, edge.CoreNode()) |
	       uniteOverPossibleConstructions(whole,
	                                      std::mem_fn(&CBracketedConstruction::GetPunctuatorsMovedUnderRightBracket));
}

template <TCoreSide Side>
static std::uint32_t getPunctuatorsOfCoordinationAt(CPreciseChildEdge<Side> edge)
{
	const std::uint32_t outer = edge.CoordinationPunctuators();
	// Inside a conjunction group the gap is shared, so the separators of the conjunction itself
	// and those that the facing child brings as the edge of its own group are added.
	if (!edge.Parent.AreInOneConjunctionGroup(edge.Slot, edge.NextSlot()))
		return outer;
	return outer | GetConjunctionPunctuators(edge.Parent, edge.Pair()) | edge.Facing().CoordinationPunctuators();
}

template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::ExplainedPunctuators(TConjunctionPunctuators conjunctions) const
{
	std::uint32_t explained = GetEmptyPunctuatorSet(Parent);
	// A shortcut for gaps with nothing but the empty punctuator. The mask is then returned as it
	// is, not cut down to what is written.
	if ((Gap().Punctuators & ~explained) == 0)
		return explained;

	// The child stands outside, next to the core: its left edge meets the right edge of the core,
	// or the reverse. The next test is for the child that lies inside the brackets.
	if (const CPreciseEdge<OppositeSide(Side)> facing{Parent}; Position() == facing.CorePosition())
		explained |= getPunctuatorsOfCoreEdge(facing);
	if (const CPreciseEdge<Side> around{Parent}; Parent.IsBracketed && Position() == around.CorePosition())
		explained |= getPunctuatorsOfBracketEdge(around);
	explained |= Parent.GetChild(Slot).GenericConstituent->HyphenoidGrammemes;
	// CPunctuationEvaluator passes Ignored because it puts these punctuators into the request with
	// qualities of their own; explaining them here as well would remove them from the rating.
	if (conjunctions == TConjunctionPunctuators::Counted)
		explained |= getPunctuatorsOfCoordinationAt(*this);
	return GetWrittenPunctuators(Gap(), explained);
}

// The cheap explanations come first: most gaps have nothing but a blank.
template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::UnexplainedPunctuators() const
{
	// The outer edge is left to the level above, so nothing is reported as unexplained there.
	if (IsEdgeOfParent())
		return 0;
	const int position = Position();
	std::uint32_t rest = Gap().Punctuators & ~(Gap().IgnorablePunctuators | GetEmptyPunctuatorSet(Parent) |
	                                           GetContractionPunctuators(Parent, position));
	if (rest != 0)
		rest &= ~Parent.GetLogCoords().GetBracketPunctuatorKinds(position, position, position);
	if (rest != 0)
		rest &= ~ExplainedPunctuators(TConjunctionPunctuators::Counted);
	// The neighbour can explain something only if it touches the same gap; if the two positions
	// differ, the rest stands.
	if (rest == 0 || !HasNextSlot() || Facing().Position() != position)
		return rest;
	// Only the neighbour's fillers and slot are subtracted. What this child's own fillers and slot
	// allow is not, so it can still be in the result.
	rest &= ~Facing().FillerPunctuators();
	if (rest != 0)
		rest &= ~Facing().SlotVariantPunctuators(TConjunctChain::FollowConjunction);
	return rest;
}

// --- What the slot and its fillers allow

template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::SlotVariantPunctuators(TConjunctChain chain) const
{
	const CSlotPunctuation punctuation = FindFittingPunctuation(Parent, Slot, chain);
	std::uint32_t named = 0;
	for (const CSlotPunctuationVariant& variant : punctuation.Variants)
		named |= GetPunctuatorSet(OnSide<Side>(variant.LeftPunctuator, variant.RightPunctuator));
	return GetWrittenPunctuators(Gap(), named);
}

template <TCoreSide Side>
CPunctuatorsRequest CPreciseChildEdge<Side>::FillersRequest() const
{
	const CPreciseFillerLink& head = Parent.Children[Slot].Head();
	CPunctuatorsRequest merged = CPreciseEdge<Side>{*head.Child}.Request();
	for (const CPreciseFillerLink& link : CPreciseFillerRange(head.Next)) {
		// Alternatives are shifted by their ranking distance from the head, which itself counts
		// unshifted. With keys of -2 for the head and -5 for another filler, the shift is -3.
		merged.MergeAlternative(CPreciseEdge<Side>{*link.Child}.Request(), link.GetRankingKey() - head.GetRankingKey());
	}
	return merged;
}

template <TCoreSide Side>
std::uint32_t CPreciseChildEdge<Side>::FillerPunctuators() const
{
	// A plain union: any filler may allow a punctuator, however low it ranks.
	std::uint32_t allowed = 0;
	for (const CPreciseFillerLink& link : Parent.Children[Slot].Fillers())
		allowed |= CPreciseEdge<Side>{*link.Child}.Request().GetAllowedPunctuators();
	return allowed;
}

// The member templates are defined in this source file, so both sides must be instantiated here
// for other sources to link against them.
template struct CPreciseChildEdge<TCoreSide::Left>;
template struct CPreciseChildEdge<TCoreSide::Right>;
