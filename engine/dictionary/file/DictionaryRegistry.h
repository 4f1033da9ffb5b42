#pragma once

#include "dictionary/SemanticDictionary.h"

// The languages that the system knows, in the order in which they are listed everywhere.
struct CLanguageInfo {
	std::int32_t Code; // the system's own number of the language
	std::u16string_view Name;
	std::uint16_t Language; // the identifier by which everybody else names it
	std::u16string_view DictionaryFile;
	int DictionaryCount;
};
std::span<const CLanguageInfo> GetLanguages();

// ERR_SEMBRA_LANGUAGE_IS_NOT_SUPPORTED when the language is not in the table.
std::u16string_view GetLanguageName(std::uint16_t language);
std::uint16_t GetJapaneseLcid();
CArray<std::uint16_t> GetAvailableDictionaryLanguages();

// Where a language's dictionary is: the path set with the dictionaries holder, else a file in the folder that all
// programs share. ERR_SEMBRA_DICTIONARY_DOES_NOT_EXIST for a language that has none.
CUnicodeString GetStandardDictionaryPath(std::uint16_t language);

// A reference to a dictionary that engines share. The dictionary goes with its last reference, on whichever thread.
class CSemanticDictionaryPtr {
public:
	CSemanticDictionaryPtr() = default;
	explicit CSemanticDictionaryPtr(const CSemanticDictionary* dictionary) : dictionary(dictionary) {}

	explicit operator bool() const { return static_cast<bool>(dictionary); }
	const CSemanticDictionary& Get() const
	{
		Verify(static_cast<bool>(dictionary), "there is no dictionary");
		return *dictionary;
	}
	const CSemanticDictionary* operator->() const { return &Get(); }
	void Release() { dictionary = nullptr; }

private:
	CPtr<const CSemanticDictionary> dictionary;
};

// The dictionary of a language, with its user dictionary if one is set. It is loaded at most once while anybody holds
// it; whoever asks meanwhile waits.
CSemanticDictionaryPtr GetSemanticDictionary(std::uint16_t language);
