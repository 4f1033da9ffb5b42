// What a precise constituent wants at its edges: from the punctuation of its slots, its fillers and its own word.

#include "dictionary/forms/SyntParadigm.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseChildEdge.h"

// --- The variants of a slot

namespace {

// Narrows the punctuation that the dictionary has for a slot to what stands around its child.
class CSlotVariantSelection {
public:
	using CVariants = CArray<CSlotPunctuationVariant>;
	using TEdge = std::int32_t CSlotPunctuationVariant::*;

	// Starts with one variant for each description of the slot, in the caller's list, whose former
	// content is lost. Both contexts are taken once, so all later steps measure against the same
	// surroundings.
	CSlotVariantSelection(const CPreciseConstituent& parent, int slot, CPreciseConstituent::TConjunctChain chain,
	                      CVariants& variants)
		: parent(parent),
		  slot(slot),
		  leftContext(parent.GetSlotLeftContextPunctuators(slot, chain)),
		  rightContext(parent.GetSlotRightContextPunctuators(slot, chain)),
		  variants(variants)
	{
		const std::span<const CSlotPunctuators> descriptions = parent.GetSlotPunctuators(slot);
		variants.clear();
		variants.reserve(descriptions.size());
		for (const CSlotPunctuators& description : descriptions)
			variants.emplace_back(description);
	}

	// Lets the child be a part of a composite word, at a price.
	void AcceptCompositeJoins()
	{
		// Has to come before KeepFitting, which would already have dropped the variants that name
		// something other than the join.
		acceptCompositeJoin(&CSlotPunctuationVariant::LeftPunctuator, leftContext);
		acceptCompositeJoin(&CSlotPunctuationVariant::RightPunctuator, rightContext);
	}

	// A required punctuator that the writer may have forgotten counts as there.
	void KeepFitting()
	{
		const CLogCoordPosition& before = parent.GetLogCoords().GetPosition(parent.GetChild(slot).Begin);
		const CLogCoordPosition& behind = parent.GetLogCoords().GetPosition(parent.GetChild(slot).End);
		// The replacements are added before the filter, so they have to pass the same tests as the
		// variants from the dictionary.
		AddReplacementVariants(parent.Children[slot].GetSlot(), variants, before.SentenceBreakPunctuators,
		                       before.BreakQuality, behind.SentenceBreakPunctuators, behind.BreakQuality);
		// Both edges must share at least one punctuator with their context. With a context of bits
		// 0110, an edge of 0100 stays and one of 1000 goes, whatever the other edge is like.
		std::erase_if(variants, [&](const CSlotPunctuationVariant& variant) {
			return (GetPunctuatorSet(variant.LeftPunctuator) & leftContext) == 0 ||
			       (GetPunctuatorSet(variant.RightPunctuator) & rightContext) == 0 ||
			       !parent.CheckSlotPunctuationConditions(variant, slot);
		});
	}

	// Where only the slot can explain a punctuator, the variants that don't are dropped, but never the last one.
	void PreferExplaining()
	{
		if (variants.size() > 1) {
			// What a filler can account for itself puts no demand on the slot: with 011
			// unexplained and 001 possible for the fillers, only 010 is needed. The right edge is
			// then judged among the variants that the left one has kept.
			keepNaming(&CSlotPunctuationVariant::LeftPunctuator,
			           parent.GetUnexplainedLeftPunctuators(slot) & ~parent.GetFillerLeftPunctuators(slot));
		}
		if (variants.size() > 1) {
			keepNaming(&CSlotPunctuationVariant::RightPunctuator,
			           parent.GetUnexplainedRightPunctuators(slot) & ~parent.GetFillerRightPunctuators(slot));
		}
	}

private:
	const CPreciseConstituent& parent;
	const int slot;
	const std::uint32_t leftContext;
	const std::uint32_t rightContext;
	CVariants& variants;

