// How well the punctuators between the children of a precise constituent, and beside its core, fit what is wanted
// there.

#include "foundation/Constants.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/punctuation/IgnorableBrackets.h"
#include "syntax/punctuation/PreciseChildEdge.h"
#include "syntax/punctuation/PrecisePunctuation.h"

#include <bit>

namespace {

// What a child and its slot bring to a boundary.
struct CBoundarySide {
	std::span<const CSlotPunctuationVariant> Variants; // of the slot
	CQuality SlotQuality;                              // this edge's half of the best of them
	CPunctuatorsRequest OfFillers;
	CPunctuatorsRequest Request;  // of all together, measured from the quality of the slot
	std::uint32_t Context = 0;    // what counts as standing there
	std::uint32_t Explained = 0;  // needs no rating
	std::uint32_t Claimed = 0;    // by anything but the slot
	CPunctuatorsRequest Fallback; // what is tolerated where nobody wants it
};

// Rates the punctuators of one gap against requests. Those that are written as one count as one, by the best of them.
class CGapRating {
public:
	CGapRating(const CLogCoordPosition& gap, const CQualityParameters& parameters) : gap(gap), parameters(parameters) {}

	// As good as the worst punctuator that the side must accept, and a penalty for each that it doesn't.
	CQuality EvaluateOneSidedBoundary(std::uint32_t present, const CBoundarySide& side) const
	{
		CQuality quality = findBest(side.Request, side.Context);
		CQuality penalties;
		forEachGroup(present, [&](std::uint32_t group) {
			if (const CQuality accepted = rateGroup(side.Request, group); !accepted.IsFailed())
				quality = std::min(quality, accepted);
			else
				penalties += rateUnwanted(side.Fallback, group);
		});
		return quality.IsFailed() ? std::min(quality + penalties, FailureQuality) : quality + penalties;
	}

	// Each punctuator goes to the side that likes it better; if both like it alike, to the one that is worse anyway.
	CQuality EvaluateTwoSidedBoundary(std::uint32_t present, const CBoundarySide& left, const CBoundarySide& right,
	                                  const CPunctuatorsRequest& fallback) const
	{
		CQuality ofLeft = findBest(left.Request, left.Context);
		CQuality ofRight = findBest(right.Request, right.Context);
		CQuality shared = UnsetQuality;
		CQuality penalties;
		forEachGroup(present, [&](std::uint32_t group) {
			const CQuality byLeft = rateGroup(left.Request, group);
			const CQuality byRight = rateGroup(right.Request, group);
			if (byLeft.IsFailed() && byRight.IsFailed()) {
				penalties += rateUnwanted(fallback, group);
				return;
			}
			CQuality& taker = byLeft > byRight ? ofLeft : byLeft < byRight ? ofRight : shared;
			taker = std::min(taker, std::max(byLeft, byRight));
		});
		const CQuality weaker = std::min({ofLeft, ofRight, shared});
		const CQuality total = weaker + std::max(ofLeft, ofRight) + penalties;
		return weaker.IsFailed() ? std::min(total, FailureQuality) : total;
	}

private:
	const CLogCoordPosition& gap;
	const CQualityParameters& parameters;

	template <class TVisit>
	void forEachGroup(std::uint32_t punctuators, TVisit visit) const
	{
		while (punctuators != 0) {
			const std::uint32_t group = gap.CloseOverCombinations(GetPunctuatorSet(std::countr_zero(punctuators)));
			visit(group);
			punctuators &= ~group;
		}
	}

	static CQuality findBest(const CPunctuatorsRequest& request, std::uint32_t punctuators)
	{
		CQuality best = FailureQuality;
		for (; punctuators != 0; punctuators &= punctuators - 1)
			best = std::max(best, request.GetQuality(std::countr_zero(punctuators)));
		return best;
	}

	CQuality rateGroup(const CPunctuatorsRequest& request, std::uint32_t group) const
	{
		const CQuality usual = findBest(request, group & ~gap.RarePunctuators);
		const CQuality rare = findBest(request, group & gap.RarePunctuators);
		return rare.IsFailed() ? usual : std::max(usual, rare + parameters.SuspiciousPunctuatorPenalty);
	}

