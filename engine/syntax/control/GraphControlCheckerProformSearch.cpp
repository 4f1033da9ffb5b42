// Follows the path of a control rule through children, attachments and links. Where it ends, a word of the text is
// taken as the proform, or an empty one is made. New links are listed on the way, so lists of links are walked as
// copies.

#include "syntax/control/GraphControlCheckerSearches.h"
#include "syntax/control/GraphControlFilter.h"

namespace {

bool isAmongEnds(const CGraphNonTreeLink::CEnds& ends, const CPreciseConstituent* constituent)
{
	return std::ranges::find(ends, constituent) != ends.end();
}

// One that only links put into its slot, unlike a required filler.
bool isProformOfLinks(const CPreciseConstituent& constituent)
{
	return !constituent.IsOvert() && constituent.RequiredFillingRuleVariants == nullptr;
}

// The first slot that a variant of the same word fills.
int findSlotOfSameWord(const CPreciseConstituent& parent, const CPreciseConstituent& word)
{
	// Compares the generic constituents of the current fillers, so any precise variant of the word
	// matches. NoSlot means that the word isn't among the children.
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		if (parent.GetChild(slot).GenericConstituent == word.GenericConstituent)
			return slot;
	}
	return CPreciseConstituent::NoSlot;
}

} // namespace

// The filler that is the controller, or has it; or nothing.
struct CGraphControlChecker::CProformSearch::CExcludedChild {
	// Without a filler nothing is excluded, whatever the slot.
	const CPreciseConstituent* Filler = nullptr;
	const CSurfaceSlotInstance* Slot = nullptr;

	bool Is(const CPreciseConstituent& child, const CSurfaceSlotInstance& slot) const
	{
		// Variants of one word begin at the same place, so an overt child is excluded by its
		// beginning as well as by address. An omitted child has no such place and is excluded by
		// its slot, and only if the filler is omitted too.
		return Filler != nullptr && (&child == Filler || (child.IsOvert() ? child.Begin == Filler->Begin
		                                                                  : !Filler->IsOvert() && &slot == Slot));
	}
};

// --- The walk

// Answers the states at the start; none where no proform could go with the controllers.
CStateSet CGraphControlChecker::CProformSearch::prepare()
{
	// An empty set tells the callers to give up before anything is walked.
	return hypothesis.CheckGrammarValues() ? path.Start(hypothesis.SearchStart->GrammarValue) : CStateSet();
}

// Searches from the start down through one given filler. The start itself is tried first, in case
// the path may be empty.
bool CGraphControlChecker::CProformSearch::SearchProformFromFiller(CPreciseConstituent& filler,
                                                                   const CSurfaceSlotInstance& slot)
{
	const CStateSet states = prepare();
	if (states.IsEmpty())
		return false;
	bool isFound = !suppliesProform() && path->MayBeEmpty() && AcceptProform(*hypothesis.SearchStart, states);
	const CStateSet passed = path.PassSlot(states, slot.GetSlotNumber(), filler.GrammarValue);
	// A filler that a governing link supplies is entered through that link, so the link is
	// recorded among what the new one depends on.
	isFound |= hypothesis.GoverningLink != nullptr ? enterProformOf(*hypothesis.GoverningLink, passed)
	                                               : SearchProformFrom(filler, passed);
	return isFound;
}

// Searches from the start through all its children but the excluded one, which is the controller
// or contains it.
bool CGraphControlChecker::CProformSearch::SearchProformFromStart(const CPreciseConstituent* excluded,
                                                                  const CSurfaceSlotInstance* excludedSlot)
{
	const CStateSet states = prepare();
	if (states.IsEmpty())
		return false;
	// An empty proform is always put into a slot at the end of the path, so a path without steps
	// offers no place for it.
	Verify(!suppliesProform() || !path->MayBeEmpty(), "the path to an empty proform has no slot to put it in");
	CPreciseConstituent& start = *hypothesis.SearchStart;
	bool isFound =
		suppliesProform() ? CreateProformInSlots(start, states) : path->MayBeEmpty() && AcceptProform(start, states);
	// The children are entered from the initial states of the path, while the states above, found
	// with the grammar value of the start, serve the start itself.
	isFound |= searchChildren(start, path->GetInitialStates(), {excluded, excludedSlot});
	return isFound;
}

