#pragma once

#include "syntax/control/ConstituentMarks.h"

// Once a precise graph stands, all parents of each constituent are known. These steps narrow it to what they allow,
// and need no links of control.

// Keeps the grammemes of coordination, sharing and edges that its places allow. False when it lacks one that they call
// for; the others are narrowed all the same.
bool NarrowGrammarValueByMarks(CGrammarValueSet& value, const CConstituentMark& mark);

// Tells all constituents which capitals their brackets call for. A strict pass refuses those that can't have them.
void ApplyParentCapitalization(std::span<CPreciseConstituent* const> roots, TCheckMode mode);

// Keep what agrees with some usable parent, if it has parents; and with some usable filler of each slot. False when
// nothing does.
bool NarrowByParentSlots(const CConstituentMark& mark, CGrammarValueSet& value);
bool NarrowByChildFillers(const CPreciseConstituent& constituent, CGrammarValueSet& value);
// Both, for its own value and model. True when it has changed, or has been refused.
bool NarrowGrammarValueByNeighbours(CPreciseConstituent& constituent, const CConstituentMark& mark);
