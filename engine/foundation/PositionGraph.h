#pragma once

#include "base/ShortArray.h"

#include <bit>
#include <memory>

// The next position that no path from here avoids, whatever keeps the arcs: forEachEnd(position, add) calls add with
// the ends of all that begin at a position.
template <class TForEachEnd>
int FindWherePathsMeet(int position, TForEachEnd forEachEnd)
{
	// Ends of the paths so far, ascending. Once a single one is left behind the cursor, all paths have met there.
	CShortArray<int, 100> ends;
	ends.push_back(position);
	for (int cursor = 0; cursor < ends.size(); ++cursor) {
		const int begin = ends[cursor];
		if (begin > position && cursor == ends.size() - 1)
			return begin;
		forEachEnd(begin, [&ends](int end) {
			const int* place = std::lower_bound(ends.begin(), ends.end(), end);
			if (place == ends.end() || *place != end)
				ends.insert(place, end);
		});
	}
	GenerateInternalError("the paths from a position never meet again");
}

// A graph over the positions of a text: the engine keeps its alternatives on it. An arc covers the text from its Begin
// to its End, so every path is one way to cover a stretch of the text. Where an arc begins or ends there is a node.
//
// The graph owns its arcs. Arcs are walked position by position, in the order in which they were added. Positions must
// lie inside the graph; it is sized before arcs come.
template <class TArc>
class CGLD : public CManaged {
public:
	using CArcs = CShortArray<TArc*, 2>;
	struct CNode : CManaged {
		CArcs Incoming;
		CArcs Outgoing;
	};

	explicit CGLD(int begin) : first(begin) { slots.push_back(nullptr); }
	virtual ~CGLD() { FreeNodesAndArcs(); }
	CGLD(const CGLD&) = delete;
	CGLD& operator=(const CGLD&) = delete;

	int GetBegin() const { return first; }
	int GetEnd() const { return first + static_cast<int>(slots.size()) - 1; }
	void SetEnd(int end);
	void ExtendRange(int begin, int end);

	// None where no arc begins or ends.
	const CNode* GetNode(int position) const { return slots[position - first]; }
	const CArcs& GetIncoming(int position) const { return arcsOf(position, &CNode::Incoming); }
	const CArcs& GetOutgoing(int position) const { return arcsOf(position, &CNode::Outgoing); }
	bool HasArc(int begin, int end) const;
	// The next position that no path from here avoids.
	int FindNextCommonNode(int position) const;

	// When adding fails, the graph is as it was and the arc is still the caller's.
	void AddArc(TArc* arc);
	// Keep the arcs that share a begin, or an end, in the order of TArc::GetRank, highest first; of equal ones the
	// newest comes first.
	void AddArcSortedOutgoing(TArc* arc);
	void AddArcSortedIncoming(TArc* arc);
	// Another order of the arcs that share a begin, or an end; it must leave no two of them equal.
	template <class TIsBefore>
	void SortOutgoing(int position, TIsBefore isBefore)
	{
		sortArcs(position, &CNode::Outgoing, isBefore);
	}
	template <class TIsBefore>
	void SortIncoming(int position, TIsBefore isBefore)
	{
		sortArcs(position, &CNode::Incoming, isBefore);
	}
	// The arc belongs to the caller again.
	void DetachArc(TArc* arc);
	void FreeNodesAndArcs();
	// Saves the walk over all of them where their heap is about to be dropped.
	void LeaveNodesAndArcsToHeap() { std::ranges::fill(slots, nullptr); }

private:
	CArray<CNode*> slots;
	int first;

	static inline const CArcs noArcs;

	const CArcs& arcsOf(int position, CArcs CNode::*list) const
	{
		const CNode* node = GetNode(position);
		return node != nullptr ? node->*list : noArcs;
	}
	struct CArcLists {
		CArcs& Outgoing;
		CArcs& Incoming;
	};
	CArcLists makeRoomFor(const TArc* arc);
	static void insertByRank(CArcs& arcs, TArc* arc);
	template <class TIsBefore>
	void sortArcs(int position, CArcs CNode::*list, TIsBefore isBefore);
	void removeFromNode(int position, CArcs CNode::*list, TArc* arc);
};

template <class TArc>
void CGLD<TArc>::SetEnd(int end)
{
	Verify(end >= GetEnd(), "a graph never shrinks");
	slots.resize(end - first + 1);
}

