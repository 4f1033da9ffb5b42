/*
 * Checks how the segments of a text turn into numbered positions, the gaps between its words, and
 * what each gap knows of its punctuators. A test marks up a CSmallText, builds CCoordinates from
 * it and compares what CLogCoordSystem reports, often as one printed line over the positions. The
 * markup has to be finished before the coordinates are built, since they work on the structure
 * that Build returned; a test that changes its text later builds new ones. Two numberings are in
 * use: printed offsets count from 0, while nodes passed to the system count from
 * CSmallText::Begin.
 */
#include "syntax/rough/LogCoordSystem.h"

#include "SmallText.h"

using enum TLexicalSegmentKind;
using TBrackets = CLogCoordSystem::TBrackets;

// A text, and its coordinates from its begin to its end.
class CCoordinates {
public:
	explicit CCoordinates(const CSmallText& text)
		: Structure(text.Build()),
		  System(*Structure, SmallLanguage().Dictionary(), Structure->GetBegin(), Structure->GetEnd())
	{
	}

	// Must stay declared before System: members are initialised in this order, and System is built
	// from *Structure.
	const std::unique_ptr<CGenericLexicalStructure> Structure;
	const CLogCoordSystem System;

	// Each position with its nodes and punctuators: "2-4=, 7=-+"
	std::string Text(std::uint32_t CLogCoordPosition::*punctuators = &CLogCoordPosition::Punctuators) const
	{
		std::string text;
		for (int i = 0; i < System.GetPositionCount(); ++i) {
			// Shifted so that expectations can be read off the text: node 18 prints as 8.
			text += std::to_string(System.GetBegin(i) - CSmallText::Begin);
			// A gap without characters, as at either end of "cat", begins and ends at one node and
			// prints a single number.
			if (System.GetEnd(i) != System.GetBegin(i))
				text += "-" + std::to_string(System.GetEnd(i) - CSmallText::Begin);
			text += "=" + CSmallLanguage::Text(System.GetPosition(i).*punctuators) + "|";
		}
		return text;
	}
};

TEST(LogCoordSystem, CountsTheGapsBetweenWords)
{
	struct {
		std::u16string_view Text;
		// Runs before the coordinates are built. The lambdas capture nothing, or they wouldn't
		// convert to this plain pointer.
		void (*Add)(CSmallText&);
		std::string_view Punctuators;
		std::string_view Rare;
	} const cases[] = {
		{u"cat", [](CSmallText&) {}, "0= |3= |", "0=|3=|"},
		{u"cat,  dog.", [](CSmallText&) {}, "0= |3-6= ,|9-10= .|", "0=|3-6=|9-10=|"},
		// A word may go on where another one ends, and separators inside of words count too.
		{u"cat-dog x",
	     [](CSmallText& text) {
			 // One word spans the hyphen, the other ends behind it at 4, where "dog" begins. The
			 // gap 3-4 stays a position all the same.
			 text.Add(Word, 0, 7);
			 text.Add(Word, 0, 4);
		 },
	     "0= |3-4= -|7-8= |9= |", "0=|3-4=|7-8=|9=|"},
		{u"cat'dog",
	     [](CSmallText& text) {
			 // Two readings of one character: the apostrophe becomes rare, the quote added over it
			 // does not. Punctuators joins both, RarePunctuators keeps the apostrophe alone.
			 text.At(3).IsRare = true;
			 CLexicalSegment& quote = text.Add(Punctuator, 3, 4);
			 quote.Punctuators = CSmallLanguage::Set(u"\"");
		 },
	     "0= |3-4= \"'|7= |", "0=|3-4='|7=|"},
	};
	for (const auto& [characters, add, punctuators, rare] : cases) {
		CSmallText text(SmallLanguage(), characters);
		add(text);
		const CCoordinates coordinates(text);
		EXPECT_EQ(coordinates.Text(), punctuators);
		EXPECT_EQ(coordinates.Text(&CLogCoordPosition::RarePunctuators), rare);
	}
}

