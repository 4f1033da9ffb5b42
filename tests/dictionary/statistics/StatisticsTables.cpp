/*
 * Checks the class tables that other statistics are built from: one finds the value of the nearest
 * class above, the other sums values over pairs of classes. The tables are written straight into
 * the image of a description, which returns labels; after compiling, the labels lead to the tables
 * in memory. Every table must therefore be added before the CCompiledDictionary is made. A
 * separate test writes surface slot invariants to a log and reads them back.
 */
#include "dictionary/statistics/StatisticsTables.h"
#include "support/Qualities.h"

#include "dictionary/forms/SurfaceSlotInvariant.h"
#include "support/CompiledDictionary.h"
#include "support/LogText.h"

#include <gtest/gtest.h>

namespace {

using namespace DictionaryWriter;
using TType = CClassDescription::TType;

// Thing > Animal > Bird > sparrow > sparrowish, with Plant > oak beside them and many other classes in between.
class CStatisticsTables : public testing::Test {
protected:
	// Puts ten siblings before each class, 70 in all. They spread the numbers of the real classes
	// and give long tables enough entries.
	CClassDescription* Add(std::u16string_view name, CClassDescription* parent, TType type = TType::Semantic)
	{
		for (int i = 0; i < 10; ++i)
			others.push_back(&description.Classes.Add({.Name = u"other", .Parent = parent}));
		return &description.Classes.Add({.Name = std::u16string(name), .Parent = parent, .Type = type});
	}

