// The two walks of a rule: to its controllers, and to the places of their proforms.

#include "syntax/control/ControlRuleSearch.h"
#include "syntax/control/SlotRules.h"

namespace {

// A shared child is passed as the word that it is.
const CGrammarValueSet& getValueSeenByPath(const CPreciseNonTreeLink& link)
{
	return (link.SharesCommonChild() ? link.Controller : link.Proform)->GrammarValue;
}

// While a walk is at the proform of a link, whatever it finds depends on that link.
class CLinkDependencyScope {
public:
	// Scopes must end in the reverse order of their creation, since the destructor simply drops
	// the last dependency; a copy would drop one too many. While a scope lives, CanChainLink
	// counts its link in the weight of the chain.
	CLinkDependencyScope(CControlHypothesis& hypothesis, CPreciseNonTreeLink& link)
		: dependencies(hypothesis.AdditionalDependencies)
	{
		dependencies.push_back(&link);
	}
	CLinkDependencyScope(const CLinkDependencyScope&) = delete;
	~CLinkDependencyScope() { dependencies.pop_back(); }

private:
	CControlHypothesis::CLinks& dependencies;
};

} // namespace

// --- Through links

// The controller of a queued link may be a proform again; then the walk has to follow its links too.
template <class TFollow, class TResume>
void CControlChecker::CRuleSearch::drainQueue(TFollow followLink, TResume resumeAt)
{
	if (hypothesis.PathQueue.empty())
		return;
	// Links passed on the way to the controller stay in front. Each item appends its own chain to
	// them, and the saved list is put back before the next item.
	const CControlHypothesis::CLinks onWayToController = hypothesis.GoesThrough;
	// The callbacks append to the queue while it is being read, hence the index and the copied
	// item. QueueLink lets a link in again only with states that it hasn't had yet, which keeps
	// links that lead in a circle from being followed for ever.
	for (int index = 0; index < std::ssize(hypothesis.PathQueue); ++index) {
		const CControlHypothesis::CPathItem item = hypothesis.PathQueue[index]; // the queue grows
		// QueueLink stores this index as the predecessor of what it adds. If item 0 is link A and
		// following it has queued link B as item 1, then at index 1 the chain is rebuilt as A, B.
		hypothesis.CurrentPathItem = index;
		hypothesis.RebuildGoesThroughLinks(index);

		const CPreciseNonTreeLink& link = *item.Link;
		const CLinkList further = checker.GetProformTypeLinksOf(*link.Controller);
		for (CPreciseNonTreeLink* const next : further)
			followLink(*next, item.States);
		// Only the end of a chain is visited. A controller that is itself a proform hands its
		// states on to its links instead.
		if (further.empty()) {
			Verify(link.ControllerParent != nullptr, "a word has been moved to no slot");
			const CPlace place = {link.ControllerParent, link.ControllerSlot};
			// If the controller stands in a run of conjuncts, each of them is visited at the same
			// place with the same states; otherwise just the controller.
			const CPreciseConstituents conjuncts = checker.GetConjunctRun(*link.Controller);
			if (conjuncts.empty())
				resumeAt(*link.Controller, place, item.States);
			for (CPreciseConstituent* const conjunct : conjuncts)
				resumeAt(*conjunct, place, item.States);
		}
		hypothesis.GoesThrough = onWayToController;
	}
	hypothesis.CurrentPathItem = CControlHypothesis::NoPathItem;
	hypothesis.PathQueue.clear();
}

// --- To the controllers

CStateSet CControlChecker::CRuleSearch::startPathToController(const CPreciseConstituent& start) const
{
	const CControlPath* const path = FindPathToController(variant);
	return path == nullptr ? CStateSet() : startPath(*path, start);
}

void CControlChecker::CRuleSearch::collectControllersFrom(CPreciseConstituent& start, CPlace place)
{
	const CStateSet states = startPathToController(start);
	// With no states the start is the controller itself, and the path isn't read at all. With
	// states it is a candidate only if the path can end right there, and the walk goes on below it
	// in either case.
	if (states.IsEmpty() || variant.GetPathToController()->CanEndIn(states))
		candidates.push_back({start, place.Slot, place.Parent, hypothesis});
	if (!states.IsEmpty()) {
		CollectControllerCandidates(start, states);
		DrainControllerQueue();
	}
}

