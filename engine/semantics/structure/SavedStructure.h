#pragma once

#include "semantics/structure/SavedConstituent.h"
#include "semantics/structure/SemanticStructure.h"

// What a whole structure was, so that a trial can be undone.
class CSavedStructure {
public:
	explicit CSavedStructure(CSemanticStructure& structure);

	void Restore() &&;

private:
	CSemanticStructure& structure;
	CConstituent* const root;
	CSemanticStructure::CNonTreeLinks nonTreeLinks, commonChildLinks;
	CArray<CSemanticStructureExternalNonTreeLink> externalLinks;
	CSemanticStructure::CConjunctionLinks conjunctionLinks;
	CArray<std::pair<CConstituent*, CSavedConstituent>> nodes;
};
