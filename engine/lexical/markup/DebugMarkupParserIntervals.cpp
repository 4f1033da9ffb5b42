/*
 * Turns the places that the parser noted into ranges of markup, and takes these out of the text
 * and of all that is counted in its positions. GetMarkupIntervals collects the ranges from both
 * sides of each item, sorted and merged. FillTextMarkup uses them to extend the position map,
 * hands copies of items and brackets to the text markup in positions of the original text, and
 * cuts the caller's text last. The parser's own positions count from 0 in the text that still has
 * its markup, so they must be translated with the earlier map and not with the new one.
 */
#include "lexical/graph/EngineTextWithFormatting.h"
#include "lexical/markup/DebugMarkupParser.h"

// --- Where the markup stands

namespace {

bool isEscapedSign(std::u16string_view text, int position)
{
	// Counts the "#" signs directly before the position; an odd number leaves one over to escape
	// the sign. In "#a#[" the bracket at 3 has one and is plain text; in "#a##[" the bracket at 4
	// has two, which form a pair, so it is markup.
	int begin = position;
	while (begin > 1 && text[begin - 1] == DebugMarkupSymbol) // the first of the text escapes nothing
		--begin;
	return (position - begin) % 2 != 0;
}

int skipBlanksRightwards(std::u16string_view text, int position)
{
	while (position < std::ssize(text) && IsUnicodeSpace(text[position]))
		++position;
	return position;
}

int skipBlanksLeftwards(std::u16string_view text, int position)
{
	while (position > 0 && IsUnicodeSpace(text[position - 1]))
		--position;
	return position;
}

// A blank goes with a bracket that lies beyond it; the others stay between the words.
int includeOpeningBrackets(std::u16string_view text, int begin)
{
	// The begin moves only when a bracket is found, so blanks with no bracket beyond them are not
	// taken. In "a [ b" a begin of 4 becomes 2, and then the "a" ends the loop: the blank at 1
	// stays.
	for (;;) {
		const int sign = skipBlanksLeftwards(text, begin) - 1;
		if (sign < 0 || text[sign] != u'[' || isEscapedSign(text, sign))
			return begin;
		begin = sign;
	}
}

int includeClosingBrackets(std::u16string_view text, int end)
{
	for (;;) {
		const int sign = skipBlanksRightwards(text, end);
		// An escaped "]" needs no test, unlike on the left: going rightwards, its "#" is met first
		// and ends the loop.
		if (sign == std::ssize(text) || text[sign] != u']')
			return end;
		end = sign + 1;
	}
}

// Only markup with mistakes has any.
void mergeOverlappingIntervals(CArray<CDebugMarkupInterval>& sorted)
{
	// Packs the result into the front of the same array; count never passes the element being
	// read. The input must be sorted by Begin. {2, 6}, {4, 9}, {9, 10} become {2, 9}, {9, 10}:
	// ranges that only touch stay apart.
	std::size_t count = 0;
	for (const CDebugMarkupInterval& interval : sorted) {
		if (count > 0 && interval.Begin < sorted[count - 1].End)
			sorted[count - 1].End = std::max(sorted[count - 1].End, interval.End);
		else
			sorted[count++] = interval;
	}
	sorted.resize(count);
}

} // namespace

CDebugMarkupInterval CDebugMarkupParser::GetLeftMarkupInterval(const CDebugMarkupItem& item) const
{
	// Starts empty at the word, so an item with nothing before it gives a range that is not
	// present.
	CDebugMarkupInterval interval = {item.BeginPos, item.BeginPos};
	// The blanks behind "{{" go with it: in "#{{ a}}" the range is 1 to 4, up to the "a".
	if (!item.ConstructionMarks.empty())
		interval = {item.ConstructionMarks.front().Begin,
		            skipBlanksRightwards(text, item.ConstructionMarks.front().End)};
	else if (!item.MarkedCoreMarks.empty())
		interval.Begin = item.MarkedCoreMarks.front().Begin;

	// An absent prefix has -1 as its Begin, which would win the minimum, hence the test.
	const auto includePrefix = [&](const CDebugMarkupInterval& prefix) {
		if (prefix.IsPresent())
			interval.Begin = std::min(interval.Begin, prefix.Begin);
	};
	if (!item.SlotExpressionMarks.empty())
		includePrefix(item.SlotExpressionMarks.front());
	includePrefix(item.SurfaceSlotName);
	includePrefix(item.SemanticSlotName);
	includePrefix(item.ParentLabel);
	return {includeOpeningBrackets(text, interval.Begin), interval.End};
}

