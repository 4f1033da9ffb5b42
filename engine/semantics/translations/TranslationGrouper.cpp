/*
 * Sorts translations into groups that can be decided together. Each candidate is first tried on
 * the tree, and those that can be realised are gathered by node. Groups that touch the same nodes
 * are merged until none overlap, and each is then split into the largest sets without a conflict.
 * The map of nodes and the coordinations are built once, in the constructor, and serve each later
 * call of Group. The items point to these coordinations, so that list must not change afterwards.
 */
#include "semantics/translations/TranslationGrouper.h"

#include "dictionary/expressions/Collocation.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/translations/CompatibleSets.h"
#include "semantics/translations/Translation.h"

CTranslationGrouper::CTranslationGrouper(const CSemanticStructure& structure) : structure(structure)
{
	structure.Root->AddSubtreeToIdMap(nodes);
	BuildConjunctionGroups();
}

const CArray<CTranslationGroup>& CTranslationGrouper::Group(std::span<const std::unique_ptr<CTranslation>> candidates)
{
	groups.clear();
	GroupTranslationsByNode(candidates);
	MergeOverlappingGroups();
	SplitGroupsIntoCompatibleSets();
	return groups;
}

void CTranslationGrouper::BuildConjunctionGroups()
{
	const auto findGroupOf = [this](const CConstituent* node) {
		for (std::size_t i = 0; i < conjunctionGroups.size(); ++i) {
			if (std::ranges::count(conjunctionGroups[i], node) > 0)
				return i;
		}
		conjunctionGroups.push_back({node});
		return conjunctionGroups.size() - 1;
	};
	for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks) {
		// A node without a group gets a new one at the end of the list, so the second search can't
		// shift the index from the first.
		const std::size_t ofHead = findGroupOf(link.Head), ofConjunct = findGroupOf(link.Conjunct);
		if (ofHead == ofConjunct) // the link closes a circle
			continue;
		// The links A-B, C-D and B-C first give {A, B} and {C, D}, which the third joins into {A,
		// B, C, D}. Erasing shifts later indexes, but each link looks its own up again.
		std::ranges::copy(conjunctionGroups[ofConjunct], std::back_inserter(conjunctionGroups[ofHead]));
		conjunctionGroups.erase(conjunctionGroups.begin() + ofConjunct);
	}
	std::erase_if(conjunctionGroups, [](const CConjunctionGroup& group) {
		// Comparing neighbours is enough: if any two members differ in their parent, some pair of
		// neighbours does too.
		return std::ranges::adjacent_find(group, std::not_equal_to(), &CConstituent::Parent) != group.end();
	});
}

// --- Gathering

static bool isNodeCovered(const CTranslationCoverages& coverages, const CConstituent* node)
{
	return std::ranges::count(coverages, node, &CTranslationCoverage::Constituent) > 0;
}

static void addItemToGroup(CTranslationGroup& group, CTranslationItem item)
{
	// The coverages are copied before the item is moved away. A node that several items cover can
	// appear more than once in the group.
	std::ranges::copy(item.Coverages, std::back_inserter(group.Coverages));
	group.Items.push_back(std::move(item));
}

void CTranslationGrouper::GroupTranslationsByNode(std::span<const std::unique_ptr<CTranslation>> candidates)
{
	// The map is ordered by node ID, so the groups come out in the same order whatever the order
	// of the candidates.
	COrderedMap<std::int32_t, CTranslationGroup> byNode;
	for (const std::unique_ptr<CTranslation>& candidate : candidates) {
		// A rule may have removed the node since its collocation was found.
		if (nodes.contains(candidate->GetConstituentID()))
			TryTranslation(byNode[candidate->GetConstituentID()], *candidate);
	}
	for (auto& [id, group] : byNode) {
		// The entry was made before its translation was tried, so it stays empty if none could be
		// realised.
		if (group.Items.empty())
			continue;
		group.Anchor = GetGroupAnchor(group.Coverages);
		groups.push_back(std::move(group));
	}
}

bool CTranslationGrouper::TryTranslation(CTranslationGroup& group, CTranslation& translation) const
{
	CTranslationItem item = {&translation};
	if (FindCoveredConstituents(structure, nodes, translation, item.Coverages) == nullptr)
		return false;
	CollectItemConjunctionGroups(item);
	addItemToGroup(group, std::move(item));
	return true;
}

void CTranslationGrouper::CollectItemConjunctionGroups(CTranslationItem& item) const
{
	const auto isCovered = [&](const CConstituent* node) { return isNodeCovered(item.Coverages, node); };
	for (const CConjunctionGroup& group : conjunctionGroups) {
		// A coordination matters to an item only if it touches the parent as well as a member,
		// since only then can conjuncts get copies of that parent.
		if (isCovered(group.front()->Parent) && std::ranges::any_of(group, isCovered))
			item.ConjunctionGroups.push_back(&group);
	}
}

// --- Merging

static bool dropsAnchorOf(const CTranslationGroup& group, const CTranslationGroup& other)
{
	return std::ranges::any_of(group.Coverages, [&](const CTranslationCoverage& coverage) {
		return coverage.IsDropped && coverage.Constituent == other.Anchor;
	});
}

