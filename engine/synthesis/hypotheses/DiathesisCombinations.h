#pragma once

#include "base/ShortArray.h"
#include "dictionary/forms/OrderRule.h"
#include "synthesis/hypotheses/ChildDiathesisVariant.h"

// Which slots the children of one constituent can fill together.
struct CSlotCompatibility {
	// For each child, all that it's coordinated with.
	CArray<CDynamicBitSet> Conjuncts;
	// The order rules that are left to the parent; the paradigm may be missing.
	const CCommunicativeParadigm* OrderRules = nullptr;
	TOrderRuleMask AllowedOrderRules = 0;
	bool IsEmergency = false; // then everything goes together
	CQuality ConjunctPenalty; // for conjuncts in different slots

	bool AreConjuncts(int child, int other) const { return Conjuncts[child].Contains(other); }
	// Whether an order rule has a place for the slot at all.
	bool HasPlace(const CSurfaceSlot& slot) const;

	// The order of the two counts, for conjuncts.
	bool AreCompatible(const CChildDiathesisVariant& variant, const CChildDiathesisVariant& other) const;
	bool CanFillBoth(const CChildDiathesisVariant& variant, const CChildDiathesisVariant& other) const;
	CQuality GetPairPenalty(const CChildDiathesisVariant& variant, const CChildDiathesisVariant& next) const;

private:
	bool canBeCoordinated(const CSurfaceSlotInstance& slot, const CSurfaceSlotInstance& other) const;
	bool haveCommonSide(std::uint16_t slot, std::uint16_t other) const;
};

// Gives each child of a constituent one of its variants, the best combination first.
//
// Every variant knows how good the best combination is that goes on from it, so the search follows the best
// continuations straight to the last child. The second best of each step wait in a queue. Only neighbours are compared
// beforehand: a combination may still fail on its way, and the next one is asked for.
class CDiathesisCombinations {
public:
	using CVariants = CDeque<CChildDiathesisVariant>; // they don't move when others are added

	class IParent {
	public:
		// Whether its forms can have these slots together.
		virtual bool AcceptsSlots(std::span<const CSlotVariant* const> slots) const = 0;
		// Adds what a deferred variant stands for.
		virtual void ExpandVariant(const CChildDiathesisVariant& deferred, CVariants& variants) = 0;

	protected:
		~IParent() = default;
	};

	CDiathesisCombinations(int childCount, IParent& parent) : parent(parent), children(childCount)
	{
		root.IsDeferred = true; // it goes together with everything
	}

	CSlotCompatibility Compatibility;
	CQuality ForcedCombinationPenalty;
	bool IsExpansionAllowed = true;

	// Fill in the variants of the last child, join it, and so on to the first one. False when no variant of the child
	// can be completed.
	CVariants& GetVariants(int child) { return children[child]; }
	bool JoinChild(int child);

	// False when this combination failed, or had to wait for the expansion of a variant. There may be others.
	bool GetNext(CChildDiathesis& combination);
	bool IsExhausted() const { return isStarted && queuedNodeCount == static_cast<int>(nodes.size()) && queue.empty(); }

private:
	static constexpr int NoNode = -1;

	// A variant on the way to a combination.
	struct CNode {
		CChildDiathesisVariant* Variant;
		int Previous;
		int Index; // among the continuations of the previous one
		CQuality QualityBefore;
		CQuality QualityBehind;
	};
	// The continuation that follows that of a node. The latest of equal ones comes first.
	struct CAlternative {
		CQuality Quality;
		int Node;

		auto operator<=>(const CAlternative&) const = default;
	};

	IParent& parent;
	CChildDiathesisVariant root; // before the first child
	CArray<CVariants> children;
	CVariants forcedVariants;

	bool isStarted = false;
	CArray<CNode> nodes;
	int queuedNodeCount = 0;
	CArray<int> lastNodes; // with the last continuation of their lists, which may still grow
	bool haveListsGrown = false;
	CArray<CAlternative> queue; // a heap

	void normalize(CVariants& variants) const;
	void joinToNext(CChildDiathesisVariant& variant);
	void addContinuation(CChildDiathesisVariant& variant, CChildDiathesisVariant& next) const;

	CChildDiathesisVariant& variantOf(int node) { return node == NoNode ? root : *nodes[node].Variant; }
	bool isExcluded(int node) const;
	void queueAlternatives();
	void queueAlternative(int index);
	int findNextPath();
	int followPath(int previous, int index);
	bool fitsBehindPrevious(int node) const;
	bool expandDeferred(const CChildDiathesis& combination);
	void expand(const CChildDiathesisVariant& deferred);
	bool isAccepted(const CChildDiathesis& combination) const;
};
