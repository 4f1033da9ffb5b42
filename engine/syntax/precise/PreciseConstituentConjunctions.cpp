// The conjunction rules that may join two neighbours among the children of a precise constituent.

#include "context/EngineContext.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituentLog.h"
#include "syntax/punctuation/IgnorableBrackets.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- What stands between two conjuncts

static const CLogCoordPosition& getJunctionOfPair(const CPreciseConstituent& parent, int pair)
{
	// Conjuncts must meet, so the end of the left child is also the begin of the right one, and
	// this one position describes the whole gap between them.
	return parent.GetLogCoords().GetPosition(parent.GetChild(pair).End);
}

// Collecting and CheckConjunctionRule both take their separators from here, so a model is checked
// again by the same standard by which it was found. A change to what counts as seen affects both.
static std::uint32_t getSeparatorsSeenByRule(const CPreciseConstituent& parent, int pair, const CConjunctionRule& rule)
{
	std::uint32_t seen = getJunctionOfPair(parent, pair).Punctuators;
	if (!rule.LooksAtBrackets())
		return seen;
	for (const CBracketArc& arc : CollectBracketArcs<TCoreSide::Left>(parent, parent.GetChild(pair).End)) {
		// An arc that is not confirmed adds nothing, so a rule that looks at brackets may still
		// see no more than the junction itself.
		if (arc.IsConfirmed)
			seen |= arc.Brackets->Construction->GetLeftAbsorbedPunctuators();
	}
	return seen;
}

// Those that only a conjunction could explain.
static std::uint32_t findUnexplainedSeparators(const CPreciseConstituent& parent, int pair)
{
	const CLogCoordPosition& junction = getJunctionOfPair(parent, pair);
	// Bits of punctuators that don't stand here are masked out first, so that the closure starts
	// from those present. With 0110 present and 1010 ignorable, it starts from 0010.
	const std::uint32_t ignorable = (junction.IgnorablePunctuators | junction.BoundPunctuators) & junction.Punctuators;
	const std::uint32_t rest = junction.Punctuators & ~junction.CloseOverCombinations(ignorable);
	// Leaving here saves the costlier question below, which may have to go through the fillers and
	// slot variants on both edges of the junction.
	if (rest == 0)
		return 0;
	return rest & ~parent.GetJunctionExplainedPunctuators(pair, CPreciseConstituent::TConjunctChain::Possible);
}

// --- Finding the ways to join them

namespace {

// Serves one pair for the length of one call. It holds references and a view of the caller's
// grammar values, so it must not outlive them. What depends on the pair alone is worked out once,
// and then each rule is tested and rated on its own.
class CConjunctionModelCollector {
public:
	CConjunctionModelCollector(const CPreciseConstituent& parent, int pair, int chainStart,
	                           std::span<const CGrammarValueSet> chainValues)
		: parent(parent),
		  pair(pair),
		  chainStart(chainStart),
		  chainValues(chainValues),
		  left(parent.GetChild(pair)),
		  right(parent.GetChild(pair + 1)),
		  calculator(parent.GetQualityCalculator())
	{
	}

	// Appends to the list without clearing it. A rule gives at most one model, whatever the number
	// of its punctuators that fit.
	void Collect(CConjunctionLinkModels& models) const
	{
		CDynamicBitSet rules;
		left.GenericConstituent->GetConjunctionRulesWith(*right.GenericConstituent, rules);
		if (rules.IsEmpty())
			return;
		const std::uint32_t unexplained = findUnexplainedSeparators(parent, pair);
		const bool needsSharing = needsSharedDependent();
		for (const int number : rules) {
			const CConjunctionRule& rule = *parent.GetDictionary().ConjunctionRules()[number];
			const std::uint32_t separators = getSeparatorsSeenByRule(parent, pair, rule);
			// A rule must pass all three tests: one of its own separators is present, it can share
			// dependents if the pair can't do without that, and it suits the grammar of the pair
			// and its chain.
			if (!rule.HasAnyListedBit(separators) || (needsSharing && !canShareDependents(rule)) || !fitsGrammar(rule))
				continue;
			const CQuality punctuation = rateSeparators(rule, separators, unexplained);
			if (!punctuation.IsFailed())
				models.push_back(createModel(rule, punctuation));
		}
	}

private:
	const CPreciseConstituent& parent;
	const int pair;
	const int chainStart;
	const std::span<const CGrammarValueSet> chainValues;
	const CPreciseConstituent& left;
	const CPreciseConstituent& right;
	const CQualityCalculator& calculator;

