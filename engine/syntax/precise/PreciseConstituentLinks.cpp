// How good the link to a child is: which answer of the quality calculator goes into which component.

#include "syntax/precise/PreciseConstituent.h"

#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/SlotFillingContext.h"
#include "syntax/rough/EmergencyBreak.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/TextMarkupChecker.h"

namespace {

using TLinkMarkup = CPreciseConstituent::TMarkupUse;

// These come from checks of the whole tree, which a link can't repeat by itself.
constexpr CEnumSet<TLinkComponent> LastingLinkComponents = {TLinkComponent::Collocation, TLinkComponent::NonTree};

CQuality halveLinkTerm(CQuality quality) { return quality * CQuality::FromReal(0.5); }

// What has been worked out for the children of one slot: a child has a link for each of its semantic slots.
template <class T>
class CAnswersByChild {
public:
	// Compares addresses, so two constituents with the same content are rated apart. The callers
	// use the result before they add another answer.
	const T* Find(const CPreciseFillerLink& link) const
	{
		const auto known = std::ranges::find(answers, link.Child, &CAnswer::Child);
		return known != answers.end() ? &known->Value : nullptr;
	}
	const T* Add(const CPreciseFillerLink& link, T value)
	{
		answers.push_back({link.Child, value});
		return &answers.back().Value;
	}

private:
	struct CAnswer {
		const CPreciseConstituent* Child;
		T Value;
	};
	CShortArray<CAnswer, 16> answers;
};

// --- Markup

// May be undefined.
std::uint16_t getMarkedRoleOfChild(const CPreciseConstituent& child, TLinkMarkup markup)
{
	return markup == TLinkMarkup::Checked && child.IsOvert()
	           ? CTextMarkupChecker::Current().GetMarkupSemanticSlot(*child.GenericConstituent)
	           : UndefinedSemanticSlot;
}

// An unmarked child fits any role, even none. A marked one never fits a null role, which is how a
// slot without roles rejects it.
bool fitsMarkedRole(std::uint16_t marked, const CSemanticSlot* role)
{
	return marked == UndefinedSemanticSlot || (role != nullptr && role->GetNumber() == marked);
}

// Needs an overt child, since it reads the rough constituent without asking. The callers make sure
// of that by calling it only when GetMarkupUse gave Checked.
bool fitsMarkedSurfaceSlot(const CPreciseConstituent& child, std::uint16_t surfaceSlot)
{
	const std::uint16_t marked = CTextMarkupChecker::Current().GetMarkupSurfaceSlot(*child.GenericConstituent);
	return child.MatchesMarkup && (marked == UndefinedSurfaceSlot || marked == surfaceSlot);
}

CQuality rateParentAgainstMarkup(const CPreciseConstituent& parent, const CPreciseConstituent& child)
{
	return CTextMarkupChecker::Current().IsPreferredParent(*parent.GenericConstituent, *child.GenericConstituent)
	           ? CQuality()
	           : parent.GetQualityCalculator().Parameters().PreferredLinkAlternativePenalty;
}

// A controlled word gets its roles later, with its meaning. But the surface slot must be able to express the right one.
bool rulesOutMarkedRole(const CPreciseConstituent& parent, const CSurfaceSlot& slot, std::uint16_t marked)
{
	// True only if all three hold: the child is marked, the parent still has a controlled class
	// among its possible ones, and no semantic slot of the surface slot carries the marked number.
	return marked != UndefinedSemanticSlot &&
	       parent.LexicalClasses.Intersects(parent.GetGenericModel().Family->ControlledClasses) &&
	       std::ranges::count(slot.GetSemanticSlots(), marked) == 0;
}

// --- Emergency slots

// The words beside a child that nothing covers. A gap between two emergency fillers counts for the first.
int countWordsSkippedBeside(const CPreciseConstituent& parent, int slot, const CPreciseConstituent& child)
{
	const auto isInText = [&](int other) {
		return other >= 0 && other < parent.ChildCount() && parent.GetChild(other).IsOvert();
	};
	// For a parent at 0 to 10, a child at 3 to 5, and overt neighbours that end at 1 and begin at
	// 7, this gives 2 behind and 2 before, so 4. If the left neighbour is an emergency filler,
	// those 2 before are in its own count already, and the result is 2.
	const int behind = (isInText(slot + 1) ? parent.GetChild(slot + 1).Begin : parent.End) - child.End;
	if (!isInText(slot - 1))
		return child.Begin - parent.Begin + behind;
	return parent.Children[slot - 1].IsEmergency() ? behind : child.Begin - parent.GetChild(slot - 1).End + behind;
}

// Starts from the penalty that any emergency child takes and adds the others as they apply. The
// two checks that add EmergencySlotPenalty don't exclude each other, so a child can take it twice.
CQuality CalculateFreeSlotLinkQuality(const CPreciseConstituent& parent, int slot, const CPreciseConstituent& child)
{
	const CQualityParameters& parameters = parent.GetQualityCalculator().Parameters();
	CQuality quality = parameters.EmergencyConstituentPenalty;
	if (child.IsCoreless())
		quality += parameters.EmergencyCorelessConstituentPenalty;
	// Grammatical words, and those that need a controller, say nothing when they stand alone.
	if (!child.GetGenericModel().Family->HasClassFlag80)
		quality += parameters.EmergencySlotPenalty;
	if (child.PreciseModel->HasOnlyControlledClasses())
		quality += parameters.EmergencySlotPenalty;
	if (!child.IsOvert() || !parent.IsOvert())
		return quality;

	// The fragments on the two sides of a break share it.
	CGenericConstituentsGraph& graph = *parent.GenericConstituent->Graph;
	// A child that starts where the parent does makes no break within it. For neighbours at 2 to 4
	// and 4 to 6, each takes half of the break at 4, and together they take it once.
	if (child.Begin > parent.Begin)
		quality += halveLinkTerm(GetEmergencyBreakQuality(graph, child.Begin));
	if (child.End < parent.End)
		quality += halveLinkTerm(GetEmergencyBreakQuality(graph, child.End));
	return quality + countWordsSkippedBeside(parent, slot, child) * parameters.EmergencySentenceGapPenalty;
}

// --- Meaning

// Some of its own classes; but an aligned text has the pronoun, not what it stands for.
CVariantSet getAlignedVariants(const CPreciseConstituent& constituent, const CDynamicBitSet& classes)
{
	// For a constituent that uses its original model the passed classes are ignored, as they are
	// indexes into GetGenericModel() and not into the original one.
	return constituent.UsesOriginalModel()
	           ? constituent.GetEffectiveVariants()
	           : CVariantSet(constituent.GetGenericModel(), classes, constituent.CapitalizationClass);
}

// Two words in a surface slot, with the classes that count for them, for rating the roles that it may express.
struct CLinkEnds {
	// Holds references only, so it must not outlive the arguments of the call that builds it. The
	// classes may be other sets than the LexicalClasses of the two constituents.
	const CPreciseConstituent& Parent;
	const CDynamicBitSet& ParentClasses;
	const CPreciseConstituent& Child;
	const CDynamicBitSet& ChildClasses;
	const CSurfaceSlotInstance& Instance;

