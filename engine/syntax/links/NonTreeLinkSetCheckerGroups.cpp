// Whether everything that is controlled goes back to one controller, and in one way.

#include "syntax/links/NonTreeLinkSetChecker.h"

namespace {

using CLinksOfSentence = CNonTreeLinkSetChecker::CInnerLinks;

// A slot's rule takes a common child and its repetitions to the same sort of position.
bool controlAlikeFromCommonChild(CLinksOfSentence links, const CPreciseNonTreeLink& first,
                                 const CPreciseNonTreeLink& second)
{
	const auto *const firstModel = first.Model->As<CSlotControlModel>(), *const secondModel =
																			 second.Model->As<CSlotControlModel>();
	// The pair can conflict only when both links apply a slot rule, their rule slots have the same
	// number, their controllers differ and their proforms stand in slots with different numbers.
	// If one of these fails, there is nothing to disagree about.
	if (firstModel == nullptr || secondModel == nullptr || first.Controller == second.Controller ||
	    !HaveSameSlotNumber(firstModel->RuleSlot, secondModel->RuleSlot) ||
	    HaveSameSlotNumber(first.ProformSlot, second.ProformSlot))
		return true;
	// Different controllers still stand for one child when their chains end at the same top. If A1
	// and A2 both lead up to A, with one proform in slot 3 and the other in slot 5, the tops are
	// equal and the pair is refused.
	return GetCommonChildChainTop(links, *first.Controller) != GetCommonChildChainTop(links, *second.Controller);
}

// What has moved out of two conjuncts is their common child; out of two other places, it filled the same slot.
bool moveAlikeFromOneController(CLinksOfSentence links, const CNonTreeLinkTreeIndex& tree,
                                const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second)
{
	if (first.Controller != second.Controller || !first.IsOfType(TNonTreeLinkType::Movement) ||
	    !second.IsOfType(TNonTreeLinkType::Movement))
		return true;
	// With coordinated parents the proforms must reach the same chain top, whichever slots they
	// fill. With other parents the very same slot instance is required, not merely an equal slot
	// number.
	return tree.AreCoordinated(*first.ProformParent, *second.ProformParent)
	           ? GetCommonChildChainTop(links, *first.Proform) == GetCommonChildChainTop(links, *second.Proform)
	           : first.ProformSlot == second.ProformSlot;
}

template <class TTest>
bool checkAllPairsOfInnerLinks(CLinksOfSentence links, TTest goTogether)
{
	for (std::size_t i = 0; i < links.size(); ++i) {
		// Each unordered pair is tested once, with the earlier link as the first argument, and the
		// first refusal ends the search, so at most one pair is logged.
		for (std::size_t j = i + 1; j < links.size(); ++j) {
			if (!goTogether(*links[i], *links[j])) {
				LogIncompatibleLinks(*links[i], *links[j]);
				return false;
			}
		}
	}
	return true;
}

// Links that hang together by their ends, and so hand on one and the same class.
class CControlGroup {
public:
	explicit CControlGroup(const CPreciseNonTreeLink& link) { links.push_back(&link); }

	bool HasEnd(const CPreciseConstituent& end) const
	{
		return std::ranges::any_of(
			links, [&](const CPreciseNonTreeLink* link) { return link->Proform == &end || link->Controller == &end; });
	}
	// Only the links are carried over, not the root, so groups have to be completely joined before
	// FindRoot is called on them.
	void TakeIn(const CControlGroup& other)
	{
		for (const CPreciseNonTreeLink* const link : other.links)
			links.push_back(link);
	}

	// False when there are several: controllers that are not controlled themselves.
	bool FindRoot()
	{
		for (const CPreciseNonTreeLink* const link : links) {
			// A controller that is also a proform in this group is an intermediate step, not a
			// root. With A controlling B and B controlling C, B is passed over and A remains; with
			// A and B both controlling C, neither is passed over and the group is refused.
			if (std::ranges::find(links, link->Controller, &CPreciseNonTreeLink::Proform) != links.end())
				continue;
			// Several links may start from the same root, so only a different uncontrolled
			// controller counts as a second one.
			if (root != nullptr && root != link->Controller)
				return false;
			root = link->Controller;
		}
		Verify(root != nullptr, "controllers form a cycle");
		return true;
	}

