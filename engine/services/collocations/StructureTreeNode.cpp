/*
 * Records the shape of one reading of a phrase as a tree and tests whether other readings have
 * that shape. BuildRoot walks down the slots of a reading and makes a node from the first filler
 * whose subtree is complete. Match walks a finished tree alongside another reading and collects
 * the constituents that correspond to its nodes. Both skip slots by the same test, so children and
 * counted slots stay in step, and both remember their findings, since a constituent may hang in
 * several places.
 */
#include "services/collocations/StructureTreeNode.h"

#include "syntax/collocations/PreciseCollocationTemplateMatcher.h"

namespace {

// Words that analysis has supplied say nothing about the shape.
bool isPassedOver(const CPreciseChildSlot& slot)
{
	// One coreless filler without children is enough to skip the slot, whatever its other fillers
	// are.
	return std::ranges::any_of(slot.Fillers(), [](const CPreciseFillerLink& filler) {
		return filler.Child->IsCoreless() && filler.Child->Children.empty();
	});
}

const CCollocationItemTemplate* findTemplate(CPreciseConstituent& constituent,
                                             CPreciseConstituentMap<const CCollocationItemTemplate*>& templates)
{
	if (const CCollocationItemTemplate* const* const known = templates.Find(&constituent))
		return *known;
	if (constituent.Children.empty())
		return nullptr;
	CPreciseCollocationTemplateMatcher::CTemplateMatches matches;
	CPreciseCollocationTemplateMatcher{constituent.GetDictionary()}.MatchTemplates(constituent, matches);
	if (matches.empty())
		return nullptr;
	for (const auto& [item, word] : matches.front().Constituents)
		templates.Add(word, item);
	return matches.front().Template;
}

} // namespace

CPreciseConstituentSet GetDistinctFillers(const CPreciseChildSlot& slot)
{
	CPreciseConstituentSet fillers;
	for (const CPreciseFillerLink& filler : slot.Fillers())
		fillers.Add(*filler.Child);
	return fillers;
}

CStructureTreeNode::CStructureTreeNode(const CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot,
                                       bool isRoot)
	: LogCoords(&constituent.GetLogCoords()),
	  Begin(constituent.Begin),
	  End(constituent.End),
	  CoreBegin(constituent.CoreBegin),
	  CoreEnd(constituent.CoreEnd),
	  ParentSlot(&slot),
	  IsRoot(isRoot)
{
}

// --- Building

std::unique_ptr<CStructureTreeNode> CStructureTreeNode::BuildRoot(CPreciseConstituent& reading,
                                                                  const CSurfaceSlotInstance& slot)
{
	CKnownWords known;
	return Build(reading, slot, true, known);
}

std::unique_ptr<CStructureTreeNode> CStructureTreeNode::Build(CPreciseConstituent& constituent,
                                                              const CSurfaceSlotInstance& slot, bool isRoot,
                                                              CKnownWords& known)
{
	if (constituent.IsCoreless() || known.WithoutNode.Contains(constituent))
		return nullptr;
	std::unique_ptr<CStructureTreeNode> node(new CStructureTreeNode(constituent, slot, isRoot));
	// This must come before the children are built: a match here notes the items for the words
	// below, and findTemplate hands them out when their turn comes.
	if (!isRoot)
		node->Template = findTemplate(constituent, known.Templates);
	if (node->addChildren(constituent, known))
		return node;
	// Only failures are remembered. A success is built anew for each place, because a node keeps
	// its parent slot and has one owner.
	known.WithoutNode.Add(constituent);
	return nullptr;
}

bool CStructureTreeNode::addChildren(const CPreciseConstituent& constituent, CKnownWords& known)
{
	bool isLinkedToPrevious = false;
	for (const CPreciseChildSlot& slot : constituent.Children) {
		// Taken before a slot can be skipped, so a skipped slot breaks the link. If A is linked, B
		// is skipped and not linked, then C doesn't follow its previous.
		const bool followsPrevious = std::exchange(isLinkedToPrevious, slot.IsSurelyCoordinatedWithNext());
		if (slot.GetSlot().GetType() == TSurfaceSlotType::MovementResult)
			return false;
		if (isPassedOver(slot))
			continue;
		std::unique_ptr<CStructureTreeNode> child;
		for (CPreciseConstituent* const filler : GetDistinctFillers(slot)) {
			child = Build(*filler, *slot.SurfaceSlot, false, known);
			if (child != nullptr)
				break;
		}
		if (child == nullptr)
			return false;
		child->FollowsPrevious = followsPrevious;
		child->LinkedToNext = slot.IsSurelyCoordinatedWithNext();
		Children.push_back(std::move(child));
	}
	return true;
}

// --- Comparing

bool CStructureTreeNode::Match(CPreciseConstituent& constituent, const CSurfaceSlotInstance& slot, CTreeMap& map,
                               CKnownMatches& known) const
{
	if (LogCoords != &constituent.GetLogCoords() || Begin != constituent.Begin || End != constituent.End ||
	    CoreBegin != constituent.CoreBegin || CoreEnd != constituent.CoreEnd || ParentSlot != &slot)
		return false;
	// The recursion adds entries of its own while this one is in use, so the map must keep its
	// elements in place as it grows.
	const auto [place, isNew] = known.try_emplace({this, &constituent});
	CTreeMap& found = place->second;
	if (isNew) {
		found.Add(this, &constituent);
		// Children may have added matches before a later one failed. Clearing drops them, and the
		// empty entry answers the next call for this pair.
		if (!matchChildren(constituent, found, known))
			found.clear();
	}
	for (const auto& [node, word] : found) {
		if (std::ranges::count(map.ValuesOf(node), word) == 0)
			map.Add(node, word);
	}
	return !found.empty();
}

// The children and the slots that are not passed over must correspond, one to one.
bool CStructureTreeNode::matchChildren(const CPreciseConstituent& constituent, CTreeMap& map,
                                       CKnownMatches& known) const
{
	auto child = Children.begin();
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (isPassedOver(slot))
			continue;
		if (child == Children.end())
			return false;
		bool isMatched = false;
		// There is no early exit: further fillers that match have to reach the map too.
		for (CPreciseConstituent* const filler : GetDistinctFillers(slot))
			isMatched |= (*child)->Match(*filler, *slot.SurfaceSlot, map, known);
		if (!isMatched)
			return false;
		++child;
	}
	return child == Children.end();
}