	CDictionary description{1033};
	CClassQualities otherQualities() const
	{
		// None of these classes is above a tested one, so a -1 in a result means that the search
		// hit a wrong entry.
		CClassQualities qualities;
		for (const CClassDescription* other : others)
			qualities.push_back({other, q(-1)});
		return qualities;
	}

private:
	// Has to be declared before the classes below: their initializers call Add, which already uses
	// this list and the description.
	std::vector<const CClassDescription*> others;

protected:
	CClassDescription* const thing = Add(u"Thing", nullptr);
	CClassDescription* const animal = Add(u"Animal", thing);
	CClassDescription* const plant = Add(u"Plant", thing);
	CClassDescription* const bird = Add(u"Bird", animal);
	CClassDescription* const sparrow = Add(u"sparrow", bird, TType::Lexical);
	CClassDescription* const oak = Add(u"oak", plant, TType::Lexical);
	CClassDescription* const sparrowish = Add(u"sparrowish", sparrow, TType::Derivate);
};

TEST_F(CStatisticsTables, AnswerForTheNearestClass)
{
	struct CCase {
		const char* Text;
		CClassQualities Entries;
		const CClassDescription* Class;
		std::int32_t Expected;
	};
	// A value counts for its class and all below it until a nearer class has its own; values of
	// several ancestors are not added. The entries with 9 stand beside the path and must not be
	// found. -2048 and 2047 are the ends of a signed range of 12 bits.
	const CCase cases[] = {
		{"no entries", {}, sparrow, 0},
		{"own entry", {{thing, q(1)}, {bird, q(3)}, {sparrow, q(4)}, {sparrowish, q(5)}}, sparrow, 4},
		{"an ancestor's", {{thing, q(1)}, {animal, q(2)}, {oak, q(9)}}, sparrow, 2},
		{"the root's, past a class that is no ancestor", {{thing, q(1)}, {plant, q(9)}}, sparrow, 1},
		{"a derivate's parent before its ancestors", {{bird, q(3)}, {sparrow, q(4)}, {oak, q(9)}}, sparrowish, 4},
		{"only classes below and beside", {{plant, q(9)}, {sparrow, q(4)}}, bird, 0},
		{"a root without its own entry", {{animal, q(2)}}, thing, 0},
		{"lowest value", {{bird, q(-2048)}}, bird, -2048},
		{"highest value", {{bird, q(2047)}}, bird, 2047},
		{"no class", {{thing, q(1)}}, nullptr, 0},
	};
	// Short tables and long ones are searched in different ways.
	std::vector<std::pair<CLabel, CLabel>> tables;
	for (const CCase& c : cases) {
		CClassQualities longTable = otherQualities();
		// The entries go behind the others without regard to order, which leaves the sorting to
		// SortedClassTable.
		longTable.insert(longTable.end(), c.Entries.begin(), c.Entries.end());
		tables.emplace_back(description.Image.Add(SortedClassTable(c.Entries)),
		                    description.Image.Add(SortedClassTable(longTable)));
	}
	const CCompiledDictionary dictionary(description);
	for (std::size_t i = 0; i < std::size(cases); ++i) {
		const CClassDescription* const described = cases[i].Class;
		// -1 stands for no class here. The lookup then gets no class to start from and has to
		// return 0, although the root has a value.
		const CSemanticClass* semanticClass = dictionary->GetClass(described != nullptr ? described->Number : -1);
		for (const CLabel table : {tables[i].first, tables[i].second}) {
			EXPECT_EQ(dictionary.Get<CSortedClassTable>(table)->GetNearestClassValue(semanticClass).Units(),
			          cases[i].Expected)
				<< cases[i].Text;
		}
	}
}

TEST_F(CStatisticsTables, AddUpWhatAllClassesAboveSayOfAPair)
{
	// Sparrow has Bird, Animal and Thing above it, oak has Plant and Thing. Thing with Plant fits
	// both but is not added, because nearer pairs take its place: Bird with Plant on one side,
	// Thing with oak on the other. Plant with oak fails since Plant is not above sparrow. What
	// remains is 100 + 200 + 400 = 700.
	const CClassPairQualities qualities = {.First = {{animal, q(1)}},
	                                       .Second = {{plant, q(10)}},
	                                       .Pairs = {{animal, thing, q(100)},
	                                                 {bird, plant, q(200)},
	                                                 {thing, plant, q(9)},
	                                                 {thing, oak, q(400)},
	                                                 {plant, oak, q(9)}}};
	CRecord record;
	record.Int32(77); // the table lies inside another record
	// The fields go right behind the 77, so the table starts one Int32 into the record. The + 1
	// below skips that number.
	for (const CField& field : AddClassPairTable(description.Image, qualities))
		field.WriteTo(record);
	const CLabel label = description.Image.Add(record);
	// Three zeros make a table without any lists, which has to answer 0.
	const CLabel empty = description.Image.Add(CRecord().Int32(0).Int32(0).Int32(0));
	const CCompiledDictionary dictionary(description);
	const auto& table = *reinterpret_cast<const CClassPairTable*>(dictionary.Get<std::int32_t>(label) + 1);

	const CSemanticClass* first = dictionary->GetClass(sparrow->Number);
	const CSemanticClass* second = dictionary->GetClass(oak->Number);
	EXPECT_EQ(table.GetClassPairValue(first, second).Units(), 700);
	// The single values come on top: 700 + 1 + 10 = 711. If the first class is null, only the 10
	// of the second one is left.
	EXPECT_EQ(table.GetClassPairValueWithSingles(first, second).Units(), 711);
	EXPECT_EQ(table.GetClassPairValue(second, first).Units(), 0);
	EXPECT_EQ(table.GetClassPairValueWithSingles(nullptr, second).Units(), 10);
	EXPECT_EQ(dictionary.Get<CClassPairTable>(empty)->GetClassPairValueWithSingles(first, second).Units(), 0);
}

TEST(SurfaceSlotInvariants, AreShownWithTheirSubstitutes)
{
	CDictionary description(1033);
	// A weight of 512 units is shown as 0.5, so 1024 units make 1. The reference is used after
	// another Add and has to stay valid.
	const auto& object = description.SurfaceSlotInvariants.Add({.Name = u"Object", .Weight = q(512)});
	description.SurfaceSlotInvariants.Add({.Name = u"Subject", .PreferredSubstitutes = {&object}});
	const CCompiledDictionary dictionary(description);
	const CLogElement log = WriteToLog([&](CXmlLog& log) {
		for (const CSurfaceSlotInvariant* invariant : dictionary->SurfaceSlotInvariants())
			WriteSurfaceSlotInvariant(log, invariant);
	});
	// Stops the test here if the number is wrong, since the lines below index the children.
	ASSERT_EQ(log.Children.size(), 2u);
	EXPECT_EQ(log.Children[0].Value("Weight"), "0.5");
	EXPECT_EQ(log.Children[0].Find("PreferredSubstitutes"), nullptr);
	EXPECT_EQ(log.Children[1].Value("Weight"), "0.0");
	EXPECT_EQ(log.Children[1].Find("PreferredSubstitutes")->Value("SurfaceSlotInvariant"), "Object");
}

} // namespace
