#pragma once

#include "dictionary/expressions/BracketedConstruction.h"

class CGenericConstituent;
class CGrammarValueSet;

// What may stand inside of a rough constituent in brackets: by the places of the cores, by capitals, and by what the
// dictionary's bracketed constructions admit. Any other parent admits everything.

// Outside of brackets everything may stand, unless they are those of a sentence.
bool CheckBracketedParentCompatibility(const CGenericConstituent& parent, const CGenericConstituent& candidate);
// The same for a candidate that lies over these positions with its children, and has this value at its begin.
bool CheckFragmentInsideBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate, int begin,
                                 int end, const CGrammarValueSet& value);

// The core of the candidate lies between the brackets, or shares one of them. Both must have a core.
bool CheckCorePositionsInBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate);
bool HasLeftShareableBracket(const CGenericConstituent& constituent);
bool HasRightShareableBracket(const CGenericConstituent& constituent);

// Adds the states of a construction's automaton to which any number of these punctuators lead.
enum class TReadingDirection : bool { Forward, Backward };
TConstructionStates PassPunctuators(const CBracketedConstruction& construction, TConstructionStates states,
                                    std::uint32_t punctuators, TReadingDirection direction);

// The parts of a composite are one word.
bool BeginInSameWord(const CGenericConstituent& first, const CGenericConstituent& second);
// The capitals that brackets call for: in general, or in another constituent.
SembraEngine::TTextCapitalization GetBracketCapitalization(const CGenericConstituent& brackets,
                                                           const CGenericConstituent* other = nullptr);
// False for a word with a capital that neither its value nor these brackets explain.
bool CheckCapitalizationInBrackets(const CGenericConstituent& parent, const CGenericConstituent& candidate,
                                   const CGrammarValueSet& value);
