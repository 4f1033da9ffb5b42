#pragma once

#include "base/Containers.h"
#include "base/DynamicBitSet.h"

class CEllipsisTemplateItem;
class CGrammarValueSet;
class CLexeme;
class CPreciseConstituent;

// What the items of ellipsis templates leave of precise constituents.

// Whether the item is among its possible ones.
bool MayStandForItem(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& item);

// Narrows to a value and to some classes, if any are given, with all that follows from them in its model; the model
// itself stays. False, and nothing changes, when the model can't bear it.
bool NarrowThroughModel(CPreciseConstituent& constituent, const CGrammarValueSet& value, const CDynamicBitSet* classes);

// Narrows a constituent that stands for the item; if its own word is left out, it keeps no other item.
bool FilterConstituentByItem(const CEllipsisTemplateItem& item, CPreciseConstituent& constituent);
// Narrows both to what agrees, and to the words that they share if the item asks for that.
bool FilterLinkEndsByItem(const CEllipsisTemplateItem& item, CPreciseConstituent& proform,
                          CPreciseConstituent& controller);

// The lexemes of its model that can still say one of its classes.
CArray<const CLexeme*> GetRemainingLexemes(const CPreciseConstituent& constituent);
// Those of its classes that one of these lexemes can say, if its model has that lexeme.
CDynamicBitSet SelectClassesOfLexemes(const CPreciseConstituent& constituent, std::span<const CLexeme* const> lexemes);
