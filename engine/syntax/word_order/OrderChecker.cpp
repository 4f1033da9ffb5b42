/*
 * Scores the order of a parent's children against the order rules of its paradigm. Both sides of
 * the core must hold their entries before a rule is tried, either from SetChildSlots or collected
 * from a constituent, and the stored grammar value must be set, because rule conditions are tested
 * on it. Rules picked by a bit mask are then matched one side at a time. For a constituent, the
 * best rule's own quality is subtracted, which leaves the cost of the order.
 */
#include "syntax/word_order/OrderChecker.h"

#include "syntax/models/QualityCalculator.h"
#include "syntax/word_order/ReachedPositions.h"

namespace {

const CObjectList<CCommunicativeForm>* findOrderRulesOf(const CGenericModel& model)
{
	const CCommunicativeParadigm* const orders =
		model.Paradigm != nullptr ? model.Paradigm->GetCommunicativeParadigm() : nullptr;
	return orders != nullptr ? &orders->GetForms() : nullptr;
}

// Whether a child would stand between the core and a new one at the edge of a side.
bool standsInsideEdgeChild(const CPreciseConstituent& parent, int child, CSurfaceSlot::TSide side)
{
	const CSurfaceSlot& slot = parent.Children[child].GetSlot();
	const bool keepsToEdge = side == CSurfaceSlot::TSide::Left ? slot.KeepsToLeftEdge() : slot.KeepsToRightEdge();
	return parent.GetChild(child).IsOvert() && parent.GetChildSide(child) == side && !slot.IsOfInternalClass() &&
	       !keepsToEdge;
}

} // namespace

COrderChecker::COrderChecker(const CPreciseModel& model, const CGenericConstituent* rough)
	: model(model), rough(rough), rules(findOrderRulesOf(*model.GenericModel))
{
}

bool COrderChecker::holds(const CGrammarValueExpression* condition) const
{
	return CGrammarValueExpression::IsSatisfied(condition, grammarValue);
}

CQuality COrderChecker::qualityOf(const CCommunicativeForm& rule) const
{
	return model.GenericModel->GetQualityCalculator().CalculateOrderTemplateQuality(rule);
}

// A shared child can come only from a side on which the word may have a conjunct.
COrderChecker::TEmptyPlace COrderChecker::emptyPlaceOn(const CSide& side, TEmptyPlace wanted) const
{
	const bool mayHaveConjunct =
		side.Side == TSide::Left ? model.HasFirstOrderGrammeme() : model.HasSecondOrderGrammeme();
	return mayHaveConjunct ? wanted : TEmptyPlace::Refused;
}

CQuality COrderChecker::CalculateSequenceQuality(TSequence sequence)
{
	if (!HasOrderRules())
		return CQuality();
	const bool areConjuncts = sequence == TSequence::Conjuncts;
	// The cached slots depend on isTolerant, so they are dropped when it changes and kept while
	// the same kind of sequence is asked about.
	if (std::exchange(isTolerant, areConjuncts) != areConjuncts)
		allowedSlots.reset();
	const TEmptyPlace onLeft = areConjuncts ? TEmptyPlace::Excused : emptyPlaceOn(left, TEmptyPlace::Excused);
	const TEmptyPlace onRight = areConjuncts ? TEmptyPlace::Excused : emptyPlaceOn(right, TEmptyPlace::Excused);

	CQuality best = ImpossibleQuality;
	visitRules(model.ParadigmVariants, [&](const CCommunicativeForm& rule, TOrderRuleMask) {
		const CQuality quality = qualityOf(rule);
		// The cheap comparison comes first, so only a rule that could win is matched. After a rule
		// of -1 is accepted, one of -3 is passed over and one of 0 is still tried.
		if (quality > best && holds(rule.GetExpression()) && MatchSidePositions(left, rule, onLeft) &&
		    MatchSidePositions(right, rule, onRight))
			best = quality;
	});
	return best;
}

CQuality COrderChecker::EvaluateRuleQualities(const CCommunicativeForm& rule, TEmptyPlace emptyPlace)
{
	if (!holds(rule.GetExpression()))
		return ImpossibleQuality;
	const CQuality onLeft = MatchSideQualities(left, rule, emptyPlaceOn(left, emptyPlace));
	if (!onLeft.IsPossible())
		return ImpossibleQuality;
	const CQuality onRight = MatchSideQualities(right, rule, emptyPlaceOn(right, emptyPlace));
	return onRight.IsPossible() ? onLeft + onRight : ImpossibleQuality;
}

CQuality COrderChecker::evaluateAndRecord(const CCommunicativeForm& rule, TEmptyPlace emptyPlace)
{
	// Matches of this rule get later stamps than this one. On failure both sides are rolled back,
	// since the left may have recorded matches before the right refused.
	const int stampBefore = matchCounter;
	const CQuality quality = EvaluateRuleQualities(rule, emptyPlace);
	for (CSide* const side : {&left, &right}) {
		if (quality.IsPossible())
			side->PruneRecords(stampBefore);
		else
			side->RollBackRecords(stampBefore);
	}
	return quality;
}

