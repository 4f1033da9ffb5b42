/*
 * Builds small fragments by hand and checks how words, their classes and their links are stored,
 * merged and named. Adding a link or class that a word already has updates the stored entry
 * instead of making a second one. Link keys refer to a word's classes by the index that
 * AddLexicalClass returns, and words are numbered in the order they are added.
 */
#include "semantics/alignment/LinearizedSemanticStructure.h"

#include "support/LogText.h"
#include "support/MeaningTree.h"

using namespace LinearizedSemanticStructure;

namespace {

class LinearizedStructure : public CMeaningTreeTest {
protected:
	const CPtr<CFragment> fragment = MakeObject<CFragment>(dictionary());
};

TEST_F(LinearizedStructure, MergesWhatIsAddedTwice)
{
	CWord& parent = fragment->AddWord();
	CWord& child = fragment->AddWord();
	const CWordLinkKey key = {0, 0, 3};
	// The calls with slot 3 share one variant that keeps the highest quality: 100, then 300, and
	// the later 50 changes nothing. Slot 1 becomes a second variant of the same link and sorts
	// before slot 3.
	CWordLink& link = child.AddParentLink(&parent, key, CQuality(100));
	EXPECT_EQ(&child.AddParentLink(&parent, key, CQuality(300)), &link);
	child.AddParentLink(&parent, key, CQuality(50));
	child.AddParentLink(&parent, {0, 0, 1});
	// A null parent still makes a second parent link in the child, while the parent keeps its
	// single child link.
	child.AddParentLink(nullptr, key);

	ASSERT_EQ(link.Variants().size(), 2);
	EXPECT_EQ(link.Variants()[0].Key.SemanticSlot, 1);
	EXPECT_EQ(link.Variants()[1].Quality, CQuality(300));
	EXPECT_EQ(child.ParentLinks().size(), 2u);
	EXPECT_EQ(parent.ChildLinks().size(), 1u);
	EXPECT_TRUE(child.HasParentLinkVariant(&parent, key));
	EXPECT_FALSE(child.HasParentLinkVariant(&parent, {0, 0, 2}));

	const CSemanticClass* const being = dictionary().GetClass(grammar.Being.Number);
	EXPECT_EQ(child.AddLexicalClass(being, nullptr, CQuality(5)), 0);
	EXPECT_EQ(child.AddLexicalClass(nullptr), 1);
	EXPECT_EQ(child.AddLexicalClass(being, nullptr, CQuality(9)), 0);
	EXPECT_EQ(child.LexicalClasses()[0].Quality, CQuality(9));
}

TEST_F(LinearizedStructure, WordsHaveNamesInTheLog)
{
	CWord& sentence = fragment->AddWord();
	sentence.IsRoot = sentence.IsBracketed = true;
	CWord& cat = fragment->AddWord();
	cat.AddLexicalClass(dictionary().GetClass(grammar.Being.Number));
	cat.Begin = 4;
	cat.End = 9;
	EXPECT_EQ(sentence.GetDisplayName(), u"<Sentence> (0)");
	EXPECT_EQ(fragment->AddWord().GetDisplayName(), u"<Empty> (2)");
	EXPECT_EQ(cat.GetDisplayName(), u"Being [4-9]");
	cat.Text = u"cat";
	EXPECT_EQ(cat.GetDisplayName(), u"cat [4-9]");

	// Even a null class takes index 0, which gives the key below a parent class to refer to.
	sentence.AddLexicalClass(nullptr);
	cat.AddParentLink(&sentence, {0, 0, 0});
	const CLogElement log = WriteToLog([&](CXmlLog& xml) { WriteWordToXml(xml, cat); });
	const std::string summary = log.Summary();
	EXPECT_THAT(summary, testing::StartsWith("Word[cat [4-9]] { ID=1; IsRoot=no; "));
	EXPECT_THAT(summary,
	            testing::HasSubstr("LexicalClass0=Being; WordLinkList[ParentLinks] { WordLink[<Sentence> (0)] {"));
}

} // namespace
