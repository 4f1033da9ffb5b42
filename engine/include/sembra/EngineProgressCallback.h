#pragma once

#include "sembra/TextDocument.h"

namespace SembraEngine {

// Where an engine is with a stretch of a document.
enum class TProgressStage { Begun, Analysis, Translation };

// What a host wants to hear while an engine works. It implements the operations that it minds. They are called on the
// thread of the request; positions may be none.
class IEngineProgressCallback {
public:
	using CPosition = CPtr<Text::ITextPosition>;

	virtual ~IEngineProgressCallback() = default;

	virtual void OnSentence(const CPosition& /* begin */, const CPosition& /* end */, TProgressStage) {}
	virtual void OnSentencePair(const CPosition& /* sourceBegin */, const CPosition& /* sourceEnd */,
	                            const CPosition& /* targetBegin */, const CPosition& /* targetEnd */, TProgressStage)
	{
	}
	// Now and then while memory is taken, and after each step. The engine stops soon after the answer false.
	virtual bool OnMemoryStep() { return true; }
	virtual bool OnProgress(unsigned /* percent */) { return true; }
	// Something went wrong with a sentence. After the answer true the engine goes on with the next one.
	virtual bool OnError(const std::exception&) { return false; }
	virtual bool OnUnexpectedError() { return false; }
	virtual void OnMessage(std::u16string_view /* text */) {}
	virtual void OnOutOfMemory() {}
};

} // namespace SembraEngine
