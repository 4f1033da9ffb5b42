/*
 * Finds a lexeme's part of speech: its first classifying grammeme in the category that the
 * dictionary's header names.
 */
#include "dictionary/Lexeme.h"

#include "dictionary/GrammarCategories.h"

TGrammeme CLexeme::GetPartOfSpeech() const
{
	const TGrammarCategory partOfSpeech = CMainHeader::Of(this).PartOfSpeechCategory;
	for (const TGrammeme grammeme : GetClassifyingGrammemes()) {
		if (CGrammeme::Get(this, grammeme).GetCategory() == partOfSpeech)
			return grammeme;
	}
	return UndefinedGrammeme;
}
