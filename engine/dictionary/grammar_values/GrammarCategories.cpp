/*
 * Names the kinds of grammar categories and defines the run that tables return for categories past
 * the end of their list.
 */
#include "dictionary/grammar_values/GrammarCategories.h"

std::u16string_view GetGrammarCategoryKindName(TGrammarCategoryKind kind)
{
	// The enum value is the index, so the order must follow TGrammarCategoryKind.
	static constexpr std::u16string_view names[GrammarCategoryKindCount] = {
		u"Undefined type",
		u"Morphological",
		u"Classifying for lexeme",
		u"Classifying for lexical class",
		u"Lexical syntactic",
		u"Universal syntactic",
		u"Predefined",
		u"Idiomatic",
	};
	return names[static_cast<int>(kind)];
}

const CGrammarCategoryTable::CRun CGrammarCategoryTable::absentRun;
