/*
 * Prunes the trees that a candidate may take as children, and later the candidate's own grammar
 * value, by asking whether rules about descendants and control can still hold. MarkLinkedRuns
 * comes first, since its marked positions tell the later steps which conjuncts may satisfy a rule
 * for one another. FilterChildAlternatives then shortens the lists in stages, and the run checks
 * look at the attached children by the same positions, so children must be attached in the order
 * of the path. All steps share the candidate and the memo of its path searches.
 */
#include "syntax/control/GraphControlFilter.h"

#include "syntax/control/DescendantRulePath.h"
#include "syntax/control/SlotRules.h"
#include "syntax/intermediate/IntermediateConstituent.h"

namespace {

bool hasRuleOfType(const CSurfaceSlot& slot, CSlotCheckDescendantRule::TCheckType type)
{
	const CSlotCheckDescendantRule* const rule = slot.GetCheckDescendantRule();
	return rule != nullptr && rule->GetCheckType() == type;
}

bool asksForDescendant(const CSurfaceSlot& slot)
{
	return hasRuleOfType(slot, CSlotCheckDescendantRule::TCheckType::ChildExistence);
}

// It may get a child through a conjunct.
bool mayBeConjunct(const CPreciseModel& model)
{
	return model.HasFirstOrderGrammeme() || model.HasSecondOrderGrammeme();
}

// The first conjunct can share what stands before it, the last what stands behind it, the others both.
bool hasDependentToShare(CGraphControlFilter::CPath conjuncts)
{
	// A dependent shows itself as text between the edge of the fragment and the core of its rough
	// constituent.
	const auto hasLeftChild = [](const CConstituentFragment* one) {
		return one->Begin < one->GetRoughChild().CoreBegin;
	};
	const auto hasRightChild = [](const CConstituentFragment* one) { return one->End > one->GetRoughChild().CoreEnd; };
	// With three conjuncts, 0 and 1 are tested on the left, 1 and 2 on the right. With one, both
	// spans are empty and the answer is false. The span must not be empty, or size() - 1 would
	// wrap round.
	return std::ranges::any_of(conjuncts.first(conjuncts.size() - 1), hasLeftChild) ||
	       std::ranges::any_of(conjuncts.subspan(1), hasRightChild);
}

// False, and nothing changes, when none would be left.
bool KeepMarkedAlternatives(CPreciseConstituents& alternatives, const CDynamicBitSet& marked)
{
	// Compacts the list in place. The write index never passes the read index, so nothing is
	// overwritten before it is read. With 0 and 2 marked out of three, the third moves to place 1
	// and the size becomes 2.
	int keptCount = 0;
	for (int i = 0; i < std::ssize(alternatives); ++i) {
		if (marked.Contains(i))
			alternatives[keptCount++] = alternatives[i];
	}
	if (keptCount > 0)
		alternatives.resize(keptCount);
	return keptCount > 0;
}

bool mayGetSharedChild(const CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot)
{
	const CGenericConstituent* const rough = constituent.GenericConstituent;
	return rough != nullptr && rough->SecondFilledSlots.Contains(rough->Model->FindChildSlotIndex(slot));
}

// Whether each slot that it can't do without has a child, or can get a filler in some other way.
bool AreActiveSlotsFilled(const CPreciseConstituent& constituent)
{
	CPreciseConstituent::CInstanceList unfilled;
	constituent.GetUnfilledSlotInstances(unfilled);
	// One slot that is active, may not stay empty, and has neither a filling rule nor a possible
	// shared child is enough to fail. With no unfilled slots the answer is true.
	return std::ranges::all_of(unfilled, [&](const CSurfaceSlotInstance* instance) {
		const CSurfaceSlot& slot = instance->GetSlot();
		return slot.CanStayEmpty() || slot.GetRequiredFillingRule() != nullptr ||
		       mayGetSharedChild(constituent, *instance) || !constituent.PreciseModel->HasActiveSlotFor(*instance);
	});
}

// For a child that gets nothing from a conjunct. False when no alternative is left.
bool dropIncompleteConjuncts(const CConstituentFragment& child, CPreciseConstituents& alternatives)
{
	// When the rough child's own value passes the slot's check, the list is left as it is.
	if (child.Link->SlotInstance->CheckGrammarValueAndAgreementRule(child.GetRoughChild().GrammarValue))
		return true;
	std::erase_if(alternatives, [](const CPreciseConstituent* alternative) {
		return mayBeConjunct(*alternative->PreciseModel) && !AreActiveSlotsFilled(*alternative);
	});
	return !alternatives.empty();
}

// Behind the conjuncts that fill one surface slot.
int findEndOfConjunctsInSlot(const CPreciseConstituent& parent, int start)
{
	// If children 2 and 3 are conjoined in slot number 7 and child 4 is in another slot, a start
	// of 2 gives 4.
	int next = start + 1;
	while (next < parent.ChildCount() && parent.Children[next - 1].HasConjunctionWithNext() &&
	       parent.Children[next].GetSlotNumber() == parent.Children[start].GetSlotNumber())
		++next;
	return next;
}

} // namespace

