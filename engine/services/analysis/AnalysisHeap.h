#pragma once

#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "sembra/EngineProgressCallback.h"

// The heap of a sentence, or of a pair, as the current memory manager. What the analysis call registers goes with it.
class CAnalysisHeapScope {
public:
	explicit CAnalysisHeapScope(CSembraHeap::ICallback& host) : heap(&host)
	{
		heap.ReadLimits(GetCurrentEngineContext().Options);
	}

private:
	CSembraHeap heap;
	const CMemoryManagerSwitcher switcher{&heap};
	const CallDepthScope call{GetCurrentEngineContext()};
};

// Whether the work was done. The host may accept that it fails; otherwise, and without a host, the exception goes on.
template <class TWork>
bool RunUnlessHostAcceptsFailure(SembraEngine::IEngineProgressCallback* host, TWork work)
{
	try {
		work();
		return true;
	} catch (const CException& exception) {
		if (host == nullptr || !host->OnError(exception))
			throw;
	} catch (const std::bad_alloc&) {
		if (host == nullptr || !host->OnError(CMemoryException()))
			throw;
	} catch (...) {
		if (host == nullptr || !host->OnUnexpectedError())
			throw;
	}
	return false;
}