	CQuality rateUnwanted(const CPunctuatorsRequest& fallback, std::uint32_t group) const
	{
		return std::max(parameters.ExtraUnallowedPunctuatorPenalty, findBest(fallback, group)) +
		       ((group & gap.RarePunctuators) != 0 ? parameters.SuspiciousPunctuatorPenalty : CQuality());
	}
};

class CPunctuationEvaluator {
public:
	static constexpr int NoSlot = CPreciseConstituent::NoSlot;

	CPunctuationEvaluator(const CPreciseConstituent& parent, CSlotPunctuationTable& ofSlots)
		: parent(parent),
		  coords(parent.GetLogCoords()),
		  parameters(parent.GetQualityCalculator().Parameters()),
		  ofSlots(ofSlots)
	{
	}

	// Behind the child in one slot and before that in the other. One of them may be missing.
	CQuality EvaluateBoundary(int leftSlot, int rightSlot)
	{
		Verify(leftSlot != NoSlot || rightSlot != NoSlot, "a boundary has no child on either side");
		if (isEmergency(leftSlot) || isEmergency(rightSlot))
			return {};
		if (leftSlot == NoSlot)
			return evaluateEdge<TCoreSide::Left>({parent, rightSlot});
		if (rightSlot == NoSlot || parent.GetChild(leftSlot).End != parent.GetChild(rightSlot).Begin)
			return evaluateEdge<TCoreSide::Right>({parent, leftSlot});
		return evaluateJunction(leftSlot);
	}

	// A sentence that is not the first one should be set off from the text before it.
	CQuality GetFragmentStartPenalty() const
	{
		Verify(parent.BracketFlag, "only a constituent at the top begins a fragment");
		if (parent.CoreBegin < 1)
			return {};
		const CGenericLexicalArc* const core = parent.GetCoreArc();
		const int node = core != nullptr ? core->Begin : coords.GetEnd(parent.CoreBegin);
		const auto setsOff = [](const CGenericLexicalArc* arc) {
			using namespace SembraEngine;
			return arc->Type == LWT_Space || arc->Type == LWT_LineBreak || arc->Type == LWT_Paragraph ||
			       arc->Lemma == LexicalClassEnumeration;
		};
		const CGenericLexicalStructure& words = parent.GenericConstituent->Graph->GenericLexicalStructure;
		return std::ranges::any_of(words.GetIncoming(node), setsOff) ? CQuality()
		                                                             : parameters.PreferredPunctuatorAbsencePenalty;
	}

private:
	const CPreciseConstituent& parent;
	const CLogCoordSystem& coords;
	const CQualityParameters& parameters;
	CSlotPunctuationTable& ofSlots;

	bool isEmergency(int slot) const { return slot != NoSlot && parent.Children[slot].IsEmergency(); }

	// No bonus makes up for a failure.
	static CQuality addToRating(CQuality rating, CQuality rest)
	{
		return rating.IsFailed() ? std::min(rating + rest, FailureQuality) : rating + rest;
	}

	// --- Boundaries

	// One that no other child shares.
	template <TCoreSide Side>
	CQuality evaluateEdge(CPreciseChildEdge<Side> edge)
	{
		CBoundarySide side;
		if (!rateSlot(edge, side))
			return FailureQuality;
		if (edge.IsEdgeOfParent() && !parent.BracketFlag) // the grandparent's business
			return side.SlotQuality;
		describeRequest(edge, side);

		CQuality quality = side.SlotQuality;
		if (edge.Position() == CPreciseEdge<OppositeSide(Side)>{parent}.CorePosition())
			quality += edge.IsLeft ? CalculateSplitWordPenalty(NoSlot, edge.Slot)
			                       : CalculateSplitWordPenalty(edge.Slot, NoSlot);

		const CGenericConstituent& rough = *parent.GenericConstituent;
		const std::uint32_t ofHyphenoid = rough.IsInShortHyphenoid() ? rough.HyphenoidGrammemes : 0;
		const std::uint32_t present = edge.Gap().Punctuators & ~(ofHyphenoid | side.Explained);
		if (present != 0) {
			side.Fallback = allowBracketsAt(edge.Position());
			addTolerated(edge, side.Fallback);
		}
		return addToRating(CGapRating(edge.Gap(), parameters).EvaluateOneSidedBoundary(present, side), quality);
	}

