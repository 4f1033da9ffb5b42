#pragma once

#include "base/Memory.h"

#include <vector>

// A memory manager that tells what was asked of it.
struct CCountingManager : Brindle::IMemoryManager {
	int Blocks = 0; // not yet freed
	std::vector<std::size_t> Requests;

	void* Alloc(std::size_t size) override
	{
		void* const block = Brindle::AllocFrom(nullptr, size);
		Brindle::SetBlockOwner(block, this, Brindle::GetBlockTag(block));
		++Blocks;
		Requests.push_back(size);
		return block;
	}
	void Free(void* block) noexcept override
	{
		--Blocks;
		Brindle::SetBlockOwner(block, nullptr, Brindle::GetBlockTag(block));
		Brindle::doFree(block);
	}
};
