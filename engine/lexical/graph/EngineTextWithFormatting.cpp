/*
 * Answers questions about the formatting of a text: how two styles differ, which style is the
 * plainest in a stretch, and where marked ranges lie. The range look-ups use binary search and
 * share one helper, so their ranges must be sorted by begin.
 */
#include "lexical/graph/EngineTextWithFormatting.h"

#include <bit>

using CRange = CEngineTextWithFormatting::CRange;
using CRanges = CEngineTextWithFormatting::CRanges;

// Subscript and superscript.
static constexpr std::uint32_t IndexFlags = 0x30;

std::uint32_t CompareStyles(const CEngineTextWithFormatting& text, int firstStyle, int secondStyle)
{
	if (firstStyle == secondStyle)
		return SD_None;
	if (firstStyle == CEngineTextWithFormatting::NoStyle || secondStyle == CEngineTextWithFormatting::NoStyle)
		return SD_All;

	const CEngineTextWithFormatting::CStyle& first = text.Styles[firstStyle];
	const CEngineTextWithFormatting::CStyle& second = text.Styles[secondStyle];
	// Index flags and all other flags are reported apart. Flags 0x11 and 0x01 differ by 0x10,
	// which gives SD_Index alone; 0x13 and 0x01 differ by 0x12, which gives SD_Name as well.
	const std::uint32_t changedFlags = first.Flags ^ second.Flags;
	std::uint32_t differences = SD_None;
	if ((changedFlags & IndexFlags) != 0)
		differences |= SD_Index;
	if (first.Color != second.Color)
		differences |= SD_Color;
	if (first.Name != second.Name || (changedFlags & ~IndexFlags) != 0)
		differences |= SD_Name;
	return differences;
}

int CEngineTextWithFormatting::GetDominantStyle(int start, int end) const
{
	start = std::max(start, 0);
	end = std::min(end, static_cast<int>(CharacterStyles.size()));
	if (start >= end)
		return NoStyle;

	struct CCount {
		int Style;
		int Characters;
	};
	CArray<CCount> counts; // few, in the order of the text
	int total = 0;
	for (int i = start; i < end; ++i) {
		if (IsUnicodeSpace(Text[i]))
			continue;
		++total;
		const auto place =
			std::find_if(counts.begin(), counts.end(),
		                 [style = CharacterStyles[i]](const CCount& count) { return count.Style == style; });
		if (place != counts.end())
			++place->Characters;
		else
			counts.push_back({CharacterStyles[i], 1});
	}
	if (counts.empty())
		return NoStyle;

	// Fewer flags set means plainer. Among equals the style with more characters wins, and then
	// the one that comes first in the text.
	const auto markLess = [this](const CCount& a, const CCount& b) {
		const int aFlags = std::popcount(Styles[a.Style].Flags), bFlags = std::popcount(Styles[b.Style].Flags);
		return aFlags != bFlags ? aFlags < bFlags : a.Characters > b.Characters;
	};
	const CCount& plainest = *std::min_element(counts.begin(), counts.end(), markLess);
	// With one or two styles the plainest wins however rare it is. With three or more it needs
	// over half of the characters that are not spaces: 6 of 10 are enough, 5 of 10 give NoStyle.
	return plainest.Characters <= total / 2 && counts.size() > 2 ? NoStyle : plainest.Style;
}

// The first range that begins behind the position.
static CRanges::const_iterator firstBehind(const CRanges& ranges, int position)
{
	return std::upper_bound(ranges.begin(), ranges.end(), position,
	                        [](int wanted, const CRange& range) { return wanted < range.Begin; });
}

int FindRange(const CRanges& ranges, int position)
{
	// For the ranges 2 to 5 and 8 to 9, position 4 gives index 0, while position 5 gives -1
	// because ends are exclusive.
	const auto next = firstBehind(ranges, position);
	return next != ranges.begin() && position < std::prev(next)->End ? static_cast<int>(next - ranges.begin()) - 1 : -1;
}

int GetNextRangeBoundary(const CEngineTextWithFormatting& text, const CRanges& ranges, int position)
{
	const auto next = firstBehind(ranges, position);
	if (next != ranges.begin() && position < std::prev(next)->End)
		return std::prev(next)->End;
	return next != ranges.end() ? next->Begin : text.Text.Length();
}

void ClipRanges(const CRanges& ranges, int begin, int end, CRanges& clipped)
{
	// The result must not be the same array as the ranges, since it is emptied before they are
	// read. Positions still count from the begin of the whole text: 2 to 9 clipped to 4 to 6 gives
	// 4 to 6.
	clipped.clear();
	for (const CRange& range : ranges) {
		const CRange part = {std::max(range.Begin, begin), std::min(range.End, end)};
		if (part.Begin < part.End)
			clipped.push_back(part);
	}
}