	void acceptCompositeJoin(TEdge edge, std::uint32_t context)
	{
		const std::int32_t join = parent.GetDictionary().Header().CompositeJoinPunctuator;
		// The join is only for an edge where a bare border isn't possible but the join is.
		if ((context & GetEmptyPunctuatorSet(parent)) != 0 || (context & GetPunctuatorSet(join)) == 0)
			return;
		const CQuality penalty = parent.GetQualityCalculator().Parameters().ExtraIgnorablePunctuatorPenalty;
		for (CSlotPunctuationVariant& variant : variants) {
			variant.*edge = join;
			// Each edge bears half of the penalty. At -8 units, a join on one side adds -4, and
			// joins on both sides add -8.
			variant.Quality += CQuality(penalty.Units() / 2);
		}
	}

	void keepNaming(TEdge edge, std::uint32_t needed)
	{
		if (needed == 0)
			return;
		// Going backwards, an erasure doesn't move the variants still to be visited. If none of
		// three names what is needed, the third and the second go and the first remains.
		for (std::size_t i = variants.size(); i-- > 0 && variants.size() > 1;) {
			// One of the needed punctuators is enough; a variant doesn't have to name them all.
			if ((GetPunctuatorSet(variants[i].*edge) & needed) == 0)
				variants.erase(variants.begin() + i);
		}
	}
};

template <TCoreSide Side>
std::uint32_t findSlotVariantPunctuators(CPreciseChildEdge<Side> edge, CPreciseConstituent::TConjunctChain chain)
{
	CArray<CSlotPunctuationVariant> variants;
	// Only the fitting is done here. Neither the composite joins of an emergency slot nor the
	// preference for explaining variants affects this answer.
	CSlotVariantSelection(edge.Parent, edge.Slot, chain, variants).KeepFitting();
	std::uint32_t named = 0;
	for (const CSlotPunctuationVariant& variant : variants)
		named |= GetPunctuatorSet(OnSide<Side>(variant.LeftPunctuator, variant.RightPunctuator));
	return GetWrittenPunctuators(edge.Gap(), named);
}

template <TCoreSide Side>
bool buildSlotRequest(CPreciseChildEdge<Side> edge, CPunctuatorsRequest& request)
{
	CArray<CSlotPunctuationVariant> variants;
	edge.Parent.CollectSlotPunctuationVariants(edge.Slot, variants);
	request.AddSlotVariants(variants, RequestEdgeOn<Side>);
	// False tells the caller that no variant of the slot fits its surroundings.
	return !variants.empty();
}

} // namespace

void CPreciseConstituent::CollectSlotPunctuationVariants(int slot, CArray<CSlotPunctuationVariant>& variants) const
{
	CSlotVariantSelection selection(*this, slot, TConjunctChain::FollowConjunction, variants);
	if (Children[slot].IsEmergency())
		selection.AcceptCompositeJoins();
	// The order matters: the joins must be in place before the filter, and the preference must
	// choose among fitting variants only, or its last one might be a variant that doesn't fit.
	selection.KeepFitting();
	selection.PreferExplaining();
	// Rated last, when the punctuators of the variants are final and the dropped ones need no
	// rating.
	for (CSlotPunctuationVariant& variant : variants) {
		variant.Quality = GetQualityCalculator().CalculatePunctuatorQuality(
			Children[slot].GetSlotNumber(), GetGenericModel().Paradigm->GetNumber(), GetChildSide(slot), variant);
	}
}

bool CPreciseConstituent::CheckSlotPunctuationConditions(const CSlotPunctuationVariant& variant, int slot) const
{
	const CSlotPunctuators& description = *variant.Description;
	// The conditions on parent and child are asked separately, with null for the side that isn't
	// meant. A single filler that meets the child's condition keeps the variant for the whole
	// slot, so it may not suit every filler.
	return description.IsSatisfied(&GrammarValue, nullptr) &&
	       std::ranges::any_of(Children[slot].Fillers(), [&](const CPreciseFillerLink& link) {
			   return description.IsSatisfied(nullptr, &link.Child->GrammarValue);
		   });
}

bool CPreciseConstituent::HasGrammarDependentSlotPunctuation() const
{
	const auto hasCondition = [](const CSlotPunctuators& description) {
		return description.GetParentExpression() != nullptr || description.GetChildExpression() != nullptr;
	};
	// One condition on either side, in any slot, is enough. Without children the answer is false.
	return std::ranges::any_of(std::views::iota(0, ChildCount()),
	                           [&](int slot) { return std::ranges::any_of(GetSlotPunctuators(slot), hasCondition); });
}

