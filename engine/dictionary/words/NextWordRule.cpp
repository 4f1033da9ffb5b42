/*
 * Decides whether the word that follows lets a rule apply, by its spelling or its lexeme and then
 * by its grammar.
 */
#include "dictionary/words/NextWordRule.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/rules/RegularExpression.h"
#include "dictionary/words/Lexeme.h"

bool CNextWordRule::Matches(const CLexeme& lexeme, std::u16string_view text, const CGrammarValueSet& value) const
{
	const auto matches = [text](const CRegularExpression* pattern) { return pattern->Matches(text); };
	const std::span<const std::int32_t> listed = ResolveList<std::int32_t>(this, lexemes);
	// Either a pattern that matches the text or a listed lexeme is enough, but the condition must
	// hold in both cases. The parentheses matter, as without them a pattern would skip the
	// condition. A rule with neither patterns nor lexemes matches no word.
	return (std::ranges::any_of(CObjectList<CRegularExpression>::Resolve(this, patterns), matches) ||
	        std::ranges::find(listed, lexeme.GetNumber()) != listed.end()) &&
	       CGrammarValueExpression::IsSatisfied(ResolveObjectId<CGrammarValueExpression>(this, condition), value);
}