static bool doGroupsOverlap(const CTranslationGroup& a, const CTranslationGroup& b)
{
	const auto isInB = [&](const CTranslationCoverage& each) { return isNodeCovered(b.Coverages, each.Constituent); };
	// A group that drops the anchor of another takes away the node where that one would be
	// decided, so the two belong together even without a shared node.
	return a.Anchor == b.Anchor || std::ranges::any_of(a.Coverages, isInB) || dropsAnchorOf(a, b) ||
	       dropsAnchorOf(b, a);
}

static void mergeGroupInto(CTranslationGroup& group, CTranslationGroup& other)
{
	std::ranges::move(other.Items, std::back_inserter(group.Items));
	for (const CTranslationCoverage& coverage : other.Coverages)
		AddOnce(group.Coverages, coverage);
	group.Anchor = GetGroupAnchor(group.Coverages);
}

// A merged group has a new anchor, which may make it overlap with one that was compared before.
void CTranslationGrouper::MergeOverlappingGroups()
{
	std::size_t countBefore;
	do {
		countBefore = groups.size();
		for (std::size_t i = 0; i < groups.size(); ++i) {
			// Going backwards, an erased group shifts only those that were already compared with
			// this one.
			for (std::size_t k = groups.size() - 1; k > i; --k) {
				if (!doGroupsOverlap(groups[i], groups[k]))
					continue;
				mergeGroupInto(groups[i], groups[k]);
				groups.erase(groups.begin() + k);
			}
		}
	} while (groups.size() != countBefore);
}

// --- Splitting

// It translates all that another one of the same node does, which is about more than one word.
static bool leavesNothingTo(const CTranslation& translation, const CTranslation& other)
{
	const CCollocationItem* const target = other.GetTargetItem();
	// A translation without quality items counts as covered by any other. It is displaced only if
	// its target has several words; a plain class or single word can stay beside the larger one.
	return translation.CoversConstituentsOf(other) &&
	       (!other.GetQualityItems().empty() || (target != nullptr && target->HasChildren()));
}

static bool areRivalsAtOneNode(const CTranslation& a, const CTranslation& b)
{
	// The last condition keeps the same target from being applied twice to one node.
	return a.GetConstituentID() == b.GetConstituentID() &&
	       (leavesNothingTo(a, b) || leavesNothingTo(b, a) ||
	        (a.GetTargetClass() == b.GetTargetClass() && a.GetTargetItem() == b.GetTargetItem()));
}

// Then each conjunct can get a copy of the node, and the two need not agree on it.
static bool shareCoordinationBelow(const CTranslationItem& a, const CTranslationItem& b, const CConstituent* node)
{
	return std::ranges::any_of(a.ConjunctionGroups, [&](const CConjunctionGroup* group) {
		return group->front()->Parent == node && std::ranges::count(b.ConjunctionGroups, group) > 0;
	});
}

static bool AreItemsCompatible(const CTranslationItem& a, const CTranslationItem& b)
{
	if (areRivalsAtOneNode(*a.Translation, *b.Translation))
		return false;
	for (const CTranslationCoverage& ofA : a.Coverages) {
		for (const CTranslationCoverage& ofB : b.Coverages) {
			// Coverages of different nodes are always compatible, so a conflict concerns one node,
			// and that is the node whose coordination can resolve it.
			if (!ofA.IsCompatibleWith(ofB) && !shareCoordinationBelow(a, b, ofA.Constituent))
				return false;
		}
	}
	return true;
}

static CCompatibilityMatrix compareItemsOfGroup(const CTranslationGroup& group)
{
	CCompatibilityMatrix matrix(static_cast<int>(group.Items.size()));
	for (int j = 0; j < matrix.Count(); ++j) {
		// The comparison gives the same answer in both directions, so each pair is tested once.
		for (int k = j + 1; k < matrix.Count(); ++k) {
			if (AreItemsCompatible(group.Items[j], group.Items[k]))
				matrix.SetCompatible(j, k);
		}
	}
	return matrix;
}

void CTranslationGrouper::SplitGroupsIntoCompatibleSets()
{
	// New parts are appended at the end and erasing shifts only later groups, so going backwards
	// visits each original group once and no part again.
	for (auto index = std::ssize(groups) - 1; index >= 0; --index) {
		const CArray<CItemSet> sets = FindMaximalCompatibleSets(compareItemsOfGroup(groups[index]));
		if (sets.size() == 1)
			continue;
		// The group is moved out first, because appending parts can relocate the list.
		const CTranslationGroup whole = std::move(groups[index]);
		groups.erase(groups.begin() + index);
		for (const CItemSet& set : sets) {
			CTranslationGroup& part = groups.emplace_back();
			part.Anchor = whole.Anchor;
			// Items are copied because sets may overlap: {0, 1} and {1, 2} both need item 1. The
			// parts keep the anchor of the whole even if they cover fewer nodes, which marks them
			// as alternatives.
			for (const int item : set)
				addItemToGroup(part, whole.Items[item]);
		}
	}
}
