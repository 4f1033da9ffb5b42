/*
 * Decides after a rule whether the recorded collocation matches still hold in the changed
 * structure, and rewrites the list if they do. Each match is first checked strictly as it stands.
 * If that fails, its nodes are exchanged for those that have replaced them, and each alternative
 * that results is checked leniently, which may cost it nodes. Checking works on copies and the new
 * list is built aside, so the caller's list changes only once every match has come through. A
 * single match of which nothing is left refuses the rule.
 */
#include "semantics/structure/CollocationMatchKeeper.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationSource.h"
#include "semantics/structure/CollocationChecker.h"
#include "semantics/structure/SemanticStructure.h"

namespace {

// Whether one match still stands in a structure. Strictly, all of it must; leniently, it loses the nodes that don't fit
// any more, as long as every obligatory item keeps one.
class CMatchVerifier {
public:
	enum class TMode : bool { Strict, Lenient };

	CMatchVerifier(const CSemanticStructure& structure, TMode mode)
		: checker{.Structure = &structure,
	              .Dictionary = &structure.Root->GetDictionary(),
	              .UseSemanticValue = true,
	              .CheckLinks = false},
		  isStrict(mode == TMode::Strict)
	{
	}

	// Obligatory items have the first claim on a node.
	bool VerifyMatch(CCollocationItemMatch& match)
	{
		visited.clear();
		// Obligatory items that hang on the root through obligatory ones alone claim their nodes
		// before any optional item is looked at. If an optional item names a node that is already
		// claimed, the match fails strictly, while leniently only that node is dropped. The
		// recheck comes last because it works on the nodes that are left.
		return std::ranges::all_of(match.NodeMatches, [&](auto& root) { return verifyNodeMatch(root, nullptr); }) &&
		       std::ranges::all_of(match.NodeMatches, [&](auto& root) { return verifyOptionalGroups(root); }) &&
		       recheckChildren(match);
	}

private:
	const CCollocationChecker checker;
	const bool isStrict;
	CShortArray<const CConstituent*, 8> visited; // a node stands for one item only

	bool isInPlace(const CCollocationNodeMatch& match, const CConstituent* parent) const
	{
		const CConstituent& node = *match.Constituent;
		// The root may stand anywhere in the tree. Any other node must hang directly on the node
		// of the item above it, so one that a rule has moved a level deeper no longer counts.
		if (parent == nullptr)
			return checker.Structure->Root->IsAncestorOrSelfOf(node);
		if (node.Parent != parent)
			return false;
		const int index = parent->FindChildIndex(node);
		const CConstituentChild entry = index != CConstituent::NoChild ? parent->Children[index] : CConstituentChild();
		return match.Item->AllowsChildSlots(entry.SurfaceSlot, entry.SemanticSlot).has_value();
	}

	// With the obligatory items below it.
	bool verifyNodeMatch(CCollocationNodeMatch& match, const CConstituent* parent)
	{
		if (match.Constituent == nullptr || std::ranges::find(visited, match.Constituent) != visited.end() ||
		    !isInPlace(match, parent) || !checker.MatchItemClass(*match.Item, *match.Constituent))
			return false;
		const int visitedBefore = visited.size();
		visited.push_back(match.Constituent);
		for (CCollocationItemMatch& below : match.ChildMatches) {
			// A lenient check of the nodes succeeds even when it has dropped all of them, so the
			// empty list is what shows that an obligatory item is lost.
			if (below.Item->IsObligatory() && (!verifyNodesOf(below, match) || below.NodeMatches.empty())) {
				// Gives back this node and all that was claimed below it, so that another item can
				// still take them.
				visited.resize(visitedBefore);
				return false;
			}
		}
		return true;
	}

	bool verifyNodesOf(CCollocationItemMatch& match, const CCollocationNodeMatch& parent)
	{
		for (auto node = match.NodeMatches.begin(); node != match.NodeMatches.end();) {
			// Each node claims its place as it is checked, so of two entries for the same
			// constituent the later one fails.
			if (verifyNodeMatch(*node, parent.Constituent))
				++node;
			else if (isStrict)
				return false;
			else
				node = match.NodeMatches.erase(node);
		}
		return true;
	}

	bool verifyOptionalGroups(CCollocationNodeMatch& match)
	{
		// Obligatory groups are entered too, since optional items may hang below them. Their own
		// nodes are not checked again, because they would be found in the visited list.
		for (CCollocationItemMatch& below : match.ChildMatches) {
			if (!below.Item->IsObligatory() && !verifyNodesOf(below, match))
				return false;
			if (!std::ranges::all_of(below.NodeMatches, [&](auto& node) { return verifyOptionalGroups(node); }))
				return false;
		}
		// Only optional groups can be empty here, as an empty obligatory one has already failed
		// the node above it.
		std::erase_if(match.ChildMatches, [](const auto& below) { return below.NodeMatches.empty(); });
		return true;
	}

