/*
 * Walks through an order rule, first for the left side of a word, then for the right, and gives
 * its children positions from a counter that only an undone or joined stretch sets back. Where the
 * rule leaves an order open, each possibility gets positions of its own, and skips lead to or past
 * them. LayOut drives this: CBuilder fills placements and skips, SetEnd must follow the last skip,
 * ratePlacements adds the qualities that need the finished layout, and groupPlacements merges
 * equally good positions into what GetPlaces offers.
 */
#include "synthesis/word_order/OrderLayout.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"

namespace {

// Longer rows are not permuted.
constexpr int MaxPermutedCount = 4;
// No free group is permuted any more when a layout has become so long.
constexpr int MaxPermutedPosition = 400;

// The first n! rows are the permutations of n members.
constexpr std::uint8_t permutations[][MaxPermutedCount] = {
	{0, 1, 2, 3}, {1, 0, 2, 3}, {0, 2, 1, 3}, {1, 2, 0, 3}, {2, 0, 1, 3}, {2, 1, 0, 3}, {0, 1, 3, 2}, {1, 0, 3, 2},
	{0, 2, 3, 1}, {1, 2, 3, 0}, {2, 0, 3, 1}, {2, 1, 3, 0}, {0, 3, 1, 2}, {1, 3, 0, 2}, {0, 3, 2, 1}, {1, 3, 2, 0},
	{2, 3, 0, 1}, {2, 3, 1, 0}, {3, 0, 1, 2}, {3, 1, 0, 2}, {3, 0, 2, 1}, {3, 1, 2, 0}, {3, 2, 0, 1}, {3, 2, 1, 0}};
// Indexed by the number of members. For three members rows 0 to 5 count; they leave index 3 at the
// end, so their first three entries permute 0, 1 and 2. Row 0 is the given order.
constexpr int permutationCounts[MaxPermutedCount + 1] = {1, 1, 2, 6, 24};

} // namespace

class COrderLayout::CBuilder {
public:
	CBuilder(COrderLayout& layout, const COrderTask& task, const CCommunicativeForm& rule)
		: layout(layout), task(task), ruleValue(task.GrammarValue)
	{
		CGrammarValueExpression::Filter(rule.GetExpression(), ruleValue);
	}

	bool ProcessSideExpression(const CSideExpression& expression, CSurfaceSlot::TSide side);
	void PlaceHead()
	{
		layout.headPosition = next;
		// No child gets the position of the head, so without this skip no way would lead from the
		// left side to the right.
		layout.Positions.AddSkip(next, next + 1);
		++next;
	}
	int End() const { return next; }

private:
	using TKind = COrderElement::TKind;

	// What the members ask for that the walk through the rule is inside.
	struct CTerms {
		static constexpr int NoRestriction = -1;

		CQuality Weight;
		int Restriction = NoRestriction; // the innermost one
	};
	// Linked from the inside out by index: Outer is the restriction around this one, or
	// NoRestriction. Indexes stay valid when the array grows.
	struct CRestriction {
		const CGrammarValueExpression* Expression;
		int Outer;
	};
	// A free group arranges these: an element, or else a child.
	struct CGroupEntry {
		const COrderElement* Element;
		const COrderedChild* Child;
		CTerms Terms;
	};
	using CChildren = CShortArray<const COrderedChild*, 8>;
	using CEnds = CShortArray<int, permutationCounts[MaxPermutedCount]>;

	COrderLayout& layout;
	const COrderTask& task;
	CGrammarValueSet ruleValue; // what the word has where the rule holds

	int next = 0; // the first free position
	const COrderItem* item = nullptr;
	CSurfaceSlot::TSide side = CSurfaceSlot::TSide::Left;
	CShortArray<CRestriction, 8> restrictions; // entries refer to them, so they stay
	CShortArray<CGroupEntry, 8> entries;       // of the free groups that are open
	bool isSequenceBroken = false;

	void ProcessElement(const COrderElement& element, TKind enclosing, const CTerms& terms);
	void ProcessMember(const COrderElement& element, const COrderElementMember& member, TKind kind, CTerms terms);
	void processMembers(const COrderElement& element, TKind kind, const CTerms& terms);
	void processSequence(const COrderElement& element, const CTerms& terms);
	void processChoice(const COrderElement& element, const CTerms& terms);
	void ProcessFreeGroup(const COrderElement& element, TKind enclosing, const CTerms& terms);
	void placeEntry(const CGroupEntry& entry);

