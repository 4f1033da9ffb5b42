#pragma once

#include "foundation/ProfileSettings.h"
#include "syntax/intermediate/MiniConstituent.h"

class CMiniArcCollectorPool;

// Keeps the best few of the arcs that are offered for one position of a mini constituent, and tells beforehand what is
// not worth offering. It lives on the stack; the collectors of children come and go while it is open.
class CMiniArcCollector {
public:
	CMiniArcCollector(const CMiniArcCollector&) = delete;
	CMiniArcCollector& operator=(const CMiniArcCollector&) = delete;
	~CMiniArcCollector();

	bool IsEmpty() const { return buffers.Arcs.empty(); }
	// Whether an arc of this quality would be dropped.
	bool Rejects(CQuality quality) const
	{
		return quality <= max + margin || (std::ssize(buffers.Arcs) >= limit && quality <= min);
	}
	void Add(const CMiniArc& arc);
	// Replaces the array; best first, and equal ones as they came.
	void TakeBest(CArray<CMiniArc>& arcs);

	// How the arcs account for the punctuators at the position; whoever offers them keeps this up.
	CPositionQualities& BorderQualities() { return buffers.BorderQualities; }

private:
	friend class CMiniArcCollectorPool;

	struct CBuffers {
		CArray<CMiniArc> Arcs;
		CPositionQualities BorderQualities;
	};

	CMiniArcCollectorPool& pool;
	CBuffers& buffers;
	const std::int64_t limit;
	const CQuality margin;
	// Of the arcs that it holds.
	CQuality max = ImpossibleQuality;
	CQuality min = UnsetQuality;

	CMiniArcCollector(CMiniArcCollectorPool& pool, CBuffers& buffers, std::int64_t limit, CQuality margin)
		: pool(pool), buffers(buffers), limit(limit), margin(margin)
	{
	}
	void cutToLimit();
};

// The memory of the collectors of one build, which is used again and again.
class CMiniArcCollectorPool {
public:
	explicit CMiniArcCollectorPool(const IntermediateGraphSettings& settings) : settings(settings) {}

	// For arcs somewhere between two positions: the farther apart they are, the more it keeps. The margin, which is
	// negative, says how far below the best arc so far a new one may lie.
	CMiniArcCollector Acquire(int first, int last, CQuality margin);

private:
	friend class CMiniArcCollector;

	const IntermediateGraphSettings settings;
	CDeque<CMiniArcCollector::CBuffers> buffers;
	std::size_t usedCount = 0;
};
