/*
 * Tests how constituents of hand-made graphs are marked with facts about all their places, and how
 * grammar values are then narrowed by those marks and by living neighbours. A test calls read(),
 * builds parents over shared children with word(), phrase() and fill(), and passes the roots to
 * mark(). Marks are a snapshot: after a new conjunction the graph is marked again, whereas a
 * neighbour's death is noticed with the old marks.
 */
#include "syntax/control/GraphControlChecker.h"

#include "../precise/HandMadeTrees.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/control/GraphNarrowing.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class GraphControl : public CHandMadeTreeTest {
protected:
	static CConstituentMarks mark(const std::vector<CConstituent*>& roots)
	{
		CConstituentMarks marks;
		marks.MarkConstituents(roots, CConstituentMarks::TParentOccurrences::Collected);
		return marks;
	}
	// Sets the quality of the best subtree directly, so that path qualities can be worked out by
	// hand.
	CConstituent& phraseOf(std::string_view name, int begin, int end, int quality)
	{
		CConstituent& made = phrase(name, begin, end);
		made.BestSubtreeQuality = CQuality(quality);
		return made;
	}
	TGrammeme grammeme(std::u16string_view name) const { return sentence->Dictionary().FindGrammemeByName(name); }
	// In any number, or in one.
	CConstituent& unknownWord(std::u16string_view number = {})
	{
		CConstituent& made = word("sheep");
		EXPECT_TRUE(number.empty() || made.GrammarValue.SelectGrammeme(grammeme(number)));
		return made;
	}
};

TEST_F(GraphControl, AMarkSumsUpAllPlacesOfAConstituent)
{
	read();
	CConstituent& old = word("old", -10);
	// The same child twice in one slot is still one occurrence, so old has three in all: in good,
	// poor and phraseAlone.
	CConstituent& good = fill(phraseOf("cat", 1, 3, -10), u"Attribute", {&old, &old});
	CConstituent& poor = fill(phraseOf("cat", 0, 3, -40), u"Attribute", {&old});
	CConstituent& clause = fill(phraseOf("sleeps", 1, 4, -100), u"Subject", {&good, &poor});
	CConstituent& phraseAlone = fill(phraseOf("cat", 1, 3, -50), u"Attribute", {&old});
	const CConstituentMarks marks = mark({&clause, &phraseAlone});

	EXPECT_THAT(marks.Constituents, ElementsAre(&phraseAlone, &old, &clause, &good, &poor));
	// This is the quality of the best whole tree through poor: clause has -100 with good, and
	// taking poor (-40) instead of good (-10) costs 30 more.
	EXPECT_EQ(marks[poor].PathQuality, CQuality(-130));
	EXPECT_EQ(marks[old].PathQuality, CQuality(-50)) << "by the shorter way";
	EXPECT_EQ(marks[old].Depth, 2) << "by the longer one";
	EXPECT_EQ(marks[old].ParentOccurrences.size(), 3);
	// old starts where good starts, but poor starts one word earlier, so old is at the left edge
	// of some parents only. good starts at 1 like clause, but ends at 3 and not at 4.
	EXPECT_TRUE(marks[old].Left.IsAtEdgeOfSomeParent && !marks[old].Left.IsAtEdgeOfEveryParent);
	EXPECT_TRUE(marks[good].Left.IsAtEdgeOfEveryParent && !marks[good].Right.IsAtEdgeOfSomeParent);
	EXPECT_TRUE(marks[clause].Left.MayLackConjunct && !marks[clause].Left.MayHaveConjunct);
	// A constituent that is not below the marked roots is refused, not given an empty mark.
	EXPECT_THROW(marks[word("the")], std::exception);
}

TEST_F(GraphControl, MarkingDoesNotWalkEveryWay)
{
	read();
	// Each level doubles the ways.
	CConstituent* const bottom = &word("old");
	CConstituent* top = bottom;
	for (int level = 0; level < 60; ++level) {
		CConstituent& detour = fill(word("cat"), u"Attribute", {top});
		top = &fill(word("cat"), u"Attribute", {top, &detour});
	}
	// There are 2^60 ways to the bottom, so a walk along each of them would not end. The longest
	// takes two steps per level, through the detour: 60 * 2 = 120.
	EXPECT_EQ(mark({top})[*bottom].Depth, 120);
}

TEST_F(GraphControl, ConjunctsMayShareTheirOuterChildren)
{
	grammar.ConjunctionRules.Add(
		{.Name = u"Series",
	     .AllowedCommonSlotRules = {grammar.ConjunctionRules.AddCommonSlotRule(
			 {.Name = u"Shared", .SurfaceSlots = {u"Attribute"}})},
	     .Punctuators = {{grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number}}});
	read();
	CConstituent &outer = word("old"), &inner = word("old");
	CConstituent& first = fill(phrase("cat", 1, 3), u"Attribute", {&outer});
	CConstituent& second = fill(phrase("cat", 1, 3), u"Attribute", {&inner});
	// Two fills of one slot name give two neighbouring child slots, as conjuncts have, and not two
	// alternative fillers of one slot.
	CConstituent& clause = fill(fill(phrase("sleeps", 0, 4), u"Subject", {&first}), u"Subject", {&second});
	EXPECT_FALSE(mark({&clause})[outer].MayBeShared);

	CConjunctionLinkModels& conjunctions = clause.Children[0].ConjunctionWithNext;
	conjunctions.push_back(new CConjunctionLinkModel(sentence->Dictionary().ConjunctionRules()[0]));
	const CConstituentMarks joined = mark({&clause});
	EXPECT_TRUE(joined[first].Right.MayHaveConjunct && joined[second].Left.MayHaveConjunct);
	EXPECT_FALSE(joined[first].Right.MayLackConjunct || joined[second].Left.MayLackConjunct);
	EXPECT_TRUE(joined[first].MayShareChildren && joined[second].MayShareChildren && joined[outer].MayBeShared);
	// outer and inner are the same word, and their parents span the same text; only the order of
	// the conjuncts differs. An attribute before the first conjunct is outside the series, while
	// one before the second is between the conjuncts and cannot be common.
	EXPECT_FALSE(joined[inner].MayBeShared);

	// The list holds alternatives: a model without a rule means no conjunction, so first may now
	// also stand alone.
	conjunctions.push_back(new CConjunctionLinkModel());
	EXPECT_TRUE(mark({&clause})[first].Right.MayLackConjunct);
}

