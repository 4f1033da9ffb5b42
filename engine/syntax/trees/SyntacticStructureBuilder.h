#pragma once

#include "syntax/ellipsis/EllipsisChecker.h"
#include "syntax/links/NonTreeLinkSet.h"
#include "syntax/links/RequiredFillingRules.h"

// Makes syntactic structures of a tree and a set of links. So far only what the search for links needs is declared.
class CSyntacticStructureBuilder {
public:
	CSyntacticStructureBuilder(CPreciseConstituent& root, const CRequiredFillingMap& requiredFillers,
	                           std::span<const CElliptedConstituentHypothesis> ellipsisRecords,
	                           const CNonTreeLinkSetResult& linkSet);

	// Whether a subtree can keep its models. The map, which may be missing, gets the values that were narrowed.
	bool CheckTreeConstraints(CPreciseConstituent& constituent, CPreciseConstituentMap<CGrammarValueSet>* values);
};
