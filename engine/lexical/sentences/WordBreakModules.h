#pragma once

#include "dictionary/SemanticDictionary.h"
#include "foundation/OptionStore.h"

// Neural models that find the words of Japanese, which writes no spaces. They are loaded when an engine is set up for
// that language, and dropped when it gets another one.

class CWordBreakNNHolder {
public:
	void Initialize(std::uint16_t language, const CSemanticDictionary& dictionary, const CEngineDebugInfoIni& options);

private:
	CPtr<IObject> module;
};

class CPspBorderHolder {
public:
	void Initialize(std::uint16_t language, const CSemanticDictionary& dictionary, const CEngineDebugInfoIni& options);

private:
	CPtr<IObject> module;
};
