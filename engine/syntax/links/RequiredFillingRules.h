#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Supplies words for slots that must be filled and have no filler in the text.

// By the identity of the parent, which may have several.
using CRequiredFillingMap = CIdentityMap<CRequiredFillingEntry>;

// Adds the fillers that a constituent may get; and those for its whole best tree, parents first.
void FillRequiredSlots(CRequiredFillingMap& fillers, CPreciseConstituent& constituent);
void FillRequiredSlotsInSubtree(CRequiredFillingMap& fillers, CPreciseConstituent& root);
