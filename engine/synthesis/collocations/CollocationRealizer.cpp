/*
 * Carries out a chosen variant of a collocation's translation on the tree around one constituent.
 * The items below the root are realized from the top down, each by its source node, a child that
 * can be reused or a new node; then the root gets its class and slots, and its proforms follow.
 * Class changes are spread next, kept words are moved under the root and dropped ones deleted, and
 * the links between items come last. If linking fails, the tree has already been changed.
 */
#include "synthesis/collocations/CollocationRealizer.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/LinkedConstituents.h"
#include "semantics/structure/NamedProperties.h"
#include "semantics/structure/SlotChoice.h"
#include "semantics/translations/Translation.h"
#include "synthesis/collocations/ItemLinks.h"

static void recordTranslation(CConstituent& node, CTranslation& translation)
{
	node.Translations.insert(FindTranslationInsertPosition(translation, node.Translations), &translation);
}

bool CCollocationRealizer::ApplyVariant(CTranslation& translation, CCollocationVariant& variant)
{
	// These lists belong to one variant. The root's translation is set before anything else
	// because the children derive theirs from it and the search for reusable children asks it.
	classChanges.clear();
	createdNodes.clear();
	variant.Root.Translation = &translation;

	if (const CCollocationItem* const root = translation.GetTargetItem())
		removeEarlierPieces(*root);
	// The children are hung while the root still has its former class, and their semantic slots
	// are chosen by that class. The root's TargetConstituent must be set by now, since they hang
	// under it.
	realizeChildNodes(variant.Root, variant);
	realizeRootNode(translation, variant);
	applySingleChildClassChanges(variant);
	propagateClassChanges();
	// Kept words may lie inside the dropped ones, so they have to be out before the deletion.
	reattachKeptWords(variant);
	dropWords(variant);
	if (!CItemLinker(structure, scope, constituent).ApplyItemLinks(translation, CItemLinker::TForce::Always))
		return false;
	repairConjunctionLinks(variant);
	AddNamedProperty(constituent.NamedProperties, CollocationRootProperty);
	recordTranslation(constituent, translation);
	return true;
}

// Words of the same expression that were translated by themselves.
void CCollocationRealizer::removeEarlierPieces(const CCollocationItem& root)
{
	// If the constituent already has a translation by this very item, its children with pieces
	// belong to that one and stay.
	const auto isRoot = [&](const CTranslation* translation) { return translation->GetTargetItem() == &root; };
	if (!root.HasChildren() || std::ranges::any_of(constituent.Translations, isRoot))
		return;
	const auto isPiece = [&](const CTranslation* translation) {
		return translation->GetTargetItem() != nullptr && translation->GetTargetItem()->GetParent() == &root;
	};
	// Goes backwards because a deletion shifts the later children: with child 2 gone, child 3
	// takes its index, but it has been seen already.
	for (int i = constituent.ChildCount() - 1; i >= 0; --i) {
		if (std::ranges::any_of(constituent.GetChild(i).Translations, isPiece))
			transformer.DeleteSubtree(constituent.GetChild(i));
	}
}

// ==== The items below the root

void CCollocationRealizer::realizeChildNodes(CRealizationNode& node, CCollocationVariant& variant)
{
	for (const auto& child : node.Children) {
		const CCollocationItem& item = *child->Item;
		// The unique_ptr gives up the translation here; the realization node and the constituent's
		// list then hold plain pointers to the same object.
		child->Translation = node.Translation->DeriveForTargetItem(item, child->ItemNumber).release();
		CConstituent& target = realizeNode(*child, variant);
		child->TargetConstituent = &target;
		AddNamedProperty(target.NamedProperties, CollocationChildProperty);
		recordTranslation(target, *child->Translation);
		// Comes after the node is realized, since a change of class rewrites the semantic value;
		// the item's own semantemes have the last word.
		target.SemanticValue.SetSemantemes(item.GetSemantemes());

		realizeChildNodes(*child, variant);
		// The head, like the shared node below, must have its TargetConstituent by now, so it has
		// to come earlier in this walk.
		if (child->HeadNode != nullptr)
			addConjunctionLink(*child->HeadNode->TargetConstituent, target);
		if (child->SharedNode != nullptr)
			structure.CommonChildLinks.push_back(
				{.Proform = &target, .Controller = child->SharedNode->TargetConstituent});
	}
}

CConstituent& CCollocationRealizer::realizeNode(CRealizationNode& node, CCollocationVariant& variant)
{
	if (node.SourceConstituent != nullptr) {
		takeOverSource(node);
		return *node.SourceConstituent;
	}
	if (CConstituent* const reused = findReusableChild(node, variant.Root)) {
		// Without this, dropWords would delete the node that has just become part of the
		// translation.
		std::erase(variant.DroppedConstituents, reused);
		return *reused;
	}
	return createItemConstituent(node);
}

