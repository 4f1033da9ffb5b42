/*
 * Cuts the text into tokens, one for each call of NextToken, which skips blanks, judges the kind
 * by the next character or two, and moves behind the token. Accept tries this on a copy and keeps
 * the result only if the kind fits.
 */
#include "lexical/markup/DebugMarkupReader.h"

// In the order of their kinds of token.
static constexpr std::u16string_view MarkupSigns = u"\":[]$(),|{}<>@#";
// The index of a sign is cast to its kind: "$" at index 4 is DMT_Dollar. A sign added on one side
// only breaks this equality.
static_assert(MarkupSigns.find(DebugMarkupSymbol) == DMT_Hash);
// Signs in a slot expression, and words elsewhere.
static constexpr std::u16string_view MarkupDelimiters = u"(),";

static bool isMarkupSign(char16_t character) { return MarkupSigns.find(character) != MarkupSigns.npos; }

bool IsSpecialMarkOfDebugMarkup(char16_t character)
{
	return isMarkupSign(character) && MarkupDelimiters.find(character) == MarkupDelimiters.npos;
}

TDebugMarkupToken CDebugMarkupReader::ClassifyCharacter() const
{
	const std::u16string_view rest = text.substr(position);
	if (rest.empty())
		return DMT_End;
	if (rest[0] != DebugMarkupSymbol) {
		const std::size_t sign = MarkupSigns.find(rest[0]);
		return sign != MarkupSigns.npos ? static_cast<TDebugMarkupToken>(sign) : DMT_Word;
	}
	// So "#[" is an escape, "#7" a hash, and "#N" or a last "#" a word.
	if (rest.size() == 1)
		return DMT_Word;
	if (isMarkupSign(rest[1]))
		return DMT_Escaped;
	return rest[1] >= u'0' && rest[1] <= u'9' ? DMT_Hash : DMT_Word;
}

// Names like "#Number" are one word, whatever the dictionary thinks of the sign.
bool CDebugMarkupReader::isAtWordBreak() const
{
	return text[position] != DebugMarkupSymbol && separators->Contains(text[position]);
}

void CDebugMarkupReader::skipWord()
{
	// Without this step the loop below would stop at once and the reader would never advance.
	if (isAtWordBreak()) {
		++position;
		return;
	}
	// The kind is asked first: at the end it is DMT_End, which keeps text[position] from being
	// read there.
	while (ClassifyCharacter() == DMT_Word && !isAtWordBreak() && !IsUnicodeSpace(text[position]))
		++position;
}

TDebugMarkupToken CDebugMarkupReader::NextToken()
{
	while (position < std::ssize(text) && IsUnicodeSpace(text[position]))
		++position;
	previousToken = token;
	token.Kind = ClassifyCharacter();
	token.Begin = position;
	if (token.Kind == DMT_Escaped)
		++position;
	const int textBegin = position;
	if (token.Kind == DMT_Word)
		skipWord();
	else if (token.Kind != DMT_End)
		++position;
	token.End = position;
	token.Text = text.substr(textBegin, position - textBegin);
	return token.Kind;
}

bool CDebugMarkupReader::Accept(TDebugMarkupToken kind)
{
	CDebugMarkupReader ahead = *this;
	if (ahead.NextToken() != kind)
		return false;
	*this = ahead;
	return true;
}
