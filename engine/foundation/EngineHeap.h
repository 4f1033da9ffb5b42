#pragma once

#include "base/HeapManager.h"

// The memory of one sentence or task: dropped as a whole when the work is done. It never grows beyond its limits, and
// tells its owner how far it has come.
class CSembraHeap : public CHeapManager {
public:
	// Called under the default memory manager; may throw to give the work up.
	class ICallback {
	public:
		virtual ~ICallback() = default;
		virtual void OnMemoryStep() = 0; // before every 1024th allocation
		virtual void OnLowMemory() = 0;  // once each time that the warning size is crossed
		virtual void OnOutOfMemory() = 0;
	};

	// In bytes.
	struct CLimits {
		std::uint64_t MaximumSize = INT32_MAX;
		std::uint64_t WarningSize = INT32_MAX;
		std::uint64_t MaxBlockSize = INT32_MAX;
	};

	explicit CSembraHeap(ICallback* callback = nullptr) : callback(callback) {}

	void SetLimits(const CLimits& newLimits) { limits = newLimits; }

	void* Alloc(std::size_t size) override;

private:
	ICallback* const callback;
	CLimits limits;
	std::uint32_t allocationCount = 0;
	bool isWarned = false;

	bool fits(std::size_t size, std::uint64_t limit) const
	{
		return AllocatedSize() <= limit && size <= limit - AllocatedSize();
	}
	void notify(void (ICallback::*notice)());
	void warn();
};
