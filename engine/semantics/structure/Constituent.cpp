/*
 * Implements the tree operations of a constituent: changing its class, hanging nodes in and out,
 * ordering children and answering questions about a subtree. The link between two nodes is kept
 * twice, as an entry in the children of the parent and as the parent pointer of the child, and
 * each change here has to keep both in step. The slots belong to the entry and not to the node, so
 * a node can take over a place by changing the child pointer alone. Insertions all pass through
 * one private method, which checks the index and sets the parent.
 */
#include "semantics/structure/Constituent.h"

#include "base/DynamicBitSet.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"

namespace {

int getSourceBeginOfChild(const CConstituentChild& entry)
{
	// A child without text info sorts behind all those that stood in the text.
	return entry.Child->TextInfo ? entry.Child->TextInfo->RangeBegin : INT_MAX;
}

// Stable, and without memory of its own: children are few, and mostly in order already.
void sortChildrenBySourceBegin(CArray<CConstituentChild>& children)
{
	for (auto next = children.begin(); next != children.end(); ++next) {
		// What lies before the current child is in order already. The upper bound puts a child
		// behind its equals, which keeps the sort stable: for begins 5, 9, 3 the last one is
		// rotated to the front, giving 3, 5, 9.
		const auto place =
			std::ranges::upper_bound(children.begin(), next, getSourceBeginOfChild(*next), {}, getSourceBeginOfChild);
		std::rotate(place, next, next + 1);
	}
}

} // namespace

// Classes.

void CConstituent::SetClass(const CSemanticClass* semanticClass)
{
	Verify(Model == nullptr, "a constituent with a model can't change its class");
	// An existing semantic value stays untouched, even if it came from another class. ChangeClass
	// relies on that, as it has put its semantemes in by then.
	if (semanticClass != nullptr && SemanticValue.IsNull()) {
		SemanticValue = CSemanticValue::CreateUndefined(CSemanticDictionary::Of(semanticClass));
		SemanticValue.SetSemantemes(semanticClass->GetSemantemes());
	}
	Class = semanticClass;
}

void CConstituent::ChangeClass(const CSemanticClass* semanticClass)
{
	Verify(Model == nullptr, "a constituent with a model can't change its class");
	if (!SemanticValue.IsNull()) {
		// The source class is cleared as well, because the value may still hold its semantemes.
		for (const CSemanticClass* const former : {SourceClass, Class}) {
			if (former != nullptr)
				SemanticValue.ResetSemantemeCategories(former->GetSemantemes());
		}
		if (semanticClass != nullptr)
			SemanticValue.SetSemantemes(semanticClass->GetSemantemes());
	}
	// Comes last, since it also creates the value for a node that had none.
	SetClass(semanticClass);
}

// Changing the tree.

void CConstituent::insertEntry(CConstituentChild entry, int index)
{
	// Checked before anything changes. The former parent is not told, so the child must not be
	// listed elsewhere, except where the caller removes that entry itself, as MoveChildHere does.
	Verify(index >= AtEnd && index <= ChildCount(), "no such place among the children");
	Children.insert(index == AtEnd ? Children.end() : Children.begin() + index, entry);
	entry.Child->Parent = this;
}

void CConstituent::InsertChild(CConstituent& child, std::uint16_t semanticSlot, const CSurfaceSlotInstance* surfaceSlot,
                               std::int32_t invariant, const CSurfaceSlotInstance* sourceSurfaceSlot, int index)
{
	const std::uint16_t number = surfaceSlot != nullptr ? surfaceSlot->GetSlotNumber() : UndefinedSurfaceSlot;
	insertEntry({&child, semanticSlot, number, surfaceSlot, invariant, sourceSurfaceSlot}, index);
}

void CConstituent::InsertChildBySlotNumber(CConstituent& child, std::uint16_t semanticSlot, std::uint16_t surfaceSlot,
                                           std::int32_t invariant, const CSurfaceSlotInstance* sourceSurfaceSlot,
                                           int index)
{
	// Without an instance the type of the slot is unknown here, so CollectChildSurfaceSlots passes
	// over such a child.
	insertEntry({&child, semanticSlot, surfaceSlot, nullptr, invariant, sourceSurfaceSlot}, index);
}

void CConstituent::InsertChildWithoutSurfaceSlot(CConstituent& child, std::uint16_t semanticSlot,
                                                 std::int32_t invariant, const CSurfaceSlotInstance* sourceSurfaceSlot,
                                                 int index)
{
	InsertChild(child, semanticSlot, nullptr, invariant, sourceSurfaceSlot, index);
}

void CConstituent::RemoveChildAt(int index)
{
	Verify(index >= 0 && index < ChildCount(), "no such child");
	// Must precede the erasure, after which the index names the next child or none.
	GetChild(index).Parent = nullptr;
	Children.erase(Children.begin() + index);
}

