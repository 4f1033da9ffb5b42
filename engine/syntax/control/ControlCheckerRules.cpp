// Where the rules of a slot call for links, and where they look for the controller.

#include "syntax/control/ControlRuleSearch.h"

namespace {

// Control that builds on control might never end.
bool isControlChainTooLong(const CBaseNonTreeLink* link)
{
	constexpr int MaxLength = 5;
	int length = 0;
	// Links that share a common child are passed but not counted. Six links of which one shares a
	// child give 5, which is still allowed; six others give 6, which is too long. A null link
	// gives 0.
	for (; link != nullptr; link = link->BaseLink)
		length += !link->SharesCommonChild();
	return length > MaxLength;
}

// An empty rule counts as none, which applyRule relies on when it reads the first variant.
bool hasControlVariants(const CSlotControlRule* rule) { return rule != nullptr && !rule->IsEmpty(); }

} // namespace

// --- The rules of a position

bool CControlChecker::ApplySlotControlRules(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                            CPreciseConstituent& filler, CPreciseNonTreeLink* link)
{
	// Comes before the rules are tried, so a chain that is too long fails here even if the slot
	// has no rule.
	if (isControlChainTooLong(link))
		return false;
	const CSurfaceSlot& info = slot.GetSlot();
	if (const CSlotControlRule* const rule = info.GetControlRule(); hasControlVariants(rule)) {
		Verify(info.GetType() != TSurfaceSlotType::Grammar, "a grammar slot has a rule of control");
		if (!applyRule(owner, slot, *rule, filler, link))
			return false;
	}
	// Reached only if the ordinary rule was absent or has succeeded. Both rules must hold where a
	// slot has both.
	if (!hasControlVariants(info.GetControlForEllipsisRule()))
		return true;
	Verify(owner.IsCoreless(), "a word of the text has a slot with a rule of control for ellipsis");
	// The rule for ellipsis takes its links from InputLinks, one after the other, so there is no
	// place for another base link.
	Verify(link == nullptr, "a link has put a proform into a slot with a rule of control for ellipsis");
	return applyRuleForEllipsis(owner, slot, filler);
}

bool CControlChecker::applyRule(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                const CSlotControlRule& rule, CPreciseConstituent& filler, CPreciseNonTreeLink* link)
{
	// The variants are all applied before the links are rechecked, so one that finds nothing does
	// no harm if another succeeds.
	for (const CSlotControlRuleVariant* const variant : rule)
		ApplyControlRuleVariant(owner, slot, *variant, filler, link);
	// RecheckLinks stands first so that it runs in each case. A failure counts only in the final
	// pass, and only if the first variant, which speaks here for the whole rule, says that control
	// is required.
	return RecheckLinks() || !isFinalPass || !rule[0]->IsControlRequired(owner.GrammarValue, filler.GrammarValue);
}

// The rule is tried under each link that restores the owner, and a link under which it fails is dropped.
bool CControlChecker::applyRuleForEllipsis(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                           CPreciseConstituent& filler)
{
	bool isAnyLeft = false;
	// Going backwards keeps the index right after an erasure: dropping link 1 of 0, 1, 2 moves
	// only link 2, which has been seen. The index is signed, so that the loop can end below 0.
	for (auto index = std::ssize(InputLinks); index-- > 0;) {
		CPreciseNonTreeLink* const link = InputLinks[index];
		if (link->Proform != &owner)
			continue;
		if (applyRule(owner, slot, *slot.GetSlot().GetControlForEllipsisRule(), filler, link)) {
			isAnyLeft = true;
			continue;
		}
		droppedLinks.push_back(link);
		InputLinks.erase(InputLinks.begin() + index);
		// Links of an overt owner are not in the indexes, so there is nothing to take out for
		// them.
		if (!owner.IsOvert())
			UnregisterLink(*link);
	}
	// False also when no input link restores the owner, since the rule then had nothing to be
	// tried under.
	return isAnyLeft;
}

void CControlChecker::ApplyControlRuleVariant(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                              const CSlotControlRuleVariant& variant, CPreciseConstituent& filler,
                                              CPreciseNonTreeLink* link)
{
	// An owner that does not fit the variant is sorted out before a search and its model are made.
	if (CGrammarValueExpression::IsSatisfied(variant.GetOwnerExpression(), owner.GrammarValue))
		CRuleSearch(*this, owner, slot, variant, filler, link).Run();
}

void CControlChecker::RemoveUnconfirmedPendingPositions()
{
	// Erasing gives the next entry, so the iterator is advanced by hand only where the entry
	// stays.
	for (auto entry = pendingPositions.begin(); entry != pendingPositions.end();) {
		// A position goes when its constituent is no longer alive, or when it has no core and no
		// possible items are left for it.
		const CPreciseConstituent& supplied = *entry->second.Constituent;
		if (!supplied.IsAlive || (supplied.IsCoreless() && supplied.PossibleItems.IsEmpty()))
			entry = pendingPositions.erase(entry);
		else
			++entry;
	}
}

// --- One variant

