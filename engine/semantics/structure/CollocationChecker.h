#pragma once

#include "semantics/structure/CollocationMatch.h"

class CCollocation;
class CSemanticDictionary;
class CSemanticStructure;

// Tells whether a collocation, a term or an idiom stands at a node of a tree of meanings. Not written yet.
class CCollocationChecker {
public:
	const CSemanticStructure* Structure;
	const CSemanticDictionary* Dictionary;
	bool UseSemanticValue = false; // rather than the semantemes of the source class
	bool CheckLinks = true;
	bool CheckGrammarValue = true;
	bool UseDebugExclusions = false;

	// None if it doesn't. The collocation is one of the node's source class.
	std::unique_ptr<CCollocationItemMatch> CheckCollocation(const CCollocation& collocation, CConstituent& constituent);
};
