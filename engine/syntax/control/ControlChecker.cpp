/*
 * Decides control for one tree by walking it several times with rules that add links as they go.
 * The constructor records where children, supplied fillers and silent proforms stand and which
 * neighbours are conjuncts; the searches read those maps. Check then alternates between applying
 * control rules and looking for common children, because each can use links that the other has
 * made. Failures of control rules count only in the last round, marked by isFinalPass; merging,
 * pruning and the removal of unconfirmed fillers follow it.
 */
#include "syntax/control/ControlChecker.h"

namespace {

// A tree that spans 20 positions has a limit of 3 * (20 + 10) = 90 links; from a span of 90 on,
// the cap of 300 holds.
int getLinkLimitOfTree(const CPreciseConstituent& root) { return std::min(300, 3 * (root.End - root.Begin + 10)); }

// Parents first, until the test fails.
template <class TTest>
bool holdsThroughoutTree(CPreciseConstituent& top, const TTest& test)
{
	return test(top) && std::ranges::all_of(top.Children, [&](const CPreciseChildSlot& slot) {
			   return holdsThroughoutTree(slot.Child(), test);
		   });
}

// An unfilled slot is no obstacle if a conjunct of the run fills its number, if it may stay empty,
// or if the precise model has no active slot for it.
bool FillsRequiredSlots(const CPreciseConstituent& conjunct, const CDynamicBitSet& filledInCoordination)
{
	CPreciseConstituent::CInstanceList unfilled;
	conjunct.GetUnfilledSlotInstances(unfilled);
	return std::ranges::all_of(unfilled, [&](const CSurfaceSlotInstance* slot) {
		return filledInCoordination.Contains(slot->GetSlotNumber()) || slot->GetSlot().CanStayEmpty() ||
		       !conjunct.PreciseModel->HasActiveSlotFor(*slot);
	});
}

} // namespace

// --- What stands where

CControlChecker::CControlChecker(CPreciseConstituent& root, const CPreciseNonTreeLinks& inputLinks,
                                 CRequiredFillingMap& fillers, TCheckMode mode)
	: InputLinks(inputLinks), root(root), pendingPositions(fillers), mode(mode), linkLimit(getLinkLimitOfTree(root))
{
	CollectTreeRelations(root);
	for (CPreciseNonTreeLink* const link : InputLinks) {
		if (!link->Proform->IsOvert()) {
			places[link->Proform] = {link->ProformParent, link->ProformSlot};
			indexLink(*link);
		}
	}
	for (const auto& [identity, position] : pendingPositions)
		places[position.Constituent] = {position.Parent, position.ParentSlot};
}

void CControlChecker::CollectTreeRelations(CPreciseConstituent& parent)
{
	for (int index = 0; index < parent.ChildCount(); ++index) {
		const CPreciseChildSlot& slot = parent.Children[index];
		CollectTreeRelations(slot.Child());
		places[&slot.Child()] = {&parent, slot.SurfaceSlot};
		if (slot.HasConjunctionWithNext()) {
			Verify(index + 1 < parent.ChildCount(), "a conjunction behind the last child");
			collectConjuncts(slot, parent.GetChild(index + 1));
		}
	}
}

void CControlChecker::collectConjuncts(const CPreciseChildSlot& slot, const CPreciseConstituent& right)
{
	const CPreciseConstituent& left = slot.Child();
	// CCommonChildSearch reads this entry with at(), so it has to exist for each slot with a
	// conjunction, even if no rule lets children be shared.
	commonSlotRules[&left] = CollectCommonSlotRules(slot);
	for (const CConjunctionLinkModel* const model : slot.ConjunctionWithNext) {
		if (model->Rule == nullptr)
			continue;
		if (!model->Rule->IsHomogeneous()) {
			heterogeneousRightConjuncts.insert(&right);
			continue;
		}
		homogeneousRightConjuncts.insert(&right);
		if (left.GetGenericModel().Paradigm == right.GetGenericModel().Paradigm)
			sameModelRightConjuncts.insert(&right);
	}
	// Only the last model is looked at, which relies on a reading without a rule standing at the
	// end of the list.
	if (slot.ConjunctionWithNext.back()->Rule != nullptr)
		closedRightConjuncts.insert(&right);
}

void CControlChecker::indexLink(CPreciseNonTreeLink& link)
{
	linksByProform[link.Proform].push_back(&link);
	linksByController[link.Controller].push_back(&link);
	if (link.ProformParent != nullptr)
		linksByProformParent[link.ProformParent].push_back(&link);
}

// --- The check