// --- Before the children are attached

void CGraphControlFilter::MarkLinkedRuns(CPath path)
{
	markedPositions.Clear();
	const int count = static_cast<int>(path.size());
	// The loop goes one step past the last child so that the last run is closed too. If only 1 and
	// 2 of four children are conjoined, the runs are 0, then 1 and 2, then 3. A run of one is
	// never marked, as it has nobody to share with.
	for (int start = 0, next = 1; next <= count; ++next) {
		if (next < count && path[next - 1]->IsConjoinedWith(*path[next]))
			continue;
		if (hasDependentToShare(path.subspan(start, next - start))) {
			for (int position = start; position < next; ++position)
				markedPositions.Add(position);
		}
		start = next;
	}
}

bool CGraphControlFilter::FilterChildAlternatives(CPath path, std::span<CPreciseConstituents> alternatives)
{
	Verify(alternatives.size() == path.size(), "each child needs one list of alternatives");
	const int count = static_cast<int>(path.size());
	// Marked children are passed over, because a slot that looks empty in them may be filled by a
	// dependent of another conjunct.
	for (int i = 0; i < count; ++i) {
		if (!markedPositions.Contains(i) && !dropIncompleteConjuncts(*path[i], alternatives[i]))
			return false;
	}
	for (int i = 0; i < count; ++i) {
		if (!FilterBySlotRule(path[i]->GetSlot(), alternatives[i]))
			return false;
	}

	CArray<CPreciseModel::CDescendantRules> groups;
	candidate.PreciseModel->GetDiathesisRestrictionSets(groups);
	// Each group must leave every child at least one alternative, and each works on the lists as
	// the group before has left them.
	for (const CPreciseModel::CDescendantRules& group : groups) {
		for (int i = 0; i < count; ++i) {
			if (!FilterByRuleGroup(group, path[i]->GetSlot(), alternatives[i]))
				return false;
		}
	}

	// RestrictRunAlternatives sets next to at least start + 1, so the loop always moves on.
	for (int start = 0, next = 0; start < count; start = next) {
		if (!RestrictRunAlternatives(path, alternatives, start, next))
			return false;
	}
	return true;
}

bool CGraphControlFilter::FilterBySlotRule(const CSurfaceSlot& slot, CPreciseConstituents& alternatives)
{
	if (!hasRuleOfType(slot, CSlotCheckDescendantRule::TCheckType::AllChildren))
		return true;
	CDynamicBitSet kept;
	return FilterByUniversalRule(*slot.GetCheckDescendantRule(), slot, alternatives, kept) &&
	       KeepMarkedAlternatives(alternatives, kept);
}

// One rule of the group must hold. A rule that asks for a descendant may yet be satisfied through another child.
bool CGraphControlFilter::FilterByRuleGroup(const CPreciseModel::CDescendantRules& group, const CSurfaceSlot& slot,
                                            CPreciseConstituents& alternatives)
{
	// A single rule of another kind lets the whole group pass unchecked at this stage.
	if (!std::ranges::all_of(group, [](const auto* rule) { return CDescendantRulePath(*rule).IsAboutAllChildren(); }))
		return true;
	CDynamicBitSet kept;
	// The set grows from rule to rule, so an alternative survives if any one rule accepts it. If
	// the first accepts 0 and the second 2, both stay. Once the set covers the list, the other
	// rules can add nothing.
	for (const CSlotCheckDescendantRule* const rule : group) {
		if (kept.Count() >= std::ssize(alternatives))
			return true;
		FilterByUniversalRule(*rule, slot, alternatives, kept);
	}
	return KeepMarkedAlternatives(alternatives, kept);
}

