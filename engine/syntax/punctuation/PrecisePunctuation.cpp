/*
 * Settles the punctuation between a parent and its children, and what a constituent asks for at
 * its own outer edges. For a slot, the dictionary's variants are compared with the punctuators
 * around the child, cut to those that fit and, when rated, to those that explain what nothing else
 * does. For an edge, a request is built from the outermost child or the core, whichever reaches
 * it, and ignorable brackets are added last. The slot variants used there come from the caller's
 * table, so a child's slot isn't matched anew.
 */
#include "syntax/punctuation/PrecisePunctuation.h"

#include "dictionary/forms/SyntParadigm.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/punctuation/IgnorableBrackets.h"
#include "syntax/punctuation/PreciseChildEdge.h"

// --- The variants of a slot

namespace {

// Narrows the punctuation that the dictionary has for a slot to what stands around its child.
class CSlotVariantSelection {
public:
	using TEdge = std::int32_t CSlotPunctuationVariant::*;

	CSlotVariantSelection(const CPreciseConstituent& parent, int slot, CPreciseConstituent::TConjunctChain chain)
		: parent(parent),
		  slot(slot),
		  leftEdge{parent, slot},
		  rightEdge{parent, slot},
		  leftContext(leftEdge.ContextPunctuators(chain)),
		  rightContext(rightEdge.ContextPunctuators(chain))
	{
		const std::span<const CSlotPunctuators> descriptions = parent.GetSlotPunctuators(slot);
		variants.reserve(descriptions.size());
		for (const CSlotPunctuators& description : descriptions)
			variants.emplace_back(description);
	}

	// Lets the child be a part of a composite word, at a price.
	void AcceptCompositeJoins()
	{
		// Must precede KeepFitting: it rewrites the variants' edges, and only then can they pass
		// the test against a context that offers a join but no plain border.
		acceptCompositeJoin(&CSlotPunctuationVariant::LeftPunctuator, leftContext);
		acceptCompositeJoin(&CSlotPunctuationVariant::RightPunctuator, rightContext);
	}

	// A required punctuator that the writer may have forgotten counts as there.
	void KeepFitting()
	{
		const CLogCoordPosition& before = leftEdge.Gap();
		const CLogCoordPosition& behind = rightEdge.Gap();
		// Replacements are added before the erasure so that they face the same tests as the
		// dictionary's own variants. The list may end up empty.
		AddReplacementVariants(parent.Children[slot].GetSlot(), variants, before.SentenceBreakPunctuators,
		                       before.BreakQuality, behind.SentenceBreakPunctuators, behind.BreakQuality);
		std::erase_if(variants, [&](const CSlotPunctuationVariant& variant) {
			return (GetPunctuatorSet(variant.LeftPunctuator) & leftContext) == 0 ||
			       (GetPunctuatorSet(variant.RightPunctuator) & rightContext) == 0 ||
			       !areConditionsMet(*variant.Description);
		});
	}

	// Where only the slot can explain a punctuator, the variants that don't are dropped, but never the last one.
	void PreferExplaining()
	{
		// The left edge goes first and so has priority: if it leaves a single variant, the right
		// edge is no longer asked. Punctuators that a filler allows don't count as needing the
		// slot.
		if (variants.size() > 1) {
			keepNaming(&CSlotPunctuationVariant::LeftPunctuator,
			           leftEdge.UnexplainedPunctuators() & ~leftEdge.FillerPunctuators());
		}
		if (variants.size() > 1) {
			keepNaming(&CSlotPunctuationVariant::RightPunctuator,
			           rightEdge.UnexplainedPunctuators() & ~rightEdge.FillerPunctuators());
		}
	}

	// Moves the variants out, so it has to be the last call on a selection.
	CSlotPunctuation Finish() { return {std::move(variants), leftContext, rightContext}; }

private:
	const CPreciseConstituent& parent;
	const int slot;
	// The contexts below are computed from these edges, and members are initialized in the order
	// of declaration, so the edges must stay above them.
	const CPreciseChildEdge<TCoreSide::Left> leftEdge;
	const CPreciseChildEdge<TCoreSide::Right> rightEdge;
	const std::uint32_t leftContext;
	const std::uint32_t rightContext;
	CArray<CSlotPunctuationVariant> variants;

