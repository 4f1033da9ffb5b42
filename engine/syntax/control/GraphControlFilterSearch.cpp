// Follows the paths of rules through all trees below a candidate.

#include "dictionary/forms/OrderRule.h"
#include "syntax/control/GraphControlFilter.h"
#include "syntax/control/SlotRules.h"

namespace {

using TFilteredProformType = CSlotControlRuleVariant::TProformType;

// The owner has a child, or could have one, in a slot with which the path begins.
bool mayPathLeaveOwner(const CControlPath& path, const CPreciseConstituent& owner)
{
	const std::span<const std::uint16_t> firstSlots = path.GetInitialSlots();
	const auto isFirst = [&](const CPreciseChildSlot& slot) {
		return std::ranges::find(firstSlots, slot.GetSlotNumber()) != firstSlots.end();
	};
	// An empty path need not leave the owner at all, so no slot is looked for. Otherwise a filled
	// first slot is enough, and only without one are the slots that are still open collected.
	if (path.MayBeEmpty() || std::ranges::any_of(owner.Children, isFirst))
		return true;
	CPreciseConstituent::CInstanceList instances;
	owner.GetCompatibleSlotVariants(firstSlots, instances);
	return !instances.empty();
}

// A proform that takes the value of its controller can stand only where the controller could.
bool mayFillerBeController(const CSlotControlRuleVariant& variant, const CPreciseConstituent& filler)
{
	return variant.TestControllerGrammarValue(filler.GrammarValue) &&
	       (!variant.HaveTheSameGrammarValue() ||
	        variant.GetPath().HasFinalSlotIn(filler.GetGenericModel().CandidateSlots.Words()));
}

} // namespace

// --- Rules about descendants

bool CGraphControlFilter::FilterByUniversalRule(const CSlotCheckDescendantRule& rule, const CSurfaceSlot& slot,
                                                const CPreciseConstituents& alternatives, CDynamicBitSet& kept)
{
	const CDescendantRulePath path(rule);
	const CStateSet states = path.Start(candidate.GrammarValue);
	// An empty path makes the rule speak of the candidate itself. If the candidate breaks it, no
	// choice of child can help, and the set stays as it was.
	if (!states.IsEmpty() && path.MayBeEmpty() && !path.IsMetBy(candidate.GrammarValue))
		return false;

	CAllDescendantsSearch search(path, memo);
	bool isAnyAdded = false;
	for (int i = 0; i < std::ssize(alternatives); ++i) {
		// Alternatives kept by an earlier rule are not searched again, so isAnyAdded tells only of
		// those that this rule has added.
		if (!kept.Contains(i) && search.CheckFiller(slot.GetNumber(), *alternatives[i], states)) {
			kept.Add(i);
			isAnyAdded = true;
		}
	}
	// Adding nothing is a failure only if the rule's path can go through this slot.
	return isAnyAdded || !path.CanPassSlot(states, slot.GetNumber());
}

bool CGraphControlFilter::HasMatchingDescendant(const CSurfaceSlot& slot, const CPreciseConstituent& alternative)
{
	const CDescendantRulePath path(*slot.GetCheckDescendantRule());
	const CStateSet states = path.Start(candidate.GrammarValue);
	if (states.IsEmpty())
		return false;
	// With a path that may be empty, the candidate can itself be what the rule asks for, whichever
	// alternative is taken. Otherwise the path first steps through the slot, and the search goes
	// on inside the alternative.
	return (path.MayBeEmpty() && path.IsMetBy(candidate.GrammarValue)) ||
	       SearchPath(path.Rule, alternative, path.PassSlot(states, slot.GetNumber(), alternative.GrammarValue));
}

