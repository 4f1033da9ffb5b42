/*
 * Searches for orders of the children under one rule, by growing rows from left to right and
 * following the most promising one. Init lays out the places and creates an empty first row; each
 * call of Next takes the best waiting row, extends it until no child is left, and leaves the
 * alternatives it passed in the queue. Rows refer to their predecessors by index, so a complete
 * order is read backwards along that chain. The row quality leaves out the quality of the rule
 * itself, which is added only when the best reachable quality is asked for.
 */
#include "synthesis/word_order/TemplateOrder.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"

namespace {

// A quick search doesn't look where the word stands, but where it could.
bool canStandAt(const COrderTask& task, TParentSlotLocation location)
{
	if (task.IsThorough())
		return location == task.Word.Location;
	if (task.SurfaceSlot == nullptr)
		return true;
	if (task.SurfaceSlot->IsOfInternalClass())
		return location == TParentSlotLocation::Internal;
	return (location == TParentSlotLocation::Left && task.SurfaceSlot->CanBeLeft()) ||
	       (location == TParentSlotLocation::Right && task.SurfaceSlot->CanBeRight());
}

CQuality calculateRuleQuality(const COrderTask& task, const CCommunicativeForm& rule)
{
	// Stays impossible if the word can stand at none of the three locations.
	CQuality best = ImpossibleQuality;
	for (const TParentSlotLocation location :
	     {TParentSlotLocation::Left, TParentSlotLocation::Right, TParentSlotLocation::Internal}) {
		if (!canStandAt(task, location))
			continue;
		CQuality quality = task.Calculator.CalculateOrderTemplateKeyQuality(rule, location, task.Class);
		if (task.SurfaceSlot != nullptr)
			quality += task.Calculator.CalculateOrderTemplateSlotQuality(task.SurfaceSlot->GetNumber(), location, rule,
			                                                             task.Class);
		best = std::max(best, quality);
	}
	return best;
}

} // namespace

CTemplateOrder::CTemplateOrder(const COrderTask& task, const CCommunicativeForm& rule)
	: task(task), rule(rule), ruleQuality(calculateRuleQuality(task, rule))
{
}

bool CTemplateOrder::Init()
{
	if (task.Children.empty() || !layout.LayOut(task, rule))
		return false;
	createFirstRow();
	return true;
}

CQuality CTemplateOrder::GetBestReachableQuality() const
{
	return IsExhausted() ? ImpossibleQuality : ruleQuality + waitingRows.Peek().Promise;
}

void CTemplateOrder::createFirstRow()
{
	CRow row;
	row.Ways.Add(0);
	CDynamicBitSet taken;
	for (int child = 0; child < task.Children.size(); ++child) {
		for (const COrderLayout::CPlace& place : layout.GetPlaces(child)) {
			taken.Unite(place.Positions);
			// Children that no position can take never enter the rest. Their quality is added to
			// the first row below, and getOrder appends them at the end.
			if (place.Placement.IsPlaced())
				row.Rest.Add(child);
		}
	}
	for (int child = 0; child < task.Children.size(); ++child) {
		CDynamicBitSet positions;
		for (const COrderLayout::CPlace& place : layout.GetPlaces(child))
			positions.Unite(place.Positions);
		// Later used to drop a row as soon as it has gone past the last position from which an
		// obligatory child could still be reached.
		origins.push_back(layout.Positions.GetOrigins(positions, taken));
		if (!row.Rest.Contains(child))
			row.Quality += layout.GetPlaces(child).front().Placement.OwnQuality();
	}
	setPromise(row);
	waitingRows.Push({0, row.Promise});
	rows.push_back(std::move(row));
}

void CTemplateOrder::setPromise(CRow& row) const
{
	row.Promise = row.Quality;
	// The first place of a child has to be its best one, or the promise would be too low and good
	// rows would wait too long. Inversions among the children still to come aren't in it yet.
	for (const int child : row.Rest)
		row.Promise += layout.GetPlaces(child).front().Placement.OwnQuality();
}

// Answers the best of the rows that have one more child; the others wait.
int CTemplateOrder::extendRow(int index)
{
	int best = NoRow;
	const auto add = [&](CRow row) {
		row.Previous = index;
		setPromise(row);
		int worse = static_cast<int>(rows.size());
		rows.push_back(std::move(row));
		// The first row added becomes the best and nothing is queued, since the swap leaves NoRow
		// in the other variable. After that the loser of each comparison goes to the queue; on a
		// tie the earlier row stays the best.
		if (best == NoRow || rows[worse].Promise > rows[best].Promise)
			std::swap(best, worse);
		if (worse != NoRow)
			waitingRows.Push({worse, rows[worse].Promise});
	};
	// A copy, because adding rows may move the array that a reference would point into.
	const CRow row = rows[index];
	const CDynamicBitSet reachable = layout.Positions.GetReachable(row.Ways);
	for (const int child : row.Rest) {
		for (const COrderLayout::CPlace& place : layout.GetPlaces(child)) {
			if (CRow longer = row; placeNext(longer, child, place, reachable))
				add(std::move(longer));
		}
	}
	// Leaving out all the remaining children is one more way to go on, and it completes the row at
	// once.
	if (CRow complete = row; leaveRestUnplaced(complete))
		add(std::move(complete));
	return best;
}

