/*
 * Matches the tree of a collocation's items against a tree of nodes by recursion.
 * CheckCollocation() tests the root; matchItemsBelow() then hands the items below to
 * matchItemList() and matchItemAmong(), and matchItemAt() goes down again for a child that fits.
 * Results nest on the way back, and a branch that fails leaves no entry in its parent's match.
 * Links are tested in stages: that one exists at a node first, order and pairs once the nodes of a
 * list are known, and references between items when the match is whole. Structure and Dictionary
 * have no default and must be set before a call.
 */
#include "semantics/structure/CollocationChecker.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/ObjectLog.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/FreeChildren.h"
#include "semantics/structure/LinkEditing.h"

namespace {

// Gives the root the same shape as the matches below it, so that the collecting methods can start
// from it like from any other.
std::unique_ptr<CCollocationItemMatch> makeWholeMatch(CCollocationNodeMatch root)
{
	auto match = std::make_unique<CCollocationItemMatch>();
	match->Item = root.Item;
	match->NodeMatches.push_back(std::move(root));
	return match;
}

// If several children stand for free ones, the last counts. Null means that the item has none.
const CCollocationItem* findWildcardBelow(const CCollocationItem& item)
{
	const CCollocationItem* wildcard = nullptr;
	for (const CCollocationItem& child : item.GetChildren()) {
		if (child.StandsForFreeChildren())
			wildcard = &child;
	}
	return wildcard;
}

// One grammar slot among several is enough. The undefined slot is sorted out first because it has
// no CSurfaceSlot to look up; an empty list gives false.
bool namesGrammarSlot(const CCollocationItem& item)
{
	return std::ranges::any_of(item.GetSurfaceSlots(), [&](std::uint16_t slot) {
		return slot != UndefinedSurfaceSlot && CSurfaceSlot::Get(&item, slot).GetType() == TSurfaceSlotType::Grammar;
	});
}

} // namespace

std::unique_ptr<CCollocationItemMatch> CCollocationChecker::CheckCollocation(const CCollocation& collocation,
                                                                             CConstituent& constituent)
{
	applyDebugExclusion(collocation);
	const int source = collocation.GetSource();
	if (IsExcluded || source == CCollocation::NoSource ||
	    !GetCurrentEngineContext().Switches.EnabledCollocationSources.Contains(source))
		return nullptr;

	// The collocation is found at the controller, unless it is about the place where the proform stands.
	const CCollocationItem& item = collocation.GetRootItem();
	// A class test is missing here on purpose of the contract: the collocation must come from the
	// source class of this node.
	if ((!item.HasSlotRestriction() && isControlledProform(constituent)) || !hasValuesOf(item, constituent))
		return nullptr;
	// Without a restriction the position is 0 and not NoPosition. Since 0 is a valid place in the
	// list, the test below asks whether there is a value, not what it is.
	const std::optional<int> slotPosition = item.HasSlotRestriction() ? checkAttachmentSlots(item, constituent) : 0;
	if (!slotPosition)
		return nullptr;

	CCollocationNodeMatch root = {&item, 0, *slotPosition, &constituent, false, {}};
	if (!matchItemsBelow(root))
		return nullptr;
	std::unique_ptr<CCollocationItemMatch> match = makeWholeMatch(std::move(root));
	// Has to come last: an item may refer to one that is matched later or in another branch.
	return checkItemReferences(*match) ? std::move(match) : nullptr;
}

// The constituent itself is taken as it is: neither its class, slot and values nor forbidden
// items, free children or references are tested here. Null means that an obligatory item is
// missing or a pair is not conjoined; optional items that aren't found still give a match, with no
// entry for them.
std::unique_ptr<CCollocationItemMatch> CCollocationChecker::MatchAdditionalItems(const CCollocationItem& item,
                                                                                 CConstituent& constituent,
                                                                                 CDynamicBitSet usedChildren) const
{
	// The given set must count as collectCandidateChildren() does. It goes in as used by child
	// items, so what is matched now can be told apart in UsedByAdditionalItems.
	CCollocationNodeMatch root = {
		.Item = &item, .Constituent = &constituent, .ChildMatches = {}, .UsedByChildItems = std::move(usedChildren)};
	return matchItemList(root, TItemList::Additional) ? makeWholeMatch(std::move(root)) : nullptr;
}

