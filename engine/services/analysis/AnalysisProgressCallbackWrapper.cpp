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
	Verify(document != nullptr, "a host hears of sentences in a document");
	const CMemoryManagerSwitcher defaultManager;
	const auto findPosition = [this](int offset) {
		return offset >= 0 && offset <= document->GetLength() ? document->GetPosition(offset) : nullptr;
	};
	host->OnSentence(findPosition(begin), findPosition(end), stage);
}

bool CAnalysisProgressCallbackWrapper::ReportProgressFraction(double fraction)
{
	if (host == nullptr)
		return true;
	const CMemoryManagerSwitcher defaultManager;
	if (!host->OnProgress(static_cast<int>(std::lround(fraction * 100))))
		isCancelled = true;
	return !isCancelled;
}