// Walks down recursively with visitControllerPosition. What is excluded and whether moved words
// are followed holds for this parent only, as deeper calls use the defaults; the exclusion
// concerns its children, not links or supplied words.
void CControlChecker::CRuleSearch::CollectControllerCandidates(CPreciseConstituent& parent, const CStateSet& states,
                                                               TMovedWords movedWords,
                                                               const CPreciseConstituent* excluded)
{
	const CControlPath& path = *variant.GetPathToController();
	for (const CPreciseChildSlot& slot : parent.Children) {
		if (CPreciseConstituent& child = slot.Child(); &child != excluded) {
			visitControllerPosition(child, {&parent, slot.SurfaceSlot},
			                        passSlot(path, states, *slot.SurfaceSlot, child.GrammarValue));
		}
	}
	if (movedWords == TMovedWords::Followed) {
		// No slot is passed here: the parent is the proform itself, so its states go on unchanged
		// to the word that it stands for.
		for (CPreciseNonTreeLink* const link : checker.GetMovementLinksOf(parent))
			QueueControllerContinuation(*link, states);
	}
	for (CPreciseNonTreeLink* const link : checker.GetProformTypeLinksInto(parent)) {
		const CStateSet atProform = passSlot(path, states, *link->ProformSlot, getValueSeenByPath(*link));
		// This can't be left out, since QueueControllerContinuation verifies that there are
		// states.
		if (atProform.IsEmpty())
			continue;
		{
			const CLinkDependencyScope dependency(hypothesis, *link);
			visitControllerPosition(*link->Proform, {&parent, link->ProformSlot}, atProform);
		}
		// Queued after the scope has ended: inside it CanChainLink would count the link twice, as
		// itself and as a dependency.
		QueueControllerContinuation(*link, atProform);
	}
	for (const CRequiredFillingEntry& supplied : checker.pendingPositions.ValuesOf(parent.OriginalConstituent)) {
		visitControllerPosition(*supplied.Constituent, {&parent, supplied.ParentSlot},
		                        passSlot(path, states, *supplied.ParentSlot, supplied.Constituent->GrammarValue));
	}
}

void CControlChecker::CRuleSearch::visitControllerPosition(CPreciseConstituent& word, CPlace place,
                                                           const CStateSet& states)
{
	if (states.IsEmpty())
		return;
	// A right conjunct is no candidate, but its children are still searched. Finding a candidate
	// doesn't end the walk either, as the path may go on and end again further down.
	if (variant.GetPathToController()->CanEndIn(states) && !checker.IsHomogeneousRightConjunct(word))
		candidates.push_back({word, place.Slot, place.Parent, hypothesis});
	CollectControllerCandidates(word, states);
}

void CControlChecker::CRuleSearch::QueueControllerContinuation(CPreciseNonTreeLink& link, const CStateSet& states)
{
	Verify(!states.IsEmpty(), "a path that has ended is to go on through a link");
	if (link.Model->IsMovementLike() && hypothesis.CanChainLink(link))
		hypothesis.QueueLink(link, states);
}

void CControlChecker::CRuleSearch::DrainControllerQueue()
{
	drainQueue(
		[this](CPreciseNonTreeLink& link, const CStateSet& states) { QueueControllerContinuation(link, states); },
		[this](CPreciseConstituent& word, CPlace, const CStateSet& states) {
			// The word at the end of the chain isn't added as a candidate here; the search only
			// goes on below it with the states from the proform's place.
			CollectControllerCandidates(word, states);
		});
}

// --- To the proforms

CStateSet CControlChecker::CRuleSearch::beginProformSearch()
{
	// Beyond the limit no link is made, but those that there are must still be confirmed.
	if (!hypothesis.Prepare(checker) || (checker.hasTooManyLinks() && !checker.HasCompatibleControllerLink(hypothesis)))
		return {};

	CPreciseConstituent& start = *hypothesis.PathStart;
	const CStateSet states = startPath(variant.GetPath(), start);
	// A path that can end where it starts makes the start itself a possible proform. For the type
	// Proform this is left to SearchProformBesidePosition, which tries to put an empty one into a
	// slot of the start.
	if (variant.GetProformType() != TProformType::Proform && variant.GetPath().CanEndIn(states)) {
		// A link is rated by the slot of its proform, so the root can't be one.
		const auto place = checker.places.find(&start);
		if (place != checker.places.end() && place->second.Parent != nullptr &&
		    IsControllerSideAllowed(start, *place->second.Parent, TExtent::Core))
			AcceptProformPosition(start, place->second, states);
	}
	return states;
}

void CControlChecker::CRuleSearch::SearchProformThroughPosition()
{
	// Empty states need no test here, because both ways on return at once when they get them.
	const CStateSet atFiller = passSlot(variant.GetPath(), beginProformSearch(), ruleSlot, filler.GrammarValue);
	if (hypothesis.BaseLink != nullptr)
		ContinueThroughLink(*hypothesis.BaseLink, atFiller);
	else
		VisitProformPosition(filler, {hypothesis.PathStart, &ruleSlot}, atFiller);
	DrainProformQueue();
}

void CControlChecker::CRuleSearch::SearchProformBesidePosition()
{
	// Covers what lies outside the filler's branch, which SearchProformThroughPosition walks. The
	// filler is excluded just below the start.
	const CStateSet states = beginProformSearch();
	if (states.IsEmpty())
		return;
	if (variant.GetProformType() == TProformType::Proform)
		AcceptNewProform(*hypothesis.PathStart, states);
	SearchProformBelow(*hypothesis.PathStart, states, &filler);
	DrainProformQueue();
}