bool CGraphControlFilter::SearchPath(const CSlotCheckDescendantRule& rule, const CPreciseConstituent& constituent,
                                     const CStateSet& states)
{
	// Without states the path has died out, so the answer is false and the memo isn't asked.
	// Otherwise the step runs only if the memo has no answer for this rule, constituent and set of
	// states.
	return !states.IsEmpty() &&
	       memo.Answer(rule, constituent, states, [&] { return SearchPathStep(rule, constituent, states); });
}

bool CGraphControlFilter::SearchPathStep(const CSlotCheckDescendantRule& rule, const CPreciseConstituent& constituent,
                                         const CStateSet& states)
{
	const CDescendantRulePath path(rule);
	// The answer changes its sense here: true means that the check of all descendants has failed.
	// Callers have to turn it round for such rules, as MayDiathesisRestrictionHold does.
	if (path.IsAboutAllChildren())
		return !CAllDescendantsSearch(path, memo).CheckAllDescendants(constituent, states);

	Verify(rule.GetCheckType() == CSlotCheckDescendantRule::TCheckType::ChildExistence,
	       "a rule that is not about descendants is searched below its owner");
	// The constituent itself is tried first, then its children. Each child goes back through
	// SearchPath, so a subtree reached again in the same states isn't walked twice.
	return (path.CanEndIn(states) && path.IsMetBy(constituent.GrammarValue)) ||
	       FindChildOnPath(path, constituent, states, [&](const CPreciseConstituent& child, const CStateSet& passed) {
			   return SearchPath(rule, child, passed);
		   });
}

// --- Rules of control

// The search for a proform that the candidate itself would control.
class CGraphControlFilter::CVariantContext {
public:
	CVariantContext(CGraphControlFilter& filter, const CSlotControlRuleVariant& variant)
		: owner(filter.candidate), memo(filter.memo), variant(variant), path(variant.GetPath())
	{
	}

	// Asks first whether the candidate can be a controller at all, then takes the path through the
	// slot into the filler. PrepareGrammarValue must run before the search, which reads
	// proformValue when it looks for an empty proform.
	bool FindProform(const CSurfaceSlot& slot, const CPreciseConstituent& filler)
	{
		if (!variant.TestControllerGrammarValue(owner.GrammarValue))
			return false;
		const CStateSet states = path.PassSlot(path->GetInitialStates(), slot.GetNumber(), filler.GrammarValue);
		return !states.IsEmpty() && PrepareGrammarValue() && SearchPath(filler, states);
	}

private:
	const CPreciseConstituent& owner;
	CPathSearchMemo& memo;
	const CSlotControlRuleVariant& variant;
	const CVariantPath path;
	CGrammarValueSet proformValue; // only of an empty proform

	// False when the sentence can have no proform for this controller.
	bool PrepareGrammarValue()
	{
		// Of the three types, only Proform leaves a value for the search. Pronoun just asks
		// whether the owner's model has a value for the variant that agrees with the owner, and
		// Constituent needs no preparation.
		if (variant.GetProformType() == TFilteredProformType::Proform)
			return prepareValueOfEmptyProform();
		if (variant.GetProformType() != TFilteredProformType::Pronoun)
			return true;
		const CGrammarValueSet& pronouns = FindVariantGrammarValue(owner.GetGenericModel(), variant);
		return !pronouns.IsNull() && variant.CheckGrammarValues(pronouns, owner.GrammarValue);
	}