bool CGraphControlChecker::CProformSearch::SearchProformFrom(CPreciseConstituent& constituent, const CStateSet& reached)
{
	// Only states that are new at this constituent go on. This ends cycles through links and
	// spares a shared child from being searched again for each parent.
	const CStateSet states = explored.TakeNew(constituent, reached);
	return !states.IsEmpty() && SearchProformAt(constituent, states);
}

// Tries to end the path at this constituent, then follows its movement links and its children. It
// doesn't consult the explored states itself, so callers must have filtered them.
bool CGraphControlChecker::CProformSearch::SearchProformAt(CPreciseConstituent& constituent, const CStateSet& states)
{
	// If the whole stretch lies on the wrong side of the controller, nothing below can lie on the
	// right one, and the branch is given up.
	if (!IsControllerSideAllowed(constituent, TExtent::Whole))
		return false;
	// The core decides only about ending here. A constituent whose core is on the wrong side may
	// still have a fitting descendant.
	const bool mayEndHere = IsControllerSideAllowed(constituent, TExtent::Core) && !isOnlyPassedThrough(constituent);

	// Results are gathered with |= here and below, so a find doesn't stop the walk: each further
	// branch may register a link of its own.
	bool isFound = mayEndHere && !suppliesProform() && AcceptProform(constituent, states);
	for (CGraphNonTreeLink* const link : checker.GetMovementLinksOfProform(constituent))
		isFound |= SearchThroughLink(*link, states, TLinkSide::Proform);
	if (mayEndHere) {
		isFound |= suppliesProform() && CreateProformInSlots(constituent, states);
		// Such a rule is content if the place is taken by something other than a proform. That
		// counts as found though no link is made.
		isFound |=
			variant.IsNotRequiredIfPositionFilled() && !constituent.PreciseModel->IsProform() && path->CanEndIn(states);
	}
	isFound |= searchChildren(constituent, states, {});
	return isFound;
}

// Those of the text, those that links supply, and attachments.
bool CGraphControlChecker::CProformSearch::searchChildren(const CPreciseConstituent& parent, const CStateSet& states,
                                                          const CExcludedChild& excluded)
{
	bool isFound = false;
	for (const CPreciseChildSlot& slot : parent.Children) {
		if (excluded.Is(slot.Child(), *slot.SurfaceSlot))
			continue;
		// All the filler variants that the path admits are followed, each with the states left
		// after its own grammar value.
		ForEachFillerOnPath(path, slot, states, [&](CPreciseConstituent& child, const CStateSet& passed) {
			isFound |= SearchProformFrom(child, passed);
		});
	}

	const auto passToSupplied = [&](const CSurfaceSlotInstance& slot, const CPreciseConstituent& child) {
		// For an excluded child the set is empty, and the functions it is handed to return at
		// once.
		return excluded.Is(child, slot) ? CStateSet() : path.PassSlot(states, slot.GetSlotNumber(), child.GrammarValue);
	};
	// The parent may also have links that attach no proform to it; those give it no child and are
	// passed over.
	for (CGraphNonTreeLink* const link : checker.GetLinksOfParent(parent)) {
		if (link->AttachesProform())
			isFound |= enterProformOf(*link, passToSupplied(*link->ProformSlot, *link->Proform));
	}
	// Looked up by the original constituent, so all copies of a parent see the same attachments.
	for (const CRequiredFillingEntry& attachment : checker.Attachments.ValuesOf(parent.OriginalConstituent)) {
		CPreciseConstituent& child = *attachment.Constituent;
		isFound |= SearchProformFrom(child, passToSupplied(*attachment.ParentSlot, child));
	}
	return isFound;
}

// The counterpart of SearchProformFrom for a proform that a link supplies: the same filter of
// states, but the way leads through the link.
bool CGraphControlChecker::CProformSearch::enterProformOf(CGraphNonTreeLink& link, const CStateSet& reached)
{
	const CStateSet states = explored.TakeNew(*link.Proform, reached);
	return !states.IsEmpty() && SearchThroughLink(link, states, TLinkSide::Parent);
}

