/*
 * Checks the readers that rate how slots are linked, filled, punctuated, ordered and combined. The
 * fixtures own a description with four classes; a test writes its statistics, calls Compile once
 * and hands the resulting dictionary to the readers. Expected values are sums of distinct numbers
 * such as 1, 20 and 300, so a wrong sum shows which part is missing or counted twice. Missing
 * entries and null records have to give zero, while arguments outside their range have to throw.
 * The last test repeats the questions without any statistics.
 */
#include "dictionary/statistics/SlotFillingStatistics.h"
#include "dictionary/statistics/SurfaceSlotStatistics.h"
#include "dictionary/statistics/SurfaceSlotsCombinationsStatistics.h"
#include "support/CompiledDictionary.h"
#include "support/Qualities.h"

#include <gtest/gtest.h>

namespace {

using DictionaryWriter::CClassDescription;
using DictionaryWriter::CClassPairQualities;
using TType = CClassDescription::TType;

constexpr TObjectId Template = 1 << 20, OtherTemplate = Template + 1;

// Animal > dog, Place > town.
class CSlotStatisticsTest : public testing::Test {
protected:
	DictionaryWriter::CDictionary description{1033};
	DictionaryWriter::CStatistics& statistics = description.Statistics;
	// These pointers are kept while more classes are added, so the container must not move its
	// elements. The order of the members matters as well: a parent has to exist before its child
	// is initialized.
	CClassDescription* const animal = &description.Classes.Add({.Name = u"Animal"});
	CClassDescription* const place = &description.Classes.Add({.Name = u"Place"});
	CClassDescription* const dog = &description.Classes.Add({.Name = u"dog", .Parent = animal, .Type = TType::Lexical});
	CClassDescription* const town =
		&description.Classes.Add({.Name = u"town", .Parent = place, .Type = TType::Lexical});