std::uint32_t CPreciseConstituent::GetSlotVariantLeftPunctuators(int slot, TConjunctChain chain) const
{
	return findSlotVariantPunctuators<TCoreSide::Left>({*this, slot}, chain);
}

std::uint32_t CPreciseConstituent::GetSlotVariantRightPunctuators(int slot, TConjunctChain chain) const
{
	return findSlotVariantPunctuators<TCoreSide::Right>({*this, slot}, chain);
}

bool CPreciseConstituent::BuildSlotLeftPunctuatorVariants(int slot, CPunctuatorsRequest& request) const
{
	return buildSlotRequest<TCoreSide::Left>({*this, slot}, request);
}

bool CPreciseConstituent::BuildSlotRightPunctuatorVariants(int slot, CPunctuatorsRequest& request) const
{
	return buildSlotRequest<TCoreSide::Right>({*this, slot}, request);
}

// --- The fillers of a slot

template <TCoreSide Side>
static CPunctuatorsRequest mergeFillerRequests(const CPreciseChildSlot& slot)
{
	CPunctuatorsRequest merged = CPreciseEdge<Side>{slot.Child()}.Request();
	const CQuality headKey = slot.Head().GetRankingKey();
	// The head's request is taken at full value, and the others enter with their distance from it.
	// With ranking keys of -2 and -5, the second filler's request is merged at -3.
	for (const CPreciseFillerLink& link : CPreciseFillerRange(slot.Head().Next))
		merged.MergeAlternative(CPreciseEdge<Side>{*link.Child}.Request(), link.GetRankingKey() - headKey);
	return merged;
}

template <TCoreSide Side>
static std::uint32_t uniteFillerPunctuators(const CPreciseChildSlot& slot)
{
	std::uint32_t allowed = 0;
	// A plain union: a punctuator counts even if only the lowest ranked filler allows it, and at
	// what price is lost.
	for (const CPreciseFillerLink& link : slot.Fillers())
		allowed |= CPreciseEdge<Side>{*link.Child}.Request().GetAllowedPunctuators();
	return allowed;
}

CPunctuatorsRequest CPreciseConstituent::MergeFillerLeftPunctuators(int slot) const
{
	return mergeFillerRequests<TCoreSide::Left>(Children[slot]);
}

CPunctuatorsRequest CPreciseConstituent::MergeFillerRightPunctuators(int slot) const
{
	return mergeFillerRequests<TCoreSide::Right>(Children[slot]);
}

std::uint32_t CPreciseConstituent::GetFillerLeftPunctuators(int slot) const
{
	return uniteFillerPunctuators<TCoreSide::Left>(Children[slot]);
}

std::uint32_t CPreciseConstituent::GetFillerRightPunctuators(int slot) const
{
	return uniteFillerPunctuators<TCoreSide::Right>(Children[slot]);
}

// Drops fillers that leave a punctuator unexplained although another filler could explain it.
// False means that no filler passed; silent children and emergency slots are never filtered.
bool CPreciseConstituent::FilterFillersByPunctuation(int slot)
{
	if (!GetChild(slot).IsOvert() || Children[slot].IsEmergency())
		return true;
	std::uint32_t left = GetUnexplainedLeftPunctuators(slot);
	std::uint32_t right = GetUnexplainedRightPunctuators(slot);
	// Everything that the slot can name is taken out, whether or not that variant fits here, so
	// fillers are only held to what the slot can't explain in any way.
	for (const CSlotPunctuators& description : GetSlotPunctuators(slot)) {
		left &= ~GetPunctuatorSet(description.GetLeftPunctuator());
		right &= ~GetPunctuatorSet(description.GetRightPunctuator());
	}
	// A punctuator that no filler allows can't tell them apart, and is dropped too. With 0111
	// unexplained, 0001 named by the slot and 0011 allowed by the fillers, the filter asks for
	// 0010.
	left &= GetFillerLeftPunctuators(slot);
	right &= GetFillerRightPunctuators(slot);
	return (left | right) == 0 || FilterSlotFillersByPunctuators(slot, left, right) != TFilterResult::NonePassed;
}

// --- Its own edges