void CCollocationChecker::applyDebugExclusion(const CCollocation& collocation)
{
	// Spares ordinary runs the lookup of the debug name.
	if (!UseDebugExclusions || !GetCurrentDebugLog().IsEnabled())
		return;
	CUnicodeString name(GetDebugInfoOf(&collocation).Name());
	// The name is looked up in capitals, so the switches must hold it in that form.
	name.MakeUpper();
	IsExcluded = GetCurrentEngineContext().Switches.CollocationsToExclude.contains(name);
}

// --- One item and one node

bool CCollocationChecker::isControlledProform(const CConstituent& node) const
{
	// A cheap way out before the search through the links.
	if (!node.WasEverSubstitutedAsProform)
		return false;
	// The first active link that replicates the class decides, even if a later one is of type
	// StructControl.
	const auto link = std::ranges::find_if(Structure->NonTreeLinks, [&](const LinkEditing::CLink& one) {
		return one.Proform == &node && one.IsActiveClassReplicating();
	});
	return link != Structure->NonTreeLinks.end() && link->Type == TNonTreeLinkType::StructControl;
}

// There are three outcomes: a place in the list, NoPosition if the item has no list and so takes
// any class, and no value if the node is refused. With the classes {A, B} and a node that only B
// accepts, the answer is 1.
std::optional<int> CCollocationChecker::MatchItemClass(const CCollocationItem& item,
                                                       const CConstituent& constituent) const
{
	const CItemRestriction classes = item.GetClasses();
	if (classes.IsAbsent())
		return CCollocationNodeMatch::NoPosition;
	const auto accepting = std::ranges::find_if(classes, [&](std::int32_t number) {
		const CSemanticClass& listed = *Dictionary->GetClass(number);
		// Asks for a link instead of a class, and therefore stands before the null test: a proform
		// without a class can still fit.
		if (listed.IsControlled())
			return Structure->FindNonTreeLinkByProform(constituent) != CSemanticStructure::NoLink;
		if (constituent.Class == nullptr)
			return false;
		// A class that has words stands for itself alone, without its derivates.
		return listed.GetLexemes().empty() ? IsSemanticClassDescendantOf(*constituent.Class, listed)
		                                   : constituent.Class->GetNumber() == number;
	});
	return accepting != classes.end() ? std::optional(static_cast<int>(accepting - classes.begin())) : std::nullopt;
}

bool CCollocationChecker::hasValuesOf(const CCollocationItem& item, const CConstituent& node) const
{
	// An item with an expression refuses a node that has no grammar value, whatever the expression
	// says.
	const CGrammarValueExpression* const expression = CheckGrammarValue ? item.GetExpression() : nullptr;
	if (expression != nullptr &&
	    (node.GrammarValue.IsNull() || !CGrammarValueExpression::IsSatisfied(expression, node.GrammarValue)))
		return false;
	return hasSemantemesOf(item, node);
}

bool CCollocationChecker::hasSemantemesOf(const CCollocationItem& item, const CConstituent& node) const
{
	const std::span<const TSemanteme> wanted = item.GetSemantemes();
	// Comes before the null tests below, so that a node without a value or source class passes
	// when nothing is asked of it.
	if (wanted.empty())
		return true;
	if (UseSemanticValue)
		return !node.SemanticValue.IsNull() && node.SemanticValue.MatchesSemantemes(wanted);
	return node.SourceClass != nullptr && Dictionary->CoversSemantemeList(node.SourceClass->GetSemantemes(), wanted);
}

