// Can a template be laid over the sentence? Its items are walked from left to right, each turning the positions where
// it may begin into those where it may end, and then back again, which keeps what fits on both sides. Only an item
// that the text must have can fail: the others add to the positions that they are given.

#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

// --- What the sentence has at all

static bool HasOmittedGroup(const CItem* item)
{
	return (item->IsObligatory() && item->IsGroup()) || std::ranges::any_of(item->GetMembers(), HasOmittedGroup);
}

// A poor template restores nothing itself, but may share the word of one that is not much better.
static bool isGroupGoodEnough(const CState& state, const CItem& group)
{
	const CQuality quality = TemplateQualityOf(state, group.GetTemplate());
	const CQuality delta = state.Settings.SimilarItemQualityDelta;
	if (quality >= state.Settings.EllipsisTemplateQuality)
		return true;
	// Only a template below the threshold gets here, and the first constituent made from a model
	// of this item decides. With a threshold of -100, a delta of 20 and a rival whose best match
	// has -95, the limit is -115 and a quality of -110 passes. A rival with -50 raises the limit
	// to -70, and it fails.
	for (const auto& [position, rival] : state.PositionEllipsisConstituents) {
		if (!IsModelOfItem(*rival->Model, group))
			continue;
		CQuality best = state.Settings.EllipsisTemplateQuality;
		for (const CEllipsisMatch& match : rival->EllipsisTemplates)
			best = std::max(best, match.TemplateQuality);
		return quality >= best - delta;
	}
	return false;
}

static bool mayHaveWordOfItem(const CState& state, const CItem& item)
{
	const CLexeme* const lexeme = item.GetLexeme();
	// WorkGrammarValue unites the values of many words, so this test can rule an item out but
	// doesn't prove that one word fits. A null or clear value fits nothing.
	const auto fits = [&](const CGrammarValueSet& value) {
		return !value.IsNullOrClear() && CGrammarValueExpression::IsSatisfied(item.GetExpression(), value);
	};
	return (lexeme == nullptr || OccursInSentence(state.Graph, *lexeme) || state.PresentObjects.contains(lexeme)) &&
	       (fits(state.Graph.AllModelsGrammarValue) || fits(state.WorkGrammarValue));
}

// Some words are only left out of translations: analysis makes no models of them.
static bool mayHaveModelOfItem(const CState& state, const CItem& item)
{
	return state.IsInitialPass ? item.CheckGrammarValue(state.Graph.UniversalGrammarValue)
	                           : state.ItemEllipsisModels.contains(&item);
}

static bool IsItemUsable(const CState& state, const CItem& item, bool isPreparatory)
{
	Verify(state.IsInitialPass || !isPreparatory, "a build admits a template in a preparatory cycle");
	// Comes before the exit below, so a member with an omitted core needs a possible model even if
	// the text need not have it.
	if (item.HasOmittedCore() && !mayHaveModelOfItem(state, item))
		return false;
	if (!item.IsRequiredInText())
		return true;
	if (item.IsGroup() ? !isGroupGoodEnough(state, item)
	                   : !mayHaveWordOfItem(state, item) && !(isPreparatory && CheckItemGrammar(state, item)))
		return false;

	const bool isConjunct = item.NeedsPreviousConjunct() || item.NeedsNextConjunct();
	const bool needsWord = state.IsInitialPass && !item.IsGroup();
	// Without a slot or a conjunction rule an exact cycle rejects the item, while a preparatory
	// one accepts it without a look at its members.
	if (!HasSlotAmong(item, needsWord ? state.FillableSlots : state.Graph.ActiveSlots) ||
	    (isConjunct && state.Graph.CandidateConjunctionRules.IsEmpty()))
		return isPreparatory;
	// One member with an omitted core makes the check exact for all its siblings. CanUseTemplate,
	// passMember and MatchTemplate keep to the same rule, so change them together.
	const bool areMembersPreparatory = isPreparatory && !HasOmittedCoreAmong(item.GetMembers());
	return std::ranges::all_of(
		item.GetMembers(), [&](const CItem* member) { return IsItemUsable(state, *member, areMembersPreparatory); });
}

