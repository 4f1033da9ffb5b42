#include "syntax/collocations/PreciseCollocationTemplateMatcher.h"

#include "dictionary/expressions/CollocationItemTemplate.h"
#include "syntax/collocations/CollocationWords.h"

namespace {

// What stands for an item below another one.
struct CTemplateChildRecord {
	const CCollocationItemTemplate* Item;
	CPreciseFillerLink* Filler;

	bool operator==(const CTemplateChildRecord&) const = default;
};
using CTemplateChildRecords = CArray<CTemplateChildRecord>;

// Asks each question about an item and a word once, also where the word hangs in several places.
class CTemplateMatchState {
public:
	explicit CTemplateMatchState(bool treeMode) : treeMode(treeMode) {}

	// What stands for the items below; none if the word is not what the item describes.
	const CTemplateChildRecords* Match(const CCollocationItemTemplate& item, CPreciseConstituent& word);
	bool AllowsFreeChildren(const CCollocationItemTemplate& item) const
	{
		return item.AllowsFreeChildren() && !(treeMode && item.IsRoot());
	}

private:
	const bool treeMode;
	CHashMap<CAtWord<CCollocationItemTemplate>, std::optional<CTemplateChildRecords>> memo;
};

// Deals the child items of an item out to the slots of its word.
class CTemplateChildrenMatcher {
public:
	CTemplateChildrenMatcher(CTemplateMatchState& state, const CCollocationItemTemplate& item,
	                         CPreciseConstituent& word)
		: state(state), word(word), children(item.GetChildren()), allowsFreeChildren(state.AllowsFreeChildren(item))
	{
	}

	std::optional<CTemplateChildRecords> Match()
	{
		if (!CollectFillableSlots())
			return {};
		const int slotCount = openSlots.Count();
		if (slotCount < children.Count() || (slotCount > children.Count() && !allowsFreeChildren) ||
		    !MatchChildTemplate(NoSlot))
			return {};
		return collect();
	}

private:
	static constexpr int NoSlot = CPreciseConstituent::NoSlot;

	CTemplateMatchState& state;
	CPreciseConstituent& word;
	const CObjectList<CCollocationItemTemplate>& children;
	const bool allowsFreeChildren;
	CDynamicBitSet openSlots;                     // those that an item may still have
	CShortArray<CPreciseFillerLink*, 4> assigned; // to the first items; the first filler that fits each

	// False when a child is neither for an item nor to be passed over.
	bool CollectFillableSlots()
	{
		for (int slot = 0; slot < word.ChildCount(); ++slot) {
			switch (word.Children[slot].GetSlot().GetType()) {
			case TSurfaceSlotType::Lexical:
				if (!word.GetChild(slot).IsCoreless())
					openSlots.Add(slot);
				break;
			case TSurfaceSlotType::Grammar:
			case TSurfaceSlotType::Idiomatic:
				break;
			default:
				if (!allowsFreeChildren)
					return false;
			}
		}
		return true;
	}

	// Places the next item and all behind it.
	bool MatchChildTemplate(int previousSlot)
	{
		if (assigned.size() == children.Count())
			return true;
		if (children[assigned.size()]->FollowsPrevious())
			return previousSlot != NoSlot && MatchInSlot(previousSlot + 1);
		for (int slot = 0; slot < word.ChildCount(); ++slot) {
			if (MatchInSlot(slot))
				return true;
		}
		return false;
	}

	bool MatchInSlot(int slot)
	{
		const CCollocationItemTemplate& item = *children[assigned.size()];
		if (!openSlots.Contains(slot) || !item.AllowsSurfaceSlot(word.Children[slot].GetSlotNumber()) ||
		    (item.FollowsPrevious() && !word.Children[slot - 1].HasConjunctionWithNext()) ||
		    (item.IsLinkedToNext() && !word.Children[slot].HasConjunctionWithNext()))
			return false;
		const CPreciseFillerRange fillers = word.Children[slot].Fillers();
		const auto filler = std::ranges::find_if(
			fillers, [&](const CPreciseFillerLink& link) { return matchFiller(item, link) != nullptr; });
		if (filler == fillers.end())
			return false;

		// The items behind don't care which filler it is.
		openSlots.Remove(slot);
		assigned.push_back(&*filler);
		if (MatchChildTemplate(slot))
			return true;
		assigned.pop_back();
		openSlots.Add(slot);
		return false;
	}

	const CTemplateChildRecords* matchFiller(const CCollocationItemTemplate& item, const CPreciseFillerLink& filler)
	{
		return item.AllowsSemanticSlot(filler.GetSemanticSlotNumber()) ? state.Match(item, *filler.Child) : nullptr;
	}

	// All fillers that fit their items, with what stands below them.
	CTemplateChildRecords collect()
	{
		CTemplateChildRecords records;
		const auto add = [&records](const CTemplateChildRecord& record) { AddOnce(records, record); };
		for (int index = 0; index < children.Count(); ++index) {
			const CCollocationItemTemplate& item = *children[index];
			for (CPreciseFillerLink& filler : CPreciseFillerRange(assigned[index])) {
				if (const CTemplateChildRecords* const below = matchFiller(item, filler)) {
					add({&item, &filler});
					std::ranges::for_each(*below, add);
				}
			}
		}
		return records;
	}
};

const CTemplateChildRecords* CTemplateMatchState::Match(const CCollocationItemTemplate& item, CPreciseConstituent& word)
{
	const auto [place, isNew] = memo.try_emplace({&item, &word});
	std::optional<CTemplateChildRecords>& found = place->second;
	if (isNew && !word.IsCoreless() && CGrammarValueExpression::IsSatisfied(item.GetExpression(), word.GrammarValue))
		found = CTemplateChildrenMatcher(*this, item, word).Match();
	return found ? &*found : nullptr;
}

} // namespace

void CPreciseCollocationTemplateMatcher::MatchTemplates(CPreciseConstituent& constituent,
                                                        CTemplateMatches& matches) const
{
	CTemplateMatchState state(TreeMode);
	for (const CCollocationItemTemplate* const root : Dictionary.CollocationItemTemplates()) {
		Verify(root != nullptr, "a collocation template is missing");
		const CTemplateChildRecords* const below = state.Match(*root, constituent);
		if (below == nullptr)
			continue;
		auto match = std::ranges::find(matches, root, &CTemplateMatch::Template);
		if (match == matches.end())
			match = matches.insert(matches.end(), {root, {}});
		match->Constituents.Add(root, &constituent);
		for (const auto& [item, filler] : *below)
			match->Constituents.Add(item, filler->Child);
	}
}
