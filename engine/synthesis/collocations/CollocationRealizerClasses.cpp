// What the links of a tree make of new classes and words.

#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/LinkedConstituents.h"
#include "semantics/translations/Translation.h"
#include "synthesis/collocations/CollocationRealizer.h"

using namespace LinkEditing;

// ==== Classes go along links

// The links through which a node has its class, and those from its proforms on.
static void removeLinksOfKindAt(CLinks& links, TNonTreeLinkType type, const CConstituent& node)
{
	const auto isOfKind = [=](const CLink& link) { return link.IsClassReplicating && link.Type == type; };
	// The proforms are gathered before anything is erased, since the links that lead to them are
	// among those that go. With links from A to the node, from the node to P, from B to P and from
	// P to Q, the first three are removed and the last stays.
	CNodes proforms;
	for (const CLink& link : links) {
		if (isOfKind(link) && link.Controller == &node)
			proforms.push_back(link.Proform);
	}
	std::erase_if(links, [&](const CLink& link) {
		return isOfKind(link) && (link.Proform == &node || IsAmong(link.Proform, proforms));
	});
}

// Carries the class both ways, to the proforms of the node and to its controllers. It is read from
// node.Class, so the node must have its new class before the call. A linked node that has a model
// already is passed over.
void CCollocationRealizer::propagateClassOverLinks(const CConstituent& node, const CSemanticClass* termClass,
                                                   TClassChange change)
{
	CNodes linked;
	CollectLinkedProforms(structure, node, linked);
	CollectLinkedControllers(structure, node, linked);
	for (CConstituent* const other : linked) {
		if (scope.IsAncestorOrSelfOf(*other) && other->Model == nullptr)
			ChangeClassByCollocation(*other, *node.Class, termClass, change);
	}
}

void CCollocationRealizer::propagateRootClass(const CSemanticClass& formerClass, const CSemanticClass& newClass,
                                              const CSemanticClass* termClass)
{
	// The links are cut before the class is handed on, or the nodes behind them would be reached
	// too. newClass serves for this test alone; what is handed on is the class that the node has
	// by now.
	if (!IsSemanticClassDescendantOf(newClass, formerClass.GetLinkedClass()))
		removeLinksOfKindAt(structure.NonTreeLinks, TNonTreeLinkType::Elliptic, constituent);
	propagateClassOverLinks(constituent, termClass, TClassChange::Forced);
}

void CCollocationRealizer::propagateClassChanges()
{
	for (const CClassChange& change : classChanges) {
		if (!IsSemanticClassDescendantOf(*change.NewClass, change.FormerClass->GetLinkedClass())) {
			removeLinksOfKindAt(structure.CommonChildLinks, TNonTreeLinkType::CommonChild, *change.Node);
			removeLinksOfKindAt(structure.NonTreeLinks, TNonTreeLinkType::Elliptic, *change.Node);
		}
		propagateClassOverLinks(*change.Node, nullptr, TClassChange::IfNeeded);
	}
	// Comes last because it climbs along class links, and those cut above must no longer lead
	// anywhere.
	moveCreatedUnderControllers();
}

// ==== Other words in the place of an only one

void CCollocationRealizer::applySingleChildClassChanges(const CCollocationVariant& variant)
{
	CConstituent* const replaced = variant.SingleChildConstituent;
	if (replaced == nullptr)
		return;
	CNodes replacements;
	for (const auto& child : variant.Root.Children) {
		Verify(child->Item == variant.Root.Children.front()->Item, "an only word is replaced by different ones");
		replacements.push_back(child->TargetConstituent);
		// Recorded like other changes of class, so propagateClassChanges has to run after this to
		// carry it along the links that are moved below.
		classChanges.push_back({child->TargetConstituent, replaced->Class, child->TargetConstituent->Class});
	}
	Verify(!replacements.empty(), "nothing takes the place of an only word");
	replaceConstituentInLinks(*replaced, replacements);
}

// The first node takes over an end of the link, the others get copies of it behind it.
static void splitLink(CLinks& links, const CLink* link, CConstituent* CLink::*end, CNodeSpan nodes)
{
	// An insertion may move the whole array, so the pointer becomes an iterator, which is renewed
	// from what insert returns. For A, B and C the links end up side by side in that order.
	auto place = links.begin() + (link - links.data());
	(*place).*end = nodes.front();
	for (CConstituent* const further : nodes.subspan(1)) {
		CLink copy = WithNewId(*place);
		copy.*end = further;
		// Where a proform gets several controllers, the copies behind the first link are marked as
		// improper. If the proform's end is split, they keep the mark of the original.
		copy.IsImproperLink |= end == &CLink::Controller;
		place = links.insert(place + 1, copy);
	}
}

