// The grammar value of an intermediate constituent over certain positions, and beside a conjunct.

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/intermediate/IntermediateSide.h"

// --- Over certain positions

namespace {

// One edge of the positions that a constituent is asked about.
template <TCoreSide Side>
struct CSpanEdge {
	const CIntermediateConstituent& Constituent;
	int Position;
	std::optional<int> ConjunctEdge;

	CSpanEdge(const CIntermediateConstituent& constituent, int position, std::optional<int> conjunctEdge)
		: Constituent(constituent), Position(position), ConjunctEdge(conjunctEdge)
	{
		// Without flags at the position no conjunct can be joined, so the edge is dropped and the
		// answer is the same as for a span without a conjunct.
		if (constituent.PositionFlags[position] == 0)
			ConjunctEdge.reset();
	}

	// A null model value marks a position that has no result of its own yet, and the rough values
	// stand in for it.
	bool IsReached() const { return !PathsOf<Side>(Constituent).ModelGrammarValues()[Position].IsNull(); }

	std::int32_t GetKey() const
	{
		// Conjunct edges in the same interval share a key, so the cache does not grow with each
		// edge asked about.
		const int interval =
			ConjunctEdge ? rough().ConjunctGrammarValues().FindInterval(rough().ExtentAt(*ConjunctEdge)) : -1;
		// The position fills the upper half and the interval the lower. Position 5 with interval 2
		// gives 5 * 65536 + 2 = 327682; no conjunct is -1, stored as 65535.
		return Position << 16 | static_cast<std::uint16_t>(interval);
	}

	// What its children and conjuncts on this side make possible.
	void Widen(CGrammarValueSet& value) const
	{
		value.Unite(IsReached() ? PathsOf<Side>(Constituent).ModelGrammarValues()[Position]
		                        : rough().GrammarValues().GetValueAt(rough().ExtentAt(Position)));
		if (ConjunctEdge)
			AddValuesOfConjunct<Side>(*Constituent.Constituent, Position, *ConjunctEdge, value);
	}

	// What its children on this side leave.
	void Narrow(CGrammarValueSet& value) const
	{
		// At extent 0 this side adds no positions to the core, so it has nothing to refuse.
		if (IsReached() && rough().ExtentAt(Position) > 0)
			value.Intersect(PathsOf<Side>(Constituent).GrammarValues()[Position]);
	}

private:
	auto rough() const { return SideOf<Side>(*Constituent.Constituent); }
};

} // namespace

CGrammarValueSet CIntermediateConstituent::GetSpanGrammarValue(int begin, int end, std::optional<int> leftConjunctEdge,
                                                               std::optional<int> rightConjunctEdge) const
{
	const CSpanEdge<TCoreSide::Left> left(*this, begin, leftConjunctEdge);
	const CSpanEdge<TCoreSide::Right> right(*this, end, rightConjunctEdge);
	// With neither side reached the rough answer is returned directly and not cached.
	if (!left.IsReached() && !right.IsReached())
		return Constituent->GetGrammarValueForExtent(begin, end, leftConjunctEdge, rightConjunctEdge);

	// An answer with a side that is still missing is only an estimate.
	const bool isFinal = left.IsReached() && right.IsReached();
	// The key is made from the edges after the constructors have dropped conjuncts that cannot be
	// joined.
	const std::uint64_t key = PairKey(left.GetKey(), right.GetKey());
	if (const auto known = GrammarValueCache.find(key); known != GrammarValueCache.end())
		return known->second;

	// Both sides widen before either narrows. Otherwise the second side could bring back values
	// that the first had already refused.
	CGrammarValueSet value;
	left.Widen(value);
	right.Widen(value);
	// Rough analysis gives the upper bound, asked with the conjunct edges that are left, not with
	// those passed in.
	value.Intersect(Constituent->GetGrammarValueForExtent(begin, end, left.ConjunctEdge, right.ConjunctEdge));
	left.Narrow(value);
	right.Narrow(value);
	// Only a final answer is stored, as an estimate would keep being returned after the missing
	// side has been built.
	if (isFinal) {
		Constituent->Model->FilterGrammarValueByParadigm(value);
		GrammarValueCache.emplace(key, value);
	}
	return value;
}

