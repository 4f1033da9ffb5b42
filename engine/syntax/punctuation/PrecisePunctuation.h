#pragma once

#include "syntax/precise/PreciseConstituent.h"

// The punctuation of a precise constituent; PreciseChildEdge.h has what is asked of a single edge of a child. Sets of
// punctuators have a bit for each.

// ==== What it wants: PrecisePunctuation.cpp

// Works out its LeftPunctuators and RightPunctuators.
void CalculatePunctuatorVariants(CPreciseConstituent& constituent);
// Replace the list by the variants of a slot's punctuation that fit the text. The second one leaves out those that
// explain less than others, and rates the rest.
void CollectFittingPunctuationVariants(const CPreciseConstituent& parent, int slot,
                                       CPreciseConstituent::TConjunctChain chain,
                                       CArray<CSlotPunctuationVariant>& variants);
void CollectSlotPunctuationVariants(const CPreciseConstituent& parent, int slot,
                                    CArray<CSlotPunctuationVariant>& variants);
// Keeps the fillers that explain the punctuators around them which the slot doesn't. False when none does.
bool FilterFillersByPunctuation(CPreciseConstituent& parent, int slot);

// ==== What stands in the text: PunctuatorSets.cpp

// Those in the place of an omitted core that its templates name.
std::uint32_t GetCoreItemPunctuators(const CPreciseConstituent& constituent);
// Those that belong to a word, at an inner position outside the core.
std::uint32_t GetContractionPunctuators(const CPreciseConstituent& constituent, int position);
// Those behind the left child of a pair that some of its conjunctions name; and that all of them require.
std::uint32_t GetConjunctionPunctuators(const CPreciseConstituent& parent, int pair);
std::uint32_t GetConjunctionRequiredPunctuators(const CPreciseConstituent& parent, int pair);

// ==== How well both go together: PunctuationQuality.cpp

// The sum over its inner boundaries. False when one of them fails.
bool EvaluatePunctuation(const CPreciseConstituent& constituent, CQuality& quality);
// Whether that may answer otherwise for other grammar values.
bool HasGrammarDependentSlotPunctuation(const CPreciseConstituent& constituent);