// One conjunct may satisfy the rules of the slot for all. So alternatives are dropped only where no other one can.
bool CGraphControlFilter::RestrictRunAlternatives(CPath path, std::span<CPreciseConstituents> alternatives, int start,
                                                  int& next)
{
	next = start + 1;
	// Only positions inside the path are ever marked, so the first test also keeps next from
	// running past its end.
	while (markedPositions.Contains(next) && path[next]->Link->SlotInstance == path[start]->Link->SlotInstance)
		++next;

	const CSurfaceSlot& slot = path[start]->GetSlot();
	const bool needsDescendant = asksForDescendant(slot);
	CPreciseConstituents* satisfying = nullptr;
	CDynamicBitSet passed;
	// As soon as two children have a passing alternative, either could serve, and nothing is
	// dropped. If only the first of two children passes, with its alternative 1 alone, its list
	// shrinks to that one and the other child's list stays whole. If none passes, the candidate
	// fails.
	for (CPreciseConstituents& ofChild : alternatives.subspan(start, next - start)) {
		for (int i = 0; i < std::ssize(ofChild); ++i) {
			if ((needsDescendant && !HasMatchingDescendant(slot, *ofChild[i])) || !CheckControlRules(slot, *ofChild[i]))
				continue;
			if (satisfying != nullptr && satisfying != &ofChild)
				return true;
			satisfying = &ofChild;
			passed.Add(i);
		}
	}
	return satisfying != nullptr && KeepMarkedAlternatives(*satisfying, passed);
}

// --- Afterwards

bool CGraphControlFilter::CheckMatchingDescendantInRun(int start, int& next)
{
	next = start + 1;
	// A child outside a marked run was already held to the rule by itself in
	// RestrictRunAlternatives.
	if (!markedPositions.Contains(start))
		return true;
	next = findEndOfConjunctsInSlot(candidate, start);
	const CSurfaceSlot& slot = candidate.Children[start].GetSlot();
	if (!asksForDescendant(slot))
		return true;

	// A later conjunct can lend the earlier ones only what stands behind it.
	for (int i = start; i < next; ++i) {
		for (const CPreciseFillerLink& link : candidate.Children[i].Fillers()) {
			if (HasMatchingDescendant(slot, *link.Child))
				return i == start || link.Child->End > link.Child->CoreEnd;
		}
	}
	return false;
}

bool CGraphControlFilter::CheckControlRulesInRun(int start, int& next)
{
	next = start + 1;
	if (!markedPositions.Contains(start) && !markedPositions.Contains(next))
		return true;
	next = findEndOfConjunctsInSlot(candidate, start);
	const CSurfaceSlot& slot = candidate.Children[start].GetSlot();
	// By now next is already behind the run, so the caller skips all of it even when there is
	// nothing to check.
	if (!HasControlRules(slot))
		return true;

	for (int i = start; i < next; ++i) {
		for (const CPreciseFillerLink& link : candidate.Children[i].Fillers()) {
			if (CheckControlRules(slot, *link.Child))
				return true;
		}
	}
	return false;
}

bool CGraphControlFilter::ApplyDiathesisRestrictions()
{
	CPreciseModel::CDescendantRules rules;
	CDynamicBitSet uncertain;
	candidate.PreciseModel->GetDiathesisRestrictions(rules, uncertain);
	if (rules.empty())
		return true;
	// Only rules that may hold are left, and the forms are then chosen by them.
	std::erase_if(rules, [this](const CSlotCheckDescendantRule* rule) { return !MayDiathesisRestrictionHold(*rule); });

	// The work is done on copies, so a failure leaves the candidate's model and value untouched.
	CPreciseModel model = *candidate.PreciseModel;
	CGrammarValueSet value = candidate.GrammarValue;
	if (!model.FilterByDiathesisRestrictions(rules) || !value.IntersectCheckingCategories(model.GrammarValue))
		return false;
	candidate.SetGrammarValue(value);
	return true;
}

// Parents are not known yet, nor the conjuncts that might lend a descendant.
bool CGraphControlFilter::MayDiathesisRestrictionHold(const CSlotCheckDescendantRule& rule)
{
	using enum CSlotCheckDescendantRule::TCheckType;
	const auto type = rule.GetCheckType();
	// These can't be refuted yet, so they count as possible.
	if (type == ParentExistence || (type == ChildExistence && mayBeConjunct(*candidate.PreciseModel)))
		return true;
	const CStateSet states = CDescendantRulePath(rule).Start(candidate.GrammarValue);
	// For a rule about all children, being found means that it is violated, hence the reversed
	// answer below. With no states to start from nothing is found: such a rule holds, while one
	// that asks for a child fails.
	const bool isFound = !states.IsEmpty() && SearchPathStep(rule, candidate, states);
	return type == AllChildren ? !isFound : isFound;
}
