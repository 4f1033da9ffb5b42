#pragma once

#include "base/Base.h"

#include <mutex>
#include <random>

namespace Text {

// The places that positions, ranges and blocks hold while somebody uses them.

enum class TAnchorKind : std::uint8_t { Position, RangeBegin, RangeEnd, Count };

// Belongs to its user, who adds it to the anchors of a document and asks these about it.
class CAnchor {
public:
	CAnchor(int offset, TAnchorKind kind) : offset(offset), kind(kind) {}
	CAnchor(const CAnchor&) = delete;
	CAnchor& operator=(const CAnchor&) = delete;

private:
	friend class CAnchors;
	friend class CAnchorTree;

	int offset; // in a tree it counts from the parent
	const TAnchorKind kind;
	bool isInTree = false;
	std::uint32_t priority = 0;
	CAnchor* parent = nullptr;
	CAnchor* before = nullptr; // children in a tree, neighbours in the list of loose anchors
	CAnchor* behind = nullptr;
};

// Anchors by their offsets, in a search tree that random priorities keep flat (a treap). Since each counts from its
// parent, a whole branch moves at once.
class CAnchorTree {
public:
	void Insert(CAnchor& anchor);
	void Remove(CAnchor& anchor);
	static int GetOffset(const CAnchor& anchor);
	// The anchors from first up to end gather at the target; the later ones move by the shift. Their order must stay.
	void Move(int first, int end, int target, int shift);

private:
	CAnchor* root = nullptr;
	std::minstd_rand priorities;

	static CAnchor* detach(CAnchor* child);
	static CAnchor* attach(CAnchor& parent, CAnchor* child);
	static std::pair<CAnchor*, CAnchor*> split(CAnchor* tree, int offset);
	static CAnchor* join(CAnchor* first, CAnchor* second);
	static void gather(CAnchor* tree, int offset);
};

// Most anchors never see an edit; they stay loose, which costs next to nothing. An edit sorts the loose ones into
// trees, one for each kind, so that it need not visit them again.
class CAnchors {
public:
	// Threads that read the same document add, move and remove theirs at any time.
	void Add(CAnchor& anchor);
	void Remove(CAnchor& anchor);
	int GetOffset(const CAnchor& anchor) const { return anchor.isInTree ? getOffsetInTree(anchor) : anchor.offset; }
	void SetOffset(CAnchor& anchor, int offset);

	// New text has taken the place of old text; or blocks were inserted or removed.
	void Replace(int begin, int end, int newLength, bool areBlocks);

private:
	mutable std::mutex lock;
	CAnchor* firstLoose = nullptr;
	CAnchorTree trees[static_cast<int>(TAnchorKind::Count)];

	CAnchorTree& treeOf(TAnchorKind kind) { return trees[static_cast<int>(kind)]; }
	int getOffsetInTree(const CAnchor& anchor) const;
};

} // namespace Text
