#pragma once

#include "syntax/collocations/CollocationMatchState.h"

// Deals the child items of an item out to the slots of its word.
//
// Each filler is the first item that fits it, or stays free. Where the fillers of a slot differ in that, the slot is
// ambiguous, and the word matches if some choice in these slots leaves no obligatory item out, no child free that must
// not be, and conjuncts in their order.
class CChildrenMatcher {
public:
	// Adds the matches of all choices that succeed.
	static bool Match(CMatchState& state, const CCollocationItem& item, CPreciseConstituent& word,
	                  CPreciseItemMatches& matches);

private:
	// Beyond so many choices every slot takes its first item.
	static constexpr int MaxCombinationCount = 4096;

	enum class TList : bool { Primary, Additional };
	struct CCandidate {
		CPreciseFillerLink* Filler;
		const CCollocationItem* Item = nullptr; // none for a free filler
		TList List = TList::Primary;
		int ChildIndex = -1;
		const CPreciseItemMatches* Below = nullptr;
		// It speaks for all fillers of the slot with the same item, and has not been ruled out.
		bool IsUsable = true;
		bool IsCollected = false;

		// It is the same item as another one, which may be missing, or the next in its list.
		bool Follows(const CCandidate* other) const
		{
			return other != nullptr && other->List == List &&
			       (ChildIndex == other->ChildIndex || ChildIndex == other->ChildIndex + 1);
		}
	};
	struct CSlot {
		int Begin, End; // among the candidates; some slots have none
		CCandidate* Chosen = nullptr;
		bool IsAmbiguous = false;
	};
	enum class TForcing { Failed, Done, DisplacedObligatoryItem };

	CMatchState& state;
	const CCollocationItem& item;
	CPreciseConstituent& word;
	CPreciseItemMatches& matches;
	CShortArray<CCandidate, 8> candidates;
	CShortArray<CSlot, 8> slots;

	CChildrenMatcher(CMatchState& state, const CCollocationItem& item, CPreciseConstituent& word,
	                 CPreciseItemMatches& matches)
		: state(state), item(item), word(word), matches(matches)
	{
	}

	std::span<CCandidate> candidatesOf(const CSlot& slot)
	{
		return {candidates.begin() + slot.Begin, candidates.begin() + slot.End};
	}
	bool hasAmbiguousSlot() const { return std::ranges::any_of(slots, &CSlot::IsAmbiguous); }

	bool prepare();
	bool fillSlot(int slot);
	void tryChildItemsInSlot(TList list, int slot);
	void groupCandidates(CSlot& slot);
	bool mayStayFree(int slot, const CPreciseFillerLink& filler);

	bool forceObligatoryItems();
	TForcing forceItem(const CCollocationItem& child);
	void limitCombinations();

	bool enumerate(int slot);
	bool checkChosen(int slot);
	bool checkFollower(int slot) const;
	bool isConjunctOfEarlierHolder(int slot) const;
	bool finish();
	void collect(int slot);

	bool canBeAbsent(const CCollocationItem& child) const;
	bool canSlotStayEmpty(const CCollocationItem& child, std::uint16_t surfaceSlot) const;
};
