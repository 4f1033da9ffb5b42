#pragma once

#include "syntax/intermediate/ChildSequencesGenerator.h"
#include "syntax/intermediate/IntermediateSide.h"

// What the rules of a side ask about one child in its path. Of its edges the outer one faces away from the core.

template <TCoreSide Side>
auto OuterEdgeOfChild(const CConstituentFragment& fragment)
{
	return EdgeOf<Side>(fragment);
}

template <TCoreSide Side>
auto InnerEdgeOfChild(const CConstituentFragment& fragment)
{
	return EdgeOf<OppositeSide(Side)>(fragment);
}

bool FillsChildSlot(const CChildPathNode& path, int slotIndex);
// Whether some class of the model has the slots of both paths.
bool HasClassForAllSlots(const CPreciseModel& model, const CChildPathNode& path, const CChildPathNode& otherPath);

// Decides whether the last child of a path can stand beside the one before it, and whether the two are conjuncts in one
// slot. A fragment is rated for the neighbour that suits it best; the node gets what the real one changes in that.
template <TCoreSide Side>
bool EvaluateChild(const CChildSequencesGenerator& generator, CChildPathNode& node);

// For a child without core: whether one of its templates allows it under the generator's constituent, …
template <TCoreSide Side>
bool CheckEllipsisEdge(const CChildSequencesGenerator& generator, const CConstituentFragment& fragment);
// … and whether one allows it between these children, either of which may be missing.
bool CheckEllipsisNeighbours(const CConstituentFragment& fragment, const CConstituentFragment* left,
                             const CConstituentFragment* right);

// Whether precise analysis has already failed with a child, or with its conjuncts, in the way that they would have to
// stand if the fragment followed the path.
template <TCoreSide Side>
bool LeadsToKnownDeadEnd(const CChildSequencesGenerator& generator, const CChildPathNode& path,
                         const CConstituentFragment& fragment);
