#pragma once

#include "base/Base.h"

namespace SembraEngine {

// Abbreviations that a host knows, for each language: no sentence ends behind them. Created as "SegmentationRules".
// Words are found whatever their case. A language without words is no error, unless one is to be removed there.
class ISegmentationRules : public virtual IObject {
public:
	virtual void AddWord(std::u16string_view word, std::uint16_t language) = 0;
	// The word is unknown then, even if it was added twice; the list keeps the later one.
	virtual void RemoveWord(std::u16string_view word, std::uint16_t language) = 0;
	virtual void RemoveKey(std::uint16_t language) = 0; // all words of a language
	virtual void RemoveAll() = 0;

	virtual bool HasWord(std::u16string_view word, std::uint16_t language) const = 0;
	// Appends the words in the order in which they were added.
	virtual void GetWords(std::uint16_t language, CArray<CUnicodeString>& words) const = 0;

	// How many characters before the end of a sentence an abbreviation may begin; 20 unless set.
	virtual int GetOption() const = 0;
	virtual void SetOption(int value) = 0;
};

} // namespace SembraEngine
