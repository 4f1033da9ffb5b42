/*
 * Gathers the arcs offered for one position in a buffer borrowed from the pool, turns away those
 * too far below the best, and sorts and cuts the rest only when the buffer has grown large or the
 * result is taken. Buffers are used like a stack, so collectors must end in the reverse order of
 * their making.
 */
#include "syntax/intermediate/MiniArcCollector.h"

CMiniArcCollector CMiniArcCollectorPool::Acquire(int first, int last, CQuality margin)
{
	if (usedCount == buffers.size())
		buffers.emplace_back();
	CMiniArcCollector::CBuffers& free = buffers[usedCount++];
	free.Arcs.clear();
	free.BorderQualities.clear();

	const std::int64_t limit = std::min<std::int64_t>(std::int64_t{last - first} * settings.DefaultMaxNumberOfMiniArcs,
	                                                  settings.MaxNumberOfMiniArcs);
	return CMiniArcCollector(*this, free, std::max<std::int64_t>(limit, 1), margin);
}

CMiniArcCollector::~CMiniArcCollector() { --pool.usedCount; }

void CMiniArcCollector::Add(const CMiniArc& arc)
{
	if (Rejects(arc.Quality))
		return;
	// Sorting is put off until it pays.
	if (std::ssize(buffers.Arcs) >= std::max<std::int64_t>(512, 16 * limit))
		cutToLimit();
	buffers.Arcs.push_back(arc);
	max = std::max(max, arc.Quality);
	// Before a cut this is the worst of all arcs held, so Rejects may pass one that a later cut
	// drops.
	min = std::min(min, arc.Quality);
}

void CMiniArcCollector::TakeBest(CArray<CMiniArc>& arcs)
{
	cutToLimit();
	arcs.assign(buffers.Arcs.begin(), buffers.Arcs.end());
}

void CMiniArcCollector::cutToLimit()
{
	CArray<CMiniArc>& arcs = buffers.Arcs;
	// A stable sort allocates, however few there are.
	if (!std::ranges::is_sorted(arcs, std::greater(), &CMiniArc::Quality))
		std::ranges::stable_sort(arcs, std::greater(), &CMiniArc::Quality);
	if (std::ssize(arcs) > limit) {
		arcs.erase(arcs.begin() + limit, arcs.end());
		min = arcs.back().Quality;
	}
}
