#pragma once

#include "syntax/control/DescendantRulePath.h"
#include "syntax/precise/PreciseConstituent.h"

// A constituent of a precise graph hangs under many parents, so a walk along a path comes to it again and again. These
// keep the walks from doing their work anew.

// For a walk that ends at its first success, or collects all: no state needs a second visit.
class CExploredStates {
public:
	// Those of the states that are new at the constituent. From now on they are not.
	CStateSet TakeNew(const CPreciseConstituent& constituent, const CStateSet& states)
	{
		if (states.IsEmpty())
			return {};
		CStateSet& known = explored[&constituent];
		const CStateSet unknown = states - known;
		known |= unknown;
		return unknown;
	}

private:
	CHashMap<const CPreciseConstituent*, CStateSet> explored;
};

// For searches whose answers are needed again. An answer doesn't tell which of the states it is due to, so it holds
// only for the very same set; and only for its rule, since rules may share a path.
class CPathSearchMemo {
public:
	template <class TSearch>
	bool Answer(const CDictionaryRecord& rule, const CPreciseConstituent& constituent, const CStateSet& states,
	            TSearch search)
	{
		const CKey key = {&rule, &constituent, states};
		if (const auto known = answers.find(key); known != answers.end())
			return known->second;
		const bool answer = search();
		answers.emplace(key, answer);
		return answer;
	}

private:
	struct CKey {
		const CDictionaryRecord* Rule;
		const CPreciseConstituent* Constituent;
		CStateSet States;

		bool operator==(const CKey&) const = default;
	};
	struct CKeyHash {
		std::size_t operator()(const CKey& key) const
		{
			std::size_t hash = 33 * std::hash<const void*>()(key.Rule) + std::hash<const void*>()(key.Constituent);
			for (const std::uint32_t word : key.States.Words())
				hash = 33 * hash + word;
			return hash;
		}
	};

	CHashMap<CKey, bool, CKeyHash> answers;
};

// Whether a constituent, reached in these states, has a tree in which a rule about all children holds.
class CAllDescendantsSearch {
public:
	CAllDescendantsSearch(const CDescendantRulePath& path, CPathSearchMemo& memo) : path(path), memo(memo) {}

	bool CheckAllDescendantsMemoized(const CPreciseConstituent& constituent, const CStateSet& states)
	{
		return states.IsEmpty() ||
		       memo.Answer(path.Rule, constituent, states, [&] { return CheckAllDescendants(constituent, states); });
	}
	bool CheckAllDescendants(const CPreciseConstituent& constituent, const CStateSet& states)
	{
		if (path.CanEndIn(states) && !path.IsMetBy(constituent.GrammarValue))
			return false;
		return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
			return std::ranges::any_of(slot.Fillers(), [&](const CPreciseFillerLink& link) {
				return CheckFiller(slot.GetSlotNumber(), *link.Child, states);
			});
		});
	}
	// The states are those at its parent.
	bool CheckFiller(std::uint16_t slot, const CPreciseConstituent& filler, const CStateSet& states)
	{
		return CheckAllDescendantsMemoized(filler, path.PassSlot(states, slot, filler.GrammarValue));
	}

private:
	const CDescendantRulePath path;
	CPathSearchMemo& memo;
};

// The path of a rule variant, to its proform or to its controller: a step is taken where some value allows it.
class CVariantPath {
public:
	explicit CVariantPath(const CControlPath& path) : path(path) {}

	const CControlPath* operator->() const { return &path; }
	bool CanPassSlot(const CStateSet& states, std::uint16_t slot) const { return path.CanPassSlot(states, slot); }
	CStateSet Start(const CGrammarValueSet& value) const
	{
		return path.GetInitialStateSet(value, CControlPath::TCondition::SomeValueFits);
	}
	CStateSet PassSlot(const CStateSet& states, std::uint16_t slot, const CGrammarValueSet& entered) const
	{
		return path.PassSlot(states, slot, entered, CControlPath::TCondition::SomeValueFits);
	}

private:
	const CControlPath& path;
};

// Calls visit(filler, its states) for the fillers of a slot to which a path of either kind leads on, until it answers
// true.
template <class TPath, class TVisit>
bool FindFillerOnPath(const TPath& path, const CPreciseChildSlot& slot, const CStateSet& states, TVisit visit)
{
	return path.CanPassSlot(states, slot.GetSlotNumber()) &&
	       std::ranges::any_of(slot.Fillers(), [&](const CPreciseFillerLink& link) {
			   const CStateSet passed = path.PassSlot(states, slot.GetSlotNumber(), link.Child->GrammarValue);
			   return !passed.IsEmpty() && visit(*link.Child, passed);
		   });
}
// The same for all slots.
template <class TPath, class TVisit>
bool FindChildOnPath(const TPath& path, const CPreciseConstituent& parent, const CStateSet& states, TVisit visit)
{
	return std::ranges::any_of(
		parent.Children, [&](const CPreciseChildSlot& slot) { return FindFillerOnPath(path, slot, states, visit); });
}
// Visits them all.
template <class TVisit>
void ForEachFillerOnPath(const CVariantPath& path, const CPreciseChildSlot& slot, const CStateSet& states, TVisit visit)
{
	FindFillerOnPath(path, slot, states, [&](CPreciseConstituent& filler, const CStateSet& passed) {
		visit(filler, passed);
		return false;
	});
}
