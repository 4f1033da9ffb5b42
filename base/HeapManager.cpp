#include "base/HeapManager.h"

#include <algorithm>
#include <cstdlib>

namespace Brindle {

namespace {

void* allocFromSystem(std::size_t size)
{
	void* memory = std::malloc(size);
	if (memory == nullptr)
		ThrowMemoryException();
	Internal::PreferBigPages(memory, size);
	return memory;
}

} // namespace

// Headers stand before the blocks; their last word is the one that names the first block's owner.
struct alignas(BlockAlignment) CHeapManager::CPage {
	CPage* Next;
	std::uint64_t Owner;
};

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
	while (pages != nullptr)
		std::free(std::exchange(pages, pages->Next));
	while (bigBlocks != nullptr)
		std::free(std::exchange(bigBlocks, bigBlocks->Next));
	freeBlocks.fill(nullptr);
	nextInPage = pageEnd = nullptr;
	nextPageSize = FirstPageSize;
	allocatedSize = 0;
}

void* CHeapManager::cutBlock(std::size_t units)
{
	const std::size_t size = units * BlockAlignment;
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
	CPage* page = static_cast<CPage*>(allocFromSystem(nextPageSize));
	page->Next = pages;
	pages = page;
	nextInPage = reinterpret_cast<std::byte*>(page + 1);
	pageEnd = reinterpret_cast<std::byte*>(page) + nextPageSize;
	nextPageSize = std::min(nextPageSize * 2, MaxPageSize);
}

void* CHeapManager::allocBig(std::size_t size)
{
	if (size > PTRDIFF_MAX - sizeof(CBigBlock))
		ThrowMemoryException();
	CBigBlock* header = static_cast<CBigBlock*>(allocFromSystem(sizeof(CBigBlock) + size));
	header->Previous = nullptr;
	header->Next = bigBlocks;
	header->Size = size;
	if (bigBlocks != nullptr)
		bigBlocks->Previous = header;
	bigBlocks = header;
	allocatedSize += size;
	SetBlockOwner(header->Block(), this);
	return header->Block();
}

void CHeapManager::freeBig(void* block) noexcept
{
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
	while (blocks != nullptr)
		doFree(std::exchange(blocks, blocks->Next));
}

void* CStackManager::Alloc(std::size_t size)
{
	if (size > PTRDIFF_MAX - 2 * BlockAlignment)
		ThrowMemoryException();
	const std::size_t fullSize = (size + sizeof(std::uint64_t) + BlockAlignment - 1) / BlockAlignment * BlockAlignment;
#ifdef __SANITIZE_ADDRESS__
	addBlock(fullSize);
#else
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
