/*
 * Compares CSembraHeap with malloc in two patterns: a steady exchange of small blocks, and a
 * million blocks that are made and then given up. In the second, making the blocks, dropping the
 * heap and freeing blocks singly are timed apart, with the clock stopped for the rest. The block
 * sizes come from one seeded generator, so both sides serve the same requests.
 */
#include "foundation/EngineHeap.h"

#include <benchmark/benchmark.h>
#include <random>

// What a sentence does to its memory: small blocks of mixed sizes come and go, and the rest is dropped at the end.

namespace {

// Has the same two methods as the heap, so that smallBlocks can take either as its manager.
struct CSystem {
	void* Alloc(std::size_t size) { return std::malloc(size); }
	void Free(void* block) { std::free(block); }
};

std::vector<std::size_t> makeSizes(std::size_t count)
{
	std::mt19937 random(1);
	std::uniform_int_distribution<std::size_t> size(16, 256);
	std::vector<std::size_t> sizes(count);
	std::generate(sizes.begin(), sizes.end(), [&] { return size(random); });
	return sizes;
}

// A window of live blocks slides over the requests.
template <class TManager>
void smallBlocks(benchmark::State& state)
{
	TManager manager;
	const std::vector<std::size_t> sizes = makeSizes(1 << 16);
	std::vector<void*> live(static_cast<std::size_t>(state.range(0)));
	// The window starts full, so the loop always has a block to free and needs no test for null.
	for (void*& block : live)
		block = manager.Alloc(64);
	for (auto _ : state) {
		std::size_t slot = 0;
		for (const std::size_t size : sizes) {
			// The slots are used in turn: with 100 live blocks, request 100 frees the block of
			// request 0. Blocks outlive the round, so the next one starts by freeing those left in
			// the window.
			manager.Free(live[slot]);
			live[slot] = manager.Alloc(size);
			slot = slot + 1 < live.size() ? slot + 1 : 0;
		}
	}
	for (void* block : live)
		manager.Free(block);
	state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(sizes.size()));
}
BENCHMARK(smallBlocks<CSystem>)->Name("SmallBlocks/malloc")->Arg(100)->Arg(10000);
BENCHMARK(smallBlocks<CSembraHeap>)->Name("SmallBlocks/heap")->Arg(100)->Arg(10000);

// A million blocks, made and then lost at once.
void makeMillion(benchmark::State& state)
{
	const std::vector<std::size_t> sizes = makeSizes(1'000'000);
	for (auto _ : state) {
		auto heap = std::make_unique<CSembraHeap>();
		for (const std::size_t size : sizes)
			heap->Alloc(size);
		// Sizes from 16 to 256 average 136 bytes, so some 136 MB are dropped here in every round,
		// off the clock.
		state.PauseTiming();
		heap.reset();
		state.ResumeTiming();
	}
}
BENCHMARK(makeMillion)->Name("MillionBlocks/make")->Unit(benchmark::kMillisecond);

void dropMillion(benchmark::State& state)
{
	const std::vector<std::size_t> sizes = makeSizes(1'000'000);
	for (auto _ : state) {
		state.PauseTiming();
		auto heap = std::make_unique<CSembraHeap>();
		for (const std::size_t size : sizes)
			heap->Alloc(size);
		state.ResumeTiming();
		// The blocks are not freed one by one; dropping their heap is the only thing timed.
		heap.reset();
	}
}
BENCHMARK(dropMillion)->Name("MillionBlocks/drop")->Unit(benchmark::kMillisecond);

void freeMillionToSystem(benchmark::State& state)
{
	const std::vector<std::size_t> sizes = makeSizes(1'000'000);
	std::vector<void*> blocks(sizes.size());
	for (auto _ : state) {
		state.PauseTiming();
		std::transform(sizes.begin(), sizes.end(), blocks.begin(), [](std::size_t size) { return std::malloc(size); });
		state.ResumeTiming();
		// Blocks go back in the order in which they were allocated.
		for (void* block : blocks)
			std::free(block);
	}
}
BENCHMARK(freeMillionToSystem)->Name("MillionBlocks/free one by one")->Unit(benchmark::kMillisecond);

} // namespace
