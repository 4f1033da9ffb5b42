#pragma once

#include "base/Error.h"

#include <cstddef>
#include <cstdint>
#include <utility>

// Faster than the dynamic model; fine for modules that are loaded at start-up and hold a few words.
#define BRINDLE_THREAD_LOCAL __attribute__((tls_model("initial-exec"))) thread_local constinit

namespace Brindle {

// Gives out blocks that are aligned to 16 bytes. The word before a block belongs to the manager and says whose it is
// (SetBlockOwner), so that a block goes back where it came from, whichever manager is current then.
class IMemoryManager {
public:
	virtual ~IMemoryManager() = default;
	virtual void* Alloc(std::size_t size) = 0;
	virtual void Free(void* block) noexcept = 0;
};

namespace Internal {
extern BRINDLE_THREAD_LOCAL IMemoryManager* currentMemoryManager;

// The low 48 bits of the word before a block hold its manager, the high 16 bits are the manager's own.
inline std::uint64_t& BlockWord(void* block) { return static_cast<std::uint64_t*>(block)[-1]; }
} // namespace Internal

inline constexpr std::size_t BlockAlignment = 16;

inline void SetBlockOwner(void* block, IMemoryManager* manager, std::uint16_t tag = 0)
{
	Internal::BlockWord(block) = reinterpret_cast<std::uint64_t>(manager) | std::uint64_t{tag} << 48;
}
inline IMemoryManager* GetBlockOwner(void* block)
{
	return reinterpret_cast<IMemoryManager*>(Internal::BlockWord(block) & 0xFFFF'FFFF'FFFF);
}
inline std::uint16_t GetBlockTag(void* block) { return static_cast<std::uint16_t>(Internal::BlockWord(block) >> 48); }

namespace Internal {
void* AllocFromProcess(std::size_t size);
void FreeToProcess(void* block) noexcept;
void* AllocPages(std::size_t size); // std::free takes it back
} // namespace Internal

// Allocation from a given manager; none means the process's default one.
inline void* AllocFrom(IMemoryManager* manager, std::size_t size)
{
	return manager != nullptr ? manager->Alloc(size) : Internal::AllocFromProcess(size);
}

inline void* doAlloc(std::size_t size) { return AllocFrom(Internal::currentMemoryManager, size); }
inline void doFree(void* block) noexcept
{
	if (block == nullptr)
		return;
	if (IMemoryManager* owner = GetBlockOwner(block))
		owner->Free(block);
	else
		Internal::FreeToProcess(block);
}

// Makes a manager the thread's current one while it lives; none means the process's default one.
class CMemoryManagerSwitcher {
public:
	explicit CMemoryManagerSwitcher(IMemoryManager* manager = nullptr)
		: previous(std::exchange(Internal::currentMemoryManager, manager))
	{
	}
	~CMemoryManagerSwitcher() { Internal::currentMemoryManager = previous; }
	CMemoryManagerSwitcher(const CMemoryManagerSwitcher&) = delete;
	CMemoryManagerSwitcher& operator=(const CMemoryManagerSwitcher&) = delete;

	static IMemoryManager* CurrentManager() { return Internal::currentMemoryManager; }

private:
	IMemoryManager* previous;
};

// Base of classes whose objects live where the current manager puts them.
class CManaged {
public:
	static void* operator new(std::size_t size) { return doAlloc(size); }
	static void* operator new(std::size_t, void* place) noexcept { return place; }
	static void operator delete(void* block) noexcept { doFree(block); }
	static void operator delete(void*, void*) noexcept {}
};

// Base of classes whose objects live on a heap of their own: THeap has static Alloc(size) and Free(block).
template <class THeap>
class CAllocatedOn {
public:
	static void* operator new(std::size_t size) { return THeap::Alloc(size); }
	static void* operator new(std::size_t, void* place) noexcept { return place; }
	static void operator delete(void* block) noexcept { THeap::Free(block); }
	static void operator delete(void*, void*) noexcept {}
};

// Allocator of the containers below: takes the manager that is current when a container is made, and keeps it.
template <class T>
class CManagedAllocator {
public:
	using value_type = T;

	CManagedAllocator() noexcept : manager(CMemoryManagerSwitcher::CurrentManager()) {}
	explicit CManagedAllocator(IMemoryManager* manager) noexcept : manager(manager) {}
	template <class TOther>
	CManagedAllocator(const CManagedAllocator<TOther>& other) noexcept : manager(other.Manager())
	{
	}

	T* allocate(std::size_t count)
	{
		if (count > PTRDIFF_MAX / sizeof(T))
			ThrowMemoryException();
		return static_cast<T*>(AllocFrom(manager, count * sizeof(T)));
	}
	void deallocate(T* block, std::size_t) noexcept { doFree(block); }

	// A copy belongs to whoever makes it.
	CManagedAllocator select_on_container_copy_construction() const { return CManagedAllocator(); }
	IMemoryManager* Manager() const { return manager; }

	template <class TOther>
	bool operator==(const CManagedAllocator<TOther>& other) const
	{
		return manager == other.Manager();
	}

private:
	IMemoryManager* manager;
};

} // namespace Brindle