void CConstituent::InsertBeforeSibling(const CConstituent& sibling)
{
	const int index = sibling.GetIndexInParent();
	// The whole entry is copied, with invariant, source slot and side. The new node takes the
	// index of the sibling, which moves one place back.
	CConstituentChild entry = sibling.Parent->Children[index];
	entry.Child = this;
	sibling.Parent->insertEntry(entry, index);
}

void CConstituent::AppendChildLike(CConstituent& child, const CConstituent& pattern)
{
	// Taken as a copy, since the pattern may be a child of this same node and its entry may move
	// when the list grows.
	CConstituentChild entry = pattern.GetEntryInParent();
	entry.Child = &child;
	insertEntry(entry, AtEnd);
}

void CConstituent::AppendChildLikeWithSemanticSlot(CConstituent& child, const CConstituent& pattern,
                                                   std::uint16_t semanticSlot)
{
	AppendChildLike(child, pattern);
	Children.back().SemanticSlot = semanticSlot;
}

void CConstituent::MoveChildHere(CConstituent& child)
{
	// Appended first, since that may fail.
	const int index = child.GetIndexInParent();
	CArray<CConstituentChild>& formerSiblings = child.Parent->Children;
	insertEntry(formerSiblings[index], AtEnd);
	// Works within one parent as well: moving A in A, B, C gives A, B, C, A for a moment, and
	// erasing index 0 leaves B, C, A. RemoveChildAt would clear the parent that was just set.
	formerSiblings.erase(formerSiblings.begin() + index);
}

void CConstituent::SwapPositions(CConstituent& other)
{
	// The entries are found through the parents, so they are swapped before these. Neither node
	// may lie below the other, or the tree would become a circle.
	std::swap(GetEntryInParent().Child, other.GetEntryInParent().Child);
	std::swap(Parent, other.Parent);
}

void CConstituent::ReplaceWith(CConstituent& replacement)
{
	Verify(replacement.Parent == nullptr, "the replacement of a constituent hangs somewhere else");
	GetEntryInParent().Child = &replacement;
	// This node is left without a parent but keeps its own children, which don't pass to the
	// replacement.
	replacement.Parent = std::exchange(Parent, nullptr);
}

// The order of children.

void CConstituent::ArrangeChildren(std::span<const int> left, std::span<const int> middle, std::span<const int> right)
{
	CDynamicBitSet listed;
	for (const std::span<const int> list : {left, middle, right}) {
		for (const int index : list) {
			// One set serves all three lists, so an index that stands in two of them is caught
			// too, before any child has moved.
			Verify(index >= 0 && index < ChildCount() && !listed.Contains(index),
			       "an order names a child twice, or one that isn't there");
			listed.Add(index);
		}
	}

	// Has the same allocator as the children, which swapping the two arrays requires.
	CArray<CConstituentChild> arranged(Children.get_allocator());
	arranged.reserve(Children.size());
	const auto append = [&](int index) -> CConstituentChild& {
		CConstituentChild& entry = arranged.emplace_back(Children[index]);
		entry.IsLeft = entry.IsRight = false;
		return entry;
	};
	for (const int index : left)
		append(index).IsLeft = true;
	for (const int index : middle)
		append(index);
	// With five children, 2 on the left and 0 on the right, the unlisted 1, 3 and 4 follow the
	// empty middle, and the order becomes 2, 1, 3, 4, 0.
	for (int index = 0; index < ChildCount(); ++index) {
		if (!listed.Contains(index))
			append(index);
	}
	for (const int index : right)
		append(index).IsRight = true;
	Children.swap(arranged);
}

void CConstituent::OrderChildrenBySourcePosition()
{
	sortChildrenBySourceBegin(Children);
	const bool hasWord = TextInfo && TextInfo->Word.Begin != CSourceTextSpan::NoPosition;
	for (CConstituentChild& entry : Children) {
		entry.Child->OrderChildrenBySourcePosition();
		const int begin = getSourceBeginOfChild(entry);
		// For a word from 10 to 14, a child that begins at 4 is left, one at 14 is right, and one
		// at 12 is neither. If the parent has no word, all children are left. A child without text
		// info counts as right of a word.
		entry.IsLeft = !hasWord || begin < TextInfo->Word.Begin;
		entry.IsRight = !entry.IsLeft && begin >= TextInfo->Word.End;
	}
}

// Questions.

int CConstituent::FindChildIndex(const CConstituent& child) const
{
	// Compares addresses and not IDs, so a copy of a child is not found.
	const auto found = std::ranges::find(Children, &child, &CConstituentChild::Child);
	return found != Children.end() ? static_cast<int>(found - Children.begin()) : NoChild;
}

int CConstituent::GetIndexInParent() const
{
	const int index = Parent != nullptr ? Parent->FindChildIndex(*this) : NoChild;
	// Fails for a root, and also for a shallow clone, which names a parent that doesn't list it.
	Verify(index != NoChild, "a constituent hangs on no parent");
	return index;
}

CConstituentChild& CConstituent::GetEntryInParent() const
{
	const int index = GetIndexInParent();
	// The reference holds only until the children of the parent are next changed.
	return Parent->Children[index];
}

