#pragma once

#include "foundation/FixedPoint.h"

class CEllipsisTemplateItem;
class CPreciseConstituent;

// How well a precise constituent whose word is left out stands for its ellipsis templates.

// For one with ellipsis items: narrows its possible items, value and classes to what its children allow, and answers
// the quality of the best item. FailureQuality when none is left.
CQuality CalculateConstituentEllipsisQuality(CPreciseConstituent& constituent);

// For an overt one and a group of its model: the template, the place, and the preferred members that it lacks.
// FailureQuality when a side with preferred members doesn't fit.
CQuality CalculateTemplateQuality(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& group);
// The best of that over its possible items; 0 unless it is overt and elliptic.
CQuality GetBestTemplateQuality(const CPreciseConstituent& constituent);

// What the punctuators and the words around the omitted core of an overt constituent say about a group.
CQuality CalculateOmittedCoreQuality(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& group);
// What it costs that only so many of a group's preferred members were found.
CQuality CalculateMissingPreferredQuality(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& group,
                                          int foundCount);
