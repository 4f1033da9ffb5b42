// The checker's half for descendant rules: what all words below a word must be, and what must exist below or above it.

#include "syntax/control/RoughControlContext.h"

namespace {

using TCheckType = CSlotCheckDescendantRule::TCheckType;
using TStart = CRoughControlContext::TStart;

bool isAboutAllChildren(const CSlotCheckDescendantRule* rule)
{
	return rule != nullptr && rule->GetCheckType() == TCheckType::AllChildren;
}

bool meetsDescendantCondition(const CSlotCheckDescendantRule& rule, const CGrammarValueSet& value)
{
	return CGrammarValueExpression::IsSatisfied(rule.GetDescendantExpression(), value);
}

// A word is held to the rule only if the path surely ends at it, whichever of its values it will have.
bool checkChildIfReached(const CSlotCheckDescendantRule& rule, const CStateSet& states,
                         const CSurfaceSlotInstance& slot, const CGrammarValueSet& child)
{
	const CControlPath& path = *rule.GetPath();
	const CStateSet reached =
		path.PassSlot(states, slot.GetSlotNumber(), child, CControlPath::TCondition::EveryValueFits);
	return !path.CanEndIn(reached) || meetsDescendantCondition(rule, child);
}

// Looks among some constituents for the one that a rule wants to exist.
class CExistenceCheck {
public:
	CExistenceCheck(CRoughControlChecker& checker, const CRoughControlContext& context,
	                const CSlotCheckDescendantRule& rule, TStart start)
		: checker(checker), context(context), rule(rule), start(start), origin(context.ConstituentAt(start))
	{
	}

	// The candidates are only a rough set of what the path may reach, so each must still pass
	// findAmong.
	bool FindChild()
	{
		const CControlPath* path = rule.GetPath();
		CDynamicBitSet candidates;
		if (path != nullptr)
			candidates = context.CollectPathCandidates(*path, start);
		else
			candidates.Add(origin.Id);
		for (const int id : candidates) {
			// The parent is exempt from the range; every other candidate, the child included, must
			// lie inside it.
			if (id != context.Parent.Id && !context.IsInRange(context.Graph().GetConstituent(id)))
				candidates.Remove(id);
		}
		return findAmong(candidates, &CGenericModel::CandidateSlots);
	}

	// Tries at most two constituents: the origin, if there is no path or it may be empty, and the
	// parent, if the walk starts at the child and the path can end one step up.
	bool FindParent(const CStateSet& states)
	{
		const CControlPath* path = rule.GetPath();
		const bool mayStay = path == nullptr || path->MayBeEmpty();
		if (!mayStay && !path->HasInitialSlotIn(origin.Model->CandidateSlots))
			return false;
		// Only above a sentence nothing more can come.
		if (!context.Parent.IsSentence)
			return true;

		CDynamicBitSet candidates;
		if (mayStay)
			candidates.Add(origin.Id);
		if (start == TStart::Child && path != nullptr &&
		    path->CanEndIn(path->PassSlotUnconditionally(states, context.SlotInstance.GetSlotNumber())))
			candidates.Add(context.Parent.Id);
		return findAmong(candidates, &CGenericModel::FormSlots);
	}

private:
	CRoughControlChecker& checker;
	const CRoughControlContext& context;
	const CSlotCheckDescendantRule& rule;
	const TStart start;
	const CGenericConstituent& origin;

