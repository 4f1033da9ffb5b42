/*
 * Decides whether the target items of a translation can be filled from the words its source
 * expression matched in the tree, and records the outcome in a variant. Target items are first
 * paired with source matches by likeness, then by position if each side has a single child. The
 * realization tree is built from those pairs, and the source words left over are sorted into
 * dropped and reattached ones. A step that fails ends the evaluation and may leave the variant
 * half filled. The order matters: the builder looks up the pairs, and the sorting skips what is
 * already taken.
 */
#include "synthesis/collocations/CollocationVariantMatcher.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/FreeChildren.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/translations/Translation.h"
#include "synthesis/collocations/RealizationTree.h"

// ==== Questions about items

namespace {

// Otherwise nobody could say which one is meant.
bool hasSingleClassAndSlot(const CCollocationItem& item)
{
	return item.GetClasses().Count() <= 1 && item.GetSurfaceSlots().Count() <= 1 &&
	       std::ranges::all_of(item.GetChildren(), hasSingleClassAndSlot);
}

// The item itself counts as well as all below it: a lexical-only item with one lexical-only child
// gives 2.
int countVariableItems(const CCollocationItem& item)
{
	int count = item.IsLexicalOnly() ? 1 : 0;
	for (const CCollocationItem& child : item.GetChildren())
		count += countVariableItems(child);
	return count;
}

const CCollocationItem* findSingleChild(const CCollocationItem& item)
{
	const auto children = item.GetChildren();
	return children.size() == 1 ? &children.front() : nullptr;
}

// The lists are compared in order and must be equally long, so a target with one class does not
// fit a source with two. A lexical target class fits nothing, whatever stands opposite.
bool haveSameMeanings(const CCollocationItem::CClasses& targets, const CCollocationItem& source)
{
	CCollocationItem::CClasses sources;
	source.GetClasses(sources);
	return std::ranges::equal(targets, sources, [](const CSemanticClass* a, const CSemanticClass* b) {
		return !a->IsLexical() && AreClassesRelated(*a, *b);
	});
}

} // namespace

// ==== The whole

bool CCollocationVariantMatcher::EvaluateVariant(CCollocationVariant& variant, TPurpose purpose) const
{
	const CCollocationItem* const root = translation.GetTargetItem();
	if (!isSourceStillThere() || (root != nullptr && !hasSingleClassAndSlot(*root)))
		return false;
	// buildRealizationTree reads the item of the node it works on, so the root needs its item
	// before Build.
	variant.Root.Item = root;
	variant.Root.SourceConstituent = variant.Root.TargetConstituent = &constituent;
	CRealizationTreeBuilder builder(structure, nodes, constituent, variant);
	// Without a target item there is nothing to pair or build, but the source words must still be
	// fit to be dropped or reattached.
	return (root == nullptr || (matchItems(variant, *root) && builder.Build())) &&
	       collectDroppedConstituents(variant) &&
	       (purpose == TPurpose::Choice || areDropsClosedUnderConjunction(variant)) && builder.CheckConjunctionItems();
}

bool CCollocationVariantMatcher::isSourceStillThere() const
{
	const CItemMatch* const tree = translation.GetItemMatchTree();
	if (tree == nullptr)
		return true;
	CArray<const CCollocationItem*> failed;
	const CItemMatchVariant& root = tree->Variants.front();
	// The map is asked first, so a root outside the subtree already gives false. The list of
	// failed items is not used; only the yes or no counts.
	return nodes.contains(root.ConstituentID) && root.IsStillOnTree(failed, nodes);
}

// ==== Which words go with which items

bool CCollocationVariantMatcher::matchItems(CCollocationVariant& variant, const CCollocationItem& root) const
{
	const bool hasVariablePair = hasSingleVariableItems(root);
	for (const CCollocationItem& child : root.GetChildren())
		matchItemSubtree(variant, child, hasVariablePair);

	const CItemMatch* const source = findSingleChildMatch();
	const CCollocationItem* const target = findSingleChild(root);
	// A source already paired by likeness is left alone, else one word would serve two targets.
	const bool areBothSingle = source != nullptr && target != nullptr && !variant.IsTaken(*source->Item);
	const bool isReplaced = areBothSingle && replaceSingleChild(variant, *source, *target);

	// Tested after the replacement, so that pairs made by position count too. One source word with
	// free children is enough to refuse the variant if its target allows none.
	const auto losesFreeChildren = [](const CCollocationVariant::CItemPair& pair) {
		return !pair.Target->AllowsFreeChildren() &&
		       std::ranges::any_of(pair.Source->Variants, &CItemMatchVariant::HasFreeChildren);
	};
	if (std::ranges::any_of(variant.ItemMatches, losesFreeChildren))
		return false;
	// The word is remembered although nothing took it over, so that areDropsClosedUnderConjunction
	// lets it be dropped without its conjuncts. With two source variants there would be no single
	// word to name.
	if (areBothSingle && !isReplaced && source->Variants.size() == 1 &&
	    (variant.FindSourceOf(*target) != nullptr || CanCreateConstituentFor(*target)))
		variant.SingleChildConstituent = &GetConstituentById(nodes, source->Variants.front().ConstituentID);
	return true;
}

