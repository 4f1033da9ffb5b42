/*
 * Checks how a run of sentences is divided into overlapping chunks, first on fixed cases and then
 * on random lengths. The borders are the sentence begins and the end of the last sentence, so a
 * single border means no sentence and no chunk.
 */
#include "services/tasks/SentenceRanges.h"

#include <gtest/gtest.h>
#include <random>

TEST(SentenceRanges, OverlapAndLeaveNoShortSentenceAlone)
{
	// With borders every 100 and size 150 the first chunk is 0-200, and the next begins at 100,
	// where the first one's last sentence begins.
	const struct {
		const char* What;
		std::vector<int> Borders;
		int Size;
		CArray<CSubtaskRange> Expected;
	} cases[] = {
		{"no sentence", {7}, 0, {}},
		{"one sentence", {7, 50}, 10, {{7, 50}}},
		{"each begins a sentence early", {0, 100, 200, 300, 400}, 150, {{0, 200}, {100, 300}, {200, 400}}},
		{"a chunk is longer than the size", {0, 100, 200, 300, 400}, 200, {{0, 300}, {200, 400}}},
		{"a last sentence of twenty", {0, 30, 60, 80}, 0, {{0, 80}}},
		{"a longer one", {0, 30, 60, 81}, 0, {{0, 60}, {30, 81}}},
		{"a fifth of the chunk", {0, 100, 200, 240}, 0, {{0, 240}}},
		{"a short sentence after a cut", {0, 50, 100, 110, 160}, 0, {{0, 110}, {50, 160}}},
		{"a short one before a chunk", {0, 50, 60, 110, 160}, 100, {{0, 110}, {50, 160}}},
		{"unless the chunk before begins there", {0, 10, 60, 110}, 0, {{0, 60}, {10, 110}}},
		{"a chunk that adds little", {0, 100, 600, 630, 1200}, 200, {{0, 630}, {600, 1200}}},
	};
	for (const auto& [what, borders, size, expected] : cases)
		EXPECT_TRUE(SplitSentenceRange(borders, size) == expected) << what;
}

TEST(SentenceRanges, CoverAnyText)
{
	std::mt19937 random(1);
	for (int run = 0; run < 20'000; ++run) {
		std::vector<int> borders = {0};
		// Up to 11 sentences of 1 to 15 or 1 to 300 characters; the added 1 keeps the borders
		// rising.
		for (auto count = random() % 12; count > 0; --count)
			borders.push_back(borders.back() + 1 + static_cast<int>(random() % (random() % 2 != 0 ? 15 : 300)));
		const CArray<CSubtaskRange> chunks = SplitSentenceRange(borders, static_cast<int>(random() % 400));
		// The manager tells subtasks apart by their begins.
		ASSERT_TRUE(std::ranges::adjacent_find(chunks, std::greater_equal(), &CSubtaskRange::Begin) == chunks.end());
	}
}
