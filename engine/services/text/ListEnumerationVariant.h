#pragma once

#include "base/Base.h"

// Marks at the begin of list items: "1.", "a)", "iv.", "2.3.", "•". What one stands for may be open: "i." is a number
// or a letter. Two paragraphs belong to one list when any readings of their marks go together.

enum TListMarkerKind {
	LMK_Number,
	LMK_LowercaseLetter,
	LMK_UppercaseLetter,
	LMK_LowercaseRoman,
	LMK_UppercaseRoman,
	LMK_Bullet,
	LMK_HollowBullet
};

// One reading of one level of a mark: "2.3." has two levels.
struct CListMarkerLevel {
	TListMarkerKind Kind;
	CUnicodeString Text;     // without its terminator
	std::int64_t Value = 0;  // of a number, or the code of a letter
	char16_t Terminator = 0; // the full stop, bracket … behind it, if any

	bool IsSuccessorOf(const CListMarkerLevel& previous) const;
	// Does a list begin with it? Letters may be those of the language or of English.
	bool IsFirst(std::uint16_t language) const;
	bool operator==(const CListMarkerLevel&) const = default;
};

// All readings of a mark. They are kept level by level, since every combination is one: "i.i.i." has eight. Those of a
// level have the same text and the same terminator.
struct CListEnumerationVariants {
	using CLevel = CArray<CListMarkerLevel>;

	std::uint16_t Language = 0; // of the text; 0 when it is unknown
	CArray<CLevel> Levels;      // the outermost first

	bool IsSuccessorOf(const CListEnumerationVariants& previous) const; // on the same level
	int GetLength() const;                                              // in characters
};

// Reads the mark that begins a paragraph, and answers where it begins; -1, and no levels, when there is none.
int ParseListMarkers(std::u16string_view text, CListEnumerationVariants& variants, std::uint16_t language);

// May the second mark come next in a list that has the first one? The next item may also be the first one a level
// deeper, or go on a level higher up.
bool AreConsecutiveListItems(const CListEnumerationVariants& previous, const CListEnumerationVariants& next);

// Takes any row of Roman digits: "IIII" is 4.
std::int64_t RomanToInt(std::u16string_view text);
