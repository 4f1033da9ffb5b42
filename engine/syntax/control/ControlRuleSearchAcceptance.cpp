// Whether a place that the path has reached can hold the proform of this controller; if so, it gets its link.

#include "dictionary/forms/OrderRule.h"
#include "syntax/control/ControlRuleSearch.h"
#include "syntax/control/SlotRules.h"

namespace {

// Begin and End bound a half-open stretch of the text: an empty one has Begin == End, and of two
// words side by side the End of one equals the Begin of the other.
struct CWordExtent {
	int Begin;
	int End;
};

// A word that is left out counts as reaching into the children beside it.
CWordExtent getExtentOfCore(const CPreciseConstituent& word)
{
	if (word.CoreBegin != word.CoreEnd)
		return {word.CoreBegin, word.CoreEnd};
	// Each comparison adds 1 only where the phrase goes beyond the empty core. With Begin 3, both
	// core ends 5 and End 8 the result is {4, 6}; with End 5 it is {4, 5}.
	return {word.CoreBegin - (word.Begin < word.CoreBegin), word.CoreEnd + (word.CoreEnd < word.End)};
}

TGrammeme getServiceDefaultFor(const CPreciseConstituent& word, TGrammarCategory CMainHeader::*category)
{
	return CGrammarCategory::GetDefaultGrammemeOf(&word.GetDictionary().Header(), category);
}

} // namespace

bool CControlChecker::CRuleSearch::IsControllerSideAllowed(const CPreciseConstituent& word,
                                                           const CPreciseConstituent& parent, TExtent extent) const
{
	if (variant.ControllerCanBeLeft() && variant.ControllerCanBeRight())
		return true;
	// A word that isn't overt has no position of its own to compare, so its parent's is taken. If
	// either search finds nothing overt, there is no order to judge and the place is allowed.
	const CPreciseConstituent* const controller = checker.findOvertSelfOrAncestor(*hypothesis.Controller);
	const CPreciseConstituent* const position = checker.findOvertSelfOrAncestor(word.IsOvert() ? word : parent);
	if (controller == nullptr || position == nullptr)
		return true;

	const CWordExtent ofController = getExtentOfCore(*controller);
	const CWordExtent ofPosition =
		extent == TExtent::Phrase ? CWordExtent{position->Begin, position->End} : getExtentOfCore(*position);
	// One permitted side that holds is enough. For a controller at [7, 8) that may only be at the
	// left, and a word with core [4, 5) in a phrase [2, 9), Core fails (8 <= 5) but Phrase holds
	// (8 <= 9): the walk may look below the word, though the word itself can't be the proform.
	return (variant.ControllerCanBeLeft() && ofController.End <= ofPosition.End) ||
	       (variant.ControllerCanBeRight() && ofPosition.Begin <= ofController.Begin);
}

// --- A word that is there

bool CControlChecker::CRuleSearch::AcceptProformPosition(CPreciseConstituent& word, CPlace place,
                                                         const CStateSet& states)
{
	if (!variant.GetPath().CanEndIn(states) || place.Parent == nullptr || !canBeProform(word, place))
		return false;

	// Set before the lookup and the creation, as both are given the hypothesis. States in which
	// the path can't end are dropped.
	hypothesis.LinkStates = states & variant.GetPath().GetFinalStates();
	// There are three outcomes: an equal link is used again; a group without an equal link gets
	// the new one as a variant; with neither, the new link is registered and is its own group.
	auto [link, group] = checker.FindEqualLinkOfProform(hypothesis, word);
	if (link == nullptr) {
		// After release() nothing owns the link, so it must go straight to AddVariant or
		// RegisterLink, with no way out in between except for null.
		link = checker.CreateLink(hypothesis, place.Parent, place.Slot, word).release();
		if (link == nullptr)
			return false;
		if (group != nullptr) {
			AddVariant(*group, *link);
		} else {
			checker.RegisterLink(hypothesis, *link);
			group = link;
		}
	}
	checker.isLinkAccepted = true;
	// What is confirmed is the group, even when the link found or made is only a variant in it.
	if (checker.isFinalPass)
		checker.confirmedLinks.insert(group);
	return true;
}

bool CControlChecker::CRuleSearch::canBeProform(const CPreciseConstituent& word, CPlace place) const
{
	const CPreciseConstituent& controller = *hypothesis.Controller;
	if (&word == &controller ||
	    (checker.IsHomogeneousRightConjunct(word) && !checker.IsSelfOrAncestor(controller, word)))
		return false;
	if (variant.GetProformType() == TProformType::Pronoun && !canBePronoun(word))
		return false;
	if (!variant.CheckGrammarValues(word.GrammarValue, hypothesis.ControllerGrammarValue) ||
	    (variant.IsFillerController() && AreCoordinatedSiblings(word)))
		return false;
	// One model of the controller whose classes fit the slot is enough. With no entries in
	// ControllerClasses the answer is false.
	return std::ranges::any_of(hypothesis.ControllerClasses, [&](const auto& ofModel) {
		return place.Parent->CheckSlotFillerClasses(*place.Slot, CPreciseConstituent::TFillerClasses::Substituted,
		                                            *ofModel.first, ofModel.second);
	});
}

bool CControlChecker::CRuleSearch::canBePronoun(const CPreciseConstituent& word) const
{
	const auto mayHaveDefault = [&](TGrammarCategory CMainHeader::*category) {
		return word.GrammarValue.AllowsGrammeme(getServiceDefaultFor(word, category));
	};
	// What stands in for a moved word is in the text, and no conjunct.
	if (variant.IsMovement() &&
	    (checker.IsControlledSubstitutedProform(word) || !mayHaveDefault(&CMainHeader::ConjunctionHeadCategory) ||
	     !mayHaveDefault(&CMainHeader::NoConjunctionCategory)))
		return false;
	return HasClassOfProform(word, variant);
}

