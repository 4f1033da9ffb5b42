// Rules that ask for something below a filler, or above its parent, in some tree of the graph.

#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/GraphPathSearch.h"

// One search for a constituent that meets a rule.
class CGraphControlChecker::CRelativeSearch {
public:
	// The constituent that has the rule is not searched through the links that supply it.
	enum class TPlace : bool { Start, Below };

	// The explored states are never cleared, so each question needs a search of its own; a second
	// one on the same object would take visited constituents for failures.
	CRelativeSearch(const CGraphControlChecker& checker, const CSlotCheckDescendantRule& rule)
		: checker(checker), path(rule)
	{
	}

	// Looks at the constituent itself, then at its children in the tree, and only then across
	// links. The states must already include the step into it. Steps within the tree leave the hop
	// count as it is.
	bool FindDescendant(const CPreciseConstituent& constituent, const CStateSet& reached, TPlace place, int hops = 0)
	{
		if (hops > MaxHopCount)
			return false;
		// States seen before can be answered with false: a match there would have ended the whole
		// search.
		const CStateSet states = explored.TakeNew(constituent, reached);
		if (states.IsEmpty())
			return false;
		const auto findBelow = [&](const CPreciseConstituent& child, const CStateSet& passed) {
			return FindDescendant(child, passed, TPlace::Below, hops);
		};
		if (isMatch(constituent, states) || FindChildOnPath(path, constituent, states, findBelow))
			return true;
		return path.Rule.ShouldTraceNonTreeLinks() &&
		       ((place == TPlace::Below && findInOriginals(constituent, states, hops)) ||
		        findInSharedChildren(constituent, states, hops));
	}

	// Climbs through the parents noted in the marks, so the graph must have been marked. A
	// constituent that is not overt may match, but the climb ends at it.
	bool FindAncestor(const CPreciseConstituent& constituent, const CStateSet& reached)
	{
		const CStateSet states = explored.TakeNew(constituent, reached);
		if (states.IsEmpty())
			return false;
		if (isMatch(constituent, states))
			return true;
		return constituent.IsOvert() &&
		       std::ranges::any_of(checker.Marks[constituent].ParentOccurrences, [&](const auto& occurrence) {
				   const CPreciseConstituent& parent = *occurrence.Parent;
				   const std::uint16_t slot = parent.Children[occurrence.Slot].GetSlotNumber();
				   return FindAncestor(parent, path.PassSlot(states, slot, parent.GrammarValue));
			   });
	}

private:
	// In strict mode the thirteenth link in a row is still followed, as 13 is not above the limit;
	// the fourteenth is not.
	static constexpr int MaxHopCount = 13; // over links of common children

	const CGraphControlChecker& checker;
	const CDescendantRulePath path;
	CExploredStates explored;

	bool isMatch(const CPreciseConstituent& constituent, const CStateSet& states) const
	{
		return path.CanEndIn(states) && path.IsMetBy(constituent.GrammarValue);
	}

	// Until all links are known, a shared child is trusted to have what is asked for.
	template <class TFind>
	bool findInControllers(const CGraphNonTreeLink& link, TFind find) const
	{
		// Before strict mode the link alone is enough and its controllers are not looked at, so a
		// rule that holds now may fail in a later sweep.
		return link.SharesCommonChild() && (!checker.isStrict || std::ranges::any_of(link.Controllers, find));
	}

	// The original stands in the place of its proform, so the states pass over unchanged.
	bool findInOriginals(const CPreciseConstituent& proform, const CStateSet& states, int hops)
	{
		return std::ranges::any_of(linksAt(checker.LinksByProform, proform), [&](const CGraphNonTreeLink* link) {
			return findInControllers(*link, [&](const CPreciseConstituent* original) {
				return FindDescendant(*original, states, TPlace::Below, hops + 1);
			});
		});
	}

	bool findInSharedChildren(const CPreciseConstituent& parent, const CStateSet& states, int hops)
	{
		return std::ranges::any_of(linksAt(checker.LinksByParent, parent), [&](const CGraphNonTreeLink* link) {
			const std::uint16_t slot = link->ProformSlot->GetSlotNumber();
			// The slot has to be tested first: before strict mode the search below is not run, and
			// a link in a slot off the path would count as a match.
			return path.CanPassSlot(states, slot) && findInControllers(*link, [&](const CPreciseConstituent* child) {
					   return FindDescendant(*child, path.PassSlot(states, slot, child->GrammarValue), TPlace::Below,
				                             hops + 1);
				   });
		});
	}
};

bool CGraphControlChecker::CheckDescendantRule(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
                                               const CPreciseConstituent& filler) const
{
	const CSlotCheckDescendantRule& rule = *slot.GetSlot().GetCheckDescendantRule();
	const CDescendantRulePath path(rule);
	const CStateSet states = path.Start(parent.GrammarValue);
	// The path can't even start at this parent: a rule about all children then has nothing to
	// object to, while one that asks for existence fails.
	if (states.IsEmpty())
		return path.IsAboutAllChildren();
	const auto atFiller = [&] { return path.PassSlot(states, slot.GetSlotNumber(), filler.GrammarValue); };

	using enum CSlotCheckDescendantRule::TCheckType;
	switch (rule.GetCheckType()) {
	case AllChildren:
		// With a path that may be empty the parent is itself among those that must meet the rule;
		// for existence, below, it may be the one that does.
		return (!path.MayBeEmpty() || path.IsMetBy(parent.GrammarValue)) &&
		       CheckAllDescendantsMemoized(rule, filler, atFiller());
	case ChildExistence:
		return (path.MayBeEmpty() && path.IsMetBy(parent.GrammarValue)) ||
		       CRelativeSearch(*this, rule).FindDescendant(filler, atFiller(), CRelativeSearch::TPlace::Below);
	case ParentExistence:
		// The filler plays no part here: the climb starts at the parent, which may itself be the
		// match.
		return FindMatchingAncestor(rule, parent, states);
	}
	GenerateInternalError("a descendant rule of an unknown kind");
}

// Works on the tree alone, without links. The memo lasts for one call, so nothing carries over
// when the graph changes.
bool CGraphControlChecker::CheckAllDescendantsMemoized(const CSlotCheckDescendantRule& rule,
                                                       const CPreciseConstituent& constituent, const CStateSet& states)
{
	CPathSearchMemo memo;
	return CAllDescendantsSearch(CDescendantRulePath(rule), memo).CheckAllDescendantsMemoized(constituent, states);
}

// Starting here leaves out the links that supply this constituent, but children shared with it are
// still searched if the rule traces links.
bool CGraphControlChecker::FindMatchingDescendant(const CSlotCheckDescendantRule& rule,
                                                  const CPreciseConstituent& constituent, const CStateSet& states) const
{
	return CRelativeSearch(*this, rule).FindDescendant(constituent, states, CRelativeSearch::TPlace::Start);
}

bool CGraphControlChecker::FindMatchingAncestor(const CSlotCheckDescendantRule& rule,
                                                const CPreciseConstituent& constituent, const CStateSet& states) const
{
	return CRelativeSearch(*this, rule).FindAncestor(constituent, states);
}