	// Values are counted from the start of the chain, not from the first child: with chainStart 2,
	// slot 4 has chainValues[2]. A slot outside of the chain must not be asked for.
	const CGrammarValueSet& valueOf(int slot) const { return chainValues[slot - chainStart]; }
	const CSurfaceSlotInstance* instanceOf(int slot) const { return parent.Children[slot].SurfaceSlot; }

	// "In the garden and the house": one of the two can fill their slot only with a dependent of the other.
	bool needsSharedDependent() const
	{
		const CSurfaceSlotInstance* const instance = instanceOf(pair);
		// Sharing is a question only between conjuncts in the same surface slot. Two different
		// instances are left to AllowsSlotPair.
		if (instanceOf(pair + 1) != instance)
			return false;
		// These stay empty if the pair itself stands at that edge of its run. Otherwise they get
		// the outer bounds of the neighbours in the same slot: for a chain of slots 1 to 4 in one
		// slot and pair 2, chainBegin is the begin of slot 1 and chainEnd the end of slot 4.
		std::optional<int> chainBegin, chainEnd;
		for (int slot = pair - 1; slot >= chainStart && instanceOf(slot) == instance; --slot)
			chainBegin = parent.GetChild(slot).Begin;
		for (int slot = pair + 2; slot < chainStart + std::ssize(chainValues) && instanceOf(slot) == instance; ++slot)
			chainEnd = parent.GetChild(slot).End;

		// The value comes from the rough constituent over the conjunct's extent, not from the
		// precise filler. The bound of the chain is handed over on the outer side alone, as the
		// other side faces the partner.
		const auto fillsSlot = [&](const CPreciseConstituent& conjunct, std::optional<int> begin,
		                           std::optional<int> end) {
			return instance->CheckGrammarValueAndAgreementRule(
				conjunct.GenericConstituent->GetGrammarValueForExtent(conjunct.Begin, conjunct.End, begin, end));
		};
		return !fillsSlot(left, chainBegin, {}) || !fillsSlot(right, {}, chainEnd);
	}

	static bool canShareDependents(const CConjunctionRule& rule)
	{
		// Being homogeneous is not enough: the rule must also name at least one common slot, be it
		// allowed or required.
		return rule.IsHomogeneous() &&
		       !(rule.GetAllowedCommonSlotRules().IsEmpty() && rule.GetRequiredCommonSlotRules().IsEmpty());
	}

	// The first two tests look at the pair, the third at the values of the whole chain. So the
	// same pair may fit a rule in one chain and fail it in another.
	bool fitsGrammar(const CConjunctionRule& rule) const
	{
		return rule.AllowsSlotPair(instanceOf(pair), instanceOf(pair + 1)) &&
		       rule.CheckHeadConjunctAgreement(valueOf(pair), valueOf(pair + 1)) &&
		       rule.SatisfiesEachExpressionByAnyGrammarValue(chainValues) && (!rule.IsDouble() || hasFirstPart(rule));
	}

	bool hasFirstPart(const CConjunctionRule& rule) const
	{
		// The search runs from the start of the chain up to the left conjunct of this pair,
		// inclusive. With chainStart 2 and pair 4, first(3) covers slots 2, 3 and 4. One of them
		// agreeing with the right conjunct is enough.
		return std::ranges::any_of(chainValues.first(pair - chainStart + 1), [&](const CGrammarValueSet& earlier) {
			return rule.CheckConjunctsAgreement(earlier, valueOf(pair + 1));
		});
	}