	void PlaceSlotFillers(std::uint16_t slot, TKind kind, const CTerms& terms);
	CChildren findFillers(std::uint16_t slot, const CTerms& terms) const;
	bool satisfiesRestrictions(const COrderedChild& child, const CTerms& terms) const;
	void placeChild(const COrderedChild& child, bool canBeSkipped, CQuality weight);

	// Ways that exclude each other are laid out one behind the other: each begins two positions behind the end of the
	// one before, and all lead from one start to the end of the last.
	void endWay(CEnds& ends)
	{
		ends.push_back(next);
		next += 2;
	}
	void joinWays(int start, CEnds& ends)
	{
		if (ends.empty())
			return;
		// With two ways of two children from position 0, the ends are 2 and 6, and the second way
		// begins at 4. The skips become 0 to 4 and 2 to 6, and next goes back from 8 to 6.
		next = ends.back();
		ends.pop_back();
		for (const int end : ends) {
			layout.Positions.AddSkip(start, end + 2);
			layout.Positions.AddSkip(end, next);
		}
	}
};

bool COrderLayout::CBuilder::ProcessSideExpression(const CSideExpression& expression, CSurfaceSlot::TSide sideOfHead)
{
	side = sideOfHead;
	for (const COrderItem* const place : expression) {
		if (!CGrammarValueExpression::IsSatisfied(place->GetCondition(), task.GrammarValue))
			continue;
		const int start = next;
		const CDictionaryBitSet& slots = place->GetGateSlots();
		if (std::ranges::any_of(task.Children,
		                        [&](const COrderedChild& child) { return slots.Contains(child.SurfaceSlot); })) {
			item = place;
			entries.clear();
			ProcessElement(place->GetElement(), TKind::OrderedSelection, {});
		}
		// An unmoved counter means that no child was placed. Only a thorough task rejects the rule
		// for that; otherwise an obligatory place may stay empty.
		if (task.IsThorough() && place->IsObligatory() && next == start)
			return false;
	}
	return true;
}

void COrderLayout::CBuilder::ProcessElement(const COrderElement& element, TKind enclosing, const CTerms& terms)
{
	TKind kind = element.GetKind();
	// Outside a thorough task a missing member no longer breaks the sequence, and each child can
	// be skipped by itself.
	if (kind == TKind::Sequence && !task.IsThorough())
		kind = TKind::OrderedSelection;
	// Only the slots that a sequence reads itself can break it; an empty choice or group inside
	// would go unnoticed.
	Verify(enclosing != TKind::Sequence || kind == TKind::Sequence,
	       "a sequence of an order rule has a member that isn't definite");

	const int start = next, entryCount = entries.size();
	switch (kind) {
	case TKind::OrderedSelection:
		processMembers(element, kind, terms);
		break;
	case TKind::Sequence:
		// An inner sequence belongs to the outer one: it gets no skip of its own, and a slot
		// without fillers breaks the whole.
		if (enclosing == TKind::Sequence)
			processMembers(element, kind, terms);
		else
			processSequence(element, terms);
		break;
	case TKind::RepeatableChoice:
		processChoice(element, terms);
		break;
	case TKind::FreeGroup:
		ProcessFreeGroup(element, enclosing, terms);
		return; // a group around it arranges its members too
	default:
		GenerateInternalError("an order rule has an element of an unknown kind");
	}
	// For a group around it the element counts as one entry, in place of those of its members. If
	// it placed no child, it leaves none, which placeEntry counts on.
	entries.resize(entryCount);
	if (next != start)
		entries.push_back({&element, nullptr, terms});
}

void COrderLayout::CBuilder::processMembers(const COrderElement& element, TKind kind, const CTerms& terms)
{
	for (const COrderElementMember* const member : element.GetMembers())
		ProcessMember(element, *member, kind, terms);
}