	bool AreBothWords() const { return !Parent.IsCoreless() && !Child.IsCoreless(); }

	CQuality RateFilling(const CSemanticSlot& role) const
	{
		return Parent.GetGenericGraph().GetSlotFillingQuality(
			role, {Parent.GetGenericModel(), ParentClasses, Parent.CapitalizationClass},
			{Child.GetGenericModel(), ChildClasses, Child.CapitalizationClass});
	}

	CQuality RateDiatheses(const CSemanticSlot& role, CArray<CFillerCondition>& conditions) const
	{
		Parent.PreciseModel->GetSlotFillerConditions(Instance, role.GetNumber(), conditions);
		const bool mayBringCore = role.GetInfo().IsRestrictedByLexicalCore() && Child.CanTransferClass();
		return Parent.GetQualityCalculator().CalculateDiathesisRestrictionsQuality(
			conditions, {Child.GetGenericModel(), ChildClasses, Child.CapitalizationClass}, &Child.GrammarValue,
			mayBringCore ? TUnfilledCore::Possible : TUnfilledCore::Excluded);
	}

	// A link across brackets is two: that to them, and that to what they enclose.
	CQuality RateAlignment(const CSemanticSlot& role) const
	{
		const CQuality bonus = Parent.GetQualityCalculator().CalculateParallelLinkBonus(
			Parent.GenericConstituent->Graph->ParallelContext, getAlignedVariants(Parent, ParentClasses),
			getAlignedVariants(Child, ChildClasses), Instance.GetSlotNumber(), role.GetNumber());
		// Halving both links keeps the sum at one bonus: a bonus of 4 on each side of the brackets
		// gives 2 + 2.
		return Instance.GetSlot().IsOfInternalClass() || Child.IsBracketed ? halveLinkTerm(bonus) : bonus;
	}

