#pragma once

#include "sembra/TranslationEngine.h"

// Lets a host that only wants to hear how far a translation is listen to the engine.
class CProgressCallbackWrapper : public SembraEngine::IEngineProgressCallback {
public:
	explicit CProgressCallbackWrapper(SembraEngine::ITranslationProgressCallback& host) : host(host) {}

	// Gives the host a chance to stop the engine, and so repeats what it knows.
	bool OnMemoryStep() override { return OnProgress(lastPercent); }
	bool OnProgress(int percent) override
	{
		lastPercent = percent;
		return host.Progress(percent);
	}

	bool OnError(const CException& error) override
	{
		OnMessage(UnicodeStr(error.what()));
		return false;
	}
	bool OnUnexpectedError() override
	{
		OnMessage(u"Unexpected exception!");
		return false;
	}
	void OnMessage(std::u16string_view text) override { host.Message(text); }
	void OnOutOfMemory() override { host.Message(u"Not enough memory!"); }

private:
	SembraEngine::ITranslationProgressCallback& host;
	int lastPercent = 0;
};