void CCollocationRealizer::takeOverSource(const CRealizationNode& node)
{
	CConstituent& source = *node.SourceConstituent;
	const CItemRestriction classes = node.Item->GetClasses();
	// Of several classes the first is taken. An item without any leaves the source node its class.
	const CSemanticClass* const wanted =
		classes.Count() != 0 ? constituent.GetDictionary().GetClass(*classes.begin()) : nullptr;
	if (wanted != nullptr && !IsSemanticClassDescendantOf(*source.Class, *wanted)) {
		// Recorded before the change, while the node can still tell its former class.
		classChanges.push_back({&source, source.Class, wanted});
		ChangeClassByCollocation(source, *wanted, nullptr);
	}
	attachToParent(source, *node.Parent->TargetConstituent, *node.Item);
}

// One that stands for no item, in the source or in the target.
CConstituent* CCollocationRealizer::findReusableChild(const CRealizationNode& node, const CRealizationNode& root) const
{
	const CCollocationItem& item = *node.Item;
	// Only an item with a class of its own may take a child that is already there; for others a
	// new node is made.
	if (item.GetOwnClass() == UndefinedClass)
		return nullptr;
	const CArray<CConstituentChild>& children = node.Parent->TargetConstituent->Children;
	const auto found = std::ranges::find_if(children, [&](const CConstituentChild& entry) {
		return !root.Translation->CoversConstituent(entry.Child->ID) && !root.Uses(*entry.Child) &&
		       item.AllowsClass(*entry.Child->Class) && item.AllowsSemanticSlot(entry.SemanticSlot);
	});
	return found != children.end() ? found->Child : nullptr;
}

// ==== Places in the tree

static std::uint16_t getFirstSurfaceSlot(const CCollocationItem& item)
{
	const CItemRestriction slots = item.GetSurfaceSlots();
	return slots.Count() != 0 ? *slots.begin() : UndefinedSurfaceSlot;
}

// The only one that the item names is taken without question.
static std::uint16_t chooseSlotForItem(const CConstituent& parent, const CConstituent& child,
                                       const CCollocationItem& item)
{
	const CItemRestriction slots = item.GetSemanticSlots();
	return slots.Count() == 1 ? *slots.begin() : ChooseSemanticSlot(*parent.Class, slots, child);
}

void CCollocationRealizer::hangInSlots(CConstituent& parent, CConstituent& node, std::uint16_t semanticSlot,
                                       std::uint16_t surfaceSlot, const CConstituentChild& former, int index)
{
	// A named surface slot makes the former invariant void; without one, the invariant of the
	// former place is carried over.
	const std::int32_t invariant =
		surfaceSlot == UndefinedSurfaceSlot ? former.SurfaceSlotInvariant : CConstituentChild::NoInvariant;
	parent.InsertChildBySlotNumber(node, semanticSlot, surfaceSlot, invariant, former.SourceSurfaceSlot, index);
}

// A node without a parent yields an empty entry, so callers can read slots and invariant without
// asking first.
static CConstituentChild getPlace(const CConstituent& node)
{
	return node.Parent != nullptr ? node.GetEntryInParent() : CConstituentChild();
}

CConstituent& CCollocationRealizer::createItemConstituent(CRealizationNode& node)
{
	const CCollocationItem& item = *node.Item;
	const CSemanticDictionary& dictionary = constituent.GetDictionary();
	// The item's own class comes first, then the first of its allowed classes, and the proform
	// class of the dictionary if it names none.
	std::int32_t meaning = item.GetOwnClass();
	if (meaning == UndefinedClass)
		meaning = item.GetClasses().Count() != 0 ? *item.GetClasses().begin() : dictionary.Header().ProformClass;
	CConstituent& created = *CConstituent::ConstructWithClass(dictionary.GetClass(meaning));
	created.IsSubstitutedConstituent = true;
	created.NamedProperties = {SubstitutedByRuleOrCollocationProperty, ClassChangedByCollocationProperty};
	CConstituent& parent = *node.Parent->TargetConstituent;
	hangInSlots(parent, created, chooseSlotForItem(parent, created, item), getFirstSurfaceSlot(item), {});
	createdNodes.push_back(&node);
	return created;
}

// A node that keeps its parent keeps its place among the children.
void CCollocationRealizer::attachToParent(CConstituent& node, CConstituent& parent, const CCollocationItem& item)
{
	// The place and the index must be read before TakeFromParent, which ends both. Under another
	// parent the index means nothing, so the node goes to the end.
	const CConstituentChild former = getPlace(node);
	const int index = node.Parent == &parent ? node.GetIndexInParent() : CConstituent::AtEnd;
	std::uint16_t semanticSlot = chooseSlotForItem(parent, node, item);
	// An item for free children may name no fitting slot; the node then keeps the one it had
	// instead of losing its role.
	if (semanticSlot == UndefinedSemanticSlot && item.StandsForFreeChildren())
		semanticSlot = former.SemanticSlot;
	LinkEditing::TakeFromParent(node);
	hangInSlots(parent, node, semanticSlot, getFirstSurfaceSlot(item), former, index);
}

