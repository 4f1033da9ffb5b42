// The checker's entry, and its half for control rules: is there a controller, and a place for its proform?

#include "syntax/control/RoughControlContext.h"
#include "syntax/control/SlotRules.h"
#include "syntax/models/QualityCalculator.h"

namespace {

using TProformType = CSlotControlRuleVariant::TProformType;

// --- The parts of a variant

bool isRequiredControlRule(const CSlotControlRule* rule)
{
	// A missing, empty or optional rule counts as no rule at all, so callers may pass null.
	return rule != nullptr && !rule->IsEmpty() && rule->IsRequired();
}

// Only required rules can keep a slot from being filled.
template <class TTest>
bool everyRequiredRuleHasVariant(const CSurfaceSlot& slot, TTest test)
{
	// One fitting variant meets a rule, but the slot's rule of control and its rule for ellipsis
	// must both be met. A slot with no required rule passes.
	const auto isMet = [&](const CSlotControlRule* rule) {
		return !isRequiredControlRule(rule) ||
		       std::ranges::any_of(*rule, [&](const CSlotControlRuleVariant* variant) { return test(*variant); });
	};
	return isMet(slot.GetControlRule()) && isMet(slot.GetControlForEllipsisRule());
}

bool isOwnerItselfController(const CSlotControlRuleVariant& variant)
{
	// Even where the owner is named as the controller, a path may lead on from it to another word.
	// Only without such a path is the owner's own value the controller's.
	return variant.IsOwnerController() && FindPathToController(variant) == nullptr;
}

bool canStartPathAt(const CControlPath& path, const CGrammarValueSet& value)
{
	// One value that allows the start is enough; an empty set of states means that the path can't
	// begin here.
	return !path.GetInitialStateSet(value, CControlPath::TCondition::SomeValueFits).IsEmpty();
}

bool canLeaveWordByPath(const CControlPath& path, const CGenericModel& model, const CGrammarValueSet& value)
{
	return path.HasInitialSlotIn(model.FormSlots) && canStartPathAt(path, value);
}

// Whether a slot in which the path ends takes a filler with the value. Among many slots one nearly always does.
bool CheckSlotListConditions(const CControlPath& path, const CGrammarValueSet& filler)
{
	constexpr std::size_t maxSlotsWorthChecking = 10;
	const auto takesFiller = [&](std::uint16_t slot) {
		// An undefined slot has no filler expression to test and never counts as a match, so a
		// short list with nothing else is refused.
		return slot != UndefinedSurfaceSlot &&
		       CGrammarValueExpression::IsSatisfied(CSurfaceSlot::Get(&path, slot).GetFillerExpression(), filler);
	};
	const std::span<const std::uint16_t> slots = path.GetFinalSlots();
	// With 10 final slots each may be tested until one fits; with 11 the answer is true at once.
	return slots.size() > maxSlotsWorthChecking || std::ranges::any_of(slots, takesFiller);
}

// --- What the owner of the slot and the sentence must offer

bool canBeginPathToProform(const CSlotControlRuleVariant& variant, const CSurfaceSlotInstance& slot,
                           const CGenericModel& owner, const CGrammarValueSet& value)
{
	const CControlPath& path = variant.GetPath();
	// For ellipsis the path isn't tied to this owner's form or value: it may begin in any slot
	// that is active in the sentence.
	if (variant.IsForEllipsis())
		return path.MayBeEmpty() || path.HasInitialSlotIn(owner.GetGraph().ActiveSlots);
	// With an empty path there is no slot to go through, so only the value at its start is tested.
	if (path.MayBeEmpty())
		return canStartPathAt(path, value);
	// The proform lies below the filler, unless that is the controller.
	return canLeaveWordByPath(path, owner, value) &&
	       (variant.IsFillerController() || path.CanPassSlot(path.GetInitialStates(), slot.GetSlotNumber()));
}

bool CheckVariantPath(const CSlotControlRuleVariant& variant, const CSurfaceSlotInstance& slot,
                      const CGenericModel& owner, const CGrammarValueSet& value)
{
	const CGenericConstituentsGraph& graph = owner.GetGraph();
	// The owner's own condition comes first, then the start of the path, then its end. The final
	// slot need only be active somewhere in the graph, since the words between aren't known here.
	if (!CGrammarValueExpression::IsSatisfied(variant.GetOwnerExpression(), value) ||
	    !canBeginPathToProform(variant, slot, owner, value) ||
	    !(variant.GetPath().MayBeEmpty() || variant.GetPath().HasFinalSlotIn(graph.ActiveSlots)))
		return false;

	const CControlPath* toController = FindPathToController(variant);
	// A path to the controller is checked in the same rough way. It must be able to leave the
	// owner, unless it starts from the filler, and it must end in an active slot that takes some
	// value found in the sentence.
	return toController == nullptr ||
	       ((variant.IsFillerController() || canLeaveWordByPath(*toController, owner, value)) &&
	        toController->HasFinalSlotIn(graph.ActiveSlots) &&
	        CheckSlotListConditions(*toController, graph.UniversalGrammarValue));
}

// An empty proform repeats its controller: in the same form, or in any that the paradigm has.
bool CheckProformFinalSlots(const CSlotControlRuleVariant& variant, const CGenericModel& controller,
                            const CGrammarValueSet& value)
{
	// Other kinds of proform are words of the text and are tested elsewhere. For an empty one the
	// final slots are tried with the controller's present value if the two must be alike, else
	// with its whole paradigm.
	return variant.GetProformType() != TProformType::Proform ||
	       CheckSlotListConditions(variant.GetPath(),
	                               variant.HaveTheSameGrammarValue() ? value : controller.ParadigmGrammarValue);
}

bool CheckControllerForProform(const CSlotControlRuleVariant& variant, const CGenericModel& controller,
                               const CGrammarValueSet& value)
{
	// An empty proform with the controller's own value goes into the same kinds of slot, so one of
	// the path's final slots must be among the candidates of the controller's model.
	if (variant.GetProformType() == TProformType::Proform && variant.HaveTheSameGrammarValue() &&
	    !variant.GetPath().HasFinalSlotIn(controller.CandidateSlots))
		return false;
	return CheckProformFinalSlots(variant, controller, value);
}

bool sentenceHasProform(const CSlotControlRuleVariant& variant, const CGenericModel& owner)
{
	const CGenericConstituentsGraph& graph = owner.GetGraph();
	// An empty proform is supplied by the link, so the sentence needn't contain it.
	if (variant.GetProformType() == TProformType::Proform)
		return true;
	// Any constituent may serve here, so the test takes the values of the whole sentence together.
	if (variant.GetProformType() == TProformType::Constituent)
		return variant.TestProformGrammarValue(graph.UniversalGrammarValue);

	const CGrammarValueSet& pronouns = FindVariantGrammarValue(owner, variant);
	if (pronouns.IsNull())
		return false;
	// If the owner itself controls, its value is known and the two can be tested as a pair.
	// Otherwise the controller is still open and only the pronoun's side can be tested.
	return isOwnerItselfController(variant) ? variant.CheckGrammarValues(pronouns, owner.GrammarValue)
	                                        : variant.TestProformGrammarValue(pronouns);
}

// --- What the link must offer

// Where the child can have no children in the text, an empty proform must be its own child.
bool CheckProformPath(const CRoughControlContext& context, const CSlotControlRuleVariant& variant)
{
	const CRoughControlRange& range = context.Range;
	// The path is tested only where a closed range lies within the core of the child. With a core
	// from 4 to 6, the range 4 to 6 is tested, while 3 to 6 or an open side leaves room for
	// children and passes at once.
	if (range.IsLeftOpen || range.IsRightOpen || range.Begin < context.Child.CoreBegin ||
	    range.End > context.Child.CoreEnd || context.SlotInstance.GetSlot().IsOfInternalClass())
		return true;
	const CControlPath& path = variant.GetPath();
	// The states are first taken through the slot of this link into the child; from there one more
	// step has to reach an end of the path.
	return path.CanEndAfterOneStep(path.PassSlot(path.GetInitialStates(), context.SlotInstance.GetSlotNumber(),
	                                             context.ChildGrammarValue, CControlPath::TCondition::SomeValueFits));
}

// Whatever the link is. Constituents only narrow, so a refusal stands.
bool canBeProform(const CSlotControlRuleVariant& variant, const CGenericConstituent& candidate)
{
	// The test reads nothing but the variant and the candidate, which is what lets
	// FindProformCandidate remember a refusal for other links.
	const CControlPath& path = variant.GetPath();
	const std::int32_t proformClass = variant.GetProformClassNumber();
	return (path.MayBeEmpty() || path.HasFinalSlotIn(candidate.Model->CandidateSlots)) &&
	       (proformClass == UndefinedClass ||
	        candidate.Model->SelectedClassesHaveId(candidate.LexicalClasses, proformClass)) &&
	       !candidate.GrammarValue.IsNullOrClear() && variant.TestProformGrammarValue(candidate.GrammarValue);
}

bool proformFitsController(const CSlotControlRuleVariant& variant, const CGenericConstituent& proform,
                           const CGenericConstituent& owner)
{
	// If the owner isn't the controller, its value says nothing about the proform, so there is
	// nothing to compare.
	if (!variant.IsOwnerController())
		return true;
	return isOwnerItselfController(variant) ? variant.CheckGrammarValues(proform.ChildGrammarValue, owner.GrammarValue)
	                                        : variant.TestProformGrammarValue(proform.ChildGrammarValue);
}

bool FindProformCandidate(const CRoughControlContext& context, const CSlotControlRuleVariant& variant,
                          CDynamicBitSet& failed)
{
	CDynamicBitSet candidates = context.CollectPathCandidates(variant.GetPath(), CRoughControlContext::TStart::Parent);
	// Candidates that this variant has refused at an earlier link are dropped before any of them
	// is looked at.
	candidates.Subtract(failed);
	for (const int id : candidates) {
		const CGenericConstituent& candidate = context.Graph().GetConstituent(id);
		// A candidate skipped for its range or for overlapping the link isn't added to the failed
		// ones, since it may suit another link.
		if (!context.IsInRange(candidate) || !candidate.IsAlive() || context.OverlapsLink(candidate))
			continue;
		// Only this refusal is kept. One by proformFitsController depends on the owner at hand, so
		// it is worked out anew for each link.
		if (!canBeProform(variant, candidate))
			failed.Add(id);
		else if (proformFitsController(variant, candidate, context.Parent))
			return true;
	}
	return false;
}

bool fillerCanGiveController(const CRoughControlContext& context, const CSlotControlRuleVariant& variant)
{
	const CGenericModel& filler = *context.Child.Model;
	const CGrammarValueExpression* condition = variant.GetControllerExpression();
	// With a path the controller is some word further on. Its condition is then tested against all
	// values of the sentence, and the filler need only let the path begin.
	if (const CControlPath* toController = FindPathToController(variant)) {
		return CGrammarValueExpression::IsSatisfied(condition, context.Graph().UniversalGrammarValue) &&
		       canLeaveWordByPath(*toController, filler, context.ChildGrammarValue);
	}
	// Without a path the filler is the controller, so its own value must meet the condition and
	// suit the final slots of an empty proform.
	return CGrammarValueExpression::IsSatisfied(condition, context.ChildGrammarValue) &&
	       CheckProformFinalSlots(variant, filler, context.ChildGrammarValue);
}

bool ownerCanGiveController(const CRoughControlContext& context, const CSlotControlRuleVariant& variant)
{
	const CGrammarValueExpression* condition = variant.GetControllerExpression();
	// Here the controller isn't the owner itself, so the condition is only tested against what the
	// sentence has at all.
	if (!isOwnerItselfController(variant))
		return CGrammarValueExpression::IsSatisfied(condition, context.Graph().UniversalGrammarValue);
	return CGrammarValueExpression::IsSatisfied(condition, context.ParentGrammarValue) &&
	       CheckControllerForProform(variant, *context.Parent.Model, context.ParentGrammarValue);
}

bool CheckControlRuleVariant(CRoughControlChecker& checker, const CRoughControlContext& context,
                             const CSlotControlRuleVariant& variant)
{
	Verify(context.Parent.Graph == context.Child.Graph, "a link between constituents of two graphs");
	// This check needs no search for candidates, so it comes before the dearer ones below.
	if (!CheckVariantPath(variant, context.SlotInstance, *context.Parent.Model, context.ParentGrammarValue))
		return false;

	const bool isProformEmpty = variant.GetProformType() == TProformType::Proform;
	// Where the filler controls, no single proform is looked for: it is enough that the values of
	// all models together allow one.
	if (variant.IsFillerController()) {
		return fillerCanGiveController(context, variant) &&
		       (isProformEmpty || variant.TestProformGrammarValue(context.Graph().AllModelsGrammarValue));
	}
	// An empty proform needs a place, any other has to be found in the text. The set of failed
	// candidates is made at the first use of a variant and lives on in the checker, so later links
	// profit from it.
	return ownerCanGiveController(context, variant) &&
	       (isProformEmpty ? CheckProformPath(context, variant)
	                       : FindProformCandidate(context, variant, checker.FailedCandidates[&variant]));
}

// --- Qualities

bool IsVariantAdmissible(const CSlotControlRuleVariant& variant, const CGenericModel& owner,
                         const CGrammarValueSet& ownerValue, const CGenericConstituent& filler)
{
	const auto givesController = [&](const CGenericModel& model, const CGrammarValueSet& value) {
		// If a path leads on to the controller, only its first slot is looked for; the values
		// along it aren't tested.
		if (const CControlPath* toController = FindPathToController(variant))
			return toController->HasInitialSlotIn(model.FormSlots);
		return variant.TestControllerGrammarValue(value) && CheckControllerForProform(variant, model, value);
	};
	if (!CGrammarValueExpression::IsSatisfied(variant.GetOwnerExpression(), ownerValue))
		return false;
	// Just one side is asked: the filler if it controls, else the owner if it does. A variant in
	// which neither controls isn't refused here.
	if (variant.IsFillerController() ? !givesController(*filler.Model, filler.GrammarValue)
	                                 : variant.IsOwnerController() && !givesController(owner, ownerValue))
		return false;
	const CControlPath& path = variant.GetPath();
	return variant.IsForEllipsis() || path.MayBeEmpty() || path.HasInitialSlotIn(owner.FormSlots);
}

// An empty proform is one more constituent, in the best of the slots that it may fill.
CQuality qualityOfEmptyProform(const CQualityCalculator& calculator, const CControlPath& path)
{
	CQuality best = ImpossibleQuality;
	// If the path names no defined final slot, the best stays impossible and the variant can't win
	// by its quality.
	for (const std::uint16_t slot : path.GetFinalSlots()) {
		if (slot != UndefinedSurfaceSlot)
			best = std::max(best, calculator.GetSlotKindQuality(slot));
	}
	return best + calculator.Parameters().CorelessConstituentQuality;
}

} // namespace

