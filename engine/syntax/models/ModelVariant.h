#pragma once

#include "base/Containers.h"
#include "dictionary/grammar_values/GrammarValueSet.h"

class CGenericLexicalArc;
class CLexeme;
class CSyntParadigm;

// What one arc brings into a generic model: those of its lexemes that the paradigm accepts, and their values.
struct CModelVariant {
	const CGenericLexicalArc* Arc = nullptr; // none in a model without text
	CThinArray<CGrammarValueSet> GrammarValues;
	CArray<const CLexeme*> Lexemes;
};

// Whether two arcs are so alike that one model can stand for both.
bool CanArcsShareModel(const CGenericLexicalArc& first, const CGenericLexicalArc& second);

// The value of a lexeme in a paradigm, for a word with a given value or for its default form. False when it has none.
bool GetLexemeGrammarValueForParadigm(const CGrammarValueSet* wordValue, const CLexeme& lexeme,
                                      const CSyntParadigm& paradigm, CGrammarValueSet& result);
