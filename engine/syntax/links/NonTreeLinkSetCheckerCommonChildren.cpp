// What must hold for the children that conjuncts share.

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/links/NonTreeLinkSetChecker.h"

// Checks the links by which one conjunct takes over a child of another. GetCommonChildChainTop
// climbs from proform to controller until no sharing link leads on; more hops than there are links
// mean a cycle and fail the Verify. CheckCommonChildChains lines up the sharing links of one side,
// counts how many links each overt child is handed on by, and refuses a set where an inner child
// gets further than its outer neighbour. CheckCommonChildFillerLinks compares the slot control
// links of a shared child with those of its repetition. Both checks only read the links.
TConstituentIdentity GetCommonChildChainTop(std::span<CPreciseNonTreeLink* const> links,
                                            const CPreciseConstituent& constituent)
{
	TConstituentIdentity top = constituent.OriginalConstituent;
	for (std::size_t steps = 0;; ++steps) {
		const auto sharing = std::ranges::find_if(links, [&](const CPreciseNonTreeLink* link) {
			return link->Proform->OriginalConstituent == top && link->SharesCommonChild();
		});
		if (sharing == links.end())
			return top;
		Verify(steps < links.size(), "common children form a cycle");
		top = (*sharing)->Controller->OriginalConstituent;
	}
}

// --- How far they reach

namespace {

// Sorts by the conjunct that receives the child, then by the one that gives it. Within one such
// pair the overt children come first, from left to right, so that neighbours in the list are
// neighbours in the text.
bool CompareLinksByPosition(const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second)
{
	if (first.ProformParent->Begin != second.ProformParent->Begin)
		return first.ProformParent->Begin < second.ProformParent->Begin;
	if (first.ControllerParent->Begin != second.ControllerParent->Begin)
		return first.ControllerParent->Begin < second.ControllerParent->Begin;
	Verify(first.ProformParent == second.ProformParent && first.ControllerParent == second.ControllerParent,
	       "two pairs of conjuncts begin at the same places");
	if (first.Controller->IsOvert() != second.Controller->IsOvert())
		return first.Controller->IsOvert();
	return first.Controller->Begin < second.Controller->Begin;
}

// "Yesterday he sang, danced and left": if "he" reaches the third conjunct, "yesterday" can't stop at the second.
//
// A chain is the links that hand one child of the text on from conjunct to conjunct. These are the chains of the
// children on one side of their coordinations; the links are ordered from that side inwards.
class CCommonChildChains {
public:
	using TSide = CSurfaceSlot::TSide;

	CCommonChildChains(std::span<CPreciseNonTreeLink* const> links, TSide side) : isLeft(side == TSide::Left)
	{
		for (const CPreciseNonTreeLink* const link : links) {
			if (link->SharesCommonChild() && SharesChildForwards(*link) == isLeft)
				steps.insert(std::ranges::upper_bound(steps, *link, CompareLinksByPosition, &CStep::GetLink), {link});
		}
		// Reversed, the last conjuncts come first and the rightmost child leads its conjunct.
		// After that both sides are read from outside inwards by the same loops.
		if (!isLeft)
			std::ranges::reverse(steps);
		measureChains();
	}

	// Within a conjunct, lengths may stay equal or fall on the way inwards. If "yesterday" is
	// handed on once and "he" twice, the limit is 1 when "he" comes with 2, and the answer is
	// false. With 2 and then 1 it is true.
	bool AreOuterChainsLongest() const
	{
		const CPreciseConstituent* conjunct = nullptr;
		int limit = NoLimit;
		for (const CStep& step : steps) {
			// Lengths are compared only between children of one giving conjunct, so a change of
			// conjunct lifts the limit. This has to come before the skip below, or a conjunct with
			// only continuing steps would go unnoticed.
			if (std::exchange(conjunct, step.Link->ControllerParent) != step.Link->ControllerParent)
				limit = NoLimit;
			if (!step.StartsChain())
				continue;
			// A child that overlaps the core of its conjunct is held to no limit and sets none for
			// the next.
			if (!standsOutsideCore(*step.Link))
				limit = NoLimit;
			else if (step.ChainLength > std::exchange(limit, step.ChainLength))
				return false;
		}
		return true;
	}

private:
	static constexpr int NoChain = -1;
	static constexpr int NoLimit = std::numeric_limits<int>::max();
	struct CStep {
		const CPreciseNonTreeLink* Link;
		int Chain = NoChain; // the index of its first step
		int ChainLength = 0; // counted there

		const CPreciseNonTreeLink& GetLink() const { return *Link; }
		bool StartsChain() const { return Link->Controller->IsOvert(); }
	};

	const bool isLeft;
	CShortArray<CStep, 16> steps;

	// One pass is enough, because a step is looked for only among those before it, whose chains
	// are known by then. With "he" handed from the first conjunct to the second and on to the
	// third, step 0 starts chain 0 with length 1, and step 1 finds chain 0 and raises its length
	// to 2.
	void measureChains()
	{
		for (int i = 0; i < steps.size(); ++i) {
			steps[i].Chain = steps[i].StartsChain() ? i : findContinuedChain(i);
			if (steps[i].Chain != NoChain)
				++steps[steps[i].Chain].ChainLength;
		}
	}

