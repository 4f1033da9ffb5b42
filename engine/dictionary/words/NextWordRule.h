#pragma once

#include "dictionary/file/ObjectList.h"

class CGrammarValueSet;
class CLexeme;
class CRegularExpression;

// Before which words synthesis takes a lexeme rather than others that mean the same: "an" before "old".
class CNextWordRule : public CDictionaryRecord {
public:
	// The next word as it is written, and what it is there.
	bool Matches(const CLexeme& lexeme, std::u16string_view text, const CGrammarValueSet& value) const;

private:
	std::int32_t patterns;
	std::int32_t lexemes;
	TObjectId condition;
};
static_assert(sizeof(CNextWordRule) == 12);
