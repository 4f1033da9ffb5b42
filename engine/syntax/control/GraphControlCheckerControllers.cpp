// The controller of a rule is the owner of its slot, or the filler, or is found along a path from one of these.

#include "syntax/control/GraphControlCheckerSearches.h"

// Finds the possible controllers for one variant of a rule and deals them out as separate
// alternatives. The constructor does the whole search at once: without a path it takes the owner,
// the fillers or both, else it walks down the graph from one of them through children, attachments
// and links. During the walk the hypothesis itself holds the links of the current route, and
// AddController copies them into an alternative. Next then moves one alternative after another
// into that same hypothesis, which must therefore outlive this object.
CGraphControlChecker::CControllerAlternatives::CControllerAlternatives(const CGraphControlChecker& checker,
                                                                       CGraphControlHypothesis& hypothesis,
                                                                       const CSurfaceSlotInstance& ruleSlot,
                                                                       CFillers fillers)
	: checker(checker),
	  hypothesis(hypothesis),
	  variant(*hypothesis.RuleVariant),
	  ruleSlot(ruleSlot),
	  pathToController(FindPathToController(variant))
{
	if (pathToController == nullptr)
		addOwnerOrFillers(fillers);
	else if (variant.IsFillerController())
		searchFromFillers(fillers);
	else
		searchFromOwner();
}

// On false the hypothesis keeps what the last successful call put there. The slot is null and the
// holders are empty when the owner itself is the controller.
bool CGraphControlChecker::CControllerAlternatives::Next()
{
	if (nextIndex == alternatives.size())
		return false;
	CAlternative& next = alternatives[nextIndex++];
	hypothesis.Slot = next.Key.Slot;
	hypothesis.Holders = std::move(next.Holders);
	hypothesis.Controllers = std::move(next.Controllers);
	hypothesis.GoesThrough = std::move(next.GoesThrough);
	hypothesis.AdditionalDependencies = std::move(next.AdditionalDependencies);
	return true;
}

void CGraphControlChecker::CControllerAlternatives::addOwnerOrFillers(CFillers fillers)
{
	Verify(variant.IsOwnerController() || variant.IsFillerController(), "a rule of control names no controller");
	if (variant.IsOwnerController())
		AddController(nullptr, nullptr, *hypothesis.SlotOwner);
	if (variant.IsFillerController()) {
		for (CPreciseConstituent* const filler : fillers)
			AddController(hypothesis.SlotOwner, &ruleSlot, *filler);
	}
}

void CGraphControlChecker::CControllerAlternatives::searchFromFillers(CFillers fillers)
{
	for (CPreciseConstituent* const filler : fillers) {
		const CStateSet states = path().Start(filler->GrammarValue);
		if (states.IsEmpty())
			return;
		// A path that can end at once makes the filler itself a controller. Its children are
		// walked all the same, since a longer route may fit too.
		if (path()->CanEndIn(states))
			AddController(hypothesis.SlotOwner, &ruleSlot, *filler);
		WalkChildren(*filler, states);
	}
}

void CGraphControlChecker::CControllerAlternatives::searchFromOwner()
{
	CPreciseConstituent& owner = *hypothesis.SlotOwner;
	const CStateSet states = path().Start(owner.GrammarValue);
	if (states.IsEmpty())
		return;
	// An empty path ends at the owner, so it is accepted only where the rule also names the owner
	// as controller.
	Verify(variant.IsOwnerController() || !path()->MayBeEmpty(), "a path ends at an owner that is no controller");
	if (path()->CanEndIn(states))
		AddController(nullptr, nullptr, owner);
	WalkChildren(owner, states);
}

// Variants with the same identities, slot and text range gather in one alternative, which keeps
// the shortest route to them: one link replaces a stored two, while at equal length the first
// route stays.
void CGraphControlChecker::CControllerAlternatives::AddController(CPreciseConstituent* parent,
                                                                  const CSurfaceSlotInstance* slot,
                                                                  CPreciseConstituent& controller)
{
	if (!variant.TestControllerGrammarValue(controller.GrammarValue))
		return;
	const CKey key = {checker.identityOrNone(parent), slot, checker.GetControlIdentity(controller), controller.Begin,
	                  controller.End};
	auto found = std::ranges::find(alternatives, key, &CAlternative::Key);
	if (found == alternatives.end()) {
		found = alternatives.insert(found, {key, hypothesis.GoesThrough, hypothesis.AdditionalDependencies});
	} else if (hypothesis.GoesThrough.size() + hypothesis.AdditionalDependencies.size() <
	           found->GoesThrough.size() + found->AdditionalDependencies.size()) {
		found->GoesThrough = hypothesis.GoesThrough;
		found->AdditionalDependencies = hypothesis.AdditionalDependencies;
	}
	if (parent != nullptr)
		AddOnce(found->Holders, parent);
	AddOnce(found->Controllers, &controller);
}

