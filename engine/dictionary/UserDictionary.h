#pragma once

#include "dictionary/MapEntries.h"
#include "dictionary/ObjectList.h"
#include "dictionary/UserDictionaryHeader.h"

class CLexeme;
class CSemanticClass;
class CSemanticDictionary;

// Maps from identifiers of the dictionary tool to objects without numbers.
enum class TTarvikIdMap { Collocations, Terms };

// Classes and lexemes that a user added to one main dictionary. They lie in a file of their own, which the main
// dictionary maps behind its own file; so objects of both refer to each other.
class CUserDictionary {
public:
	void AttachUserDictionary(CSemanticDictionary& mainDictionary, std::u16string_view path);
	void DetachUserDictionary();

	bool IsAttached() const { return header != nullptr; }
	const CUserDictionaryHeader& Header() const { return *header; }
	const CUnicodeString& GetFileName() const;

	// A table that the header names by a reference, none for 0.
	template <class T>
	const T* Table(std::int32_t reference) const
	{
		return ResolveOptionalReference<T>(header, reference);
	}

	bool ContainsLexemeText(std::u16string_view text) const;
	// Appends what it finds. True when there is anything in the array then.
	bool FindUserLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const;

	bool FindUserMapValue(std::int32_t tarvikId, TObjectId& object, TTarvikIdMap map) const;
	std::int32_t GetUserMapValue(TObjectId object) const; // the object's identifier in the dictionary tool, or -1

	// The marks that the user gave a class. True when there is anything in the array then.
	bool FindUserObjectsByKey(std::int32_t classNumber, CArray<const void*>& found) const;

	bool UserMapContainsKey(std::int32_t key) const;
	bool UserMapContainsPair(std::int32_t key, std::int32_t value) const;

private:
	const CUserDictionaryHeader* header = nullptr;
	CSemanticDictionary* dictionary = nullptr;
};