	CQuality evaluateJunction(int pair)
	{
		const CPreciseChildEdge<TCoreSide::Right> leftEdge{parent, pair};
		const CPreciseChildEdge<TCoreSide::Left> rightEdge{parent, pair + 1};
		CBoundarySide left;
		CBoundarySide right;
		if (!rateSlot(leftEdge, left) || !rateSlot(rightEdge, right))
			return FailureQuality;
		describeRequest(leftEdge, left);
		describeRequest(rightEdge, right);

		const int position = leftEdge.Position();
		const CLogCoordPosition& gap = leftEdge.Gap();
		CPunctuatorsRequest fallback = allowBracketsAt(position);
		CQuality quality = left.SlotQuality + right.SlotQuality + CalculateSplitWordPenalty(pair, pair + 1);
		if (parent.Children[pair].SurfaceSlot == parent.Children[pair + 1].SurfaceSlot) {
			CPunctuatorsRequest tolerated = fallback;
			addTolerated(leftEdge, tolerated);
			addTolerated(rightEdge, tolerated);
			const std::uint32_t claimed =
				GetWrittenPunctuators(gap, left.Claimed | right.Claimed | tolerated.GetAllowedPunctuators());
			const std::uint32_t allowed = left.Request.GetAllowedPunctuators() | right.Request.GetAllowedPunctuators();
			quality += CalculateConjunctPunctuationAgreement(pair, left.Variants, right.Variants,
			                                                 gap.Punctuators & ~claimed & allowed);
		}

		if ((position <= parent.CoreEnd && leftEdge.SurfaceSlot().AllowsIgnorablePunctuators()) ||
		    (position >= parent.CoreBegin && rightEdge.SurfaceSlot().AllowsIgnorablePunctuators())) {
			fallback.AddPunctuators(gap.IgnorablePunctuators & ~GetEmptyPunctuatorSet(parent),
			                        parameters.ExtraIgnorablePunctuatorPenalty);
		}
		const std::uint32_t present = gap.Punctuators & ~(left.Explained | right.Explained);
		return addToRating(CGapRating(gap, parameters).EvaluateTwoSidedBoundary(present, left, right, fallback),
		                   quality);
	}

	// False when the fillers or the slot require what isn't there.
	template <TCoreSide Side>
	bool rateSlot(CPreciseChildEdge<Side> edge, CBoundarySide& side)
	{
		side.OfFillers = edge.FillersRequest();
		if (!side.OfFillers.RequiredSets.empty() && !side.OfFillers.IsSatisfiedBy(edge.BoundaryPunctuators()))
			return false;

		const CSlotPunctuation& ofSlot = ofSlots.Get(edge.Slot);
		side.Variants = ofSlot.Variants;
		side.Context = OnSide<Side>(ofSlot.LeftContext, ofSlot.RightContext);
		side.Request.AddSlotVariants(side.Variants, RequestEdgeOn<Side>);
		if (side.Variants.empty() || !side.Request.IsSatisfiedBy(side.Context))
			return false;
		side.SlotQuality = side.Request.GetBestQuality();
		return true;
	}

	// All else but the fallback.
	template <TCoreSide Side>
	void describeRequest(CPreciseChildEdge<Side> edge, CBoundarySide& side) const
	{
		CPunctuatorsRequest& ofSlot = side.Request;
		ofSlot.AddToQualities(-side.SlotQuality);
		const std::uint32_t ofConjunction = edge.HasNextSlot() ? GetConjunctionPunctuators(parent, edge.Pair()) : 0;
		const std::uint32_t ofCoordination = edge.CoordinationPunctuators();
		const std::uint32_t ofContraction = GetContractionPunctuators(parent, edge.Position());
		ofSlot.AddPunctuators(ofConjunction, CQuality());
		ofSlot.AddPunctuators(ofCoordination, parameters.ConjunctionRightPunctuatorPenalty);
		ofSlot.AddPunctuators(ofContraction, parameters.ContractionPunctuatorPenalty);

		side.Request = CombinePunctuatorsRequests(ofSlot, side.OfFillers);
		side.Explained = edge.ExplainedPunctuators(TConjunctionPunctuators::Ignored);
		side.Claimed =
			ofConjunction | ofCoordination | ofContraction | side.OfFillers.GetAllowedPunctuators() | side.Explained;
	}