void CControlChecker::CRuleSearch::SearchProformBelow(CPreciseConstituent& parent, const CStateSet& states,
                                                      const CPreciseConstituent* excluded)
{
	const CControlPath& path = variant.GetPath();
	const auto visit = [&](CPreciseConstituent& child, const CSurfaceSlotInstance& slot) {
		if (&child != excluded)
			VisitProformPosition(child, {&parent, &slot}, passSlot(path, states, slot, child.GrammarValue));
	};
	for (const CPreciseChildSlot& slot : parent.Children)
		visit(slot.Child(), *slot.SurfaceSlot);
	for (CPreciseNonTreeLink* const link : checker.GetProformTypeLinksInto(parent)) {
		// For a link the exclusion is tested on its proform, so a filler that is a proform isn't
		// entered this way either.
		if (link->Proform != excluded)
			ContinueThroughLink(*link, passSlot(path, states, *link->ProformSlot, getValueSeenByPath(*link)));
	}
	for (const CRequiredFillingEntry& supplied : checker.pendingPositions.ValuesOf(parent.OriginalConstituent))
		visit(*supplied.Constituent, *supplied.ParentSlot);
}

void CControlChecker::CRuleSearch::VisitProformPosition(CPreciseConstituent& word, CPlace place,
                                                        const CStateSet& states, TArrival arrival)
{
	const auto isOnAllowedSide = [&](TExtent extent) {
		return place.Parent == nullptr || IsControllerSideAllowed(word, *place.Parent, extent);
	};
	// The phrase test cuts off the whole branch, the core test below only the word itself: its
	// children may still be on the allowed side when it isn't.
	if (states.IsEmpty() || !isOnAllowedSide(TExtent::Phrase))
		return;

	// The last link in GoesThrough is the one just followed, as RebuildGoesThroughLinks appends it
	// last. If ContinueThroughLink has already visited its proform, the word isn't tried again for
	// the same place, but the walk still goes on below it.
	const bool isTriedAtProform = arrival == TArrival::ThroughLink && staysAtProformOf(*hypothesis.GoesThrough.back());
	if (!isTriedAtProform && isOnAllowedSide(TExtent::Core)) {
		const bool isAccepted = variant.GetProformType() == TProformType::Proform
		                            ? AcceptNewProform(word, states)
		                            : AcceptProformPosition(word, place, states);
		// For such a variant an ordinary word at the end of the path satisfies the rule without
		// any link.
		if (!isAccepted && variant.IsNotRequiredIfPositionFilled() && !word.PreciseModel->IsProform() &&
		    variant.GetPath().CanEndIn(states))
			checker.isLinkAccepted = true;
	}

	for (CPreciseNonTreeLink* const link : checker.GetMovementLinksOf(word)) {
		// CanChainLink limits the weight to 13. A link without a shared child weighs 5, so two of
		// them make 10 and pass, while a third makes 15 and is refused; links with a shared child
		// weigh 1 each.
		if (hypothesis.CanChainLink(*link))
			hypothesis.QueueLink(*link, states);
	}
	SearchProformBelow(word, states);
}

void CControlChecker::CRuleSearch::ContinueThroughLink(CPreciseNonTreeLink& link, const CStateSet& states)
{
	if (states.IsEmpty() || !hypothesis.CanChainLink(link))
		return;
	const bool leadsToWord = link.Model->IsMovementLike();
	// A link that isn't like a movement is visited at its proform only, one that is like a
	// movement is queued, and one where the rule stays at the proform gets both. The visit depends
	// on the link; the queued item will have it in GoesThrough instead.
	if (!leadsToWord || staysAtProformOf(link)) {
		const CLinkDependencyScope dependency(hypothesis, link);
		VisitProformPosition(*link.Proform, {link.ProformParent, link.ProformSlot}, states);
	}
	if (leadsToWord)
		hypothesis.QueueLink(link, states);
}

bool CControlChecker::CRuleSearch::staysAtProformOf(const CBaseNonTreeLink& link) const
{
	return variant.GetProformType() == TProformType::Constituent ||
	       (link.SharesCommonChild() && hypothesis.Model->HasShortControllerPath());
}

void CControlChecker::CRuleSearch::DrainProformQueue()
{
	drainQueue([this](CPreciseNonTreeLink& link, const CStateSet& states) { ContinueThroughLink(link, states); },
	           [this](CPreciseConstituent& word, CPlace place, const CStateSet& states) {
				   // ThroughLink tells VisitProformPosition that GoesThrough has a last link to
				   // examine.
				   VisitProformPosition(word, place, states, TArrival::ThroughLink);
			   });
}