bool CControlChecker::Check()
{
	const bool isStrict = mode == TCheckMode::Strict;
	if (isStrict) {
		if (!CheckCoordinatedSlotsInSubtree(root) || !CheckControlPathsInSubtree(root))
			return false;
		// Links build on each other, so none is missed or confirmed before all have been tried.
		ApplyControlRulesInSubtree(root);
		// The results of the rule passes before and after this can be ignored: until isFinalPass
		// is set, ApplyControlRulesAt returns true whatever fails, so each pass covers the whole
		// tree.
		FindCommonChildrenInSubtree(root);
		ApplyControlRulesInSubtree(root);
	}

	isFinalPass = true;
	confirmedLinks.reserve(2 * CreatedLinks.size());
	FindCommonChildrenInSubtree(root);
	if (!ApplyControlRulesInSubtree(root) || (isStrict && !CheckControlPathsInSubtree(root)))
		return false;

	MergeCommonChildLinks();
	if (!PruneLinks())
		return false;
	RemoveUnconfirmedPendingPositions();
	return true;
}

bool CControlChecker::CheckCoordinatedSlotsInSubtree(CPreciseConstituent& top) const
{
	return holdsThroughoutTree(top, [this](const CPreciseConstituent& one) { return CheckCoordinatedSlots(one); });
}

bool CControlChecker::CheckControlPathsInSubtree(CPreciseConstituent& top) const
{
	return holdsThroughoutTree(top, [this](const CPreciseConstituent& one) { return CheckControlPaths(one); });
}

bool CControlChecker::ApplyControlRulesInSubtree(CPreciseConstituent& top)
{
	return holdsThroughoutTree(top, [this](CPreciseConstituent& one) { return ApplyControlRulesAt(one); });
}

void CControlChecker::FindCommonChildrenInSubtree(CPreciseConstituent& top)
{
	FindCommonChildren(top);
	for (const CPreciseChildSlot& slot : top.Children)
		FindCommonChildrenInSubtree(slot.Child());
}

// False when the tree must be refused, which only the final pass of a strict check decides.
bool CControlChecker::ApplyControlRulesAt(CPreciseConstituent& owner)
{
	const auto failsFinally = [&](const CSurfaceSlotInstance* slot, CPreciseConstituent& filler,
	                              CPreciseNonTreeLink* link = nullptr) {
		// The rules must be applied before isFinalPass is tested: the earlier passes need the
		// links that this makes, and the other order would skip the rules there.
		return !ApplySlotControlRules(owner, *slot, filler, link) && isFinalPass;
	};
	for (const CPreciseChildSlot& slot : owner.Children) {
		if (failsFinally(slot.SurfaceSlot, slot.Child()) && mode == TCheckMode::Strict)
			return false;
	}
	for (const CRequiredFillingEntry& position : pendingPositions.ValuesOf(owner.OriginalConstituent)) {
		// Revived before its rules run, so that a mark from an earlier failure does not count;
		// here only a failure in the final pass clears it again.
		position.Constituent->IsAlive = true;
		if (failsFinally(position.ParentSlot, *position.Constituent))
			position.Constituent->IsAlive = false;
	}
	// By index: applying rules may drop links.
	for (std::size_t index = 0; index < InputLinks.size(); ++index) {
		CPreciseNonTreeLink& link = *InputLinks[index];
		// A failing link stays in the list and takes FailureQuality for its rule component; unlike
		// a failing child in strict mode, it does not refuse the tree.
		if (link.ProformParent == &owner && !link.Proform->IsOvert() &&
		    failsFinally(link.ProformSlot, *link.Proform, &link))
			link.Quality.Add(ENonTreeLinkQualityComponent::Rule, FailureQuality);
	}
	return true;
}

// --- Slots that must be filled

bool CControlChecker::CheckCoordinatedSlots(const CPreciseConstituent& parent) const
{
	// Each round takes one run of like conjuncts. If children 0 and 1 are joined and 2 stands
	// alone, the first round ends with next = 2 and tests both against their pooled slots; the
	// second tests child 2 by its own.
	for (int start = 0, next = 0; start < parent.ChildCount(); start = next) {
		CDynamicBitSet filled;
		do
			CollectFilledSlots(parent.GetChild(next++), filled);
		while (continuesConjunctRun(parent, next));

		for (int conjunct = start; conjunct < next; ++conjunct) {
			if (!FillsRequiredSlots(parent.GetChild(conjunct), filled))
				return false;
		}
	}
	return true;
}

void CControlChecker::CollectFilledSlots(const CPreciseConstituent& constituent, CDynamicBitSet& slots) const
{
	for (const CPreciseChildSlot& slot : constituent.Children)
		slots.Add(slot.GetSlotNumber());
	for (const CRequiredFillingEntry& position : pendingPositions.ValuesOf(constituent.OriginalConstituent))
		slots.Add(position.ParentSlot->GetSlotNumber());
	for (const CPreciseNonTreeLink* const link : linksOf(linksByProformParent, constituent))
		slots.Add(link->ProformSlot->GetSlotNumber());
}