	// Takes the best of the rule's punctuators that are present. If none is, the result stays
	// impossible, and Collect makes no model.
	CQuality rateSeparators(const CConjunctionRule& rule, std::uint32_t present, std::uint32_t unexplained) const
	{
		CQuality best = ImpossibleQuality;
		for (const CConjunctionPunctuator& separator : rule.GetPunctuators()) {
			const std::uint32_t own = GetPunctuatorSet(separator.GetPunctuator());
			if ((present & own) == 0)
				continue;
			// The penalty is charged once, however many other separators remain. With 0110
			// unexplained, a punctuator 0010 leaves 0100 and pays; with 0010 unexplained, it
			// explains everything itself and pays nothing.
			const CQuality others =
				(unexplained & ~own) != 0 ? calculator.Parameters().ExtraUnallowedPunctuatorPenalty : CQuality();
			best = std::max(best, CQuality(separator.GetQuality()) + others);
		}
		return best;
	}

	CConjunctionLinkModel* createModel(const CConjunctionRule& rule, CQuality punctuation) const
	{
		auto* const model = new CConjunctionLinkModel(&rule);
		model->Quality.Rule = calculator.CalculateConjunctionRuleQuality(rule);
		model->Quality.Punctuation = punctuation;
		model->Quality.Distance =
			CalculateConjunctDistanceQuality(*left.GenericConstituent, *right.GenericConstituent, rule);
		// Uses the same two values that fitsGrammar has accepted, so here agreement can cost
		// quality but no longer rule the model out.
		CAgreementRuleCheck::ApplyPenaltyOnce(*model, valueOf(pair), valueOf(pair + 1),
		                                      calculator.Parameters().RareConjunctionAgreementPenalty);
		return model;
	}
};

} // namespace

void CPreciseConstituent::CollectConjunctionLinkModels(int pair, int chainStart,
                                                       std::span<const CGrammarValueSet> chainValues,
                                                       CConjunctionLinkModels& models) const
{
	Verify(GetChild(pair).IsOvert() && GetChild(pair + 1).IsOvert(), "a conjunct has no place in the text");
	Verify(GetChild(pair).End == GetChild(pair + 1).Begin, "two conjuncts don't meet");
	// A chain from slot 2 with three values covers slots 2 to 4, so the pair may be 2 or 3. Pair 4
	// would read a value behind the end of the span.
	Verify(chainStart <= pair && pair + 1 < chainStart + std::ssize(chainValues), "a pair lies outside of its chain");
	CConjunctionModelCollector(*this, pair, chainStart, chainValues).Collect(models);
}

// --- Setting them

static void moveSlotsToConjunctionGroup(std::span<CPreciseChildSlot> slots, int from, int to)
{
	for (CPreciseChildSlot& slot : slots) {
		// The slots of a group stand side by side, so the first one of another group ends the
		// work, and the groups behind it keep their numbers.
		if (slot.ConjunctionGroup != from)
			return;
		slot.ConjunctionGroup = static_cast<std::int16_t>(to);
	}
}

// Replaces all the ways to join a pair and keeps ConjunctionGroup in step. The group is the index
// of its first slot: in groups 0, 0, 0, parting pair 0 gives 0, 1, 1, and joining it again gives
// 0, 0, 0. An empty list parts the pair.
void CPreciseConstituent::SetConjunctionWithNext(int pair, CConjunctionLinkModels models)
{
	Verify(pair >= 0 && pair + 1 < ChildCount(), "the last child is given a conjunction with the next one");
	// A model without a rule means that the two may also stay apart. Its fixed place at the end
	// lets ApplyConjunctsAgreement find it by looking at the last model alone.
	for (int i = 0; i + 1 < models.size(); ++i)
		Verify(models[i]->Rule != nullptr, "only the last way to join two children may be without a rule");
	// A model without a rule in first place must also be the last, so it is the only one. Staying
	// apart as the only choice is the same as no conjunction.
	if (!models.empty() && models[0]->Rule == nullptr)
		models.clear();

	CPreciseChildSlot& slot = Children[pair];
	// Nothing changes here, so the prepared slot variants may be kept.
	if (models == slot.ConjunctionWithNext)
		return;
	// Groups change only when the pair goes from joined to parted or back. One list of models
	// replacing another leaves them alone. The old list is still needed to tell these cases apart,
	// so it must be overwritten after this step.
	const std::span<CPreciseChildSlot> following = std::span(Children).subspan(pair + 1);
	if (models.empty())
		moveSlotsToConjunctionGroup(following, slot.ConjunctionGroup, pair + 1);
	else if (!slot.HasConjunctionWithNext())
		moveSlotsToConjunctionGroup(following, pair + 1, slot.ConjunctionGroup);
	slot.ConjunctionWithNext = std::move(models);
	AreSlotVariantsPrepared = false;
}