// Passes a link in up to two ways: to its proform, and for movement also on to the moved
// constituents. Coming from the side of the proform, the caller is there already, so only the
// second way is left.
bool CGraphControlChecker::CProformSearch::SearchThroughLink(CGraphNonTreeLink& link, const CStateSet& states,
                                                             TLinkSide side)
{
	if (!hypothesis.CanPassLink(link))
		return false;
	const bool isMovement = link.Model->IsMovementLike();
	bool isFound = false;
	if (side == TLinkSide::Parent && (!isMovement || endsAtProformOf(link))) {
		// The link is on the list just while the search lies beneath it. CreateGraphLink copies
		// the list into each new link, and the pop restores it for the next branch.
		hypothesis.AdditionalDependencies.push_back(&link);
		isFound = SearchProformAt(*link.Proform, states);
		hypothesis.AdditionalDependencies.pop_back();
	}
	if (isMovement) {
		// The innermost entry also tells isOnlyPassedThrough by which link the search has come to
		// a constituent.
		hypothesis.GoesThrough.push_back(&link);
		// Walks a copy, because registering a link below may merge further controllers into this
		// very list.
		for (CPreciseConstituent* const moved : CGraphNonTreeLink::CEnds(link.Controllers))
			isFound |= SearchFromLinkController(*moved, states);
		hypothesis.GoesThrough.pop_back();
	}
	return isFound;
}

// Where the controller is itself supplied by links, the search goes through each of them, so that
// they are recorded. Otherwise it goes to the constituent directly.
bool CGraphControlChecker::CProformSearch::SearchFromLinkController(CPreciseConstituent& linkController,
                                                                    const CStateSet& states)
{
	const CGraphNonTreeLinks supplying = checker.getSupplyingLinks(linkController);
	bool isFound = supplying.empty() && SearchProformFrom(linkController, states);
	for (CGraphNonTreeLink* const link : supplying)
		isFound |= enterProformOf(*link, states);
	return isFound;
}

// Of a word that stands elsewhere, such a rule means the place that it has left, and not the word itself.
bool CGraphControlChecker::CProformSearch::endsAtProformOf(const CGraphNonTreeLink& link) const
{
	// Rules that look for a constituent end at the proform. Others do so only where the link
	// shares a common child and the model has a short controller path.
	return variant.GetProformType() == TProformType::Constituent ||
	       (link.SharesCommonChild() && hypothesis.Model->HasShortControllerPath());
}

bool CGraphControlChecker::CProformSearch::isOnlyPassedThrough(const CPreciseConstituent& constituent) const
{
	if (hypothesis.GoesThrough.empty())
		return false;
	// Only the last link passed matters. If the search has already ended at its proform, the moved
	// word isn't tried as well, which would give two links for one place.
	const auto& last = static_cast<const CGraphNonTreeLink&>(*hypothesis.GoesThrough.back());
	return isAmongEnds(last.Controllers, &constituent) && endsAtProformOf(last);
}

// A proform counts as standing where its nearest overt ancestor does; an omitted word, among its neighbours.
auto CGraphControlChecker::CProformSearch::getStretch(const CPreciseConstituent& constituent, TExtent extent) const
	-> CStretch
{
	const CPreciseConstituent& overt =
		constituent.IsOvert() ? constituent : *checker.recordOf(constituent).NearestOvertAncestor;
	if (extent == TExtent::Whole)
		return {overt.Begin, overt.End};
	if (overt.CoreBegin != overt.CoreEnd)
		return {overt.CoreBegin, overt.CoreEnd};
	// An empty core is widened by one on each side where the constituent has words: a stretch from
	// 3 to 8 with its core at 5 gives 4 to 6. If it begins at 5, only the right side is widened,
	// which gives 5 to 6.
	return {overt.CoreBegin - (overt.Begin < overt.CoreBegin ? 1 : 0),
	        overt.CoreEnd + (overt.CoreEnd < overt.End ? 1 : 0)};
}

