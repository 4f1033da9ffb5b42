#pragma once

#include "base/DynamicBitSet.h"
#include "syntax/intermediate/PositionTables.h"

class CMiniArcCollector;
class CMiniConstituent;
struct CGenericChildSlot;

// A child that is worth trying.
struct CMiniArc {
	CMiniConstituent* Child;
	const CGenericChildSlot* SurfaceSlot; // none for a sentence in the whole stretch
	std::int16_t LogBegin;
	std::int16_t LogEnd;
	CQuality Quality; // of the best path from its outer edge through it to the core
	// The conjuncts in its slot on that path, and what their distance from the core counts.
	std::int32_t ConjunctCount = 0;
	CQuality ConjunctBonus = {};
};

// A cheap sketch of an intermediate constituent, made of rough qualities and punctuators alone: for each position the
// best few children whose outer edge may be there. Only those that lie on a good path through the whole sentence are
// then attached in earnest.
class CMiniConstituent : public CManaged {
public:
	const int FirstPosition;
	const int LastPosition;
	const int CoreBegin;
	const int CoreEnd;
	const CGenericConstituent* const GenericConstituent; // none for the whole stretch
	// The brackets whose whole inside it fills, if it had to be built apart for them.
	CMiniConstituent* const BracketParent;
	bool IsRoot = false; // a sentence in emergency mode

	CPositionTable<CArray<CMiniArc>> Arcs; // best first
	CPositionTable<CQuality> BestToCoreQualities;
	CPathPunctuation BorderQualities; // measured from those; not for the whole stretch
	CDynamicBitSet BlockedPositions;  // whose arcs are being collected, or that have none
	// How far below the best an arc may lie there; UnsetQuality where no good path through the sentence comes.
	CPositionTable<CQuality> QualityMargins;

	// The bare core.
	CMiniConstituent(const CGenericConstituent& constituent, CMiniConstituent* bracketParent);
	// The whole stretch, whose children are sentences and lie inside as those of brackets do.
	CMiniConstituent(int first, int last);
	// Forgets all that was collected.
	void Reset();

	void MarkPosition(int position) { BlockedPositions.Add(position); }
	bool IsBlocked(int position) const { return BlockedPositions.Contains(position); }
	bool HasArcsAt(int position) const { return !Arcs[position].empty(); }

	// Where its paths of right children begin.
	int GetRightPathsBegin() const;
	// What it brings to its parent when it lies over these positions, with its best children.
	CQuality GetQualityAsChild(int begin, int end) const;
	// Ends the work on a marked position. Without any arc it stays blocked, and the answer is false.
	bool TakeArcs(int position, CMiniArcCollector& collector);
};