	bool prepareValueOfEmptyProform()
	{
		// To make the companion only fills a cache.
		const CGenericModel* const companion = const_cast<CGenericModel&>(owner.GetGenericModel()).GetCompanionModel();
		// Without a companion model no empty proform is possible, so the whole variant fails for
		// this candidate.
		if (companion == nullptr)
			return false;
		// When the values must be the same, the owner's value is taken over, but the five
		// categories below are opened fully, so that the owner's own setting in them doesn't bind
		// the proform. Otherwise the value comes from the owner's paradigm, cut down to what the
		// companion allows.
		if (variant.HaveTheSameGrammarValue()) {
			const CMainHeader& header = CMainHeader::Of(&variant);
			proformValue = owner.GrammarValue;
			for (const TGrammarCategory category :
			     {header.PresenceCategory, header.CommonChildCategory, header.OrderPositionCategory,
			      header.ControlCategory, header.EllipsisCategory})
				proformValue.SetCategoryFull(category);
		} else {
			proformValue = owner.GetGenericModel().RestrictParadigmGrammarValue(owner.GrammarValue);
			proformValue.Intersect(companion->GrammarValue);
		}
		// This has to follow the opening of the categories above, which would bring the excluded
		// grammemes back and undo the choice for ellipsis.
		for (const auto category : {&CMainHeader::PresenceCategory, &CMainHeader::ControlCategory})
			proformValue.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&variant, category));
		proformValue.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&variant, &CMainHeader::EllipsisCategory));
		return variant.RestrictProformGrammarValueByController(proformValue, owner.GrammarValue);
	}

	bool SearchPath(const CPreciseConstituent& constituent, const CStateSet& states)
	{
		// The key has the variant, the constituent and the states, but not proformValue, which is
		// settled by the variant and the candidate before the search begins.
		return memo.Answer(variant, constituent, states, [&] { return SearchVariantStep(constituent, states); });
	}

	bool SearchVariantStep(const CPreciseConstituent& constituent, const CStateSet& states)
	{
		// The place reached is tested before its children, and the first success ends the search.
		return hasProformAt(constituent, states) ||
		       FindChildOnPath(path, constituent, states, [this](const auto& child, const CStateSet& passed) {
				   return SearchPath(child, passed);
			   });
	}

	bool hasProformAt(const CPreciseConstituent& constituent, const CStateSet& states) const
	{
		// An empty proform isn't in the tree, so for it the constituent is taken as a parent that
		// may have room for one. The other two types are words that are present, so the
		// constituent must itself be overt, end the path and agree with the owner.
		switch (variant.GetProformType()) {
		case TFilteredProformType::Proform:
			return CheckSlotController(constituent, states);
		case TFilteredProformType::Pronoun:
		case TFilteredProformType::Constituent:
			return constituent.IsOvert() && path->CanEndIn(states) && HasClassOfProform(constituent, variant) &&
			       variant.CheckGrammarValues(constituent.GrammarValue, owner.GrammarValue);
		}
		return false;
	}

	// Whether the path may end in a free slot that would take the proform.
	bool CheckSlotController(const CPreciseConstituent& parent, const CStateSet& states) const
	{
		// The proform would stand one step below this parent. If one more step can't end the path,
		// the costlier listing of slots is spared.
		if (!path->CanEndAfterOneStep(states))
			return false;
		CPreciseConstituent::CInstanceList slots;
		parent.GetCompatibleSlotVariants(path->GetFinalSlots(), slots);
		// One slot is enough. It must end the path for the prepared value, must not be one that an
		// adjacent owner could fill itself, and must be acceptable to the parent. The question of
		// adjacency is left out when the owner isn't overt, as it then has no place in the text to
		// compare.
		return std::ranges::any_of(slots, [&](const CSurfaceSlotInstance* slot) {
			return path->CanEndIn(path.PassSlot(states, slot->GetSlotNumber(), proformValue)) &&
			       (!owner.IsOvert() || CheckAdjacentSlot(variant, owner, owner, parent, *slot)) &&
			       parent.CanAcceptFiller(*slot, proformValue, owner.GetGenericModel(), owner.LexicalClasses);
		});
	}
};

