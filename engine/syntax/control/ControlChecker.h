#pragma once

#include "syntax/links/NonTreeLink.h"
#include "syntax/links/RequiredFillingRules.h"

// Finds the links of control, of movement and of common children that one tree allows. So far it is only declared.
class CControlChecker {
public:
	CPreciseNonTreeLinks CreatedLinks;
	CPreciseNonTreeLinks InputLinks; // what is left of the given ones

	CControlChecker(CPreciseConstituent& root, const CPreciseNonTreeLinks& inputLinks, CRequiredFillingMap& fillers,
	                TCheckMode mode);

	bool Check();
};