bool CanUseTemplate(const CState& state, const CEllipsisTemplate& ellipsis, bool isPreparatory)
{
	const CItems& items = ellipsis.GetItems();
	// The limit in isGroupGoodEnough is never below the threshold less the delta, so no group of a
	// poorer template could pass. Such a template is dropped before its items are examined.
	const CQuality poorest = state.Settings.EllipsisTemplateQuality - state.Settings.SimilarItemQualityDelta;
	if (std::ranges::any_of(items, HasOmittedGroup) && TemplateQualityOf(state, ellipsis) < poorest)
		return false;
	isPreparatory = isPreparatory && !HasOmittedCoreAmong(items);
	return std::ranges::all_of(items, [&](const CItem* item) {
		return !item->IsRequiredInText() || IsItemUsable(state, *item, isPreparatory);
	});
}

// --- The walk

// Where the phrases in brackets have their edges on that side.
template <TCoreSide Side>
static CDynamicBitSet GetSpecialUnitPositions(const CGenericConstituentsGraph& graph)
{
	CDynamicBitSet positions;
	for (const CGenericConstituent* const constituent : graph.Constituents) {
		if (HasRealBrackets(*constituent))
			positions.Add(SideOf<Side>(*constituent).CoreEdge());
	}
	return positions;
}

// Step 0 is the item met first: of three items, item 0 on the way right and item 2 on the way
// left.
template <TCoreSide Towards>
static const CItem& itemOnTheWay(const CItems& items, int step)
{
	return *items[Towards == TCoreSide::Right ? step : items.Count() - 1 - step];
}

namespace {

// Lays one item over the text in one direction: its members, each through a walk of its own, and
// its core. Positions go in as possible beginnings and come out as possible ends. The walk to the
// left reads what the walk to the right has left in the state, so it can't run first.
template <TCoreSide Towards>
class CItemWalk {
public:
	CItemWalk(CState& state, const CItem& item, CCycle cycle)
		: state(state),
		  graph(state.Graph),
		  item(item),
		  members(item.GetMembers()),
		  cycle(cycle),
		  found(isForward ? state.ItemConstituents : state.ItemFinalConstituents)
	{
	}

	bool ProcessItem(CDynamicBitSet& positions);

private:
	static constexpr bool isForward = Towards == TCoreSide::Right;

	CState& state;
	const CGenericConstituentsGraph& graph;
	const CItem& item;
	const CItems& members;
	const CCycle cycle;
	CByItem<CDynamicBitSet>& found;

	bool passOnce(CDynamicBitSet& current);
	bool passAroundCentre(CDynamicBitSet& current);
	bool passInAnyOrder(CDynamicBitSet& current);
	bool mayHaveMembersBeforeCore() const;
	CDynamicBitSet getEdgesOfLinkedMembers() const;
	bool CheckLinkedMembers();
	bool mayRepeatAsConjunct() const;