	CQuality RateEarlierChoice(const CSemanticSlot& role) const
	{
		return Parent.GetQualityCalculator().CalculateParallelPairBonus(
			getAlignedVariants(Parent, ParentClasses), role.GetNumber(), getAlignedVariants(Child, ChildClasses));
	}
};

struct CRoleQuality {
	CQuality Filling;
	CQuality Diathesis;
	CQuality Parallel;

	CQuality Total() const { return Filling + Diathesis + Parallel; }
};

// How often words of the parent's paradigm express the role by this slot.
CQuality rateDiathesisFrequency(const CPreciseConstituent& parent, std::uint16_t surfaceSlot, const CSemanticSlot& role)
{
	constexpr CQuality Weight = CQuality::FromReal(0.1);
	const CQualityCalculator& calculator = parent.GetQualityCalculator();
	if (!calculator.Switches().TreeLinks)
		return {};
	const CQuality frequency = calculator.Statistics().Frequencies.GetTwoKeyQuality(
		role.GetNumber(), surfaceSlot, parent.GetGenericModel().Paradigm->GetNumber());
	return calculator.Switches().Weigh(frequency) * Weight;
}

CQuality rateConditionsOfRole(const CLinkEnds& ends, const CSemanticSlot& role, CArray<CFillerCondition>& conditions)
{
	// The conditions come from the parent, by its classes and grammar value, and the child rates
	// itself against them. Unlike in RateDiatheses, the role alone decides whether an unfilled
	// core is possible.
	ends.Parent.PreciseModel->GetFillerConditions(ends.Instance, &role, ends.ParentClasses, ends.Parent.GrammarValue,
	                                              conditions);
	return ends.Child.CalculateSemanticRestrictionQuality(
		conditions, role.GetInfo().IsRestrictedByLexicalCore() ? TUnfilledCore::Possible : TUnfilledCore::Excluded);
}

// --- The surface slot

// By their first classes, which are the chosen ones.
CQuality rateSurfaceLinkOfClasses(const CPreciseConstituent& parent, std::uint16_t surfaceSlot,
                                  const CPreciseConstituent& child)
{
	// If either end uses its original model, the link is rated by the effective variants, because
	// the described paradigms are then those of the effective models, and the first lexical
	// classes needn't belong to them.
	const CQualityCalculator& calculator = parent.GetQualityCalculator();
	const CSlotLink link = parent.DescribeLink(surfaceSlot, child);
	if (parent.UsesOriginalModel() || child.UsesOriginalModel())
		return calculator.CalculateSlotStatisticsQuality(link);
	return calculator.GetTreeLinkStatistic(surfaceSlot, link.ParentParadigm, link.ChildParadigm,
	                                       &parent.GetFirstLexicalClass(), &child.GetFirstLexicalClass());
}

} // namespace

// Checked promises that both ends are overt. The markup helpers rely on this when they dereference
// the rough constituents of parent and child.
CPreciseConstituent::TMarkupUse CPreciseConstituent::GetMarkupUse(const CPreciseConstituent& child) const
{
	return IsOvert() && child.IsOvert() && CTextMarkupChecker::Current().PrescribesLinks() ? TMarkupUse::Checked
	                                                                                       : TMarkupUse::Ignored;
}

CSlotLink CPreciseConstituent::DescribeLink(std::uint16_t surfaceSlot, const CPreciseConstituent& child) const
{
	return {.SurfaceSlot = surfaceSlot,
	        .ParentParadigm = GetEffectiveModel().GenericModel->Paradigm->GetNumber(),
	        .Parent = GetEffectiveVariants(),
	        .ChildParadigm = child.GetEffectiveModel().GenericModel->Paradigm->GetNumber(),
	        .Child = child.GetEffectiveVariants()};
}