void CCollocationVariantMatcher::matchItemSubtree(CCollocationVariant& variant, const CCollocationItem& item,
                                                  bool hasVariablePair) const
{
	const CItemMatch* const source = findSourceItemMatch(item, hasVariablePair);
	// Parents come before their children, so if two targets find the same source, the upper or
	// earlier one gets it. The later one stays without a pair; the next source that fits is not
	// tried.
	if (source != nullptr && !variant.IsTaken(*source->Item))
		variant.ItemMatches.push_back({&item, source});
	for (const CCollocationItem& child : item.GetChildren())
		matchItemSubtree(variant, child, hasVariablePair);
}

// The first that fits. An item is known by its word, else by what it means, else by its place in the whole.
const CItemMatch* CCollocationVariantMatcher::findSourceItemMatch(const CCollocationItem& item,
                                                                  bool hasVariablePair) const
{
	const auto findFirst = [this](auto fits) {
		const std::span<const CItemMatch* const> sources = translation.GetQualityItems();
		const auto found = std::ranges::find_if(sources, [&](const CItemMatch* match) { return fits(*match->Item); });
		return found != sources.end() ? *found : nullptr;
	};
	// The first criterion that applies to the item is final: if no source has its own word the
	// answer is null, even where a class or a slot would fit.
	if (!item.GetOwnWord().empty())
		return findFirst([&](const CCollocationItem& source) { return source.GetOwnWord() == item.GetOwnWord(); });
	CCollocationItem::CClasses meanings;
	item.GetClasses(meanings);
	if (!meanings.empty() && !meanings[0]->IsLexical())
		return findFirst([&](const CCollocationItem& source) { return haveSameMeanings(meanings, source); });
	if (const std::uint16_t slot = item.GetReattachmentSlot(); slot != UndefinedSemanticSlot)
		return findFirst([=](const CCollocationItem& source) { return source.GetReattachmentSlot() == slot; });
	// Nothing tells one lexical-only item from another, so they are paired only if each side has
	// exactly one. With one in the source and two in the target, neither of the two gets a source
	// this way.
	return hasVariablePair && item.IsLexicalOnly() ? findFirst(std::mem_fn(&CCollocationItem::IsLexicalOnly)) : nullptr;
}

bool CCollocationVariantMatcher::hasSingleVariableItems(const CCollocationItem& root) const
{
	const CCollocationItem* const source = translation.GetSourceItem();
	return source != nullptr && countVariableItems(*source) == 1 && countVariableItems(root) == 1;
}

// ==== One word below each of the two: the one may take the place of the other

const CItemMatch* CCollocationVariantMatcher::findSingleChildMatch() const
{
	const CItemMatch* const tree = translation.GetItemMatchTree();
	// Both the match and its item are looked at: a single matched child does not count if the
	// source item itself has two.
	const bool isSingle = tree != nullptr && tree->Variants.size() == 1 &&
	                      tree->Variants.front().Children.size() == 1 && findSingleChild(*tree->Item) != nullptr;
	return isSingle ? &tree->Variants.front().Children.front() : nullptr;
}

// What lies deeper is only taken over if the two are alike down to the last word.
bool CCollocationVariantMatcher::replaceSingleChild(CCollocationVariant& variant, const CItemMatch& source,
                                                    const CCollocationItem& target) const
{
	if (!takeOver(variant, source, target))
		return false;
	// Counted after the top pair is in, so that undoing keeps it. If the second level was taken
	// over and the third fails, both lists shrink back to what the first level left.
	const std::size_t matchCount = variant.ItemMatches.size(), dropCount = variant.DroppedConstituents.size();
	if (!continueChain(variant, source, target)) {
		variant.ItemMatches.resize(matchCount);
		variant.DroppedConstituents.resize(dropCount);
	}
	return true;
}

