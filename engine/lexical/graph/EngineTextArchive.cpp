/*
 * Saves a formatted text, or a part of it, to an archive, restores it from there, and describes
 * its formatting in the XML log. The values stand in the archive without names, so the writer and
 * the reader must keep the same order: text, character styles, styles, four range lists,
 * alternative texts, OCR flag. A part is renumbered before it is written, so the reader gets a
 * complete text that starts at 0. The reader checks style indexes and positions against what it
 * has loaded before.
 */
#include "foundation/XmlLog.h"
#include "lexical/graph/EngineTextWithFormatting.h"

using CRange = CEngineTextWithFormatting::CRange;
using CRanges = CEngineTextWithFormatting::CRanges;
using CStyle = CEngineTextWithFormatting::CStyle;
using CAlternativeText = CEngineTextWithFormatting::CAlternativeText;

namespace {

template <class T, class TStore>
void storeList(CArchive& archive, const CArray<T>& items, TStore storeItem)
{
	archive.WriteValue(static_cast<std::int32_t>(items.size()));
	for (const T& item : items)
		storeItem(item);
}

// The smallest item is the least number of bytes that one item takes in the archive, such as 8 for
// a range of two 32-bit positions. The count is checked against it before it reserves memory and
// drives the loop.
template <class T, class TLoad>
void loadList(CArchive& archive, CArray<T>& items, int smallestItem, TLoad loadItem)
{
	const auto count = archive.ReadValue<std::int32_t>();
	archive.CheckCount(count, smallestItem);
	items.reserve(count);
	for (int i = 0; i < count; ++i)
		items.push_back(loadItem());
}

// The items that lie inside a part of the text, counted from its begin.
template <class TItem>
CArray<TItem> cut(const CArray<TItem>& items, int begin, int end)
{
	CArray<TItem> inside;
	for (const TItem& item : items) {
		// An item that crosses an edge of the part is dropped, not trimmed. For the part from 10
		// to 20, an item from 12 to 15 becomes 2 to 5, and one from 8 to 12 is left out.
		if (item.Begin >= begin && item.End <= end) {
			inside.push_back(item);
			inside.back().Begin -= begin;
			inside.back().End -= begin;
		}
	}
	return inside;
}

void storeRange(CArchive& archive, const CRange& range)
{
	archive.WriteValue(range.Begin);
	archive.WriteValue(range.End);
}

CRange loadRange(CArchive& archive, int textLength)
{
	CRange range;
	range.Begin = archive.ReadValue<std::int32_t>();
	range.End = archive.ReadValue<std::int32_t>();
	archive.Check(range.Begin >= 0 && range.Begin <= range.End && range.End <= textLength);
	return range;
}

// Look-ups rely on the order, and an empty range marks nothing.
void loadRanges(CArchive& archive, CRanges& ranges, int textLength)
{
	loadList(archive, ranges, 8, [&] { return loadRange(archive, textLength); });
	archive.Check(std::ranges::is_sorted(ranges, {}, &CRange::Begin));
	std::erase_if(ranges, [](const CRange& range) { return range.Begin == range.End; });
}

// The styles of a part of the text, numbered anew in the order in which it has them.
void cutStyles(const CEngineTextWithFormatting& text, int begin, int end, CArray<std::int32_t>& characterStyles,
               CArray<CStyle>& styles)
{
	// Must differ from NoStyle, which is -1, and from every real index.
	constexpr int unused = -2;
	// Maps an old style index to its new one. Characters with the styles 5, 2, 5 get 0, 1, 0, and
	// the new list holds the old style 5 and then the old style 2. That list must be empty at the
	// start, because its size gives the next number.
	CArray<std::int32_t> newNumbers(text.Styles.size(), unused);
	for (int i = begin; i < end; ++i) {
		const int style = text.GetCharacterStyle(i);
		if (style == CEngineTextWithFormatting::NoStyle) {
			characterStyles.push_back(style);
			continue;
		}
		if (newNumbers[style] == unused) {
			newNumbers[style] = static_cast<std::int32_t>(styles.size());
			styles.push_back(text.Styles[style]);
		}
		characterStyles.push_back(newNumbers[style]);
	}
}

} // namespace

