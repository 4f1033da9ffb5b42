/*
 * Holds the slow path of a heap with limits: refusals, the low-memory warning and the periodic
 * step notice. The inline allocation comes here when a block is too large, the quiet size is
 * passed or a step is due.
 */
#include "foundation/EngineHeap.h"

#include "foundation/OptionStore.h"

std::uint32_t CSembraHeap::AllocationsInStep = 1024;

void CSembraHeap::SetLimits(const CLimits& newLimits)
{
	limits = newLimits;
	setWarned(false);
}

void CSembraHeap::ReadLimits(const CEngineDebugInfoIni& options)
{
	const auto readMegabytes = [&](std::u16string_view key, int defaultSize, int endOfRange) {
		const int size = options.GetNumber(u"SyntacticMemory", key, defaultSize);
		if (size < 0 || size >= endOfRange)
			options.FailBadValue(u"SyntacticMemory", key);
		// The range ends keep the shifted sizes representable: a block limit of 2047 megabytes is
		// 2146435072 bytes, which still fits 32 bits.
		return std::uint64_t{static_cast<std::uint32_t>(size)} << 20;
	};
	SetLimits({.MaximumSize = readMegabytes(u"MaximumSize", 1536, 8192),
	           .WarningSize = readMegabytes(u"WarningSize", 1536, 8192),
	           .MaxBlockSize = static_cast<std::uint32_t>(readMegabytes(u"MaxBlockSize", 64, 2048))});
}

void* CSembraHeap::allocWithNotices(std::size_t size)
{
	if (size > limits.MaxBlockSize || !fits(size, limits.MaximumSize)) {
		notify(&ICallback::OnOutOfMemory);
		throw CHeapLimitException();
	}
	if (fits(size, limits.WarningSize)) {
		setWarned(false);
	} else if (!isWarned) {
		notify(&ICallback::OnLowMemory);
		setWarned(true);
	}
	if (--allocationsToStep == 0) {
		// Restarted before the notice, since a callback that throws would otherwise leave zero,
		// and the next decrement would wrap around.
		allocationsToStep = AllocationsInStep;
		notify(&ICallback::OnMemoryStep);
	}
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
	// After a warning, zero sends allocations through the slow path, where a fall below the
	// warning size is noticed.
	quietSize = warned ? 0 : std::min(limits.MaximumSize, limits.WarningSize);
}