CControlChecker::CRuleSearch::CRuleSearch(CControlChecker& checker, CPreciseConstituent& owner,
                                          const CSurfaceSlotInstance& slot, const CSlotControlRuleVariant& variant,
                                          CPreciseConstituent& filler, CPreciseNonTreeLink* link)
	: checker(checker), owner(owner), ruleSlot(slot), variant(variant), filler(filler)
{
	hypothesis.PathStart = &owner;
	if (variant.IsForEllipsis()) {
		Verify(link != nullptr && link->IsOfType(TNonTreeLinkType::Elliptic) && variant.IsFillerController(),
		       "control for ellipsis needs a link of ellipsis, and the filler as its controller");
		// The path starts at the word that the ellipsis refers back to, while the parent of the
		// proform remains the restored owner.
		hypothesis.PathStart = link->Controller;
	}
	hypothesis.ProformParent = &owner;
	hypothesis.RuleVariant = &variant;
	hypothesis.ControlledPosition = &filler;
	hypothesis.BaseLink = link;
	// A filler that is only supplied can be done without.
	hypothesis.IsRequired = filler.RequiredFillingRuleVariants == nullptr &&
	                        variant.IsControlRequired(owner.GrammarValue, filler.GrammarValue);
	// The owner goes in by its original constituent, the identity that FindRunNeighbourLink
	// compares when it looks for the link of a neighbour.
	hypothesis.Model = new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, owner.OriginalConstituent, &slot,
	                                         variant, filler.OriginalConstituent);
}

void CControlChecker::CRuleSearch::Run()
{
	if (variant.IsOwnerController())
		searchFromOwner();
	else if (variant.IsFillerController())
		searchFromFiller();
	else
		searchFromOtherChildren();
}

// "The book that she reads": the word that has the slot controls something in its filler.
void CControlChecker::CRuleSearch::searchFromOwner()
{
	collectControllersFrom(owner, {});
	for (const CControllerCandidate& candidate : candidates) {
		takeController(candidate);
		// The conjunct is asked about this very controller. Nothing sets the flag back, so it
		// stays cleared for the candidates that follow.
		if (getsProformFromConjunct(filler, candidate.Constituent))
			hypothesis.IsRequired = false;
		SearchProformThroughPosition();
	}
}

// "He wants to read": another child does.
void CControlChecker::CRuleSearch::searchFromOtherChildren()
{
	// Without states there is no way to a controller, and the search ends with no hypothesis
	// tried.
	const CStateSet states = startPathToController(*hypothesis.PathStart);
	if (states.IsEmpty())
		return;
	CollectControllerCandidates(*hypothesis.PathStart, states, TMovedWords::Ignored, &filler);
	DrainControllerQueue();

	// No controller is named, so a link from whichever one is enough. The answer is the same for
	// all candidates and is asked for once, before the loop.
	if (getsProformFromConjunct(filler, nullptr))
		hypothesis.IsRequired = false;
	for (const CControllerCandidate& candidate : candidates) {
		takeController(candidate);
		SearchProformThroughPosition();
	}
}

// "What does he want to read?": the filler controls something beside it.
void CControlChecker::CRuleSearch::searchFromFiller()
{
	// The filler stands in the slot of the rule, so its place is handed over with it;
	// searchFromOwner gives none for the owner.
	collectControllersFrom(filler, {&owner, &ruleSlot});
	for (const CControllerCandidate& candidate : candidates) {
		takeController(candidate);
		// The first of some conjuncts speaks for all that are like it.
		const CPreciseConstituent& controller = *candidate.Constituent;
		const bool isLinkedByNeighbour = checker.homogeneousRightConjuncts.contains(&controller) &&
		                                 checker.FindRunNeighbourLink(controller, owner, ruleSlot, variant) != nullptr;
		// This must come before the skip below, or the link of a neighbour would go unnoticed for
		// conjuncts that are not searched. The flag is only ever raised here, so an earlier
		// success is kept.
		checker.isLinkAccepted |= isLinkedByNeighbour;
		if (checker.IsHomogeneousRightConjunct(controller))
			continue;
		// A conjunct of the run that is not skipped is still searched, but may do without a link
		// of its own.
		if (isLinkedByNeighbour)
			hypothesis.IsRequired = false;
		SearchProformBesidePosition();
	}
}

// One hypothesis serves all candidates in turn, so everything that tells of the controller is
// overwritten together. A field left out here would keep the value of the candidate before.
void CControlChecker::CRuleSearch::takeController(const CControllerCandidate& candidate)
{
	hypothesis.Controller = candidate.Constituent;
	hypothesis.ControllerSlot = candidate.Slot;
	hypothesis.ControllerParent = candidate.Parent;
	hypothesis.GoesThrough = candidate.GoesThrough;
	hypothesis.AdditionalDependencies = candidate.AdditionalDependencies;
}

bool CControlChecker::CRuleSearch::getsProformFromConjunct(const CPreciseConstituent& conjunct,
                                                           const CPreciseConstituent* controller) const
{
	// The lookup in the set comes first and spares most constituents the walk through the links.
	return checker.homogeneousRightConjuncts.contains(&conjunct) &&
	       checker.FindEllipsedConjunctLink(controller, variant, conjunct) != nullptr;
}
