#include "dictionary/Lexeme.h"

#include "dictionary/GrammarCategories.h"

TGrammeme CLexeme::GetPartOfSpeech() const
{
	const TGrammarCategory partOfSpeech = CMainHeader::Of(this).PartOfSpeechCategory;
	const auto isPartOfSpeech = [&](TGrammeme grammeme) {
		return CGrammeme::Get(this, grammeme).GetCategory() == partOfSpeech;
	};
	const std::span<const TGrammeme> grammemes = GetClassifyingGrammemes();
	const auto found = std::ranges::find_if(grammemes, isPartOfSpeech);
	return found != grammemes.end() ? *found : UndefinedGrammeme;
}