	bool passCore(CDynamicBitSet& positions)
	{
		ProcessCore<Towards>(state, item, cycle, positions);
		return !positions.IsEmpty();
	}
	bool passMember(int step, CDynamicBitSet& positions)
	{
		// The second flag hands down this item's own cycle, which may be preparatory even when an
		// omitted core among the members makes theirs exact.
		const CCycle ofMember{cycle.IsPreparatory && !HasOmittedCoreAmong(members), cycle.IsPreparatory};
		return CItemWalk(state, itemOnTheWay<Towards>(members, step), ofMember).ProcessItem(positions);
	}
	// Only then do the links of the graph tell what its constituents can have.
	bool hasKnownChildren() const { return !cycle.IsPreparatory && !state.IsInitialPass && !item.HasOmittedCore(); }
	template <class TTest>
	bool anyConstituent(const CByItem<CDynamicBitSet>& sets, TTest test) const
	{
		const CDynamicBitSet* const ids = sets.Find(&item);
		return ids != nullptr && std::ranges::any_of(*ids, [&](int id) { return test(graph.GetConstituent(id)); });
	}
};

template <TCoreSide Towards>
bool CItemWalk<Towards>::ProcessItem(CDynamicBitSet& positions)
{
	if (isForward && positions.IsEmpty())
		return false;
	// On the way back an item without constituents from the way right counts as not reached,
	// unless its core is omitted. If the text need not have it, it is stepped over and the
	// positions stay as they were.
	const bool wasReached = isForward || item.HasOmittedCore() || state.ItemConstituents.contains(&item);
	if (!wasReached || positions.IsEmpty()) {
		if (item.IsRequiredInText())
			positions.Clear();
		return !item.IsRequiredInText();
	}

	// The walk enters brackets at the edge that it meets first, the left one on the way right. The
	// same test after the loop asks for the other edge.
	if (item.NeedsBracketedParent())
		positions.Intersect(GetSpecialUnitPositions<OppositeSide(Towards)>(graph));
	CDynamicBitSet current = positions;
	// What stays here are the ends of a match without the item. With positions {2}, an optional
	// item keeps 2 as an end, while a required one starts with none and must gain its ends in the
	// loop.
	if (item.IsRequiredInText())
		positions.Clear();

	// Each round starts from new positions, so there are no more rounds than positions.
	for (CDynamicBitSet seen; !current.IsEmpty();) {
		// A repeatable item that leads from 2 to 4 and from 4 to 6 starts with {2}, then with {4},
		// and gathers the ends 4 and 6. If a later round fails, the ends of the earlier ones stay.
		seen.Unite(current);
		if (!passOnce(current))
			break;
		positions.Unite(current);
		current.Subtract(seen);
		if (item.NeedsBracketedParent()) {
			Verify(current.IsEmpty() || !item.IsRepeatable(), "an ellipsis item that fills brackets is repeatable");
			break;
		}
		if (!item.IsRepeatable()) {
			// An item that isn't repeatable may still go on as a chain of conjuncts, but then the
			// next round begins only at conjunction positions.
			if (!mayRepeatAsConjunct())
				break;
			current.Intersect(graph.ConjunctionPositions);
		}
	}

	if (item.NeedsBracketedParent())
		positions.Intersect(GetSpecialUnitPositions<Towards>(graph));
	return !item.IsRequiredInText() || !positions.IsEmpty();
}

template <TCoreSide Towards>
bool CItemWalk<Towards>::passOnce(CDynamicBitSet& current)
{
	const auto keepToConjunctions = [&](bool needsConjunct) {
		if (needsConjunct && !(isForward && cycle.IsPreparatory))
			current.Intersect(graph.ConjunctionPositions);
	};
	// Previous and next are meant as in the text. The walk therefore enters an item on its
	// previous side when it goes right, and on its next side when it goes left.
	keepToConjunctions(isForward ? item.NeedsPreviousConjunct() : item.NeedsNextConjunct());
	if (!(item.GetCentre() < 0 ? passInAnyOrder(current) : passAroundCentre(current)))
		return false;
	if (hasKnownChildren() && !CheckLinkedMembers())
		return false;
	keepToConjunctions(isForward ? item.NeedsNextConjunct() : item.NeedsPreviousConjunct());
	return true;
}

template <TCoreSide Towards>
bool CItemWalk<Towards>::passAroundCentre(CDynamicBitSet& current)
{
	// The centre is the number of members to the left of the core. With five members and a centre
	// of 2, the core comes after two steps on the way right and after three on the way left.
	const int coreStep = isForward ? item.GetCentre() : members.Count() - item.GetCentre();
	for (int step = 0; step < coreStep; ++step) {
		if (!passMember(step, current))
			return false;
	}
	if (!passCore(current))
		return false;
	if (coreStep == members.Count())
		return true;

	// Called after passCore, because it reads the constituents recorded for this item. An empty
	// set puts no limit on the members beyond the core.
	const CDynamicBitSet edges = getEdgesOfLinkedMembers();
	for (int step = coreStep; step < members.Count(); ++step) {
		if (!passMember(step, current))
			return false;
		if (!edges.IsEmpty())
			current.Intersect(edges);
	}
	return true;
}

// Where the outermost member is an ordinary child, all of them end where their parent can.
template <TCoreSide Towards>
CDynamicBitSet CItemWalk<Towards>::getEdgesOfLinkedMembers() const
{
	CDynamicBitSet edges;
	// The last step is the outermost member on this side. The caller has made sure that a member
	// lies beyond the core, so the index is valid.
	if (!hasKnownChildren() || !IsLinkedInText(itemOnTheWay<Towards>(members, members.Count() - 1)))
		return edges;
	for (const int id : *found.Find(&item)) {
		const auto side = SideOf<Towards>(graph.GetConstituent(id));
		const CPositionStretch reach = COutwards<Towards>::Stretch(side.Limit(), side.FarthestEdge());
		for (const int position : side.Positions()) {
			if (position >= reach.First && position <= reach.Last)
				edges.Add(position);
		}
	}
	return edges;
}

// Without a centre each member may stand on either side of the core.
template <TCoreSide Towards>
bool CItemWalk<Towards>::passInAnyOrder(CDynamicBitSet& current)
{
	if (members.IsEmpty())
		return passCore(current);

	CDynamicBitSet atCore = current;
	int countBefore = 0;
	if (mayHaveMembersBeforeCore()) {
		for (; countBefore < members.Count() && passMember(countBefore, current); ++countBefore) {
			// A member that needs a conjunct after it can't be followed directly by the core, so
			// its ends are no beginnings for the core.
			if (!itemOnTheWay<Towards>(members, countBefore).NeedsNextConjunct())
				atCore.Unite(current);
		}
	}
	if (!passCore(atCore))
		return false;

	current = atCore;
	bool areAllFound = true;
	// A member may follow the core directly, because those before it may have stood on the other
	// side. Only members that were not passed before the core must be found now: if two of three
	// were, members 0 and 1 may fail here, but member 2 may not.
	for (int step = 0; step < members.Count(); ++step) {
		if (!itemOnTheWay<Towards>(members, step).NeedsPreviousConjunct())
			current.Unite(atCore);
		if (!passMember(step, current) && step >= countBefore)
			areAllFound = false;
	}
	if (countBefore == members.Count())
		current.Unite(atCore);
	return areAllFound;
}

template <TCoreSide Towards>
bool CItemWalk<Towards>::mayHaveMembersBeforeCore() const
{
	// On the way left, the members met before the core stand to its right in the text. Unless the
	// core is omitted, they are tried only in an exact cycle, and only if a word matched on the
	// way right can take children there.
	const auto takesRightChildren = [](const CGenericConstituent& word) { return word.Model->RightSideSlotsPresent; };
	return isForward || item.HasOmittedCore() ||
	       (!cycle.IsPreparatory && anyConstituent(state.ItemConstituents, takesRightChildren));
}

// Keeps the constituents that have a child for each obligatory member with an ordinary link.
template <TCoreSide Towards>
bool CItemWalk<Towards>::CheckLinkedMembers()
{
	CDynamicBitSet* const kept = found.Find(&item);
	if (kept == nullptr)
		return false;
	// If a member's matches have the parents {3} and {3, 5}, the constituents {3, 4, 5} shrink to
	// {3, 5}. A second member with the parent {5} leaves {5}. The narrowed set stays in the state.
	for (const CItem* const member : members) {
		if (!member->IsObligatory() || !IsLinkedInText(*member))
			continue;
		const CDynamicBitSet* const children = found.Find(member);
		if (children == nullptr)
			return false;
		CDynamicBitSet parents;
		for (const int id : *children)
			parents.Unite(graph.GetConstituent(id).Parents);
		kept->Intersect(parents);
	}
	return !kept->IsEmpty();
}

// A chain of conjuncts counts as one match of an item.
template <TCoreSide Towards>
bool CItemWalk<Towards>::mayRepeatAsConjunct() const
{
	return item.HasOmittedCore() || anyConstituent(found, [](const CGenericConstituent& word) {
			   return isForward ? !word.Model->ConjunctionRulesA.IsEmpty() || !word.Model->ConjunctionRulesC.IsEmpty()
		                        : MayFollowConjunct(word.GrammarValue);
		   });
}

} // namespace

