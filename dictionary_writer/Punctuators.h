#pragma once

#include "dictionary_writer/DictionaryFile.h"

#include <deque>

namespace DictionaryWriter {

class CDictionary;

// What stands between words. A punctuator has a number below 32, so that sets of them fit into one word.
struct CPunctuatorDescription {
	std::u16string Name;
	std::vector<std::u16string> Forms = {}; // how it is written; the first one is the default in translations

	bool IsVirtual = false;               // never found by its forms
	bool IsIgnorable = false;             // its position counts for nothing
	bool IsAfterSeparator = false;        // one expects a separator before it
	bool IsBeforeSpace = false;           // one expects a space or a line end behind it
	bool IsWithoutSourceText = false;     // a translation writes the default form, whatever the source text has
	std::uint32_t ImpliedPunctuators = 0; // a set

	// Found by the writer.
	std::int32_t Number = -1;

	std::uint32_t Bit() const { return 1u << Number; }
};

class CPunctuators {
public:
	CPunctuatorDescription& Add(CPunctuatorDescription description);
	std::int32_t FindNumber(std::u16string_view name) const; // -1 for an unknown one

	const std::deque<CPunctuatorDescription>& All() const { return punctuators; }

	void Write(CDictionary& dictionary);

private:
	std::deque<CPunctuatorDescription> punctuators;
};

} // namespace DictionaryWriter
