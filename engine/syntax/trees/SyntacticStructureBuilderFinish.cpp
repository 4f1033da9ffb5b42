/*
 * Settles a structure once its tree and links are complete, and measures how conjuncts share their
 * left dependents. CheckChainedStructure copies links along chains of conjuncts and cuts the new
 * controllers to the classes that the proform's slot admits. FinishStructure then filters values
 * over the tree and all links together, checks collocations, and works out states, link qualities
 * and the total, in that order. CountLeftBracketOrder changes nothing: it walks the tree and adds
 * up the dependents that a conjunct keeps although the coordination could have them.
 */
#include "syntax/trees/SyntacticStructureBuilder.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/ControlPath.h"
#include "semantics/analysis/PreciseValueFilter.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/links/NonTreeLinkSetChecker.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// The slot of the first left dependent that conjuncts never share; may be none.
int findUnshareableLeftDependent(const CPreciseConstituent& conjunct)
{
	// Children are taken in order, and the search ends at the first overt one that does not start
	// before the core. Those without text are passed over, as they have no place to the left or
	// right.
	for (int slot = 0; slot < conjunct.ChildCount(); ++slot) {
		if (!conjunct.GetChild(slot).IsOvert())
			continue;
		if (!conjunct.ChildStartsBeforeCore(slot))
			break;
		if (conjunct.Children[slot].GetSlot().IsNeverCommonInConjunction())
			return slot;
	}
	return CPreciseConstituent::NoSlot;
}

// All conjunctions of the link must permit the slot, and one without a rule rules sharing out.
bool canSlotBeSharedUnder(const CSurfaceSlot& slot, const CConjunctionLinkModels& conjunctions)
{
	return slot.CanBeCommonInConjunction() && !slot.KeepsToLeftEdge() && !slot.KeepsToRightEdge() &&
	       std::ranges::all_of(conjunctions, [&](const CConjunctionLinkModel* conjunction) {
			   return conjunction->Rule != nullptr &&
		              slot.GetConjunctionRules().Contains(conjunction->Rule->GetNumber());
		   });
}

// From left to right, so that a link travels along a whole chain.
bool handLinksOnToConjuncts(CSyntacticStructure& structure)
{
	CArray<CAdjacentChildrenLink> pairs;
	structure.Root->CollectLinksBetweenAdjacentChildren(pairs);
	// In a chain A, B, C the pair A–B must come first: B then already has the links of A when the
	// pair B–C is handled. Pairs without a homogeneous rule pass unchanged.
	std::ranges::stable_sort(pairs, {}, [](const CAdjacentChildrenLink& pair) { return pair.LeftChild->Begin; });
	return std::ranges::all_of(pairs, [&](const CAdjacentChildrenLink& pair) {
		const CConjunctionRule* const rule = pair.Conjunction != nullptr ? pair.Conjunction->Rule : nullptr;
		return rule == nullptr || !rule->IsHomogeneous() ||
		       PropagateLinksToConjunct(*pair.LeftChild, *pair.RightChild, structure.NonTreeLinks);
	});
}

// The values are settled now, and with them the states in which its paths end.
void rateLinkByFinalPaths(CPreciseNonTreeLink& link, std::span<const CControlPathRecord<CPreciseConstituent>> paths)
{
	// Adds up the qualities of the possible paths of this link. A link that no path belongs to
	// keeps the path quality it had.
	bool hasPath = false;
	CQuality quality;
	for (const auto& path : paths) {
		if (path.Link != &link)
			continue;
		hasPath = true;
		const CQuality ofPath =
			path.HasStates() ? path.Automaton->GetBestQualityOfStates(path.FinalStates) : ImpossibleQuality;
		if (ofPath.IsPossible())
			quality += ofPath;
	}
	if (hasPath)
		link.Quality.Set(ENonTreeLinkQualityComponent::Path, quality);
}

} // namespace

int CSyntacticStructureBuilder::CountLeftBracketOrder(const CPreciseConstituent* parent, int slot,
                                                      const CPreciseConstituent& constituent) const
{
	if (!constituent.IsOvert())
		return 0;
	int count = 0;
	// A conjunct is counted when a conjunction joins it to the next one. In a pair A and B, that
	// means the left dependents of A, while B adds only what lies inside its own subtree.
	if (parent != nullptr && parent->Children[slot].HasConjunctionWithNext())
		count = countShareableLeftDependents(constituent, parent->Children[slot].ConjunctionWithNext);
	for (int child = 0; child < constituent.ChildCount(); ++child)
		count += CountLeftBracketOrder(&constituent, child, constituent.GetChild(child));
	return count;
}

