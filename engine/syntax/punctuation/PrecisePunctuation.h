#pragma once

#include "syntax/precise/PreciseConstituent.h"

// The punctuation of a precise constituent; PreciseChildEdge.h has what is asked of a single edge of a child. Sets of
// punctuators have a bit for each.

// ==== What it wants: PrecisePunctuation.cpp

// The variants of a slot's punctuation that fit the text, and what counts as standing around its child.
struct CSlotPunctuation {
	CArray<CSlotPunctuationVariant> Variants;
	std::uint32_t LeftContext;
	std::uint32_t RightContext;
};
CSlotPunctuation FindFittingPunctuation(const CPreciseConstituent& parent, int slot,
                                        CPreciseConstituent::TConjunctChain chain);
// Without the variants that explain less than others; the rest is rated.
CSlotPunctuation RateSlotPunctuation(const CPreciseConstituent& parent, int slot);

// The same for all slots of a constituent, each when it is first asked for. It is of use only as long as neither the
// constituent nor its children change.
class CSlotPunctuationTable {
public:
	explicit CSlotPunctuationTable(const CPreciseConstituent& parent) : parent(parent), ofSlots(parent.ChildCount()) {}

	const CSlotPunctuation& Get(int slot)
	{
		if (!ofSlots[slot])
			ofSlots[slot] = RateSlotPunctuation(parent, slot);
		return *ofSlots[slot];
	}

private:
	const CPreciseConstituent& parent;
	CArray<std::optional<CSlotPunctuation>> ofSlots;
};

// Works out its LeftPunctuators and RightPunctuators.
void CalculatePunctuatorVariants(CPreciseConstituent& constituent, CSlotPunctuationTable& ofSlots);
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

// Rates its inner boundaries, and notes whether one of them fails.
void UpdatePunctuationQuality(CPreciseConstituent& constituent, CSlotPunctuationTable& ofSlots);
// Whether that may answer otherwise for other grammar values.
bool HasGrammarDependentSlotPunctuation(const CPreciseConstituent& constituent);
