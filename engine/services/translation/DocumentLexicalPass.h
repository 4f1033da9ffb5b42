#pragma once

#include "base/Containers.h"
#include "sembra/TextDocument.h"

class CLexicalStructure;
namespace SembraEngine {
class ITranslationProgressCallback;
}

// Looks at the words of a whole document, and at nothing else: finds out what it is about, and marks the words that
// nobody knows. It works in the current engine context.
class CDocumentLexicalPass {
public:
	explicit CDocumentLexicalPass(SembraEngine::ITranslationProgressCallback* host = nullptr) : host(host) {}

	// The user's topics count as well. A pass that is stopped still tells what it found.
	void Run(Text::ITextDocument& document, std::span<const std::uint16_t> selectedTopics);
	std::span<const std::uint16_t> GetTopicIds() const { return topicIds; } // ascending

private:
	SembraEngine::ITranslationProgressCallback* const host;
	CArray<std::uint16_t> topicIds;
};

// Marks the unknown words of a stretch of a document. Earlier marks go: a word may have come into a dictionary since.
void MarkUnknownWords(Text::ITextDocument& document, const Text::ITextRange& stretch, const CLexicalStructure& words);
