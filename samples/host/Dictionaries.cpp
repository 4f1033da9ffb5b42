// Hosts get meanings with the results of an analysis. This looks into the dictionary itself, as the engine does.

#include "Dictionaries.h"

#include "Paradigms.h"
#include "base/Path.h"
#include "dictionary/expressions/Collocation.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"

#include <iostream>

CUnicodeString DescribeDictionaries()
{
	CUnicodeString description;
	for (const std::uint16_t language : GetAvailableDictionaryLanguages()) {
		// A language may be listed without having its file in the standard place; it is left out
		// before its dictionary is asked for.
		if (!FileExists(GetStandardDictionaryPath(language)))
			continue;
		const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
		if (!description.empty())
			description += u", ";
		description += Format(u"%0 %1", {GetLanguageName(language), GetHeaderText(dictionary->Header().VersionText)});
	}
	return description;
}

std::uint16_t GuessLanguage(std::u16string_view text)
{
	// One letter from "А" to "я" is enough, even in a text that is otherwise Latin. "Ё" and "ё"
	// lie outside this range in Unicode and do not count by themselves. A text without such
	// letters, an empty one too, gets 0x0409.
	const bool isRussian = std::ranges::any_of(text, [](char16_t letter) { return letter >= u'А' && letter <= u'я'; });
	return isRussian ? 0x0419 : 0x0409;
}

static void printMeaning(const CSemanticClass* meaning)
{
	std::cout << "\t\t";
	// Climbs from the meaning to the topmost class, with " < " between the names. The class
	// without a parent ends the line, so a null meaning would leave it open.
	for (; meaning != nullptr; meaning = meaning->GetParent())
		std::cout << NameOf(meaning) << (meaning->GetParent() != nullptr ? " < " : "\n");
}

// Who or what may play which part in the meaning, and what words go with it.
static void printCompany(const CSemanticClass& meaning)
{
	const auto& dictionary = CSemanticDictionary::Of(&meaning);
	for (const CSemanticSlot* const slot : meaning.GetSemanticSlots()) {
		std::cout << "\t\t\t" << NameOf(&slot->GetInfo()) << ":";
		for (const CSemanticSlotFilling* const filling : slot->GetFillings()) {
			// Fillings hold numbers of classes, which only the dictionary of the meaning can turn
			// into classes. The fillers of all fillings of a slot share its line.
			for (const std::int32_t filler : filling->GetClasses())
				std::cout << " " << NameOf(dictionary.GetClass(filler));
		}
		std::cout << "\n";
	}
	for (const CCollocation* const collocation : meaning.GetCollocations())
		std::cout << "\t\t\t\"" << NameOf(collocation) << "\"\n";
}

void PrintLexemes(std::uint16_t language, std::u16string_view lemma)
{
	// Held to the end of the function, as the lexemes and meanings below are plain pointers got
	// from it.
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	CArray<const CLexeme*> lexemes;
	dictionary->FindLexemesByText(lemma, lexemes);
	for (const CLexeme* lexeme : lexemes) {
		std::cout << "\t" << Utf8Str(lexeme->GetLemma()) << " in the dictionary:";
		for (const TGrammeme grammeme : lexeme->GetClassifyingGrammemes())
			std::cout << " " << Utf8Str(dictionary->Grammemes()[grammeme]->GetName());
		std::cout << "\n";
		// A lexeme has a variant for each of its meanings, given as the number of a class. The
		// class is printed with those above it, then its slots and collocations, then its
		// paradigms.
		for (const std::int32_t variant : lexeme->GetLexicalVariants()) {
			const CSemanticClass* const meaning = dictionary->GetClass(variant);
			printMeaning(meaning);
			printCompany(*meaning);
			PrintParadigms(*meaning);
		}
	}
}

std::u16string_view GetGrammemeName(std::uint16_t language, std::int32_t id)
{
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	// Has no value until the search succeeds, and is read only then. An id that the dictionary
	// does not know gives "?".
	TGrammeme grammeme;
	return dictionary->FindGrammemeByTarvikId(id, grammeme) ? dictionary->Grammemes()[grammeme]->GetName() : u"?";
}