// That the links lead to the right nodes shows only when these are matched too.
bool CCollocationChecker::hasLinksOf(const CCollocationItem& item, const CConstituent& node) const
{
	using LinkEditing::CConjunctionLink;
	if (CheckLinks && item.GetLinkedItem() != nullptr &&
	    Structure->FindNonTreeLinkByProform(node) == CSemanticStructure::NoLink)
		return false;
	// The argument picks the end of the link at which the node must stand. In a coordination a, b,
	// c, an item for b that is both conjunct and head needs two links: one from a and one to c.
	const auto isAt = [&](CConstituent* CConjunctionLink::*end) {
		return LinkEditing::FindLink(Structure->ConjunctionLinks, end, &node) != nullptr;
	};
	return (!item.IsConjunctionHead() || isAt(&CConjunctionLink::Head)) &&
	       (!item.IsConjunct() || isAt(&CConjunctionLink::Conjunct));
}

// The root of an idiom may have moved away from the slot that it asks for.
std::optional<int> CCollocationChecker::checkAttachmentSlots(const CCollocationItem& item, const CConstituent& node,
                                                             std::size_t depth) const
{
	// The entry below exists only for a node that is listed among its parent's children, which a
	// root is not.
	if (node.Parent == nullptr || node.Parent->FindChildIndex(node) == CConstituent::NoChild)
		return std::nullopt;
	const CConstituentChild& entry = node.GetEntryInParent();
	const std::optional<int> position = item.AllowsChildSlots(entry.SurfaceSlot, entry.SemanticSlot);
	if (position || !item.GetCollocation().IsIdiom())
		return position;
	// Goes back from the node to the proforms it moved away from, and on from there if they were
	// moved to as well. The first place whose slots fit wins.
	for (const LinkEditing::CLink& link : Structure->NonTreeLinks) {
		if (link.Type != TNonTreeLinkType::Movement || link.IsImproperLink || link.Controller != &node)
			continue;
		// A path without a circle takes no link twice. With two links the depths 0 and 1 pass, and
		// a third step, at depth 2, must have repeated one.
		Verify(depth < Structure->NonTreeLinks.size(), "movements run in a circle");
		if (const std::optional<int> atOrigin = checkAttachmentSlots(item, *link.Proform, depth + 1))
			return atOrigin;
	}
	return std::nullopt;
}

// Adds the child to the match only after everything below it has matched too, so a refusal leaves
// the match as it was. Unlike at the root, the slot must fit where the child stands; movements are
// not followed back.
bool CCollocationChecker::matchItemAt(CCollocationItemMatch& match, CConstituent& child) const
{
	const CCollocationItem& item = *match.Item;
	const std::optional<int> classPosition = MatchItemClass(item, child);
	if (!classPosition)
		return false;
	const CConstituentChild& entry = child.GetEntryInParent();
	const std::optional<int> slotPosition = item.AllowsChildSlots(entry.SurfaceSlot, entry.SemanticSlot);
	if (!slotPosition || !hasValuesOf(item, child) || !hasLinksOf(item, child))
		return false;

	CCollocationNodeMatch node = {&item, *classPosition, *slotPosition, &child, false, {}};
	if (!matchItemsBelow(node))
		return false;
	match.NodeMatches.push_back(std::move(node));
	return true;
}

// --- The items below an item and the children of its node

CCollocationChecker::CCandidates CCollocationChecker::collectCandidateChildren(const CConstituent& node) const
{
	// This order gives the indexes in the used sets their meaning: with three children and one
	// detached subtree, 3 is the subtree. The list is built anew for several checks, so the order
	// must stay the same.
	CCandidates candidates;
	for (const CConstituentChild& entry : node.Children)
		candidates.push_back(entry.Child);
	for (CConstituent* const detached : Structure->DetachedSubtrees.ValuesOf(node.ID))
		candidates.push_back(detached);
	return candidates;
}

bool CCollocationChecker::matchItemsBelow(CCollocationNodeMatch& match) const
{
	// The order counts. Additional items get what the child items left over, and free children can
	// be told only when both have taken theirs.
	return matchItemList(match, TItemList::Children) && matchItemList(match, TItemList::Additional) &&
	       CheckForbiddenItems(match) && CheckFreeChildren(match, findWildcardBelow(*match.Item));
}

