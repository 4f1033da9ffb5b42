#pragma once

#include "foundation/EngineHeap.h"
#include "sembra/EngineProgressCallback.h"

// Stands between a request and its host: tells the host of places in the document instead of offsets, hears from the
// heaps of the analysis, and knows whether the host wants the request to go on. All of it also works without a host.
class CAnalysisProgressCallbackWrapper : public CSembraHeap::ICallback {
public:
	explicit CAnalysisProgressCallbackWrapper(SembraEngine::IEngineProgressCallback* host = nullptr,
	                                          const Text::ITextDocument* document = nullptr)
		: host(host), document(document)
	{
	}

	SembraEngine::IEngineProgressCallback* GetHost() const { return host; }
	bool IsCancelled() const { return isCancelled; } // once and for all

	void OnMemoryStep() override;
	void OnLowMemory() override;
	void OnOutOfMemory() override;

	// Offsets in the document. Without one the host hears of a sentence, but not of its place.
	void NotifySentencePosition(int begin, int end, SembraEngine::TEngineStage stage) const;
	// For two texts that are analysed together.
	struct CStretch {
		const Text::ITextPosition& Begin;
		const Text::ITextPosition& End;
	};
	void NotifyPair(const CStretch& source, const CStretch& target, SembraEngine::TEngineStage stage) const;
	// How much of the request is done, 1 being all. Answers whether it goes on.
	bool ReportProgressFraction(double fraction);
	bool ReportPercent(int percent);

private:
	SembraEngine::IEngineProgressCallback* const host;
	const Text::ITextDocument* const document;
	bool isCancelled = false;
};
