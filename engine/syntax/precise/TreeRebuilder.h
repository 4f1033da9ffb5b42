#pragma once

#include "syntax/collocations/BracketChecks.h"

// Makes the best tree of a root anew from fresh constituents, with the checks that need to know the whole tree: what a
// word's place says about its capitals, edges and conjuncts on the way down, its order and all qualities on the way up.
class CTreeRebuilder {
public:
	// Whether a child must fill a bracket of the markup exactly.
	enum class TMarkedBrackets : bool { Loose, Strict };

	// The context has the mode, and what the checks of brackets found out about this tree.
	CTreeRebuilder(const CPreciseConstituent& root, const CBracketCheckContext& brackets,
	               TMarkedBrackets markedBrackets);

	// None when a check fails; a few are not waived even by a tolerant one.
	CPreciseConstituent* RebuildTree() const { return rebuild(root, nullptr); }

private:
	struct CPlace;

	const CPreciseConstituent& root;
	const CBracketCheckContext& brackets;
	const TMarkedBrackets markedBrackets;
	CParentCapitalizations capitalizations;

	bool isTolerant() const { return brackets.Mode == TCheckMode::Tolerant; }
	bool tolerate(bool isPassed) const { return isPassed || isTolerant(); }

	CPreciseConstituent* rebuild(const CPreciseConstituent& source, const CPlace* place) const;
	bool applyBracketsAndCapitals(const CPreciseConstituent& source, CPreciseConstituent& fresh) const;
	bool narrowToPlace(CPreciseConstituent& fresh, const CPlace& place) const;
	bool narrowByConjunctions(CGrammarValueSet& value, const CPreciseConstituent& parent, int slot) const;
	bool rebuildChildren(const CPreciseConstituent& source, CPreciseConstituent& fresh, const CPlace* place) const;
	static bool fitModel(CPreciseConstituent& fresh, const CPlace* place);
	void checkMarkedBrackets(CPreciseConstituent& fresh, const CPreciseConstituent& parent) const;
};
