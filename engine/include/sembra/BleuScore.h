#pragma once

#include "base/Base.h"

namespace SembraEngine {

// Says how close a translation comes to good ones of the same text. Created as "SembraEngine.BleuScore".
class IBleuScore : public virtual IObject {
public:
	// The language of all texts. Its morphology tells which words are forms of one word.
	virtual void Initialize(std::uint16_t language) = 0;
	// From 0 to 100: the share of words, and of rows of two to four words, that some reference has as well. Single
	// words must be written alike but for their case; in rows other forms of a word will do. A translation that is
	// shorter than every reference loses points. References without any word or sign don't count; without others the
	// score is 0.
	virtual double CalculateScore(std::span<const CUnicodeString> references, std::u16string_view candidate) = 0;
};

} // namespace SembraEngine
