#pragma once

struct CTargetLexicalStructure;

// Gives each word of a phrase the capitals that it had in the source text.
void CopySourceCapitalization(CTargetLexicalStructure& phrase, std::uint16_t language);