template <TCoreSide Towards>
static bool walkTemplate(CState& state, const CItems& items, CCycle cycle, CDynamicBitSet& positions)
{
	for (int step = 0; step < items.Count(); ++step) {
		if (!CItemWalk<Towards>(state, itemOnTheWay<Towards>(items, step), cycle).ProcessItem(positions))
			return false;
	}
	return true;
}

bool MatchTemplate(CState& state, const CEllipsisTemplate& ellipsis, bool isPreparatory)
{
	const CItems& items = ellipsis.GetItems();
	const CCycle cycle{.IsPreparatory = isPreparatory && !HasOmittedCoreAmong(items), .IsOuterPreparatory = true};
	CDynamicBitSet positions = CDynamicBitSet::Full(state.Graph.GetPositionCount());
	// The positions are not reset in between: the walk to the left starts from the ends that the
	// walk to the right has reached. The set is then dropped, as the result of a match is what the
	// walks leave in the state.
	if (!walkTemplate<TCoreSide::Right>(state, items, cycle, positions) ||
	    !walkTemplate<TCoreSide::Left>(state, items, cycle, positions))
		return false;
	if (!state.IsInitialPass && state.Graph.KeepEllipsisDetails) {
		for (const CItem* const item : items)
			SaveGroupRecords(state, *item);
	}
	return true;
}

} // namespace RoughEllipsis
