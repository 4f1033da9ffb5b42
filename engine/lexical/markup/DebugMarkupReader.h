#pragma once

#include "base/Base.h"
#include "base/UnicodeSet.h"

// The first character of a text that carries debug markup.
inline constexpr char16_t DebugMarkupSymbol = u'#';
inline bool IsDebugMarkupText(std::u16string_view text) { return text.starts_with(DebugMarkupSymbol); }

// The characters that are never plain text, unless "#" stands before them.
bool IsSpecialMarkOfDebugMarkup(char16_t character);

// Positions in the text with its markup.
struct CDebugMarkupInterval {
	std::int32_t Begin = -1;
	std::int32_t End = -1;

	bool IsPresent() const { return Begin < End; }
	auto operator<=>(const CDebugMarkupInterval&) const = default;
};

enum TDebugMarkupToken {
	DMT_Quote,
	DMT_Colon,
	DMT_OpenBracket,
	DMT_CloseBracket,
	DMT_Dollar,
	DMT_OpenParenthesis,
	DMT_CloseParenthesis,
	DMT_Comma,
	DMT_Bar,
	DMT_OpenBrace,
	DMT_CloseBrace,
	DMT_Less,
	DMT_Greater,
	DMT_At,
	DMT_Hash, // before a digit
	DMT_Word,
	DMT_Escaped, // "#" and the sign that it makes plain text
	DMT_End,
	DMT_None
};

struct CDebugMarkupToken : CDebugMarkupInterval {
	TDebugMarkupToken Kind = DMT_None;
	std::u16string_view Text; // of an escape: without its "#"
};

// Cuts a text with debug markup into tokens. It owns nothing, so a copy serves to look ahead.
class CDebugMarkupReader {
public:
	CDebugMarkupReader() = default;
	// Each of the separators is a word of its own.
	CDebugMarkupReader(std::u16string_view text, const CUnicodeSet& separators)
		: text(text), separators(&separators), position(IsDebugMarkupText(text) ? 1 : 0)
	{
	}

	int Position() const { return position; } // behind the current token
	const CDebugMarkupToken& Token() const { return token; }
	const CDebugMarkupToken& PreviousToken() const { return previousToken; }

	TDebugMarkupToken NextToken();
	// Reads the next token only if it is of this kind.
	bool Accept(TDebugMarkupToken kind);

private:
	std::u16string_view text;
	const CUnicodeSet* separators = nullptr;
	int position = 0;
	CDebugMarkupToken token;
	CDebugMarkupToken previousToken;

	TDebugMarkupToken ClassifyCharacter() const;
	bool isAtWordBreak() const;
	void skipWord();
};
