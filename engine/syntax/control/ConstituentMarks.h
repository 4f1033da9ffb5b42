#pragma once

#include "syntax/precise/PreciseConstituent.h"

// What all the places of a precise constituent in a graph have in common, and what some of them allow.
struct CConstituentMark {
	// On one side of it.
	struct CSide {
		bool MayHaveConjunct = false;
		bool MayLackConjunct = false;
		bool IsAtEdgeOfSomeParent = false;
		bool IsAtEdgeOfEveryParent = true;
	};
	struct CParentOccurrence {
		CPreciseConstituent* Parent;
		int Slot;

		bool operator==(const CParentOccurrence&) const = default;
	};

	int Depth = 0;                            // on the longest way from a root
	CQuality PathQuality = ImpossibleQuality; // of the best whole tree that it stands in
	CSide Left;
	CSide Right;
	bool MayShareChildren = false; // with a conjunct in the same slot
	bool MayBeShared = false;      // as a child of such a conjunct
	bool MayFillIdiomaticSlot = false;
	CShortArray<CParentOccurrence, 8> ParentOccurrences = {};
};

// All constituents below some roots, each with its mark.
class CConstituentMarks {
public:
	// Those of better trees first, and among these the higher ones. Users may order them otherwise.
	CPreciseConstituents Constituents;

	// Forgets the earlier ones.
	enum class TParentOccurrences : bool { Skipped, Collected };
	void MarkConstituents(std::span<CPreciseConstituent* const> roots, TParentOccurrences parentOccurrences);

	// It must have been marked.
	const CConstituentMark& operator[](const CPreciseConstituent& constituent) const;

	// Whether the first comes before the second.
	bool CompareMarksByQualityThenDepth(const CPreciseConstituent& a, const CPreciseConstituent& b) const;
	bool CompareMarksByDepth(const CPreciseConstituent& a, const CPreciseConstituent& b) const;

private:
	CHashMap<const CPreciseConstituent*, CConstituentMark> marks;
};