// The two rules are treated differently. The ordinary one matters here only if it is marked as
// required. The one for ellipsis is tested when its first variant requires control for these two
// grammar values. In either, one variant that may hold is enough.
bool CGraphControlFilter::CheckControlRules(const CSurfaceSlot& slot, const CPreciseConstituent& alternative)
{
	const auto mayHold = [&](const CSlotControlRule& rule) {
		return std::ranges::any_of(rule, [&](const CSlotControlRuleVariant* variant) {
			return CheckRuleVariant(slot, *variant, alternative);
		});
	};
	const CSlotControlRule* const control = slot.GetControlRule();
	if (HasVariants(control) && control->IsRequired() && !mayHold(*control))
		return false;
	const CSlotControlRule* const forEllipsis = slot.GetControlForEllipsisRule();
	return !HasVariants(forEllipsis) ||
	       !(*forEllipsis)[0]->IsControlRequired(candidate.GrammarValue, alternative.GrammarValue) ||
	       mayHold(*forEllipsis);
}

// The proform is searched for only where the candidate is the controller: all else isn't known yet.
bool CGraphControlFilter::CheckRuleVariant(const CSurfaceSlot& slot, const CSlotControlRuleVariant& variant,
                                           const CPreciseConstituent& alternative)
{
	// A variant whose expression doesn't fit the candidate can't hold, and neither can one whose
	// path has no state to start from.
	if (!CGrammarValueExpression::IsSatisfied(variant.GetOwnerExpression(), candidate.GrammarValue))
		return false;
	const CControlPath& path = variant.GetPath();
	const CStateSet states = CVariantPath(path).Start(candidate.GrammarValue);
	if (states.IsEmpty())
		return false;

	const bool isControllerBelow = FindPathToController(variant) != nullptr;
	// Here the controller is the candidate itself and so is known, which makes this the one case
	// where the trees are really searched. The cases below only ask whether the path could be
	// followed.
	if (variant.IsOwnerController() && !isControllerBelow)
		return CVariantContext(*this, variant).FindProform(slot, alternative);
	// Where the filler is the controller, or has it, the path goes past the filler and not through it.
	if (variant.IsFillerController())
		return (isControllerBelow || mayFillerBeController(variant, alternative)) && mayPathLeaveOwner(path, candidate);
	// The controller isn't known here, so it is enough that the path is allowed to enter the
	// filler through this slot, or need not move at all.
	return path.MayBeEmpty() || path.CanPassSlotWithGrammarValue(states, slot.GetNumber(), alternative.GrammarValue);
}

bool CGraphControlFilter::CheckAdjacentSlot(const CSlotControlRuleVariant& variant, const CPreciseConstituent& start,
                                            const CPreciseConstituent& controller, const CPreciseConstituent& parent,
                                            const CSurfaceSlotInstance& slot)
{
	if (variant.AllowsAdjacentController())
		return true;
	// If the controller ends at 3 and the parent begins at 3, it stands next to it on the left.
	// That doesn't count when the parent is not the start and the start's core also begins at 3.
	// The right side mirrors this with the parent's end and the end of the core.
	const bool isLeft = controller.End == parent.Begin && (&parent == &start || controller.End != start.CoreBegin);
	const bool isRight = controller.Begin == parent.End && (&parent == &start || controller.Begin != start.CoreEnd);
	const CGenericModel& model = parent.GetGenericModel();
	const CCommunicativeParadigm* const orders = model.Paradigm->GetCommunicativeParadigm();
	// With no contact on either side, or no word orders to consult, nothing speaks against the
	// slot.
	if ((!isLeft && !isRight) || orders == nullptr)
		return true;
	// One order is enough to refuse, if it puts this slot on the side where the controller stands
	// and its expression fits the parent's model. Orders that don't fit the model are ignored.
	return std::ranges::none_of(orders->GetForms(), [&](const CCommunicativeForm* order) {
		return ((isLeft && order->GetSlots(CSurfaceSlot::TSide::Left).Contains(slot.GetSlotNumber())) ||
		        (isRight && order->GetSlots(CSurfaceSlot::TSide::Right).Contains(slot.GetSlotNumber()))) &&
		       CGrammarValueExpression::IsSatisfied(order->GetExpression(), model.GrammarValue);
	});
}
