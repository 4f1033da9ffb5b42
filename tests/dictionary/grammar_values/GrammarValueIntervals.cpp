/*
 * Follows one list of value sets over positions through widening from a position onwards, which
 * splits intervals, and through intersecting, which merges neighbours that have become equal, with
 * lookups by position in between.
 */
#include "dictionary/grammar_values/GrammarValueIntervals.h"

#include "support/SmallGrammar.h"

TEST(GrammarValueIntervals, AreSplitByWideningAndMergedByNarrowing)
{
	CSmallGrammar grammar;
	grammar.Compile();
	const auto set = [&](std::u16string_view values) { return grammar.Set(grammar.Universal(), values); };
	// While building the text, checks that the intervals cover the positions without gap or
	// overlap: exchange hands back the previous End, 0 at first.
	const auto text = [&](const CGrammarValueIntervals& values) {
		std::string result;
		int end = 0;
		for (const CGrammarValueInterval& interval : values.Intervals()) {
			EXPECT_EQ(interval.Begin, std::exchange(end, interval.End));
			result += "[" + std::to_string(interval.Begin) + " " + grammar.Text(interval.GrammarValue) + "]";
		}
		EXPECT_EQ(end, CGrammarValueIntervals::PositionEnd);
		return result;
	};

	CGrammarValueIntervals values;
	EXPECT_THROW(values.FindInterval(0), CInternalException);
	values.Assign(set(u"Nominative"));
	values.AddGrammemeFrom(grammar.Grammeme(u"Dative"), 5);
	// Dative is already there from 5 on, so no split appears at 7.
	values.AddGrammemeFrom(grammar.Grammeme(u"Dative"), 7);
	EXPECT_EQ(text(values), "[0 Nominative][5 Nominative Dative]");
	const CGrammarValueIntervals copy = values;

	values.UniteCategoryFrom(grammar.Category(u"Case"), set(u"Nominative Plural"), 2); // splits although nothing is new
	values.UniteCategoryFrom(grammar.Category(u"Case"), set(u"Accusative"), 5);
	values.AddGrammemeFrom(grammar.Grammeme(u"Genitive"), 0);
	EXPECT_EQ(text(values), "[0 Nominative Genitive][2 Nominative Genitive][5 Nominative Genitive Dative Accusative]");
	EXPECT_EQ(text(copy), "[0 Nominative][5 Nominative Dative]");

	// The last valid position is 32766, and lookups needn't come in order.
	for (const auto& [position, index] : {std::pair(32766, 2), {1, 0}, {2, 1}, {5, 2}, {4, 1}, {0, 0}, {6, 2}})
		EXPECT_EQ(values.FindInterval(position), index) << position;
	EXPECT_THROW(values.FindInterval(-1), CInternalException);
	EXPECT_THROW(values.FindInterval(32767), CInternalException);

	// Below 5 both intervals are left with Genitive alone and become one.
	values.IntersectAll(set(u"Genitive Dative"));
	EXPECT_EQ(text(values), "[0 Genitive][5 Genitive Dative]");
	EXPECT_EQ(grammar.Text(values.GetValueAt(4)), "Genitive");
	values.IntersectAll(set(u"Genitive"));
	EXPECT_EQ(text(values), "[0 Genitive]");
}
