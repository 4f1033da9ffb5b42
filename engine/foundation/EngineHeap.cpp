#include "foundation/EngineHeap.h"

static constexpr std::uint32_t allocationsInStep = 1024;

void* CSembraHeap::Alloc(std::size_t size)
{
	if (size > limits.MaxBlockSize || !fits(size, limits.MaximumSize)) [[unlikely]] {
		notify(&ICallback::OnOutOfMemory);
		ThrowMemoryException();
	}
	if (fits(size, limits.WarningSize)) [[likely]]
		isWarned = false;
	else
		warn();
	if (++allocationCount % allocationsInStep == 0) [[unlikely]]
		notify(&ICallback::OnMemoryStep);
	return CHeapManager::Alloc(size);
}

void CSembraHeap::notify(void (ICallback::*notice)())
{
	if (callback == nullptr)
		return;
	const CMemoryManagerSwitcher defaultManager;
	(callback->*notice)();
}

void CSembraHeap::warn()
{
	if (isWarned || callback == nullptr)
		return;
	notify(&ICallback::OnLowMemory);
	isWarned = true;
}