	// Call it after the last change to the statistics and before Get, which reads the compiled
	// dictionary without checking that there is one. A second call would destroy the first
	// dictionary and leave references to it dangling.
	const CSemanticDictionary& Compile() { return *compiled.emplace(description); }
	const CSemanticClass* Get(const CClassDescription* c) const { return (*compiled)->GetClass(c->Number); }

private:
	std::optional<CCompiledDictionary> compiled;
};

TEST_F(CSlotStatisticsTest, OfLinksAndConjuncts)
{
	// For dog and town all three parts apply through the parents: 1 for animal, 20 for place and
	// 300 for the pair of dog and place, 321 in all.
	const CClassPairQualities classes = {
		.First = {{animal, q(1)}}, .Second = {{place, q(20)}}, .Pairs = {{dog, place, q(300)}}};
	// Both links share the slot and the second paradigm. Only the one with the undefined first
	// paradigm has classes, so a mix-up would show in the class values below.
	statistics.Slots.Links = {{.SurfaceSlot = 300, .FirstParadigm = 1, .SecondParadigm = 2, .Quality = q(7)},
	                          {.SurfaceSlot = 300,
	                           .FirstParadigm = UndefinedSyntParadigm,
	                           .SecondParadigm = 2,
	                           .Quality = q(8),
	                           .Classes = classes}};
	statistics.Slots.Conjuncts[1] = classes;
	const CSemanticDictionary& dictionary = Compile();

	const ::CSlotStatistics links(dictionary);
	const CSlotRecord* link = links.FindSlotRecord(300, UndefinedSyntParadigm, 2);
	ASSERT_NE(link, nullptr);
	EXPECT_EQ(link->BaseQuality, 8);
	EXPECT_EQ(link->Classes.GetClassPairValueWithSingles(Get(dog), Get(town)), q(321));
	ASSERT_NE(links.FindSlotRecord(300, 1, 2), nullptr);
	EXPECT_EQ(links.FindSlotRecord(300, 1, 2)->Classes.GetClassPairValueWithSingles(Get(dog), Get(town)), q(0));
	// The paradigms are not interchangeable: 1 before 2 is known, 2 before 1 is not.
	EXPECT_EQ(links.FindSlotRecord(300, 2, 1), nullptr);

	const CConjunctedClassStatistics conjuncts(dictionary);
	// GetClasses counts from 1 while the array counts from 0, so the classes stored at index 1 are
	// found under 2. That is why 0 throws.
	EXPECT_EQ(conjuncts.GetClasses(1).GetClassPairValueWithSingles(Get(dog), Get(town)), q(0));
	EXPECT_EQ(conjuncts.GetClasses(2).GetClassPairValueWithSingles(Get(dog), Get(town)), q(321));
	EXPECT_THROW(conjuncts.GetClasses(0), CInternalException);
}

TEST_F(CSlotStatisticsTest, OfOrderTemplatesAndPunctuators)
{
	statistics.Slots.OrderTemplates = {{Template, q(70)}};
	// The key adds 100 to one further value. For dog that is 3 from the first word list, which
	// replaces the class value 2; if the word is to be treated like its class, it is 2. The class
	// Animal gets 1. Town has no entry among the classes or in the first word list, and the 4 in
	// the second list is not added, so 100 remains.
	statistics.Slots.OrderKeys = {{.Template = Template,
	                               .Key = 5,
	                               .Quality = q(100),
	                               .Classes = {{animal, q(1)}, {dog, q(2)}},
	                               .Words = {{{dog, q(3)}}, {{town, q(4)}}}}};
	statistics.Slots.Punctuation = {{.SurfaceSlot = 300,
	                                 .Paradigm = 3,
	                                 .IsLeft = true,
	                                 .LeftPunctuator = 0,
	                                 .RightPunctuator = 31,
	                                 .Quality = q(-9)}};
	const CSemanticDictionary& dictionary = Compile();

	const CFormStatistics orders(dictionary);
	EXPECT_EQ(orders.GetObjectQuality(Template), q(70));
	EXPECT_EQ(orders.GetObjectQuality(OtherTemplate), q(0));
	const CPairKey key = {Template, 5};
	EXPECT_EQ(orders.GetFormQuality(key, *Get(dog), false), q(103)) << "a word of its own";
	EXPECT_EQ(orders.GetFormQuality(key, *Get(dog), true), q(102)) << "like others of its class";
	EXPECT_EQ(orders.GetFormQuality(key, *Get(animal), false), q(101));
	EXPECT_EQ(orders.GetFormQuality(key, *Get(town), false), q(100));
	// Without an entry for the exact key nothing is added, not even the 70 of the template.
	EXPECT_EQ(orders.GetFormQuality({Template, 6}, *Get(dog), false), q(0));

	const CSlotPunctuationStatistics punctuation(dictionary);
	EXPECT_EQ(punctuation.GetQuality(300, 3, true, 0, 31), q(-9));
	// The side belongs to the key, so the same punctuators on the other side are unknown.
	EXPECT_EQ(punctuation.GetQuality(300, 3, false, 0, 31), q(0));
	EXPECT_THROW(punctuation.GetQuality(300, 3, true, UndefinedPunctuator, 31), CInternalException);
}

TEST_F(CSlotStatisticsTest, OfFillingsAndTheirPunctuation)
{
	const CFilledSlotKey seen = {300, 1, 2}, seenElsewhere = {300, 1, 3}, unseen = {300, 1, 0xFFFF};
	const CFillingPunctuationKey comma = {300, 5, -1}, dash = {300, 6, -1};
	// The second argument list of Classes has index 1. GetQuality with number 1 therefore adds 1
	// for a dog, and number 2, beyond both lists, adds nothing.
	statistics.SlotFillings.Punctuations = {
		{.Key = comma,
	     .Threshold = q(-50),
	     .Classes = {{}, {{animal, q(1)}}},
	     .Slots = {
			 {.Key = seen, .Quality = q(20), .FirstClasses = {{place, q(5)}}, .SecondClasses = {{dog, q(300)}}}}}};
	// The qualities here are apart from those under a punctuation: the 40 of seen never enters its
	// sum, where 20 is used.
	statistics.SlotFillings.Slots = {
		{.Key = seen, .Quality = q(40)},
		{.Key = seenElsewhere,
	     .Quality = q(10),
	     .Variants = {{.Number = 1, .Quality = q(1000), .SecondClasses = {{animal, q(100)}}},
	                  {.Number = 33, .Quality = q(2000), .FirstClasses = {{animal, q(7)}}}}}};
	const CSlotFillingStatistics fillings(Compile());

	// GetClassQuality takes the first classes alone. Town gets the 5 of its parent Place, without
	// the 20 of the slot.
	EXPECT_EQ(fillings.GetClassQuality(comma, seen, Get(town)), q(5));
	EXPECT_EQ(fillings.GetClassQuality(comma, unseen, Get(town)), q(0));
	EXPECT_EQ(fillings.GetClassQuality(dash, seen, Get(town)), q(0));

	// A slot listed under the comma gives 20 + 300 + 1 = 321. One known only in general gives the
	// threshold less its own quality, -50 - 10 = -60, plus the 1 of the class. An unknown slot
	// keeps just that 1, and without a record for the dash nothing is left.
	EXPECT_EQ(fillings.GetQuality(comma, seen, 1, Get(dog)), q(321));
	EXPECT_EQ(fillings.GetQuality(comma, seen, 2, Get(dog)), q(320));
	EXPECT_EQ(fillings.GetQuality(comma, seenElsewhere, 1, Get(dog)), q(1 - 60));
	EXPECT_EQ(fillings.GetQuality(comma, unseen, 1, Get(dog)), q(1));
	EXPECT_EQ(fillings.GetQuality(dash, seen, 1, Get(dog)), q(0));

	// A bit set in words of 32: bit 1 of word 1 is 32 + 1.
	const std::uint32_t excluded[] = {0, 2}; // 33
	// The variants add up to 1000 + 100 + 2000 = 3100, without the 10 of the slot itself.
	// Excluding variant 33 takes its 2000 away. With the last argument true only first classes
	// count, which leaves the 7 of variant 33.
	EXPECT_EQ(fillings.GetEntryListQuality(seenElsewhere, {}, Get(dog), false), q(3100));
	EXPECT_EQ(fillings.GetEntryListQuality(seenElsewhere, excluded, Get(dog), false), q(1100));
	EXPECT_EQ(fillings.GetEntryListQuality(seenElsewhere, {}, Get(dog), true), q(7));
	EXPECT_EQ(fillings.GetEntryListQuality(unseen, {}, Get(dog), true), q(0));
}

class CSlotCombinationsTest : public CSlotStatisticsTest {
protected:
	using CCombinations = DictionaryWriter::CSlotCombinationStatistics;
	// These numbers have to match the order in which the constructor adds the slots.
	static constexpr std::uint16_t Subject = 0, Object = 1, Particle = 2;
	static constexpr std::uint16_t Form = 3;