void CCollocationRealizer::replaceConstituentInLinks(const CConstituent& node, CNodeSpan replacements)
{
	// When A and B replace the node in X+node+Y, the last one, B, comes before Y and the first
	// one, A, after X. The link between A and B themselves isn't made here.
	if (CConjunctionLink* const behind = FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, &node))
		behind->Head = replacements.back();
	if (CConjunctionLink* const before = FindLink(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &node))
		before->Conjunct = replacements.front();

	// None if one of the new nodes has such a link already.
	const auto findFreeLink = [&](CLinks& links, CConstituent* CLink::*end) {
		const auto hasLink = [&](const CConstituent* each) { return FindLink(links, end, each) != nullptr; };
		return std::ranges::any_of(replacements, hasLink) ? nullptr : FindLink(links, end, &node);
	};
	if (const CLink* const link = findFreeLink(structure.CommonChildLinks, &CLink::Controller))
		splitLink(structure.CommonChildLinks, link, &CLink::Controller, replacements);
	if (CLink* const link = findFreeLink(structure.CommonChildLinks, &CLink::Proform))
		link->Proform = replacements.front();

	const CLink* const controlled = FindLink(structure.NonTreeLinks, &CLink::Controller, &node);
	if (controlled != nullptr && (controlled->Type == TNonTreeLinkType::StructControl ||
	                              controlled->Type == TNonTreeLinkType::StructControlForEllipsis))
		splitLink(structure.NonTreeLinks, controlled, &CLink::Controller, replacements);
	// Looked up only now, since the split before it may have moved the links in memory.
	if (const CLink* const link = findFreeLink(structure.NonTreeLinks, &CLink::Proform))
		splitLink(structure.NonTreeLinks, link, &CLink::Proform, replacements);
}

// ==== New words belong to what their proform stands for

// None if they stay where they are.
CConstituent* CCollocationRealizer::findControllerOfPlace(const CRealizationNode& created) const
{
	const CLink* link = FindClassLink(structure, *created.TargetConstituent->Parent);
	if (link == nullptr || link->Type != TNonTreeLinkType::StructControl || created.Item->GetLinkedItem() != nullptr)
		return nullptr;
	CConstituent* highest = nullptr;
	for (std::size_t steps = 0; link != nullptr; ++steps) {
		// A step uses up one link, so with three links a fourth step proves a circle.
		Verify(steps < structure.NonTreeLinks.size(), "proforms have their classes from each other");
		CConstituent& controller = *link->Controller;
		// The climb ends below the first controller that has a model or lies outside the scope.
		// From C1 over C2 to such a C3 the answer is C2; if C1 is one already, the word stays.
		if (controller.Model != nullptr || !scope.IsAncestorOrSelfOf(controller))
			break;
		highest = &controller;
		link = FindClassLink(structure, controller);
	}
	return highest;
}

static bool haveCommonTargetItem(const CConstituent& a, const CConstituent& b)
{
	return std::ranges::any_of(a.Translations, [&](const CTranslation* translation) {
		return translation->GetTargetItem() != nullptr &&
		       std::ranges::count(b.Translations, translation->GetTargetItem(), &CTranslation::GetTargetItem) > 0;
	});
}

void CCollocationRealizer::moveCreatedUnderControllers()
{
	struct CMove {
		CConstituent* Created;
		CConstituent* Controller;
	};
	// The moves are all found before the first is made, because the search starts from a word's
	// present parent, and because one obstacle must still be able to stop them all.
	CArray<CMove> moves;
	for (const CRealizationNode* const created : createdNodes) {
		if (CConstituent* const controller = findControllerOfPlace(*created))
			moves.push_back({created->TargetConstituent, controller});
	}
	const auto isAlreadyThere = [](const CMove& move) {
		return std::ranges::any_of(move.Controller->Children, [&](const CConstituentChild& entry) {
			return haveCommonTargetItem(*entry.Child, *move.Created);
		});
	};
	if (std::ranges::any_of(moves, isAlreadyThere))
		return;
	for (const CMove& move : moves) {
		// Copied first, as the word loses this entry when it leaves its parent. Its slots are used
		// again under the controller.
		const CConstituentChild former = move.Created->GetEntryInParent();
		TakeFromParent(*move.Created);
		hangInSlots(*move.Controller, *move.Created, former.SemanticSlot, former.SurfaceSlot, former);
	}
}
