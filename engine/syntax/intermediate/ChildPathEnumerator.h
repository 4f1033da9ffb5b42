#pragma once

#include "foundation/FastStackManager.h"
#include "foundation/HeapQueue.h"
#include "syntax/intermediate/ChildPath.h"
#include "syntax/intermediate/FailedPathCounter.h"

// Finds the child paths of one side of a core, best first, and no more of them than it takes to be fairly sure which is
// the best. It knows nothing about syntax. That is left to its rules:
//   CChildCandidates FirstCandidates;
//   bool CanFollow(node, fragment)  a cheap test of a candidate, before it is queued;
//   bool EvaluateNode(node)         fills in a node that has its fragment and parent, or rejects it;
//   bool IsComplete(node)           the path has come to the core.
//
// A path is built greedily, along the best candidate at each step; of the others only the next best is queued as an
// open entry. The quality of an entry is an estimate, and its path may turn out better or worse. So a built path waits
// until no open entry is left within a window below it.
template <class TRules>
class CChildPathEnumerator : public CManaged {
	// Nodes, and the lists of the rules, stay as long as the enumerator.
	CFastStackManager<576> stackManager;

public:
	static constexpr int MaxBuiltPaths = 16;
	// With so many open entries, the worse half is forgotten.
	static constexpr int MaxOpenEntries = 2000;

	TRules Rules;

	// The rules are made of a memory manager and the arguments.
	template <class... TArguments>
	explicit CChildPathEnumerator(const ChildSequencesGeneratorSettings& settings, TArguments&&... arguments)
		: Rules(stackManager, std::forward<TArguments>(arguments)...), failures(settings)
	{
	}

	// False when there is no path.
	bool Start(CQuality searchWindow)
	{
		// Above 0 not even the best entry would be looked at.
		window = std::min(searchWindow, CQuality());
		if (Rules.FirstCandidates.empty())
			return false;
		pushOpenEntry(nullptr, 0);
		advance();
		return !IsEmpty();
	}

	bool IsEmpty() const { return openQueue.IsEmpty() && builtQueue.IsEmpty(); }

	// What the next path promises.
	CQualityPair GetBestQuality() const
	{
		const CQualityPair built =
			builtQueue.IsEmpty() ? CQualityPair{ImpossibleQuality, ImpossibleQuality} : builtQueue.Peek().Node->Quality;
		if (isReady || openQueue.IsEmpty())
			return built;
		CQualityPair open = openQueue.Peek().Quality;
		if (open.GetValue() > failedBound)
			open.Sum = failedBound - open.Bound;
		return std::pair(built.GetValue(), built.Sum) >= std::pair(open.GetValue(), open.Sum) ? built : open;
	}

	// None when no path keeps that promise; unless the enumerator is empty then, it has a new one.
	const CChildPathNode* GetNext()
	{
		if (!isReady && !openQueue.IsEmpty()) {
			const CQuality promised = openQueue.Peek().GetRank();
			advance();
			if (!isReady || !hasBuiltPathAsGoodAs(promised))
				return nullptr;
		}
		if (builtQueue.IsEmpty())
			return nullptr;
		const CChildPathNode* const path = builtQueue.Pop().Node;
		advance();
		return path;
	}

private:
	struct COpenEntry {
		const CChildPathNode* Parent; // none for a first candidate
		int CandidateIndex;
		CQualityPair Quality;

		CQuality GetRank() const { return Quality.GetValue(); }
	};
	struct CBuiltPath {
		const CChildPathNode* Node;

		CQuality GetRank() const { return Node->Quality.GetValue(); }
	};
	static constexpr int NoCandidate = -1;

	CHeapQueue<COpenEntry> openQueue;
	CHeapQueue<CBuiltPath> builtQueue;
	CQuality window;
	bool isReady = false; // the best built path need not wait
	CFailedPathCounter failures;
	CQuality failedBound = UnsetQuality; // no open entry counts for more

	CChildCandidates candidatesAfter(const CChildPathNode* node) const
	{
		return node != nullptr ? node->Candidates : Rules.FirstCandidates;
	}
	CQuality getBestOpenRank() const { return std::min(openQueue.Peek().GetRank(), failedBound); }
	bool hasBuiltPathAsGoodAs(CQuality quality) const
	{
		return !builtQueue.IsEmpty() && builtQueue.Peek().GetRank() >= quality;
	}
	bool canExpand() const { return !openQueue.IsEmpty() && builtQueue.Size() < MaxBuiltPaths; }

	// Looks for a path within the window below the best entry; and if there is one, for its rivals.
	void advance()
	{
		if (!canExpand())
			return;
		const CQuality wanted = getBestOpenRank() + window;
		do {
			const bool isFound = hasBuiltPathAsGoodAs(wanted);
			if (getBestOpenRank() < (isFound ? builtQueue.Peek().GetRank() + window : wanted)) {
				isReady = isFound;
				return;
			}
			expand(openQueue.Pop());
		} while (canExpand());
		isReady = true;
	}

	void expand(const COpenEntry& entry)
	{
		if (const CChildPathNode* const path = extend(entry.Parent, entry.CandidateIndex)) {
			failures.Reset();
			failedBound = UnsetQuality;
			builtQueue.Push({path});
		} else {
			failedBound = std::min(failedBound, failures.AddFailure(entry.GetRank()));
		}
	}

	// The complete path that goes on with this candidate and then with the best ones; none at a dead end.
	const CChildPathNode* extend(const CChildPathNode* path, int index)
	{
		for (; index != NoCandidate; index = findCandidate(path, 0)) {
			if (const int sibling = findCandidate(path, index + 1); sibling != NoCandidate)
				pushOpenEntry(path, sibling);
			CChildPathNode node = {.Fragment = candidatesAfter(path)[index].Fragment, .Parent = path};
			if (!Rules.EvaluateNode(node))
				return nullptr;
			path = stackManager.template Create<CChildPathNode>(node);
			if (Rules.IsComplete(node))
				return path;
		}
		return nullptr;
	}

	int findCandidate(const CChildPathNode* path, int from) const
	{
		const CChildCandidates candidates = candidatesAfter(path);
		for (int index = from; index < std::ssize(candidates); ++index) {
			if (path == nullptr || Rules.CanFollow(*path, *candidates[index].Fragment))
				return index;
		}
		return NoCandidate;
	}

	void pushOpenEntry(const CChildPathNode* path, int index)
	{
		const CQualityPair quality = candidatesAfter(path)[index].Quality;
		openQueue.Push({path, index, path != nullptr ? Combine(path->Quality, quality) : quality});
		if (openQueue.Size() >= MaxOpenEntries)
			openQueue.KeepBest(MaxOpenEntries / 2);
	}
};