	CSlotCombinationsTest()
	{
		// Particle belongs to an internal class, so it is rated as an inner child whatever side it
		// stands on and is left out of the numbers of children.
		description.SurfaceSlots.AddClass({.Name = u"Inside", .IsInternal = true});
		description.SurfaceSlots.Add({.Name = u"Subject"});
		description.SurfaceSlots.Add({.Name = u"Object"});
		description.SurfaceSlots.Add({.Name = u"Particle", .Class = u"Inside"});
	}
};

TEST_F(CSlotCombinationsTest, RateEveryChildAndTheirNumber)
{
	using enum TChildSide;
	statistics.SlotCombinations.UncountedSlots = 1 << Subject;
	// The two qualities of a child are added, so Subject on the left gives 1 + 10 = 11. The count
	// lists are indexed by the number of children on that side, and their last entry also serves
	// larger numbers.
	statistics.SlotCombinations.Orders = {{.OrderTemplate = Template,
	                                       .Variant = 2,
	                                       .Flag = true,
	                                       .Children = {{Subject, Form, Left, q(1), q(10)},
	                                                    {Subject, Form, Right, q(1), q(20)},
	                                                    {Subject, Form, NotFilled, q(2), q(30)},
	                                                    {Particle, Form, Inner, q(3), q(40)}},
	                                       .LeftCounts = {q(100), q(200)},
	                                       .RightCounts = {q(0), q(1000), q(2000), q(3000)}}};
	const CDictionarySurfaceSlotsCombinationsStatistics combinations(Compile());

	EXPECT_EQ(combinations.FindRecord(2, false, Template), nullptr);
	EXPECT_EQ(combinations.FindRecord(2, true, OtherTemplate), nullptr);
	EXPECT_EQ(combinations.FindRecord(2, true, NoObjectId), nullptr);
	// A variant out of range is an error, unlike a template or flag that merely has no record.
	EXPECT_THROW(combinations.FindRecord(4, false, Template), CInternalException);
	const CSlotCombinations* const record = combinations.FindRecord(2, true, Template);
	ASSERT_NE(record, nullptr);

	constexpr int NotFilledCount = CSlotChild::NotFilled;
	EXPECT_EQ(combinations.GetChildQuality(record, true, {Subject, Form}), q(11));
	EXPECT_EQ(combinations.GetChildQuality(record, false, {Subject, Form}), q(21));
	// An empty slot has a side of its own, so the left side passed here makes no difference: 2 +
	// 30.
	EXPECT_EQ(combinations.GetChildQuality(record, true, {Subject, Form, false, NotFilledCount}), q(32));
	EXPECT_EQ(combinations.GetChildQuality(record, true, {Particle, Form}), q(43));
	EXPECT_EQ(combinations.GetChildQuality(record, true, {UndefinedSurfaceSlot, Form}), q(0));
	EXPECT_EQ(combinations.GetChildQuality(nullptr, true, {Subject, Form}), q(0));

	const CSlotChild children[] = {
		{Subject, Form}, {Particle, Form}, {Object, Form, false, 2}, {Object, Form, true, 7}};
	// The head stands before the child with this index. To its left are an uncounted and an
	// internal child, so the left count is 0 and gives 100. On the right the fillers exceed the
	// list and give its last entry, 3000. The objects have no quality of their own. With the head
	// at 3 one object moves to the left, which turns 100 into 200.
	EXPECT_EQ(combinations.CalculateQuality(record, children, 2), q(11 + 43 + 100 + 3000));
	EXPECT_EQ(combinations.CalculateQuality(record, children, 3), q(11 + 43 + 200 + 3000));
	// Even without children the counts of zero are rated: 100 on the left and 0 on the right.
	EXPECT_EQ(combinations.CalculateQuality(record, {}, 0), q(100));
	EXPECT_EQ(combinations.CalculateQuality(nullptr, children, 2), q(0));
}

TEST_F(CSlotCombinationsTest, RateTheOrderOfChildren)
{
	using enum TChildSide;
	// S and O are positions in Symbols below, so both have to keep the same order. Start, Head and
	// End are symbols that no child stands for.
	constexpr int S = 0, O = 1, Start = CCombinations::Start, Head = CCombinations::Head, End = CCombinations::End;
	// Each of start, start, S, head, O, end is known behind the two symbols before it.
	statistics.SlotCombinations.Orders = {{.OrderTemplate = Template,
	                                       .Symbols = {{Subject, Form, Left, 1}, {Object, Form, Right, 3}},
	                                       .Sequences = {3,
	                                                     {{S, q(1), {{Start, q(10), {{Start, q(100)}}}}},
	                                                      {Head, q(2), {{S, q(20), {{Start, q(200)}}}}},
	                                                      {O, q(3), {{Head, q(30), {{S, q(300)}}}}},
	                                                      {End, q(4), {{O, q(40), {{Head, q(400)}}}}}}}}};
	// A symbol earns a quality alone, another behind its predecessor and a third behind the two
	// before it. S gives 1 + 10 + 100 = 111, the head 222, O 333 and the end 444, together 1110.
	const CDictionarySurfaceSlotsCombinationsStatistics combinations(Compile());
	const CSlotCombinations* const record = combinations.FindRecord(0, false, Template);
	ASSERT_NE(record, nullptr);

	constexpr int NotFilledCount = CSlotChild::NotFilled;
	// The symbol for Object asks for three fillers, so one object followed by two more makes one
	// O. The third value marks a further filler of the same slot.
	const CSlotChild subject = {Subject, Form}, object = {Object, Form}, moreObject = {Object, Form, true},
					 moreSubject = {Subject, Form, true}, noObject = {Object, Form, false, NotFilledCount},
					 particle = {Particle, Form};
	struct CCase {
		const char* Text;
		std::vector<CSlotChild> Children;
		int HeadPosition;
		std::int32_t Expected;
	};
	// The sum for a symbol stops where its history is unknown. With the head in front, O is known
	// behind it but not with the start before that: 3 + 30 = 33. Unknown symbols give 0 and also
	// cut the history of the end down to its 4. HeadPosition counts every entry, even empty and
	// inner ones that become no symbol.
	for (const CCase& c : {
			 CCase{"as it was seen", {subject, object, moreObject, moreObject}, 1, 1110},
			 CCase{"empty and inner slots are no children",
	               {noObject, subject, particle, object, noObject, moreObject, moreObject},
	               3,
	               1110},
			 CCase{"a head before all children", {object, moreObject, moreObject}, 0, 2 + 33 + 444},
			 CCase{"a head behind all children", {subject}, 1, 111 + 222 + 4},
			 CCase{"a number of fillers that was never seen", {subject, object}, 1, 111 + 222 + 0 + 4},
			 CCase{"fillers on both sides of the head are two children", {subject, moreSubject}, 1, 111 + 222 + 0 + 4},
			 CCase{"no children", {}, 0, 0},
		 })
		EXPECT_EQ(combinations.GetSequenceQuality(*record, c.Children, c.HeadPosition), q(c.Expected)) << c.Text;
	// The head may stand at most behind the last child, so 1 is out of range for an empty list.
	EXPECT_THROW(combinations.GetSequenceQuality(*record, {}, 1), CInternalException);
}

TEST_F(CSlotStatisticsTest, AreZeroWhenTheDictionaryHasNone)
{
	// Nothing was written to the statistics, so each reader meets absent tables. It has to answer
	// with null or zero and must not throw.
	const CSemanticDictionary& dictionary = Compile();
	EXPECT_EQ(::CSlotStatistics(dictionary).FindSlotRecord(0, 0, 0), nullptr);
	EXPECT_EQ(CConjunctedClassStatistics(dictionary).GetClasses(2).GetFirstClassValue(Get(dog)), q(0));
	EXPECT_EQ(CFormStatistics(dictionary).GetObjectQuality(1), q(0));
	EXPECT_EQ(CFormStatistics(dictionary).GetFormQuality({1, 2}, *Get(dog), true), q(0));
	EXPECT_EQ(CSlotPunctuationStatistics(dictionary).GetQuality(0, 0, true, 0, 0), q(0));
	EXPECT_EQ(CSlotFillingStatistics(dictionary).GetEntryListQuality({0, 0, 0}, {}, Get(dog), true), q(0));
	EXPECT_EQ(CSlotFillingStatistics(dictionary).GetQuality({0, 0, 0}, {0, 0, 0}, 0, Get(dog)), q(0));
	EXPECT_EQ(CDictionarySurfaceSlotsCombinationsStatistics(dictionary).FindRecord(0, false, 1), nullptr);
}

} // namespace