template <class TArc>
void CGLD<TArc>::ExtendRange(int begin, int end)
{
	if (begin < first) {
		slots.insert(slots.begin(), first - begin, nullptr);
		first = begin;
	}
	SetEnd(std::max(end, GetEnd()));
}

template <class TArc>
bool CGLD<TArc>::HasArc(int begin, int end) const
{
	const CArcs& arcs = GetOutgoing(begin);
	return std::any_of(arcs.begin(), arcs.end(), [end](const TArc* arc) { return arc->End == end; });
}

template <class TArc>
int CGLD<TArc>::FindNextCommonNode(int position) const
{
	Verify(position >= GetBegin() && position < GetEnd(), "nothing follows the position");
	return FindWherePathsMeet(position, [this](int from, auto addEnd) {
		for (const TArc* arc : GetOutgoing(from))
			addEnd(arc->End);
	});
}

// The two lists that the arc belongs in; adding it to them can't fail any more.
template <class TArc>
auto CGLD<TArc>::makeRoomFor(const TArc* arc) -> CArcLists
{
	Verify(arc->Begin < arc->End, "an arc must end behind its begin");
	const auto prepare = [](CNode* node, CArcs CNode::*list) -> std::unique_ptr<CNode> {
		if (node == nullptr)
			return std::make_unique<CNode>(); // has room inside itself
		CArcs& arcs = node->*list;
		arcs.reserve(static_cast<int>(std::bit_ceil(arcs.size() + 1u)));
		return nullptr;
	};
	CNode*& begin = slots[arc->Begin - first];
	CNode*& end = slots[arc->End - first];
	std::unique_ptr<CNode> newBegin = prepare(begin, &CNode::Outgoing), newEnd = prepare(end, &CNode::Incoming);
	if (newBegin != nullptr)
		begin = newBegin.release();
	if (newEnd != nullptr)
		end = newEnd.release();
	return {begin->Outgoing, end->Incoming};
}

template <class TArc>
void CGLD<TArc>::AddArc(TArc* arc)
{
	const CArcLists lists = makeRoomFor(arc);
	lists.Outgoing.push_back(arc);
	lists.Incoming.push_back(arc);
}

template <class TArc>
void CGLD<TArc>::AddArcSortedOutgoing(TArc* arc)
{
	const CArcLists lists = makeRoomFor(arc);
	insertByRank(lists.Outgoing, arc);
	lists.Incoming.push_back(arc);
}

template <class TArc>
void CGLD<TArc>::AddArcSortedIncoming(TArc* arc)
{
	const CArcLists lists = makeRoomFor(arc);
	lists.Outgoing.push_back(arc);
	insertByRank(lists.Incoming, arc);
}

template <class TArc>
void CGLD<TArc>::insertByRank(CArcs& arcs, TArc* arc)
{
	const auto isHigher = [](const TArc* other, auto rank) { return other->GetRank() > rank; };
	arcs.insert(std::lower_bound(arcs.begin(), arcs.end(), arc->GetRank(), isHigher), arc);
}

template <class TArc>
template <class TIsBefore>
void CGLD<TArc>::sortArcs(int position, CArcs CNode::*list, TIsBefore isBefore)
{
	if (CNode* node = slots[position - first])
		std::sort((node->*list).begin(), (node->*list).end(), isBefore);
}

template <class TArc>
void CGLD<TArc>::DetachArc(TArc* arc)
{
	removeFromNode(arc->Begin, &CNode::Outgoing, arc);
	removeFromNode(arc->End, &CNode::Incoming, arc);
}

template <class TArc>
void CGLD<TArc>::removeFromNode(int position, CArcs CNode::*list, TArc* arc)
{
	CNode*& node = slots[position - first];
	Verify(node != nullptr, "the arc is not in the graph");
	CArcs& arcs = node->*list;
	const auto place = std::find(arcs.begin(), arcs.end(), arc);
	Verify(place != arcs.end(), "the arc is not in the graph");
	arcs.erase(place);
	if (node->Incoming.empty() && node->Outgoing.empty()) {
		delete node;
		node = nullptr;
	}
}

template <class TArc>
void CGLD<TArc>::FreeNodesAndArcs()
{
	for (CNode*& node : slots) {
		if (node == nullptr)
			continue;
		for (TArc* arc : node->Outgoing)
			delete arc;
		delete node;
		node = nullptr;
	}
}