// --- Beside a conjunct

template <TCoreSide Side>
static bool hasConjunctInSlot(const CGenericConstituent& parent, const CGenericChildSlot& link,
                              const CGenericConstituent& child, int rule)
{
	// The conjunct has to be attached to the parent in this same slot, and the rule has to accept
	// the pair.
	return std::ranges::any_of(SideOf<Side>(child).Conjuncts(), [&](int id) {
		return parent.IsAttached(id, link.Index) && AreAcceptedConjuncts(child, child.Graph->GetConstituent(id), rule);
	});
}

template <TCoreSide Side>
static bool applyRulesWithConjuncts(const CGenericConstituent& parent, const CGenericChildSlot& link,
                                    const CGenericConstituent& child, CGrammarValueSet& value)
{
	CGrammarValueSet ofAllRules;
	for (const int number : SideOf<Side>(child).RulesWithConjuncts()) {
		const CConjunctionRule& rule = *child.Graph->Dictionary.ConjunctionRules()[number];
		// The slot is paired with itself because both conjuncts fill it.
		if (!rule.AllowsSlotPair(link.SlotInstance, link.SlotInstance) ||
		    !hasConjunctInSlot<Side>(parent, link, child, number))
			continue;
		// Rules are alternatives: each filters its own copy, and the results are united.
		CGrammarValueSet narrowed = value;
		// With a conjunct on its left the child is filtered as the conjunct of the rule, with one
		// on its right as the head.
		if (Side == TCoreSide::Left ? rule.FilterConjunct(narrowed) : rule.FilterHead(narrowed))
			ofAllRules.Unite(narrowed);
	}
	// If no rule leaves anything, the value of the caller is untouched and the result is false.
	if (ofAllRules.IsNull())
		return false;
	value = std::move(ofAllRules);
	return true;
}

bool CIntermediateConstituent::ApplyLeftConjunctRules(const CIntermediateConstituent& parent, const CChildSlot& link,
                                                      CGrammarValueSet& value) const
{
	return applyRulesWithConjuncts<TCoreSide::Left>(*parent.Constituent, link, *Constituent, value);
}

bool CIntermediateConstituent::ApplyRightConjunctRules(const CIntermediateConstituent& parent, const CChildSlot& link,
                                                       CGrammarValueSet& value) const
{
	return applyRulesWithConjuncts<TCoreSide::Right>(*parent.Constituent, link, *Constituent, value);
}

CGrammarValueSet CIntermediateConstituent::GetConjoinedChildGrammarValue(const CIntermediateConstituent& parent,
                                                                         const CChildSlot& link, TCoreSide side) const
{
	const bool isLeft = side == TCoreSide::Left;
	// Slot index and side share one number: slot 3 gives 7 for the left and 6 for the right. The
	// parent is not in the key because the cache belongs to it.
	const std::uint64_t key = PairKey(Constituent->Id, 2 * link.Index + isLeft);
	if (const auto known = parent.ChildGrammarValueCache.find(key); known != parent.ChildGrammarValueCache.end())
		return known->second;

	// The whole rough value is the start, so the result holds for any span of the child and the
	// key needs no positions.
	CGrammarValueSet value = Constituent->GrammarValue;
	// The slot restricts the value first, and the conjunction rules then work on what it leaves.
	const bool isPossible =
		link.SlotInstance->RestrictFillerGrammarValue(value, parent.Constituent->GrammarValue) &&
		(isLeft ? ApplyLeftConjunctRules(parent, link, value) : ApplyRightConjunctRules(parent, link, value));
	// A failure is cached as an empty value, so it is not worked out again, and it also discards
	// what the slot had already narrowed.
	if (!isPossible)
		value = {};
	parent.ChildGrammarValueCache.emplace(key, value);
	return value;
}
