/*
 * Lays out the target items as a tree of realization nodes, each with the source word that fills
 * it or with none if a word has to be created. Every level is completed before its children are
 * entered. On the way, neighbouring conjuncts are noted in pairs, which CheckConjunctionItems
 * later compares with the coordinations in the source, so it has to run after the tree is built.
 */
#include "synthesis/collocations/RealizationTree.h"

#include "dictionary/expressions/Collocation.h"
#include "semantics/structure/LinkEditing.h"

// A linked item will do in place of a class, since the word can then be made as a proform. The
// matcher asks this too, before it lets a source word take over an item.
bool CanCreateConstituentFor(const CCollocationItem& item)
{
	const bool hasMeaning =
		item.GetOwnClass() != UndefinedClass || item.GetClasses().Count() != 0 || item.GetLinkedItem() != nullptr;
	return hasMeaning && item.GetReattachmentSlot() == UndefinedSemanticSlot && !item.IsNeverCreated();
}

bool CRealizationTreeBuilder::buildRealizationTree(CRealizationNode& node)
{
	int number = 0;
	for (const CCollocationItem& item : node.Item->GetChildren()) {
		if (!addChildNodes(node, item, number++))
			return false;
	}

	CArray<CSiblingPair> neighbours;
	CRealizationNode* previous = nullptr;
	for (const auto& child : node.Children) {
		// The number belongs to the item, not the node: with two words for item 0 the nodes are 0,
		// 0, 1, and conjunct 1 is paired with the second. If item 1 got no node, item 2 is not
		// paired with item 0.
		if (previous != nullptr && child->Item->IsConjunct() && child->ItemNumber == previous->ItemNumber + 1) {
			child->HeadNode = previous;
			neighbours.push_back({previous, child.get()});
		}
		// A shared node is not entered, since what lies below it is built at the earlier one.
		if (child->SharedNode == nullptr && !buildRealizationTree(*child))
			return false;
		previous = child.get();
	}
	pairSiblings(neighbours);
	return true;
}

// Whether the item is provided for, or needs no word.
bool CRealizationTreeBuilder::addChildNodes(CRealizationNode& parent, const CCollocationItem& item, int number)
{
	// An item comes up again if its parent was matched by several words. Its own source words can
	// be used only once, so a second time is refused.
	CRealizationNode* const earlier = findNodeOf(item);
	if (const CItemMatch* const source = variant.FindSourceOf(item)) {
		if (earlier != nullptr)
			return false;
		for (const CItemMatchVariant& word : source->Variants)
			addNode(parent, item, number, &GetConstituentById(nodes, word.ConstituentID));
		return true;
	}
	if (addReattachedNodes(parent, item, number) || item.IsNeverCreated())
		return true;
	if (!CanCreateConstituentFor(item))
		return !item.IsObligatory();
	// A created word may serve both parents if they are joined, the earlier one as head. With
	// three parents each shares with the one before, which is why findNodeOf returns the last
	// node.
	if (earlier != nullptr && !areParentsConjoined(parent, *earlier->Parent))
		return false;
	addNode(parent, item, number, nullptr).SharedNode = earlier;
	return true;
}

// Takes what fills the item's slot in the meaning of the whole, unless it stands for another item.
bool CRealizationTreeBuilder::addReattachedNodes(CRealizationNode& parent, const CCollocationItem& item, int number)
{
	const std::uint16_t slot = item.GetReattachmentSlot();
	if (slot == UndefinedSemanticSlot)
		return false;
	bool isFound = false;
	for (const CConstituentChild& entry : constituent.Children) {
		// A child that is already used in the tree is passed over, so two items with the same slot
		// do not both get it. If none is left, an obligatory item fails in addChildNodes, as no
		// word can be created for a slot.
		if (entry.SemanticSlot != slot || variant.IsTaken(entry.Child->ID) || variant.Root.Uses(*entry.Child))
			continue;
		addNode(parent, item, number, entry.Child);
		isFound = true;
	}
	return isFound;
}

CRealizationNode& CRealizationTreeBuilder::addNode(CRealizationNode& parent, const CCollocationItem& item, int number,
                                                   CConstituent* source)
{
	CRealizationNode& node = *parent.Children.emplace_back(std::make_unique<CRealizationNode>());
	node.Parent = &parent;
	node.Item = &item;
	node.ItemNumber = number;
	node.SourceConstituent = source;
	// The parent owns the node. This pointer stays good when the list of children grows, because
	// only the owning pointers move.
	madeNodes.push_back(&node);
	return node;
}

// The last one; may be missing.
CRealizationNode* CRealizationTreeBuilder::findNodeOf(const CCollocationItem& item) const
{
	const auto found = std::ranges::find(madeNodes.rbegin(), madeNodes.rend(), &item, &CRealizationNode::Item);
	return found != madeNodes.rend() ? *found : nullptr;
}

bool CRealizationTreeBuilder::areParentsConjoined(const CRealizationNode& node, const CRealizationNode& earlier) const
{
	return node.Parent == earlier.Parent &&
	       std::ranges::any_of(structure.ConjunctionLinks, [&](const CSemanticStructureConjunctionLink& link) {
			   return link.Head == earlier.SourceConstituent && link.Conjunct == node.SourceConstituent;
		   });
}

// Each conjunct with all that follow it in its chain.
void CRealizationTreeBuilder::pairSiblings(std::span<const CSiblingPair> neighbours)
{
	// The neighbours A-B, B-C and D-E give the pairs A-B, A-C, B-C and D-E.
	for (std::size_t i = 0; i < neighbours.size(); ++i) {
		siblingPairs.push_back(neighbours[i]);
		for (std::size_t k = i + 1; k < neighbours.size() && neighbours[k].Head == neighbours[k - 1].Conjunct; ++k)
			siblingPairs.push_back({neighbours[i].Head, neighbours[k].Conjunct});
	}
}

bool CRealizationTreeBuilder::CheckConjunctionItems() const
{
	using CLink = CSemanticStructureConjunctionLink;
	return std::ranges::none_of(siblingPairs, [this](const CSiblingPair& pair) {
		CConstituent *const head = pair.Head->SourceConstituent, *const conjunct = pair.Conjunct->SourceConstituent;
		if (head == nullptr || conjunct == nullptr)
			return false;
		bool isTurnedRound = false;
		// Starts at the later word and follows the source links down to its conjuncts. If that
		// leads to the earlier word, the source has the two the other way round and the variant is
		// refused.
		LinkEditing::ForEachLinkAlong(structure.ConjunctionLinks, conjunct, &CLink::Head, &CLink::Conjunct,
		                              [&](const CLink& link) { isTurnedRound |= link.Conjunct == head; });
		return isTurnedRound;
	});
}
