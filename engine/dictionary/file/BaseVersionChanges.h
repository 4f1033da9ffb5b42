#pragma once

#include "dictionary/SemanticDictionary.h"

// What has changed in a dictionary since the version that it is compared with. The lists are a part of its debug
// information.
class CBaseVersionChanges : public CDictionaryRecord {
public:
	// Of a dictionary that has them.
	static const CBaseVersionChanges& Of(const CSemanticDictionary& dictionary)
	{
		return *ResolveObjectId<CBaseVersionChanges>(&dictionary.Header(), dictionary.Header().DebugInformation);
	}

	std::span<const std::int32_t> GetLexemes() const { return numbers(lexemes); }
	std::span<const std::int32_t> GetClasses() const { return numbers(classes); } // ascending

private:
	std::int32_t otherTables[6];
	TObjectId lexemes;
	TObjectId classes;

	std::span<const std::int32_t> numbers(TObjectId list) const
	{
		return ElementsOf(ResolveObjectId<CCountedArray<std::int32_t>>(this, list));
	}

	static void checkLayout()
	{
		static_assert(offsetof(CBaseVersionChanges, lexemes) == offsetof(CDebugInfoTable, Unused) + 4);
		static_assert(offsetof(CBaseVersionChanges, classes) == offsetof(CDebugInfoTable, Unused) + 8);
	}
};