TEST(LogCoordSystem, FindsThePositionOfANode)
{
	CSmallText text(SmallLanguage(), u"cat, dog");
	// Node 13 is where the comma begins. The quality has to come out as the BreakQuality of
	// position 1.
	text.Lexical.OmittedCommas[13] = CQuality(-8);
	const CCoordinates coordinates(text);
	const CLogCoordSystem& system = coordinates.System;
	std::vector<int> positions;
	// From one node before the text to one behind it. Nodes 13, 14 and 15 are the edges and the
	// middle of the gap 3-5 and give position 1; nodes inside words, such as 11, give -1 like
	// those outside the text.
	for (int node = 9; node <= 19; ++node)
		positions.push_back(system.FindPosition(node));
	EXPECT_EQ(positions, (std::vector{-1, 0, -1, -1, 1, 1, 1, -1, -1, 2, -1}));
	EXPECT_EQ(system.GetBegin(2), 18);
	// There are three positions, so 0 to 2 are valid. An index beyond them throws and isn't
	// clamped.
	EXPECT_THROW(system.GetBegin(3), CInternalException);
	EXPECT_THROW(system.GetEnd(-1), CInternalException);

	EXPECT_TRUE(system.GetPosition(1).IsExplicitBoundary);
	EXPECT_FALSE(system.GetPosition(2).IsExplicitBoundary);
	EXPECT_EQ(coordinates.Text(&CLogCoordPosition::SentenceBreakPunctuators), "0=|3-5=?|8=|");
	EXPECT_EQ(system.GetPosition(1).BreakQuality, CQuality(-8));

	// Both helpers look at one side of a node within its gap. At 14, between comma and space, one
	// sees the comma and the other the space; at the gap's edges one sees both and the other none.
	// A node inside a word or outside the text gives an empty set.
	const auto before = [&](int node) {
		return CSmallLanguage::Text(system.GetSeparatorPunctuatorsBefore(*coordinates.Structure, node));
	};
	const auto after = [&](int node) {
		return CSmallLanguage::Text(system.GetSeparatorPunctuatorsAfter(*coordinates.Structure, node));
	};
	EXPECT_EQ(before(13) + "/" + before(14) + "/" + before(15) + "/" + before(99), "/,/ ,/");
	EXPECT_EQ(after(13) + "/" + after(14) + "/" + after(15) + "/" + after(11), " ,/ //");
}

TEST(LogCoordSystem, JoinsPartsOfWords)
{
	struct {
		bool IsLeftPart, HasOtherWord;
		std::string_view Punctuators;
		std::vector<int> Ordinals;
	} const cases[] = {
		{false, false, "0= |3= |7= |", {1, 2, 3}},
		{true, false, "0= |3=+|7= |", {1, 1, 2}},
		{true, true, "0= |3= +|7= |", {1, 2, 3}},
	};
	for (const auto& [isLeftPart, hasOtherWord, punctuators, ordinals] : cases) {
		CSmallText text(SmallLanguage(), u"catdogs");
		// A left part glues the words together: the gap at 3 has + alone, and the Ordinal doesn't
		// advance there, giving 1, 1, 2.
		text.Add(Word, 0, 3).LeftCompositePart = isLeftPart;
		text.Add(Word, 3, 7);
		// This second reading of 0-3 is no left part, so a plain gap stays possible beside the
		// join: the space is back in the set, and the ordinals count 1, 2, 3 again.
		if (hasOtherWord)
			text.Add(Word, 0, 3).Lemma = u"other";
		const CCoordinates coordinates(text);
		EXPECT_EQ(coordinates.Text(), punctuators);
		std::vector<int> found;
		for (int i = 0; i < coordinates.System.GetPositionCount(); ++i)
			found.push_back(coordinates.System.GetPosition(i).Ordinal);
		EXPECT_EQ(found, ordinals);
	}
}