	// The path arrives at a candidate through one of these slots of its model.
	bool findAmong(const CDynamicBitSet& candidates, CDynamicBitSet CGenericModel::*arrivalSlots)
	{
		// The set outlives this call and serves later checks of the same rule until ClearCaches,
		// so only failures that don't depend on the present parent and child may go in. A rule has
		// one check type, so its failures never mix the two kinds of arrival slots.
		CDynamicBitSet& failed = checker.FailedCandidates[&rule];
		for (const int id : candidates) {
			// The origin needs no slot, so what it has failed at the end of other walks doesn't count here.
			const bool isOrigin = id == origin.Id;
			if (!isOrigin && failed.Contains(id))
				continue;
			const CGenericConstituent& candidate = context.Graph().GetConstituent(id);
			// Overlap depends on the present link, so the candidate is passed over without being
			// recorded as failed; for another link it may serve.
			if (context.OverlapsLink(candidate))
				continue;
			// A failure on GrammarValue or the arrival slots is recorded, one on ChildGrammarValue
			// alone is not. Without a path the origin is the sole candidate, so the null path is
			// never dereferenced.
			if (!meetsDescendantCondition(rule, candidate.GrammarValue) ||
			    (!isOrigin && !rule.GetPath()->HasFinalSlotIn(candidate.Model->*arrivalSlots)))
				failed.Add(id);
			else if (meetsDescendantCondition(rule, candidate.ChildGrammarValue))
				return true;
		}
		return false;
	}
};

// A rule without a path speaks of the word that has it.
bool CheckDescendantRule(CRoughControlChecker& checker, const CRoughControlContext& context,
                         const CSlotCheckDescendantRule& rule, TStart start)
{
	const CControlPath* path = rule.GetPath();
	const CStateSet states = path != nullptr ? context.GetInitialStates(*path, start) : CStateSet();
	if (path != nullptr && states.IsEmpty())
		return false;

	if (rule.GetCheckType() == TCheckType::ChildExistence)
		return CExistenceCheck(checker, context, rule, start).FindChild();
	if (rule.GetCheckType() == TCheckType::ParentExistence)
		return CExistenceCheck(checker, context, rule, start).FindParent(states);

	Verify(isAboutAllChildren(&rule), "a descendant rule of an unknown type");
	// What follows takes the parent as the rule's owner and the child as the word below it.
	// Callers start at the child only with rules fetched as Existence.
	Verify(start == TStart::Parent, "a rule about all children is checked from the parent");
	// A path that may be empty can end at the owner itself, so the parent has to meet the
	// condition too.
	if ((path == nullptr || path->MayBeEmpty()) && !meetsDescendantCondition(rule, context.ParentGrammarValue))
		return false;
	return path == nullptr || checkChildIfReached(rule, states, context.SlotInstance, context.ChildGrammarValue);
}

// In every level the parent needs a form that has nothing against the child.
bool CheckParentDescendantRules(CRoughControlChecker& checker, const CRoughControlContext& context)
{
	const CGenericModel& model = *context.Parent.Model;
	if (!model.HasDescendantRuleLevel)
		return true;

	// While the parent has its model's full value, each form is taken to apply and no required
	// expression is evaluated.
	const bool isNarrowed = context.ParentGrammarValue != model.GrammarValue;
	const auto applies = [&](const CGenericSyntFormVariant& form) {
		return !isNarrowed ||
		       CGrammarValueExpression::IsSatisfied(form.Form->GetRequiredExpression(), context.ParentGrammarValue);
	};
	const auto hasRule = [](const CGenericSyntFormVariant& form) {
		return isAboutAllChildren(form.Form->GetCheckDescendantRule());
	};
	const auto takesChild = [&](const CGenericSyntFormVariant& form) {
		return applies(form) &&
		       (!hasRule(form) ||
		        CheckDescendantRule(checker, context, *form.Form->GetCheckDescendantRule(), TStart::Parent));
	};
	// Say form A has a rule that the child breaks, and form B has none. While both apply, B takes
	// the child and the level passes; once the parent's value rules out B, the whole check fails.
	// Levels where no form has a rule about all children pass, even if no form applies.
	return std::ranges::all_of(model.ParadigmLevels, [&](const CGenericParadigmLevel& level) {
		return !level.HasDescendantRule || std::ranges::none_of(level.Forms, hasRule) ||
		       std::ranges::any_of(level.Forms, takesChild);
	});
}

// None where the forms that the value leaves differ in their rules, or some have no rule.
const CSlotCheckDescendantRule* findRuleOfAllForms(const CGenericParadigmLevel& level, const CGrammarValueSet& value)
{
	const CSlotCheckDescendantRule* common = nullptr;
	for (const CGenericSyntFormVariant& form : level.Forms) {
		if (!CGrammarValueExpression::IsSatisfied(form.Form->GetRequiredExpression(), value))
			continue;
		const CSlotCheckDescendantRule* rule = form.Form->GetCheckDescendantRule();
		// The filler could escape through a form without a rule, so one such form is enough to
		// give up. Rules r and r give r; r and s, or r and none, give null, as does a level with
		// no form left.
		if (rule == nullptr || (common != nullptr && rule != common))
			return nullptr;
		common = rule;
	}
	return common;
}

} // namespace

