#pragma once

#include "syntax/rough/GenericLinkQuality.h"

#include <iterator>
#include <span>

class CConstituentFragment;

// A child path is a row of fragments on one side of a core. It begins with the outermost child and grows towards the
// core; paths that begin alike share their nodes.

// A fragment that may come next, and the best that it and all behind it can add to the path.
struct CChildCandidate {
	const CConstituentFragment* Fragment;
	CQualityPair Quality;
};
using CChildCandidates = std::span<const CChildCandidate>; // best first

// The innermost child of a path, which stands for the whole of it.
struct CChildPathNode {
	const CConstituentFragment* Fragment = nullptr;
	const CChildPathNode* Parent = nullptr; // the next child outwards
	CChildCandidates Candidates = {};       // none once the path is at the core
	CQualityPair Quality = {};              // of the path
	std::uint32_t OrderRankMask = 0;        // the order rules that admit the path
	// It continues a chain of conjuncts in one slot; and what Quality holds for that chain.
	bool IsConjunct = false;
	CQuality ChainQuality = {};
};

// The fragments of a path, which may be missing, from the core outwards.
class CPathFragments {
public:
	class CIterator {
	public:
		using value_type = CConstituentFragment;
		using difference_type = std::ptrdiff_t;

		explicit CIterator(const CChildPathNode* node = nullptr) : node(node) {}

		const CConstituentFragment& operator*() const { return *node->Fragment; }
		CIterator& operator++() { return *this = CIterator(node->Parent); }
		CIterator operator++(int) { return std::exchange(*this, CIterator(node->Parent)); }
		bool operator==(const CIterator&) const = default;

	private:
		const CChildPathNode* node;
	};

	explicit CPathFragments(const CChildPathNode* path) : path(path) {}

	CIterator begin() const { return CIterator(path); }
	CIterator end() const { return CIterator(); }

private:
	const CChildPathNode* path;
};

// The paths on both sides of a core. A side without children has none.
struct CChildPaths {
	const CChildPathNode* Left = nullptr;
	const CChildPathNode* Right = nullptr;
};

// Where the next sequence of children will come from.
enum class TNextSequence { None, FirstPaths, NewLeftPath, NewRightPath, QueuedPair };

struct CSequenceForecast {
	TNextSequence Kind = TNextSequence::None;
	CQuality Quality = ImpossibleQuality; // at best
};