bool CheckControlRules(CRoughControlChecker& checker, const CRoughControlContext& context)
{
	return everyRequiredRuleHasVariant(context.SlotInstance.GetSlot(), [&](const CSlotControlRuleVariant& variant) {
		return CheckControlRuleVariant(checker, context, variant);
	});
}

bool CRoughControlChecker::CheckControl(const CGenericConstituent& parent, const CGrammarValueSet& parentValue,
                                        const CSurfaceSlotInstance& slot, const CGenericConstituent& child,
                                        const CGrammarValueSet& childValue, CRoughControlRange range,
                                        TParentRules parentRules)
{
	// Emergency slots are exempt from rules, and a disabled checker accepts every link.
	if (IsDisabled || slot.IsEmergencySlot())
		return true;
	const CRoughControlContext context{parent, parentValue, slot, child, childValue, range};
	// The control rules are tried only if the descendant rules hold, so a link refused by those
	// costs no search for a proform.
	return CheckDescendantRules(*this, context, parentRules) && CheckControlRules(*this, context);
}

bool CRoughControlChecker::CheckModelControl(const CGenericModel& model, const CSurfaceSlotInstance& slot) const
{
	// No filler is known yet, so the model is tested against the sentence as a whole. This is
	// weaker than CheckControl: it looks at neither ranges nor single candidates.
	const auto isPossible = [&](const CSlotControlRuleVariant& variant) {
		return CheckVariantPath(variant, slot, model, model.GrammarValue) && sentenceHasProform(variant, model) &&
		       variant.TestControllerGrammarValue(
				   isOwnerItselfController(variant) ? model.GrammarValue : model.GetGraph().UniversalGrammarValue);
	};
	return IsDisabled || everyRequiredRuleHasVariant(slot.GetSlot(), isPossible);
}

