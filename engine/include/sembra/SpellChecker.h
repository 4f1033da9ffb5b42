#pragma once

#include "sembra/TextDocument.h"

namespace SembraEngine {

// Finds words of a document that nobody knows, and proposes what they may be meant for. It is made for one language and
// is quick with texts that it has just seen, so keep it. Created as "SembraSpellChecker".
class ISpellChecker : public virtual IObject {
public:
	// Words are those of the language's morphology. With the dictionary, only those that it has, too, so some names and
	// forms are unknown then. Without it, one of this language that is in use already stays so.
	virtual void Initialize(std::uint16_t language, bool useDictionary) = 0;
	// The first unknown word between two places, or none.
	virtual CPtr<Text::ITextRange> FindFirstUnknownWord(const Text::ITextDocument& document,
	                                                    const Text::ITextPosition& from,
	                                                    const Text::ITextPosition& to) = 0;
	// Known words that are written much like this one, the likeliest one first. They replace what was in the array.
	virtual void GetSuggestions(const Text::ITextDocument& document, const Text::ITextRange& word,
	                            CArray<CUnicodeString>& suggestions) = 0;
	// Marks each unknown word between two places by the attribute TextAttributes::UnknownWordInText, and takes it from
	// everything else there. Marks that are right already stay untouched.
	virtual void Check(Text::ITextDocument& document, const Text::ITextPosition& from,
	                   const Text::ITextPosition& to) = 0;
};

} // namespace SembraEngine
