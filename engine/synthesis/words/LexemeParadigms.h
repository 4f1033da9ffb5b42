#pragma once

#include "modules/morphology/Morphology.h"

class CGrammarValueConvertor;
class CLexeme;

// The ways in which the morphology inflects a lexeme; none for a word that it lacks. The list is emptied first.
void GetLexemeParadigms(const CLexeme& lexeme, const CGrammarValueConvertor& convertor,
                        CArray<Morphology::CParadigmPtr>& paradigms);
