#include "foundation/EngineHeap.h"

static constexpr std::uint32_t allocationsInStep = 1024;

void CSembraHeap::SetLimits(const CLimits& newLimits)
{
	limits = newLimits;
	setWarned(false);
}

void* CSembraHeap::Alloc(std::size_t size)
{
	const bool isStep = (allocationCount + 1) % allocationsInStep == 0;
	if (size > limits.MaxBlockSize || !fits(size, quietSize) || isStep) [[unlikely]]
		return allocWithNotices(size);
	++allocationCount;
	return CHeapManager::Alloc(size);
}

void* CSembraHeap::allocWithNotices(std::size_t size)
{
	if (size > limits.MaxBlockSize || !fits(size, limits.MaximumSize)) {
		notify(&ICallback::OnOutOfMemory);
		ThrowMemoryException();
	}
	if (fits(size, limits.WarningSize)) {
		setWarned(false);
	} else if (!isWarned) {
		notify(&ICallback::OnLowMemory);
		setWarned(true);
	}
	if (++allocationCount % allocationsInStep == 0)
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

void CSembraHeap::setWarned(bool warned)
{
	isWarned = warned;
	quietSize = warned ? 0 : std::min(limits.MaximumSize, limits.WarningSize);
}