TEST(LogCoordSystem, ClosesSetsOverReadingsInOnePass)
{
	CSmallText text(SmallLanguage(), u"cat.(dog");
	// Both characters lie in one gap, and their readings overlap in the comma alone.
	text.At(3).Punctuators = CSmallLanguage::Set(u"-,");
	text.At(4).Punctuators = CSmallLanguage::Set(u",\"");
	const CCoordinates coordinates(text);
	const CLogCoordPosition& position = coordinates.System.GetPosition(1);
	// The readings are gone through once, from left to right. Starting with the hyphen, the first
	// adds the comma, and through that comma the second adds the quote.
	EXPECT_EQ(CSmallLanguage::Text(position.CloseOverCombinations(CSmallLanguage::Set(u"-"))), "-,\"");
	// Starting with the quote, the first reading doesn't match yet and the second adds the comma.
	// No further round brings in the hyphen.
	EXPECT_EQ(CSmallLanguage::Text(position.CloseOverCombinations(CSmallLanguage::Set(u"\""))), ",\"");
	// Order plays no part here: readings that share a punctuator end up in one group.
	ASSERT_EQ(position.Groups.size(), 1);
	EXPECT_EQ(CSmallLanguage::Text(position.Groups[0]), "-,\"");
}

TEST(LogCoordSystem, AsksBracketsForTheirPunctuators)
{
	// 0 cat 1 "dog" 2 (cat) 3 dog 4
	CSmallText text(SmallLanguage(), u"cat \"dog\" (cat) dog");
	const auto addPhrase = [&](int begin, int end, const CBracketedConstruction* construction) -> CLexicalSegment& {
		CLexicalSegment& phrase = text.Add(BracketedPhrase, begin, end);
		phrase.BracketedConstructions = {construction};
		return phrase;
	};
	// One construction but two capitalizations: just the first, TC_FirstCap, arrives at position 1
	// below.
	addPhrase(4, 9, SmallLanguage().Quotation()).BracketedConstructionsCapitalization = {SembraEngine::TC_FirstCap,
	                                                                                     SembraEngine::TC_AllCaps};
	addPhrase(10, 15, SmallLanguage().Parenthesis()).BracketedConstructionsCapitalization = {SembraEngine::TC_AllCaps};
	const CCoordinates coordinates(text);
	const CLogCoordSystem& system = coordinates.System;
	// The checks below name positions by number, so wrong gaps stop the test here. The quotation
	// runs from position 1 to 2, the parenthesis from 2 to 3.
	ASSERT_EQ(coordinates.Text(), "0= |3-5= \"|8-11= \"(|14-16= )|19= |");
	// The quotes are bound at both of their ends, the parentheses at neither.
	EXPECT_EQ(coordinates.Text(&CLogCoordPosition::BoundPunctuators), "0=|3-5=\"|8-11=\"|14-16=|19=|");

	const auto textOf = CSmallLanguage::Text;
	// The mask starts from the gap's own set, and brackets of the requested kind add to it. The
	// quotation is ignorable and adds a comma; the parenthesis is not and adds a hyphen.
	EXPECT_EQ(textOf(system.GetPunctuatorMask(2, 1, 3, TBrackets::None)), " \"(");
	EXPECT_EQ(textOf(system.GetPunctuatorMask(2, 1, 3, TBrackets::Ignorable)), " ,\"(");
	// The ends have to match exactly: no bracket runs from 0 to 2, so the comma stays away.
	EXPECT_EQ(textOf(system.GetPunctuatorMask(2, 0, 3, TBrackets::Ignorable)), " \"(");
	EXPECT_EQ(textOf(system.GetOpeningPunctuators(2, 3, TBrackets::NotIgnorable)), " -\"(");
	EXPECT_EQ(textOf(system.GetOpeningPunctuators(2, 4, TBrackets::All)), " \"(");
	EXPECT_EQ(textOf(system.GetClosingPunctuators(2, 1, TBrackets::NotIgnorable)), " \"(");
	EXPECT_EQ(textOf(system.GetClosingPunctuators(2, 1, TBrackets::All)), " ,\"(");
	EXPECT_EQ(textOf(system.GetOpeningBracketPunctuators(1, 2)), "\"");
	EXPECT_EQ(textOf(system.GetOpeningBracketPunctuators(1, 3)), "");
	EXPECT_EQ(textOf(system.GetClosingBracketPunctuators(2, 1)), "\"");
	// The parenthesis does run from 2 to 3, but this set is empty for it, just as in
	// BoundPunctuators.
	EXPECT_EQ(textOf(system.GetClosingBracketPunctuators(3, 2)), "");
	EXPECT_EQ(textOf(system.GetBracketPunctuatorKinds(2, 1, 2)), "\"");

	CArray<const CBracketPunctuators*> arcs;
	system.GetIgnorableBracketArcs(1, arcs);
	ASSERT_EQ(arcs.size(), 1u);
	EXPECT_EQ(arcs[0]->End, 2);
	// The array still holds the arc of the call before, so it has to be emptied even when nothing
	// is found.
	system.GetIgnorableBracketArcs(2, arcs);
	EXPECT_TRUE(arcs.empty());

	EXPECT_TRUE(system.GetPosition(1).BracketCapitalizations.Contains(SembraEngine::TC_FirstCap));
	EXPECT_FALSE(system.GetPosition(1).BracketCapitalizations.Contains(SembraEngine::TC_AllCaps));
	EXPECT_TRUE(system.GetPosition(2).BracketCapitalizations.Contains(SembraEngine::TC_AllCaps));
	// Capitalizations belong to the position where a bracket opens, and position 3 just closes
	// one.
	EXPECT_TRUE(system.GetPosition(3).BracketCapitalizations.IsEmpty());
}

