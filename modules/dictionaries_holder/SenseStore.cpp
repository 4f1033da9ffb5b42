/*
 * Holds, for the whole process, a table from each gigabyte of address space to the manager of the
 * dictionary mapped there, and a map from languages to their dictionaries and paths. The table
 * consists of atomics, so a lookup by address takes no lock. The map is kept under the recursive
 * mutex: the path methods take it themselves, while callers must hold it around the dictionary
 * methods.
 */
#include "modules/dictionaries_holder/SenseStore.h"

#include <map>

// Null before any constructor runs, so lookups from global variables find a valid table.
constinit std::atomic<CDictionaryMemoryManager*> ISenseStore::managersByAddress[AddressSpaceBlocks];

namespace {

class CSenseStore final : public ISenseStore {
public:
	void RegisterBlocks(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size,
	                    std::int64_t blockSize, int firstIndex) override
	{
		Verify(blockSize == DictionaryBlockSize && size > 0, "a view is registered in blocks of 1 GiB");
		Verify(firstIndex + blockCount(size) <= MaxDictionaryBlocks, "an object identifier can't name so many blocks");
		// Identifiers are computed from addresses alone, so block 2 must lie exactly 2 GiB behind
		// the start of its space.
		Verify(view == DictionaryStart(view) + firstIndex * DictionaryBlockSize,
		       "a block lies in the place of another");
		setManager(manager, view, size);
	}

	void UnregisterBlocks(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size, std::int64_t,
	                      int) override
	{
		Verify(f_FindMemoryManagerByPtr(view) == manager, "the manager has no such blocks");
		setManager(nullptr, view, size);
	}

	void RegisterDictionary(std::uint16_t language, const CSemanticDictionary* dictionary) override
	{
		languages[language].Dictionary = dictionary;
	}
	void DropDictionary(std::uint16_t language, const CSemanticDictionary* dictionary) override
	{
		CLanguage& entry = languages[language];
		// A dictionary that goes late must not remove the one registered after it.
		if (entry.Dictionary == dictionary)
			entry.Dictionary = nullptr;
	}
	const CSemanticDictionary* FindDictionary(std::uint16_t language) const override
	{
		return find(language).Dictionary;
	}

	void SetUserDictionaryPath(std::uint16_t language, std::u16string_view path) override
	{
		const std::lock_guard guard(lock);
		languages[language].UserPath = path;
	}
	CUnicodeString GetUserDictionaryPath(std::uint16_t language) const override
	{
		const std::lock_guard guard(lock);
		return CUnicodeString(find(language).UserPath);
	}
	void SetDictionaryPath(std::uint16_t language, std::u16string_view path) override
	{
		const std::lock_guard guard(lock);
		languages[language].Path = path;
	}
	CUnicodeString GetDictionaryPath(std::uint16_t language) const override
	{
		const std::lock_guard guard(lock);
		return CUnicodeString(find(language).Path);
	}

	std::recursive_mutex& GetLock() override { return lock; }

private:
	// What outlives every engine is on the process heap.
	struct CLanguage {
		const CSemanticDictionary* Dictionary = nullptr;
		std::u16string Path;
		std::u16string UserPath;
	};

	mutable std::recursive_mutex lock;
	std::map<std::uint16_t, CLanguage> languages;

	static int blockCount(std::int64_t size)
	{
		// Rounds up: 1.5 GiB take two blocks, and the second is found by address too.
		return static_cast<int>((size + DictionaryBlockSize - 1) / DictionaryBlockSize);
	}
	static void setManager(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size)
	{
		const auto firstBlock = reinterpret_cast<std::uintptr_t>(view) / DictionaryBlockSize;
		// Pairs with the acquiring load in the lookup: who finds the manager also sees what was
		// written to it before.
		for (int i = 0; i < blockCount(size); ++i)
			managersByAddress[firstBlock + i].store(manager, std::memory_order_release);
	}
	const CLanguage& find(std::uint16_t language) const
	{
		// Stands for a language without an entry: no dictionary and empty paths. Asking thus adds
		// nothing to the map.
		static const CLanguage none;
		const auto entry = languages.find(language);
		return entry != languages.end() ? entry->second : none;
	}
};

} // namespace

ISenseStore& ISenseStore::Instance()
{
	// Never destroyed: engines in global variables may release their dictionaries after everything here.
	static CSenseStore& store = *new CSenseStore;
	return store;
}
