#pragma once

#include "syntax/precise/PreciseConstituent.h"

class CCollocationItemTemplate;

// Finds the phrases that have the shape of one of the dictionary's templates.
class CPreciseCollocationTemplateMatcher {
public:
	struct CTemplateMatch {
		const CCollocationItemTemplate* Template; // a root
		// For it and every item below it the constituents that stand for the item; one may be there more than once.
		COrderedMap<const CCollocationItemTemplate*, CPreciseConstituent*> Constituents;
	};
	using CTemplateMatches = CArray<CTemplateMatch>;

	const CSemanticDictionary& Dictionary;
	// Whole phrases are looked for: the word of a root has no children but those of its items.
	bool TreeMode = true;

	// Appends a match for each template that the constituent has the shape of, or adds to the one that is there.
	void MatchTemplates(CPreciseConstituent& constituent, CTemplateMatches& matches) const;
};