void COrderLayout::CBuilder::ProcessMember(const COrderElement& element, const COrderElementMember& member, TKind kind,
                                           CTerms terms)
{
	// A member that is passed over here doesn't break a sequence around it.
	if (!CGrammarValueExpression::IsSatisfied(member.GetCondition(), ruleValue))
		return;
	// The terms are a copy, so weight and restriction hold for what lies inside this member and
	// are gone for the next. Weights add up with the nesting.
	terms.Weight += member.GetWeight();
	if (const CGrammarValueExpression* const restriction = member.GetRestriction()) {
		restrictions.push_back({restriction, terms.Restriction});
		terms.Restriction = restrictions.size() - 1;
	}
	switch (member.GetKind()) {
	case COrderElementMember::TKind::Slot:
		PlaceSlotFillers(member.GetSlotNumber(), kind, terms);
		break;
	case COrderElementMember::TKind::Variable:
		if (task.LinearOrderVariables.Contains(member.GetVariableNumber()))
			ProcessElement(CLinearOrderVariable::Get(&element, member.GetVariableNumber()).GetElement(), kind, terms);
		break;
	case COrderElementMember::TKind::NestedElement:
		ProcessElement(element.GetNestedElement(member), kind, terms);
		break;
	case COrderElementMember::TKind::Invalid:
		GenerateInternalError("an order rule has a member of an unknown kind");
	}
}

// All or none: a way leads past the whole, but not past all children of a member.
void COrderLayout::CBuilder::processSequence(const COrderElement& element, const CTerms& terms)
{
	const int start = next, skipCount = layout.Positions.SkipCount();
	const std::size_t placementCount = layout.placements.size();
	isSequenceBroken = false;
	processMembers(element, TKind::Sequence, terms);
	if (isSequenceBroken) {
		// Counter, placements and skips go back together: a leftover placement would share its
		// position with a later child, and a leftover skip would open a way that the rule doesn't
		// have.
		next = start;
		layout.placements.resize(placementCount);
		layout.Positions.TruncateSkips(skipCount);
	} else if (next != start) {
		// With two slots and one child in each, from 0, the children take 0 and 1 and the only
		// skip is 0 to 2, so both stand or neither.
		layout.Positions.AddSkip(start, next);
	}
}

// Each member that places a child becomes a way, so a path uses at most one of them. Two members
// with one child each, from 0, stand at 0 and 3; the skips are 0 to 3 and 1 to 4, and next ends at
// 4.
void COrderLayout::CBuilder::processChoice(const COrderElement& element, const CTerms& terms)
{
	const int start = next;
	CEnds ends;
	for (const COrderElementMember* const member : element.GetMembers()) {
		const int before = next;
		ProcessMember(element, *member, TKind::RepeatableChoice, terms);
		if (next != before)
			endWay(ends);
	}
	joinWays(start, ends);
}

// The first pass lays the members out in the order of the rule, which serves as row 0, and
// collects them as entries; the other rows are placed from these. A group directly inside a group
// only hands its entries up, so {A, {B, C}} with one child each is permuted as three members in
// six rows.
void COrderLayout::CBuilder::ProcessFreeGroup(const COrderElement& element, TKind enclosing, const CTerms& terms)
{
	const int start = next, firstEntry = entries.size();
	processMembers(element, TKind::FreeGroup, terms);

	CShortArray<CGroupEntry, 8> members;
	for (int i = firstEntry; i < entries.size(); ++i) {
		const COrderedChild* const child = entries[i].Child;
		// A child can fit several members. Only its first entry counts, or one row would place it
		// twice.
		if (child == nullptr || std::ranges::find(members, child, &CGroupEntry::Child) == members.end())
			members.push_back(entries[i]);
	}
	entries.resize(firstEntry);
	// Beyond these limits only the order of the rule remains. Four single children from 0 fill 24
	// rows of six positions and leave next at 142. The position is tested before the rows are
	// placed, so one group may still run past it.
	if (enclosing != TKind::FreeGroup && members.size() >= 2 && members.size() <= MaxPermutedCount &&
	    next <= MaxPermutedPosition) {
		CEnds ends;
		endWay(ends);
		for (int row = 1; row < permutationCounts[members.size()]; ++row) {
			for (int i = 0; i < members.size(); ++i)
				placeEntry(members[permutations[row][i]]);
			endWay(ends);
		}
		joinWays(start, ends);
	}
	// Placing the rows may have pushed entries for the same elements again.
	entries.resize(firstEntry);
	for (const CGroupEntry& member : members)
		entries.push_back(member);
}

