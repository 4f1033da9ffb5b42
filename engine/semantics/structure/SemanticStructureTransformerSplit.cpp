// A coordination rises by one level: "a glass of milk and water" becomes "a glass of milk and a glass of water".

#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/structure/LinkEditing.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/precise/PreciseModel.h"

using namespace LinkEditing;

namespace {

// A child that every copy of the parent needs.
struct CSharedChildGroup {
	// Copies[i] comes to stand under the i-th parent, so after the split there are as many copies
	// as conjuncts.
	CNodes Copies;         // the child itself first
	CNodes Followers = {}; // its further conjuncts, for which the copies stand too
};

// The place in the text belongs to the original alone. The copy has no parent yet; the caller
// hangs it into the tree.
CConstituent& cloneWithoutText(const CConstituent& node)
{
	CConstituent& copy = *node.CloneWithNewId();
	copy.TextInfo = nullptr;
	return copy;
}

// Whether it fills one slot with the conjunct before it, and isn't handed on by itself.
bool followsSharedChild(const CSemanticStructure& structure, const CConstituent& child)
{
	const CConjunctionLink* const before = FindLink(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &child);
	// Nothing comes before it in a coordination, so it leads a group.
	if (before == nullptr)
		return false;
	// An undefined slot agrees with whatever the other side has: 5 with 5 and undefined with 5 go
	// together, 5 with 7 does not.
	const std::uint16_t own = child.GetSurfaceSlotInParent(), other = before->Head->GetSurfaceSlotInParent();
	// An improper link may go, and linkSharedChildCopies erases it. A proper one has to survive,
	// so its child leads a group of its own.
	const CLink* const handedOn = FindLink(structure.CommonChildLinks, &CLink::Controller, &child);
	return (own == other || own == UndefinedSurfaceSlot || other == UndefinedSurfaceSlot) &&
	       (handedOn == nullptr || handedOn->IsImproperLink);
}

CArray<CSharedChildGroup> collectSharedChildGroups(const CSemanticStructure& structure, CNodeSpan sharedChildren)
{
	CArray<CSharedChildGroup> groups;
	for (CConstituent* const child : sharedChildren) {
		if (followsSharedChild(structure, *child))
			continue;
		CSharedChildGroup& group = groups.emplace_back(CNodes{child});
		// The walk tests its start as well, so the child itself has to pass. With X, Y and Z in
		// one slot, X is copied and Y and Z become its followers; if Y has another slot, the walk
		// from X stops there and Y leads the next group.
		const auto takeIfFollower = [&](CConstituent* node) {
			if (node == child)
				return true;
			if (!IsAmong(node, sharedChildren) || !followsSharedChild(structure, *node))
				return false;
			group.Followers.push_back(node);
			return true;
		};
		FollowLinksWhile(structure.ConjunctionLinks, child, &CConjunctionLink::Head, &CConjunctionLink::Conjunct,
		                 takeIfFollower);
	}
	return groups;
}

// The link of a further conjunct of a shared dependent; it may be missing.
void eraseLinkOfFollower(CLinks& links, CLinks::iterator link)
{
	if (link == links.end())
		return;
	Verify(link->IsImproperLink, "a further conjunct of a shared dependent gives it its class");
	links.erase(link);
}

// Makes the copies a chain of shared dependents and ties the followers, which were not copied, to
// the first new copy. Copies[1] exists because a coordination of one conjunct is never split.
void linkSharedChildCopies(CLinks& links, const CSharedChildGroup& group)
{
	// Has to come before the chain is appended, or the search by controller could hit a link of
	// the chain itself. What the child handed on is now handed on by the last copy, where the
	// chain ends.
	if (CLink* const handedOn = FindLink(links, &CLink::Controller, group.Copies.front()))
		handedOn->Controller = group.Copies.back();
	AppendCommonChildChain(links, group.Copies);
	for (CConstituent* const follower : group.Followers) {
		eraseLinkOfFollower(links, std::ranges::find(links, follower, &CLink::Controller));
		AppendImproperCommonChildLink(links, group.Copies[1], follower);
	}
}

// They are no coordination any more, so what stood for it stands for the first alone.
void unshareFormerConjuncts(CLinks& links, CNodeSpan conjuncts)
{
	const CLink* const first = FindLink(links, &CLink::Controller, conjuncts.front());
	if (first == nullptr)
		return;
	// Only links to the proform that the first conjunct controls are dropped; a further conjunct
	// keeps its links to other proforms.
	const CConstituent* const proform = first->Proform;
	for (const CConstituent* const conjunct : conjuncts.subspan(1)) {
		const auto isOfConjunct = [&](const CLink& link) {
			return link.Controller == conjunct && link.Proform == proform;
		};
		eraseLinkOfFollower(links, std::ranges::find_if(links, isOfConjunct));
	}
}

// May be missing.
CConstituent* findCopyBeside(const CConstituent& conjunct, CNodeSpan copies)
{
	// The parents are compared, because copy and conjunct are to hang under the same copy of the
	// split node. If several fit, the last one wins.
	for (CConstituent* const copy : std::views::reverse(copies)) {
		if (copy->Parent != nullptr && copy->Parent->IsAncestorOrSelfOf(conjunct))
			return copy;
	}
	return nullptr;
}

// The link gets a proform of its own.
void copyProformLeaf(CLink& link, CConstituent& newParent)
{
	const CConstituent& leaf = *link.Proform;
	// Chosen while the link still points to the old leaf, whose parent shows which surface slot it
	// filled. Without a choice the new leaf is appended like the old one.
	const CSemanticSlot* const slot = ChooseSlotVariantForCopy(*leaf.Parent, newParent, leaf, link.Controller->Class);
	CConstituent& copy = cloneWithoutText(leaf);
	if (slot != nullptr)
		newParent.AppendChildLikeWithSemanticSlot(copy, leaf, slot->GetNumber());
	else
		newParent.AppendChildLike(copy, leaf);
	link.Proform = &copy;
	// The new leaf has no link but this one, so this one has to give it its class.
	link.IsImproperLink = false;
	copy.ChangeClass(link.Controller->Class);
}

// May be missing.
const CSurfaceSlotInstance* findSlotFilledBy(const CPreciseConstituent& parent, const CPreciseConstituent* child)
{
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		if (&parent.GetChild(slot) == child)
			return parent.Children[slot].SurfaceSlot;
	}
	return nullptr;
}

} // namespace