CQuality CRoughControlChecker::GetVariantQuality(const CQualityCalculator& calculator,
                                                 const CSlotControlRuleVariant& variant)
{
	return calculator.ObjectQualities().GetObjectQuality(variant);
}

CQuality CRoughControlChecker::CalculateControlQuality(const CGenericConstituent& parent,
                                                       const CGrammarValueSet& parentValue,
                                                       const CSurfaceSlotInstance& slot,
                                                       const CGenericConstituent& child,
                                                       TEmergencyPenalty penalty) const
{
	if (IsDisabled)
		return {};
	const CQualityCalculator& calculator = parent.Graph->QualityCalculator;
	const CQuality emergency =
		penalty == TEmergencyPenalty::With ? calculator.Parameters().EmergencyNonTreeLinkPenalty : CQuality();

	const auto rate = [&](const CSlotControlRule* rule, auto extraQualityOf) {
		// Without a required rule the slot gets the neutral quality, so the sum below isn't
		// changed.
		if (!isRequiredControlRule(rule))
			return CQuality();
		// If no variant is both better than this and admissible, the failure stands as the result
		// for the rule.
		CQuality best = FailureQuality;
		for (const CSlotControlRuleVariant* variant : *rule) {
			const CControlPath& path = variant->GetPath();
			// The sum is capped at the neutral quality, so a good variant can't lift a slot above
			// one that has no required rule.
			const CQuality quality = std::min(path.GetBestQualityOfStates(path.GetFinalStates()) +
			                                      GetVariantQuality(calculator, *variant) + extraQualityOf(*variant),
			                                  CQuality());
			// The quality is compared first because it is already at hand. With a best of -2, a
			// variant of -4 is passed over without testing whether it is admissible.
			if (best < quality && IsVariantAdmissible(*variant, *parent.Model, parentValue, child))
				best = quality;
		}
		return best;
	};
	// Only an empty proform costs extra: the emergency penalty, if asked for, and the quality of
	// one more constituent. A proform from the text adds nothing.
	const auto forControl = [&](const CSlotControlRuleVariant& variant) {
		return variant.GetProformType() == TProformType::Proform
		           ? emergency + qualityOfEmptyProform(calculator, variant.GetPath())
		           : CQuality();
	};
	// For ellipsis each variant bears the penalty, whatever its proform, but no added constituent
	// is rated.
	const auto forEllipsis = [&](const CSlotControlRuleVariant&) { return emergency; };
	// The two rules are rated apart, each by its best variant, and a failure of either enters the
	// sum.
	return rate(slot.GetSlot().GetControlRule(), forControl) +
	       rate(slot.GetSlot().GetControlForEllipsisRule(), forEllipsis);
}