TEST_F(GraphControl, PlacesNarrowAGrammarValue)
{
	read();
	// The last two positional flags mean the edge of some parent and of every parent, so these
	// initializers depend on the field order of CSide.
	const CConstituentMark::CSide alone = {.MayLackConjunct = true}, joined = {.MayHaveConjunct = true},
								  either = {true, true}, sometimesAtEdge = {false, true, true, false},
								  alwaysAtEdge = {false, true, true, true};
	// The fourth case needs an inference: the mark allows a next conjunct or none, but with no
	// conjunct on the left and #Uncoordinated excluded, one must follow, so #NoNextConjunct goes.
	const struct {
		CConstituentMark Mark;
		std::vector<std::u16string_view> Kept, Lost, Without = {};
		bool Fits = true;
	} cases[] = {
		{{.Left = alone, .Right = alone},
	     {u"#NoNextConjunct", u"#Uncoordinated", u"#Unshared"},
	     {u"#HasNextConjunct", u"#Coordinated", u"#Shared", u"#AtLeftEdge", u"#AtRightEdge"}},
		{{.Left = alone, .Right = joined, .MayBeShared = true}, {u"#Coordinated", u"#Shared"}, {u"#NoNextConjunct"}},
		{{.Left = alone, .Right = either}, {u"#NoNextConjunct", u"#HasNextConjunct"}, {}},
		{{.Left = alone, .Right = either}, {}, {u"#NoNextConjunct"}, {u"#Uncoordinated"}},
		{{.Left = sometimesAtEdge, .Right = alwaysAtEdge}, {u"#AtLeftEdge", u"#NotAtLeftEdge"}, {u"#NotAtRightEdge"}},
		{{.Left = alone, .Right = joined}, {u"#NoNextConjunct"}, {u"#AtLeftEdge"}, {u"#HasNextConjunct"}, false},
	};
	for (const auto& one : cases) {
		SCOPED_TRACE(&one - cases);
		CGrammarValueSet value = sentence->InitialGraph().UniversalGrammarValue;
		for (const std::u16string_view name : one.Without)
			value.ExcludeGrammeme(grammeme(name));
		// A false result does not mean an untouched value: in the last case #NoNextConjunct stays,
		// against the mark, while #AtLeftEdge is already gone.
		EXPECT_EQ(NarrowGrammarValueByMarks(value, one.Mark), one.Fits);
		for (const std::u16string_view name : one.Kept)
			EXPECT_TRUE(value.AllowsGrammeme(grammeme(name))) << Utf8Str(name);
		for (const std::u16string_view name : one.Lost)
			EXPECT_FALSE(value.AllowsGrammeme(grammeme(name))) << Utf8Str(name);
	}
}

TEST_F(GraphControl, NeighboursNarrowToWhatSomeOfThemAgreeWith)
{
	read(u"sheep sleep sleeps.");
	CConstituent &sheep = unknownWord(), &one = unknownWord(u"Singular"), &many = unknownWord(u"Plural");
	CConstituent& singular = fill(word("sleeps"), u"Subject", {&sheep, &many});
	CConstituent& any = fill(word("sleep"), u"Subject", {&sheep, &one, &many});
	const CConstituentMarks marks = mark({&singular, &any});
	const TGrammeme plural = grammeme(u"Plural");

	// Nothing changes while some living parent agrees with each number of the filler, and any
	// agrees with both. The result tells whether anything changed.
	EXPECT_FALSE(NarrowGrammarValueByNeighbours(sheep, marks[sheep]));
	EXPECT_FALSE(NarrowGrammarValueByNeighbours(many, marks[many]));
	NarrowGrammarValueByNeighbours(any, marks[any]);
	EXPECT_TRUE(any.GrammarValue.AllowsGrammeme(plural) && any.GrammarValue.AllowsGrammeme(grammeme(u"Singular")))
		<< "no single filler narrows its parent";

	// With any dead, only singular can take sheep and many: sheep loses its plural but lives on,
	// and many has no number left to agree in.
	any.IsAlive = false;
	EXPECT_TRUE(NarrowGrammarValueByNeighbours(sheep, marks[sheep]));
	EXPECT_TRUE(sheep.IsAlive);
	EXPECT_FALSE(sheep.GrammarValue.AllowsGrammeme(plural) || sheep.PreciseModel->GrammarValue.AllowsGrammeme(plural));
	EXPECT_TRUE(NarrowGrammarValueByNeighbours(many, marks[many]) && !many.IsAlive);
	EXPECT_TRUE(NarrowGrammarValueByNeighbours(one, marks[one]) && !one.IsAlive) << "it has no parent left";

	// Both fillers of singular are dead now, so death also spreads from children to parents.
	sheep.IsAlive = false;
	EXPECT_TRUE(NarrowGrammarValueByNeighbours(singular, marks[singular]) && !singular.IsAlive);
}

} // namespace