// Tells whether the controller lies on a side that the rule allows. The extent says whether the
// candidate is measured by its core or by all its words; the controller is always measured by its
// core.
bool CGraphControlChecker::CProformSearch::IsControllerSideAllowed(const CPreciseConstituent& candidate,
                                                                   TExtent extent) const
{
	if (variant.ControllerCanBeLeft() && variant.ControllerCanBeRight())
		return true;
	const CStretch ofController = getStretch(controller(), TExtent::Core);
	const CStretch ofCandidate = getStretch(candidate, extent);
	// With a controller at 2 to 3 and a candidate at 4 to 5, a controller on the left passes,
	// since 3 is not beyond 5. A rule that wants it on the right fails, since 2 is less than 4.
	return (variant.ControllerCanBeLeft() && ofController.End <= ofCandidate.End) ||
	       (variant.ControllerCanBeRight() && ofController.Begin >= ofCandidate.Begin);
}

// --- A proform that is there

bool CGraphControlChecker::CProformSearch::AcceptProform(CPreciseConstituent& candidate, const CStateSet& states)
{
	if (!path->CanEndIn(states) || !mayBeProform(candidate))
		return false;
	// An omitted candidate stands in the single place that its record names, so only that one is
	// tested.
	if (!candidate.IsOvert()) {
		const CProformRecord& record = checker.recordOf(candidate);
		return takesController(*record.Parent, *record.Slot) &&
		       linkProform(*record.Parent, *record.Slot, candidate, states);
	}
	// An overt candidate may occur under several parents. The first place that takes the
	// controller decides the answer, and later ones aren't tried.
	for (const auto& [parent, index] : checker.Marks[candidate].ParentOccurrences) {
		const CSurfaceSlotInstance& slot = *parent->Children[index].SurfaceSlot;
		if (takesController(*parent, slot))
			return linkProform(*parent, slot, candidate, states);
	}
	return false;
}

bool CGraphControlChecker::CProformSearch::mayBeProform(const CPreciseConstituent& candidate) const
{
	// An overt word is compared by its generic constituent, so no other variant of the
	// controller's word can become its proform. Omitted ones are told apart by address.
	if (candidate.IsOvert() ? candidate.GenericConstituent == controller().GenericConstituent
	                        : &candidate == &controller())
		return false;
	if (variant.GetProformType() == TProformType::Pronoun && variant.IsMovement() && !mayBeMovedPronoun(candidate))
		return false;
	// The coordination test walks all the places of the candidate, so it comes last and only for
	// controllers that are fillers.
	return HasClassOfProform(candidate, variant) &&
	       variant.CheckGrammarValues(candidate.GrammarValue, hypothesis.ControllerGrammarValue) &&
	       !(variant.IsFillerController() && IsCoordinatedWithController(candidate));
}

// No other link has supplied it, and it has no part in coordination.
bool CGraphControlChecker::CProformSearch::mayBeMovedPronoun(const CPreciseConstituent& candidate) const
{
	// The candidate passes if the default grammeme of the category is among those its value still
	// allows; other grammemes may be open too.
	const auto allowsDefault = [&](TGrammarCategory CMainHeader::*category) {
		return candidate.GrammarValue.AllowsGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&variant, category));
	};
	return (!isProformOfLinks(candidate) || checker.GetKindOneLinksOfProform(candidate).empty()) &&
	       allowsDefault(&CMainHeader::ConjunctionHeadCategory) && allowsDefault(&CMainHeader::NoConjunctionCategory);
}

bool CGraphControlChecker::CProformSearch::takesController(const CPreciseConstituent& parent,
                                                           const CSurfaceSlotInstance& slot) const
{
	// It is the model and classes of the controller that must suit the slot, as it is what the
	// proform stands for there.
	return parent.CheckSlotFillerClasses(slot, CPreciseConstituent::TFillerClasses::Substituted,
	                                     controller().GetGenericModel(), hypothesis.ControllerClasses);
}

bool CGraphControlChecker::CProformSearch::linkProform(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                                       CPreciseConstituent& proform, const CStateSet& states)
{
	// No equal link is passed, so the attachment is rated anew. The answer is true even if
	// registering then merges the link into an earlier one.
	CGraphNonTreeLink* const link = checker.CreateGraphLink(hypothesis, &parent, &slot, proform, states, nullptr);
	if (link != nullptr)
		checker.RegisterLink(*link, hypothesis);
	return link != nullptr;
}

