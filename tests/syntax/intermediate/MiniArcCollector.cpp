/*
 * Checks that a collector keeps the best arcs for a stretch of text, limited by its length, a
 * fixed maximum and a margin of quality. Collectors come from a shared pool and may be alive at
 * the same time, as when a child's is filled while its parent's is still open. Arcs here differ in
 * their quality alone, and are taken out best first.
 */
#include "syntax/intermediate/MiniArcCollector.h"

#include "support/Qualities.h"

#include <numeric>

namespace {

class MiniArcCollector : public testing::Test {
protected:
	using CUnits = std::vector<int>;

	CMiniArcCollectorPool pool{Limits(2, 5)};

	static IntermediateGraphSettings Limits(int perPosition, int atMost)
	{
		IntermediateGraphSettings settings;
		settings.DefaultMaxNumberOfMiniArcs = perPosition;
		settings.MaxNumberOfMiniArcs = atMost;
		return settings;
	}
	static void Offer(CMiniArcCollector& collector, const CUnits& qualities)
	{
		for (const int units : qualities)
			collector.Add({nullptr, nullptr, 0, 1, q(units)});
	}
	static CUnits Best(CMiniArcCollector& collector)
	{
		CArray<CMiniArc> arcs;
		collector.TakeBest(arcs);
		CUnits qualities;
		for (const CMiniArc& arc : arcs)
			qualities.push_back(arc.Quality.Units());
		return qualities;
	}
};

TEST_F(MiniArcCollector, KeepsTheBestWithinItsLimitAndMargin)
{
	const struct {
		const char* Name;
		int Length;
		CUnits Offered;
		CUnits Kept;
	} cases[] = {
		{"rising", 1, {-4, -3, -2, -1}, {-1, -2}},
		{"falling", 1, {-1, -2, -3, -4}, {-1, -2}},
		{"between those that it holds", 1, {-9, -1, -5}, {-1, -5}},
		{"more over a longer stretch", 2, {-6, -1, -5, -2, -4, -3}, {-1, -2, -3, -4}},
		{"never more than the profile's most", 9, {-6, -1, -5, -2, -4, -3}, {-1, -2, -3, -4, -5}},
		{"the margin itself is too low", 9, {0, -99, -100, -101}, {0, -99}},
		{"nothing", 1, {}, {}},
	};
	for (const auto& [name, length, offered, kept] : cases) {
		// With two arcs per position, a length of 1 allows 2 and a length of 2 allows 4; 9 would
		// allow 18 but is cut to 5. The start at 3 makes sure that the length counts and not the
		// end.
		CMiniArcCollector collector = pool.Acquire(3, 3 + length, q(-100));
		Offer(collector, offered);
		EXPECT_EQ(Best(collector), kept) << name;
	}
}

TEST_F(MiniArcCollector, RejectsWhatIsNoBetterThanItsWorstOnceItIsFull)
{
	CMiniArcCollector collector = pool.Acquire(0, 1, q(-10000));
	Offer(collector, {0});
	EXPECT_FALSE(collector.Rejects(q(-1)));
	Offer(collector, {1});
	EXPECT_TRUE(collector.Rejects(q(0)));
	EXPECT_FALSE(collector.Rejects(q(1)));

	// With the arc after the 512th it has sorted out all but the best two.
	CUnits more(511);
	// Sorting out happens when the 513th arc arrives: of 0 to 511 it keeps 511 and 510, so 510 is
	// the bar. The new 512 is held but hasn't raised it yet.
	std::iota(more.begin(), more.end(), 2);
	Offer(collector, more);
	EXPECT_TRUE(collector.Rejects(q(510)));
	EXPECT_FALSE(collector.Rejects(q(511)));
	EXPECT_EQ(Best(collector), CUnits({512, 511}));
}

TEST_F(MiniArcCollector, KeepsOneArcUnderLimitsThatMakeNoSense)
{
	CMiniArcCollectorPool strict(Limits(0, -1));
	CMiniArcCollector collector = strict.Acquire(0, 4, q(-100));
	Offer(collector, {-2, -1, -3});
	EXPECT_EQ(Best(collector), CUnits({-1}));
}

TEST_F(MiniArcCollector, IsNotDisturbedByThoseOfChildren)
{
	CMiniArcCollector parent = pool.Acquire(0, 1, q(-100));
	Offer(parent, {-7});
	for (int round = 0; round < 2; ++round) {
		CMiniArcCollector child = pool.Acquire(0, 1, q(-100));
		EXPECT_TRUE(child.IsEmpty() && child.BorderQualities().empty());
		Offer(child, {-1, -2});
		// The collector of the next round must show nothing of this or of the two arcs.
		RaiseQualityAt(child.BorderQualities(), 0, q(-1));
	}
	Offer(parent, {-8});
	EXPECT_EQ(Best(parent), CUnits({-7, -8}));
}

} // namespace