void CEngineTextWithFormatting::WriteToArchive(CArchive& archive, int begin, int end) const
{
	Verify(begin >= 0 && begin <= end && end <= Text.Length(), "a part that the text does not have");
	// A whole text is written from its own style arrays without a copy. For a part of a text that
	// has no character styles, both style lists are written empty.
	const bool isWhole = begin == 0 && end == Text.Length();
	archive.WriteString(std::u16string_view(Text).substr(begin, end - begin));

	CArray<std::int32_t> partCharacterStyles;
	CArray<CStyle> partStyles;
	if (!isWhole && !CharacterStyles.empty())
		cutStyles(*this, begin, end, partCharacterStyles, partStyles);
	storeList(archive, isWhole ? CharacterStyles : partCharacterStyles,
	          [&](std::int32_t style) { archive.WriteValue(style); });
	storeList(archive, isWhole ? Styles : partStyles, [&](const CStyle& style) {
		archive.WriteValue(style.Flags);
		archive.WriteValue(style.Color);
		archive.WriteValue(style.Name);
	});
	for (const CRanges* ranges : {&EnumerationRanges, &LinkRanges, &MarkedForTransliteration, &MarkedToNotTranslate})
		storeList(archive, cut(*ranges, begin, end), [&](const CRange& range) { storeRange(archive, range); });
	storeList(archive, cut(AlternativeTexts, begin, end), [&](const CAlternativeText& alternative) {
		storeRange(archive, {alternative.Begin, alternative.End});
		archive.WriteString(alternative.Text);
	});
	archive.WriteBool(IsImportedFromOCR);
}

void CEngineTextWithFormatting::ReadFromArchive(CArchive& archive)
{
	// Everything is read into a separate object, which replaces this one only after the last read,
	// so a failure on the way leaves the present contents as they were.
	CEngineTextWithFormatting loaded;
	loaded.Text = archive.ReadString();
	const int length = loaded.Text.Length();
	loadList(archive, loaded.CharacterStyles, 4, [&] { return archive.ReadValue<std::int32_t>(); });
	loadList(archive, loaded.Styles, 12, [&] {
		CStyle style;
		style.Flags = archive.ReadValue<std::uint32_t>();
		style.Color = archive.ReadValue<std::int32_t>();
		style.Name = archive.ReadValue<std::int32_t>();
		return style;
	});
	// Character styles may be absent, but otherwise there is one for each character. Each must be
	// an index into the styles just read, because GetDominantStyle looks them up without a check.
	archive.Check(loaded.CharacterStyles.empty() || static_cast<int>(loaded.CharacterStyles.size()) == length);
	const auto styleCount = static_cast<std::int32_t>(loaded.Styles.size());
	archive.Check(std::ranges::all_of(loaded.CharacterStyles,
	                                  [styleCount](std::int32_t style) { return style >= 0 && style < styleCount; }));

	for (CRanges* ranges : {&loaded.EnumerationRanges, &loaded.LinkRanges, &loaded.MarkedForTransliteration,
	                        &loaded.MarkedToNotTranslate})
		loadRanges(archive, *ranges, length);
	loadList(archive, loaded.AlternativeTexts, 9, [&] {
		const CRange range = loadRange(archive, length);
		return CAlternativeText{range.Begin, range.End, archive.ReadString()};
	});
	loaded.IsImportedFromOCR = archive.ReadBool();
	*this = std::move(loaded);
}

void WriteFormattingToXmlLog(CXmlLog& log, const CEngineTextWithFormatting& text)
{
	if (!log.IsEnabled())
		return;
	log.OpenNode(u"TextFormatting", u"TextFormatting");
	const int length = text.Text.Length(), primaryStyle = text.GetDominantStyle(0, length);
	log.AddIntAttribute(u"PrimaryTextStyle", primaryStyle);
	for (int begin = 0, end = 0; begin < length; begin = end) {
		const int style = text.GetCharacterStyle(begin);
		// The first character of a run always matches its own style, so a run is never empty and
		// the outer loop advances.
		while (end < length && text.GetCharacterStyle(end) == style)
			++end;

		CUnicodeString run;
		for (const char16_t character : std::u16string_view(text.Text).substr(begin, end - begin)) {
			if (character == u'\u2029')
				run += u"<SS_Paragraph>";
			else
				run += character;
		}
		log.OpenNode(u"TextStyleNode", run);
		log.AddIntAttribute(u"Begin", begin);
		log.AddIntAttribute(u"End", end);
		log.AddIntAttribute(u"StyleId", style);
		// Without a dominant style the runs are compared with style 0. A run without a style needs
		// no list of styles here, since CompareStyles answers for NoStyle before it looks anything
		// up.
		const std::uint32_t differences = CompareStyles(text, style, std::max(primaryStyle, 0));
		if ((differences & SD_Index) != 0)
			log.AddStringAttribute(u"TSC_SubOrSuperScript", u"yes");
		if ((differences & SD_Color) != 0)
			log.AddStringAttribute(u"TSC_Color", u"yes");
		if ((differences & SD_Name) != 0)
			log.AddStringAttribute(u"TSC_OtherCharacteristics", u"yes");
		log.CloseNode();
	}
	log.CloseNode();
}
