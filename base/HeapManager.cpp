/*
 * Supplies the slower paths of two memory managers and a store of used pages for each thread. The
 * heap cuts small blocks from pages of growing size and gets each big block by itself; FreeAll
 * passes the pages to the store, where the thread's next heap finds them. The stack manager moves
 * a pointer through blocks taken from its parent. In both, the word before a block names its
 * owner, so each header ends with that word for the block behind it.
 */
#include "base/HeapManager.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <sys/mman.h>

namespace Brindle {

// Headers stand before the blocks; their last word is the one that names the first block's owner.
struct alignas(BlockAlignment) CHeapManager::CPage {
	CPage* Next;
	std::size_t Size;
	std::uint64_t Padding;
	std::uint64_t Owner;
};

// The pages of heaps that are gone serve the next heap of their thread: the system clears every page that it hands out,
// which takes a third of the time that a long text needs.
class CHeapManager::CSparePages {
public:
	static CPage* Take(std::size_t size) noexcept
	{
		// Each list holds pages of one size, so its first page fits exactly.
		CPage*& first = pages[sizeIndex(size)];
		CPage* page = first;
		if (page != nullptr) {
			first = page->Next;
			keptSize -= size;
		}
		return page;
	}

	static void Keep(CPage* page) noexcept
	{
		if (isThreadEnding || keptSize + page->Size > MaxSparePagesSize)
			return std::free(page);
		// Made when the first page is kept, this object has its destructor run at the end of the
		// thread; without it the kept pages would leak.
		[[maybe_unused]] static thread_local const CThreadEnd end;
		offerToSystem(page);
		CPage*& first = pages[sizeIndex(page->Size)];
		page->Next = std::exchange(first, page);
		keptSize += page->Size;
	}

private:
	// Heaps may outlive it, so what they use has no destructor.
	struct CThreadEnd {
		CThreadEnd() = default;
		~CThreadEnd()
		{
			isThreadEnding = true;
			for (CPage*& first : pages) {
				while (first != nullptr)
					std::free(std::exchange(first, first->Next));
			}
		}
	};

	// Page sizes are FirstPageSize times a power of two: 65536 has index 0, 262144 index 2 and
	// 16777216 index 8, which makes nine lists.
	static constexpr int SizeCount = std::countr_zero(MaxPageSize / FirstPageSize) + 1;
	static thread_local constinit std::array<CPage*, SizeCount> pages;
	static thread_local constinit std::size_t keptSize;
	static thread_local constinit bool isThreadEnding;

	static int sizeIndex(std::size_t size) { return std::countr_zero(size / FirstPageSize); }

	// It may take the memory when it runs short of it; the header stays.
	static void offerToSystem(CPage* page) noexcept
	{
		constexpr std::size_t bigPage = 1 << 21;
		const std::uintptr_t begin = reinterpret_cast<std::uintptr_t>(page + 1);
		// Only whole big pages are offered. In a page of 4 MB that begins at a multiple of 2 MB,
		// the header pushes the start up to the second half, and only that is offered.
		const std::uintptr_t offered = (begin + bigPage - 1) / bigPage * bigPage;
		const std::uintptr_t end = (reinterpret_cast<std::uintptr_t>(page) + page->Size) / bigPage * bigPage;
		if (offered < end)
			madvise(reinterpret_cast<void*>(offered), end - offered, MADV_FREE);
	}
};

thread_local constinit std::array<CHeapManager::CPage*, CHeapManager::CSparePages::SizeCount>
	CHeapManager::CSparePages::pages = {};
thread_local constinit std::size_t CHeapManager::CSparePages::keptSize = 0;
thread_local constinit bool CHeapManager::CSparePages::isThreadEnding = false;

struct alignas(BlockAlignment) CHeapManager::CBigBlock {
	CBigBlock* Previous;
	CBigBlock* Next;
	std::size_t Size;
	std::uint64_t Owner;

