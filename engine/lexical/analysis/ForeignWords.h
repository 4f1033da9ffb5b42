#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Words in another script come in pieces, with spaces, hyphens and the like between them.

// Joins each chain of such pieces into one "#ForeignWord".
void mergeForeignWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// Two Russian words with a full stop between them are no address: the writer forgot a space.
void FilterUrlsBetweenWords(CLexicalStructure& structure);

// --- For other steps that join chains

// Tells the pieces by the characters that a language doesn't write its words with.
class CForeignPieceTest {
public:
	explicit CForeignPieceTest(std::uint16_t language);

	bool IsForeignWordPiece(const CLexicalSegment& segment) const;

private:
	const CUnicodeSet& alphabet;
	const CUnicodeSet& punctuators;
};

// The space, joining sign or apostrophe that is the only way on from a piece; or none.
const CLexicalSegment* FindSeparatorInChain(const CLexicalStructure& structure, const CLexicalSegment& piece);

// For a joined word that may leave its full stop to the sentence.
void AddVariantsWithoutFinalDot(const CLexicalAnalyser& analyser, CLexicalStructure& structure,
                                const CLexicalSegment& word);