bool CTemplateOrder::placeNext(CRow& row, int child, const COrderLayout::CPlace& place,
                               const CDynamicBitSet& reachable) const
{
	CDynamicBitSet positions = place.Positions;
	// For example, a place with positions 2 and 5 of which only 2 is reachable leaves 3 as the one
	// way on. If a child that must be placed can't start from 3, no way remains and the row is
	// given up. The caller passes a copy, so a failed attempt may leave it half changed.
	positions.Intersect(reachable);
	row.Ways.Clear();
	for (const int position : positions)
		row.Ways.Add(position + 1);
	row.Last = &place;
	row.Rest.Remove(child);
	row.Quality += place.Placement.OwnQuality();
	for (const int later : row.Rest) {
		if (!task.Children[later].CanStayUnplaced)
			row.Ways.Intersect(origins[later]);
		row.Quality += CalculateInversionPenalty(task.Children[child], task.Children[later]);
	}
	return !row.Ways.IsEmpty();
}

bool CTemplateOrder::leaveRestUnplaced(CRow& row) const
{
	for (const int child : row.Rest) {
		if (!task.Children[child].CanStayUnplaced)
			return false;
		row.Quality += getUnplaced(child).OwnQuality();
	}
	// No single child was added in this step, so getOrder must skip the row and append the
	// children as unplaced.
	row.Last = nullptr;
	row.Rest.Clear();
	return true;
}

const COrderPlacement& CTemplateOrder::getUnplaced(int child) const
{
	const COrderLayout::CPlaces places = layout.GetPlaces(child);
	const auto found =
		std::ranges::find_if(places, [](const COrderLayout::CPlace& place) { return !place.Placement.IsPlaced(); });
	Verify(found != places.end(), "a child must have a place");
	return found->Placement;
}

bool CTemplateOrder::Next(CChildrenOrder& order)
{
	if (IsExhausted())
		return false;
	int index = waitingRows.Pop().Row;
	// Follows the best continuation down to a complete row. NoRow means that nothing could follow.
	while (index != NoRow && !rows[index].Rest.IsEmpty())
		index = extendRow(index);
	// All children have found their places, but the rule must also be able to end after the last
	// of them. The order is left untouched when this fails.
	if (index == NoRow || !layout.Positions.GetReachable(rows[index].Ways).Contains(layout.Positions.End()))
		return false;
	getOrder(index, order);
	return !task.IsThorough() || hasObligatoryItems(order);
}

void CTemplateOrder::getOrder(int index, CChildrenOrder& order) const
{
	order.Placements.clear();
	order.LeftCount = 0;
	CDynamicBitSet placed;
	for (; index != NoRow; index = rows[index].Previous) {
		if (rows[index].Last == nullptr)
			continue;
		const COrderPlacement& placement = rows[index].Last->Placement;
		order.Placements.push_back(placement);
		order.LeftCount += placement.IsLeft;
		// The difference of pointers is the index of the child, so the array of children in the
		// task must not move while its placements are in use.
		placed.Add(static_cast<int>(placement.Child - task.Children.begin()));
	}
	std::ranges::reverse(order.Placements);
	// Those without a place follow in the sequence of the task and don't count as left.
	for (int child = 0; child < task.Children.size(); ++child) {
		if (!placed.Contains(child))
			order.Placements.push_back(getUnplaced(child));
	}
}

bool CTemplateOrder::hasObligatoryItems(const CChildrenOrder& order) const
{
	const auto isSatisfied = [&](const COrderItem* item) {
		// An obligatory item is demanded only if its condition holds for the word. It counts as
		// filled when a placement refers to this very item.
		return !item->IsObligatory() ||
		       !CGrammarValueExpression::IsSatisfied(item->GetCondition(), task.GrammarValue) ||
		       std::ranges::find(order.Placements, item, &COrderPlacement::Item) != order.Placements.end();
	};
	return std::ranges::all_of(rule.GetSideExpression(CSurfaceSlot::TSide::Left), isSatisfied) &&
	       std::ranges::all_of(rule.GetSideExpression(CSurfaceSlot::TSide::Right), isSatisfied);
}
