// Hosts get meanings with the results of an analysis. This looks into the dictionary itself, as the engine does.

#include "Dictionaries.h"

#include "Paradigms.h"
#include "base/Path.h"
#include "dictionary/DictionaryRegistry.h"
#include "dictionary/GrammarCategories.h"
#include "dictionary/Lexeme.h"
#include "dictionary/ObjectLog.h"
#include "dictionary/SemanticClass.h"

#include <iostream>

CUnicodeString DescribeDictionaries()
{
	CUnicodeString description;
	for (const std::uint16_t language : GetAvailableDictionaryLanguages()) {
		if (!FileExists(GetStandardDictionaryPath(language)))
			continue;
		const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
		if (!description.empty())
			description += u", ";
		description += Format(u"%0 %1", {GetLanguageName(language), GetHeaderText(dictionary->Header().VersionText)});
	}
	return description;
}

static void printMeaning(const CSemanticClass* meaning)
{
	std::cout << "\t\t";
	for (; meaning != nullptr; meaning = meaning->GetParent())
		std::cout << Utf8Str(GetDebugInfoOf(meaning).Name()) << (meaning->GetParent() != nullptr ? " < " : "\n");
}

void PrintLexemes(std::uint16_t language, std::u16string_view lemma)
{
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	CArray<const CLexeme*> lexemes;
	dictionary->FindLexemesByText(lemma, lexemes);
	for (const CLexeme* lexeme : lexemes) {
		std::cout << "\t" << Utf8Str(lexeme->GetLemma()) << " in the dictionary:";
		for (const TGrammeme grammeme : lexeme->GetClassifyingGrammemes())
			std::cout << " " << Utf8Str(dictionary->Grammemes()[grammeme]->GetName());
		std::cout << "\n";
		for (const std::int32_t variant : lexeme->GetLexicalVariants()) {
			const CSemanticClass* const meaning = dictionary->GetClass(variant);
			printMeaning(meaning);
			PrintParadigms(*meaning);
		}
	}
}