	void* Block() { return this + 1; }
	static CBigBlock* Of(void* block) { return static_cast<CBigBlock*>(block) - 1; }
};

void CHeapManager::FreeAll() noexcept
{
	// The exchange reads Next before Keep overwrites it or frees the page.
	while (pages != nullptr)
		CSparePages::Keep(std::exchange(pages, pages->Next));
	while (bigBlocks != nullptr)
		std::free(std::exchange(bigBlocks, bigBlocks->Next));
	// The lists point into the pages just given away, so they must be emptied too.
	freeBlocks.fill(nullptr);
	nextInPage = pageEnd = nullptr;
	nextPageSize = FirstPageSize;
	allocatedSize = 0;
}

void* CHeapManager::cutBlock(std::size_t units)
{
	// For Alloc(24) units is 2: of the 32 bytes the caller uses 24, and the last 8 are the word of
	// the block that is cut next.
	const std::size_t size = units * BlockAlignment;
	// At first both pointers are null, so the first request adds a page. Later, what is left of
	// the old page stays unused until FreeAll.
	if (static_cast<std::size_t>(pageEnd - nextInPage) < size)
		addPage();
	void* block = nextInPage;
	nextInPage += size;
	SetBlockOwner(block, this, static_cast<std::uint16_t>(units));
	allocatedSize += size;
	return block;
}

void CHeapManager::addPage()
{
	CPage* page = CSparePages::Take(nextPageSize);
	// A spare page still has its Size; only a fresh one needs it set.
	if (page == nullptr) {
		page = static_cast<CPage*>(Internal::AllocPages(nextPageSize));
		page->Size = nextPageSize;
	}
	page->Next = pages;
	pages = page;
	nextInPage = reinterpret_cast<std::byte*>(page + 1);
	pageEnd = reinterpret_cast<std::byte*>(page) + nextPageSize;
	nextPageSize = std::min(nextPageSize * 2, MaxPageSize);
}

void* CHeapManager::allocBig(std::size_t size)
{
	// Keeps the sum below from wrapping around.
	if (size > PTRDIFF_MAX - sizeof(CBigBlock))
		ThrowMemoryException();
	CBigBlock* header = static_cast<CBigBlock*>(Internal::AllocPages(sizeof(CBigBlock) + size));
	header->Previous = nullptr;
	header->Next = bigBlocks;
	header->Size = size;
	if (bigBlocks != nullptr)
		bigBlocks->Previous = header;
	bigBlocks = header;
	allocatedSize += size;
	// The tag stays 0, which no small block has, since it takes at least one unit. Free finds its
	// way to freeBig by it.
	SetBlockOwner(header->Block(), this);
	return header->Block();
}

void CHeapManager::freeBig(void* block) noexcept
{
	// A block without Previous is the head of the list, so bigBlocks itself moves on to the next
	// one.
	CBigBlock* header = CBigBlock::Of(block);
	(header->Previous != nullptr ? header->Previous->Next : bigBlocks) = header->Next;
	if (header->Next != nullptr)
		header->Next->Previous = header->Previous;
	allocatedSize -= header->Size;
	std::free(header);
}

struct alignas(BlockAlignment) CStackManager::CBlock {
	CBlock* Next;
	std::uint64_t Owner;
};

CStackManager::CStackManager(std::size_t blockSize)
	: parent(CMemoryManagerSwitcher::CurrentManager()), blockSize(blockSize)
{
}

CStackManager::~CStackManager()
{
	// A parent manager must outlive this one, as doFree hands the blocks back to it.
	while (blocks != nullptr)
		doFree(std::exchange(blocks, blocks->Next));
}

void* CStackManager::Alloc(std::size_t size)
{
	if (size > PTRDIFF_MAX - 2 * BlockAlignment)
		ThrowMemoryException();
	// This includes the word of the block that follows: 24 bytes take 32, and 25 take 48.
	const std::size_t fullSize = (size + sizeof(std::uint64_t) + BlockAlignment - 1) / BlockAlignment * BlockAlignment;
#ifdef __SANITIZE_ADDRESS__
	addBlock(fullSize);
#else
	// A request above blockSize gets a block of its own size. Whatever was left in the previous
	// block is not used again.
	if (static_cast<std::size_t>(end - next) < fullSize)
		addBlock(std::max(fullSize, blockSize));
#endif
	void* block = next;
	next += fullSize;
	SetBlockOwner(block, this);
	return block;
}

void CStackManager::addBlock(std::size_t size)
{
	CBlock* block = static_cast<CBlock*>(AllocFrom(parent, sizeof(CBlock) + size));
	block->Next = blocks;
	blocks = block;
	next = reinterpret_cast<std::byte*>(block + 1);
	end = next + size;
}

} // namespace Brindle
