/*
 * Finds debug records and numbers by key in hash tables, along a chain of dictionaries joined by
 * their successors. A search starts at this dictionary and ends at the first that has the key.
 * When none has it, methods that return a reference fall back to a default record, and the others
 * report that nothing was found.
 */
#include "dictionary/file/DictionaryDebugInfo.h"

const CObjectDebugInfo& CObjectDebugInfo::Nameless()
{
	// The name is the empty text behind the type.
	struct CRecord {
		std::int32_t TarvikId = NoObjectId;
		// Half the distance in bytes from the start of the record to the text: NoText lies at byte
		// 20, which gives 10. The assertion below demands an even result, so a layout that moved
		// the text to byte 22 would not compile.
		std::int32_t Name = offsetof(CRecord, NoText) / 2;
		std::int32_t Unused[2] = {};
		TDictionaryObjectType Type = TDictionaryObjectType::ObjectDebugInfo;
		std::int16_t Padding = 0;
		char16_t NoText[2] = {};
	};
	// Static, because the caller gets a reference into it that must outlive the call.
	static constexpr CRecord nameless;
	static_assert(offsetof(CObjectDebugInfo, type) == offsetof(CRecord, Type) && nameless.Name % 2 == 0);
	return reinterpret_cast<const CObjectDebugInfo&>(nameless);
}

const CKeyedHashTable* CDictionaryDebugInfo::findTable(TTableId id) const
{
	// A placeholder's tables are passed over only while it is the last of the chain; once it has a
	// successor they are searched too.
	const bool isWorthSearching = table->IsPlaceholder == 0 || successor != nullptr;
	return table->*id != 0 && isWorthSearching ? ResolveObjectId<CKeyedHashTable>(table, table->*id) : nullptr;
}

template <class TKey>
const CKeyedHashTable::CEntry* CDictionaryDebugInfo::findEntry(TTableId id, TKey key) const
{
	for (const CDictionaryDebugInfo* info = this; info != nullptr; info = info->successor) {
		const CKeyedHashTable* entries = info->findTable(id);
		const CKeyedHashTable::CEntry* entry = entries != nullptr ? entries->Find(key) : nullptr;
		if (entry != nullptr)
			return entry;
	}
	return nullptr;
}

template <class TKey>
const CObjectDebugInfo& CDictionaryDebugInfo::getRecord(TTableId id, TKey key, TTableId defaultId) const
{
	if (const CKeyedHashTable::CEntry* entry = findEntry(id, key))
		return *ResolveObjectId<CObjectDebugInfo>(table, entry->Value);
	// Only the last dictionary of the chain supplies the default. If a main dictionary names one
	// but the user dictionary behind it has 0 there, the result is the nameless record.
	const CDictionaryDebugInfo* last = this;
	while (last->successor != nullptr)
		last = last->successor;
	const TObjectId record = last->table->*defaultId;
	return record != 0 && record != NoObjectId ? *ResolveObjectId<CObjectDebugInfo>(table, record)
	                                           : CObjectDebugInfo::Nameless();
}

const CObjectDebugInfo* CDictionaryDebugInfo::FindObjectDebugInfo(TObjectId object) const
{
	const CKeyedHashTable::CEntry* entry = findEntry(&CDebugInfoTable::Objects, object);
	return entry != nullptr ? ResolveObjectId<CObjectDebugInfo>(table, entry->Value) : nullptr;
}

const CObjectDebugInfo& CDictionaryDebugInfo::GetObjectDebugInfo(TObjectId object) const
{
	return getRecord(&CDebugInfoTable::Objects, object, &CDebugInfoTable::Default);
}

void CDictionaryDebugInfo::FindAllObjectDebugInfos(TObjectId object, CArray<const CObjectDebugInfo*>& found) const
{
	found.clear();
	// The search stops after the first dictionary that yields something, so records from two
	// dictionaries are never mixed in one result.
	for (const CDictionaryDebugInfo* info = this; info != nullptr && found.empty(); info = info->successor) {
		const CKeyedHashTable* objects = info->findTable(&CDebugInfoTable::Objects);
		if (objects == nullptr)
			continue;
		// An object may have several records, while Find gives a single entry; hence the walk
		// through the bucket, comparing keys because others may share it.
		for (const CKeyedHashTable::CEntry& entry : objects->Bucket(static_cast<std::uint32_t>(object))) {
			if (entry.Key == object)
				found.push_back(ResolveObjectId<CObjectDebugInfo>(table, entry.Value));
		}
	}
}

const CObjectDebugInfo& CDictionaryDebugInfo::GetDebugInfoFromTable1(std::uint16_t key) const
{
	return getRecord(&CDebugInfoTable::Table1, key, &CDebugInfoTable::Default);
}

const CObjectDebugInfo& CDictionaryDebugInfo::GetDebugInfoFromTable2(std::int32_t key) const
{
	return getRecord(&CDebugInfoTable::Table2, key, &CDebugInfoTable::Default2);
}

const CObjectDebugInfo& CDictionaryDebugInfo::GetDebugInfoFromTable4(std::int32_t key) const
{
	return getRecord(&CDebugInfoTable::Table4, key, &CDebugInfoTable::Default4);
}

std::int32_t CDictionaryDebugInfo::GetNumberFromTable3(std::int32_t key) const
{
	const CKeyedHashTable::CEntry* entry = findEntry(&CDebugInfoTable::Table3, key);
	// A stored -1 would look the same to the caller as an unknown key.
	return entry != nullptr ? entry->Value : -1;
}

std::optional<std::int32_t> CDictionaryDebugInfo::FindIdByName(TNameIndex index, std::u16string_view name) const
{
	// Indexed by TNameIndex, so the order must match that enumeration: SurfaceSlots is 1 and picks
	// the second table.
	constexpr TTableId tables[] = {&CDebugInfoTable::ClassesByName, &CDebugInfoTable::SurfaceSlotsByName,
	                               &CDebugInfoTable::SemanticSlotsByName};
	const CKeyedHashTable::CEntry* entry = findEntry(tables[static_cast<int>(index)], name);
	return entry != nullptr ? std::optional(entry->Value) : std::nullopt;
}