bool CCollocationChecker::matchItemList(CCollocationNodeMatch& match, TItemList list) const
{
	const auto matchAll = [&](const auto& items) {
		if (items.empty())
			return true;
		const CCandidates candidates = collectCandidateChildren(*match.Constituent);
		for (std::size_t i = 0; i < items.size(); ++i) {
			// CheckFreeChildren() deals with these, after the other items have had their choice.
			if (items[i].StandsForFreeChildren())
				continue;
			CCollocationItemMatch found;
			found.Item = &items[i];
			found.IsAdditional = list == TItemList::Additional;
			if (items[i].IsConjunctionHead()) {
				// A head is paired with the item right behind it: for the items head, conjunct,
				// other, the one at 0 gets the one at 1.
				Verify(i + 1 < items.size(), "the head of a conjunction is the last item of its list");
				found.PairedItem = &items[i + 1];
			}
			if (!matchItemAmong(candidates, std::move(found), match))
				return false;
		}
		// Waits for the end of the list, because a conjunct is matched after its head.
		return arePairsConjoined(match);
	};
	return list == TItemList::Additional ? matchAll(match.Item->GetAdditionalChildren())
	                                     : matchAll(match.Item->GetChildren());
}

bool CCollocationChecker::matchItemAmong(const CCandidates& candidates, CCollocationItemMatch found,
                                         CCollocationNodeMatch& parent) const
{
	// Doesn't stop at the first hit. If 1 of the candidates 0 to 2 is used and the item fits the
	// others, it takes both 0 and 2; for a child item these must then be neighbours in a
	// coordination, or the parent fails.
	for (int i = 0; i < candidates.size(); ++i) {
		if (!parent.IsUsed(i) && matchItemAt(found, *candidates[i]))
			parent.MarkUsed(i, found.IsAdditional);
	}
	if (found.NodeMatches.empty())
		return !found.Item->IsObligatory();
	// Additional items may stand for several nodes that have nothing to do with one another.
	if (!found.IsAdditional && !orderAsCoordination(found))
		return false;
	// A function word must be there, but is no part of the meaning.
	if (!namesGrammarSlot(*found.Item))
		parent.ChildMatches.push_back(std::move(found));
	// A function word that was left out stays marked as used, so it is neither matched again nor
	// counted as a free child.
	return true;
}

bool CCollocationChecker::CheckForbiddenItems(const CCollocationNodeMatch& match) const
{
	if (match.Item->GetForbiddenItems().empty())
		return true;
	const CCandidates candidates = collectCandidateChildren(*match.Constituent);
	for (const CCollocationItem& item : match.Item->GetForbiddenItems()) {
		CCollocationItemMatch forbidden;
		forbidden.Item = &item;
		for (int i = 0; i < candidates.size(); ++i) {
			// Only the children of ordinary items are exempt; one that an additional item took can
			// still be forbidden. The forbidden item must match with everything below it to count.
			if (!match.UsedByChildItems.Contains(i) && matchItemAt(forbidden, *candidates[i]))
				return false;
		}
	}
	return true;
}

bool CCollocationChecker::CheckFreeChildren(CCollocationNodeMatch& match, const CCollocationItem* wildcard) const
{
	const CConstituent& node = *match.Constituent;
	CCandidates freeChildren;
	// Detached subtrees don't count as free. The indexes still agree with the used sets, as the
	// candidates begin with these children.
	for (int i = 0; i < node.ChildCount(); ++i) {
		if (!match.IsUsed(i) && CanBeFreeChild(node.Children[i]))
			freeChildren.push_back(&node.GetChild(i));
	}
	if (wildcard == nullptr) {
		match.HasFreeChildren = !freeChildren.empty();
	} else if (!freeChildren.empty()) {
		// Adds an entry on every call that gets here, so a match should pass through once. The
		// nodes in it keep NoPosition, having been fitted to no class or slot.
		CCollocationItemMatch& rest = match.ChildMatches.emplace_back();
		rest.Item = wildcard;
		for (CConstituent* const child : freeChildren)
			rest.NodeMatches.push_back({.Item = wildcard, .Constituent = child, .ChildMatches = {}});
	}
	// A wildcard alone doesn't permit free children; the item above it must allow them. The notes
	// stay in the match even if the answer is false.
	return freeChildren.empty() || match.Item->AllowsFreeChildren();
}

