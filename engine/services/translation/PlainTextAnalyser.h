#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Finds the words of texts that are compared and not translated, in one of the languages of the current engine context.
// It may be used again and again, under the memory manager that it was made under.
class CPlainTextAnalyser {
public:
	explicit CPlainTextAnalyser(std::uint16_t language);

	std::unique_ptr<CLexicalStructure> Analyze(CEngineTextWithFormatting text) const;

private:
	CLexicalAnalyser analyser;
};