	// For the parent, and for some filler.
	bool areConditionsMet(const CSlotPunctuators& description) const
	{
		// The parent's conditions and a filler's are tested apart, with null for the one not in
		// question. One satisfied filler is enough; a slot without fillers fails.
		return description.IsSatisfied(&parent.GrammarValue, nullptr) &&
		       std::ranges::any_of(parent.Children[slot].Fillers(), [&](const CPreciseFillerLink& link) {
				   return description.IsSatisfied(nullptr, &link.Child->GrammarValue);
			   });
	}

	void acceptCompositeJoin(TEdge edge, std::uint32_t context)
	{
		const std::int32_t join = parent.GetDictionary().Header().CompositeJoinPunctuator;
		// Nothing to do where a plain border will serve, or where no join stands. Otherwise every
		// variant takes the join at this edge, whatever it named before.
		if ((context & GetEmptyPunctuatorSet(parent)) != 0 || (context & GetPunctuatorSet(join)) == 0)
			return;
		const CQuality penalty = parent.GetQualityCalculator().Parameters().ExtraIgnorablePunctuatorPenalty;
		for (CSlotPunctuationVariant& variant : variants) {
			variant.*edge = join;
			// Each edge charges half, so a child joined on both sides bears the whole penalty.
			variant.Quality += CQuality(penalty.Units() / 2);
		}
	}

	void keepNaming(TEdge edge, std::uint32_t needed)
	{
		if (needed == 0)
			return;
		// Going backwards keeps the indexes still to be visited valid after an erasure. If none of
		// three variants names a needed punctuator, the third and second are erased and the loop
		// stops with the first. If only the third does, the other two go. Naming any one of the
		// needed punctuators suffices.
		for (std::size_t i = variants.size(); i-- > 0 && variants.size() > 1;) {
			if ((GetPunctuatorSet(variants[i].*edge) & needed) == 0)
				variants.erase(variants.begin() + i);
		}
	}
};

} // namespace

// Gives the variants that fit, without a preference or a final rating, for either way of treating
// the conjunct chain.
CSlotPunctuation FindFittingPunctuation(const CPreciseConstituent& parent, int slot,
                                        CPreciseConstituent::TConjunctChain chain)
{
	CSlotVariantSelection selection(parent, slot, chain);
	selection.KeepFitting();
	return selection.Finish();
}

CSlotPunctuation RateSlotPunctuation(const CPreciseConstituent& parent, int slot)
{
	CSlotVariantSelection selection(parent, slot, CPreciseConstituent::TConjunctChain::FollowConjunction);
	if (parent.Children[slot].IsEmergency())
		selection.AcceptCompositeJoins();
	selection.KeepFitting();
	selection.PreferExplaining();
	CSlotPunctuation punctuation = selection.Finish();
	// Rated only after the selection, so variants that were dropped cost no calculation.
	for (CSlotPunctuationVariant& variant : punctuation.Variants) {
		variant.Quality = parent.GetQualityCalculator().CalculatePunctuatorQuality(
			parent.Children[slot].GetSlotNumber(), parent.GetGenericModel().Paradigm->GetNumber(),
			parent.GetChildSide(slot), variant);
	}
	return punctuation;
}