// The first conjunct stays under the original parent, and each further one moves to a new copy of
// that parent beside it, together with copies of the shared children. In "a big glass of milk and
// water" the loop runs once and leaves one glass with "big" and "milk" and another with a second
// "big" and "water". The map of copied IDs may be null; it gets the parent and the shared
// children, but not the proform leaves that are copied later.
void CSemanticStructureTransformer::SplitConjunctionParent(CConstituent& conjunct, CCopyIds* copyIds)
{
	Verify(conjunct.Parent != nullptr && conjunct.Parent->Parent != nullptr, "the root can't be split");
	CConstituent& parent = *conjunct.Parent;
	CNodes conjuncts;
	CArray<int> chainLinks;
	// The chain links are indices into ConjunctionLinks, so nothing may be erased or reordered
	// there until RaiseConjunctionLinksToParents has used them.
	CollectConjunctionChain(conjunct, conjuncts, chainLinks);
	if (conjuncts.size() == 1)
		return;

	CNodes sharedChildren;
	for (const CConstituentChild& entry : parent.Children) {
		if (!IsAmong(entry.Child, conjuncts))
			sharedChildren.push_back(entry.Child);
	}
	// Groups and links are gathered while the parent still holds the whole coordination and no
	// link has been redirected.
	CArray<CSharedChildGroup> groups = collectSharedChildGroups(structure, sharedChildren);
	const CArray<std::int32_t> sharedLinks = CollectLinksToDuplicate(parent, sharedChildren);

	const auto appendCopy = [&](CConstituent& newParent, const CConstituent& original) -> CConstituent& {
		CConstituent& copy = cloneWithoutText(original);
		newParent.AppendChildLike(copy, original);
		if (copyIds != nullptr)
			copyIds->Add(original.ID, copy.ID);
		return copy;
	};
	// parents[i] holds conjuncts[i]; raising the conjunction links relies on this order.
	CNodes parents = {&parent};
	for (CConstituent* const member : CNodeSpan(conjuncts).subspan(1)) {
		CConstituent& parentCopy = appendCopy(*parent.Parent, parent);
		parents.push_back(&parentCopy);
		parentCopy.MoveChildHere(*member);
		RedirectLinksIntoSubtree(parent, parentCopy, *member, TRedirectedEnds::ControllersAndProforms);
		for (CSharedChildGroup& group : groups) {
			CConstituent& shared = *group.Copies.front();
			group.Copies.push_back(&appendCopy(parentCopy, shared));
			// Only controllers are redirected for a shared child; the proform leaves below it are
			// dealt out by DistributeProformLeaves.
			RedirectLinksIntoSubtree(shared, *group.Copies.back(), *member, TRedirectedEnds::Controllers);
		}
	}
	DuplicateLinksForNodes(parent, parents, sharedLinks);
	// Needs the conjuncts under their new parents and the copies complete, since the copy for a
	// conjunct is found by its place in the tree.
	for (const CSharedChildGroup& group : groups)
		DistributeProformLeaves(conjuncts, group.Copies);

	RaiseConjunctionLinksToParents(chainLinks, parent, parents);
	for (const CSharedChildGroup& group : groups)
		linkSharedChildCopies(structure.CommonChildLinks, group);
	unshareFormerConjuncts(structure.CommonChildLinks, conjuncts);
}

