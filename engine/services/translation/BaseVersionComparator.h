#pragma once

#include "sembra/LexicalGraph.h"
#include "synthesis/words/TargetLexicalStructure.h"

// Dictionaries may tell what has changed in them since an earlier version. A text that none of it concerns has the same
// translation as then, and need not be translated to compare the two versions.
class CBaseVersionComparator {
public:
	// Works in the current engine context. Answers whether the text is the same; then it has placeholders for its
	// translation.
	bool CompareSentence(const SembraEngine::ILexicalGLD& words);
	std::span<const std::unique_ptr<CTargetLexicalStructure>> GetSentences() const { return sentences; }

private:
	CArray<std::unique_ptr<CTargetLexicalStructure>> sentences;
};