	static void markUsedChildrenAnew(CCollocationNodeMatch& match)
	{
		// The marks are made from child indexes, which shift when children come, go or change
		// places, so they are built from the present order.
		match.UsedByChildItems.Clear();
		match.UsedByAdditionalItems.Clear();
		for (const CCollocationItemMatch& below : match.ChildMatches) {
			for (const CCollocationNodeMatch& node : below.NodeMatches) {
				if (const int index = match.Constituent->FindChildIndex(*node.Constituent);
				    index != CConstituent::NoChild)
					match.MarkUsed(index, below.IsAdditional);
			}
		}
	}

	bool recheckChildren(CCollocationItemMatch& match) const
	{
		return std::ranges::all_of(match.NodeMatches, [&](CCollocationNodeMatch& node) {
			if (!isStrict)
				markUsedChildrenAnew(node);
			return checker.CheckForbiddenItems(node) && checker.CheckFreeChildren(node, nullptr) &&
			       std::ranges::all_of(node.ChildMatches, [&](auto& below) { return recheckChildren(below); });
		});
	}
};

using CReplacements = std::span<const CPendingAttachment>;

// None for a node that was not replaced.
std::span<CConstituent* const> findReplacementsOf(const CConstituent* node, CReplacements replacements)
{
	// An entry without replacements gives the same empty span as no entry at all. The span looks
	// into the caller's list and copies nothing.
	const auto found = std::ranges::find(replacements, node, &CPendingAttachment::Node);
	return found != replacements.end() ? std::span(found->Replacements) : std::span<CConstituent* const>();
}

// An item takes all nodes that stand for one of its own now. Only below the first do the items follow as well.
void applyReplacements(CCollocationItemMatch& match, CReplacements replacements)
{
	CArray<CCollocationNodeMatch>& nodes = match.NodeMatches;
	// Goes backwards, so that insertions move only nodes already dealt with. With nodes A, B and A
	// replaced by X and Y, B is handled first, then X takes the place of A and Y goes in behind
	// it: X, Y, B.
	for (std::size_t i = nodes.size(); i-- > 0;) {
		const std::span<CConstituent* const> heirs = findReplacementsOf(nodes[i].Constituent, replacements);
		for (std::size_t k = 0; k < heirs.size(); ++k) {
			if (k > 0)
				nodes.insert(nodes.begin() + i + k, CCollocationNodeMatch(nodes[i]));
			nodes[i + k].Constituent = heirs[k];
		}
		for (CCollocationItemMatch& below : nodes[i].ChildMatches)
			applyReplacements(below, replacements);
	}
}

// A match for each node that stands for its root now.
CCollocationMatchKeeper::CMatches expandByReplacements(const CCollocationItemMatch& match, CReplacements replacements)
{
	Verify(match.NodeMatches.size() == 1, "a collocation has one root");
	CCollocationItemMatch followed = match;
	CCollocationNodeMatch& root = followed.NodeMatches.front();
	for (CCollocationItemMatch& below : root.ChildMatches)
		applyReplacements(below, replacements);

	CCollocationMatchKeeper::CMatches alternatives;
	// All alternatives carry the same items below the root. The check that follows sorts out the
	// heirs on which those items don't hang.
	for (CConstituent* const heir : findReplacementsOf(root.Constituent, replacements)) {
		root.Constituent = heir;
		alternatives.push_back(followed);
	}
	if (alternatives.empty())
		alternatives.push_back(std::move(followed));
	return alternatives;
}

// What a program has found is not sure enough to stand in the way of a rule.
bool isFromAutomaticSource(const CCollocation& collocation)
{
	const auto& sources = CSemanticDictionary::Of(&collocation).CollocationSources();
	const int source = collocation.GetSource();
	// A source number beyond the end of the list counts as not automatic, so such a match is
	// verified.
	return source != CCollocation::NoSource && source < sources.Count() && sources[source]->IsAutomatic();
}

// Appends what has become of a match; false if nothing is left of it.
bool carryOverMatch(const CCollocationItemMatch& match, const CSemanticStructure& structure, CReplacements replacements,
                    CCollocationMatchKeeper::CMatches& kept)
{
	using enum CMatchVerifier::TMode;
	CCollocationItemMatch copy = match;
	// A match from an automatic source is kept unchecked and as it was, so it can't refuse a rule.
	if (isFromAutomaticSource(match.Item->GetCollocation()) || CMatchVerifier(structure, Strict).VerifyMatch(copy)) {
		kept.push_back(std::move(copy));
		return true;
	}
	const std::size_t keptBefore = kept.size();
	// Starts again from the original match, not from the copy that the strict check has worked on.
	// Several alternatives may pass, so one match can become more.
	for (CCollocationItemMatch& alternative : expandByReplacements(match, replacements)) {
		if (CMatchVerifier(structure, Lenient).VerifyMatch(alternative))
			kept.push_back(std::move(alternative));
	}
	return kept.size() > keptBefore;
}

} // namespace

bool CCollocationMatchKeeper::VerifyAfterRule(const CSemanticStructure& structure,
                                              std::span<const CPendingAttachment> replacements)
{
	FailedItem = nullptr;
	// Stays aside until the end: a refusal halfway leaves the list of the caller as it was before
	// the rule.
	CMatches kept;
	for (const CCollocationItemMatch& match : *Matches) {
		if (!carryOverMatch(match, structure, replacements, kept)) {
			FailedItem = match.Item;
			return false;
		}
	}
	*Matches = std::move(kept);
	return true;
}
