/*
 * Cuts a run of sentences into overlapping chunks. The splitter lets a chunk grow by sentences
 * until it passes the target size, widens it by short neighbours, and starts the next one a
 * sentence before the cut. A chunk that adds little is merged into the one before it. At the end
 * the chunks are verified to cover everything, to overlap and to move forward.
 */
#include "services/tasks/SentenceRanges.h"

namespace {

// Sentences are counted by their borders: the first one lies between 0 and 1.
class CSentenceRangeSplitter {
public:
	CSentenceRangeSplitter(std::span<const int> borders, int targetSize)
		: borders(borders), last(static_cast<int>(borders.size()) - 1), targetSize(targetSize)
	{
	}

	CArray<CSubtaskRange> Split()
	{
		// A chunk closes when it exceeds the target or the sentences run out, so it can be larger
		// than the target. Borders 0, 50, 100, 150, 200 and a target of 100 give {0, 150} and
		// {100, 200}.
		for (int begin = 0, cut = std::min(2, last); cut <= last; ++cut) {
			const std::int64_t size = getLength(begin, cut);
			if (size <= targetSize && cut < last)
				continue;
			const int end = extendForward(cut, size);
			addChunk({borders[extendBackward(begin, size)], borders[end]});
			// Needs the cut before it moves to the extended end on the next line.
			begin = cut - 1;
			cut = end;
		}
		return std::move(chunks);
	}

private:
	// A sentence of so few characters is not worth a cut of its own.
	static constexpr int ShortSentence = 10;
	static constexpr int ShortLastSentence = 20;

	const std::span<const int> borders;
	const int last;
	const int targetSize;
	CArray<CSubtaskRange> chunks;

	std::int64_t getLength(int from, int to) const { return borders[to] - borders[from]; }

	int extendBackward(int begin, std::int64_t size) const
	{
		// Behind this test a chunk has been added already, which chunks.back() below relies on.
		if (begin == 0)
			return begin;
		const std::int64_t before = getLength(begin - 1, begin);
		const bool isShort = 10 * before <= size || before <= ShortSentence;
		return isShort && borders[begin - 1] > chunks.back().Begin ? begin - 1 : begin;
	}

	int extendForward(int cut, std::int64_t size) const
	{
		if (cut == last)
			return cut;
		const std::int64_t next = getLength(cut, cut + 1);
		// A closing sentence of 40 after a chunk of 200 is still taken in, since 5 * 40 <= 200;
		// for one that isn't the last, the limit is 10.
		const bool isShort = cut + 1 == last ? 5 * next <= size || next <= ShortLastSentence : next <= ShortSentence;
		return isShort ? cut + 1 : cut;
	}

	// A chunk that would mostly repeat the one before it joins that.
	void addChunk(CSubtaskRange chunk)
	{
		if (!chunks.empty()) {
			CSubtaskRange& previous = chunks.back();
			const std::int64_t added = chunk.End - previous.End, repeated = previous.End - chunk.Begin;
			// With a target of 1000, a chunk that repeats 300 and adds 20 is joined, as 200 < 300
			// and 40 < 1000.
			if (previous.Begin == chunk.Begin || (10 * added < repeated && 2 * added < targetSize)) {
				previous.End = chunk.End;
				return;
			}
		}
		chunks.push_back(chunk);
	}
};

} // namespace

CArray<CSubtaskRange> SplitSentenceRange(std::span<const int> borders, int targetSize)
{
	if (borders.size() < 2)
		return {};
	CArray<CSubtaskRange> chunks = CSentenceRangeSplitter(borders, targetSize).Split();
	Verify(chunks.front().Begin == borders.front() && chunks.back().End == borders.back(), "sentences were left out");
	for (std::size_t i = 1; i < chunks.size(); ++i)
		Verify(chunks[i].Begin < chunks[i - 1].End && chunks[i].End > chunks[i - 1].End, "chunks overlap and go on");
	return chunks;
}
