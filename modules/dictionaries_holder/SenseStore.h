#pragma once

#include "base/Base.h"

#include <atomic>
#include <cstdint>
#include <mutex>

class CDictionaryMemoryManager;
class CSemanticDictionary;

// A dictionary has up to four blocks of 1 GiB, as many as the two bits for them in an object identifier can tell. They
// lie side by side in a space of their own, which begins at a multiple of its size. So any address in a dictionary and
// an identifier lead to the object, without a table.
inline constexpr int DictionaryBlockBits = 30;
inline constexpr std::int64_t DictionaryBlockSize = std::int64_t{1} << DictionaryBlockBits;
inline constexpr int MaxDictionaryBlocks = 4;
inline constexpr std::int64_t DictionarySpaceSize = MaxDictionaryBlocks * DictionaryBlockSize;

// Where the dictionary begins that an address lies in.
inline const std::byte* DictionaryStart(const void* address)
{
	return reinterpret_cast<const std::byte*>(reinterpret_cast<std::uintptr_t>(address) / DictionarySpaceSize *
	                                          DictionarySpaceSize);
}
inline int DictionaryBlockIndex(const void* address)
{
	return static_cast<int>(reinterpret_cast<std::uintptr_t>(address) / DictionaryBlockSize % MaxDictionaryBlocks);
}

// The object that an identifier names, in the dictionary of the owner; none for -1.
[[gnu::always_inline]] inline const void* DictionaryObject(const void* owner, std::int32_t objectId)
{
	const auto id = static_cast<std::uint32_t>(objectId);
	constexpr std::uint32_t idsOfBlock = 1u << DictionaryBlockBits;
	if (id < idsOfBlock) [[likely]]
		return DictionaryStart(owner) + id * std::size_t{4};
	return objectId == -1
	           ? nullptr
	           : DictionaryStart(owner) + id / idsOfBlock * DictionaryBlockSize + id % idsOfBlock * std::size_t{4};
}

// The reverse.
inline std::int32_t DictionaryObjectId(const void* object)
{
	const auto offset = reinterpret_cast<std::uintptr_t>(object) % DictionaryBlockSize;
	return static_cast<std::int32_t>(static_cast<std::uint32_t>(DictionaryBlockIndex(object)) << DictionaryBlockBits |
	                                 offset / 4);
}

// The process-wide holder of loaded dictionaries: their mapped blocks, the dictionary of each language, the paths of
// dictionary files, and the lock under which they change.
class ISenseStore {
public:
	static ISenseStore& Instance();

	// Any thread may ask these at any time. They answer for addresses inside registered blocks, else with none.
	static CDictionaryMemoryManager* f_FindMemoryManagerByPtr(const void* address)
	{
		const auto block = reinterpret_cast<std::uintptr_t>(address) / DictionaryBlockSize;
		return block < AddressSpaceBlocks ? managersByAddress[block].load(std::memory_order_acquire) : nullptr;
	}
	static CDictionaryMemoryManager* f_FindBlockByPtr(const void* address, int& blockIndex)
	{
		CDictionaryMemoryManager* const manager = f_FindMemoryManagerByPtr(address);
		if (manager != nullptr)
			blockIndex = DictionaryBlockIndex(address);
		return manager;
	}

	// An odd reference v names the cell at record + 2(v - 1) bytes, which holds an object identifier.
	static const void* f_ApplyLongDictionaryOffset(const void* record, std::int32_t reference)
	{
		std::int32_t objectId;
		__builtin_memcpy(&objectId, static_cast<const std::byte*>(record) + 2 * (std::int64_t{reference} - 1),
		                 sizeof(objectId));
		return DictionaryObject(record, objectId);
	}

	// The view's blocks become the manager's blocks firstIndex, firstIndex + 1, …
	virtual void RegisterBlocks(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size,
	                            std::int64_t blockSize, int firstIndex) = 0;
	virtual void UnregisterBlocks(CDictionaryMemoryManager* manager, const std::byte* view, std::int64_t size,
	                              std::int64_t blockSize, int firstIndex) = 0;

	// These are called under the lock.
	virtual void RegisterDictionary(std::uint16_t language, const CSemanticDictionary* dictionary) = 0;
	virtual void DropDictionary(std::uint16_t language, const CSemanticDictionary* dictionary) = 0;
	virtual const CSemanticDictionary* FindDictionary(std::uint16_t language) const = 0;

	virtual void SetUserDictionaryPath(std::uint16_t language, std::u16string_view path) = 0;
	virtual CUnicodeString GetUserDictionaryPath(std::uint16_t language) const = 0;
	virtual CUnicodeString GetDictionaryPath(std::uint16_t language) const = 0;
	virtual void SetDictionaryPath(std::uint16_t language, std::u16string_view path) = 0;

	// Recursive: a reference to a dictionary that is released under the lock takes it again.
	virtual std::recursive_mutex& GetLock() = 0;

protected:
	// One entry for each gigabyte of the address space: finding the owner of an address is one load.
	static constexpr int AddressSpaceBlocks = 1 << 17;
	static std::atomic<CDictionaryMemoryManager*> managersByAddress[AddressSpaceBlocks];

	~ISenseStore() = default;
};