// Wherever it stands: one conjunct doesn't control another.
bool CGraphControlChecker::CProformSearch::IsCoordinatedWithController(const CPreciseConstituent& candidate) const
{
	if (!controller().IsOvert())
		return false;
	const CGenericConstituent* const holderWord = hypothesis.GetHolderLexicalItem();
	if (candidate.IsOvert()) {
		// Every place of the candidate must fit; one place outside the coordination makes it a
		// possible proform. Under one of the holders the conjunction has to be shown, while under
		// another variant of the holder's word the same word is enough.
		return std::ranges::all_of(checker.Marks[candidate].ParentOccurrences, [&](const auto& place) {
			return place.Parent->GenericConstituent == holderWord &&
			       (!isAmongEnds(hypothesis.Holders, place.Parent) ||
			        isJoinedWithController(*place.Parent, place.Slot));
		});
	}
	// The same test for an omitted candidate, whose places are known only through its links. The
	// first holder tells the word, and the slot is that of the word controlling the link.
	const auto comesFromConjunct = [&](const CGraphNonTreeLink* link) {
		return !link->Holders.empty() && link->Holders[0]->GenericConstituent == holderWord &&
		       std::ranges::all_of(hypothesis.Holders, [&](const CPreciseConstituent* holder) {
				   return !isAmongEnds(link->Holders, holder) ||
			              isJoinedWithController(*holder, findSlotOfSameWord(*holder, *link->Controller));
			   });
	};
	return isProformOfLinks(candidate) &&
	       std::ranges::all_of(linksAt(checker.LinksByProform, candidate), comesFromConjunct);
}

bool CGraphControlChecker::CProformSearch::isJoinedWithController(const CPreciseConstituent& holder, int slot) const
{
	const int ofController = findSlotOfSameWord(holder, controller());
	// If either word isn't a child of this holder there are no two slots to compare, and they
	// don't count as joined.
	return slot != CPreciseConstituent::NoSlot && ofController != CPreciseConstituent::NoSlot &&
	       AreChildSlotsJoinedByConjunction(holder, ofController, slot);
}

// --- An empty one

bool CGraphControlChecker::CProformSearch::CreateProformInSlots(CPreciseConstituent& parent, const CStateSet& states)
{
	const auto liesLikeFirst = [&first = controller()](const CPreciseConstituent* other) {
		return other->Begin == first.Begin && other->End == first.End;
	};
	// Side and adjacency are tested with the first controller only, which is right for all of them
	// only if they cover the same words.
	Verify(std::ranges::all_of(hypothesis.Controllers, liesLikeFirst), "the variants of a controller differ in extent");
	// A controller can't hold its own proform unless the rule is about an owner. The path must
	// also be able to end one step below the parent.
	if ((!variant.IsOwnerController() && isAmongEnds(hypothesis.Controllers, &parent)) ||
	    !path->CanEndAfterOneStep(states))
		return false;

	CPreciseConstituent::CInstanceList slots;
	parent.GetCompatibleSlotVariants(path->GetFinalSlots(), slots);
	bool isFound = false;
	for (const CSurfaceSlotInstance* const slot : slots) {
		// No proform exists yet, so the path is tried with the grammar value that it would have.
		const CStateSet passed = path.PassSlot(states, slot->GetSlotNumber(), hypothesis.ProformGrammarValue);
		if (!path->CanEndIn(passed))
			continue;
		// Where the governing link attaches its own proform in this slot, the search leaves the
		// parent altogether and doesn't go on to the next slot.
		if (hypothesis.GoverningLink != nullptr &&
		    hypothesis.GoverningLink->AttachesSubstitutedAt(parent, slot->GetSlotNumber()))
			return false;
		// An omitted controller has no place in the text of its own, so adjacency is asked of
		// overt ones only.
		if (controller().IsOvert() &&
		    !CGraphControlFilter::CheckAdjacentSlot(variant, *hypothesis.SearchStart, controller(), parent, *slot))
			continue;
		// The slot has to accept the grammar value of the proform together with the model and
		// classes of the controller. Each slot that does may get a link, so the loop goes on after
		// a success.
		if (parent.CanAcceptFiller(*slot, hypothesis.ProformGrammarValue, controller().GetGenericModel(),
		                           hypothesis.ControllerClasses))
			isFound |= checker.CreateSubstitutedProformLink(hypothesis, parent, *slot, passed);
	}
	return isFound;
}
