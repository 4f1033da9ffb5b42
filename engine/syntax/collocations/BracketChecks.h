#pragma once

#include "dictionary/expressions/BracketedConstruction.h"
#include "syntax/precise/PreciseConstituent.h"

// Keeps trees of precise constituents consistent with their brackets: with where these stand, with what the
// dictionary's bracketed constructions admit between them, and with the capitals that they call for. Unless it says
// otherwise, only the best tree of a constituent is looked at.

// Serves the checks of one tree.
struct CBracketCheckContext {
	TCheckMode Mode = TCheckMode::Strict;
	// The numbers of the constructions that have passed, for those constituents of which some other one has not.
	CPreciseConstituentMap<CConstructionSet> AdmittedConstructions = {};
};

// Those that a constituent may still be; none unless it is bracketed.
using CSelectedConstructions = CShortArray<const CBracketedConstruction*, 4>;
CSelectedConstructions GetSelectedConstructions(const CPreciseConstituent& constituent);

// Every word lies between the brackets that it hangs in, or shares one of them; for a tolerant check, anywhere in
// their segment.
bool CheckBracketNesting(const CBracketCheckContext& context, const CPreciseConstituent& root);
// All brackets have a construction that goes with their grammar value and admits the kinds of things inside. Notes
// which these are.
bool CheckBracketedConstructions(CBracketCheckContext& context, const CPreciseConstituent& root);
// What stands between brackets, in its order, is accepted by the automaton of one of their constructions.
bool CheckBracketPatterns(const CPreciseConstituent& root);

// Whether some tree of a candidate keeps outside of the brackets, or inside with only what they admit.
bool CanStayOutsideBracketContent(const CPreciseConstituent& brackets, const CPreciseConstituent& candidate,
                                  CPreciseConstituentMap<bool>& memo);

// ==== The capitals that the brackets above a constituent call for: BracketChecksCapitals.cpp

using CParentCapitalizations = CPreciseConstituentMap<CTextCapitalizations>;

// Sets them for the constituents of the best tree, …
void CalculateTreeCapitalizations(const CBracketCheckContext& context, const CPreciseConstituent& root,
                                  CParentCapitalizations& capitalizations);
// … or adds, for those of whole families, all that they have in any tree.
void CalculateParentCapitalizations(const CBracketCheckContext& context, std::span<CPreciseConstituent* const> roots,
                                    CParentCapitalizations& capitalizations);

// Whether a word between its brackets has a capital that is not its own and that its place doesn't call for, while no
// word that would have to share it is written small.
bool FindCapitalizedInternalWord(const CPreciseConstituent& brackets);
