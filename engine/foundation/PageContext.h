#pragma once

#include "dictionary/SemanticDictionary.h"
#include "foundation/OptionStore.h"

// What is known about the text around the sentence that is analysed: the topics of its page, and what the words of its
// sentences were taken for.
class CPageContext {
public:
	// The start of a request or a document. The second dictionary is that of the target language, or none.
	void Initialize(const CEngineDebugInfoIni& options, const CSemanticDictionary& sourceDictionary,
	                const CSemanticDictionary* secondDictionary, std::span<const std::uint16_t> userClasses);
	// Forgets everything, the dictionaries too.
	void Clear();

private:
	const CSemanticDictionary* dictionary = nullptr;
	const CSemanticDictionary* secondDictionary = nullptr;
};
