#pragma once

#include "sembra/SemanticSentence.h"

class CSemanticDictionaryPtr;

// What the dictionary of a language calls the objects that results give by number. Hosts may build this file into their
// own programs: docs/host.md shows how. An undefined number has no name.
class CNames {
public:
	explicit CNames(std::uint16_t language);
	~CNames();

	CUnicodeString OfClass(std::int32_t semanticClass) const;
	CUnicodeString OfLexeme(std::int32_t lexeme) const; // its lemma
	CUnicodeString OfSurfaceSlot(std::uint16_t slot) const;
	CUnicodeString OfSemanticSlot(std::uint16_t slot) const; // a role
	CUnicodeString OfSemanteme(std::uint16_t semanteme) const;
	CUnicodeString OfGrammeme(std::uint16_t grammeme) const;
	CUnicodeString OfCollocation(std::int32_t collocation) const; // a term or an idiom, too

private:
	const std::unique_ptr<const CSemanticDictionaryPtr> dictionary;
};