CDebugMarkupInterval CDebugMarkupParser::GetRightMarkupInterval(const CDebugMarkupItem& item) const
{
	CDebugMarkupInterval interval = {item.EndPos, item.EndPos};
	// With only the opening mark, back() would be the "{{" itself, and the range would cover the
	// words behind it.
	if (item.ConstructionMarks.size() > 1) // or it was never closed
		interval = {skipBlanksLeftwards(text, item.ConstructionMarks.back().Begin), item.ConstructionMarks.back().End};

	// Needs no test for presence: the End of an absent suffix is -1 and loses the maximum.
	const auto includeSuffix = [&](const CDebugMarkupInterval& suffix) {
		interval.End = std::max(interval.End, suffix.End);
	};
	if (!item.MarkedCoreMarks.empty())
		includeSuffix(item.MarkedCoreMarks.back());
	includeSuffix(item.LexicalClassName);
	includeSuffix(item.GrammarValueInterval);
	includeSuffix(item.LabelInterval);
	if (!item.CoreferentialLabels.empty())
		includeSuffix(item.CoreferentialLabels.back());
	if (!item.SyntaxLabels.empty())
		includeSuffix(item.SyntaxLabels.back());
	return {interval.Begin, includeClosingBrackets(text, interval.End)};
}

CArray<CDebugMarkupInterval> CDebugMarkupParser::GetMarkupIntervals() const
{
	CArray<CDebugMarkupInterval> intervals;
	if (IsDebugMarkupText(text))
		intervals.push_back({0, 1});
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		// Only the "#" of an escape goes; the sign behind it stays as text.
		for (const CDebugMarkupInterval& escape : item->Escapes)
			intervals.push_back({escape.Begin, escape.Begin + 1});
		// Brackets have no ranges of their own here. They are reached from the items next to them,
		// which is why bare words are asked, too.
		for (const CDebugMarkupInterval& side : {GetLeftMarkupInterval(*item), GetRightMarkupInterval(*item)}) {
			if (side.IsPresent())
				intervals.push_back(side);
		}
	}
	// Items come in the order of their beginnings, but the right side of a construction lies
	// behind the words inside it. Merging and CopyWithout both need ascending ranges.
	std::ranges::sort(intervals);
	mergeOverlappingIntervals(intervals);
	return intervals;
}

// --- The text without it

namespace {

void removeIntervalsFromMap(std::span<const CDebugMarkupInterval> intervals, CTextPositionMap& map)
{
	CArray<CTextPositionMap::CRange> ranges;
	ranges.reserve(intervals.size());
	// The intervals count from 0, the map from its Base: with a Base of 10, {0, 1} is removed as
	// {10, 11}.
	for (const CDebugMarkupInterval& interval : intervals)
		ranges.push_back({map.Base + interval.Begin, map.Base + interval.End});
	map.RemoveRanges(std::move(ranges));
}

template <class TRange>
void moveRanges(CArray<TRange>& ranges, const CTextPositionMap& map)
{
	for (TRange& range : ranges) {
		range.Begin = map.GetNewPosition(range.Begin);
		range.End = map.GetNewPosition(range.End);
	}
	std::erase_if(ranges, [](const TRange& range) { return range.Begin >= range.End; });
}

void removeIntervalsFromText(std::span<const CDebugMarkupInterval> intervals, CEngineTextWithFormatting& text)
{
	// The map needs the old length, so it is made before the text is cut.
	const CTextPositionMap map = MapPositionsWithout(intervals, text.Text.Length());
	text.Text = CopyWithout(intervals, text.Text);
	// Styles are kept for each character or not at all; in an empty sequence the intervals would
	// reach beyond the end.
	if (!text.CharacterStyles.empty())
		text.CharacterStyles = CopyWithout(intervals, text.CharacterStyles);
	MoveMarkedRanges(text, map);
}

// Braces around a word, or an empty label, say that it is one word.
bool isBareWord(const CDebugMarkupItem& item)
{
	return item.Type == CTextMarkupItem::Word && item.GetAttributes().IsEmpty() && !item.LabelInterval.IsPresent() &&
	       item.MarkedCoreMarks.empty();
}

// From the signs of a bracket to the words between them.
void shrinkBracketToItems(CTextMarkupBracket& bracket, const CDebugMarkupParser::CItems& items)
{
	// The search relies on items ascending by BeginPos. In "#[a b]" the signs are at 1 and 5, the
	// first item found begins at 2 and the last one before 5 ends at 5, so the bracket becomes 2
	// to 5.
	const auto beginOf = [](const std::unique_ptr<CDebugMarkupItem>& item) { return item->BeginPos; };
	const auto first = std::ranges::lower_bound(items, bracket.Begin, {}, beginOf);
	const auto behind = std::ranges::lower_bound(items, bracket.End, {}, beginOf);
	Verify(first < behind, "a bracket around nothing");
	bracket.Begin = (*first)->BeginPos;
	bracket.End = behind[-1]->EndPos;
}

} // namespace

void MoveMarkedRanges(CEngineTextWithFormatting& text, const CTextPositionMap& map)
{
	moveRanges(text.EnumerationRanges, map);
	moveRanges(text.LinkRanges, map);
	moveRanges(text.MarkedForTransliteration, map);
	moveRanges(text.MarkedToNotTranslate, map);
	moveRanges(text.AlternativeTexts, map);
}

