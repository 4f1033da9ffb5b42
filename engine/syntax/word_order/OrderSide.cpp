/*
 * Holds the children on one side of a core as a row of entries, and for each entry a record of the
 * matches that took it. Add fills the row, the sort and the edge placement settle its order, and
 * the slot index turns that order into bit masks, which the questions about slots and variables
 * read. In a record each match adds one alternative to the conditions and one to the restrictions,
 * so that cutting the matches by stamp also tells how far to cut the other two.
 */
#include "syntax/word_order/OrderSide.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"

void CExpressionAlternatives::Add(CExpressions alternative)
{
	// The freeing call stores nothing, nor do those after it, so ends then counts exactly the
	// calls before it. With two lists stored and the third call empty, Truncate(3) changes
	// nothing, while Truncate(2) keeps both lists and clears the flag.
	isFree = isFree || alternative.empty();
	if (isFree)
		return;
	for (const CGrammarValueExpression* const expression : alternative)
		expressions.push_back(expression);
	ends.push_back(expressions.size());
}

void CExpressionAlternatives::Truncate(int count)
{
	// With fewer alternatives than that, the call that made it free is among those that stay.
	if (ends.size() < count)
		return;
	ends.resize(count);
	expressions.resize(ends.empty() ? 0 : ends.back());
	isFree = false;
}

bool CExpressionAlternatives::Filter(CGrammarValueSet& value) const
{
	if (isFree || ends.empty())
		return true;

	CGrammarValueSet allowed;
	CExpressions previous;
	int begin = 0;
	for (const int end : ends) {
		const CExpressions alternative = CExpressions(expressions).subspan(begin, end - begin);
		begin = end;
		// Equal lists in a row would only give the same set again. A stored list is never empty,
		// so the first one always differs from the empty start value.
		if (std::ranges::equal(alternative, std::exchange(previous, alternative)))
			continue;
		CGrammarValueSet narrowed = value;
		const auto narrow = [&](const CGrammarValueExpression* expression) {
			return CGrammarValueExpression::Filter(expression, narrowed);
		};
		if (std::ranges::all_of(alternative, narrow))
			allowed.Unite(narrowed);
		// The union has grown back to the whole value: further alternatives can't change the
		// outcome.
		if (allowed == value)
			return true;
	}
	if (allowed.IsNull())
		return false;
	value = std::move(allowed);
	return true;
}

void COrderPositionRecord::RecordMatch(CMatch match, CExpressions onParent, CExpressions onChildren)
{
	// Such a match would loosen nothing. One with a later stamp is still recorded, because
	// PruneRecords cuts the entry before by the last stamp found here.
	if (IsFree() && matches.back().Stamp == match.Stamp)
		return;
	matches.push_back(match);
	conditions.Add(onParent);
	restrictions.Add(onChildren);
}

void COrderPositionRecord::Truncate(int stamp)
{
	// Popping from the back relies on matches being recorded with stamps that don't decrease. A
	// match with the given stamp itself stays.
	while (!matches.empty() && matches.back().Stamp > stamp)
		matches.pop_back();
	conditions.Truncate(matches.size());
	restrictions.Truncate(matches.size());
}

void COrderSide::Clear()
{
	Entries.clear();
	Records.clear();
	slotPositions.clear();
}

bool COrderSide::Add(COrderEntry entry)
{
	// 31 entries have the positions 0 to 31, just the bits of a 32-bit word.
	if (End() == MaxEntryCount)
		return false;
	constexpr int UsualEntryCount = 4;
	Entries.reserve(UsualEntryCount);
	Entries.push_back(std::move(entry));
	return true;
}

void COrderSide::SortByTextPosition()
{
	std::ranges::sort(Entries, {},
	                  [](const COrderEntry& entry) { return std::pair(entry.TextPosition, entry.FirstChild); });
}

// A conjunction at the edge of a conjunct stands between it and the children that it shares, but counts as outermost.
void COrderSide::PlaceEdgeEntries()
{
	if (Side == CSurfaceSlot::TSide::Left) {
		for (int k = 0, settled = 0; k < End(); ++k) {
			if (!Entries[k].Slot->KeepsToLeftEdge())
				continue;
			int place = k;
			// Displaced, displaced, edge becomes edge, displaced, displaced. The walk stops at the
			// first entry that isn't displaced, and at the place of an edge entry settled earlier.
			for (; place > settled && Entries[place - 1].IsDisplaced; --place)
				std::swap(Entries[place], Entries[place - 1]);
			settled = place + 1;
		}
		return;
	}
	for (int k = End(); k-- > 0;) {
		if (!Entries[k].Slot->KeepsToRightEdge())
			continue;
		for (int place = k; place + 1 < End() && Entries[place + 1].IsDisplaced; ++place)
			std::swap(Entries[place], Entries[place + 1]);
	}
}

void COrderSide::BuildSlotPositions()
{
	// The bits are entry numbers, so the order must be final by now. A slot at entries 0 and 2
	// gets 1 | 4 = 5. Masks are added to those present, so a side that is filled anew needs Clear
	// first.
	for (int k = 0; k < End(); ++k) {
		CSlotPositions* const known = std::ranges::find(slotPositions, Entries[k].Slot, &CSlotPositions::Slot);
		if (known != slotPositions.end())
			known->Positions |= 1u << k;
		else
			slotPositions.push_back({Entries[k].Slot, 1u << k});
	}
}

std::uint32_t COrderSide::GetPositionsOf(std::uint16_t slot) const
{
	for (const CSlotPositions& present : slotPositions) {
		if (present.Slot->GetNumber() == slot)
			return present.Positions;
	}
	return 0;
}

bool COrderSide::HasSlotOf(const CDictionaryBitSet& slots) const
{
	return std::ranges::any_of(
		slotPositions, [&](const CSlotPositions& present) { return slots.Contains(present.Slot->GetNumber()); });
}

bool COrderSide::HasVariable(std::uint16_t variable) const
{
	return std::ranges::any_of(slotPositions, [&](const CSlotPositions& present) {
		return present.Slot->GetLinearOrderVariables().Contains(variable);
	});
}

void COrderSide::RollBackRecords(int stamp)
{
	for (COrderPositionRecord& record : Records)
		record.Truncate(stamp);
}

// A match that is later than all those of the next entry lies on no way that went on to that entry.
void COrderSide::PruneRecords(int stamp)
{
	// From the last entry back, so that each cut is already made when the entry before is measured
	// against it. The maximum spares matches of earlier rules: for a rule begun at 10, a next
	// entry ending at 14 cuts this one to 14, but one ending at 8 cuts it only to 10.
	for (int k = static_cast<int>(Records.size()) - 1; k > 0; --k) {
		const auto next = Records[k].Matches();
		Records[k - 1].Truncate(next.empty() ? stamp : std::max(stamp, next.back().Stamp));
	}
}