	// Whether no slot gets the same word twice.
	bool CheckControlGroupOriginalControllers() const
	{
		// This needs the root that FindRoot stores: without it, a climb that ends at an
		// uncontrolled controller without text would collect nothing, and a repeated word would go
		// unnoticed.
		for (int i = 0; i < links.size(); ++i) {
			for (int j = i + 1; j < links.size(); ++j) {
				if (attachSideBySide(*links[i], *links[j]) && shareOriginalController(*links[i], *links[j]))
					return false;
			}
		}
		return true;
	}

private:
	CShortArray<const CPreciseNonTreeLink*, 4> links;
	const CPreciseConstituent* root = nullptr;

	static bool attachSideBySide(const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second)
	{
		// Both proforms must be without text and attached by their links. Links to one and the
		// same proform are left out, since they don't put two fillers in the place.
		return first.Proform != second.Proform && HaveSameProformPlace(first, second) && !first.Proform->IsOvert() &&
		       !second.Proform->IsOvert() && first.AttachesProform() && second.AttachesProform();
	}

	bool shareOriginalController(const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second) const
	{
		// A proform may have several controllers in the group, so each side yields a set, and a
		// single common member is enough for a conflict.
		CPreciseConstituentSet ofFirst, ofSecond;
		collectOriginalControllers(*first.Controller, 0, ofFirst);
		collectOriginalControllers(*second.Controller, 0, ofSecond);
		return std::ranges::any_of(ofFirst,
		                           [&](const CPreciseConstituent* original) { return ofSecond.Contains(*original); });
	}

	void collectOriginalControllers(CPreciseConstituent& controller, int depth, CPreciseConstituentSet& originals) const
	{
		// In a group without cycles a climb can't take more steps than there are links, so a
		// greater depth means that it goes round in a circle. The check keeps the recursion
		// finite.
		Verify(depth <= links.size(), "controllers form a cycle");
		// The climb also stops at the first controller with text, even if that one is controlled
		// in turn: its own word is what gets passed down.
		if (&controller == root || controller.IsOvert()) {
			originals.Add(controller);
			return;
		}
		for (const CPreciseNonTreeLink* const link : links) {
			if (link->Proform == &controller)
				collectOriginalControllers(*link->Controller, depth + 1, originals);
		}
	}
};

CArray<CControlGroup> collectControlGroups(CLinksOfSentence links)
{
	CArray<CControlGroup> groups;
	for (const CPreciseNonTreeLink* const link : links) {
		// Links left out here neither join groups nor count as controllers in them, so they can't
		// produce a second root.
		if (link->IsImproperLink || !link->Model->IsClassReplicating() ||
		    link->Model->GetControllerKind() == CBaseNonTreeLink::TControllerKind::Constituent)
			continue;
		// No constituent is an end in two groups at once, which is why one search per end
		// suffices. If the groups are {A, B} and {C, D}, a link between B and C takes in both and
		// leaves a single group. Erasing a group once it is taken in keeps this true and stops the
		// second search from finding it again.
		CControlGroup joined(*link);
		for (const CPreciseConstituent* const end : {link->Proform, link->Controller}) {
			const auto found =
				std::ranges::find_if(groups, [&](const CControlGroup& group) { return group.HasEnd(*end); });
			if (found != groups.end()) {
				joined.TakeIn(*found);
				groups.erase(found);
			}
		}
		groups.push_back(std::move(joined));
	}
	return groups;
}

} // namespace

bool CNonTreeLinkSetChecker::CheckControlGroups(CInnerLinks links) const
{
	if (links.size() < 2)
		return true;
	const auto controlAlike = [&](const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second) {
		return controlAlikeFromCommonChild(links, first, second);
	};
	const auto moveAlike = [&](const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second) {
		return moveAlikeFromOneController(links, tree, first, second);
	};
	if (!checkAllPairsOfInnerLinks(links, controlAlike) || !checkAllPairsOfInnerLinks(links, moveAlike))
		return false;

	CArray<CControlGroup> groups = collectControlGroups(links);
	// FindRoot stores its result in the group, hence the groups aren't const. It must have
	// succeeded for all of them before the next check, which reads the roots.
	if (!std::ranges::all_of(groups, &CControlGroup::FindRoot)) {
		LogCheckFailure(u"Two controllers for the same proform");
		return false;
	}
	if (!std::ranges::all_of(groups, &CControlGroup::CheckControlGroupOriginalControllers)) {
		LogCheckFailure(u"Two proforms in the same slot with the same original controller");
		return false;
	}
	return true;
}
