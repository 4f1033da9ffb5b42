/*
 * Sets up a sketch that knows nothing but its core, either from a rough constituent or for a bare
 * stretch, and can return it to that state.
 */
#include "syntax/intermediate/MiniConstituent.h"

#include "syntax/rough/GenericConstituent.h"

CMiniConstituent::CMiniConstituent(const CGenericConstituent& constituent, CMiniConstituent* bracketParent)
	: FirstPosition(constituent.MinBegin),
	  LastPosition(constituent.MaxEnd),
	  CoreBegin(constituent.CoreBegin),
	  CoreEnd(constituent.CoreEnd),
	  GenericConstituent(&constituent),
	  BracketParent(bracketParent)
{
	Reset();
}

CMiniConstituent::CMiniConstituent(int first, int last)
	: FirstPosition(first),
	  LastPosition(last),
	  CoreBegin(first),
	  CoreEnd(last),
	  GenericConstituent(nullptr),
	  BracketParent(nullptr)
{
	Reset();
}

void CMiniConstituent::Reset()
{
	IsRoot = false;
	Arcs.Assign(FirstPosition, LastPosition);
	BlockedPositions.Clear();
	QualityMargins.Assign(FirstPosition, LastPosition, UnsetQuality);
	BestToCoreQualities.Assign(FirstPosition, LastPosition, ImpossibleQuality);
	// The core reaches itself at no cost; the other positions stay impossible until arcs are taken
	// there.
	BestToCoreQualities[CoreBegin] = CQuality();
	if (GenericConstituent == nullptr)
		return;
	// The end of a bracketed core gets its quality from a path of children through the inside.
	if (!GenericConstituent->IsBracketed())
		BestToCoreQualities[CoreEnd] = CQuality();
	BorderQualities.Initialize(*GenericConstituent);
}
