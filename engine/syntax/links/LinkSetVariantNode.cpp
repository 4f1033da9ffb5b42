/*
 * Keeps many sets of links as a tree: a node has a link or none, and for each of its choices a
 * list of alternative nodes. Once the lists are sorted, the heads taken together give the best
 * set, and Split divides the variants into a part that keeps the best and a part with the rest.
 * Nodes are normalized from the bottom up, since each reads the qualities of those below, and
 * before they are split.
 */
#include "syntax/links/LinkSetVariantNode.h"

// --- Lists of alternatives

CAlternativeNodes GetAlternativeNodes(const CLinkSetAlternative& head)
{
	CAlternativeNodes nodes;
	for (const CLinkSetAlternative* cell = &head; cell != nullptr; cell = cell->Next)
		nodes.push_back(cell->Node);
	return nodes;
}

CLinkSetAlternative* MakeAlternatives(std::span<CLinkSetVariantNode* const> nodes)
{
	CLinkSetAlternative* head = nullptr;
	// Each new cell goes in front, so the nodes are taken from the last to the first. With no
	// nodes the list is null.
	for (CLinkSetVariantNode* const node : std::views::reverse(nodes))
		head = new CLinkSetAlternative(*node, head);
	return head;
}

void SortAlternatives(CLinkSetAlternative& head)
{
	CAlternativeNodes nodes = GetAlternativeNodes(head);
	if (std::ranges::is_sorted(nodes, std::greater(), &CLinkSetVariantNode::BestQuality))
		return;
	std::ranges::stable_sort(nodes, std::greater(), &CLinkSetVariantNode::BestQuality);
	CLinkSetAlternative* cell = &head;
	// The nodes move while the cells stay, so whoever holds the head sees the new order.
	for (CLinkSetVariantNode* const node : nodes)
		std::exchange(cell, cell->Next)->Node = node;
}

namespace {

// None when no link is left. The list may be shared, so a shorter one is made of new cells.
CLinkSetAlternative* dropHopelessAlternatives(CLinkSetAlternative& sorted)
{
	CAlternativeNodes nodes = GetAlternativeNodes(sorted);
	const int countBefore = nodes.size();
	// The worst stand last, so the cut can stop at the first that is good enough. One alternative
	// stays, however bad.
	while (nodes.size() > 1 && nodes.back()->BestQuality < LowestLinkSetQuality)
		nodes.pop_back();
	if (std::ranges::all_of(nodes, &CLinkSetVariantNode::IsEmpty))
		return nullptr;
	return nodes.size() == countBefore ? &sorted : MakeAlternatives(nodes);
}

bool canChoiceVary(const CLinkSetAlternative& choice) { return choice.Next != nullptr || choice.Node->CanVary(); }

// Whether the second variant of a choice comes from the next alternative, and not from within the first.
bool variesByNextAlternative(const CLinkSetAlternative& choice)
{
	// Let the first alternative have 10 at best and 7 as its second. A next one of 8 comes before
	// that 7, and the loss is 2; a next one of 6 doesn't, and the loss is 3.
	return choice.Next != nullptr &&
	       (!choice.Node->CanVary() || choice.Next->Node->BestQuality >= choice.Node->SecondQuality);
}

// The choice must be able to vary.
CQuality getLossOfSecondVariant(const CLinkSetAlternative& choice)
{
	return choice.Node->BestQuality -
	       (variesByNextAlternative(choice) ? choice.Next->Node->BestQuality : choice.Node->SecondQuality);
}

// Preferred choices vary first; of equal rank, the one that loses least by it.
bool shouldVaryEarlier(const CLinkSetAlternative& choice, const CLinkSetAlternative& other)
{
	if (choice.Node->IsPreferred != other.Node->IsPreferred)
		return choice.Node->IsPreferred;
	return getLossOfSecondVariant(choice) < getLossOfSecondVariant(other);
}

CLinkSetVariantNode* copyWithSplitChoice(const CLinkSetVariantNode& source, CLinkSetAlternative& alternatives)
{
	CLinkSetVariantNode* const copy = CLinkSetVariantNode::CopyFrom(source);
	copy->Choices[source.SplitChoice] = &alternatives;
	// The new list changes the best and second qualities, and perhaps which choice is to vary
	// next.
	copy->UpdateQuality();
	return copy;
}

} // namespace

// --- Building

CLinkSetVariantNode* CLinkSetVariantNode::CopyFrom(const CLinkSetVariantNode& source)
{
	auto* const copy = new CLinkSetVariantNode(source);
	// With the parts of the source still in place, Split would return those instead of dividing
	// the copy.
	copy->BestPart = copy->RestPart = nullptr;
	copy->IsPreferred = false;
	return copy;
}

