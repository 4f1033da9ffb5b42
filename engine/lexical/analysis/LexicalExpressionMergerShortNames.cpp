/*
 * Finds rows of three or more short names with the same separator and matching capitals, and adds
 * acronym readings for them. A row starts at an acronym, takes the separator from what follows it,
 * and grows forwards and then backwards in a CNameList, which holds its bounds and counts. The
 * counts decide whether single words get a new reading, the whole row becomes one acronym, or that
 * acronym also replaces what lies inside. Rows that fail are remembered by their end, so that
 * their inner items do not repeat the search.
 */
#include "lexical/analysis/LexicalExpressionMerger.h"

// In a row of short names in capitals, what looks like a word is likely to be one more name: "NY LA IT".

namespace ExpressionMerging {

static constexpr int MaxShortNameLength = 3;

// Two bits, for "Ab" and for "AB". A single capital is both.
static unsigned getCapitalsOfName(const CSegment& segment)
{
	// "Ab" gives 1, "AB" gives 2 and "A" gives 3, so a single capital shares a bit with both
	// styles. The value also serves as the index into the refused rows.
	const bool isUpper = segment.CaseTypes.Contains(Morphology::WCT_Upper);
	const bool isProper = segment.CaseTypes.Contains(Morphology::WCT_Proper) || (isUpper && lengthOf(segment) == 1);
	return (isProper ? 1 : 0) | (isUpper ? 2 : 0);
}

// Only the first item must be an acronym and free of lower-case types. Later ones may be words, as
// TakeItem asks just for matching capitals and a short length.
static bool mayBeginNameList(const CSegment& segment)
{
	return lengthOf(segment) <= MaxShortNameLength && segment.Lemma == LexicalClassAcronym &&
	       !segment.CaseTypes.ContainsAny({Morphology::WCT_Lower, Morphology::WCT_OccasionalProper});
}

struct CLexicalExpressionMerger::CNameList {
	CUnicodeString Separator; // empty for mere spaces
	unsigned Capitals;        // of the item that it was found by
	int Begin;
	int End;
	int ItemCount = 1;
	// Both counts start with the item that began the row, which mayBeginNameList has found to be
	// an acronym.
	int AcronymCount = 1;
	bool HasLongName = false; // then it is just text in capitals

	// Counts the item among the readings of a neighbour, and answers it; or none.
	const CSegment* TakeItem(const CSegments& readings)
	{
		// A separator met before a fitting reading ends the row.
		const CSegment* const item = FirstOf(readings, [this](const CSegment& segment) {
			return segment.IsSeparator() || (getCapitalsOfName(segment) & Capitals) != 0;
		});
		if (item == nullptr || item->IsSeparator())
			return nullptr;
		// A long name stops the growth and spoils the row, however many items were found before
		// it.
		HasLongName = lengthOf(*item) > MaxShortNameLength;
		if (HasLongName)
			return nullptr;
		++ItemCount;
		// The neighbour counts once if one of its readings is an acronym, even if the item taken
		// is a different reading.
		AcronymCount += FirstOf(readings, withLemma(LexicalClassAcronym)) != nullptr;
		return item;
	}

