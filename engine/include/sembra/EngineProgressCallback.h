#pragma once

#include "sembra/TextDocument.h"

namespace SembraEngine {

enum class TEngineStage { PageStart, Analysis, Translation };

// What an engine tells its host while it works, on the thread of the request. A host overrides what it wants to hear.
class IEngineProgressCallback {
public:
	using CPosition = CPtr<Text::ITextPosition>; // none where the document has no such place

	virtual ~IEngineProgressCallback() = default;

	// A sentence, or a page, comes to a stage. The second one tells it of two texts that are analysed together.
	virtual void OnSentence(CPosition /*begin*/, CPosition /*end*/, TEngineStage) {}
	virtual void OnNotice(CPosition /*sourceBegin*/, CPosition /*sourceEnd*/, CPosition /*targetBegin*/,
	                      CPosition /*targetEnd*/, TEngineStage)
	{
	}

	// False asks the engine to stop and to return what it has. The first one comes often.
	virtual bool OnMemoryStep() { return true; }
	virtual bool OnProgress(int /*percent*/) { return true; }

	// The analysis of a sentence has failed. True lets the engine go on with the next one; otherwise the request fails.
	virtual bool OnError(const CException&) { return false; }
	virtual bool OnUnexpectedError() { return false; }

	virtual void OnMessage(std::u16string_view) {}
	virtual void OnOutOfMemory() {}
};

} // namespace SembraEngine