// Of the child's own rules only those about existence are tested here; the ones about all its
// children need a grandchild and are left to CheckGrandchildRules.
bool CheckDescendantRules(CRoughControlChecker& checker, const CRoughControlContext& context,
                          CRoughControlChecker::TParentRules parentRules)
{
	const CSurfaceSlot& slot = context.SlotInstance.GetSlot();
	const CSlotCheckDescendantRule* slotRule = slot.GetCheckDescendantRule();
	if (slotRule != nullptr && !CheckDescendantRule(checker, context, *slotRule, TStart::Parent))
		return false;
	if (parentRules == CRoughControlChecker::TParentRules::Check && slot.GetType() != TSurfaceSlotType::Grammar &&
	    !CheckParentDescendantRules(checker, context))
		return false;

	const auto holds = [&](const CSlotCheckDescendantRule* rule) {
		return CheckDescendantRule(checker, context, *rule, TStart::Child);
	};
	return std::ranges::all_of(checker.GetDescendantRules(*context.Child.Model, context.SlotInstance,
	                                                      CRoughControlChecker::TRuleKind::Existence),
	                           holds);
}

// The span points into DescendantRuleCache, so it must not be kept past ClearCaches. Empty results
// are cached too.
CRoughControlChecker::CDescendantRules
CRoughControlChecker::GetDescendantRules(const CGenericModel& model, const CSurfaceSlotInstance& slot, TRuleKind kind)
{
	if (!model.HasDescendantRuleLevel || slot.GetSlot().GetType() == TSurfaceSlotType::Grammar)
		return {};
	const CDescendantRuleKey key{&model, slot.GetFillerExpression(), kind};
	if (const auto known = DescendantRuleCache.find(key); known != DescendantRuleCache.end())
		return known->second;

	// The value comes from the model and the slot's filler expression, not from a constituent, so
	// one entry serves all constituents of the model and all slots that share the expression.
	const CGrammarValueSet& value = model.GetGrammarValueForCondition(key.Condition);
	CArray<const CSlotCheckDescendantRule*> rules;
	for (const CGenericParadigmLevel& level : model.ParadigmLevels) {
		const CSlotCheckDescendantRule* rule = level.HasDescendantRule ? findRuleOfAllForms(level, value) : nullptr;
		// For a rule that wants a child or parent to exist, the left side is false; kind Existence
		// makes the right side false too, and the rule is kept.
		if (rule != nullptr && isAboutAllChildren(rule) == (kind == TRuleKind::AllChildren))
			rules.push_back(rule);
	}
	return DescendantRuleCache.emplace(key, std::move(rules)).first->second;
}

// Two kinds of rules can reach a grandchild: the slot's, which starts at the parent and crosses
// two links, and those of the child's forms, which cross one. Existence rules are left out of
// both.
bool CRoughControlChecker::CheckGrandchildRules(const CGenericConstituent& parent, const CSurfaceSlotInstance& slot,
                                                const CGenericConstituent& child, const CGenericConstituent& grandchild,
                                                const CSurfaceSlotInstance& grandchildSlot)
{
	if (IsDisabled)
		return true;
	constexpr auto someValue = CControlPath::TCondition::SomeValueFits;

	const CSlotCheckDescendantRule* slotRule = slot.GetSlot().GetCheckDescendantRule();
	if (isAboutAllChildren(slotRule) && slotRule->GetPath() != nullptr) {
		const CControlPath& path = *slotRule->GetPath();
		// The link from parent to child is crossed by slot number alone; the child's grammar value
		// plays no part.
		const CStateSet atChild =
			path.PassSlotUnconditionally(path.GetInitialStateSet(parent.GrammarValue, someValue), slot.GetSlotNumber());
		if (!checkChildIfReached(*slotRule, atChild, grandchildSlot, grandchild.GrammarValue))
			return false;
	}

	const auto holds = [&](const CSlotCheckDescendantRule* rule) {
		// Without a path the rule speaks of the child itself, so no grandchild can break it.
		return rule->GetPath() == nullptr ||
		       checkChildIfReached(*rule, rule->GetPath()->GetInitialStateSet(child.GrammarValue, someValue),
		                           grandchildSlot, grandchild.GrammarValue);
	};
	return std::ranges::all_of(GetDescendantRules(*child.Model, slot, TRuleKind::AllChildren), holds);
}