void CCollocationRealizer::reattachKeptWords(const CCollocationVariant& variant)
{
	for (const CItemMatchVariant* const kept : variant.ReattachedVariants) {
		CConstituent& node = GetConstituentById(nodes, kept->ConstituentID);
		// Read while the node still hangs in its former place. Wherever that was, the node ends up
		// directly under the root constituent.
		const std::int32_t invariant = getPlace(node).SurfaceSlotInvariant;
		LinkEditing::TakeFromParent(node);
		constituent.InsertChildWithoutSurfaceSlot(node, kept->Item->GetReattachmentSlot(), invariant);
	}
}

// What had to be kept of them has been moved away. One may have gone with another.
void CCollocationRealizer::dropWords(const CCollocationVariant& variant)
{
	for (CConstituent* const dropped : variant.DroppedConstituents) {
		// A node inside a subtree deleted earlier no longer leads up to the root and is passed
		// over.
		if (dropped->Parent != nullptr && structure.Root->IsAncestorOrSelfOf(*dropped))
			transformer.DeleteSubtree(*dropped);
	}
}

// ==== The node itself

// None if it may keep the one that it has.
const CSemanticClass* CCollocationRealizer::findNewRootClass(const CTranslation& translation) const
{
	const CSemanticClass* const wanted = translation.GetTargetClass();
	if (wanted == nullptr || !IsSemanticClassDescendantOf(*constituent.Class, *wanted))
		return wanted;
	// A term doesn't mean what its first word does alone.
	const CCollocationItem* const source = translation.GetSourceItem();
	// The node already has the wanted class or one below it. It still changes if that class is the
	// collocation's own and the node has the class of one of the source item's meanings: it then
	// stands for the word alone, not for the term.
	if (source == nullptr || source->GetCollocation().GetClass() != wanted->GetNumber())
		return nullptr;
	CCollocationItem::CClasses meanings;
	source->GetClasses(meanings);
	const bool isOfFirstWord = std::ranges::any_of(meanings, [this](const CSemanticClass* meaning) {
		return meaning->GetSemanticClass().GetNumber() == constituent.Class->GetNumber();
	});
	return isOfFirstWord ? wanted : nullptr;
}

static bool haveSameSlots(const CConstituentChild& a, const CConstituentChild& b)
{
	return a.SurfaceSlot == b.SurfaceSlot && a.SemanticSlot == b.SemanticSlot;
}

void CCollocationRealizer::realizeRootNode(const CTranslation& translation, const CCollocationVariant& variant)
{
	const CCollocationItem* const item = translation.GetTargetItem();
	// Stands before the early return, so the root gets the item's semantemes even when its class
	// and slots are those of the hypothesis.
	if (item != nullptr)
		constituent.SemanticValue.SetSemantemes(item->GetSemantemes());
	if (rootTreatment == TRoot::OfHypothesis)
		return;

	const CSemanticClass* const newClass = findNewRootClass(translation);
	const bool isReattached = constituent.Parent != nullptr && item != nullptr && item->HasSlotRestriction();
	// The entries are copied while the dropped nodes still hang in the tree; dropWords deletes
	// them only later. The copies serve to find their counterparts under the proforms.
	CArray<CConstituentChild> droppedChildren;
	std::ranges::copy_if(constituent.Children, std::back_inserter(droppedChildren), [&](const auto& entry) {
		return LinkEditing::IsAmong(entry.Child, variant.DroppedConstituents);
	});
	if (newClass == nullptr && !isReattached && droppedChildren.empty())
		return;

	// The former class and place are taken before adapt changes them: the proforms are compared
	// with that place, and the class is passed on at the end.
	const CSemanticClass& formerClass = *constituent.Class;
	const CSemanticClass* const termClass =
		item != nullptr ? constituent.GetDictionary().GetClass(item->GetCollocation().GetClass()) : nullptr;
	const CConstituentChild formerPlace = getPlace(constituent);
	const auto adapt = [&](CConstituent& node) {
		// Forced, because the new class may be above the present one, as with a term, and the
		// change would otherwise be skipped.
		if (newClass != nullptr)
			ChangeClassByCollocation(node, *newClass, termClass, TClassChange::Forced);
		// This holds for the constituent itself; a proform is moved only if it stands in the same
		// surface and semantic slot as the constituent did.
		if (isReattached && node.Parent != nullptr && haveSameSlots(node.GetEntryInParent(), formerPlace))
			attachToParent(node, *node.Parent, *item);
	};
	adapt(constituent);
	CNodes proforms;
	CollectLinkedProforms(structure, constituent, proforms);
	for (CConstituent* const proform : proforms) {
		if (!scope.IsAncestorOrSelfOf(*proform))
			break;
		adapt(*proform);
		for (int i = proform->ChildCount() - 1; i >= 0; --i) {
			const CConstituentChild& entry = proform->Children[i];
			// The copies under a proform are different nodes, so they are recognised by both slots
			// and the class, not by address.
			const auto isLike = [&](const CConstituentChild& dropped) {
				return haveSameSlots(entry, dropped) && entry.Child->Class == dropped.Child->Class;
			};
			if (std::ranges::any_of(droppedChildren, isLike))
				transformer.DeleteSubtree(*entry.Child);
		}
	}
	// Needs the saved former class, because the constituent already has the new one.
	if (newClass != nullptr)
		propagateRootClass(formerClass, *newClass, termClass);
}
