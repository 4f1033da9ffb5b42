#pragma once

#include "syntax/links/NonTreeLink.h"

class CLinkSetVariantNode;
class CNonTreeLinkTreeIndex;

// A set of links that is worse than this is not worth a structure.
inline constexpr CQuality LowestLinkSetQuality(-51200);

// A cell in the list of the alternatives of a choice, best first. Nodes share such lists and their tails.
struct CLinkSetAlternative : CManaged {
	CLinkSetVariantNode* Node;
	CLinkSetAlternative* Next;

	explicit CLinkSetAlternative(CLinkSetVariantNode& node, CLinkSetAlternative* next = nullptr)
		: Node(&node), Next(next)
	{
	}
};

using CVariantNodes = CArray<CLinkSetVariantNode*>;

// The nodes of a list, and a new list of some nodes; none for none.
using CAlternativeNodes = CShortArray<CLinkSetVariantNode*, 8>;
CAlternativeNodes GetAlternativeNodes(const CLinkSetAlternative& head);
CLinkSetAlternative* MakeAlternatives(std::span<CLinkSetVariantNode* const> nodes);
// Best first, equal ones as they were, in the same cells.
void SortAlternatives(CLinkSetAlternative& head);

// A family of link sets, its variants: each has the node's own link and, for every choice, a variant of one of the
// alternatives. The best one takes the first alternative everywhere. Nodes belong to the heap of the sentence.
class CLinkSetVariantNode : public CManaged {
public:
	static constexpr int NoChoice = -1;

	CQuality BestQuality;
	CQuality SecondQuality = ImpossibleQuality; // so unless it can vary
	// What Split answered.
	CLinkSetVariantNode* BestPart = nullptr;
	CLinkSetVariantNode* RestPart = nullptr;

	CBaseNonTreeLink* Link; // may be missing
	// The lowest constituent above the ends of all its links; only where choices were grouped.
	const CPreciseConstituent* SubtreeConstituent = nullptr;
	CShortArray<CLinkSetAlternative*, 4> Choices;
	CDynamicBitSet MandatoryChoices; // those that give a link in any case
	int SplitChoice = NoChoice;      // where the second variant differs
	bool IsPreferred = false;

	explicit CLinkSetVariantNode(CBaseNonTreeLink* link = nullptr) : Link(link) {}
	// A new node with the same lists of alternatives; neither split nor preferred.
	static CLinkSetVariantNode* CopyFrom(const CLinkSetVariantNode& source);

	// It stands for no link at all.
	bool IsEmpty() const { return Link == nullptr && Choices.empty(); }
	// None of its variants is without a link.
	bool AlwaysHasLink() const { return Link != nullptr || !MandatoryChoices.IsEmpty(); }
	// It has more than one variant.
	bool CanVary() const { return SplitChoice != NoChoice; }

	// ---- Building

	// False, and nothing is added, when all alternatives are empty.
	bool AddChoice(std::span<CLinkSetVariantNode* const> alternatives);
	// Sorts the alternatives, drops the hopeless ones and the choices that give nothing, and updates the rest.
	void Normalize();
	void UpdateQuality();
	void UpdateMandatoryChoices();
	// For a finished root: puts the choices that concern one subtree under a node of their own.
	void GroupChoicesBySubtree(const CNonTreeLinkTreeIndex& tree);

	// ---- Drawing sets, best first

	// Appends those of its best variant.
	void CollectBestLinks(CBaseNonTreeLinks& links) const;
	// Two nodes that divide its variants between them, none unless it can vary; made once.
	struct CSplit {
		CLinkSetVariantNode* Best = nullptr;
		CLinkSetVariantNode* Rest = nullptr;
	};
	CSplit Split();
	// Later splits vary the links below these constituents first.
	void MarkPreferredSubtrees(std::span<CPreciseConstituent* const> constituents);
};

// A child that conjuncts share must be controlled in the same way in all of them. Changes a new tree so that it offers
// no other combinations.
void RunCommonChildPass(CLinkSetVariantNode& root);
