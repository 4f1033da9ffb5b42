// A family of trees is divided in two at the slot where its next tree differs from the best: one copy keeps the head
// there, the other one gets the rest. They share all lists, and tails of lists, that they don't change.

#include "syntax/precise/PreciseConstituent.h"

#include "syntax/precise/FillerListBuilder.h"

namespace {

using CVariantSplit = CPreciseConstituent::CSplit;

// Only the list of this one slot is replaced; the source keeps its own. The prepared slot variants
// belonged to the old fillers, so the copy has to prepare them anew.
CPreciseConstituent* copyWithFillers(const CPreciseConstituent& source, int slot, CPreciseFillerLink* fillers)
{
	CPreciseConstituent* const copy =
		CPreciseConstituent::ConstructCopy(source, CPreciseConstituent::TFillerLists::Shared);
	copy->Children[slot].FillerVariants = fillers;
	copy->AreSlotVariantsPrepared = false;
	return copy;
}

CVariantSplit splitBehindHead(const CPreciseConstituent& whole, int slot)
{
	// Fillers a, b, c become a copy of a in one tree and the original b, c in the other. The head
	// is copied because the original still leads to b.
	const CPreciseFillerLink& head = whole.Children[slot].Head();
	if (head.Next == nullptr)
		return {};
	return {copyWithFillers(whole, slot, head.Copy()), copyWithFillers(whole, slot, head.Next)};
}

CVariantSplit splitBySemanticSlotOfHead(const CPreciseConstituent& whole, int slot)
{
	const CPreciseChildSlot& divided = whole.Children[slot];
	if (divided.FindOtherSemanticSlot() == nullptr)
		return {};
	CFillerListBuilder likeHead, others;
	// The links are copied because the originals stay chained in the shared list. Order is kept on
	// both sides: semantic slots S, T, S give S, S to the first tree and T to the second.
	for (const CPreciseFillerLink& link : divided.Fillers())
		(link.SemanticSlot == divided.Head().SemanticSlot ? likeHead : others).Append(*link.Copy());

	CVariantSplit split = {copyWithFillers(whole, slot, likeHead.Finish()),
	                       copyWithFillers(whole, slot, others.Finish())};
	// A copy in which nothing goes together stays as it is, and never counts as checked.
	bool isHeadOfNextChanged = false;
	// Only the report on the best copy reaches Differ; the one on the next copy is dropped.
	split.Best->FilterConflictingSemanticSlots(CPreciseConstituent::TFillerLists::Shared, slot, split.Differ);
	split.Next->FilterConflictingSemanticSlots(CPreciseConstituent::TFillerLists::Shared, slot, isHeadOfNextChanged);
	return split;
}

// Before its equals. The list itself is left as it is.
CPreciseFillerLink* mergeIntoRankedList(CPreciseFillerLink& added, CPreciseFillerLink* list)
{
	CFillerListBuilder merged;
	// The list must run from the highest key down. With keys 9, 7, 7, 4 and an added 7, only the 9
	// is copied; the added link follows, and the original 7, 7, 4 become the shared tail.
	for (; list != nullptr && list->GetRankingKey() > added.GetRankingKey(); list = list->Next)
		merged.Append(*list->Copy());
	merged.Append(added);
	return merged.Finish(list);
}

CVariantSplit splitInsideHead(const CPreciseConstituent& whole, int slot)
{
	const CPreciseFillerLink& head = whole.Children[slot].Head();
	const CVariantSplit ofChild = head.Child->SplitBestAndNext();
	if (ofChild.Best == nullptr)
		return {};
	// The first tree keeps just the head with its child's best variant. The child's next variant
	// competes with the other fillers in the second tree, so it must be ranked among them again.
	return {copyWithFillers(whole, slot, head.CopyWithChild(*ofChild.Best)),
	        copyWithFillers(whole, slot, mergeIntoRankedList(*head.CopyWithChild(*ofChild.Next), head.Next)),
	        ofChild.Differ};
}

bool isSecondFillerNext(const CPreciseFillerLink& head)
{
	// Compares the second filler with the head whose child has taken its own next tree. With a
	// link of -1 and a next subtree of -5 the head falls to -6, so a second filler at -4 comes
	// first. On a tie the second filler wins, which spares the recursion.
	return head.Next != nullptr &&
	       head.Next->GetRankingKey() >= head.LinkQuality.Total() + head.Child->NextSubtreeQuality;
}

CVariantSplit splitAtSlot(const CPreciseConstituent& whole, int slot)
{
	switch (whole.Children[slot].PossibleStep) {
	case TPossibleStep::Any:
		return isSecondFillerNext(whole.Children[slot].Head()) ? splitBehindHead(whole, slot)
		                                                       : splitInsideHead(whole, slot);
	case TPossibleStep::Nonrecursive:
		return splitBehindHead(whole, slot);
	case TPossibleStep::ToDifferentSemanticSlot:
		return splitBySemanticSlotOfHead(whole, slot);
	case TPossibleStep::None:
		return {};
	}
	GenerateInternalError("a slot has an unknown step");
}

} // namespace

CPreciseConstituent::CSplit CPreciseConstituent::SplitBestAndNext()
{
	// The division is made once. Later calls get the same two trees, so parents that share this
	// child share its variants too.
	if (BestVariant != nullptr)
		return {BestVariant, NextVariant, VariantsDiffer};
	if (Children.empty())
		return {};
	Verify(NextVariantSlot != NoSlot, "a constituent is split before its state is known");
	CSplit split = splitAtSlot(*this, NextVariantSlot);
	// Nothing is stored when no division is possible, so another call would try again.
	if (split.Best == nullptr)
		return {};

	// Both copies need their state before their qualities are compared, and before they can be
	// divided in turn.
	split.Best->UpdateChildrenState();
	split.Next->UpdateChildrenState();
	// The new state may reverse the expected order. The trees then change places and count as
	// differing; on a tie they stay as they are.
	if (split.Best->BestSubtreeQuality < split.Next->BestSubtreeQuality)
		split = {.Best = split.Next, .Next = split.Best, .Differ = true};
	BestVariant = split.Best;
	NextVariant = split.Next;
	VariantsDiffer = split.Differ;
	return split;
}