CQuality COrderChecker::CheckConstituent(const CPreciseConstituent& constituent, TOrderRuleMask& passed)
{
	// Read before passed is cleared: if that is the constituent's own mask, clearing it first
	// would leave no rule to visit.
	const TOrderRuleMask admissible = constituent.SyntacticFormsMask & model.ParadigmVariants;
	passed = 0;
	if (!HasOrderRules())
		return CQuality();
	grammarValue = constituent.GrammarValue;
	if (!CollectConstituentEntries(constituent, {}))
		return FailureQuality;
	PreparePositionRecords();

	CQuality bestRule = ImpossibleQuality;
	CQuality bestTotal = ImpossibleQuality;
	visitRules(admissible, [&](const CCommunicativeForm& rule, TOrderRuleMask bit) {
		const CQuality sides = evaluateAndRecord(rule, TEmptyPlace::Excused);
		if (!sides.IsPossible())
			return;
		passed |= bit;
		const CQuality own = qualityOf(rule);
		bestRule = std::max(bestRule, own);
		bestTotal = std::max(bestTotal, own + sides);
	});
	// Only rules that passed count on either side of the difference. Rules of -1 and -4 whose
	// sides cost -5 and 0 have totals of -6 and -4, so the result is -4 - -1 = -3.
	return passed != 0 ? bestTotal - bestRule : ImpossibleQuality;
}

CQuality COrderChecker::CalculateEdgeChildQuality(const CPreciseConstituent& constituent, std::uint16_t slot,
                                                  const CGrammarValueSet& childValue, TSide side)
{
	if (!HasOrderRules())
		return CQuality();

	CShortArray<std::uint16_t, 10> slots;
	CArray<CGrammarValueSet> values;
	const auto append = [&](std::uint16_t number, CGrammarValueSet value) {
		slots.push_back(number);
		values.push_back(std::move(value));
	};
	const bool isLeft = side == TSide::Left;
	// The new child comes first on the left and last on the right; the other side stays empty. On
	// the right, slots 5 and 7 with a new 9 give CoreMarker, 5, 7, 9. The marker's value only
	// keeps both lists equally long.
	append(isLeft ? slot : CoreMarker, isLeft ? childValue : constituent.GrammarValue);
	for (int child = 0; child < constituent.ChildCount(); ++child) {
		if (standsInsideEdgeChild(constituent, child, side))
			append(constituent.Children[child].GetSlotNumber(), constituent.GetSlotFillersGrammarValue(child));
	}
	append(isLeft ? CoreMarker : slot, isLeft ? constituent.GrammarValue : childValue);

	if (!SetChildSlots(slots, values))
		return FailureQuality;
	return CalculateEdgeChildQualityForRules(constituent.SyntacticFormsMask, isLeft ? left : right);
}

CQuality COrderChecker::CalculateEdgeChildQualityForRules(TOrderRuleMask mask, CSide& side)
{
	CQuality bestRule = ImpossibleQuality;
	CQuality bestTotal = ImpossibleQuality;
	visitRules(mask & model.ParadigmVariants, [&](const CCommunicativeForm& rule, TOrderRuleMask) {
		const CQuality own = qualityOf(rule);
		// Counted before the rule is tried, so being pushed to a worse rule is part of the cost:
		// if a rule of 0 refuses and one of -2 has an edge cost of -1, the result is -3.
		bestRule = std::max(bestRule, own);
		if (const CQuality edge = CalculateRuleEdgeQuality(rule, side); !edge.IsFailed())
			bestTotal = std::max(bestTotal, own + edge);
	});
	return bestTotal.IsFailed() ? FailureQuality : bestTotal - bestRule;
}

// The whole side against the side without its outermost entry.
CQuality COrderChecker::CalculateRuleEdgeQuality(const CCommunicativeForm& rule, CSide& side)
{
	if (!holds(rule.GetExpression()))
		return ImpossibleQuality;
	const int end = side.End();
	// A position is the number of entries passed so far. Each place works on a copy, so one that
	// can't be applied is skipped without spoiling what was reached before.
	const auto reachFrom = [&](int start) {
		auto reached = StartAtPosition<CReachedQualities>(start, end);
		for (const COrderItem* const item : rule.GetSideExpression(side.Side)) {
			CReachedQualities next = reached;
			if (ApplyItemQualities(side, *item, next, TEmptyPlace::Excused, TAllowedSlots::Accepted))
				reached = std::move(next);
		}
		return reached;
	};

	const CReachedQualities whole = reachFrom(0);
	if (whole.At(end).IsFailed())
		return FailureQuality;
	// On the right the outermost entry is the last, so the same run already holds the quality
	// without it. On the left it is entry 0, which takes a second run from 1. With three entries,
	// the right compares positions 3 and 2 of one run.
	const CQuality without = side.Side == TSide::Right ? whole.At(end - 1) : reachFrom(1).At(end);
	// A child that the others can't do without has no cost of its own.
	return without.IsPossible() ? whole.At(end) - without : CQuality();
}