	CPunctuatorsRequest allowBracketsAt(int position) const
	{
		CPunctuatorsRequest request;
		AddBracketArcVariants<TCoreSide::Right>(parent, position, request);
		AddBracketArcVariants<TCoreSide::Left>(parent, position, request);
		return request;
	}

	// Ignorable punctuators may stand on the side of a child that faces away from the core, on the other one only if
	// the slot says so. At the edges of a sentence anything may.
	template <TCoreSide Side>
	void addTolerated(CPreciseChildEdge<Side> edge, CPunctuatorsRequest& request) const
	{
		const bool facesCore =
			edge.IsLeft ? parent.ChildEndsAfterCore(edge.Slot) : parent.ChildStartsBeforeCore(edge.Slot);
		std::uint32_t tolerated = edge.IsEdgeOfParent() ? edge.Gap().Punctuators : 0;
		if (!facesCore || edge.SurfaceSlot().AllowsIgnorablePunctuators())
			tolerated |= edge.Gap().IgnorablePunctuators & ~(edge.IsLeft ? GetEmptyPunctuatorSet(parent) : 0);
		request.AddPunctuators(tolerated, parameters.ExtraIgnorablePunctuatorPenalty);
	}

	// --- Words that are written as one

	// For two sides, the core or a child each, that are written without anything between them although their own words
	// are apart: a part of a word depends on another word.
	CQuality CalculateSplitWordPenalty(int leftSlot, int rightSlot) const
	{
		const CPreciseConstituent& left = leftSlot != NoSlot ? parent.GetChild(leftSlot) : parent;
		const CPreciseConstituent& right = rightSlot != NoSlot ? parent.GetChild(rightSlot) : parent;
		const auto hasBlank = [&](int position) { return coords.GetPosition(position).IsExplicitBoundary; };
		if (parent.IsCoreless() || hasBlank(leftSlot != NoSlot ? left.End : right.Begin) ||
		    !CPositionStretch{left.CoreEnd, right.CoreBegin}.Any(hasBlank))
			return {};
		return findTextEdge<TCoreSide::Right>(leftSlot) == findTextEdge<TCoreSide::Left>(rightSlot)
		           ? parameters.AllowedPunctuatorPenalty
		           : CQuality();
	}

	// The least far that any filler of the slot reaches in the text; without a slot, the core.
	template <TCoreSide Side>
	int findTextEdge(int slot) const
	{
		if (slot == NoSlot)
			return CPreciseEdge<Side>{parent}.CoreNode();
		CPreciseConstituentMap<int> memo;
		const auto edgeOf = [&](const CPreciseConstituent& filler) {
			return Side == TCoreSide::Left ? filler.GetVariantsTextBegin(memo) : filler.GetVariantsTextEnd(memo);
		};
		int innermost = edgeOf(parent.GetChild(slot));
		for (const CPreciseFillerLink& link : CPreciseFillerRange(parent.Children[slot].Head().Next))
			innermost = COutwards<Side>::Inner(innermost, edgeOf(*link.Child));
		return innermost;
	}

	// --- Two fillers of one slot

	// They should be set off alike, and by variants that between them explain the punctuators that nothing else does.
	CQuality CalculateConjunctPunctuationAgreement(int pair, std::span<const CSlotPunctuationVariant> leftVariants,
	                                               std::span<const CSlotPunctuationVariant> rightVariants,
	                                               std::uint32_t unexplained) const
	{
		if (parent.GetSlotPunctuators(pair).size() < 2 && !HasOmissibleRequiredPunctuator(pair))
			return {};
		if (parent.ChildStartsBeforeCore(pair + 1)
		        ? namesCompositeJoin(rightVariants, &CSlotPunctuationVariant::RightPunctuator)
		        : parent.ChildEndsAfterCore(pair) &&
		              namesCompositeJoin(leftVariants, &CSlotPunctuationVariant::LeftPunctuator))
			return {};

		CQuality best = parameters.DifferentPunctuationPenalty;
		for (const CSlotPunctuationVariant& left : leftVariants) {
			for (const CSlotPunctuationVariant& right : rightVariants) {
				const std::uint32_t named =
					GetPunctuatorSet(left.RightPunctuator) | GetPunctuatorSet(right.LeftPunctuator);
				if ((unexplained & ~named) != 0 || asWritten(left.LeftPunctuator) != asWritten(right.LeftPunctuator) ||
				    asWritten(left.RightPunctuator) != asWritten(right.RightPunctuator))
					continue;
				const CQuality loss =
					std::min(left.Quality - leftVariants[0].Quality, right.Quality - rightVariants[0].Quality);
				best = std::max(best, CQuality(loss.Units() / 2));
			}
		}
		return best;
	}

