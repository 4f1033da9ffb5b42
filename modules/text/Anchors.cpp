/*
 * Keeps the offsets of anchors right while text is replaced. New anchors wait in a doubly linked
 * list; Replace puts them into the tree of their kind, then splits the trees, shifts whole
 * branches and joins them again. Offsets in a tree are relative, so links are changed through
 * detach and attach, which convert them.
 */
#include "modules/text/Anchors.h"

using namespace Text;

// Trees

// Makes a child the root of a tree of its own, at the same place.
CAnchor* CAnchorTree::detach(CAnchor* child)
{
	// A child at 3 under a parent at 10 gets 13, which counts from wherever the parent's own
	// offset does.
	if (child != nullptr)
		child->offset += std::exchange(child->parent, nullptr)->offset;
	return child;
}

// The reverse; the caller says on which side.
CAnchor* CAnchorTree::attach(CAnchor& parent, CAnchor* child)
{
	if (child != nullptr) {
		child->offset -= parent.offset;
		child->parent = &parent;
	}
	return child;
}

// The anchors before the offset, and the others.
std::pair<CAnchor*, CAnchor*> CAnchorTree::split(CAnchor* tree, int offset)
{
	if (tree == nullptr)
		return {};
	// An anchor right at the offset belongs to the second part. If the root is before the offset,
	// so is its whole left branch, and only the right one needs splitting.
	if (tree->offset < offset) {
		const auto [first, second] = split(detach(tree->behind), offset);
		tree->behind = attach(*tree, first);
		return {tree, second};
	}
	const auto [first, second] = split(detach(tree->before), offset);
	tree->before = attach(*tree, second);
	return {first, tree};
}

CAnchor* CAnchorTree::join(CAnchor* first, CAnchor* second)
{
	if (first == nullptr || second == nullptr)
		return first != nullptr ? first : second;
	// No anchor of the first tree may lie behind one of the second. The higher priority becomes
	// the root, as a treap demands.
	if (first->priority > second->priority) {
		first->behind = attach(*first, join(detach(first->behind), second));
		return first;
	}
	second->before = attach(*second, join(first, detach(second->before)));
	return second;
}

void CAnchorTree::gather(CAnchor* tree, int offset)
{
	if (tree == nullptr)
		return;
	// The root takes the target and all below it 0, so that each sums up to the target.
	tree->offset = offset;
	gather(tree->before, 0);
	gather(tree->behind, 0);
}

void CAnchorTree::Insert(CAnchor& anchor)
{
	anchor.isInTree = true;
	anchor.priority = static_cast<std::uint32_t>(priorities());
	anchor.parent = anchor.before = anchor.behind = nullptr;
	const auto [first, second] = split(root, anchor.offset);
	root = join(join(first, &anchor), second);
}

void CAnchorTree::Remove(CAnchor& anchor)
{
	// The children then count from where the anchor did.
	CAnchor* const children = join(detach(anchor.before), detach(anchor.behind));
	CAnchor* const parent = anchor.parent;
	if (children != nullptr)
		children->parent = parent;
	if (parent == nullptr)
		root = children;
	else
		(parent->before == &anchor ? parent->before : parent->behind) = children;
	anchor.isInTree = false;
}

int CAnchorTree::GetOffset(const CAnchor& anchor)
{
	int offset = 0;
	for (const CAnchor* step = &anchor; step != nullptr; step = step->parent)
		offset += step->offset;
	return offset;
}

void CAnchorTree::Move(int first, int end, int target, int shift)
{
	const auto [staying, moving] = split(root, first);
	// For an insertion, first can be end + 1; then nothing gathers and all that moves is shifted.
	const auto [gathered, shifted] = split(moving, end);
	gather(gathered, target);
	if (shifted != nullptr)
		shifted->offset += shift;
	root = join(join(staying, gathered), shifted);
}

// The anchors of a document

void CAnchors::Add(CAnchor& anchor)
{
	const std::lock_guard guard(lock);
	anchor.before = nullptr;
	anchor.behind = std::exchange(firstLoose, &anchor);
	if (anchor.behind != nullptr)
		anchor.behind->before = &anchor;
}

void CAnchors::Remove(CAnchor& anchor)
{
	const std::lock_guard guard(lock);
	if (anchor.isInTree) {
		treeOf(anchor.kind).Remove(anchor);
		return;
	}
	(anchor.before != nullptr ? anchor.before->behind : firstLoose) = anchor.behind;
	if (anchor.behind != nullptr)
		anchor.behind->before = anchor.before;
}

int CAnchors::getOffsetInTree(const CAnchor& anchor) const
{
	const std::lock_guard guard(lock);
	return CAnchorTree::GetOffset(anchor);
}

void CAnchors::SetOffset(CAnchor& anchor, int offset)
{
	// Remove and Add each take the lock, which is not recursive, so it must not be held here.
	if (anchor.isInTree) {
		Remove(anchor);
		Add(anchor);
	}
	anchor.offset = offset;
}

void CAnchors::Replace(int begin, int end, int newLength, bool areBlocks)
{
	const std::lock_guard guard(lock);
	while (firstLoose != nullptr) {
		// The next loose anchor is read first, because Insert clears the links to use them for
		// children.
		CAnchor& anchor = *std::exchange(firstLoose, firstLoose->behind);
		treeOf(anchor.kind).Insert(anchor);
	}

	// What is inserted right at an anchor comes before the begin of a range, and before a position if it is blocks.
	const bool isInsertion = begin == end;
	// If 5 characters replace 5 to 8, newEnd is 10 and growth 2. Positions at 6 and 7 go to 10,
	// one at 8 moves to 10 and one at 5 stays; range ends at 6 and 7 go to 5.
	const int newEnd = begin + newLength, growth = newEnd - end;
	treeOf(TAnchorKind::Position).Move(isInsertion && areBlocks ? begin : begin + 1, end, newEnd, growth);
	treeOf(TAnchorKind::RangeBegin).Move(isInsertion ? begin : begin + 1, end, newEnd, growth);
	treeOf(TAnchorKind::RangeEnd).Move(begin + 1, end, begin, growth);
}
