#pragma once

#include "base/HeapManager.h"

class CEngineDebugInfoIni;

// A heap has come to its limits; the process may have more.
class CHeapLimitException : public CMemoryException {};

// The memory of one sentence or task: dropped as a whole when the work is done. It never grows beyond its limits, and
// tells its owner how far it has come.
class CSembraHeap : public CHeapManager {
public:
	// Called under the default memory manager; may throw to give the work up.
	class ICallback {
	public:
		virtual ~ICallback() = default;
		virtual void OnMemoryStep() = 0; // once in AllocationsInStep, before the allocation
		virtual void OnLowMemory() = 0;  // once each time that the warning size is crossed
		virtual void OnOutOfMemory() = 0;
	};

	// In bytes.
	struct CLimits {
		std::uint64_t MaximumSize = INT32_MAX;
		std::uint64_t WarningSize = INT32_MAX;
		std::uint32_t MaxBlockSize = INT32_MAX;
	};

	// Of all heaps in the process. With 1 a callback can make any allocation fail, which is what tests do.
	static std::uint32_t AllocationsInStep;

	explicit CSembraHeap(ICallback* callback = nullptr) : callback(callback) {}

	void SetLimits(const CLimits& newLimits);
	void ReadLimits(const CEngineDebugInfoIni& options);

	void* Alloc(std::size_t size) override
	{
		if (size > limits.MaxBlockSize || !fits(size, quietSize) || allocationsToStep == 1) [[unlikely]]
			return allocWithNotices(size);
		--allocationsToStep;
		return CHeapManager::Alloc(size);
	}

private:
	ICallback* const callback;
	CLimits limits;
	bool isWarned = false;
	std::uint32_t allocationsToStep = AllocationsInStep;
	std::uint64_t quietSize = INT32_MAX; // up to here no limit can be met and no warning is due

	void* allocWithNotices(std::size_t size);
	bool fits(std::size_t size, std::uint64_t limit) const { return AllocatedSize() + size <= limit; }
	void notify(void (ICallback::*notice)());
	void setWarned(bool warned);
};