	// Then even a slot with a single variant may be written in two ways.
	bool HasOmissibleRequiredPunctuator(int slot) const
	{
		const std::uint32_t before = coords.GetPosition(parent.GetChild(slot).Begin).SentenceBreakPunctuators;
		const std::uint32_t behind = coords.GetPosition(parent.GetChild(slot).End).SentenceBreakPunctuators;
		return std::ranges::any_of(parent.GetSlotPunctuators(slot), [&](const CSlotPunctuators& description) {
			constexpr auto required = CSlotPunctuators::TStatus::Required;
			return (description.GetLeftStatus() == required &&
			        (GetPunctuatorSet(description.GetLeftPunctuator()) & before) != 0) ||
			       (description.GetRightStatus() == required &&
			        (GetPunctuatorSet(description.GetRightPunctuator()) & behind) != 0);
		});
	}

	bool namesCompositeJoin(std::span<const CSlotPunctuationVariant> variants,
	                        std::int32_t CSlotPunctuationVariant::*edge) const
	{
		return std::ranges::find(variants, parent.GetDictionary().Header().CompositeJoinPunctuator, edge) !=
		       variants.end();
	}

	// A virtual punctuator looks like none.
	std::int32_t asWritten(std::int32_t punctuator) const
	{
		const CSemanticDictionary& dictionary = parent.GetDictionary();
		return dictionary.Punctuators()[punctuator]->IsVirtual() ? dictionary.Header().EmptyPunctuator : punctuator;
	}
};

// The sum over the inner boundaries. False when one of them fails.
bool EvaluatePunctuation(const CPreciseConstituent& constituent, CSlotPunctuationTable& ofSlots, CQuality& quality)
{
	quality = CQuality();
	if (!constituent.IsOvert() || constituent.Children.empty())
		return true;

	CPunctuationEvaluator evaluator(constituent, ofSlots);
	bool isValid = true;
	const auto addBoundary = [&](int leftSlot, int rightSlot) {
		const CQuality ofBoundary = evaluator.EvaluateBoundary(leftSlot, rightSlot);
		isValid &= !ofBoundary.IsFailed();
		quality += ofBoundary;
	};
	const auto endsAtCore = [&](int slot) {
		const int end = constituent.GetChild(slot).End;
		return !constituent.IsCoreless() && (end == constituent.CoreBegin || end == constituent.CoreEnd);
	};

	constexpr int none = CPreciseConstituent::NoSlot;
	int previous = none;
	for (int slot = 0; slot < constituent.ChildCount() && constituent.GetChild(slot).IsOvert(); previous = slot++) {
		if (previous != none && endsAtCore(previous))
			addBoundary(std::exchange(previous, none), none);
		addBoundary(previous, slot);
	}
	if (previous != none)
		addBoundary(previous, none);
	if (constituent.BracketFlag)
		quality += evaluator.GetFragmentStartPenalty();
	return isValid;
}

} // namespace

void UpdatePunctuationQuality(CPreciseConstituent& constituent, CSlotPunctuationTable& ofSlots)
{
	CQuality quality;
	constituent.HasInvalidPunctuation = !EvaluatePunctuation(constituent, ofSlots, quality);
	constituent.ProperQuality.Set(TProperComponent::Punctuation, quality);
}

bool HasGrammarDependentSlotPunctuation(const CPreciseConstituent& constituent)
{
	const auto hasCondition = [](const CSlotPunctuators& description) {
		return description.GetParentExpression() != nullptr || description.GetChildExpression() != nullptr;
	};
	return std::ranges::any_of(std::views::iota(0, constituent.ChildCount()), [&](int slot) {
		return std::ranges::any_of(constituent.GetSlotPunctuators(slot), hasCondition);
	});
}