TEST(LogCoordSystem, IgnoresQuotesThatBelongToNoBracket)
{
	CSmallText text(SmallLanguage(), u"cat \"dog cat.");
	const CCoordinates lonely(text);
	// No bracketed phrase was added, so the quote may be ignored, as the final point may.
	EXPECT_EQ(lonely.Text(&CLogCoordPosition::IgnorablePunctuators), "0=|3-5=\"|8-9=|12-13=.|");

	// A word that is written so needs no brackets.
	CSmallText name(SmallLanguage(), u"\"dog\"");
	name.Add(BracketedPhrase, 0, 5).BracketedConstructions = {SmallLanguage().Quotation()};
	// The coordinates are temporary, so their node may be compared with null but not kept.
	EXPECT_NE(CCoordinates(name).System.GetBrackets().GetNode(0), nullptr);
	name.Add(Word, 0, 5);
	EXPECT_EQ(CCoordinates(name).System.GetBrackets().GetNode(0), nullptr);
}

TEST(LogCoordSystem, BindsPunctuatorsInsideWords)
{
	CSmallText compound(SmallLanguage(), u"cat-by-cat");
	compound.SetLexemes(compound.Add(BracketedPhrase, 0, 10), u"#Hyphenoid");
	// The comma reading disappears inside the compound: the gap at 3 ends up with the same set as
	// the untouched one at 6.
	compound.At(3).Punctuators = CSmallLanguage::Set(u"-,");
	const CCoordinates several(compound);
	EXPECT_EQ(several.Text(), "0= |3-4= -|6-7= -|10= |");
	EXPECT_EQ(several.Text(&CLogCoordPosition::BoundPunctuators), "0=|3-4= -|6-7= -|10=|");

	CSmallText accent(SmallLanguage(), u"cat'dog");
	accent.At(0).IsCompositePartOnly = true;
	EXPECT_EQ(CCoordinates(accent).Text(&CLogCoordPosition::InWordPunctuators), "0=|3-4='|7=|");

	// The rare reading goes where a word spans the gap.
	CSmallText rare(SmallLanguage(), u"cat-dog");
	// The hyphen is rare, the comma on the same character is not. While no word spans them, both
	// readings count.
	rare.At(3).IsRare = true;
	CLexicalSegment& comma = rare.Add(Punctuator, 3, 4);
	comma.Punctuators = CSmallLanguage::Set(u",");
	EXPECT_EQ(CCoordinates(rare).Text(), "0= |3-4= -,|7= |");
	rare.Add(Word, 0, 7);
	EXPECT_EQ(CCoordinates(rare).Text(), "0= |3-4= ,|7= |");
}
