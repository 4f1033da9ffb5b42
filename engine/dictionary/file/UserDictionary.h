#pragma once

#include "dictionary/file/DictionaryDebugInfo.h"
#include "dictionary/file/MapEntries.h"
#include "dictionary/file/ObjectList.h"
#include "dictionary/file/UserDictionaryHeader.h"

class CLexeme;
class CSemanticDictionary;

// Maps from identifiers of the dictionary tool to objects without numbers.
enum class TTarvikIdMap { Collocations, Terms };

// Classes and lexemes that a user added to one main dictionary. They lie in a file of their own, which the main
// dictionary maps behind its own file; so objects of both refer to each other. While there is no such file, nothing is
// found.
class CUserDictionary {
public:
	void AttachUserDictionary(CSemanticDictionary& mainDictionary, std::u16string_view path);
	void DetachUserDictionary();
	bool IsAttached() const { return header != nullptr; }

	const CUserDictionaryHeader& Header() const { return *header; }
	const CUnicodeString& GetFileName() const;
	const CDictionaryDebugInfo* GetDebugInfo() const { return debugInfo ? &*debugInfo : nullptr; }

	// The table that a member of the header refers to.
	template <class T>
	const T& Table(std::int32_t CUserDictionaryHeader::*reference) const
	{
		return TableOrEmpty(IsAttached() ? ResolveOptionalReference<T>(header, header->*reference) : nullptr);
	}

	bool ContainsLexemeText(std::u16string_view text) const;
	// Appends what it finds. True when there is anything in the array then.
	bool FindUserLexemesByText(std::u16string_view text, CArray<const CLexeme*>& found) const;

	bool FindUserMapValue(std::int32_t tarvikId, TObjectId& object, TTarvikIdMap map) const;
	std::int32_t GetUserMapValue(TObjectId object) const; // the object's identifier in the dictionary tool, or -1

	// The marks that the user gave a class; like the lexemes.
	bool FindUserObjectsByKey(std::int32_t classNumber, CArray<const void*>& found) const;

	bool UserMapContainsKey(std::int32_t key) const;
	bool UserMapContainsPair(std::int32_t key, std::int32_t value) const;

private:
	const CUserDictionaryHeader* header = nullptr;
	CSemanticDictionary* dictionary = nullptr;
	std::optional<CDictionaryDebugInfo> debugInfo;

	void check(std::u16string_view path) const;
};
