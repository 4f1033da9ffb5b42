#pragma once

#include "syntax/links/NonTreeLink.h"

class CLinkSetVariantNode;
class CNonTreeLinksGenerator;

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

// A family of link sets, its variants: each has the node's own link and, for every choice, a variant of one of the
// alternatives. The best one takes the first alternative everywhere. Nodes belong to the heap of the sentence.
class CLinkSetVariantNode : public CManaged {
public:
	static constexpr int NoChoice = -1;

	CQuality BestQuality;
	CQuality SecondQuality = ImpossibleQuality;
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
	const CNonTreeLinksGenerator* Generator;

	explicit CLinkSetVariantNode(const CNonTreeLinksGenerator& generator, CBaseNonTreeLink* link = nullptr)
		: Link(link), Generator(&generator)
	{
	}
	// A new node with the same lists of alternatives; neither split nor preferred.
	static CLinkSetVariantNode* CopyFrom(const CLinkSetVariantNode& source);

	// It stands for no link at all.
	bool IsEmpty() const { return Link == nullptr && Choices.empty(); }

	// ---- Building

	// False, and nothing is added, when no alternative has a link.
	bool AddChoice(std::span<CLinkSetVariantNode* const> alternatives);
	// Sorts the alternatives, drops the hopeless ones and the choices that give nothing, and updates the rest.
	void Normalize();
	void UpdateQuality();
	void UpdateMandatoryChoices();
	// For a finished root: puts the choices that concern one subtree under a node of their own.
	void GroupChoicesBySubtree();

	// ---- Drawing sets, best first

	// Appends those of its best variant.
	void CollectBestLinks(CBaseNonTreeLinks& links) const;
	// Two nodes that divide its variants between them, or none; made once.
	struct CSplit {
		CLinkSetVariantNode* Best = nullptr;
		CLinkSetVariantNode* Rest = nullptr;
	};
	CSplit Split();
	// Later splits vary the links below these constituents first.
	void MarkPreferredSubtrees(std::span<CPreciseConstituent* const> constituents);
};

// Best first, in the same cells.
void SortAlternatives(CLinkSetAlternative& head);
