#pragma once

#include "semantics/translations/AnalysisTranslations.h"

class CLeftContext;
class CSemanticStructure;

// The meaning of a sentence in the target dictionary: the same tree and links. What refers to an earlier sentence takes
// its class from the translation of that, or refers to nothing if there is none. Rules of the source language have the
// last word; the nodes that they speak of are told by their IDs.
CSemanticStructure& TranslateSemanticStructure(const CSemanticStructure& source, const CSemanticDictionary& target,
                                               const CLeftContext& leftContext, const CAnalysisTranslations* requests);