// --- The walk

void CGraphControlChecker::CControllerAlternatives::enter(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                                          CPreciseConstituent& child, const CStateSet& states)
{
	if (path()->CanEndIn(states))
		AddController(&parent, &slot, child);
	WalkFrom(child, states);
}

// Only states that are new for this constituent go on, which ends the walk where routes meet
// again. The controller was added before this test, so a later, shorter route to it still counts.
void CGraphControlChecker::CControllerAlternatives::WalkFrom(CPreciseConstituent& constituent, const CStateSet& reached)
{
	const CStateSet states = explored.TakeNew(constituent, reached);
	if (states.IsEmpty())
		return;
	for (CGraphNonTreeLink* const link : checker.GetMovementLinksOfProform(constituent))
		WalkThroughMovementLink(*link, states);
	WalkChildren(constituent, states);
}

// It never goes back into the slot that has the rule.
void CGraphControlChecker::CControllerAlternatives::WalkChildren(CPreciseConstituent& parent, const CStateSet& states)
{
	const bool isOwner = &parent == hypothesis.SlotOwner;
	for (int index = 0; index < parent.ChildCount(); ++index) {
		if (isOwner && index == hypothesis.ChildIndex)
			continue;
		const CPreciseChildSlot& slot = parent.Children[index];
		ForEachFillerOnPath(path(), slot, states, [&](CPreciseConstituent& child, const CStateSet& passed) {
			enter(parent, *slot.SurfaceSlot, child, passed);
		});
	}

	// Supplied children have no child index, so the rule's own slot is known by its number here;
	// an empty set bars the way.
	const auto passToSupplied = [&](const CSurfaceSlotInstance& slot, const CPreciseConstituent& child) {
		return isOwner && slot.GetSlotNumber() == ruleSlot.GetSlotNumber()
		           ? CStateSet()
		           : path().PassSlot(states, slot.GetSlotNumber(), child.GrammarValue);
	};
	for (const CRequiredFillingEntry& attachment : checker.Attachments.ValuesOf(parent.OriginalConstituent)) {
		enter(parent, *attachment.ParentSlot, *attachment.Constituent,
		      passToSupplied(*attachment.ParentSlot, *attachment.Constituent));
	}
	// The walk adds no links, so this span stays valid through the recursion.
	for (CGraphNonTreeLink* const link : linksAt(checker.LinksByParent, parent)) {
		const CStateSet passed = passToSupplied(*link->ProformSlot, *link->Proform);
		if (passed.IsEmpty())
			continue;
		// Whatever is found at or below this proform depends on the link that supplies it, so the
		// link is on the route just for that time.
		hypothesis.AdditionalDependencies.push_back(link);
		enter(parent, *link->ProformSlot, *link->Proform, passed);
		hypothesis.AdditionalDependencies.pop_back();
		// The link was taken off the dependencies first: on this way it is noted in GoesThrough
		// instead, and isn't counted twice.
		if (link->Model->IsMovementLike())
			WalkThroughMovementLink(*link, passed);
	}
}

// The children of a word that stands elsewhere count as those of its proform.
void CGraphControlChecker::CControllerAlternatives::WalkThroughMovementLink(CGraphNonTreeLink& link,
                                                                            const CStateSet& states)
{
	if (!hypothesis.CanPassLink(link))
		return;
	hypothesis.GoesThrough.push_back(&link);
	for (CPreciseConstituent* const moved : link.Controllers) {
		const CGraphNonTreeLinks supplying = checker.getSupplyingLinks(*moved);
		if (supplying.empty())
			WalkChildren(*moved, states);
		// A moved proform leads on to the word that it came from. If C was moved from proform B,
		// and B from the word A, both links are on the route when the children of A are walked.
		for (CGraphNonTreeLink* const earlier : supplying) {
			if (earlier->Model->IsMovementLike())
				WalkThroughMovementLink(*earlier, states);
		}
	}
	hypothesis.GoesThrough.pop_back();
}