CTextPositionMap MapPositionsWithout(std::span<const CDebugMarkupInterval> intervals, int length)
{
	CTextPositionMap map(0, length + 1); // the end is a position, too
	removeIntervalsFromMap(intervals, map);
	return map;
}

// Leaves out bare words: nothing is said about them, and nothing refers to them.
void CDebugMarkupParser::CopyItemsAndBrackets(CTextMarkup::CItems& itemCopies,
                                              CTextMarkup::CBrackets& bracketCopies) const
{
	// The entry for null lets an outermost bracket, or an item without a bracket, pass through the
	// same lookup as the others.
	CHashMap<const CTextMarkupBracket*, CTextMarkupBracket*> copyOfBracket = {{nullptr, nullptr}};
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : brackets) {
		CTextMarkupBracket& copy = *bracketCopies.emplace_back(std::make_unique<CTextMarkupBracket>(*bracket));
		// The copy still points to the parser's bracket. Its parent must have been copied already,
		// so an outer bracket has to stand before the inner ones in the list.
		copy.Parent = copyOfBracket.at(copy.Parent);
		copyOfBracket[bracket.get()] = &copy;
	}
	CHashMap<const CTextMarkupItem*, CTextMarkupItem*> copyOfItem = {{nullptr, nullptr}};
	for (const std::unique_ptr<CDebugMarkupItem>& item : items) {
		// Copies only the CTextMarkupItem part; the places of the markup stay with the parser.
		if (!isBareWord(*item))
			copyOfItem[item.get()] = itemCopies.emplace_back(std::make_unique<CTextMarkupItem>(*item)).get();
	}
	// A second pass, because a parent may stand later in the text than the word that names it. The
	// lookup of a parent can't fail: it was found by its label, and an item with a label is not
	// bare.
	for (const std::unique_ptr<CTextMarkupItem>& copy : itemCopies) {
		copy->BracketArc = copyOfBracket.at(copy->BracketArc);
		copy->ParentWord = copyOfItem.at(copy->ParentWord);
	}
}

void CDebugMarkupParser::BuildTextMarkupItems(CTextMarkup::CItems& markedItems, CTextMarkup::CBrackets& markedBrackets,
                                              const CTextPositionMap& earlierMap) const
{
	// The markup takes positions of the text from which nothing was removed yet.
	const auto toOriginal = [&](std::int32_t& begin, std::int32_t& end) {
		begin = earlierMap.GetOldBegin(baseOffset + begin);
		end = earlierMap.GetOldEnd(baseOffset + end);
	};
	CopyItemsAndBrackets(markedItems, markedBrackets);
	for (const std::unique_ptr<CTextMarkupItem>& item : markedItems)
		toOriginal(item->BeginPos, item->EndPos);
	for (const std::unique_ptr<CTextMarkupBracket>& bracket : markedBrackets) {
		// Searches the parser's items, not the copies: bare words are missing among the copies,
		// whose positions have also been translated by now.
		shrinkBracketToItems(*bracket, items);
		toOriginal(bracket->Begin, bracket->End);
	}
}

void CDebugMarkupParser::FillTextMarkup(CTextMarkup& markup, CEngineTextWithFormatting& markedText) const
{
	Verify(markedText.Text == text, "another text was parsed");
	const CTextPositionMap& earlierMap = markup.PositionMap();
	// Without an earlier map, one is made for the whole text, with one more position for its end.
	// Otherwise this is a copy, so earlierMap keeps its state for the translation below.
	CTextPositionMap map = earlierMap.IsEmpty() ? CTextPositionMap(baseOffset, text.Length() + 1) : earlierMap;
	Verify(map.Base == baseOffset, "the markup belongs to another text");
	const CArray<CDebugMarkupInterval> intervals = GetMarkupIntervals();
	removeIntervalsFromMap(intervals, map);

	CTextMarkup::CItems markedItems;
	CTextMarkup::CBrackets markedBrackets;
	// Must come before Set, which gives the markup the new map in place of the earlier one.
	BuildTextMarkupItems(markedItems, markedBrackets, earlierMap);
	markup.Set(std::move(markedItems), std::move(markedBrackets), {}, map);
	markup.FromDebugMarkup = true;
	// Until here the caller's text is unchanged, so an exception from the steps above leaves it
	// with its markup.
	removeIntervalsFromText(intervals, markedText);
}

void ExtractDebugMarkup(const CSemanticDictionary& dictionary, CEngineTextWithFormatting& text, int position,
                        CTextMarkup& markup)
{
	CDebugMarkupParser parser;
	parser.Initialize(dictionary);
	// A mistake in the markup throws here, before the text or the text markup is touched.
	parser.Parse(text.Text, position);
	parser.FillTextMarkup(markup, text);
}
