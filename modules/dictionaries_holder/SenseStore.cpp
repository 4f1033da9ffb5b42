#include "modules/dictionaries_holder/SenseStore.h"

#include <map>
#include <unordered_map>

constinit std::atomic<const CDictionaryBlocks*> ISenseStore::blocksByAddress[AddressSpaceBlocks];

namespace {

class CSenseStore final : public ISenseStore {
public:
	void RegisterBlocks(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size,
	                    std::int64_t blockSize, int firstIndex) override
	{
		Verify(blockSize == DictionaryBlockSize && size > 0, "a view is registered in blocks of 1 GiB");
		Verify(addressBlock(view) * DictionaryBlockSize == reinterpret_cast<std::intptr_t>(view),
		       "views of dictionaries begin at a multiple of the block size");
		const int count = blockCount(size);
		Verify(firstIndex >= 0 && firstIndex + count <= MaxDictionaryBlocks,
		       "an object identifier can't name so many blocks");

		const std::lock_guard guard(lock);
		std::unique_ptr<CDictionaryBlocks>& blocks = blocksOfManagers[manager];
		if (blocks == nullptr)
			blocks = std::make_unique<CDictionaryBlocks>(CDictionaryBlocks{manager, {}});
		for (int i = 0; i < count; ++i) {
			blocks->Bases[firstIndex + i] = view + i * DictionaryBlockSize;
			blocksByAddress[addressBlock(view) + i].store(blocks.get(), std::memory_order_release);
		}
	}

	void UnregisterBlocks(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size, std::int64_t,
	                      int firstIndex) override
	{
		const std::lock_guard guard(lock);
		const auto blocks = blocksOfManagers.find(manager);
		Verify(blocks != blocksOfManagers.end(), "the manager has no blocks");
		for (int i = 0; i < blockCount(size); ++i) {
			blocksByAddress[addressBlock(view) + i].store(nullptr, std::memory_order_release);
			blocks->second->Bases[firstIndex + i] = nullptr;
		}
		if (std::ranges::none_of(blocks->second->Bases, std::identity()))
			blocksOfManagers.erase(blocks);
	}

	void RegisterDictionary(std::uint16_t language, const CSemanticDictionary* dictionary) override
	{
		languages[language].Dictionary = dictionary;
	}
	void DropDictionary(std::uint16_t language, const CSemanticDictionary* dictionary) override
	{
		CLanguage& entry = languages[language];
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
	std::unordered_map<CDictionaryMemoryManager*, std::unique_ptr<CDictionaryBlocks>> blocksOfManagers;

	static std::int64_t addressBlock(const void* address)
	{
		return reinterpret_cast<std::intptr_t>(address) >> DictionaryBlockBits;
	}
	static int blockCount(std::int64_t size)
	{
		return static_cast<int>((size + DictionaryBlockSize - 1) / DictionaryBlockSize);
	}
	const CLanguage& find(std::uint16_t language) const
	{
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