// If X, P and Y are joined and P splits into P and Q, the outer links become X to P and Q to Y,
// and the inner one P to Q. There must be one more parent than inner links.
void CSemanticStructureTransformer::RaiseConjunctionLinksToParents(std::span<const int> innerLinks,
                                                                   const CConstituent& split, CNodeSpan parents)
{
	CSemanticStructure::CConjunctionLinks& links = structure.ConjunctionLinks;
	if (CConjunctionLink* const before = FindLink(links, &CConjunctionLink::Conjunct, &split))
		before->Conjunct = parents.front();
	// Outer links go first: the loop below makes the first parent a Head, and when that is the
	// split node itself, this search could find the inner link instead.
	if (CConjunctionLink* const behind = FindLink(links, &CConjunctionLink::Head, &split))
		behind->Head = parents.back();
	for (std::size_t i = 0; i < innerLinks.size(); ++i) {
		links[innerLinks[i]].Head = parents[i];
		links[innerLinks[i]].Conjunct = parents[i + 1];
	}
}

void CSemanticStructureTransformer::DistributeProformLeaves(CNodeSpan conjuncts, CNodeSpan copies)
{
	for (const CConstituent* const conjunct : conjuncts | std::views::drop(1)) {
		CConstituent* const newParent = findCopyBeside(*conjunct, copies);
		if (newParent == nullptr)
			continue;
		ForEachLiveLink(TLinkArray::NonTree, [&](CLink& link, int) {
			CConstituent& leaf = *link.Proform;
			// A leaf that has children or stands elsewhere than under the original shared child
			// stays where it is.
			if (link.Controller != conjunct || !link.IsClassReplicating || leaf.Parent != copies.front() ||
			    leaf.ChildCount() > 0)
				return;
			// With links from the second and third conjunct to one leaf, the second finds two
			// users and gets a copy. Its link then points to that copy, so the third finds one
			// user and takes the leaf itself.
			if (std::ranges::count(structure.NonTreeLinks, &leaf, &CLink::Proform) < 2)
				newParent->MoveChildHere(leaf);
			else
				copyProformLeaf(link, *newParent);
		});
	}
}

// Null if a source, a class or the surface slot is missing, or if no slot suits the controller's
// class.
const CSemanticSlot* ChooseSlotVariantForCopy(const CConstituent& sharedChild, const CConstituent& copy,
                                              const CConstituent& proform, const CSemanticClass* controllerClass)
{
	const CPreciseConstituent* const source = copy.SourceConstituent;
	if (sharedChild.SourceConstituent == nullptr || source == nullptr || copy.Class == nullptr ||
	    controllerClass == nullptr)
		return nullptr;
	// The surface slot comes from the parse of the original, but what may fill it comes from the
	// model of the copy.
	const CSurfaceSlotInstance* const surfaceSlot =
		findSlotFilledBy(*sharedChild.SourceConstituent, proform.SourceConstituent);
	if (surfaceSlot == nullptr)
		return nullptr;
	CArray<const CSemanticSlot*> restrictions;
	source->PreciseModel->GetFillerRestrictions(*surfaceSlot, source->LexicalClasses, source->GrammarValue,
	                                            restrictions);

	const CQualityCalculator& calculator =
		GetCurrentEngineContext().GetQualityCalculator(copy.GetDictionary().GetLanguage());
	const CSemanticSlot* best = nullptr;
	CQuality bestQuality = FailureQuality;
	for (const CSemanticSlot* const restriction : restrictions) {
		// The class may belong to another language by now.
		const CSemanticSlot* const slot = FindSemanticSlot(*copy.Class, restriction->GetNumber());
		if (slot == nullptr)
			continue;
		const CQuality quality =
			calculator.CalculateSemanticSlotFillingQuality(*copy.Class, slot, *controllerClass, TWeakFillers::Refused);
		// Strictly better, so the first of equals stays and a slot rated as failure is not taken.
		if (quality > bestQuality) {
			best = slot;
			bestQuality = quality;
		}
	}
	return best;
}