void COrderLayout::CBuilder::placeEntry(const CGroupEntry& entry)
{
	const int before = next;
	if (entry.Child != nullptr)
		placeChild(*entry.Child, /*canBeSkipped=*/true, entry.Terms.Weight);
	else
		ProcessElement(*entry.Element, TKind::FreeGroup, entry.Terms);
	Verify(next != before, "a member of a free group has lost its children");
}

void COrderLayout::CBuilder::PlaceSlotFillers(std::uint16_t slot, TKind kind, const CTerms& terms)
{
	const CChildren fillers = findFillers(slot, terms);
	for (const COrderedChild* const filler : fillers)
		entries.push_back({nullptr, filler, terms});
	isSequenceBroken |= kind == TKind::Sequence && fillers.empty();

	const int start = next, count = fillers.size();
	const auto placeAll = [&](auto indexOf) {
		// In a sequence the first filler of a row gets no skip, so the slot can't stay empty; the
		// others can still be left out.
		for (int i = 0; i < count; ++i)
			placeChild(*fillers[indexOf(i)], kind != TKind::Sequence || i > 0, terms.Weight);
	};
	const auto inSourceOrder = [](int i) { return i; };
	// In a free group the fillers are entries of their own, and the group permutes them.
	if (count < 2 || !task.IsThorough() || kind == TKind::FreeGroup) {
		placeAll(inSourceOrder);
		return;
	}
	CEnds ends;
	// Five or more fillers get two rows, the source order and its reverse, instead of at least
	// 120.
	if (count > MaxPermutedCount) {
		placeAll(inSourceOrder);
		endWay(ends);
		placeAll([&](int i) { return count - 1 - i; });
		endWay(ends);
	} else {
		for (int row = 0; row < permutationCounts[count]; ++row) {
			placeAll([&](int i) { return permutations[row][i]; });
			endWay(ends);
		}
	}
	joinWays(start, ends);
}

COrderLayout::CBuilder::CChildren COrderLayout::CBuilder::findFillers(std::uint16_t slot, const CTerms& terms) const
{
	CChildren fillers;
	// Keeps the order of task.Children, which CollectOrderedChildren sorts by source position;
	// PlaceSlotFillers takes it for the source order.
	for (const COrderedChild& child : task.Children) {
		const bool isAllowed = side == CSurfaceSlot::TSide::Left ? child.CanBeLeft : child.CanBeRight;
		if (child.SurfaceSlot == slot && isAllowed && satisfiesRestrictions(child, terms))
			fillers.push_back(&child);
	}
	return fillers;
}

bool COrderLayout::CBuilder::satisfiesRestrictions(const COrderedChild& child, const CTerms& terms) const
{
	const CGrammarValueSet& value = child.Child->GrammarValue;
	// A child without a grammar value passes whatever the restrictions ask.
	if (value.IsNull())
		return true;
	for (int i = terms.Restriction; i != CTerms::NoRestriction; i = restrictions[i].Outer) {
		if (!CGrammarValueExpression::IsSatisfied(restrictions[i].Expression, value))
			return false;
	}
	return true;
}

void COrderLayout::CBuilder::placeChild(const COrderedChild& child, bool canBeSkipped, CQuality weight)
{
	const CGrammarValueSet& value = child.Child->GrammarValue;
	COrderPlacement& placement = layout.placements.emplace_back();
	// Points into task.Children, so these must not move while the layout is in use. ratePlacements
	// also gets the index of the child from this pointer.
	placement.Child = &child;
	placement.Position = next;
	placement.Item = item;
	placement.PlaceQuality = weight;
	if (!value.IsNull())
		placement.PlaceQuality += task.Calculator.GetLinearOrderZoneQuality(item->GetPositionGrammeme(), value);
	if (canBeSkipped)
		layout.Positions.AddSkip(next, next + 1);
	++next;
}

// Needs a fresh layout, since nothing is cleared first. Left side, head and right side must come
// in this order because they share one counter. After false the layout is only partly filled.
bool COrderLayout::LayOut(const COrderTask& task, const CCommunicativeForm& rule)
{
	using enum CSurfaceSlot::TSide;
	CBuilder builder(*this, task, rule);
	if (!builder.ProcessSideExpression(rule.GetSideExpression(Left), Left))
		return false;
	builder.PlaceHead();
	if (!builder.ProcessSideExpression(rule.GetSideExpression(Right), Right))
		return false;
	Positions.SetEnd(builder.End());
	ratePlacements(task, rule);
	groupPlacements();
	return true;
}

