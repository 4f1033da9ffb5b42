#pragma once

#include "syntax/links/NonTreeLink.h"

class CEllipsisTemplate;
class CSyntacticStructure;

// A constituent as an item of an ellipsis template: a group whose own word is left out, or a word that was restored.
struct CElliptedConstituentHypothesis {
	CPreciseConstituent* Constituent = nullptr;
	const CEllipsisTemplateItem* Item = nullptr;
	CQuality Quality;
};
using CElliptedConstituentHypotheses = CArray<CElliptedConstituentHypothesis>;

// Matches ellipsis templates against a tree, and links what is left out to what it repeats.
class CEllipsisChecker {
public:
	// Replaces the hypotheses and appends to the links. False when no template accounts for some elliptic constituent.
	bool Check(CPreciseConstituent& root, CElliptedConstituentHypotheses& hypotheses, CPreciseNonTreeLinks& links);
	// Whether a structure realises these templates, and needs no others; narrows it to them.
	bool CheckStructure(CSyntacticStructure& structure, std::span<const CEllipsisTemplate* const> templates);
	// Makes the links of one template depend on each other.
	static void PostProcessLinks(CPreciseNonTreeLinks& links);
};
