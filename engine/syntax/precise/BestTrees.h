#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Replaces the roots by copies that have only their best trees, and that share nothing with the originals. Neighbours
// in the list with the same core compete: of their trees, those of so many different qualities are kept, and a root
// without one of them is dropped. Some worse trees stay too, as combinations of the fillers that these need.
void PruneToBestTrees(CPreciseConstituents& roots, int maxNumberOfTrees);