void COrderLayout::ratePlacements(const COrderTask& task, const CCommunicativeForm& rule)
{
	CDynamicBitSet placed;
	for (const COrderPlacement& placement : placements)
		placed.Add(static_cast<int>(placement.Child - task.Children.begin()));
	// Afterwards each child has at least one placement, if only one without a position.
	// groupPlacements needs that: it numbers the groups by their order, and GetPlaces takes this
	// number for the index of the child.
	for (int i = 0; i < task.Children.size(); ++i) {
		const COrderedChild& child = task.Children[i];
		if (placed.Contains(i) && !child.CanStayUnplaced)
			continue;
		COrderPlacement& placement = placements.emplace_back();
		placement.Child = &child;
		if (!child.CanStayUnplaced)
			placement.PlaceQuality = task.Calculator.Parameters().ExtraConstituentInCommFormQuality;
	}

	// The same for all places on one side.
	const auto rateDistance = [&](const COrderedChild& child, bool isRight) {
		CQuality sum;
		// describeChild sets the second slot only where it differs from the first, so none is
		// counted twice.
		for (const std::uint16_t slot : {child.SurfaceSlot, child.NextConjunctSlot}) {
			if (slot == UndefinedSurfaceSlot)
				continue;
			const CLinkDistanceQuality counted =
				task.Calculator.Statistics().LinkDistances.CalculateQuality({.SurfaceSlot = slot,
			                                                                 .OrderTemplate = GetObjectId(&rule, &rule),
			                                                                 .IsRight = isRight,
			                                                                 .ChildLength = child.Size});
			sum += counted.Link + counted.Length;
		}
		return sum;
	};
	struct CDistances {
		CQuality Left;
		CQuality Right;
	};
	CShortArray<CDistances, 8> distances;
	for (const COrderedChild& child : task.Children)
		distances.push_back({rateDistance(child, false), rateDistance(child, true)});

	for (COrderPlacement& placement : placements) {
		const bool isLeft = placement.Position < headPosition;
		const CDistances& distance = distances[static_cast<int>(placement.Child - task.Children.begin())];
		placement.IsLeft = isLeft;
		placement.DistanceQuality = isLeft ? distance.Left : distance.Right;
		if (placement.IsPlaced()) // the others don't know their side yet
			placement.SideChangePenalty = isLeft ? placement.Child->LeftSidePenalty : placement.Child->RightSidePenalty;
	}
}

void COrderLayout::groupPlacements()
{
	// Positions of one item lie next to each other in the layout, so ordering equal qualities by
	// position also keeps the placements of one item together for the merging below.
	std::ranges::sort(placements, [](const COrderPlacement& a, const COrderPlacement& b) {
		if (a.Child != b.Child)
			return a.Child < b.Child; // they are neighbours in one array
		return a.OwnQuality() != b.OwnQuality() ? a.OwnQuality() > b.OwnQuality() : a.Position < b.Position;
	});
	CShortArray<int, 8> begins;
	const COrderPlacement* previous = nullptr;
	for (const COrderPlacement& placement : placements) {
		const bool isOfSameChild = previous != nullptr && previous->Child == placement.Child;
		if (!isOfSameChild)
			begins.push_back(static_cast<int>(places.size()));
		// A child with equal quality at 0 and 4 and a lower one at 6, all from one item, gets two
		// places: {0, 4} and then {6}.
		if (!isOfSameChild || previous->OwnQuality() != placement.OwnQuality() || previous->Item != placement.Item)
			places.emplace_back().Placement = placement;
		if (placement.IsPlaced())
			places.back().Positions.Add(placement.Position);
		previous = &placement;
	}
	// The closing entry gives the last child its end. The spans are made only now, because places
	// could still move its content while it grew.
	begins.push_back(static_cast<int>(places.size()));
	for (int child = 0; child + 1 < begins.size(); ++child)
		placesOfChildren.push_back(CPlaces(places).subspan(begins[child], begins[child + 1] - begins[child]));
}