// The best variant of the slot is paid for where the child is linked; the parent only learns what the others lose.
template <TCoreSide Side>
static CPunctuatorsRequest makeOutermostChildRequest(CPreciseChildEdge<Side> edge)
{
	CPunctuatorsRequest ofSlot;
	buildSlotRequest(edge, ofSlot);
	// Shifts the best variant to zero and keeps the distances: -3 and -5 become 0 and -2. Without
	// this the parent would pay for the best one a second time.
	ofSlot.AddToQualities(-ofSlot.GetBestQuality());
	CPunctuatorsRequest request = CombinePunctuatorsRequests(ofSlot, edge.FillersRequest());
	// The punctuators of a coordination are added after the combination, so they needn't agree
	// with the slot or the fillers, but they cost a penalty.
	request.AddPunctuators(edge.CoordinationPunctuators(),
	                       edge.Parent.GetQualityCalculator().Parameters().ConjunctionRightPunctuatorPenalty);
	return request;
}

// A bracket, or the bare border where there is none, stands in for what it absorbs, unless that is written too.
template <TCoreSide Side>
static void addOwnBracketToRequest(CPreciseEdge<Side> edge, const CBracketedConstruction& construction,
                                   CPunctuatorsRequest& request)
{
	const CPreciseConstituent& whole = edge.Whole;
	const std::int32_t bracket = edge.BracketOf(construction);
	request.AddPunctuators(GetPunctuatorSet(bracket), CQuality());
	const std::uint32_t written = whole.GetLogCoords().GetPosition(edge.Position()).Punctuators;
	// The bracket itself and the bare border are already requests of their own. With 1110 to
	// absorb, 0010 as the bracket and 1000 written at this position, only 0100 is left to be
	// absorbed.
	const std::uint32_t absorbed =
		edge.AbsorbedBy(construction) & ~(GetPunctuatorSet(bracket) | GetEmptyPunctuatorSet(whole) | written);
	if (absorbed != 0)
		request.Absorb(bracket != UndefinedPunctuator ? bracket : whole.GetDictionary().Header().EmptyPunctuator,
		               absorbed);
}

template <TCoreSide Side>
static void addCoreToRequest(CPreciseEdge<Side> edge, CPunctuatorsRequest& request)
{
	const CPreciseConstituent& whole = edge.Whole;
	const std::span<const CBracketedConstruction* const> constructions = whole.GetBracketedConstructions();
	if (whole.IsCoreless()) {
		request.AddPunctuators(whole.GetCoreItemPunctuators(), CQuality());
	} else if (constructions.empty()) {
		request.AddPunctuators(edge.WordPunctuators(), CQuality());
	} else {
		// The possible items are indices into the constructions. All of them add to the same
		// request, since it isn't settled yet which one is meant.
		for (const int item : whole.PossibleItems)
			addOwnBracketToRequest(edge, *constructions[item], request);
	}
}

template <TCoreSide Side>
static CPunctuatorsRequest makeEdgeRequest(CPreciseEdge<Side> edge)
{
	CPunctuatorsRequest request;
	for (int slot = 0; slot < edge.Whole.ChildCount(); ++slot) {
		const CPreciseChildEdge<Side> childEdge{edge.Whole, slot};
		// The first slot whose child reaches this edge settles the request, and the search ends
		// there. If there is none, the request stays empty until the core adds to it.
		if (childEdge.IsEdgeOfParent()) {
			request = makeOutermostChildRequest(childEdge);
			break;
		}
	}
	// The core adds its punctuators to what is there already and replaces nothing. A core inside
	// the constituent has no say at this edge.
	if (edge.CorePosition() == edge.Position())
		addCoreToRequest(edge, request);
	return request;
}

void CPreciseConstituent::CalculatePunctuatorVariants()
{
	// Without any text there are no edges to speak for, and requests from an earlier calculation
	// must not remain.
	if (!IsOvert()) {
		LeftPunctuators = RightPunctuators = CPunctuatorsRequest();
		return;
	}
	LeftPunctuators = makeEdgeRequest<TCoreSide::Left>({*this});
	RightPunctuators = makeEdgeRequest<TCoreSide::Right>({*this});
	// The bracket arcs extend the finished requests, so they come after the assignments, which
	// would overwrite them.
	AddLeftBracketArcVariants(Begin, LeftPunctuators);
	AddRightBracketArcVariants(End, RightPunctuators);
}
