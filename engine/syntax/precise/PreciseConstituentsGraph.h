#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Hands out the trees of some roots one by one, by falling quality.
//
// Each root stands for a family of trees. Once its best tree has been handed out, the family is split in two when its
// next tree is due; so no tree comes twice, and none is made before it is needed. The roots belong to the heap.
class CPreciseConstituentsGraph : public CManaged {
public:
	// In the order of their coming; of equally good ones the last is taken first.
	CPreciseConstituents OpenRoots;      // nobody has got their best trees
	CPreciseConstituents HandedOutRoots; // may have more trees
	CPreciseConstituents ExhaustedRoots;

	virtual ~CPreciseConstituentsGraph() = default;

	// Begins with what CollectRoots gives. False when that is nothing.
	bool Start();
	bool IsFinished() const { return OpenRoots.empty() && HandedOutRoots.empty(); }

	// No tree that is still to come is better; impossible when it is finished.
	CQuality GetBestQuality() const;
	// The root whose best tree is the next one; none only when it is finished.
	CPreciseConstituent* GetNextRoot();

protected:
	// Fills an empty list with the roots to begin with.
	virtual void CollectRoots(CPreciseConstituents& roots) = 0;

private:
	int getBestOpenRootIndex() const;
	int getBestHandedOutRootIndex() const;
	CPreciseConstituent* takeOpenRoot(int index);
	CPreciseConstituent* splitHandedOutRoot(int index);
};

// All roots with all their variants, best first; nothing while the log is off.
void WritePreciseConstituentsGraph(CXmlLog& log, const CPreciseConstituentsGraph& graph,
                                   std::optional<std::u16string_view> title = {});
