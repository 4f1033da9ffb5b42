#pragma once

#include "foundation/FixedPoint.h"

class CPreciseConstituent;

// How well a precise constituent whose word is left out stands for its ellipsis templates.

// For one with ellipsis items: narrows its possible items, value and classes to what its children allow, and answers
// the quality of the best item. FailureQuality when none is left.
CQuality CalculateConstituentEllipsisQuality(CPreciseConstituent& constituent);