	// "NY LA IT", with "IT" known only as a word, has 3 items and 2 acronyms, and 3 * 2 >= 3
	// holds.
	bool IsList() const { return !HasLongName && ItemCount >= 3 && 3 * AcronymCount >= ItemCount; }
	// Integer division rounds down: 5 items need 2 acronyms here, and 9 items need 6 in the next
	// test.
	bool MayBeOneName() const { return ItemCount >= 4 && AcronymCount >= ItemCount / 2; }
	bool IsOneName() const { return ItemCount >= 8 && AcronymCount >= 3 * ItemCount / 4; }
};

void CLexicalExpressionMerger::processListsOfShortNames()
{
	if (!settings.FindsListsOfShortNames)
		return;
	CRefusedLists refused;
	refused.fill(structure.GetBegin());
	scan({TClue::Acronym}, [&](int position) {
		for (const CSegment* first : outgoing(position)) {
			// The loop must end after a success, because the structure has changed under the list
			// being walked and the position has moved to the end of the row.
			if (mayBeginNameList(*first) && ProcessListOfShortNames(*first, refused, position))
				break;
		}
		return position;
	});
}

bool CLexicalExpressionMerger::ProcessListOfShortNames(const CSegment& first, CRefusedLists& refused, int& position)
{
	// An inner item of a row would only find that row again.
	const unsigned capitals = getCapitalsOfName(first);
	// Items that end before the refused row does are skipped; its last item may still start
	// another row.
	if (first.End < refused[capitals])
		return false;
	std::optional<CUnicodeString> separator = readListSeparator(first.End);
	if (!separator)
		return false;
	CNameList list = {std::move(*separator), capitals, first.Begin, first.End};
	while (FindNextListItem(list)) {
	}
	// A long name found on the way forwards has already ruled the row out, so looking back is
	// spared.
	while (!list.HasLongName && FindPreviousListItem(list)) {
	}
	if (!list.IsList()) {
		refused[capitals] = list.End;
		return false;
	}

	// Three items, or a longer row with too few acronyms, get readings word by word. Otherwise the
	// row becomes one acronym, and its inside is deleted only if that segment was really added.
	if (!list.MayBeOneName())
		AddAcronymReadings(list.Begin, list.End);
	else if (addSegment(LexicalClassAcronym, beginAt(list.Begin), endAt(list.End)) != nullptr && list.IsOneName())
		structure.DeleteRange(list.Begin, list.End);
	position = list.End;
	return true;
}

// The signs that follow a position, without the spaces around them; none when neither follows. Commas make ordinary
// lists.
std::optional<CUnicodeString> CLexicalExpressionMerger::readListSeparator(int position) const
{
	const auto isPart = [](const CSegment& segment) {
		return segment.Kind == TKind::Space || (segment.Kind == TKind::Punctuator && segment.Text != u",");
	};
	// None and empty are different answers: "NY, LA" gives none, "NY LA" an empty separator and
	// "NY / LA" gives "/".
	if (FirstOf(outgoing(position), isPart) == nullptr)
		return std::nullopt;
	CUnicodeString separator;
	position = skipSpaces(position);
	while (const CSegment* part = FirstOf(outgoing(position), isPart)) {
		separator += part->Text;
		position = part->End;
	}
	while (!separator.empty() && IsUnicodeSpace(separator.back()))
		separator.pop_back();
	return separator;
}

bool CLexicalExpressionMerger::hasListSeparatorAt(const CNameList& list, int position) const
{
	const std::u16string_view separator = list.Separator;
	// On the way back the position may lie before the text. At the other end something must remain
	// behind the separator to be an item.
	if (position < structure.GetBegin() || position + list.Separator.Length() >= structure.GetEnd())
		return false;
	for (int i = 0; i < list.Separator.Length(); ++i) {
		if (!structure.HasOutgoingSegmentWithText(separator.substr(i, 1), position + i))
			return false;
	}
	return true;
}

bool CLexicalExpressionMerger::FindNextListItem(CNameList& list) const
{
	const int separatorBegin = skipSpaces(list.End);
	if (!hasListSeparatorAt(list, separatorBegin))
		return false;
	const int begin = skipSpaces(separatorBegin + list.Separator.Length());
	// Something must lie between two items, be it blanks or the separator. With an empty separator
	// and no blank, a segment that touches the last item is refused.
	const CSegment* const item = begin > list.End ? list.TakeItem(outgoing(begin)) : nullptr;
	if (item != nullptr)
		list.End = item->End;
	return item != nullptr;
}

bool CLexicalExpressionMerger::FindPreviousListItem(CNameList& list) const
{
	const int separatorBegin = skipSpacesBack(list.Begin) - list.Separator.Length();
	if (!hasListSeparatorAt(list, separatorBegin))
		return false;
	const int end = skipSpacesBack(separatorBegin);
	const CSegment* const item = end < list.Begin ? list.TakeItem(incoming(end)) : nullptr;
	if (item != nullptr)
		list.Begin = item->Begin;
	return item != nullptr;
}

void CLexicalExpressionMerger::AddAcronymReadings(int begin, int end)
{
	for (int position = begin; position < end; ++position) {
		const CSegment* const word = LongestOf(outgoing(position), isDictionaryWord);
		// Only a position where dictionary words are the sole readings gets an acronym, over the
		// longest of them. In "NY LA IT" that may be "IT" alone.
		if (word != nullptr && FirstOf(outgoing(position), std::not_fn(isDictionaryWord)) == nullptr)
			addSegment(LexicalClassAcronym, beginAt(position), endAt(word->End));
	}
}

} // namespace ExpressionMerging
