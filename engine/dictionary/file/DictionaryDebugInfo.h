#pragma once

#include "dictionary/file/HashTables.h"
#include "dictionary/file/ObjectTypes.h"

// What the dictionary tool knows about an object.
class CObjectDebugInfo : public CDictionaryRecord {
public:
	// Stands for objects that nothing is known about.
	static const CObjectDebugInfo& Nameless();

	// Survives recompilation; -1 when the object has none.
	std::int32_t TarvikId() const { return tarvikId; }
	std::u16string_view Name() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	TDictionaryObjectType Type() const { return type; }

private:
	std::int32_t tarvikId;
	std::int32_t name;
	std::int32_t unused[2];
	TDictionaryObjectType type;
};

// The tables behind debug information: identifiers of CKeyedHashTables, 0 for one that is absent, and of the records
// that stand for keys without one.
struct CDebugInfoTable {
	TObjectId Objects; // object id → CObjectDebugInfo, several an object
	TObjectId Table1;  // 16-bit key → CObjectDebugInfo
	TObjectId Table2;  // key → CObjectDebugInfo; rules are among them, by their object ids
	TObjectId Table3;  // key → number
	TObjectId Table4;  // key → CObjectDebugInfo
	std::int32_t Unused;
	TObjectId ChangedLexemes; // since the version that the dictionary is compared with: lists of their numbers
	TObjectId ChangedClasses;
	std::int32_t UnusedToo;
	TObjectId ClassesByName; // text → number, like the next two
	TObjectId SurfaceSlotsByName;
	TObjectId SemanticSlotsByName;
	std::int32_t AlsoUnused[3];
	TObjectId Default; // for objects and table 1
	TObjectId Default2;
	TObjectId Default4;
	std::int32_t IsPlaceholder; // its tables are not worth a search
};
static_assert(offsetof(CDebugInfoTable, ClassesByName) == 36 && offsetof(CDebugInfoTable, Default) == 60);

// Names dictionary objects in terms that a linguist recognises. Only debug logs, debug markup, statistics and saved
// settings need that. A main dictionary's debug information is continued by that of its user dictionary.
class CDictionaryDebugInfo {
public:
	explicit CDictionaryDebugInfo(const CDebugInfoTable* table) : table(table) {}

	void SetSuccessor(const CDictionaryDebugInfo* newSuccessor) { successor = newSuccessor; }

	// None when nothing is known about the object.
	const CObjectDebugInfo* FindObjectDebugInfo(TObjectId object) const;
	const CObjectDebugInfo& GetObjectDebugInfo(TObjectId object) const;
	void FindAllObjectDebugInfos(TObjectId object, CArray<const CObjectDebugInfo*>& found) const;

	const CObjectDebugInfo& GetDebugInfoFromTable1(std::uint16_t key) const;
	const CObjectDebugInfo& GetDebugInfoFromTable2(std::int32_t key) const;
	const CObjectDebugInfo& GetDebugInfoFromTable4(std::int32_t key) const;
	std::int32_t GetNumberFromTable3(std::int32_t key) const; // -1 for an unknown key

	// What has changed since the version that the dictionary is compared with. Only for one that has these lists.
	std::span<const std::int32_t> GetChangedLexemes() const { return getNumbers(table->ChangedLexemes); }
	std::span<const std::int32_t> GetChangedClasses() const { return getNumbers(table->ChangedClasses); } // ascending

	// The number of the object that has exactly this name.
	enum class TNameIndex { LexicalClasses, SurfaceSlots, SemanticSlots };
	std::optional<std::int32_t> FindIdByName(TNameIndex index, std::u16string_view name) const;

private:
	using TTableId = TObjectId CDebugInfoTable::*;

	const CDebugInfoTable* const table;
	const CDictionaryDebugInfo* successor = nullptr;

	std::span<const std::int32_t> getNumbers(TObjectId list) const
	{
		return ElementsOf(list != 0 ? ResolveObjectId<CCountedArray<std::int32_t>>(table, list) : nullptr);
	}
	const CKeyedHashTable* findTable(TTableId id) const;
	template <class TKey>
	const CKeyedHashTable::CEntry* findEntry(TTableId id, TKey key) const;
	template <class TKey>
	const CObjectDebugInfo& getRecord(TTableId id, TKey key, TTableId defaultId) const;
};