// Whether the word and the controller, or those that they stand for, are conjuncts of one kind.
bool CControlChecker::CRuleSearch::AreCoordinatedSiblings(const CPreciseConstituent& word) const
{
	const auto one = checker.findAmongSiblings(checker.GetControllingEnd(word));
	const auto other = checker.findAmongSiblings(checker.GetControllingEnd(*hypothesis.Controller));
	// The parents are compared by address: siblings under two different parents are never
	// coordinated here.
	if (!one || !other || &one->Parent != &other->Parent)
		return false;
	// The range is half-open and goes over the gaps between neighbours: for children 2 and 5 the
	// pairs 2, 3 and 4 must all be marked. For equal indices it is empty, and the answer is true.
	const auto pairs = std::views::iota(std::min(one->Index, other->Index), std::max(one->Index, other->Index));
	return std::ranges::all_of(pairs, [&](int pair) { return one->Parent.AreAllConjunctionRulesMarked(pair); });
}

// --- An empty one

bool CControlChecker::CRuleSearch::AcceptNewProform(CPreciseConstituent& parent, const CStateSet& states)
{
	if (!variant.GetPath().CanEndAfterOneStep(states))
		return false;

	// A later conjunct gets the proform from the one before it. Only those in the slot of the rule have their own.
	bool isAccepted = false;
	const bool isMovement = hypothesis.Model->GetModelType() == TNonTreeLinkType::Movement;
	// The start of the path is exempt, and so is the filler unless the link is a movement. For the
	// others a proform got from a conjunct already counts as success, and a right conjunct stops
	// there without one of its own.
	if (&parent != hypothesis.PathStart && (isMovement || &parent != &filler)) {
		isAccepted = getsProformFromConjunct(parent, hypothesis.Controller);
		checker.isLinkAccepted |= isAccepted;
		if (checker.IsHomogeneousRightConjunct(parent))
			return isAccepted;
	}

	CPreciseConstituent::CInstanceList slots;
	parent.GetCompatibleSlotVariants(variant.GetPath().GetFinalSlots(), slots);
	// The |= doesn't short-circuit, so every compatible slot is tried even after one has been
	// accepted.
	for (const CSurfaceSlotInstance* const slot : slots)
		isAccepted |= putProformInto(parent, *slot, states);
	return isAccepted;
}

bool CControlChecker::CRuleSearch::putProformInto(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                                  const CStateSet& states)
{
	const CControlPath& path = variant.GetPath();
	CGrammarValueSet value = hypothesis.ProformGrammarValue;
	// A first try with the proform's own value rules out most slots before the costlier steps; if
	// the rule demands equal values, the states are computed again below from the controller's
	// value, since they depend on the value that enters.
	CStateSet atProform = passSlot(path, states, slot, value);
	if (!path.CanEndIn(atProform) || hypothesis.IsSlotTakenInBaseChain(parent, slot.GetSlotNumber()) ||
	    !IsAdjacentControllerAllowed(parent, slot))
		return false;

	if (variant.HaveTheSameGrammarValue()) {
		value = hypothesis.GetAdjustedControllerGrammarValue();
		// Outside coordination the value is narrowed to the parent's default for the common child
		// category; a value that doesn't allow it can't be used.
		if (!checker.IsCoordinated(parent) &&
		    !value.SelectGrammeme(getServiceDefaultFor(parent, &CMainHeader::CommonChildCategory)))
			return false;
		atProform = passSlot(path, states, slot, value);
	}
	if (!path.CanEndIn(atProform) || !FitsSlotVariants(parent, slot, hypothesis, value))
		return false;
	hypothesis.LinkStates = atProform & path.GetFinalStates();
	return checker.ObtainProformLink(hypothesis, parent, slot) != nullptr;
}

// A word that could fill the slot just where it stands has not been moved out of it.
bool CControlChecker::CRuleSearch::IsAdjacentControllerAllowed(const CPreciseConstituent& parent,
                                                               const CSurfaceSlotInstance& slot) const
{
	const CPreciseConstituent& controller = *hypothesis.Controller;
	if (!controller.IsOvert() || variant.AllowsAdjacentController() || parent.SyntacticFormsMask == 0)
		return true;
	const CPreciseConstituent& start = *hypothesis.PathStart;
	// Touching counts only if the parent is the start of the path, or the core of the start
	// doesn't begin at the same point. A controller at [2, 3) touches a parent at [3, 6) from the
	// left, but not if the start is another word with its core beginning at 3.
	const bool isAtLeft = controller.End == parent.Begin && (&parent == &start || start.CoreBegin != parent.Begin);
	const bool isAtRight = controller.Begin == parent.End && (&parent == &start || start.CoreEnd != parent.End);
	if (!isAtLeft && !isAtRight)
		return true;

	CArray<const CCommunicativeForm*> orders;
	parent.GetCommunicativeForms(orders);
	const auto side = isAtLeft ? CSurfaceSlot::TSide::Left : CSurfaceSlot::TSide::Right;
	// A single order with the slot on the controller's side is enough to refuse; a parent without
	// orders refuses nothing.
	return std::ranges::none_of(
		orders, [&](const CCommunicativeForm* order) { return order->GetSlots(side).Contains(slot.GetSlotNumber()); });
}
