/*
 * Passes memory events, places in the text and progress on to the host, and gathers its refusals
 * in one flag, isCancelled. A refused memory step or progress report sets the flag, and later
 * memory steps then no longer reach the host. Without a host the flag stays false.
 */
#include "services/analysis/AnalysisProgressCallbackWrapper.h"

#include <cmath>

// What a host makes while it is called must not lie on the heap of a sentence. Heaps see to that themselves.

void CAnalysisProgressCallbackWrapper::OnMemoryStep()
{
	if (host != nullptr && !isCancelled)
		isCancelled = !host->OnMemoryStep();
}

void CAnalysisProgressCallbackWrapper::OnLowMemory()
{
	if (host != nullptr)
		host->OnMessage(u"Low memory");
}

void CAnalysisProgressCallbackWrapper::OnOutOfMemory()
{
	if (host != nullptr)
		host->OnOutOfMemory();
}

void CAnalysisProgressCallbackWrapper::NotifySentencePosition(int begin, int end,
                                                              SembraEngine::TEngineStage stage) const
{
	if (host == nullptr)
		return;
	const CMemoryManagerSwitcher defaultManager;
	const auto findPosition = [this](int offset) {
		// An offset equal to the length still has a position: in a text of 10 characters, 10 is
		// its end, while 11 gives the host a null position.
		const bool isInDocument = document != nullptr && offset >= 0 && offset <= document->GetLength();
		return isInDocument ? document->GetPosition(offset) : nullptr;
	};
	host->OnSentence(findPosition(begin), findPosition(end), stage);
}

void CAnalysisProgressCallbackWrapper::NotifyPair(const CStretch& source, const CStretch& target,
                                                  SembraEngine::TEngineStage stage) const
{
	if (host == nullptr)
		return;
	const CMemoryManagerSwitcher defaultManager;
	host->OnNotice(source.Begin.Clone(), source.End.Clone(), target.Begin.Clone(), target.End.Clone(), stage);
}

bool CAnalysisProgressCallbackWrapper::ReportProgressFraction(double fraction)
{
	// At 0.374 the host hears of 37 percent. From 1 on, a refusal made during this very call is
	// dropped, but an earlier one stays.
	const bool wasCancelled = isCancelled;
	ReportPercent(static_cast<int>(std::lround(fraction * 100)));
	if (fraction >= 1) // what is done can't be stopped
		isCancelled = wasCancelled;
	return !isCancelled;
}

bool CAnalysisProgressCallbackWrapper::ReportPercent(int percent)
{
	if (host == nullptr)
		return true;
	const CMemoryManagerSwitcher defaultManager;
	if (!host->OnProgress(percent))
		isCancelled = true;
	return !isCancelled;
}