bool CCollocationVariantMatcher::continueChain(CCollocationVariant& variant, const CItemMatch& source,
                                               const CCollocationItem& target) const
{
	// Both end here, so the chain fits to its last item. If just one of them ends, the test for a
	// single child below fails and the answer is false.
	if (!source.Item->HasChildren() && !target.HasChildren())
		return true;
	const CCollocationItem* const below = findSingleChild(target);
	if (below == nullptr || findSingleChild(*source.Item) == nullptr || source.Variants.size() != 1 ||
	    source.Variants.front().Children.size() != 1)
		return false;
	const CItemMatch& sourceBelow = source.Variants.front().Children.front();
	return !variant.IsTaken(*sourceBelow.Item) && takeOver(variant, sourceBelow, *below) &&
	       continueChain(variant, sourceBelow, *below);
}

bool CCollocationVariantMatcher::takeOver(CCollocationVariant& variant, const CItemMatch& source,
                                          const CCollocationItem& target) const
{
	// All tests come before the variant is touched, so a false answer leaves it as it was.
	if (variant.FindSourceOf(target) != nullptr || !CanCreateConstituentFor(target))
		return false;
	CArray<CConstituent*> uncovered;
	// Children that the translation does not cover are dropped along with the word, so no word of
	// the source may have one that would be missed.
	for (const CItemMatchVariant& word : source.Variants) {
		if (collectUncoveredChildren(GetConstituentById(nodes, word.ConstituentID), uncovered))
			return false;
	}
	variant.ItemMatches.push_back({&target, &source});
	std::ranges::copy(uncovered, std::back_inserter(variant.DroppedConstituents));
	return true;
}

// ==== What becomes of the others

// Whether one of them would be missed.
bool CCollocationVariantMatcher::collectUncoveredChildren(const CConstituent& node,
                                                          CArray<CConstituent*>& uncovered) const
{
	// The loop goes on after the first missed child, so the list is complete either way. A child
	// is not missed if it cannot be a free child, or if it is a proform that gets its class over a
	// link.
	bool isAnyMissed = false;
	for (const CConstituentChild& entry : node.Children) {
		if (translation.CoversConstituent(entry.Child->ID))
			continue;
		uncovered.push_back(entry.Child);
		const auto givesClass = [&](const auto& link) {
			return link.Proform == entry.Child && link.IsClassReplicating;
		};
		isAnyMissed |= CanBeFreeChild(entry) && std::ranges::none_of(structure.NonTreeLinks, givesClass);
	}
	return isAnyMissed;
}

bool CCollocationVariantMatcher::collectDroppedConstituents(CCollocationVariant& variant) const
{
	for (const CItemMatch* const match : translation.GetQualityItems()) {
		for (const CItemMatchVariant& source : match->Variants) {
			if (variant.IsTaken(source.ConstituentID))
				continue;
			CConstituent& node = GetConstituentById(nodes, source.ConstituentID);
			// The slot is tested before dropping, so a word with a slot is kept for reattachment
			// and cannot fail the variant here.
			if (source.Item->GetReattachmentSlot() != UndefinedSemanticSlot)
				variant.ReattachedVariants.push_back(&source);
			else if (canBeDropped(source, node))
				variant.DroppedConstituents.push_back(&node);
			else
				return false;
		}
	}
	return true;
}

bool CCollocationVariantMatcher::canBeDropped(const CItemMatchVariant& source, const CConstituent& node) const
{
	CArray<CConstituent*> uncovered;
	const auto isLinkedToIt = [&](const CItemMatch* match) { return match->Item->GetLinkedItem() == source.Item; };
	// A word that the source names outright may go only if another matched item is linked to it;
	// without an own word no such link is needed.
	return !source.HasFreeChildren && !collectUncoveredChildren(node, uncovered) &&
	       (source.Item->GetOwnWord().empty() || std::ranges::any_of(translation.GetQualityItems(), isLinkedToIt));
}

// A coordination goes as a whole, or not at all.
bool CCollocationVariantMatcher::areDropsClosedUnderConjunction(const CCollocationVariant& variant) const
{
	const auto isDropped = [&](const CConstituent* node) {
		return LinkEditing::IsAmong(node, variant.DroppedConstituents);
	};
	const auto isReplaced = [&](const CConstituent* node) { return node == variant.SingleChildConstituent; };
	// If A is the head and B its conjunct, dropping both passes and dropping only B fails.
	// Dropping only A passes if A is the single child remembered by matchItems.
	return std::ranges::all_of(structure.ConjunctionLinks, [&](const CSemanticStructureConjunctionLink& link) {
		return (!isDropped(link.Head) || isReplaced(link.Head) || isDropped(link.Conjunct)) &&
		       (!isDropped(link.Conjunct) || isReplaced(link.Conjunct) || isDropped(link.Head));
	});
}
