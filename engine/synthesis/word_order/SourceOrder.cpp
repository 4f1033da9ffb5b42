/*
 * Puts the children of each node in the order in which their words stood in the source text, and
 * then corrects that order where one child has to precede another. A subtree is represented by the
 * mean position of its words. The required pairs come from conjunction links and from links of
 * shared children, and an order is repaired in passes until no pair is violated. Orders are lists
 * of present child indexes, so they must be repaired before the children are rearranged.
 */
#include "synthesis/word_order/SourceOrder.h"

#include "semantics/structure/LinkEditing.h"

namespace {

// The first child must stand before the second.
struct CPrecedencePair {
	int First;
	int Second;

	bool operator==(const CPrecedencePair&) const = default;
};
using CPrecedencePairs = CShortArray<CPrecedencePair, 10>;

int getSourcePositionOfWord(const CConstituent& node)
{
	if (!node.TextInfo || node.TextInfo->Word.Begin == CSourceTextSpan::NoPosition)
		return NoSourcePosition;
	const CSourceTextSpan& word = node.TextInfo->Word;
	// An empty span has no extent to stand for, so the beginning of the node's range is taken
	// instead.
	return word.Begin != word.End ? word.Begin : node.TextInfo->RangeBegin;
}

struct CSourcePositions {
	// Wide enough that many positions of a long text don't overflow before the division.
	std::int64_t Sum = 0;
	int Count = 0;

	void AddSubtree(const CConstituent& node)
	{
		if (const int position = getSourcePositionOfWord(node); position != NoSourcePosition) {
			Sum += position;
			++Count;
		}
		for (const CConstituentChild& entry : node.Children)
			AddSubtree(*entry.Child);
	}
};

// Whether one must already stand before another, over any number of pairs.
bool IsPrecedenceReachable(int from, int to, const CPrecedencePairs& pairs)
{
	CDynamicBitSet reached;
	reached.Add(from);
	// Each round adds whatever the pairs lead to from the children reached so far. It ends when
	// the target is reached or a round adds nothing, so cycles do no harm.
	for (bool isGrowing = true; isGrowing && !reached.Contains(to);) {
		isGrowing = false;
		for (const CPrecedencePair& pair : pairs) {
			if (reached.Contains(pair.First) && !reached.Contains(pair.Second)) {
				reached.Add(pair.Second);
				isGrowing = true;
			}
		}
	}
	return reached.Contains(to);
}

CPrecedencePairs collectPrecedencePairs(const CSemanticStructure& structure, const CConstituent& node)
{
	CPrecedencePairs pairs;
	for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks) {
		if (link.Head->Parent == &node && link.Conjunct->Parent == &node)
			pairs.push_back({link.Head->GetIndexInParent(), link.Conjunct->GetIndexInParent()});
	}
	for (const CSemanticStructureNonTreeLink& link : structure.CommonChildLinks) {
		const CConstituent* const controller = LinkEditing::FindBranch(&node, link.Controller);
		const CConstituent* const proform = LinkEditing::FindBranch(&node, link.Proform);
		// When both ends lie in the same child, the order of this node's children can't separate
		// them.
		if (controller == nullptr || proform == nullptr || controller == proform)
			continue;
		const CPrecedencePair pair = {controller->GetIndexInParent(), proform->GetIndexInParent()};
		// A pair that would close a circle is dropped, or the repair could never settle. With 0
		// before 1 and 1 before 2 already known, a link that wants 2 before 0 is ignored.
		// Conjunction pairs are collected first and so take precedence.
		if (std::ranges::find(pairs, pair) == pairs.end() && !IsPrecedenceReachable(pair.Second, pair.First, pairs))
			pairs.push_back(pair);
	}
	return pairs;
}

// Moves children that must stand before an earlier one to its place. Answers whether there were any.
bool repairPrecedence(CArray<int>& order, const CPrecedencePairs& pairs)
{
	bool hasMoved = false;
	for (auto place = order.begin(); place != order.end(); ++place) {
		// One pass may not be enough. With the pairs 0 before 1 and 1 before 2, the order 2 0 1
		// becomes 1 2 0 in the first pass and 0 1 2 in the second; a third finds nothing to move.
		for (auto later = place + 1; later != order.end(); ++later) {
			if (std::ranges::find(pairs, CPrecedencePair{*later, *place}) != pairs.end()) {
				std::rotate(place, later, later + 1);
				hasMoved = true;
			}
		}
	}
	return hasMoved;
}

} // namespace

int GetAverageSourcePosition(const CConstituent& node)
{
	CSourcePositions positions;
	positions.AddSubtree(node);
	return positions.Count != 0 ? static_cast<int>(positions.Sum / positions.Count) : NoSourcePosition;
}

void EnforcePrecedencePairs(CArray<int>& order, const CSemanticStructure& structure, const CConstituent& node)
{
	Verify(static_cast<int>(order.size()) == node.ChildCount(), "an order must name all children");
	const CPrecedencePairs pairs = collectPrecedencePairs(structure, node);
	// As many passes may move something as there are pairs; one more means that the pairs
	// contradict each other or the repair runs in circles.
	for (int pass = 0; repairPrecedence(order, pairs); ++pass)
		Verify(pass < pairs.size(), "the order of children doesn't settle");
}

void SynthesizeInitialOrder(const CSemanticStructure& structure, CConstituent& node)
{
	for (const CConstituentChild& entry : node.Children)
		SynthesizeInitialOrder(structure, *entry.Child);
	if (node.ChildCount() < 2)
		return;

	CArray<int> positions, order;
	for (int i = 0; i < node.ChildCount(); ++i) {
		positions.push_back(GetAverageSourcePosition(node.GetChild(i)));
		// Equal positions keep their present order, as the new index goes behind its equals.
		// Positions 7, none, 3, 7 give the order 2 0 3 1: the child without a position has the
		// greatest value and ends up last.
		order.insert(std::ranges::upper_bound(order, positions[i], {}, [&](int child) { return positions[child]; }), i);
	}
	EnforcePrecedencePairs(order, structure, node);
	node.ArrangeChildren({}, order, {});
}