// A null model gives an empty list and so parts the pair.
void CPreciseConstituent::SetSingleConjunctionWithNext(int pair, CConjunctionLinkModel* model)
{
	CConjunctionLinkModels models;
	if (model != nullptr)
		models.push_back(model);
	SetConjunctionWithNext(pair, std::move(models));
}

// --- Checking them again

bool CPreciseConstituent::CheckConjunctionRule(const CConjunctionLinkModel& model, int pair,
                                               TCheckFailures failures) const
{
	const CConjunctionRule* const rule = model.Rule;
	// To stay apart needs no agreement, slots or separator, so there is nothing to check. Whether
	// that is still allowed is for stillJoinsPair to ask.
	if (rule == nullptr)
		return true;
	const auto fail = [&](std::u16string_view reason) {
		LogConjunctionFailure(failures, rule, reason);
		return false;
	};
	// The values come from the present fillers of both slots, so a rule that fitted when it was
	// collected may fail after fillers have been filtered out.
	if (!rule->CheckHeadConjunctAgreement(GetSlotFillersGrammarValue(pair), GetSlotFillersGrammarValue(pair + 1)))
		return fail(u"Grammar value check failed");
	if (!rule->AllowsSlotPair(Children[pair].SurfaceSlot, Children[pair + 1].SurfaceSlot))
		return fail(u"Surface slots check failed");
	if (!rule->HasAnyListedBit(getSeparatorsSeenByRule(*this, pair, *rule)))
		return fail(u"Punctuator check failed");
	return true;
}

// Slot numbers of two constituents need not match, so the pair is found by the extents of both
// children. The loop stops at the first child that begins behind the left one, which relies on
// children sorted by their begin. Without a match the answer is NoSlot.
static int findPairOverSamePositions(const CPreciseConstituent& parent, const CPreciseConstituent& left,
                                     const CPreciseConstituent& right)
{
	const auto liesLike = [&](int slot, const CPreciseConstituent& other) {
		return parent.GetChild(slot).Begin == other.Begin && parent.GetChild(slot).End == other.End;
	};
	for (int pair = 0; pair + 1 < parent.ChildCount() && parent.GetChild(pair).Begin <= left.Begin; ++pair) {
		if (liesLike(pair, left) && liesLike(pair + 1, right))
			return pair;
	}
	return CPreciseConstituent::NoSlot;
}

// Staying apart is dropped once the pair has to be coordinated. For a positive LeftBracketPos,
// that many slots back from the pair must still lie in its group: with 2 and pair 4, slot 2 is
// meant, which passes for group 2 and fails for group 3.
static bool stillJoinsPair(const CConjunctionLinkModel& model, const CPreciseConstituent& parent, int pair,
                           TCheckFailures failures)
{
	if (model.Rule == nullptr &&
	    parent.IsCoordinationObligatory(pair, CPreciseConstituent::TConjunctChain::FollowConjunction))
		return false;
	if (!parent.CheckConjunctionRule(model, pair, failures))
		return false;
	// The first part of a double conjunction must stand in the same chain.
	return model.LeftBracketPos <= 0 || pair - model.LeftBracketPos >= parent.Children[pair].ConjunctionGroup;
}

