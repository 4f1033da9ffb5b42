/*
 * Puts the heap and stack managers under random use and checks which manager blocks, strings and
 * arrays come from. useAtRandom fills and verifies blocks for either manager, while
 * CMemoryManagerSwitcher selects the current manager until its scope ends. AllocatedSize shows
 * where memory was taken and must return to 0 once all of it is released.
 */
#include "base/HeapManager.h"

#include <random>

namespace {

struct CBlock {
	std::byte* Address;
	std::size_t Size;
	std::byte Mark;
};

bool isIntact(const CBlock& block)
{
	return std::all_of(block.Address, block.Address + block.Size, [&](std::byte value) { return value == block.Mark; });
}

// Fills every block to its last byte: blocks that overlap, or whose sizes are confused, spoil each other's marks.
template <class TManager>
void useAtRandom(TManager& manager, std::mt19937& random, std::vector<CBlock>& blocks)
{
	for (int step = 0; step < 20000; ++step) {
		// Three steps of five allocate, so some 4000 blocks are left for the caller: about 12,000
		// made less 8,000 freed.
		if (random() % 5 < 3) {
			// The second remainder favours small sizes, 0 included; a few big ones come in
			// between.
			const std::size_t size = step % 500 == 0 ? random() % 100000 : random() % 5000 % (1 + random() % 5000);
			const CBlock block{static_cast<std::byte*>(manager.Alloc(size)), size, std::byte(random())};
			ASSERT_EQ(reinterpret_cast<std::uintptr_t>(block.Address) % BlockAlignment, 0u);
			std::memset(block.Address, static_cast<int>(block.Mark), size);
			blocks.push_back(block);
		} else if (!blocks.empty()) {
			// Swapping with the last block allows a random order of freeing without moving the
			// rest.
			std::swap(blocks[random() % blocks.size()], blocks.back());
			ASSERT_TRUE(isIntact(blocks.back()));
			doFree(blocks.back().Address);
			blocks.pop_back();
		}
	}
	ASSERT_TRUE(std::all_of(blocks.begin(), blocks.end(), isIntact));
}

} // namespace

TEST(HeapManager, KeepsBlocksApartAndCountsThemExactly)
{
	CHeapManager heap;
	std::mt19937 random(1);
	for (int round = 0; round < 3; ++round) {
		std::vector<CBlock> blocks;
		useAtRandom(heap, random, blocks);
		std::size_t asked = 0;
		for (const CBlock& block : blocks)
			asked += block.Size;
		EXPECT_GE(heap.AllocatedSize(), asked);
		EXPECT_LE(heap.AllocatedSize(), asked + blocks.size() * 2 * BlockAlignment);
		// FreeAll releases the blocks at once, so they must not be freed one by one afterwards;
		// the next round uses the same heap.
		if (round == 1) {
			heap.FreeAll();
		} else {
			for (const CBlock& block : blocks)
				doFree(block.Address);
		}
		EXPECT_EQ(heap.AllocatedSize(), 0u);
	}
}

TEST(HeapManager, RefusesImpossibleSizes)
{
	CHeapManager heap;
	// Adding a few bytes for bookkeeping to the first two would overflow, and the small result
	// would pass for a possible size.
	for (const std::size_t size : {SIZE_MAX, SIZE_MAX - 8, SIZE_MAX / 2}) {
		EXPECT_THROW(heap.Alloc(size), CMemoryException);
		EXPECT_THROW(doAlloc(size), CMemoryException);
	}
	EXPECT_EQ(heap.AllocatedSize(), 0u);
}

TEST(HeapManager, GivesBigBlocksOfAnySizeAsTheProcessDoes)
{
	constexpr std::size_t bigPage = 1 << 21;
	CHeapManager heap;
	for (IMemoryManager* const manager : std::initializer_list<IMemoryManager*>{&heap, nullptr}) {
		for (const std::size_t size : {bigPage - BlockAlignment, bigPage, bigPage + 5, 7 * bigPage / 4}) {
			auto* const block = static_cast<std::byte*>(AllocFrom(manager, size));
			block[0] = block[size - 1] = std::byte(1);
			doFree(block);
		}
	}
	EXPECT_EQ(heap.AllocatedSize(), 0u);
}

TEST(StackManager, TakesItsBlocksFromTheManagerItWasMadeUnder)
{
	CHeapManager heap;
	{
		const CMemoryManagerSwitcher switcher(&heap);
		CStackManager stack(1000);
		// Makes the default manager current, so that only the manager remembered by stack can lead
		// to heap.
		const CMemoryManagerSwitcher other;
		std::mt19937 random(2);
		std::vector<CBlock> blocks;
		useAtRandom(stack, random, blocks);
		EXPECT_GT(heap.AllocatedSize(), 1'000'000u);
	}
	EXPECT_EQ(heap.AllocatedSize(), 0u);
}

TEST(MemoryManagerSwitcher, RestoresThePreviousManagerOnEveryWayOut)
{
	CHeapManager outer;
	const CMemoryManagerSwitcher switcher(&outer);
	try {
		CHeapManager inner;
		const CMemoryManagerSwitcher innerSwitcher(&inner);
		// Unwinding destroys innerSwitcher before inner, so the current manager is never one that
		// is gone.
		inner.Alloc(SIZE_MAX);
		FAIL();
	} catch (const CMemoryException&) {
	}
	EXPECT_EQ(CMemoryManagerSwitcher::CurrentManager(), &outer);
	{
		const CMemoryManagerSwitcher defaultManager;
		// A short text would need no block and prove nothing.
		const CUnicodeString text(u"a text that is too long to be kept inside of the string");
		EXPECT_EQ(outer.AllocatedSize(), 0u);
	}
	const CUnicodeString text(u"a text that is too long to be kept inside of the string");
	EXPECT_GT(outer.AllocatedSize(), 0u);
}

TEST(Containers, StayOnTheManagerTheyWereMadeUnder)
{
	CHeapManager heap;
	auto filled = [&] {
		const CMemoryManagerSwitcher switcher(&heap);
		return CArray<int>(10);
	}();
	const std::size_t sizeOfTen = heap.AllocatedSize();

	// The switcher ended inside the lambda, yet the array still grows on heap.
	filled.resize(1000);
	EXPECT_GT(heap.AllocatedSize(), sizeOfTen);

	const std::size_t sizeOfThousand = heap.AllocatedSize();
	const CArray<int> copy = filled;
	CArray<int> assigned;
	assigned = filled;
	// Move construction takes the storage over with its manager, so the size stays the same.
	CArray<int> moved = std::move(filled);
	EXPECT_EQ(heap.AllocatedSize(), sizeOfThousand) << "copies belong to whoever makes them";

	// Moving into a container of another manager copies.
	assigned = std::move(moved);
	// moved still holds its storage after the copy. Assigning an empty array of the same heap
	// releases it.
	moved = CArray<int>(CManagedAllocator<int>(&heap));
	EXPECT_EQ(heap.AllocatedSize(), 0u);
	EXPECT_EQ(assigned.size(), 1000u);
}