// --- Links between the nodes of a match

// Several nodes stand for one item only as neighbours in a coordination, and then in its order.
bool CCollocationChecker::orderAsCoordination(CCollocationItemMatch& match) const
{
	using LinkEditing::CConjunctionLink;
	CArray<CCollocationNodeMatch>& nodes = match.NodeMatches;
	// Needs at least one node, which the caller makes sure of. What lies before chainEnd is a
	// chain in the right order, and each round adds one node to it or gives up.
	auto chainEnd = nodes.begin() + 1;
	const auto findNeighbour = [&](const CCollocationNodeMatch& node, auto from, auto to) {
		const auto* const link = LinkEditing::FindLink(Structure->ConjunctionLinks, from, node.Constituent);
		return link != nullptr
		           ? std::ranges::find(chainEnd, nodes.end(), link->*to, &CCollocationNodeMatch::Constituent)
		           : nodes.end();
	};
	// Take links a to b and b to c, and nodes found as b, c, a. The chain starts as b; its head a
	// is rotated to the front, giving a, b, c. Nothing heads a, so the next round looks behind b
	// and finds c in place. Had b not been among the nodes, a and c would fail, since neither is
	// the other's neighbour.
	for (; chainEnd != nodes.end(); ++chainEnd) {
		if (const auto before = findNeighbour(nodes.front(), &CConjunctionLink::Conjunct, &CConjunctionLink::Head);
		    before != nodes.end())
			std::rotate(nodes.begin(), before, before + 1);
		else if (const auto behind = findNeighbour(chainEnd[-1], &CConjunctionLink::Head, &CConjunctionLink::Conjunct);
		         behind != nodes.end())
			std::rotate(chainEnd, behind, behind + 1);
		else
			return false;
	}
	return true;
}

bool CCollocationChecker::arePairsConjoined(const CCollocationNodeMatch& match) const
{
	for (auto head = match.ChildMatches.begin(); head != match.ChildMatches.end(); ++head) {
		if (head->PairedItem == nullptr)
			continue;
		// The conjunct is missing here if it was optional and not found; a head that has matched
		// fails without it. A head that was not found has no entry and asks for nothing.
		const auto conjunct = head + 1;
		if (conjunct == match.ChildMatches.end() || conjunct->Item != head->PairedItem)
			return false;
		// The link must join the two groups where they meet, which relies on their being in order:
		// for a head item with a, b and a conjunct item with c, d it is the one from b to c.
		const auto joinsThem = [&](const LinkEditing::CConjunctionLink& link) {
			return link.Head == head->NodeMatches.back().Constituent &&
			       link.Conjunct == conjunct->NodeMatches.front().Constituent;
		};
		if (std::ranges::none_of(Structure->ConjunctionLinks, joinsThem))
			return false;
	}
	return true;
}

bool CCollocationChecker::checkItemReferences(const CCollocationItemMatch& root) const
{
	if (!CheckLinks)
		return true;
	// These point into the match, so it must not change while they are in use.
	const CCollocationNodeMatches nodes = root.CollectAllMatches();
	const auto refersTo = [this](const CCollocationNodeMatch& proform, const CCollocationNodeMatch& controller) {
		// The first link between the two nodes decides whether the replication of classes agrees
		// with the item.
		const auto link = std::ranges::find_if(Structure->NonTreeLinks, [&](const LinkEditing::CLink& one) {
			return one.Proform == proform.Constituent && one.Controller == controller.Constituent;
		});
		return link != Structure->NonTreeLinks.end() &&
		       link->IsClassReplicating == proform.Item->IsLinkClassReplicating();
	};
	return std::ranges::all_of(nodes, [&](const CCollocationNodeMatch* proform) {
		const CCollocationItem* const linked = proform->Item->GetLinkedItem();
		// One fitting controller is enough if the linked item has several nodes. If it has none in
		// the match, the collocation fails, even if that item was optional.
		return linked == nullptr || std::ranges::any_of(nodes, [&](const CCollocationNodeMatch* controller) {
				   return controller->Item == linked && refersTo(*proform, *controller);
			   });
	});
}