bool CLinkSetVariantNode::AddChoice(std::span<CLinkSetVariantNode* const> alternatives)
{
	if (std::ranges::all_of(alternatives, &CLinkSetVariantNode::IsEmpty))
		return false;
	CAlternativeNodes distinct;
	bool hasEmpty = false;
	for (CLinkSetVariantNode* const node : alternatives) {
		// Only the first empty alternative is kept, as a second would give the same sets again:
		// empty, A, empty, B becomes empty, A, B. Sorting is left to Normalize.
		if (!node->IsEmpty() || !std::exchange(hasEmpty, true))
			distinct.push_back(node);
	}
	Choices.push_back(MakeAlternatives(distinct));
	return true;
}

void CLinkSetVariantNode::Normalize()
{
	// Going backwards, an erased choice shifts only those already done.
	for (int i = Choices.size(); i-- > 0;) {
		SortAlternatives(*Choices[i]);
		Choices[i] = dropHopelessAlternatives(*Choices[i]);
		if (Choices[i] == nullptr)
			Choices.erase(&Choices[i]);
	}
	// Both updates store indices of choices, so they have to follow the last erasure.
	UpdateQuality();
	UpdateMandatoryChoices();
}

void CLinkSetVariantNode::UpdateQuality()
{
	BestQuality = Link != nullptr ? Link->Quality.Total() : CQuality();
	SplitChoice = NoChoice;
	// With a link of 1 and heads of 5 and 3 the best is 9. If the choices lose 2 and 1 by varying,
	// the second one is split and the second quality is 8. If only the first is preferred, that
	// one is split and the second quality is 7.
	for (int i = 0; i < Choices.size(); ++i) {
		const CLinkSetAlternative& choice = *Choices[i];
		BestQuality += choice.Node->BestQuality;
		if (canChoiceVary(choice) && (SplitChoice == NoChoice || shouldVaryEarlier(choice, *Choices[SplitChoice])))
			SplitChoice = i;
	}
	SecondQuality = CanVary() ? BestQuality - getLossOfSecondVariant(*Choices[SplitChoice]) : ImpossibleQuality;
}

void CLinkSetVariantNode::UpdateMandatoryChoices()
{
	MandatoryChoices.Clear();
	for (int i = 0; i < Choices.size(); ++i) {
		// One alternative that can go without a link is enough to make the choice optional.
		if (std::ranges::all_of(GetAlternativeNodes(*Choices[i]), &CLinkSetVariantNode::AlwaysHasLink))
			MandatoryChoices.Add(i);
	}
}

// --- Drawing sets

void CLinkSetVariantNode::CollectBestLinks(CBaseNonTreeLinks& links) const
{
	if (Link != nullptr)
		links.push_back(Link);
	for (const CLinkSetAlternative* const choice : Choices)
		choice->Node->CollectBestLinks(links);
}

CLinkSetVariantNode::CSplit CLinkSetVariantNode::Split()
{
	// The parts are kept, so a node shared by several trees is divided once. A node that can't
	// vary gives two nulls.
	if (BestPart != nullptr || !CanVary())
		return {BestPart, RestPart};

	const CLinkSetAlternative& choice = *Choices[SplitChoice];
	CLinkSetVariantNode* best = choice.Node;
	CLinkSetAlternative* rest = choice.Next;
	if (!variesByNextAlternative(choice)) {
		// The variation lies within the first alternative. If that divides into a1 and a2 and is
		// followed by B, the best part takes a1 and the rest takes a2, then B.
		const CSplit inner = choice.Node->Split();
		Verify(inner.Rest != nullptr, "a choice of links that was to vary doesn't");
		best = inner.Best;
		rest = new CLinkSetAlternative(*inner.Rest, choice.Next);
	}
	// Choices of a or b and of c or d, split at the first, become a with c or d, and b with c or
	// d. No set is lost or doubled, and the best part may itself be split further.
	const CSplit parts = {copyWithSplitChoice(*this, *new CLinkSetAlternative(*best)),
	                      copyWithSplitChoice(*this, *rest)};
	BestPart = parts.Best;
	RestPart = parts.Rest;
	return parts;
}

void CLinkSetVariantNode::MarkPreferredSubtrees(std::span<CPreciseConstituent* const> constituents)
{
	if (SubtreeConstituent == nullptr)
		return;
	for (const CLinkSetAlternative* const choice : Choices) {
		// Only the head of each choice is visited, so a preference comes up from the best
		// alternatives and not from the others.
		choice->Node->MarkPreferredSubtrees(constituents);
		IsPreferred |= choice->Node->IsPreferred;
	}
	// Originals are compared, so a different constituent with the same original also matches.
	IsPreferred |= std::ranges::count(constituents, SubtreeConstituent->OriginalConstituent,
	                                  &CPreciseConstituent::OriginalConstituent) > 0;
	// The order in which choices vary depends on the marks just set below, so the split has to be
	// chosen anew.
	if (IsPreferred)
		UpdateQuality();
}
