#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Lexemes that say by patterns which texts they stand for.

// Adds a segment for whatever stands between delimiters and matches a pattern of "#TemplateExpression". Needs a
// dictionary.
void findSpecialLexemesByPattern(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// Where a lexeme with an exclusive pattern is among those of a segment, only lexemes with patterns stay.
void cutOfByPatternLexemes(CLexicalStructure& structure);
void CutOffByPatternLexemes(CArray<const CLexeme*>& lexemes);
