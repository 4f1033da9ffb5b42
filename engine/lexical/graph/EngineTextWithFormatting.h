#pragma once

#include "base/Base.h"

class CXmlLog;
namespace Text {
class ITextPosition;
}

// A range of a text document as the engine analyses it: the plain text, how each character is formatted, and which
// stretches the document marks. Positions are indexes into the text.
class CEngineTextWithFormatting {
public:
	struct CStyle {
		std::uint32_t Flags = 0;
		std::int32_t Color = 0; // colours and names are numbered in the order in which the text has them
		std::int32_t Name = 0;

		bool operator==(const CStyle&) const = default;
	};
	struct CRange {
		std::int32_t Begin = 0;
		std::int32_t End = 0;

		bool operator==(const CRange&) const = default;
	};
	using CRanges = CArray<CRange>; // by their begins
	struct CAlternativeText {
		std::int32_t Begin;
		std::int32_t End;
		CUnicodeString Text;
	};
	static constexpr int NoStyle = -1;

	CUnicodeString Text;
	CArray<CStyle> Styles;
	CArray<std::int32_t> CharacterStyles; // an index into Styles for each character
	CRanges EnumerationRanges;
	CRanges LinkRanges;
	CRanges MarkedForTransliteration;
	CRanges MarkedToNotTranslate;
	bool IsImportedFromOCR = false; // letters may have been misread
	CArray<CAlternativeText> AlternativeTexts;

	CEngineTextWithFormatting() = default;
	// A text in a single style.
	explicit CEngineTextWithFormatting(std::u16string_view text)
		: Text(text), Styles(text.empty() ? 0 : 1), CharacterStyles(text.size())
	{
	}

	// What stands between two places of a document. Nothing here refers to the document afterwards.
	CEngineTextWithFormatting(const Text::ITextPosition& begin, const Text::ITextPosition& end);

	// The archive may hold a part of the text; then it has only what lies inside that part.
	void WriteToArchive(CArchive& archive) const { WriteToArchive(archive, 0, Text.Length()); }
	void WriteToArchive(CArchive& archive, int begin, int end) const;
	// Replaces everything, or nothing when the archive is damaged.
	void ReadFromArchive(CArchive& archive);

	int GetCharacterStyle(int index) const
	{
		return static_cast<unsigned>(index) < CharacterStyles.size() ? CharacterStyles[index] : NoStyle;
	}
	// The style that marks the words of a stretch least; none when three or more compete.
	int GetDominantStyle(int start, int end) const;
};

enum TStyleDifferences : std::uint32_t { SD_None = 0, SD_Index = 1, SD_Color = 2, SD_Name = 4, SD_All = 7 };
std::uint32_t CompareStyles(const CEngineTextWithFormatting& text, int firstStyle, int secondStyle);

// The index of the range that contains the position, or -1.
int FindRange(const CEngineTextWithFormatting::CRanges& ranges, int position);
// Where the position's range ends, or the next one begins; the end of the text when no more follows.
int GetNextRangeBoundary(const CEngineTextWithFormatting& text, const CEngineTextWithFormatting::CRanges& ranges,
                         int position);
void ClipRanges(const CEngineTextWithFormatting::CRanges& ranges, int begin, int end,
                CEngineTextWithFormatting::CRanges& clipped);

void WriteFormattingToXmlLog(CXmlLog& log, const CEngineTextWithFormatting& text);
