#pragma once

#include "base/Base.h"

#include <atomic>
#include <cstdint>
#include <mutex>

class CDictionaryMemoryManager;
class CSemanticDictionary;

// Mapped dictionary files are cut into blocks of 1 GiB, each at an address that is a multiple of its size.
inline constexpr int DictionaryBlockBits = 30;
inline constexpr std::int64_t DictionaryBlockSize = std::int64_t{1} << DictionaryBlockBits;

// An object identifier has two bits for the block.
inline constexpr int MaxDictionaryBlocks = 4;

// The blocks of one dictionary: what every address inside mapped data leads to.
struct CDictionaryBlocks {
	CDictionaryMemoryManager* Manager = nullptr;
	const std::byte* Bases[MaxDictionaryBlocks] = {};

	// The address of an object by its identifier, which must name one.
	const void* ObjectAddress(std::int32_t objectId) const
	{
		const std::uint32_t id = static_cast<std::uint32_t>(objectId);
		return Bases[id >> 30] + (id & 0x3FFF'FFFFu) * std::size_t{4};
	}

	// The reverse, for an address inside these blocks.
	std::int32_t ObjectId(const void* address) const
	{
		const auto offset = reinterpret_cast<std::uintptr_t>(address) % DictionaryBlockSize;
		return static_cast<std::int32_t>(static_cast<std::uint32_t>(BlockIndex(address)) << 30 | offset / 4);
	}
	int BlockIndex(const void* address) const
	{
		const auto offset = reinterpret_cast<std::uintptr_t>(address) % DictionaryBlockSize;
		const std::byte* const* base =
			std::find(Bases, std::end(Bases), static_cast<const std::byte*>(address) - offset);
		return static_cast<int>(base - Bases);
	}
};

// The process-wide holder of loaded dictionaries: their mapped blocks, the dictionary of each language, the paths of
// dictionary files, and the lock under which they change.
class ISenseStore {
public:
	static ISenseStore& Instance();

	// Any thread may ask these at any time. They answer for addresses inside registered blocks, else with none.
	static const CDictionaryBlocks* f_FindBlocks(const void* address)
	{
		const auto block = reinterpret_cast<std::uintptr_t>(address) >> DictionaryBlockBits;
		return block < AddressSpaceBlocks ? blocksByAddress[block].load(std::memory_order_acquire) : nullptr;
	}
	static CDictionaryMemoryManager* f_FindMemoryManagerByPtr(const void* address)
	{
		const CDictionaryBlocks* blocks = f_FindBlocks(address);
		return blocks != nullptr ? blocks->Manager : nullptr;
	}
	static CDictionaryMemoryManager* f_FindBlockByPtr(const void* address, int& blockIndex)
	{
		const CDictionaryBlocks* blocks = f_FindBlocks(address);
		if (blocks == nullptr)
			return nullptr;
		blockIndex = blocks->BlockIndex(address);
		return blocks->Manager;
	}

	// An odd reference v names the cell at record + 2(v - 1) bytes, which holds an object identifier.
	static const void* f_ApplyLongDictionaryOffset(const void* record, std::int32_t reference)
	{
		std::int32_t objectId;
		__builtin_memcpy(&objectId, static_cast<const std::byte*>(record) + 2 * (std::int64_t{reference} - 1),
		                 sizeof(objectId));
		return f_FindBlocks(record)->ObjectAddress(objectId);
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
	static std::atomic<const CDictionaryBlocks*> blocksByAddress[AddressSpaceBlocks];

	~ISenseStore() = default;
};
