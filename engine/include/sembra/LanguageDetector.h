#pragma once

#include "sembra/TextDocument.h"

namespace SembraEngine {

// Tells in which of several languages a document is written. Keep it: it knows the words of its languages, which need
// a lexicon each. Created as "LanguageDetector", it serves one thread at a time.
class ILanguageDetector : public virtual IObject {
public:
	// The languages that come into question, in any order. If one of them can't be loaded, the old ones stay.
	virtual void SetLanguages(std::span<const std::uint16_t> languages) = 0;
	// A language is ruled out by a single word that it doesn't have.
	virtual void SetStrictMatch(bool isOn) = 0;
	// Letters alone decide. That is quick, needs no lexicon, and leaves languages that have all letters of the text.
	virtual void SetSymbolsOnly(bool isOn) = 0;

	// The languages that the document may be in, the likeliest one first; none if no language fits. It reads no more
	// than it needs, about a page or two.
	virtual CArray<std::uint16_t> DetectLanguages(const Text::ITextDocument& document) = 0;
	// For documents in several languages: how many percent of all words belong to each. Languages without a word are
	// left out. It reads everything, and needs more than letters.
	virtual CSortedMap<std::uint16_t, double> DetectLanguageShares(const Text::ITextDocument& document) = 0;

	// Shows in the viewer of debug logs what has led to each answer of DetectLanguages.
	virtual void SetOpenLogInViewer(bool isOn) = 0;
};

} // namespace SembraEngine