	// Looks backwards for the step whose proform is the controller of this one, and takes over its
	// chain, which may itself be NoChain. Such a step then adds to no length.
	int findContinuedChain(int index) const
	{
		const CPreciseNonTreeLink& link = *steps[index].Link;
		// The search gives up at the first earlier step whose receiving conjunct ends before the
		// giving conjunct of this link begins, or the mirror image of that on the right.
		for (int i = index - 1; i >= 0 && reaches(*steps[i].Link->ProformParent, *link.ControllerParent); --i) {
			if (steps[i].Link->Proform == link.Controller)
				return steps[i].Chain;
		}
		return NoChain;
	}

	bool reaches(const CPreciseConstituent& outer, const CPreciseConstituent& inner) const
	{
		return isLeft ? outer.End > inner.Begin : outer.Begin < inner.End;
	}

	bool standsOutsideCore(const CPreciseNonTreeLink& link) const
	{
		return isLeft ? link.Controller->End <= link.ControllerParent->CoreBegin
		              : link.Controller->Begin >= link.ControllerParent->CoreEnd;
	}
};

} // namespace

bool CheckCommonChildChains(std::span<CPreciseNonTreeLink* const> links)
{
	if (!CCommonChildChains(links, CSurfaceSlot::TSide::Left).AreOuterChainsLongest()) {
		LogCheckFailure(u"Missing left common child, required by the next common child");
		return false;
	}
	if (!CCommonChildChains(links, CSurfaceSlot::TSide::Right).AreOuterChainsLongest()) {
		LogCheckFailure(u"Missing right common child, required by the previous common child");
		return false;
	}
	return true;
}

// --- The rules of the slots that they fill

namespace {

using CFillerControlLinks = CShortArray<const CPreciseNonTreeLink*, 8>;

// Goes by the filler for which the rule was applied, not by the ends of the link: the filler need
// be neither its controller nor its proform.
void appendControlLinksOfFiller(std::span<CPreciseNonTreeLink* const> links, const CPreciseConstituent& filler,
                                CFillerControlLinks& found)
{
	for (const CPreciseNonTreeLink* const link : links) {
		const auto* const model = link->Model->As<CSlotControlModel>();
		if (model != nullptr && model->RuleSlotFillerIdentity == filler.OriginalConstituent)
			found.push_back(link);
	}
}

// The ends are left out of the comparison, since the child and its repetition are different
// constituents. The rule and both slot numbers have to agree.
bool AreSimilarControlLinks(const CPreciseNonTreeLink& first, const CPreciseNonTreeLink& second)
{
	return FollowSameRule(first, second) && HaveSameSlotNumber(first.ControllerSlot, second.ControllerSlot) &&
	       HaveSameSlotNumber(first.ProformSlot, second.ProformSlot);
}

bool mayBeJoinedHomogeneously(const CPreciseChildSlot& slot)
{
	return std::ranges::any_of(slot.ConjunctionWithNext, [](const CConjunctionLinkModel* model) {
		return model->Rule != nullptr && model->Rule->IsHomogeneous();
	});
}

// None when the common child and its repetition have the same links.
const CPreciseNonTreeLink* findUnmatchedFillerLink(std::span<CPreciseNonTreeLink* const> links,
                                                   const CPreciseNonTreeLink& sharing)
{
	// The conjuncts of the child are shared with it: some certainly, and those behind them perhaps.
	CFillerControlLinks certain, possible, repeated;
	appendControlLinksOfFiller(links, *sharing.Controller, certain);
	if (sharing.Controller->IsOvert()) {
		const CPreciseConstituent& parent = *sharing.ControllerParent;
		int slot = FindSlotOfChild(parent, *sharing.Controller);
		Verify(slot != CPreciseConstituent::NoSlot, "a common child is no child of its conjunct");
		// Both loops share the slot: the second goes on where the first has stopped. So a conjunct
		// goes into the certain or the possible links, not into both.
		for (; parent.AreAllConjunctionRulesMarked(slot); ++slot)
			appendControlLinksOfFiller(links, parent.GetChild(slot + 1), certain);
		for (; mayBeJoinedHomogeneously(parent.Children[slot]); ++slot)
			appendControlLinksOfFiller(links, parent.GetChild(slot + 1), possible);
	}
	appendControlLinksOfFiller(links, *sharing.Proform, repeated);

	const auto hasSimilar = [](const CFillerControlLinks& others, const CPreciseNonTreeLink& link) {
		return std::ranges::any_of(
			others, [&](const CPreciseNonTreeLink* other) { return AreSimilarControlLinks(link, *other); });
	};
	// The two directions differ. A certain link must be repeated, and a repeated one must have a
	// model among the certain or possible links; a possible link without a repetition is no
	// failure.
	for (const CPreciseNonTreeLink* const link : certain) {
		if (!hasSimilar(repeated, *link))
			return link;
	}
	for (const CPreciseNonTreeLink* const link : repeated) {
		if (!hasSimilar(certain, *link) && !hasSimilar(possible, *link))
			return link;
	}
	return nullptr;
}

} // namespace

bool CheckCommonChildFillerLinks(std::span<CPreciseNonTreeLink* const> links)
{
	for (const CPreciseNonTreeLink* const sharing : links) {
		if (!sharing->SharesCommonChild())
			continue;
		if (const CPreciseNonTreeLink* const unmatched = findUnmatchedFillerLink(links, *sharing))
			return RefuseLink(u"Link with a common child rule slot filler has no similar link", *unmatched);
	}
	return true;
}