// Carries the conjunctions of the source over to the pairs with the same extents here, leaving out
// models that no longer hold. Pairs without a counterpart keep what they have. Losing all models
// parts the pair but is no failure; false means that narrowed values of some pair didn't agree.
bool CPreciseConstituent::FilterConjunctionModels(const CPreciseConstituent& source, TConjunctValues values,
                                                  TCheckFailures failures)
{
	bool doAllAgree = true;
	// The order from left to right matters: setting a pair renumbers the groups behind it, and
	// stillJoinsPair reads the group of the pairs that follow.
	for (int sourcePair = 0; sourcePair + 1 < source.ChildCount(); ++sourcePair) {
		if (!source.Children[sourcePair].HasConjunctionWithNext())
			continue;
		const int pair = findPairOverSamePositions(*this, source.GetChild(sourcePair), source.GetChild(sourcePair + 1));
		if (pair == NoSlot)
			continue;

		const CXmlLogNodeScope node(&GetCurrentDebugLog(), failures == TCheckFailures::Logged,
		                            u"Filtering conjunction models");
		CConjunctionLinkModels kept;
		for (CConjunctionLinkModel* const model : source.Children[sourcePair].ConjunctionWithNext) {
			if (stillJoinsPair(*model, *this, pair, failures))
				kept.push_back(model);
		}
		// Must come before ApplyConjunctsAgreement, which reads the models from the slot.
		SetConjunctionWithNext(pair, std::move(kept));
		if (values == TConjunctValues::Narrowed && !ApplyConjunctsAgreement(pair))
			doAllAgree = false;
	}
	return doAllAgree;
}

bool CPreciseConstituent::ApplyConjunctsAgreement(int pair)
{
	const CConjunctionLinkModels& models = Children[pair].ConjunctionWithNext;
	// If the two may stay apart, no rule can be held against their values, so they are left as
	// they are and count as agreeing.
	if (models.empty() || models.back()->Rule == nullptr)
		return true;

	// Copies are filtered, so that a failure leaves both conjuncts with the values they had.
	CGrammarValueSet left = GetChild(pair).GrammarValue, right = GetChild(pair + 1).GrammarValue;
	if (!FilterConjunctsByLinkModels(models, left, right))
		return false;

	const auto narrow = [this](CPreciseConstituent& conjunct, const CGrammarValueSet& value) {
		// An equal value is not set again, which also spares the prepared slot variants.
		if (conjunct.GrammarValue == value)
			return;
		conjunct.SetGrammarValue(value);
		AreSlotVariantsPrepared = false;
	};
	narrow(GetChild(pair), left);
	narrow(GetChild(pair + 1), right);
	return true;
}

// --- What they are worth

static bool areLikeConjuncts(const CPreciseChildSlot& slot, const CPreciseChildSlot& next)
{
	// Besides the conjunction, a series asks for the same surface slot and the same paradigm. A
	// change of either starts a new series.
	return slot.HasConjunctionWithNext() && slot.SurfaceSlot == next.SurfaceSlot &&
	       slot.Child().GetGenericModel().Paradigm == next.Child().GetGenericModel().Paradigm;
}

// From the third on, each conjunct of a series adds a little more than the one before.
static CQuality getWeightOfConjunctSeries(int conjunctCount)
{
	constexpr double Growth = 0.2;
	// Three conjuncts give 1, four give 1.2 * 2 = 2.4 and five give 1.4 * 3 = 4.2, so the steps
	// are 1, 1.4 and 1.8.
	return conjunctCount < 3 ? CQuality()
	                         : CQuality::FromReal(((conjunctCount - 3) * Growth + 1) * (conjunctCount - 2));
}

static CQuality rateBestConjunction(const CConjunctionLinkModels& models)
{
	// An empty list would give an impossible quality, so callers must first ask whether there is a
	// conjunction.
	CQuality best = ImpossibleQuality;
	for (const CConjunctionLinkModel* const model : models)
		best = std::max(best, model->Quality.Total());
	return best;
}

void CPreciseConstituent::UpdateConjunctionQuality()
{
	CQuality quality;
	int seriesLength = 0;
	for (int slot = 0; slot < ChildCount(); ++slot) {
		if (Children[slot].HasConjunctionWithNext())
			quality += rateBestConjunction(Children[slot].ConjunctionWithNext);
		++seriesLength;
		// The last child is tested for first, as it has no next slot to compare with. For five
		// children of which the first three are like conjuncts and the others stand alone, the
		// series have lengths 3, 1 and 1, and only the first adds weight.
		if (slot + 1 == ChildCount() || !areLikeConjuncts(Children[slot], Children[slot + 1])) {
			quality +=
				getWeightOfConjunctSeries(seriesLength) * GetQualityCalculator().Parameters().ConjunctionChainQuality;
			seriesLength = 0;
		}
	}
	ProperQuality.Set(TProperComponent::Conjunction, quality);
}