// Rates a link while its role is still open. The result is false only when a lexical slot has no
// possible role; bad markup or agreement lowers the quality and doesn't rule the link out here.
// The best role itself isn't stored, only its quality.
bool CPreciseConstituent::EvaluateChildLink(CSlotFillingContext& context, int slot, CPreciseFillerLink& link) const
{
	using enum TLinkComponent;
	const CPreciseChildSlot& filled = Children[slot];
	const CSurfaceSlotInstance& instance = *filled.SurfaceSlot;
	const std::uint16_t number = filled.GetSlotNumber();
	const CPreciseConstituent& child = *link.Child;
	const CQualityCalculator& calculator = GetQualityCalculator();
	CLinkQuality& quality = link.LinkQuality;
	// The terms below go in with Add, so the old ones must go first; otherwise a second evaluation
	// would count them twice.
	quality.KeepOnly(LastingLinkComponents);

	const TMarkupUse markup = GetMarkupUse(child);
	if (markup == TMarkupUse::Checked) {
		if (!fitsMarkedSurfaceSlot(child, number))
			quality.Add(Markup, FailureQuality);
		// A slot that isn't lexical gets no role, so any marked role is a failure here. For a
		// lexical slot ChooseSemanticSlot checks the mark against each candidate.
		if (!filled.IsLexical() && !fitsMarkedRole(getMarkedRoleOfChild(child, markup), nullptr))
			quality.Add(Markup, FailureQuality);
		quality.Add(Markup, rateParentAgainstMarkup(*this, child));
	}

	quality.Add(Agreement, CalculateAgreementQuality(instance, child));
	quality.Add(SurfaceSlot, calculator.GetSlotKindQuality(number));
	if (filled.IsEmergency()) {
		quality.Add(SurfaceSlot, CalculateFreeSlotLinkQuality(*this, slot, child));
	} else {
		quality.Add(SurfaceStatistics, calculator.CalculateSlotStatisticsQuality(DescribeLink(number, child)) +
		                                   context.CalculateChildFillingQuality(slot, child));
		quality.Add(SlotToLinearOrder, child.CalculateSlotToLinearOrderQuality(instance));
	}
	return !filled.IsLexical() || ChooseSemanticSlot(quality, LexicalClasses, child, child.LexicalClasses, markup,
	                                                 instance, context.SemanticSlots);
}

// Rates the roles one by one and keeps the parts of the best total. An empty list of roles leaves
// ImpossibleQuality in place and gives false. The classes are passed in, so that the pair can be
// rated for other sets than its own.
bool CPreciseConstituent::ChooseSemanticSlot(CLinkQuality& quality, const CDynamicBitSet& parentClasses,
                                             const CPreciseConstituent& child, const CDynamicBitSet& childClasses,
                                             TMarkupUse markup, const CSurfaceSlotInstance& instance,
                                             std::span<const CSemanticSlot* const> semanticSlots) const
{
	const CLinkEnds ends = {*this, parentClasses, child, childClasses, instance};
	const std::uint16_t marked = getMarkedRoleOfChild(child, markup);
	CArray<CFillerCondition> conditions;
	CRoleQuality best = {ImpossibleQuality, {}, {}};
	for (const CSemanticSlot* role : semanticSlots) {
		CRoleQuality candidate = {ends.RateFilling(*role), {}, {}};
		if (candidate.Filling.IsFailed())
			continue;
		// Lowers the candidate and doesn't drop it, so a role that contradicts the markup can
		// still win when no better one is left.
		if (!fitsMarkedRole(marked, role))
			candidate.Filling += FailureQuality;
		candidate.Diathesis = ends.RateDiatheses(*role, conditions);
		if (ends.AreBothWords())
			candidate.Parallel = ends.RateAlignment(*role) + ends.RateEarlierChoice(*role);
		// The strict comparison keeps the first of equals: of totals 2, 5 and 5 the second role
		// wins.
		if (candidate.Total() > best.Total())
			best = candidate;
	}

	// Settled before the failures are added below, so a marked role that is ruled out worsens the
	// link but still returns true.
	const bool isPossible = best.Total().IsPossible();
	if (!isPossible)
		best.Filling = FailureQuality;
	else if (rulesOutMarkedRole(*this, instance.GetSlot(), marked))
		best.Filling += FailureQuality;
	quality.Set(TLinkComponent::SemanticSlot, best.Filling);
	quality.Set(TLinkComponent::DiathesisRestrictions, best.Diathesis);
	quality.Set(TLinkComponent::ParallelAnalysis, best.Parallel);
	return isPossible;
}

