#pragma once

#include "dictionary/file/CharacterTrie.h"
#include "modules/letters/Letters.h"

// Words that are found character by character lie in tries, in small letters without foreign accents.

inline char16_t GetTrieCharacter(char16_t character, std::uint16_t language)
{
	return Unicode::ConvertToLowerCase(Unicode::DropInternationalAccent(character, language), language,
	                                   Unicode::SP_Only);
}

inline CUnicodeString GetTrieText(std::u16string_view text, std::uint16_t language)
{
	CUnicodeString result = text;
	for (char16_t& character : result)
		character = GetTrieCharacter(character, language);
	return result;
}

// What the trie of a user dictionary says of a written form.
struct CUserWordEntry {
	std::int32_t Lexeme;
	TObjectId Lemma; // of the morphology; none for words without forms
};