// Drops fillers that can't account for a punctuator which only a filler could explain. False means
// that none passed. A child that isn't overt has no edges to check, and an emergency link is let
// through.
bool FilterFillersByPunctuation(CPreciseConstituent& parent, int slot)
{
	if (!parent.GetChild(slot).IsOvert() || parent.Children[slot].IsEmergency())
		return true;
	const CPreciseChildEdge<TCoreSide::Left> leftEdge{parent, slot};
	const CPreciseChildEdge<TCoreSide::Right> rightEdge{parent, slot};
	std::uint32_t left = leftEdge.UnexplainedPunctuators();
	std::uint32_t right = rightEdge.UnexplainedPunctuators();
	// Any description counts here, even one whose conditions aren't met, so this removes no filler
	// on account of a punctuator that the slot might explain.
	for (const CSlotPunctuators& description : parent.GetSlotPunctuators(slot)) {
		left &= ~GetPunctuatorSet(description.GetLeftPunctuator());
		right &= ~GetPunctuatorSet(description.GetRightPunctuator());
	}
	// With unexplained bits 0110 and a slot that names 0010, 0100 is left. If no filler allows
	// that, the mask becomes 0 and nothing is filtered, since demanding it would reject them all.
	left &= leftEdge.FillerPunctuators();
	right &= rightEdge.FillerPunctuators();
	return (left | right) == 0 || parent.FilterSlotFillersByPunctuators(slot, left, right) != TFilterResult::NonePassed;
}

// --- Its own edges

// The best variant of the slot is paid for where the child is linked; the parent only learns what the others lose.
template <TCoreSide Side>
static CPunctuatorsRequest makeOutermostChildRequest(CPreciseChildEdge<Side> edge, CSlotPunctuationTable& ofSlots)
{
	CPunctuatorsRequest ofSlot;
	ofSlot.AddSlotVariants(ofSlots.Get(edge.Slot).Variants, RequestEdgeOn<Side>);
	// Makes the best variant free and keeps the distances: qualities of -2 and -5 become 0 and -3.
	// Otherwise the best one would be paid for twice.
	ofSlot.AddToQualities(-ofSlot.GetBestQuality());
	CPunctuatorsRequest request = CombinePunctuatorsRequests(ofSlot, edge.FillersRequest());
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
	// If the construction absorbs 1110, the bracket is 0010, the plain border 0001 and 0100 is
	// written, only 1000 is absorbed. A written punctuator has to be explained in its own right.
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
	// Without a core the items speak for the edge, and without bracketed constructions the word
	// does. Otherwise each construction still possible adds its own bracket, so the request may
	// hold several alternatives.
	if (whole.IsCoreless()) {
		request.AddPunctuators(GetCoreItemPunctuators(whole), CQuality());
	} else if (constructions.empty()) {
		request.AddPunctuators(edge.WordPunctuators(), CQuality());
	} else {
		for (const int item : whole.PossibleItems)
			addOwnBracketToRequest(edge, *constructions[item], request);
	}
}

template <TCoreSide Side>
static CPunctuatorsRequest makeEdgeRequest(CPreciseEdge<Side> edge, CSlotPunctuationTable& ofSlots)
{
	CPunctuatorsRequest request;
	for (int slot = 0; slot < edge.Whole.ChildCount(); ++slot) {
		const CPreciseChildEdge<Side> childEdge{edge.Whole, slot};
		if (childEdge.IsEdgeOfParent()) {
			// An assignment, so the core and the brackets must be added after it. Only the first
			// child found at the edge counts.
			request = makeOutermostChildRequest(childEdge, ofSlots);
			break;
		}
	}
	if (edge.CorePosition() == edge.Position())
		addCoreToRequest(edge, request);
	return request;
}

void CalculatePunctuatorVariants(CPreciseConstituent& constituent, CSlotPunctuationTable& ofSlots)
{
	if (!constituent.IsOvert()) {
		// Both are reset, so no requests from an earlier calculation remain.
		constituent.LeftPunctuators = constituent.RightPunctuators = CPunctuatorsRequest();
		return;
	}
	constituent.LeftPunctuators = makeEdgeRequest<TCoreSide::Left>({constituent}, ofSlots);
	constituent.RightPunctuators = makeEdgeRequest<TCoreSide::Right>({constituent}, ofSlots);
	// For a constituent from 3 to 9, brackets from 3 to 6 can add a variant at its left edge,
	// while those from 3 to 9 enclose it whole and are left out.
	AddBracketArcVariants<TCoreSide::Left>(constituent, constituent.Begin, constituent.LeftPunctuators);
	AddBracketArcVariants<TCoreSide::Right>(constituent, constituent.End, constituent.RightPunctuators);
}