// Rates a link whose role is already set. It drops the agreement, statistics and order terms of
// the surface slot, which UpdateSlotQualities and UpdateAgreementComponents put back, so these
// have to run after it.
bool CPreciseConstituent::EvaluateSemanticLink(int slot, CPreciseFillerLink& link,
                                               CArray<CFillerCondition>& restrictions) const
{
	using enum TLinkComponent;
	const CPreciseChildSlot& filled = Children[slot];
	const CPreciseConstituent& child = *link.Child;
	CLinkQuality& quality = link.LinkQuality;
	quality.KeepOnly(LastingLinkComponents);

	if (const TMarkupUse markup = GetMarkupUse(child); markup == TMarkupUse::Checked) {
		if (!fitsMarkedSurfaceSlot(child, filled.GetSlotNumber()) ||
		    !fitsMarkedRole(getMarkedRoleOfChild(child, markup), link.SemanticSlot))
			quality.Add(Markup, FailureQuality);
		quality.Add(Markup, rateParentAgainstMarkup(*this, child));
	}

	// A misfit doesn't end the rating: the other terms are still filled in, except the diathesis
	// conditions, and the result is false at the end.
	const bool fitsSlot = IsRepeatedIfNeeded(*filled.SurfaceSlot, child);
	if (!fitsSlot)
		quality.Add(SurfaceSlot, FailureQuality);
	if (filled.IsEmergency())
		quality.Add(SurfaceSlot, CalculateFreeSlotLinkQuality(*this, slot, child));
	if (!filled.IsLexical())
		return fitsSlot;

	const CSemanticClass& ownClass = GetFirstLexicalClass();
	quality.Add(SemanticSlot, child.CalculateSemanticSlotQuality(ownClass, link.SemanticSlot));
	// Returning here also keeps the code below from dereferencing the semantic slot of a failed
	// link.
	if (quality[SemanticSlot].IsFailed())
		return false;

	const CSemanticSlot& role = *link.SemanticSlot;
	const CLinkEnds ends = {*this, LexicalClasses, child, child.LexicalClasses, *filled.SurfaceSlot};
	if (!filled.IsEmergency()) {
		// The other half is that of the surface slot, see UpdateSlotQualities.
		quality.Add(SemanticStatistics, halveLinkTerm(child.CalculateSemanticStatisticsQuality(ownClass, role)));
		quality.Add(StatisticalDiathesis, rateDiathesisFrequency(*this, filled.GetSlotNumber(), role));
	}
	if (fitsSlot)
		quality.Add(DiathesisRestrictions, rateConditionsOfRole(ends, role, restrictions));
	if (ends.AreBothWords()) {
		quality.Add(ParallelAnalysis, ends.RateAlignment(role));
		quality.Add(ParallelAnalysis, GetQualityCalculator().CalculateParallelPairBonus(ownClass, role.GetNumber(),
		                                                                                child.GetFirstLexicalClass()));
	}
	return fitsSlot;
}

// Without HasAgreementFailure the pair is taken to agree, and the only question is whether it
// needs a rare variant. With it, the rule, the filler expression and the edge grammemes are
// checked, and one miss gives the bad penalty. A slot without a rule can still fail by the other
// two.
CQuality CPreciseConstituent::CalculateAgreementQuality(const CSurfaceSlotInstance& instance,
                                                        const CPreciseConstituent& child) const
{
	const CQualityParameters& parameters = GetQualityCalculator().Parameters();
	const CAgreementRule* const rule = instance.GetSlot().GetAgreementRule();
	bool isRare = false;
	if (!HasAgreementFailure) {
		isRare = rule != nullptr && rule->HasRareVariants() &&
		         !rule->IsSatisfiedByRegularVariants(GrammarValue, child.GrammarValue);
	} else if ((rule != nullptr && !rule->IsSatisfiedAllowingRare(GrammarValue, child.GrammarValue, isRare)) ||
	           !CGrammarValueExpression::IsSatisfied(instance.GetFillerExpression(), child.GrammarValue) ||
	           !CheckEdgeGrammemes(child)) {
		return parameters.BadTreeAgreementPenalty;
	}
	return isRare ? parameters.RareTreeAgreementPenalty : CQuality();
}

