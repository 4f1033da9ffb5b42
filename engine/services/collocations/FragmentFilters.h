#pragma once

#include "services/collocations/TextAnalysis.h"

// They thin out the places where expressions are looked for. Fragments that have no element left go.

// Keeps the elements that have readings. It must come before the others.
void KeepSlotElements(CCollocationFragments& fragments);
// A phrase is named by its nominative. Only Russian has readings in other cases that look alike.
void FilterByNominative(CCollocationFragments& fragments, const CEngineContext& context);
// Keeps the readings that may mean the same as something on the other side. Translations without any are removed.
void FilterByRelatedClasses(CTextAnalysis& text, CArray<std::unique_ptr<CTextAnalysis>>& translations);