const CSemanticSlot* FindSemanticSlot(const CSemanticClass& owner, std::uint16_t number)
{
	for (const CSemanticSlot* const slot : owner.GetSemanticSlots()) {
		// Relies on the slots being in ascending order of number: among 2, 5 and 9 the search for
		// 4 ends at 5 with nothing.
		if (slot->GetNumber() >= number)
			return slot->GetNumber() == number ? slot : nullptr;
	}
	return nullptr;
}

const CSemanticSlot* CConstituent::GetChildSemanticSlot(int index) const
{
	const std::uint16_t number = Children[index].SemanticSlot;
	if (number == UndefinedSemanticSlot || Class == nullptr)
		return nullptr;
	if (const CSemanticSlot* const own = FindSemanticSlot(*Class, number))
		return own;
	const CMainHeader& header = CSemanticDictionary::Of(Class).Header();
	const CSemanticSlot* const defaultSlot = ResolveObjectId<CSemanticSlot>(&header, header.DefaultSemanticSlot);
	// The default slot is given only if the child really stands in it; another number that the
	// class doesn't open yields null.
	return defaultSlot != nullptr && defaultSlot->GetNumber() == number ? defaultSlot : nullptr;
}

void CConstituent::CollectChildSurfaceSlots(CEnumSet<TSurfaceSlotType> types, CArray<std::uint16_t>& slots) const
{
	for (const CConstituentChild& entry : Children) {
		if (entry.SurfaceSlotRef != nullptr && types.Contains(entry.SurfaceSlotRef->GetSlot().GetType()))
			AddOnce(slots, entry.SurfaceSlot);
	}
}

bool CConstituent::IsAncestorOrSelfOf(const CConstituent& node) const
{
	const CConstituent* above = &node;
	// Climbs from the node, so the cost depends on its depth and not on the size of this subtree.
	while (above != nullptr && above != this)
		above = above->Parent;
	return above != nullptr;
}

CConstituent* CConstituent::FindCommonAncestor(const CConstituent& other)
{
	CConstituent* ancestor = this;
	while (ancestor != nullptr && !ancestor->IsAncestorOrSelfOf(other))
		ancestor = ancestor->Parent;
	return ancestor;
}

int CConstituent::GetSubtreeSize() const
{
	int size = 1;
	for (const CConstituentChild& entry : Children)
		size += entry.Child->GetSubtreeSize();
	return size;
}

void CConstituent::AddSubtreeToIdMap(CConstituentIdMap& map)
{
	ForEachInSubtree([&](CConstituent& node) { map.insert_or_assign(node.ID, &node); });
}

void CConstituent::AddSubtreeToSet(CConstituentSet& set) const
{
	set.insert(this);
	for (const CConstituentChild& entry : Children)
		entry.Child->AddSubtreeToSet(set);
}

CConstituent::CSourceRange CConstituent::GetSubtreeSourceSpan() const
{
	// An inverted range that any real one replaces. With a word from 10 to 14 and a child from 2
	// to 5 the result is 2 to 14, gaps included; if nothing has a position, it is turned into the
	// default range at the end.
	CSourceRange range = {INT_MAX, INT_MIN};
	if (TextInfo)
		range = {TextInfo->Word.Begin, TextInfo->Word.End};
	for (const CConstituentChild& entry : Children) {
		const CSourceRange child = entry.Child->GetSubtreeSourceSpan();
		if (child.Begin != CSourceTextSpan::NoPosition && child.End != CSourceTextSpan::NoPosition)
			range = {std::min(range.Begin, child.Begin), std::max(range.End, child.End)};
	}
	return range.Begin == INT_MAX || range.End == INT_MIN ? CSourceRange() : range;
}

std::uint32_t CConstituent::CalculateStructureHash(CEnumSet<THashed> hashed) const
{
	constexpr std::int32_t noSlot = -1;
	std::uint32_t hash = 0;
	// Unsigned, so overflow wraps harmlessly. The order of children matters: leaves whose only
	// hashed slot has the ids 7 and 3 give 7, then 231, then 7626, while 3 and 7 give 3274.
	const auto add = [&](std::uint32_t value) { hash = hash * 33 + value; };
	for (const CConstituentChild& entry : Children) {
		// Classes and words don't enter the hash, so trees that differ only in these have the same
		// one.
		add(entry.Child->CalculateStructureHash(hashed));
		if (hashed.Contains(THashed::SemanticSlot))
			add(entry.SemanticSlot == UndefinedSemanticSlot
			        ? noSlot
			        : GetDictionary().GetSemanticSlotTarvikId(entry.SemanticSlot));
		if (hashed.Contains(THashed::SurfaceSlot))
			add(entry.SurfaceSlot == UndefinedSurfaceSlot ? noSlot
			                                              : GetDictionary().GetSurfaceSlotTarvikId(entry.SurfaceSlot));
	}
	return hash;
}