// Those that stand before one that is the conjunct's own, and are not shared although they could be.
int CSyntacticStructureBuilder::countShareableLeftDependents(const CPreciseConstituent& conjunct,
                                                             const CConjunctionLinkModels& conjunctions) const
{
	// The links lead to the constituents that these were built from.
	const auto isShared = [this](const CPreciseConstituent& child) {
		return std::ranges::any_of(CommonChildLinksByController, [&](const auto& entry) {
			return entry.first->OriginalConstituent == child.OriginalConstituent;
		});
	};
	int count = 0;
	// If slots 0 and 1 could be shared, 1 is linked as a common child already and 2 is never
	// common, the result is 1. With no unshareable dependent nothing is to be counted, so the loop
	// relies on NoSlot being below any slot number.
	const int ownDependent = findUnshareableLeftDependent(conjunct);
	for (int i = 0; i < ownDependent; ++i) {
		const CPreciseChildSlot& slot = conjunct.Children[i];
		// A chain of dependents counts once, through its first member.
		const bool followsConjunct = i > 0 && conjunct.Children[i - 1].HasConjunctionWithNext();
		if (slot.Child().IsOvert() && !followsConjunct && canSlotBeSharedUnder(slot.GetSlot(), conjunctions) &&
		    !isShared(slot.Child()))
			++count;
	}
	return count;
}

bool CSyntacticStructureBuilder::CheckChainedStructure(CSyntacticStructure& structure)
{
	// This has to come first, since the check below must also see the links that it adds.
	if (!handLinksOnToConjuncts(structure))
		return false;
	// Each conjunct that has become a controller must suit the slot of the proform.
	return IsEmergency || std::ranges::all_of(structure.NonTreeLinks, [this](const CPreciseNonTreeLink* link) {
			   if (!link->IsImproperLink || !link->Model->IsClassReplicating())
				   return true;
			   CPreciseConstituent& controller = *link->Controller;
			   // The slot check starts from the classes that the controller has now, and
			   // ApplyClassSet writes what is left of them into its model.
			   CDynamicBitSet classes = controller.LexicalClasses;
			   return link->ProformParent->CheckSlotFillerRestrictions(*link->ProformSlot, *controller.PreciseModel,
		                                                               classes) &&
		              ApplyClassSet(controller, classes);
		   });
}

bool CSyntacticStructureBuilder::FinishStructure(CSyntacticStructure& structure) const
{
	CPreciseConstituent& root = *structure.Root;
	CPreciseNonTreeLinks otherLinks;
	CPreciseNonTreeLinks commonChildLinks;
	CArray<CAdjacentChildrenLink> conjunctionLinks;
	structure.GetNonTreeLinksExceptCommonChild(otherLinks);
	structure.GetCommonChildLinks(commonChildLinks);
	root.CollectLinksBetweenAdjacentChildren(conjunctionLinks);

	CPreciseValueFilter filter(root, otherLinks, commonChildLinks, structure.ExternalNonTreeLinks, conjunctionLinks);
	filter.ShareAcrossIdentityLinks = false;
	filter.Tolerant = IsEmergency;
	// Unlike the collocations below, a failure here rejects the structure even in an emergency.
	if (!filter.Run())
		return false;

	CPreciseCollocationChecker collocations(root.GetQualityCalculator());
	collocations.SyntacticMode = true;
	collocations.DoCheckIdiomClasses = !IsEmergency;
	collocations.NonTreeLinks = structure.NonTreeLinks;
	// The check stands first in the condition so that it also runs in an emergency, where its
	// answer is ignored.
	if (!collocations.CheckConstituent(root) && !IsEmergency)
		return false;

	// States follow from the values, so they are renewed only after the filter has narrowed these.
	// The links are rated before the total quality is calculated, so that it can take their new
	// path qualities in.
	root.UpdateStateRecursively();
	for (CPreciseNonTreeLink* const link : structure.NonTreeLinks)
		rateLinkByFinalPaths(*link, filter.GetControlPaths());
	structure.CalculateQuality();
	return true;
}
