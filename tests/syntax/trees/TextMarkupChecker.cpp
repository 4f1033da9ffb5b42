/*
 * Checks trees and rough links against text markup: classes, slots, parents, labels and brackets
 * set by position in the text. The tests collect marks in items and brackets; apply() moves them
 * into the markup of the sentence's context and returns a checker for it, after which the next
 * marks start from nothing. Rough links are filtered while the initial graph is built. So marks
 * come first where the graph itself is tested, and the graph is asked for first where the checker
 * is questioned directly.
 */
#include "syntax/trees/TextMarkupChecker.h"

#include "../precise/HandMadeTrees.h"
#include "semantics/analysis/LeftContext.h"
#include "support/LogText.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/precise/ConstituentTextInfo.h"

#include <gmock/gmock.h>

namespace {

// "the old cat sleeps."
//  0   4   8   12
class MarkupChecker : public CHandMadeTreeTest {
protected:
	using CItem = CTextMarkupItem;

	// Held by pointer, so a reference from mark() stays good while further marks are added, and
	// still names the item after apply() has handed it over.
	CTextMarkup::CItems items;
	CTextMarkup::CBrackets brackets;

	void SetUp() override { read(); }
	void TearDown() override { sentence->Context.TextMarkup().Clear(); }

	CItem& mark(int begin, int end, CItem::TType type = CItem::Word)
	{
		const CMemoryManagerSwitcher defaultManager;
		CItem& item = *items.emplace_back(std::make_unique<CItem>(begin, end));
		item.Type = type;
		return item;
	}
	CItem& mark(std::u16string_view word)
	{
		// The literal has to equal the text that read() takes, as the offset is found in it: "cat"
		// gives 8 to 11, the end being one past the last letter.
		const int begin = static_cast<int>(std::u16string_view(u"the old cat sleeps.").find(word));
		return mark(begin, begin + static_cast<int>(word.size()));
	}
	CTextMarkupBracket* bracket(int begin, int end, CTextMarkupBracket* parent = nullptr)
	{
		const int depth = parent != nullptr ? parent->Depth + 1 : 0;
		return brackets.emplace_back(new CTextMarkupBracket{begin, end, parent, depth}).get();
	}
	// Replaces the markup by what has been marked since.
	CTextMarkupChecker apply(std::vector<std::int32_t> preferredClasses = {})
	{
		const CMemoryManagerSwitcher defaultManager;
		sentence->Context.TextMarkup().Set(std::exchange(items, {}), std::exchange(brackets, {}), preferredClasses);
		return CTextMarkupChecker::Current();
	}
	// Has no class, just offsets: the markup recognises words of other sentences by their
	// position.
	static const ::CConstituent* earlierWord(int begin, int end)
	{
		auto* const info = new CConstituentTextInfo;
		info->Word.Begin = begin;
		info->Word.End = end;
		auto* const earlier = ::CConstituent::ConstructWithClass(nullptr);
		earlier->TextInfo = info;
		return earlier;
	}
	bool hasRoughLink(const std::string& link) { return sentence->RoughLinks().contains(link); }
	// The position is that of a gap, counted in words before it: 3 lies between "cat" and
	// "sleeps".
	const CGenericConstituent& omittedLike(std::string_view name, int position)
	{
		CGenericModel& model = *rough(name).Model->CopyToGraph(sentence->InitialGraph());
		model.Arcs.clear();
		auto* const omitted = new CGenericConstituent(model, sentence->InitialGraph(), 99, position);
		omitted->LexicalClasses = rough(name).LexicalClasses;
		return *omitted;
	}
};

TEST_F(MarkupChecker, BracketsKeepRoughLinksInside)
{
	// Cuts the text into "the old" and "cat sleeps", so the link from "cat" to "old" would cross a
	// border.
	bracket(0, 7);
	bracket(8, 18);
	apply();
	EXPECT_TRUE(hasRoughLink("sleeps Subject cat"));
	EXPECT_FALSE(hasRoughLink("cat Attribute old"));
}

TEST_F(MarkupChecker, MarkedParentIsTheOnlyOneInTheRoughGraph)
{
	mark(u"the").ParentWord = &mark(u"sleeps");
	mark(u"old").ParentWord = &mark(u"cat");
	apply();
	EXPECT_TRUE(hasRoughLink("cat Attribute old"));
	EXPECT_FALSE(hasRoughLink("cat Determiner the"));
}

TEST_F(MarkupChecker, ChildStandsAtMostOneBracketDeeper)
{
	sentence->InitialGraph();
	// "old" stands in both brackets, "cat" and "the" in the outer one, "sleeps" in none. From
	// "sleeps" down to "cat" is one step, to "old" two. A link from inside a bracket to a child
	// outside it is refused.
	bracket(4, 7, bracket(0, 11));
	mark(u"the").PreferredParentWord = &mark(u"sleeps");
	const CTextMarkupChecker checker = apply();
	const std::tuple<const char*, const char*, bool> cases[] = {{"cat", "the", true},    {"cat", "old", true},
	                                                            {"sleeps", "cat", true}, {"sleeps", "old", false},
	                                                            {"old", "cat", false},   {"cat", "sleeps", false}};
	for (const auto& [parent, child, isAllowed] : cases)
		EXPECT_EQ(checker.IsLinkAllowed(rough(parent), rough(child)), isAllowed) << parent << " " << child;
	EXPECT_FALSE(checker.IsPreferredParent(rough("cat"), rough("the")));
	EXPECT_TRUE(checker.IsPreferredParent(rough("sleeps"), rough("the")));
	// No parent is marked for "old", so "cat" counts as preferred.
	EXPECT_TRUE(checker.IsPreferredParent(rough("cat"), rough("old")));

	EXPECT_TRUE(checker.AreBracketsCompatible(word("sleeps"), phrase("cat", 0, 3)));
	EXPECT_FALSE(checker.AreBracketsCompatible(word("sleeps"), phrase("cat", 1, 3)));

	// An omitted word may stand on either side of a bracket that begins or ends in its gap.
	EXPECT_TRUE(checker.IsLinkAllowed(omittedLike("cat", 3), rough("old")));
	EXPECT_TRUE(checker.IsLinkAllowed(omittedLike("cat", 3), rough("sleeps")));
	// Gap 2 lies within the outer bracket and gap 4 outside both, so neither can be read as being
	// on the other side.
	EXPECT_FALSE(checker.IsLinkAllowed(omittedLike("cat", 2), rough("sleeps")));
	EXPECT_FALSE(checker.IsLinkAllowed(omittedLike("cat", 4), rough("old")));

	// But not on both.
	CConstituent& omitted = word("cat");
	omitted.GenericConstituent = &omittedLike("cat", 3);
	fill(omitted, u"Attribute", {&word("old")});
	EXPECT_EQ(checker.FindBracketingChild(word("sleeps"), omitted), std::nullopt);
	fill(omitted, u"Attribute", {&word("sleeps")});
	EXPECT_EQ(checker.FindBracketingChild(word("sleeps"), omitted), 1);
}

TEST_F(MarkupChecker, ClassesAreRequiredProhibitedOrPreferredWithAllBelowThem)
{
	const CGenericConstituent& cat = rough("cat");
	const std::int32_t being = grammar.Being.Number, process = grammar.Process.Number;
	for (const std::int32_t number : {being, process}) {
		// Each apply() uses the marks up, so the word is marked anew for each question. "cat" is
		// below Being but not below Process.
		mark(u"cat").LexicalClass = number;
		EXPECT_EQ(apply().CheckLexicalClasses(cat, cat.LexicalClasses), number == being);
		mark(u"cat").ProhibitedLexicalClass = {number};
		EXPECT_EQ(apply().CheckLexicalClasses(cat, cat.LexicalClasses), number != being);
		mark(u"cat").PreferredLexicalClass = {number};
		EXPECT_EQ(apply().HasPreferredLexicalClass(cat, cat.LexicalClasses), number == being);
		EXPECT_EQ(apply({number}).HasPreferredLexicalClass(cat, cat.LexicalClasses), number == being);
	}
}

TEST_F(MarkupChecker, OmittedWordsOfOneGapAreToldApartByClass)
{
	sentence->InitialGraph();
	// Both offsets, 11 and 12, fall into the gap between "cat" and "sleeps", so position can't
	// decide between the items.
	CItem& being = mark(11, 11, CItem::ElliptedCore);
	being.LexicalClass = grammar.Being.Number;
	CItem& other = mark(12, 12, CItem::ElliptedCore);
	other.ProhibitedLexicalClass = {grammar.Property.Number};
	other.UserLabel = u"other";
	const CTextMarkupChecker checker = apply();
	EXPECT_EQ(checker.FindLexicalItemItem(omittedLike("sleeps", 3)), &other);
	EXPECT_EQ(checker.FindLexicalItemItem(omittedLike("cat", 3)), nullptr); // both fit
	EXPECT_EQ(checker.FindLexicalItemItem(omittedLike("old", 3)), &being);  // neither does
	EXPECT_EQ(checker.FindLexicalItemItem(omittedLike("sleeps", 2)), nullptr);
	EXPECT_TRUE(checker.GetExternalMarkupId(*earlierWord(12, 12)) == u"other");
}

TEST_F(MarkupChecker, AnEarlierOmittedWordIsMarkedAnywhereInItsGap)
{
	mark(12, 12, CItem::ElliptedCore).UserLabel = u"omitted";
	apply();
	CLeftContext left;
	left.AddEmptySentence(0);
	left.GetEntry(0).WordIntervals = {{7, 7}, {11, 14}};
	// Current() is given no left context, so the checker is made directly. The second interval, 11
	// to 14, holds the mark at 12, and words at either of its ends find it.
	const CTextMarkupChecker checker(GetCurrentEngineContext().TextMarkup(), &left);
	for (const int gapEnd : {11, 14})
		EXPECT_TRUE(checker.GetExternalMarkupId(*earlierWord(gapEnd, gapEnd)) == u"omitted") << gapEnd;
	EXPECT_TRUE(checker.GetExternalMarkupId(*earlierWord(7, 7)).empty());
}

TEST_F(MarkupChecker, ViolationsAreCountedAndListedByConstituent)
{
	CConstituent& old = word("old");
	CConstituent& cat = fill(fill(phrase("cat", 0, 3), u"Determiner", {&word("the")}), u"Attribute", {&old});
	CConstituent& root = fill(phrase("sleeps", 0, 4), u"Subject", {&cat});
	CXmlLog noLog;
	EXPECT_EQ(apply().CountViolations(root, {}, {}, noLog), 0);

	const TGrammeme plural = sentence->Dictionary().FindGrammemeByName(u"Plural");
	CItem& catItem = mark(u"cat");
	catItem.LexicalClass = grammar.Process.Number;
	CMarkupGrammarValue& number = catItem.GrammarValue.emplace_back();
	number.Category = CGrammeme::Get(&sentence->Dictionary().Header(), plural).GetCategory();
	number.Grammemes.push_back(plural);
	catItem.SurfaceSlot = grammar.SurfaceSlots.Slot(u"Subject");
	catItem.UserLabel = u"here";
	mark(u"the").SurfaceSlot = grammar.SurfaceSlots.Slot(u"Attribute");
	CItem& oldItem = mark(u"old");
	oldItem.CoreferentialPronounLabel = {u"here"};
	oldItem.SyntaxPronounLabel = {u"earlier"};
	// The text has 19 characters, so this label belongs to a word outside the sentence.
	mark(30, 33).UserLabel = u"earlier";
	bracket(4, 11);
	const CTextMarkupChecker checker = apply();

	// Seven in all: two for "the" (slot, bracket), two for "old" (both labels without a link),
	// three for "cat" (bracket, class, number). The slot of "cat" is marked as the tree has it and
	// adds nothing.
	const CLogElement log = WriteToLog([&](CXmlLog& log) { EXPECT_EQ(checker.CountViolations(root, {}, {}, log), 7); });
	ASSERT_TRUE(log.Find("MarkupViolations"));
	std::vector<std::string> descriptions;
	for (const CLogElement& offender : log.Find("MarkupViolations")->Children)
		descriptions.push_back(offender.Value("Description"));
	EXPECT_THAT(descriptions, testing::ElementsAre("SurfaceSlot, Bracket", "NonTreeLink, ExternalNonTreeLink",
	                                               "Bracket, LVSet, GrammarValue"));

	auto* const link = new CPreciseExternalNonTreeLink;
	link->Proform = &old;
	link->Controller = earlierWord(8, 11);
	EXPECT_EQ(checker.CountViolations(root, {}, {&link, 1}, noLog), 7);
	// The controller now stands where the label "earlier" does, which settles the external link
	// and leaves six.
	link->Controller = earlierWord(30, 33);
	EXPECT_EQ(checker.CountViolations(root, {}, {&link, 1}, noLog), 6);
}

} // namespace
