#pragma once

#include "dictionary/rules/RegularExpression.h"

// How a translation rewrites a word that no dictionary lists: "3.5" as «3,5». The rule of the source lexeme says what
// the text is, and a rule of the target lexeme for the same named parts puts it into its own notation.
class CConversionRule : public CDictionaryRecord {
public:
	// Finds where the named parts lie in a text of the source language.
	bool Match(std::u16string_view text, CArray<CTextSpan>& parts) const
	{
		return pattern().MatchWithCaptures(text, parts);
	}
	bool IsCompatibleWith(const CConversionRule& source) const
	{
		return pattern().HasSameNamedBlocks(source.pattern());
	}
	CUnicodeString Build(std::u16string_view text, std::span<const CTextSpan> parts) const
	{
		return notation().BuildFromTemplate(text, parts);
	}

private:
	TObjectId patternId;
	TObjectId notationId;

	const CRegularExpression& pattern() const { return *ResolveObjectId<CRegularExpression>(this, patternId); }
	const CRegularExpression& notation() const { return *ResolveObjectId<CRegularExpression>(this, notationId); }
};
static_assert(sizeof(CConversionRule) == 8);