// Class indexes mean something only within one model, so the classes are compared by address:
// index 2 here and index 0 there may be the same class.
bool CPreciseConstituent::SharesLexicalClassWith(const CGenericModel& model, const CDynamicBitSet& classes) const
{
	const CGenericModel& ownModel = *GetEffectiveModel().GenericModel;
	return std::ranges::any_of(GetEffectiveClasses(), [&](int own) {
		return std::ranges::any_of(classes,
		                           [&](int other) { return &model.GetClass(other) == &ownModel.GetClass(own); });
	});
}

CQuality CPreciseConstituent::CalculateSlotToLinearOrderQuality(const CSurfaceSlotInstance& instance) const
{
	if (!IsOvert() || SyntacticFormsMask == 0)
		return {};
	return GetQualityCalculator().CalculateBestOrderTemplateSlotQuality(instance.GetSlotNumber(), GetOrderTemplates(),
	                                                                    GetOrderedWord(), GetEffectiveVariants());
}

// Adds its terms without clearing, so each call needs a fresh evaluation by EvaluateSemanticLink
// before it; a second call in a row would double them.
void CPreciseConstituent::UpdateSlotQualities(int slot)
{
	struct CTerms {
		CQuality Statistics;
		CQuality Order;
	};
	const CPreciseChildSlot& filled = Children[slot];
	CSlotFillingContext context(*this, CSlotFillingContext::TStatistics::Direct);
	const auto rate = [&](const CPreciseConstituent& child) {
		const CQuality statistics = rateSurfaceLinkOfClasses(*this, filled.GetSlotNumber(), child) +
		                            context.CalculateChildFillingQuality(slot, child);
		// For a lexical slot EvaluateSemanticLink adds half of the semantic statistics, and this
		// half completes it. Other slots have no role and take the surface statistics in full: 6
		// counts as 3 in the first case and as 6 in the second.
		return CTerms{filled.IsLexical() ? halveLinkTerm(statistics) : statistics,
		              child.CalculateSlotToLinearOrderQuality(*filled.SurfaceSlot)};
	};

	const CQuality kind = GetQualityCalculator().GetSlotKindQuality(filled.GetSlotNumber());
	// These terms don't depend on the role, so a child is rated once and its links share the
	// result.
	CAnswersByChild<CTerms> rated;
	for (CPreciseFillerLink& link : filled.Fillers()) {
		const CTerms* terms = rated.Find(link);
		if (terms == nullptr)
			terms = rated.Add(link, rate(*link.Child));
		link.LinkQuality.Add(TLinkComponent::SurfaceSlot, kind);
		link.LinkQuality.Add(TLinkComponent::SurfaceStatistics, terms->Statistics);
		link.LinkQuality.Add(TLinkComponent::SlotToLinearOrder, terms->Order);
	}
}

void CPreciseConstituent::UpdateAgreementComponents(int slot)
{
	const CPreciseChildSlot& filled = Children[slot];
	const CAgreementRule* const rule = filled.GetSlot().GetAgreementRule();
	// In this case CalculateAgreementQuality could give only the neutral quality, so there is
	// nothing to update.
	if (!HasAgreementFailure && (rule == nullptr || !rule->HasRareVariants()))
		return;

	// Values only narrow, so a link that has the worst penalty keeps it.
	const CQualityParameters& parameters = GetQualityCalculator().Parameters();
	// With penalties of, say, -2 for rare and -5 for bad agreement, a constituent with
	// HasAgreementFailure rates links at -2 again and leaves those at -5. Without the flag -2 is
	// the lowest that can come out.
	const CQuality worst = HasAgreementFailure
	                           ? std::min(parameters.RareTreeAgreementPenalty, parameters.BadTreeAgreementPenalty)
	                           : parameters.RareTreeAgreementPenalty;
	CAnswersByChild<CQuality> rated;
	for (CPreciseFillerLink& link : filled.Fillers()) {
		const CQuality* quality = rated.Find(link);
		if (quality == nullptr && link.LinkQuality[TLinkComponent::Agreement] > worst)
			quality = rated.Add(link, CalculateAgreementQuality(*filled.SurfaceSlot, *link.Child));
		if (quality != nullptr)
			link.LinkQuality.Set(TLinkComponent::Agreement, *quality);
	}
}
